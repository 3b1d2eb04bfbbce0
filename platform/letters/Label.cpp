/*
 * Connects a label's settings with its shaped text and draws the letters. Whoever asks for
 * measures, characters or meshes goes through Shaped, which passes the current settings on and
 * lets the text be placed anew if they differ. Each new placing is announced by Changed, from the
 * late update or from Draw. Draw then lays shadow, outline and fill over one another, all from the
 * same distance pages.
 */
#include "platform/Label.h"

#include "base/Text.h"
#include "platform/Interface.h"
#include "platform/drawing/DrawList.h"
#include "platform/interface/Layout.h"
#include "platform/letters/Looks.h"
#include "platform/letters/ShapedText.h"

#include <algorithm>

namespace ORVO {

Label::Label() : look(&TextLook::Get("plain")), shaped(std::make_unique<ShapedText>()) {
    Tint = look->Fill;
    shaped->SetText({}, {});
}

Label::~Label() = default;

void Label::OnAttach() {
    if (Object().Parent() && Object().Parent()->Rect())
        InterfaceLayout::RectOf(Object());
}

void Label::SetLook(std::string_view name) {
    // A tint that still is the old look's fill follows the new look, with its alpha kept; one that
    // was set otherwise stays.
    const TextLook& next = TextLook::Get(name);
    if (Tint.WithAlpha(1) == look->Fill)
        Tint = next.Fill.WithAlpha(Tint.A);
    look = &next;
}

void Label::SetText(std::string newText) {
    // Equal characters are not enough: SetLocalised may have left several styles on them, which
    // plain text has to drop.
    if (text == newText && shaped->Styles.size() == 1)
        return;
    text = std::move(newText);
    shaped->SetText(ORVO::Characters(text), {});
}

void Label::SetLocalised(std::string newText, std::vector<std::string> plainParts) {
    std::vector<ShapedText::Style> styles;
    std::u32string shown = ReadMarkup(newText, plainParts, styles);
    // Keeps what is shown, without the tags, so that SetText compares like with like.
    text = FromCharacters(shown);
    shaped->SetText(std::move(shown), std::move(styles));
}

// Cheap to call often, as Place returns at once while nothing has changed. A new placing refills
// the letters, characters and meshes, so don't hold on to their elements across calls.
ShapedText& Label::Shaped() const {
    const UiRect* rect = Object().Rect();
    // What takes its width from its text has no width to wrap it in.
    const SizeFitter* fitter = Wraps && rect ? Get<SizeFitter>() : nullptr;
    bool wraps = Wraps && !(fitter && fitter->Enabled() && fitter->Width);
    shaped->Place({rect ? rect->LocalEdges() : Box(), wraps, Shrinks, Size, LeastSize, LineSpacing, Align});
    return *shaped;
}

Vec2 Label::TextSize() const { return Shaped().Extent; }
int Label::CharacterCount() const { return int(shaped->Text.size()); }

const std::vector<Label::Character>& Label::Characters() { return Shaped().Characters; }
std::vector<Label::Mesh>& Label::Meshes() { return Shaped().Meshes; }
void Label::RebuildMesh() { Shaped().BuildMeshes(); }
void Label::MeshesEdited() {}

void Label::OnLateUpdate() {
    InterfaceLayout::Settled settled; // layout itself comes later
    if (ShapedText& now = Shaped(); !now.Told) {
        // Set before the call: if a listener causes another placing, that clears it again and is
        // announced next time.
        now.Told = true;
        Changed();
    }
}

void Label::Draw(DrawList& list, Color color) {
    OnLateUpdate(); // since then layout may have changed its room
    const ShapedText& shown = *shaped;
    if (shown.Letters.empty())
        return;
    if (!Object().Rect()) {
        Matrix place = list.Place();
        place.AxisX = place.AxisX * 0.01f;
        place.AxisY = place.AxisY * 0.01f;
        list.SetPlace(place);
    }

    // 72 * 127.5 / 16 = 573.75 values, so an outline of 0.04 moves the threshold from 128 to 105.
    constexpr float step = Fonts::PagePixels * 127.5f / GlyphReach; // of the page's values, to a text's size
    // Draws all letters up to a distance from their outline. What lies below comes first for all of them,
    // or a letter's outline would cover its neighbour.
    auto draw = [&](float grown, float blur, float down, bool rim, auto colorAt) {
        // By how many pixels of the page the quad grows beyond the ink; farther than GlyphReach
        // the page knows nothing. The spare 4 also hold the 0.02 * 72 = 1.44 that bold adds.
        float around = std::min(float(GlyphReach), (grown + blur / 2) * Fonts::PagePixels + 4);
        for (const ShapedText::Letter& letter : shown.Letters) {
            if (MostCharacters >= 0 && letter.Character >= MostCharacters)
                continue;
            const Glyph& glyph = Fonts::Paint(*letter.Picture);
            if (!glyph.Page)
                continue;
            // Read from the mesh, not from the letter, so that changes made through Meshes() are
            // seen. Corners run lower left, upper left, upper right, lower right; the place of the
            // third is not read but follows from the others.
            const Vertex* corners = &shown.Meshes[letter.Mesh].Vertices[letter.FirstVertex];
            Vec3 low = corners[0].Place, along = corners[3].Place - low, up = corners[1].Place - low;
            low.Y -= down * letter.Size;
            // In parts of the ink: 9 pixels around ink 36 wide are 0.25, so x runs from -0.25 to
            // 1.25, both for the place and on the page.
            float wide = around / (glyph.Ink.Width * Fonts::PagePixels);
            float high = around / (glyph.Ink.Height * Fonts::PagePixels);
            bool bold = shown.Styles[letter.Style].Bold;
            static constexpr Vec2 order[] = {{0, 0}, {0, 1}, {1, 1}, {1, 0}};
            std::array<DrawList::Corner, 4> quad;
            for (int i = 0; i < 4; ++i) {
                float x = order[i].X > 0 ? 1 + wide : -wide, y = order[i].Y > 0 ? 1 + high : -high;
                // The page counts from the top, the letter from the bottom, hence 1 - y.
                quad[i] = {low + along * x + up * y,
                           {glyph.On.X + glyph.On.Width * x, glyph.On.Y + glyph.On.Height * (1 - y)},
                           colorAt(letter, corners[i].Tint, Mix(letter.Bottom, letter.Top, y))};
            }
            list.Glyph(*glyph.Page, quad, int(128 - (grown + (bold ? 0.02f : 0)) * step),
                       rim ? DrawList::OnlyRim : int(blur * step));
        }
    };
    // Takes only the alpha from the letters' own tint: shadow and outline fade along with them but
    // keep their colour.
    auto plain = [&](Color all) {
        all.A *= color.A;
        return [all](const ShapedText::Letter&, Color own, float) { return all.WithAlpha(all.A * own.A); };
    };
    if (look->Shadow.A > 0)
        draw(look->OutlineWidth, look->ShadowBlur, look->ShadowDown, false, plain(look->Shadow));
    // Under a fill that lets things through, only the rim is asked for, as the outline would
    // otherwise show inside the letters.
    if (look->OutlineWidth > 0)
        draw(look->OutlineWidth, 0, 0, color.A < 0.99f, plain(look->Outline));

    std::optional<Color> bottom = BottomTint;
    // The look's second colour belongs to its own fill, so another tint does without it.
    if (!bottom && Tint.WithAlpha(1) == look->Fill)
        bottom = look->Bottom;
    // A style's own colour goes before the gradient. That runs from the baseline to the height of
    // a capital; parts below or above take the colour of the nearer end.
    draw(0, 0, 0, false, [&](const ShapedText::Letter& letter, Color vertex, float height) {
        Color fill = color;
        if (const std::optional<Color>& own = shown.Styles[letter.Style].Own)
            fill = own->WithAlpha(color.A);
        else if (bottom)
            fill = Mix(bottom->WithAlpha(color.A), color, Clamp01(height));
        return fill * vertex;
    });
}

}
