/*
 * Checks what the game tells the services around it: analytics, remote settings and push,
 * reminders, and the support desk. Small test services keep the callbacks that the game registers,
 * so that a test can decide when an answer or a message arrives, while ServiceCalls holds what
 * went out. Tests clear that record before the step they measure. A service is put in place before
 * the part of the game that uses it is initialized or restarted.
 */
#include "tests/session/GameBook.h"
#include "tests/session/GameTest.h"

#include "platform/Localisation.h"
#include "platform/scene/SceneTree.h"
#include "platform/services/Notifications.h"
#include "platform/services/RemoteSettings.h"
#include "platform/services/ServiceCalls.h"
#include "platform/services/SupportDesk.h"
#include "session/services/GameAnalytics.h"
#include "session/services/NotificationManager.h"
#include "session/services/PushService.h"
#include "session/services/Support.h"

using namespace ORVO;

namespace {

class ServicesTest : public GameTest {
protected:
    ServicesTest() { LogIn(); }
    // Takes the test's services out again even when an ASSERT ends a test early.
    ~ServicesTest() override {
        RemoteSettings::Use(nullptr);
        Notifications::Use(nullptr);
    }
};

// Has as many unread messages as the test says.
struct Desk : SupportDesk {
    // Kept so that a test can act as the desk, closing its screen or writing as the player.
    Listener Game;
    // Unread is text, since the desk answers in text and the game has to cope with what is no
    // number. Who joins name and address with a space for one comparison.
    std::string Unread, Who;
    void Install(Ref<const Tracked>, Listener listener) override { Game = std::move(listener); }
    void LogIn(const std::string&, const std::string& name, const std::string& email) override {
        Who = name + " " + email;
    }
    void LogOut() override {}
    // Answers within the call, so the new count can be checked straight after the desk closes.
    void UnreadCount(Ref<const Tracked>, std::function<void(const std::string&)> answer) override {
        answer(Unread);
    }
    void OpenFaq(const Json&) override {}
    void OpenConversation(const Json&) override {}
    void HandlePush(const std::string&) override {}
    void OnQuit() override {}
};

// Ready when the test says so.
struct Settings : RemoteSettings {
    // Holds back the readiness answer until the test calls it. Fetching and activating succeed at
    // once, so this is the single step that waits.
    std::function<void(bool)> Answer;
    std::function<void(const Json&, bool)> Message;
    std::function<void(const std::string&)> Token;
    OrderedMap<std::string, std::string> Values;
    // Counted to tell a repeated fetch, which is wanted, from a repeated listener, which would
    // handle a message twice.
    int Fetches = 0, Listeners = 0;

    void Check(Ref<const Tracked>, std::function<void(bool)> answer) override { Answer = answer; }
    void OnToken(Ref<const Tracked>, std::function<void(const std::string&)> call) override { Token = call; }
    void OnMessage(Ref<const Tracked>, std::function<void(const Json&, bool)> call) override {
        Message = call;
        ++Listeners;
    }
    void Fetch(Ref<const Tracked>, std::function<void(bool)> answer) override {
        ++Fetches;
        answer(true);
    }
    void Activate(Ref<const Tracked>, std::function<void(bool)> answer) override { answer(true); }
    std::string Value(const std::string& key) const override { return Values.Get(key); }
};

}

TEST_F(ServicesTest, EventsReachEverybodyInTheirOwnForm) {
    // Lets events of the login go out first, so that Forget clears them too.
    Engine::RunFor(0.1);
    ServiceCalls::Forget();
    Json::Object parameters = {
        {"whole", 7}, {"half", 0.5}, {"yes", true}, {"long", 1800000000000}, {"none", {}}};
    // Brings the parameters to 30, above the limits of both analytics forms: 25 for the typed one
    // and 10 for the short one.
    for (int i = 0; i < 25; ++i)
        parameters.push_back({"more" + ToText(i), i});
    GameAnalytics::TrackCustomEvent("event", parameters, false);
    Json typed = ServiceCalls::Of("Analytics.event").at(0);
    EXPECT_EQ(typed.Members().size(), 25u);
    // The first five show the typed form: small whole numbers and fractions stay numbers, true
    // becomes "True", a whole number as long as 1800000000000 becomes text, and null becomes an
    // empty text.
    Json::Object first(typed.Members().begin(), typed.Members().begin() + 5);
    EXPECT_EQ(Json(first).Dump(), R"({"whole":7,"half":0.5,"yes":"True","long":"1800000000000","none":""})");
    EXPECT_EQ(ServiceCalls::Of("Analytics.Short.event").at(0).Members().size(), 10u);
    // Attribution gets its parameters as one JSON text, so it is parsed once more. Here none of
    // the 30 is cut and even 7 arrives as "7".
    Json texts = Json::ParseOrThrow(ServiceCalls::Of("Attribution.event").at(0).AsText());
    EXPECT_EQ(texts.Members().size(), 30u);
    EXPECT_EQ(texts.At("whole"), Json("7"));
}

