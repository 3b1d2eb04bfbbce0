/*
 * Drives the backend queue through refusals, lost answers, full disks, restarts and changes of
 * account, and checks what was sent, what was kept on disk and what the account holds afterwards.
 * The fixture connects itself as the game's service, so a request passes through its Call, is
 * noted there and goes on to the real test backend, where ordered faults strike. Tests order their
 * faults first, then report something and let engine time pass. Closing the dialog or killing the
 * game, followed by a login, plays the restart in which kept reports are sent again.
 */
#include "player/calls/LevelCalls.h"
#include "tests/session/GameTest.h"

#include <dlfcn.h>
#include <sys/statvfs.h>

// Read by the replacement below at every call. It outlives a single test, so whoever sets it has
// to clear it again.
static bool isDiskFull = false;
// A definition in the program itself is found before the one in the C library. RTLD_NEXT looks up
// the library's; a plain call by name would end up here again.
extern "C" int statvfs(const char* path, struct statvfs* disk) noexcept {
    const int result = reinterpret_cast<decltype(&statvfs)>(dlsym(RTLD_NEXT, "statvfs"))(path, disk);
    // Only the blocks open to ordinary users are zeroed. The result still says success, so the
    // caller sees a full disk and not a failed query.
    if (isDiskFull)
        disk->f_bavail = 0;
    return result;
}

using namespace ORVO;
using BackendQueue::Ask;
using BackendQueue::Report;

namespace {

// Notes down what reaches the backend, and when.
class QueueTest : public GameTest, public GameService {
protected:
    struct Sent {
        std::string Function;
        int Attempt;
        std::int64_t Id;
        double Time;
    };

    // The login comes before Connect, so that what it sends isn't noted in sent and doesn't shift
    // the counts in the tests.
    QueueTest() {
        LogIn();
        Engine::RunFor(1);
        GameBackend::Connect(this);
    }

    CallReply Call(const std::string& endpoint, const Json& arguments, const std::string& ticket) override {
        // Logins and other calls carry no function name and pass unnoted. The note is made before
        // the call is handed on, so attempts that fail or lose their answer are counted too.
        if (Calls::ExecuteFunction call = FunctionIn(arguments); !call.FunctionName.empty()) {
            auto mark = FromJson<Calls::ExecuteFunction::Mark>(call.FunctionParameter);
            sent.push_back({call.FunctionName, mark.Attempt, mark.Id, Clock::SinceStart() - begin});
        }
        return backend->Call(endpoint, arguments, ticket);
    }
    void FailNext(const std::string& name, const Fault& fault) override { backend->FailNext(name, fault); }
    // Orders the same fault for several calls in a row. With 0 it orders nothing, which the first
    // case of the table relies on.
    void FailNext(const std::string& name, const Fault& fault, int times) {
        while (times-- > 0)
            backend->FailNext(name, fault);
    }
    void OnDialog(const std::string&) override { ++dialogs; }

    // What would be sent again at the next start.
    static std::string KeptReports() {
        // Reports lie in two copies, so a text may turn up twice here. The result is good for
        // searching and for comparing with nothing, not for counting.
        std::string all;
        for (const std::string& file : Files::List(""))
            if (file.starts_with("Reports-"))
                all += Files::Read(file);
        return all;
    }

    std::vector<Sent> sent;
    // Start of the times in sent. Tests that leave it at 0 don't look at times.
    double begin = 0;
    int dialogs = 0;
};

using Calls::AddTutorialTag;
constexpr const char* Tag = AddTutorialTag::Name;

// The same backend seen from a second device: only the arguments are changed on the way, so a
// login gets another account. Built around the fixture, it keeps the notes and the ordered faults
// working. It holds a reference and must not outlive what it wraps.
struct OtherDevice : GameService {
    GameService& Real;
    explicit OtherDevice(GameService& real) : Real(real) {}
    CallReply Call(const std::string& endpoint, const Json& arguments, const std::string& ticket) override {
        return Real.Call(endpoint, OnAnotherDevice(endpoint, arguments), ticket);
    }
};

// The same, and important.
struct ImportantTag : AddTutorialTag {
    // Hides the inherited value. The name of the function is inherited unchanged, so faults
    // ordered for Tag strike this one as well.
    static constexpr bool Matters = true;
};
// The same, with an answer.
struct AskedTag : AddTutorialTag {
    using Answer = Calls::WithoutFields;
};

}

