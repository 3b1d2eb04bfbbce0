/*
 * Plays short visits to the house and checks what the display shows, hides, opens and teaches. A
 * test brings the player to some state, by winning levels or by writing to Player::Instance, loads
 * the world, lets game time pass and then looks. State that decides how a visit begins has to be
 * written before the load. Tests about what opens by itself first end the visit's own programme
 * with Visit->End(), then queue entries through Offer, which note their names when their turn
 * comes. Where a test has changed the player behind the backend's back, it clears backendLog at
 * the end.
 */
#include "base/Contains.h"
#include "game/AutoPlayer.h"
#include "kit/DisplayLocks.h"
#include "kit/InputLocks.h"
#include "kit/Kit.h"
#include "kit/SceneChange.h"
#include "kit/currency/CurrencyUI.h"
#include "kit/dialogs/Dialogs.h"
#include "kit/dialogs/MessageDialog.h"
#include "kit/widgets/TooltipBalloon.h"
#include "match3/scene/display/dialogs/StartLevelUI.h"
#include "platform/Animator.h"
#include "platform/Controls.h"
#include "platform/Localisation.h"
#include "platform/Stages.h"
#include "platform/services/TestNotice.h"
#include "session/CurrentTitle.h"
#include "social/guestbook/GuestBookDialog.h"
#include "social/lives/LivesDialog.h"
#include "social/settings/SettingsDialog.h"
#include "story/StoryBook.h"
#include "story/book/StoryBookUI.h"
#include "story/book/StoryBookUICharacter.h"
#include "tests/seen/Ears.h"
#include "tests/seen/Look.h"
#include "tests/world/WorldTest.h"
#include "world/VisitLessons.h"
#include "world/objects/DecorationLesson.h"
#include "world/objects/WeatherControl.h"

using namespace ORVO;

namespace {

// Entries given to Offer write their names into one string, so a single comparison checks both
// what has begun and in which order.
class WorldUITest : public WorldTest {
protected:
    // The bars count as shown only when they have arrived: one that is still sliding has an offset
    // other than 0. Tests therefore let about a second pass before they ask.
    static bool BarsAreShown() {
        return !Display().BottomBar->IsHidden() &&
               Display().BottomBar->Object().Rect()->AnchoredPosition().Y == 0 &&
               Display().LeftBar->AnchoredPosition().X == 0 && Display().RightBar->AnchoredPosition().X == 0;
    }
    // What has opened since the last call.
    std::string Opened() { return std::exchange(opened, ""); }
    // The entry answers whether it has begun. One that isn't due answers no and leaves no trace in
    // the string, and the visit goes on to the next. Name and due are copied because the visit
    // asks later, when the caller's values are gone.
    void Offer(Visit::Turn turn, const std::string& name, bool due = true) {
        Display().Visit->Add(turn, [this, name, due] {
            if (due)
                opened += name;
            return due;
        });
    }
    // Opened() empties this while reading it, so a name that turns up in a later check has opened
    // a second time.
    std::string opened;
};

}

// Takes a picture of the house and then of three dialogs that no other test would bring up. They
// are looked up by the names of their objects.
TEST_F(WorldUITest, StandsAroundTheHouse) {
    TellOf();
    EnterAndWait();
    ShowScreen("at home");
    for (const char* name :
         {"TermsDialog", "PurchaseArrivedDialog", "EndGameDialog"}) // nobody else opens them
        for (Dialog* dialog : Scenes::All<Dialog>())
            if (dialog->Object().Name == name) {
                EXPECT_TRUE(dialog->OpenDialog()) << name;
                // A second for the way in, and another below for the way out, so that no picture
                // catches a dialog half-way.
                Engine::RunFor(1);
                ShowScreen(name);
                dialog->CloseDialog();
                Engine::RunFor(1);
            }
    ExpectDialogsShown();
}

// Two holders hide the bars at the same time, one of them with the rest of the display. Releasing
// the first brings back the currencies and the signs in the garden, but the bars stay away until
// the second lets go too.
TEST_F(WorldUITest, BarsComeBackWithTheLastWhoHidThem) {
    EnterAndWait();
    ASSERT_TRUE(BarsAreShown());
    auto display = HideDisplay("one"), bars = HideBars("another");
    auto areThere = [](bool shown) { // signs and clocks in the garden, and the settings
        EXPECT_EQ(Display().ChapterTeasers->IsActive(), shown);
        EXPECT_EQ(Display().StoryTaskTimerBalloonParent->IsActive(), shown);
        EXPECT_EQ(Display().SettingsButton->Object().Parent()->LocalScale().X, shown ? 1 : 0);
    };
    Engine::RunFor(1);
    EXPECT_FALSE(BarsAreShown());
    const BottomBar& buttons = *Display().BottomBar;
    // OnScreen measures in parts of the screen, visible from 0 to 1. A button whose far edge is
    // below 0 is gone entirely, and so is a right bar that begins at 1 or beyond.
    for (const Ref<Button>& button : {buttons.StoryBookButton, buttons.GuestBookButton})
        EXPECT_LT(OnScreen(button->Object()).Y + OnScreen(button->Object()).Height, 0) << "it peeks in";
    EXPECT_LE(OnScreen(Display().LeftBar->Object()).X + OnScreen(Display().LeftBar->Object()).Width, 0);
    EXPECT_GE(OnScreen(Display().RightBar->Object()).X, 1);
    areThere(false);
    EXPECT_FALSE(CurrencyUI::Instance->IsShowing());
    display.Release();
    // A second release must not count. If it did, it would use up the hold of the other one, and
    // the bars would come back too early.
    display.Release(); // once too often
    Engine::RunFor(1);
    EXPECT_FALSE(BarsAreShown());
    EXPECT_TRUE(CurrencyUI::Instance->IsShowing());
    areThere(true);
    bars.Release();
    Frames(3);
    // Three frames after the release the bars are still on their way in when they are hidden
    // again. From then on the buttons must refuse, though they can still be seen. OnPlayClick is
    // called directly to show that the refusal doesn't rest on the button alone.
    bars = HideBars("at once again");
    Frames(2);
    EXPECT_FALSE(Display().BottomBar->StoryBookButton->CanBeClicked()) << "on its way out";
    Display().OnPlayClick();
    EXPECT_FALSE(Dialogs::AnyOpen());
    Engine::RunFor(1);
    EXPECT_FALSE(BarsAreShown());
    // The play button shrinks to nothing, so its size is checked where the other bars are checked
    // by their place.
    EXPECT_EQ(Display().BottomBar->PlayButton->Object().LocalScale().X, 0);
    bars.Release();
    Engine::RunFor(1);
    EXPECT_TRUE(BarsAreShown());
    EXPECT_EQ(Display().BottomBar->PlayButton->Object().LocalScale().X, 1);
    Dialogs::Open<SettingsDialog>();
    // No frame has passed since the dialog opened, so hiding can't be left to the next one.
    EXPECT_TRUE(Display().BottomBar->IsHidden()) << "at once";
    // One dialog replaces the other, and the bars must not come back in between.
    Dialogs::Open<LivesDialog>(); // in its place
    EXPECT_TRUE(Display().BottomBar->IsHidden());
    for (const auto& bar : {CurrencyUI::Instance->Diamonds.Bar, CurrencyUI::Instance->Lives.Bar})
        bar->SetActive(false); // a level doesn't show them
    // The dialog's hold on the bars goes with the old world. If it were left over, the bars would
    // stay hidden in the new one.
    Load();                    // with the dialog open
    Engine::RunFor(6);
    EXPECT_TRUE(BarsAreShown());
    EXPECT_TRUE(CurrencyUI::Instance->Diamonds.Bar->IsActiveInScene());
    EXPECT_TRUE(CurrencyUI::Instance->Lives.Bar->IsActiveInScene());
}

