/*
 * Runs the engine in a real window and reads back what stands there through glReadPixels. The
 * results are compared with colours worked out from the scene or with an earlier picture of the
 * same window. Each test puts up a camera and its pictures first and lets frames run before it
 * reads, since changes show only after a frame. Loading, changes of size, lost graphics and
 * repainting of parts are covered. HideLoading outlasts a single call, so the tests that switch it
 * on also switch it off.
 */
#include "platform/EngineRandom.h"
#include "platform/Interface.h"
#include "platform/Scenes.h"
#include "platform/Stages.h"
#include "platform/drawing/Texture.h"
#include "tests/platform/RealWindow.h"

#include <epoxy/gl.h>

using namespace ORVO;

namespace {

// Some panes of one colour each, so that anybody can say what has to be seen where.
struct Panes {
    // In the order of painting. Compare relies on it: where panes overlap, the later one is seen.
    std::vector<Image*> All;

    Panes() {
        SceneObject& canvas = Scenes::AddRoot<Canvas>("Canvas").Object();
        for (unsigned color : {0xff0000, 0x00ff00, 0x0000ff, 0xffff00, 0xff00ff, 0x00ffff}) {
            All.push_back(&canvas.AddChild<Image>("Pane"));
            All.back()->Tint = Color::Hex(color);
            Move(*All.back());
        }
    }
    static void Move(Image& pane) {
        using EngineRandom::Real;
        pane.Object().Rect()->Centre({Real(-900, 900), Real(-500, 500)}, {Real(100, 500), Real(100, 400)});
    }
    // What the window shows, point by point.
    void Compare(const std::string& when) const {
        const Vec2 size = Stages::WindowSize();
        // Framebuffer 0 is the window itself, not one of the textures the engine may draw into.
        glBindFramebuffer(GL_READ_FRAMEBUFFER, 0);
        std::vector<std::uint32_t> pixels(std::size_t(size.X) * std::size_t(size.Y));
        glReadPixels(0, 0, int(size.X), int(size.Y), GL_RGBA, GL_UNSIGNED_BYTE, pixels.data());
        // Every twelfth point in both directions is enough to find a pane that is missing or left
        // behind. Rows count from the bottom, as glReadPixels delivers them.
        for (int y = 3; y < int(size.Y); y += 12)
            for (int x = 3; x < int(size.X); x += 12) {
                Color seen = Camera::Main()->Background;
                bool isOnEdge = false;
                for (const Image* pane : All) {
                    Vec2 at;
                    // The half added leads to the middle of the pixel.
                    pane->Object().Rect()->ToLocal({float(x) + 0.5f, float(y) + 0.5f}, at);
                    const Vec2 half = pane->Object().Rect()->Size() * 0.5f;
                    // The distance to the nearest edge, negative outside. In a pane of 200 by 100,
                    // a point 90 right of the centre gives min(10, 50) = 10.
                    const float inside = std::min(half.X - std::abs(at.X), half.Y - std::abs(at.Y));
                    // Close to an edge colours may be blended, so such points are left out, even
                    // if the edge belongs to a pane that is covered there.
                    isOnEdge = isOnEdge || std::abs(inside) < 4;
                    seen = inside > 0 ? pane->Tint : seen;
                }
                const std::uint32_t pixel = pixels[std::size_t(y) * std::size_t(size.X) + x];
                // Red is the lowest byte of a pixel. A difference below 3 of 255 passes as
                // rounding. ASSERT leaves Compare at the first wrong point, so one fault doesn't
                // fill the log.
                for (auto [shift, part] : {std::pair{0, seen.R}, {8, seen.G}, {16, seen.B}})
                    ASSERT_TRUE(isOnEdge || std::abs(float(pixel >> shift & 255) - part * 255) < 3)
                        << when << ": at " << x << ", " << y;
            }
    }
};

}

// Doors hide a scene until then.
TEST_F(RealWindow, SaysWhenAllPicturesAreThere) {
    Scenes::AddRoot<Camera>("Camera").Object().SetLocalPosition({0, 0, -10});
    SpriteRenderer& sprite = Scenes::AddRoot<SpriteRenderer>("Picture");
    sprite.Picture = Sprites::Get("piece/red");
    sprite.Object().SetLocalScale(8);
    Sprites::HideLoading(true);
    EXPECT_FALSE(Sprites::AreLoaded());
    // The limit lets the test fail, not hang, if a picture never arrives.
    for (int i = 0; i < 1000 && !Sprites::AreLoaded(); ++i)
        Engine::Frame();
    EXPECT_TRUE(Sprites::AreLoaded());
    const Vec2 middle = Stages::WindowSize() * 0.5f;
    std::uint8_t pixel[4] = {};
    glBindFramebuffer(GL_READ_FRAMEBUFFER, 0);
    glReadPixels(int(middle.X), int(middle.Y), 1, 1, GL_RGBA, GL_UNSIGNED_BYTE, pixel);
    EXPECT_GT(pixel[0], pixel[2]) << "red before a blue sky";
    Sprites::HideLoading(false);
    sprite.Picture = Sprites::Get("world/tree");
    Scenes::AddRoot<SpriteRenderer>("Light").Picture = Sprites::Get("ui/glow");
    // A single frame has to do here: with HideLoading off, new pictures must be there when they
    // are first drawn.
    Engine::Frame();
    EXPECT_TRUE(Sprites::AreLoaded()) << "nothing pops up later where no doors hide it";
}

