/*
 * Checks how a label shapes, measures, wraps, colours and draws its text. Most tests change the
 * one label of the fixture, which has a box of 960 × 240 on a canvas, and then ask it for
 * TextSize(), Characters() or Meshes(), which need no frame. Those that judge what is seen call
 * Take() first and then read the picture with Ink() or At(); without a new Take() they would see
 * the former one. 120 canvas units make one unit of the picture.
 */
#include "tests/platform/drawing/OffScreen.h"

#include "base/Text.h"
#include "platform/letters/Font.h"
#include "platform/letters/Looks.h"
#include "platform/letters/ShapedText.h"

using namespace ORVO;

struct Labels : OffScreen {
    Label& label = Scenes::AddRoot<Canvas>("Canvas").Object().AddChild<Label>("Label");
    UiRect& rect = *label.Object().Rect();

    Labels() { rect.Centre({}, {960, 240}); } // 8 × 2 units

    // The rectangle of everything that isn't background, in units.
    Box Ink() const {
        // Starts beyond the picture, so that the first bright pixel replaces all four. If there is
        // none the width comes out as (-1 + 1 - 1000) / 10 = -100, and a test that expects no ink
        // relies on its being below 0.
        int left = 1000, right = -1, top = 1000, bottom = -1;
        for (int row = 0; row < picture.Height; ++row)
            for (int column = 0; column < picture.Width; ++column)
                if (picture.Pixels[3 * (row * picture.Width + column)] > 40) {
                    left = std::min(left, column);
                    right = std::max(right, column);
                    top = std::min(top, row);
                    bottom = std::max(bottom, row);
                }
        // Column 40 becomes 40 / 10 - 8 = -4. Rows count downwards, so Y, the lower edge, comes
        // from the last row: with bottom = 44 it is 4.5 - 45 / 10 = 0. The + 1 counts the last
        // pixel as a whole one.
        return {left / 10.0f - 8, 4.5f - (bottom + 1) / 10.0f, (right + 1 - left) / 10.0f,
                (bottom + 1 - top) / 10.0f};
    }
};

// A friend's name is shown in its own letters, wherever they live.
TEST(Fonts, HaveTheLettersOfEveryName) {
    for (const char32_t* name : {U"Zoë Ελένη Жанна", U"小明 さくら 하나", U"प्रिया 😀"}) {
        std::vector<Fonts::Placed> letters;
        Fonts::Shape(name, letters);
        // An empty result would otherwise pass, as the loop below would have nothing to check.
        EXPECT_FALSE(letters.empty());
        for (const Fonts::Placed& letter : letters)
            EXPECT_NE(letter.Picture->Number, 0u) << "character " << letter.Character;
    }
}

// Each font paints its own letters, as large as it has measured them.
TEST_F(Labels, ShowTheLettersOfTheirFont) {
    label.SetLook("white");
    label.Size = 480; // 4 units
    label.Wraps = false;
    for (const char32_t* letter : {U"g", U"Ж", U"さ", U"하", U"प"}) {
        std::vector<Fonts::Placed> placed;
        Fonts::Shape(letter, placed);
        // Measured for letters of size 1, hence the factor 4 below: ink 0.5 wide has to cover 2
        // units, which are 20 pixels.
        const Box measured = placed.at(0).Picture->Ink;
        label.SetText(FromCharacters(letter));
        Take();
        EXPECT_NEAR(Ink().Width, measured.Width * 4, 0.3f) << label.Text();
        EXPECT_NEAR(Ink().Height, measured.Height * 4, 0.3f) << label.Text();
    }
}

// A page of letters is filled while the game runs, and only its new rows are sent.
TEST_F(Labels, NewLettersAreWholeFromTheirFirstFrame) {
    label.SetLook("white");
    label.Size = 200;
    label.SetText("a"); // there is a page
    Take();
    label.SetText("Ķ¸¯"); // a tall one, then low ones, that nobody else needs
    Take();
    EXPECT_GT(Ink().Height, 0.5f);
    const std::vector<std::uint8_t> first = picture.Pixels;
    label.SetText("Ģ"); // sends the same rows once more
    Take();
    // These letters are on the page by now. A row that was missing in their first frame, or spoilt
    // by the second sending, makes the two pictures differ.
    label.SetText("Ķ¸¯");
    Take();
    EXPECT_TRUE(picture.Pixels == first);
}

