#pragma once

#include "platform/Curve.h"
#include "platform/SceneObject.h"

#include <array>
#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace ORVO {

class DrawList; // platform/drawing/: what the frame's drawables add their triangles to
struct Texture; // platform/drawing/

// A picture of the atlas, or one made while the game runs. Sizes are the pixels that its drawing
// states, whatever resolution it was rasterised in; 100 of them are one unit of a sprite renderer.
struct Sprite {
    std::string Name;
    float Width = 0, Height = 0;
    Vec2 Pivot = {0.5f, 0.5f};
    std::array<float, 4> Border = {}; // left, bottom, right, top: these edges keep their size when sliced
    const Texture* Page = nullptr;
    Box Part;                 // of the page, from 0 to 1, counted from its upper left corner
    Box Drawn = {0, 0, 1, 1}; // the part of the picture that this is; around it the picture is empty
    // So that a frame need not paint what nobody sees; in fractions of the picture.
    struct Edges {
        float Left = 0, Bottom = 0, Right = 0, Top = 0;
        bool IsEmpty() const { return Left >= Right || Bottom >= Top; }
        bool IsAll() const { return Left <= 0 && Bottom <= 0 && Right >= 1 && Top >= 1; }
    };
    Edges Solid;              // nothing shows through here
    std::vector<Edges> Inked; // where much of it is empty: all that is there, in pieces that don't overlap
};

namespace Sprites {

// Pictures live as long as the program. An unknown name is logged once and gives a plain marker.
const Sprite* Get(std::string_view name);
const Sprite* Find(std::string_view name); // none when unknown
std::vector<const Sprite*> All();
std::vector<std::string> Pages(); // the files that they stand on

// While closed doors hide the scene, its frames go without the pictures that are still being read, so that
// nothing stands still.
void HideLoading(bool hidden);
bool AreLoaded(); // a frame since then had all that it needs

}

// How a drawable is coloured in. Shared until a drawable takes its own copy to change.
struct Material {
    enum class Look { Plain, Additive, Grey, World };
    Look Kind = Look::Plain;                          // World: tinted by the ambient colour
    std::map<std::string, float, std::less<>> Values; // "_FlashAmount": 0 to 1 towards white, and others
    std::map<std::string, Color, std::less<>> Colors; // "_Color" tints the picture

    float Get(std::string_view name) const;      // 0 when it isn't set
    Color GetColor(std::string_view name) const; // white
};

// From back to front. Everything drawn has one. The game names its own in between (kit/Layers.h).
enum class Layer {
    Default = 0,
    Interface = 50,
    Front = 100,
};

// Whatever can be seen. The fields may be changed at any time; what they say in the drawing phase is shown.
class Drawable : public Component {
public:
    Color Tint;
    // Below a canvas a drawable is part of the canvas, unless it sets a layer of its own.
    std::optional<ORVO::Layer> Layer;
    int Order = 0; // within the layer

    void SetAlpha(float alpha) { Tint.A = alpha; }
    void UseMaterial(std::shared_ptr<const Material> shared);
    // These change a copy of its own.
    void UseLook(Material::Look look);
    void SetMaterialValue(std::string_view name, float value);
    float MaterialValue(std::string_view name) const;
    const Material* SharedMaterial() const { return material.get(); }

    // Adds its triangles. `color` is the tint with the alpha of the groups around it.
    virtual void Draw(DrawList& list, Color color) = 0;

private:
    Material& OwnMaterial();
    std::shared_ptr<const Material> material;
    Material* own = nullptr; // the same, when it is nobody else's
};

// A picture in the scene, 100 pixels to a unit.
class SpriteRenderer : public Drawable {
public:
    const Sprite* Picture = nullptr; // none is a state too
    bool FlipX = false, FlipY = false;
    // Stretched to a size, with kept borders or repeated, in place of its own size.
    enum class Mode { Simple, Sliced, Tiled } Shape = Mode::Simple;
    Vec2 Size;

    SpriteRenderer() = default;
    void Draw(DrawList& list, Color color) override;
};

// Cuts a hole of its picture's shape into the dimming image of its own canvas (`Image::HasHoles`).
class SpriteMask : public Component {
public:
    const Sprite* Picture = nullptr;
};

// Everything below counts as one thing when what is drawn is put in order.
class SortingGroup : public Component {
public:
    std::optional<ORVO::Layer> Layer;
    int Order = 0;
};

// A line between two world points.
class LineRenderer : public Drawable {
public:
    Vec3 From, To;
    float Width = 0.1f;
    Color EndTint;
    void Draw(DrawList& list, Color color) override;
};

// What a moving object leaves behind.
class TrailRenderer : public Drawable {
public:
    float Lasts = 0.3f; // seconds
    float Width = 0.2f; // narrowing to 0; in units of its object
    Color EndTint = {1, 1, 1, 0};
    void Clear() { points.clear(); }
    void Draw(DrawList& list, Color color) override;

protected:
    void OnUpdate() override;
    void OnEnable() override;

private:
    struct Point {
        Vec3 Place;
        float Age;
    };
    std::vector<Point> points;
    Ref<SceneObject> space; // what it stays behind in: its canvas, or the world
};

