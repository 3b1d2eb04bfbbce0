/*
 * Checks the service in which designers edit levels, by handing requests straight to its handler
 * and looking at the answers and at the files they leave. Each test works on a copy of a few
 * levels in a temporary folder and is logged in as the first designer. The cookie of that login
 * goes with each request sent through `Send`, and a changed order or list of tests needs the tag
 * of the state that was read before. Two further tests look at the sorting of level names and at
 * the plans of the levels that the game ships with.
 */
#include "backend/levels/LevelService.h"
#include "backend/Levels.h"
#include "base/ReadFile.h"
#include "player/LevelRecords.h"
#include "tests/Content.h"
#include "tests/KeptText.h"
#include "tests/backend/BackendFixture.h"

#include <array>
#include <fstream>
#include <set>

using namespace ORVO;

namespace {

// A service on a folder of its own, with one designer who is logged in.
class LevelServiceTest : public ::testing::Test {
protected:
    LevelServiceTest() {
        // A virtual clock lets a test pass the end of a session without waiting.
        Clock::MakeVirtual(1800000000000);
        std::filesystem::copy("tests/backend/levels", folder / "levels");
        // The service has to exist before the designer is added, and the login needs the password
        // that this returns.
        Restart();
        password = service->AddFirstDesigner("designer");
        cookie = LogIn("designer", password);
    }
    // Puts a new service on the same folders, so what it knows afterwards was read from files.
    // Tests that go on sending requests log in again after it.
    void Restart(const std::string& key = "") {
        service = std::make_unique<LevelService>(LevelService::Settings{
            folder / "service", folder / "levels", key, [this](const std::string& line) { log += line; }});
    }

    // Returns the part of the cookie before the first semicolon, which is what a browser sends
    // back, or nothing if the login was refused. It doesn't change `cookie`, so a test can try a
    // login without losing its own.
    std::string LogIn(const std::string& name, const std::string& secret) {
        HttpResponse reply = Send("POST", "login", "username=" + name + "&password=" + secret);
        const std::string* set = reply.Header("Set-Cookie");
        EXPECT_EQ(*reply.Header("Location"), set ? "/liveops-qv/home" : "/liveops-qv/login?error");
        return set ? set->substr(0, set->find(';')) : "";
    }
    // Without a tag no `If-Match` is sent at all, which is how a client asks that has never read
    // what it wants to change.
    HttpResponse Send(const std::string& method, const std::string& path, const std::string& body = "",
                      const std::string& tag = "") {
        HttpRequest request{method, "https://levels.invalid/liveops-qv/" + path, {{"Cookie", cookie}}, body};
        if (!tag.empty())
            request.Headers.push_back({"If-Match", tag});
        // The handler is fetched for each request, so after `Restart` it is that of the new
        // service.
        return service->Requests()(request);
    }
    // The useful part of an answer. It is only for requests that must succeed.
    Json Data(const std::string& path) {
        HttpResponse reply = Send("GET", path);
        EXPECT_EQ(reply.Status, 200) << path;
        return Json::ParseOrThrow(reply.Body).At("data");
    }
    std::string Order() { return Data("development/levelmapping/?apiKey=").Dump(); }

    // The text that the editor would send for a level of this name. It is the first level of the
    // folder, with the name put in both places where one stands. Tests change single values by
    // replacing text such as `"winRatio":70`, so these must stay as they are.
    static std::string Level(const std::string& id) {
        LevelViewEditor level;
        FromJson(Json::ParseOrThrow(ReadFile("tests/backend/levels/level_0001.json")), level.definition);
        level.id = level.definition.Id = id;
        level.winRatio = 70;
        level.balanceable = true;
        return ToJson(level).Dump();
    }

    // The order matters at the end: members go in reverse, so the service is gone before the log
    // it writes to and the folder it works in.
    TemporaryFolder folder;
    std::string log, password, cookie;
    std::unique_ptr<LevelService> service;
};

}

TEST_F(LevelServiceTest, WhatIsSavedIsInTheGameAtOnce) {
    // The game's own reader is opened before anything is saved, and isn't opened again. So it must
    // notice by itself that the files have changed.
    Levels game(folder / "levels", [this](const std::string& line) { log += line; });
    EXPECT_EQ(Send("PUT", "development/leveldefinition/My%20level/?apiKey=", Level("My level")).Status, 200);
    EXPECT_EQ(game.Count(), 3) << "it isn't in the order yet";

    // The order is only accepted with the tag of the one it replaces.
    std::string tag = *Send("GET", "development/levelmapping/").Header("ETag");
    EXPECT_EQ(
        Send("PUT", "development/levelmapping?apiKey=", R"(["level_0002","Empty","My level"])", tag).Status,
        200);
    // Three places, but the game counts only the two that have a level. So the level in the third
    // place is its number 2.
    EXPECT_EQ(game.Count(), 2);
    EXPECT_EQ(game.Get(2).At("Id").AsText(), "My level");

    Restart();
    cookie = LogIn("designer", password);
    EXPECT_EQ(Order(), R"(["level_0002","Empty","My level"])");
    auto read = FromJson<LevelViewEditor>(Data("development/leveldefinition/My%20level"));
    // These two are evened out on both sides, so that the comparison is about what the designer
    // has sent.
    read.balanced = false;
    read.definition.Version = 0;
    auto sent = FromJson<LevelViewEditor>(Json::ParseOrThrow(Level("My level")));
    sent.definition.Version = 0;
    std::swap(sent.definition.Layout[0], sent.definition.Layout[1]); // its file begins at the top
    sent.definition.Layouts = {{sent.definition.Layout}};            // which the editor opens
    EXPECT_EQ(ToJson(read).Dump(), ToJson(sent).Dump());

    // A level that is taken out of the work still belongs to those who play it.
    EXPECT_EQ(Send("GET", "development/leveldefinition/deactivate/level_0002?apiKey=").Status, 200);
    // The level is now in the list of old ones, yet the order still names it and the game still
    // finds it.
    EXPECT_EQ(Data("development/leveldefinition/old").Items().size(), 1u);
    EXPECT_EQ(game.Get(1).At("Id").AsText(), "level_0002");
    EXPECT_EQ(log, "");
}

