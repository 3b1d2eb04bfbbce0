#pragma once

#include "platform/Signal.h"
#include "player/PlayerRecords.h"
#include "player/calls/PlayerCalls.h"
#include "session/LocalSaveData.h"

#include <memory>

namespace ORVO {

class Component;
struct InventoryItem;
struct LevelViewEditor;

namespace Match3 {
enum class DifficultyLevel;
struct LevelView;
struct Match3GameStats;
}

// The player, as the game knows them. The backend has the original and never gets this copy: whatever the
// player does is changed here at once and reported as a call, and the next login brings what the backend made
// of it. `Deeds.h` does both.
//
// There is always a player, before the login an empty one. A login replaces everything in it: look things up
// when they are needed, and keep no pointers to them.
class Player : public PlayerRecords {
public:
    static Player Instance;

    bool Synced = false; // the progress has come from the backend

    // --- Lives ---
    int GetRealLives(); // 1 while they are unlimited
    int GetDisplayLives();
    void ReduceLives(int amount);
    bool LivesAreFull() const { return Lives.AreFull(); }
    std::int64_t TimeTillNextLife(); // in milliseconds; 0 when they are full
    std::int64_t TimeTillFullLives();

    // --- Levels ---
    std::array<bool, 3> boosterStates{}; // boosters chosen for the next level
    bool IsBoosterNotUnlimited(int slot) const;
    std::shared_ptr<const Match3::LevelView> Level; // the current one, as the backend sent it last
    std::shared_ptr<const Match3::Match3GameStats> LastMatch3Stats;

    // A level from the editor that is played in place of the player's own.
    std::shared_ptr<LevelViewEditor> EditorLevel;
    void SetEditorLevel(std::shared_ptr<LevelViewEditor> level, Match3::DifficultyLevel difficulty);

    // --- Rewards and costs. Who gives or takes them reports that; only the star pass, piggy bank and
    // tutorials do it themselves. With `toDisplay` the counters show a gain at once, else floaters bring it.
    void AddRewardItems(const Resources& rewards, bool toDisplay);
    void AddRewardItem(const Resource& reward, bool toDisplay) { AddRewardItems({reward}, toDisplay); }
    void AddCatalogItem(const CatalogItem& item, const ItemCatalog& catalog, bool toDisplay);
    void AddVirtualCurrency(std::string_view code, int amount, bool toDisplay);
    // Takes the coins, or opens the shop, which is told who asked.
    bool TryCoinPurchase(int price, const std::string& source);
    void SyncDisplayValues();

    void AddSeenTutorial(const std::string& tag);

    // --- Story ---
    int PaidForTask = 0;                  // diamonds for the task whose scene is about to play, or plays
    int CurrentChapter() const;           // from 0, in the order of the story book
    bool CurrentChapterNotInGame = false; // the player has come further than this build goes

    // --- Star pass and piggy bank ---
    // The season that the player is in, or none. One that has ended is closed first.
    const Season* GetCurrentSeason();
    void ResetToNewStarPassSeason(const Season* next, const Season* ended);
    void UnlockStarPass();
    void PurchasedPiggyBank(bool toDisplay = true);
    Calls::ClaimStarPassRewards GatheredStarPassRewards; // collected, but not reported yet
    std::size_t FetchedSeasonRewards = 0;                // of the last season, until the backend knows

    // --- Name and picture ---
    const std::optional<std::string>& GetPlayerName() const;
    void SetPlayerName(const std::string& name);
    bool PlayerHasChangedName = false;

    // --- What friends have sent, as of the last answer ---
    struct InboxState {
        bool HasSentLives = false, HasLiveRequests = false, HasPendingInvites = false,
             CanCheckInFriend = false;
        std::int64_t AskedAt = 0; // by the server's clock; 0: not yet, or there may be more by now

        template<class Archive> void Fields(Archive& a) {
            a("HasSentLives", HasSentLives)("HasLiveRequests", HasLiveRequests);
            a("HasPendingInvites", HasPendingInvites)("CanCheckInFriend", CanCheckInFriend);
        }
    } Inbox;

    // --- Odds and ends ---
    bool GuestbookHasPendingInvitations = false;
    bool HasOrHadEmailRegistered = false;
    std::string advertisingId;
    struct ExperimentGroup {
        int id = 0;
        int variant = 0;

        template<class Archive> void Fields(Archive& a) { a("id", id)("variant", variant); }
    };
    std::optional<ExperimentGroup> Experiment;
    void SendNewPlayerEvent();

    // --- What the backend sends: at the login, and with the answer to any call ---
    void UpdateVirtualCurrencies(const OrderedMap<std::string, int>& currencies);
    void UpdateInventory(const std::vector<InventoryItem>& items);
    void UpdateReadOnlyPlayerProgress(const Json& record);
    void UpdateReadOnlyStoryProgress(const Json* record); // none before the story has begun
    void UpdateStarPassState(const Json& record, bool isAnswer);
    void UpdateGuestBookData(const Json& record, bool updateSocialRoom);
    void UpdateFriendsRoom(const Json& record); // the part of the guest book that friends change
    void UpdateEvents(const Json& record, bool isLogin);
    void UpdatePiggyBank(const Json& record);
    void UpdateLeaderBoard(const Json& record);

    // --- For those who show it ---
    static Signal<const std::string&> NeedsCoins;  // the shop opens; who asked
    static Signal<const std::string&> NeedsItem;   // none is left of it: its bundle is offered
    static Signal<const Resource&> RepairRewarded; // the world plays that step of the repair group
    static Signal<> LeaderBoardChanged;            // the badge shows or hides itself
    static Signal<int> GuestBookChanged;           // rooms before
    static Ref<Component> GuestBookDialog;         // the world's; open while its object is active

    // --- This device ---
    static LocalSaveData& GetLocalSaveData();
    static PlayerSettings& GetSettings() { return GetLocalSaveData().Settings; }
    static void LoadLocalData();
    static void SaveLocalData();
    static void RemoveLocalData();

private:
    void SettleClaims(const Rules::Claims& claims, bool toDisplay);
    void AskForInvitations();
};

}