// How small pictures fly: how many, how fast, for how long.
struct ParticleSettings {
    std::vector<const Sprite*> Pictures;
    int Burst = 0;      // at once, when it plays
    float Rate = 0;     // a second, while it lasts
    float Duration = 1; // of the stream
    bool Loops = false;
    bool PlayOnEnable = false;
    float LifeLeast = 0.4f, LifeMost = 0.8f;
    float SpeedLeast = 1, SpeedMost = 3;
    float Direction = 90, Spread = 360; // degrees, 90 is up
    float Gravity = 0;                  // downward, units a second each second
    float Drag = 0;
    float SizeLeast = 0.2f, SizeMost = 0.4f; // units
    Curve SizeOverLife = Curve::Linear(1, 1);
    Curve AlphaOverLife = Curve::Through({{0, 1}, {0.7f, 1}, {1, 0}});
    float TurnLeast = 0, TurnMost = 0; // degrees a second
    float Radius = 0;                  // they start within this circle
    std::vector<Color> Colors;         // one is picked for each; none = white
};

// A burst or a stream of small pictures. Once out they stay behind in the world, or in the canvas that
// they belong to; switching the object off removes them. Units are those of its object: in a canvas,
// where a unit is small, scale the object by 100 or so.
class ParticleSystem : public Drawable {
public:
    ParticleSettings Settings;

    void Play();        // with all systems below
    void Stop();        // what is out finishes
    bool Alive() const; // with those below
    void Draw(DrawList& list, Color color) override;

protected:
    void OnEnable() override;
    void OnDisable() override;
    void OnUpdate() override;

private:
    struct Particle {
        Vec3 Place, Speed;
        float Age, Life, Size, Angle, Turn;
        Color Tint;
        const Sprite* Picture;
    };
    void Emit(int count);
    std::vector<Particle> particles;
    Ref<SceneObject> space; // what they stay behind in: its canvas, or the world
    float played = -1, owed = 0;
};

// A picture for each cell of a grid of 1 × 1 units. The asset of a cell says which; it is asked when
// everything is refreshed, never by itself.
class Tilemap : public Drawable {
public:
    class TileAsset {
    public:
        virtual ~TileAsset() = default;
        struct Look {
            const Sprite* Picture = nullptr;
            float Turn = 0; // degrees
            bool FlipX = false;
        };
        virtual Look Choose(const Tilemap& map, int x, int y) const = 0;
    };

    float CellPixels = 128; // of a picture, to a cell; what is larger reaches over the neighbours

    void SetTile(int x, int y, const TileAsset* asset); // negative cells too; none empties it
    const TileAsset* GetTile(int x, int y) const;
    void SetColor(int x, int y, Color color); // survives a refresh
    void RefreshAll();
    void ClearAll();
    void Draw(DrawList& list, Color color) override;

private:
    struct Cell {
        const TileAsset* Asset = nullptr;
        TileAsset::Look Look;
        Color Tint;
    };
    std::map<std::pair<int, int>, Cell> cells;
};

// A flat piece of ground, or any other shape in the plane of its object's x and z axes.
class GroundRenderer : public Drawable {
public:
    std::vector<Vec2> Points;        // x and z, in order around it
    const Sprite* Picture = nullptr; // repeated over the shape; none: plain
    float PictureWidth = 4;          // units
    float BorderWidth = 0;
    Color BorderTint;
    void Draw(DrawList& list, Color color) override;

private:
    struct Piece {
        std::vector<Vec2> Points;
        Vec2 Corner; // of the picture's copy that it is cut from
    };
    void CutUp();
    std::vector<Piece> pieces;
    std::vector<Vec2> cutPoints; // what they were cut from
    float cutWidth = 0;
};

// Looks at the scene. The scene's canvases hang before its main camera.
class Camera : public Component {
public:
    bool Orthographic = true;
    float HalfHeight = 5;   // units, when orthographic
    float FieldOfView = 30; // degrees from top to bottom, when not
    Color Background = Color::Hex(0x87CEEB);

    static Camera* Main(); // the newest that is on

    Vec2 PixelSize() const;
    float Aspect() const;
    // Screen points are pixels from the bottom left.
    Vec2 WorldToScreen(Vec3 point) const;
    Vec2 WorldToViewport(Vec3 point) const; // 0 to 1
    Vec3 ScreenToWorld(Vec2 point, float depth) const;
    Ray ScreenToRay(Vec2 point) const;
    Vec3 Forward() const;
    float Reach() const; // half the height that it sees, in units; at a distance of 1 when in perspective

    // Draws the picture, up to the layer of the interface, through a shader of assets/effects/; "" copies
    // it unchanged. What lies above stays straight. What the shader doesn't know is ignored.
    struct Effect {
        std::string Shader;
        std::map<std::string, std::array<float, 4>, std::less<>> Vectors;
        std::vector<float> Curve; // read by the shader from 0 to 1
    } ScreenEffect;

protected:
    void OnEnable() override;
    void OnDisable() override;
};

// The colour that tints everything drawn with the look World.
Color AmbientColor();
void SetAmbientColor(Color color);

// An RGB picture, rows from the top.
struct PixelImage {
    int Width = 0, Height = 0;
    std::vector<std::uint8_t> Pixels;
    bool Empty() const { return Pixels.empty(); }
};
// Renders one camera at once and gives the part of its viewport, 0 to 1; none without graphics.
PixelImage Capture(const Camera& camera, Box part);
PixelImage ReadPng(std::string_view bytes); // a damaged file reads as none
std::string WritePng(const PixelImage& image);
const Sprite* MakeSprite(const PixelImage& image); // lives until `FreeSprite`
void FreeSprite(const Sprite* sprite);

}
