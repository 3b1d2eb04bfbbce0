#include "kit/dialogs/Dialog.h"

#include "base/Contains.h"
#include "kit/audio/AudioManager.h"
#include "platform/Animator.h"
#include "platform/Engine.h"
#include "platform/services/Analytics.h"
#include "session/YumbrelLife.h"
#include "world/WorldUI.h"

namespace ORVO {

void Dialog::OnCreate() {
    Animator = Get<ORVO::Animator>();
    if (WorldUI::Instance)
        WorldUI::Instance->AllDialogs.push_back(*this);
}

void Dialog::StartClosed() { Object().SetActive(false); }

void Dialog::ListClipEvents(ClipEvents& events) {
    events.Needs("OnDialogOpened", [this] {
        OnDialogOpened();
        Engine::Shoot(Object().Name); // not before all of it can be seen
    });
    events.Needs("OnDialogClosed", [this] { OnDialogClosed(); });
}

bool Dialog::OpenDialog() {
    if (Object().IsActiveInScene())
        return false;
    Opened = true;
    CrashReporter::Get().Log("Open Dialog: " + Object().Name);
    if (WorldUI::Instance) {
        auto& all = WorldUI::Instance->AllDialogs;
        if (!Contains(all, this))
            all.push_back(*this);
        if (CloseOtherDialogs)
            WorldUI::Instance->CloseAllDialogs();
        if (CloseWorldUI)
            WorldUI::Instance->HideElements();
    }
    AddToNavigationStack();
    Object().SetActive(true);
    Interactable = true;
    if (Animator) {
        Animator->SetTrigger("Open");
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
    RemoveFromNavigationStack();
    Interactable = false;
    if (Animator && Animator->Controller())
        Animator->SetTrigger("Close");
    else
        OnDialogClosed();
    if (Overlay)
        Overlay->Hide();
    AudioManager::Play(CloseSound);
    if (CloseWorldUI && WorldUI::Instance)
        WorldUI::Instance->ShowElements();
    return true;
}

void Dialog::OnDialogClosed() {
    Object().SetActive(false);
    if (OnDialogClosedAction) {
        auto action = OnDialogClosedAction; // it may set another
        action();
    }
}

void Dialog::AddToNavigationStack() {
    if (!IncludeInNavigationStack)
        return;
    isAddedToNavigationStack = true;
    YumbrelLife::NavigationManager.AddToStack(*this);
}

void Dialog::RemoveFromNavigationStack() {
    if (!IncludeInNavigationStack || !isAddedToNavigationStack)
        return;
    isAddedToNavigationStack = false;
    YumbrelLife::NavigationManager.Remove(*this);
}

void Dialog::GoBack() {
    if (IncludeInNavigationStack)
        CloseDialog();
}

}
