/*
 * Renders small scenes off screen and checks single pixels, or whole pictures, against colours
 * worked out by hand: what covers what, how looks and lights colour it, what masks cut off, how
 * pictures and ground are shaped, and that touch agrees with sight. The usual pattern is to set up
 * objects, call Take and read places in world units with At. By default the picture is 160 by 90
 * pixels for 16 by 9 units, so a unit is 10 pixels or 120 canvas units. Many tests go on changing
 * the same scene, so their later checks rest on the earlier ones.
 */
#include "platform/drawing/Frame.h"
#include "platform/EngineRandom.h"
#include "platform/GroundLight.h"
#include "platform/Input.h"
#include "platform/Lamp.h"
#include "tests/platform/drawing/OffScreen.h"

#include <fstream>

using namespace ORVO;

// --- What covers what ---

struct FrameOrder : OffScreen {
    // Both are two units wide and lie at the same place. Red is made first, so green comes later
    // in the tree; swapping the declarations would turn the tests around.
    SpriteRenderer &red = Square(Red), &green = Square(Green);
};

TEST_F(FrameOrder, ByLayerThenOrderThenDepthThenTree) {
    struct Case {
        const char* Name;
        std::function<void()> Set;
        unsigned OnTop;
    };
    // Each case keeps what the ones before it have set, so every rule has to win against the
    // weaker ones: red is nearer when green's order beats it, and green still has the higher order
    // when red's layer beats that.
    for (const Case& c : {
             Case{"the later one in the tree", [] {}, Green},
             Case{"the nearer one",
                  [&] {
                      red.Object().SetLocalPosition({0, 0, -1});
                  },
                  Red},
             Case{"the higher order, though farther", [&] { green.Order = 1; }, Green},
             Case{"the front layer, though lower in order", [&] { red.Layer = Layer{1}; }, Red},
         }) {
        c.Set();
        Take();
        EXPECT_EQ(At(0, 0), c.OnTop) << c.Name;
    }
}

TEST_F(FrameOrder, AGroupCountsAsOneThing) {
    SortingGroup& group = Scenes::AddRoot<SortingGroup>("Group");
    red.Object().SetParent(&group.Object());
    red.Order = 10; // within the group only
    red.Object().SetLocalPosition({1, 0});
    // Green has order 0. It covers the group at -1, although red's own 10 is higher, because that
    // number is never compared with anything outside. At 1.5 only red reaches, which shows that it
    // is painted at all.
    group.Order = -1;
    Take();
    EXPECT_EQ(At(0.5f, 0), Green);
    EXPECT_EQ(At(1.5f, 0), Red);
}

TEST_F(FrameOrder, InACanvasTheTreeCountsUnlessALayerIsSet) {
    SceneObject& canvas = Scenes::AddRoot<Canvas>("Canvas").Object();
    Image& below = Panel(canvas, Color::Hex(Blue), {}, {400, 400});
    Image& above = Panel(canvas, Color::Hex(White), {}, {200, 200});
    below.Order = 5; // says nothing here
    Take();
    EXPECT_EQ(At(0, 0), White);
    EXPECT_EQ(At(1.5f, 0), Blue);

    above.Layer = Layer{2}; // behind the canvas now, before the board
    Take();
    EXPECT_EQ(At(0, 0), Blue);

    // Things that are no interface elements go by depth among themselves, and keep their size.
    Panel(canvas, Color::Hex(Black), {}, {600, 600});
    // Made before the green one, so by the tree alone it would be covered. It reaches 150 / 120 =
    // 1.25 units from the middle and green 2.08, so 1.4 meets green only. Being 500 nearer or
    // farther changes neither size.
    SpriteRenderer& near = Square(Red, {0, 0, -500}, 300, &canvas);
    Square(Green, {0, 0, 500}, 500, &canvas);
    Take();
    EXPECT_EQ(At(0, 0), Red);
    EXPECT_EQ(At(1.4f, 0), Green);
    near.Object().SetActive(false);
    Take();
    EXPECT_EQ(At(0, 0), Green);
}

TEST_F(FrameOrder, WhatIsSwitchedOffOnAnObjectIsNotSeenWhileTheRestIs) {
    SpriteRenderer& spare = red.Object().Add<SpriteRenderer>(); // painted after the first
    spare.Picture = Plain(Blue);
    green.Object().SetActive(false);
    Take();
    EXPECT_EQ(At(0, 0), Blue);
    // Switches off this one renderer; the object and the first renderer on it stay active.
    spare.SetEnabled(false);
    Take();
    EXPECT_EQ(At(0, 0), Red);
}

// Who takes a picture of the house with another camera doesn't get the buttons on it.
TEST_F(FrameOrder, TheInterfaceHangsBeforeTheMainCamera) {
    SceneObject& canvas = Scenes::AddRoot<Canvas>("Canvas").Object();
    Panel(canvas, Color::Hex(Blue), {}, {400, 400});
    Take();
    EXPECT_EQ(At(0, 0), Blue);
    Scenes::AddRoot<Camera>("Other"); // the younger one is the main one
    // The picture is still taken through the fixture's camera. The canvas has gone over to the new
    // main one, so the squares it covered come into sight.
    Take();
    EXPECT_EQ(At(0, 0), Green);
}

