#include "editor/panel/DifficultyPage.h"

#include "editor/grid/LevelSettings.h"
#include "editor/panel/EditorPanel.h"
#include "editor/panel/SettingFields.h"
#include "editor/scene/Editor.h"

namespace ORVO::LevelEditor {

namespace {

constexpr int NewWeight = 20; // of a colour that is switched on

// Of the difficulty that is chosen.
int& AutoMatchChance() {
    for (Match3::DifficultySettingsView& each : Settings().Difficulties)
        if (each.DifficultyLevel == Editor::Table.Difficulty)
            return each.AutoMatchChanceLow;
    throw Error("The level doesn't have the chosen difficulty");
}

}

void AddDifficultyPage(EditorPanel& panel) {
    SceneObject& page = panel.AddPage("Difficulty");
    const float width = EditorPanel::Width - 32;
    int rows = 0;
    auto row = [&](const char* name, const char* caption) -> SceneObject& {
        SceneObject& made = UI::Area(page, name, UI::Top(0, float(rows++) * 58), {width, 58});
        Caption(made, caption, UI::Left(0, 0), {width, LowHeight}).Size = 26;
        return made;
    };

    const std::pair<BlockColor, const char*> colors[] = {
        {BlockColor::Purple, "piece/purple"},   {BlockColor::Blue, "piece/blue"},
        {BlockColor::White, "piece/white"},     {BlockColor::Red, "piece/red"},
        {BlockColor::Orange, "piece/orange"},   {BlockColor::Green, "piece/green"},
        {BlockColor::Brown, "block/chestnut-1"}};
    row("Colours", "How often each colour comes in:");
    SceneObject& weights = UI::Area(page, "Weights", UI::Top(0, 58), {width, 126});
    for (const auto& [color, picture] : colors) {
        float x = (float(color) - 3) * (width + 4) / 7;
        auto weight = [color = color] { return WeightOf(Settings(), color); };
        SwitchField(weights, picture, UI::Top(x, 0), 62,
                    {weight, [color = color](int on) { SetWeight(Settings(), color, on ? NewWeight : 0); }});
        NumberField(weights, UI::Top(x, 68), 68,
                    {weight, [color = color](int amount) { SetWeight(Settings(), color, amount); }});
    }
    rows = 4; // below them
    NumberField(row("Firefly", "Pieces that wake the firefly"), UI::Right(0, 0), 110,
                {[] { return Settings().Difficulties.front().ColorBoosterNeeded; },
                 [](int needed) {
                     for (Match3::DifficultySettingsView& each : Settings().Difficulties)
                         each.ColorBoosterNeeded = needed;
                 }});

    std::vector<std::string> names;
    for (int i = 0; i < 5; ++i)
        names.push_back(NameOf(Match3::DifficultyLevel(i)));
    ChoiceField(row("Chosen", "Test play is"), names, UI::Right(0, 0), 240,
                {[] { return int(Editor::Table.Difficulty); },
                 [](int chosen) { Editor::Table.Difficulty = Match3::DifficultyLevel(chosen); }});
    NumberField(row("Chance", "Lucky matches, %"), UI::Right(0, 0), 110, Setting(AutoMatchChance, 0, 100));
}

}