// Whoever has just repaired the first thing may look at it and touch it before the next lesson.
TEST_F(WorldUITest, PlayHasASoundOfItsOwn) {
    AudioManager::Build();
    EnterAndWait();
    Ears ears;
    ASSERT_TRUE(Input::Tap(Display().BottomBar->PlayButton->Object()));
    Frames(2);
    std::string heard;
    for (const Ears::Sound& sound : ears.Listen())
        heard += sound.Name + " ";
    // The sound has to be the first one heard; others may follow. The space in the comparison ends
    // the name, so a longer name that begins the same way doesn't pass.
    EXPECT_TRUE(heard.starts_with("ui/play ")) << heard;
}

TEST_F(WorldUITest, TheHintToPlayWaitsForWhoLooksRound) {
    EnterAndWait();
    // Only the message is raised: the task itself isn't finished, and no repair is played that
    // would take time of its own.
    StoryBook::TaskFinished.Raise(*StoryBook::Instance().Chapters[0]->StoryTasks[0]);
    Engine::RunFor(10);
    EXPECT_FALSE(GameTutorials::Instance->IsShowingTutorial() || IsInputBlocked());
    // Ten seconds have passed without a hint. Four more with the finger down bring none either,
    // and then it comes within five seconds of letting go.
    Input::Press(Vec2{640, 300});
    Engine::RunFor(4);
    EXPECT_FALSE(GameTutorials::Instance->IsShowingTutorial());
    Input::Release();
    if (Display().IsChooserOpen()) // that was a decoration
        Display().UpgradeDialog->CloseWithoutChoice();
    Engine::RunFor(5);
    EXPECT_EQ(GameTutorials::Instance->TutorialButton(), &Display().BottomBar->PlayButton->Object());
    Engine::RunFor(1);
    ShowScreen("hint to play");
    // A hint whose button has disappeared would wait for a press that can't come, so it has to end
    // by itself.
    Display().BottomBar->PlayButton->Object().SetActive(false);
    Engine::RunFor(1);
    EXPECT_FALSE(GameTutorials::Instance->IsShowingTutorial()) << "nobody could press it any more";
}

// It would lie over the window, and point at a button behind it.
TEST_F(WorldUITest, AHintGivesWayToAWindow) {
    EnterAndWait();
    Display().Visit->End();
    // The second round opens no window. It shows that the hint would have stayed, and that it was
    // the window which ended it in the first.
    for (bool opens : {true, false}) {
        EXPECT_TRUE(VisitLessons::Instance->ShowStoryBookTutorial("TUTORIALS/TUTORIAL_STORYBOOK_3"));
        if (opens)
            Dialogs::Open<SettingsDialog>();
        Engine::RunFor(1);
        EXPECT_EQ(GameTutorials::Instance->IsShowingTutorial(), !opens);
        Dialogs::CloseAll();
        Engine::RunFor(1);
    }
}

// The game ended while they looked round. Whoever has played on since needs no hint.
TEST_F(WorldUITest, TheHintToPlayComesAtTheNextVisitToo) {
    // Three visits in a row, where the end of each round prepares the next. After the first the
    // sign is paid for and repaired, so the second must show the hint. After the second a level is
    // played and lost, and whoever has tried one needs no hint any more.
    PlayLevel(true);
    StoryTask& sign = *StoryBook::Instance().Chapters[0]->StoryTasks[0];
    sign.Introduced = true;
    for (const char* after : {"the intro", "the first repair", "a try"}) {
        Load();
        Engine::RunFor(8);
        // The label is made a std::string because comparing two plain character pointers would
        // compare addresses, not words.
        EXPECT_EQ(GameTutorials::Instance->TutorialButton() == &Display().BottomBar->PlayButton->Object(),
                  after == std::string("the first repair"))
            << after;
        GameTutorials::Instance->CancelTutorial();
        if (sign.State() == StoryTaskState::Active) {
            ASSERT_TRUE(Deeds::PayTask(sign.GetDiamondsRequired()));
            sign.FinishTask();
        } else
            PlayLevel(false);
    }
}

// Somebody opens the settings as soon as they can be seen, or reads a notice.
TEST_F(WorldUITest, WhatOpensByItselfWaitsForWhoSpeaks) {
    PlayFirstLevels();
    Load();
    Display().Visit->End();
    // The event is already waiting while the bars are still coming. The player gets to the
    // settings first, and it has to wait until they are closed.
    Offer(Visit::Event, "event");
    // The tap is tried again and again until the button accepts it, for three seconds at most.
    // That is the earliest moment at which a player could press it.
    ASSERT_TRUE(Engine::RunUntil([] { return AutoPlayer::Tap(&Display().SettingsButton->Object()); }, 3));
    Engine::RunFor(4);
    EXPECT_EQ(Opened(), "");
    EXPECT_TRUE(Dialogs::Find<SettingsDialog>()->Opened);
    Dialogs::CloseAll();
    Engine::RunFor(2);
    EXPECT_EQ(Opened(), "event");

    // A notice of the platform holds things back just as a dialog does. It is still up after one
    // second and gone after four.
    TestNotice::Show({"STAND_IN/NETWORK", {"STAND_IN/CLOSE"}, {}}, {});
    Offer(Visit::Event, "event");
    Engine::RunFor(1);
    EXPECT_EQ(Opened(), "");
    Engine::RunFor(3); // it has been closed
    EXPECT_EQ(Opened(), "event");
}

