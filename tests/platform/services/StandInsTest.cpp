/*
 * Tests what answers in place of a store, adverts, a social network, notifications and the like on
 * a machine that has none of them. The tests ask through Get(), let virtual time pass and check
 * which callbacks came in which order. Use(nullptr) plays the end of the program: the next Get()
 * begins anew and knows only what was kept on disk. ServiceCalls and Log remember what was asked,
 * where nothing else would show it. Notices on the screen are answered by a button, a key or
 * simply by waiting.
 */
#include "platform/Controls.h"
#include "platform/Files.h"
#include "platform/Http.h"
#include "platform/Label.h"
#include "platform/Localisation.h"
#include "platform/services/Adverts.h"
#include "platform/services/Analytics.h"
#include "platform/services/Attribution.h"
#include "platform/services/Device.h"
#include "platform/services/GameBackend.h"
#include "platform/services/Notifications.h"
#include "platform/services/RemoteContent.h"
#include "platform/services/RemoteSettings.h"
#include "platform/services/ServiceCalls.h"
#include "platform/services/SocialNetwork.h"
#include "platform/services/Store.h"
#include "platform/services/SupportDesk.h"
#include "tests/platform/EngineTest.h"

#include "base/Clock.h"
#include "base/Text.h"

#include <chrono>
#include <filesystem>
#include <fstream>
#include <sys/wait.h>
#include <thread>

using namespace ORVO;

using StandInsTest = EngineTest;

TEST_F(StandInsTest, TheDeviceKeepsItsId) {
    std::string id = Device::Get().UniqueId();
    EXPECT_EQ(id.size(), 32u);
    Device::Use(nullptr);
    EXPECT_EQ(Device::Get().UniqueId(), id);

    // A damaged file is replaced, not repaired: the new id is another one and is written down at
    // once, with a line break behind it. The last text has an X among its digits.
    for (const char* damage : {"", "cut off", "a0a0", "Xa0a0a0a0a0a0a0a0a0a0a0a0a0a0a0a"}) {
        Files::Write("device-id", damage);
        Device::Use(nullptr);
        EXPECT_NE(Device::Get().UniqueId(), id);
        EXPECT_EQ(Device::Get().UniqueId() + "\n", Files::Read("device-id"));
    }

    // Without a place for it the game can be played all the same.
    Files::Delete("device-id");
    // What is written there is gone and reading gives nothing, so the id can only be kept in
    // memory. It must still be the same when asked twice.
    std::filesystem::create_symlink("/dev/null", Files::Folder() + "/device-id");
    Device::Use(nullptr);
    id = Device::Get().UniqueId();
    EXPECT_EQ(id.size(), 32u);
    EXPECT_EQ(Device::Get().UniqueId(), id);
}

TEST_F(StandInsTest, OnlyWebAddressesAreOpened) {
    ServiceCalls::Forget();
    // Only http and https pass, in capitals too. The others leave no trace among the calls.
    for (const char* address : {"", "file:///etc/passwd", "-h", "javascript:1",
                                "HTTPS://guesthouse.example/a", "http://guesthouse.example/b"})
        Device::Get().OpenAddress(address);
    EXPECT_EQ(ServiceCalls::Of("Device.OpenAddress"),
              (std::vector<Json>{"HTTPS://guesthouse.example/a", "http://guesthouse.example/b"}));
    EXPECT_TRUE(Log::Recent().back().ends_with("http://guesthouse.example/b\"")) << Log::Recent().back();
}

TEST_F(StandInsTest, BadWordsAreWholeWordsInAnyCase) {
    struct Case {
        const char* Text;
        bool Bad;
    };
    // A digit or "!" ends a word, so those count, while the same letters inside a longer name do
    // not. Capitals beyond ASCII have to match as well, but "ä" is not taken for "a".
    for (const Case& c : {Case{"", false},
                          {"Anna", false},
                          {"Cassandra", false},
                          {"you SHIT!", true},
                          {"shit", true},
                          {"Dick2", true},
                          {"a NAZI", true},
                          {"SCHEIẞE", true},
                          {"Näzi", false}})
        EXPECT_EQ(BadWords::Get().HasBadWord(c.Text), c.Bad) << c.Text;
}