// Where it began, what it costs, and that it was paid.
TEST_F(ServicesTest, WhoeverPlansTheShopHearsOfAPurchase) {
    Engine::RunFor(1); // the store has opened
    GameBook book(backend, between);
    book.WithServices = true;
    // Gives each store item an offer, so that the check below can read a purchase counter on the
    // items that weren't bought as well.
    for (StoreItem& item : BackendSession::StoreItems.Store)
        item.CustomData.SpecialOffer.emplace();
    PurchaseManager::Instance->InitiatePurchase("orvo.coins_1", "lives_dialog", dialog, {});
    Engine::RunFor(5); // the test store says yes by itself
    ExpectInStep();
    // The comparison yields true or false, which count as 1 and 0: one purchase for the item that
    // was bought and none for the others.
    for (const StoreItem& item : BackendSession::StoreItems.Store)
        EXPECT_EQ(item.CustomData.SpecialOffer->TimesPurchased, item.ItemId == "orvo.coins_1") << item.ItemId;
}

// The language by its name, unless the game doesn't speak it.
TEST_F(ServicesTest, ANewPlayersLanguageAndPlatformAreTold) {
    const char* set = std::getenv("LANG");
    // Copied before setenv, which may invalidate the pointer that getenv returned.
    const std::string before = set ? set : "";
    // A language the game speaks is told by its own name. For another the system's code is used,
    // without the encoding and with a hyphen: "fr_FR.UTF-8" becomes "fr-FR".
    for (auto [system, told] : {std::pair{"de_AT.UTF-8", "Deutsch"}, {"fr_FR.UTF-8", "fr-FR"}}) {
        setenv("LANG", system, 1);
        ServiceCalls::Forget();
        Player::Instance.SendNewPlayerEvent();
        const Json event = ServiceCalls::Of("Analytics.Short.new_player").at(0);
        EXPECT_EQ(event.At("system_language"), Json(told));
        EXPECT_EQ(event.At("platform"), Json("Linux")) << "whichever version";
    }
    // If LANG was not set before, it is left as an empty text rather than removed.
    setenv("LANG", before.c_str(), 1);
}

TEST_F(ServicesTest, APushIsHeardOnceTheServiceIsReady) {
    auto owned = std::make_unique<Settings>();
    // Taken before ownership moves to RemoteSettings. The object stays where it is, so the
    // reference holds until another service is put in use.
    Settings& settings = *owned;
    settings.Values = {{"prediction_payer", "true"}, {"prediction_churn", "false"}};
    RemoteSettings::Use(std::move(owned));
    // Closing first makes Initialize begin again, now with the settings of this test.
    PushService::Close();
    PushService::Initialize();
    // Asks for a sync before the service has said that it is ready, so no message listener may be
    // registered yet.
    PushService::SyncData();
    EXPECT_EQ(settings.Listeners, 0);
    settings.Answer(true);
    PushService::SyncData(); // at the next pass through the start screen
    EXPECT_EQ(settings.Listeners, 1);
    // The second sync fetches the values again but leaves the one listener as it is.
    EXPECT_EQ(settings.Fetches, 2);
    // The event name joins key and value, "prediction_payer" and "true".
    EXPECT_FALSE(ServiceCalls::Of("Analytics.prediction_payer_true").empty());
    EXPECT_TRUE(PushService::PredictionPayer());
    EXPECT_FALSE(PushService::PredictionChurn());

    // Takes the backend's place just long enough to note the arguments of the push registration,
    // and answers everything with an empty reply.
    struct : GameService {
        std::string Told;
        CallReply Call(const std::string& endpoint, const Json& arguments, const std::string&) override {
            Told += endpoint == Endpoint::RegisterPush ? arguments.Dump() : "";
            return {};
        }
    } listener;
    GameBackend::Connect(&listener);
    settings.Token("this device");
    Engine::RunFor(0.5);
    // The listener is local to this test, so the backend has to be connected again before it ends.
    GameBackend::Connect(backend.get());
    EXPECT_NE(listener.Told.find("this device"), std::string::npos) << "or no message would reach it";

    ServiceCalls::Forget();
    // The message passed with true counts as opened and also goes to the desk because of its
    // origin. It carries no id, so the event says "unknown". The one passed with false leaves no
    // such event.
    settings.Message(Json::ParseOrThrow(R"({"origin": "helpshift"})"), true);
    settings.Message(Json::ParseOrThrow(R"({"id": "weekend"})"), false);
    EXPECT_EQ(ServiceCalls::Of("SupportDesk.HandlePush").size(), 1u);
    ASSERT_EQ(ServiceCalls::Of("Analytics.notification_opened").size(), 1u);
    EXPECT_EQ(ServiceCalls::Of("Analytics.notification_opened")[0].Dump(),
              R"({"origin":"helpshift","id":"unknown"})");
}

