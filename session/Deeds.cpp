#include "session/Deeds.h"

#include "player/calls/LevelCalls.h"
#include "session/PlayFabManager.h"
#include "session/PlayFabRequestQueue.h"
#include "session/Player.h"
#include "session/services/GameAnalytics.h"

namespace ORVO::Deeds {

using PlayFabRequestQueue::Ask;
using PlayFabRequestQueue::Report;

namespace {

bool livesWereUnlimited = false; // when the level was loaded: then a loss costs nothing

Player& Me() { return Player::Instance; }
std::int64_t Now() { return PlayFabManager::GetServerTimeMilliseconds(); }

Calls::LevelAttempt Attempt(int levelVersion) {
    return {Me().CurrentLevel, Me().CurrentLevelName, levelVersion, Me().boosterStates};
}

}

// --- A level ---

void LoadLevel(Tracked& owner, std::function<void(const Json& level)> loaded) {
    PlayFabRequestQueue::WaitingForConnection = true;
    livesWereUnlimited = Now() < Me().Buffs.UnlimitedLives;
    Ask(Calls::LoadLevel{Me().CurrentLevel}, owner,
        [loaded](const Calls::LoadLevel::Answer& answer) { loaded(answer.LoadedLevel); });
}

void StartLevel(int levelVersion) {
    Rules::StartLevel(Me(), Me().boosterStates, Now());
    Json::Object sent = Report(Calls::LevelStarted{Attempt(levelVersion)});
    GameAnalytics::TrackCustomEvent("level_started", std::move(sent), false);
}

void QuitLevel(int levelVersion) { Report(Calls::LevelQuit{Attempt(levelVersion)}); }

OrderedMap<int, EventRewardTier> FinishLevel(Calls::LevelPlayed level) {
    level.Level = Me().CurrentLevel;
    level.LevelName = Me().CurrentLevelName;
    level.BoosterDoubleTapLastLevel = Me().BoosterDoubleTapLastLevel;
    level.TimesPlayed = Me().CurrentLevelTries;
    level.UsedBoosters = Me().boosterStates;
    GameAnalytics::TrackCustomEvent("level_played", Report(level), false);
    return Rules::FinishLevel(Me(), level.Result(), livesWereUnlimited, Now());
}

}
