#include "tests/QuickFingers.h"
#include "tests/session/GameBook.h"
#include "tests/social/SocialTest.h"

#include "base/Text.h"
#include "kit/StringUtils.h"
#include "kit/audio/AudioManager.h"
#include "kit/dialogs/ConnectionErrorDialog.h"
#include "kit/dialogs/Dialogs.h"
#include "kit/dialogs/MessageDialog.h"
#include "kit/dialogs/TermsDialog.h"
#include "platform/Audio.h"
#include "platform/Label.h"
#include "platform/Localisation.h"
#include "platform/localisation/TextTable.h"
#include "platform/services/SupportDesk.h"
#include "session/FeatureToggle.h"
#include "session/LocalSaveData.h"
#include "session/services/Support.h"
#include "social/friends/Avatars.h"
#include "social/settings/LanguageDialog.h"
#include "social/settings/SettingsDialog.h"
#include "social/settings/SettingsMainPanel.h"
#include "social/settings/SettingsProfilePanel.h"

#include <set>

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
    static const std::string& Avatar() { return BackendSession::PlayerProfile.AvatarUrl; }
    static bool SaysConnected() {
        EXPECT_NE(IsOpen(*Main().ConnectButton), IsOpen(*Main().DisconnectButton));
        return IsOpen(*Main().DisconnectButton);
    }
};

}

TEST_F(SettingsTest, QuickFingersLeaveAllAsLargeAsItWas) {
    for (int page : {0, 1, 2}) {
        Input::Tap(Dialog().Tabs[page]->Object());
        Engine::RunFor(0.5);
        EXPECT_TRUE(Dialog().Tabs[page]->Selected());
        ExpectRestAfterQuickFingers(Dialog().Object());
    }
}

TEST_F(SettingsTest, SwitchesAreRemembered) {
    GameBook book(backend, between);
    ASSERT_TRUE(IsOpen(Dialog()));
    Press("DIALOGS/SETTINGS/NOTIFICATIONS_ON");
    ShowScreen("without notifications");
    Press("DIALOGS/SETTINGS/NOTIFICATIONS_ON"); // the button keeps its name
    ShowScreen("with them again");
    Main().OnNotificationsClick();
    auto kept = [] { return ReadLocalSaveData(Files::Read("LocalData.sav")).Settings; }; // whatever comes
    Main().OnSoundClick();
    EXPECT_FALSE(kept().SoundOn);
    EXPECT_TRUE(Main().SoundOff->IsActive());
    EXPECT_LT(Mixer::Get("effectsVol"), -60) << "at once";
    EXPECT_FALSE(Main().MusicOff->IsActive());
    for (bool off : {true, false}) {
        Main().OnMusicClick();
        EXPECT_EQ(Main().MusicOff->IsActive(), off);
        EXPECT_EQ(kept().MusicOn, !off);
        EXPECT_EQ(Mixer::Get("musicVol") < -60, off);
    }
    KillAndRestart();
    EXPECT_FALSE(Player::GetSettings().SoundOn);
    EXPECT_TRUE(Player::GetSettings().MusicOn);
    EXPECT_FALSE(Player::GetSettings().Notifications);
}

TEST_F(SettingsTest, TheTermsAreReadAboveThem) {
    Press("DIALOGS/SETTINGS/TERMS");
    EXPECT_TRUE(IsOpen(The<TermsDialog>()));
    Press("Close");
    EXPECT_TRUE(!IsOpen(The<TermsDialog>()) && IsOpen(Dialog()));
}

TEST_F(SettingsTest, EachPlaceOfTheOthersHasItsPage) {
    Dialog().ChangeTab(2);
    Engine::RunFor(0.5);
    for (const char* place : {"FRIENDS", "PICTURES", "FILMS"}) {
        Press(std::string("DIALOGS/SETTINGS/COMMUNITY_") + place);
        EXPECT_TRUE(MessageDialog::Instance->Object().IsActive()) << place;
        Press("STAND_IN/CLOSE");
    }
}

TEST_F(SettingsTest, ASwitchedOffFeatureHidesItsButton) {
    const SceneObject& rate = *Main().Object().FindBelow("DIALOGS/SETTINGS/RATE");
    EXPECT_TRUE(rate.IsActive());
    for (bool on : {false, true}) {
        Player::GetLocalSaveData().FeatureToggleCache.Set("ReviewPrompt", on);
        FeatureToggle::ForceApply();
        EXPECT_EQ(rate.IsActive(), on);
    }
    Press("DIALOGS/SETTINGS/RATE");
    EXPECT_TRUE(MessageDialog::Instance->Object().IsActive()) << "there is no such page yet";
}

