/*
 * Answers the level's requests by calling back into Match3Game, at once or after a short delay, so
 * that play moves on to its next stage. Colour points and coins are booked directly in the board
 * and the level's statistics. Nearly everything goes through Match3Game::Instance, which must
 * therefore be set before these calls.
 */
#include "match3/scene/ui/Match3UI.h"

#include "match3/scene/controller/Match3Game.h"
#include "match3/scene/controller/Match3GameData.h"
#include "match3/scene/overlays/LawnMower.h"
#include "match3/scene/overlays/TableCloth.h"
#include "platform/Drawing.h"
#include "platform/Tween.h"

namespace ORVO::Match3 {

Match3UI& Match3UI::Build(SceneObject& canvas) { return canvas.AddChild<Match3UI>("Match3UI"); }

void Match3UI::SetGoals(Level&, bool) {}
void Match3UI::SetShuffleButton(const CatalogItem*) {}
void Match3UI::ShowLevelStartBanner() {
    // The level start waits for this call, so it has to come even though nothing else happens
    // here.
    After(*this, 0.1, [] { Match3Game::Instance->AfterStartBanner(); });
}

void Match3UI::OnGoalCollected(Goal&, Block*) {}
void Match3UI::OnGoalIncreased(Goal&) {}
void Match3UI::AddColorBoosterPoints(Block&, int points) {
    LevelInternal& board = Match3Game::Instance->Board();
    board.ColorBoosterPointsCollected += points;
    if (board.ColorBoosterPointsCollected < board.Settings->ColorBoosterNeeded)
        return;
    // What is left over counts towards the next one: with 20 needed, 18 collected and 5 gained, 23
    // becomes 3 and fireflies are added once.
    board.ColorBoosterPointsCollected -= board.Settings->ColorBoosterNeeded;
    Match3Game::Instance->AddSpawnFireFlies();
}
void Match3UI::OnColorBoosterSpawned() {}
void Match3UI::UpdateColorBoosterBar() {}
void Match3UI::PunchMoveAmount() {}
void Match3UI::ShowMovesFloater(int) {}
void Match3UI::FlyToLawnMower(LawnMower& lawnMower, Block&) {
    // The delay is hung on the mower itself, the object that the callback refers to.
    After(lawnMower, 0.5, [&lawnMower] { lawnMower.FloaterTargetReached(); });
}
void Match3UI::FlyToTableCloth(TableCloth& tableCloth, Block&) {
    After(tableCloth, 0.5, [&tableCloth] { tableCloth.FloaterTargetReached(); });
}
void Match3UI::FoundHiddenObject() {}
void Match3UI::ShowBoosterFloater(Booster&) {}
void Match3UI::ShowDoubleColorBoosterFloater(Vec3) {}

// Follows the camera: with it at (4, 5, -10) the place is (-3, 5, 0), and that of the bug three
// units lower.
Vec3 Match3UI::MovesPosition() const { return Camera::Main()->Object().Position() + Vec3(-7, 0, 10); }
Vec3 Match3UI::ColorBoosterBugPosition() const { return MovesPosition() + Vec3(0, -3); }
const SceneObject* Match3UI::HiddenObjectGoal() const { return nullptr; }

void Match3UI::CloseMenuButtons() {}
void Match3UI::OnPowerUpUsed() {}
void Match3UI::ShowShearsHint(bool) {}

void Match3UI::OnLevelWon() {}
void Match3UI::OpenOutOfMovesDialog() { Match3Game::Instance->EndLevel(); }
void Match3UI::OpenRetryLevelDialog() { Match3Game::Instance->LeaveScene(); }
void Match3UI::OpenBoosterTipDialog() { Match3Game::Instance->LeaveScene(); }
void Match3UI::ShowAllGoalsComplete() {}
void Match3UI::GoalsToCoins() {}
void Match3UI::ShowSkipEndSequenceButton() {}
void Match3UI::SpawnBoosterCoin(Vec3, int value) { Match3GameData::Stats->Coins.AddRealAndDisplay(value); }
void Match3UI::OnLevelEndSequenceEnd() {
    // The level is finished before the scene is left.
    Match3Game::Instance->FinishLevel(false);
    Match3Game::Instance->LeaveScene();
}

}