// A lesson that is coming, a page that a note stands for, the doors that close behind somebody.
TEST_F(WorldUITest, WhatOpensByItselfWaitsForWhoIsAboutToSpeak) {
    EnterAndWait();
    Display().Visit->End();
    // This one entry waits through the whole test. The lesson, the page and the closing doors must
    // each hold it back, so the string is still empty at the end.
    Offer(Visit::Event, "event");
    Player::Instance.GuestBook.UnlockedLevel = 1;
    // The message carries the unlocked level from before the change. From 0 to 1 means that the
    // guest book has just become available, which brings its lesson.
    Player::GuestBookChanged.Raise(0);
    EXPECT_TRUE(Engine::RunUntil([] { return GameTutorials::Instance->IsShowingTutorial(); }, 6));
    GameTutorials::Instance->CancelTutorial();
    MessageDialog::Tell("STAND_IN/PAGE");
    Engine::RunFor(2);
    EXPECT_EQ(Opened(), "");
    MessageDialog::Instance->CloseDialog();
    // The event is still queued and no dialog is open now, so nothing but the change of scene
    // itself holds it back.
    SceneChange::Instance->LoadScene("Match3", false);
    ASSERT_TRUE(Engine::RunUntil([] { return Scenes::ActiveName() == "Match3"; }, 5));
    EXPECT_EQ(Opened(), "");
}

// The book opens by itself when a task has brought more rooms: not over its scene, nor over somebody who is
// choosing.
TEST_F(WorldUITest, NewRoomsAreShownWhenTheSceneIsOver) {
    EnterAndWait();
    Display().Visit->End();
    GuestBookData& rooms = Player::Instance.GuestBook;
    const auto& book = *Dialogs::Find<GuestBookDialog>();
    // A scene that does nothing but wait two seconds. The look after one second therefore falls
    // into the middle of it.
    const SceneText scene = {"test", "", "test", Outline::Read("wait 2").Below};
    for (bool chooses : {true, false}) {
        SCOPED_TRACE(chooses);
        if (chooses) {
            ASSERT_TRUE(World::Instance->UpgradeTutorialTarget->OpenUpgradeDialog());
        } else
            Director().StartAnimation(StoryBook::Instance().MakeScene(scene), nullptr);
        // The first round goes to level 3, the second from 3 to 4. The level before is reported as
        // at least 2, so that it reads as more rooms and not as the first unlocking, which has a
        // lesson of its own.
        const int before = std::exchange(rooms.UnlockedLevel, chooses ? 3 : 4);
        // The list of rooms has to grow along with the level, so that there is a room for each
        // unlocked one.
        rooms.Rooms.resize(std::size_t(rooms.UnlockedLevel));
        Player::GuestBookChanged.Raise(std::max(before, 2));
        Engine::RunFor(1);
        EXPECT_FALSE(book.Opened);
        if (chooses)
            Display().UpgradeDialog->CloseWithoutChoice();
        EXPECT_TRUE(Engine::RunUntil([&] { return book.Opened; }, 4));
        Engine::RunFor(3);
        Dialogs::CloseAll();
        Engine::RunFor(2);
        // The news must be used up by showing it, or the book would open again whenever it is
        // closed.
        EXPECT_FALSE(book.Opened) << "once";
    }
}

TEST_F(WorldUITest, WhatBeginsDuringAVisitGetsItsButton) {
    EnterAndWait();
    bool runs = false;
    SceneObject& offer = UI::Area(Display().RightBar->Object(), "Offer", {0, 0}, {10, 10});
    // The badge asks through a reference to runs, so changing the variable is enough. Nobody tells
    // the display: it has to ask again by itself within the 1.2 seconds given below.
    Display().RightBadges.push_back({offer, [&] { return runs; }});
    for (bool now : {false, true, false}) {
        runs = now;
        Engine::RunFor(1.2);
        EXPECT_EQ(offer.IsActive(), now);
    }
}

// Nobody comes into a level without a life.
TEST_F(WorldUITest, AnArrivalLeadsToALevelOrToLives) {
    EnterAndWait();
    int offered = 0;
    Display().LevelOffered.Add(Display(), [&] { ++offered; });
    const SceneText scene = {"test", "", "test", Outline::Read("play a level").Below};
    // Without a life comes first, because with one the player leaves the world and there would be
    // no display left to check. The start dialog is offered in the first round alone, so the count
    // stays at 1 in both.
    for (int lives : {0, 1}) {
        const std::int64_t now = BackendSession::GetServerTimeMilliseconds();
        if (lives == 0)
            Player::Instance.Lives.Lose(Player::Instance.Lives.GetRealValue(), now);
        else
            Player::Instance.Lives.AddRealAndDisplay(lives);
        Director().StartAnimation(StoryBook::Instance().MakeScene(scene), nullptr);
        bool canBePressed = false;
        Engine::RunUntil(
            [&] {
                // Gathered over all frames on the way, since a bar that showed up for just one of
                // them could be pressed. The display is asked for first because it disappears with
                // its scene.
                canBePressed |= WorldUI::Instance && !Display().BottomBar->IsHidden();
                return Scenes::ActiveName() == "Match3";
            },
            3);
        EXPECT_TRUE(lives == 0 || !canBePressed) << "on the way there";
        EXPECT_EQ(offered, 1) << lives;
        EXPECT_EQ(Scenes::ActiveName() == "Match3", lives > 0);
        if (lives == 0) {
            EXPECT_TRUE(Dialogs::Find<Match3::StartLevelUI>()->Opened) << "it says what is to come";
            Dialogs::CloseAll();
            Engine::RunFor(1);
        }
    }
    backendLog.clear(); // it knows of all lives
}

// What a player of each level finds first.
TEST_F(WorldUITest, VisitsBeginWithOneThing) {
    // Levels are won in addition to those of the rows above: 0, 0, 1, 1 and 3 make 0, 0, 1, 2 and
    // 5 in total. The rows build on each other and can't change places.
    struct Visit {
        const char* Name;
        int Levels; // won before
        bool Tutorial;
        const char* Scene;
    };
    for (const Visit& visit :
         {Visit{"arrival", 0, false, "Arrival"}, Visit{"nothing won yet", 0, false, "Return"},
          Visit{"first intro", 1, false, "Chapter 1 intro"}, Visit{"first diamond", 1, true, ""},
          Visit{"a quiet day", 3, false, ""}}) {
        for (int i = 0; i < visit.Levels; ++i)
            PlayLevel(true);
        Engine::RunFor(2);
        Load();
        Engine::RunFor(3);
        EXPECT_EQ(World::IsPlayingStory() ? Director().Animation->Name : "", visit.Scene) << visit.Name;
        EXPECT_EQ(GameTutorials::Instance->IsShowingTutorial(), visit.Tutorial) << visit.Name;
        ShowScreen(visit.Name);
        // One scene may follow another, so skipping goes on until none is playing. After a scene
        // that ends in a level there is no world left, and the loop has to stop there.
        while (World::IsPlayingStory()) {
            Director().Skip();
            Frames(40);
            if (Scenes::ActiveName() != "World Environment")
                break; // it leads into a level
        }
        if (visit.Name == std::string("first intro")) {
            Engine::RunFor(2);
            ShowScreen("after it");
            EXPECT_TRUE(DecorationLesson::Instance->AwaitsPick()) << "the first look isn't chosen by mistake";
        }
        // A lesson left open would still be showing when the next row is checked.
        GameTutorials::Instance->CancelTutorial();
    }
}