TEST_F(Labels, StandWhereTheyAreAligned) {
    label.SetLook("white");
    label.SetText("HIH");
    label.Size = 100;
    for (float x : {0.0f, 0.5f, 1.0f})
        for (float y : {0.0f, 0.5f, 1.0f}) {
            label.Align = {x, y};
            Take();
            Box ink = Ink();
            // The box reaches from -4 to 4, and x is the share of the free room that goes to the
            // left of the ink. With ink 2 wide the left edge stands at -4, -1 or 2.
            float free = 8 - ink.Width;
            EXPECT_NEAR(ink.X, -4 + free * x, 0.25f) << x;
            EXPECT_GE(ink.Y, -1.05f);
            EXPECT_LE(ink.Y + ink.Height, 1.05f);
            // A line of size 100 fits into half the box, so its ink is wholly above the middle at
            // the top, wholly below it at the bottom, and across it in between.
            EXPECT_EQ(ink.Y > 0, y == 1) << y;
            EXPECT_EQ(ink.Y + ink.Height < 0, y == 0) << y;
        }
    // The loop ended with Align {1, 1}, so the text hangs from the upper edge. With the pivot on
    // the lower edge, 120 more of height lift the upper one by a whole unit.
    rect.SetPivot({0.5f, 0});
    Take();
    const float top = Ink().Y;
    rect.SetSize({960, 360}); // a unit higher
    Take();
    EXPECT_NEAR(Ink().Y, top + 1, 0.15f);
}

TEST_F(Labels, AreAsWideAsTheirWordsAndTheBlanksBetween) {
    label.Size = 100;
    auto width = [&](const char* text) {
        label.SetText(text);
        return label.TextSize().X;
    };
    // Both texts have the same two letters, so the difference is the blank. If "nn" were 110 and
    // "n n" 135, the blank would be 25 and "nn nn" 245.
    const float word = width("nn"), blank = width("n n") - word;
    EXPECT_GT(blank, 10);
    EXPECT_NEAR(width("nn nn"), 2 * word + blank, 0.5f);
    EXPECT_NEAR(width("nn  "), word, 0.5f) << "those at the end don't count";
}

TEST_F(Labels, ReadInTheDirectionOfTheirLetters) {
    struct Case {
        std::u32string Text, LeftToRight;
    };
    for (const Case& c : {Case{U"Ann's House", U"Ann's House"}, Case{U"שלום's House", U"םולש's House"},
                          Case{U"אב גד 19 הו 3", U"וה 19 דג בא 3"}}) {
        label.SetText(FromCharacters(c.Text));
        // Characters() keeps the order in which the text was typed, so index i means the same
        // character in both. Sorted by Begin, their left edge, they come in the order in which
        // they stand on the screen.
        std::vector<std::pair<float, char32_t>> seen;
        for (std::size_t i = 0; i < c.Text.size(); ++i)
            seen.emplace_back(label.Characters()[i].Begin, c.Text[i]);
        std::sort(seen.begin(), seen.end());
        std::u32string read;
        for (auto [place, character] : seen)
            read += character;
        EXPECT_EQ(read, c.LeftToRight);
    }
}

