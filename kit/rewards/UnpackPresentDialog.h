#pragma once

#include "kit/dialogs/Dialog.h"
#include "platform/Signal.h"
#include "platform/Tween.h"
#include "player/Resource.h"

#include <functional>
#include <string>
#include <vector>

namespace ORVO {

class AnimatedCurvedText;
class Image;
class Label;
class ResourceItemUI;
class RewardsPresent;

// The moment in which the player gets something: a present flies in and opens, or a single reward comes by
// itself; a tap sends everything to where it is counted. All of it is the player's before the dialog opens.
class UnpackPresentDialog : public Dialog {
public:
    Ref<Image> PresentImage;
    Ref<Label> TitleText, TapToContinue;
    Ref<AnimatedCurvedText> TitleCurved;
    Ref<SceneObject> RewardPresentParent, RewardsEffects, Items;
    int MaxFloaters = 1;      // of each currency
    Ref<SceneObject> Company; // shows behind a large occasion
    Signal<> GaveWay;         // then the present has gone, and somebody can stand in its place

    using Callback = std::function<void()>;
    // On a large occasion the scene stays bright.
    void OpenForRewardPresent(RewardsPresent& present, const Resources& rewards, const std::string& title,
                              Callback completed, bool isLargeOccasion = false);
    void OpenForPresentImage(Image& present, const Resources& rewards, const std::string& title,
                             Callback completed);
    void OpenForResource(ResourceItemUI& item, const std::string& title, Callback completed);
    void CreateItems(); // at the moment when the lid comes off

    bool CloseDialog() override;
    void OnDialogClosed() override;

    static UnpackPresentDialog& Build(SceneObject& canvas);

protected:
    void OnUpdate() override;

private:
    bool Begin(const Resources& newRewards, const std::string& title, Callback completed,
               bool isLargeOccasion = false);
    void OpenRewardPresent();
    void OnAnimationCompleted();
    void Collect();
    // One of the things that come out, in its own light.
    struct Shown {
        Ref<ResourceItemUI> Item;
        Ref<Image> Light;
        Ref<Label> Name;
    };
    Shown& Show(std::size_t index);
    void MakeRoom(float lastScale);
    void GiveWay();

    Resources rewards;
    Callback completeCallback;
    bool isLarge = false;
    bool ready = false;     // a tap collects everything
    bool collected = false; // and nothing is left
    Ref<RewardsPresent> presentClone;
    std::vector<Shown> shown;
    Sequence running;
    BusyCounter::Guard currencies;
};

}