// Whoever closes the game before the first repair isn't told it all again.
TEST_F(WorldUITest, TheIntroIsSeenOnceAndTheWayToTheBookLearnedOnce) {
    PlayLevel(true);
    StoryTask& sign = *StoryBook::Instance().Chapters[0]->StoryTasks[0];
    // Resets what the game knows of the sign only while it runs, loads the world and names what
    // comes first. A scene is asked for before a lesson, so "intro" wins if both are there.
    auto begins = [&] {
        Engine::RunFor(2);
        sign.New = sign.Introduced = false; // as after a start
        Load();
        Engine::RunFor(4);
        return World::IsPlayingStory() ? "intro" : GameTutorials::Instance->TutorialButton() ? "lesson" : "";
    };
    EXPECT_STREQ(begins(), "intro");
    EXPECT_STREQ(begins(), "intro") << "it was interrupted";
    while (World::IsPlayingStory()) {
        Director().Skip();
        Frames(40);
    }
    EXPECT_STREQ(begins(), "lesson");
    // begins() had set this to false, so it was the visit itself that has introduced the task.
    EXPECT_TRUE(sign.Introduced) << "the book has it";
    GameTutorials::Instance->CancelTutorial();
    // Without the reset in begins() this is a return within the same run of the game, and the
    // lesson isn't repeated. After a new start it does come again, until its button has been
    // pressed.
    sign.Introduced = true;
    Load();
    Engine::RunFor(4);
    EXPECT_FALSE(GameTutorials::Instance->TutorialButton()) << "back from a level";
    EXPECT_STREQ(begins(), "lesson") << "nobody has pressed it";
    Input::Tap(Camera::Main()->WorldToScreen(GameTutorials::Instance->TutorialButton()->Position()));
    EXPECT_STREQ(begins(), "");
    EXPECT_TRUE(DecorationLesson::Instance->AwaitsPick());
}

TEST_F(WorldUITest, NobodyIsTaughtToChangeWhatIsNotThere) {
    PlayFirstLevels();
    Player::Instance.CurrentLevel = StoryBook::Instance().Lessons.Looks;
    // PlayFirstLevels has marked this lesson as seen. Without taking the mark away again, the test
    // would pass for that reason alone.
    std::erase(Player::Instance.TutorialTags, "upgrade_change");
    Load();
    Engine::RunFor(4);
    EXPECT_FALSE(GameTutorials::Instance->IsShowingTutorial());
    backendLog.clear(); // it knows another level
}

TEST_F(WorldUITest, NobodyWithoutDiamondsIsSentToTheStoryBook) {
    PlayLevel(true);
    PlayLevel(true);
    Engine::RunFor(2);
    // In VisitsBeginWithOneThing a lesson follows after two levels won. Here the diamonds are
    // taken away before the world is loaded, and it must stay away.
    Player::Instance.Diamonds.ReduceValues(Player::Instance.Diamonds.GetRealValue());
    Load();
    Engine::RunFor(3);
    EXPECT_FALSE(GameTutorials::Instance->IsShowingTutorial());
}

TEST_F(WorldUITest, AfterTheLastLevelPlayLeadsToWhatIsLeft) {
    EnterAndWait();
    // With 0 the player stands at the last level, which can still be played; with 1 there is none
    // left, and text, colour and what a press does all change.
    for (int beyond : {0, 1}) {
        Player::Instance.CurrentLevel = CurrentTitle().AmountOfLevels + beyond;
        Display().BottomBar->UpdateButtons();
        EXPECT_EQ(Display().BottomBar->PlayButtonLevelText->Text() ==
                      Localisation::Translate("WORLD/PLAY_LATER"),
                  beyond == 1);
        EXPECT_EQ(Display().BottomBar->PlayButton->Object().FindChild("Face")->Get<Image>()->Picture->Name,
                  beyond ? "ui/button-cream" : "ui/button-green");
        // Without diamonds nothing can be done in the story either, so past the last level the
        // press leads to the end dialog. With 9 of them it opens the story book instead, as
        // checked below, unless the chapter is finished.
        Player::Instance.Diamonds = DisplayInt(0);
        Display().OnPlayClick();
        EXPECT_EQ(Display().Object().FindBelow("EndGameDialog")->IsActiveInScene(), beyond == 1);
        Dialogs::CloseAll();
        Engine::RunFor(1);
    }
    Player::Instance.Diamonds = DisplayInt(9); // the last party is still to come
    Display().OnPlayClick();
    EXPECT_TRUE(Scenes::First<StoryBookUI>()->Object().IsActiveInScene());
    Dialogs::CloseAll();
    Engine::RunFor(1);
    Player::Instance.Story.CurrentChapterFinished = true; // and was
    Display().OnPlayClick();
    const SceneObject& end = *Display().Object().FindBelow("EndGameDialog");
    EXPECT_TRUE(end.IsActiveInScene());
    Engine::RunFor(1);
    EXPECT_TRUE(Input::Tap(*end.FindBelow("DIALOGS/END_GAME/BUTTON")));
    Engine::RunFor(1);
    EXPECT_FALSE(end.IsActiveInScene()) << "the house stays open";
}

TEST_F(WorldUITest, AFlashOfLightningSwallowsNoPress) {
    EnterAndWait();
    // The overlay is switched on by hand, as chance can't be waited for. It is then looked for
    // among whatever a touch in the middle of the window would hit.
    SceneObject& flash = WeatherControl::Instance->ThunderOverlayImage->Object();
    flash.SetActive(true);
    Frames(2);
    EXPECT_FALSE(Contains(Input::HitsAt(Stages::WindowSize() * 0.5f), &flash));
}

