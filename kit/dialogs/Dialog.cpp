/*
 * Opens and closes dialogs, lists the ones on screen and signals when the first covering one comes
 * and the last one goes. Opening lists the dialog, closes others if asked, switches it on and
 * starts its animation. Closing ends Opened at once, but the object stays active and listed until
 * the animation's event calls OnDialogClosed, which happens right away without an animator.
 */
#include "kit/dialogs/Dialog.h"

#include "kit/audio/AudioManager.h"
#include "kit/dialogs/ConnectionErrorDialog.h"
#include "kit/dialogs/Dialogs.h"
#include "platform/Animator.h"
#include "platform/Engine.h"
#include "platform/Interface.h"
#include "platform/services/Analytics.h"

#include <algorithm>
#include <vector>

namespace ORVO {

Signal<bool> Dialogs::Covered;

static std::vector<Ref<Dialog>> shown; // in the order in which they opened
// The rule lasts as long as its owner exists.
static Ref<Tracked> oneAtATime;

// Counts only what is Opened, so a dialog in its closing animation no longer covers, although
// AnyOpen still counts it.
static bool IsCovered() {
    return std::any_of(shown.begin(), shown.end(), [](const Ref<Dialog>& dialog) {
        return dialog && dialog->Opened && dialog->CloseWorldUI;
    });
}

bool Dialogs::AnyOpen() {
    return std::any_of(shown.begin(), shown.end(), [](const Ref<Dialog>& dialog) {
        return dialog && dialog->Object().IsActiveInScene();
    });
}

void Dialogs::CloseAll() {
    for (const auto& dialog : std::vector(shown)) // closing one may open another
        if (dialog && dialog->Object().IsActiveInScene() &&
            !dynamic_cast<ConnectionErrorDialog*>(dialog.Get())) // the game starts over when it is answered
            dialog->CloseDialog();
}

void Dialogs::OneAtATime(Tracked& owner) { oneAtATime = owner; }

void Dialog::OnCreate() {
    Animator = Get<ORVO::Animator>();
    controls = Get<CanvasGroup>();
    if (!controls)
        controls = Object().Add<CanvasGroup>();
    if (!Opened)
        Object().SetActive(false);
}

void Dialog::ListClipEvents(ClipEvents& events) {
    events.Needs("OnDialogOpened", [this] {
        OnDialogOpened();
        Engine::Shoot(Object().Name); // not before all of it can be seen
    });
    events.Needs("OnDialogClosed", [this] { OnDialogClosed(); });
}

bool Dialog::HasSettled(double after) const { return Time::Game() > openedAt + after; }

bool Dialog::OpenDialog() {
    if (Object().IsActiveInScene())
        return false;
    // Asked before this one counts, so Covered is raised only on a change. When B replaces A and
    // both cover, B is listed and Opened before A closes, so neither true nor false is sent.
    bool covered = IsCovered();
    Opened = true;
    openedAt = Time::Game();
    CrashReporter::Get().Log("Open Dialog: " + Object().Name);
    std::erase_if(shown, [](const Ref<Dialog>& dialog) { return !dialog; });
    shown.push_back(*this);
    // This dialog isn't active yet, so CloseAll passes it over.
    if (CloseOtherDialogs && oneAtATime)
        Dialogs::CloseAll();
    if (CloseWorldUI && !covered)
        Dialogs::Covered.Raise(true);
    NavigationManager::AddToStack(*this);
    Object().SetActive(true);
    controls->Interactable = Interactable = true;
    if (Animator) {
        Animator->SetTrigger("Open");
        // Puts the first pose of the opening in place at once, not a frame later.
        Animator->Advance(0);
    } else {
        Engine::Shoot(Object().Name);
    }
    if (Overlay)
        Overlay->Show();
    AudioManager::Play(OpenSound);
    return true;
}

bool Dialog::CloseDialog() {
    if (!Object().IsActiveInScene() || !Opened)
        return false;
    Opened = false;
    CrashReporter::Get().Log("Close Dialog: " + Object().Name);
    NavigationManager::Remove(*this);
    controls->Interactable = Interactable = false; // or a late tap would count once more
    if (Animator && Animator->Controller())
        Animator->SetTrigger("Close");
    else
        OnDialogClosed();
    if (Overlay)
        Overlay->Hide();
    AudioManager::Play(CloseSound);
    if (CloseWorldUI && !IsCovered())
        Dialogs::Covered.Raise(false);
    return true;
}

// Switched off and unlisted before the action runs, so the action can open this same dialog again,
// which OpenDialog refuses while it is active.
void Dialog::OnDialogClosed() {
    Object().SetActive(false);
    std::erase(shown, Ref<Dialog>(*this));
    if (OnDialogClosedAction) {
        auto action = OnDialogClosedAction; // it may set another
        action();
    }
}

void Dialog::GoBack() {
    if (ClosedByBackKey)
        CloseDialog();
}

}
