/*
 * Lets the player try the looks of one UpgradeGroup in the world and then keep or undo them. Open
 * works out what is owned and what it costs, fixes the camera, fills a row of reusable buttons and
 * slides the bar up. A click on a button goes through ChangeSelection to the group, which shows
 * the look at once; accepting pays if need be and saves, cancelling reverts, and both end in
 * Close. Guards hold the camera, the hidden display and the blocked input, and have to be released
 * on every way out.
 */
#include "world/objects/UpgradeDialog.h"

#include "kit/DisplayLocks.h"
#include "kit/InputLocks.h"
#include "kit/StringUtils.h"
#include "kit/audio/AudioManager.h"
#include "kit/dialogs/Dialogs.h"
#include "kit/tutorials/GameTutorials.h"
#include "platform/Controls.h"
#include "platform/Engine.h"
#include "platform/Localisation.h"
#include "platform/Scenes.h"
#include "session/CurrentTitle.h"
#include "session/HouseDeeds.h"
#include "session/Player.h"
#include "world/World.h"
#include "world/WorldCamera.h"
#include "world/WorldTasks.h"
#include "world/WorldUI.h"
#include "world/objects/DecorationLesson.h"
#include "world/objects/UpgradeGroup.h"
#include "world/people/WorldAnimationSocket.h"
#include "world/scene/Foreground.h"

#include <algorithm>
#include <cmath>