namespace {

// Writes down what the store reports: "ready", the id of a product that was bought, or the id with
// the reason why not. The other fields hold the latest purchase only.
class Customer : public StoreListener {
public:
    void OnStoreInitialised() override { log.push_back("ready"); }
    void OnStoreFailed(const std::string& reason) override { log.push_back(reason); }
    bool OnBought(const StoreProduct& product) override {
        log.push_back(product.Id);
        transaction = product.TransactionId;
        player = product.Player;
        price = product.PriceText;
        return takes;
    }
    void OnPurchaseFailed(const StoreProduct& product, const std::string& reason) override {
        log.push_back(product.Id + " " + reason);
    }
    std::vector<std::string> log;
    std::string transaction, player, price;
    // The answer to OnBought. With true the purchase is settled; with false it stays open and is
    // reported again at the next start, until Confirm gets its transaction.
    bool takes = false;
};

}

TEST_F(StandInsTest, TheStoreSaysWhatIsBoughtForHowMuch) {
    Customer customer;
    Store::Get().Initialise({"orvo.coins_2", "orvo.coins_1"}, customer);
    Store::Get().Buy("orvo.coins_1", "me");
    // No frame has run since Buy, so the notice has to be there at once.
    const std::string text = Scenes::FindActive("TestNotice")->FindBelow("text")->Get<Label>()->Text();
    EXPECT_NE(text.find(Localisation::Translate("SHOP/TILE_COINS_1")), std::string::npos) << text;
    EXPECT_NE(text.find("1.99"), std::string::npos) << text;
    // The store reports to the customer, who is a local of this test, so the store goes first.
    Store::Use(nullptr);
}

TEST_F(StandInsTest, APurchaseIsReportedUntilItIsConfirmed) {
    Customer first;
    Store::Get().Initialise({"coins"}, first);
    Engine::RunFor(0.1);
    ASSERT_TRUE(Store::Get().Find("coins"));
    Store::Get().Buy("coins", "me");
    // Nobody presses anything here: within five seconds the notice is answered by itself, and the
    // purchase goes through.
    Engine::RunFor(5);
    EXPECT_EQ(first.log, (std::vector<std::string>{"ready", "coins"}));

    Store::Use(nullptr); // the game ends before it has confirmed it
    Customer second;
    Store::Get().Initialise({"coins"}, second);
    Engine::RunFor(0.1);
    EXPECT_EQ(second.log, (std::vector<std::string>{"ready", "coins"}));
    // The same transaction, not a second purchase. Once it is confirmed, the third start reports
    // nothing but "ready".
    EXPECT_EQ(second.transaction, first.transaction);
    Store::Get().Confirm(second.transaction);

    Store::Use(nullptr);
    Customer third;
    Store::Get().Initialise({"coins"}, third);
    Engine::RunFor(0.1);
    EXPECT_EQ(third.log, std::vector<std::string>{"ready"});
}

// Without a window the first button is pressed after a while; a test can be quicker.
static void PressLastButton() {
    Button& button = *Scenes::All<Button>(true).back();
    button.Clicked();
    button.Clicked(); // a second time does nothing
    Engine::Frame();
}

TEST_F(StandInsTest, WhatIsPaidIsNotPaidAgainByTheSamePlayer) {
    Store::Use(nullptr);
    Customer customer;
    Store::Get().Initialise({"coins", "gems"}, customer);
    // Nothing is confirmed in between. The second "coins" for "me" is therefore deferred, as the
    // first is still open; another product or another player is not held up by it.
    for (auto [product, player] :
         {std::pair{"coins", "me"}, {"coins", "me"}, {"gems", "me"}, {"coins", "you"}}) {
        Store::Get().Buy(product, player);
        Engine::RunFor(3);
    }
    EXPECT_EQ(customer.log, (std::vector<std::string>{"ready", "coins", "coins Deferred", "gems", "coins"}));
    // Each report has overwritten the transaction, so this settles the coins of "you". The coins
    // and gems of "me" stay open and come back after the restart.
    Store::Get().Confirm(customer.transaction); // of the last one
    Store::Use(nullptr);
    Customer next;
    Store::Get().Initialise({"coins", "gems"}, next);
    Engine::RunFor(0.1);
    EXPECT_EQ(next.log, (std::vector<std::string>{"ready", "coins", "gems"})) << "the others are still due";
    Store::Use(nullptr);
}