// A player who has written finds the answer, also while there is no connection to anything else.
TEST_F(SettingsTest, AnAnswerFromTheDeskIsMarked) {
    static std::string unread, opened;
    struct Desk : SupportDesk {
        void Install(Ref<const Tracked>, Listener) override {}
        void LogIn(const std::string&, const std::string&, const std::string&) override {}
        void LogOut() override {}
        void UnreadCount(Ref<const Tracked>, std::function<void(const std::string&)> answer) override {
            answer(unread);
        }
        void OpenFaq(const Json&) override { opened = "questions"; }
        void OpenConversation(const Json&) override { opened = "the answer"; }
        void HandlePush(const std::string&) override {}
        void OnQuit() override {}
    };
    SupportDesk::Use(std::make_unique<Desk>());
    Support::Initialize();
    const SceneObject& mark = Display().SettingsExclamation->Object();
    for (const char* count : {"1", "0", "1"}) {
        unread = count;
        Support::UpdateUnreadMessageCount();
        const bool isAnswered = unread == "1";
        Dialog().CloseDialog();
        Engine::RunFor(1.5);
        EXPECT_EQ(mark.IsActive() && mark.LocalScale().X == 1, isAnswered) << "also outside";
        Dialog().OpenDialog();
        Engine::RunFor(1);
        EXPECT_EQ(IsOpen(*Main().SupportExclamation->GetInChildren<Image>()), isAnswered);
        EXPECT_TRUE(!isAnswered || Main().SupportExclamation->LocalScale().X == 1);
        Press("DIALOGS/SETTINGS/SUPPORT");
        EXPECT_EQ(opened, isAnswered ? "the answer" : "questions");
        EXPECT_FALSE(Main().SupportExclamation->IsActive());
    }
    auto& noConnection = *Dialogs::Find<ConnectionErrorDialog>();
    EXPECT_TRUE(noConnection.OpenDialog("no answer from the server"));
    EXPECT_NE(Join(Player::GetLocalSaveData().ErrorMessages, "\n").find("no answer from the server"),
              std::string::npos)
        << "the desk can read it";
    Engine::RunFor(1);
    EXPECT_TRUE(IsOpen(*noConnection.SupportExclamation));
    EXPECT_EQ(noConnection.SupportExclamation->Object().LocalScale().X, 1);
    opened = "";
    Press("DIALOGS/CONNECTION_ERROR/SUPPORT");
    EXPECT_EQ(opened, "questions") << "also from there";
    Support::Close();
    SupportDesk::Use(nullptr);
}

TEST_F(SettingsTest, OnlyAGoodNameIsTaken) {
    GameBook book(backend, between);
    Dialog().ChangeTab(1);
    SettingsProfilePanel& page = *Dialog().ProfilePanel;
    EXPECT_EQ(page.InputField->Text(), "Alex");
    EXPECT_FALSE(page.SubmitButton->Interactable);
    for (auto [typed, kept, good] :
         {std::tuple("Jo", "Jo", false), {"Marguerite II", "Marguerite", true}, {" Edda ", " Edda ", true}}) {
        page.InputField->SetAndNotify(typed);
        EXPECT_EQ(page.InputField->Text(), kept);
        EXPECT_EQ(page.SubmitButton->Interactable, good) << typed;
    }
    Press("DIALOGS/SETTINGS/SAVE");
    EXPECT_FALSE(page.SubmitButton->Interactable);
    Tell();
    EXPECT_EQ(backend->Stored(BackendSession::PlayerId).Profile.DisplayName, "Edda")
        << "nobody sees the blanks around it";
}