TEST_F(ServicesTest, RemindersArePlannedWhileThePlayerIsAway) {
    Player& player = Player::Instance;
    std::int64_t now = BackendSession::GetServerTimeMilliseconds();
    // Pausing the game is what plans the reminders. The helper leaves it paused, and returns how
    // many seconds lie between now and each reminder.
    auto planned = [] {
        SceneTree::Get().Pause(true);
        std::vector<std::int64_t> seconds;
        for (const Notification& notification : Notifications::Get().Scheduled())
            seconds.push_back((notification.Time - Clock::Utc() + 500) / 1000);
        return seconds;
    };
    EXPECT_EQ(planned(), std::vector<std::int64_t>{}); // all lives are there
    player.ReduceLives(2);
    player.Story.CurrentChapter = "Chapter 1";
    // One task ends in two hours and is announced at 7200 seconds. The other ends in half a second
    // and gets no reminder.
    player.Story.StoryTaskProgress[1] = {
        .UID = 1, .State = StoryTaskState::Waiting, .CompleteTime = now + 7200000};
    player.Story.StoryTaskProgress[2] = {
        .UID = 2, .State = StoryTaskState::Waiting, .CompleteTime = now + 500};
    // Two lives are missing, and the recharge time is in minutes for one life. At 30 minutes, for
    // example, that is 3600 seconds, and the reminder is due 5 seconds later, at 3605.
    const int untilFull = 2 * 60 * ParseInt(Shipped().Globals.LifeRechargeTime);
    EXPECT_EQ(planned(), (std::vector<std::int64_t>{untilFull + 5, 7200}));
    EXPECT_EQ(Notifications::Get().Scheduled().front().Text,
              Localisation::Translate("NOTIFICATIONS/LIVES_TEXT"));

    EXPECT_EQ(Notifications::Get().Scheduled().front().Title,
              Localisation::Translate("NOTIFICATIONS/LIVES_TITLE"));
    // The third argument names the text to show instead of the usual one for this kind of
    // reminder.
    NotificationManager::ScheduleNotification("timed_task_completed", 1000, "LEVEL/MOVES");
    EXPECT_EQ(Notifications::Get().Scheduled().back().Text, Localisation::Translate("LEVEL/MOVES"))
        << "a task's own words";

    // Who comes back by one is counted once.
    ServiceCalls::Forget();
    // Moves past the reminder about the lives. The check and the resume that follow both look for
    // one that has come due, and together they may report it once.
    Clock::Advance(untilFull + 600);
    NotificationManager::CheckAppOpenNotification(); // as each login does
    SceneTree::Get().Pause(false);
    EXPECT_TRUE(Notifications::Get().Scheduled().empty());
    ASSERT_EQ(ServiceCalls::Of("Analytics.notification_opened").size(), 1u);
    EXPECT_EQ(ServiceCalls::Of("Analytics.notification_opened")[0].Dump(),
              R"({"origin":"local","id":"lives_refilled"})");

    // Pausing plans again what is still to come. After two more hours the resume alone, without a
    // login, has to report the return.
    EXPECT_FALSE(planned().empty());
    Clock::Advance(7200);
    SceneTree::Get().Pause(false);
    // The record wasn't cleared in between, so 2 is the earlier return plus this one.
    EXPECT_EQ(ServiceCalls::Of("Analytics.notification_opened").size(), 2u)
        << "as soon as the player is back";

    player.ReduceLives(1);
    EXPECT_FALSE(planned().empty());
    NotificationManager::SetNotificationsEnabled(false);
    EXPECT_TRUE(Notifications::Get().Scheduled().empty()) << "also those that were planned";
    // Reads the saved data back, so the choice to have no reminders must have been written at the
    // moment it was made.
    Player::LoadLocalData(); // as after a crash
    NotificationManager::ScheduleNotification("lives_refilled", 1000);
    EXPECT_TRUE(Notifications::Get().Scheduled().empty()) << "whoever asks";
    // Lives are missing again by now, so without the saved choice this pause would plan a
    // reminder.
    EXPECT_EQ(planned(), std::vector<std::int64_t>{});
}

