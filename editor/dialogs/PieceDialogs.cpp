#include "editor/dialogs/PieceDialogs.h"

#include "base/Contains.h"
#include "base/Text.h"
#include "editor/dialogs/MessageSheets.h"
#include "editor/panel/SettingFields.h"
#include "editor/scene/BrushWords.h"
#include "editor/scene/Editor.h"

namespace ORVO::LevelEditor {

// --- Mystery bags ---

void MysteryBagSettingsDialog::Build() {
    AddPaper("In a mystery bag", {760, 940});
    list = RowList::Build(*Paper, UI::Top(0, 96), {680, 640}, 60,
                          [this](SceneObject& row, int index) { AddRow(row, index); });
    Command(*Paper, "Add", UI::BottomLeft(50, 125), {200, 64}, [this] {
        entries.push_back({Match3::MysteryBagType::ColorBlock, "10"});
        Refresh();
        list->LookAt(int(entries.size()) - 1);
    });
    Command(
        *Paper, "Continue", UI::Bottom(130, 36), {230, 80}, [this] { Continue(); }, true);
    Command(*Paper, "Close", UI::Bottom(-130, 36), {230, 80}, [this] { Close(); });
}

void MysteryBagSettingsDialog::AddRow(SceneObject& row, int index) {
    using Match3::MysteryBagType;
    std::vector<std::string> names;
    for (int type = 0; type < int(MysteryBagType::Count); ++type)
        names.push_back(BagWords(MysteryBagType(type)));
    auto entry = [this, index] { return EntryAt(entries, index); };
    ChoiceField(row, std::move(names), UI::Left(8, 0), 330,
                {[entry] { return entry() ? int(entry()->Type) : 0; },
                 [entry](int type) { entry()->Type = MysteryBagType(type); }});
    TextField& chance = LowField(row, "share", UI::Left(350, 0), 110);
    chance.Accepts = TextField::Kind::WholeNumber;
    chance.Changed.Add(*this, [entry](const std::string& typed) { entry()->Chance = typed; });
    chances.push_back(chance);
    Command(row, "Remove", UI::Right(8, 0), {150, 48}, [this, index] {
        entries.erase(entries.begin() + index);
        Refresh();
    });
}

void MysteryBagSettingsDialog::Refresh() {
    list->SetCount(int(entries.size()));
    for (std::size_t i = 0; i < entries.size(); ++i)
        chances[i]->Set(entries[i].Chance);
    Editor::Instance->Changed(); // for the other fields
}

void MysteryBagSettingsDialog::OpenDialog() {
    entries.clear();
    for (const Match3::MysteryBagSetting& setting : Editor::Table.Design.Settings.MysteryBagSettings)
        entries.push_back({setting.Type, ToText(setting.Chance)});
    Open();
    Refresh();
}

void MysteryBagSettingsDialog::Continue() {
    constexpr int most = 9999;
    std::vector<Match3::MysteryBagSetting> settings;
    for (std::size_t i = 0; i < entries.size(); ++i) {
        int chance = 0;
        if (!TryParseInt(entries[i].Chance, chance) || chance < 0 || chance > most) {
            list->LookAt(int(i));
            return chances[i]->Focus(); // for a number
        }
        settings.push_back({entries[i].Type, chance});
    }
    Editor::Table.Design.Settings.MysteryBagSettings = std::move(settings);
    Close();
}

// --- Boom boxes ---

void BoomBoxDialog::Build() {
    AddPaper("Colours of cakes", {760, 380});
    for (int color = 0; color < int(BlockColor::Brown); ++color) {
        std::string picture = "piece/" + LowerCase(Match3::NameOf(BlockColor(color)));
        colors.push_back(
            PictureSwitch::Build(*Paper, picture.c_str(), {(float(color) - 2.5f) * 110, 10}, 90));
    }
    Command(
        *Paper, "Continue", UI::Bottom(130, 36), {230, 80}, [this] { Continue(); }, true);
    Command(*Paper, "Close", UI::Bottom(-130, 36), {230, 80}, [this] { Close(); });
}

void BoomBoxDialog::OpenDialog() {
    for (std::size_t i = 0; i < colors.size(); ++i)
        colors[i]->Set(Contains(Editor::Table.Design.Settings.BoomBoxColors, BlockColor(i)));
    Open();
}

void BoomBoxDialog::Continue() {
    std::vector<BlockColor> chosen;
    for (std::size_t i = 0; i < colors.size(); ++i)
        if (colors[i]->IsOn())
            chosen.push_back(BlockColor(i));
    if (chosen.size() == 1 || (chosen.empty() && !Editor::Table.Design.BoomBoxes.empty()))
        return Tell("Large tab", "A cake needs at least two colours.");
    Editor::Table.Design.Settings.BoomBoxColors = std::move(chosen);
    Close();
    Editor::Instance->Redraw();
}

}
