#include "tests/Drawn.h"
#include "tests/session/GameBook.h"
#include "tests/social/SocialTest.h"
#include "tests/world/HolderBook.h"

#include "backend/PiggyBankPlan.h"
#include "events/piggybank/PiggyBankEventDialog.h"
#include "events/piggybank/PiggyBankViews.h"
#include "game/AutoPlayer.h"
#include "kit/DisplayLocks.h"
#include "kit/dialogs/Dialogs.h"
#include "kit/tutorials/GameTutorials.h"
#include "platform/Label.h"
#include "player/calls/PlayerCalls.h"
#include "session/GameValues.h"
#include "shop/ShopDialog.h"

using namespace ORVO;

namespace {

constexpr std::int64_t Day = 24 * 3600000;

// With EVENT_PICTURES=DIR it takes pictures, as large as EVENT_SIZE=1560x720 says.
class PiggyBankTest : public SocialTest {
protected:
    PiggyBankTest() {
        if (OpenForPictures("EVENT_PICTURES", "EVENT_SIZE")) {
            StartProcess();
            LogIn();
        }
        while (Player::Instance.CurrentLevel < Shipped().PiggyBank.PiggyBankUnlockLevel) {
            PlayLevel(true);
            Engine::RunFor(0.2);
        }
        Deeds::DeclineSocialConnect();
        Player::Instance.AddSeenTutorial("star_pass_1");
    }
    static PiggyBankProgress& Bank() { return *Player::Instance.PiggyBank; }
    void Save(int least) {
        while (Bank().Progress < least) {
            PlayLevel(true, 150);
            Engine::RunFor(0.2);
        }
    }
};

}

