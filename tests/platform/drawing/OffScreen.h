/*
 * Gives tests a camera, simple things to put before it and ways to read the result. A test builds
 * its scene, calls Take() to run a frame and copy what the camera sees into picture, and then
 * looks up colours with At() and compares them with Near(). Sprites made here are kept until the
 * fixture ends, as the renderers just point at them.
 */
#pragma once

#include "platform/Interface.h"
#include "platform/Label.h"
#include "tests/platform/EngineTest.h"

namespace ORVO {

// A scene that is drawn off screen, 16 units wide and 9 high, 10 pixels to a unit, and looked at pixel by
// pixel.
class OffScreen : public EngineTest {
protected:
    explicit OffScreen(int width = 160, int height = 90) : EngineTest({.Width = width, .Height = height}) {
        camera = &Scenes::AddRoot<Camera>("Camera");
        camera->Object().SetLocalPosition({0, 0, -10});
        camera->HalfHeight = 4.5f;
        camera->Background = Color::Hex(0x000000);
    }

    ~OffScreen() override {
        // Those from Plain() are in this list as well, since they come from Paint(), so going
        // through plain too would free them twice.
        for (const Sprite* sprite : painted)
            FreeSprite(sprite);
    }

    // A picture of 100 × 100 pixels, with a colour for each column.
    const Sprite* Paint(const std::function<unsigned(int)>& colorAt) {
        PixelImage pixels = {100, 100, {}};
        for (int i = 0; i < 100 * 100; ++i)
            for (int shift : {16, 8, 0})
                pixels.Pixels.push_back(std::uint8_t(colorAt(i % 100) >> shift));
        return painted.emplace_back(MakeSprite(pixels));
    }
    const Sprite* Plain(unsigned rgb) {
        // A reference into the map, so the assignment below also stores the new sprite. A second
        // call with the same colour finds it there and paints nothing.
        const Sprite*& sprite = plain[rgb];
        return sprite ? sprite : sprite = Paint([rgb](int) { return rgb; });
    }

    SpriteRenderer& Square(unsigned rgb, Vec3 at = {}, float size = 2, SceneObject* parent = nullptr) {
        SpriteRenderer& square =
            parent ? parent->AddChild<SpriteRenderer>("Square") : Scenes::AddRoot<SpriteRenderer>("Square");
        square.Picture = Plain(rgb);
        square.Object().SetLocalPosition(at);
        square.Object().SetLocalScale(size);
        return square;
    }

    static void ColorIn(Drawable& what, Color color) {
        // A new material for each call, so that the colour doesn't spread to other things drawn
        // with a shared one.
        auto paint = std::make_shared<Material>();
        paint->Colors["_Color"] = color;
        what.UseMaterial(std::move(paint));
    }

    static Image& Panel(SceneObject& parent, Color color, Vec2 at, Vec2 size) {
        Image& image = parent.AddChild<Image>("Panel");
        image.Tint = color;
        image.Object().Rect()->Centre(at, size);
        return image;
    }

    void Take() {
        // The frame comes first, so that what the test has just changed is in the picture.
        Engine::Frame();
        picture = Capture(*camera, {0, 0, 1, 1});
        ASSERT_FALSE(picture.Empty());
    }
    // In units from the middle of the picture.
    unsigned At(float x, float y) const {
        // Row 0 is the top one, hence the minus for y. In 160 × 90 the point (0, 0) is column 80,
        // row 45. The factor 10 belongs to that size, and x has to stay below 8 and y above -4.5.
        int column = int(float(picture.Width) / 2 + x * 10), row = int(float(picture.Height) / 2 - y * 10);
        const std::uint8_t* pixel = &picture.Pixels[3 * (std::size_t(row) * picture.Width + column)];
        return unsigned(pixel[0]) << 16 | unsigned(pixel[1]) << 8 | pixel[2];
    }
    // Small differences come from rounding.
    static testing::AssertionResult Near(unsigned seen, unsigned expected, int by = 3) {
        // Compares channel by channel, as a step of 1 in red would be 65536 in the whole number.
        // With by = 3, fc0000 passes for ff0000 and fb0000 doesn't.
        for (int shift : {16, 8, 0})
            if (std::abs(int(seen >> shift & 255) - int(expected >> shift & 255)) > by)
                return testing::AssertionFailure() << std::hex << seen << " in place of " << expected;
        return testing::AssertionSuccess();
    }

    Camera* camera;
    PixelImage picture;

private:
    std::vector<const Sprite*> painted;
    std::map<unsigned, const Sprite*> plain;
};

constexpr unsigned Red = 0xff0000, Green = 0x00ff00, Blue = 0x0000ff, Black = 0, White = 0xffffff;

}
