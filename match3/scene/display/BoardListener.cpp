/*
 * Connects the events of the board, its tools and its visit with the display and the lessons,
 * which show and explain what happens. ListenToBoard lets the lessons subscribe first, then adds
 * handlers in three groups: pieces, moves, and the visit from loading to gains. The lambdas
 * capture board, display and lessons by reference, so these must live for as long as a handler can
 * still be called. What a lambda reads from them is the state at the time of the event.
 */
#include "match3/scene/display/BoardListener.h"

#include "events/firsttry/FirstTryEventProgressPanel.h"
#include "events/leaderboard/LeaderboardScoreEffect.h"
#include "events/starpass/StarPassBalloon.h"
#include "kit/dialogs/Dialogs.h"
#include "match3/scene/display/bars/BoosterWordFloaters.h"
#include "match3/scene/display/bars/DifficultyLook.h"
#include "match3/scene/display/bars/Match3GUIBar.h"
#include "match3/scene/display/bars/Match3UI.h"
#include "match3/scene/display/bars/MenuButtons.h"
#include "match3/scene/display/bars/PowerUpsGUI.h"
#include "match3/scene/display/dialogs/BoosterTipDialog.h"
#include "match3/scene/display/dialogs/LevelBanners.h"
#include "match3/scene/display/dialogs/ReshuffleDialog.h"
#include "match3/scene/display/dialogs/StartLevelUI.h"
#include "match3/scene/display/lessons/Match3Tutorials.h"
#include "match3/scene/pieces/boosters/Booster.h"
#include "match3/scene/pieces/boosters/ColorBooster.h"
#include "match3/scene/pieces/collectables/LawnMower.h"
#include "match3/scene/pieces/overlays/TableCloth.h"
#include "match3/scene/pieces/tiles/Tile.h"
#include "match3/scene/play/EndGameSequenceService.h"
#include "match3/scene/play/LevelVisit.h"
#include "match3/scene/play/Match3Game.h"
#include "match3/scene/play/MoveAdvice.h"
#include "match3/scene/play/StartBoosters.h"
#include "match3/scene/play/Tools.h"
#include "platform/Interface.h"
#include "session/Match3GameData.h"

