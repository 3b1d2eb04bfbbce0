/*
 * Shows the A/B tests as a table: a header to choose and edit a test, and below it cards for the
 * places of the order with the levels that the variants have there. Edits go straight into the
 * tests of the catalog and set AbTestsChanged; then the view is shown again, and the cards ask the
 * header component for their texts. Variants taken away by a smaller count are kept aside until
 * another test is chosen, the view is switched off, or a refresh finds nothing marked as changed.
 */
#include "base/Json.h"
#include "base/Text.h"
#include "editor/kit/EditorKit.h"
#include "editor/kit/RowList.h"
#include "editor/organizer/AbTestDialogs.h"
#include "editor/organizer/LevelOrganizer.h"
#include "editor/organizer/OrderViews.h"
#include "platform/Scenes.h"

namespace ORVO::LevelEditor {

namespace {

constexpr float HeaderHeight = 190, Width = 1866, Height = 54;
// (1866 - 66 - 220) / 5 = 316 for each of five columns. VariantAt(2) is then 66 + 220 + 632 = 918,
// for captions and cards alike.
constexpr float NumberWidth = 66, NameWidth = 220, VariantWidth = (Width - NumberWidth - NameWidth) / 5;

float VariantAt(std::size_t index) { return NumberWidth + NameWidth + VariantWidth * float(index); }

// The tests, above the levels of the one that is chosen.
class AbTestListViewUI : public Component {
public:
    void Build(OrderView& newView) {
        view = newView;
        view->Changed.Add(*this, &AbTestListViewUI::Refresh);
        SceneObject& header = Object().AddChild("Tests");
        // Hangs above the top edge of the view, in the strip that BuildAbTestView leaves free.
        header.Add<UiRect>().Hang({0, 1}, {0, 0}, {0, 6}, {Width, HeaderHeight - 6});
        float x = 0;
        // Hands out places from left to right, 16 apart: 400 wide at 0, then 170 at 416, and the
        // next at 602. The exchange returns the old x while moving it on.
        auto place = [&](const char* name, float width) {
            if (*name)
                Caption(header, name, UI::TopLeft(x + 4, 0), {width, 40});
            return UI::TopLeft(std::exchange(x, x + width + 16), 42);
        };
        tests = LowChoice(header, {}, place("A/B test", 400), 400);
        tests->Changed.Add(*this, &AbTestListViewUI::SelectAbTest);
        Command(header, "New test", place("", 170), {170, LowHeight}, [this] { AddTest(); });
        name = LowField(header, "", place("Name", 380), 380);
        experiment = LowField(header, "", place("Experiment", 170), 170);
        count = LowField(header, "", place("Variants", 130), 130);
        experiment->Accepts = count->Accepts = TextField::Kind::WholeNumber;
        for (const Ref<TextField>& field : {name, experiment, count})
            field->EndedEditing.Add(*this, [this](const std::string&) { UpdateAbTestValue(); });
        // The last two end at the right edge: they begin at 1866 - 146 - 210 = 1510, with 130 for
        // the choice, a gap of 16, then 210 for the button.
        x = Width - 146 - 210;
        variants = LowChoice(header, {}, place("Variant", 130), 130);
        Command(header, "Roll out", place("", 210), {210, LowHeight}, [this] { RollOutABTest(); });
        hint = Caption(header, "", UI::TopLeft(4, 96), {Width - 8, 40});
        for (std::size_t i = 0; i < AbTests::MostLevels; ++i)
            Caption(header, "Variant " + ToText(int(i) + 1), UI::TopLeft(VariantAt(i) + 8, 144),
                    {VariantWidth, 40});
    }

