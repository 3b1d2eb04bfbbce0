#include "kit/SceneChange.h"
#include "tests/session/GameBook.h"
#include "tests/social/SocialTest.h"

#include "base/Text.h"
#include "game/OrdinaryPlayer.h"
#include "kit/currency/CurrencyUI.h"
#include "kit/dialogs/ConnectionErrorDialog.h"
#include "match3/scene/display/dialogs/StartLevelUI.h"
#include "platform/Busy.h"
#include "platform/Http.h"
#include "platform/Label.h"
#include "social/lives/AwaitedLives.h"
#include "social/lives/InboxDialog.h"
#include "social/lives/LivesDialog.h"

using namespace ORVO;

namespace {

class LivesTest : public SocialTest {
protected:
    LivesTest() { EnterAndWait(); }
    static LivesDialog& Dialog() { return The<LivesDialog>(); }
    static std::string Shown() {
        std::string shown;
        for (auto [part, name] : {std::pair(Dialog().TimerUI, "timer "),
                                  {Ref(Dialog().PurchaseButton->Object()), "refill "},
                                  {Dialog().LivesFullUI, "full "},
                                  {Dialog().AfterPurchaseUI, "thanks "}})
            if (part->IsActiveInScene())
                shown += name;
        return shown;
    }
    // Lost in levels, so that the backend knows.
    void LoseLives(int count) {
        while (count-- > 0)
            PlayLevel(false);
        Tell();
    }
};

}

TEST_F(LivesTest, ShowsWhatThePlayerNeeds) {
    struct Case {
        int lost;
        bool unlimited;
        const char* shown;
    };
    for (const Case& c :
         {Case{0, false, "full "}, {1, false, "timer "}, {5, false, "timer refill "}, {5, true, "full "}}) {
        Player& player = Player::Instance;
        NobodyHasWritten();
        player.Lives.Refill(5);
        player.ReduceLives(c.lost);
        player.Buffs.UnlimitedLives = c.unlimited ? BackendSession::GetServerTimeMilliseconds() + 60000 : 0;
        Dialog().OpenDialog();
        EXPECT_EQ(Shown(), c.shown) << c.lost;
        Dialog().CloseDialog();
        Engine::RunFor(1);
        EXPECT_EQ(Join(BusyCounter::AllHolders(), " ").find("lives"), std::string::npos)
            << "the counters go with it";
    }
}

TEST_F(LivesTest, WhoHasNoneBuysThemAndPlaysOn) {
    GameBook book(backend, between);
    LoseLives(5);
    NobodyHasWritten();
    Frames(2);
    const std::string wait = CurrencyUI::Instance->LivesTimerText->Text();
    EXPECT_EQ(wait.find("h"), std::string::npos) << "until the next one: " << wait;
    Input::Tap(CurrencyUI::Instance->AddLivesPlus->Object());
    Engine::RunFor(0.7);
    ASSERT_TRUE(IsOpen(Dialog()));
    Vec2 coins = Camera::Main()->WorldToScreen(CurrencyUI::Instance->GetCurrencyPosition(CurrencyType::Coin));
    EXPECT_GT(coins.Y, 0) << "beside the price one sees what there is";
    Press("DIALOGS/LIVES/REFILL");
    EXPECT_EQ(Shown(), "thanks ");
    const int bought =
        Shipped().ItemCatalog.Find("refill_lives")->Bundle->BundledVirtualCurrencies.Get(Currency::Lives);
    EXPECT_EQ(Player::Instance.GetRealLives(), bought);
    ExpectInStep();
    Engine::RunFor(4);
    EXPECT_EQ(Shown(), bought < Player::Instance.Lives.GetMaxValue() ? "timer " : "full ");
}

// A friend may need one, or there is one to give.
TEST_F(LivesTest, TheCounterCanBePressedWithAnyNumber) {
    for (int lost : {0, 1, 4}) {
        LoseLives(lost);
        NobodyHasWritten();
        Frames(2);
        Input::Tap(*CurrencyUI::Instance->Lives.Bar);
        Engine::RunFor(0.7);
        EXPECT_TRUE(IsOpen(Dialog())) << lost;
        Dialog().CloseDialog();
        Engine::RunFor(0.5);
    }
}

TEST_F(LivesTest, NobodyPlaysWithoutALife) {
    for (bool hasOne : {true, false}) {
        LoseLives(hasOne ? 4 : 1);
        NobodyHasWritten();
        Display().OnPlayClick();
        Engine::RunFor(0.7);
        EXPECT_EQ(Dialogs::Find<Match3::StartLevelUI>()->Opened, hasOne);
        EXPECT_EQ(IsOpen(Dialog()), !hasOne);
        Dialogs::CloseAll();
        Engine::RunFor(0.5);
    }
}