namespace ORVO::Match3 {

namespace {

void ListenToPieces(Match3Game& board, Match3UI& display) {
    // A local reference, yet the lambdas may keep using it after this function returns, because
    // capturing it refers to the bar itself.
    Match3GUIBar& bar = *display.GUIBar;
    board.ColorBoosterLanded.Add(display, [&](ColorBooster&) { bar.OnColorBoosterSpawned(); });

    // Boosters get words while the level is played, and coins once it is won.
    board.BoosterSetOff.Add(display, [&](Booster& booster) {
        // Has the opposite test to BoosterSpent below, so a booster gets either a word or a coin,
        // depending on CollectingCoins at the moment of each event.
        if (!board.CollectingCoins)
            display.WordFloaters->ShowBoosterFloater(booster);
    });
    // Fireflies show the points that they bring. Where none are counted, two of them get a word.
    board.ColorBoosterHits.Add(*display.LeaderboardScore, [&](Vec3 place, int tiles) {
        if (Match3GameData::Stats->CanCollectLeaderboardPoints)
            display.LeaderboardScore->Show(place, tiles);
    });
    board.ColorBoostersMet.Add(*display.WordFloaters, [&](Vec3 place) {
        // The reverse of the test in ColorBoosterHits, which keeps points and the word for two
        // fireflies from showing in the same level state.
        if (!Match3GameData::Stats->CanCollectLeaderboardPoints)
            display.WordFloaters->ShowDoubleColorBoosterFloater(place);
    });
    board.BoosterSpent.Add(display, [&](Vec3 place, int coins) {
        if (board.CollectingCoins)
            display.SpawnBoosterCoin(place, coins);
    });

    board.LawnMowerCollects.Add(display, &Match3UI::FlyToLawnMower);
    board.TableClothCollects.Add(display, &Match3UI::FlyToTableCloth);
    board.HiddenObjectArrived.Add(display, &Match3UI::FoundHiddenObject);
    board.MovesArrived.Add(display, [&](int moves) {
        board.Level->AmountOfMoves.AddDisplay(moves);
        bar.PunchMoveAmount();
        bar.ShowMovesFloater(moves);
    });
}

void ListenToMoves(Match3Game& board, Match3UI& display, Match3Tutorials& lessons) {
    board.NoMoveLeft.Add(*display.ReshuffleDialog, &ReshuffleDialog::Show);
    board.GoalCollected.Add(display, &Match3UI::OnGoalCollected);
    board.GoalIncreased.Add(display, &Match3UI::OnGoalIncreased);
    board.SparksEarned.Add(display, &Match3UI::FlySparks);
    board.ChargeChanged.Add(display, &Match3UI::OnChargeChanged);
    board.MoveTried.Add(*display.MenuButtons, &MenuButtons::CloseButtons);
    board.MoveMade.Add(lessons, &Match3Tutorials::OnValidMove);
    // The answer is passed on after every turn, whether true or false, so the display also learns
    // when no hint is wanted.
    board.TurnEnded.Add(display,
                        [&] { display.PowerUpsGUI->ShowShearsHint(board.Tools->ShouldShowShearsHint()); });

    Tools& tools = *board.Tools;
    tools.SelectionChanged.Add(lessons, &Match3Tutorials::ShearsOverlay);
    tools.PowerUpUsed.Add(lessons, &Match3Tutorials::OnPowerUpUsed);
    tools.ShuffleOfferChanged.Add(display, [&] { display.SetShuffleButton(tools.GetShuffleCatalogItem()); });
    // The handler isn't told what has changed, so the goals are set afresh from the level and the
    // colour booster bar is updated too.
    tools.BoardPutBack.Add(display, [&] {
        display.SetGoals(*board.Level);
        display.GUIBar->UpdateColorBoosterBar();
    });
}

void ListenToVisit(Match3Game& board, Match3UI& display, Match3Tutorials& lessons) {
    LevelVisit& visit = *board.Visit;
    // The level is looked up only when this event comes, so the display is dressed for the one
    // that is loaded then.
    visit.Loaded.Add(display, [&] {
        display.DressForLevel(*board.Level);
        display.SetGoals(*board.Level);
        display.SetShuffleButton(board.Tools->GetShuffleCatalogItem());
        // The start dialog is opened only if the goals haven't been told yet.
        if (!StartLevelUI::HasToldGoals())
            display.LevelStartDialog->Object().SetActive(true);
    });
    visit.Begun.Add(lessons, &Match3Tutorials::OnLevelStart);
    // These wait until the lessons are through. Both are optional parts of the bar, so each is
    // checked before it is told of the start.
    lessons.NothingLeftToTeach.Add(display, [&] {
        if (display.GUIBar->FirstTryProgress)
            display.GUIBar->FirstTryProgress->OnLevelStart();
        // The argument is true for every difficulty other than Normal.
        if (display.GUIBar->StarPassBalloon)
            display.GUIBar->StarPassBalloon->OnLevelStart(board.Board().Settings->Difficulty !=
                                                          LevelDifficulty::Normal);
    });
    // Reports to the lessons once the start boosters are placed, which is later than their call
    // for Begun needs to be.
    board.Boosters->AllPlaced.Add(lessons, &Match3Tutorials::AfterLevelTutorials);

    visit.OutOfMoves.Add(display, &Match3UI::OfferMoves);
    visit.WasGivenUp.Add(display, [&] {
        Dialogs::CloseAll();
        display.MenuButtons->CloseButtons();
    });
    visit.Lost.Add(display, [&](bool boosterMayHelp) {
        // True leads to the tip about boosters, false to the dialog for another try; just one of
        // them opens.
        boosterMayHelp ? display.BoosterTipDialog->OpenDialog() : display.RetryLevelDialog->OpenDialog();
    });
    visit.LastLifeLost.Add(display, [&] {
        // Dressed for the difficulty before it is switched on, so the banner never appears in the
        // look of an earlier level.
        DressPanel(*display.NoLivesBanner->FindChild("Banner"), board.Board().Settings->Difficulty);
        display.NoLivesBanner->SetActive(true);
    });

    visit.Won.Add(display, &Match3UI::OnLevelWon);
    EndGameSequenceService& sequence = *visit.EndGameSequence;
    sequence.GoalsCompleted.Add(display, &Match3UI::GoalsToCoins);
    sequence.CanBeSkipped.Add(display, [&] { display.SkipEndSequenceButton->SetActive(true); });
    // Uses the same punch as MovesArrived: the amount jumps when moves are added and also when one
    // is turned into a booster.
    sequence.MoveTurnedIntoBooster.Add(*display.GUIBar, &Match3GUIBar::PunchMoveAmount);
    visit.BeforeGains.Add(display, &Match3UI::OnLevelEndSequenceEnd);
    visit.Gained.Add(display, &Match3UI::OnLevelGained);
}

}

void ListenToBoard(Match3Game& board, Match3UI& display, Match3Tutorials& lessons) {
    lessons.ListenTo(board);
    ListenToPieces(board, display);
    ListenToMoves(board, display, lessons);
    ListenToVisit(board, display, lessons);
}

}
