/*
 * Fills the sound stages with functions that do nothing.
 */
#include "platform/Stages.h"

namespace ORVO::Stages {

void OpenSound(bool) {}
void CloseSound() {}
void Sound() {}

}
