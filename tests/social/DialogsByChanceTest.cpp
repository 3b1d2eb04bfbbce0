#include "tests/Dice.h"
#include "tests/social/SocialTest.h"

#include "base/Text.h"
#include "kit/dialogs/Dialogs.h"
#include "kit/dialogs/NavigationManager.h"
#include "platform/Stages.h"
#include "session/HouseDeeds.h"
#include "story/StoryBook.h"
#include "tests/seen/Look.h"

#include <algorithm>

using namespace ORVO;

// Players by chance, who press what they see, also twice: what each dialog makes of it. Their accounts are
// made up, so the backend knows nothing of them.

namespace {

class DialogsByChance : public SocialTest, protected Dice {
protected:
    void SetUp() override {
        EnterAndWait();
        Display().Visit->End();
        Arrange();
    }
    void TearDown() override { backendLog.clear(); }

    void BecomeSomebody() {
        Player& player = Player::Instance;
        player.Coins = DisplayInt(Below(3) ? 4000 : 20);
        player.Diamonds = DisplayInt(Below(3));
        player.Lives.Refill(5);
        player.ReduceLives(Below(6));
        player.Buffs.UnlimitedLives = Below(5) ? 0 : Now() + 3600000;
        player.DailyBonus.Rewards.resize(std::size_t(1 + Below(7)), {{ResourceType::Currency, "CN", 100}});
    }
    static std::int64_t Now() { return BackendSession::GetServerTimeMilliseconds(); }

    // What a finger reaches in dialogs and in the chooser.
    static std::vector<Button*> InReach() {
        std::vector<Button*> buttons = Scenes::All<Button>();
        std::erase_if(buttons, [](Button* button) {
            const SceneObject& object = button->Object();
            return !object.IsActiveInScene() || !button->CanBeClicked() || !IsInSight(object) ||
                   !(object.GetInParents<Dialog>() || object.GetInParents<UpgradeDialog>());
        });
        return buttons;
    }
    void PressSomething(const std::string& who) {
        const std::vector<Button*> buttons = InReach();
        if (buttons.empty())
            return;
        const SceneObject& button = buttons[std::size_t(Below(int(buttons.size())))]->Object();
        const bool twice = Below(2);
        const std::string name = button.Name;
        const Vec2 place = OnScreen(button).Centre() * Stages::WindowSize();
        Input::Tap(place);
        if (twice) {
            Engine::RunFor(0.1);
            Input::Tap(place);
        }
        Engine::RunFor(1);
        see(Format("{0}: {1}{2}", who, name, twice ? " twice" : ""));
    }
    void Use(Dialog& dialog, const std::string& who, int presses) {
        if (!dialog.OpenDialog())
            return;
        Engine::RunFor(1);
        GameTutorials::Instance->CancelTutorial();
        see(who);
        for (int press = 0; press < presses; ++press)
            PressSomething(who);
        for (int press = 0; press < 8 && NavigationManager::Count() > 0; ++press) {
            GameTutorials::Instance->CancelTutorial();
            Input::PressKey(Key::Escape);
            Engine::RunFor(0.7);
        }
        EXPECT_FALSE(WorldUI::IsAnyDialogOpened()) << who;
        if (Scenes::ActiveName() != "World Environment" || World::IsPlayingStory()) // it has led on
            Load();
    }
    static Dialog& Find(const std::string& name) {
        for (Dialog* dialog : Scenes::All<Dialog>())
            if (dialog->Object().Name == name)
                return *dialog;
        throw Error("there is no " + name);
    }

    void (*see)(const std::string& moment) = ExpectRoom; // other tests keep what the dialogs show
};

}

TEST_F(DialogsByChance, OfTheHouse) {
    BackendSession::TitleNews = TitleNewsItem{"1", "Welcome!", "", 0, {}};
    BackendSession::TitleNews->SerializedBody = {"Hello!", {{ResourceType::Currency, "CN", 100}}};
    for (unsigned round = 0; round < 3; ++round)
        for (const char* name :
             {"LivesDialog", "LivesSharingDialog", "InboxDialog", "SettingsDialog", "DailyBonusDialog",
              "NewsDialog", "RatingDialog", "FacebookConnectDialog", "StoryEndDialog"}) {
            Seed(round);
            BecomeSomebody();
            Use(Find(name), Format("{0} {1}", name, int(round) + 1), 3);
        }
}

