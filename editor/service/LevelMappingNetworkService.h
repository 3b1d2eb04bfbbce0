#pragma once

#include "editor/service/EditorSession.h"
#include "platform/Http.h"

#include <functional>

namespace ORVO::LevelEditor {

// The editor's line to the level service. Every call has an owner, and its answer is dropped when that one
// has gone. A login that has expired ends the call and logs the designer out.
class LevelMappingNetworkService {
public:
    static LevelMappingNetworkService Instance;

    std::string Host = std::string("https://") + LevelServiceHost;
    std::string ApiKey;
    std::string TestsTag; // of the A/B tests as they were read
    std::string ThumbnailAddress(const std::string& levelId) const;

    using Owner = Ref<const Tracked>;
    struct Outcome {
        bool Done = false;
        std::string Reason;    // when it isn't; for the designer to read
        bool Outdated = false; // somebody else has changed it since it was read
        bool Missing = false;  // there is no such thing
    };
    using Callback = std::function<void(const Outcome&)>;
    template<class Data> using Received = std::function<void(const Outcome&, Data)>;

    // --- Login: both answer with the roles ---
    void LoginUser(Owner owner, const std::string& name, const std::string& password,
                   std::function<void(std::vector<std::string>)> success,
                   std::function<void(const std::string& reason)> error);
    void LoginUserCurrentCredentials(Owner owner, std::function<void(std::vector<std::string>)> success);

    // --- Reading ---
    // All that the editor needs, into the session's catalog. When a part is missing, that stays as it was.
    void LoadLevelsForLevelEditor(Owner owner, Callback complete);
    void LoadLevelEditorLevelFromServer(Owner owner, const std::string& levelId, bool fromDevelopment,
                                        Received<LevelPtr> complete);
    void LoadLevelMappingAbTests(Owner owner, Received<std::vector<LevelMappingAbTest>> complete);

    // Copies the order, and each level of the game, into the folder "Levels" of the game's data: for whoever
    // wants to look at them, or compare them, without the editor. `complete` comes in any case.
    void UpdateLevelMappingFromServer(Owner owner, std::function<void()> complete);

    // --- Writing. Nothing is saved unless the outcome says so ---
    // A level that was read by itself is refused when somebody else has changed it since. It comes back with
    // what the service has filled in.
    void SaveLevelToServer(Owner owner, LevelPtr level, bool fromDevelopment, bool reBalance,
                           Callback complete);
    void SaveLevelToServer(Owner owner, LevelPtr level, bool fromDevelopment, Callback complete) {
        SaveLevelToServer(owner, std::move(level), fromDevelopment, fromDevelopment, std::move(complete));
    }
    // Only what is planned for it: somebody else may have worked on the level itself.
    void SavePlan(Owner owner, const std::string& levelId, Callback complete);
    // One of `CopiesToSave`. Refused once when somebody else has saved that level since it was loaded.
    void SaveCopy(Owner owner, const std::string& levelId, Callback complete);
    void RenameLevel(Owner owner, LevelPtr level, const std::string& originalName, const std::string& newName,
                     Callback complete);
    void SaveEmptyLevelSlotToServer(Owner owner, const EmptyLevelSlot& slot, Callback complete);
    // Refused when somebody else has changed them since they were read.
    void SaveLevelMappingToServer(Owner owner, const std::vector<std::string>& levels, Callback complete);
    void SaveLevelMappingAbTests(Owner owner, const std::vector<LevelMappingAbTest>& tests,
                                 Callback complete);
    void DeactivateLevelOnDevelopment(Owner owner, const std::string& levelName, Callback complete);
    void UploadThumbnail(Owner owner, const std::string& levelName, const std::string& png,
                         Callback complete);

private:
    struct LoadChain;
    void MapLevelsToFilesFromDevelopment(Owner owner, std::function<void()> complete);
    std::string Area(bool development) const;
    std::string Key() const { return "?apiKey=" + Http::EncodeValue(ApiKey); }
    template<class Data> void Read(Owner owner, const std::string& address, std::vector<std::string> messages,
                                   Received<Data> done, std::string* tag = nullptr);
    void Put(Owner owner, const std::string& address, const Json& body, Callback complete,
             std::string* tag = nullptr, LevelPtr level = nullptr);

    std::map<std::string, std::string> levelTags; // by the level's address
};

inline LevelMappingNetworkService& Service() { return LevelMappingNetworkService::Instance; }

}
