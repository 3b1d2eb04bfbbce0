/*
 * Fills the walking stage with a function that moves nobody.
 */
#include "platform/Stages.h"

namespace ORVO::Stages {

void Walk(float) {}

}
