#include "game/Canvases.h"
#include "kit/InputLocks.h"
#include "kit/audio/AudioManager.h"
#include "kit/dialogs/ConnectionErrorDialog.h"
#include "kit/dialogs/Dialogs.h"
#include "kit/dialogs/GenericErrorDialog.h"
#include "kit/dialogs/LeaveGameDialog.h"
#include "kit/dialogs/MessageDialog.h"
#include "kit/dialogs/NavigationManager.h"
#include "kit/tutorials/GameTutorials.h"
#include "platform/Files.h"
#include "platform/Localisation.h"
#include "platform/localisation/TextTable.h"
#include "platform/services/Adverts.h"
#include "platform/services/Device.h"
#include "platform/services/ServiceCalls.h"
#include "platform/services/SocialNetwork.h"
#include "platform/services/Store.h"
#include "platform/services/SupportDesk.h"
#include "platform/services/TestNotice.h"
#include "tests/Content.h"
#include "tests/Drawn.h"
#include "tests/KeptText.h"
#include "tests/Screen.h"
#include "tests/platform/interface/InterfaceTest.h"

#include "base/Text.h"
#include "session/Player.h"

using namespace ORVO;

namespace {

// Keeps just the last outcome of a purchase, as one string. The test takes it out after each
// answer, so a missing callback shows as an empty string and not as the result of the purchase
// before.
class Customer : public StoreListener {
public:
    void OnStoreInitialised() override {}
    void OnStoreFailed(const std::string&) override {}
    bool OnBought(const StoreProduct& product) override {
        Told = "bought " + product.Id;
        return true;
    }
    void OnPurchaseFailed(const StoreProduct& product, const std::string& reason) override {
        Told = product.Id + ": " + reason;
    }
    std::string Told;
};

// What stands in for the services of a phone asks and tells in the player's language.
class NoticesTest : public InterfaceTest {
protected:
    NoticesTest() { AudioManager::Build(); }
    // The language is set for the whole process, not for one fixture. A test that ends in German
    // would otherwise hand German words on to the next one.
    ~NoticesTest() override { Localisation::SetLanguage("en", false); }
    // Finds the button by the word it shows in the current language, so the language must be set
    // before this is called. Only the first match is tapped, since the tap may change the set of
    // buttons being walked through. If no button carries the word, the test fails here and not at
    // some later check.
    static void Press(const std::string& name) {
        const std::string word = Localisation::Translate("STAND_IN/" + name);
        for (Button* button : Scenes::All<Button>())
            if (auto* label = button->Object().GetInChildren<Label>(); label && label->Text() == word) {
                EXPECT_TRUE(Input::Tap(button->Object())) << word;
                Frames(3);
                return;
            }
        ADD_FAILURE() << "There is no button " << word;
    }
};

}

