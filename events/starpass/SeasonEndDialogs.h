#pragma once

#include "player/Resource.h"
#include "shop/SalesDialog.h"

#include <string>
#include <vector>

namespace ORVO {

class EventTimer;
class Label;
class ResourceItemUI;

// What the player had reached in the last season and not collected. It can't be closed without it.
class UnclaimedSeasonRewardsDialog : public Dialog {
public:
    static UnclaimedSeasonRewardsDialog& Build(SceneObject& canvas);

    Ref<SceneObject> RewardContainerFirstRow, RewardContainerSecondRow;
    Ref<SceneObject> TapToCollectButton;

    bool OpenDialog() override;
    void OnClickClaim();
    void GoBack() override { OnClickClaim(); }

    // The same things together: everything of one kind is one entry, and buffs of one kind add up their time.
    // What is only to be seen, or too small to tell, isn't among them.
    struct Shown {
        Resource Reward;
        std::int64_t Lasts = 0; // of a buff
    };
    static std::vector<Shown> Sum(const Resources& rewards);
    static int InFirstRow(int count);

private:
    std::vector<Ref<ResourceItemUI>> resourceItems;
};

// The decorations that the player has missed in the last season, for the last time.
class GoldenPassUpsellDialog : public SalesDialog {
public:
    static GoldenPassUpsellDialog& Build(SceneObject& canvas);

    Ref<EventTimer> TimeLeft;
    Ref<Label> PurchasePrice;
    Ref<SceneObject> UpsellRewards; // a row of them

    bool OpenDialog() override;
    void BuyPackage();

protected:
    void OnUpdate() override;

private:
    void AddReward(const std::string& id, bool isUnlocked);
};

}