TEST_F(LevelServiceTest, NobodyOverwritesWhatSomebodyElseHasChanged) {
    // Each saved order brings a new tag, and only the latest one opens the next change.
    std::string tag = *Send("GET", "development/levelmapping/").Header("ETag");
    HttpResponse first = Send("PUT", "development/levelmapping", R"(["level_0001"])", tag);
    EXPECT_EQ(first.Status, 200);
    HttpResponse second = Send("PUT", "development/levelmapping", R"(["level_0002"])", *first.Header("ETag"));
    EXPECT_EQ(second.Status, 200);
    // The tag from the beginning, the one that the second change has used up, and none at all.
    for (const std::string& late : {tag, *first.Header("ETag"), std::string()}) {
        HttpResponse refused = Send("PUT", "development/levelmapping", R"(["level_0003"])", late);
        EXPECT_EQ(refused.Status, 412);
        EXPECT_NE(refused.Body.find("changed since you loaded it"), std::string::npos);
    }
    EXPECT_EQ(Order(), R"(["level_0002"])");
    // Sent with the right tag, so that it is the content which is refused, with 400 instead of
    // 412.
    for (const char* none : {"[]", R"(["Empty"])"}) // the game couldn't start any more
        EXPECT_EQ(Send("PUT", "development/levelmapping", none, *second.Header("ETag")).Status, 400) << none;
    EXPECT_EQ(Send("PUT", "level/abtest/levelmapping/", "[]").Status, 412) << "the tests were never read";

    const std::string level = "development/leveldefinition/level_0001",
                      read = *Send("GET", level).Header("ETag");
    // The same request twice with the same tag: the first changes the level, and so the second
    // comes too late. The replacement puts a 1 before the number of moves, so that 20 would become
    // 120 and the file really differs.
    for (int status : {200, 412}) // a colleague has saved it first
        EXPECT_EQ(Send("PUT", level,
                       Replace(Level("level_0001"), "\"AmountOfMoves\":", "\"AmountOfMoves\":1"), read)
                      .Status,
                  status);
}

TEST_F(LevelServiceTest, RolesHold) {
    // A request, and the roles it is open to. An empty text stands for a designer without a role.
    struct Case {
        const char *method, *path;
        std::vector<std::string> allowed;
    };
    const char *read = DesignerRole::Read, *write = DesignerRole::Write, *sync = DesignerRole::Sync;
    // The roles aren't steps of a ladder, each has its own rights: the order can be saved with
    // `Read` or `Sync` but not with `Write`. In the playground anybody can add a level, but only
    // `Write` may change one that is there.
    const Case cases[] = {
        {"GET", "development/leveldefinition/all?apiKey=&full=true", {"", read, write, sync}},
        {"PUT", "development/leveldefinition/new/?apiKey=", {read, write, sync}},
        {"PUT", "playground/leveldefinition/new/?apiKey=", {"", read, write, sync}},
        {"PUT", "playground/leveldefinition/level_0001/?apiKey=", {write}},
        {"PUT", "development/leveldefinition/rename?newName=a&originalName=b", {sync}},
        {"GET", "development/leveldefinition/deactivate/level_0003?apiKey=", {write}},
        {"PUT", "development/levelmapping?apiKey=", {read, sync}},
        {"PUT", "development/empty/level/", {sync}},
        {"PUT", "level/abtest/levelmapping/", {sync}},
    };
    for (const char* role : {"", read, write, sync}) {
        std::vector<std::string> roles;
        if (*role)
            roles.push_back(role);
        // The same name is added again for each role, which gives it the new roles and a new
        // password. So the login has to be repeated as well.
        cookie = LogIn("somebody", service->Accounts.Add("somebody", roles));
        for (const Case& c : cases) {
            bool allowed = std::count(c.allowed.begin(), c.allowed.end(), role) > 0;
            // Only 403 means that the role is lacking. The body `{}` may be refused for other
            // reasons, and such an answer still shows that the role was enough.
            EXPECT_EQ(Send(c.method, c.path, "{}").Status != 403, allowed) << role << ": " << c.path;
        }
    }
}

TEST_F(LevelServiceTest, ThePlaygroundPlansForItself) {
    // The same level is saved with 70 in the playground and 40 in development, and neither may
    // change the other's plan.
    for (auto [area, ratio] : {std::pair{"playground", "70"}, {"development", "40"}})
        Send("PUT", std::string(area) + "/leveldefinition/level_0001",
             Replace(Level("level_0001"), "\"winRatio\":70", std::string("\"winRatio\":") + ratio));
    EXPECT_EQ(Data("playground/leveldefinition/level_0001").At("winRatio").AsInt(), 70);
    EXPECT_EQ(Data("development/leveldefinition/level_0001").At("winRatio").AsInt(), 40);
}