TEST_F(SettingsTest, APictureIsChosen) {
    GameBook book(backend, between);
    Dialog().ChangeTab(1);
    SettingsProfilePanel& page = *Dialog().ProfilePanel;
    auto choose = [&](const char* name) {
        Press(name);
        EXPECT_EQ(page.SelectedAvatarMiniature->Picture, Avatars::GetAvatarWithName(name));
        Press("DIALOGS/SETTINGS/SAVE");
        Tell();
        return backend->Stored(BackendSession::PlayerId).Profile.AvatarUrl;
    };
    EXPECT_EQ(choose("guest-3"), "avatar:guest-3");
    EXPECT_EQ(choose("default"), "avatar:default");
    EXPECT_EQ(choose("guest-5"), "avatar:guest-5");
    Dialog().ChangeTab(0);
    Dialog().ChangeTab(1);
    EXPECT_TRUE(page.PlayerAvatars[6].Mark->IsActive());

    // The first is the one that friends know from the social network.
    SocialLogin::Connect([] {});
    Engine::RunFor(2);
    Dialog().ChangeTab(0);
    Dialog().ChangeTab(1);
    Engine::RunFor(1);
    Press("default");
    Press("DIALOGS/SETTINGS/SAVE");
    EXPECT_EQ(Avatar(), "facebook:" + SocialNetwork::Get().CurrentToken().UserId);
    EXPECT_EQ(page.SelectedAvatarMiniature->Picture->Width, 200);
    EXPECT_EQ(page.PlayerAvatars[0].Avatar->Picture->Width, 200);
    EXPECT_EQ(choose("guest-3"), "avatar:guest-3") << "and all others are what they were";
}

TEST_F(SettingsTest, TheAccountButtonTellsWhatIsTrue) {
    GameBook book(backend, between);
    SocialNetwork::Get().Choose(SocialNetwork::Outcome::Cancelled, 0);
    Press("DIALOGS/SETTINGS/CONNECT");
    EXPECT_FALSE(SaysConnected());

    SocialNetwork::Get().Choose(SocialNetwork::Outcome::Success, 0);
    Main().OnAccountClick();
    EXPECT_TRUE(SaysConnected()); // already
    Main().OnAccountClick();      // too early to leave again
    Engine::RunFor(2);            // the network says that it is a test
    EXPECT_TRUE(SocialLogin::IsLoggedIn());
    EXPECT_TRUE(SaysConnected());
    EXPECT_EQ(Avatar(), "facebook:" + SocialNetwork::Get().CurrentToken().UserId);

    Press("DIALOGS/SETTINGS/DISCONNECT");
    Engine::RunFor(1);
    EXPECT_FALSE(SocialLogin::IsLoggedIn());
    EXPECT_FALSE(SaysConnected());
    EXPECT_EQ(Avatar(), "avatar:default");
    Press("DIALOGS/SETTINGS/CONNECT");
    Engine::RunFor(2);
    EXPECT_EQ(Avatar(), "facebook:" + SocialNetwork::Get().CurrentToken().UserId);
}

TEST_F(SettingsTest, TheLanguageCountsWhenItsDialogCloses) {
    Localisation::SetLanguage("en", true);
    Press("DIALOGS/SETTINGS/LANGUAGE");
    EXPECT_TRUE(IsOpen(Dialog())); // behind it
    auto chosen = [] {
        std::string codes;
        for (const auto& [code, toggle] : Main().LanguageDialog->LanguageToggles)
            codes += toggle->IsOn() ? code : "";
        return codes;
    };
    EXPECT_EQ(chosen(), "en");
    Main().LanguageDialog->LanguageToggles.at("de")->SetAndNotify(true);
    EXPECT_EQ(chosen(), "de") << "one of them";
    EXPECT_EQ(Localisation::Current().Code, "en");
    Press("Close");
    EXPECT_EQ(Localisation::Current().Code, "de");
    EXPECT_TRUE(IsOpen(Dialog()));
    EXPECT_EQ(Main().NotificationButtonLocalize->Get<Label>()->Text(),
              Localisation::Translate("DIALOGS/SETTINGS/NOTIFICATIONS_ON"));
    EXPECT_EQ(StringUtils::GetNumberString(1234), "1.234");
    Engine::Frame();
    std::set<std::string> english, german;
    for (const auto& [term, text] : ReadTexts("en").Texts)
        english.insert(text);
    for (const auto& [term, text] : ReadTexts("de").Texts)
        german.insert(text);
    for (const Label* label : Scenes::All<Label>(true))
        EXPECT_TRUE(!english.contains(label->Text()) || german.contains(label->Text())) << label->Text();
    Tell();
    EXPECT_EQ(backend->Stored(BackendSession::PlayerId).Language, "de");
    Localisation::Load(); // as at the next start
    EXPECT_EQ(Localisation::Current().Code, "de");
    Localisation::SetLanguage("en", true);
    StringUtils::InitializeTerms();
    Press("Close");
    EXPECT_FALSE(IsOpen(Dialog()));
    Engine::RunFor(1);
    EXPECT_FALSE(Display().BottomBar->IsHidden());
}