TEST_F(NoticesTest, StandInsSayWhatTheyAre) {
    Store::Use(nullptr);
    SocialNetwork::Use(nullptr);
    Customer customer;
    Store::Get().Initialise({"orvo.coins_2"}, customer);
    Frames(2);
    // The advert is declared after the strings and the owner of its handlers, so it is destroyed
    // before them and its handlers cannot outlive what they write to.
    Tracked owner;
    std::string told, drawn;
    std::unique_ptr<RewardedAdvert> advert = Adverts::Get().Make("level won");
    advert->Earned.Add(owner, [&] { told += "earned "; });
    advert->Closed.Add(owner, [&] { told += "closed"; });
    // Both languages go through the same round with the same store and advert, so the second round
    // also shows that nothing of the first is left. Screens are shown for both, but only the
    // English text goes into the kept one.
    for (const std::string language : {"en", "de"}) {
        Localisation::SetLanguage(language, false);
        auto show = [&](const std::string& moment) {
            ShowScreen(moment);
            if (language == "en")
                drawn += DrawnBelow(moment, *Scenes::FindActive("TestNotice"));
        };
        const std::string in = ", " + language;
        Store::Get().Buy("orvo.coins_2", "me");
        Frames(2);
        show("the store asks" + in);
        Press("CANCEL");
        // Taking the answer out clears it, so the check after the second purchase cannot pass on
        // what this one left behind.
        EXPECT_EQ(std::exchange(customer.Told, ""), "orvo.coins_2: UserCancelled");
        Store::Get().Buy("orvo.coins_2", "me");
        Frames(2);
        Press("BUY");
        Engine::RunFor(0.5);
        EXPECT_EQ(std::exchange(customer.Told, ""), "bought orvo.coins_2");

        advert->Load();
        Frames(2);
        advert->Show();
        // After one second the advert can only be closed, and that earns nothing: the handlers add
        // "closed" alone.
        Engine::RunFor(1);
        show("an advert runs" + in);
        Press("CLOSE");
        EXPECT_EQ(std::exchange(told, ""), "closed");
        // The same advert object is loaded again after it was shown. Its handlers stay attached,
        // which is why they are added just once, before the loop.
        advert->Load();
        Frames(2);
        advert->Show();
        // By now the advert has run out and its button offers the reward. The expected "earned
        // closed" also fixes the order: the reward is told before the closing.
        Engine::RunFor(6.1);
        show("it is over" + in);
        Press("COLLECT");
        EXPECT_EQ(std::exchange(told, ""), "earned closed");

        Adverts::Get().OpenTestSuite();
        Frames(2);
        show("no advertisers" + in);
        Press("CLOSE");
        // The clipboard gets other words first, so "come!" can only come from the sharing. In the
        // second round it would otherwise still hold that text from the first.
        Input::Copy("something else");
        Device::Get().Share("", "", "come!");
        Frames(2);
        show("a link to share" + in);
        EXPECT_EQ(Input::CopiedText(), "come!");
        Press("CLOSE");
        SupportDesk::Get().OpenFaq({});
        Frames(2);
        show("the help desk" + in);
        EXPECT_TRUE(TestNotice::IsOpen());
        // This notice is left by key and not by its button, so that way out is covered as well.
        Input::PressKey(Key::Escape);
        Frames(2);
        EXPECT_FALSE(TestNotice::IsOpen());
        // The answer counts as "nobody" only if the request was sent and the list of receivers is
        // empty. A refusal or a filled list gives "somebody" and fails the check below.
        SocialNetwork::Get().RequestFriends(&owner, "", "", [&](bool sent, const auto& to) {
            told = sent && to.empty() ? "nobody" : "somebody";
        });
        Frames(2);
        show("the network" + in);
        Press("FINE");
        EXPECT_EQ(std::exchange(told, ""), "nobody");
    }
    CompareWithKept("drawn", drawn);
}

