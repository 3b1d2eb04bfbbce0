#pragma once

#include "match3/scene/display/bars/Match3UIGoal.h"
#include "platform/Tween.h"

namespace ORVO {

class Animator;
class FirstTryEventProgressPanel;
class Localiser;
class MedalBalloon;
class ParticleSystem;
class StarPassBalloon;
class UiRect;

}

namespace ORVO::Match3 {

struct Level;

// Which of its looks the bar has. Levels that count for more than coins show a medal.
struct Match3GUIBarSkin {
    enum Look { Regular, Short, FirstTryEvent, StarPass } Kind = Regular; // Short: no colour bar yet
    LevelDifficulty Difficulty = LevelDifficulty::Normal;
};

// The board at the left: the number of the level, its goals, the moves that are left, and the colour bar,
// which exploding sweets charge until a firefly joins the player. Its numbers are the displayed ones.
class Match3GUIBar : public Component {
public:
    static Match3GUIBar& Build(SceneObject& canvas);

    Ref<UiRect> GoalRect, MovesRect;
    GoalWidgets MatchGoals;
    Ref<SceneObject> CoinCounter; // takes the goals' place when the level is won
    Ref<Image> CoinImage;
    Ref<Label> CoinsAmountText;
    Ref<ParticleSystem> CoinAddEffect;
    Ref<Label> MovesAmountText, BonusMoveFloater;
    Ref<Localiser> MovesWord; // for one, or for more
    Ref<Animator> MovesAnimator;
    Ref<SceneObject> ColorBoosterContent; // off in short bars
    Ref<Image> ColorBar, ColorBoosterBug;
    Ref<ParticleSystem> ColorBoosterEffect;
    Ref<Label> StarPassPoints; // on the medal: what this try can earn

    Ref<FirstTryEventProgressPanel> FirstTryProgress; // while a first try counts
    Ref<ORVO::StarPassBalloon> StarPassBalloon;       // while stars do

    void SetSkin(Match3GUIBarSkin skin); // once, before the goals
    void SetGoals(const Level& level);
    void SetCharge(float charge); // of the colour bar, from 0 to 1
    Match3UIGoal* FindGoal(GoalType type) const;

    void BumpColorBug();
    void UpdateColorBoosterBar();
    void OnColorBoosterSpawned();

    void PunchMoveAmount();
    void ShowMovesFloater(int moves);

    void GoalsToCoins();
    void OnCoinFloaterReached();

protected:
    void OnUpdate() override;

private:
    SceneObject& AddMedal(MedalBalloon& balloon);
    float charge = 0; // of the colour bar, from 0 to 1
    Tween charging;
    int movesShown = -1;
    int bonusMoves = 0;
    Sequence rising;
};

}
