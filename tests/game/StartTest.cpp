/*
 * Runs the real start screen in a virtual engine, from the first question to the button that opens
 * the game, and puts trouble in its way: failing logins, old versions, lost devices, missing
 * content. A test usually loads the screen, lets time pass until the buttons appear, then taps
 * dialogs and looks at what the session, the player and the recorded service calls say. Drawings
 * and lists are compared with kept texts. Devices, sign-in, remote content and settings are shared
 * by the whole program, so a test that replaces one of them puts it back at its end.
 */
#include "tests/Drawn.h"
#include "tests/KeptText.h"
#include "tests/session/GameBook.h"
#include "tests/session/GameTest.h"

#include "events/starpass/SeasonDialogs.h"
#include "game/ContentDownload.h"
#include "game/EditorScene.h"
#include "game/Game.h"
#include "game/TrackingDialog.h"
#include "game/WelcomeScreen.h"
#include "kit/InputLocks.h"
#include "kit/SceneChange.h"
#include "kit/SkinsService.h"
#include "kit/audio/AudioManager.h"
#include "kit/dialogs/ConnectionErrorDialog.h"
#include "kit/dialogs/Dialogs.h"
#include "kit/dialogs/GenericErrorDialog.h"
#include "kit/dialogs/LeaveGameDialog.h"
#include "kit/dialogs/MessageDialog.h"
#include "kit/dialogs/NameInputDialog.h"
#include "kit/dialogs/TermsDialog.h"
#include "kit/widgets/ProgressBar.h"
#include "match3/model/LevelView.h"
#include "platform/Controls.h"
#include "platform/Input.h"
#include "platform/Localisation.h"
#include "platform/services/Device.h"
#include "platform/services/RemoteContent.h"
#include "platform/services/ServiceCalls.h"
#include "platform/services/SocialNetwork.h"
#include "platform/sound/SoundMixer.h"
#include "session/CurrentTitle.h"
#include "session/services/SocialLogin.h"
#include "social/accounts/ProfileConflictDialog.h"

#include <fstream>

using namespace ORVO;

namespace {

// The real start screen, with everything that outlives it. START_SHOTS=folder takes pictures.
class StartTest : public GameTest {
protected:
    // The base class has already opened an engine. It is opened again with the options for
    // pictures, and only then does the game start in it.
    StartTest() {
        EngineOptions options = PictureOptions("START_SHOTS");
        Engine::Close();
        Engine::Open(options);
        Game::Start({});
        StartProcess();
    }
    // Only tests that have drawn something have a kept drawing to be compared with.
    void TearDown() override {
        GameTest::TearDown();
        if (!drawn.empty())
            CompareWithKept("drawn", drawn);
    }
    // Also how exactly the start screen is drawn.
    void Show(const std::string& moment) {
        ShowScreen(moment);
        drawn += DrawnBelow(moment, Screen().Object(), "start/butterfly");
    }
    // Looked up each time, as loading the scene again makes a new screen and leaves references to
    // the old one without an object.
    WelcomeScreen& Screen() { return *Scenes::First<WelcomeScreen>(); }
    // The buttons come last, so this also tells that login and loading are over.
    bool CanPlay() { return Screen().ButtonsGroup->IsActiveInScene(); }
    // For somebody who has agreed to the terms.
    static void Start() {
        // The consent has to be there before the scene loads, or the screen would ask for it. The
        // frame afterwards lets the new screen appear, so that it can be used at once.
        Player::GetLocalSaveData().AcceptedPrivacyPolicy = true;
        Scenes::Load("Welcome");
        Engine::Frame();
    }
    std::string drawn;
};

// What has been heard since the last time.
float Loudest() {
    // The sign doesn't matter: -0.4 and 0.2 give 0.4, and silence gives 0. Taking the samples also
    // removes them, so tests call this once without using the answer, to forget what came before.
    float most = 0;
    for (float value : SoundMixer::Get().TakeMixed())
        most = std::max(most, std::abs(value));
    return most;
}

// One line for each call, in the order in which they were made.
std::string ServicesCalled() {
    std::string told;
    for (const ServiceCalls::Entry& call : ServiceCalls::All())
        told += call.Call + "\n";
    return told;
}

// A phone that asks the player before it says who it is.
struct AskingDevice : Device {
    // Empty until the game has asked, so it also tells whether it has.
    std::function<void(const std::string&)> Answer; // once it has asked
    std::string Version() const override { return own->Version(); }
    std::string ApplicationId() const override { return own->ApplicationId(); }
    std::string Installer() const override { return own->Installer(); }
    bool IsDebugBuild() const override { return own->IsDebugBuild(); }
    std::string StoreAddress() const override { return own->StoreAddress(); }
    std::string Model() const override { return own->Model(); }
    std::string UniqueId() override { return own->UniqueId(); }
    void SetUniqueId(const std::string& id) override { own->SetUniqueId(id); }
    std::string System() const override { return own->System(); }
    std::string LanguageCode() const override { return own->LanguageCode(); }
    bool AsksAboutTracking() const override { return true; }
    void AdvertisingId(Ref<const Tracked>, std::function<void(const std::string&)> answer) override {
        Answer = std::move(answer);
    }
    void GoToBackground() override {}
    void OpenAddress(const std::string&) override {}
    void Share(const std::string&, const std::string&, const std::string&) override {}
    void CopyToClipboard(const std::string&) override {}

private:
    std::unique_ptr<Device> own = MakeStandIn();
};

}