TEST_F(PiggyBankTest, IsMetFilledAndBought) {
    TellOf("RightBar");
    GameBook book(backend, between);
    HolderBook holders;
    std::string drawn;
    const int coins = Player::Instance.Coins.GetRealValue();
    Load();
    ASSERT_TRUE(OpensInTurn<PiggyBankIntroRewardDialog>());
    Engine::RunFor(0.6);
    ShowScreen("piggy intro");
    drawn += DrawnBelow("piggy intro", The<PiggyBankIntroRewardDialog>().Object());
    Press("DIALOGS/GENERIC_ERROR/BUTTON");
    EXPECT_EQ(Player::Instance.Coins.GetRealValue(), coins + Shipped().PiggyBank.Reward.front().Amount);
    ASSERT_TRUE(OpensInTurn<PiggyBankEventDialog>());
    Engine::RunFor(2);
    ShowScreen("piggy empty");
    drawn += DrawnBelow("piggy empty", The<PiggyBankEventDialog>().Object());
    EXPECT_EQ(Player::Instance.Coins.GetDisplayValue(), coins + Shipped().PiggyBank.Reward.front().Amount);
    PiggyBankEventDialog& dialog = The<PiggyBankEventDialog>();
    EXPECT_FALSE(dialog.PurchaseButton->Interactable);
    dialog.ShowHelp(true);
    ShowScreen("piggy help");
    drawn += DrawnBelow("piggy help", *The<PiggyBankEventDialog>().InfoScreen);
    const std::int64_t end = std::exchange(Bank().EndTime, 0); // its days are over while one looks at it
    Engine::RunFor(0.5);
    EXPECT_FALSE(dialog.Opened);
    Bank().EndTime = end;
    ExpectInStep();

    Save(Bank().Milestone1);
    Player::GetLocalSaveData().LastSeenPiggyBankDialogAmount = Bank().Milestone1 - 100;
    Load();
    ASSERT_TRUE(OpensInTurn<PiggyBankEventDialog>());
    PiggyBankEventDialog& now = The<PiggyBankEventDialog>();
    EXPECT_EQ(now.Description->Term(), "DIALOGS/PIGGY_BANK/LOCKED") << "the counter isn't there yet";
    EXPECT_FALSE(now.PurchaseButton->Interactable);
    Engine::RunFor(0.9);
    ShowScreen("piggy counts");
    Engine::RunFor(3);
    ShowScreen("piggy enough");
    drawn += DrawnBelow("piggy enough", The<PiggyBankEventDialog>().Object());
    EXPECT_EQ(now.Description->Term(), "DIALOGS/PIGGY_BANK/UNLOCKED");
    EXPECT_TRUE(now.PurchaseButton->Interactable);
    const int saved = Bank().Progress, before = Player::Instance.Coins.GetRealValue();
    now.OnPurchaseClick();
    ASSERT_TRUE(Engine::RunUntil([] { return Scenes::FindActive("TestNotice"); }, 5));
    Scenes::FindActive("TestNotice")->GetAllInChildren<Button>().at(0)->Clicked();
    Engine::RunFor(1);
    ShowScreen("piggy paid");
    drawn += DrawnBelow("piggy paid", The<PiggyBankEventDialog>().Object());
    EXPECT_EQ(Player::Instance.Coins.GetRealValue(), before + saved);
    now.OnRewardTap();
    now.OnRewardTap();
    Engine::RunFor(3);
    EXPECT_FALSE(now.Opened);
    EXPECT_EQ(Player::Instance.Coins.GetDisplayValue(), before + saved);
    EXPECT_FALSE(The<PiggyBankEventBadge>().Object().IsActive());
    ShowScreen("piggy gone");
    ExpectInStep();

    // It rests, and the next one begins without the welcome present.
    for (int days : {1, 4}) {
        Clock::Advance(days * 24 * 3600);
        KillAndRestart();
        LogIn();
        EXPECT_EQ(Bank().Purchased, days == 1) << days;
        ExpectInStep();
    }
    EXPECT_EQ(Bank().Progress, 0);
    EXPECT_TRUE(Bank().ShownRewardDialog);
    PlayLevel(true, 150);
    Player::GetLocalSaveData().LastSeenPiggyBankDialogAmount =
        Player::GetLocalSaveData().LastSeenPiggyBankBadgeAmount = 4000; // of the old one, on another device
    Load();
    ASSERT_TRUE(OpensInTurn<PiggyBankEventDialog>());
    Engine::RunFor(3);
    ShowScreen("the next piggy");
    The<PiggyBankEventDialog>().CloseDialog();
    Engine::RunFor(3);
    ShowScreen("its badge");
    drawn += DrawnBelow("its badge", The<PiggyBankEventBadge>().Object());
    const int& told = Player::GetLocalSaveData().LastSeenPiggyBankBadgeAmount;
    const int seen = Bank().Progress;
    Bank().Progress += 7;
    auto bars = HideBars("test");
    Engine::RunFor(3);
    EXPECT_EQ(told, seen) << "nobody sees it";
    bars.Release();
    Engine::RunFor(3);
    EXPECT_EQ(told, Bank().Progress);
    ShowScreen("a few coins more");
    CompareWithKept("drawn", drawn);
}

