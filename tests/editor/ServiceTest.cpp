/*
 * Runs the editor's client against a real LevelService in the same process, so that both ends of
 * the protocol are tested together. A request to LevelServiceHost goes to whatever handler
 * Http::Serve was given last; tests put their own in front to refuse or to spoil answers. Answers
 * come while frames run, so a test makes its call, lets some frames pass and then looks at the
 * outcome, at the shared EditorSession or at the files.
 */
#include "editor/service/LevelMappingNetworkService.h"

#include "backend/levels/LevelService.h"
#include "platform/Files.h"
#include "tests/KeptText.h"
#include "tests/backend/BackendFixture.h"
#include "tests/platform/EngineTest.h"

using namespace ORVO;
using namespace ORVO::LevelEditor;

// The editor's line to the service, with the service at its other end.
class ServiceTest : public EngineTest {
protected:
    ServiceTest() {
        // The tests change and rename levels, so they work on a copy. The path is relative: the
        // tests have to be started where it can be found.
        std::filesystem::copy("tests/backend/levels", folder / "levels");
        service = std::make_unique<LevelService>(
            LevelService::Settings{folder / "service", folder / "levels", "", {}});
        Http::Serve(LevelServiceHost, service->Requests());
        // Cookies and session are shared by the whole process, so what an earlier test left has to
        // go before the login.
        Http::ClearCookies();
        EditorSession::Instance = {};
        client.LoginUser(
            owner, "designer", service->AddFirstDesigner("designer"),
            [this](std::vector<std::string> given) { roles = given; }, [](auto&) { FAIL(); });
        Frames(3);
        EXPECT_EQ(roles.size(), 3u);
    }
    // The handler refers to the service, and members are destroyed after this body, so it is taken
    // away while the service still lives.
    ~ServiceTest() override { Http::Serve(LevelServiceHost, nullptr); }

    // What came of it; "" when it was done.
    template<class Call> std::string ResultOf(Call call) {
        // Stays as it is when the callback never comes, which the test of the ended session relies
        // on. What a call hands over besides the outcome is ignored here.
        std::string result = "no answer";
        call([&](const LevelMappingNetworkService::Outcome& outcome, auto&&...) {
            result = outcome.Done ? "" : outcome.Reason;
        });
        Frames(20);
        return result;
    }
    std::string SaveTests(const std::vector<LevelMappingAbTest>& tests) {
        return ResultOf([&](auto done) { client.SaveLevelMappingAbTests(owner, tests, done); });
    }

    // The order counts, as members are destroyed from the last to the first: the owner of the
    // calls goes first, then the client, then the service, and last the folder that it works in.
    TemporaryFolder folder;
    std::unique_ptr<LevelService> service;
    LevelMappingNetworkService client;
    std::vector<std::string> roles;
    Tracked owner;
};

TEST_F(ServiceTest, TestsAreNotWipedByWhoHasntSeenThem) {
    // Nothing has been loaded yet, so even an empty list is refused: it could wipe tests that this
    // client doesn't know of.
    EXPECT_NE(SaveTests({}), "");
    auto load = [this] {
        return ResultOf([this](auto done) { client.LoadLevelMappingAbTests(owner, done); });
    };
    EXPECT_EQ(load(), "");
    EXPECT_EQ(SaveTests({{"Spring", 12, {{{{3, "level_0002"}}}}}}), "");
    // There is no load between the two saves, so the client has to keep up with what it has saved
    // itself.
    EXPECT_EQ(SaveTests({{"Spring", 12, {}}, {"Summer", 13, {}}}), "") << "one's own changes are known";
    std::vector<LevelMappingAbTest> read;
    client.LoadLevelMappingAbTests(owner, [&](const auto&, auto tests) { read = tests; });
    Frames(3);
    ASSERT_EQ(read.size(), 2u);
    EXPECT_EQ(read[1].AbTestName, "Summer");
}

TEST_F(ServiceTest, SlotsAndNewNamesComeBack) {
    auto load = [this] {
        return ResultOf([this](auto done) { client.LoadLevelsForLevelEditor(owner, done); });
    };
    ASSERT_EQ(load(), "");
    LevelCatalog& catalog = EditorSession::Instance.Catalog;
    EXPECT_EQ(
        ResultOf([&](auto done) {
            // A slot is called by its place in this order, counted from 0: the two "Empty" entries
            // become Empty_1 and Empty_3. The plan saved next is for the second of them.
            client.SaveLevelMappingToServer(owner, {"level_0001", "Empty", "level_0003", "Empty"}, done);
        }),
        "");
    EXPECT_EQ(ResultOf([&](auto done) {
                  client.SaveEmptyLevelSlotToServer(owner, {"Empty_3", 25, {"Honey"}}, done);
              }),
              "");
    LevelViewEditor renamed = *catalog.Find(Environment::Development, "level_0003");
    // The name stands in two places, and both have to change. The lambda below holds a reference
    // and copies the level at each call, so it sends the name that is set last.
    renamed.id = renamed.definition.Id = "a/b"; // no name for a level
    auto rename = [&] {
        return ResultOf([&](auto done) {
            client.RenameLevel(owner, std::make_shared<LevelViewEditor>(renamed), "level_0003", renamed.id,
                               done);
        });
    };
    EXPECT_NE(rename(), "");
    // Percent sign and ampersand mean something in an address, the quotation mark does in JSON, so
    // this name comes through whole only if it is escaped on its way.
    renamed.id = renamed.definition.Id = "50% & 6\" more ]}?";
    EXPECT_EQ(rename(), "");
    // Loaded again, so that the checks are about what the service has kept and not about what the
    // client remembers.
    ASSERT_EQ(load(), "");
    EXPECT_TRUE(catalog.Find(Environment::Development, "50% & 6\" more ]}?"));
    EXPECT_FALSE(catalog.Find(Environment::Development, "level_0003"));
    EXPECT_EQ(catalog.EmptyLevelSlots.at("Empty_1"), nullptr) << "nobody has planned it yet";
    EXPECT_EQ(catalog.EmptyLevelSlots.at("Empty_3")->mechanics, std::vector<std::string>{"Honey"});
}

