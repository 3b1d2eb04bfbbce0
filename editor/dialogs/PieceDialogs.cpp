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
        settings.push_back({Match3::MysteryBagType::ColorBlock, 10});
        Refresh();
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
    auto entry = [this, index] { return EntryAt(settings, index); };
    ChoiceField(row, std::move(names), UI::Left(8, 0), 330,
                {[entry] { return entry() ? int(entry()->Type) : 0; },
                 [entry](int type) { entry()->Type = MysteryBagType(type); }});
    NumberField(row, UI::Left(350, 0), 110,
                {[entry] { return entry() ? entry()->Chance : 0; },
                 [entry](int chance) { entry()->Chance = chance; }});
    Command(row, "Remove", UI::Right(8, 0), {150, 48}, [this, index] {
        settings.erase(settings.begin() + index);
        Refresh();
    });
}

void MysteryBagSettingsDialog::Refresh() {
    list->SetCount(int(settings.size()));
    Editor::Instance->Changed(); // for the fields
}

void MysteryBagSettingsDialog::OpenDialog() {
    settings = Editor::Table.Design.Settings.MysteryBagSettings;
    Open();
    Refresh();
}

void MysteryBagSettingsDialog::Continue() {
    Editor::Table.Design.Settings.MysteryBagSettings = settings;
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
