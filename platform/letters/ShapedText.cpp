/*
 * Lays out text in stages. SetText shapes it once, in parts of the text's size; Place breaks
 * lines, looks for a size that fits and builds the vertices, so trying another size needs no new
 * shaping. SetText also forgets the last frame, which makes the next Place do its work, and
 * BuildMeshes relies on the frame and the lines that Place has set. ReadMarkup stands apart: it
 * turns tagged text into the characters and styles that SetText takes.
 */
#include "platform/letters/ShapedText.h"

#include "base/Text.h"

#include <algorithm>
#include <charconv>

namespace ORVO {

// Letter heights are divided by it, so that 0 is the baseline and 1 the top of a capital for the
// gradient in Label::Draw.
constexpr float CapitalHeight = 0.7f;
constexpr float Endless = 1e9f;

static bool IsBlank(char32_t c) { return c == ' ' || c == '\t' || c == 0x3000; }

// Characters of scripts that break their lines anywhere.
static bool StandsAlone(char32_t c) {
    return (c >= 0x2e80 && c < 0xa000) || (c >= 0xac00 && c < 0xd7b0) || (c >= 0xf900 && c < 0xfb00) ||
           (c >= 0xff00 && c < 0xff61);
}

static bool IsRightToLeft(char32_t c) {
    return (c >= 0x590 && c < 0x900) || (c >= 0xfb1d && c < 0xfe00) || (c >= 0xfe70 && c < 0xff00);
}

// What belongs to the words on both sides of it.
static bool IsBetween(char32_t c) { return c < 'A' || (c > 'Z' && c < 'a') || (c > 'z' && c < 0xc0); }

// The second and third range also count as right to left. Such numbers join a reversed run, and
// SortLine uses this to keep their digits in order.
static bool IsDigit(char32_t c) {
    return (c >= '0' && c <= '9') || (c >= 0x660 && c < 0x66a) || (c >= 0x6f0 && c < 0x6fa);
}

void ShapedText::SetText(std::u32string text, std::vector<Style> styles) {
    // The first style has to begin at 0, as the walk below starts with it without a check.
    if (styles.empty() || styles.front().First > 0)
        styles.insert(styles.begin(), Style());
    // Without a frame the text has not been placed since it was last set, so it is taken again
    // even if equal.
    if (in && text == Text && styles == Styles)
        return;
    Text = std::move(text);
    Styles = std::move(styles);
    in.reset();
    placed.clear();
    styleOf.clear();
    // Shapes line by line and counts on from each start: in "ab\ncd" the c is character 0 of its
    // line and 3 of the text. The line break gets an entry without a picture, by which Break finds
    // it.
    for (std::size_t first = 0; first <= Text.size();) {
        std::size_t end = std::min(Text.find(U'\n', first), Text.size()), before = placed.size();
        Fonts::Shape(std::u32string_view(Text).substr(first, end - first), placed);
        for (; before < placed.size(); ++before)
            placed[before].Character += int(first);
        if (end < Text.size())
            placed.push_back({nullptr, int(end), {}, 0});
        first = end + 1;
    }
    int style = 0;
    // Walks both lists once, which needs styles sorted by First and characters that don't fall.
    for (const Fonts::Placed& one : placed) {
        while (style + 1 < int(Styles.size()) && Styles[style + 1].First <= one.Character)
            ++style;
        styleOf.push_back(style);
    }
}

// Fills `lines` for a width in parts of the text's size. Returns false if a word had to be cut,
// which Place takes as not fitting. There is at least one line, even for empty text.
bool ShapedText::Break(float width) {
    lines.clear();
    bool fits = true;
    int start = 0, chance = 0; // where the line could end
    // `solid` is the width up to the last entry that isn't blank, so blanks at the end of a line
    // don't count when it is aligned.
    float pen = 0, solid = 0, solidAtChance = 0;
    auto end = [&](int last, float lineWidth) {
        float size = 0;
        // A line is as high as its largest style; an empty one counts as 1.
        for (int i = start; i < last; ++i)
            size = std::max(size, StyleSize(i));
        lines.push_back({start, last, lineWidth, size > 0 ? size : 1});
        pen = solid = 0;
    };
    for (int i = 0; i < int(placed.size()); ++i) {
        char32_t character = Text[placed[i].Character];
        if (character == '\n') {
            end(i, solid);
            chance = start = i + 1;
            continue;
        }
        float advance = placed[i].Advance * StyleSize(i);
        bool blank = IsBlank(character);
        // Blanks may stick out over the edge. A line takes at least one entry, however narrow the
        // room, or the loop would never get on.
        if (!blank && pen + advance > width && i > start) {
            if (chance <= start) { // one long word
                fits = false;
                chance = i;
                solidAtChance = solid;
            }
            // Ends the line at the last chance and reads on from there. With a width of 5 and
            // letters and blanks 1 wide, "aaa bbb" overflows at the second b; the line ends after
            // the blank with a width of 3, and the next starts at the first b.
            end(chance, solidAtChance);
            start = chance;
            i = chance - 1;
            continue;
        }
        pen += advance;
        if (!blank)
            solid = pen;
        // A line may also end right before a character that stands alone, not only behind it.
        bool nextAlone = i + 1 < int(placed.size()) && StandsAlone(Text[placed[i + 1].Character]);
        if (blank || character == '-' || StandsAlone(character) || nextAlone) {
            chance = i + 1;
            solidAtChance = solid;
        }
    }
    end(int(placed.size()), solid);
    return fits;
}

Vec2 ShapedText::Measure(float spacing) const {
    Vec2 extent;
    // Empty text takes no room, although Break has made a line for it.
    if (placed.empty())
        return extent;
    for (const Line& line : lines) {
        extent.X = std::max(extent.X, line.Width);
        extent.Y += line.Size * Fonts::LineHeight * spacing;
    }
    return extent;
}

bool ShapedText::Frame::operator==(const Frame& other) const {
    return Room.X == other.Room.X && Room.Y == other.Room.Y && Room.Width == other.Room.Width &&
           Room.Height == other.Room.Height && Wraps == other.Wraps && Shrinks == other.Shrinks &&
           Size == other.Size && LeastSize == other.LeastSize && LineSpacing == other.LineSpacing &&
           Align == other.Align;
}

// Does nothing for the same frame and returns false; otherwise everything is built anew and Told
// is cleared, so that the label announces it.
bool ShapedText::Place(const Frame& frame) {
    if (in && *in == frame)
        return false;
    in = frame;
    bool hasRoom = frame.Room.Width > 0;
    auto fits = [&](float size) {
        Size = size;
        // The small extra keeps text from wrapping through rounding when the room was made to its
        // own width.
        bool whole = Break(frame.Wraps && hasRoom ? frame.Room.Width / size + 0.001f : Endless);
        Extent = Measure(frame.LineSpacing) * size;
        return whole && Extent.X <= frame.Room.Width + 0.1f && Extent.Y <= frame.Room.Height + 0.1f;
    };
    if (!fits(frame.Size) && frame.Shrinks && hasRoom) {
        // Eight halvings narrow the size down to a 256th of the span: between 10 and 40, to about
        // 0.12. `small` is the largest size known to fit, or the least one allowed, even if that
        // is still too large.
        float small = std::min(frame.LeastSize, frame.Size), large = frame.Size;
        for (int i = 0; i < 8; ++i)
            (fits((small + large) / 2) ? small : large) = (small + large) / 2;
        // The last try may have been another size, so lines and extent are made once more for the
        // chosen one.
        fits(small);
    }
    BuildMeshes();
    Told = false;
    return true;
}

// Hebrew and Arabic run from right to left, numbers within them don't. All else around them stays.
void ShapedText::SortLine(const Line& line) {
    // Fills `order` with the line's entries from left to right.
    auto character = [&](int i) { return Text[placed[i].Character]; };
    order.clear();
    for (int i = line.First; i < line.Last;) {
        int end = i;
        // A run goes on across spaces, digits and signs but ends with its last right-to-left
        // character, so that what follows stays outside.
        if (IsRightToLeft(character(i)))
            for (int next = i;
                 next < line.Last && (IsRightToLeft(character(next)) || IsBetween(character(next)));)
                if (IsRightToLeft(character(next++)))
                    end = next;
        if (end == i) {
            order.push_back(i++);
            continue;
        }
        // With two-digit number 12 at entries 2 and 3 of a run of five, the order becomes 4, 2, 3,
        // 1, 0.
        while (end > i) { // the last comes first; an accent stays behind its letter
            int first = end - 1;
            while (first > i && (placed[first - 1].Character == placed[first].Character ||
                                 (IsDigit(character(first)) && IsDigit(character(first - 1)))))
                --first;
            for (int one = first; one < end; ++one)
                order.push_back(one);
            end = first;
        }
        // Each entry of the line is in `order` once, so its length tells where to go on.
        i = line.First + int(order.size());
    }
}

void ShapedText::BuildMeshes() {
    Letters.clear();
    Characters.assign(Text.size(), {});
    for (Label::Mesh& mesh : Meshes)
        mesh.Vertices.clear();
    int fonts[16], used = 0; // each has its own mesh

    // The upper edge of the text: in a room 100 high, text of 40 begins at 40, 70 or 100 for an
    // Align.Y of 0, 0.5 or 1.
    float top = in->Room.Y + (in->Room.Height - Extent.Y) * in->Align.Y + Extent.Y;
    for (const Line& line : lines) {
        float baseline = top - Fonts::Ascent * line.Size * Size;
        float pen = in->Room.X + (in->Room.Width - line.Width * Size) * in->Align.X;
        top -= line.Size * Fonts::LineHeight * in->LineSpacing * Size;
        SortLine(line);
        for (int i : order) {
            const Fonts::Placed& one = placed[i];
            float size = Size * StyleSize(i);
            Label::Character& character = Characters[one.Character];
            // Several entries can belong to one character, such as a letter and its accent. The
            // start is fixed by the first with ink, while the end moves on with each.
            if (!character.Visible) {
                character.Baseline = baseline;
                character.Begin = pen;
            }
            Vec2 at = {pen + one.Offset.X * size, baseline + one.Offset.Y * size};
            pen += one.Advance * size;
            character.End = pen;
            if (!one.Picture || one.Picture->Ink.Width <= 0)
                continue;

            // Meshes are numbered by first use, not by font. Fonts beyond the sixteenth share the
            // last mesh.
            int mesh = int(std::find(fonts, fonts + used, one.Picture->Font) - fonts);
            if (mesh == used && used < int(std::size(fonts)))
                fonts[used++] = one.Picture->Font;
            mesh = std::min(mesh, used - 1);
            if (mesh >= int(Meshes.size()))
                Meshes.resize(mesh + 1);
            // Taken only after Meshes has grown, which may move its elements.
            std::vector<Label::Vertex>& vertices = Meshes[mesh].Vertices;
            if (!character.Visible) {
                character.Visible = true;
                character.Mesh = mesh;
                character.FirstVertex = int(vertices.size());
            }
            const Box& ink = one.Picture->Ink;
            Letters.push_back({one.Picture, styleOf[i], mesh, int(vertices.size()), one.Character, size,
                               (one.Offset.Y + ink.Y) / CapitalHeight,
                               (one.Offset.Y + ink.Y + ink.Height) / CapitalHeight});
            float left = at.X + ink.X * size, right = left + ink.Width * size;
            float low = at.Y + ink.Y * size, high = low + ink.Height * size;
            // Label::Draw depends on this order of corners: it takes the second minus the first as
            // up and the fourth minus the first as along.
            vertices.insert(vertices.end(),
                            {{{left, low}, {}}, {{left, high}, {}}, {{right, high}, {}}, {{right, low}, {}}});
        }
    }
    // Drops meshes that no font needs any more, but keeps one even without letters.
    Meshes.resize(std::max(used, 1));
    for (Label::Mesh& mesh : Meshes) {
        float left = Endless, low = Endless, right = -Endless, high = -Endless;
        for (const Label::Vertex& vertex : mesh.Vertices) {
            left = std::min(left, vertex.Place.X);
            right = std::max(right, vertex.Place.X);
            low = std::min(low, vertex.Place.Y);
            high = std::max(high, vertex.Place.Y);
        }
        mesh.Bounds = mesh.Vertices.empty() ? Box() : Box{left, low, right - left, high - low};
    }
}

// --- Markup ---

std::u32string ReadMarkup(std::string_view text, const std::vector<std::string>& plainParts,
                          std::vector<ShapedText::Style>& styles) {
    std::u32string shown;
    std::vector<std::pair<std::string, ShapedText::Style>> open; // tags, with what was before them
    ShapedText::Style now;
    // Starts a style at the next character to be shown. One that would begin at the same place is
    // replaced, so First rises strictly through the list.
    auto change = [&](ShapedText::Style style) {
        now = std::move(style);
        now.First = int(shown.size());
        if (!styles.empty() && styles.back().First == now.First)
            styles.pop_back();
        styles.push_back(now);
    };
    // Whatever is no known tag is shown as it stands.
    auto readTag = [&](std::string_view tag) {
        if (tag.starts_with('/')) {
            // Closes the innermost tag of that name and all opened within it: with a size inside
            // bold, closing bold ends both and brings back the style from before.
            auto opened = std::find_if(open.rbegin(), open.rend(),
                                       [&](const auto& one) { return one.first == tag.substr(1); });
            if (opened == open.rend())
                return false;
            change(opened->second);
            open.erase(opened.base() - 1, open.end());
            return true;
        }
        std::string_view name = tag.substr(0, tag.find('=')),
                         value = tag.substr(std::min(tag.size(), name.size() + 1));
        ShapedText::Style style = now;
        if (name == "b" && value.empty()) {
            style.Bold = true;
        } else if (name == "color" && value.size() == 7 && value[0] == '#') {
            unsigned rgb = 0;
            // All six digits have to be read, or the tag is shown as text.
            if (std::from_chars(value.data() + 1, value.data() + 7, rgb, 16).ptr != value.data() + 7)
                return false;
            style.Own = Color::Hex(rgb);
        } else if (name == "size" && value.ends_with('%')) {
            int percent = 0;
            if (!TryParseInt(value.substr(0, value.size() - 1), percent) || percent < 10 || percent > 1000)
                return false;
            style.Size = float(percent) / 100;
        } else {
            return false;
        }
        // Keeps the style from before the tag, so it has to come before the change.
        open.emplace_back(name, now);
        change(style);
        return true;
    };

    for (std::size_t i = 0; i < text.size();) {
        unsigned char c = static_cast<unsigned char>(text[i]);
        // A byte of 1 stands for the first plain part, 2 for the second. Parts go in without being
        // searched for tags; tab and line break keep their own meaning.
        if (c >= 1 && c <= plainParts.size() && c != '\n' && c != '\t') {
            shown += Characters(plainParts[c - 1]);
            ++i;
            continue;
        }
        if (c == '<')
            if (std::size_t end = text.find('>', i);
                end != text.npos && readTag(text.substr(i + 1, end - i - 1))) {
                i = end + 1;
                continue;
            }
        // Takes at least one byte, so a "<" that begins no known tag is shown and the loop gets
        // on. It stops only at bytes that are characters of their own in UTF-8, so none is cut in
        // two.
        std::size_t next = i + 1;
        while (next < text.size() && text[next] != '<' && static_cast<unsigned char>(text[next]) >= 32)
            ++next;
        shown += Characters(text.substr(i, next - i));
        i = next;
    }
    return shown;
}

}