// What is hidden is not painted at all. Whatever lies how, nobody sees that.
TEST_F(FrameOrder, NobodySeesWhatIsLeftOut) {
    SceneObject& canvas = Scenes::AddRoot<Canvas>("Canvas").Object();
    SceneObject& window = canvas.AddChild<UiRect>("Window").Centre({60, 0}, {1500, 700}).Object();
    window.Add<RectMask>();
    struct Pane {
        Box Edges;
        Color Tint;
    };
    // A second, simple record of the panes in the order they are painted. The expected colours are
    // worked out from it without regard to what hides what.
    std::vector<Pane> panes;
    for (int i = 0; i < 60; ++i) {
        using EngineRandom::Real;
        Vec2 at = {Real(-700, 700), Real(-300, 300)}, size = {Real(200, 900), Real(200, 700)};
        Color tint = {Real(0, 1), Real(0, 1), Real(0, 1), i % 3 ? 1 : 0.5f};
        Panel(window, tint, at, size);
        panes.push_back({{at.X - size.X / 2, at.Y - size.Y / 2, size.X, size.Y}, tint});
    }
    Take();
    // Without anything that hides, nothing would be left out and the comparison below would prove
    // little.
    EXPECT_FALSE(ListFrame(*camera).Hiding().empty());
    for (int row = 0; row < picture.Height; ++row)
        for (int column = 0; column < picture.Width; ++column) {
            // A pixel is 12 canvas units wide and its middle lies 6 in. Taking off 960 gives the
            // distance from the middle of the canvas, and 60 more that from the window's. Column
            // 85, row 44 becomes (6, 6). Rows count downwards, canvas units upwards.
            Vec2 at = {float(column) * 12 + 6 - 960 - 60, 540 - float(row) * 12 - 6}; // in the window
            // The distance to the nearest edge of the window, negative outside. Pixels less than
            // one canvas unit from this or a pane's edge are passed over, since which side they
            // fall on is a matter of rounding.
            float ofWindow = std::min(750 - std::abs(at.X), 350 - std::abs(at.Y));
            bool isNearEdge = std::abs(ofWindow) < 1;
            Color seen = {0, 0, 0};
            for (const auto& [edges, tint] : panes) {
                Vec2 from = {at.X - edges.X, at.Y - edges.Y};
                Vec2 to = {edges.Width - from.X, edges.Height - from.Y};
                float inside = std::min({from.X, from.Y, to.X, to.Y});
                isNearEdge = isNearEdge || std::abs(inside) < 1;
                if (inside > 0 && ofWindow > 0)
                    seen = Mix(seen, tint, tint.A);
            }
            const std::uint8_t* pixel = &picture.Pixels[3 * (std::size_t(row) * picture.Width + column)];
            if (isNearEdge)
                continue;
            // Every blend on the way may round, so each channel may be up to 3 steps off.
            ASSERT_TRUE(std::abs(seen.R * 255 - pixel[0]) < 4 && std::abs(seen.G * 255 - pixel[1]) < 4 &&
                        std::abs(seen.B * 255 - pixel[2]) < 4)
                << column << ", " << row;
        }
}

// --- How it is coloured in ---

struct FrameLooks : OffScreen {};

TEST_F(FrameLooks, TintTheirPicture) {
    camera->Background = Color::Hex(0x204060);
    SetAmbientColor(Color::Hex(0x8080ff));
    struct Case {
        const char* Name;
        std::function<void(SpriteRenderer&)> Set;
        unsigned Seen;
    };
    // Worked out over the background 0x204060. Half clear is the middle between both: (0x20 +
    // 0xff) / 2 = 0x8f in red. Adding light gives 0x20 + 0xff, cut off at 0xff. A flash of a half
    // goes halfway to white, 0x40 becoming 0xa0. Grey weighs the channels, as a plain average
    // would be 0x95. Only the World look takes on the ambient colour: 0x80 of 0xff turns 0x80 into
    // 0x40.
    const Case cases[] = {
        {"plain", [](auto&) {}, 0xff8040},
        {"half clear", [](auto& square) { square.SetAlpha(0.5f); }, 0x8f6050},
        {"tinted", [](auto& square) { square.Tint = Color::Hex(0x80ff80); }, 0x808020},
        {"adds light", [](auto& square) { square.UseLook(Material::Look::Additive); }, 0xffc0a0},
        {"grey", [](auto& square) { square.UseLook(Material::Look::Grey); }, 0x9f9f9f},
        {"flashes", [](auto& square) { square.SetMaterialValue("_FlashAmount", 0.5f); }, 0xffc0a0},
        {"in the evening", [](auto& square) { square.UseLook(Material::Look::World); }, 0x804040},
        {"its material's colour", [](auto& square) { ColorIn(square, Color::Hex(Red)); }, Red},
    };
    float x = -7;
    for (const Case& c : cases) {
        c.Set(Square(0xff8040, {x, 0}, 1));
        x += 2;
    }
    Take();
    x = -7;
    for (const Case& c : cases) {
        EXPECT_TRUE(Near(At(x, 0), c.Seen)) << c.Name;
        x += 2;
    }
    // The ambient colour belongs to no object of this test, so it is put back by hand.
    SetAmbientColor({});
}

// Seen from above, as the garden is.
TEST_F(FrameLooks, LampsShineOnWhateverStandsInTheirLight) {
    const Quat down = Quat::Euler({30, 0, 0});
    camera->Object().SetRotation(down);
    // Thirty units back along its own line of sight, so the camera looks straight at the origin.
    // The squares are turned the same way and face it, which keeps At usable as if nothing were
    // tilted.
    camera->Object().SetLocalPosition(down * Vec3(0, 0, -30));
    constexpr unsigned night = 0x404080;
    SetAmbientColor(Color::Hex(night));
    auto put = [&](Vec3 at, float size, Material::Look look) -> SpriteRenderer& {
        SpriteRenderer& square = Square(White, at, size);
        square.Object().SetRotation(down);
        square.UseLook(look);
        return square;
    };
    // The pool itself keeps the Plain look and stays white at night. The World squares lie over
    // it, so what At reads at 0 and 2.5 is their colour and not the pool's.
    SpriteRenderer& pool = put({}, 6, Material::Look::Plain);
    pool.Order = -1;
    Lamp& lamp = pool.Object().Add<Lamp>();
    put({}, 1, Material::Look::World);
    put({2.5f, 0}, 1, Material::Look::World);
    put({6.5f, 0}, 1, Material::Look::World);
    // At gives 0xRRGGBB, so the shift leaves red, which is 0x40 without a lamp.
    auto red = [&](float x) { return At(x, 0) >> 16; };
    Take();
    EXPECT_GT(red(0), 0xe0u);
    EXPECT_GT(red(0), red(2.5f));
    EXPECT_GT(red(2.5f), 0x60u);
    EXPECT_TRUE(Near(At(6.5f, 0), night));
    // Spans 3 to 8 and covers the dark square at 6.5. Its near end must be lit while its far end
    // at 7.9 stays as dark as the night, so light is reckoned by place and not once for the whole
    // square.
    put({5.5f, 0}, 5, Material::Look::World).Order = 1;
    Take();
    EXPECT_GT(red(3.2f), 0x44u) << "something large reaches into the light";
    EXPECT_TRUE(Near(At(7.9f, 0), night));
    lamp.SetEnabled(false);
    Take();
    EXPECT_TRUE(Near(At(0, 0), night));
    SetAmbientColor({});
}