// The first login is made to fail until the error dialog opens, and closing that leads to a start
// that works. Then the way into the world is interrupted twice, and both times the player has to
// end up at the start screen with nothing left open or blocked.
TEST_F(StartTest, LeadsIntoTheWorldAndOutOfTrouble) {
    TellOf();
    Engine::RunFor(1);
    EXPECT_FALSE(GameBackend::Get().IsLoggedIn()); // not before the player has agreed
    // Three refusals in a row use up the silent attempts and bring up the dialog. They are lined
    // up before the player agrees, as the login begins right then.
    for (int i = 0; i < 3; ++i)
        GameBackend::FailNext(Endpoint::LoginWithDevice, {.Code = 1123});
    Screen().AcceptPrivacyPolicy();
    Engine::RunFor(20);
    ASSERT_TRUE(Dialogs::Find<ConnectionErrorDialog>()->Opened);
    EXPECT_FALSE(CanPlay());
    ShowScreen("error");
    Engine::RunFor(1);
    Dialogs::Find<ConnectionErrorDialog>()->CloseDialog();
    ASSERT_TRUE(Engine::RunUntil([&] { return CanPlay(); }, 10));
    drawn += MovedBelow("the buttons come", *Screen().ButtonsGroup, 1);
    Show("play");

    // The button is tapped while its movement is being recorded, so the kept text shows how it
    // behaves when somebody doesn't wait for it.
    drawn += MovedBelow("in a hurry", *Screen().ButtonsGroup->FindBelow("Play"), 0.6, "",
                        [&] { Input::Tap(*Screen().ButtonsGroup->FindBelow("WELCOME/PLAY")); });
    // From the tap until the new scene is open nothing else can be pressed, or a second tap could
    // start another change.
    EXPECT_TRUE(IsInputBlocked());
    Engine::RunFor(0.4);
    Engine::Shoot("doors");
    Engine::RunFor(2);
    EXPECT_EQ(Scenes::ActiveName(), "World Environment");
    EXPECT_FALSE(IsInputBlocked());

    // The connection fails behind closed doors: the dialog lies above them, and leads out.
    SceneChange::Instance->LoadScene("World Environment", false);
    // Only this one call is refused. Marking the tutorial right afterwards sends it, while the
    // scene is still changing.
    GameBackend::FailNext(Calls::AddTutorialTag::Name, {.Code = 1400});
    Player::Instance.AddSeenTutorial("refused");
    Engine::RunFor(1);
    ShowScreen("error above the doors");
    ASSERT_TRUE(Dialogs::Find<ConnectionErrorDialog>()->Opened);
    Dialogs::Find<ConnectionErrorDialog>()->CloseDialog();
    Engine::RunFor(1);
    EXPECT_EQ(Scenes::ActiveName(), "Welcome");
    ASSERT_TRUE(Engine::RunUntil([&] { return CanPlay(); }, 10));
    // The player was loaded anew from the backend, which has never accepted the mark.
    EXPECT_FALSE(Player::Instance.HasSeenTutorial("refused"));
    EXPECT_FALSE(IsInputBlocked());
    Engine::RunFor(1);
    Show("back at the start");

    // Also when the doors were just about to shut, and with something open that belongs to no scene.
    Dialogs::Open<SeasonPassInfoDialog>();
    SceneChange::Instance->LoadScene("World Environment", true);
    // Long enough for the change to have begun, but not for it to be over: the way back has to win
    // over the way into the world.
    Engine::RunFor(0.3);
    BackendSession::ReSync();
    Engine::RunFor(2);
    EXPECT_EQ(Scenes::ActiveName(), "Welcome");
    EXPECT_FALSE(Dialogs::AnyOpen());
}

using EditorStart = GameTest;

// Designers begin in the editor, and have no start screen that would try again.
TEST_F(EditorStart, ConnectsThoughTheNetworkFailsForAMoment) {
    // A copy of the options, as it is needed after the engine has been closed. The new engine has
    // no start screen, only the editor's scene.
    EngineOptions options = Engine::Options();
    Engine::Close();
    Engine::Open(options);
    ServiceCalls::Forget();
    RegisterEditorScene();
    // One refusal fewer than the start screen's test needs for its dialog. The editor has to get
    // over these by itself, without telling anybody.
    for (int i = 0; i < 2; ++i)
        GameBackend::FailNext(Endpoint::LoginWithDevice, {.Code = 1123});
    Scenes::Load("Editor");
    EXPECT_TRUE(Engine::RunUntil([] { return GameBackend::Get().IsLoggedIn(); }, 30));
    EXPECT_FALSE(dialogOpen) << dialogMessage;
    Engine::RunFor(1);
    CompareWithKept("kept", ServicesCalled());
    SoundMixer::Get().Open(SoundMixer::Output::Inside);
    // Throws away what was mixed so far, so that only the sound played next is measured.
    Loudest();
    AudioManager::Play(AudioAsset::Get("ui/play"));
    Engine::RunFor(0.3);
    EXPECT_GT(Loudest(), 0.001f) << "levels are tried with their sounds";
}