// Paid out before the player's eyes, and closed without a tap: the next one is there as it should be.
TEST_F(PiggyBankTest, AFullOneMakesRoomForTheNext) {
    EnterAndWait();
    Display().Visit->End();
    Dialogs::CloseAll();
    Engine::RunFor(1);
    PiggyBankEventDialog& dialog = The<PiggyBankEventDialog>();
    Bank().Progress = Bank().Milestone2;
    EXPECT_TRUE(dialog.OpenDialog());
    Engine::RunFor(4);
    ShowScreen("full");
    dialog.ShowHelp(true);
    dialog.CloseDialog();
    Engine::RunFor(1);
    EXPECT_TRUE(dialog.OpenDialog());
    Engine::RunFor(1);
    EXPECT_FALSE(dialog.InfoScreen->IsActive()) << "it has been read";
    ShowScreen("full, the next time");
    EXPECT_FALSE(dialog.ProgressBar->IsActive()) << "there is no further to go";
    const PiggyBankProgress before = Bank();
    dialog.OnPurchaseClick();
    Bank().EndTime = 0; // its days end while it is being paid for
    Engine::RunFor(4);  // the test store says yes by itself
    ShowScreen("paid");
    dialog.CloseDialog();
    Engine::RunFor(1);
    EXPECT_EQ(Player::Instance.Coins.GetDisplayValue(), Player::Instance.Coins.GetRealValue());
    Bank() = before;
    EXPECT_TRUE(dialog.OpenDialog());
    Engine::RunFor(1);
    dialog.OnPurchaseClick();
    dialog.CloseDialog(); // before the store has answered
    Engine::RunFor(4);
    EXPECT_EQ(Player::Instance.Coins.GetDisplayValue(), Player::Instance.Coins.GetRealValue());
    Bank() = before;
    Bank().Progress = 500;
    EXPECT_TRUE(dialog.OpenDialog());
    Engine::RunFor(3);
    ShowScreen("the next one");
    EXPECT_FALSE(dialog.PurchasedScreen->IsActive());
    dialog.CloseDialog();
    Engine::RunFor(1);
    for (bool isLate : {false, true}) {
        Player::Instance.CurrentLevel = GameValues::Instance().LastBankWelcomeLevel + isLate;
        Bank().ShownRewardDialog = false;
        Bank().Reward = {{ResourceType::Currency, "CN", 200}};
        EXPECT_TRUE(The<PiggyBankIntroRewardDialog>().OpenDialog());
        Engine::RunFor(1);
        ShowScreen(isLate ? "whoever knows the game well" : "whoever is still new");
        The<PiggyBankIntroRewardDialog>().CloseDialog();
        Engine::RunFor(1);
    }
    // Whoever thinks better of it has their savings before them.
    Bank() = before;
    EXPECT_TRUE(dialog.OpenDialog());
    Engine::RunFor(1);
    dialog.OnPurchaseClick();
    ASSERT_TRUE(Engine::RunUntil([] { return Scenes::FindActive("TestNotice"); }, 5));
    Scenes::FindActive("TestNotice")->GetAllInChildren<Button>().at(1)->Clicked();
    Engine::RunFor(0.5);
    EXPECT_TRUE(dialog.ProgressScreen->IsActive() && !dialog.PurchasedScreen->IsActive());
    dialog.CloseDialog();
    Engine::RunFor(1);
    for (bool again : {false, true}) {
        Bank() = before;
        EXPECT_TRUE(dialog.OpenDialog());
        Engine::RunFor(1);
        dialog.OnPurchaseClick();
        Engine::RunFor(4);
        EXPECT_EQ(dialog.PurchasedScreen->Get<CanvasGroup>()->Alpha, 1) << again;
        dialog.OnRewardTap();
        Engine::RunFor(3);
    }
    Tell();
    backendLog.clear(); // it knows nothing of these savings
}

// It points at what lies below them.
TEST_F(PiggyBankTest, ALessonClosesWhatIsForSale) {
    EnterAndWait();
    Display().Visit->End();
    Dialogs::CloseAll();
    Engine::RunFor(1);
    for (Dialog* dialog : std::initializer_list<Dialog*>{&The<ShopDialog>(), &The<PiggyBankEventDialog>()}) {
        ASSERT_TRUE(dialog->OpenDialog());
        Engine::RunFor(1);
        EXPECT_TRUE(dialog->Opened);
        GameTutorials::Instance->ShowTextTutorial("DIALOGS/NAME/CONTENT", {0, 0});
        Engine::RunFor(0.1);
        EXPECT_FALSE(dialog->Opened) << dialog->Object().Name;
        GameTutorials::Instance->CancelTutorial();
        Engine::RunFor(1);
    }
    EXPECT_TRUE(Input::Tap(The<PiggyBankEventBadge>().Object()));
    Engine::RunFor(0.5);
    EXPECT_TRUE(The<PiggyBankEventDialog>().Opened) << "whoever touches its badge has it back";
}