// The backend is out of reach just then.
TEST_F(StandInsTest, WhatIsPaidArrivesLater) {
    struct : GameService {
        CallReply Call(const std::string&, const Json&, const std::string&) override { return {}; }
        void Deliver(const Purchase&) override {
            // Fails three times, for 3, 2 and 1, and lets the fourth attempt through.
            if (troubles-- > 0)
                throw Error("Not now");
        }
        int troubles = 3;
    } backend;
    GameBackend::Connect(&backend);
    Store::Use(nullptr);
    Customer customer;
    customer.takes = true;
    Store::Get().Initialise({"coins"}, customer);
    Store::Get().Buy("coins", "me");
    Engine::RunFor(20);
    // Three attempts fail, but the customer hears of the delay once. The purchase itself is
    // reported when the backend has taken it.
    EXPECT_EQ(customer.log, (std::vector<std::string>{"ready", "coins Deferred", "coins"}));
    EXPECT_EQ(customer.player, "me");
    EXPECT_EQ(customer.price, Store::Get().Find("coins")->PriceText);
    Store::Use(nullptr);
    // The same customer listens again, so the log would end with "coins" if the purchase were
    // reported once more.
    Store::Get().Initialise({"coins"}, customer);
    Engine::RunFor(1);
    EXPECT_EQ(customer.log.back(), "ready") << "it is told once";
    Store::Use(nullptr);
    // The backend is a local of this test and must not stay connected when it is gone.
    GameBackend::Connect(nullptr);
}

TEST_F(StandInsTest, APurchaseCanBeCancelled) {
    Store::Use(nullptr);
    Customer customer;
    Store::Get().Initialise({"coins"}, customer);
    Store::Get().Buy("coins", "me");
    EXPECT_NE(Scenes::FindActive("text")->Get<Label>()->Text().find("0.99"), std::string::npos);
    // The store had no frame yet to become ready, so in the log this cancellation stands before
    // "ready".
    PressLastButton();
    Engine::RunFor(3);
    Store::Get().Buy("coins", "me");
    // Loading another scene must not take the notice away, or the purchase would stay without an
    // answer. Escape cancels it as the button does.
    Scenes::Register("garden", [] {}); // the question outlives the scene
    Scenes::Load("garden");
    Frames(2);
    Input::PressKey(Key::Escape);
    Engine::RunFor(3);
    EXPECT_EQ(customer.log,
              (std::vector<std::string>{"coins UserCancelled", "ready", "coins UserCancelled"}));
}

TEST_F(StandInsTest, NothingIsTakenWhereNothingCanBeDelivered) {
    // A file that cannot be read is moved aside as store.json.damaged, and the store begins with
    // no open purchases instead of failing.
    Files::Write("store.json", "[{\"Product\":"); // cut off
    Store::Use(nullptr);
    Customer customer;
    Store::Get().Initialise({"coins"}, customer);
    Engine::RunFor(0.1);
    EXPECT_TRUE(Files::Exists("store.json.damaged"));
    Http::SetOffline(true);
    Store::Get().Buy("coins", "me");
    Engine::RunFor(3);
    Http::SetOffline(false);
    Store::Get().Buy("coins", "me");
    Engine::RunFor(3);
    EXPECT_EQ(customer.log, (std::vector<std::string>{"ready", "coins NetworkUnavailable", "coins"}));
    // The store knows only what Initialise was given, so asking to buy anything else does not even
    // bring up a notice.
    EXPECT_FALSE(Store::Get().Find("diamonds"));
    Localisation::SetLanguage("de", false);
    EXPECT_NE(Store::Get().Find("coins")->PriceText.find("0,99"), std::string::npos);
    Localisation::SetLanguage("en", false);
    Store::Get().Buy("diamonds", "me");
    EXPECT_FALSE(Scenes::FindActive("TestNotice"));
    // An open purchase of the same product would only be deferred. With it settled, the next one
    // gets as far as being written down.
    Store::Get().Confirm(customer.transaction);
    Files::Delete("store.json");
    // What is written to /dev/null cannot be read again. A purchase that would be forgotten at the
    // end of the program must not be taken, so the store says "Unavailable".
    std::filesystem::create_symlink("/dev/null", Files::Folder() + "/store.json"); // nothing can be kept
    ExpectedErrors = 1;
    Store::Get().Buy("coins", "me");
    Engine::RunFor(3);
    EXPECT_EQ(customer.log.back(), "coins Unavailable");
    Store::Use(nullptr);
}

