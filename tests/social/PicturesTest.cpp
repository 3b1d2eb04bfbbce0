#include "kit/dialogs/Dialogs.h"
#include "tests/social/SocialTest.h"

#include "kit/dialogs/LeaveGameDialog.h"
#include "platform/Localisation.h"
#include "social/accounts/ProfileConflictDialog.h"
#include "social/lives/InboxDialog.h"
#include "social/lives/LivesDialog.h"
#include "social/lives/LivesSharingDialog.h"
#include "social/prompts/NotificationsOptInDialog.h"
#include "social/prompts/StoryEndDialog.h"
#include "social/settings/SettingsDialog.h"
#include "social/visit/DailyBonusDialog.h"
#include "social/visit/NewsDialog.h"
#include "social/visit/RatingDialog.h"
#include "social/visit/SocialConnectDialog.h"

#include <cstdlib>

using namespace ORVO;

namespace {

class SocialPictures : public SocialTest {
protected:
    void OpenWindow(int width, const char* pictures) {
        EngineOptions options = Engine::Options();
        options.Pictures = pictures != nullptr;
        options.ShotsFolder = pictures ? Format("{0}/{1}", pictures, width) : "";
        options.Width = width;
        options.Height = 1080;
        Engine::Close();
        GameBackend::Connect(nullptr);
        Engine::Open(options);
        ForgetSounds(); // or those of the last window would still keep them from being heard
        StartProcess();
        LogIn();
        EnterAndWait();
    }
    static void Look(const std::string& name) {
        Engine::RunFor(0.7);
        ShowScreen(name);
    }
};

}

// Every text has room. To look at the dialogs, name a folder for their pictures:
//     SOCIAL_PICTURES=build/social build/check/test_social --gtest_filter=SocialPictures.*
TEST_F(SocialPictures, TextsHaveRoom) {
    for (int width : {1920, 1440}) {
        OpenWindow(width, std::getenv("SOCIAL_PICTURES"));
        Dialogs::Open<SettingsDialog>();
        Look("settings");
        Press("DIALOGS/SETTINGS/LANGUAGE");
        Look("language");
        Press("Close");
        Dialogs::Find<SettingsDialog>()->ChangeTab(1);
        Look("profile");
        Dialogs::Find<SettingsDialog>()->ChangeTab(2);
        Look("community");
        Dialogs::CloseAll();
        Engine::RunFor(1);

        Player::Instance.ReduceLives(2);
        Dialogs::Open<LivesDialog>();
        Engine::RunFor(0.7);
        Press("Info");
        Look("lives");
        Player::Instance.ReduceLives(3);
        Look("friends have sent lives");
        NobodyHasWritten();
        Look("no lives");
        Press("DIALOGS/LIVES/REFILL");
        Look("lives bought");
        Dialogs::CloseAll();
        Engine::RunFor(1);

        The<LivesSharingDialog>().OpenDialog(LiveSharingDialogTypes::Ask);
        Look("ask for lives");
        Dialogs::Open<InboxDialog>();
        Look("inbox");
        Dialogs::CloseAll();
        Engine::RunFor(1);

        auto& houses = The<ProfileConflictDialog>();
        SocialLogin::OnAccountConflict.Raise(
            ToJson(AccountComparison{{"A", Clock::Utc(), 3, 1240, 1, {}},
                                     {"B", Clock::Utc(), 148, 1234567, 25, 130}}),
            [] {});
        Look("two houses");
        houses.OnSelectProfileClick(false);
        houses.InputField->SetAndNotify(Localisation::Translate("DIALOGS/PROFILE_CONFLICT/CONFIRM_WORD"));
        Look("two houses, confirm");
        houses.GoBack();
        houses.GoBack();
        Engine::RunFor(1);

        BackendSession::TitleNews = TitleNewsItem{"1", "Welcome!", "", 0, {}};
        BackendSession::TitleNews->SerializedBody = {
            "How good that you are here. The roof leaks, but the coffee is hot!",
            {{ResourceType::Currency, "CN", 100}, {ResourceType::Item, "booster_1", 1}}};
        Player& player = Player::Instance;
        for (const char* id : {"booster_1", "power_1", "unlimited_lives_3h"})
            player.DailyBonus.Rewards.push_back({{ResourceType::Item, id, 1}});
        for (auto& [dialog, name] : std::vector<std::pair<ORVO::Dialog*, std::string>>{
                 {&The<NewsDialog>(), "news"},
                 {&The<DailyBonusDialog>(), "daily bonus"},
                 {&The<SocialConnectDialog>(), "connect"},
                 {&The<RatingDialog>(), "rating"},
                 {&The<StoryEndDialog>(), "story end"},
                 {&The<NotificationsOptInDialog>(), "notifications"},
                 {&The<LeaveGameDialog>(), "leave"},
             }) {
            for (const std::string& time : {name, name + " again"}) {
                const auto holders = BusyCounter::AllHolders();
                if (!dialog->OpenDialog()) {
                    EXPECT_EQ(time, "news again") << "these are read once";
                    break;
                }
                Look(time);
                Input::PressKey(Key::Escape);
                Engine::RunFor(0.7);
                EXPECT_FALSE(dialog->Opened) << time << ": the back key reaches the topmost dialog";
                EXPECT_EQ(BusyCounter::AllHolders(), holders) << time << ": the game goes on";
                dialog->CloseDialog();
            }
        }
        Dialogs::Open<StoryEndDialog>();
        The<StoryEndDialog>().InputField->SetAndNotify("margo@post.example");
        Look("story end, terms not accepted");
        Dialogs::CloseAll();
        Engine::RunFor(0.5);
        player.HasOrHadEmailRegistered = true;
        BackendSession::PlayerProfile.ContactEmailAddresses = {{"margo@post.example"}};
        Dialogs::Open<StoryEndDialog>();
        The<StoryEndDialog>().EmailErrorBackground->SetActive(true);
        Look("story end, registered");
    }
}
