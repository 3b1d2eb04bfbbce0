#include "editor/service/LevelMappingNetworkService.h"

#include "base/Contains.h"
#include "platform/Engine.h"
#include "platform/services/ServiceThread.h"

namespace ORVO::LevelEditor {

LevelMappingNetworkService LevelMappingNetworkService::Instance;

namespace {

constexpr const char* Login = "/liveops-qv/login";
constexpr const char* AbTests = "/liveops-qv/level/abtest/levelmapping/";

const std::string* HeaderOf(const Http::Answer& answer, std::string_view name) {
    for (const HttpHeader& header : answer.Headers)
        if (SameWithoutCase(header.Name, name))
            return &header.Value;
    return nullptr;
}

bool EndsAtLogin(const Http::Answer& answer) { return answer.FinalAddress.find(Login) != std::string::npos; }

// What the service says about a refusal, or the connection about itself.
std::string ReasonOf(const Http::Answer& answer) {
    if (std::optional<Json> reply = Json::Parse(answer.Body))
        if (const Json* message = reply->Find("message"); message && message->IsText())
            return message->AsText();
    return answer.ErrorText.empty() ? "The service answered nonsense" : answer.ErrorText;
}

// False when the login has expired.
bool ValidateAuthentication(const Http::Answer& answer) {
    if (!EndsAtLogin(answer))
        return true;
    Log::Write("Not Authenticated");
    EditorSession::Instance.LogOut();
    return false;
}

}

std::string LevelMappingNetworkService::Area(bool development) const {
    return Host + (development ? "/liveops-qv/development/" : "/liveops-qv/playground/");
}

std::string LevelMappingNetworkService::ThumbnailAddress(const std::string& levelId) const {
    return Host + "/thumbnails/" + Http::EncodeSegment(levelId) + ".png";
}

// --- Login ---

void LevelMappingNetworkService::LoginUser(Owner owner, const std::string& name, const std::string& password,
                                           std::function<void(std::vector<std::string>)> success,
                                           std::function<void()> error) {
    Http::PostForm(owner, Host + Login, {{"username", name}, {"password", password}},
                   [success, error](const Http::Answer& answer) {
                       if (answer.Failed || EndsAtLogin(answer))
                           error();
                       else if (const std::string* roles = HeaderOf(answer, "roles"))
                           success(Split(*roles, ','));
                   });
}

void LevelMappingNetworkService::LoginUserCurrentCredentials(
    Owner owner, std::function<void(std::vector<std::string>)> success) {
    Http::Get(owner, Area(true) + "levelmapping/" + Key(), [success](const Http::Answer& answer) {
        const std::string* roles = HeaderOf(answer, "roles");
        if (answer.Failed || EndsAtLogin(answer) || !roles)
            Log::Write("Not logged in yet");
        else
            success(Split(*roles, ','));
    });
}

// --- Reading ---

template<class Data> void LevelMappingNetworkService::Read(Owner owner, const std::string& address,
                                                           std::vector<std::string> messages,
                                                           Received<Data> done, std::string* tag) {
    Http::Get(owner, address, [owner, messages, done, tag](const Http::Answer& answer) {
        if (!ValidateAuthentication(answer))
            return;
        if (answer.Failed) {
            Log::Write("Error While Sending: " + answer.ErrorText);
            return done({false, ReasonOf(answer)}, {});
        }
        // Thousands of levels take longer to read than a frame lasts.
        ServiceThread::Do([owner, messages, done, tag, answer] {
            auto data = std::make_shared<Data>();
            Outcome outcome;
            try {
                Json reply = Json::ParseOrThrow(answer.Body);
                outcome.Done = Contains(messages, reply.At("message").AsText());
                if (outcome.Done)
                    FromJson(reply.At("data"), *data);
                else
                    outcome.Reason = reply.At("message").AsText();
            } catch (const Error& error) {
                outcome = {false, std::string("The service answered nonsense: ") + error.what()};
            }
            Post(owner, [done, tag, outcome, data, answer] {
                const std::string* sent = HeaderOf(answer, "ETag");
                if (tag && outcome.Done)
                    *tag = sent ? *sent : "";
                done(outcome, std::move(*data));
            });
        });
    });
}

// One request after the other; each step hands on what it has found.
struct LevelMappingNetworkService::LoadChain : std::enable_shared_from_this<LoadChain> {
    LevelMappingNetworkService& Service;
    Owner Caller;
    Callback Complete;
    LevelCatalog Catalog;
    std::vector<std::string> UnbalanceableNames;

