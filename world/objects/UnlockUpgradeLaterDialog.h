#pragma once

#include "kit/dialogs/Dialog.h"

namespace ORVO {

class Image;
struct Sprite;

// What has been won is for a part of the house that isn't open yet.
class UnlockUpgradeLaterDialog : public Dialog {
public:
    Ref<Image> UpgradeIcon;
    void OpenWithIcon(const Sprite* icon);

    static UnlockUpgradeLaterDialog& Build(SceneObject& canvas);
};

}