namespace ORVO {

static constexpr float Hidden = -500; // where it waits
static constexpr float ButtonWidth = 253, BarEnds = 70, BesideBar = 550;

static const UpgradeGroupSettings& Prices() { return CurrentTitle().UpgradeGroupSettings; }

void UpgradeDialog::OnUpdate() {
    if (changeTimer > 0)
        changeTimer -= Time::Frame();
    AwaitFirstPick();
    float& alpha = Get<CanvasGroup>()->Alpha; // its ends would look out from behind the shop
    // Five per second, so a full fade takes 0.2 seconds.
    alpha = std::clamp(alpha + (Dialogs::AnyOpen() ? -5 : 5) * Time::Frame(), 0.0f, 1.0f);
    if (Object().Rect()->Size().X != screenWidth) { // the window has changed its shape
        SetBarWidth();
        ScrollToChosen();
    }
    bool scrolls = ChoiceScrollView->Enabled();
    float position = ChoiceScrollView->Position().X;
    ScrollCutLeft->Object().SetActive(scrolls && position > 0.01f);
    ScrollCutRight->Object().SetActive(scrolls && position < 0.99f);
}

// The first time, one of the looks has to be picked before anything else. A hand goes from one to the next,
// and the buttons come when there is something to accept.
void UpgradeDialog::AwaitFirstPick() {
    bool waits = DecorationLesson::Instance->AwaitsPick();
    // True only in the frame in which the waiting begins or ends, so the buttons are scaled once
    // and not in every frame.
    if (std::exchange(awaitsPick, waits) != waits)
        for (const Ref<SceneObject>& button : {AcceptButton, CancelButton}) {
            button->Get<Button>()->Interactable = !waits;
            if (waits)
                button->SetLocalScale(0);
            else
                ScaleTo(*button, 1, 0.3).With(Ease::OutBack);
        }
    SceneObject& hand = GameTutorials::Instance->HandRectTransform->Object();
    // With no visible choice `shown` would be empty, and the remainder below would divide by zero.
    if (!waits || !hand.IsActive() || visibleUpgrades == 0)
        return;
    constexpr float stay = 1.3f;
    handTimer += Time::Frame();
    std::vector<const SceneObject*> shown;
    for (const Ref<UpgradeDialogChoice>& choice : choices)
        if (choice->Object().IsActive())
            shown.push_back(&choice->Object());
    // Each choice gets 1.3 seconds in turn: after 3 seconds the quotient is 2.3, which is index 2
    // and, with two choices shown, the first again.
    const SceneObject& next = *shown[std::size_t(handTimer / stay) % shown.size()];
    // The exponential makes the hand glide equally fast at any frame rate; at 60 frames a second
    // it covers about 14 percent of what is left in each.
    hand.SetPosition(Mix(hand.Position(), next.Position(), 1 - std::exp(-9 * Time::Frame())));
}

// --- Opening ---

bool UpgradeDialog::Open(UpgradeGroup& group, bool isNew) { return Open(group, isNew, nullptr); }

bool UpgradeDialog::Open(UpgradeGroup& group, bool isNew, const Resource* unlock) {
    if (Object().IsActive())
        return false;
    choicesAreFree =
        isNew || DecorationLesson::Instance->IsAbout(group); // who is told to choose doesn't pay for it
    openedGroup = group;
    for (WorldAnimationSocket* seat : group.Object().GetAllInChildren<WorldAnimationSocket>())
        seat->Clear();
    const std::string& name = group.Object().Name;
    const std::vector<int>& owned = HouseDeeds::GetOwnedUpgradeGroupChoices(name);
    for (int i = 0; i < int(group.UpgradeChoices.size()); ++i) {
        // Ownership and price tier are written into the group's own choices here, and have to be
        // there before FillChoices; SetSelection and OnAcceptClick read them later.
        UpgradeChoice& choice = group.UpgradeChoices[i];
        choice.Owned = (!isNew && i == group.GetCurrentChoice()) || // whatever it has cost, it stands there
                       std::find(owned.begin(), owned.end(), i) != owned.end();
        choice.PriceTier = Prices().GetPriceTierForUpgradeGroupChoice(name, i);
    }
    NavigationManager::AddToStack(*this);
    CancelButton->SetActive(!isNew);
    Object().SetActive(true);
    if (!isNew)
        AudioManager::Play(OpenAudio);

    WorldCamera& camera = *World::Instance->WorldCamera;
    // Has to be taken before the camera is fixed on the group, since Close returns to this view
    // during a story.
    cameFrom = camera.GetView();
    view = camera.FixOnPosition("chooser", group.GetFocusPoint(), group.CameraFocusDistance,
                                FixTask::PeopleAtWork());
    World::Instance->Get<Foreground>()->Fade(group.Object(), group.CameraFocusDistance, *BarRect);
    if (!World::IsPlayingStory())
        display = HideDisplay("chooser");

    PlateRect->Object().SetActive(false);
    // Also counts the visible buttons, which SetBarWidth needs further down.
    UpgradeDialogChoice* unlocked = FillChoices(unlock);
    UiRect& rect = *Object().Rect();
    rect.SetAnchoredPosition({rect.AnchoredPosition().X, Hidden});
    sliding.Kill();
    sliding = Sequence(*this);
    sliding.Pause(isNew ? 0.6 : 0.2).Append(AnchorYTo(rect, 0, 0.3).With(Ease::OutSine));
    sliding.Call([this] {
        Engine::Shoot("UpgradeDialog");
        if (DecorationLesson::Instance->AwaitsPick())
            ShowChangeTutorial();
    });
    SetBarWidth();
    // Without an unlock the look that stands there is selected. With one that matches no button,
    // no lock will fall, so the blocked input has to be released here. Otherwise the bar scrolls
    // to the button, whose falling lock releases the input and makes the selection.
    if (!unlock)
        After(*this, 0.05, [this] {
            if (DecorationLesson::Instance->AwaitsPick()) // nothing looks as if it had been chosen
                return;
            SetSelection(openedGroup->GetCurrentChoice());
            ScrollToChosen();
        });
    else if (!unlocked)
        unlocking.Release();
    else if (ChoiceScrollView->Enabled())
        After(*this, 0.05, [this, choice = Ref<UpgradeDialogChoice>(unlocked)] { ScrollTo(*choice); });
    return true;
}

// Of several that are won at once the first opens; the others are in their choosers from now on.
void UpgradeDialog::OpenForUpgradeUnlock(UpgradeGroup& group, const Resource& unlock) {
    if (Object().IsActive() || unlocking.Held())
        return;
    Dialogs::CloseAll();
    // Held from here until the lock has fallen off, which also turns away a second unlock in the
    // meantime. If Open fails after the delay, it is released there.
    unlocking = BlockInput("new look");
    auto there = World::Instance->WorldCamera->FixOnPosition("new look", group.GetFocusPoint(),
                                                             group.CameraFocusDistance);
    // The camera's guard travels in the callback, so that the view is held until Open has fixed it
    // for itself.
    After(*this, 0.8, [this, there, group = Ref<UpgradeGroup>(group), unlock] {
        bool isNew = HouseDeeds::GetUpgradeGroupChoice(group->Object().Name) == WorldState::NoChoice;
        if (!Open(*group, isNew, &unlock))
            unlocking.Release();
    });
}

// Returns the button of the choice that has just been unlocked.
UpgradeDialogChoice* UpgradeDialog::FillChoices(const Resource* unlock) {
    // This local pointer hides the member of the same name, which is the input guard.
    UpgradeDialogChoice* unlocking = nullptr;
    visibleUpgrades = 0;
    int count = int(openedGroup->UpgradeChoices.size());
    // Buttons are kept from one opening to the next, and the button at an index stands for the
    // choice at that index. With five buttons and three choices the last two are hidden; with six
    // choices one more is copied from the template.
    for (int i = 0; i < std::max(count, int(choices.size())); ++i) {
        if (i == int(choices.size())) {
            auto& button = ChoiceTemplate->Copy<UpgradeDialogChoice>(&ChoiceScrollView->Content->Object());
            button.Dialog = this;
            choices.push_back(button);
        }
        UpgradeDialogChoice& button = *choices[i];
        if (i >= count) {
            button.Object().SetActive(false);
            continue;
        }
        const UpgradeChoice& choice = openedGroup->UpgradeChoices[i];
        bool unlocksNow = unlock && choice.UnlockId == unlock->ID;
        button.SetUpgradeChoice(choice, i, unlocksNow);
        if (unlocksNow)
            unlocking = &button;
        const bool has = choice.Owned || (!choice.UnlockId.empty() && choice.IsUnlocked()); // bought, or won
        // A look that is neither bought nor won shows only if it isn't retired, and then only if
        // it is unlocked anyway or this season offers it. A retired one stays visible to those who
        // have it.
        const bool visible = has || (!choice.Retired && (choice.IsUnlocked() || button.InCurrentSeason));
        button.Object().SetActive(visible);
        visibleUpgrades += visible;
    }
    return unlocking;
}

// The bar is as wide as its buttons, or as the screen allows; then they scroll.
void UpgradeDialog::SetBarWidth() {
    screenWidth = Object().Rect()->Size().X;
    // The bar is first set to its greatest width, so that the size read next is what the screen
    // allows and not what the last group needed.
    BarRect->SetSizeDelta({-BesideBar, BarRect->SizeDelta().Y});
    float width = BarRect->Size().X, needed = float(visibleUpgrades) * ButtonWidth + BarEnds;
    bool fits = width > needed;
    ChoiceScrollView->SetEnabled(!fits);
    if (fits) {
        // Four buttons need 4 * 253 + 70 = 1082. If the greatest width is 1400, the delta becomes
        // 1082 - 1400 - 550 = -868, which is 318 less than before and leaves exactly 1082.
        BarRect->SetSizeDelta({needed - width - BesideBar, BarRect->SizeDelta().Y});
        ChoiceScrollView->Content->SetAnchoredPosition({0, 0});
    }
}

void UpgradeDialog::ScrollTo(const UpgradeDialogChoice& choice) {
    UiRect& content = *ChoiceScrollView->Content;
    // The furthest the content may move left. Content of 2000 in a view of 1400 gives -600; a
    // choice at 900 asks for 200 - 900 = -700 and is held at -600, so no gap opens on the right.
    float least = std::min(0.f, ChoiceScrollView->ViewportSize().X - content.Size().X);
    AnchorXTo(content, Clamp(200 - choice.Object().LocalPosition().X, least, 0), 0.3);
}

void UpgradeDialog::ScrollToChosen() {
    const int chosen = openedGroup->GetCurrentChoice();
    // A negative index means that nothing has been chosen, and a bar that fits has nothing to
    // scroll.
    if (chosen >= 0 && ChoiceScrollView->Enabled())
        ScrollTo(*choices[std::size_t(chosen)]);
}

// --- Choosing ---

void UpgradeDialog::ChangeSelection(int index) {
    // At most one change every half second, and none while the bar slides away, when the choice
    // has already been saved or reverted.
    if (changeTimer > 0 || closing)
        return;
    openedGroup->SetChoice(index, false);
    SetSelection(index);
    changeTimer = 0.5f;
}

void UpgradeDialog::SetSelection(int index) {
    // Goes through all the buttons to clear the glow of the others. An index of -1 matches none,
    // and the plate stays as it was.
    for (int i = 0; i < int(openedGroup->UpgradeChoices.size()); ++i) {
        choices[i]->SetSelected(i == index);
        if (i != index)
            continue;
        const UpgradeChoice& choice = openedGroup->UpgradeChoices[i];
        bool free = choice.Owned || choicesAreFree || choice.PriceTier == "0";
        PlateText->SetTerm(choice.NameTerm);
        PriceBar->SetActive(!free);
        PriceText->SetText(StringUtils::GetNumberString(Prices().GetPriceForTier(choice.PriceTier)));
        constexpr float beside = 44;
        // Room for the price and its gap. A name 300 wide with a price makes a plate of 300 + 88 +
        // 162 = 550, and the name moves 81 to the left to leave that room on the right; a free
        // look keeps its name in the middle.
        const float price = free ? 0 : PriceWidth + 12;
        PlateRect->SetWidth(PlateText->Get<Label>()->TextSize().X + 2 * beside + price);
        PlateText->Object().Rect()->SetAnchoredPosition({-price / 2, 3});
        SceneObject& plate = PlateRect->Object();
        plate.SetActive(true);
        plate.SetLocalScale({0, 1, 1});
        ScaleTo(plate, 1, 0.2).With(Ease::OutCubic);
    }
}

void UpgradeDialog::ShowChangeTutorial() {
    GameTutorials& tutorials = *GameTutorials::Instance;
    tutorials.ShowTutorialOverlay(0); // what is to be judged stays bright
    tutorials.ShowTextDialog("TUTORIALS/TUTORIAL_UPRADE_MAKE_CHOICE",
                             {0, -GameTutorials::InStrip}); // above the sign
    handTimer = 0;
    tutorials.ShowHand(choices[0]->Object().Position());
}

// --- Leaving ---

void UpgradeDialog::OnAcceptClick() {
    if (DecorationLesson::Instance->AwaitsPick() || closing)
        return;
    int chosen = openedGroup->GetCurrentChoice();
    // Nothing is paid for a first look, for one already owned, or when there is no choice at all.
    bool isPaid = !choicesAreFree && chosen >= 0 && !openedGroup->UpgradeChoices[chosen].Owned;
    // If the purchase doesn't go through, the chooser stays open with the look still on trial.
    if (isPaid && !HouseDeeds::PurchaseUpgradeGroupChoice(openedGroup->Object().Name, chosen))
        return;
    Close();
    openedGroup->SaveChoice(isPaid);
    AudioManager::Play(ConfirmAudio);
}

void UpgradeDialog::OnCancelClick() {
    if (DecorationLesson::Instance->AwaitsPick() || closing)
        return;
    openedGroup->RevertChoice();
    AudioManager::Play(CancelAudio);
    Close();
}

// Goes through the click handlers, so it too does nothing while the first pick is awaited or the
// bar is already closing.
void UpgradeDialog::CloseWithoutChoice() { choicesAreFree ? OnAcceptClick() : OnCancelClick(); }

void UpgradeDialog::GoBack() {
    // Open hides this button for a new decoration, so going back can't be used to avoid the first
    // choice.
    if (CancelButton->IsActive())
        OnCancelClick();
}

void UpgradeDialog::Close() {
    // Stays set until the slide has ended. The object is active for as long, so Open refuses
    // another group in the meantime.
    closing = true;
    World::Instance->Get<Foreground>()->Return();
    sliding.Kill();
    sliding = Sequence(*this);
    sliding.Append(AnchorYTo(*Object().Rect(), Hidden, 0.3).With(Ease::InSine));
    if (World::IsPlayingStory()) { // it goes on where the people can be seen, and not what lies below them
        view = World::Instance->WorldCamera->FixOnPosition("after the choice", cameFrom.Point,
                                                           cameFrom.Distance, FixTask::PeopleAtWork());
        sliding.Pause(0.4);
    } else
        view.Release();
    // Only now is the object switched off, which lets the slide be seen; in a story the camera is
    // also held until here, while the display comes back at once.
    sliding.Call([this] {
        closing = false;
        view.Release();
        Object().SetActive(false);
    });
    display.Release();
    NavigationManager::Remove(*this);
}

// --- A button ---

static bool IsOfferedThisSeason(const std::string& unlockId) {
    // Gives no season outside the star pass or for a look without an unlock id, and so the answer
    // is false.
    const Season* season = Player::Instance.StarPassState.IsInSeason() && !unlockId.empty()
                               ? Player::Instance.GetCurrentSeason()
                               : nullptr;
    return season && season->HasUpgradeUnlock(unlockId);
}

void UpgradeDialogChoice::SetUpgradeChoice(const UpgradeChoice& choice, int index, bool unlocksNow) {
    Icon->Picture = choice.Icon;
    choiceIndex = index;
    SetSelected(false);
    InCurrentSeason = IsOfferedThisSeason(choice.UnlockId);
    unlocked =
        choice.Owned || choice.IsUnlocked(); // who bought it has it, also when others have to win it now
    UiRect& lock = *LockImage->Object().Rect();
    // The button may have been used before, and its lock may have been left where it fell.
    lock.SetAnchoredPosition({80, -75});
    // A look that is being unlocked now still starts with its lock, so that there is something to
    // fall.
    LockImage->Object().SetActive(!unlocked || unlocksNow);
    SeasonStarImage->Object().SetActive(InCurrentSeason);
    if (!unlocksNow)
        return;
    // After 1.45 seconds in all (0.5 + 0.25 + 0.4 + 0.3) the input is free again and the button
    // clicks itself, which selects the new look as a tap would.
    Sequence falling(*this);
    falling.Pause(0.5)
        .Append(AnchorTo(lock, {0, 30}, 0.25).With(Ease::InCubic))
        .Append(AnchorTo(lock, {-60, -250}, 0.4).With(Ease::OutCubic));
    falling.Pause(0.3).Call([this] {
        LockImage->Object().SetActive(false);
        Dialog->unlocking.Release();
        OnClick();
    });
}

void UpgradeDialogChoice::SetSelected(bool value) {
    selected = value;
    ButtonSelectGlow->Object().SetActive(value);
}

void UpgradeDialogChoice::OnClick() {
    DecorationLesson::Instance->OnPicked();
    // A locked look leads to the star pass instead of being tried on. During a story or while the
    // bar closes it does nothing, since the player must not be led away then.
    if (!unlocked) {
        if (World::IsPlayingStory() || Dialog->closing)
            return;
        // Copied before the chooser closes, since the id is still needed afterwards to open the
        // star pass at the right place.
        std::string unlockId = Dialog->openedGroup->UpgradeChoices[choiceIndex].UnlockId;
        Dialog->CloseWithoutChoice();
        if (WorldUI::Instance->OpenStarPassFor)
            WorldUI::Instance->OpenStarPassFor(unlockId);
        return;
    }
    if (selected)
        return;
    Dialog->ChangeSelection(choiceIndex);
    const UpgradeChoice& choice = Dialog->openedGroup->UpgradeChoices[choiceIndex];
    AudioManager::Play(choice.SelectSound);
    AudioManager::Play(choice.AdditionalSelectSound);
}

}