TEST_F(FrameLooks, WhatLiesBelowADimmedScreenIsDarker) {
    camera->Background = Color::Hex(0x204060);
    Square(0xff8040, {-4, 0}, 1);
    Square(0xff8040, {-2, 0}, 1).SetAlpha(0.5f);
    Square(0x404040, {0, 0}, 1).UseLook(Material::Look::Additive);
    Square(0xff8040, {2, 0}, 1).UseLook(Material::Look::Grey);
    SceneObject& canvas = Scenes::AddRoot<Canvas>("Canvas").Object();
    Panel(canvas, Color::Hex(0x8000ff, 0.5f), {}, {1920, 1080});
    Panel(canvas, Color::Hex(Green), {480, 0}, {60, 60}); // between two of them
    Panel(canvas, Color::Hex(Black, 0.5f), {}, {1920, 1080});
    Panel(canvas, Color::Hex(Green), {720, 0}, {60, 60});
    Take();
    // Follow x = 0: 0x404040 added to the background gives 0x6080a0, half of 0x8000ff over that
    // 0x7040d0, half black 0x382068. The green panel at 4 lies under the second veil only and is
    // halved once; the one at 6 lies over both.
    const std::pair<float, unsigned> seen[] = {{-6, 0x281058}, {-4, 0x602050}, {-2, 0x441854}, {0, 0x382068},
                                               {2, 0x482868},  {4, 0x008000},  {6, 0x00ff00}};
    for (auto [x, color] : seen)
        EXPECT_TRUE(Near(At(x, 0), color)) << x;
}

TEST_F(FrameLooks, WaterShinesBelowADimmedScreenNotOnIt) {
    camera->Background = Color::Hex(White);
    camera->ScreenEffect = {
        "ripple", {{"_Params1", {1, 1}}, {"_Drop1", {0.5f, 0.5f, 0.5f, 2}}, {"_DropStrength", {5}}}, {1}};
    SceneObject& canvas = Scenes::AddRoot<Canvas>("Canvas").Object();
    Panel(canvas, Color::Hex(Black, 0.5f), {}, {1920, 1080}).Layer = Layer::Front;
    Take();
    // The shine has to stop at white before the veil halves it. Added after the veil, it would
    // lift this above 0x80.
    EXPECT_TRUE(Near(At(-3, 3), 0x808080)) << "nothing is brighter than white";
    camera->ScreenEffect.Vectors["_DropStrength"] = {0};
    Take();
    // With no shine left, a veil laid on both before and after the effect would show as 0x40.
    EXPECT_TRUE(Near(At(-3, 3), 0x808080)) << "it is dimmed once";
}

TEST_F(FrameLooks, WhatGrowsIsAsSharpAsIfItHadNeverBeenSmall) {
    SpriteRenderer& stripes = Square(Red);
    stripes.Picture = Paint([](int column) { return column % 2 ? Red : Blue; });
    // Painted first at 3 pixels wide, then at 100. A reduced copy kept from the first picture
    // would blend the stripes. At full size x = 0.05 falls on column 50, which is blue, and 0.15
    // on column 51, which is red.
    for (float size : {0.3f, 10.0f}) {
        stripes.Object().SetLocalScale(size);
        Take();
    }
    EXPECT_TRUE(Near(At(0.05f, 0), Blue)); // a pixel for each of its own
    EXPECT_TRUE(Near(At(0.15f, 0), Red));
}

TEST_F(FrameLooks, WhereAPictureIsMissingEverybodySeesIt) {
    ExpectedErrors = 1;
    Square(White).Picture = Sprites::Get("never drawn");
    Take();
    EXPECT_EQ(At(0, 0), 0xff40ffu);
}

TEST_F(FrameLooks, AMaterialIsSharedUntilOneIsChanged) {
    auto shared = std::make_shared<Material>();
    SpriteRenderer &first = Square(Red, {-2, 0}), &second = Square(Red, {2, 0});
    first.UseMaterial(shared);
    second.UseMaterial(shared);
    // The change must stay with the first square although both hold the same material. Using the
    // shared one again drops it, and the change after that has to part them once more.
    first.SetMaterialValue("_FlashAmount", 1);
    Take();
    EXPECT_EQ(At(-2, 0), White);
    EXPECT_EQ(At(2, 0), Red);
    first.UseMaterial(shared);
    Take();
    EXPECT_EQ(At(-2, 0), Red) << "it is like the others again";
    first.SetMaterialValue("_FlashAmount", 1);
    Take();
    EXPECT_EQ(At(-2, 0), White);
    EXPECT_EQ(At(2, 0), Red);
    // Two changes one after the other: the flash must keep the black just set. Halfway from black
    // to white is 0x80 in all channels, whereas red would have given 0xff8080.
    ColorIn(first, Color::Hex(Black));
    first.SetMaterialValue("_FlashAmount", 0.5f);
    Take();
    EXPECT_TRUE(Near(At(-2, 0), 0x808080)) << "what it doesn't change stays as the others have it";
}

TEST_F(FrameLooks, CanvasGroupsFadeWhatIsBelowThem) {
    SceneObject& canvas = Scenes::AddRoot<Canvas>("Canvas").Object();
    CanvasGroup& outer = canvas.AddChild<CanvasGroup>("Outer");
    CanvasGroup& inner = outer.Object().AddChild<CanvasGroup>("Inner");
    Panel(inner.Object(), Color::Hex(White), {}, {200, 200});
    // The two multiply: 0.5 * 0.5 leaves a quarter of white over black, which is 0x40.
    outer.Alpha = inner.Alpha = 0.5f;
    Take();
    EXPECT_TRUE(Near(At(0, 0), 0x404040));
}

