/*
 * Runs the text effects on real labels for a few frames and reads the results back from the
 * letters' mesh corners. AddEffect makes a new label with one effect and points text at it; Middle
 * and Alpha then read that label. A test changes the effect, lets frames pass so that the mesh is
 * built again, and only then measures. The last test writes all its measurements into one text and
 * compares it with a kept one.
 */
#include "kit/widgets/TextEffects.h"
#include "base/Text.h"
#include "tests/KeptText.h"
#include "tests/platform/interface/InterfaceTest.h"

using namespace ORVO;

namespace {

class TextEffects : public InterfaceTest {
protected:
    // Each call makes another label, and text follows the newest. Labels from earlier calls stay
    // under Root but are no longer measured.
    template<class Effect> Effect& AddEffect() {
        Label& label = AddRect(Root, "Text", {0, 0}, {800, 100}).Object().template Add<Label>();
        text = label;
        return label.Object().template Add<Effect>();
    }
    // The middle and the turn of a letter.
    Vec2 Middle(int letter) const {
        auto& corners = text->Meshes()[0].Vertices;
        // A letter has four corners in a row from FirstVertex. Corners 0 and 2 lie opposite each
        // other, so half their sum is the middle, even when the letter is turned.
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
    // The flat line is measured first, so that the test sees only what the curve adds: the middle
    // one of seven letters rises by the full 100, and the two ends stay level with each other.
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
    // Far past the end of the animation the last letter too must be fully opaque, with no
    // overshoot.
    effect.AnimationTime = 9;
    Frames(2);
    EXPECT_EQ(Alpha(3), 1);
}

TEST_F(TextEffects, LettersHopFromLeftToRightAgainAndAgain) {
    auto& effect = AddEffect<TextMeshAnimation>();
    text->SetText("OOOO");
    effect.OffsetCurve = Curve::Through({{0, 0}, {0.1f, 1}, {0.2f, 0}, {2, 0}});
    effect.OffsetStrength = 50;
    // With no speed of its own the animation stands still, and StartTime alone picks the moment
    // that is measured.
    effect.AnimationSpeed = 0;
    auto highest = [&](float time) {
        effect.StartTime = time;
        Frames(2);
        // Letters of equal height count for the leftmost, as only a strictly higher one takes its
        // place.
        int found = 0;
        for (int i = 1; i < 4; ++i)
            if (Middle(i).Y > Middle(found).Y)
                found = i;
        return found;
    };
    EXPECT_EQ(highest(0.2f), 0);
    EXPECT_EQ(highest(1), 3);
    // The same answer as at 0.2, long after the first hop: the wave has started again.
    EXPECT_EQ(highest(10.2f), 0);
}

// Where the middle of each letter stands, how high and how wide it is, and how it is turned.
TEST_F(TextEffects, EachLetterStandsAndMovesOnItsOwn) {
    std::string told;
    // Reads text at the time of the call, so after each AddEffect it describes the new label.
    // Numbers are rounded to whole units, and turn and alpha are left out when they are 0 or
    // nearly 1, which keeps tiny differences out of the kept text.
    auto tell = [&](const std::string& moment) {
        Frames(2);
        told += moment + ":";
        for (int i = 0; i < text->CharacterCount(); ++i) {
            const Label::Vertex* corners =
                &text->Meshes()[0].Vertices[std::size_t(text->Characters()[std::size_t(i)].FirstVertex)];
            const Vec3 up = corners[1].Place - corners[0].Place, across = corners[3].Place - corners[0].Place;
            told += Format(" {0},{1} {2}x{3}", int(std::lround(Middle(i).X)), int(std::lround(Middle(i).Y)),
                           int(std::lround(across.Length())), int(std::lround(up.Length())));
            if (const long turn = std::lround(std::atan2(across.Y, across.X) * 180 / Pi))
                told += " r" + ToText(int(turn));
            if (Alpha(i) < 0.99f)
                told += " a" + Fixed(Alpha(i), 1);
        }
        told += "\n";
    };
    auto& curved = AddEffect<CurvedText>();
    text->SetText("Party");
    text->Size = 90;
    for (float scale : {0.0f, 60.0f, -40.0f}) {
        curved.TextCurveScale = scale;
        tell("bent by " + ToText(scale));
    }
    text->Align = {0, 1};
    tell("in the upper left corner");

    auto& coming = AddEffect<AnimatedCurvedText>();
    text->Size = 90;
    coming.SetText("Party");
    coming.OffsetXStrength = 100;
    coming.OffsetYStrength = -50;
    coming.ScaleYCurve = Curve::Linear(0, 2);
    for (float time : {0.0f, 0.6f, 1.3f, 2.0f}) {
        coming.AnimationTime = time;
        tell("coming, after " + ToText(time));
    }
    auto& hopping = AddEffect<TextMeshAnimation>();
    text->SetText("Party");
    hopping.OffsetCurve = hopping.ScaleCurve = Curve::Through({{0, 0}, {0.5f, 1}, {1, 0}});
    hopping.OffsetStrength = 50;
    hopping.ScaleStrength = 0.5f;
    // Two frames pass inside tell and ten after it, so the moments lie twelve frames apart.
    for (int i = 0; i < 4; ++i) {
        tell("hopping " + ToText(i));
        Frames(10);
    }
    CompareWithKept("kept", told);
}