TEST_F(Labels, WrapAndShrinkToStayInTheirBox) {
    label.SetText("Collect twenty strawberries and as many flowers before the moves run out");
    label.SetLook("white");
    label.Size = 100;
    EXPECT_GT(label.TextSize().Y, 240);
    label.Shrinks = true;
    EXPECT_LE(label.TextSize().Y, 240.5f);
    EXPECT_LE(label.TextSize().X, 960.5f);
    EXPECT_GT(label.TextSize().Y, 180) << "no smaller than it has to be";
    Take();
    Box ink = Ink();
    EXPECT_GE(ink.X, -4.05f);
    EXPECT_LE(ink.X + ink.Width, 4.05f);

    label.Wraps = false;
    EXPECT_LE(label.TextSize().X, 960.5f);
    EXPECT_LT(label.TextSize().Y, 60) << "one line";

    label.Wraps = true;
    label.Shrinks = false;
    label.Size = 40;
    // Narrower than a letter, so a and b get a line each. A line is 1.25 times the size high, 40 ×
    // 1.25 = 50, and LineSpacing multiplies that.
    rect.SetSize({10, 10});
    label.SetText("ab\nc");
    EXPECT_EQ(label.Characters()[1].Baseline, label.Characters()[0].Baseline - 50)
        << "a word that is too long breaks";
    label.LineSpacing = 2;
    EXPECT_EQ(label.Characters()[1].Baseline, label.Characters()[0].Baseline - 100);
    label.LineSpacing = 1;
    // Strawberry has the indices 0 to 9, the hyphen 10 and the c 11. Y points up, so a later line
    // has a lower baseline.
    rect.SetSize({260, 200});
    label.SetText("Strawberry-cake");
    EXPECT_LT(label.Characters()[11].Baseline, label.Characters()[10].Baseline) << "after its hyphen";
    label.Shrinks = true;
    label.SetText("Strawberrycheesecake");
    EXPECT_EQ(label.Characters()[19].Baseline, label.Characters()[0].Baseline) << "or it gets smaller";
    const float small = label.TextSize().Y;
    // The word may no longer shrink below this and breaks after all. Size remains the upper limit:
    // two lines of 40 × 1.25 make 100, while letters of 100 would need 250.
    label.LeastSize = 100;
    EXPECT_GT(label.TextSize().Y, small);
    EXPECT_EQ(label.TextSize().Y, 100) << "two lines, and no larger letters than it has";
    label.SetText("");
    EXPECT_EQ(label.TextSize(), Vec2());
}

// They have no blanks, and needn't get smaller for it.
TEST_F(Labels, FarEasternTextsBreakAnywhere) {
    rect.SetSize({350, 600});
    label.Size = 100;
    label.Shrinks = true;
    for (const char* text : {"さくらさくらさくら", "花見花見花見花見", "하나하나하나하나"}) {
        label.SetText(text);
        EXPECT_GE(label.TextSize().Y, 300) << text;
    }
    label.Shrinks = false;
    // Gives a dash for each character and a slash where a line begins. The box is made just wider
    // than the text in fits, which is measured without wrapping, or the former box would break it.
    auto write = [&](const char* text, const char* fits) {
        label.Wraps = false;
        label.SetText(fits);
        rect.SetSize({label.TextSize().X + 10, 600});
        label.Wraps = true;
        label.SetText(text);
        std::string lines;
        float last = label.Characters()[0].Baseline;
        for (const Label::Character& each : label.Characters()) {
            lines += each.Baseline < last ? "/-" : "-";
            last = each.Baseline;
        }
        return lines;
    };
    EXPECT_EQ(write("I Gue花", "I Gue"), "-----/-") << "before such a letter";
    // Gue would still fit on the first line, but that would cut Guest in two, so the whole word
    // goes down.
    EXPECT_EQ(write("花Guest", "花Gue"), "-/-----") << "and behind it";
}