TEST_F(StartTest, ButterfliesFlapTheirWings) {
    // At 10 frames a second each would last 0.1 seconds. The start screen has to raise the rate by
    // itself, so that a frame takes less than 0.02.
    Engine::SetTargetFrameRate(10); // as the last scene has left it
    Start();
    Engine::RunFor(1);
    EXPECT_LT(Time::Frame(), 0.02) << "smoothly";
    for (const char* name : {"start/butterfly-1", "start/butterfly-2"}) {
        const SceneObject& wings = *Scenes::FindActive(name)->FindBelow("Picture");
        // They begin at the opposite ends, so the first frame sets them both. A wing that stands
        // still would give the same value twice and could not be below 0.6 and above 0.8.
        float least = 1, most = 0;
        for (int frame = 0; frame < 60; ++frame) {
            Engine::Frame();
            least = std::min(least, wings.LocalScale().X);
            most = std::max(most, wings.LocalScale().X);
        }
        EXPECT_LT(least, 0.6f) << name;
        EXPECT_GT(most, 0.8f) << name;
    }
}

TEST_F(StartTest, ButterfliesVisitTheFlowersAgainAndAgain) {
    std::string told;
    // Thirteen lines, from second 0 to second 24, each followed by two seconds of flight.
    for (int second = 0; second <= 24; second += 2, Engine::RunFor(2)) {
        for (const char* name : {"start/butterfly-1", "start/butterfly-2"}) {
            // Whole numbers are enough to follow the flight, and tiny differences in the
            // arithmetic don't change the kept text.
            const Vec3 at = Scenes::FindActive(name)->FindBelow("Flies")->LocalPosition();
            told += Format("{0} {1}  ", RoundEven(at.X), RoundEven(at.Y));
        }
        told += "\n";
    }
    CompareWithKept("played", told);
}

// The order is what counts: first the game's own words, after them the device's question, and no
// loading until that is answered. The login then carries the answer along.
TEST_F(StartTest, WaitsUntilTheDeviceHasAskedAboutTracking) {
    auto own = std::make_unique<AskingDevice>();
    // The device belongs to the program from the next line on. This reference stays good until
    // another device is put in its place at the end.
    AskingDevice& device = *own;
    Device::Use(std::move(own));
    Start();
    const Dialog& words = *Screen().TrackingDialog;
    Engine::RunFor(3);
    EXPECT_TRUE(words.Opened);
    EXPECT_FALSE(device.Answer) << "the game's own words come first";
    EXPECT_TRUE(Input::Tap(*words.Object().FindBelow("DIALOGS/TRACKING/CONTINUE")));
    Engine::RunFor(3);
    ASSERT_TRUE(device.Answer);
    EXPECT_FALSE(Screen().LoadingBar->IsActive()) << "the player hasn't answered yet";
    // The test answers in the player's place, at a moment of its own choosing.
    device.Answer("1234");
    EXPECT_TRUE(Engine::RunUntil([&] { return CanPlay(); }, 10));
    EXPECT_EQ(Player::Instance.advertisingId, "1234");
    Device::Use(nullptr);
}

TEST_F(StartTest, TellsEachServiceOfIt) {
    std::string told;
    GameBook book(backend, between);
    book.WithArrivals = true;
    Engine::RunFor(1);
    // The first round begins where nobody has agreed yet, and agreeing is what starts it. By the
    // second round the consent is saved, so the screen is loaded again instead.
    for (const char* start : {"the first", "back from the garden"}) {
        told += Format("== {0}\n", start);
        book.Say(Format("== {0}", start));
        // Each part of the kept text lists only the calls of its own start.
        ServiceCalls::Forget();
        if (Player::GetLocalSaveData().AcceptedPrivacyPolicy)
            Start();
        else
            Screen().AcceptPrivacyPolicy();
        ASSERT_TRUE(Engine::RunUntil([&] { return CanPlay(); }, 10));
        told += ServicesCalled();
    }
    CompareWithKept("kept", told);
}

// The player has come further on another device.
TEST_F(StartTest, AGameWithoutTheirChapterAsksForItsUpdate) {
    Start();
    ASSERT_TRUE(Engine::RunUntil([&] { return CanPlay(); }, 20));
    // Written straight into the database, as another device would have left it. The game knows no
    // such chapter and has to notice that when it starts again.
    Database(folder / "data/backend.db")
        .Run("INSERT OR REPLACE INTO records VALUES (?, ?, ?)", BackendSession::PlayerId,
             std::string(RecordNames::StoryProgress), std::string(R"({"CurrentChapter": "Chapter 99"})"));
    Start();
    ASSERT_TRUE(Engine::RunUntil([&] { return Screen().UpdateDialog->Opened; }, 20));
    EXPECT_EQ(ServiceCalls::Of("Analytics.Short.chapter_missing").size(), 1u) << "we want to know how many";
    Engine::RunFor(3);
    Show("update");
    EXPECT_FALSE(CanPlay());
    Input::PressKey(Key::Escape);
    Engine::RunFor(1);
    EXPECT_TRUE(Screen().UpdateDialog->Opened) << "there is no way past it";
    EXPECT_TRUE(Input::Tap(*Screen().UpdateDialog->Object().FindBelow("DIALOGS/UPDATE/BUTTON")));
    Engine::RunFor(1);
    // The button leads to the store, and here a message is shown for it.
    EXPECT_TRUE(MessageDialog::Instance->Object().IsActive()) << "in place of the store";
}

