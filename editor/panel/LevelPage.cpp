/*
 * Fills the panel's tab of level settings, from goals and moves to the share of single and double
 * chestnuts. The controls keep no copy of the level: they are given functions that read and write
 * the design on the table, or the table's own values. A change goes out through the setter, and
 * the controls read their value again when the editor's Changed comes, so the editor has to exist
 * before the page is built. Rows stand below each other in the order in which they are asked for.
 */
#include "editor/panel/LevelPage.h"

#include "base/Text.h"
#include "editor/grid/Goals.h"
#include "editor/grid/LevelSettings.h"
#include "editor/panel/EditorPanel.h"
#include "editor/panel/SettingFields.h"
#include "editor/scene/Editor.h"
#include "match3/scene/display/bars/GoalAssets.h"

#include <limits>

namespace ORVO::LevelEditor {

namespace {

using Match3::LevelView;

constexpr float LineHeight = 58;

// The kind of goal with its picture, and how much of it. The second one can be none.
class GoalRow : public Component {
public:
    void Build(std::size_t number) {
        index = number;
        std::vector<std::string> names;
        // Only the second row has this entry, so the kinds in its list stand one place further
        // down than in the first row.
        if (index > 0)
            names.push_back("No second goal");
        for (const Match3::GoalKind& kind : Match3::GoalKinds)
            names.emplace_back(kind.Name);
        picture = UI::Picture(Object(), "goal/purple", UI::Left(0, 0), {52, 52});
        // 0 in the first row and 1 in the second: a goal of type 2 is entry 2 there and entry 3
        // here. The casts below need GoalKinds to stand in the order of the values of GoalType.
        int first = index > 0; // in the list
        ChoiceField(Object(), std::move(names), UI::Left(60, 0), 290,
                    {[this, first] { return Goal() ? int(Goal()->GoalType) + first : 0; },
                     [this, first](int choice) {
                         // Entry 0 of the second row cuts the list to one goal. Any other choice
                         // makes room for this row's goal and keeps those behind it: with one goal
                         // so far, the second row asks for max(1, 2) = 2.
                         Settings().Goals.resize(
                             choice < first ? index : std::max(Settings().Goals.size(), index + 1));
                         // Asked for again after the resize, which may have moved the goals in
                         // memory or removed this one.
                         if (Goal())
                             Goal()->GoalType = Match3::GoalType(choice - first);
                     }});
        // The hint lets the field be empty, which counts as 0.
        amount = NumberField(
            Object(), UI::Left(358, 0), 150,
            {[this] {
                 // The count on the board comes before the stored number, which is shown only for
                 // kinds that have no such count.
                 return Goal() ? CountOnBoard(Editor::Table.Design, Goal()->GoalType).value_or(Goal()->Needed)
                               : 0;
             },
             [this](int needed) {
                 if (Goal())
                     Goal()->Needed = needed;
             }},
            "amount");
        Editor::Instance->Changed.Add(*this, &GoalRow::Refresh);
    }

private:
    // Points into the vector of goals, so it holds only until that is resized. Everyone here asks
    // anew instead of keeping it.
    Match3::Goal* Goal() const {
        return index < Settings().Goals.size() ? &Settings().Goals[index] : nullptr;
    }
    // A row without a goal hides picture and amount but leaves its list, through which a goal can
    // be added again.
    void Refresh() {
        const Match3::Goal* goal = Goal();
        picture->Object().SetActive(goal);
        amount->Object().SetActive(goal);
        if (!goal)
            return;
        picture->Picture = Match3::GetGoalIcon(goal->GoalType, Settings().Difficulty);
        // What lies on the board is counted there.
        amount->Interactable = !CountOnBoard(Editor::Table.Design, goal->GoalType);
        amount->Shown->Tint.A = amount->Interactable ? 1 : 0.5f;
    }