TEST_F(Labels, ReadMarkupInLocalisedTextsOnly) {
    struct Case {
        const char* Text;
        std::vector<std::string> Parts;
        const char* Shown;
    };
    // The characters with the codes 1 and 2 stand for the first and second of Parts, in whatever
    // order they appear. Parts go in as plain text, tags included. A tag that can't be used stays
    // visible: a colour of zzzzzz, a size of 9% or 1001%, or an end without a beginning.
    for (const Case& c : {
             Case{"<b>One</b> of <color=#ff0000>\1</color>", {"<b>3</b>"}, "One of <b>3</b>"},
             Case{"\2 before \1", {"a", "b"}, "b before a"},
             Case{"1 < 2 > 0 <i>x</i> <color=#zzzzzz>", {}, "1 < 2 > 0 <i>x</i> <color=#zzzzzz>"},
             Case{"<size=150%>Łódź</b></size>!", {}, "Łódź</b>!"},
             Case{"<b>a</b></b>", {}, "a</b>"},
             Case{"<size=9%>a <size=1001%>b", {}, "<size=9%>a <size=1001%>b"},
         }) {
        label.SetLocalised(c.Text, c.Parts);
        EXPECT_EQ(label.Text(), c.Shown);
        EXPECT_EQ(label.CharacterCount(), Length(c.Shown));
    }
    label.SetText("<b>Ann</b>");
    EXPECT_EQ(label.CharacterCount(), 10);
    label.SetLocalised("<size=200%>Ann</size>");
    const float large = label.TextSize().X;
    label.SetText("Ann");
    EXPECT_NEAR(label.TextSize().X, large / 2, 1) << "the same word, as it is typed";

    // A character has four vertices, so 0 to 3 are the first a and 4 to 7 the second. Corners 0
    // and 3 are its left and right side.
    label.SetLocalised("a<size=200%>a</size>");
    const auto& vertices = label.Meshes()[0].Vertices;
    EXPECT_NEAR(vertices[7].Place.X - vertices[4].Place.X, 2 * (vertices[3].Place.X - vertices[0].Place.X),
                0.01f);
    label.Size = 120;
    label.SetLocalised("<color=#ff0000>\1</color>", {"HHHH"});
    Take();
    Box ink = Ink();
    // One pixel in and three up from the corner of the ink, within the first stem of the H. The
    // mask keeps green and blue of 0xRRGGBB, and the shift by 16 below leaves the red.
    EXPECT_EQ(At(ink.X + 0.1f, ink.Y + 0.3f) & 0xffff, 0u) << "red";
    const unsigned full = At(ink.X + 0.1f, ink.Y + 0.3f) >> 16;
    label.SetAlpha(0.5f);
    Take();
    EXPECT_LT(At(ink.X + 0.1f, ink.Y + 0.3f) >> 16, full * 3 / 4) << "it fades with the others";
}

// What stands in a part of a part has both looks, and behind it the outer one goes on.
TEST(Markup, EndsWhereItBegan) {
    // A style is added where the look changes: the index of its first character, not counting
    // tags, then size, bold and colour. The a at 0 needs none. The e at 4 is blue, bold and twice
    // as large; at 5 the red from outside returns, and {8} is back to the defaults.
    std::vector<ShapedText::Style> styles;
    ReadMarkup("a<color=#ff0000>b<size=200%>c<b>d<color=#0000ff>e</color>f</b>g</size>h</color>i", {},
               styles);
    const Color red = Color::Hex(Red), blue = Color::Hex(Blue);
    EXPECT_EQ(styles, (std::vector<ShapedText::Style>{{1, 1, false, red},
                                                      {2, 2, false, red},
                                                      {3, 2, true, red},
                                                      {4, 2, true, blue},
                                                      {5, 2, true, red},
                                                      {6, 2, false, red},
                                                      {7, 1, false, red},
                                                      {8}}));
}