TEST_F(StandInsTest, AnAdvertPaysOnlyWhoWatchesIt) {
    Tracked owner;
    std::string events;
    // The first lets the advert run out and close by itself. The second presses the key after 1 +
    // 1 + 4.5 seconds, when the reward is already earned. The third closes it after two seconds
    // and earns nothing, but Closed comes all the same.
    for (const std::string who : {"waits", "presses the back key afterwards", "leaves"}) {
        std::unique_ptr<RewardedAdvert> advert = Adverts::Get().Make("level won");
        advert->Opening.Add(owner, [&] { events += "opening "; });
        advert->Earned.Add(owner, [&] { events += "earned "; });
        advert->Closed.Add(owner, [&] { events += "closed; "; });
        EXPECT_FALSE(advert->IsLoaded());
        advert->Load();
        Engine::Frame();
        advert->Show();
        Engine::RunFor(1);
        // Compares what stands on the screen with the translated term; the 6 is what the countdown
        // shows after one second, and a second later it is 5.
        auto says = [](const char* object, const char* term) {
            const std::string text = Scenes::FindActive(object)->GetInChildren<Label>()->Text();
            EXPECT_EQ(text, Format(Localisation::Translate(term), 6));
        };
        says("countdown", "STAND_IN/ADVERT_REWARD");
        says("mark", "STAND_IN/ADVERT_MARK");
        says("button", "STAND_IN/CLOSE");
        Engine::RunFor(1);
        EXPECT_EQ(Scenes::FindActive("countdown")->Get<Label>()->Text(),
                  Format(Localisation::Translate("STAND_IN/ADVERT_REWARD"), 5));
        EXPECT_GT(Scenes::FindActive("shade")->Rect()->Size().X, 1920) << "the game lies in its shade";
        if (who == "leaves") {
            PressLastButton();
        } else if (who != "waits") {
            Engine::RunFor(4.5);
            Input::PressKey(Key::Escape);
        }
        Engine::RunFor(10);
    }
    EXPECT_EQ(events, "opening earned closed; opening earned closed; opening closed; ");

    std::unique_ptr<RewardedAdvert> advert = Adverts::Get().Make("level won");
    int failed = 0;
    advert->FailedToShow.Add(owner, [&](const std::string&) { ++failed; });
    // Showing what is not loaded does not throw. It is reported by FailedToShow, once, within two
    // frames.
    advert->Show();
    Frames(2);
    EXPECT_EQ(failed, 1) << "it has to be loaded first";
    advert->Load();
    Frames(2);
    advert->Show();
    // No frame has run since Show: the advert is used up as soon as it is shown.
    EXPECT_FALSE(advert->IsLoaded()) << "and again for each time";
}