TEST_F(NoticesTest, LessonsPointAtAButtonAndGo) {
    RegisterPersistentCanvases();
    // The lessons live on this canvas. It has to be copied, and given two frames, before the
    // instance is used below.
    Template::Find("Prefabs/OverlayCanvas")->Copy(nullptr);
    Frames(2);
    GameTutorials& lessons = *GameTutorials::Instance;
    Button& button = AddImage(Root, "Play", {300, -200}, {200, 100}).Object().Add<Button>();
    std::string told;
    button.Clicked.Add(Sheet, [&] { told += "pressed "; });
    // Taps and then waits 0.7 seconds, so that whatever the tap sets off has happened before the
    // next check.
    auto tap = [](float x, float y) {
        Input::Tap(Screen(x, y));
        Engine::RunFor(0.7);
    };
    lessons.HideOverlayAndDialog(); // nothing was shown
    Engine::RunFor(0.6);
    lessons.OnTutorialFinished = [&] { told += "read "; };
    lessons.ShowTextTutorial("DIALOGS/NAME/CONTENT", {0, -200});
    EXPECT_TRUE(lessons.IsShowingTutorial());
    Frames(3);
    EXPECT_TRUE(IsBackKeyBlocked());
    EXPECT_LT(lessons.TextDialog->Get<Image>()->Tint.A, 0.5f) << "it comes bit by bit";
    Input::Tap(Screen(300, -200)); // nobody can have read it yet
    std::string drawn = MovedBelow("a text", lessons.Object(), 0.8);
    ShowScreen("a text");
    // The tap lands right on the button, whose handler would add "pressed ". That only "read " is
    // found afterwards shows that the lesson took the tap for itself.
    Input::Tap(Screen(300, -200));
    drawn += MovedBelow("it was read", lessons.Object(), 0.7);
    ShowScreen("it was read");
    EXPECT_EQ(std::exchange(told, ""), "read ") << "and the press reached nothing else";
    EXPECT_FALSE(IsBackKeyBlocked());

    // The callback is set anew for each lesson, and with another word, so the text tells which
    // lesson has ended.
    lessons.OnTutorialFinished = [&] { told += "done "; };
    lessons.AddCircleToOverlay(button.Object().Position());
    lessons.ShowHand(button.Object().Position());
    lessons.ShowButtonTutorial(button.Object(), 0.6f, true);
    lessons.ShowHintArrow(button.Object());
    Engine::RunFor(0.8);
    ShowScreen("a button");
    drawn += MovedBelow("a button", lessons.Object(), 1.6); // the hand presses again and again
    EXPECT_TRUE(Scenes::FindActive("CircleMask"));
    // Gives the offsets of the mask, the arrow and the hand from the button as one string,
    // measured in the root's own units. They are rounded to whole units, so tiny differences in
    // the arithmetic don't count as a move.
    auto places = [&] { // seen from the button
        std::string text;
        for (const SceneObject* part : {Scenes::FindActive("CircleMask"), lessons.HintArrow.Get(),
                                        &lessons.HandRectTransform->Object()}) {
            const Vec3 away =
                Root.WorldToLocal(part->Position()) - Root.WorldToLocal(button.Object().Position());
            text += Format("{0}, {1}  ", std::lround(away.X), std::lround(away.Y));
        }
        return text;
    };
    const std::string around = places();
    // The factors multiply up: the view is 1.5, then 0.75, then again 1 times its first height, so
    // the camera ends as it began. The button moves as well, to x = 200, 600 and 225, and the
    // three parts must keep their distance from it each time.
    for (float larger : {1.5f, 0.5f, 1 / 0.75f}) { // as when the window gets another shape
        Camera::Main()->HalfHeight *= larger;
        button.Object().Rect()->SetAnchoredPosition({300 / larger, -200});
        Frames(4);
        EXPECT_EQ(places(), around);
    }
    // Back to where the taps below expect the button.
    button.Object().Rect()->SetAnchoredPosition({300, -200});
    // A tap beside the button neither presses it nor ends the lesson. A text lesson, in contrast,
    // ends with a tap anywhere.
    tap(-300, 200);
    EXPECT_EQ(told, "");
    // Press and release are split here so that the button can be looked at while it is held down.
    Input::Press(Screen(300, -200));
    Engine::RunFor(0.2);
    EXPECT_LT(button.Object().LocalScale().X, 0.95f) << "it is pressed like any other";
    Input::Release();
    Engine::RunFor(0.7);
    // The order matters: the button's own handler runs first, and only then is the lesson told to
    // be done.
    EXPECT_EQ(told, "pressed done ");
    EXPECT_NEAR(button.Object().LocalScale().X, 1, 0.01f) << "and let go";
    ShowScreen("it was pressed");
    EXPECT_FALSE(Scenes::FindActive("CircleMask"));
    // Only "pressed " is added this time. The lesson is over, so its callback must not run again.
    tap(300, -200);
    EXPECT_EQ(told, "pressed done pressed ") << "nothing lies over it";

    // Where a hand is shown next has nothing to do with that button, whatever the camera does.
    const SceneObject& hand = lessons.HandRectTransform->Object();
    lessons.ShowHand(button.Object().Position() * 0.5f);
    // Remembered before the camera moves. If the hand were still placed by the old button, the
    // frames after the move would pull it away from here by more than one unit.
    const Vec3 shown = hand.LocalPosition();
    SceneObject& eye = Camera::Main()->Object();
    eye.SetPosition(eye.Position() + Vec3(0, 1, 0));
    Frames(3);
    EXPECT_LT(Distance(hand.LocalPosition(), shown), 1);
    CompareWithKept("drawn", drawn);
}

