#include "social/visit/SocialConnectDialog.h"

#include "base/Text.h"
#include "kit/Kit.h"
#include "kit/Skins.h"
#include "kit/StringUtils.h"
#include "kit/currency/CurrencyUI.h"
#include "platform/Files.h"
#include "session/CurrentTitle.h"
#include "session/Deeds.h"
#include "session/GameValues.h"
#include "session/Player.h"
#include "session/ServerTime.h"
#include "session/services/SocialLogin.h"
#include "social/guestbook/GuestWindow.h"

namespace ORVO {

// A file that stands for what the player connects for: they may choose their other house, and the game starts
// over on the way there.
static constexpr const char* Promise = "promised-reward";

static const Resources& Rewards() { return CurrentTitle().Globals.SocialRewards; }

bool SocialConnectDialog::IsDue() {
    const Player& player = Player::Instance;
    return player.SocialConnectPromptTime >= 0 && !SocialLogin::IsLoggedIn() && !player.SocialRewarded &&
           player.CurrentLevel >= GameValues::Instance().FirstConnectLevel &&
           player.SocialConnectPromptTime < BackendSession::GetServerTimeMilliseconds();
}

bool SocialConnectDialog::OpenDialog() {
    if (!Dialog::OpenDialog())
        return false;
    connecting = false;
    CoinRewardAmountText->SetText(
        Rewards().empty() ? "" : "+" + StringUtils::GetNumberString(Rewards().front().Amount));
    for (const auto& window : windows)
        window->Show(GuestWindow::View::Empty);
    return true;
}

void SocialConnectDialog::OnDialogOpened() {
    Dialog::OnDialogOpened();
    for (std::size_t i = 0; i < windows.size(); ++i)
        After(*this, 0.25 * double(i), [this, i] { windows[i]->Show(GuestWindow::View::Staying); });
}

void SocialConnectDialog::OnConnectClick() {
    if (std::exchange(connecting, true))
        return;
    Guarded(Promise, [] { Files::Write(Promise, ""); });
    SocialLogin::Connect([self = Ref<SocialConnectDialog>(this)] {
        if (self)
            self->OnConnected();
    });
}

void SocialConnectDialog::OnConnected() {
    connecting = false;
    KeepPromise();
    if (SocialLogin::IsLoggedIn())
        CloseDialog();
}

// A house that has had it gets nothing.
bool SocialConnectDialog::KeepPromise() {
    if (!Files::Exists(Promise))
        return false;
    const bool isPaid = SocialLogin::IsLoggedIn() && Deeds::TakeSocialReward(bool(CurrencyUI::Instance));
    Files::Delete(Promise); // last: the game may end here
    if (!isPaid)
        return false;
    for (const Resource& reward : Rewards())
        if (CurrencyUI::Instance && reward.ResourceType == ResourceType::Currency &&
            reward.ID == Currency::Coins)
            CurrencyUI::Instance->CreateFloatersToCurrency(CurrencyType::Coin, reward.Amount, 100,
                                                           CoinSpawnPosition->Position(), 1, 20);
    FriendsFound.Raise();
    return true;
}

void SocialConnectDialog::OnLaterClick() {
    if (connecting)
        return;
    Deeds::PostponeSocialConnect();
    CloseDialog();
}

void SocialConnectDialog::OnNoClick() {
    if (connecting)
        return;
    Deeds::DeclineSocialConnect();
    CloseDialog();
}

// Who they are comes first, then what one does together, then the coins. To wave it away is to be asked
// again.
SocialConnectDialog& SocialConnectDialog::Build(SceneObject& canvas) {
    auto& dialog = UI::Fill(canvas, "FacebookConnectDialog").Add<SocialConnectDialog>();
    SceneObject& panel = UI::DialogPanel(dialog, "DIALOGS/FACEBOOK_CONNECT/TITLE", {1120, 840}, false);
    panel.Rect()->SetAnchoredPosition({0, -62}); // below the counters, to which the coins fly
    UI::CloseButton(panel).Clicked.Add(dialog, &SocialConnectDialog::OnLaterClick);
    float x = -310;
    int number = 0;
    for (const char* face : {"guests/guest-0", "guests/guest-1", "guests/guest-3"}) {
        GuestWindow& window = GuestWindow::Build(panel, {x, 134});
        SceneObject& plate = UI::Area(panel, "Name", {x, -26}, {200, 56});
        UI::Dress(plate, UI::Skins::Counter).TakesHits = false;
        UI::Text(plate, Format("DIALOGS/FACEBOOK_CONNECT/FRIEND_{0}", ++number), {0, 2}, {160, 44}, 36);
        window.Object().SetLocalScale(0.92f);
        window.Guest->Picture = Sprites::Get(face);
        window.Guest->KeepAspect = true;
        dialog.windows.push_back(window);
        x += 310;
    }
    UI::Text(panel, "DIALOGS/FACEBOOK_CONNECT/DESC", {0, -128}, {920, 110});
    UI::GreenButton(panel, "DIALOGS/FACEBOOK_CONNECT/CONNECT", {0, -268}, {400, 150})
        .Clicked.Add(dialog, &SocialConnectDialog::OnConnectClick);
    Image& coins = UI::Picture(panel, "item/CN", {276, -262}, {110, 110});
    dialog.CoinSpawnPosition = coins.Object();
    dialog.CoinRewardAmountText = UI::BrightText(panel, "", {410, -262}, {170, 80}, UI::Large);
    UI::CreamButton(panel, "DIALOGS/FACEBOOK_CONNECT/NO", {-370, -268}, {260, 90})
        .Clicked.Add(dialog, &SocialConnectDialog::OnNoClick);
    return dialog;
}

}
