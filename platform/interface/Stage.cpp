#include "platform/Stages.h"

namespace ORVO::Stages {

void ReadInput() {}
void EndInput() {}
void PlaceInterface() {}

}