TEST_F(LevelServiceTest, AKeyIsAskedForWhereOneIsSet) {
    // The cookie is from a login at the service before, so a new one is needed.
    Restart("the key");
    cookie = LogIn("designer", password);
    // The plus in the address stands for a space, so the first key is the right one.
    for (auto [path, status] : {std::pair{"development/levelmapping?apiKey=the+key", 200},
                                {"development/levelmapping?apiKey=another", 403},
                                {"development/levelmapping", 403},
                                {"development/empty/level/all", 200}}) // the editor sends none there
        EXPECT_EQ(Send("GET", path).Status, status) << path;
}

TEST_F(LevelServiceTest, SendsStrangersToTheLogin) {
    EXPECT_EQ(LogIn("designer", "guess"), "");
    EXPECT_EQ(LogIn("nobody", password), "");
    EXPECT_EQ(service->AddFirstDesigner("another"), "") << "there is one already";
    // With `true` the designer gets a new password although there is one already, and the old one
    // stops working.
    std::string anew = service->AddFirstDesigner("designer", true); // who has lost it asks for another
    EXPECT_EQ(LogIn("designer", password), "");
    password = anew;
    EXPECT_NE(LogIn("a second one", service->Accounts.Add("a second one", {})), "");
    EXPECT_NE(LogIn("designer", password), "") << "nobody takes another's place";
    // The password must not stand in the file as it is.
    EXPECT_EQ(ReadFile(folder / "service/accounts.json").find(password), std::string::npos);
    // Whether a request ends at the login page. The empty order does no harm where the cookie
    // still counts, as it is refused anyway.
    auto isSent = [&] {
        HttpResponse reply = Send("PUT", "development/levelmapping", "[]");
        return reply.Status == 303 && *reply.Header("Location") == "/liveops-qv/login";
    };
    EXPECT_FALSE(isSent());
    // One second more than twelve hours, after which the session is over.
    Clock::Advance(12 * 3600 + 1);
    EXPECT_TRUE(isSent());
    cookie = LogIn("designer", password);
    EXPECT_FALSE(isSent());
    // This ends sessions at once, without any time going by.
    service->EndSessions();
    EXPECT_TRUE(isSent());
    cookie = LogIn("designer", password);
    for (const char* address : {"login", "login/", "home"})
        EXPECT_EQ(Send("GET", address).Status, 200) << address;
}

TEST_F(LevelServiceTest, NamesStayInTheirFolder) {
    // The names are written as they stand in an address and are decoded before they are judged:
    // `..%2F..%2Fout` means `../../out`, and `%0A` is a line break. `Empty` and `all` look
    // harmless, but one marks a free place in the order and the other is the address of the whole
    // list.
    const std::string tooLong(81, 'x');
    for (const char* id : {tooLong.c_str(), "..%2F..%2Fout", "a%2Fb", "%2e%2e%5cout", "line%0Abreak", "Empty",
                           "all", "All", "%20x", "x%20", ""}) {
        HttpResponse refused = Send("PUT", std::string("development/leveldefinition/") + id, Level("x"));
        // An empty name makes another address, which doesn't exist, so that is 404 and not 400.
        EXPECT_EQ(refused.Status, *id ? 400 : 404) << id;
        // The level in the body is called `x`, and a name that differs from the address would give
        // 400 as well. So the message has to show that it was the name itself which was refused.
        EXPECT_EQ(refused.Body.find("can't be the name of a level") != std::string::npos, *id != 0) << id;
    }
    // Two dots are a good name as long as they are encoded in the file name too, which the last
    // line of the test looks for.
    EXPECT_EQ(Send("PUT", "playground/leveldefinition/%2E%2E", Level("..")).Status, 200);
    EXPECT_EQ(Send("GET", "playground/leveldefinition/..%2F..%2Flevels%2Flevel_0001").Status, 404);
    // Directly in the temporary folder there should be nothing but other folders, so a file there
    // would have climbed out of its own.
    int files = 0;
    for (const auto& entry : std::filesystem::directory_iterator(folder.Path()))
        files += entry.is_regular_file();
    EXPECT_EQ(files, 0);
    EXPECT_TRUE(std::filesystem::exists(folder / "levels/playground/%2E%2E.json"));
}

TEST_F(LevelServiceTest, WhatCantBeWrittenIsSaidAndLeavesTheOldOne) {
    const std::string tag = *Send("GET", "development/levelmapping").Header("ETag");
    // A folder that isn't empty stands where the service puts the new order before it replaces the
    // old one, so the writing fails.
    std::filesystem::create_directories(folder / "levels/order.txt.new/in the way");
    HttpResponse refused = Send("PUT", "development/levelmapping", R"(["level_0002"])", tag);
    EXPECT_EQ(refused.Status, 500);
    // The message comes within JSON, so its quotation marks have a backslash before them.
    EXPECT_NE(refused.Body.find("Could not write \\\"order.txt\\\": Is a directory"), std::string::npos)
        << refused.Body;
    // Emptied while it is read, so that later lines would be seen on their own.
    EXPECT_NE(std::exchange(log, "").find("order.txt"), std::string::npos);
    EXPECT_EQ(Order(), R"(["level_0001","level_0002","level_0003"])");
}