// The device says by which one, in whichever state the game was.
TEST_F(ServicesTest, AStartByAReminderIsTold) {
    struct Tapped : Notifications {
        // Scheduled returns a reference, so the empty list has to live as long as the object.
        std::vector<Notification> None;
        // Both begin as true and turn false through the cancelling calls, which shows that the
        // game cleared what was left.
        bool IsShown = true, IsPlanned = true; // those of the last visit
        void MakeChannel(const std::string&, const std::string&, const std::string&) override {}
        int Send(const std::string&, const Notification&) override { return 1; }
        void CancelShown() override { IsShown = false; }
        void CancelScheduled() override { IsPlanned = false; }
        const std::vector<Notification>& Scheduled() const override { return None; }
        // Gives the same reminder whenever it is asked, and names its kind in Data. The game still
        // has to report the opening once.
        std::optional<Notification> OpenedWith() const override {
            return Notification{.Id = 77, .Time = 77, .Data = R"({"type": "lives_refilled"})"};
        }
    };
    auto owned = std::make_unique<Tapped>();
    const Tapped& device = *owned;
    Notifications::Use(std::move(owned));
    ServiceCalls::Forget();
    // The service is in place before this restart, since the game learns by which reminder it was
    // opened while it starts.
    KillAndRestart();
    LogIn();
    EXPECT_EQ(ServiceCalls::Of("Analytics.Short.notification_opened").size(), 1u);
    EXPECT_FALSE(device.IsShown || device.IsPlanned) << "or they would come during the game";
}

// What players write is for the desk: of that the backend sees the first words.
TEST_F(ServicesTest, TheDeskTellsWhatIsNew) {
    auto owned = std::make_unique<Desk>();
    Desk& desk = *owned;
    SupportDesk::Use(std::move(owned));
    // Starts support anew, so that its listener is registered with this desk.
    Support::Close();
    Support::Initialize();
    // The turns build on each other: "3" sets the count, "no number" leaves it at 3, and "0"
    // clears it.
    for (const char* unread : {"3", "no number", "0"}) {
        desk.Unread = unread;
        // Closing the desk's screen makes the game ask for the count again.
        desk.Game.Closed();
        EXPECT_EQ(Support::UnreadMessageCount(), *unread == '0' ? 0 : 3) << unread;
    }
    BackendSession::PlayerProfile.DisplayName = "Tom";
    BackendSession::PlayerProfile.ContactEmailAddresses = {{"tom@post.example"}};
    Support::Reconnect();
    EXPECT_EQ(desk.Who, "Tom tom@post.example");
    GameBook book(backend, between);
    desk.Game.PlayerWrote("My address is 7 Hill Road");
    // Support lets go of the desk before the next line destroys it.
    Support::Close();
    SupportDesk::Use(nullptr);
}

