#pragma once

#include "kit/dialogs/NavigationManager.h"
#include "platform/SceneObject.h"

namespace ORVO {

class Image;
class Localiser;
struct ItemResources;

}

namespace ORVO::Match3 {

// Announces the tool or the booster that a won level has unlocked. Then the level's end goes on.
class BoosterUnlockedDialog : public Component, public INavigationHandler {
public:
    static BoosterUnlockedDialog& Build(SceneObject& canvas);

    Ref<Localiser> TitleLocalizer, BoosterName, BoosterDescription;
    Ref<Image> BoosterIcon;

    void OpenOrContinue();
    void Continue();
    void GoBack() override { Continue(); }

protected:
    void ListClipEvents(ClipEvents& events) override;

private:
    void Open(const ItemResources& item, bool powerup);
    bool continued = false;
};

}