TEST_F(LevelServiceTest, RefusesWhatCantBePlayed) {
    // Well-formed JSON that no game could play. So it is answered with 422, while a body that
    // can't be read at all gets 400.
    auto level = FromJson<LevelViewEditor>(Json::ParseOrThrow(Level("broken")));
    level.definition.Layouts.clear();
    level.definition.Layout[1].Layouts = {"Lock_1_"};
    HttpResponse refused = Send("PUT", "development/leveldefinition/broken", ToJson(level).Dump());
    EXPECT_EQ(refused.Status, 422);
    EXPECT_NE(refused.Body.find("Cell ("), std::string::npos) << refused.Body;
    // The address and the level in the body must agree on the name.
    EXPECT_EQ(Send("PUT", "development/leveldefinition/other", Level("broken")).Status, 400);
    EXPECT_EQ(Send("PUT", "development/leveldefinition/broken", "nonsense").Status, 400);
    // None of the refused levels has been left behind: there are the three from the beginning.
    EXPECT_EQ(Data("development/leveldefinition/all").Items().size(), 3u);
}

TEST_F(LevelServiceTest, RenamedLevelsKeepTheirPlaces) {
    // The new name stands in the address and in the level that is sent along, and the two must be
    // the same.
    auto rename = [this](const char* from, const char* to) {
        std::string path =
            "development/leveldefinition/rename?newName=" + std::string(to) + "&originalName=" + from;
        EXPECT_EQ(Send("PUT", path, Level(to)).Status, 200);
    };
    // Looks at the folder apart from the service and is asked again after each step, so it sees
    // what was really written.
    LevelFolder levels(folder / "levels");
    std::vector<std::string> order = levels.Order();
    EXPECT_EQ(Send("GET", "development/leveldefinition/deactivate/" + order[2]).Status, 200);
    EXPECT_EQ(levels.Order(), order) << "also one that is out of work";
    rename(order[1].c_str(), "Bridge");
    order[1] = "Bridge";
    EXPECT_EQ(levels.Order(), order);
    // Now the new name belongs to the level in the first place. That one stays where it is, and
    // the place of the renamed one becomes empty, as the order may name a level only once.
    rename("Bridge", order[0].c_str());
    order[1] = LevelFolder::EmptyPlace;
    EXPECT_EQ(levels.Order(), order) << "nobody plays a level twice";
}

TEST_F(LevelServiceTest, ADamagedLevelIsNamedAndTheOthersCome) {
    // One level with the marks of a merge, which is no JSON any more, and one that is JSON but has
    // a text where a number belongs.
    std::string marks = "<<<<<<< HEAD\n" + ReadFile(folder / "levels/level_0002.json");
    std::ofstream(folder / "levels/level_0002.json") << marks;
    std::ofstream(folder / "levels/level_0003.json") << R"({"Id": "level_0003", "AmountOfMoves": "many"})";
    auto levels = FromJson<std::vector<LevelViewEditor>>(Data("development/leveldefinition/all"));
    ASSERT_EQ(levels.size(), 3u);
    EXPECT_EQ(levels[0].error, "");
    EXPECT_NE(levels[1].error, "");
    // Nothing in the file can be read, so the name can only come from the name of the file.
    EXPECT_EQ(levels[1].definition.Id, "level_0002");
    EXPECT_NE(levels[2].error.find("AmountOfMoves"), std::string::npos) << levels[2].error;
    // Listing the damaged level must leave its file alone, so that somebody can still mend it.
    EXPECT_EQ(ReadFile(folder / "levels/level_0002.json"), marks);
    EXPECT_EQ(Send("PUT", "development/leveldefinition/level_0002", Level("level_0002")).Status, 200)
        << "a good one can take its place";
}