    std::size_t index = 0;
    Ref<Image> picture;
    Ref<TextField> amount;
};

}

void AddLevelPage(EditorPanel& panel) {
    SceneObject& page = panel.AddPage("Level");
    const float width = EditorPanel::Width - 32, half = width / 2;
    int rows = 0;
    // Each call takes the next line and counts on: the first row hangs at 0, the second at 58, the
    // third at 116.
    auto row = [&](const char* name) -> SceneObject& {
        return UI::Area(page, name, UI::Top(0, float(rows++) * LineHeight), {width, LineHeight});
    };
    // A number with its name before it, in one half of the row.
    auto number = [&](SceneObject& in, const char* name, bool right, int& (*of)(), int least, int most) {
        // With a width of 568, half is 284. The left field begins at 166 and ends at 272; the
        // right one begins at 462 and ends at 568, the edge of the page.
        float left = right ? half + 12 : 0;
        Caption(in, name, UI::Left(left, 0), {half - 122, LowHeight});
        NumberField(in, UI::Left(left + half - 118, 0), 106, Setting(of, least, most));
    };
    row("Goal 1").Add<GoalRow>().Build(0);
    row("Goal 2").Add<GoalRow>().Build(1);

    SceneObject& attempt = row("Attempt");
    number(
        attempt, "Moves", false, []() -> int& { return Settings().AmountOfMoves; }, 1, 999);
    Caption(attempt, "Lost, %", UI::Left(half + 12, 0), {half - 122, LowHeight});
    // The table keeps the share that is won and the field shows the rest: a WinRatio of 30 reads
    // as 70, and typing 80 stores 20.
    NumberField(attempt, UI::Left(half + half - 106, 0), 106,
                {[] { return 100 - Editor::Table.WinRatio; },
                 [](int lost) { Editor::Table.WinRatio = 100 - lost; }, 0, 100});

    SceneObject& kind = row("Kind");
    // The place in this list is cast to LevelType and back, so the words have to keep the order of
    // its values.
    ChoiceField(kind, {"Casual", "Grind", "Puzzle", "OnBoarding"}, UI::Left(0, 0), half - 12,
                {[] { return int(Settings().LevelType); },
                 [](int type) { Settings().LevelType = Match3::LevelType(type); }});
    SwitchField(kind, "goal/spicy", UI::Left(half + 12, 0), 50,
                {[] { return int(Settings().Spicy); },
                 [](int spicy) {
                     Settings().Spicy = spicy; // such a level is a hard one, and pays more
                     Settings().Difficulty =
                         spicy ? Match3::LevelDifficulty::Hard : Match3::LevelDifficulty::Normal;
                 }});
    Caption(kind, "Spicy", UI::Left(half + 72, 0), {140, LowHeight});

    SceneObject& rest = row("Rest");
    number(
        rest, "Seed", false, []() -> int& { return Settings().RandomSeed; }, -1,
        std::numeric_limits<int>::max());
    Caption(rest, "Mowers", UI::Left(half + 12, 0), {half - 122, LowHeight});
    TextField& mowers =
        NumberField(rest, UI::Left(half + half - 106, 0), 106,
                    {[] { return Editor::Table.Design.LawnMowerNeeded(); },
                     [](int needed) { Editor::Table.Design.SetLawnMowerNeeded(needed); }, 1, 999});
    // The number can be changed only while the design has a lawn mower; this is looked up again at
    // each change.
    Editor::Instance->Changed.Add(mowers, [&mowers] {
        mowers.Interactable = !Editor::Table.Design.LawnMowers.empty();
        mowers.Shown->Tint.A = mowers.Interactable ? 1 : 0.5f;
    });

    Caption(row("Limits"), "They come in while there are fewer than:", UI::Left(0, -6), {width, 40});
    SceneObject& limits = row("Limit fields");
    int index = 0;
    // Pointers to members let one loop serve five numbers. Each takes (568 + 6) / 5 = 114.8 of the
    // width, of which picture and field fill 96.
    for (auto [picture, of] : std::initializer_list<std::pair<const char*, int LevelView::*>>{
             {"block/falling", &LevelView::MaxConcurrentFallingItems},
             {"block/butterfly-white", &LevelView::MaxConcurrentButterflies},
             {"block/firework-white", &LevelView::MaxConcurrentFireworks},
             {"block/bag-white", &LevelView::MaxConcurrentMysteryBags},
             {"block/key-white", &LevelView::MaxConcurrentKeys}}) {
        float left = float(index++) * (width + 6) / 5;
        UI::Picture(limits, picture, UI::Left(left, 0), {38, 42});
        // The copy in the capture outlives this turn of the loop, as the setting is used long
        // after it.
        NumberField(limits, UI::Left(left + 38, 0), 58,
                    Setting([of = of]() -> int& { return Settings().*of; }, 0, 99));
    }

    // The first number and the second always make a hundred.
    SceneObject& chestnuts = row("Chestnuts");
    // The share of doubles is the one number behind both fields and the slider. At 30 the left
    // field shows 70; typing 80 there sets the doubles to 20.
    auto doubles = [] { return DoubleChestnuts(Settings()); };
    auto set = [](int share) { SetDoubleChestnuts(Settings(), share); };
    UI::Picture(chestnuts, "block/chestnut-1", UI::Left(0, 0), {44, 44});
    NumberField(chestnuts, UI::Left(48, 0), 76,
                {[doubles] { return 100 - doubles(); }, [set](int share) { set(100 - share); }, 0, 100});
    Slider& slider = UI::SlideBar(chestnuts, {0, 0}, 340);
    slider.Object().SetLocalScale(0.62f);
    slider.Most = 100;
    slider.WholeNumbers = true;
    // The slider is not made by one of the setting fields, so it has to ask for the redraw itself.
    slider.Changed.Add(slider, [set](float share) {
        set(int(share));
        Editor::Instance->Redraw();
    });
    Editor::Instance->Changed.Add(slider, [&slider, doubles] { slider.Set(float(doubles())); });
    NumberField(chestnuts, UI::Right(48, 0), 76, {doubles, set, 0, 100});
    UI::Picture(chestnuts, "block/chestnut-2", UI::Right(0, 0), {44, 44});
}

}
