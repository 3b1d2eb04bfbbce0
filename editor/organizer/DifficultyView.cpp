/*
 * Shows the order as a row of upright sliders, one card for each place, on which the share of
 * attempts to be lost is set. The order keeps the share that is won, so a card turns it around
 * both ways: a stored 25 is shown as 75, and a slider moved to 80 stores 20. Text typed into a
 * card goes through its slider, whose notification alone writes to the order. Cards ask the
 * DifficultyUI on the view for their level, so a variant can be looked at without a change to the
 * order.
 */
#include "base/Text.h"
#include "editor/kit/EditorKit.h"
#include "editor/organizer/AbTestDialogs.h"
#include "editor/organizer/OrderViews.h"
#include "platform/Scenes.h"

#include <algorithm>

namespace ORVO::LevelEditor {

namespace {

// The header's height of 52 and its offset of 8 together fill this strip, which
// BuildDifficultyView leaves free.
constexpr float LegendHeight = 60;
constexpr const char* Explanation =
    "How many percent of the attempts are to be lost. A new place begins at 75";

// Can show the levels of an A/B test's variant in place of those of the order, until that is changed.
class DifficultyUI : public Component {
public:
    void Build(OrderView& newView) {
        view = newView;
        SceneObject& header = Object().AddChild("Header");
        header.Add<UiRect>().Hang({0, 1}, {0, 0}, {0, 8}, {1866, LegendHeight - 8});
        Command(header, "A/B test", UI::TopLeft(0, 0), {200, LowHeight}, [this] {
            Scenes::First<SelectAbTestDialog>()->OpenDialog(
                [this](const std::string& caption, const LevelMappingAbTestVariant& variant) {
                    ShowVariant(caption, variant);
                });
        });
        abTestNameText = Caption(header, Explanation, UI::TopLeft(220, 0), {1600, LowHeight});
        // The variant's levels are kept by place, and after a change a place may mean another
        // level, so the order is shown again.
        view->Changed.Add(*this, [this] {
            shown.clear();
            abTestNameText->SetText(Explanation);
        });
    }

    LevelPtr LevelAt(int place) const {
        auto other = shown.find(place);
        return other != shown.end() ? other->second : view->Order().LevelAt(place);
    }

private:
    void ShowVariant(const std::string& caption, const LevelMappingAbTestVariant& variant) {
        view->ShowAgain();
        abTestNameText->SetText(caption);
        // An entry whose level isn't in Development is passed over: its place goes on showing the
        // level of the order.
        for (const LevelMappingAbTestVariantIndex& entry : variant.Mappings)
            if (LevelPtr level = view->Order().Catalog().Find(Environment::Development, entry.LevelName))
                shown[entry.Index] = level;
    }

    Ref<OrderView> view;
    Ref<Label> abTestNameText;
    std::map<int, LevelPtr> shown; // in place of those of the order
};

// Sets how many percent of the attempts should be lost at its place.
class DifficultySlider : public OrderCard {
public:
    void Build(Vec2 size) override {
        Object().Add<Image>().Tint = Color::Hex(0xFFF8E8);
        // The engine's sliders go to the right; this one is turned up.
        SceneObject& bar = UI::Area(Object(), "Slider", {0, 0}, {0, 0});
        // From here on the bar's width runs upwards, which is why Show puts the length into X.
        bar.SetLocalRotation(Quat::AboutZ(90));
        bar.Add<Image>().Tint = Color::Hex(0xCDC2AB);
        fill = UI::Fill(bar, "Filled").Add<Image>();
        fill->TakesHits = false;
        slider = bar.Add<Slider>();
        slider->Most = 100;
        slider->Filled = fill->Object().Rect();
        Image& handle = UI::Picture(bar, "ui/button-round", {0, 0}, {46, 46});
        handle.TakesHits = true;
        slider->Handle = handle.Object().Rect();
        slider->Changed.Add(*this, &DifficultySlider::OnSliderValueChange);

        input = UI::Field(Object(), UI::Plain(""), UI::Bottom(0, 300), size.X - 2);
        input->Object().Rect()->SetHeight(50);
        input->Object().FindBelow("Window")->Rect()->Stretch(9, 2, 5, 2);
        input->Shown->Size = 28;
        input->MostCharacters = 5;
        input->Changed.Add(*this, &DifficultySlider::OnInputValueChange);
        // While the field has the focus nobody rewrites it. Once that ends, "12.7" becomes the 12
        // that counts.
        input->EndedEditing.Add(*this, [this](const std::string&) { ShowLost(); });

        name = UI::Text(Object(), UI::Plain(""), UI::Bottom(0, 104), {270, size.X}, 28);
        name->Object().SetLocalRotation(Quat::AboutZ(90));
        name->Align.X = 1;
        letters = name->Tint;
    }

    void Show() override {
        input->Unfocus(); // it was at another place
        // A high window has long ones. At 0 the handle stands above the number.
        float length = Object().Rect()->Size().Y - 424;
        // A card 868 high gets a bar of 444. The 23 left free above it is half of the handle's 46.
        slider->Object().Rect()->Hang({0.5f, 1}, {0.5f, 0.5f}, {0, -(length / 2 + 23)}, {length, 26});
        LevelPtr level = Level();
        name->SetText(ToText(Place + 1) + " : " +
                      (level ? AbTests::OnTwoLines(level->id) : Order().NameAt(Place)));
        name->Tint = level && level->definition.Spicy ? Color::Hex(0xC0392B) : letters;
        fill->Tint = Calm(GetLevelTypeColor(level.get()));
        int lost = 100 - (level ? level->winRatio : Order().WinRatioAt(Place));
        // Showing a card must not change the order, hence Set and not SetAndNotify, which leads to
        // OnSliderValueChange.
        slider->Set(float(lost));
        ShowLost();
    }

private:
    // With a variant shown this is the variant's level, and moving the slider then sets the win
    // ratio of that one.
    LevelPtr Level() const { return View().Object().Get<DifficultyUI>()->LevelAt(Place); }
    void ShowLost() {
        before = int(slider->Value());
        input->Set(ToText(before));
    }
    void OnSliderValueChange(float value) {
        int lost = int(std::min(value, 100.0f));
        if (!input->HasFocus()) // or somebody types into that
            ShowLost();
        // A level carries its win ratio itself; without one the number goes into the plan for the
        // empty place.
        if (LevelPtr level = Level())
            Order().SetWinRatio(level, 100 - lost);
        else
            Order().SetWinRatio(Place, 100 - lost);
    }
    // What is no number leaves it as it was.
    void OnInputValueChange(const std::string& text) {
        // With 40 there before, typing "8" sets 8 at once, and going on to "8x" brings back the
        // 40.
        double lost = 0;
        slider->SetAndNotify(TryParseReal(text, lost) ? float(lost) : float(before));
    }

    Ref<Slider> slider;
    Ref<TextField> input;
    int before = 0; // it was typed in
    Ref<Image> fill;
    Ref<Label> name;
    Color letters;
};

}

OrderView& BuildDifficultyView(SceneObject& parent, LevelOrder& order) {
    OrderView& view = OrderView::Build<DifficultySlider>(
        parent, order, "DifficultyView", {.Card = {71, 868}, .Step = {75, 0}, .Sideways = true});
    view.Object().Rect()->Stretch(0, 0, 0, LegendHeight);
    // Each card looks for DifficultyUI on the view's object, so it has to be there before the
    // first card is shown.
    view.Object().Add<DifficultyUI>().Build(view);
    return view;
}

}
