#include "tests/session/GameBook.h"
#include "tests/social/SocialTest.h"

#include "kit/dialogs/Dialogs.h"
#include "kit/dialogs/MessageDialog.h"
#include "kit/rewards/ResourceItemUI.h"
#include "kit/rewards/UnpackPresentDialog.h"
#include "platform/Drawing.h"
#include "platform/Label.h"
#include "platform/Localisation.h"
#include "platform/services/Device.h"
#include "platform/services/ServiceCalls.h"
#include "session/CurrentTitle.h"
#include "session/GameValues.h"
#include "session/Match3GameData.h"
#include "session/services/FriendRequestManager.h"
#include "session/services/Support.h"
#include "social/lives/InboxDialog.h"
#include "social/visit/DailyBonusDialog.h"
#include "social/visit/NewsDialog.h"
#include "social/visit/RatingDialog.h"
#include "social/visit/SocialConnectDialog.h"

using namespace ORVO;

namespace {

constexpr std::int64_t Day = 86400000;

class VisitTest : public SocialTest {
protected:
    // The game is closed, and opened again after some days.
    void ComeBack(double days) {
        Tell();
        Clock::Advance(days * 86400);
        KillAndRestart();
        LogIn();
    }
    static void LoadNews() {
        bool done = false;
        BackendSession::LoadTitleNews(*GameRoot::Instance, [&] { done = true; });
        ASSERT_TRUE(Engine::RunUntil([&] { return done; }, 5));
    }
};

}

// Whoever makes the game reads where it stutters.
TEST_F(VisitTest, EachVisitTellsHowFluentItWas) {
    ServiceCalls::Forget();
    Enter();
    for (std::size_t visits : {1, 2}) {
        Engine::RunFor(5);
        const std::vector<Json> told = ServiceCalls::Of("Analytics.Short.fps_measure");
        ASSERT_EQ(told.size(), visits);
        EXPECT_EQ(told.back().Find("scene")->AsText(), "World Environment");
        EXPECT_NEAR(told.back().Find("fps")->AsReal(), 30, 1);
        EXPECT_EQ(told.back().Find("level")->AsInteger(), 5);
        Load();
    }
}

TEST_F(VisitTest, NothingOfTheLastSceneStandsInTheNext) {
    EnterAndWait();
    GameTutorials::Instance->ShowTextTutorial("DIALOGS/NAME/CONTENT", {0, 0});
    Load();
    EXPECT_FALSE(GameTutorials::Instance->IsShowingTutorial());
}

// --- Daily bonus ---

TEST_F(VisitTest, ARowOfDaysGoesOnForWhoOpensEachPresent) {
    EXPECT_TRUE(Player::Instance.DailyBonus.Rewards.empty()); // not on the first day
    struct Visit {
        std::string name;
        double after;
        bool opens;
        std::size_t row;
    };
    std::vector<Visit> visits = {{"first", 1, true, 1},       {"again on that day", 0.01, false, 1},
                                 {"second", 1, true, 2},      {"third", 1, false, 3},
                                 {"not opened", 1, true, 1},  {"next", 1, true, 2},
                                 {"a day missed", 2, true, 1}};
    const std::vector<Resources>& presents = Shipped().DailyBonus;
    for (std::size_t row = 2; row <= presents.size(); ++row)
        visits.push_back({ToText(int(row)), 1, true, row});
    visits.push_back({"from the start", 1, true, 1});
    for (const Visit& visit : visits) {
        ComeBack(visit.after);
        EXPECT_EQ(Player::Instance.DailyBonus.Rewards.size(), visit.row) << visit.name;
        if (visit.opens)
            Deeds::ClaimDailyBonus();
        if (visit.row == presents.size() && presents.back().back().ID.starts_with("unlimited_lives")) {
            PlayLevel(false);
            EXPECT_EQ(Player::Instance.Lives.GetRealValue(), 5) << "the last one brings hours of free lives";
        }
    }
}