// Four badges have room. Those already won give way as long as enough others run: of a to f, with
// a and b won, c to f are shown. When f ends there are only three others, and a, the first of the
// won, fills the place.
TEST_F(WorldUITest, WhatIsWonLeavesItsPlaceToWhatRuns) {
    EnterAndWait();
    WorldUI& display = Display();
    // The game's own badges are taken out and hidden, or they would compete for the four places.
    for (const WorldUI::Badge& old : std::exchange(display.LeftBadges, {}))
        old.Object->SetActive(false);
    std::string running = "abcdef", done = "ab";
    for (char name : running)
        display.LeftBadges.push_back(
            {UI::Area(display.LeftBar->Object(), std::string(1, name), {0, 0}, {10, 10}),
             [&running, name] { return Contains(running, name); },
             [&done, name] { return Contains(done, name); }});
    auto shown = [&] {
        std::string names;
        for (const WorldUI::Badge& badge : display.LeftBadges)
            names += badge.Object->IsActive() ? badge.Object->Name : "";
        return names;
    };
    display.ShowLeftBarElements();
    EXPECT_EQ(shown(), "cdef");
    running = "abcde";
    // Nobody calls ShowLeftBarElements this time. The display has to notice within a frame that a
    // badge has vanished.
    display.LeftBadges.back().Object->SetActive(false); // its time is up
    Engine::Frame();
    EXPECT_EQ(shown(), "acde");
}

// One that has come with an update begins by itself.
TEST_F(WorldUITest, AChapterBeginsWithItsCardAndItsIntro) {
    PlayFirstLevels();
    // Written before the load, because the world looks at it on arrival and then moves on to the
    // second chapter.
    Player::Instance.Story.CurrentChapterFinished = true;
    Load();
    Engine::RunFor(2);
    StoryChapter& chapter = *StoryBook::Instance().GetActiveChapter();
    EXPECT_EQ(&chapter, StoryBook::Instance().Chapters[1].get());
    ASSERT_TRUE(NextChapterDialog::IsShowing());
    const std::string number = Scenes::First<NextChapterDialog>()->ChapterLocalizer->Get<Label>()->Text();
    // Only the end is compared, since the words before the number depend on the language.
    EXPECT_TRUE(number.ends_with("2")) << number;
    ShowScreen("the next chapter");
    EXPECT_FALSE(chapter.GetStartTasks()[0]->ExecuteTask()) << "the intro comes first";
    Engine::RunFor(3);
    ASSERT_TRUE(World::IsPlayingStory());
    EXPECT_EQ(Director().Animation->Name, chapter.IntroAnimation.Name);
    while (World::IsPlayingStory()) {
        Director().Skip();
        Frames(40);
    }
    Engine::RunFor(3);
    GameTutorials::Instance->CancelTutorial();
    EXPECT_TRUE(BarsAreShown());
    // Lists by name whoever still holds something back. After card, intro and lesson nobody may be
    // left, or the player would be stuck.
    EXPECT_EQ(Join(BusyCounter::AllHolders(), ", "), "") << "everything is given back";
    Display().OpenStoryBookDialog();
    Engine::RunFor(1);
    ShowScreen("its book");
    for (const StoryBookUICharacter* row : Scenes::All<StoryBookUICharacter>(true))
        EXPECT_TRUE(row->ProgressText->Text().starts_with("0 / ")) << row->ProgressText->Text();
    Input::Tap(Scenes::All<StoryBookUICharacter>(true).at(0)->ProgressBar->GetInChildren<Button>()->Object());
    Frames(2);
    EXPECT_TRUE(Scenes::First<StoryBookUI>()->LifeHint->IsOpen()) << "what the hearts are for";
    backendLog.clear(); // it doesn't know how the first chapter ended
}

// Each case fills one visit and compares what begins. The turn decides the order, not the moment
// of adding: letters are added before the prize and come after it. Within the same turn the order
// of adding holds, as with news and lives.
TEST_F(WorldUITest, WhatBeginsByItselfHasItsTurn) {
    PlayFirstLevels();
    struct Entry {
        Visit::Turn Turn;
        const char* Name;
        bool IsDue = true;
    };
    struct Case {
        const char* Name;
        std::vector<Entry> Entries;
        const char* Begins;
        // How many may begin in one visit; 99 is as good as no limit. What is the player's own,
        // such as Paid or Today, begins even at 0 but still takes up a place: with 2, news and
        // event leave none for the bank.
        int Most = 99;
    };
    for (const Case& c :
         {Case{"the most urgent first",
               {{Visit::Bank, "bank "},
                {Visit::Event, "event "},
                {Visit::Today, "news "},
                {Visit::Today, "lives "}},
               "news lives event bank "},
          {"what isn't due is passed over",
           {{Visit::Today, "news ", false}, {Visit::Event, "event "}},
           "event "},
          {"two are enough",
           {{Visit::Today, "news "}, {Visit::Event, "event "}, {Visit::Bank, "bank "}},
           "news event ",
           2},
          {"what is the player's never waits",
           {{Visit::Paid, "paid "},
            {Visit::Today, "bonus "},
            {Visit::Farewell, "letters "},
            {Visit::Won, "prize "},
            {Visit::Event, "event "}},
           "paid bonus prize letters ",
           0},
          {"one question",
           {{Visit::Question, "rating "}, {Visit::Question, "connect "}, {Visit::Event, "event "}},
           "rating event "},
          {"nothing is sold right after a question",
           {{Visit::Question, "connect "}, {Visit::Bank, "bank "}},
           "connect "},
          {"no offer after anything else", {{Visit::Event, "event "}, {Visit::Offer, "shop "}}, "event "},
          {"but who has only flown by", {{Visit::Guest, "guest "}, {Visit::Offer, "shop "}}, "guest shop "},
          {"no question after a guest", {{Visit::Guest, "guest "}, {Visit::Question, "rating "}}, "guest "},
          {"none after anything else", {{Visit::Today, "news "}, {Visit::Question, "rating "}}, "news "},
          {"a lesson has the visit for itself",
           {{Visit::Opening, "lesson "}, {Visit::Opening, "chapter "}, {Visit::Paid, "paid "}},
           "lesson "}}) {
        // A new world brings a new visit, so that no case inherits what an earlier one has used
        // up. Most is written after the load, because Load sets it to 99 itself.
        Load();
        Display().Visit->End();
        Display().Visit->Most = c.Most;
        for (const Entry& entry : c.Entries)
            Offer(entry.Turn, entry.Name, entry.IsDue);
        Engine::RunFor(2);
        EXPECT_EQ(Opened(), c.Begins) << c.Name;
    }
}

