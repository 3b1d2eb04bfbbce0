#include "social/visit/SocialConnectDialog.h"

#include "kit/Kit.h"
#include "kit/StringUtils.h"
#include "kit/currency/CurrencyUI.h"
#include "session/CurrentTitle.h"
#include "session/Deeds.h"
#include "session/services/SocialLogin.h"

namespace ORVO {

static const Resources& Rewards() { return CurrentTitle().Globals.SocialRewards; }

bool SocialConnectDialog::OpenDialog() {
    if (!Dialog::OpenDialog())
        return false;
    connecting = false;
    CoinRewardAmountText->SetText(Rewards().empty() ? ""
                                                    : StringUtils::GetNumberString(Rewards().front().Amount));
    return true;
}

void SocialConnectDialog::OnConnectClick() {
    if (std::exchange(connecting, true))
        return;
    SocialLogin::Connect([self = Ref<SocialConnectDialog>(this)] {
        if (self)
            self->OnConnected();
    });
}

void SocialConnectDialog::OnConnected() {
    connecting = false;
    if (!SocialLogin::IsLoggedIn())
        return;
    if (Deeds::TakeSocialReward(bool(CurrencyUI::Instance)))
        ShowReward();
    CloseDialog();
}

void SocialConnectDialog::ShowReward() {
    for (const Resource& reward : Rewards())
        if (CurrencyUI::Instance && reward.ResourceType == ResourceType::Currency &&
            reward.ID == Currency::Coins)
            CurrencyUI::Instance->CreateFloatersToCurrency(CurrencyType::Coin, reward.Amount, 100,
                                                           CoinSpawnPosition->Position(), 1, 20);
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

SocialConnectDialog& SocialConnectDialog::Build(SceneObject& canvas) {
    auto& dialog = UI::Fill(canvas, "FacebookConnectDialog").Add<SocialConnectDialog>();
    SceneObject& panel = UI::DialogPanel(dialog, "DIALOGS/FACEBOOK_CONNECT/TITLE", {980, 720}, false);
    // To wave it away is to be asked again.
    UI::CloseButton(panel).Clicked.Add(dialog, &SocialConnectDialog::OnLaterClick);
    UI::Picture(panel, "ui/glow", {0, 110}, {420, 420});
    Image& coins = UI::Picture(panel, "item/CN", {0, 120}, {220, 220});
    dialog.CoinSpawnPosition = coins.Object();
    dialog.CoinRewardAmountText = UI::BrightText(panel, "", {0, 30}, {360, 90}, UI::Huge);
    UI::Text(panel, "DIALOGS/FACEBOOK_CONNECT/DESC", {0, -60}, {800, 70});
    UI::GreenButton(panel, "DIALOGS/FACEBOOK_CONNECT/CONNECT", {300, -210}, {280, 130})
        .Clicked.Add(dialog, &SocialConnectDialog::OnConnectClick);
    UI::OrangeButton(panel, "DIALOGS/FACEBOOK_CONNECT/LATER", {0, -210}, {280, 130})
        .Clicked.Add(dialog, &SocialConnectDialog::OnLaterClick);
    UI::OrangeButton(panel, "DIALOGS/FACEBOOK_CONNECT/NO", {-300, -210}, {280, 130})
        .Clicked.Add(dialog, &SocialConnectDialog::OnNoClick);
    return dialog;
}

}
