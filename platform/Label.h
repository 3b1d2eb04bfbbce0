#pragma once

#include "platform/Drawing.h"
#include "platform/Signal.h"

namespace ORVO {

struct ShapedText; // platform/letters/ShapedText.h
struct TextLook;   // platform/letters/Looks.h

// Text on the screen. In the interface it fills its rectangle, elsewhere it stands about its object,
// and 100 of its units are one of the object's, as with pictures.
// Markup – <b>, <color=#RRGGBB>, <size=N%> – counts only in texts set as localised ones.
class Label : public Drawable {
public:
    // Names a look of the font: fill, outline and shadow ("plain", "white-brown", "title" …; see
    // assets/fonts/looks.txt). `Tint` is the fill: it comes from the look, until it is set to another
    // colour.
    void SetLook(std::string_view name);
    void SetText(std::string text); // shown as it is
    void SetLocalised(std::string text,
                      std::vector<std::string> plainParts = {}); // "\1", "\2" … stand for the parts
    const std::string& Text() const { return text; }             // as it is shown, without markup

    float Size = 40;           // canvas units
    Vec2 Align = {0.5f, 0.5f}; // 0 left or bottom, 1 right or top
    bool Wraps = true;
    bool Shrinks = false; // to fit its rectangle, down to `LeastSize`
    float LeastSize = 12;
    float LineSpacing = 1;
    std::optional<Color> BottomTint; // a vertical gradient from `Tint`
    int MostCharacters = -1;         // typed out so far; -1 shows all

    Vec2 TextSize() const; // of what is set now
    int CharacterCount() const;

    // For effects that move single characters. Four vertices each: bottom left, top left, top right,
    // bottom right. Characters of other fonts and materials stand in further meshes.
    struct Vertex {
        Vec3 Place;
        Color Tint;
    };
    struct Mesh {
        std::vector<Vertex> Vertices;
        Box Bounds;
    };
    struct Character {
        bool Visible = false;
        int Mesh = 0;
        int FirstVertex = 0;
        float Baseline = 0;
        float Begin = 0, End = 0; // from left to right; blanks have a width too
    };
    const std::vector<Character>& Characters();
    std::vector<Mesh>& Meshes(); // edited, and handed back by `MeshesEdited`
    void RebuildMesh();          // as it would be without effects
    void MeshesEdited();
    Signal<> Changed; // the text was laid out anew

    Label();
    ~Label() override;
    void Draw(DrawList& list, Color color) override;

protected:
    void OnAttach() override; // in the interface it brings its rectangle along
    void OnLateUpdate() override;

private:
    ShapedText& Shaped() const; // brought up to date
    std::string text;
    const TextLook* look;
    std::unique_ptr<ShapedText> shaped;
};

}