// Of what is drawn small only a small copy lies on the card, until it comes nearer.
TEST_F(RealWindow, PicturesAreSharpWhenTheyHaveGrown) {
    Scenes::AddRoot<Camera>("Camera").Object().SetLocalPosition({0, 0, -10});
    SceneObject& canvas = Scenes::AddRoot<Canvas>("Canvas").Object();
    // Stripes two pixels wide, blue at columns 0 and 1, red at 2 and 3. As 100 is divisible by 4,
    // each row begins alike and the stripes stand upright.
    PixelImage stripes = {100, 100, {}};
    for (int i = 0; i < 100 * 100; ++i)
        for (int part : {i / 2 % 2 ? 255 : 0, 0, i / 2 % 2 ? 0 : 255})
            stripes.Pixels.push_back(std::uint8_t(part));
    const Sprite* picture = MakeSprite(stripes);
    auto show = [&](float x, float size) {
        Image& image = canvas.AddChild<Image>("Stripes");
        image.Picture = picture;
        image.Object().Rect()->Centre({x, 0}, {size, size});
        Sprites::HideLoading(true);
        for (int i = 0; i < 300 && !Sprites::AreLoaded(); ++i)
            Engine::Frame();
        EXPECT_TRUE(Sprites::AreLoaded()) << size;
    };
    // The small one comes first, so that only a small copy is needed, in which the stripes run
    // together. The large one then has to bring the detail back.
    show(-600, 12);
    show(0, 900);
    const Vec2 middle = Stages::WindowSize() * 0.5f;
    std::uint8_t pixels[2][4] = {};
    glBindFramebuffer(GL_READ_FRAMEBUFFER, 0);
    // Column 50 begins a red stripe, as 50 / 2 = 25 is odd. The points 6 and 18 pixels to the
    // right lie in it and in the blue one next to it. A blurred copy would mix the two.
    for (int i = 0; i < 2; ++i)
        glReadPixels(int(middle.X) + 6 + 12 * i, int(middle.Y), 1, 1, GL_RGBA, GL_UNSIGNED_BYTE, pixels[i]);
    EXPECT_GT(pixels[0][0], 240);
    EXPECT_LT(pixels[0][2], 15);
    EXPECT_LT(pixels[1][0], 15);
    EXPECT_GT(pixels[1][2], 240);
    Sprites::HideLoading(false);
    // Comes last, because both images use the sprite in the frames before.
    FreeSprite(picture);
}

// A small one gets smaller copies, and nobody waits for the large ones.
TEST_F(RealWindow, PicturesAreSharpWhenItHasGrown) {
    Scenes::AddRoot<Camera>("Camera").Object().SetLocalPosition({0, 0, -10});
    Image& image = Scenes::AddRoot<Canvas>("Canvas").Object().AddChild<Image>("Picture");
    image.Picture = Sprites::Get("piece/red");
    image.Object().Rect()->Centre({}, {400, 400});
    auto look = [&](int lines) {
        SDL_SetWindowSize(Shown, lines * 16 / 9, lines);
        Engine::Frame();
        Engine::Frame();
        std::vector<std::uint8_t> pixels(300 * 300 * 4);
        glBindFramebuffer(GL_READ_FRAMEBUFFER, 0);
        // A square of 300 around the middle: at 1080 lines the window is 1920 wide, and 1080 * 8 /
        // 9 = 960 is half of that.
        glReadPixels(lines * 8 / 9 - 150, lines / 2 - 150, 300, 300, GL_RGBA, GL_UNSIGNED_BYTE,
                     pixels.data());
        return pixels;
    };
    look(540);
    look(1080);
    Push(SDL_RENDER_DEVICE_RESET); // all of them are read anew
    const std::vector<std::uint8_t> sharp = look(1080);
    look(540);
    // The first pictures after growing may still come from smaller copies. The window is looked at
    // again until it equals the sharp one byte for byte, or the time is up.
    EXPECT_TRUE(Engine::RunUntil([&] { return look(1080) == sharp; }, 30));
}

// Only what has changed is painted, over a picture that is one or more frames old. Nobody sees that.
TEST_F(RealWindow, ShowsWhatIsThere) {
    Scenes::AddRoot<Camera>("Camera").Object().SetLocalPosition({0, 0, -10});
    const Panes panes;
    auto watch = [&](const std::string& when) {
        // Just one frame: a change that is painted a frame late counts as a fault.
        Engine::Frame();
        panes.Compare(when);
    };
    for (int i = 0; i < 8; ++i) {
        // Frames 0, 3 and 6 move nothing and must keep what is there, others move one or two.
        // Frame 5 draws six times, and may hit the same pane twice.
        for (int moved = 0; moved < (i == 5 ? 6 : i % 3); ++moved)
            Panes::Move(*panes.All[std::size_t(EngineRandom::Below(6))]);
        watch("frame " + std::to_string(i));
    }
    // It runs through all but the last of them, and has come to rest.
    panes.All.back()->Layer = Layer::Front;
    Camera::Main()->ScreenEffect = {"ripple", {{"_Params1", {1, 1, 1}}}, {0.5f}};
    watch("a ripple");
    SDL_SetWindowSize(Shown, 1280, 700);
    watch("in a lower window");
    Camera::Main()->ScreenEffect = {};
    watch("after it");
    SDL_SetWindowSize(Shown, 1000, 700);
    watch("another size");
    Panes::Move(*panes.All[0]);
    watch("after that");

    glBindFramebuffer(GL_FRAMEBUFFER, 0);
    glClearColor(1, 1, 1, 1);
    // The engine knows nothing of this white. No pane has moved either, so only the event can make
    // it paint the whole window again.
    glClear(GL_COLOR_BUFFER_BIT); // another window lay over it
    Push(SDL_WINDOWEVENT, SDL_WINDOWEVENT_EXPOSED);
    watch("uncovered");
    Push(SDL_RENDER_DEVICE_RESET);
    watch("the graphics were lost");
    // A small change right after the loss: what lies around the moved pane must have been restored
    // too.
    Panes::Move(*panes.All[0]);
    watch("and came back");
}
