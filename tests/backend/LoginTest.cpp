#include "tests/backend/BackendFixture.h"

using namespace ORVO;

namespace {

class Login : public BackendTest {
protected:
    // Puts a record as another version of the game may have left it.
    void Store(const std::string& name, const std::string& value) {
        Database database(folder / "data/backend.db");
        database.Run("INSERT OR REPLACE INTO records VALUES (?, ?, ?)", player, name, value);
    }
};

Json Record(const Json& login, const char* name) {
    const Json* record = login.At("InfoResultPayload").At("UserReadOnlyData").Find(name);
    return record ? Json::ParseOrThrow(record->At("Value").AsText()) : Json();
}

}

TEST_F(Login, AFreshPlayerStartsAtTheBeginning) {
    Json session = LogIn("another device");
    EXPECT_TRUE(session["NewlyCreated"].AsBool());
    EXPECT_EQ(session["Payload"]["TitleData"]["DirectFunctionSettings"].AsText(),
              R"({"ServerUrl":"https://backend.invalid/","Overwrites":{}})");

    Json login = LoginData();
    Json& info = login["InfoResultPayload"];
    EXPECT_EQ(info["UserVirtualCurrency"].Dump(), R"({"CN":1000,"DM":0,"LI":5})");
    EXPECT_EQ(info["TitleData"]["AmountOfLevels"].AsText(), "3");
    EXPECT_EQ(Record(login, "Progress")["CurrentLevel"].AsInt(), 1);
    EXPECT_EQ(Record(login, "WorldState")["WorldCharacters"].Items().size(), 2u);
    EXPECT_TRUE(Record(login, "StoryProgress").IsNull());
    EXPECT_EQ(info["PlayerProfile"].Find("DisplayName"), nullptr);
    EXPECT_EQ(login["Level"]["Id"].AsText(), "level_0001");
    EXPECT_EQ(login["ServerTime"].AsInteger(), Clock::Utc());
    // What the game finds under these names has to be readable as the records it shares with us.
    for (const char* key :
         {"Globals", "Events", "StoryBook", "UpgradeGroupSettings", "LeaderBoardRewards", "StarPass"})
        EXPECT_TRUE(Json::ParseOrThrow(info["TitleData"].At(key).AsText()).IsObject()) << key;
    EXPECT_FALSE(FromJson<ItemCatalog>(login["CatalogItems"]).Catalog.empty());

    EXPECT_FALSE(LogIn("another device")["NewlyCreated"].AsBool());
}

TEST_F(Login, ARecordOfAnOlderGameIsTakenOver) {
    Store("Progress", R"({"CurrentLevel": 2, "Forgotten": [1], "TutorialTags": ["a"]})");
    Store("Goods", R"({"CN": 7, "LI": 2, "NextLifeTime": 1799999990000})");
    Store("Match3Events", R"({"Events": [{"Id": 1, "Onboarding": true}, {"Id": 99, "Progress": 3}]})");
    Store("StarPassState", R"({"CurrentSeasonId": 5})");

    Json login = LoginData();
    EXPECT_EQ(TakeLog(), "Event 99 has left the calendar\n");
    EXPECT_EQ(Record(login, "Match3Events")["Events"].Items().size(), 1u);
    EXPECT_EQ(Record(login, "Progress")["CurrentLevelName"].AsText(), "level_0002");
    EXPECT_EQ(Record(login, "Progress").Find("Forgotten"), nullptr);
    EXPECT_EQ(login["InfoResultPayload"]["UserVirtualCurrency"].Dump(), R"({"CN":7,"DM":0,"LI":3})");
}

TEST_F(Login, OnlyItsOwnSessionOpensAnAccount) {
    HttpHandler direct = backend->DirectFunctions();
    HttpRequest mine = LoginRequest();
    std::string myTicket = ticket;
    LogIn("another device");
    HttpRequest mixed = LoginRequest();
    mixed.Body = Json::ParseOrThrow(mixed.Body).Dump();
    Json envelope = Json::ParseOrThrow(mine.Body);
    envelope["SessionTicket"] = ticket;
    EXPECT_EQ(direct({"POST", mine.Address, {}, envelope.Dump()}).Status, 401);
    EXPECT_EQ(direct({"POST", mine.Address, {}, "{"}).Status, 400);
    TakeLog();
    EXPECT_EQ(direct(mine).Status, 200);

    EXPECT_EQ(backend->Call(Endpoint::GetTitleNews, {}, "").Error->Code, 1074);
    EXPECT_FALSE(backend->Call(Endpoint::GetTitleNews, {}, myTicket).Error);
    Clock::Advance(8 * 24 * 3600);
    EXPECT_EQ(backend->Call(Endpoint::GetTitleNews, {}, myTicket).Error->Code, 1074);
    EXPECT_EQ(direct(mine).Status, 401);
}

TEST_F(Login, ADeviceMovesToAnotherAccountOnlyWhenForced) {
    std::string first = player;
    LogIn("another device");
    Json arguments = Json::ParseOrThrow(R"({"DeviceId": "my device", "ForceLink": false})");
    EXPECT_EQ(backend->Call(Endpoint::LinkDevice, arguments, ticket).Error->Code, 1012);
    arguments["ForceLink"] = true;
    EXPECT_FALSE(backend->Call(Endpoint::LinkDevice, arguments, ticket).Error);
    std::string second = player;
    LogIn("my device");
    EXPECT_EQ(player, second);
    EXPECT_NE(player, first);
}

TEST_F(Login, ASocialLoginOpensTheSameAccountFromAnywhere) {
    std::string first = player;
    Json token = Json::ParseOrThrow(R"({"AccessToken": "77"})");
    Json other = Json::ParseOrThrow(R"({"AccessToken": "88"})");
    auto code = [&](const char* endpoint, const Json& arguments) {
        CallReply reply = backend->Call(endpoint, arguments, ticket);
        return reply.Error ? reply.Error->Code : 0;
    };
    EXPECT_EQ(code(Endpoint::LoginWithSocial, token), 1001);
    EXPECT_EQ(code(Endpoint::LinkSocial, token), 0);
    EXPECT_EQ(code(Endpoint::LinkSocial, token), 0); // each login of the game links again
    EXPECT_EQ(code(Endpoint::LinkSocial, other), 1011);
    EXPECT_EQ(LoginData()["InfoResultPayload"]["AccountInfo"]["FacebookInfo"]["FacebookId"].AsText(), "77");
    EXPECT_EQ(backend->Call(Endpoint::LoginWithSocial, token, "").Result["PlayerId"].AsText(), first);

    LogIn("another device");
    EXPECT_EQ(code(Endpoint::LinkSocial, token), 1012);
    token["ForceLink"] = true;
    EXPECT_EQ(code(Endpoint::LinkSocial, token), 0);
    EXPECT_EQ(backend->Call(Endpoint::LoginWithSocial, token, "").Result["PlayerId"].AsText(), player);
    EXPECT_EQ(code(Endpoint::UnlinkSocial, {}), 0);
    EXPECT_EQ(code(Endpoint::LoginWithSocial, token), 1001);
}
