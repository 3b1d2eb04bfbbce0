#include "backend/levels/LevelService.h"

#include "backend/Accounts.h"
#include "base/Checksum.h"
#include "base/Clock.h"
#include "base/Contains.h"
#include "base/Parallel.h"
#include "match3/model/LevelBuilder.h"
#include "match3/model/LevelText.h"
#include "player/LevelRecords.h"

#include <algorithm>
#include <cstdio>
#include <filesystem>

namespace ORVO {

namespace {

constexpr const char* Root = "/liveops-qv/";
constexpr std::int64_t SessionLength = 12 * 60 * 60 * 1000;
constexpr std::size_t LargestThumbnail = 4 << 20;

// What the designer did can't be done; the text says why.
struct RefusedRequest : Error {
    RefusedRequest(int status, const std::string& text) : Error(text), Status(status) {}
    int Status;
};

// `data` is JSON already: most of it lies in files as it is sent.
HttpResponse Reply(const std::string& message, const std::string& data = "null", int status = 200) {
    return {status,
            {{"Content-Type", "application/json"}},
            "{\"status\":" + ToText(status) + ",\"message\":" + Json(message).Dump() +
                ",\"timestamp\":" + ToText(Clock::Utc()) + ",\"data\":" + data + "}"};
}

HttpResponse Redirect(const std::string& to) { return {303, {{"Location", to}}, ""}; }

std::string Decode(std::string_view text, bool plusIsBlank = false) {
    auto digit = [](char c) {
        return c >= '0' && c <= '9' ? c - '0' : (c | 32) >= 'a' && (c | 32) <= 'f' ? (c | 32) - 'a' + 10 : -1;
    };
    std::string decoded;
    for (std::size_t i = 0; i < text.size(); ++i)
        if (text[i] == '%' && i + 2 < text.size() && digit(text[i + 1]) >= 0 && digit(text[i + 2]) >= 0) {
            decoded += char(digit(text[i + 1]) * 16 + digit(text[i + 2]));
            i += 2;
        } else
            decoded += plusIsBlank && text[i] == '+' ? ' ' : text[i];
    return decoded;
}

std::map<std::string, std::string> DecodePairs(const std::string& text) {
    std::map<std::string, std::string> pairs;
    for (const std::string& pair : Split(text, '&')) {
        std::size_t equals = std::min(pair.find('='), pair.size());
        std::string value = equals < pair.size() ? pair.substr(equals + 1) : "";
        pairs[Decode(pair.substr(0, equals), true)] = Decode(value, true);
    }
    return pairs;
}

const std::string* HeaderOf(const HttpRequest& request, std::string_view name) {
    for (const HttpHeader& header : request.Headers)
        if (SameWithoutCase(header.Name, name))
            return &header.Value;
    return nullptr;
}

// Differs when the text does.
std::string TagOf(const std::string& text) { return "\"" + ToText(std::int64_t(Checksum(text) >> 1)) + "\""; }

// Ids name files and addresses, and stand on lines of their own.
void CheckId(const std::string& id) {
    bool clean = std::none_of(id.begin(), id.end(),
                              [](unsigned char c) { return c < 32 || c == 127 || c == '/' || c == '\\'; });
    if (id.empty() || id.size() > LongestLevelName || !clean || Trim(id) != id || WellFormed(id) != id)
        throw RefusedRequest(400, "\"" + WellFormed(id) + "\" can't be the name of a level");
    for (const char* taken : {LevelFolder::EmptyPlace, "all", "old", "unbalancable", "deactivate", "rename"})
        if (SameWithoutCase(id, taken))
            throw RefusedRequest(400, "\"" + id + "\" has another meaning, and can't be the name of a level");
}

template<class Record> Record Body(const std::string& text) {
    try {
        return FromJson<Record>(Json::ParseOrThrow(text));
    } catch (const Error& error) {
        throw RefusedRequest(400, std::string("This can't be read: ") + error.what());
    }
}

}

struct LevelService::Call {
    const HttpRequest& Request;
    const Session& Who;
    std::vector<std::string> Path; // decoded
    std::map<std::string, std::string> Query;
    const std::string& Id() const { return Path.back(); }
    bool IsPlayground() const { return Path.front() == "playground"; }