TEST_F(FrameLooks, APictureFlashesOnAPlainPanel) {
    SceneObject& canvas = Scenes::AddRoot<Canvas>("Canvas").Object();
    Panel(canvas, Color::Hex(Blue), {}, {400, 400});
    Image& flashing = Panel(canvas, {}, {}, {200, 200});
    flashing.Picture = Plain(Red);
    flashing.SetMaterialValue("_FlashAmount", 0.5f);
    Take();
    EXPECT_TRUE(Near(At(0, 0), 0xff8080));
    // The flash belongs to the upper image alone and must not spread to the panel painted just
    // before it.
    EXPECT_EQ(At(1.2f, 0), Blue);
}

// --- What is cut off ---

struct FrameMasks : OffScreen {
    SceneObject& canvas = Scenes::AddRoot<Canvas>("Canvas").Object();
};

TEST_F(FrameMasks, RectanglesClipWhatIsBelowThem) {
    // 120 canvas units are one unit here.
    SceneObject& outer = canvas.AddChild<UiRect>("Outer").Centre({}, {480, 480}).Object();
    SceneObject& inner = outer.AddChild<UiRect>("Inner").Centre({240, 0}, {480, 240}).Object();
    outer.Add<RectMask>();
    inner.Add<RectMask>();
    // The white panel is far larger than both windows, so only they shape it. The outer one spans
    // -2 to 2 both ways, the inner one 0 to 4 by -1 to 1, which leaves 0 to 2 by -1 to 1.
    Panel(inner, Color::Hex(White), {-240, 0}, {2000, 2000});
    Take();
    EXPECT_EQ(At(1, 0), White);
    EXPECT_EQ(At(-0.2f, 0), Black) << "left of the inner one";
    EXPECT_EQ(At(2.2f, 0), Black) << "right of the outer one";
    EXPECT_EQ(At(1, 1.2f), Black) << "above the inner one";

    // Turned about its own middle at (2, 0), the inner window covers 1 to 3 by -2 to 2, so a place
    // that was above it is now inside.
    inner.SetLocalRotation(Quat::AboutZ(90));
    Take();
    EXPECT_EQ(At(1.5f, 1.8f), White) << "it turns along";

    // Its middle lies at -2.83, outside the outer window, but half the diagonal is 1.18, so the
    // corner comes as far as -1.65. Leaving it out because of its middle would be wrong.
    Panel(outer, Color::Hex(Red), {-340, 0}, {200, 200}).Object().SetLocalRotation(Quat::AboutZ(45));
    Take();
    EXPECT_EQ(At(-1.9f, 0), Red) << "one corner reaches in";
    EXPECT_EQ(At(-2.1f, 0), Black);
}

TEST_F(FrameMasks, HolesShowWhatLiesBelowTheirCanvas) {
    Square(Green, {}, 9);
    Square(Red, {}, 9); // hides the other
    Image& dimmer = Panel(canvas, {0, 0, 1, 0.5f}, {}, {1080, 1080});
    dimmer.HasHoles = true;
    SpriteMask& hole = canvas.AddChild<SpriteMask>("Hole");
    hole.Picture = Sprites::Get("ui/spot");
    hole.Object().SetLocalScale(240); // two units wide
    SceneObject& other = Scenes::AddRoot<Canvas>("Other").Object();
    SpriteMask& strange = other.AddChild<SpriteMask>("Hole");
    strange.Picture = Plain(White);
    // Reaches 4.17 units to each side. If holes worked across canvases, the dimmer would be open
    // at 3, too.
    strange.Object().SetLocalScale(1000);
    Take();
    EXPECT_TRUE(Near(At(0, 0), Red));
    // The corner of the hole's box lies 1.27 from its middle, beyond the radius of 1, so the
    // dimmer still covers it: half red and half blue.
    EXPECT_TRUE(Near(At(0.9f, 0.9f), 0x800080)) << "the hole is round";
    EXPECT_TRUE(Near(At(3, 0), 0x800080));

    hole.Object().SetActive(false);
    Take();
    EXPECT_TRUE(Near(At(0, 0), 0x800080));
}

// --- Shapes of pictures ---

struct LargePictures : OffScreen {
    LargePictures() : OffScreen(640, 360) {}
};

// Of what is large, only the pieces where something is drawn are painted.
TEST_F(LargePictures, AreWholeThoughPaintedInPieces) {
    for (const char* name : {"guests/visitor-7", "world/tree", "block/hose-3"}) {
        Sprite whole = *Sprites::Get(name);
        ASSERT_FALSE(whole.Inked.empty()) << name;
        // Without these two the copy is painted in one piece, as the measure for the one painted
        // in pieces. The renderer points to this local copy, so its picture must be set back
        // before the pass ends.
        whole.Inked.clear();
        whole.Solid = {};
        SpriteRenderer& sprite = Square(Red, {}, 800 / whole.Height);
        // Drawn 8 units high and shifted by the pivot's distance from the middle: with a pivot at
        // the bottom it moves 4 down and fills -4 to 4.
        sprite.Object().SetLocalPosition(Vec2{whole.Pivot.X - 0.5f, whole.Pivot.Y - 0.5f} * 8);
        sprite.Picture = &whole;
        Take();
        const PixelImage expected = picture;
        sprite.Picture = Sprites::Get(name);
        Take();
        for (std::size_t i = 0; i < picture.Pixels.size(); ++i)
            ASSERT_NEAR(picture.Pixels[i], expected.Pixels[i], 8)
                << name << " at " << i / 3 % 640 << ", " << i / 3 / 640;
        sprite.Object().Destroy();
        Engine::Frame();
    }
}

struct FrameShapes : FrameMasks { // drawn small, so that edges are soft
    // Red at the left and blue at the right, 25 of 100 pixels each, white between.
    const Sprite* Striped() {
        // Painted into the member, because images keep only a pointer to it; a second call changes
        // the picture of everyone who uses it.
        striped = *Paint([](int x) { return x < 25 ? Red : x < 75 ? White : Blue; });
        striped.Border = {25, 0, 25, 0};
        return &striped;
    }
    Sprite striped;
};

