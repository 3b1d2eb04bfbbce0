/*
 * Two dialogs about A/B tests, both working on the catalog of the session. The first is opened for
 * one place of the order and gives a variant a copy of a level there, from the playground or from
 * the order itself; both ways end in Put, which asks before it overwrites. The second picks a test
 * and one of its variants and hands that to a function given at opening. Tests are remembered by
 * index and looked up again when they are needed.
 */
#include "editor/organizer/AbTestDialogs.h"

#include "base/Text.h"
#include "editor/dialogs/LevelDialogs.h"
#include "editor/dialogs/MessageSheets.h"
#include "editor/kit/RowList.h"
#include "editor/organizer/OrderView.h"
#include "platform/Scenes.h"

namespace ORVO::LevelEditor {

static LevelCatalog& Catalog() { return EditorSession::Instance.Catalog; }

// The pointer goes into the vector, so it is good only until tests are added or loaded again;
// callbacks that run later have to ask anew. Null when there are no tests or the index is out of
// range.
static LevelMappingAbTest* TestAt(int index) {
    return Catalog().AbTests ? EntryAt(*Catalog().AbTests, index) : nullptr;
}

// --- One place ---

void SelectAbTestVariantDialog::Build() {
    constexpr float width = 1240;
    AddPaper("", {width, 740});
    title = Caption(*Paper, "", UI::TopLeft(50, 34), {width - 100, 50});
    title->Size = 38;
    // Rows for as many variants as can have levels are made once; OpenDialog switches off those
    // that the test doesn't have.
    for (int i = 0; i < AbTests::MostLevels; ++i) {
        int variant = i + 1;
        SceneObject& row = UI::Area(*Paper, "Variant " + ToText(variant), UI::Top(0, 110 + 98 * float(i)),
                                    {width - 100, 88});
        row.Add<Image>().Tint = Color::Hex(0xFFF8E8);
        Caption(row, "Variant " + ToText(variant), UI::Left(20, 0), {150, 60});
        Label& level = Caption(row, "", UI::Left(180, 0), {450, 60});
        rows[i] = {row, level};
        Command(row, "From playground", UI::Right(236, 0), {250, 68},
                [this, variant] { AddLevelToVariant(variant); });
        Command(row, "Copy this one", UI::Right(10, 0), {216, 68},
                [this, variant] { CopyLevelToVariant(variant); });
    }
    Command(*Paper, "Close", UI::Bottom(0, 34), {230, 80}, [this] { Close(); });
}

void SelectAbTestVariantDialog::OpenDialog(OrderView& newView, int newTest, int newPlace) {
    const LevelMappingAbTest* present = TestAt(newTest);
    if (!present || present->Variants.empty() || newView.Order().IsEmpty(newPlace))
        return;
    view = newView;
    test = newTest;
    place = newPlace;
    title->SetText(ToText(place + 1) + " - " + view->Order().NameAt(place));
    for (std::size_t i = 0; i < std::size(rows); ++i) {
        rows[i].Object->SetActive(i < present->Variants.size());
        if (i >= present->Variants.size())
            continue;
        std::string level = AbTests::LevelAt(present->Variants[i], place);
        rows[i].Level->SetText(level.empty() ? "as in the order" : level);
    }
    view->Choose(place);
    Open();
}

// Takes back the mark that OpenDialog has set. There is no view until the dialog was opened for
// the first time.
void SelectAbTestVariantDialog::OnDisable() {
    if (view)
        view->Choose(-1);
}

void SelectAbTestVariantDialog::AddLevelToVariant(int variant) {
    Scenes::First<LevelNameSelectDialog>()->OpenToLoad(
        Environment::Playground, [this, variant](const LevelPtr& level) { Put(variant, *level); });
}

// Does nothing when the level that the order names here isn't found in Development.
void SelectAbTestVariantDialog::CopyLevelToVariant(int variant) {
    if (LevelPtr level = Catalog().Find(Environment::Development, view->Order().NameAt(place)))
        Put(variant, *level);
}

// What somebody has made of an earlier copy would be gone, also when another test has it.
void SelectAbTestVariantDialog::Put(int variant, const LevelViewEditor& level) {
    LevelMappingAbTest* present = TestAt(test);
    if (!present)
        return;
    // The level is copied into the closure, as the answer to Ask may come when the reference is
    // gone. The test is looked up again for the same reason.
    auto put = [this, variant, level] {
        if (LevelMappingAbTest* chosen = TestAt(test))
            AbTests::PutCopy(Catalog(), *chosen, variant, place, level);
        Close();
        view->ShowAgain();
    };
    std::string name = AbTests::CopyName(Catalog(), *present, variant, place);
    // Checked before asking, so that nobody agrees to overwrite a level and is refused afterwards.
    if (name.size() > LongestLevelName)
        return Tell("A/B test",
                    "The name of the copy would be too long. Save the level under a shorter one.");
    if (Catalog().Find(Environment::Development, name))
        Ask("Overwrite this level?\n" + name, put);
    else
        put();
}

// --- A whole variant ---

void SelectAbTestDialog::Build() {
    AddPaper("Levels of an A/B test", {760, 480});
    Caption(*Paper, "Test", UI::TopLeft(50, 130), {130, 48});
    tests = LowChoice(*Paper, {}, UI::TopLeft(190, 130), 520);
    tests->Changed.Add(*this, [this](int) { SelectAbTest(); });
    Caption(*Paper, "Variant", UI::TopLeft(50, 200), {130, 48});
    variants = LowChoice(*Paper, {}, UI::TopLeft(190, 200), 160);
    Command(
        *Paper, "Continue", UI::Bottom(130, 45), {230, 80}, [this] { Continue(); }, true);
    Command(*Paper, "Close", UI::Bottom(-130, 45), {230, 80}, [this] { Close(); });
}

void SelectAbTestDialog::OpenDialog(Show newShow) {
    show = std::move(newShow);
    std::vector<std::string> names;
    if (Catalog().AbTests)
        for (const LevelMappingAbTest& test : *Catalog().AbTests)
            names.push_back(test.AbTestName + " Experiment : " + ToText(test.ExperimentId));
    // Keeps the last choice while that index still exists: 3 stays with five tests, and becomes 0
    // with two.
    int before = tests->Index();
    tests->SetChoices(std::move(names));
    tests->Set(before < int(tests->Choices().size()) ? before : 0);
    SelectAbTest();
    Open();
}

// Without a test the list of variants is left empty, and Continue then does nothing.
void SelectAbTestDialog::SelectAbTest() {
    const LevelMappingAbTest* test = TestAt(tests->Index());
    variants->SetChoices(test ? AbTests::VariantNumbers(*test) : std::vector<std::string>());
    variants->Set(0);
}

void SelectAbTestDialog::Continue() {
    const LevelMappingAbTest* test = TestAt(tests->Index());
    const LevelMappingAbTestVariant* variant = test ? EntryAt(test->Variants, variants->Index()) : nullptr;
    if (!variant)
        return;
    // Closed first, so that this sheet doesn't cover what show opens. The variant is a reference
    // into the catalog; whoever needs it later has to copy it.
    Close();
    show("Ab Test : " + tests->Choice() + " Variant : " + variants->Choice(), *variant);
}

}