    // What the variants have there. One that was taken away is still seen, and comes back with its levels.
    std::string LevelAt(std::size_t variant, int place) const {
        const LevelMappingAbTest* test = Selected();
        std::size_t present = test ? test->Variants.size() : 0;
        // Counts on from the present variants into the removed ones: with two present, index 3 is
        // removed[1]. The subtraction is reached only when variant isn't smaller than present, so
        // it can't wrap.
        const auto* levels =
            variant < present ? &test->Variants[variant] : EntryAt(removed, int(variant - present));
        return levels ? AbTests::LevelAt(*levels, place) : "";
    }
    void OpenDialog(int place) {
        Scenes::First<SelectAbTestVariantDialog>()->OpenDialog(*view, tests->Index(), place);
    }

private:
    static std::optional<std::vector<LevelMappingAbTest>>& All() {
        return EditorSession::Instance.Catalog.AbTests;
    }
    LevelMappingAbTest* Selected() const { return All() ? EntryAt(*All(), tests->Index()) : nullptr; }

    void OnDisable() override { removed.clear(); }

    void Refresh() {
        if (!EditorSession::Instance.Catalog.AbTestsChanged)
            removed.clear(); // they may be others
        std::vector<std::string> names;
        if (All())
            for (const LevelMappingAbTest& test : *All())
                names.push_back(test.AbTestName);
        tests->SetChoices(std::move(names));
        const LevelMappingAbTest* test = Selected();
        // A test that still has the name from New shows it as a hint in an empty field, so that
        // nobody has to delete it first.
        bool unnamed = test && test->AbTestName == AbTests::New().AbTestName;
        name->Hint->SetText(unnamed ? test->AbTestName : "");
        name->Set(test && !unnamed ? test->AbTestName : "");
        experiment->Set(test ? ToText(test->ExperimentId) : "");
        count->Set(test ? ToText(int(test->Variants.size())) : "");
        for (const Ref<TextField>& field : {name, experiment, count})
            field->Interactable = test != nullptr;
        variants->SetChoices(test ? AbTests::VariantNumbers(*test) : std::vector<std::string>());
        // The first case that fits is taken, and their order matters: test is used only after the
        // line that deals with its absence.
        hint->SetText(
            !All()  ? "The A/B tests could not be loaded. Open the organizer again to try once more."
            : !test ? "An A/B test gives some players other levels at some places. \"New test\" begins one."
            : !AbTests::CanHaveVariants(*test) ? "Give the test its name and the number of its experiment, "
                                                 "then say how many variants it has."
            : test->Variants.empty()
                ? "How many variants does it have, besides the order as it is?"
                : "Press the right button on a level to put another one there." +
                      std::string(int(test->Variants.size()) > AbTests::MostLevels
                                      ? " Only the first five variants can have levels of their own."
                                      : ""));
    }

    void SelectAbTest(int) {
        // These belong to the test chosen before; LevelAt would show them under the new one.
        removed.clear();
        variants->Set(0);
        view->ShowAgain();
    }

    // A second click doesn't make a second one.
    void AddTest() {
        if (!All())
            return;
        // If the last test is still just as New made it, that one is chosen and none is added.
        if (All()->empty() || ToJson(All()->back()) != ToJson(AbTests::New())) {
            All()->push_back(AbTests::New());
            EditorSession::Instance.Catalog.AbTestsChanged = true;
        }
        // Puts the new test into the choices, which has to happen before Set can choose it.
        Refresh();
        tests->Set(int(All()->size()) - 1);
        SelectAbTest(0);
    }

    void UpdateAbTestValue() {
        LevelMappingAbTest* test = Selected();
        if (!test)
            return;
        const Json before = ToJson(*test);
        // An empty field with a hint leaves the given name alone; without a hint the name was
        // really deleted.
        if (!name->Text().empty() || name->Hint->Text().empty())
            test->AbTestName = name->Text();
        TryParseInt(experiment->Text(), test->ExperimentId);
        int wanted = 0;
        if (TryParseInt(count->Text(), wanted) && wanted >= 0 && wanted <= AbTests::MostVariants)
            SetVariantCount(*test, AbTests::CanHaveVariants(*test) ? std::size_t(wanted) : 0);
        // Set before ShowAgain, since a Refresh without this mark throws away the variants just
        // removed. Comparing the Json keeps an edit that changes nothing from setting it.
        if (ToJson(*test) != before)
            EditorSession::Instance.Catalog.AbTestsChanged = true;
        view->ShowAgain();
    }