TEST_F(FrameShapes, KeepBordersRepeatOrFill) {
    struct Case {
        Image::Mode Shape;
        float Fill;
        Vec2 At; // from the middle of an image of 4 × 2 units
        unsigned Seen;
    };
    using Mode = Image::Mode;
    Image& image = Panel(canvas, {}, {}, {480, 240});
    image.Picture = Striped();
    // Stretched plainly, red fills a quarter of the 4 units, up to -1; sliced, it keeps its 25
    // canvas units and ends at -1.79. Tiled copies are 100 units wide, so the second starts at
    // -1.17. Squeezed into half the width, -0.1 would be blue instead of white. A radial fill of
    // 0.3 is 108 degrees clockwise from the top: (0.9, -0.1) lies at about 96, (0.5, -0.8) at
    // about 148.
    for (const Case& c : {
             Case{Mode::Plain, 1, {-1.25f, 0}, Red}, // a quarter of the width
             {Mode::Sliced, 1, {-1.95f, 0}, Red},    // 25 canvas units
             {Mode::Sliced, 1, {-1.15f, 0}, White},
             {Mode::Sliced, 1, {1.95f, 0}, Blue},
             {Mode::Tiled, 1, {-1.1f, 0}, Red}, // the second copy begins
             {Mode::Beams, 1, {1.8f, 0}, Blue},
             {Mode::Beams, 1, {1.8f, 0.25f}, Black},      // between two of them
             {Mode::Horizontal, 0.5f, {-0.1f, 0}, White}, // cut off, not squeezed
             {Mode::Horizontal, 0.5f, {0.1f, 0}, Black},
             {Mode::Horizontal, 1.5f, {2.2f, 0}, Black}, // more than full is full
             {Mode::Vertical, 0.5f, {0, -0.1f}, White},
             {Mode::Vertical, 0.5f, {0, 0.1f}, Black},
             {Mode::Radial, 0.3f, {0.5f, 0.5f}, White},
             {Mode::Radial, 0.3f, {0.9f, -0.1f}, White},
             {Mode::Radial, 0.3f, {0.5f, -0.8f}, Black},
             {Mode::Radial, 0.3f, {-0.5f, 0.5f}, Black},
         }) {
        image.Shape = c.Shape;
        image.Fill = c.Fill;
        Take();
        EXPECT_TRUE(Near(At(c.At.X, c.At.Y), c.Seen, 60))
            << int(c.Shape) << " at " << c.At.X << ", " << c.At.Y;
    }
    image.Shape = Mode::Plain;
    // The picture is square, so in 4 by 2 units it becomes 2 by 2 in the middle, and its red
    // quarter runs from -1 to -0.5.
    image.KeepAspect = true; // as high as there is room, and no wider than it was drawn
    Take();
    EXPECT_TRUE(Near(At(-1.5f, 0), Black));
    EXPECT_TRUE(Near(At(-0.8f, 0.8f), Red, 60));

    image.KeepAspect = false;
    image.Shape = Mode::Sliced;
    image.Object().Rect()->SetSize({70, 240}); // less than both borders
    Take();
    EXPECT_TRUE(Near(At(-0.15f, 0), Red, 60));
    EXPECT_TRUE(Near(At(0.15f, 0), Blue, 60));

    image.Object().Rect()->SetSize({480, 240});
    image.Picture = nullptr; // a plain bar fills, too
    image.Shape = Mode::Horizontal;
    image.Fill = 0.5f;
    Take();
    EXPECT_EQ(At(-0.5f, 0), White);
    EXPECT_EQ(At(0.5f, 0), Black);
}

// Squeezed, an edge that is shorter than drawn would be smeared.
TEST_F(FrameShapes, ShortEdgesAreCut) {
    striped = *Paint([](int x) { return x < 25 || x >= 75 ? Red : x < 40 || x >= 60 ? Green : White; });
    striped.Border = {25, 25, 25, 25};
    Image& image = Panel(canvas, {}, {}, {74, 240}); // 24 are left between the borders
    image.Picture = &striped;
    image.Shape = Image::Mode::Sliced;
    Take();
    // Of the 50 columns between the borders the 24 in the middle are kept, 38 to 62. x = -0.07 is
    // 8.4 units left of the middle, column 41.6, which is white. Squeezed, it would show column
    // 32.5, which is green.
    EXPECT_TRUE(Near(At(-0.07f, 0.95f), White, 60));
    EXPECT_TRUE(Near(At(0.07f, -0.95f), White, 60));
    EXPECT_TRUE(Near(At(-0.2f, 0.95f), Red, 60));
    // The inside is squeezed instead: 10.8 units left of the middle is 22.5 columns there, so
    // column 27.5.
    EXPECT_TRUE(Near(At(-0.09f, 0), Green, 60)) << "what fills it keeps its whole run of colours";
}

TEST_F(FrameShapes, SpritesStretchAndFlip) {
    SpriteRenderer& sprite = Square(White, {}, 1);
    sprite.Picture = Striped();
    sprite.Shape = SpriteRenderer::Mode::Sliced;
    sprite.Size = {6, 2};
    sprite.FlipX = true;
    Take();
    // The borders change sides with the flip but keep their 0.25 units: blue ends at -2.75.
    // Stretched plainly it would reach -1.5 and cover the place checked next.
    EXPECT_TRUE(Near(At(-2.95f, 0), Blue, 60));
    EXPECT_TRUE(Near(At(-2.05f, 0), White, 60));
    EXPECT_TRUE(Near(At(2.95f, 0.85f), Red, 60));
    sprite.Size = {}; // as large as it was drawn
    Take();
    EXPECT_TRUE(Near(At(-0.4f, 0), Blue, 60));
    EXPECT_EQ(At(-0.6f, 0), Black);
}

// --- The world ---

