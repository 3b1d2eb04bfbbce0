/*
 * Shows the state of the level on the bar in two ways. Moves and coins are polled in every update
 * from their displayed values, while charge, bonus moves and coin effects are animated when the
 * matching method is called. A new charge or a new bonus stops the animation that still runs for
 * the old one, so that two never write the same value. The widgets come from SetSkin, which has to
 * run before the other methods.
 */
#include "match3/scene/display/bars/Match3GUIBar.h"

#include "base/Text.h"
#include "match3/scene/display/lessons/Match3Tutorials.h"
#include "match3/scene/play/Match3Game.h"
#include "platform/Animator.h"
#include "platform/Interface.h"
#include "platform/Label.h"
#include "platform/Localisation.h"
#include "platform/Tween.h"
#include "session/Match3GameData.h"

namespace ORVO::Match3 {

namespace {

void Punch(SceneObject& object, double seconds) {
    Sequence(object)
        .Append(ScaleTo(object, 1.2f, seconds).With(Ease::InSine))
        .Append(ScaleTo(object, 1, seconds).With(Ease::OutSine));
}

}

void Match3GUIBar::SetGoals(const Level& level) {
    const LevelInternal& board = *level.LevelInternal;
    Match3::SetGoals(MatchGoals, board.Goals, board.Settings->Difficulty);
    if (board.Goals.size() == 1) // it has the place of both
        MatchGoals[0]->Object().SetLocalPosition({});
}

Match3UIGoal* Match3GUIBar::FindGoal(GoalType type) const {
    // Widgets that are switched off are passed over even if their type matches. The result is null
    // when no visible goal has this type, so callers have to check it.
    for (const Ref<Match3UIGoal>& goal : MatchGoals)
        if (goal && goal->Object().IsActive() && goal->Type() == type)
            return goal.Get();
    return nullptr;
}

void Match3GUIBar::OnUpdate() {
    const Match3Game& game = *Match3Game::Instance;
    // Updates can come before there is a level, or before SetSkin has made the labels.
    if (!game.Level || !MovesAmountText)
        return;
    const Match3GameStats& stats = *Match3GameData::Stats;
    int moves = game.Level->AmountOfMoves.GetDisplayValue();
    // The text and its term are set again only when the number changes. The count starts at -1, so
    // even a first value of 0 gets written.
    if (std::exchange(movesShown, moves) != moves) {
        MovesAmountText->SetText(ToText(moves));
        MovesWord->SetTerm(moves == 1 ? "LEVEL/MOVE" : "LEVEL/MOVES");
    }
    CoinsAmountText->SetText(ToText(stats.Coins.GetDisplayValue()));
    MovesAnimator->SetInt("Lives", moves);
    MovesAnimator->SetBool("Won", stats.Won);
}

// --- The colour bar ---

void Match3GUIBar::SetCharge(float newCharge) {
    charge = newCharge;
    constexpr float begin = 0.28f, end = 0.944f; // the firefly sits on one end, and the other one is rim
    // The charge is squeezed into the visible stretch: 0.5 fills 0.28 + 0.5 * 0.664 = 0.612 of the
    // picture.
    ColorBar->Fill = Mix(begin, end, charge);
}

void Match3GUIBar::BumpColorBug() { Punch(ColorBoosterBug->Object(), 0.1); }

void Match3GUIBar::UpdateColorBoosterBar() {
    const Match3Game& game = *Match3Game::Instance;
    float needed = float(game.Board().Settings->ColorBoosterNeeded), target = 0;
    // A firefly that waits in the queue keeps the bar full, whatever the points say. A level that
    // needs 0 points stays at 0 and avoids the division.
    if (game.QueuedFireFlies() > 0)
        target = 1;
    else if (needed > 0)
        target = float(game.Board().ColorBoosterPointsCollected) / needed;
    charging.Kill();
    // The time equals the distance, so the average speed is the same for small and large steps:
    // 0.25 to 0.75 takes half a second.
    charging =
        ValueTo(*this, charge, target, std::abs(target - charge), [this](float now) { SetCharge(now); });
    charging.With(Ease::InOutSine).Then(*this, [this, target] {
        Match3Tutorials::Instance->FireFlyChargeTutorial();
        if (target == 1)
            ColorBoosterEffect->Play();
    });
}

void Match3GUIBar::OnColorBoosterSpawned() {
    // Emptied first, as the animation starts from the current charge. With another firefly queued
    // the bar fills up again at once.
    SetCharge(0);
    UpdateColorBoosterBar();
}

// --- Moves ---

void Match3GUIBar::PunchMoveAmount() { Punch(MovesAmountText->Object(), 0.15); }

void Match3GUIBar::ShowMovesFloater(int moves) {
    SceneObject& floater = BonusMoveFloater->Object();
    bonusMoves = floater.IsActive() ? bonusMoves + moves : moves; // those that still show count along
    BonusMoveFloater->SetText(Format("+{0}", bonusMoves));
    BonusMoveFloater->SetAlpha(1);
    floater.SetActive(true);
    floater.SetLocalPosition({});
    // The end of the old sequence would otherwise hide the floater while the new number is still
    // rising.
    rising.Kill();
    rising = Sequence(*this);
    rising.Append(MoveLocalYTo(floater, 60, 0.6)).Append(FadeTo(*BonusMoveFloater, 0, 0.6)).Call([&floater] {
        floater.SetActive(false);
    });
}

// --- Coins ---

void Match3GUIBar::GoalsToCoins() {
    for (const Ref<Match3UIGoal>& goal : MatchGoals)
        goal->FadeOut();
    // The pause leaves the goals time to fade; then the counter fades in and grows together, from
    // the half size it was built with.
    Sequence(*this)
        .Pause(0.5)
        .Call([this] { CoinCounter->SetActive(true); })
        .Append(FadeTo(*CoinCounter->Get<CanvasGroup>(), 1, 0.5))
        .Join(ScaleTo(*CoinCounter, 1, 0.5).With(Ease::OutBack));
}

void Match3GUIBar::OnCoinFloaterReached() {
    CoinAddEffect->Play();
    Punch(CoinsAmountText->Object(), 0.1);
    Punch(CoinImage->Object(), 0.1);
    Sequence(*this)
        .Append(MaterialTo(*CoinImage, "_FlashAmount", 0.4f, 0.1).With(Ease::InSine))
        .Append(MaterialTo(*CoinImage, "_FlashAmount", 0, 0.1).With(Ease::OutSine));
}

}
