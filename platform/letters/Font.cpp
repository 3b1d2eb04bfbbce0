/*
 * Shapes text into glyphs with HarfBuzz and paints their pictures with FreeType, as distance
 * fields on shared texture pages. Shape cuts the text into runs of one font, shapes each and looks
 * up the measures of its glyphs; Paint makes the picture later, when a glyph is to be drawn. Both
 * work on one library that is never destroyed. Callers keep pointers to its glyphs, so these must
 * stay where they are.
 */
#include "platform/letters/Font.h"

#include "base/Error.h"
#include "base/Text.h"
#include "platform/Files.h"
#include "platform/Signal.h"
#include "platform/drawing/Texture.h"
#include "platform/letters/Distances.h"

#include <algorithm>
#include <cstring>
#include <epoxy/gl.h>
#include <ft2build.h>
#include <hb-ft.h>
#include <hb.h>
#include <map>
#include <memory>
#include <string>
#include <utility>
#include FT_BBOX_H
#include FT_FREETYPE_H

namespace ORVO {

namespace {

// Filled while the game runs, row by row of letters.
struct GlyphPage : Texture {
    static constexpr int Side = 1024;
    std::vector<std::uint8_t> Pixels = std::vector<std::uint8_t>(Side * Side);
    int X = 0, Y = 0, RowHeight = 0; // where the next one goes
    int ChangedFrom = Side, ChangedTo = 0;

    GlyphPage() { Width = Height = Side; }
    bool HoldsGlyphs() const override { return true; }

    // Fills the page from left to right and starts a new row, below the tallest field of the last
    // one, when the width runs out: of fields 100 wide, ten fit and the eleventh begins a row.
    // Returns false when there is no height left; then x and y are not set.
    bool Add(const DistanceField& field, int& x, int& y) {
        if (X + field.Width > Side) {
            X = 0;
            Y += std::exchange(RowHeight, 0);
        }
        if (Y + field.Height > Side)
            return false;
        x = X;
        y = Y;
        for (int row = 0; row < field.Height; ++row)
            std::memcpy(&Pixels[(y + row) * Side + x], &field.Values[row * field.Width], field.Width);
        X += field.Width;
        RowHeight = std::max(RowHeight, field.Height);
        // The span of rows grows until Refresh has sent it, so several glyphs share one transfer.
        ChangedFrom = std::min(ChangedFrom, y);
        ChangedTo = std::max(ChangedTo, y + field.Height);
        return true;
    }

protected:
    // Only makes the storage. As all rows are marked as changed, the next Refresh sends the pixels
    // gathered so far.
    void Upload() override {
        glTexImage2D(GL_TEXTURE_2D, 0, GL_R8, Side, Side, 0, GL_RED, GL_UNSIGNED_BYTE, nullptr);
        bytes = Pixels.size();
        ChangedFrom = 0;
        ChangedTo = Side;
    }
    void Refresh() override {
        // Whole rows are sent, since the pixels of a narrower part would not lie one after another
        // in memory.
        if (ChangedFrom < ChangedTo)
            glTexSubImage2D(GL_TEXTURE_2D, 0, 0, ChangedFrom, Side, ChangedTo - ChangedFrom, GL_RED,
                            GL_UNSIGNED_BYTE, &Pixels[ChangedFrom * Side]);
        ChangedFrom = Side;
        ChangedTo = 0;
    }
};

// Opened when a text first needs it: the large ones are for names from far away.
struct Face {
    std::string Path;
    std::string File; // in memory, where it has to stay
    FT_Face Letters = nullptr;
    hb_font_t* Shapes = nullptr;
    // A map, because its entries keep their addresses while others are added; Placed::Picture
    // points at them.
    std::map<unsigned, Glyph> Glyphs;
};

// Without hinting the measures hold for every size of text, and without bitmaps there is an
// outline to measure. HarfBuzz gets the same flags, so that its advances fit the pictures.
constexpr int Load = FT_LOAD_NO_HINTING | FT_LOAD_NO_BITMAP;

struct FontLibrary {
    FT_Library Types = nullptr;
    std::vector<std::unique_ptr<Face>> Faces;
    std::vector<std::unique_ptr<GlyphPage>> Pages;
    hb_buffer_t* Buffer = hb_buffer_create();

