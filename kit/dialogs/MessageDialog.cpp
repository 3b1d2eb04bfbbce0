#include "kit/dialogs/MessageDialog.h"

#include "base/Text.h"
#include "kit/Kit.h"
#include "kit/dialogs/Overlay.h"
#include "platform/Animator.h"
#include "platform/Engine.h"
#include "platform/Localisation.h"
#include "platform/services/Device.h"
#include "session/services/FriendRequestManager.h"

namespace ORVO {

Ref<MessageDialog> MessageDialog::Instance;

void MessageDialog::Tell(const std::string& term) {
    if (!Instance)
        return;
    Instance->message->SetTerm(term);
    Instance->OpenDialog();
}

// Names under ".example" belong to nobody, for ever.
static bool IsMadeUp(const std::string& address) {
    std::vector<std::string> parts = Split(address, '/');
    return parts.size() < 3 || LowerCase(parts[2]).ends_with(".example");
}

void MessageDialog::OpenPage(const std::string& address) {
    if (IsMadeUp(address))
        Tell("STAND_IN/PAGE");
    else
        Device::Get().OpenAddress(address);
}

void MessageDialog::OnCreate() {
    Instance = this;
    animator = Get<ORVO::Animator>();
    Object().SetActive(false);
    InvitationLinks::StoreLinkMade.Add(*this, [](const std::string& link) { OpenPage(link); });
}

void MessageDialog::ListClipEvents(ClipEvents& events) {
    events.Knows("OnDialogOpened", [this] { Engine::Shoot(Object().Name); });
    events.Needs("OnDialogClosed", [this] { OnDialogClosed(); });
}

void MessageDialog::OpenDialog() {
    if (Object().IsActiveInScene())
        return;
    opened = true;
    Object().SetActive(true);
    animator->SetTrigger("Open");
    animator->Advance(0);
    overlay->Show();
    NavigationManager::AddToStack(*this);
}

void MessageDialog::CloseDialog() {
    if (!std::exchange(opened, false))
        return;
    if (OnClose)
        OnClose();
    animator->SetTrigger("Close");
    overlay->Hide();
    NavigationManager::Remove(*this);
}

void MessageDialog::OnDialogClosed() { Object().SetActive(false); }

// It drops in like a note that somebody puts down.
static AnimatorController Drops() {
    return AnimatorController("message")
        .Trigger("Open")
        .Trigger("Close")
        .State("Waiting")
        .State("Open", Clip("message/open", 0.4f)
                           .MoveY("Panel", {{0, 900}, {0.25f, -24}, {0.4f, 0}})
                           .Turn("Panel", {{0, -5}, {0.25f, 1.5f}, {0.4f, 0}})
                           .At(0.4f, "OnDialogOpened"))
        .State(
            "Close",
            Clip("message/close", 0.25f).MoveY("Panel", {{0, 0}, {0.25f, 900}}).At(0.25f, "OnDialogClosed"))
        .OnAny("Open", "Open")
        .OnAny("Close", "Close");
}

MessageDialog& MessageDialog::Build(SceneObject& canvas) {
    Overlay& dim = UI::Dim(canvas);
    auto& dialog = UI::Fill(canvas, "MessageDialog").Add<MessageDialog>();
    dialog.overlay = dim;
    dialog.Object().Add<ORVO::Animator>().Use(Drops());
    SceneObject& panel = UI::Panel(dialog.Object(), "STAND_IN/MARK", {0, 0}, {900, 520});
    dialog.message = UI::Text(panel, "STAND_IN/PAGE", {0, 50}, {740, 220}).Get<Localiser>();
    UI::GreenButton(panel, "STAND_IN/CLOSE", {0, -140}, {340, 140})
        .Clicked.Add(dialog, &MessageDialog::CloseDialog);
    return dialog;
}

}