// What two designers have done to a level can leave it in both places. A draft of that name is its own.
TEST_F(ServiceTest, AnOldLevelIsNoneOfTheOthers) {
    const LevelFolder game(folder / "levels");
    // The file in the levels folder itself stays, so the level now lies in three places. The
    // retired one hides that of Development, while the one in the playground is listed beside it.
    for (const RecordFolder* levels : {&game.Retired, &game.Playground})
        levels->Write("level_0002", *game.Read("level_0002"));
    ASSERT_EQ(ResultOf([this](auto done) { client.LoadLevelsForLevelEditor(owner, done); }), "");
    const LevelCatalog& catalog = EditorSession::Instance.Catalog;
    EXPECT_TRUE(catalog.Find(Environment::Old, "level_0002"));
    EXPECT_FALSE(catalog.Find(Environment::Development, "level_0002"));
    EXPECT_TRUE(catalog.Find(Environment::Playground, "level_0002"));
    EXPECT_TRUE(catalog.Find(Environment::Development, "level_0003"));
}

TEST_F(ServiceTest, TheLevelsCanBeCopiedIntoTheGamesFolder) {
    // A mark in the log: if it is still the last line at the end, the copying has said nothing.
    Log::Write("the levels are copied");
    bool done = false;
    client.UpdateLevelMappingFromServer(owner, [&] { done = true; });
    Frames(20);
    EXPECT_TRUE(done);
    const Json order = Json::ParseOrThrow(Files::Read("Levels/LevelMapping.json"));
    ASSERT_EQ(order.At("levelMappings").Items().size(), 3u);
    // Each entry of the order needs its own file beside it, and the file has to carry the same id.
    for (const Json& level : order.At("levelMappings").Items()) {
        const std::string id = level.At("id").AsText();
        EXPECT_EQ(Json::ParseOrThrow(Files::Read("Levels/" + id + ".json")).At("Id").AsText(), id);
    }
    EXPECT_EQ(Log::Recent().back(), "the levels are copied") << "there is nothing to say of it";
}

// Half of them would be worse than the old ones.
TEST_F(ServiceTest, ACopyThatFailsLeavesWhatIsThere) {
    Files::MakeFolder("Levels");
    // This isn't JSON, so it can't be mistaken for something that was copied.
    Files::Write("Levels/LevelMapping.json", "as it was");
    // First the order is refused and then the levels themselves. Both times the callback has to
    // come, the reason given by the service has to reach the log, and no level may be written.
    for (const char* refused : {"levelmapping", "leveldefinition"}) {
        Http::Serve(LevelServiceHost, [this, refused](const HttpRequest& request) {
            const bool refuses = request.Address.find(refused) != std::string::npos;
            return refuses ? HttpResponse{503, {}, Format(R"({"message": "No {0}"})", refused)}
                           : service->Requests()(request);
        });
        bool done = false;
        client.UpdateLevelMappingFromServer(owner, [&] { done = true; });
        Frames(20);
        EXPECT_TRUE(done) << "nobody waits for ever";
        EXPECT_NE(Join(Log::Recent(), "\n").find(Format("can't be copied: No {0}", refused)),
                  std::string::npos);
        EXPECT_FALSE(Files::Exists("Levels/level_0001.json"));
        if (refused == std::string("levelmapping")) {
            EXPECT_EQ(Files::Read("Levels/LevelMapping.json"), "as it was");
        }
    }
}