TEST_F(FrameMasks, CardsGetSmallerWithTheirDistance) {
    camera->Orthographic = false;
    camera->FieldOfView = 90; // at a distance of 10 it sees 20 units from top to bottom
    camera->Object().SetLocalPosition({400, 0, 385});
    Square(Red, {400, 0, 395}, 8);
    Square(Green, {400, 0, 415}, 8); // farther, so it is behind, and a third as large
    // The canvas hangs before the camera and fills the picture all the same.
    Panel(canvas, Color::Hex(Blue), {-910, 490}, {100, 100});
    Take();
    // Ten units away, 4 of the 10 units above the middle are 0.4 of half the picture: 0.4 * 4.5 =
    // 1.8. Green, 30 away, reaches only 0.6 and stays hidden behind red.
    EXPECT_EQ(At(1.7f, 0), Red);
    EXPECT_EQ(At(1.9f, 0), Black);
    EXPECT_EQ(At(-7.9f, 4.4f), Blue);
    EXPECT_EQ(At(-7, 4.4f), Black);

    camera->Orthographic = true; // as in the level that comes next
    Take();
    // Without perspective the distance no longer counts and the square has its full 4 units to
    // each side.
    EXPECT_EQ(At(3.9f, 0), Red);
}

struct NarrowWindow : OffScreen {
    NarrowWindow() : OffScreen(120, 90) {}
};

TEST_F(NarrowWindow, TheCanvasFillsItToo) {
    SceneObject& canvas = Scenes::AddRoot<Canvas>("Canvas").Object();
    Image& frame = Panel(canvas, Color::Hex(Blue), {}, {});
    frame.Object().Rect()->Stretch();
    Image& middle = Panel(canvas, Color::Hex(Red), {}, {});
    middle.Object().Rect()->Stretch(200, 200, 200, 200);
    Take();
    // At 120 by 90 pixels the view is 12 by 9 units, so these places lie just inside two opposite
    // corners.
    EXPECT_EQ(At(-5.9f, 4.4f), Blue);
    EXPECT_EQ(At(5.9f, -4.4f), Blue);
    EXPECT_EQ(At(0, 0), Red);
}

struct UprightWindow : OffScreen {
    UprightWindow() : OffScreen(60, 90) {}
};

TEST_F(UprightWindow, NothingIsSqueezed) {
    Square(Red);
    SceneObject& canvas = Scenes::AddRoot<Canvas>("Canvas").Object();
    Panel(canvas, Color::Hex(Blue), {}, {}).Object().Rect()->Hang({0, 0}, {1, 0}, {0, 0}, {0, 200});
    Take();
    for (float side : {-1.0f, 1.0f}) {
        // The edge should lie at 1 in all four directions; 0.85 and 1.15 enclose it, so squeezing
        // one direction noticeably fails.
        EXPECT_EQ(At(0.85f * side, 0), Red);
        EXPECT_EQ(At(1.15f * side, 0), Black);
        EXPECT_EQ(At(0, 0.85f * side), Red);
        EXPECT_EQ(At(0, 1.15f * side), Black);
    }
}

// A triangle that stands far from its object's place, given either way round, on a lawn.
TEST_F(FrameShapes, PavingHidesNothingBesideIt) {
    camera->Object().SetLocalRotation(Quat::Euler({90, 0, 0})); // from above
    camera->Object().SetLocalPosition({0, 10, 0});
    GroundRenderer& lawn = Scenes::AddRoot<GroundRenderer>("Lawn");
    lawn.Points = {{-8, -5}, {-8, 5}, {8, 5}, {8, -5}};
    lawn.Picture = Plain(Green);
    GroundRenderer& terrace = Scenes::AddRoot<GroundRenderer>("Terrace");
    terrace.Object().SetLocalPosition({-50, 0, -50});
    terrace.Picture = Plain(Red);
    terrace.Order = 1;
    for (bool turned : {false, true}) {
        // With the object's place added, the corners are (-7, -4), (6, 4) and (7, -4). Swapping
        // two of them only reverses the way round.
        terrace.Points = {{43, 46}, {56, 54}, {57, 46}};
        if (turned)
            std::swap(terrace.Points[0], terrace.Points[2]);
        Take();
        EXPECT_EQ(At(5, 0), Red);
        // Pure red and pure green both add up to 255, and so, nearly, does a mixture at their
        // edge. Where the lawn was wrongly left out, the black background gives 0.
        for (std::size_t i = 0; i < picture.Pixels.size(); i += 3)
            ASSERT_GE(picture.Pixels[i] + picture.Pixels[i + 1], 200)
                << "a hole at " << i / 3 % 160 << ", " << i / 3 / 160;
    }
}

TEST_F(FrameShapes, GroundIsPlainOrPaved) {
    camera->Object().SetLocalRotation(Quat::Euler({90, 0, 0})); // from above
    camera->Object().SetLocalPosition({0, 10, 0});
    GroundRenderer& ground = Scenes::AddRoot<GroundRenderer>("Ground");
    ground.Points = {{-3, -3}, {-3, 3}, {3, 3}, {3, 1}, {-1, 1}, {-1, -3}}; // an L
    ground.Tint = Color::Hex(Green);
    Take();
    EXPECT_EQ(At(-2, -2), Green);
    EXPECT_EQ(At(2, 2), Green);
    // Lies in the notch of the L, where filling the outline as if it had no dent would paint
    // green.
    EXPECT_EQ(At(1, -1), Black);

    ground.Tint = {};
    ground.Picture = Striped();
    ground.PictureWidth = 2;
    Take();
    // The paving is counted from X = 0 and not from the ground's corner at -3: -1.8 is 0.2 past
    // the start of a copy 2 units wide, so red. From the corner it would be white.
    EXPECT_EQ(At(-1.8f, -2), Red);
    EXPECT_EQ(At(0.2f, 2), Red);
    EXPECT_EQ(At(1, 2), White);
}

