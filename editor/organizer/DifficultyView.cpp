#include "base/Text.h"
#include "editor/kit/EditorKit.h"
#include "editor/organizer/OrderViews.h"

#include <algorithm>

namespace ORVO::LevelEditor {

namespace {

// Sets how many percent of the attempts should be lost at its place.
class DifficultySlider : public OrderCard {
public:
    void Build(Vec2 size) override {
        Object().Add<Image>().Tint = Color::Hex(0xFFF8E8);
        // The engine's sliders go to the right; this one is turned up.
        constexpr float length = 560;
        SceneObject& bar = UI::Area(Object(), "Slider", UI::Top(0, 290), {length, 26});
        bar.SetLocalRotation(Quat::AboutZ(90));
        bar.Add<Image>().Tint = Color::Hex(0xCDC2AB);
        fill = UI::Fill(bar, "Filled").Add<Image>();
        fill->TakesHits = false;
        slider = bar.Add<Slider>();
        slider->Most = 100;
        slider->Filled = fill->Object().Rect();
        slider->Handle = UI::Picture(bar, "ui/button-round", {0, 0}, {46, 46}).Object().Rect();
        slider->Changed.Add(*this, &DifficultySlider::OnSliderValueChange);

        input = UI::Field(Object(), UI::Plain(""), UI::Top(0, 570), size.X - 2);
        input->Object().Rect()->SetHeight(50);
        input->Object().FindBelow("Window")->Rect()->Stretch(9, 2, 5, 2);
        input->Shown->Size = 28;
        input->MostCharacters = 5;
        input->Changed.Add(*this, &DifficultySlider::OnInputValueChange);

        name = UI::Text(Object(), UI::Plain(""), UI::Top(0, 745), {270, size.X}, 28);
        name->Object().SetLocalRotation(Quat::AboutZ(90));
        name->Align.X = 1;
        name->Shrinks = true;
        letters = name->Tint;
    }

    void Show() override {
        input->Unfocus(); // it was at another place
        LevelPtr level = Order().LevelAt(Place);
        name->SetText(ToText(Place + 1) + " : " + Order().NameAt(Place));
        name->Tint = level && level->definition.Spicy ? Color{1, 0, 0} : letters;
        fill->Tint = GetLevelTypeColor(level.get());
        int lost = 100 - Order().WinRatioAt(Place);
        slider->Set(float(lost));
        input->Set(ToText(lost));
    }

private:
    void OnSliderValueChange(float value) {
        int lost = int(std::min(value, 100.0f));
        input->Set(ToText(lost));
        Order().SetWinRatio(Place, 100 - lost);
    }
    void OnInputValueChange(const std::string& text) { slider->SetAndNotify(float(ParseReal(text))); }

    Ref<Slider> slider;
    Ref<TextField> input;
    Ref<Image> fill;
    Ref<Label> name;
    Color letters;
};

}

OrderView& BuildDifficultyView(SceneObject& parent, LevelOrder& order) {
    return OrderView::Build<DifficultySlider>(parent, order, "DifficultyView",
                                              {.Card = {71, 920}, .Step = {75, 0}, .Sideways = true});
}

}