// Neither shop nor piggy bank speaks between a chapter's last task and its present.
TEST_F(WorldUITest, NothingIsSoldBeforeAChapterHasEnded) {
    PlayFirstLevels();
    Load();
    Display().Visit->End();
    StoryProgress& story = Player::Instance.Story;
    // Set after the load on purpose: before it, the flag would bring the card of the next chapter
    // instead.
    story.CurrentChapterFinished = true;
    Offer(Visit::Event, "event ");
    Offer(Visit::Bank, "bank ");
    Engine::RunFor(2);
    EXPECT_EQ(Opened(), "event ");
    story.CurrentChapterRewarded = true;
    Engine::RunFor(1);
    // The bank wasn't dropped but kept waiting, and the present alone sets it free.
    EXPECT_EQ(Opened(), "bank ");
}

// Pictures may still be missing. The player would find the bars there already, and miss what has opened.
TEST_F(WorldUITest, AVisitBeginsWhenTheDoorsOpen) {
    Enter();
    // Turns empty when the old display is destroyed. Waiting for that and for a new instance makes
    // sure that the checks below don't look at the old one.
    const Ref<WorldUI> before = Display();
    // With false the doors stay closed until somebody opens them, as the test does further down.
    // Load passes true and doesn't have to.
    SceneChange::Instance->LoadScene("World Environment", false);
    ASSERT_TRUE(Engine::RunUntil([&] { return !before && WorldUI::Instance; }, 10));
    Frames(1);
    Display().Visit->End();
    Offer(Visit::Event, "event ");
    Engine::RunFor(3);
    EXPECT_EQ(Opened(), "");
    EXPECT_TRUE(Display().BottomBar->IsHidden());
    SceneChange::Instance->OpenLoadingScreen();
    Engine::RunFor(2);
    EXPECT_EQ(Opened(), "event ");
    EXPECT_FALSE(Display().BottomBar->IsHidden());
}

TEST_F(WorldUITest, PopupsWaitForTheEndOfAScene) {
    Enter();
    Display().Visit->End();
    Offer(Visit::Bank, "piggy ");
    // Starts before a frame has passed since the offer, so the entry has no chance to open first.
    Director().StartAnimation(
        StoryBook::Instance().MakeScene(StoryBook::Instance().Chapters[1]->IntroAnimation), nullptr);
    Engine::RunFor(3);
    EXPECT_EQ(Opened(), "");
    while (World::IsPlayingStory()) {
        Director().Skip();
        Frames(40);
    }
    Engine::RunFor(2);
    EXPECT_EQ(Opened(), "piggy ");
}

TEST_F(WorldUITest, NothingLiesOverAScene) {
    EnterAndWait();
    Display().Visit->End();
    SceneObject& task = *Display().Object().FindBelow("NewTaskPopup");
    SceneObject& guest = *Display().Object().FindBelow("NewGuestPopup");
    GuestBookRoomData& room = Player::Instance.GuestBook.Rooms.emplace_back();
    room.IsNewGuest = true;
    room.Time = 1;
    StoryTask& next = *StoryBook::Instance().GetActiveChapter()->GetActiveTasks().at(0);
    next.Introduced = false;
    StoryBook::TaskIntroduced.Raise(next);
    // Task and guest are now shown at the same time, and the scene has to clear away both.
    EXPECT_TRUE(VisitLessons::Instance->ShowNewGuest());
    Engine::RunFor(0.5);
    EXPECT_TRUE(task.IsActiveInScene() && guest.IsActiveInScene());

    Director().StartAnimation(
        StoryBook::Instance().MakeScene(StoryBook::Instance().Chapters[1]->IntroAnimation), nullptr);
    while (World::IsPlayingStory()) {
        // The first look comes before any frame of the scene, so the popups have to go at once and
        // not fade out over it.
        EXPECT_FALSE(task.IsActiveInScene() || guest.IsActiveInScene());
        Director().Skip();
        Frames(20);
    }
    EXPECT_TRUE(Engine::RunUntil([&] { return task.IsActiveInScene(); }, 1)); // it is still new
}

// Also what the book shows behind a lock.
TEST_F(WorldUITest, EachNewTaskFliesIntoTheBook) {
    EnterAndWait();
    SceneObject& banner = *Display().Object().FindBelow("NewTaskPopup");
    StoryChapter& chapter = *StoryBook::Instance().GetActiveChapter();
    // A task that is open or locked has a place in the book and flies there. One already finished
    // has nothing to announce.
    for (StoryTaskState state : {StoryTaskState::Active, StoryTaskState::Locked, StoryTaskState::Finished}) {
        StoryTask& task = *chapter.GetStoryTask(7);
        Player::Instance.Story.StoryTaskProgress[7] = {.UID = 7, .State = state};
        task.Introduced = false;
        StoryBook::TaskIntroduced.Raise(task);
        // Checked without a frame in between: the banner appears during the message itself. After
        // 0.6 seconds it can be seen for the picture, and three more are enough for it to be gone.
        EXPECT_EQ(banner.IsActiveInScene(), state != StoryTaskState::Finished) << int(state);
        Engine::RunFor(0.6);
        ShowScreen(Format("state {0}", int(state)));
        Engine::RunFor(3);
        EXPECT_FALSE(banner.IsActiveInScene());
    }
    // Whoever opens the book at once has seen it there.
    for (bool seen : {false, true}) {
        Player::Instance.Story.StoryTaskProgress[7] = {.UID = 7, .State = StoryTaskState::Active};
        StoryTask& task = *chapter.GetStoryTask(7);
        task.Introduced = false;
        StoryBook::TaskIntroduced.Raise(task);
        Dialogs::Open<PlayForDiamondsDialog>();
        Frames(2);
        EXPECT_FALSE(banner.IsActiveInScene()) << "over a dialog";
        // Stands for what reading the book does to a task. The banner interrupted by the dialog
        // comes back only if the task is still new when the dialog closes.
        task.New = !seen;
        Dialogs::CloseAll();
        Engine::RunFor(2);
        EXPECT_EQ(banner.IsActiveInScene(), !seen);
        Engine::RunFor(2);
    }
    // Without progress the task isn't in the book yet, so announcing it must show nothing.
    Player::Instance.Story.StoryTaskProgress.Remove(7);
    chapter.GetStoryTask(7)->Introduced = false;
    StoryBook::TaskIntroduced.Raise(*chapter.GetStoryTask(7));
    EXPECT_FALSE(banner.IsActiveInScene()) << "the book doesn't have it";
}

// On the story book, as long as something can be done there; on the guest book, if somebody waits.
TEST_F(WorldUITest, MarksComeAndGo) {
    TellOf("BottomBar");
    EnterAndWait();
    Display().Visit->End();
    const int diamonds = Player::Instance.Diamonds.GetRealValue();
    // The two marks change places: with diamonds the guest book is locked, without them there is
    // an invitation. The third round shows that a mark also goes away again.
    for (bool rich : {true, false, true}) {
        Player::Instance.Diamonds = DisplayInt(rich ? diamonds : 0);
        Player::Instance.GuestBook.UnlockedLevel = rich ? 0 : 1;
        Player::Instance.GuestbookHasPendingInvitations = !rich;
        // The values were written directly, so the display is told to look. MarksComeByThemselves
        // checks that it also does so unasked.
        Display().BottomBar->UpdateButtons();
        Display().CheckForNotifications();
        Engine::RunFor(1);
        ShowScreen(rich ? "diamonds" : "an invitation");
    }
    Player::Instance.Diamonds = DisplayInt(diamonds);
}