TEST_F(VisitTest, TodaysPresentIsOpenedOnce) {
    GameBook book(backend, between);
    ComeBack(1);
    EnterAndWait();
    auto& dialog = The<DailyBonusDialog>();
    ASSERT_TRUE(IsOpen(dialog)); // by itself
    int before = Coins();
    ShowScreen("the first day");
    dialog.OnClaimClick();
    dialog.OnClaimClick();
    Engine::RunFor(4);
    ShowScreen("its present");
    EXPECT_FALSE(IsOpen(dialog));
    EXPECT_EQ(Coins(), before + Shipped().DailyBonus.front().front().Amount);
    Input::Tap(Vec2{640, 360});
    Engine::RunFor(2);
    EXPECT_FALSE(IsOpen(*Dialogs::Find<UnpackPresentDialog>()));
    ExpectInStep();
    EXPECT_TRUE(Stored().DailyBonus.Claimed);
}

// Whoever closes the game over the opened present has it, and the row goes on.
TEST_F(VisitTest, APresentThatWasLeftInTheAirCounts) {
    ComeBack(1);
    EnterAndWait();
    int before = Coins();
    The<DailyBonusDialog>().OnClaimClick();
    Engine::RunFor(1);
    ASSERT_TRUE(IsOpen(*Dialogs::Find<UnpackPresentDialog>()));
    EXPECT_EQ(Coins(), before + Shipped().DailyBonus.front().front().Amount);
    KillAndRestart();
    LogIn();
    EXPECT_TRUE(Player::Instance.DailyBonus.Claimed);
    EXPECT_EQ(Coins(), before + Shipped().DailyBonus.front().front().Amount);
    ComeBack(1);
    EXPECT_EQ(Player::Instance.DailyBonus.Rewards.size(), 2u);
}

// --- News ---

TEST_F(VisitTest, NewsAreReadOnce) {
    GameBook book(backend, between);
    LoadNews();
    EnterAndWait();
    auto& dialog = The<NewsDialog>();
    ASSERT_TRUE(IsOpen(dialog));
    EXPECT_EQ(dialog.TitleText->Text(), Shipped().News.front().Texts.Get("en").Title);
    int before = Coins();
    Input::PressKey(Key::Escape);
    Frames(3);
    EXPECT_TRUE(dialog.RewardItems.front()->ResourceImage->Enabled()) << "it leaves as it was";
    Engine::RunFor(1);
    EXPECT_FALSE(IsOpen(dialog));
    EXPECT_EQ(Coins(), before + Shipped().News.front().Rewards.front().Amount);
    ExpectInStep();
    ComeBack(0.1);
    BackendSession::TitleNews.emplace(); // another player on this device has left them
    LoadNews();
    EXPECT_FALSE(BackendSession::TitleNews);
}

TEST_F(VisitTest, NewsComeInThePlayersLanguage) {
    Localisation::SetLanguage("de", false);
    BackendSession::UpdateCurrentProfileLanguage();
    Localisation::SetLanguage("en", false);
    LoadNews();
    ASSERT_TRUE(BackendSession::TitleNews);
    EXPECT_EQ(BackendSession::TitleNews->Title, "Von uns allen");
}

TEST_F(VisitTest, TheNextPopupFollows) {
    ComeBack(1);
    LoadNews();
    EnterAndWait();
    EXPECT_TRUE(IsOpen(The<NewsDialog>()));
    EXPECT_FALSE(IsOpen(The<DailyBonusDialog>()));
    Press("Close");
    EXPECT_TRUE(IsOpen(The<DailyBonusDialog>()));
}

// --- Rating ---