// Whoever commits the folder shares all of it, and what two have planned can be merged.
TEST_F(LevelServiceTest, WhatIsPlannedLiesBesideTheLevels) {
    // The blank line in it means nothing to the order. If the service rewrote the file when only a
    // level is saved, the line would be lost, which the comparison below would show.
    const std::string order = "level_0001\n\nlevel_0002\nlevel_0003\n";
    std::ofstream(folder / "levels/order.txt") << order;
    EXPECT_EQ(Send("PUT", "development/leveldefinition/level_0002", Level("level_0002")).Status, 200);
    EXPECT_EQ(Send("PUT", "playground/leveldefinition/try", Level("try")).Status, 200);
    EXPECT_EQ(Send("PUT", "development/empty/level/", R"({"id":"Empty_3","winRatio":40,"mechanics":["Ice"]})")
                  .Status,
              200);
    std::string tests = R"([{"AbTestName":"Spring","ExperimentId":12,"Variants":[]}])";
    std::string tag = *Send("GET", "level/abtest/levelmapping/").Header("ETag");
    // The second time goes with the tag from the first answer, not from another read. So an answer
    // to a save has to bring a tag that is good for the next one.
    for (int time : {1, 2}) { // in one sitting
        HttpResponse saved = Send("PUT", "level/abtest/levelmapping/", tests, tag);
        EXPECT_EQ(saved.Status, 200) << time;
        tag = *saved.Header("ETag");
    }
    EXPECT_EQ(ReadFile(folder / "levels/order.txt"), order) << "byte by byte";
    // Accounts are lost with this folder, but nothing that the designers have planned. So a new
    // first designer has to be added after the restart.
    std::filesystem::remove_all(folder / "service");
    std::string plans = folder / "levels/plan/levels.jsonl";
    // One line for each level, so that changes to different levels touch different lines. Levels
    // of the playground have its name in front, which keeps them apart from those of the same name
    // in development.
    EXPECT_EQ(ReadFile(plans), R"({"id":"level_0002","winRatio":70,"balanceable":true})"
                               "\n"
                               R"({"id":"playground/try","winRatio":70,"balanceable":true})"
                               "\n");
    // Both sides of the conflict stand in the file with all its marks. The marks are skipped and
    // the lines of both sides count.
    std::ofstream(plans) << "<<<<<<< HEAD\n{\"id\":\"level_0002\",\"winRatio\":55}\n=======\n"
                            "{\"id\":\"level_0001\",\"winRatio\":99}\n>>>>>>> theirs\n";
    Restart();
    cookie = LogIn("designer", service->AddFirstDesigner("designer"));
    auto levels = FromJson<std::vector<LevelViewEditor>>(Data("development/leveldefinition/all"));
    EXPECT_EQ(levels[0].winRatio, 99);
    EXPECT_EQ(levels[1].winRatio, 55);
    EXPECT_EQ(Send("PUT", "development/leveldefinition/level_0001", Level("level_0001")).Status, 200)
        << "the marks of the merge are no damage";
    // Its line was lost with the overwritten plan, but the level itself lies in a file of its own.
    EXPECT_EQ(Data("playground/leveldefinition/try").At("id").AsText(), "try");
    EXPECT_EQ(Data("development/empty/level/all").Items().front().At("winRatio").AsInt(), 40);
    EXPECT_EQ(Data("level/abtest/levelmapping/").Dump(), tests);

    // Places count from 0 with the empty ones included. In the first order place 3 is empty, so
    // the plan `Empty_3` stays. In the second a level stands there, and the plan goes.
    for (auto [places, plans] : {std::pair{R"(["level_0001","Empty","level_0003","Empty"])", 1u},
                                 {R"(["level_0001","level_0003","Empty","level_0002"])", 0u}}) {
        std::string tag = *Send("GET", "development/levelmapping/").Header("ETag");
        EXPECT_EQ(Send("PUT", "development/levelmapping", places, tag).Status, 200);
        EXPECT_EQ(Data("development/empty/level/all").Items().size(), plans) << "a plan goes with its place";
    }

    // By hand somebody has put a level before it, and left its number.
    Send("PUT", "development/empty/level/", R"({"id":"Empty_2","winRatio":40,"mechanics":["Ice"]})");
    // The level that was put in has moved the empty place from 2 to 3, while the plan is still
    // called `Empty_2`.
    std::ofstream(folder / "levels/order.txt") << "level_0001\nlevel_0002\nlevel_0003\nEmpty\n";
    // The file was changed from outside, so the old tag is no longer good.
    tag = *Send("GET", "development/levelmapping/").Header("ETag");
    EXPECT_EQ(
        Send("PUT", "development/levelmapping", R"(["level_0002","level_0001","level_0003","Empty"])", tag)
            .Status,
        200);
    // Place 2 had a level before this save as well. Only a plan whose place is filled by the save
    // itself goes with it.
    EXPECT_EQ(Data("development/empty/level/all").Items().size(), 1u) << "its number can still be mended";
}

// Or the next try would find a level that nobody knows of.
TEST_F(LevelServiceTest, ALevelIsSavedWithItsPlanOrNotAtAll) {
    // Without this file in its way the service would make a folder of that name for the plans. So
    // the level could be written, but not its plan.
    const std::string plans = folder / "levels/plan", present = folder / "levels/level_0002.json";
    const std::string before = ReadFile(present);
    auto changed = FromJson<LevelViewEditor>(Json::ParseOrThrow(Level("level_0002")));
    // The level has to differ from the one on disk, or it couldn't be seen whether it was written.
    changed.definition.AmountOfMoves += 7;
    std::ofstream(plans) << "no folder";
    EXPECT_EQ(Send("PUT", "development/leveldefinition/level_0002", ToJson(changed).Dump()).Status, 500);
    EXPECT_EQ(Send("PUT", "development/leveldefinition/new", Level("new")).Status, 500);
    EXPECT_EQ(ReadFile(present), before);
    // A new level has nothing to be put back, so it must be gone altogether.
    EXPECT_FALSE(std::filesystem::exists(folder / "levels/new.json"));
    std::filesystem::remove(plans);
    // With the obstacle away the same request succeeds, which it couldn't if the failed one had
    // left traces.
    EXPECT_EQ(Send("PUT", "development/leveldefinition/new", Level("new")).Status, 200);
}

TEST_F(LevelServiceTest, KeepsThumbnails) {
    // The picture contains a line break and `--b`, which is how the boundary `--bb` begins. A
    // reader that stops too early would cut it there.
    std::string png = "\x89PNG\r\n\x1a\n and\r\n--b a picture";
    auto form = [](const std::string& file) {
        return "--bb\r\nContent-Disposition: form-data; name=\"image\"\r\n\r\n" + file + "\r\n--bb--\r\n";
    };
    EXPECT_EQ(Send("POST", "development/image/a%20b/?apiKey=", form(png)).Status, 200);
    // Something that doesn't begin like a PNG, and a real beginning with 5 MB of dots behind it,
    // which is too large.
    for (const std::string& wrong : {std::string("GIF89"), png + std::string(5 << 20, '.')})
        EXPECT_EQ(Send("POST", "development/image/a%20b/?apiKey=", form(wrong)).Status, 400) << wrong.size();
    // Thumbnails have an address outside of the editor's and are sent without a cookie. The space
    // in the name is encoded there as in the upload.
    EXPECT_EQ(service->Requests()({"GET", "https://levels.invalid/thumbnails/a%20b.png", {}, ""}).Body, png);
    EXPECT_EQ(
        service->Requests()({"GET", "https://levels.invalid/thumbnails/..%2Faccounts.png", {}, ""}).Status,
        404);
}

