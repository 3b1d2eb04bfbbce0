/*
 * Takes a try from its first move to the way out of the scene. Winning and losing come together in
 * EndLevel, which tells a quit before the first move, a win and a loss apart. A win goes on to the
 * end sequence, while a loss is reported at once and may be followed by a dialog. The flags for
 * started and finished keep these steps from being done twice.
 */
#include "base/Text.h"
#include "game/Game.h"
#include "kit/SceneChange.h"
#include "kit/audio/AudioManager.h"
#include "kit/dialogs/NavigationManager.h"
#include "match3/scene/display/bars/Match3UI.h"
#include "match3/scene/play/EndGameSequenceService.h"
#include "match3/scene/play/Match3Game.h"
#include "platform/Engine.h"
#include "platform/services/Analytics.h"
#include "player/LevelRecords.h"
#include "player/calls/LevelCalls.h"
#include "session/Deeds.h"
#include "session/Match3GameData.h"
#include "session/PlayFabManager.h"
#include "session/Player.h"
#include "session/YumbrelLife.h"

namespace ORVO::Match3 {

namespace {

void Note(const char* what) {
    CrashReporter::Get().Log(Format("Match3 {0} Level: {1}", what, Player::Instance.CurrentLevel));
}

// A level that was only lent for a look at it is given back: the player goes on with the own one.
void GiveBackLentLevel() {
    // The reference reaches the player's own pointer, so clearing it here really ends the loan.
    // Other editor levels stay.
    std::shared_ptr<LevelViewEditor>& tested = Player::Instance.EditorLevel;
    if (tested && tested->id.find("qa_") != std::string::npos)
        tested = nullptr;
}

}

// With the first move: until then the player can leave for nothing.
void Match3Game::StartLevel() {
    if (Started)
        return;
    Player& player = Player::Instance;
    Note("Start");
    Match3GameStats& stats = *Match3GameData::Stats;
    // The coins start anew from the amount for the level's difficulty, so this must come before
    // any are earned.
    stats.Coins = DisplayInt(PlayFabManager::Title.Globals.LevelCoins(int(Board().Settings->Difficulty)));
    if (!IsTestLevel) {
        const PlayerEvent* leaderboardEvent = player.Match3Events.Find(LiveOpsEventType::Leaderboard);
        std::int64_t now = PlayFabManager::GetServerTimeMilliseconds();
        // An event that isn't completed or a leaderboard that hasn't ended is enough. It is
        // settled here for the whole try, by the server's clock.
        stats.CanCollectLeaderboardPoints = (leaderboardEvent && !leaderboardEvent->Completed) ||
                                            (player.LeaderBoard && now < player.LeaderBoard->EndTime);
        Deeds::StartLevel(Board().Settings->Version);
    }
    SceneChange::Instance->MeasureFPS(2);
    Started = true;
}

void Match3Game::WinLevel() {
    if (Match3GameData::Stats->Won || Finished)
        return;
    Note("Win");
    Match3UI->OnLevelWon();
    Match3GameData::Stats->Won = true;
    // If the level hadn't started, EndLevel would take the win for a quit.
    StartLevel(); // a tool can win before the first move
    EndLevel();
}

void Match3Game::LoseLevel() {
    Note("Lose");
    Failed = true;
    // Counted before the dialog opens, so the offer of extra moves already sees this fail: the
    // first one leads to tier 1.
    ++Match3GameData::Stats->Fails;
    Match3GameState = Match3GameState::Lost;
    // More moves can't help when the board can't be shuffled, so the level ends without an offer.
    // Otherwise it isn't finished yet, and ContinueLevel can take it up again.
    if (CannotShuffle)
        EndLevel();
    else
        Match3UI->OpenOutOfMovesDialog();
}

void Match3Game::ContinueLevel() {
    Failed = false;
    Match3GameState = Match3GameState::Ready;
    // A game that plays itself needs its next move worked out here to get going again.
    if (YumbrelLife::Instance->AutoPlay)
        CalculateAutoMove();
}

void Match3Game::EndLevel() {
    if (Finished)
        return;
    Note("End");
    Match3GameStats& stats = *Match3GameData::Stats;
    // Noted before anything else, as the end sequence uses up the moves that are left.
    stats.MovesLeftAtEnd = MovesLeft();
    Player& player = Player::Instance;
    player.LastMatch3Stats = Match3GameData::Stats;
    if (!Started) {
        if (!IsTestLevel)
            Deeds::QuitLevel(Board().Settings->Version);
        // It must come before the scene is left, because LeaveScene goes to the editor as long as
        // there is an editor level.
        GiveBackLentLevel();
        return LeaveScene();
    }
    Finished = true;
    if (stats.Won) {
        if (AudioManager::Instance)
            AudioManager::Instance->CrossFadeMusic(AudioManager::Instance->Match3EndSequence, 1, 0.666f);
        EndSequenceRoutine = Start(EndGameSequenceService::StartEndGameSequence());
        return;
    }
    // A loss with moves to spare is reported as a quit, also when it came from a board that
    // couldn't be shuffled, which the report says separately.
    FinishLevel(stats.MovesLeftAtEnd > 0);
    // Lives are read after the report. Without one there is nothing to retry, so no dialog opens.
    if (player.GetRealLives() < 1)
        return LeaveScene();
    const std::optional<BoosterTip>& tip = PlayFabManager::Title.Globals.BoosterTip;
    if (tip && tip->IsDue(player.CurrentLevel, player.CurrentLevelTriesWithoutBooster))
        Match3UI->OpenBoosterTipDialog();
    else
        Match3UI->OpenRetryLevelDialog();
}

void Match3Game::FinishLevel(bool quit) {
    Note("Finish");
    const Match3GameStats& stats = *Match3GameData::Stats;
    Player& player = Player::Instance;
    // Test levels leave no report, no rewards and no leaderboard score.
    if (!IsTestLevel) {
        Calls::LevelPlayed report = stats.Report(Board());
        report.Quit = quit;
        report.CannotShuffle = CannotShuffle;
        EventRewardTiers = Deeds::FinishLevel(std::move(report));
        if (stats.Won && stats.CanCollectLeaderboardPoints)
            Player::GetLocalSaveData().LastLeaderboardScoreCollected = stats.ColorBoosterTilesHit;
        if (!stats.Won && player.GetRealLives() < 1)
            YumbrelLife::Instance->lastInboxPull = 0; // friends may have sent some
    }
    GiveBackLentLevel();
    if (stats.Won)
        PlayFabManager::LoadNextLevelInformation(); // the world opens its doors when it has come
}

void Match3Game::LeaveScene() {
    const Match3GameStats& stats = *Match3GameData::Stats;
    // A game that was started with a level file ends here: it writes the result and quits instead
    // of changing scenes.
    if (!Game::Options().LevelFile.empty()) {
        Log::Write(Format("{0} after {1} moves", stats.Won ? "Won" : "Lost", stats.MovesMade));
        return Engine::Quit();
    }
    // After a win the world opens the doors itself, as soon as the next level has come.
    bool toWorld = !Player::Instance.EditorLevel;
    // The last argument is false only for a win that leads back to the world.
    SceneChange::Instance->LoadScene(toWorld ? "World Environment" : "Editor", !toWorld || !stats.Won);
}

}
