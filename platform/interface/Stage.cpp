#include "platform/Stages.h"
#include "platform/interface/Layout.h"

namespace ORVO::Stages {

void PlaceInterface() { InterfaceLayout::PlaceAll(); }

void PlaceAround(const SceneObject& object) { InterfaceLayout::BringUpToDate(object); }
Vec2 PlaceOfRect(const UiRect& rect) { return InterfaceLayout::PlaceOf(rect); }
void PlaceRect(UiRect& rect, Vec2 place) { InterfaceLayout::SetPlace(rect, place); }

}