TEST_F(NoticesTest, ALessonLeadsToTheNextUnlessItIsBrokenOff) {
    RegisterPersistentCanvases();
    Template::Find("Prefabs/OverlayCanvas")->Copy(nullptr);
    Frames(2);
    GameTutorials& lessons = *GameTutorials::Instance;
    auto show = [&] { lessons.ShowTextTutorial("DIALOGS/NAME/CONTENT", {0, -200}); };
    show();
    Frames(1);
    EXPECT_LT(lessons.Overlay->Tint.A, 0.2f) << "it gets dark bit by bit";
    // The lesson shows itself again when it ends, but only once, because the callback is used up
    // when it runs and nothing sets it again. So the first tap leads to another lesson and the
    // second to none, which is what the two values of hasNext stand for.
    lessons.OnTutorialFinished = show;
    for (bool hasNext : {true, false}) {
        Engine::RunFor(1);
        Input::Tap(Screen(0, 0));
        Engine::RunFor(1);
        EXPECT_EQ(lessons.TextDialog->Object().IsActiveInScene(), hasNext);
    }
    // Breaks a lesson off two frames after the tap, while it is still fading out. The second round
    // and the lesson after the loop then start from that half-finished state and must show their
    // dialog all the same.
    for (int time = 0; time < 2; ++time) {
        show();
        Engine::RunFor(1);
        EXPECT_TRUE(lessons.TextDialog->Object().IsActiveInScene()) << "whatever was broken off before";
        Input::Tap(Screen(0, 0));
        Frames(2);
        lessons.CancelTutorial(); // while it goes
    }
    show();
    // Must not run when the lesson is broken off, nor later: the next lesson is read to its end,
    // and would call this if breaking off had left it in place.
    lessons.OnTutorialFinished = [] { ADD_FAILURE() << "nobody has read it"; };
    Engine::RunFor(1);
    lessons.CancelTutorial();
    EXPECT_FALSE(lessons.ClickBlockImage->Enabled()) << "nobody waits for a tap any more";
    show();
    Frames(1);
    EXPECT_LT(lessons.Overlay->Tint.A, 0.2f) << "it gets dark anew";
    Engine::RunFor(1);
    Input::Tap(Screen(0, 0));
    Engine::RunFor(1);
    EXPECT_FALSE(lessons.IsShowingTutorial());
}

// … or with its dialog, or because somebody else has hidden it.
TEST_F(NoticesTest, ALessonGoesWithTheButtonItAsksFor) {
    RegisterPersistentCanvases();
    Template::Find("Prefabs/OverlayCanvas")->Copy(nullptr);
    Frames(2);
    GameTutorials& lessons = *GameTutorials::Instance;
    // However the lesson loses its button, it must end in the same state: nothing shown, input
    // free and no callback run. Each round makes its own button, because the one before may be
    // hidden or destroyed.
    for (const std::string how : {"hidden", "gone", "broken off"}) {
        SceneObject& button = AddImage(Root, "Play", {300, -200}, {200, 100}).Object();
        button.Add<Button>();
        lessons.ShowTextTutorial("DIALOGS/NAME/CONTENT", {0, -200});
        // So far this is a plain text lesson that waits for a tap anywhere. Asking for the button
        // below turns it into one that waits for that button, which is why the arrow goes and it
        // no longer counts as being read.
        EXPECT_TRUE(lessons.ContinueArrow->IsActive());
        EXPECT_TRUE(lessons.IsBeingRead());
        lessons.AddFreePowerUpButtonMaskToOverlay(button.Position());
        lessons.ShowButtonTutorial(button, 0.6f, false);
        EXPECT_FALSE(lessons.ContinueArrow->IsActive()) << "no tap beside it leads on";
        // Stays set for the rest of the round. The text lesson at the end is read properly, so a
        // callback kept from the broken lesson would show up there.
        lessons.OnTutorialFinished = [] { ADD_FAILURE() << "nobody has pressed it"; };
        Engine::RunFor(2);
        EXPECT_TRUE(lessons.IsShowingTutorial() && !lessons.IsBeingRead());
        if (how == "hidden")
            button.SetActive(false);
        else if (how == "gone")
            button.Destroy();
        else
            lessons.CancelTutorial();
        Engine::RunFor(1);
        EXPECT_FALSE(lessons.IsShowingTutorial() || IsBackKeyBlocked() || lessons.ClickBlockImage->Enabled())
            << how;
        // The parts are looked up by name and checked one by one, since a lesson could report its
        // end and still leave one of them on the screen.
        for (const char* part : {"TextDialog", "Overlay", "PowerUpButtonMask"})
            EXPECT_FALSE(lessons.Object().FindBelow(part)->IsActive()) << part;
        lessons.ShowTextTutorial("DIALOGS/NAME/CONTENT", {0, -200});
        Engine::RunFor(1);
        Input::Tap(Screen(0, 0)); // leads to nothing of the one before
        Engine::RunFor(1);
    }
}