    // The designer knows what is about to be overwritten.
    void CheckRead(const std::string& present, const std::string& what) const {
        const std::string* read = HeaderOf(Request, "If-Match");
        if (!read || *read != TagOf(present))
            throw RefusedRequest(412, what + ", so nothing was saved.");
    }
};

struct LevelService::Route {
    const char* Method;
    const char* Path; // "*" is any id; "%" either of the two areas
    HttpResponse (LevelService::*Answer)(const Call&);
    std::vector<const char*> Needs; // one of these roles; none: whoever is logged in
    bool HasKey = true;
};

// Fixed words come before ids.
const std::vector<LevelService::Route>& LevelService::Routes() {
    using S = LevelService;
    using namespace DesignerRole;
    static const std::vector<Route> routes = {
        {"GET", "development/levelmapping", &S::ReadOrder, {}},
        {"PUT", "development/levelmapping", &S::SaveOrder, {Read, Sync}},
        {"GET", "development/leveldefinition/old", &S::ReadOld, {}},
        {"GET", "development/leveldefinition/unbalancable/names", &S::ReadUnbalanceable, {}},
        {"GET", "development/leveldefinition/deactivate/*", &S::RetireLevel, {Write}},
        {"PUT", "development/leveldefinition/rename", &S::RenameLevel, {Sync}, false},
        {"GET", "%/leveldefinition/all", &S::ReadAll, {}},
        {"GET", "%/leveldefinition/*", &S::ReadLevel, {}},
        {"PUT", "development/leveldefinition/*", &S::SaveLevel, {Read, Write, Sync}},
        {"PUT", "playground/leveldefinition/*", &S::SaveLevel, {}},
        {"GET", "development/empty/level/all", &S::ReadSlots, {}, false},
        {"PUT", "development/empty/level", &S::SaveSlot, {Sync}, false},
        {"GET", "level/abtest/levelmapping", &S::ReadTests, {}, false},
        {"PUT", "level/abtest/levelmapping", &S::SaveTests, {Sync}, false},
        {"POST", "development/image/*", &S::SaveThumbnail, {}},
    };
    return routes;
}

LevelService::LevelService(Settings given)
    : Accounts(given.DataFolder + "/accounts.json"), settings(std::move(given)), game(settings.LevelsFolder),
      thumbnails(settings.DataFolder + "/images", ".png") {
    if (!settings.Log)
        settings.Log = [](const std::string& line) { std::fprintf(stderr, "%s\n", line.c_str()); };
}

std::string LevelService::AddFirstDesigner(const std::string& name, bool newPassword) {
    std::lock_guard hold(lock);
    if (!newPassword && !Accounts.Damage().empty())
        throw Error("The list of designers can't be read (" + Accounts.Damage() +
                    "). \"./play --new-password\" begins another.");
    return Accounts.Empty() || newPassword
               ? Accounts.Add(name, {DesignerRole::Read, DesignerRole::Write, DesignerRole::Sync})
               : "";
}

void LevelService::EndSessions() {
    std::lock_guard hold(lock);
    sessions.clear();
}

// --- Requests ---

HttpHandler LevelService::Requests() {
    return [this](const HttpRequest& request) {
        std::lock_guard hold(lock);
        try {
            return Answer(request);
        } catch (const RefusedRequest& refused) {
            return Reply(refused.what(), "null", refused.Status);
        } catch (const std::exception& error) {
            settings.Log(std::string("Level service: ") + error.what());
            return Reply(error.what(), "null", 500);
        }
    };
}

HttpResponse LevelService::Answer(const HttpRequest& request) {
    std::string address =
        request.Address.substr(std::min(request.Address.find("://") + 3, request.Address.size()));
    address = address.substr(std::min(address.find('/'), address.size()));
    std::size_t question = std::min(address.find('?'), address.size());
    std::string path = address.substr(0, question);
    if (path.starts_with("/thumbnails/"))
        return ReadThumbnail(Decode(path.substr(12)));
    if (!path.starts_with(Root))
        throw RefusedRequest(404, "There is nothing here");
    path = path.substr(std::string_view(Root).size());
    if (path == "login" || path == "login/")
        return request.Method == "POST"
                   ? LogIn(request)
                   : HttpResponse{200, {{"Content-Type", "text/html"}}, "Please log in."};

    const Session* session = FindSession(request);
    if (!session)
        return Redirect(std::string(Root) + "login");
    Call call{
        request, *session, {}, DecodePairs(question < address.size() ? address.substr(question + 1) : "")};
    for (const std::string& part : Split(path, '/')) // first, so that a "/" in an id stays part of it
        call.Path.push_back(Decode(part));
    if (call.Path.back().empty())
        call.Path.pop_back();

    HttpResponse response;
    auto fits = [&](const Route& route) {
        std::vector<std::string> parts = Split(route.Path, '/');
        return request.Method == route.Method &&
               std::equal(parts.begin(), parts.end(), call.Path.begin(), call.Path.end(),
                          [](const std::string& wanted, const std::string& part) {
                              return wanted == part || wanted == "*" ||
                                     (wanted == "%" && (part == "development" || part == "playground"));
                          });
    };
    auto route = std::find_if(Routes().begin(), Routes().end(), fits);
    if (path == "home")
        response = {200, {}, ""};
    else if (route == Routes().end())
        throw RefusedRequest(404, "There is nothing here");
    else if (route->HasKey && !settings.ApiKey.empty() && call.Query["apiKey"] != settings.ApiKey)
        throw RefusedRequest(403, "The key is wrong");
    else if (!session->May(route->Needs))
        throw RefusedRequest(403, "You are not allowed to do this");
    else
        response = (this->*route->Answer)(call);
    response.Headers.push_back({"roles", Join(session->Roles, ",")});
    return response;
}

HttpResponse LevelService::LogIn(const HttpRequest& request) {
    auto form = DecodePairs(request.Body);
    auto roles = Accounts.LogIn(form["username"], form["password"]);
    if (!roles)
        return Redirect(std::string(Root) + "login?error");
    std::erase_if(sessions, [](const auto& old) { return old.second.Expiry <= Clock::Utc(); });
    std::string token = RandomToken();
    sessions[token] = {*roles, Clock::Utc() + SessionLength};
    HttpResponse response = Redirect(std::string(Root) + "home");
    response.Headers.push_back(
        {"Set-Cookie", "session=" + token + "; Path=/; Secure; HttpOnly; SameSite=Strict"});
    return response;
}

const LevelService::Session* LevelService::FindSession(const HttpRequest& request) const {
    const std::string* cookies = HeaderOf(request, "Cookie");
    for (const std::string& cookie : Split(cookies ? *cookies : "", ';'))
        if (std::string pair = Trim(cookie); pair.starts_with("session="))
            if (auto found = sessions.find(pair.substr(8));
                found != sessions.end() && found->second.Expiry > Clock::Utc())
                return &found->second;
    return nullptr;
}

bool LevelService::Session::May(const std::vector<const char*>& needed) const {
    return needed.empty() ||
           std::any_of(needed.begin(), needed.end(), [&](const char* role) { return Contains(Roles, role); });
}

// --- The order ---

HttpResponse LevelService::ReadOrder(const Call&) {
    std::vector<std::string> order = game.Order();
    HttpResponse response = Reply("Successfully retrieved level mapping", ToJson(order).Dump());
    response.Headers.push_back({"ETag", TagOf(Join(order, "\n"))});
    return response;
}

HttpResponse LevelService::SaveOrder(const Call& call) {
    call.CheckRead(Join(game.Order(), "\n"), "The level order was changed since you loaded it");
    auto order = Body<std::vector<std::string>>(call.Request.Body);
    std::vector<std::string> present = game.Order(); // may hold one that has got lost since
    for (const std::string& id : order)
        if (id != LevelFolder::EmptyPlace) {
            CheckId(id);
            if (!game.Has(id) && !game.Retired.Has(id) && !Contains(present, id))
                throw RefusedRequest(422, "There is no level \"" + id +
                                              "\" that could be in the order of the game, so "
                                              "nothing was saved.");
        }
    if (std::all_of(order.begin(), order.end(),
                    [](const std::string& id) { return id == LevelFolder::EmptyPlace; }))
        throw RefusedRequest(400, "The game can't start without a level in its order, so nothing was saved.");
    game.Places.CheckWhole<EmptyLevelSlot>();
    game.SetOrder(order);
    ForgetPlans(present, order);
    HttpResponse response = Reply("Successfully saved level mapping");
    response.Headers.push_back({"ETag", TagOf(Join(order, "\n"))});
    return response;
}

// Those for places that have got a level, or are gone. One that stood at no empty place before was left
// behind when somebody edited the order by hand: it stays until that one has moved it.
void LevelService::ForgetPlans(const std::vector<std::string>& before,
                               const std::vector<std::string>& order) const {
    std::vector<EmptyLevelSlot> slots = game.Places.Read<EmptyLevelSlot>();
    auto waits = [](const std::vector<std::string>& ids, int place) {
        return place >= 0 && place < int(ids.size()) && ids[std::size_t(place)] == LevelFolder::EmptyPlace;
    };
    auto isOver = [&](const EmptyLevelSlot& slot) {
        int place = 0;
        return TryParseInt(slot.id.substr(slot.id.rfind('_') + 1), place) && waits(before, place) &&
               !waits(order, place);
    };
    if (std::erase_if(slots, isOver) > 0)
        game.Places.Write(slots);
}

// --- Levels ---

namespace {

std::string PlanKey(const std::string& id, bool playground) { return (playground ? "playground/" : "") + id; }

}

// The playground's begin with "playground/". Of a damaged level goes out what is wrong with it, so that
// nobody gives its name to another.
std::string LevelService::LevelReply(const std::string& key, const std::string& definition,
                                     const Plans& plans) const {
    auto known = plans.find(key);
    Plan plan = known != plans.end() ? known->second : Plan();
    std::string id = Json(key.substr(key.find('/') + 1)).Dump(), sent, wrong;
    try {
        const Match3::LevelView level = Match3::ReadLevelText(definition);
        CheckKinds(level);
        sent = ToJson(level).Dump();
    } catch (const Error& error) {
        sent = "{\"Id\":" + id + "}";
        wrong = error.what();
    }
    return "{\"id\":" + id + ",\"definition\":" + sent + ",\"winRatio\":" + ToText(plan.winRatio) +
           ",\"balanced\":true,\"balanceable\":" + (plan.balanceable ? "true" : "false") +
           ",\"error\":" + Json(wrong).Dump() + "}";
}

std::string LevelService::ListReply(const RecordFolder& levels) const {
    const Plans plans = ReadPlans();
    std::vector<std::string> ids = levels.Ids(), records(ids.size());
    std::atomic<bool> failed = false;
    InParallel(ids.size(), [&](std::size_t i) {
        try {
            records[i] =
                LevelReply(PlanKey(ids[i], &levels == &game.Playground), levels.Read(ids[i]).value(), plans);
        } catch (const std::exception&) {
            failed = true;
        }
    });
    if (failed) // an editor that misses some would offer their names to others
        throw Error("Some levels can't be read");
    return "[" + Join(records, ",") + "]";
}

HttpResponse LevelService::ReadAll(const Call& call) {
    return Reply("Successfully retrieved levels", ListReply(call.IsPlayground() ? game.Playground : game));
}

HttpResponse LevelService::ReadOld(const Call&) {
    return Reply("Successfully retrieved levels", ListReply(game.Retired));
}

HttpResponse LevelService::ReadUnbalanceable(const Call&) {
    std::vector<std::string> names;
    for (const auto& [id, plan] : ReadPlans())
        if (!plan.balanceable && game.Has(id))
            names.push_back(id);
    return Reply("Successfully retrieved level names", ToJson(names).Dump());
}

HttpResponse LevelService::ReadLevel(const Call& call) {
    const RecordFolder& levels = call.IsPlayground() ? game.Playground : game;
    auto definition = levels.Read(call.Id());
    if (!definition)
        throw RefusedRequest(404, "There is no level \"" + WellFormed(call.Id()) + "\"");
    HttpResponse response =
        Reply("Successfully retrieved level",
              LevelReply(PlanKey(call.Id(), call.IsPlayground()), *definition, ReadPlans()));
    response.Headers.push_back({"ETag", TagOf(*definition)});
    return response;
}

HttpResponse LevelService::SaveLevel(const Call& call) {
    // A name from the order is a promise to the players, also when somebody only plays around.
    if (call.IsPlayground() && !call.Who.May({DesignerRole::Write}) && Contains(game.Order(), call.Id()))
        throw RefusedRequest(403, "You are not allowed to save a level that is part of the level order.");
    const RecordFolder& levels = call.IsPlayground() ? game.Playground : game;
    if (HeaderOf(call.Request, "If-Match"))
        call.CheckRead(levels.Read(call.Id()).value_or(""), "The level was changed since you loaded it");
    std::string definition = Store(call, call.Id());
    HttpResponse response =
        Reply("Successfully saved level",
              LevelReply(PlanKey(call.Id(), call.IsPlayground()), definition, ReadPlans()));
    response.Headers.push_back({"ETag", TagOf(definition)});
    return response;
}

// Two names that differ in nothing else get mixed up, by people and on some disks.
void LevelService::CheckLetters(const std::string& id, const RecordFolder& levels) const {
    if (levels.Has(id))
        return;
    for (const std::string& present : levels.Ids())
        if (SameWithoutCase(present, id) && present != id)
            throw RefusedRequest(409, "There is already a level \"" + present +
                                          "\". Choose a name that differs in more than capital letters.");
}

// Gives back the definition as it is kept.
std::string LevelService::Store(const Call& call, const std::string& id) {
    CheckId(id);
    auto level = Body<LevelViewEditor>(call.Request.Body);
    if (level.id != id || level.definition.Id != id)
        throw RefusedRequest(400, "The level is named differently inside");
    bool toPlayground = call.IsPlayground();
    const RecordFolder& levels = toPlayground ? game.Playground : game;
    game.Plans.CheckWhole<Plan>();
    CheckLetters(id, levels);
    if (!toPlayground)
        CheckLetters(id, game.Retired);
    Match3::LevelView& definition = level.definition;
    // The editor has no controls for these.
    Match3::LevelView before;
    std::string old = levels.Read(id).value_or("");
    if (old.empty() && !toPlayground) // it comes back
        old = game.Retired.Read(id).value_or("");
    if (std::optional<Json> read = Json::Parse(old)) // else it is new, or damaged
        try {
            FromJson(*read, before);
        } catch (const Error&) {
        }
    using Match3::LevelDifficulty;
    if (!definition.Spicy && before.Spicy)
        definition.Difficulty = LevelDifficulty::Normal;
    else if (definition.Difficulty == LevelDifficulty::Normal)
        definition.Difficulty = definition.Spicy == before.Spicy ? before.Difficulty : LevelDifficulty::Hard;
    if (definition.Version == 0)
        definition.Version = std::max(before.Version, 1);

    MakePlayable(definition);
    if (!toPlayground)
        try { // a player who came to it would be stuck
            CheckKinds(definition);
            SharedRandom random;
            BuildLevel(definition, Match3::PlayType::Bot, std::make_shared<Match3::LevelAttempt>(random));
        } catch (const Error& error) {
            throw RefusedRequest(422, std::string("This level cannot be played: ") + error.what());
        }
    if (!toPlayground)
        game.SetOrder(game.Order()); // a new level isn't in it by itself
    std::string text = LevelText(definition, old);
    const bool isNew = !levels.Has(id);
    if (isNew || text != old)
        levels.Write(id, text);
    std::string key = PlanKey(id, toPlayground);
    Plans plans = ReadPlans();
    plans[key] = {key, level.winRatio, level.balanceable};
    try {
        SavePlans(plans);
    } catch (...) { // or the next try would meet this one as somebody else's
        if (isNew)
            levels.Remove(id);
        else if (text != old)
            levels.Write(id, old);
        throw;
    }
    if (!toPlayground)
        game.Retired.Remove(id);
    return text;
}

// The log tells of what had to be left out.
template<class Record> std::vector<Record> LevelService::ReadRecords(const RecordFile& file) const {
    std::string damage;
    std::vector<Record> records = file.Read<Record>(&damage);
    if (!damage.empty())
        settings.Log(damage);
    return records;
}

LevelService::Plans LevelService::ReadPlans() const {
    Plans plans;
    for (const Plan& plan : ReadRecords<Plan>(game.Plans))
        plans[plan.id] = plan;
    return plans;
}

void LevelService::SavePlans(const Plans& plans) const {
    std::vector<Plan> stored;
    for (const auto& [id, plan] : plans)
        stored.push_back(plan);
    std::sort(stored.begin(), stored.end(),
              [](const Plan& a, const Plan& b) { return IdComesFirst(a.id, b.id); });
    game.Plans.Write(stored);
}

HttpResponse LevelService::RenameLevel(const Call& call) {
    auto given = call.Query;
    std::string from = given["originalName"], to = given["newName"];
    CheckId(from);
    if (!game.Has(from))
        throw RefusedRequest(404, "There is no level \"" + from + "\"");
    std::string definition = Store(call, to);
    if (from != to) {
        // It keeps its place in the game, unless the new name has one already.
        std::vector<std::string> order = game.Order();
        std::string inItsPlace = Contains(order, to) ? LevelFolder::EmptyPlace : to;
        std::replace(order.begin(), order.end(), from, inItsPlace);
        game.SetOrder(order);
        Plans plans = ReadPlans();
        plans.erase(from);
        SavePlans(plans);
        thumbnails.Remove(to); // it shows another level
        if (auto picture = thumbnails.Read(from))
            thumbnails.Write(to, *picture);
        thumbnails.Remove(from);
        game.Remove(from); // last: whatever ends this too early leaves two levels, and never none
    }
    return Reply("Successfully renamed level", LevelReply(to, definition, ReadPlans()));
}

HttpResponse LevelService::RetireLevel(const Call& call) {
    auto definition = game.Read(call.Id());
    if (!definition)
        throw RefusedRequest(404, "There is no level \"" + WellFormed(call.Id()) + "\"");
    game.SetOrder(game.Order()); // it keeps its place there
    game.Retired.Write(call.Id(), *definition);
    game.Remove(call.Id());
    return Reply("Successfully deactivated level");
}

// --- Planned places, tests, thumbnails ---

HttpResponse LevelService::ReadSlots(const Call&) {
    return Reply("Successfully retrieved empty level slots",
                 ToJson(ReadRecords<EmptyLevelSlot>(game.Places)).Dump());
}

HttpResponse LevelService::SaveSlot(const Call& call) {
    auto slot = Body<EmptyLevelSlot>(call.Request.Body);
    CheckId(slot.id);
    std::vector<EmptyLevelSlot> slots = game.Places.Read<EmptyLevelSlot>();
    std::erase_if(slots, [&](const EmptyLevelSlot& each) { return each.id == slot.id; });
    slots.push_back(std::move(slot));
    std::sort(slots.begin(), slots.end(),
              [](const EmptyLevelSlot& a, const EmptyLevelSlot& b) { return IdComesFirst(a.id, b.id); });
    game.Places.Write(slots);
    return Reply("Successfully saved empty level slot");
}

HttpResponse LevelService::ReadTests(const Call&) {
    std::string tests = ToJson(ReadRecords<LevelMappingAbTest>(game.Tests)).Dump();
    HttpResponse response = Reply("Successfully retrieved level loop", tests);
    response.Headers.push_back({"ETag", TagOf(tests)});
    return response;
}

HttpResponse LevelService::SaveTests(const Call& call) {
    call.CheckRead(ToJson(game.Tests.Read<LevelMappingAbTest>()).Dump(),
                   "The A/B tests were changed since you loaded them");
    auto tests = Body<std::vector<LevelMappingAbTest>>(call.Request.Body);
    game.Tests.Write(tests);
    HttpResponse response = Reply("Successfully saved level loop");
    response.Headers.push_back({"ETag", TagOf(ToJson(tests).Dump())});
    return response;
}

// The form has one field, with the picture in it.
HttpResponse LevelService::SaveThumbnail(const Call& call) {
    CheckId(call.Id());
    const std::string& body = call.Request.Body;
    std::size_t line = body.find("\r\n"), begin = body.find("\r\n\r\n");
    std::size_t end = line == body.npos ? body.npos : body.rfind("\r\n" + body.substr(0, line));
    if (begin == body.npos || end == body.npos || end < begin + 4)
        throw RefusedRequest(400, "There is no picture in this form");
    std::string picture = body.substr(begin + 4, end - begin - 4);
    if (!picture.starts_with("\x89PNG\r\n\x1a\n") || picture.size() > LargestThumbnail)
        throw RefusedRequest(400, "A thumbnail is a small PNG");
    thumbnails.Write(call.Id(), picture);
    return Reply("Successfully saved image");
}

HttpResponse LevelService::ReadThumbnail(const std::string& name) const {
    auto picture = name.ends_with(".png") ? thumbnails.Read(name.substr(0, name.size() - 4)) : std::nullopt;
    if (!picture)
        return {404, {}, ""};
    return {200, {{"Content-Type", "image/png"}}, *picture};
}

}