// Nobody has to do anything for them, nor come back first.
TEST_F(WorldUITest, MarksComeByThemselves) {
    PlayFirstLevels();
    StoryTaskProgress& bed = Player::Instance.Story.StoryTaskProgress[5];
    const std::int64_t now = BackendSession::GetServerTimeMilliseconds();
    // Closes whatever else could be done in the book, so that the bed alone can bring its mark.
    // This has to come before the bed is written, as it is one of those closed.
    for (auto& [id, task] : Player::Instance.Story.StoryTaskProgress)
        task.State = StoryTaskState::Closed;
    // Done 12 seconds from now. The waits after loading add up to 4, 9.5 and 17.5 seconds: the
    // first two looks come before that and the third after it. Longer waits, or a slower load,
    // could push the second one past it.
    bed = {
        .UID = 5, .State = StoryTaskState::Waiting, .CompleteTime = now + 12000, .CompleteTimeInMinutes = 1};
    Player::Instance.GuestBook.UnlockedLevel = 1;
    Player::Instance.AddSeenTutorial("guestbook_first_checkin");
    // An inbox that was read just now isn't read again soon, so no answer overwrites the
    // invitation set below.
    Player::Instance.Inbox.AskedAt = now; // nothing comes from there
    Load();
    Display().Visit->End();
    const BottomBar& bar = *Display().BottomBar;
    Engine::RunFor(4);
    EXPECT_FALSE(bar.StoryBookButtonExclamation->Object().IsActive());
    EXPECT_FALSE(bar.GuestbookExclamation->Object().IsActive());
    Player::Instance.GuestbookHasPendingInvitations = true;
    Engine::RunFor(5.5);
    EXPECT_TRUE(bar.GuestbookExclamation->Object().IsActive()) << "a friend has written";
    EXPECT_FALSE(bar.StoryBookButtonExclamation->Object().IsActive());
    Engine::RunFor(8);
    EXPECT_TRUE(bar.StoryBookButtonExclamation->Object().IsActive()) << "what took its time is done";
    Display().OpenStoryBookDialog();
    // No frame has passed: opening the book takes the mark away at once.
    EXPECT_FALSE(bar.StoryBookButtonExclamation->Object().IsActive()) << "the player is looking at it";
    backendLog.clear(); // it knows of none of this
}

// Who has lives left and expects nobody need not know at once what friends have sent.
TEST_F(WorldUITest, TheInboxIsReadNowAndThen) {
    PlayFirstLevels();
    struct Case {
        const char* Name;
        int MinutesAgo, Lives;
        bool Reads;
        std::size_t FriendsExpected = 0;
    };
    // Without a life the inbox is read again somewhere between 14 and 16 minutes after the last
    // time. With lives left 16 minutes aren't enough, while an expected friend makes one minute
    // enough.
    for (const Case& c :
         {Case{"a friend is coming", 1, 3, true, 1}, Case{"lives", 16, 3, false},
          Case{"no life, just now", 14, 0, false}, Case{"no life, a while ago", 16, 0, true}}) {
        Player::Instance.GuestBook.FriendsReservations.resize(c.FriendsExpected);
        const std::int64_t before = BackendSession::GetServerTimeMilliseconds() - c.MinutesAgo * 60000;
        Player::Instance.Inbox.AskedAt = before;
        // Takes away the difference, so c.Lives remain: from 3 to 3 it is none. As this can only
        // take away, the rows must not ask for more lives than the row before.
        Player::Instance.Lives.Lose(Player::Instance.Lives.GetRealValue() - c.Lives,
                                    BackendSession::GetServerTimeMilliseconds());
        Load();
        // Reading the inbox notes the time, so a changed time is the sign that it was read.
        EXPECT_EQ(Player::Instance.Inbox.AskedAt != before, c.Reads) << c.Name;
    }
    Player::Instance.Inbox.AskedAt = 0;
    Load();
    EXPECT_GT(Player::Instance.Inbox.AskedAt, 0) << "at the first visit";
    backendLog.clear(); // it knows of all lives
}

// Several at once fly one after the other, each into the book.
TEST_F(WorldUITest, NewTasksFlyOneAfterTheOther) {
    EnterAndWait();
    SceneObject& banner = *Display().Object().FindBelow("NewTaskPopup");
    StoryChapter& chapter = *StoryBook::Instance().GetActiveChapter();
    // All three are announced within the same frame, so they have to queue up instead of replacing
    // each other.
    for (int id : {7, 8, 9}) {
        Player::Instance.Story.StoryTaskProgress[id] = {.UID = id, .State = StoryTaskState::Active};
        chapter.GetStoryTask(id)->Introduced = false;
        StoryBook::TaskIntroduced.Raise(*chapter.GetStoryTask(id));
    }
    std::string flown;
    Vec3 last;
    bool jumps = false;
    const Animator& book = *Display().BottomBar->StoryBookButton->Get<Animator>();
    // Looks at each frame for nine seconds. An icon is written down when it differs from the last
    // one written, so a banner that stays up for many frames counts once.
    for (double end = Time::Game() + 9; Time::Game() < end; Frames()) {
        if (const std::string& icon = banner.GetInChildren<NewTaskPopup>()->TaskIcon->Picture->Name;
            banner.IsActive() && !flown.ends_with(icon + " ")) {
            flown += icon + " ";
            Engine::RunFor(0.5);
            // Half a second after it has appeared the banner must have nearly its full size, or
            // nobody could read it.
            EXPECT_GT(banner.LocalScale().X, 0.9f) << icon;
        }
        // Keeps the last place in which the banner was seen. When the loop is over, that is where
        // the third one vanished, which has to be at the book.
        if (banner.IsActive())
            last = banner.Position();
        // The book is in this state only for a while, so it is remembered once seen.
        jumps |= book.CurrentState() == "New";
    }
    EXPECT_EQ(flown, "story/task-bed story/task-umbrella story/task-party ");
    EXPECT_TRUE(jumps) << "the book is glad";
    EXPECT_LT(Distance(last, Display().BottomBar->StoryBookButton->Object().Position()), 0.5f);
    backendLog.clear();
}