TEST_F(Labels, LetEffectsMoveTheirCharacters) {
    int changes = 0;
    label.Changed.Add(label, [&] { ++changes; });
    label.SetLook("white-brown"); // the outline goes with its letter
    label.SetText("I o");
    label.Size = 200;
    Engine::Frame();
    EXPECT_EQ(changes, 1);
    ASSERT_EQ(label.Characters().size(), 3u);
    EXPECT_FALSE(label.Characters()[1].Visible);
    EXPECT_LT(label.Characters()[1].Begin, label.Characters()[1].End);
    // These refer to the label's own lists. They are used up to RebuildMesh() and not after it,
    // since that makes the vertices anew.
    const Label::Character& last = label.Characters()[2];
    Label::Mesh& mesh = label.Meshes()[last.Mesh];
    Label::Vertex* corners = &mesh.Vertices[last.FirstVertex];
    // The corners run from lower left over upper left and upper right to lower right.
    EXPECT_LT(corners[0].Place.Y, corners[1].Place.Y);
    EXPECT_LT(corners[1].Place.X, corners[2].Place.X);
    EXPECT_EQ(corners[2].Place.X, corners[3].Place.X);
    EXPECT_LE(corners[0].Place.Y, last.Baseline);
    EXPECT_NEAR(mesh.Bounds.Width, label.TextSize().X, 30) << "what runs along it ends with it";

    // 240 lifts the o by 2 units, and the I, which has the first four vertices, turns transparent.
    // If it still showed, the ink would begin below the middle.
    for (int i = 0; i < 4; ++i)
        corners[i].Place.Y += 240;
    for (int i = 0; i < 4; ++i)
        mesh.Vertices[i].Tint.A = 0;
    label.MeshesEdited();
    Take();
    EXPECT_GT(Ink().Y, 0.8f) << "the first is gone, the last one has risen";

    label.RebuildMesh();
    Take();
    EXPECT_LT(Ink().Y, 0);
    label.MostCharacters = 0;
    Take();
    EXPECT_LT(Ink().Width, 0) << "nothing is typed out yet";
    // Edited vertices, a rebuilt mesh and MostCharacters haven't counted as changes; a new text
    // does.
    Engine::Frame();
    EXPECT_EQ(changes, 1);
    label.SetText("x");
    Engine::Frame();
    EXPECT_EQ(changes, 2);
}

// A wave runs through a name whose letters come from several fonts.
TEST_F(Labels, EachCharacterHasItsOwnCorners) {
    // Letters of different fonts may lie in different meshes, so a character is found by Mesh and
    // FirstVertex together. Corners 0 and 2 are opposite ones, and half way between them is its
    // middle.
    label.SetText("a花bЖ");
    for (const Label::Character& each : label.Characters()) {
        const Label::Vertex* corners = &label.Meshes().at(each.Mesh).Vertices.at(each.FirstVertex);
        const float middle = (corners[0].Place.X + corners[2].Place.X) / 2;
        EXPECT_GT(middle, each.Begin);
        EXPECT_LT(middle, each.End);
    }
}

TEST_F(Labels, TakeTheirFillFromTheLookUntilItIsSet) {
    EXPECT_EQ(label.Tint, TextLook::Get("plain").Fill);
    // An alpha doesn't count as a fill that was set: the next look still brings its colour, and
    // the 0.5 stays. The red below does count, and the look after it leaves it alone.
    label.SetAlpha(0.5f);
    label.SetLook("white-green");
    EXPECT_EQ(label.Tint, Color().WithAlpha(0.5f));
    label.Tint = Color::Hex(Red);
    label.SetLook("white-pink");
    EXPECT_EQ(label.Tint, Color::Hex(Red));
}

TEST(TextLooks, AreReadFromALine) {
    // Apart from colours the values are hundredths: an outline of 10 is 0.1 wide, and the shadow's
    // 50, 5 and 8 become 0.5, 0.05 and 0.08.
    TextLook look = TextLook::Read("gold fill=ffffff bottom=ff0000 outline=00ff00,10 shadow=000000,50,5,8");
    EXPECT_EQ(look.Name, "gold");
    EXPECT_EQ(look.Bottom, Color::Hex(Red));
    EXPECT_EQ(look.Outline, Color::Hex(Green));
    EXPECT_FLOAT_EQ(look.OutlineWidth, 0.1f);
    EXPECT_FLOAT_EQ(look.Shadow.A, 0.5f);
    EXPECT_FLOAT_EQ(look.ShadowDown, 0.05f);
    EXPECT_FLOAT_EQ(look.ShadowBlur, 0.08f);
    for (const char* bad :
         {"a fill=red", "a outline=ffffff", "a shadow=000000,1,2", "a colour=ffffff", "a fill=ffffff,000000",
          "a bottom=ffffff,000000", "a outline=ffffff,1,2", "a shadow=000000,1,2,3,4"})
        EXPECT_THROW(TextLook::Read(bad), Error) << bad;
}
