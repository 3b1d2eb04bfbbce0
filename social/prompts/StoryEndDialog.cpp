/*
 * Asks for an e-mail address at the end of the story and hands over a present if the subscription
 * brings one. UpdateState fills the dialog from the address the session knows. Submit adds the
 * address, then subscribes it, and ends in OnEmailAddressSubscribed or ShowError. From
 * SetSubmitting(true) until one of these, input is blocked, so every way out has to call
 * SetSubmitting(false).
 */
#include "social/prompts/StoryEndDialog.h"

#include "kit/InputLocks.h"
#include "kit/Kit.h"
#include "kit/Skins.h"
#include "kit/dialogs/Dialogs.h"
#include "kit/rewards/UnpackPresentDialog.h"
#include "kit/widgets/Turning.h"
#include "platform/Localisation.h"
#include "platform/services/GameBackend.h"
#include "player/Email.h"
#include "player/calls/PlayerCalls.h"
#include "session/BackendSession.h"
#include "session/Deeds.h"
#include "session/LessonTags.h"
#include "session/Player.h"

namespace ORVO {

static constexpr const char* Invalid = "DIALOGS/STORY_END/INVALID";

bool StoryEndDialog::OpenDialog() {
    // A dialog that already stands there is left alone, since UpdateState would overwrite what the
    // player has typed.
    if (Object().IsActiveInScene())
        return false;
    UpdateState();
    return Dialog::OpenDialog();
}

bool StoryEndDialog::OpenUnlessAsked() {
    const Player& player = Player::Instance;
    // OpenDialog comes last, so it is reached only if neither the lesson nor an earlier
    // registration rules it out. The result says whether the dialog really opened.
    return !player.HasSeenTutorial(LessonTags::Letters) && !player.HasOrHadEmailRegistered && OpenDialog();
}

// Whoever ends the game before it stands there is asked again.
void StoryEndDialog::OnDialogOpened() { Player::Instance.AddSeenTutorial(LessonTags::Letters); }

void StoryEndDialog::UpdateState() {
    std::string address = BackendSession::GetEmailAdress();
    // Whether there is an address now decides the text, the buttons and the tick for the terms.
    // The gift goes by HasOrHadEmailRegistered instead, so after unsubscribing the form can be
    // back without a present beside it.
    bool registered = !address.empty();
    InputField->Set(address);
    Description->SetTerm(registered ? "DIALOGS/STORY_END/REGISTERED" : "DIALOGS/STORY_END/DESC");
    RegisteredState->SetActive(registered);
    UnregisteredState->SetActive(!registered);
    AcceptTermsToggle->Set(registered);
    Gift->Object().SetActive(!Player::Instance.HasOrHadEmailRegistered);
    ActivityIndicator->Object().SetActive(false);
    EmailErrorBackground->SetActive(false);
}

void StoryEndDialog::OnUpdate() {
    // Submit and update share one rule and one handler. Checking it on every update covers typing,
    // the tick and the end of a submission without a handler for each.
    SubmitButton->Interactable = UpdateButton->Interactable =
        !submitting.Held() && AcceptTermsToggle->IsOn() && IsEmailAddress(InputField->Text());
}

void StoryEndDialog::SetSubmitting(bool value) {
    // The guard holds the input lock, and putting an empty one in its place releases it. OnUpdate
    // reads the same guard for the submit and update buttons, so only the unsubscribe button is
    // set here.
    submitting = value ? BlockInput("e-mail address") : BusyCounter::Guard();
    ActivityIndicator->Object().SetActive(value);
    UnsubscribeButton->Interactable = !value;
}

void StoryEndDialog::Submit() {
    if (submitting.Held())
        return;
    std::string address = InputField->Text();
    // The second step, run once the address has been added. It keeps its own copy of the address,
    // so the one that was added is also the one subscribed. A lost connection gets its own words,
    // and any other error counts as an invalid address.
    auto added = [this, address](const CallReply& reply) {
        if (reply.Error)
            return ShowError(
                reply.Error->Code == GameBackend::NoConnection ? "DIALOGS/STORY_END/NO_CONNECTION" : Invalid);
        Deeds::SubscribeEmail({address, "end_of_content", "story_end_dialog"}, *this,
                              [this](bool valid, const Resources& present) {
                                  if (valid)
                                      OnEmailAddressSubscribed(present);
                                  else
                                      ShowError(Invalid);
                              });
    };
    const bool isThere = BackendSession::AddEmailAdress(address, *this, added);
    // The address is known and has been registered before, so there is nothing left to send.
    if (isThere && Player::Instance.HasOrHadEmailRegistered)
        return void(CloseDialog());
    SetSubmitting(true);
    // The address was added but never registered, so the first step is skipped and the second is
    // called directly with an empty reply, which carries no error. SetSubmitting comes before it,
    // so that its outcome can lift the block again.
    if (isThere) // the game ended before the address could subscribe
        added({});
}

void StoryEndDialog::OnEmailAddressSubscribed(const Resources& present) {
    SetSubmitting(false);
    if (present.empty()) {
        CloseDialog();
        return;
    }
    // The gift is hidden only after its picture has been handed over for the unpacking. This
    // dialog stays open behind and closes when the unpacking calls back.
    Dialogs::Find<UnpackPresentDialog>()->OpenForPresentImage(*Gift, present, "", [this] { CloseDialog(); });
    Gift->Object().SetActive(false);
}

void StoryEndDialog::ShowError(const char* term) {
    EmailErrorBackground->GetInChildren<Localiser>()->SetTerm(term);
    EmailErrorBackground->SetActive(true);
    // Shakes the parent, so the field moves along with its error frame.
    PunchPosition(*EmailErrorBackground->Parent(), {30, 0, 0}, 0.4);
    SetSubmitting(false);
}

void StoryEndDialog::Unsubscribe() {
    if (submitting.Held())
        return;
    SetSubmitting(true);
    Deeds::UnsubscribeEmail(*this, [this] {
        // By now the address is expected to be gone, so the dialog is filled anew and shows the
        // form for a first registration.
        UpdateState();
        SetSubmitting(false);
    });
}

StoryEndDialog& StoryEndDialog::Build(SceneObject& canvas) {
    auto& dialog = UI::Fill(canvas, "StoryEndDialog").Add<StoryEndDialog>();
    dialog.CloseWorldUI = true;
    SceneObject& panel = UI::DialogPanel(dialog, "DIALOGS/STORY_END/TITLE", {1000, 820});
    dialog.Description = UI::Text(panel, "DIALOGS/STORY_END/DESC", {0, 220}, {800, 120}).Get<Localiser>();

    // At the same place as the field but 720 wide against its 700, so it shows as a red rim of 10
    // on either side. Its words stand above it.
    dialog.EmailErrorBackground = UI::Area(panel, "Error", {0, 20}, {720, 112});
    UI::Dress(*dialog.EmailErrorBackground, UI::Skins::Field).Tint = Color::Hex(0xE8503A);
    UI::Text(*dialog.EmailErrorBackground, Invalid, {0, 84}, {700, 50}, UI::Small).Tint =
        Color::Hex(0xC03020);
    dialog.InputField = UI::Field(panel, "DIALOGS/STORY_END/EMAIL", {0, 20}, 700);
    // The first change to the text takes the error away, as it was about the old address.
    dialog.InputField->Changed.Add(
        dialog, [&dialog](const std::string&) { dialog.EmailErrorBackground->SetActive(false); });
    dialog.AcceptTermsToggle = UI::CheckBox(panel, "DIALOGS/STORY_END/TERMS", {0, -90}, 720);

    auto state = [&](const char* name) -> SceneObject& {
        return UI::Area(panel, name, {0, -240}, {860, 160});
    };
    SceneObject &fresh = state("Unregistered"), &known = state("Registered");
    dialog.UnregisteredState = fresh;
    dialog.RegisteredState = known;
    dialog.SubmitButton = UI::GreenButton(fresh, "DIALOGS/STORY_END/SUBSCRIBE", {0, 0});
    dialog.SubmitButton->Clicked.Add(dialog, &StoryEndDialog::Submit);
    dialog.UpdateButton = UI::GreenButton(known, "DIALOGS/STORY_END/UPDATE", {210, 0});
    dialog.UpdateButton->Clicked.Add(dialog, &StoryEndDialog::Submit);
    dialog.UnsubscribeButton = UI::OrangeButton(known, "DIALOGS/STORY_END/UNSUBSCRIBE", {-210, 0});
    dialog.UnsubscribeButton->Clicked.Add(dialog, &StoryEndDialog::Unsubscribe);

    dialog.Gift = UI::Picture(panel, "item/present-medium", {345, -215}, {220, 220});
    dialog.ActivityIndicator = UI::Spinner(panel, {410, 20}, 80);
    // The spinner lies over the end of the field, and taps there should still reach what is below.
    dialog.ActivityIndicator->TakesHits = false;
    return dialog;
}

}
