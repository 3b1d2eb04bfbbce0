#include "tests/social/SocialTest.h"

#include "platform/Localisation.h"
#include "social/settings/SettingsDialog.h"
#include "social/settings/SettingsMainPanel.h"
#include "social/settings/SettingsProfilePanel.h"

using namespace ORVO;

namespace {

class SettingsTest : public SocialTest {
protected:
    SettingsTest() {
        EnterAndWait();
        Input::Tap(Display().SettingsButton->Object());
        Engine::RunFor(0.7);
    }
    static SettingsDialog& Dialog() { return The<SettingsDialog>(); }
    static SettingsMainPanel& Main() { return *Dialog().MainPanel; }
    static const std::string& Avatar() { return PlayFabManager::PlayerProfile.AvatarUrl; }
    static bool SaysConnected() {
        EXPECT_NE(IsOpen(*Main().ConnectButton), IsOpen(*Main().DisconnectButton));
        return IsOpen(*Main().DisconnectButton);
    }
};

}

TEST_F(SettingsTest, SwitchesAreRemembered) {
    ASSERT_TRUE(IsOpen(Dialog()));
    Main().OnSoundClick();
    EXPECT_TRUE(Main().SoundOff->IsActive());
    EXPECT_FALSE(Main().MusicOff->IsActive());
    Press("DIALOGS/SETTINGS/NOTIFICATIONS_ON");
    EXPECT_EQ(Main().NotificationButtonLocalize->Term(), "DIALOGS/SETTINGS/NOTIFICATIONS_OFF");
    KillAndRestart();
    EXPECT_FALSE(Player::GetSettings().SoundOn);
    EXPECT_TRUE(Player::GetSettings().MusicOn);
    EXPECT_FALSE(Player::GetSettings().Notifications);
}

TEST_F(SettingsTest, OnlyAGoodNameIsTaken) {
    Dialog().ChangeTab(1);
    SettingsProfilePanel& page = *Dialog().ProfilePanel;
    EXPECT_EQ(page.InputField->Text(), "Alex");
    EXPECT_FALSE(page.SubmitButton->Interactable);
    for (auto [typed, kept, good] : {std::tuple("Jo", "Jo", false), {"Marguerite II", "Marguerite", true}}) {
        page.InputField->SetAndNotify(typed);
        EXPECT_EQ(page.InputField->Text(), kept);
        EXPECT_EQ(page.SubmitButton->Interactable, good) << typed;
    }
    Press("DIALOGS/SETTINGS/SAVE");
    EXPECT_FALSE(page.SubmitButton->Interactable);
    Tell();
    EXPECT_EQ(backend->Stored(PlayFabManager::PlayFabID).Profile.DisplayName, "Marguerite");
}

TEST_F(SettingsTest, TheAccountButtonTellsWhatIsTrue) {
    SocialNetwork::Get().Choose(SocialNetwork::Outcome::Cancelled, 0);
    Press("DIALOGS/SETTINGS/CONNECT");
    EXPECT_FALSE(SaysConnected());

    SocialNetwork::Get().Choose(SocialNetwork::Outcome::Success, 0);
    Main().OnAccountClick();
    EXPECT_TRUE(SaysConnected()); // already
    Main().OnAccountClick();      // too early to leave again
    Engine::RunFor(1);
    EXPECT_TRUE(FacebookManager::IsLoggedIn());
    EXPECT_TRUE(SaysConnected());
    EXPECT_EQ(Avatar(), "facebook:" + SocialNetwork::Get().CurrentToken().UserId);

    Press("DIALOGS/SETTINGS/DISCONNECT");
    Engine::RunFor(1);
    EXPECT_FALSE(FacebookManager::IsLoggedIn());
    EXPECT_FALSE(SaysConnected());
    EXPECT_EQ(Avatar(), "avatar:default");
}

TEST_F(SettingsTest, TheLanguageCountsWhenItsDialogCloses) {
    Press("DIALOGS/SETTINGS/LANGUAGE");
    EXPECT_TRUE(IsOpen(Dialog())); // behind it
    Press("Close");
    EXPECT_EQ(Localisation::Current().Code, "en");
    EXPECT_TRUE(IsOpen(Dialog()));
    Press("Close");
    EXPECT_FALSE(IsOpen(Dialog()));
    Engine::RunFor(1);
    EXPECT_FALSE(Display().BottomBar->IsHidden());
}