// What friends have sent needs room, and what they ask for a life to give.
TEST_F(LivesTest, LettersWaitUntilTheyCanBeAnswered) {
    struct Case {
        int lost; // since the one before
        bool sent, opens;
    };
    for (const Case& c : {Case{0, true, false}, {1, true, true}, {0, false, true}, {4, false, false}}) {
        LoseLives(c.lost);
        NobodyHasWritten();
        Player::InboxState& inbox = Player::Instance.Inbox;
        (c.sent ? inbox.HasSentLives : inbox.HasLiveRequests) = true;
        Frames(2);
        Input::Tap(*CurrencyUI::Instance->Lives.Bar);
        Engine::RunFor(0.7);
        const int lives = Player::Instance.GetRealLives();
        EXPECT_EQ(IsOpen(The<InboxDialog>()), c.opens) << lives;
        EXPECT_EQ(IsOpen(Dialog()), !c.opens) << lives;
        Dialogs::CloseAll();
        Engine::RunFor(0.5);
    }
}

TEST_F(LivesTest, WhatAFriendHasSentIsFoundAtEachVisitAndBeforeAnyPrice) {
    LoseLives(5);
    Player::Instance.Inbox = {.HasSentLives = true};
    Player::Instance.Inbox.AskedAt = BackendSession::GetServerTimeMilliseconds();
    Load();
    Frames(2);
    EXPECT_TRUE(CurrencyUI::Instance->AddLivesEnvelope->Object().IsActive());
    Engine::RunFor(3);
    EXPECT_TRUE(IsOpen(The<InboxDialog>()));
    EXPECT_FALSE(IsOpen(Dialog()));
}

// They answer within minutes, and the player need not leave the garden for it.
TEST_F(LivesTest, WhatAFriendSendsComesWhileThePlayerWaits) {
    LoseLives(5);
    The<InboxDialog>().OpenDialog();
    Engine::RunFor(1);
    Press("DIALOGS/INBOX/ALL"); // from earlier days
    LoseLives(1);
    Dialog().OpenDialog();
    Engine::RunFor(1);
    Press("DIALOGS/LIVES/ASK");
    Press("DIALOGS/LIVES_SHARING/BUTTON_SEND");
    Engine::RunFor(3);
    const Image& envelope = *CurrencyUI::Instance->AddLivesEnvelope;
    for (bool isThere : {false, true}) {
        Clock::Advance(70);
        Engine::RunFor(1);
        EXPECT_EQ(envelope.Object().IsActive(), isThere);
    }
    Dialog().OpenDialog();
    Engine::RunFor(1);
    ShowScreen("a friend has written");
    Press("DIALOGS/INBOX/TITLE");
    Press("DIALOGS/INBOX/ALL");
    EXPECT_GT(Player::Instance.GetRealLives(), 0);
    ExpectInStep();
}

TEST_F(LivesTest, NobodyHearsThatNoLetterCanCome) {
    LoseLives(5);
    Tell();
    Player::Instance.Inbox = {};
    AwaitedLives::Expect();
    const Image& envelope = *CurrencyUI::Instance->AddLivesEnvelope;
    for (bool isOffline : {true, false}) {
        Http::SetOffline(isOffline);
        Engine::RunFor(70);
        EXPECT_FALSE(IsOpen(The<ConnectionErrorDialog>()));
        EXPECT_EQ(envelope.Object().IsActive(), !isOffline);
    }
}

// … and before they pay for a refill, whenever that is.
TEST_F(LivesTest, ALetterIsLookedForBeforeARefillIsSold) {
    Clock::Advance(24 * 3600); // nobody has been asked for hours
    LoseLives(5);
    Player::Instance.Inbox = {};
    Dialog().OpenDialog();
    Engine::RunFor(1);
    EXPECT_TRUE(IsOpen(*Dialog().LettersButton));
    EXPECT_FALSE(IsOpen(*Dialog().PurchaseButton));
}

// … also when it is the game that plays itself.
TEST_F(LivesTest, WhoRestsGetsUpWhenTheyAreBack) {
    LoseLives(5);
    OrdinaryPlayer::Begin(70);
    bool playsOn = Engine::RunUntil([] { return !OrdinaryPlayer::Rests(); }, 5);
    OrdinaryPlayer::Begin(100);
    EXPECT_TRUE(playsOn);
    EXPECT_EQ(Player::Instance.GetRealLives(), 5);
}

TEST_F(LivesTest, WithoutCoinsTheShopIsAsked) {
    LoseLives(5);
    NobodyHasWritten();
    Player::Instance.Coins = DisplayInt(PriceOf("refill_lives") - 1);
    std::string asked;
    Tracked shop;
    Player::NeedsCoins.Add(shop, [&](const std::string& who) { asked += who; });
    Dialog().OpenDialog();
    Engine::RunFor(0.7);
    Press("DIALOGS/LIVES/REFILL");
    EXPECT_EQ(asked, "out_of_lives");
    EXPECT_EQ(Player::Instance.GetRealLives(), 0);
    EXPECT_EQ(Shown(), "timer refill ");
}

TEST_F(LivesTest, AVisitBeginsWithItOnlyForWhoCannotPlay) {
    Player& player = Player::Instance;
    NobodyHasWritten(); // or that comes first
    player.ReduceLives(5);
    for (bool canPlay : {true, false}) {
        player.Buffs.UnlimitedLives = canPlay ? BackendSession::GetServerTimeMilliseconds() + 60000 : 0;
        Load();
        Engine::RunFor(3);
        EXPECT_EQ(IsOpen(Dialog()), !canPlay);
    }
}
