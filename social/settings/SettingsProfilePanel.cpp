#include "social/settings/SettingsProfilePanel.h"

#include "base/Text.h"
#include "kit/Kit.h"
#include "kit/Skins.h"
#include "kit/dialogs/NameInputDialog.h"
#include "platform/services/SocialNetwork.h"
#include "session/BackendSession.h"
#include "session/Player.h"
#include "session/services/SocialLogin.h"
#include "social/friends/Avatars.h"

namespace ORVO {

// Who is connected has the picture of the social network in place of the default one.
std::string SettingsProfilePanel::UrlOf(int index) const {
    if (index == 0 && SocialLogin::IsLoggedIn())
        return "facebook:" + SocialNetwork::Get().CurrentToken().UserId;
    return "avatar:" + Avatars::Names()[index];
}

void SettingsProfilePanel::OnEnable() {
    Avatars::Show(*PlayerAvatars[0].Avatar, UrlOf(0));
    OnAvatarSelection(std::max(0, Avatars::GetAvatarIndexWithUrl(BackendSession::PlayerProfile.AvatarUrl)));
    InputField->Set(Player::Instance.GetPlayerName().value_or(""));
    SubmitButton->Interactable = false;
}

void SettingsProfilePanel::OnAvatarSelection(int index) {
    selected = index;
    for (int i = 0; i < int(PlayerAvatars.size()); ++i)
        PlayerAvatars[i].Mark->SetActive(i == index);
    Avatars::Show(*SelectedAvatarMiniature, UrlOf(index));
    UpdateSubmitButtonInteractivity();
}

void SettingsProfilePanel::UpdateSubmitButtonInteractivity() {
    NameInputDialog::Shorten(*InputField);
    SubmitButton->Interactable = NameInputDialog::IsGoodName(InputField->Text());
}

void SettingsProfilePanel::OnSubmitClick() {
    SubmitButton->Interactable = false;
    if (std::string name = Trim(InputField->Text()); name != Player::Instance.GetPlayerName())
        Player::Instance.SetPlayerName(name);
    const std::string& before = BackendSession::PlayerProfile.AvatarUrl;
    if (std::string url = UrlOf(selected); url != (before.empty() ? Avatars::DefaultUrl : before))
        BackendSession::SetPlayerAvatarUrl(url);
}

SettingsProfilePanel& SettingsProfilePanel::Build(SceneObject& panel) {
    SceneObject& area = UI::Area(panel, "Profile", {0, 0}, {960, 620});
    auto& page = area.Add<SettingsProfilePanel>();
    SceneObject& frame = UI::Area(area, "Picture", {-360, 195}, {176, 176});
    UI::Dress(frame, UI::Skins::Card);
    page.SelectedAvatarMiniature = UI::Picture(frame, "guests/default", {0, 4}, {150, 156});
    UI::Text(area, "DIALOGS/SETTINGS/NAME", {-20, 250}, {440, 56}).Align.X = 0;
    page.InputField = UI::Field(area, "DIALOGS/SETTINGS/NAME", {-20, 170}, 440);
    page.InputField->Changed.Add(page,
                                 [&page](const std::string&) { page.UpdateSubmitButtonInteractivity(); });
    page.SubmitButton = UI::GreenButton(area, "DIALOGS/SETTINGS/SAVE", {340, 176}, {240, 120});
    page.SubmitButton->Clicked.Add(page, &SettingsProfilePanel::OnSubmitClick);

    constexpr int inRow = 5;
    constexpr Vec2 size = {166, 176};
    const std::vector<std::string>& names = Avatars::Names();
    for (int i = 0; i < int(names.size()); ++i) {
        int row = i / inRow, inThis = std::min(inRow, int(names.size()) - row * inRow);
        Vec2 place = {(float(i % inRow) - float(inThis - 1) / 2) * (size.X + 16), -10 - row * (size.Y + 14)};
        UI::KitButton& tile = UI::HiddenButton(area, place, size);
        tile.Object().Name = names[i];
        UI::Dress(tile.Object(), UI::Skins::Card).TakesHits = false;
        Image& avatar = UI::Picture(tile.Object(), "guests/default", {0, 4}, {142, 154});
        Avatars::Show(avatar, "avatar:" + names[i]);
        Image& mark = UI::Picture(tile.Object(), "ui/check", UI::TopRight(-14, -14), {64, 64});
        tile.Clicked.Add(page, [&page, i] { page.OnAvatarSelection(i); });
        page.PlayerAvatars.push_back({tile, avatar, mark.Object()});
    }
    return page;
}

}
