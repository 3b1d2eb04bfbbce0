/*
 * Builds the objects of the bar and stores references to its widgets in the fields that the rest
 * of the class works with. Build makes just the root with the component on it; the contents follow
 * in SetSkin, because their pictures depend on the skin. SetSkin adds the board, the moves and the
 * colour bar from top to bottom, then a medal if the skin calls for one. A second call would add
 * all of it again.
 */
#include "events/firsttry/FirstTryEventProgressPanel.h"
#include "events/starpass/StarPassBalloon.h"
#include "kit/Effects.h"
#include "kit/Kit.h"
#include "match3/scene/display/bars/DifficultyLook.h"
#include "match3/scene/display/bars/Match3GUIBar.h"
#include "match3/scene/display/lessons/Match3Tutorials.h"
#include "match3/scene/play/Match3Game.h"
#include "platform/Animator.h"
#include "platform/Localisation.h"
#include "platform/Scenes.h"

namespace ORVO::Match3 {

namespace {

constexpr float Width = 270; // a board of 12 columns leaves no more on a narrow screen

Image& AddPicture(SceneObject& parent, const std::string& sprite, UI::Place place, Vec2 size = {}) {
    Image& image = UI::Picture(parent, sprite.c_str(), place, size);
    return image;
}

ParticleSystem& AddBurst(SceneObject& parent, const char* effect) {
    ParticleSystem& burst = Effects::Add(parent, effect);
    burst.Object().SetLocalScale(100);
    return burst;
}

void BuildBoard(SceneObject& root, Match3GUIBar& bar, const Match3GUIBarSkin& skin) {
    SceneObject& board = UI::Area(root, "Board", UI::Top(0, 0), {Width + 6, 516});
    Image& frame = board.Add<Image>();
    frame.Picture = Sprites::Get(InLook("hud/board", skin.Difficulty));
    frame.Shape = Image::Mode::Sliced;
    frame.TakesHits = false;
    UI::Text(board, "LEVEL/NUMBER", UI::Top(0, 74), {200, 50}, 38);

    SceneObject& goals = UI::Area(board, "Goals", UI::Top(0, 126), {210, 322});
    bar.GoalRect = goals.Rect();
    // Two goals stand 81 above and 81 below the middle; SetGoals moves a single one to the middle.
    for (std::size_t i = 0; i < bar.MatchGoals.size(); ++i)
        bar.MatchGoals[i] =
            Match3UIGoal::Build(goals, {0, i == 0 ? 81.0f : -81.0f}, 140, Match3UIGoal::Shows::Progress);

    SceneObject& coins = UI::Area(goals, "Coins", {0, 0}, {210, 200});
    // The counter waits unseen, at half size and switched off, until GoalsToCoins brings it to
    // full alpha and scale.
    coins.Add<CanvasGroup>().Alpha = 0;
    coins.SetLocalScale(0.5f);
    coins.SetActive(false);
    bar.CoinCounter = coins;
    bar.CoinImage = AddPicture(coins, "icon/coin", {0, 24}, {130, 130});
    bar.CoinsAmountText = UI::BrightText(coins, "", {0, -62}, {200, 70}, 56);
    bar.CoinAddEffect = AddBurst(bar.CoinImage->Object(), "coin-added");
}

// The number beats when the moves are about to run out.
AnimatorController MovesController() {
    using Test = AnimatorController::Test;
    Color calm = {}, red = Color::Hex(0xFF6A5A);
    // The two limits meet without a gap or an overlap for whole numbers: 5 moves beat, 6 are calm.
    // A won level goes back to calm however few are left, and cannot start beating again. The 99
    // keeps the number calm until the first update sends the real count.
    return AnimatorController("moves")
        .Int("Lives", 99)
        .Bool("Won")
        .State("Calm")
        .State("Few", Clip("moves/few", 1, true)
                          .Scale("Flower", {{0, 1}, {0.14f, 1.08f}, {0.32f, 1}, {1, 1}})
                          .Tint("Number", {{0, calm}, {0.14f, red}, {0.6f, calm}, {1, calm}}))
        .Way({"Calm", "Few", {{"Lives", Test::Less, 6}, {"Won", Test::IsNot}}})
        .When("Few", {"Lives", Test::Greater, 5}, "Calm")
        .When("Few", {"Won"}, "Calm");
}

void BuildMoves(SceneObject& root, Match3GUIBar& bar, const Match3GUIBarSkin& skin) {
    SceneObject& moves = UI::Area(root, "Moves", UI::Top(0, 492), {200, 200});
    bar.MovesRect = moves.Rect();
    // The clip in MovesController finds its targets by name, so "Flower" here and "Number" below
    // have to stay the same in both places.
    AddPicture(moves, InLook("hud/moves", skin.Difficulty), {0, 0}).Object().Name = "Flower";
    bar.MovesWord = UI::Text(moves, "LEVEL/MOVES", {0, -31}, {84, 30}, 22).Get<Localiser>();
    bar.MovesAmountText = UI::BrightText(moves, "", {0, 11}, {116, 76}, 64);
    bar.MovesAmountText->Object().Name = "Number";
    // The floater has a parent of its own so that its local position can start from zero each
    // time. It begins 80 above the middle of the flower and rises by 60, to 140.
    SceneObject& above = UI::Area(moves, "Bonus", {0, 80}, {100, 60});
    bar.BonusMoveFloater = UI::BrightText(above, "", {0, 0}, {160, 80}, 64);
    bar.BonusMoveFloater->SetLook("white-green");
    bar.BonusMoveFloater->Object().SetActive(false);
    bar.MovesAnimator = moves.Add<Animator>();
    bar.MovesAnimator->Use(MovesController());
}

void BuildColorBar(SceneObject& root, Match3GUIBar& bar, const Match3GUIBarSkin& skin) {
    SceneObject& content = UI::Area(root, "ColorBooster", UI::Top(0, 704), {Width, 110});
    // A short bar gets these widgets too, merely switched off, so SetCharge and the animations can
    // use them without asking for the skin.
    content.SetActive(skin.Kind != Match3GUIBarSkin::Short);
    bar.ColorBoosterContent = content;
    constexpr Vec2 size = {216, 54};
    AddPicture(content, "hud/charge", {24, 0}, size);
    bar.ColorBar = AddPicture(content, "hud/charge-fill", {24, 0}, size);
    // SetCharge sets the fill of this picture, and the horizontal shape makes it grow sideways.
    bar.ColorBar->Shape = Image::Mode::Horizontal;
    AddPicture(content, "hud/firefly-seat", {-78, 0}, {108, 108});
    bar.ColorBoosterBug = AddPicture(content, "hud/firefly", {-78, 4}, {100, 100});
    bar.ColorBoosterEffect = AddBurst(bar.ColorBoosterBug->Object(), "firefly-ready");
}

}

Match3GUIBar& Match3GUIBar::Build(SceneObject& canvas) {
    // It hangs from the upper edge, where it leaves to the left.
    SceneObject& root = canvas.AddChild("Match3GUIBar");
    root.Add<UiRect>().Hang({0, 1}, {0, 1}, {0, 0}, {Width, 830});
    return root.Add<Match3GUIBar>();
}

void Match3GUIBar::SetSkin(Match3GUIBarSkin skin) {
    Building together;
    BuildBoard(Object(), *this, skin);
    BuildMoves(Object(), *this, skin);
    BuildColorBar(Object(), *this, skin);
    // The skin has one kind, so at most one of the two medals is built and both can use the same
    // corner. The reference to the other balloon stays empty, and users have to check the kind
    // first.
    if (skin.Kind == Match3GUIBarSkin::FirstTryEvent) {
        FirstTryProgress = FirstTryEventProgressPanel::Build(Object());
        AddPicture(AddMedal(*FirstTryProgress), "item/chest-teal", {0, 3}, {62, 62});
    }
    if (skin.Kind == Match3GUIBarSkin::StarPass) {
        // Inside the class the plain name means the field, which hides the type; hence the
        // namespace in front.
        StarPassBalloon = ORVO::StarPassBalloon::Build(Object());
        SceneObject& medal = AddMedal(*StarPassBalloon);
        AddPicture(medal, "icon/star", {0, 3}, {74, 74});
        // Left empty here; Match3UI::DressForLevel writes the points once the skin is built.
        StarPassPoints = UI::BrightText(medal, "", {0, 1}, {70, 44}, 38);
    }
}

SceneObject& Match3GUIBar::AddMedal(MedalBalloon& balloon) {
    UI::KitButton& medal = UI::PictureButton(Object(), "hud/medal", UI::TopRight(-8, 2), {92, 92});
    // The balloon is passed along as the listener's owner. Clicks do nothing before the level has
    // started or while a lesson is showing, so the balloon cannot open over either.
    medal.Clicked.Add(balloon, [&balloon] {
        if (Match3Game::Instance->LevelStarted && !Match3Tutorials::Instance->ShowingTutorial())
            balloon.OnMedalClick();
    });
    return medal.Object();
}

}