// Wherever it begins, and however small its pieces are.
TEST_F(FrameShapes, PavingGoesOnWithoutABreak) {
    camera->Object().SetLocalRotation(Quat::Euler({90, 0, 0})); // from above
    camera->Object().SetLocalPosition({0, 10, 0});
    const unsigned colours[] = {Red, Green, Blue, White};
    GroundRenderer& ground = Scenes::AddRoot<GroundRenderer>("Ground");
    ground.Picture = Paint([&](int column) { return colours[column / 25]; });
    for (bool lit : {false, true}) {
        if (lit) // which changes nothing but how it is cut up
            SetGroundLight({{}, {{{0, 0}, {20, 20}, {1, 1, 1}}}});
        for (float width : {4.0f, 8.0f}) {
            ground.PictureWidth = width;
            ground.Points = {{-7.5f, -3.5f}, {-7.5f, 3.5f}, {6.5f, 3.5f}, {6.5f, -3.5f}};
            Take();
            // Every place checked is a quarter of a unit away from the ground's edges and from any
            // change of stripe, so neither soft edges nor rounding decide the colour. The
            // outermost ones lie outside.
            for (float x = -7.75f; x < 7; x += 0.5f)
                for (float y : {-3.75f, -3.25f, -0.25f, 0.25f, 3.25f, 3.75f}) {
                    const bool inside = x > -7.5f && x < 6.5f && std::abs(y) < 3.5f;
                    // Rounding down and keeping two bits also works left of zero: with a width of
                    // 4, x = -7.25 gives -8, and -8 & 3 is 0, red again.
                    const int column = int(std::floor(x / width * 4)) & 3;
                    EXPECT_TRUE(Near(At(x, y), inside ? colours[column] : Black))
                        << x << ", " << y << ", " << width << (lit ? " wide, lit" : " wide");
                }
        }
    }
    SetGroundLight({});
}

// In a garden it comes in hundreds of pieces, one for each change of the light.
TEST_F(FrameShapes, GroundHidesWhatLiesBelowItAsAWhole) {
    camera->Orthographic = false;
    camera->FieldOfView = 60;
    camera->Object().SetLocalRotation(Quat::Euler({50, 0, 0}));
    camera->Object().SetLocalPosition({0, 30, -30});
    SetGroundLight({{}, {{{0, 0}, {30, 30}, {0.8f, 0.9f, 1}}}});
    for (const Sprite* paving : {Plain(Red), Plain(Blue)}) {
        GroundRenderer& ground = Scenes::AddRoot<GroundRenderer>("Ground");
        ground.Points = {{-200, -200}, {-200, 200}, {200, 200}, {200, 10}, {5, 0}, {200, -200}};
        ground.Picture = paving;
    }
    Take();
    // Put back before the checks below, because a failing ASSERT leaves the test at once.
    SetGroundLight({});
    EXPECT_GT(ListFrame(*camera).HidingShapes(), 0);
    // Few shapes for two large grounds: the pieces they are cut into must not each count as one.
    EXPECT_LT(ListFrame(*camera).HidingShapes(), 5);
    for (std::size_t i = 0; i < picture.Pixels.size(); i += 3)
        ASSERT_EQ(picture.Pixels[i], 0) << "at " << i / 3 % 160 << ", " << i / 3 / 160;
    // An empty picture has no red either, so the upper ground has to be seen. The light leaves
    // blue at its full strength.
    EXPECT_GT(At(-3, 0) & 255, 200u);
}

// Wherever the player looks, though most of it lies outside of the picture and is left out.
TEST_F(FrameShapes, ALargeGroundIsThereUpToTheEdgesOfThePicture) {
    camera->Orthographic = false;
    camera->FieldOfView = 30;
    camera->Object().SetLocalRotation(Quat::Euler({50, 0, 0}));
    GroundRenderer& ground = Scenes::AddRoot<GroundRenderer>("Ground");
    ground.Points = {{-100, -100}, {-100, 100}, {100, 100}, {100, -100}};
    for (const Sprite* paving : {static_cast<const Sprite*>(nullptr), Plain(White)}) {
        ground.Picture = paving;
        for (float x : {-70.0f, 0.0f, 70.0f})
            for (float z : {-70.0f, 0.0f, 70.0f}) {
                // From 30 up, looking down at 50 degrees, the line of sight meets the ground 25
                // ahead, so at about (x, z). The upper edge of the picture looks down at 35
                // degrees and meets it some 18 farther: for 70 that is 88, still on the ground.
                camera->Object().SetLocalPosition({x, 30, z - 25});
                Take();
                EXPECT_EQ(std::ranges::count(picture.Pixels, 255), std::ssize(picture.Pixels))
                    << x << ", " << z << (paving ? " paved" : " plain");
            }
    }
}

// --- After the frame ---

TEST_F(FrameLooks, WithoutItsEffectAPictureStaysAsItIs) {
    Square(White);
    Take();
    const PixelImage still = picture;
    camera->ScreenEffect.Shader = "no such effect";
    ExpectedErrors = 1;
    Take();
    EXPECT_EQ(picture.Pixels, still.Pixels);

    // A designer's mistake in one is named, once.
    EngineOptions options = Engine::Options();
    options.AssetFolder = options.DataFolder + "/assets";
    std::filesystem::create_directories(options.AssetFolder + "/effects");
    // Returns two numbers where three are declared, so it can't be compiled. The stream is a
    // temporary and closes at the end of the statement, before the engine opens the folder.
    std::ofstream(options.AssetFolder + "/effects/broken.glsl") << "vec3 Effect(vec2 at) { return at; }";
    Engine::Open(options);
    // The fixture's pointer has to name a camera made after the engine was opened again, since
    // Take works with it.
    camera = &Scenes::AddRoot<Camera>("Camera");
    camera->ScreenEffect.Shader = "broken";
    // One for the missing effect above and one for this; the second picture must not report it
    // again.
    ExpectedErrors = 2;
    Take();
    Take();
    EXPECT_NE(Log::Recent().back().find("shader"), std::string::npos) << Log::Recent().back();
}