TEST_F(QueueTest, FailuresInPassingAreTriedAgain) {
    struct Case {
        const char* name;
        Fault fault;
        int times;
        // Due times of the attempts, counted from the report. The pauses grow by two seconds: 2,
        // 4, 6, 8 and 10 give 0, 2, 6, 12, 20, 30, and the sixth failure opens the dialog. A lost
        // answer is followed by the second attempt at 32, of which 2 are the first pause and 30
        // the wait for the answer.
        std::vector<int> sentAt; // seconds
        // Decides what becomes of a refused report: with somebody waiting, it is kept for the next
        // start, otherwise it is dropped. A function that failed for good is dropped even so.
        bool waiting;
        int dialogs;
        bool kept; // after the last failure
        // Without room to keep the report, the first failure already opens the dialog, where the
        // same fault would otherwise be tried again after 2 seconds.
        bool diskFull = false;
    };
    for (const Case& c : {
             Case{"never", {}, 0, {0}, false, 0, false},
             Case{"once", {.Code = 1123}, 1, {0, 2}, false, 0, false},
             Case{"for long", {.Code = 1123}, 6, {0, 2, 6, 12, 20, 30}, false, 1, true},
             Case{"the session has ended", {.Code = 1074}, 1, {0, 0}, false, 0, false},
             Case{"nobody knows the session", {.Code = 1100}, 1, {0, 0}, false, 0, false},
             Case{"the next one, too", {.Code = 1074}, 2, {0, 0}, false, 1, true},
             Case{"a code that is tried again before that", {.Code = 1473}, 2, {0, 2, 2}, false, 0, false},
             Case{"refused", {.Code = 1400}, 1, {0}, false, 1, false},
             Case{"refused, while somebody waits", {.Code = 1400}, 1, {0}, true, 1, true},
             Case{"the function failed in passing",
                  {.ExecutionError = "UnableToConnectToDatabase"},
                  2,
                  {0, 2, 6},
                  false,
                  0,
                  false},
             Case{"no room on the disk",
                  {.ExecutionError = "UnableToConnectToDatabase"},
                  1,
                  {0},
                  false,
                  1,
                  true,
                  true},
             Case{"the function failed", {.ExecutionError = "Broken"}, 1, {0}, true, 1, false},
             Case{"the answer got lost", {.Lost = true}, 1, {0, 32}, false, 0, false},
         }) {
        SCOPED_TRACE(c.name);
        sent.clear();
        dialogs = 0;
        begin = Clock::SinceStart();
        isDiskFull = c.diskFull;
        FailNext(Tag, c.fault, c.times);
        BackendQueue::WaitingForConnection = c.waiting;
        // The name of the case serves as the tag, so a case can't pass on what an earlier one has
        // stored.
        Player::Instance.AddSeenTutorial(c.name);
        // Longer than the latest attempt in the table, so that one too many would show up in the
        // count.
        Engine::RunFor(60);
        // Has to stop the test on a mismatch, as the loop below uses the same index for both
        // lists.
        ASSERT_EQ(sent.size(), c.sentAt.size());
        for (std::size_t i = 0; i < sent.size(); ++i) {
            EXPECT_NEAR(sent[i].Time, c.sentAt[i], 0.3);
            // Attempts count from 1 while the id stays the same, also across a new session: it is
            // one report sent again, not a new one.
            EXPECT_EQ(sent[i].Attempt, int(i) + 1);
            EXPECT_EQ(sent[i].Id, sent[0].Id);
        }
        isDiskFull = false;
        EXPECT_EQ(dialogs, c.dialogs);
        EXPECT_EQ(BackendQueue::IsQueueEmpty(), !c.kept);
        EXPECT_EQ(KeptReports().find(c.name) != std::string::npos, c.kept);
        // The restart sends what was kept, and leaves the next case with a running session and no
        // open dialog.
        if (dialogOpen) {
            CloseDialog();
            LogIn();
        }
        // Without a dialog the report got through at once; with one, only a kept report arrives,
        // after the login. Refused and not kept means it is missing for good.
        EXPECT_EQ(Stored().HasSeenTutorial(c.name), c.dialogs == 0 || c.kept);
        ExpectInStep();
    }
}