TEST_F(StandInsTest, TheSocialLoginOutlivesTheProgram) {
    SocialNetwork::Use(nullptr); // whoever was in it before
    Tracked owner;
    std::vector<SocialNetwork::Outcome> outcomes;
    std::string reasons;
    auto logIn = [&] {
        SocialNetwork::Get().LogIn(&owner, {"public_profile"},
                                   [&](SocialNetwork::Outcome outcome, const std::string& reason) {
                                       outcomes.push_back(outcome);
                                       reasons += reason;
                                   });
        Engine::Frame();
    };
    using enum SocialNetwork::Outcome;
    // Choose settles beforehand how the next login will end, so failure and cancelling can be
    // tested without anybody pressing a button.
    SocialNetwork::Get().Choose(Failed, 0);
    logIn();
    // Taking the text out leaves it empty, so the last check of the reasons covers only what comes
    // after the failed login.
    EXPECT_EQ(std::exchange(reasons, ""), "The login failed");
    SocialNetwork::Get().Choose(Cancelled, 0);
    logIn();
    EXPECT_FALSE(SocialNetwork::Get().IsLoggedIn());
    SocialNetwork::Get().Choose(Success, 0);
    logIn();
    // A successful login first shows a notice, so after one frame only the two earlier outcomes
    // are there. The third comes when its button has been pressed.
    EXPECT_EQ(outcomes.size(), 2u) << "first one reads what this network is";
    Engine::RunFor(1);
    PressLastButton();
    Engine::RunFor(1);
    EXPECT_EQ(outcomes, (std::vector{Failed, Cancelled, Success}));
    EXPECT_EQ(reasons, "");

    std::string id = SocialNetwork::Get().CurrentToken().UserId;
    EXPECT_FALSE(id.empty());
    // The new object has not logged in itself, so the token must have been kept on disk.
    SocialNetwork::Use(nullptr);
    EXPECT_EQ(SocialNetwork::Get().CurrentToken().UserId, id);
    bool hasFace = false;
    SocialNetwork::Get().Picture(&owner, id, [&](const std::string& png) { hasFace = !png.empty(); });
    Engine::Frame();
    EXPECT_TRUE(hasFace);
    SocialNetwork::Get().LogOut();
    EXPECT_EQ(SocialNetwork::Get().CurrentToken().Text, "") << "nobody else gets it";
    // The notice is shown for the first login only, so this one is done after a single frame. It
    // leads to the same person as before, not to a new one.
    logIn();
    EXPECT_FALSE(Scenes::FindActive("TestNotice")) << "it has been read";
    EXPECT_EQ(SocialNetwork::Get().CurrentToken().UserId, id);
    SocialNetwork::Get().LogOut();
    // Logging out has to be kept as well, or the next start would bring the old login back.
    SocialNetwork::Use(nullptr);
    EXPECT_FALSE(SocialNetwork::Get().IsLoggedIn());
}

TEST_F(StandInsTest, ComingBackAfterANotificationHasOpenedIt) {
    Notifications& notifications = Notifications::Get();
    // Time is in milliseconds, while Advance counts seconds: 5000 is due within the 10 seconds
    // below, 60000 is not.
    notifications.Send("default", {.Time = Clock::Utc() + 5000, .Title = "Soon"});
    notifications.Send("default", {.Time = Clock::Utc() + 60000, .Title = "Later"});
    EXPECT_FALSE(notifications.OpenedWith());
    Clock::Advance(10);
    ASSERT_TRUE(notifications.OpenedWith());
    EXPECT_EQ(notifications.OpenedWith()->Title, "Soon");
    Clock::Advance(60);
    // Seen from the start of the test it is now second 70. This one was due at -20 and "Later" at
    // 60, so "Later" counts although it was sent before: the time decides, not the order of
    // sending.
    notifications.Send("default", {.Time = Clock::Utc() - 90000, .Title = "Long ago"});
    EXPECT_EQ(notifications.OpenedWith()->Title, "Later") << "the last one";
    notifications.Send("default", {.Time = Clock::Utc() + 5000, .Title = "Tomorrow"});
    // Removes those that are due. "Tomorrow", due in five seconds, stays scheduled.
    notifications.CancelShown();
    EXPECT_FALSE(notifications.OpenedWith());
    EXPECT_EQ(notifications.Scheduled().size(), 1u);
    Clock::Advance(10);
    notifications.Send("default", {.Time = Clock::Utc() + 5000, .Title = "In a week"});
    // The other way round: it removes those still to come. "Tomorrow" has become due by now and
    // stays in the list.
    notifications.CancelScheduled();
    ASSERT_EQ(notifications.Scheduled().size(), 1u);
    EXPECT_EQ(notifications.Scheduled()[0].Title, "Tomorrow") << "it has been shown";
}