TEST_F(DialogsByChance, TheGuestBook) {
    for (const char* tag : {"guestbook_first_checkin", "guestbook_first_checkout", "guestbook_win_levels",
                            "guestbook_second_checkin", "guestbook_third_checkin"})
        Player::Instance.AddSeenTutorial(tag);
    constexpr std::int64_t hour = 3600000;
    for (unsigned player = 1; player <= 8; ++player) {
        Seed(player);
        BecomeSomebody();
        GuestBookData& book = Player::Instance.GuestBook;
        book = {};
        book.UnlockedLevel = 1 + Below(GuestRooms);
        for (int room = Below(book.UnlockedLevel + 1); room > 0; --room) {
            GuestBookRoomData& data = book.Rooms.emplace_back();
            data = {.GuestID = 1 + Below(6), .Time = hour, .Rewards = {{ResourceType::Currency, "CN", 70}}};
            switch (Below(4)) {
            case 0: data.StartTime = Now(); break;
            case 1: data.StartTime = Now() - hour; break;
            case 2: data = {.Waiting = true}; break;
            }
        }
        if (Below(2))
            book.FriendsReservations = {
                {.PlayerId = "a", .InviteDate = 1, .Status = One("invited", "arrived"), .Name = "Kim"}};
        Use(Find("GuestBookDialog"), Format("player {0}", int(player)), 3);
    }
}

TEST_F(DialogsByChance, TheStoryBook) {
    for (unsigned player = 1; player <= 8; ++player) {
        Seed(player);
        BecomeSomebody();
        StoryProgress& story = Player::Instance.Story;
        const StoryChapter& chapter = *StoryBook::Instance().Chapters[std::size_t(Below(3))];
        story = {.CurrentChapter = chapter.Name};
        for (const auto& task : chapter.StoryTasks) {
            if (task->Settings.IsChapterFinish || Below(3) == 0)
                continue;
            StoryTaskProgress& progress = story.StoryTaskProgress[task->UniqueId];
            progress = {.UID = task->UniqueId,
                        .State = StoryTaskState(Below(5)),
                        .Diamonds = task->Settings.Diamonds};
            progress.AddedTimestamp = Below(100);
            if (progress.State == StoryTaskState::Waiting && !task->Settings.IsTimed)
                progress.State = StoryTaskState::Active;
            if (progress.State == StoryTaskState::Waiting) {
                progress.CompleteTimeInMinutes = 10;
                progress.CoinsToSpeedup = 50;
                progress.CompleteTime = Now() + Below(3) * 300000;
            }
            task->New = task->Introduced = Below(2);
        }
        Use(Find("StoryBookUI"), Format("player {0}", int(player)), 2);
    }
}

TEST_F(DialogsByChance, TheChooser) {
    see = ShowScreen;
    Repair("Sign").FixStep(0, true, true);
    UpgradeGroup& sign = Look("Sign");
    sign.SaveChoice(false);
    WorldState& house = Player::Instance.WorldState;
    for (unsigned player = 1; player <= 12; ++player) {
        const std::string who = Format("player {0}", int(player));
        Seed(player);
        BecomeSomebody();
        std::vector<int> owned;
        for (int look = 0; look < int(sign.UpgradeChoices.size()); ++look) {
            sign.UpgradeChoices[std::size_t(look)].UnlockId = look > 0 && Below(4) == 0 ? "sign_test" : "";
            if (look == 0 || Below(3) == 0)
                owned.push_back(look);
        }
        house.UpgradeGroupStates["Sign"] = owned[std::size_t(Below(int(owned.size())))];
        house.OwnedUpgradeGroups["Sign"] = owned;
        sign.SetChoice(house.UpgradeChoice("Sign"), true);
        ASSERT_TRUE(sign.OpenUpgradeDialog());
        Engine::RunFor(1);
        ShowScreen(who);
        for (int press = 0; press < 4; ++press) {
            if (!Display().IsChooserOpen() && sign.OpenUpgradeDialog())
                Engine::RunFor(1);
            PressSomething(who);
        }
        if (Display().IsChooserOpen())
            Input::PressKey(Key::Escape);
        Dialogs::CloseAll();
        Engine::RunFor(1);
        EXPECT_FALSE(Display().IsChooserOpen() || WorldUI::IsAnyDialogOpened()) << who;
        ShowScreen(Format("{0} has look {1}", who, house.UpgradeChoice("Sign")));
    }
}
