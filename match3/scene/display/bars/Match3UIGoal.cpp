/*
 * Shows one goal of a level as an icon with a number, which gives way to a check mark once the
 * goal is met. displayGoal holds two counts: the real one grows in OnGoalCollected, the displayed
 * one in AddDisplayScore, when a piece has arrived. UpdateGoalText chooses between number, cross
 * and check mark from these counts, the amount needed and Form. SetGoal comes before the other
 * updates, since it sets the type they look up and clears what an earlier goal left behind.
 */
#include "match3/scene/display/bars/Match3UIGoal.h"

#include "base/Text.h"
#include "kit/Kit.h"
#include "kit/audio/AudioManager.h"
#include "match3/scene/display/bars/GoalAssets.h"

namespace ORVO::Match3 {

Match3UIGoal& Match3UIGoal::Build(SceneObject& parent, UI::Place place, float size, Shows shows) {
    SceneObject& object = UI::Area(parent, "Goal", place, {size, size});
    object.Add<CanvasGroup>();
    auto& goal = object.Add<Match3UIGoal>();
    goal.Form = shows;
    auto picture = [&](const char* sprite, Vec2 at, Vec2 extent) {
        Image& image = UI::Picture(object, sprite, at, extent);
        return Ref<Image>(image);
    };
    picture("ui/slot", {0, -2}, {size + 8, size + 12});
    // Made before the icon, so that they lie behind it: side 0 at -0.22 of the size, side 1 at
    // 0.22.
    for (int side : {0, 1})
        goal.OtherColors[std::size_t(side)] =
            picture("goal/red", {size * (side ? 0.22f : -0.22f), size * 0.12f}, {size * 0.5f, size * 0.5f});
    goal.GoalIcon = picture("goal/red", {0, size * 0.06f}, {size * 0.64f, size * 0.64f});
    goal.GoalText = UI::BrightText(object, "", {0, size * -0.36f}, {size * 1.1f, 60}, size * 0.28f);
    Vec2 mark = {size * 0.34f, size * 0.34f};
    goal.GoalCheck = picture("ui/check", {0, size * -0.34f}, mark * 1.2f);
    goal.GoalFail = picture("hud/fail", {size * 0.36f, size * 0.36f}, mark * 1.4f);
    goal.GoalCheck->Object().SetActive(false);
    goal.GoalFail->Object().SetActive(false);
    return goal;
}

void Match3UIGoal::SetGoal(const Goal& goal, LevelDifficulty difficulty) {
    type = goal.GoalType;
    needed = goal.Needed;
    displayGoal = DisplayInt(goal.Collected);
    GoalIcon->Picture = GetGoalIcon(type, difficulty);
    std::array<const Sprite*, 2> others = GetOtherColors(type);
    for (std::size_t i = 0; i < others.size(); ++i) {
        OtherColors[i]->Object().SetActive(others[i]);
        OtherColors[i]->Picture = others[i];
    }
    // Takes back what SetCheckMark did, which shrinks the text to 0. If the new goal is already
    // met, UpdateGoalText sets the mark again.
    GoalCheck->Object().SetActive(false);
    GoalText->Object().SetLocalScale(1);
    UpdateGoalText();
}

void Match3UIGoal::Follow(const Goal& goal) {
    if (goal.Collected == displayGoal.GetRealValue() && goal.Needed == needed)
        return;
    needed = goal.Needed;
    displayGoal = DisplayInt(goal.Collected);
    UpdateGoalText();
}

void Match3UIGoal::OnGoalCollected(const Goal& goal) {
    displayGoal.AddReal(1);
    // Goals that don't count down wait for AddDisplayScore. The mark is set directly here, because
    // UpdateGoalText goes by the displayed count, which can still lag behind the real one.
    if (KindOf(type).Has(CountsDown))
        goal.IsMet() ? SetCheckMark() : UpdateGoalText();
}

void Match3UIGoal::OnGoalIncreased(const Goal& goal) {
    needed = goal.Needed;
    UpdateGoalText();
}

void Match3UIGoal::AddDisplayScore() {
    displayGoal.AddDisplay(1);
    SceneObject& icon = GoalIcon->Object();
    Sequence(*this)
        .Append(ScaleTo(icon, 1.3f, 0.1).With(Ease::InSine))
        .Append(ScaleTo(icon, 1, 0.2).With(Ease::OutSine));
    UpdateGoalText();
}

void Match3UIGoal::UpdateGoalText() {
    // With 10 needed, 8 really collected and 6 displayed, a goal that counts down reads 2, another
    // one in Progress reads 6/10.
    bool met = displayGoal.GetDisplayValue() >= needed;
    GoalFail->Object().SetActive(Form == Shows::Result && !met);
    if (met && Form != Shows::Needed)
        return SetCheckMark();
    if (KindOf(type).Has(CountsDown))
        GoalText->SetText(ToText(needed - displayGoal.GetRealValue()));
    else if (Form == Shows::Needed)
        GoalText->SetText(ToText(needed));
    else
        GoalText->SetText(Format("{0}/{1}", displayGoal.GetDisplayValue(), needed));
}

void Match3UIGoal::SetCheckMark() {
    SceneObject& check = GoalCheck->Object();
    // Later arrivals ask for the mark again; without this the sound and the growing would start
    // over.
    if (check.IsActive())
        return;
    ScaleTo(GoalText->Object(), 0, 0.2);
    check.SetActive(true);
    check.SetLocalScale(0);
    ScaleTo(check, 1, 0.3).With(Ease::OutBack);
    AudioManager::Play("level/goal");
}

void Match3UIGoal::FadeOut() {
    ScaleTo(Object(), 0.5f, 0.5).With(Ease::InBack);
    FadeTo(*Get<CanvasGroup>(), 0, 0.4);
}

void SetGoals(const GoalWidgets& widgets, const std::vector<Goal>& goals, LevelDifficulty difficulty) {
    for (std::size_t i = 0; i < widgets.size(); ++i) {
        widgets[i]->Object().SetActive(i < goals.size());
        if (i < goals.size())
            widgets[i]->SetGoal(goals[i], difficulty);
    }
}

}