TEST_F(QueueTest, AfterTheRestartItIsTriedAsOftenAsBefore) {
    // Six failures use up the first run, as in the table above. The two left over strike after the
    // restart, where the count starts afresh and a second dialog must not appear.
    FailNext(Tag, {.Code = 1123}, 8);
    Report(AddTutorialTag{"late"});
    Engine::RunFor(60);
    CloseDialog();
    LogIn();
    EXPECT_EQ(dialogs, 1);
    EXPECT_TRUE(Stored().HasSeenTutorial("late"));
}

// A report that is refused for good must not stand between the player and the game for ever.
TEST_F(QueueTest, WhatIsRefusedAgainAfterTheRestartIsDropped) {
    // One refusal for the first run and one for the start after it. The second drops the whole
    // line, including the report behind, which was never refused itself.
    FailNext(Tag, {.Code = 1400}, 2);
    BackendQueue::WaitingForConnection = true;
    Report(AddTutorialTag{"refused"});
    Report(AddTutorialTag{"behind it"});
    Engine::RunFor(1);
    CloseDialog();
    Engine::RunFor(1);
    EXPECT_EQ(dialogs, 2);
    EXPECT_EQ(KeptReports(), "");
    CloseDialog();
    LogIn();
    EXPECT_FALSE(Stored().HasSeenTutorial("behind it"));
    ExpectInStep();
}

TEST_F(QueueTest, TwentyWaitAtMostUnlessItMatters) {
    GameBackend::FailNext(Tag, {.Delay = 5});
    // Tags 0 to 19 fill the line. The important one comes on top without a dialog, and tag 20 is
    // turned away. No frame runs in between, so the dialog comes from within Report.
    for (int i = 0; i < 20; ++i)
        Report(AddTutorialTag{"tag " + ToText(i)});
    Report(ImportantTag{{"important"}});
    EXPECT_EQ(dialogs, 0);
    Report(AddTutorialTag{"tag 20"});
    EXPECT_EQ(dialogs, 1);
    EXPECT_NE(dialogMessage.find("Too Many queued requests!"), std::string::npos);
    Report(AddTutorialTag{"the limit is lifted"});
    CloseDialog();
    LogIn();
    EXPECT_TRUE(Player::Instance.HasSeenTutorial("tag 19"));
    EXPECT_FALSE(Player::Instance.HasSeenTutorial("tag 20"));
    EXPECT_TRUE(Player::Instance.HasSeenTutorial("important"));
    EXPECT_TRUE(Player::Instance.HasSeenTutorial("the limit is lifted"));
    ASSERT_TRUE(Engine::RunUntil([] { return BackendQueue::IsQueueEmpty(); }, 20));
    // From 0 to 20 makes 21 reports, one more than the line takes. The second dialog shows that
    // the limit is back once the line has been empty.
    for (int i = 0; i <= 20; ++i)
        Report(AddTutorialTag{"later " + ToText(i)});
    EXPECT_EQ(dialogs, 2) << "until the line was empty";
}

TEST_F(QueueTest, EngineersHearWhatWentWrong) {
    FailNext(Tag, {.Code = 1400});
    BackendQueue::WaitingForConnection = true; // it waits for the restart
    // Drops the calls noted so far, so that exactly one error can be expected below.
    ServiceCalls::Forget();
    Report(AddTutorialTag{"refused"});
    Engine::RunFor(1);
    const std::vector<Json> errors = ServiceCalls::Of("Analytics.Short.playfab_error");
    ASSERT_EQ(errors.size(), 1u);
    EXPECT_EQ(errors[0].At("play_fab_id"), Json(BackendSession::PlayerId));
    // The values are JSON written into a text field and have to be parsed once more. The endpoint
    // is taken from the same event, so this checks that both places agree.
    const Json values = Json::ParseOrThrow(errors[0].At("error_values").AsText());
    EXPECT_EQ(values.Dump(), R"({"Error":1400,"ErrorMessage":"As ordered","ApiEndpoint":")" +
                                 errors[0].At("api_endpoint").AsText() + "\"}");
}