TEST_F(ServicesTest, SupportSeesWhoWrites) {
    Support::Initialize();
    Support::Login();
    // Cents become an amount with two decimals: 499 is "4.99" in the fields and "$4.99" in the
    // facts.
    BackendSession::PlayerProfile.TotalValueToDateInCents = 499;
    // Three days and 5 ms ago, which is just past the third full day, so the fields say 3.
    BackendSession::PlayerProfile.Created = Clock::Utc() - 3 * 24 * 3600000ll - 5;
    // The newest message stands first. It alone fills "error", while "crash_log" joins the whole
    // list with line breaks.
    Player::GetLocalSaveData().ErrorMessages = {"new", "old"};
    auto fields = Support::GetCustomIssueFields({{"channel", {"dd", "Rating prompt"}}});
    // A field is a pair of its kind and its text. Those handed in by the caller come before the
    // ones that the game adds.
    EXPECT_EQ(ToJson(fields).Dump(),
              R"({"channel":["dd","Rating prompt"],"ltv":["n","4.99"],"level":["n","1"],"chapter":["n","1"],)"
              R"("days_since_install":["n","3"],"error":["sl","new"],"crash_log":["ml","new\nold"],)"
              R"("spend_prediction":["b","False"],"churn_prediction":["b","False"]})");
    Json facts = Support::GetMetaData();
    EXPECT_EQ(facts.At("Lifetime Value"), Json("$4.99"));
    EXPECT_EQ(facts.At("Chapter"), Json(1));
    EXPECT_EQ(facts.At("Level"), Json(1));
    EXPECT_TRUE(facts.At("Install Date").AsText().ends_with("/27")) << facts.Dump();
    EXPECT_EQ(facts.At("Game Language"), Json("English"));
    // Without a name or a purchase the entries are left out, not sent empty.
    EXPECT_EQ(facts.Find("Username"), nullptr);
    EXPECT_EQ(facts.Find("Last Purchase"), nullptr);

    BackendSession::PlayerProfile.DisplayName = "Tom";
    // Getting one more coin leaves a purchase of orvo.coins_1 behind, which the facts then show.
    HaveCoins(Coins() + 1);
    EXPECT_EQ(ToJson(Support::GetCustomIssueFields({})).At("player_name").Dump(), R"(["sl","Tom"])");
    facts = Support::GetMetaData();
    EXPECT_EQ(facts.At("Username"), Json("Tom"));
    EXPECT_TRUE(facts.At("Last Purchase").AsText().starts_with("saved 0 / orvo.coins_1 / ")) << facts.Dump();
    EXPECT_TRUE(facts.Find("Install Date"));

    ServiceCalls::Forget();
    // Reconnect already logs in to the desk, so the Login after it must not do so again: the count
    // stays at 1.
    Support::Reconnect(); // in another house
    Support::Login();
    EXPECT_EQ(ServiceCalls::Of("SupportDesk.LogIn").size(), 1u);
    // A new address brings a second login at the desk. Giving the same one again returns true, and
    // a different one replaces it.
    BackendSession::AddEmailAdress("tom@post.example", dialog, [](const CallReply&) {});
    Engine::RunFor(1);
    EXPECT_EQ(ServiceCalls::Of("SupportDesk.LogIn").size(), 2u) << "the desk may answer there";
    EXPECT_TRUE(BackendSession::AddEmailAdress("tom@post.example", dialog, {})) << "it is known";
    bool isAnswered = false;
    BackendSession::AddEmailAdress("new@post.example", dialog, [&](const CallReply&) { isAnswered = true; });
    Engine::RunFor(1);
    EXPECT_TRUE(isAnswered);
    EXPECT_EQ(BackendSession::GetEmailAdress(), "new@post.example") << "the latest counts";
    Support::OpenFAQ({});
    Support::OpenConversationScreen({{"channel", {"dd", "Rating prompt"}}});
    EXPECT_TRUE(ServiceCalls::Of("SupportDesk.OpenConversation").at(0).At("Fields").Find("channel"));
    // Both screens get the same facts and player fields, whichever way the player reaches the
    // desk.
    for (const char* call : {"SupportDesk.OpenFaq", "SupportDesk.OpenConversation"}) {
        const Json request = ServiceCalls::Of(call).at(0);
        EXPECT_EQ(request.At("Facts").At("Username"), Json("Tom")) << call;
        EXPECT_EQ(request.At("Fields").At("player_name").Dump(), R"(["sl","Tom"])") << call;
    }

    // Each message has 1001 characters and must be stored in under 300. With the seventh added
    // below, seven were reported and five are kept.
    for (int i = 1; i <= 6; ++i)
        Support::StoreErrorMessage(std::string(1000, 'x') + ToText(i));
    EXPECT_LT(Player::GetLocalSaveData().ErrorMessages.front().size(), 300u);
    Support::StoreErrorMessage("7");
    // The list has to be saved as soon as a message is added, or this reload would lose the last
    // one.
    Player::LoadLocalData(); // as after a crash
    const std::vector<std::string>& errors = Player::GetLocalSaveData().ErrorMessages;
    ASSERT_EQ(errors.size(), 5u);
    EXPECT_TRUE(errors.front().ends_with("- 7")) << "the latest come first: " << errors.front();

    ServiceCalls::Forget();
    // Asks for a fresh login at the restart, and that has to log the player out at the desk first.
    BackendSession::ForceNewLogin = true;
    BackendSession::ReSync();
    EXPECT_EQ(ServiceCalls::Of("SupportDesk.LogOut").size(), 1u) << "it may be somebody else's house";
    Engine::Frame();
    LogIn();
    EXPECT_EQ(ServiceCalls::Of("SupportDesk.LogIn").size(), 1u) << "and whose it is, the desk learns";
}