TEST_F(WorldUITest, FourBadgesFitOnTheLeft) {
    EnterAndWait();
    Display().LeftBadges.clear(); // those of the game
    int asked = 0;
    for (int i = 0; i < 6; ++i)
        Display().LeftBadges.push_back(
            {Display().LeftBar->Object().AddChild("Badge " + ToText(i)), [&asked, i] {
                 // Badge 1 says no. Badges 0, 2, 3 and 4 fill the four places, so the display asks
                 // five times and never gets to badge 5, which gives "x-xxx-".
                 ++asked;
                 return i != 1;
             }});
    Display().ShowLeftBarElements();
    std::string shown;
    for (const auto& badge : Display().LeftBadges)
        shown += badge.Object->IsActive() ? "x" : "-";
    EXPECT_EQ(shown, "x-xxx-");
    EXPECT_EQ(asked, 5);
    EXPECT_EQ(Display().LeftBar->Object().LocalScale().X, 0.75f);
}

// A player who waits for the first guest isn't left waiting.
TEST_F(WorldUITest, WaitingForTheGuestBookEnds) {
    EnterAndWait();
    int cards = 0;
    // Takes the place of the real card and counts how often it is asked for. The answer is yes
    // each time, as if a guest had been shown.
    VisitLessons::Instance->ShowNewGuest = [&] { return ++cards > 0; };
    // Blocks the input until the guest book is there. Everything below depends on that block being
    // lifted again, whichever way the waiting ends.
    VisitLessons::Instance->AwaitGuestBook();
    EXPECT_TRUE(IsInputBlocked());
    Frames(2);
    EXPECT_TRUE(VisitLessons::Instance->AwaitsGuestBook->IsActive()) << "and nobody wonders why";
    Dialogs::Open<SettingsDialog>();
    Player::Instance.GuestBook.UnlockedLevel = 1;
    Player::GuestBookChanged.Raise(0);
    EXPECT_FALSE(Dialogs::Find<SettingsDialog>()->Opened) << "it would lie over what is new";
    const UiRect& lock = *Display().BottomBar->GuestbookLock->Object().Rect();
    // The place of the lock before it falls, against which the fall is measured.
    const float hangs = lock.AnchoredPosition().Y;
    Engine::RunFor(1.2);
    ShowScreen("the lock falls");
    // The repeated message must not start the fall anew: a quarter of a second later the lock has
    // to be more than 20 below its place. The waits of 1.2, 0.25 and 4.55 seconds make six in
    // total, by which time the lesson is showing.
    Player::GuestBookChanged.Raise(0); // another answer brings the same
    Engine::RunFor(0.25);
    EXPECT_LT(lock.AnchoredPosition().Y, hangs - 20);
    Engine::RunFor(4.55);
    ShowScreen("the guest book is there");
    EXPECT_TRUE(GameTutorials::Instance->IsShowingTutorial());
    EXPECT_FALSE(Display().BottomBar->GuestbookLock->Object().IsActive());
    GameTutorials::Instance->CancelTutorial();

    // Whoever has seen the first check-in gets no lesson again. The input must be free all the
    // same once the answer has come.
    Player::Instance.AddSeenTutorial("guestbook_first_checkin");
    VisitLessons::Instance->AwaitGuestBook();
    Player::GuestBookChanged.Raise(0);
    EXPECT_FALSE(IsInputBlocked());

    // Now the lesson is due again, but another one is showing. The unlocking has to refuse and
    // must not leave the input blocked.
    std::erase(Player::Instance.TutorialTags, "guestbook_first_checkin");
    GameTutorials::Instance->ShowTextTutorial("TUTORIALS/TUTORIAL_STORYBOOK_3", {});
    EXPECT_FALSE(Display().BottomBar->UnlockGuestBook()) << "another lesson has begun";
    EXPECT_FALSE(IsInputBlocked());
    GameTutorials::Instance->CancelTutorial();
    EXPECT_EQ(cards, 1) << "of the guest, before one is led to the book";

    for (bool isInvited : {false, true}) {
        Player::Instance.GuestbookHasPendingInvitations = isInvited;
        Display().CheckForNotifications();
        Engine::RunFor(1);
        EXPECT_EQ(Display().BottomBar->GuestbookExclamation->Object().IsActive(), isInvited);
    }
}

TEST_F(WorldUITest, OnlyTheInboxsOwnFieldsAreRead) {
    EnterAndWait();
    Json reply = Json::ParseOrThrow(R"({"HasSentLives": true, "HasPendingInvites": true, "barLocks": 9})");
    Player::InboxState inbox;
    // The list decides what is taken over: HasPendingInvites is true in the reply, but isn't named
    // here and stays false. The reply's barLocks isn't named either.
    FieldsFromJson(reply, inbox, {"HasSentLives", "HasLiveRequests"});
    EXPECT_TRUE(inbox.HasSentLives);
    EXPECT_FALSE(inbox.HasPendingInvites);
    EXPECT_GT(Player::Instance.Inbox.AskedAt, 0);
}

TEST_F(WorldUITest, OnlyWhoLacksDiamondsIsToldSo) {
    EnterAndWait();
    // Opens the dialog, reads its title and closes it again, so that it can be asked for several
    // times in one test.
    auto titleOfDialog = [] {
        Dialogs::Open<PlayForDiamondsDialog>();
        Engine::RunFor(0.6);
        ShowScreen("Diamonds");
        std::string title = Dialogs::Find<PlayForDiamondsDialog>()->Title->Get<Label>()->Text();
        Dialogs::CloseAll();
        Engine::RunFor(1);
        return title;
    };
    EXPECT_EQ(titleOfDialog(), Localisation::Translate("DIALOGS/PLAY_FOR_DIAMONDS/MORE"));
    // Brings the diamonds to zero, whatever the levels have earned, so that the other title is
    // due.
    Player::Instance.Diamonds.ReduceValues(Player::Instance.Diamonds.GetRealValue());
    EXPECT_EQ(titleOfDialog(), Localisation::Translate("DIALOGS/PLAY_FOR_DIAMONDS/TITLE"));
    Dialogs::Open<PlayForDiamondsDialog>();
    Engine::RunFor(1);
    Dialogs::Find<PlayForDiamondsDialog>()->OnContinueClick();
    Engine::RunFor(1);
    EXPECT_TRUE(WorldUI::IsAnyDialogOpened()) << "it leads to the next level";
    Dialogs::CloseAll();
    Engine::RunFor(1);
    // One past the last level, as in AfterTheLastLevelPlayLeadsToWhatIsLeft. The title is not
    // compared here; the dialog has to open, be pictured and close.
    Player::Instance.CurrentLevel = CurrentTitle().AmountOfLevels + 1;
    titleOfDialog(); // there is no level to win any
}