TEST_F(VisitTest, AsksForARatingAtSomeLevels) {
    EnterAndWait();
    Player& player = Player::Instance;
    struct Case {
        const char* name;
        int level, seenAt;
        bool due;
        bool won = true, rated = false;
        std::int64_t seenTime = 0;
    };
    const std::vector<int>& levels = Shipped().Globals.ReviewDialog->LevelsToShow;
    const int first = levels.at(0), second = levels.at(1), last = levels.back();
    for (const Case& c : {Case{"too early", first - 1, 0, false},
                          {"first", first, 0, true},
                          {"seen", second - 1, first, false},
                          {"second", second, first, true},
                          {"late", last + 10, first, true},
                          {"late for the first", second - 1, 0, true},
                          {"last", last + 120, last, false},
                          {"last, and when", last + 120, last, false, true, false, 1},
                          {"lost", first, 0, false, false},
                          {"rated", second, first, false, true, true},
                          {"seen long ago", second - 10, 0, false, true, false, 1},
                          {"and again", second + 1, 0, levels.size() < 3, true, false, 1},
                          {"seen long ago, at the next", second, 0, true, true, false, 1},
                          {"past the last", last + 20, 0, true, true, false, 1}}) {
        auto stats = std::make_shared<Match3::Match3GameStats>();
        stats->Won = c.won;
        player.LastMatch3Stats = stats;
        player.CurrentLevel = c.level;
        player.RatingPromptLastSeenLevel = c.seenAt;
        player.RatingPromptRated = c.rated;
        player.RatingPromptTime = c.seenTime;
        EXPECT_EQ(RatingDialog::CanBeShown(), c.due) << c.name;
    }
}

TEST_F(VisitTest, WhoLikesTheGameMayRateIt) {
    GameBook book(backend, between);
    EnterAndWait();
    auto& dialog = The<RatingDialog>();
    auto ask = [&] {
        dialog.OpenDialog();
        Engine::RunFor(0.7);
    };
    ask();
    Press("DIALOGS/RATING/YES");
    Press("DIALOGS/RATING/NOT_NOW");
    EXPECT_FALSE(IsOpen(dialog) || MessageDialog::Instance->Object().IsActive());
    EXPECT_FALSE(Player::Instance.RatingPromptRated);
    ask();
    const Vec2 yes = Camera::Main()->WorldToScreen(Scenes::FindActive("DIALOGS/RATING/YES")->Position());
    for (int tap = 0; tap < 2; ++tap) {
        Input::Tap(yes);
        Engine::RunFor(0.2);
    }
    EXPECT_TRUE(IsOpen(dialog)) << "the next question hasn't been read";
    Engine::RunFor(0.3);
    std::string page;
    InvitationLinks::StoreLinkMade.Add(dialog, [&](const std::string& link) { page = link; });
    Press("DIALOGS/RATING/RATE");
    InvitationLinks::StoreLinkMade.Remove(dialog);
    EXPECT_TRUE(page.starts_with(Device::Get().StoreAddress())) << page;
    Press("STAND_IN/CLOSE"); // there is no such page yet
    Engine::RunFor(0.5);
    EXPECT_FALSE(IsOpen(dialog));
    ExpectInStep();
    EXPECT_TRUE(Stored().RatingPromptRated);
    EXPECT_EQ(Stored().RatingPromptLastSeenLevel, 5);

    Support::Initialize();
    ask();
    Press("DIALOGS/RATING/NO");
    Press("DIALOGS/RATING/CLOSE");
    EXPECT_FALSE(IsOpen(dialog));
    EXPECT_TRUE(ServiceCalls::Of("SupportDesk.OpenConversation").empty()) << "nobody has asked for help";
    ask();
    ShowScreen("asked again");
    Press("DIALOGS/RATING/NO");
    ShowScreen("no");
    Press("DIALOGS/RATING/CONTACT");
    EXPECT_EQ(ServiceCalls::Of("SupportDesk.OpenConversation").size(), 1u);
    EXPECT_FALSE(IsOpen(dialog));
}

// --- The social login ---