TEST_F(NoticesTest, BlockedInputReachesNothing) {
    RegisterPersistentCanvases();
    Template::Find("Prefabs/OverlayCanvas")->Copy(nullptr);
    Button& button = AddImage(Root, "Play", {300, -200}, {200, 100}).Object().Add<Button>();
    int pressed = 0, left = 0;
    button.Clicked.Add(Sheet, [&] { ++pressed; });
    NavigationManager::WhenNothingIsOpen(Sheet, [&] { ++left; });
    // The blocked round comes first and the counts are not set back. Counts of exactly 1 after the
    // second round therefore also prove that the blocked tap and back key were dropped, not put
    // off until input was free.
    for (bool isBlocked : {true, false}) {
        // The guard blocks for as long as it lives, which is to the end of this round. The second
        // round holds an empty guard that blocks nothing.
        auto input = isBlocked ? BlockInput("test") : BusyCounter::Guard();
        Frames(2);
        Input::Tap(Screen(300, -200));
        NavigationManager::NavigateBack();
        Frames(2);
        EXPECT_EQ(pressed, !isBlocked);
        EXPECT_EQ(left, !isBlocked);
    }
}

// Words that are too many for their balloon get smaller, until nobody can read them on a phone.
TEST_F(NoticesTest, TheShippedLessonsFitTheirBalloon) {
    RegisterPersistentCanvases();
    Template::Find("Prefabs/OverlayCanvas")->Copy(nullptr);
    Frames(2);
    GameTutorials& lessons = *GameTutorials::Instance;
    Label& words = *lessons.TutorialTextLocalizer->Object().Get<Label>();
    // Without this the label would make its words fit by itself, and the comparison of heights
    // below would find nothing.
    words.Shrinks = false;
    // Allows for some shrinking: a text passes if it fits at 85 percent of its size, so a label of
    // size 40 is measured at 34.
    words.Size *= 0.85f;
    for (const Language& language : ReadLanguages(Assets::Read("texts/languages.txt"))) {
        Localisation::SetLanguage(language.Code, false);
        // Goes through the shipped texts by prefix, so a new lesson is measured in each listed
        // language without a change here.
        for (const auto& [term, place] : ReadTexts(language.Code).Places)
            if (term.starts_with("TUTORIALS/")) {
                lessons.ShowTextDialog(term, {0, 0});
                // Only the height is compared. The sound check is called just for a text that is
                // too tall, and then names its place and term.
                if (words.TextSize().Y > words.Object().Rect()->Size().Y)
                    ExpectSound("texts", {Format("{0}: {1} is too long for its balloon", place, term)});
            }
    }
}