// Of what is still being added to, the latest counts.
TEST_F(QueueTest, WhatGrowsIsToldOnce) {
    // Both are gathered before anything is handed in, so the second replaces the first and only
    // one report goes out.
    for (const char* tag : {"first", "latest"})
        BackendQueue::Gather(AddTutorialTag{tag});
    BackendQueue::HandIn();
    ASSERT_TRUE(Engine::RunUntil([] { return BackendQueue::IsQueueEmpty(); }, 5));
    EXPECT_FALSE(Stored().HasSeenTutorial("first"));
    EXPECT_TRUE(Stored().HasSeenTutorial("latest"));

    Http::SetOffline(true);
    BackendQueue::Gather(AddTutorialTag{"so far"});
    // A direct report also takes the place of what was gathered before it, even when both have to
    // wait offline for the restart.
    Report(AddTutorialTag{"in the end"});
    KillAndRestart();
    Http::SetOffline(false);
    LogIn();
    // Nobody hands this one in: starting the session over has to do so, or it would be lost.
    BackendQueue::Gather(AddTutorialTag{"before the game starts over"});
    BackendSession::ReSync();
    Engine::Frame();
    LogIn();
    EXPECT_TRUE(Player::Instance.HasSeenTutorial("before the game starts over"));
    EXPECT_FALSE(Stored().HasSeenTutorial("so far"));
    EXPECT_TRUE(Stored().HasSeenTutorial("in the end"));
}

TEST_F(QueueTest, ALineMovesOnWhateverBecomesOfWhoAsked) {
    ExpectedErrors = 1;
    std::string order;
    Tracked stays;
    auto leaves = std::make_unique<Tracked>();
    Ask(AskedTag{{"a"}}, *leaves, [&](const AskedTag::Answer&) { order += "gone "; });
    Ask(AskedTag{{"b"}}, stays, [&](const AskedTag::Answer&) {
        order += "throws ";
        throw Error("As planned");
    });
    Ask(AskedTag{{"c"}}, stays, [&](const AskedTag::Answer&) { order += "answered"; });
    EXPECT_TRUE(order.empty());
    // Gone after asking but before the answer. The request is still sent, as the three notes show,
    // yet its callback must not run, and neither this nor the throwing one may hold up the third.
    leaves.reset();
    Engine::RunFor(1);
    EXPECT_EQ(order, "throws answered");
    ASSERT_EQ(sent.size(), 3u);
    EXPECT_LT(sent[0].Id, sent[1].Id); // also within a millisecond

    // The callback empties the very line it is called from and asks anew. The new request must
    // survive that and be answered.
    Ask(AskedTag{{"d"}}, stays, [&](const AskedTag::Answer&) {
        BackendQueue::ClearQueue();
        Ask(AskedTag{{"e"}}, stays, [&](const AskedTag::Answer&) { order += ", and in the next line"; });
    });
    Engine::RunFor(1);
    EXPECT_EQ(order, "throws answered, and in the next line");
}

// The player has seen how the level was won.
TEST_F(QueueTest, WhatWaitsOutlivesTheGame) {
    struct End {
        const char* name;
        Fault fault;
        bool offline;
        double after;
    };
    for (const End& end : {
             End{"killed at once", {}, false, 0},
             End{"killed at once, without a connection", {}, true, 0},
             End{"killed without a connection", {}, true, 5},
             End{"booked, and the answer got lost", {.Lost = true}, false, 5},
             End{"booked, and the answer takes its time", {.Delay = 20}, false, 5},
         }) {
        SCOPED_TRACE(end.name);
        // Read afresh in each round, since the round before has raised both.
        const int level = Player::Instance.CurrentLevel, coins = Player::Instance.Coins.GetRealValue();
        Http::SetOffline(end.offline);
        GameBackend::FailNext(Calls::LevelPlayed::Name, end.fault);
        BackendQueue::Report(Calls::WriteEvent{"how people play", {}});
        PlayLevel(true, 50);
        EXPECT_EQ(KeptReports().find("how people play"), std::string::npos) << "isn't worth a disk";
        Engine::RunFor(end.after);
        KillAndRestart();
        Http::SetOffline(false);
        LogIn();
        EXPECT_EQ(Player::Instance.CurrentLevel, level + 1);
        // Exactly 50 more: a win that was booked, whose answer never came and which is sent again
        // after the restart, must not bring 100.
        EXPECT_EQ(Player::Instance.Coins.GetRealValue(), coins + 50);
        ExpectInStep();
    }
}

