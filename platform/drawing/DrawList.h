#pragma once

#include "platform/Drawing.h"
#include "platform/drawing/Lamplight.h"

#include <algorithm>
#include <cstdint>
#include <optional>
#include <span>
#include <utility>
#include <vector>

namespace ORVO {

// What can be seen of a frame, as triangles from back to front. Drawables give places in their
// object's own space, in units of a sprite renderer, or in canvas units where there is a rectangle.
class DrawList {
public:
    // --- For drawables ---

    // A picture, or a part of it, over a rectangle. The part is in fractions of the whole picture.
    void Picture(const Sprite& picture, const Box& target, Color color, const Box& part = {0, 0, 1, 1});
    void Rectangle(const Box& target, Color color); // plain
    struct Corner {
        Vec3 Place;
        Vec2 On; // the page, from 0 to 1
        Color Tint;
    };
    // Convex; any number of corners in order, on the picture's page. Without a picture it is plain.
    void Polygon(const Sprite* picture, std::span<const Corner> corners);
    // For a large shape in many pieces: what it hides as a whole comes first, and none of them hides
    // anything.
    void Hide(std::span<const Corner> corners);
    void Piece(const Sprite& picture, std::span<const Corner> corners);
    bool Sees(Vec3 middle, float around) const; // any of what lies so near to it
    // A line with smooth edges through places in the world, which may change width and colour on its way. A
    // soft one fades from its middle on.
    struct Knot {
        Vec3 Place;
        float Width;
        Color Tint;
    };
    void Line(std::span<const Knot> knots, bool soft = false);
    // A glyph's distances to its outline: drawn up to `edge`, with so soft a rim, both in 1/255 of what
    // the page holds. `OnlyRim` leaves out the letter itself, which would show through a clear one.
    static constexpr int OnlyRim = 255;
    void Glyph(const Texture& page, std::span<const Corner, 4> corners, int edge, int softness);

    // Until it is cleared, keeps only what the hand of a clock at `middle` has passed last.
    void SetHand(Vec2 middle, Vec2 direction);
    void ClearHand() { hand.reset(); }

    const Matrix& Place() const { return place; } // of the drawable's object, seen from the camera
    void SetPlace(const Matrix& newPlace) { place = newPlace; }
    // A place in the world for something parallel to the picture, whose units are so large there.
    void Face(Vec3 world, float size, float degrees = 0);
    // With the alpha of the groups around the drawable, as the colour that it is given has it.
    Color Faded(Color color) const { return color.WithAlpha(color.A * alpha); }

    // --- For the frame ---

    enum class Mode { Paint, Cover, Cut, Through, Hide }; // Cover to Through: see Frame.cpp
    struct Batch {
        const Texture* Page;
        Mode Blending;
        int First, Count; // of the indices
        bool HasLooks;    // it is not simply pictures in their tints
        bool Shrinks;     // some of it so much that the smaller copies of its page are needed
        float Scale;      // of the page's pixels on the screen, where they are largest; exact up to 1
        Color Veil = {0, 0, 0, 0}; // over it, premultiplied
    };
    struct Vertex {
        Vec3 Place;
        Vec2 On;
        std::uint32_t Tint; // premultiplied; without alpha the picture adds light
        std::uint8_t Grey, Flash, Edge, Softness;
        float Above = 0; // so many of the shapes that hide what lies below them
    };
    // Keeps what lies on this side of each plane: through `At`, its normal pointing inside.
    struct Plane {
        Vec3 At, Inside;
        Plane operator-() const { return {At, Inside * -1}; }
    };

    // `camera` is where it stands, and `reach` half the height that it sees, before a perspective one at a
    // distance of 1.
    void Clear(const Matrix& camera, float reach, Vec2 pixels, bool perspective);
    void SetMaterial(const Material* material);
    void SetClip(std::span<const Plane> planes) { clip = planes; }
    Vec2 OnScreen(Vec3 fromEye) const; // in pixels from the lower left corner
    bool IsBehind(Vec3 fromEye) const; // the camera, where that says nothing
    // What is seen to the right of such a place, and what is seen above it.
    std::pair<Plane, Plane> LinesAt(float x, float y) const;
    void SetMode(Mode newMode) { mode = newMode; }
    void SetAlpha(float ofGroups) { alpha = ofGroups; }
    // Whether what dims the whole screen may be left out for darker colours below it.
    void AllowVeils(bool allowed) { allowsVeils = allowed; }
    Color Veil() const { return veil; }              // over the background
    void SpareTheRest() { spared = batches.size(); } // the camera's effect leaves it as it is
    std::size_t Spared() const { return std::min(spared, batches.size()); }
    const std::vector<Vertex>& Vertices() const { return vertices; }
    const std::vector<std::uint32_t>& Indices() const { return indices; }
    const std::vector<Batch>& Batches() const { return batches; }
    // The triangles through which nothing below them can be seen, as indices like the others. They lie inside
    // of what is painted there, and are no part of the picture.
    const std::vector<std::uint32_t>& Hiding() const { return hiding; }
    int HidingShapes() const { return hidingShapes; }

private:
    float PixelAt(Vec3 fromEye) const; // its length there
    float ScaleOf(const Texture& page, std::span<const Vertex> corners) const;
    std::uint32_t Pack(Color color) const { return Pack(color, light); }
    std::uint32_t Pack(Color color, Color light) const;
    Color LightAt(Vec3 fromEye) const;
    Vertex Make(const Corner& corner, bool plain) const;
    std::span<const Vertex> Make(std::span<const Corner> corners, bool plain);
    void Add(const Texture* page, std::span<const Vertex> corners);
    void AddCut(const Texture* page, std::span<const Vertex> corners);
    void AddWhole(const Texture* page, std::span<const Vertex> corners);
    Batch& JoinBatch(const Texture* page, std::span<const Vertex> corners);

    // Sparing.cpp
    bool IsOutside(std::span<const Vertex> shape) const;
    bool IsLarge(std::span<const Vertex> shape) const;
    bool AddVeil(std::span<const Vertex> shape);
    void Hide(std::span<const Vertex> shape);
    static Sprite::Edges SolidPart(const Sprite& picture, const Sprite::Edges& seen, float scale);
    bool StandsUpright() const;
    std::span<const Sprite::Edges> InkedParts(const Sprite& picture, const Sprite::Edges& seen, float scale,
                                              std::span<const Vertex> whole);
    bool Shrinks(const Texture& page, std::span<const Vertex> shape) const;

    std::vector<Vertex> vertices;
    std::vector<std::uint32_t> indices, hiding;
    int hidingShapes = 0;
    std::vector<Vertex> made;         // of the shape that is being added
    std::vector<Sprite::Edges> parts; // of the picture that is
    std::vector<Batch> batches;
    std::size_t spared = 0; // from that one on

    Matrix place;
    Matrix eye;  // the camera; places in the list count from there
    Vec2 middle; // of the picture, in pixels
    float pixel = 1, alpha = 1;
    bool isPerspective = false;
    std::span<const Plane> clip;
    std::optional<Plane> hand;
    Mode mode = Mode::Paint;
    bool allowsVeils = false;
    Color veil = {0, 0, 0, 0};
    // From the material:
    bool additive = false;
    std::uint8_t grey = 0, flash = 0;
    Color materialTint, light;
    bool isInWorld = false;
    Lamplight lamps;
};

}
