#pragma once

#include "kit/dialogs/Dialog.h"
#include "player/Resource.h"

#include <array>
#include <functional>
#include <vector>

namespace ORVO {

class Label;
class PlayableDirector;
class ResourceItemUI;

// The chest that a level has filled: it flies in, a tap opens it, another one sends what is in it to where it
// is counted. All of it is the player's already.
class EventRewardsDialog : public Dialog {
public:
    static EventRewardsDialog& Build(SceneObject& canvas);

    Ref<ORVO::PlayableDirector> PlayableDirector;
    Ref<SceneObject> RewardContainer;
    std::array<Ref<SceneObject>, 3> Chests;
    std::vector<Ref<ResourceItemUI>> RewardItems;
    Ref<Label> TapToContinue;

    // False while another one is open.
    bool OpenForReward(int chest, const SceneObject& rewardObjectFrom, const Resources& newRewards,
                       std::function<void()> completed, std::function<void()> nextTier);
    void OnDialogClosed() override;

protected:
    void OnCreate() override;
    void ListClipEvents(ClipEvents& events) override;

private:
    void OnUpdate() override;
    void SetRewardItems();
    void Collect();

    bool readyToOpen = false, readyToCollect = false; // the timeline waits for a tap
    bool canOpen = false, canCollect = false;         // which has come
    BusyCounter::Guard currencies;
    std::size_t count = 0; // of rewards
    std::function<void()> completeCallback, animateNextTierCallback;
};

}
