#include "social/accounts/ProfileConflictDialog.h"

#include "base/Text.h"
#include "kit/Kit.h"
#include "kit/Skins.h"
#include "kit/StringUtils.h"
#include "kit/widgets/Turning.h"
#include "platform/Localisation.h"
#include "platform/services/Device.h"
#include "session/BackendSession.h"
#include "session/services/GameAnalytics.h"
#include "session/services/SignInWithAppleManager.h"
#include "session/services/SocialLogin.h"

#include <ctime>

namespace ORVO {

static constexpr const char* Word = "DIALOGS/PROFILE_CONFLICT/CONFIRM_WORD";

static constexpr ProfileConflictDialog::Login Social = {
    "facebook", SocialLogin::MoveSocialLoginToCurrentAccount,
    SocialLogin::MoveAccountToOtherAccountWithSocialLogin,
    [](ProfileConflictDialog::Done done) { SocialLogin::Logout(false, std::move(done)); }};
static constexpr ProfileConflictDialog::Login Apple = {
    "appleid", SignInWithAppleManager::MoveIdentityToCurrentAccount,
    SignInWithAppleManager::MoveToOtherAccount,
    [](ProfileConflictDialog::Done done) { done(); }}; // it holds no session

void ProfileConflictDialog::Profile::Show(const AccountComparison::Details& details) {
    std::time_t seconds = std::time_t(details.LastLogin / 1000);
    const std::tm date = *std::localtime(&seconds);
    TimeText->SetText(
        Format(Localisation::Translate("MISC/DATE"), date.tm_mday, date.tm_mon + 1, date.tm_year + 1900));
    LevelText->SetText(
        Format(Localisation::Translate("DIALOGS/PROFILE_CONFLICT/LEVEL"), details.CurrentLevel));
    CoinsText->SetText(StringUtils::GetNumberString(details.Coins));
    DiamondsText->SetText(StringUtils::GetNumberString(details.Diamonds));
    StarsText->SetText(StringUtils::GetNumberString(details.Stars.value_or(0)));
    StarsText->Object().Parent()->SetActive(details.Stars.has_value());
}

void ProfileConflictDialog::Track(const char* what) const {
    GameAnalytics::TrackCustomEvent(Format("account_{0}_{1}", login->Name, what),
                                    {{"version", Device::Get().Version()},
                                     {"current_playfab_id", comparison.CurrentAccount.PlayerId},
                                     {"other_playfab_id", comparison.OtherAccount.PlayerId}},
                                    true);
}

void ProfileConflictDialog::OpenComparison(const AccountComparison& newComparison, const Login& by,
                                           Done callback) {
    if (!OpenDialog())
        return callback(); // it asks already
    comparison = newComparison;
    login = &by;
    done = std::move(callback);
    waiting = false;
    ThisProfile.Show(comparison.CurrentAccount);
    OtherProfile.Show(comparison.OtherAccount);
    ShowConfirmation(false);
    Track("open_merge_screen");
}

void ProfileConflictDialog::ShowConfirmation(bool shown) {
    Choice->SetActive(!shown);
    Confirmation->SetActive(shown);
    InputField->Set("");
}

void ProfileConflictDialog::OnSelectProfileClick(bool thisAccount) {
    keepsThis = thisAccount;
    const auto& chosen = thisAccount ? comparison.CurrentAccount : comparison.OtherAccount;
    ConfirmText->SetText(Format(Localisation::Translate("DIALOGS/PROFILE_CONFLICT/CONFIRM_DESC"),
                                chosen.CurrentLevel, Localisation::Translate(Word)));
    ShowConfirmation(true);
    InputField->Focus();
}

void ProfileConflictDialog::OnUpdate() {
    SubmitButton->Interactable = LowerCase(InputField->Text()) == LowerCase(Localisation::Translate(Word));
    LoadingIndicator->Object().SetActive(waiting);
    DefaultContent->SetActive(!waiting);
}

void ProfileConflictDialog::OnConfirmClick() {
    if (std::exchange(waiting, true))
        return;
    auto decided = [self = Ref<ProfileConflictDialog>(this)] {
        if (self)
            self->OnDecided();
    };
    (keepsThis ? login->KeepThis : login->MoveToOther)(decided);
}

void ProfileConflictDialog::OnDecided() {
    auto callback = std::exchange(done, nullptr);
    waiting = false;
    CloseDialog();
    if (callback)
        callback();
}

bool ProfileConflictDialog::CloseDialog() {
    if (waiting || !Dialog::CloseDialog())
        return false;
    if (auto callback = std::exchange(done, nullptr)) {
        Track("cancel_merge_screen");
        login->Drop(callback);
    }
    return true;
}

void ProfileConflictDialog::GoBack() {
    if (!waiting && Confirmation->IsActive())
        ShowConfirmation(false);
    else
        CloseDialog();
}

// The game starts over, and with it whoever has asked.
void ProfileConflictDialog::Forget() {
    done = nullptr;
    waiting = false;
    CloseDialog();
}

static ProfileConflictDialog::Profile BuildProfile(SceneObject& page, const char* name, float x,
                                                   ProfileConflictDialog& dialog, bool isThis) {
    SceneObject& card = UI::Area(page, name, {x, -82}, {480, 584});
    UI::Dress(card, UI::Skins::Inner);
    ProfileConflictDialog::Profile profile;
    UI::Text(card, name, {0, 248}, {430, 60}, 48);
    profile.LevelText = UI::Text(card, "", {0, 185}, {430, 80}, UI::Large);
    UI::Text(card, "DIALOGS/PROFILE_CONFLICT/LAST_LOGIN", {-90, 134}, {220, 44}, UI::Small);
    profile.TimeText = UI::Text(card, "", {110, 134}, {180, 44}, UI::Small);
    profile.CoinsText = UI::Counter(card, "icon/coin", {0, 60});
    profile.DiamondsText = UI::Counter(card, "icon/diamond", {0, -26});
    profile.StarsText = UI::Counter(card, "icon/star", {0, -112});
    UI::KitButton& select = UI::GreenButton(card, "DIALOGS/PROFILE_CONFLICT/SELECT", {0, -222}, {320, 104});
    select.Object().Name = isThis ? "This" : "Other";
    select.Clicked.Add(dialog, [&dialog, isThis] { dialog.OnSelectProfileClick(isThis); });
    return profile;
}

ProfileConflictDialog& ProfileConflictDialog::Build(SceneObject& canvas) {
    auto& dialog = UI::Fill(canvas, "ProfileConflictDialog").Add<ProfileConflictDialog>();
    dialog.CloseOtherDialogs = false; // the player goes on where they were
    SceneObject& panel = UI::DialogPanel(dialog, "DIALOGS/PROFILE_CONFLICT/TITLE", {1160, 860}, false);
    UI::CloseButton(panel).Clicked.Add(dialog, &ProfileConflictDialog::GoBack);

    SceneObject& choice = UI::Fill(panel, "Choice");
    dialog.Choice = choice;
    UI::Text(choice, "DIALOGS/PROFILE_CONFLICT/DESC", {0, 265}, {1000, 60});
    dialog.ThisProfile = BuildProfile(choice, "DIALOGS/PROFILE_CONFLICT/THIS", -260, dialog, true);
    dialog.OtherProfile = BuildProfile(choice, "DIALOGS/PROFILE_CONFLICT/OTHER", 260, dialog, false);

    SceneObject& confirmation = UI::Fill(panel, "Confirmation");
    dialog.Confirmation = confirmation;
    SceneObject& content = UI::Fill(confirmation, "Content");
    dialog.DefaultContent = content;
    dialog.ConfirmText = UI::Text(content, "", {0, 170}, {940, 200});
    dialog.InputField = UI::Field(content, Word, {0, -10}, 500);
    dialog.LoadingIndicator = UI::Spinner(confirmation, {0, -10});
    dialog.SubmitButton = UI::GreenButton(content, "DIALOGS/PROFILE_CONFLICT/CONFIRM", {0, -220});
    dialog.SubmitButton->Clicked.Add(dialog, &ProfileConflictDialog::OnConfirmClick);

    BackendSession::StartsOver.Add(dialog, &ProfileConflictDialog::Forget);
    auto asks = [&dialog](const Login& by) {
        return [&dialog, &by](const Json& answer, const Done& callback) {
            AccountComparison both;
            if (Guarded("account comparison", [&] { FromJson(answer, both); }))
                dialog.OpenComparison(both, by, callback);
            else
                by.Drop(callback);
        };
    };
    SocialLogin::OnAccountConflict.Add(dialog, asks(Social));
    SignInWithAppleManager::OnAccountConflict.Add(dialog, asks(Apple));
    return dialog;
}

}