namespace {

// Each record of a file in `plan/`, a line for one. `look` says what is wrong with it.
template<class Record, class Look>
void ReadPlan(const char* name, std::vector<std::string>& problems, Look look) {
    // The path is relative, so the tests have to run from the folder that contains `assets`.
    const std::string file = std::string("plan/") + name, path = "assets/levels/" + file;
    int number = 0;
    // A file that isn't there counts as an empty one. Blank lines are counted before they are
    // skipped, so that the number in a message is the one an editor shows.
    for (const std::string& line : Split(std::filesystem::exists(path) ? ReadFile(path) : "", '\n'))
        if (++number; !Trim(line).empty())
            try {
                const Json json = Json::ParseOrThrow(line);
                const auto record = FromJson<Record>(json);
                std::vector<std::string> unread;
                // Finds names that a person has mistyped: what stands in the line must also stand
                // in the record when it is written out again. `balanceable` is accepted in
                // addition, whatever the record writes.
                FindUnread(json, {ToJson(record), Json::ParseOrThrow(R"({"balanceable": true})")}, "",
                           unread);
                // An unknown name takes the place of what `look` has found, as that may only
                // follow from the mistyped one.
                std::string problem = look(record);
                if (!unread.empty())
                    problem = unread[0] + " means nothing here";
                if (!problem.empty())
                    problems.push_back(Format("{0}:{1}: {2}", file, number, problem));
            } catch (const Error& error) {
                problems.push_back(
                    Format("{0}:{1}: this line can't be read: {2}", file, number,
                           Replace(error.what(), "Unreadable JSON: parse error at line 1, ", "")));
            }
}

}

TEST(LevelFolder, ListsLevelsAsPeopleCount) {
    const TemporaryFolder folder;
    const RecordFolder levels(folder.Path());
    // Sorted as plain text, `Level_10` and `Level_100` would come before `Level_2`. They are
    // written in another order below, so the right one can't come from the order of writing.
    const std::vector<std::string> counted = {"Level_2",  "Level_9",   "Level_10",
                                              "Level_11", "Level_100", "Pond & sea"};
    for (const char* id : {"Pond & sea", "Level_100", "Level_9", "Level_11", "Level_2", "Level_10"})
        levels.Write(id, "{}");
    EXPECT_EQ(levels.Ids(), counted);
}

TEST(LevelFolder, TheShippedLevelsArePlanned) {
    std::vector<std::string> problems;
    // Filled by both files together, so that the same name is found twice even across them.
    std::set<std::string> planned;
    const std::vector<std::string> order = LevelFolder("assets/levels").Order();
    const std::string moves =
        "The numbers in plan/places.jsonl count the places of order.txt from 0, and move "
        "along when another comes or goes before them";
    for (const char* file : {"levels.jsonl", "places.jsonl"})
        ReadPlan<EmptyLevelSlot>(file, problems, [&](const EmptyLevelSlot& record) -> std::string {
            if (!planned.insert(record.id).second)
                return Format("\"{0}\" is there twice", record.id);
            if (record.winRatio < 0 || record.winRatio > 100)
                return "nobody wins so many of a hundred attempts";
            // For `Empty_3` the text after the first six characters is 3, and place 3 of the order
            // must be an empty one. If no number follows, it is looked for as a level like any
            // other.
            if (int place = 0; record.id.starts_with("Empty_") && TryParseInt(record.id.substr(6), place))
                return place >= 0 && place < int(order.size()) &&
                               order[std::size_t(place)] == LevelFolder::EmptyPlace
                           ? ""
                           : Format("place {0} waits for no level. {1}", place, moves);
            // A level that was taken out of the work may keep its plan.
            return std::filesystem::exists("assets/levels/" + record.id + ".json") ||
                           std::filesystem::exists("assets/levels/old/" + record.id + ".json")
                       ? ""
                       : Format("there is no level \"{0}\"", record.id);
        });
    // Here it is enough that each line can be read and has no unknown names.
    ReadPlan<LevelMappingAbTest>("tests.jsonl", problems, [](const auto&) { return ""; });
    if (!problems.empty())
        return ExpectSound("levels", problems); // what seems to be missing may stand in those lines
    int number = 0, place = 0;
    for (const std::string& line : Split(ReadFile("assets/levels/order.txt"), '\n')) {
        ++number;
        std::string id = Trim(line);
        if (id.empty())
            continue;
        const bool isEmpty = id == LevelFolder::EmptyPlace;
        if (isEmpty)
            id += "_" + ToText(place);
        ++place;
        if (!planned.count(id))
            problems.push_back(
                Format("order.txt:{0}: how many of a hundred attempts are to be won here? Add a line "
                       "like {\"id\":\"{1}\",\"winRatio\":80} to plan/{2}.jsonl{3}",
                       number, id, isEmpty ? "places" : "levels", isEmpty ? ". " + moves : ""));
    }
    ExpectSound("levels", problems);
}