    LoadChain(LevelMappingNetworkService& service, Owner caller, Callback complete)
        : Service(service), Caller(caller), Complete(std::move(complete)) {}

    template<class Data> void Step(const std::string& address, std::vector<std::string> messages,
                                   void (LoadChain::*next)(Data), std::string* tag = nullptr) {
        Service.Read<Data>(
            Caller, address, std::move(messages),
            [self = shared_from_this(), next](const Outcome& outcome, Data data) {
                if (outcome.Done)
                    (self.get()->*next)(std::move(data));
                else
                    self->Complete(outcome);
            },
            tag);
    }

    void Begin() {
        Step(Service.Area(true) + "levelmapping/" + Service.Key(), {"Successfully retrieved level mapping"},
             &LoadChain::HasOrder, &Catalog.MappingTag);
    }
    void HasOrder(std::vector<std::string> order) {
        Catalog.LevelMapping = std::move(order);
        Step(Service.Area(true) + "leveldefinition/old" + Service.Key(), NamesOrLevels, &LoadChain::HasOld);
    }
    void HasOld(std::vector<LevelPtr> levels) {
        if (Keep(levels, {Environment::Old}))
            Step(Service.Area(true) + "leveldefinition/unbalancable/names" + Service.Key(), NamesOrLevels,
                 &LoadChain::HasUnbalanceable);
    }
    void HasUnbalanceable(std::vector<std::string> names) {
        UnbalanceableNames = std::move(names);
        Step(Service.Area(true) + "leveldefinition/all" + Service.Key() + "&full=true",
             {"Successfully retrieved levels"}, &LoadChain::HasDevelopment);
    }
    void HasDevelopment(std::vector<LevelPtr> levels) {
        if (!Keep(levels, {Environment::Development}))
            return;
        LevelsById& unbalanceable = Catalog.Levels[Environment::Unbalanceable];
        for (const std::string& name : UnbalanceableNames)
            if (LevelPtr level = Catalog.Find(Environment::Development, name))
                unbalanceable[name] = level;
        Step(Service.Area(true) + "empty/level/all", {"Successfully retrieved empty level slots"},
             &LoadChain::HasSlots);
    }
    void HasSlots(std::vector<EmptyLevelSlot> slots) {
        for (std::size_t i = 0; i < Catalog.LevelMapping.size(); ++i) {
            if (Catalog.LevelMapping[i] != LevelCatalog::EmptyPlace)
                continue;
            std::string id = "Empty_" + ToText(int(i));
            auto slot = std::find_if(slots.begin(), slots.end(),
                                     [&](const EmptyLevelSlot& each) { return each.id == id; });
            Catalog.EmptyLevelSlots[id] =
                slot != slots.end() ? std::make_shared<EmptyLevelSlot>(*slot) : nullptr;
        }
        Step(Service.Area(false) + "leveldefinition/all" + Service.Key() + "&full=true",
             {"Successfully retrieved levels"}, &LoadChain::HasPlayground);
    }
    void HasPlayground(std::vector<LevelPtr> levels) {
        if (!Keep(levels, {Environment::Playground}))
            return;
        EditorSession::Instance.Catalog = std::move(Catalog);
        Complete({true, ""});
    }

    // All but those that are old too.
    bool Keep(std::vector<LevelPtr>& levels, const char* environment) {
        LevelsById& kept = Catalog.Levels[environment];
        for (LevelPtr& level : levels)
            if (level && !Catalog.Find(Environment::Old, level->id) &&
                !kept.emplace(level->id, level).second) {
                Complete({false, "The service has two levels \"" + level->id + "\""});
                return false;
            }
        return true;
    }

