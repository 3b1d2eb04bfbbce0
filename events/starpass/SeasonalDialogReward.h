#pragma once

#include "platform/SceneObject.h"

namespace ORVO {

class Button;
class Image;
class Label;
class ResourceItemUI;
class SeasonalDialog;
struct Season;

// A step of the season's ladder: what it brings to everybody above, what it brings with the pass below, and
// between them the stars that it takes.
class SeasonalDialogReward : public Component {
public:
    static constexpr float Width = 240;
    static SeasonalDialogReward& Build(SceneObject& content, SeasonalDialog& dialog, int index);

    struct Reward {
        Ref<SceneObject> Card;
        Ref<ResourceItemUI> Item;
        Ref<SceneObject> Lock, Checkbox, ClaimButton;
    };
    Reward FreeReward, PassReward;
    Ref<Label> PointsText;
    Ref<SceneObject> ProgressBarPoint; // there when it is reached

    // As it stood when the player last looked.
    void Setup(const Season& season);
    void Unlock(); // the meter has reached it
    void RewardSeasonPassUnlock(bool fromPurchase);
    void OnRewardClick(bool isFree);
    bool IsUnlocked() const { return unlocked; }

private:
    Reward BuildReward(float y, bool isFree);
    void Show(Reward& reward, bool isFree, const Season& season);
    bool IsClaimed(bool isFree) const;
    static void Swap(SceneObject& away, SceneObject& there);

    Ref<SeasonalDialog> dialog;
    int index = 0;  // of the tier
    int amount = 0; // its stars
    bool unlocked = false;
};

}