TEST_F(VisitTest, TheReminderWaitsLongerEachTime) {
    GameBook book(backend, between);
    EnterAndWait();
    EXPECT_FALSE(SocialConnectDialog::IsDue()) << "not in the first levels";
    Player::Instance.CurrentLevel = GameValues::Instance().FirstConnectLevel;
    EXPECT_TRUE(SocialConnectDialog::IsDue());
    auto& dialog = The<SocialConnectDialog>();
    auto answer = [&](const char* button) {
        dialog.OpenDialog();
        Engine::RunFor(0.7);
        std::int64_t now = BackendSession::GetServerTimeMilliseconds();
        if (button)
            Press(button);
        else
            Input::PressKey(Key::Escape);
        Engine::RunFor(0.7);
        EXPECT_FALSE(IsOpen(dialog) || SocialConnectDialog::IsDue());
        Tell();
        EXPECT_NEAR(double(Stored().SocialConnectPromptTime),
                    double(Player::Instance.SocialConnectPromptTime), clockLag);
        return double(Player::Instance.SocialConnectPromptTime - now) / Day;
    };
    for (int days : {1, 2, 4, 8, 16, 32})
        EXPECT_NEAR(answer(days % 3 == 1 ? "Close" : nullptr), days, 0.01);
    answer("DIALOGS/FACEBOOK_CONNECT/NO");
    EXPECT_EQ(Player::Instance.SocialConnectPromptTime, -1);
}

TEST_F(VisitTest, ConnectingIsRewardedOnce) {
    GameBook book(backend, between);
    EnterAndWait();
    auto& dialog = The<SocialConnectDialog>();
    int before = Coins();
    SocialNetwork::Get().Choose(SocialNetwork::Outcome::Failed, 0);
    dialog.OpenDialog();
    Engine::RunFor(0.7);
    Press("DIALOGS/FACEBOOK_CONNECT/CONNECT");
    EXPECT_TRUE(IsOpen(dialog)); // another try
    SocialNetwork::Get().Choose(SocialNetwork::Outcome::Success, 0);
    for (int time = 0; time < 2; ++time) {
        dialog.OpenDialog();
        Engine::RunFor(0.7);
        dialog.OnConnectClick();
        dialog.OnLaterClick();
        dialog.OnNoClick();
        EXPECT_TRUE(dialog.Opened) << "too late";
        Engine::RunUntil([&] { return Player::Instance.SocialRewarded; }, 5);
        if (time == 0)
            EXPECT_EQ(Player::Instance.Coins.GetDisplayValue(), before) << "the coins fly there";
        Engine::RunFor(5);
        EXPECT_FALSE(IsOpen(dialog));
        EXPECT_EQ(IsOpen(The<InboxDialog>()), time == 0) << "the first letters";
        The<InboxDialog>().CloseDialog();
        EXPECT_EQ(Coins(), before + Shipped().Globals.SocialRewards.front().Amount);
        SocialLogin::Logout(true, [] {});
        Engine::RunFor(1);
    }
    ExpectInStep();

    // It may also be something else: only coins fly to their counter.
    CurrentTitle().Globals.SocialRewards = {{ResourceType::Item, "booster_1", 1}};
    Player::Instance.SocialRewarded = false;
    dialog.OpenDialog();
    Engine::RunFor(0.7);
    dialog.OnConnectClick();
    Engine::RunFor(5);
    EXPECT_TRUE(Player::Instance.SocialRewarded);
    EXPECT_EQ(Player::Instance.Coins.GetDisplayValue(), Coins());
    Tell();
    backendLog.clear(); // it knows nothing of that
}

// Each reason is told in its own words, and the player can try again.
TEST_F(VisitTest, WhyNobodyWasConnectedIsSaid) {
    EnterAndWait();
    auto& dialog = The<SocialConnectDialog>();
    for (auto [error, reason] : {std::pair(1011, "the house has another account"), {1143, "it failed"}}) {
        SocialNetwork::Get().Choose(SocialNetwork::Outcome::Success, error);
        dialog.OpenDialog();
        Engine::RunFor(0.7);
        Press("DIALOGS/FACEBOOK_CONNECT/CONNECT");
        Engine::RunFor(3);
        ShowScreen(reason);
        Input::PressKey(Key::Escape);
        Engine::RunFor(0.7);
        ShowScreen("read");
        dialog.CloseDialog();
        Engine::RunFor(0.7);
    }
    SocialNetwork::Get().Choose(SocialNetwork::Outcome::Success, 0);
    EXPECT_FALSE(SocialLogin::IsLoggedIn() || Player::Instance.SocialRewarded);
    EXPECT_EQ(BusyCounter::AllHolders(), std::vector<std::string>());
}