// A disk that dies may cut either of the two.
TEST_F(QueueTest, OneSoundCopyOfWhatWaitsIsEnough) {
    for (std::size_t hit : {0, 1}) {
        SCOPED_TRACE(hit);
        // The tags differ between the rounds, so the second can't pass on what the first has
        // stored.
        const std::vector<std::string> tags = {"before " + ToText(int(hit)), "cut " + ToText(int(hit))};
        Http::SetOffline(true);
        for (const std::string& tag : tags)
            Player::Instance.AddSeenTutorial(tag);
        std::vector<std::string> copies;
        for (const std::string& file : Files::List(""))
            if (file.starts_with("Reports-"))
                copies.push_back(Engine::Options().DataFolder + "/" + file);
        ASSERT_EQ(copies.size(), 2u);
        // Cuts the end, where the latest report would suffer first. Each copy has its turn, and
        // both tags must still arrive.
        std::filesystem::resize_file(copies[hit], std::filesystem::file_size(copies[hit]) - 9);
        KillAndRestart();
        Http::SetOffline(false);
        LogIn();
        ExpectInStep();
        for (const std::string& tag : tags)
            EXPECT_TRUE(Stored().HasSeenTutorial(tag)) << tag;
        EXPECT_EQ(KeptReports(), "");
    }
}

// Of a line that can't be read, only that one is lost.
TEST_F(QueueTest, WhatIsDamagedInBothCopiesCostsNothingElse) {
    Http::SetOffline(true);
    for (const char* tag : {"damaged", "behind it"})
        Player::Instance.AddSeenTutorial(tag);
    for (const std::string& file : Files::List(""))
        if (file.starts_with("Reports-")) {
            std::string text = Files::Read(file);
            // One letter changes and the length stays the same. The line must be dropped, not
            // delivered as a tag spelled differently.
            text[text.find("damaged")] = 'D';
            std::ofstream(Engine::Options().DataFolder + "/" + file) << text;
        }
    KillAndRestart();
    Http::SetOffline(false);
    LogIn();
    ExpectInStep();
    EXPECT_EQ(Stored().TutorialTags, std::vector<std::string>{"behind it"});
}

// Another player of the same device: the reports of the first must not go to their account, and wait.
TEST_F(QueueTest, AnotherPlayersLoginLeavesTheReportsOfTheFirst) {
    std::string first = BackendSession::PlayerId;
    FailNext(Tag, {.Code = 1400});
    BackendQueue::WaitingForConnection = true;
    // Refused while somebody waits, so it is kept on disk under the first player.
    Player::Instance.AddSeenTutorial("waits for the restart");
    Engine::RunFor(1);
    OtherDevice other(*this);
    GameBackend::Connect(&other);
    BackendSession::ForceNewLogin = true;
    CloseDialog();
    LogIn();
    EXPECT_NE(BackendSession::PlayerId, first);
    EXPECT_TRUE(Player::Instance.TutorialTags.empty());
    // Still missing in the first account too: the report has neither gone astray nor been sent
    // under the wrong login.
    EXPECT_TRUE(backend->Stored(first).Player.TutorialTags.empty());
    Player::Instance.AddSeenTutorial("new");
    ExpectInStep();

    GameBackend::Connect(this);
    BackendSession::ForceNewLogin = true;
    CloseDialog();
    LogIn();
    EXPECT_EQ(BackendSession::PlayerId, first);
    EXPECT_EQ(Player::Instance.TutorialTags, std::vector<std::string>{"waits for the restart"});
}

// The session ends in the middle of the game, and the device opens another account by now.
TEST_F(QueueTest, NobodyPlaysOnInAnotherPlayersHouse) {
    const std::string first = BackendSession::PlayerId;
    Player::Instance.AddSeenTutorial("of the first");
    ExpectInStep();
    OtherDevice other(*this);
    GameBackend::Connect(&other);
    // For the same account this code means a new login and an immediate second attempt. Here that
    // login opens another account, so the game has to start over instead, without a dialog.
    FailNext(Tag, {.Code = 1074});
    Player::Instance.AddSeenTutorial("refused");
    ASSERT_TRUE(Engine::RunUntil([] { return !BackendSession::Synced; }, 5));
    LogIn();
    EXPECT_NE(BackendSession::PlayerId, first);
    EXPECT_TRUE(Player::Instance.TutorialTags.empty());
    ExpectInStep();
    EXPECT_EQ(dialogs, 0);
    // The wrapper ends with this scope, so the game must be connected to something else before
    // that.
    GameBackend::Connect(this);
}