    // The last variant goes to the front of removed and comes back from there. From A, B, C down
    // to 1, removed holds B, C; up to 4 then gives A, B, C and an empty one.
    void SetVariantCount(LevelMappingAbTest& test, std::size_t wanted) {
        std::vector<LevelMappingAbTestVariant>& present = test.Variants;
        while (present.size() > wanted) {
            removed.insert(removed.begin(), std::move(present.back()));
            present.pop_back();
        }
        while (present.size() < wanted) {
            present.push_back(removed.empty() ? LevelMappingAbTestVariant() : std::move(removed.front()));
            if (!removed.empty())
                removed.erase(removed.begin());
        }
    }

    void RollOutABTest() {
        const LevelMappingAbTest* test = Selected();
        if (const auto* variant = test ? EntryAt(test->Variants, variants->Index()) : nullptr)
            Scenes::First<LevelOrganizer>()->RollOut(*variant);
    }

    Ref<OrderView> view;
    Ref<DropDown> tests, variants;
    Ref<TextField> name, experiment, count;
    Ref<Label> hint;
    std::vector<LevelMappingAbTestVariant> removed; // behind those that are left
};

// One line of the table. Build makes its pieces, and Show fills them for the Place that the card
// has at the time.
class AbTestListLevelViewUI : public OrderCard {
public:
    void Build(Vec2 size) override {
        Object().Add<Image>().Tint = Color::Hex(0xFFF8E8);
        hasVariantImage = Object().AddChild<Image>("HasVariant");
        hasVariantImage->Tint = Color::Hex(0x8DBB6A);
        hasVariantImage->TakesHits = false;
        hasVariantImage->Object().Rect()->Hang({0, 0.5f}, {0, 0.5f}, {0, 0}, {10, size.Y});
        number = Caption(Object(), "", UI::Left(16, 0), {NumberWidth - 16, size.Y});
        original = Caption(Object(), "", UI::Left(NumberWidth + 10, 0), {NameWidth - 20, size.Y});
        for (std::size_t i = 0; i < std::size(variants); ++i) {
            variants[i] = Caption(Object(), "", UI::Left(VariantAt(i) + 8, 0), {VariantWidth - 12, size.Y});
            variants[i]->Size = 21;
            variants[i]->Wraps = false;
        }
    }

    void Show() override {
        number->SetText(ToText(Place + 1));
        original->SetText(Order().TitleAt(Place));
        bool any = false;
        for (std::size_t i = 0; i < std::size(variants); ++i) {
            std::string level = Tests().LevelAt(i, Place);
            any = any || !level.empty();
            // The name stays in the test when its level isn't found in Development, so the card
            // says so.
            bool gone = !level.empty() && !Order().Catalog().Find(Environment::Development, level);
            variants[i]->SetText(AbTests::OnTwoLines(level) + (gone ? " (gone)" : ""));
        }
        // Also on when only a variant taken away has a level here, as LevelAt counts those too.
        hasVariantImage->Object().SetActive(any);
    }

    void OnDragBegin(const PointerEvent&) override {} // the order isn't made here
    void OnClick(const PointerEvent& event) override {
        if (event.Button == MouseButton::Right)
            Tests().OpenDialog(Place);
    }

private:
    // The component has to sit on the view's object before a card is shown or clicked;
    // BuildAbTestView adds it straight after OrderView::Build.
    AbTestListViewUI& Tests() const { return *View().Object().Get<AbTestListViewUI>(); }

    Ref<Image> hasVariantImage;
    Ref<Label> number, original, variants[AbTests::MostLevels];
};

}

OrderView& BuildAbTestView(SceneObject& parent, LevelOrder& order) {
    OrderView& view = OrderView::Build<AbTestListLevelViewUI>(
        parent, order, "AbTestView", {.Card = {Width, Height - 4}, .Step = {0, Height}});
    view.Object().Rect()->Stretch(0, 0, 0, HeaderHeight);
    view.Object().Add<AbTestListViewUI>().Build(view);
    return view;
}

}