TEST_F(StartTest, AGameThatIsTooOldAsksForItsUpdate) {
    Start();
    // Set each time the data has arrived, as loading replaces whatever was set earlier. It is
    // removed at the end, or later tests would find their game too old as well.
    BackendSession::OnDataLoaded.Add(dialog, [] { CurrentTitle().Globals.MinGameVersion = "999.0.0"; });
    EXPECT_TRUE(Engine::RunUntil([&] { return Screen().UpdateDialog->Opened; }, 20));
    Engine::RunFor(3);
    EXPECT_FALSE(CanPlay());
    BackendSession::OnDataLoaded.Remove(dialog);
}

// What a name means may have been learnt since.
TEST_F(StartTest, WhoHasABadNameChoosesAnother) {
    Start();
    ASSERT_TRUE(Engine::RunUntil([&] { return CanPlay(); }, 20));
    // The name is given directly, past the dialog that would have turned it down.
    BackendSession::SetDisplayName("Dick2");
    BackendSession::ForceNewLogin = true; // as after an error
    Start();
    Frames(2);
    EXPECT_FALSE(Screen().FadeInPanel->IsActiveInScene()) << "only the first one comes out of the dark";
    // Taken only now, as it belongs to the screen that has just been loaded.
    NameInputDialog& question = *Screen().NameInputDialog;
    ASSERT_TRUE(Engine::RunUntil([&] { return question.Opened; }, 20));
    Engine::RunFor(1);
    EXPECT_EQ(ServiceCalls::Of("Analytics.Short.bad_name").size(), 1u);
    Show("another name");
    EXPECT_FALSE(CanPlay());
    // Setting the field also tells its listeners, as typing does. A good name is all that is
    // missing: the start goes on without a new login screen.
    question.InputField->SetAndNotify("Tom");
    question.OnSubmitClick();
    EXPECT_TRUE(Engine::RunUntil([&] { return CanPlay(); }, 5));
}

