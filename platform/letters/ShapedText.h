#pragma once

#include "platform/Label.h"
#include "platform/letters/Font.h"

namespace ORVO {

// What a label shows: its letters one by one, and where they stand.
struct ShapedText {
    // --- The text ---

    // Markup changes how the letters from a character on look.
    struct Style {
        int First = 0; // character
        float Size = 1;
        bool Bold = false;
        std::optional<Color> Own; // in place of the label's
        friend bool operator==(const Style&, const Style&) = default;
    };
    std::u32string Text;
    std::vector<Style> Styles;

    void SetText(std::u32string text, std::vector<Style> styles);

    // --- Its place ---

    struct Frame {
        Box Room; // without a width it stands about the middle
        bool Wraps, Shrinks;
        float Size, LeastSize, LineSpacing;
        Vec2 Align;
        bool operator==(const Frame& other) const;
    };
    bool Place(const Frame& frame); // says whether anything is different now

    float Size = 0; // of the letters, shrunk to fit
    Vec2 Extent;    // of the whole

    // --- For drawing and effects ---

    struct Letter {
        const Glyph* Picture;
        int Style, Mesh, FirstVertex, Character;
        float Size;
        float Bottom, Top; // of its picture, from 0 at the baseline to 1 at the height of a capital
    };
    std::vector<Letter> Letters; // those with a picture
    std::vector<Label::Character> Characters;
    std::vector<Label::Mesh> Meshes;
    void BuildMeshes();
    bool Told = true; // the label has raised `Changed`

private:
    struct Line {
        int First, Last;   // of the placed; the last is outside
        float Width, Size; // in parts of the text's size; the size is that of its largest letters
    };
    float StyleSize(int placed) const { return Styles[styleOf[placed]].Size; }
    bool Break(float width); // into lines; false when a word was too long
    void SortLine(const Line& line);
    Vec2 Measure(float spacing) const;

    std::vector<Fonts::Placed> placed; // letters and blanks; a line's end is one without a picture
    std::vector<int> styleOf;
    std::vector<Line> lines;
    std::vector<int> order; // of a line's placed, from left to right
    std::optional<Frame> in;
};

// Reads the markup of localised texts. "\1", "\2" … stand for the parts, which are taken as they are.
std::u32string ReadMarkup(std::string_view text, const std::vector<std::string>& plainParts,
                          std::vector<ShapedText::Style>& styles);

}