TEST_F(FrameLooks, ACameraThatIsOffCanTakeAPicture) {
    Camera& idle = Scenes::AddRoot<Camera>("Idle");
    idle.Object().SetLocalPosition({100, 5, -10});
    EXPECT_EQ(Camera::Main(), &idle);
    idle.SetEnabled(false);
    EXPECT_EQ(Camera::Main(), camera) << "the one before it takes over again";
    Square(Red, {100, 7.5f}, 5);
    Square(Blue, {100, 2.5f}, 5);
    SceneObject& canvas = Scenes::AddRoot<Canvas>("Canvas").Object();
    canvas.SetPosition({100, 5, 0}); // hangs before the main camera only
    Panel(canvas, {}, {}, {2000, 2000});
    SceneObject& sign = Scenes::AddRoot<Canvas>("Sign").Object();
    sign.Get<Canvas>()->InScene = true; // stands before any camera
    sign.SetPosition({102, 5, 0});
    Panel(sign, Color::Hex(Green), {}, {1, 1});
    Engine::Frame();
    // Given in shares of the picture: 0.1 of 160 is 16 columns, 0.5 of 90 is 45 rows. It shows X
    // from 100 to 101.6 and Y from 2.75 to 7.25, half red and half blue. The first byte is red's,
    // the last one blue's.
    PixelImage part = Capture(idle, {0.5f, 0.25f, 0.1f, 0.5f});
    ASSERT_EQ(part.Width, 16);
    ASSERT_EQ(part.Height, 45);
    EXPECT_EQ(part.Pixels.front(), 255) << "red above";
    EXPECT_EQ(part.Pixels.back(), 255) << "blue below";
    EXPECT_TRUE(Capture(idle, {0.5f, 0.5f, 0, 0.5f}).Empty());
    // In the scene the sign's size counts in plain units, so it spans 101.5 to 102.5. This cut
    // begins at 92 + 0.61 * 16 = 101.76, well inside it.
    part = Capture(idle, {0.61f, 0.49f, 0.02f, 0.02f});
    EXPECT_EQ(part.Pixels.at(1), 255) << "the sign is green";
}

using WithoutGraphics = EngineTest;

TEST_F(WithoutGraphics, TheGameGoesOn) {
    Camera& camera = Scenes::AddRoot<Camera>("Camera");
    Label& label = Scenes::AddRoot<Label>("Label");
    label.SetText("Hello");
    EXPECT_TRUE(Engine::Frame());
    EXPECT_TRUE(Capture(camera, {0, 0, 1, 1}).Empty());
    // Text is measured without a window, so whatever is laid out by it still works.
    EXPECT_GT(label.TextSize().X, 50);
}

// --- And touched ---

// Whatever lies how: the finger meets what the eye sees.
TEST_F(FrameMasks, WhatIsSeenOnTopIsTouchedFirst) {
    using EngineRandom::Below, EngineRandom::Real;
    std::map<const SceneObject*, unsigned> colors;
    auto newColor = [&](const SceneObject& object) {
        // Counts in base 4, one digit per channel in steps of 85: the sixth object gets 170, 85,
        // 0. Two objects so differ by at least 85 somewhere. It begins at 1, as 0 is the black of
        // the background, and has room for 63.
        const unsigned count = unsigned(colors.size()) + 1;
        return colors[&object] = (count % 4 * 85) << 16 | (count / 4 % 4 * 85) << 8 | count / 16 * 85;
    };
    SceneObject& later = Scenes::AddRoot<Canvas>("Later").Object();
    later.Get<Canvas>()->Order = -1; // behind the other one, though it comes later
    SceneObject& own = canvas.AddChild<Canvas>("Own").Object();
    own.Get<Canvas>()->OwnOrder = true;
    own.Get<Canvas>()->Order = 3;
    for (int round = 0; round < 6; ++round) {
        // Puts the nested canvas before or behind the rest in turn.
        own.Get<Canvas>()->Order = round % 2 ? 3 : -3;
        std::vector<Ref<SceneObject>> made;
        for (int i = 0; i < 24; ++i) {
            SceneObject* parent = i < 6 ? nullptr : i % 4 == 0 ? &own : i % 4 == 1 ? &later : &canvas;
            // Each pass adds exactly one object, so this is the one made two passes earlier. About
            // half of the later panes end up inside another, where its turn and its mask apply to
            // them as well.
            if (i > 12 && Below(2) && made[std::size_t(i) - 2]->Rect())
                parent = made[std::size_t(i) - 2].Get();
            if (!parent) {
                SpriteRenderer& sprite = Square(0, {Real(-7, 7), Real(-4, 4), Real(-3, 3)}, Real(2, 5));
                sprite.Picture = Plain(newColor(sprite.Object()));
                sprite.Object().Add<Collider>().Size = {1, 1};
                made.push_back(sprite.Object());
                continue;
            }
            Image& pane =
                Panel(*parent, {}, {Real(-600, 600), Real(-350, 350)}, {Real(200, 700), Real(200, 600)});
            pane.Tint = Color::Hex(newColor(pane.Object()));
            pane.Object().SetLocalRotation(Quat::AboutZ(Real(-30, 30)));
            if (!Below(4))
                pane.Object().Add<RectMask>();
            if (i % 7 == 6) {
                pane.Layer = Layer::Interface;
                // 4 to 6 either way, so beyond the 3 of the nested canvas on both sides.
                pane.Order = (Below(2) ? 1 : -1) * (4 + Below(3));
            }
            made.push_back(pane.Object());
        }
        Take();
        int touched = 0;
        for (int y = 3; y < picture.Height - 3; y += 6)
            for (int x = 3; x < picture.Width - 3; x += 6) {
                auto colorAt = [&](int right, int up) {
                    return At((float(x + right) + 0.5f) / 10 - 8, (float(y + up) + 0.5f) / 10 - 4.5f);
                };
                const unsigned seen = colorAt(0, 0);
                // Compares only where the colour is the same two pixels away on all four sides;
                // right at an edge, painting and touching may round differently.
                if (colorAt(2, 0) != seen || colorAt(-2, 0) != seen || colorAt(0, 2) != seen ||
                    colorAt(0, -2) != seen)
                    continue; // an edge is near
                const std::vector<SceneObject*> hits = Input::HitsAt({float(x) + 0.5f, float(y) + 0.5f});
                // Only the first hit counts, as the topmost. No hit at all must mean bare
                // background.
                ASSERT_TRUE(Near(seen, hits.empty() ? Black : colors.at(hits.front())))
                    << "round " << round << " at " << x << ", " << y;
                touched += !hits.empty();
            }
        // Of the 26 by 14 places tried, enough must have met something, or a round with hardly any
        // hits would pass.
        EXPECT_GT(touched, 100);
        for (const Ref<SceneObject>& object : made)
            if (object)
                object->Destroy();
        Frames();
        // Starts the colours over. Six rounds of 24 objects would need more than the 63 there are,
        // and new objects may get the addresses of old ones.
        colors.clear();
    }
}