// The desktop shows them while nobody plays, each once.
TEST_F(StandInsTest, WhatIsDueIsShownByTheDesktop) {
    const std::string folder = Files::Folder(), path = std::getenv("PATH");
    // Plays the desktop's own program: found first in PATH, it adds its arguments as one line to
    // the file "shown".
    std::ofstream(folder + "/notify-send") << "#!/bin/sh\necho \"$@\" >> " << folder << "/shown\n";
    std::filesystem::permissions(folder + "/notify-send", std::filesystem::perms::owner_all);
    setenv("PATH", (folder + ":" + path).c_str(), 1);
    // The program runs on its own in real time, so virtual time does not help here and the file is
    // read again and again, up to 10,000 times. It has to end with the text, so a half-written
    // line does not count. When time runs out, the result is a text that says what was missing.
    auto waitFor = [&](const std::string& text) {
        for (int i = 0; i < 10000; ++i) {
            if (const std::string shown = Files::Exists("shown") ? Files::Read("shown") : "";
                shown.ends_with(text))
                return shown;
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        return "never " + text;
    };
    Notifications::Use(nullptr);
    ServiceCalls::Forget();
    Notifications& notifications = Notifications::Get();
    notifications.Send("default", {.Time = Clock::Utc() + 5000, .Title = "Lives", .Text = "They are full"});
    notifications.Send("default", {.Time = Clock::Utc() + 60000, .Title = "Guests", .Text = "--They wait"});
    // Nothing is due yet, so this must show nothing. After 10 seconds the first is due, after 70
    // the second, and the first must not be shown again with it.
    Engine::Waiting().Raise();
    Clock::Advance(10);
    Engine::Waiting().Raise();
    waitFor("Lives They are full\n");
    siginfo_t ended;
    // Waits until the first program has ended, but WNOWAIT leaves it to be collected by the game.
    // Otherwise the check at the end would prove nothing.
    waitid(P_ALL, 0, &ended, WEXITED | WNOWAIT);
    Clock::Advance(60);
    Engine::Waiting().Raise();
    EXPECT_EQ(ServiceCalls::Of("Notifications.Send").size(), 2u);
    // The "--" in front says that no options follow. Without it a text like "--They wait" would be
    // taken for one.
    EXPECT_EQ(waitFor("wait\n"), "-- Lives They are full\n-- Guests --They wait\n");
    // The program of the second notification is still there to be collected. After it there must
    // be none, so the game has collected the first one itself.
    EXPECT_GT(waitpid(-1, nullptr, 0), 0);
    EXPECT_EQ(waitpid(-1, nullptr, 0), -1) << "a long game leaves no dead processes behind";
    setenv("PATH", path.c_str(), 1);
    Notifications::Use(nullptr);
}

TEST_F(StandInsTest, ALinkArrivesOnceAsAppOpenData) {
    Tracked owner;
    std::vector<std::string> opened;
    Attribution::SetLink("https://guesthouse.example/?frpid=7");
    // The second start must not bring the same link again.
    for (int i = 0; i < 2; ++i) {
        Attribution::Get().Start(&owner,
                                 {.AppOpen = [&](const std::string& json) { opened.push_back(json); }});
        Engine::Frame();
    }
    EXPECT_EQ(opened, std::vector<std::string>{R"({"link":"https://guesthouse.example/?frpid=7"})"});
    // This one arrives without a new start. Start was called twice, yet it comes once: two in all.
    Attribution::SetLink("a://b?frpid=8"); // a second start, while the game runs
    Engine::RunFor(1.5);
    EXPECT_EQ(opened.size(), 2u);
}

// A folder stands for the server: what is asked of it, and what comes of that.
TEST_F(StandInsTest, ContentIsFetchedOnceAndAgainWhenItHasChanged) {
    const std::string server = Files::Folder() + "/server";
    auto put = [&](const std::string& file, const std::string& text) {
        std::filesystem::create_directories(std::filesystem::path(server + "/" + file).parent_path());
        std::ofstream(server + "/" + file) << text;
    };
    // A folder on the server is a package, and "leaves" is the address of leaves.json, in a
    // subfolder as well. The name occurs in two packages, and the one in autumn counts. Folders
    // that begin with a dot and files beside the packages are no content.
    put("autumn/leaves.json", "{\"leaves\":7}");
    put("autumn/more/rain.json", "wet");
    put("winter/snow.json", "cold");
    put("winter/leaves.json", "none, and never asked for");
    put(".hidden/secret.json", "?");
    put("read me.txt", "beside the packages");
    const std::unique_ptr<RemoteContent> content = RemoteContent::From(server);
    Tracked owner;
    bool isReady = false;
    content->Initialise(&owner, [&](bool is) { isReady = is; });
    Frames();
    EXPECT_TRUE(isReady);
    std::string text;
    auto tell = [&](const std::string& what) { text += " " + what; };
    // Asks for the size first, as the download would make it 0, and then notes each step of the
    // progress and how it ended.
    auto ask = [&](const std::string& label) {
        text += label + ":";
        content->SizeOf(&owner, label,
                        [&](auto bytes) { tell(bytes ? ToText(*bytes) + " bytes" : "unknown"); });
        Frames();
        content->Download(
            &owner, label, [&](float part) { tell(Fixed(part, 2)); },
            [&](bool fetched) { tell(fetched ? "fetched" : "failed"); });
        Frames(6);
        text += "\n";
    };
    for (const char* label : {"autumn", "autumn", "default", "spring"})
        ask(label);
    put("autumn/leaves.json", "{\"leaves\":8}");
    // Content that was changed on this side is fetched again too. The picture was not on the
    // server, and the diary lies outside the content folder, where an address must not reach.
    Files::Write("content/snow.json", "melted");
    Files::Write("content/sun.png", "round");
    Files::Write("diary.json", "private");
    ask("default");
    for (const char* address :
         {"leaves", "rain", "sun.png", "more", "../diary", RemoteContent::LabelsConfig}) {
        text += std::string(address) + ":";
        content->Load(&owner, address, tell);
        Frames();
        text += "\n";
    }
    // Autumn has 12 + 3 bytes in two files, so each is half of the way; the second time nothing is
    // left to fetch. "default" means all packages, where only the 4 bytes of snow.json are new.
    // Later it is 12 + 4: the leaves have changed on the server and the snow here. A folder or an
    // address that leads out of the content gives an empty text.
    EXPECT_EQ(text, R"(autumn: 15 bytes 0.50 1.00 fetched
autumn: 0 bytes fetched
default: 4 bytes 1.00 fetched
spring: unknown failed
default: 16 bytes 0.50 1.00 fetched
leaves: {"leaves":8}
rain: wet
sun.png: round
more: 
../diary: 
AddressablesLabelsConfig: {"Labels":["autumn","winter"]}
)");
    EXPECT_FALSE(RemoteContent::MakeStandIn()->HasServer());
    // One for each address above, found or not.
    EXPECT_EQ(ServiceCalls::Of("RemoteContent.Load").size(), 6u);
    content->SizeOf(&owner, "summer", [](auto) {});
    EXPECT_TRUE(Log::Recent().back().ends_with("Remote content: The server has no \"summer\""));
}

// Each as somebody would who has no such service at hand.
TEST_F(StandInsTest, TheOthersAnswerWhateverTheyAreAsked) {
    Tracked owner;
    std::string text;
    auto tell = [&](const std::string& what) { text += what + "; "; };
    auto yes = [&](bool is) { tell(is ? "yes" : "no"); };
    AppleSignIn::Get().SignIn(&owner, [&](const AppleSignIn::Result& result) {
        tell(ToText(result.ErrorCode) + " " + result.ErrorText + result.UserId);
    });
    RemoteSettings::Get().Check(&owner, yes);
    RemoteSettings::Get().Fetch(&owner, yes);
    RemoteSettings::Get().Activate(&owner, yes);
    SupportDesk::Get().UnreadCount(&owner, tell);
    Attribution::Get().Start(&owner, {.StoreLink = tell});
    Attribution::Get().MakeStoreLink("https://guesthouse.example/get");
    Device::Get().AdvertisingId(&owner, tell);
    SocialNetwork::Get().Picture(&owner, "nobody", [&](const std::string& png) { yes(!png.empty()); });
    SocialNetwork::Get().Initialise(&owner, [&] { yes(SocialNetwork::Get().IsInitialised()); });
    SocialNetwork::Get().RequestFriends(
        &owner, "Come!", "", [&](bool sent, const std::vector<std::string>& to) { yes(sent && to.empty()); });
    // Closed is called when the notice has been read, not when the conversation opens, so it is
    // missing from the first answers and comes within the two seconds further down.
    SupportDesk::Get().Install(&owner, {.Closed = [&] { tell("back in the game"); }});
    SupportDesk::Get().OpenConversation({});
    Device::Get().Share("", "", "https://guesthouse.example/me");
    EXPECT_EQ(Input::CopiedText(), "https://guesthouse.example/me");
    EXPECT_EQ(text, "") << "never at once";
    Frames();
    // In the order of the calls above. The empty one is the advertising id, and the only "no" is
    // the picture of somebody who does not exist.
    EXPECT_EQ(text, "1000 Not supported on this machine; yes; yes; yes; 0; "
                    "https://guesthouse.example/get?from=game; ; no; yes; yes; ");
    text.clear();
    Engine::RunFor(2); // somebody reads the notices
    EXPECT_EQ(text, "back in the game; ");
    {
        Tracked gone;
        SupportDesk::Get().Install(&gone, {.Closed = [] { ADD_FAILURE() << "nobody is there"; }});
        SupportDesk::Get().OpenConversation({});
    }
    Engine::RunFor(2);
    // From here on only the calls are checked, so those made so far have to go.
    ServiceCalls::Forget();
    Analytics::Get().Event("won", Json::Object{{"level", 3}});
    Analytics::Get().ShortEvent("won", Json::Object{{"l", 3}});
    CrashReporter::Get().Log("level 7 begins");
    EXPECT_EQ(Log::Recent().back(), "level 7 begins");
    CrashReporter::Get().SetKey("scene", "World");
    SupportDesk::Get().LogIn("7", "Anna", "anna@guesthouse.example");
    Attribution::Get().Event("Bought", R"({"price":2})");
    SocialNetwork::Get().LogIn(&owner, {"email", "friends"},
                               [](SocialNetwork::Outcome, const std::string&) {});
    SocialNetwork::Get().LogOut();
    Adverts::Get().SetConsent(true);
    Adverts::Get().OpenTestSuite();
    Notifications::Get().MakeChannel("guests", "Guests", "Who has come");
    SupportDesk::Get().OpenFaq({});
    text.clear();
    for (const ServiceCalls::Entry& call : ServiceCalls::All())
        tell(call.Call + " " + call.Details.Dump());
    // The text given to CrashReporter's Log went to the log and is not listed here. The login at
    // the support desk shows only the id, neither the name nor the mail address.
    EXPECT_EQ(
        text,
        R"(Analytics.won {"level":3}; Analytics.Short.won {"l":3}; CrashReporter.scene "World"; )"
        R"(SupportDesk.LogIn "7"; Attribution.Bought "{\"price\":2}"; )"
        R"(SocialNetwork.LogIn "email,friends"; SocialNetwork.LogOut null; Adverts.SetConsent true; )"
        R"(Adverts.OpenTestSuite null; Notifications.MakeChannel "guests"; SupportDesk.OpenFaq null; )");
}
