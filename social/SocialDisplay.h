#pragma once

namespace ORVO {

class Dialog;
class SceneObject;
class WorldUI;
enum class VisitPopup;

// The dialogs of the world that have to do with the player rather than with the house: settings, lives,
// presents, messages and questions. They open from their buttons or at their turn of a visit's start.
void BuildSocialDisplay(SceneObject& canvas, WorldUI& display);

// A dialog of a visit's start has closed, and the next one has its turn. Unless the player has opened
// something meanwhile.
void ShowNextPopup();
// One that the visit opens by itself leads on to the next when it closes.
void OpensAtVisit(WorldUI& display, VisitPopup popup, Dialog& dialog, bool (*isDue)());

}