TEST_F(ServiceTest, ALevelThatIsNoneKeepsTheOthersFromBeingLost) {
    for (auto [level, said] :
         {std::pair{R"({"id": "none", "definition": 7},)", "nonsense"},
          {R"({"id": "twin", "definition": {}},{"id": "twin", "definition": {}},)", "two levels \"twin\""}}) {
        Http::Serve(LevelServiceHost, [this, level = level](const HttpRequest& request) {
            HttpResponse answer = service->Requests()(request);
            // The text that is searched for has 9 characters, so 8 behind its start is just before
            // the first level's brace. What is inserted ends with a comma and so becomes the first
            // entries of the list. Answers without such a list pass unchanged.
            if (const std::size_t levels = answer.Body.find("\"data\":[{"); levels != answer.Body.npos)
                answer.Body.insert(levels + 8, level);
            return answer;
        });
        const std::string result =
            ResultOf([this](auto done) { client.LoadLevelsForLevelEditor(owner, done); });
        EXPECT_NE(result.find(said), std::string::npos) << result;
        EXPECT_TRUE(EditorSession::Instance.Catalog.Levels.empty()) << "and nobody saves over them";
    }
}

// What each call makes of what isn't the answer that it hoped for. None of them changes what is known here.
TEST_F(ServiceTest, EachCallKnowsARefusal) {
    ASSERT_EQ(ResultOf([this](auto done) { client.LoadLevelsForLevelEditor(owner, done); }), "");
    LevelCatalog& catalog = EditorSession::Instance.Catalog;
    const LevelPtr level = catalog.Find(Environment::Development, "level_0002");
    // SaveCopy is called for this name below, so there has to be an entry for it.
    catalog.CopiesToSave = {{"level_0003", nullptr}};
    using Callback = LevelMappingNetworkService::Callback;
    // All calls are brought to one form that takes an outcome alone, so that one loop can go
    // through them. Those that also hand over what they have read get a small callback in between
    // that drops it.
    const std::pair<const char*, std::function<void(Callback)>> calls[] = {
        {"all levels", [&](Callback done) { client.LoadLevelsForLevelEditor(owner, done); }},
        {"one level",
         [&](Callback done) {
             client.LoadLevelEditorLevelFromServer(
                 owner, "level_0002", true, [done](const auto& outcome, const auto&) { done(outcome); });
         }},
        {"A/B tests",
         [&](Callback done) {
             client.LoadLevelMappingAbTests(owner,
                                            [done](const auto& outcome, const auto&) { done(outcome); });
         }},
        {"save a level", [&](Callback done) { client.SaveLevelToServer(owner, level, true, done); }},
        {"save a plan", [&](Callback done) { client.SavePlan(owner, "level_0002", done); }},
        {"save a copy", [&](Callback done) { client.SaveCopy(owner, "level_0003", done); }},
        {"rename", [&](Callback done) { client.RenameLevel(owner, level, "level_0002", "new", done); }},
        {"save a place", [&](Callback done) { client.SaveEmptyLevelSlotToServer(owner, {"Empty_1"}, done); }},
        {"save the order", [&](Callback done) { client.SaveLevelMappingToServer(owner, {}, done); }},
        {"save A/B tests", [&](Callback done) { client.SaveLevelMappingAbTests(owner, {}, done); }},
        {"delete", [&](Callback done) { client.DeactivateLevelOnDevelopment(owner, "level_0002", done); }},
        {"send a picture", [&](Callback done) { client.UploadThumbnail(owner, "level_0002", "png", done); }},
    };
    // The first has the status of a success but can't be read as JSON, and the last has no message
    // to pass on.
    const std::pair<const char*, HttpResponse> answers[] = {
        {"a proxy's page", {200, {}, "<html>"}},
        {"404", {404, {}, R"({"message": "There is none"})"}},
        {"412", {412, {}, R"({"message": "It has changed"})"}},
        {"503", {503, {}, ""}}};
    std::string text;
    // 12 calls with 4 answers each make 48 lines. A call that never answers leaves nothing behind
    // its colon and so shows up in the comparison.
    for (const auto& [name, call] : calls) {
        text += std::string("== ") + name + "\n";
        for (const auto& [answer, response] : answers) {
            Http::Serve(LevelServiceHost, [response = response](const HttpRequest&) { return response; });
            text += std::string(answer) + ": ";
            call([&text](const LevelMappingNetworkService::Outcome& outcome) {
                // Just the part before the first colon is kept: "a: b" becomes "a", so the details
                // behind it don't matter here.
                text += Format("{0}{1}{2}", outcome.Done ? "done" : Split(outcome.Reason, ':')[0],
                               outcome.Outdated ? " (outdated)" : "", outcome.Missing ? " (missing)" : "");
            });
            Frames(20);
            text += "\n";
            EXPECT_TRUE(catalog.Find(Environment::Development, "level_0002")) << name << ", " << answer;
            EXPECT_EQ(catalog.LevelMapping.size(), 3u) << name << ", " << answer;
        }
    }
    CompareWithKept("kept", text);
}

TEST_F(ServiceTest, AnEndedSessionLogsOut) {
    // Set by hand, so that it can be seen to turn false when the service no longer knows the
    // session.
    EditorSession::Instance.LoggedIn = true;
    service->EndSessions();
    EXPECT_EQ(ResultOf([this](auto done) { client.LoadLevelsForLevelEditor(owner, done); }), "no answer");
    EXPECT_FALSE(EditorSession::Instance.LoggedIn);
}
