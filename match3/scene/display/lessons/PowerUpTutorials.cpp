#include "kit/tutorials/GameTutorials.h"
#include "match3/model/MoveFinding.h"
#include "match3/scene/display/bars/Match3UI.h"
#include "match3/scene/display/bars/Match3UIPowerUp.h"
#include "match3/scene/display/bars/PowerUpsGUI.h"
#include "match3/scene/display/lessons/Match3Tutorials.h"
#include "match3/scene/display/lessons/PowerUpTutorial.h"
#include "match3/scene/pieces/tiles/Tile.h"
#include "match3/scene/play/Match3Game.h"
#include "match3/scene/play/MoveAdvice.h"
#include "match3/scene/play/Powerups.h"
#include "match3/scene/play/Tools.h"
#include "platform/Interface.h"

#include <array>
#include <cstdlib>
#include <limits>

// The tools: how each is introduced on a level of its own, and what shows while one is selected.
namespace ORVO::Match3 {

namespace {

struct ToolLesson {
    const char *ButtonStep, *ButtonTerm, *UseStep;
    Point From, To; // where it is used, if it does something there; the glove swaps the two
};
constexpr std::array<ToolLesson, 3> Lessons = {{
    {"Tutorial_Shears_1", "TUTORIALS/TUTORIAL_LEVEL7", "Tutorial_Shears_2", {5, 4}, {5, 4}},
    {"Tutorial_Rake_1", "TUTORIALS/TUTORIAL_POWER_UP_RAKE_1", "Tutorial_Rake_2", {5, 4}, {5, 4}},
    {"Tutorial_Glove_1", "TUTORIALS/TUTORIAL_POWER_UP_GLOVE_1", "Tutorial_Glove_2", {6, 8}, {5, 8}},
}};

bool Fits(const TileInternal* from, const TileInternal* to) {
    if (!from || !to)
        return false;
    if (from != to)
        return IsSwapMovePossible(from, to);
    return PowerupSingleTile::CanHit(*to) && !ViewOf(*to).RefusesInput(); // there may be a cloth over it
}

// Any level can be the one that lends a tool: without its own place the lesson takes the one that is nearest
// to that. The glove's swap has to make a line there.
std::pair<TileInternal*, TileInternal*> FindPlaceFor(const ToolLesson& lesson) {
    Grid& grid = Game().Board().Grid;
    std::pair<TileInternal*, TileInternal*> best = {grid.At(lesson.From), grid.At(lesson.To)};
    if (Fits(best.first, best.second))
        return best;
    best = {};
    int nearest = std::numeric_limits<int>::max();
    auto consider = [&](TileInternal* from, TileInternal* to) {
        int way = std::abs(to->Location.X - lesson.To.X) + std::abs(to->Location.Y - lesson.To.Y);
        if (way < nearest && Fits(from, to)) {
            nearest = way;
            best = {from, to};
        }
    };
    if (lesson.From == lesson.To)
        for (TileInternal& tile : grid)
            consider(&tile, &tile);
    else
        for (const ScoreMove& move : GetAllPossibleMatchesInGrid(Game().Board()))
            if (move.TileFrom != move.TileTo)
                consider(move.TileFrom, move.TileTo);
    return best;
}

SceneObject& ButtonOf(int powerup) {
    return Match3UI::Instance->PowerUpsGUI->Buttons.at(std::size_t(powerup))->Object();
}

}

void Match3Tutorials::AddPowerUpButtonMaskToOverlay(int powerup, bool isFree) {
    Match3UIPowerUp& button = *Match3UI::Instance->PowerUpsGUI->Buttons.at(std::size_t(powerup));
    auto uncover = [this](SpriteMask& mask, SceneObject& part) {
        mask.Object().SetActive(true);
        mask.Object().SetPosition(part.Position());
        KeepWith(mask.Object(), part);
    };
    uncover(*PowerUpButtonMask, button.Object());
    if (isFree)
        uncover(*PowerUpFreeBannerMask, *button.FreeBanner);
    else
        uncover(*PowerUpCounterMask, *button.CountBadge);
}

// --- A new tool ---

// The button is shown first. Its own layer lets nothing else through.
void Match3Tutorials::TeachPowerUp(int powerup) {
    GameTutorials* general = GameTutorials::Instance.Get();
    if (!general)
        return;
    readyWait.Release();
    awaited.reset(); // boosters that the level began with are explained another time
    taughtPowerUp = powerup;
    showingPowerTutorial = true;
    stepName = Lessons.at(std::size_t(powerup)).ButtonStep;
    autoMatchChance = std::exchange(Game().Board().AutoMatchChance, 0);

    SceneObject& button = ButtonOf(powerup);
    general->AddFreePowerUpButtonMaskToOverlay(button.Position());
    const float besideArrow = powerup == 0 ? -525 : -205; // in an upright window
    general->ShowTextDialog(Lessons.at(std::size_t(powerup)).ButtonTerm, BesideBoard(besideArrow));
    general->OnTutorialFinished = [self = Ref<Match3Tutorials>(*this)] {
        if (self)
            self->TeachUseOfPowerUp();
    };
    general->ShowButtonTutorial(button, overlayAlpha, true);
    general->ShowHintArrow(button.ToWorld().Point({-80, 0}), 90); // above the first one is no room
}

// Then it is used, where it is sure to do something.
void Match3Tutorials::TeachUseOfPowerUp() {
    const ToolLesson& lesson = Lessons.at(std::size_t(taughtPowerUp));
    const auto [from, to] = FindPlaceFor(lesson);
    Game().Tools->SelectPowerUp(taughtPowerUp);
    if (!to) // the player finds a place
        return EndPowerUpLesson();
    stepName = lesson.UseStep;
    ClearMaskTexture();
    Game().Advice->DeactivateActiveHint();
    AddTileToOverlay(ViewOf(*to));
    if (from != to)
        AddTileToOverlay(ViewOf(*from));
    AddPowerUpButtonMaskToOverlay(taughtPowerUp, true);
    Game().OnlyMove = {from, to};
    LockTilesBut({from, to});
    step = Step::Move;
    ShowTutorialOverlay();
    PowerUpTutorial->Fade(1, 0.5);
    if (from == to) {
        ShowHintArrow(ViewOf(*to).Object().Position() + Vec3(0, 0.4f));
        KeepWith(*HintArrow, ViewOf(*to).Object());
        if (taughtPowerUp == Tools::Shears &&
            to->HasBlocker(BlockerType::Chain)) // which need some words, too
            ShowTextDialog("TUTORIALS/TUTORIAL_LEVEL7_2", BesideBoard(-525));
    } else {
        ShowTextDialog("TUTORIALS/TUTORIAL_POWER_UP_GLOVE_2", BesideBoard(-525));
        ShowHand(*from, *to);
    }
}

void Match3Tutorials::EndPowerUpLesson() {
    if (std::exchange(showingPowerTutorial, false))
        Game().Board().AutoMatchChance = autoMatchChance;
}

void Match3Tutorials::OnPowerUpUsed(int powerup, TileInternal& tile) {
    HideHandAndArrowHint();
    if (!showingPowerTutorial)
        Match3UI::Instance->PowerUpsGUI->HideFreeBanner(powerup);
    else if (powerup == Tools::Rake)
        for (const TileInternal& each : Game().Board().Grid)
            if (each.Location.X == tile.Location.X || each.Location.Y == tile.Location.Y)
                AddTileToOverlay(ViewOf(each));
}

// --- A selected tool ---

void Match3Tutorials::ShearsOverlay() {
    int tool = Game().Tools->SelectedPowerup;
    bool active = tool != Tools::None, taughtOther = showingTutorial.Held() && !showingPowerTutorial;
    if (taughtOther || levelTutorialActive.Held() || (!active && showingPowerTutorial))
        return;
    if (active) {
        ClearMaskTexture();
        for (const TileInternal& tile : Game().Board().Grid)
            AddTileToOverlay(ViewOf(tile));
        AddPowerUpButtonMaskToOverlay(tool, tool == Game().Tools->FreePowerUp);
        AddGoalsToOverlay();
        Overlay->Object().SetActive(true);
        PowerUpTutorial->Object().SetActive(true);
        PowerUpTutorial->SetSelectedPowerUp(tool);
    }
    selecting.Kill();
    selecting = Sequence(*this);
    selecting.Append(FadeTo(*Overlay, active ? overlayAlpha : 0, 0.5))
        .Join(PowerUpTutorial->Fade(active ? 1 : 0, 0.5));
    if (!active)
        selecting.Call([this] {
            Overlay->Object().SetActive(false);
            PowerUpTutorial->Object().SetActive(false);
        });
}

}