    FontLibrary() {
        FT_Init_FreeType(&Types);
        std::vector<std::string> files = Assets::List("fonts");
        // The preferred font becomes number 0, and the others keep their order, in which FaceFor
        // asks them.
        std::stable_partition(files.begin(), files.end(),
                              [](const auto& file) { return file.starts_with("Quicksand"); });
        for (const std::string& file : files)
            if (file.ends_with(".ttf") || file.ends_with(".otf")) {
                Faces.push_back(std::make_unique<Face>());
                Faces.back()->Path = "fonts/" + file;
            }
        if (Faces.empty())
            throw Error("There is no font in the game's files");
    }

    void Open(Face& face) const {
        // FreeType goes on reading from this memory. The Face lives on the heap, so the string
        // doesn't move when the list of faces changes.
        face.File = Assets::Read(face.Path);
        if (FT_New_Memory_Face(Types, reinterpret_cast<const FT_Byte*>(face.File.data()),
                               FT_Long(face.File.size()), 0, &face.Letters))
            throw Error(face.Path + " is no font");
        FT_Set_Pixel_Sizes(face.Letters, 0, int(Fonts::PagePixels));
        face.Shapes = hb_ft_font_create_referenced(face.Letters);
        hb_ft_font_set_load_flags(face.Shapes, Load);
    }

    // The first font that has the character, opening fonts on the way as needed. They open
    // strictly in order, so removing a damaged one shifts only fonts that no glyph refers to yet.
    // If none has the character, font 0 shows its sign for a missing one.
    int FaceFor(char32_t character) {
        for (std::size_t i = 0; i < Faces.size();) {
            Face& face = *Faces[i];
            if (!face.Letters)
                Guarded("font", [&] { Open(face); });
            if (!face.Letters) // a damaged one; the next takes its place
                Faces.erase(Faces.begin() + std::ptrdiff_t(i));
            else if (FT_Get_Char_Index(face.Letters, character))
                return int(i);
            else
                ++i;
        }
        if (Faces.empty())
            throw Error("There is no font in the game's files");
        return 0;
    }

    // Measures a glyph once, without painting it. One that fails to load is remembered as well and
    // not tried again here.
    const Glyph* Get(int font, unsigned number) {
        Face& face = *Faces[font];
        auto [place, isNew] = face.Glyphs.try_emplace(number);
        Glyph& glyph = place->second;
        if (!isNew)
            return &glyph;
        glyph.Font = font;
        glyph.Number = number;
        if (FT_Load_Glyph(face.Letters, number, Load) == 0) {
            FT_BBox ink;
            FT_Outline_Get_BBox(&face.Letters->glyph->outline, &ink);
            // FreeType counts in 64ths of a pixel: ink 2304 wide is 36 pixels, or 0.5 of the
            // text's size.
            constexpr float step = 1 / (64 * Fonts::PagePixels);
            glyph.Ink = {ink.xMin * step, ink.yMin * step, (ink.xMax - ink.xMin) * step,
                         (ink.yMax - ink.yMin) * step};
        }
        return &glyph;
    }