    inline static const std::vector<std::string> NamesOrLevels = {"Successfully retrieved level names",
                                                                  "Successfully retrieved levels"};
};

void LevelMappingNetworkService::LoadLevelsForLevelEditor(Owner owner, Callback complete) {
    std::make_shared<LoadChain>(*this, owner, std::move(complete))->Begin();
}

void LevelMappingNetworkService::LoadLevelEditorLevelFromServer(Owner owner, const std::string& levelId,
                                                                bool fromDevelopment,
                                                                Received<LevelPtr> complete) {
    Read<LevelPtr>(owner, Area(fromDevelopment) + "leveldefinition/" + Http::EncodeSegment(levelId) + Key(),
                   {"Successfully retrieved level"}, std::move(complete));
}

void LevelMappingNetworkService::LoadLevelMappingAbTests(Owner owner,
                                                         Received<std::vector<LevelMappingAbTest>> complete) {
    Read<std::vector<LevelMappingAbTest>>(owner, Host + AbTests, {"Successfully retrieved level loop"},
                                          std::move(complete), &testsTag);
}

// --- Writing ---

void LevelMappingNetworkService::Put(Owner owner, const std::string& address, const Json& body,
                                     Callback complete, std::string* tag) {
    std::vector<HttpHeader> headers = {{"Content-Type", "application/json"}};
    if (tag && !tag->empty())
        headers.push_back({"If-Match", *tag});
    Http::Put(owner, address, body.Dump(), headers, [complete, tag](const Http::Answer& answer) {
        if (!ValidateAuthentication(answer))
            return;
        Log::Write("Status Code: " + ToText(answer.Status));
        bool done = !answer.Failed && answer.Status == 200;
        const std::string* sent = HeaderOf(answer, "ETag");
        if (done && tag)
            *tag = sent ? *sent : "";
        complete({done, done ? "" : ReasonOf(answer)});
    });
}

void LevelMappingNetworkService::SaveLevelToServer(Owner owner, LevelPtr level, bool fromDevelopment,
                                                   bool reBalance, Callback complete) {
    level->balanced = !reBalance;
    Put(owner, Area(fromDevelopment) + "leveldefinition/" + Http::EncodeSegment(level->id) + "/" + Key(),
        ToJson(*level), [level, fromDevelopment, complete](const Outcome& outcome) {
            if (outcome.Done)
                EditorSession::Instance.Catalog
                    .Levels[fromDevelopment ? Environment::Development : Environment::Playground][level->id] =
                    level;
            complete(outcome);
        });
}

void LevelMappingNetworkService::RenameLevel(Owner owner, const LevelViewEditor& level,
                                             const std::string& originalName, const std::string& newName,
                                             Callback complete) {
    Put(owner,
        Area(true) + "leveldefinition/rename?newName=" + Http::EncodeValue(newName) +
            "&originalName=" + Http::EncodeValue(originalName),
        ToJson(level), std::move(complete));
}

void LevelMappingNetworkService::SaveEmptyLevelSlotToServer(Owner owner, const EmptyLevelSlot& slot,
                                                            Callback complete) {
    Put(owner, Area(true) + "empty/level/", ToJson(slot), std::move(complete));
}

void LevelMappingNetworkService::SaveLevelMappingToServer(Owner owner, const std::vector<std::string>& levels,
                                                          Callback complete) {
    Put(owner, Area(true) + "levelmapping" + Key(), ToJson(levels), std::move(complete),
        &EditorSession::Instance.Catalog.MappingTag);
}

void LevelMappingNetworkService::SaveLevelMappingAbTests(Owner owner,
                                                         const std::vector<LevelMappingAbTest>& tests,
                                                         Callback complete) {
    Put(owner, Host + AbTests, ToJson(tests), std::move(complete), &testsTag);
}

void LevelMappingNetworkService::DeactivateLevelOnDevelopment(Owner owner, const std::string& levelName,
                                                              Callback complete) {
    Http::Get(owner, Area(true) + "leveldefinition/deactivate/" + Http::EncodeSegment(levelName) + Key(),
              [complete](const Http::Answer& answer) {
                  if (ValidateAuthentication(answer))
                      complete({!answer.Failed, answer.Failed ? ReasonOf(answer) : ""});
              });
}

void LevelMappingNetworkService::UploadThumbnail(Owner owner, const std::string& levelName,
                                                 const std::string& png, Callback complete) {
    Http::PostFile(owner, Area(true) + "image/" + Http::EncodeSegment(levelName) + "/" + Key(),
                   {"image", levelName + ".png", "image/png", png}, [complete](const Http::Answer& answer) {
                       if (ValidateAuthentication(answer))
                           complete({!answer.Failed, answer.Failed ? ReasonOf(answer) : ""});
                   });
}

}