// Paid, and the game ends before it hears of it.
TEST_F(PiggyBankTest, PaidAndKilledItIsOpenedOnceAtTheNextLogin) {
    Save(Bank().Milestone1);
    ExpectInStep();
    const int saved = Bank().Progress, before = Player::Instance.Coins.GetRealValue();
    backend->Deliver({"orvo.piggybank_1", "T1", BackendSession::PlayerId});
    Clock::Advance(20 * 24 * 3600); // and its days are over
    for (int i = 0; i < 2; ++i) {
        KillAndRestart();
        LogIn();
        EXPECT_EQ(Player::Instance.Coins.GetRealValue(), before + saved);
        EXPECT_EQ(Player::Instance.Coins.GetDisplayValue(), before + saved);
        ExpectInStep();
    }
}

TEST_F(PiggyBankTest, ItsFirstPresentComesOnce) {
    BackendQueue::Report(Calls::ShownPiggyBank{"Reward"});
    BackendQueue::Report(Calls::ShownPiggyBank{"Reward"});
    Tell();
    EXPECT_EQ(std::exchange(backendLog, ""),
              "drift: PiggyBank-ShownDialog: the first present has been taken\n");
    EXPECT_EQ(Stored().Coins.GetRealValue(),
              Player::Instance.Coins.GetRealValue() + Shipped().PiggyBank.Reward.front().Amount);
}

TEST(PiggyBank, ComesAgain) {
    PiggyBankPlan plan;
    plan.PiggyBankUnlockLevel = 20;
    plan.Milestone1 = 2000;
    plan.Milestone2 = 5000;
    plan.Reward = {{ResourceType::Currency, "CN", 200}};
    struct Case {
        const char* name;
        int level, progress;
        bool bought, paid;
        int days; // that pass
        bool anew;
    };
    for (const Case& c : {Case{"not met yet", 19, 0, false, false, 5, true},
                          Case{"it runs", 20, 100, false, false, 13, false},
                          Case{"it is over", 20, 100, false, false, 15, true},
                          Case{"bought and resting", 20, 0, true, false, 2, false},
                          Case{"bought and rested", 20, 0, true, false, 4, true},
                          Case{"over, but paid for", 20, 2500, false, true, 15, false}}) {
        SCOPED_TRACE(c.name);
        const std::int64_t begin = 1800000000000, now = begin + c.days * Day;
        std::optional<PiggyBankProgress> bank;
        plan.Renew(bank, c.level, false, begin);
        bank->Progress = c.progress;
        bank->ShownDialog = true;
        if (c.bought) {
            bank->Purchased = true;
            bank->CoolDownEndTime = begin + plan.RestTime();
        }
        plan.Renew(bank, c.level, c.paid, now);
        EXPECT_EQ(!bank->ShownDialog, c.anew);
        EXPECT_LE(bank->EndTime, now + plan.Days * Day);
    }
}

TEST(PiggyBank, ShowsItselfAtItsMilestones) {
    PiggyBankProgress bank{.PiggyBankUnlockLevel = 20, .Milestone1 = 2000, .Milestone2 = 5000};
    EXPECT_FALSE(bank.ShouldShowDialog(19));
    std::string shown;
    for (int progress : {0, 0, 2500, 3000, 5000, 5000}) {
        bank.Progress = progress;
        if (!bank.ShouldShowDialog(20))
            continue;
        shown += std::string(bank.GetDialogToShow()) + " ";
        bank.HasShownDialog();
    }
    EXPECT_EQ(shown, "Open Milestone1 Milestone2 ");
    for (int amount : {0, 1, 1999, 2000, 2001, 3500, 5000})
        EXPECT_EQ(PiggyBankEventDialog::GetCoinAmount(bank, PiggyBankEventDialog::GetBarWidth(bank, amount)),
                  amount);
}