// A cut line, or one that somebody has merged wrongly, is a colleague's work.
TEST_F(LevelServiceTest, ADamagedPlanIsNamedAndNeverWrittenOver) {
    std::string good = R"({"id":"level_0001","winRatio":40,"balanceable":true})";
    // Each file with a request that would have to rewrite it. Saving the order is among them since
    // plans go when their places are filled.
    for (auto [file, method, path, body] : std::initializer_list<std::array<std::string, 4>>{
             {"levels.jsonl", "PUT", "development/leveldefinition/level_0002", Level("level_0002")},
             {"places.jsonl", "PUT", "development/empty/level/", R"({"id":"Empty_3","winRatio":40})"},
             {"places.jsonl", "PUT", "development/levelmapping/", R"(["level_0002"])"},
             {"tests.jsonl", "PUT", "level/abtest/levelmapping/", "[]"}}) {
        std::string plans = folder / "levels/plan/" + file,
                    kept = good + "\n\n<<<<<<< mine\n{\"id\":\"level_00\n";
        std::filesystem::create_directories(folder / "levels/plan");
        std::ofstream(plans) << kept;
        for (const char* read :
             {"development/leveldefinition/all", "development/empty/level/all", "level/abtest/levelmapping"})
            EXPECT_EQ(Send("GET", read).Status, 200) << "the sound lines still come";
        EXPECT_NE(std::exchange(log, "").find(file), std::string::npos) << "the log tells of the others";
        // The lists need the tag of what was read, or they would be refused for that and the
        // damage would never come up.
        const std::string tag =
            path.find("levelmapping") < path.size() ? *Send("GET", path).Header("ETag") : "";
        // Read before the request, so that a level or an order that was saved in spite of the
        // damaged plan would show.
        const std::string level = ReadFile(folder / "levels/level_0002.json"), order = Order();
        HttpResponse refused = Send(method, path, body, tag);
        EXPECT_GE(refused.Status, 400) << file;
        EXPECT_NE(refused.Body.find("line 4"), std::string::npos) << refused.Body;
        EXPECT_NE(log.find(file), std::string::npos) << "the log names it";
        EXPECT_EQ(ReadFile(plans), kept);
        EXPECT_EQ(ReadFile(folder / "levels/level_0002.json"), level) << "nothing was saved";
        EXPECT_EQ(Order(), order);
        // Otherwise the next round would have two damaged files, and it wouldn't be clear which of
        // them was the reason.
        std::filesystem::remove(plans);
    }
}

TEST_F(LevelServiceTest, ADamagedListOfDesignersCanBeBegunAnew) {
    std::string list = ReadFile(folder / "service/accounts.json");
    // The list is still JSON, but its last entry is a number and no account.
    list.replace(list.rfind(']'), 1, ", 3]"); // all but the last of them can be read
    std::ofstream(folder / "service/accounts.json") << list;
    Restart();
    EXPECT_EQ(LogIn("designer", password), "");
    // Nobody can log in now, yet that must not count as if there were no designer. Only the
    // explicit `true` begins a new list.
    EXPECT_THROW(service->AddFirstDesigner("designer"), Error) << "nobody gets in unasked";
    EXPECT_NE(LogIn("designer", service->AddFirstDesigner("designer", true)), "");
    EXPECT_EQ(service->AddFirstDesigner("designer"), "") << "nothing is damaged any more";
    // The damaged list is put aside as it was, so the other accounts in it can still be rescued.
    EXPECT_EQ(ReadFile(folder / "service/accounts.json.damaged"), list);
}

TEST_F(LevelServiceTest, TheOrderNamesOnlyLevelsThatAreThere) {
    // Reads the tag anew each time, so that only the names in the order can be the reason for a
    // refusal.
    auto save = [&](const char* order) {
        return Send("PUT", "development/levelmapping", order,
                    *Send("GET", "development/levelmapping/").Header("ETag"));
    };
    HttpResponse refused = save(R"(["level_0001","nowhere"])");
    EXPECT_EQ(refused.Status, 422);
    EXPECT_NE(refused.Body.find("nowhere"), std::string::npos) << refused.Body;
    EXPECT_EQ(save(R"(["level_0001","level_0002"])").Status, 200);
    std::filesystem::remove(folder / "levels/level_0002.json"); // by somebody else
    // The file of this level is gone, but the order named it before. Only a name that is new to
    // the order must have a level.
    EXPECT_EQ(save(R"(["level_0002","level_0001"])").Status, 200) << "the others can still be worked on";
}

TEST_F(LevelServiceTest, ASpicyLevelIsAHardOne) {
    auto level = FromJson<LevelViewEditor>(Json::ParseOrThrow(Level("level_0001")));
    // Switched on, left on, switched off, left off and switched on again, as each step starts from
    // what the last one has stored.
    for (bool spicy : {true, true, false, false, true}) {
        level.definition.Spicy = spicy;
        EXPECT_EQ(Send("PUT", "development/leveldefinition/level_0001", ToJson(level).Dump()).Status, 200);
        auto read = FromJson<LevelViewEditor>(Data("development/leveldefinition/level_0001"));
        EXPECT_EQ(read.definition.Difficulty == Match3::LevelDifficulty::Hard, spicy);
        // The level now carries the difficulty that the service gave it. If `Spicy` goes off, that
        // must go too, although the request still says `Hard`.
        level.definition = read.definition; // the designer goes on with it
    }
    // First a version is stored. Then the editor sends 0, and the stored 7 has to stay.
    for (int version : {7, 0}) { // the editor has no control for it
        level.definition.Version = version;
        EXPECT_EQ(Send("PUT", "development/leveldefinition/level_0001", ToJson(level).Dump()).Status, 200);
        auto read = FromJson<LevelViewEditor>(Data("development/leveldefinition/level_0001"));
        EXPECT_EQ(read.definition.Version, 7);
    }
}

namespace {

// What stands in a folder, file by file.
std::map<std::string, std::string> FilesIn(const std::string& folder) {
    // By path within the folder. The map sorts them, so the order in which the system lists a
    // folder makes no difference.
    std::map<std::string, std::string> files;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(folder))
        if (entry.is_regular_file() && entry.path().filename() != "accounts.json")
            files[std::filesystem::relative(entry.path(), folder)] = ReadFile(entry.path());
    return files;
}