// The values of the game's texts: "Hello, {[PLAYER]}!"
TEST_F(StartTest, TextsCanNameWhatThePlayerHas) {
    Start();
    ASSERT_TRUE(Engine::RunUntil([&] { return CanPlay(); }, 20));
    // Puts the name into the brackets that the texts use: "LEVEL" becomes "{[LEVEL]}" before it is
    // filled.
    auto fill = [](const char* name) { return Localisation::Fill(Format("{[{0}]}", name)); };
    EXPECT_EQ(fill("PLAYER"), Localisation::Translate("DEFAULT_PLAYER_NAME"));
    EXPECT_EQ(fill("MATCH3_POINTS"), "0") << "no season runs";
    EXPECT_EQ(fill("FACEBOOK_NAME"), "") << "nobody is connected";
    // A value that nobody provides at the moment leaves its mark in the text, while one that is
    // known but empty gives an empty text.
    EXPECT_EQ(fill("MOVES"), "{[MOVES]}") << "no level is played";
    Player& player = Player::Instance;
    BackendSession::SetDisplayName("Tom");
    // Level 12 is the one to be played next, so 11 are won.
    player.SetCurrentLevel(12);
    for (const auto& [name, value] :
         {std::pair<const char*, std::string>{"PLAYER", "Tom"},
          {"PLAYER_ID", BackendSession::PlayerId},
          {"LEVEL", "12"},
          {"LEVELS_WON", "11"},
          {"CURRENT_CHAPTER", "1"},
          {"GUESTBOOK_UNLOCK_LEVEL", ToText(CurrentTitle().GuestbookUnlockLevel)}})
        EXPECT_EQ(fill(name), value) << name;
    BackendSession::AccountInfo.SocialInfo = {"7", "Tom Miller"};
    EXPECT_EQ(fill("FACEBOOK_NAME"), "Tom Miller");
    const std::int64_t now = BackendSession::GetServerTimeMilliseconds();
    player.ReduceLives(1);
    // Half a second more than the expected 65, and what is left over is cut off. So the text stays
    // "1m 5s" even if a little time passes before it is filled.
    player.Lives.NextLifeTime = now + 65'500;
    EXPECT_EQ(fill("LIFETIME"), "1m 5s");

    TitleData& title = CurrentTitle();
    title.Globals.FeatureToggles.Set("StarPass", true);
    // The season ends in an hour and has the id that the player takes part in below. Both are
    // needed for it to count as running.
    title.StarPass.Seasons = {{.Id = 2, .EndTime = now + 3600'000, .Tiers = {{.Amount = 1}}}};
    // Points by the number of the try. With no try made yet the next is the first and brings 30,
    // after one it brings 20, and from two on the entry "More" gives 10.
    title.StarPass.WinPoints = {{{"1", 30}, {"2", 20}, {"More", 10}}};
    player.StarPassState.CurrentSeasonId = 2;
    player.Level = std::make_shared<Match3::LevelView>();
    for (int points : {30, 20, 10}) {
        EXPECT_EQ(fill("MATCH3_POINTS"), ToText(points)) << "for the next try";
        ++player.CurrentLevelTries;
    }
    backendLog.clear(); // it hasn't seen the levels
}

// Connecting there may bring up another house.
TEST_F(StartTest, AsksWhichHouseToKeep) {
    Engine::RunFor(1);
    Screen().AcceptPrivacyPolicy();
    // Waits for a bar that is partly full, so that the picture shows the loading and not its
    // beginning.
    ASSERT_TRUE(Engine::RunUntil([&] { return Screen().LoadingBarMask->Size().X > 300; }, 20));
    Show("loading");
    ASSERT_TRUE(Engine::RunUntil([&] { return CanPlay(); }, 20));
    auto& question = *Dialogs::Find<ProfileConflictDialog>();
    int decided = 0;
    // The conflict is raised by hand, without a network. The function that comes with it counts
    // how often the player's decision is passed on.
    SocialLogin::OnAccountConflict.Raise(
        ToJson(AccountComparison{{"A", Clock::Utc(), 1, 300, 0}, {"B", Clock::Utc(), 24, 1240, 3}}),
        [&] { ++decided; });
    Engine::RunFor(1);
    Show("two houses");
    // Choosing the other house only leads to a second question. The first step back returns from
    // there, the second one leaves the dialog, and together they count as a single decision.
    EXPECT_TRUE(Input::Tap(*question.Choice->FindBelow("Other")));
    Engine::RunFor(0.2);
    EXPECT_TRUE(question.Confirmation->IsActive());
    question.GoBack();
    question.GoBack();
    EXPECT_EQ(decided, 1);
}

// Who has lost the device begins anew on another one, and connects.
TEST_F(StartTest, ConnectingBringsALostHouseBack) {
    // Returns whether the start got through, so that the test itself can stop when it doesn't.
    auto start = [&] {
        Start();
        return Engine::RunUntil([&] { return CanPlay(); }, 20);
    };
    ASSERT_TRUE(start());
    // A copy of the id, as the session's own changes when the device is lost.
    std::string house = BackendSession::PlayerId;
    // Decides beforehand how the network's dialog will end, the first time with the player backing
    // out.
    SocialNetwork::Get().Choose(SocialNetwork::Outcome::Cancelled, 0);
    ASSERT_TRUE(Input::Tap(*Screen().SocialButton));
    Frames(2);
    EXPECT_FALSE(Screen().SocialButton->IsActive()) << "whoever presses twice is asked once";
    Engine::RunFor(3);
    SocialNetwork::Get().Choose(SocialNetwork::Outcome::Success, 0);
    ASSERT_TRUE(Input::Tap(*Screen().SocialButton)) << "who thinks better of it can press it again";
    Engine::RunFor(3); // the first time it says who is in the network
    ASSERT_TRUE(SocialLogin::IsLoggedIn());
    SocialNetwork::Get().LogOut();
    // With another id and no network account there is nothing to recognise the player by. The id
    // has to change before the new login, which then gives a new house.
    Device::Get().SetUniqueId("0123456789abcdef0123456789abcdef");
    BackendSession::ForceNewLogin = true;
    BackendSession::ReSync();
    ASSERT_TRUE(start());
    ASSERT_NE(BackendSession::PlayerId, house);

    ASSERT_TRUE(Input::Tap(*Screen().SocialButton));
    Engine::RunFor(1);
    auto& question = *Dialogs::Find<ProfileConflictDialog>();
    ASSERT_TRUE(question.Object().IsActive());
    // False picks the house that the account brings along, not the one on this device. It takes
    // the typed word as well, since the new house is given up for it.
    question.OnSelectProfileClick(false);
    question.InputField->SetAndNotify("keep");
    question.OnConfirmClick();
    Engine::RunFor(2);
    ASSERT_TRUE(Engine::RunUntil([&] { return CanPlay(); }, 20));
    // The lost house is back under its old id, though the device has another one now.
    EXPECT_EQ(BackendSession::PlayerId, house);
    EXPECT_TRUE(SocialLogin::IsLoggedIn());
    Engine::RunFor(1);
    EXPECT_FALSE(Screen().SocialButton->IsActive()) << "there is nothing left to connect";
    EXPECT_FALSE(question.Object().IsActive());
}

TEST_F(StartTest, WhoThinksBetterOfAppleCanPressItAgain) {
    struct Apple : AppleSignIn {
        // Counts down with each answer: the first one carries the code 1001, as when the player
        // backs out, and the later ones 0.
        int Cancelled = 1;
        bool IsSupported() const override { return true; }
        // The button has to be gone by the time this is called, not only when the answer arrives.
        void SignIn(Ref<const Tracked> owner, std::function<void(const Result&)> answer) override {
            EXPECT_FALSE(Scenes::First<WelcomeScreen>()->SignInWithAppleButton->IsActive())
                << "whoever presses twice is asked once";
            // The answer comes later and not within the call, as it would from a real dialog.
            Post(owner, [this, answer] { answer({"001.user", "001.user", Cancelled-- > 0 ? 1001 : 0, ""}); });
        }
    };
    AppleSignIn::Use(std::make_unique<Apple>());
    Start();
    ASSERT_TRUE(Engine::RunUntil([&] { return CanPlay(); }, 20));
    // The first round is the cancelled one, after which the button is back. After the second it
    // stays away.
    for (bool connected : {false, true}) {
        ASSERT_TRUE(Input::Tap(*Screen().SignInWithAppleButton));
        Engine::RunFor(1);
        EXPECT_EQ(Screen().SignInWithAppleButton->IsActive(), !connected);
    }
    AppleSignIn::Use(nullptr);
}

TEST_F(StartTest, SoundsAsThePlayerHasSetIt) {
    // Mixes without a sound device, so that the samples can be read.
    SoundMixer::Get().Open(SoundMixer::Output::Inside);
    for (bool music : {true, false}) {
        Player::GetSettings().MusicOn = music;
        Start();
        ASSERT_TRUE(Engine::RunUntil([&] { return CanPlay(); }, 20));
        // The sounds of the start itself are thrown away, so the two seconds that follow tell only
        // whether music plays.
        Loudest();
        Engine::RunFor(2);
        EXPECT_EQ(Loudest() > 0.001f, music);
    }
    // The music is still off from the last round above, so the click is the only thing that can be
    // heard. The two seconds before it let the sounds of the start fade.
    for (bool sound : {true, false}) {
        Player::GetSettings().SoundOn = sound;
        Start();
        ASSERT_TRUE(Engine::RunUntil([&] { return CanPlay(); }, 20));
        Engine::RunFor(2);
        Loudest();
        AudioManager::Play(Screen().OnPlayClickAudio);
        Engine::RunFor(0.3);
        EXPECT_EQ(Loudest() > 0.001f, sound);
    }
    // The settings outlive the test, and the next one would begin in silence.
    Player::GetSettings() = {};
}

// The player closes two error dialogs in a row: the first start screen's answer comes when the second one is
// about to ask.
TEST_F(StartTest, BeginsHoweverLateAnEarlierOneWasAnswered) {
    Start();
    ASSERT_TRUE(Engine::RunUntil([&] { return CanPlay(); }, 20));
    BackendSession::ForceNewLogin = true;
    BackendSession::ReSync();
    // Set by hand, as if the earlier start's answer had just arrived. The new start must neither
    // take it for its own nor wait for one that never comes.
    BackendSession::Synced = true;
    Engine::Frame();
    EXPECT_TRUE(Engine::RunUntil([&] { return CanPlay(); }, 20));
}

// A folder stands for the server: two packages, one of them with the season's look.
TEST_F(StartTest, FetchesNewContentBeforeTheGame) {
    namespace fs = std::filesystem;
    // Each folder in it is a package. Of the four made here the hidden one is passed over, and the
    // one with the byte FF, which no UTF-8 text contains, can be seen but not asked for.
    fs::path server = folder / "server";
    for (const char* label : {"scenes", "skins", "bro\xFFken", ".hidden"})
        fs::create_directories(server / label);
    // The file beside the packages belongs to none of them, and must not disturb the download.
    for (const char* file :
         {"readme", ".hidden/x", "bro\xFFken/x", "skins/scene1"}) // the last one is there twice
        std::ofstream(server / file) << file;
    // A million bytes altogether, enough for the warning about a big download and for a bar that
    // can be watched.
    for (int i = 0; i < 5; ++i)
        std::ofstream(server / "scenes" / ("scene" + ToText(i))) << std::string(200000, 'x');
    // Two seasons replace the same thing. In the current one "plain" has two candidates, of which
    // only "festive" is registered here, and "other" has one that isn't marked as skinnable.
    std::ofstream(server / "skins/SkinsConfig.json")
        << R"({"Skins": [{"SkinId": "past", "SkinReferencesList": [
        {"BasePrefab": "plain", "ReplaceablePrefab": "unmarked"}]}, {"SkinId": "now", "SkinReferencesList": [
        {"BasePrefab": "plain", "ReplaceablePrefab": "festive"}, {"BasePrefab": "plain", "ReplaceablePrefab": "late"},
        {"BasePrefab": "other", "ReplaceablePrefab": "unmarked"}]}]})";
    // Done after each loading, which would otherwise bring back the backend's own seasons. The
    // first ended a second ago and the second has an hour left, so the look has to come from the
    // second.
    BackendSession::OnDataLoaded.Add(dialog, [] {
        const std::int64_t now = BackendSession::GetServerTimeMilliseconds();
        CurrentTitle().StarPass.Seasons = {{.Id = 1, .EndTime = now - 1000, .SkinId = "past"},
                                           {.Id = 2, .EndTime = now + 3600'000, .SkinId = "now"}};
    });
    Template::Register("festive", [](SceneObject& root) { root.Add<SkinnableAsset>(); });
    Template::Register("unmarked", [](SceneObject&) {});
    RemoteContent::Use(RemoteContent::From(server));

    Start();
    Dialog& warning = *Screen().ContentDownload->BigDownloadWarningDialog;
    ASSERT_TRUE(Engine::RunUntil([&] { return warning.Opened; }, 10));
    Engine::RunFor(1);
    Show("download");
    EXPECT_FALSE(CanPlay());
    Input::PressKey(Key::Escape);
    Engine::RunFor(1);
    EXPECT_TRUE(warning.Opened) << "the game needs it";
    EXPECT_TRUE(Input::Tap(*warning.Object().FindBelow("DIALOGS/DOWNLOAD/CONTINUE")));
    // Stops in the middle of the download, when the bar and its text can be compared with each
    // other.
    ASSERT_TRUE(
        Engine::RunUntil([&] { return Screen().ContentDownload->DownloadingBar->CurrentAmount >= 40; }, 10));
    const ContentDownload& download = *Screen().ContentDownload;
    EXPECT_TRUE(download.DownloadingBar->Object().IsActiveInScene());
    EXPECT_FALSE(Screen().LoadingBar->IsActiveInScene()) << "it would lie below";
    EXPECT_GT(download.DownloadingText->Object().Position().Y, download.DownloadingBar->Object().Position().Y)
        << "above the bar, as \"Loading\" is";
    const std::string said = download.DownloadingText->Text();
    // Three packages, as the one with the broken name is counted until it fails.
    EXPECT_NE(said.find("(2/3)"), said.npos) << said;
    EXPECT_NE(said.find(Format(") {0}%", int(download.DownloadingBar->CurrentAmount))), said.npos) << said;
    EXPECT_FALSE(download.DownloadingBar->ProgressText->Object().IsActiveInScene())
        << "it would say it twice";
    ASSERT_TRUE(Engine::RunUntil([&] { return CanPlay(); }, 10));
    EXPECT_FALSE(download.DownloadingBar->Object().IsActiveInScene()) << "it would lie over the button";
    EXPECT_TRUE(Dialogs::Find<GenericErrorDialog>()
                    ->Opened); // one has a name that nobody can ask for; the others have come
    Dialogs::Find<GenericErrorDialog>()->CloseDialog();
    // Gone from the server, so that the starts below have no reason left to complain.
    fs::remove_all(server / "bro\xFFken");
    // The past season would have given "unmarked". For "other" the template exists but lacks the
    // mark, so there is no replacement at all.
    EXPECT_EQ(SkinsService::GetSkinnableAsset("plain"), Template::Find("festive"));
    EXPECT_EQ(SkinsService::GetSkinnableAsset("other"), nullptr);

    // It is there now. What the server has no longer stops nobody.
    for (bool gone : {false, true}) {
        // In the second round the whole server is missing. The player is told of it, but can play
        // with what was fetched before.
        if (gone)
            fs::remove_all(server);
        Start();
        ASSERT_TRUE(Engine::RunUntil([&] { return CanPlay(); }, 10));
        EXPECT_EQ(Dialogs::Find<GenericErrorDialog>()->Opened, gone);
    }
    BackendSession::OnDataLoaded.Remove(dialog);
    RemoteContent::Use(nullptr);
}

TEST_F(StartTest, AServerOutOfReachStopsNobody) {
    // There is a server by name, but the first contact fails. Sizes and downloads are never
    // answered, so a start that asked for them all the same would wait until the test gives up.
    struct OutOfReach : RemoteContent {
        bool HasServer() const override { return true; }
        void Initialise(Ref<const Tracked> owner, std::function<void(bool)> answer) override {
            Post(owner, [answer] { answer(false); });
        }
        void SizeOf(Ref<const Tracked>, const std::string&,
                    std::function<void(std::optional<std::int64_t>)>) override {}
        void Download(Ref<const Tracked>, const std::string&, std::function<void(float)>,
                      std::function<void(bool)>) override {}
        void Load(Ref<const Tracked> owner, const std::string&,
                  std::function<void(const std::string&)> answer) override {
            // An empty text tells that there is nothing to load. It comes later, like the first
            // answer, so the caller is never called back within its own call.
            Post(owner, [answer] { answer(""); });
        }
        void Release(const std::string&) override {}
    };
    RemoteContent::Use(std::make_unique<OutOfReach>());
    Start();
    EXPECT_TRUE(Engine::RunUntil([&] { return CanPlay(); }, 10));
    EXPECT_TRUE(Dialogs::Find<GenericErrorDialog>()->Opened);
    RemoteContent::Use(nullptr);
}

TEST_F(StartTest, WhoLacksRoomForNewContentIsToldSo) {
    const std::filesystem::path server = folder / "server/scenes";
    std::filesystem::create_directories(server);
    // The file has to exist before it can be given its size.
    std::ofstream(server / "huge").put('x');
    // That is 8796093022208 bytes, or 8 TiB, more than the disk of an ordinary machine has free.
    std::filesystem::resize_file(server / "huge", std::uintmax_t(1) << 43); // it takes no room itself
    RemoteContent::Use(RemoteContent::From(server.parent_path()));
    Start();
    // A failed wait leaves only this function and not the whole test, but it is recorded all the
    // same.
    auto press = [&](const Dialog& dialog) {
        ASSERT_TRUE(Engine::RunUntil([&] { return dialog.Opened; }, 10));
        Engine::RunFor(1);
        EXPECT_TRUE(Input::Tap(*dialog.Object().FindBelow("DIALOGS/DOWNLOAD/CONTINUE")));
    };
    // The size has been asked for by the time the warning opens, so the server can be removed
    // without changing what the player is told.
    ASSERT_TRUE(
        Engine::RunUntil([&] { return Screen().ContentDownload->BigDownloadWarningDialog->Opened; }, 10));
    std::filesystem::remove_all(server); // nobody shall try
    press(*Screen().ContentDownload->BigDownloadWarningDialog);
    press(*Screen().ContentDownload->NotEnoughSpaceWarningDialog);
    Engine::RunFor(1);
    // By now there is nothing to fetch on the server, so the start goes on.
    EXPECT_TRUE(Engine::RunUntil([&] { return CanPlay(); }, 10)) << "it is looked up once more";
    RemoteContent::Use(nullptr);
}

TEST_F(StartTest, TheBackKeyAsksWhetherToLeave) {
    Start();
    ASSERT_TRUE(Engine::RunUntil([&] { return CanPlay(); }, 20));
    const Dialog& question = *Dialogs::Find<LeaveGameDialog>();
    // Staying comes once more after leaving: the question has to work again when the player
    // returns.
    for (const char* answer : {"STAY", "LEAVE", "STAY"}) {
        ServiceCalls::Forget();
        Input::PressKey(Key::Escape);
        Engine::RunFor(1);
        EXPECT_TRUE(question.Opened);
        EXPECT_TRUE(Input::Tap(*question.Object().FindBelow(Format("DIALOGS/LEAVE_GAME/{0}", answer))));
        Engine::RunFor(1);
        EXPECT_FALSE(question.Opened);
        // The comparison gives 1 for leaving and 0 for staying, which is how often the game may go
        // to the background in this round. The calls were forgotten at its beginning for that.
        EXPECT_EQ(ServiceCalls::Of("Device.GoToBackground").size(), std::string(answer) == "LEAVE");
    }
}

// Follows a new player through all that is asked before the first game, and tries the back key on
// each question. What was agreed to has to be saved at once.
TEST_F(StartTest, WhatIsAgreedToCanBeRead) {
    Engine::RunFor(1);
    EXPECT_FALSE(Screen().PolicyDialog->Opened) << "the house is seen first";
    Engine::RunFor(2);
    Show("first of all");
    Input::PressKey(Key::Escape);
    Engine::RunFor(1);
    EXPECT_TRUE(Screen().PolicyDialog->Opened) << "there is no way past it";
    EXPECT_TRUE(Input::Tap(*Screen().PolicyDialog->Object().FindBelow("Button")));
    Engine::RunFor(1);
    auto& terms = *Dialogs::Find<TermsDialog>();
    ASSERT_TRUE(terms.Opened);
    // Closes only the terms, which lie above the question.
    terms.GoBack();
    Engine::RunFor(1);
    EXPECT_TRUE(Screen().PolicyDialog->Opened); // the question is still there

    // Where a device asks, it does so when our own words have gone, and nothing behind them can be pressed
    // yet.
    auto& tracking = *Screen().TrackingDialog;
    int asked = 0;
    // Takes the place of what the screen does when its words have gone, so nothing is asked here,
    // only counted.
    tracking.Hidden = [&] { ++asked; };
    tracking.OpenDialog();
    Engine::RunFor(1);
    Show("the device will ask");
    Input::PressKey(Key::Escape);
    Engine::RunFor(1);
    EXPECT_EQ(asked, 0) << "there is no way past this one either";
    EXPECT_TRUE(Input::Tap(*tracking.Object().FindBelow("DIALOGS/TRACKING/CONTINUE")));
    Engine::RunFor(1);
    EXPECT_EQ(asked, 1);
    // The words have gone but their object is still there, and keeps the buttons behind it from
    // being pressed while the device asks. Closing it removes that as well, without counting a
    // second time.
    EXPECT_TRUE(tracking.Object().IsActive());
    tracking.CloseDialog();
    EXPECT_FALSE(tracking.Object().IsActive());
    EXPECT_EQ(asked, 1);

    Screen().AcceptPrivacyPolicy();
    // Reads the saved file again, so what was only in memory would be lost here.
    Player::LoadLocalData(); // as after a crash
    EXPECT_TRUE(Player::GetLocalSaveData().AcceptedPrivacyPolicy) << "nobody is asked twice";
    EXPECT_EQ(ServiceCalls::Of("Analytics.Short.new_player").size(), 1u);
    ASSERT_TRUE(Engine::RunUntil([&] { return CanPlay(); }, 20));
    Screen().OnUpdateClick();
    Engine::RunFor(1);
    EXPECT_TRUE(MessageDialog::Instance->Object().IsActive());
    int closed = 0;
    MessageDialog::Instance->OnClose = [&] { ++closed; };
    // The dialog takes a moment to go and can still be hit meanwhile. Only the first tap may
    // count, or whatever waits for the closing would happen several times.
    for (int taps = 0; taps < 3; ++taps) { // in a hurry
        Input::Tap(*MessageDialog::Instance->Object().FindBelow("STAND_IN/CLOSE"));
        Engine::RunFor(0.1);
    }
    EXPECT_EQ(closed, 1);
    Engine::RunFor(0.2);
    EXPECT_FALSE(MessageDialog::Instance->Object().IsActive());
}
