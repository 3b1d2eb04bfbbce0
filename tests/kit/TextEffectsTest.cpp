#include "kit/widgets/TextEffects.h"
#include "tests/platform/interface/InterfaceTest.h"

using namespace ORVO;

namespace {

class TextEffects : public InterfaceTest {
protected:
    template<class Effect> Effect& AddEffect() {
        Label& label = AddRect(Root, "Text", {0, 0}, {800, 100}).Object().template Add<Label>();
        text = label;
        return label.Object().template Add<Effect>();
    }
    // The middle and the turn of a letter.
    Vec2 Middle(int letter) const {
        auto& corners = text->Meshes()[0].Vertices;
        int first = text->Characters()[std::size_t(letter)].FirstVertex;
        return ((corners[first].Place + corners[first + 2].Place) * 0.5f).XY();
    }
    float Alpha(int letter) const {
        return text->Meshes()[0].Vertices[text->Characters()[std::size_t(letter)].FirstVertex].Tint.A;
    }
    Ref<Label> text;
};

}

TEST_F(TextEffects, ALineBendsAlongItsCurve) {
    CurvedText& effect = AddEffect<CurvedText>();
    text->SetText("OOOOOOO");
    effect.TextCurveScale = 0;
    Frames(2);
    std::vector<Vec2> flat;
    for (int i = 0; i < 7; ++i)
        flat.push_back(Middle(i));
    effect.TextCurveScale = 100;
    Frames(2);
    EXPECT_NEAR(Middle(3).Y - flat[3].Y, 100, 1);
    EXPECT_LT(Middle(0).Y, Middle(2).Y);
    EXPECT_NEAR(Middle(0).Y, Middle(6).Y, 1);
}

TEST_F(TextEffects, LettersComeOneAfterTheOther) {
    auto& effect = AddEffect<AnimatedCurvedText>();
    effect.SetText("OOOO");
    effect.AnimationTime = 1;
    Frames(2);
    // At 1, 0.75, 0.5 and 0.25 of the curves.
    for (int i = 0; i < 4; ++i)
        EXPECT_NEAR(Alpha(i), 1 - 0.25f * float(i), 0.01f) << i;
    effect.AnimationTime = 9;
    Frames(2);
    EXPECT_EQ(Alpha(3), 1);
}
