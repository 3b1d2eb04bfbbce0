#include "platform/Stages.h"

namespace ORVO::Stages {

void ReadInput() {}
void EndInput() {}
void PlaceInterface() {}
Vec2 PlaceOfRect(const UiRect&) { return {}; }
void PlaceRect(UiRect&, Vec2) {}
void ChildrenChanged(SceneObject&) {}

}