    void Paint(Glyph& glyph) {
        FT_Face face = Faces[glyph.Font]->Letters;
        // FaceFor has opened this face before the glyph could exist, so Letters is set.
        if (FT_Load_Glyph(face, glyph.Number, Load) || FT_Render_Glyph(face->glyph, FT_RENDER_MODE_NORMAL))
            return;
        const FT_Bitmap& bitmap = face->glyph->bitmap;
        DistanceField field(bitmap.buffer, int(bitmap.width), int(bitmap.rows), bitmap.pitch, GlyphReach);
        int x, y;
        // Only the last page takes new glyphs. If the field doesn't fit on an empty one either,
        // the glyph keeps no page and Label::Draw passes over it.
        if (Pages.empty() || !Pages.back()->Add(field, x, y)) {
            Pages.push_back(std::make_unique<GlyphPage>());
            if (!Pages.back()->Add(field, x, y))
                return;
        }
        glyph.Page = Pages.back().get();
        constexpr float side = GlyphPage::Side, pixels = Fonts::PagePixels;
        // The bitmap begins at whole pixels, the ink between them. With x = 0, a bitmap_left of 2
        // and ink starting 2.25 pixels from the pen, the left edge is at 16 - 2 + 2.25 = 16.25
        // pixels. Downwards it counts from the baseline, which lies bitmap_top below the bitmap's
        // upper edge. The margin is left out here; Label::Draw adds what it needs of it.
        glyph.On = {
            (float(x + GlyphReach - face->glyph->bitmap_left) + glyph.Ink.X * pixels) / side,
            (float(y + GlyphReach + face->glyph->bitmap_top) - (glyph.Ink.Y + glyph.Ink.Height) * pixels) /
                side,
            glyph.Ink.Width * pixels / side, glyph.Ink.Height * pixels / side};
    }
};

FontLibrary& TheLibrary() {
    static FontLibrary* library = new FontLibrary; // for as long as the program runs
    return *library;
}

}

void Fonts::Shape(std::u32string_view text, std::vector<Placed>& placed) {
    FontLibrary& library = TheLibrary();
    for (std::size_t first = 0, next; first < text.size(); first = next) {
        // As many letters as the same font has.
        int font = library.FaceFor(text[first]);
        // The first character of each letter decides, so that marks stay in one run with the
        // letter they follow.
        for (next = LetterEnd(text, first); next < text.size(); next = LetterEnd(text, next))
            if (library.FaceFor(text[next]) != font)
                break;

        hb_buffer_clear_contents(library.Buffer);
        // HarfBuzz gets the whole text and the range to shape. So it sees the neighbours across
        // the borders of a run, and its clusters count from the start of `text`, as
        // Placed::Character needs.
        hb_buffer_add_utf32(library.Buffer, reinterpret_cast<const std::uint32_t*>(text.data()),
                            int(text.size()), unsigned(first), int(next - first));
        hb_buffer_guess_segment_properties(library.Buffer);
        // Letters that grow together could not be moved one by one.
        static const hb_feature_t features[] = {{HB_TAG('l', 'i', 'g', 'a'), 0, 0, ~0u},
                                                {HB_TAG('c', 'l', 'i', 'g'), 0, 0, ~0u}};
        hb_shape(library.Faces[font]->Shapes, library.Buffer, features, 2);
        // ShapedText hands out styles and breaks lines going forwards, so Character must not fall
        // from one entry to the next.
        if (HB_DIRECTION_IS_BACKWARD(hb_buffer_get_direction(library.Buffer)))
            hb_buffer_reverse_clusters(library.Buffer); // as they are read

        unsigned count;
        const hb_glyph_info_t* glyphs = hb_buffer_get_glyph_infos(library.Buffer, &count);
        const hb_glyph_position_t* places = hb_buffer_get_glyph_positions(library.Buffer, nullptr);
        constexpr float step = 1 / (64 * PagePixels);
        for (unsigned i = 0; i < count; ++i)
            placed.push_back({library.Get(font, glyphs[i].codepoint),
                              int(glyphs[i].cluster),
                              {places[i].x_offset * step, places[i].y_offset * step},
                              places[i].x_advance * step});
    }
}

// The cast is allowed as the glyphs that Shape gives out are stored as changeable ones. Blanks and
// glyphs already painted come back at once.
const Glyph& Fonts::Paint(const Glyph& glyph) {
    if (!glyph.Page && glyph.Ink.Width > 0)
        TheLibrary().Paint(const_cast<Glyph&>(glyph));
    return glyph;
}

}