// For long texts the first 60 bytes and the whole size: one of 200 bytes ends in `… 200`. Line
// breaks become spaces, as each entry has one line in the kept text.
std::string Short(const std::string& text) {
    const std::string line = Replace(text, "\n", " ");
    return line.size() > 90 ? line.substr(0, 60) + "… " + ToText(int(line.size())) : line;
}

}

// Each thing that the editor asks for: what it answers, and what lies in the folders afterwards.
TEST_F(LevelServiceTest, WhatEachRequestAnswersAndWrites) {
    // The protocol of all requests, which is compared with a kept text at the end. Each request
    // works on what those before it have left, so one that is added or moved can change the
    // entries after it.
    std::string text, tag, tagged;
    std::map<std::string, std::string> before = FilesIn(folder.Path());
    auto ask = [&](const std::string& method, const std::string& path, const std::string& body = "") {
        // The tag goes along only if the last request had the same address, as with an editor that
        // saves what it has just loaded. So the `PUT` of the order below follows its `GET`
        // directly.
        HttpResponse reply = Send(method, path, body, path == tagged ? tag : "");
        tag = reply.Header("ETag") ? *reply.Header("ETag") : "";
        tagged = path;
        text += Format("{0} {1} {2}\n", method, path, Short(body));
        // Answers that aren't JSON are noted as such, without their content.
        std::optional<Json> answer = Json::Parse(reply.Body);
        text += Format("    {0} {1}{2}\n", reply.Status, answer ? answer->At("message").AsText() : "no JSON",
                       tag.empty() ? "" : ", with a tag");
        if (answer && answer->At("data").IsList())
            for (const Json& item : answer->At("data").Items())
                text += "    - " + Short(item.Dump()) + "\n";
        else if (answer && !answer->At("data").IsNull())
            text += "    " + Short(answer->At("data").Dump()) + "\n";
        // Compares the files before and after, so that the protocol also shows writes which the
        // answer says nothing of. A file that was written with the same content doesn't appear.
        std::map<std::string, std::string> now = FilesIn(folder.Path());
        for (const auto& [file, content] : now)
            if (!before.contains(file) || before[file] != content)
                text += "    writes " + file + ": " + Short(content) + "\n";
        for (const auto& [file, content] : before)
            if (!now.contains(file))
                text += "    removes " + file + "\n";
        // The next request is measured from here, so each entry has only its own changes.
        before = std::move(now);
    };
    const std::string levels = "development/leveldefinition/", play = "playground/leveldefinition/";
    const std::string picture = "--b\r\n\r\n\x89PNG\r\n\x1a\n picture\r\n--b--\r\n";
    ask("PUT", levels + "Pond", Level("Pond"));
    // Differs from the one before only in the case of its first letter, which some file systems
    // don't tell apart.
    ask("PUT", levels + "pond", Level("pond"));
    ask("PUT", play + "Pond", Level("Pond"));
    ask("PUT", play + "level_0002", Level("level_0002"));
    ask("GET", play + "all");
    ask("GET", levels + "Pond");
    ask("PUT", levels + "Pond", Replace(Level("Pond"), "\"balanceable\":true", "\"balanceable\":false"));
    ask("GET", levels + "unbalancable/names");
    ask("PUT", levels + "Pond", Level("Pond"));
    ask("PUT", levels + "Pond", Level("Pond")); // with the tag of what it has just been given
    ask("POST", "development/image/Pond", picture);
    ask("GET", "development/levelmapping");
    ask("PUT", "development/levelmapping", R"(["level_0001","Pond","Empty","level_0003"])");
    ask("PUT", "development/empty/level", R"({"id":"Empty_2","winRatio":40})");
    // The plan for place 10 is sent before the one for place 2 is changed, so the list shows how
    // they are sorted and that the change replaces its line.
    ask("PUT", "development/empty/level", R"({"id":"Empty_10","winRatio":50})");
    ask("PUT", "development/empty/level", R"({"id":"Empty_2","winRatio":60})");
    ask("GET", "development/empty/level/all");
    ask("PUT", levels + "rename?originalName=Pond&newName=Lake", Level("Lake"));
    // `Pond` has just become `Lake`, so there is nothing left under the old name.
    ask("PUT", levels + "rename?originalName=Pond&newName=Sea", Level("Sea"));
    ask("PUT", levels + "Lake", Replace(Level("Lake"), "\"balanceable\":true", "\"balanceable\":false"));
    ask("GET", levels + "deactivate/Lake");
    // The second time the level is no longer among those in work.
    ask("GET", levels + "deactivate/Lake");
    ask("GET", levels + "unbalancable/names");
    ask("PUT", levels + "lake", Level("lake"));
    ask("GET", levels + "old");
    ask("GET", levels + "all");
    ask("PUT", levels + "Lake", Level("Lake")); // again
    ask("GET", levels + "old");
    ask("POST", "development/image/Sea", picture); // of a level that has gone
    ask("PUT", levels + "rename?originalName=level_0002&newName=Sea", Level("Sea"));
    ask("PUT", levels + "rename?originalName=Sea&newName=Deep+sea", Level("Deep sea"));
    ask("GET", levels + "nowhere");
    ask("GET", "development/nothing");
    // If something changes on purpose, the kept text has to change with it.
    CompareWithKept("books", text);
    EXPECT_EQ(log, "");
}