TEST_F(NoticesTest, WhatWentWrongIsToldInTheGame) {
    RegisterPersistentCanvases();
    Template::Find("Prefabs/OverlayCanvas")->Copy(nullptr);
    Frames(2);
    MessageDialog::OpenPage("https://guesthouse.example/terms");
    const SceneObject& message = MessageDialog::Instance->Object();
    // Looks at the message twice, 0.15 seconds after it opens, while it still drops, and at 0.6
    // seconds, when it has come to rest.
    Engine::RunFor(0.15);
    std::string drawn = DrawnBelow("a message drops in", message);
    Engine::RunFor(0.45);
    ShowScreen("a page that isn't there");
    drawn += DrawnBelow("a page that isn't there", message);
    bool closed = false;
    MessageDialog::Instance->OnClose = [&] { closed = true; };
    Press("CLOSE");
    EXPECT_TRUE(closed);
    // The dialog is still on its way out here, yet it must already have given up its place for the
    // back key.
    Engine::RunFor(0.1);
    drawn += DrawnBelow("it goes", message);
    EXPECT_EQ(NavigationManager::Count(), 0) << "the back key is free for others";
    Engine::RunFor(0.6);
    ShowScreen("closed");
    MessageDialog::OpenPage("https://guesthouse.example/terms");
    NavigationManager::NavigateBack();
    Engine::RunFor(0.6);
    EXPECT_FALSE(message.IsActive()) << "the back key closes it, too";
    // Clears the recorded calls, so that the count of one below covers this page alone.
    ServiceCalls::Forget();
    MessageDialog::OpenPage("https://example.org/terms");
    EXPECT_EQ(ServiceCalls::Of("Device.OpenAddress").size(), 1u) << "one that is there opens";
    EXPECT_FALSE(message.IsActive());
    // The dialog is put together while this object lives, and is opened only after it has gone.
    // The optional lets it end before the test does, while the dialog stays in reach.
    std::optional<Building> building(std::in_place);
    LeaveGameDialog& open = LeaveGameDialog::Build(Root);
    building.reset();
    Dialogs::OneAtATime(Sheet);
    open.OpenDialog();
    // Asked for while another dialog is open, so it has to wait. It appears only after that one is
    // closed below.
    Dialogs::Open<GenericErrorDialog>();
    EXPECT_TRUE(open.Opened) << "the player goes on where they were";
    open.CloseDialog();
    Engine::RunFor(0.8);
    ShowScreen("an error");
    drawn += DrawnBelow("an error", Scenes::First<GenericErrorDialog>()->Object());
    Dialogs::CloseAll();
    Engine::RunFor(0.8);
    auto& error = *Scenes::First<ConnectionErrorDialog>();
    error.OpenDialog("no cable");
    // Takes the messages out of the save data as it reads them, so none is left there. If nothing
    // was recorded, the access to the first one throws and the test fails.
    const std::vector<std::string> told = std::exchange(Player::GetLocalSaveData().ErrorMessages, {});
    EXPECT_TRUE(told.at(0).ends_with("no cable")) << "the support sees it";
    Engine::RunFor(0.8);
    ShowScreen("no connection");
    drawn += DrawnBelow("no connection", error.Object());
    // Closing everything leaves this dialog open, unlike the error before it. Only its own button
    // closes it.
    Dialogs::CloseAll();
    EXPECT_TRUE(error.Opened) << "the game starts over once it is answered";
    EXPECT_TRUE(Input::Tap(*error.Object().FindBelow("DIALOGS/CONNECTION_ERROR/BUTTON")));
    Frames(12);
    EXPECT_FALSE(error.Opened);
    CompareWithKept("drawn", drawn);
}

TEST_F(NoticesTest, TheBackKeyAsksBeforeTheGameGoes) {
    std::optional<Building> building(std::in_place);
    LeaveGameDialog& dialog = LeaveGameDialog::Build(Root);
    building.reset();
    // Hidden at first, so it is the back key that has to bring it up.
    dialog.Object().SetActive(false);
    ServiceCalls::Forget();
    // Staying comes first on purpose. The check that nothing has gone to the background is made in
    // both rounds before the answer, so in the second it proves that staying did not send the game
    // away.
    for (const char* answer : {"STAY", "LEAVE"}) {
        NavigationManager::NavigateBack();
        Engine::RunFor(0.6);
        ASSERT_TRUE(dialog.Opened) << answer;
        EXPECT_TRUE(ServiceCalls::Of("Device.GoToBackground").empty());
        // Looks for the answer by its translated word. If no button carried it, nothing would be
        // tapped, and the check that the dialog has closed would fail.
        for (Button* button : dialog.Object().GetAllInChildren<Button>()) {
            auto* label = button->Object().GetInChildren<Label>();
            if (label &&
                label->Text() == Localisation::Translate(std::string("DIALOGS/LEAVE_GAME/") + answer)) {
                EXPECT_TRUE(Input::Tap(button->Object()));
            }
        }
        Engine::RunFor(0.6);
        EXPECT_FALSE(dialog.Opened) << answer;
    }
    EXPECT_EQ(ServiceCalls::Of("Device.GoToBackground").size(), 1u);
}
