#pragma once

#include "kit/dialogs/NavigationManager.h"
#include "platform/Busy.h"
#include "platform/SceneObject.h"
#include "platform/Tween.h"
#include "player/Resource.h"
#include "world/WorldCamera.h"

#include <vector>

namespace ORVO {

class Button;
class Image;
class Label;
class Localiser;
class ScrollView;
class Template;
class UiRect;
class UpgradeDialogChoice;
class UpgradeGroup;
struct AudioAsset;
struct UpgradeChoice;

// The chooser for the looks of a decoration. It slides up from below; each pick shows in the world at once,
// and is paid and kept only when it is accepted. The first look of a new decoration is free, and has to be
// chosen.
class UpgradeDialog : public Component, public INavigationHandler {
public:
    static constexpr float PriceWidth = 150; // on the plate
    Ref<UiRect> BarRect;
    const Template* ChoiceTemplate = nullptr;
    Ref<SceneObject> AcceptButton, CancelButton;
    Ref<ScrollView> ChoiceScrollView;
    Ref<Image> ScrollCutLeft, ScrollCutRight;
    Ref<UiRect> PlateRect; // names the selected choice
    Ref<Localiser> PlateText;
    Ref<SceneObject> PriceBar;
    Ref<Label> PriceText;
    AudioAsset* OpenAudio = nullptr;
    AudioAsset* CancelAudio = nullptr;
    AudioAsset* ConfirmAudio = nullptr;

    bool Open(UpgradeGroup& group, bool isNew); // false when it is open already
    // After a reward has unlocked a choice: goes there, and shows its lock falling off.
    void OpenForUpgradeUnlock(UpgradeGroup& group, const Resource& unlock);
    bool ShowsUnlock() const { return unlocking.Held(); } // or is on the way there
    bool IsClosing() const { return closing; }
    void ChangeSelection(int index);
    void OnAcceptClick();
    void OnCancelClick();
    void CloseWithoutChoice(); // leaves it as it is when it is free, else as it was
    void GoBack() override;

    static UpgradeDialog& Build(SceneObject& canvas);

protected:
    void OnUpdate() override;

private:
    friend class UpgradeDialogChoice;
    bool Open(UpgradeGroup& group, bool isNew, const Resource* unlock);
    UpgradeDialogChoice* FillChoices(const Resource* unlock);
    void SetBarWidth();
    void SetSelection(int index);
    void ScrollTo(const UpgradeDialogChoice& choice);
    void ScrollToChosen(); // it may lie beyond the edge
    void ShowChangeTutorial();
    void AwaitFirstPick();
    void Close();

    std::vector<Ref<UpgradeDialogChoice>> choices;
    Ref<UpgradeGroup> openedGroup;
    float changeTimer = 0, handTimer = 0;
    bool awaitsPick = false;
    int visibleUpgrades = 0;
    float screenWidth = 0; // that the bar has been made for
    bool choicesAreFree = false;
    BusyCounter::Guard view, display; // while it is open
    WorldCamera::View cameFrom;
    bool closing = false;
    BusyCounter::Guard unlocking; // until the lock has fallen off
    Sequence sliding;
};

// One look, as a button.
class UpgradeDialogChoice : public Component {
public:
    Ref<Image> Icon, ButtonSelectGlow, LockImage, SeasonStarImage;
    Ref<UpgradeDialog> Dialog;
    bool InCurrentSeason = false; // the star pass can unlock it now

    void SetUpgradeChoice(const UpgradeChoice& newChoice, int index, bool unlocksNow);
    void SetSelected(bool value);
    void OnClick();

private:
    bool selected = false, unlocked = false;
    int choiceIndex = 0;
};

}
