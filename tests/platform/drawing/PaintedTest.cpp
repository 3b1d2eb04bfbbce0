/*
 * Draws scenes with many kinds of renderer and setting and compares the results with kept
 * pictures. A test fills the scene through Put(), Sheet() and Panel(), then calls Compare(), which
 * runs one more frame, takes the picture and hands it over; frames run before that count too, for
 * whatever moves. Positions, sizes and the number of frames are therefore part of what is
 * compared. Two further groups check the files that a running game writes as shots, and whether
 * pictures are said to be empty where they show nothing.
 */
#include "base/Clock.h"
#include "platform/EmptyParts.h"
#include "platform/GroundLight.h"
#include "platform/Lamp.h"
#include "platform/Tween.h"
#include "platform/drawing/Texture.h"
#include "platform/services/TestNotice.h"
#include "tests/KeptPicture.h"
#include "tests/platform/drawing/OffScreen.h"

using namespace ORVO;

// What the engine can draw, side by side, as pictures in `painted/`. Look at them.
struct Painted : OffScreen {
    // 270 pixels for the same 9 units make 30 pixels to a unit, three times as many as in the
    // default picture.
    Painted() : OffScreen(480, 270) {
        camera->Background = Color::Hex(0x6a8caf);
        PictureTexture::FitAtlas(1080); // whatever was drawn before
    }
    ~Painted() override {
        // Both lights are set for the whole program rather than for a scene, so they would shine
        // into the next test.
        SetAmbientColor({});
        SetGroundLight({});
    }

    // Another colour in each corner and on each edge, so that whatever is turned, cut or squeezed shows.
    const Sprite* Card() {
        if (card.Page)
            return &card;
        PixelImage pixels = {60, 40, {}};
        for (int y = 0; y < 40; ++y)
            for (int x = 0; x < 60; ++x) {
                // Bands of 12 columns and 10 rows, the same widths as the Border set below. The
                // corners are asked for first, because the tests for a whole edge further down
                // would take them as well.
                const bool left = x < 12, right = x >= 48, upper = y < 10, lower = y >= 30;
                const unsigned rgb = left && upper     ? 0xe03030
                                     : right && upper  ? 0x30b040
                                     : left && lower   ? 0x3050e0
                                     : right && lower  ? 0xe0c020
                                     : upper || lower  ? 0xf0f0f0
                                     : left || right   ? 0x404040
                                     : (x + y) % 8 < 4 ? 0xd08050
                                                       : 0xa06040;
                for (int shift : {16, 8, 0})
                    pixels.Pixels.push_back(std::uint8_t(rgb >> shift));
            }
        own = MakeSprite(pixels);
        // MakeSprite() gives a sprite that can't be changed, so the border goes into a copy. The
        // copy is what gets drawn, while own is kept to be freed; it isn't in the base class's
        // list, which is why TearDown() does that.
        card = *own;
        card.Border = {12, 10, 12, 10};
        return &card;
    }
    void TearDown() override {
        if (own)
            FreeSprite(own);
    }

    SpriteRenderer& Put(Vec3 at, const Sprite* picture = nullptr) {
        SpriteRenderer& sprite = Scenes::AddRoot<SpriteRenderer>("Picture");
        sprite.Picture = picture ? picture : Card();
        sprite.Object().SetLocalPosition(at);
        // At 100 pixels to a unit the card is 0.6 × 0.4, so it is drawn 1.2 × 0.8 units large.
        sprite.Object().SetLocalScale(2);
        return sprite;
    }
    // Makes a new canvas with each call, so a test that wants several things on one has to keep
    // the result.
    SceneObject& Sheet() { return Scenes::AddRoot<Canvas>("Canvas").Object(); }

    void Compare() {
        Take();
        ComparePicture("painted", picture);
    }

private:
    const Sprite* own = nullptr;
    Sprite card;
};

TEST_F(Painted, PicturesInEachLook) {
    SetAmbientColor(Color::Hex(0x8080ff));
    Sprites::HideLoading(true); // only a player's window goes without them
    // The place in this list decides the column: entry 0 stands at x = -7, entry 10 at -7 + 1.4 ×
    // 10 = 7. A new entry would go beyond the edge on the right, and one put in between moves
    // those after it.
    const std::function<void(SpriteRenderer&)> ways[] = {
        [](auto&) {},
        [](auto& sprite) { sprite.FlipX = true; },
        [](auto& sprite) { sprite.FlipY = true; },
        [](auto& sprite) { sprite.Object().SetLocalRotation(Quat::AboutZ(30)); },
        [](auto& sprite) { sprite.Tint = Color::Hex(0x60ff60); },
        [](auto& sprite) { sprite.SetAlpha(0.4f); },
        [](auto& sprite) { sprite.UseLook(Material::Look::Additive); },
        [](auto& sprite) { sprite.UseLook(Material::Look::Grey); },
        [](auto& sprite) { sprite.UseLook(Material::Look::World); },
        [](auto& sprite) { sprite.SetMaterialValue("_FlashAmount", 0.6f); },
        [](auto& sprite) { ColorIn(sprite, Color::Hex(0xff8080)); },
    };
    // Each with a plain one after it, which must not take anything over.
    for (int i = 0; i < int(std::size(ways)); ++i) {
        const float x = -7 + 1.4f * float(i);
        ways[i](Put({x, 3.7f}));
        Put({x, 2.7f});
        ways[i](Put({x, 1.6f}, Sprites::Get("piece/red")));
    }
    // Four cards at -6.5, -2.9, 0.7 and 4.3, two for each shape. The wide ones are mirrored as
    // well, so that flipping is seen together with slicing and tiling.
    float x = -6.5f;
    for (auto shape : {SpriteRenderer::Mode::Sliced, SpriteRenderer::Mode::Tiled})
        for (Vec2 size : {Vec2{1.5f, 0.6f}, {0.8f, 0.9f}}) {
            SpriteRenderer& sprite = Put({x, -0.2f});
            sprite.Shape = shape;
            sprite.Size = size;
            sprite.FlipX = size.X > 1;
            x += 3.6f;
        }
    SceneObject& canvas = Sheet();
    // One column for each of the seven modes, taken by number. The upper row has upright rooms for
    // a picture that is wider than high, so that KeepAspect matters; the lower one stretches the
    // picture and fills less of it.
    for (int shape = 0; shape < 7; ++shape)
        for (int row = 0; row < 2; ++row) {
            Image& image = Panel(canvas, {}, {-840 + 260.0f * float(shape), row ? -450.f : -250.f},
                                 {row ? 210.f : 90.f, row ? 110.f : 160.f});
            image.Picture = Card();
            image.Shape = Image::Mode(shape);
            image.Fill = row ? 0.4f : 0.8f;
            image.KeepAspect = !row;
        }
    Compare();
}

// Of what is large, nothing is painted that nobody sees.
TEST_F(Painted, LargePicturesInEachShape) {
    SceneObject& canvas = Sheet();
    Panel(canvas, {}, {}, {1900, 1060}).Picture = Sprites::Get("ui/panel");
    // Four in the upper row and three in the lower. Odd numbers get the card with its border, even
    // ones the ribbon.
    for (int shape = 0; shape < 7; ++shape) {
        Image& image =
            Panel(canvas, {}, {-660 + 440 * float(shape % 4), shape < 4 ? 250.f : -250.f}, {400, 440});
        image.Picture = shape % 2 ? Card() : Sprites::Get("ui/ribbon");
        image.Shape = Image::Mode(shape);
        image.Fill = 0.7f;
        if (shape == 2)
            image.SetAlpha(0.6f);
    }
    // Takes the eighth place, -660 + 440 × 3 = 660 in the lower row. It fills 0.35, less than half
    // a turn, where the loop has 0.7.
    Image& clock = Panel(canvas, {}, {660, -250}, {400, 440});
    clock.Picture = Card();
    clock.Shape = Image::Mode::Radial;
    clock.Fill = 0.35f;
    Compare();
}

TEST_F(Painted, LettersInEachLook) {
    SceneObject& canvas = Sheet();
    // Returns the label, so that a line below can change one more property of it before anything
    // is drawn. Texts go in as localised ones, or the tags in them would be shown as letters.
    auto write = [&](Vec2 at, Vec2 room, const char* look, float size, const char* text) -> Label& {
        Label& label = canvas.AddChild<Label>("Words");
        label.Object().Rect()->Centre(at, room);
        label.SetLook(look);
        label.Size = size;
        label.SetLocalised(text);
        return label;
    };
    write({-640, 430}, {600, 180}, "plain", 120, "Garden");
    write({0, 430}, {600, 180}, "gold", 120, "Party!");
    write({640, 430}, {600, 180}, "white-green", 120, "Play").SetAlpha(0.5f);
    write({-640, 250}, {600, 160}, "white", 100, "Ж שלום さ");
    write({0, 250}, {600, 160}, "plain", 70, "<b>bold</b> <color=#e02020>red</color> <size=160%>big</size>");
    write({640, 250}, {600, 160}, "white", 110, "sunset").BottomTint = Color::Hex(0xe02020);
    write({-640, 20}, {500, 260}, "plain", 60, "Left and up, over more than a single line").Align = {0, 1};
    write({0, 20}, {500, 260}, "plain", 60, "Right and down, over more than one").Align = {1, 0};
    Label& small = write({640, 20}, {400, 200}, "title", 200, "What has to shrink does");
    small.Shrinks = true;
    // Five characters are let through, so the picture shows "Typed" and leaves out the rest.
    write({-640, -200}, {500, 130}, "white-blue", 100, "Typed out").MostCharacters = 5;
    write({0, -200}, {600, 130}, "white-red", 100, "Tinted").Tint = Color::Hex(0xffe020);
    write({640, -200}, {600, 130}, "white-pink", 100, "Turned").Object().SetLocalRotation(Quat::AboutZ(-12));
    Label& close = write({-500, -410}, {800, 220}, "plain", 80, "Lines that\nstand close");
    close.LineSpacing = 0.7f;
    // This one has no canvas above it and stands in the scene itself, at a place given in units.
    Label& sign = Scenes::AddRoot<Label>("Sign");
    sign.SetLook("white-brown");
    sign.SetText("On the board");
    sign.Size = 90;
    sign.Object().SetLocalPosition({4, -3.4f, -1});
    Compare();
}

// The first as at a start, when everything is new at once, the others while the game runs. Together they fill
// more than a page.
TEST_F(Painted, WholeAlphabetsFromTheirFirstFrame) {
    SceneObject& canvas = Sheet();
    // The lines stand at 410, 140, -130 and -400. The Take() in the loop draws a frame after each
    // of them, so their letters arrive in four frames; without it they would all be new in the
    // same one.
    float y = 410;
    for (const char* alphabet : {"абвгдежзийклмнопрстуфхцчшщъыьэюя АБВГДЕЖЗИЙКЛМНОПРСТУФХЦЧШЩЪЫЬЭЮЯ",
                                 "αβγδεζηθικλμνξοπρστυφχψω ΑΒΓΔΕΖΗΘΙΚΛΜΝΞΟΠΡΣΤΥΦΧΨΩ",
                                 "abcdefghijklmnopqrstuvwxyz ABCDEFGHIJKLMNOPQRSTUVWXYZ 0123456789",
                                 "àáâãäåæçèéêëìíîïñòóôõöøùúûüýÿ ÀÁÂÃÄÅÆÇÈÉÊËÌÍÎÏÑÒÓÔÕÖØÙÚÛÜÝ"}) {
        Label& label = canvas.AddChild<Label>("Letters");
        label.Object().Rect()->Centre({0, y}, {1860, 260});
        label.SetLook("white");
        label.Size = 68;
        label.SetText(alphabet);
        Take();
        y -= 270;
    }
    Compare();
}

TEST_F(Painted, WhatIsCutCoveredOrDimmed) {
    Put({1, 0}, Sprites::Get("ui/panel")); // they are large, so that what nobody sees of them is left out
    for (int i = 0; i < 5; ++i)
        Put({-6 + 3.0f * float(i), i % 2 ? 2.5f : -2}, Sprites::Get("piece/blue")).Object().SetLocalScale(3);
    SceneObject& canvas = Sheet();
    // Turned by 8 degrees, so its edges don't run along the pixels and the cut has to follow them.
    // The card inside reaches from -450 to 50 and up to 270, beyond the window's left edge at -320
    // and its upper one at 210.
    SceneObject& window = canvas.AddChild<UiRect>("Window").Centre({-560, 0}, {640, 420}).Object();
    window.Add<RectMask>();
    window.SetLocalRotation(Quat::AboutZ(8));
    Panel(window, {}, {-200, 120}, {500, 300}).Picture = Card();
    // A mask within a mask. The panel in it reaches from -50 to 250, and what lies beyond the
    // inner edge at 150 is cut, although the window goes on to 320.
    SceneObject& inner = window.AddChild<UiRect>("Inner").Centre({120, -100}, {300, 160}).Object();
    inner.Add<RectMask>();
    Panel(inner, Color::Hex(0xf0e0a0), {100, 0}, {300, 300});
    Label& cut = inner.AddChild<Label>("Words");
    cut.Size = 110;
    cut.Wraps = false;
    cut.SetText("Cut off");

    SceneObject& corner = canvas.AddChild<UiRect>("Corner").Centre({-800, -450}, {200, 100}).Object();
    corner.Add<RectMask>();
    // Its offset of (800, 450) cancels that of the corner, so it lies over the whole canvas, and
    // the mask leaves 200 × 100 of it.
    Panel(corner, {1, 1, 1, 0.7f}, {800, 450}, {1920, 1080}); // would cover everything

    CanvasGroup& faint = canvas.AddChild<CanvasGroup>("Faint");
    // Set on the group and not on the two panels, which overlap, so that the picture also shows
    // what half the alpha does where one covers the other.
    faint.Alpha = 0.5f;
    Panel(faint.Object(), {}, {120, 60}, {420, 280}).Picture = Card();
    Panel(faint.Object(), Color::Hex(0x208020), {240, -40}, {300, 200});
    Image& glow = Panel(canvas, Color::Hex(0x806020), {200, -200}, {500, 200});
    glow.UseLook(Material::Look::Additive);

    Image& dimmer = Panel(canvas, {0.1f, 0, 0.2f, 0.6f}, {300, 0}, {1320, 1080});
    // Lets the masks made below cut their spots out of the dimmer. They get their size from the
    // scale: 320 for the first, 200 for the one at x = 700.
    dimmer.HasHoles = true;
    for (Vec2 at : {Vec2{240, 60}, {700, 300}}) {
        SpriteMask& hole = canvas.AddChild<SpriteMask>("Hole");
        hole.Picture = Sprites::Get("ui/spot");
        hole.Object().SetLocalPosition(at);
        hole.Object().SetLocalScale(at.X > 500 ? 200 : 320);
    }
    SceneObject& above = Sheet();
    Panel(above, {0, 0, 0, 0.3f}, {}, {1920, 1080}); // all of it, which is painted another way
    Panel(above, {}, {760, -330}, {300, 200}).Picture = Card();
    Compare();
}

TEST_F(Painted, WhatStandsInTheWorld) {
    camera->Orthographic = false;
    camera->FieldOfView = 40;
    camera->Object().SetLocalRotation(Quat::Euler({35, 10, 0}));
    camera->Object().SetLocalPosition({-3, 13, -19});
    SetGroundLight({{}, {{{-4, -2}, {7, 5}, {1, 0.9f, 0.5f}}, {{6, 4}, {6, 6}, {0.3f, 0.3f, 0.7f, 0.8f}}}});
    GroundRenderer& lawn = Scenes::AddRoot<GroundRenderer>("Lawn");
    lawn.Points = {{-30, -12}, {-30, 40}, {30, 40}, {30, -12}};
    lawn.Tint = Color::Hex(0x70a050);
    // Lawn and terrace lie at the same height, so depth can't tell which is in front. The terrace
    // has the higher order and is painted over the lawn.
    lawn.Order = -2;
    GroundRenderer& terrace = Scenes::AddRoot<GroundRenderer>("Terrace");
    // An L with an inward corner at (-1, 2), so that neither the filling nor the border can take
    // the outline for a convex one.
    terrace.Points = {{-9, -5}, {-9, 7}, {7, 7}, {7, 2}, {-1, 2}, {-1, -5}};
    terrace.Object().SetLocalPosition({1, 0, -1});
    terrace.Picture = Card();
    terrace.PictureWidth = 3;
    terrace.Order = -1;
    terrace.BorderWidth = 0.5f;
    terrace.BorderTint = Color::Hex(0xe8e0d0);
    for (int i = 0; i < 5; ++i) {
        SpriteRenderer& tree = Put({-9 + 4.0f * float(i), 1, 8 - 3.0f * float(i % 3)});
        // Turned like the camera, so that the flat picture faces it although it looks down at an
        // angle.
        tree.Object().SetRotation(camera->Object().Rotation());
        tree.Object().SetLocalScale(4);
    }
    LineRenderer& rope = Scenes::AddRoot<LineRenderer>("Rope");
    rope.From = {-8, 3, -2};
    rope.To = {8, 1, 6};
    rope.Width = 0.3f;
    rope.Tint = Color::Hex(0xc02040);
    rope.EndTint = Color::Hex(0x2040c0, 0.4f);
    SceneObject& sign = Sheet();
    // Puts the canvas into the scene, where its measures count as units. The scale of 0.004 brings
    // the board of 900 × 400 down to 3.6 × 1.6.
    sign.Get<Canvas>()->InScene = true;
    sign.SetLocalPosition({5, 4, 0});
    sign.SetLocalRotation(Quat::Euler({0, 30, 0}));
    sign.SetLocalScale(0.004f);
    Panel(sign, Color::Hex(0x703818), {}, {900, 400});
    sign.AddChild<Label>("Words").SetText("Rooms");
    sign.GetInChildren<Label>()->Size = 220;
    sign.GetInChildren<Label>()->Wraps = false;
    sign.GetInChildren<Label>()->SetLook("white");
    Compare();
}

// Each tree in the light that falls on its foot.
TEST_F(Painted, TreesBetweenLampsAtNight) {
    camera->Orthographic = false;
    camera->FieldOfView = 40;
    camera->Background = Color::Hex(0x304038);
    camera->Object().SetLocalRotation(Quat::Euler({35, 0, 0}));
    camera->Object().SetLocalPosition({0, 14, -20});
    SetAmbientColor(Color::Hex(0x505090));
    auto stand = [&](Vec3 at, const char* picture, float size) -> SpriteRenderer& {
        SpriteRenderer& sprite = Put(at, Sprites::Get(picture));
        sprite.Object().SetRotation(camera->Object().Rotation());
        sprite.Object().SetLocalScale(size);
        return sprite;
    };
    // Seen from the camera at height 14 and z = -20, the line of sight to the second one falls 12
    // in 18. It falls the last 2 in another 3 and meets the ground at z = 1.
    for (Vec3 at : {Vec3{-5, 0, 1}, {5, 2, -2}}) { // the second one's light falls farther back
        SpriteRenderer& pool = stand(at, "ui/spot", 6);
        pool.Tint = Color::Hex(0xffe0a0, at.X < 0 ? 0.8f : 0.5f);
        pool.Order = -1;
        pool.Object().Add<Lamp>();
    }
    // Three rows of eight: x runs from -10.5 to 10.5, and i / 8, a whole number, gives the rows at
    // z = -4, 1 and 6.
    for (int i = 0; i < 24; ++i)
        stand({-10.5f + 3.0f * float(i % 8), 0, -4 + 5.0f * float(i / 8)}, "world/tree", 0.6f)
            .UseLook(Material::Look::World);
    stand({5, 0, 9}, "world/tree", 2.5f).UseLook(Material::Look::World); // its crown is high above them
    Compare();
}

// Three drops have fallen into it, one after the other.
TEST_F(Painted, RingsRunThroughAllButWhatLiesInFront) {
    for (int i = 0; i < 60; ++i)
        Put({-7.2f + 1.6f * float(i % 10), -3.75f + 1.5f * float(i / 10)});
    // Lies in the layer that the effect spares, so its edges have to stay straight while the cards
    // around it are bent.
    Put({3.2f, -2}).Layer = Layer::Front;
    Camera::Effect& effect = camera->ScreenEffect;
    effect.Shader = "ripple";
    effect.Vectors["_Params1"] = {16 / 9.0f, 1, 0.8f, 0};
    effect.Vectors["_Drop1"] = {0.4f, 0.7f, 0.5f, 0.6f};
    effect.Vectors["_Drop2"] = {1.3f, 0.3f, 0.3f, 0.4f};
    effect.Vectors["_Drop3"] = {1.6f, 0.9f, 0.2f, 0.3f};
    effect.Vectors["_DropStrength"] = {1, 2, -1};
    effect.Curve = {0.5f, 1, 0.2f, 0.8f, 0.5f};
    Take(); // in the second picture they are still there
    Compare();
}

TEST_F(Painted, WhatFliesAndTrails) {
    // Each least value equals its most, so life, speed and size don't vary by chance. The change
    // is made before Play(), and the object is returned so that it can still be moved or tinted
    // afterwards.
    auto sparks = [&](SceneObject& at, auto change) {
        ParticleSystem& system = at.AddChild<ParticleSystem>("Sparks");
        ParticleSettings& how = system.Settings;
        how.Pictures = {Card()};
        how.Burst = 14;
        how.LifeLeast = how.LifeMost = 2;
        how.SpeedLeast = how.SpeedMost = 1.5f;
        how.SizeLeast = how.SizeMost = 0.5f;
        change(how);
        system.Play();
        return &system.Object();
    };
    SceneObject& board = Scenes::AddRoot("Board");
    sparks(board, [](auto&) {})->SetLocalPosition({0, 0}); // where it played they stay
    const std::function<void(ParticleSettings&)> ways[] = {
        [](auto& how) { how.Gravity = 3; },
        [](auto& how) { how.Drag = 4; },
        [](auto& how) { how.Direction = 0, how.Spread = 40, how.Colors = {Color::Hex(0xffc0c0)}; },
        [](auto& how) { how.TurnLeast = how.TurnMost = 90, how.AlphaOverLife = Curve::Linear(1, 0); },
        [](auto& how) { how.SizeOverLife = Curve::Linear(2, 0); },
        [](auto& how) { how.Burst = 0, how.Rate = 20, how.Duration = 0.5f, how.Radius = 0.8f; },
    };
    // One place for each of the six ways, in turn below and above the middle. The fourth is scaled
    // by 1.5 to show what that does to the sparks.
    for (int i = 0; i < 6; ++i) {
        SceneObject& place = Scenes::AddRoot("Place");
        place.SetLocalPosition({-6 + 2.4f * float(i), i % 2 ? 2.8f : -2.8f});
        place.SetLocalScale(i == 3 ? 1.5f : 1);
        sparks(place, ways[i]);
    }
    SceneObject& canvas = Sheet();
    SceneObject& corner = canvas.AddChild<UiRect>("Corner").Centre({820, 380}, {100, 100}).Object();
    // Sparks are measured in units, which would be tiny on a canvas: a size of 0.5 becomes 50 of
    // its 1920.
    corner.SetLocalScale(100);
    sparks(corner, [](auto& how) { how.Gravity = 2; })->Get<ParticleSystem>()->Tint = Color::Hex(0x60ff60);
    TrailRenderer& trail = Scenes::AddRoot<TrailRenderer>("Trail");
    trail.Lasts = 0.5f;
    trail.Width = 0.6f;
    trail.Tint = Color::Hex(0xffe060);
    trail.EndTint = Color::Hex(0xff2020, 0.2f);
    // A trail grows from where its object was in each frame, so a frame has to run after every
    // step. 45 steps of 0.08 lead a little more than half way round a circle of radius 4. The
    // sparks fly on during these frames, so changing their number changes them as well.
    for (int i = 0; i < 45; ++i) {
        trail.Object().SetLocalPosition(Vec2{std::cos(float(i) * 0.08f), std::sin(float(i) * 0.08f)} * 4);
        Engine::Frame();
    }
    Compare();
}

// A question, and below it the clip of our own advert as it goes on.
TEST_F(Painted, NoticesAndAFlowerThatGrows) {
    // Four pictures, one below the other. Rows follow each other without gaps, so adding the
    // pixels at the end and summing the heights is enough, as long as they are equally wide.
    PixelImage all;
    auto take = [&] {
        // Replaces what is written on the notice and hides the countdown, so that neither the
        // wording nor the seconds left can change the picture.
        for (Label* label : Scenes::All<Label>())
            label->Object().Name == "countdown" ? label->SetEnabled(false) : label->SetText("Words");
        Take();
        all.Width = picture.Width;
        all.Height += picture.Height;
        all.Pixels.insert(all.Pixels.end(), picture.Pixels.begin(), picture.Pixels.end());
    };
    TestNotice::Show({"QUESTION", {"YES", "NO"}, {}}, {});
    take();
    Engine::RunFor(2);
    EXPECT_FALSE(TestNotice::IsOpen()) << "nobody has to press a button that can't be seen";
    TestNotice::Show({"CLIP", {"COLLECT", "CLOSE"}, {}, 6}, {});
    // Each of these is added to the time already gone: the clip is seen after about 1.5, 3.5 and
    // 6.2 seconds.
    for (double seconds : {1.5, 2.0, 2.7}) {
        Engine::RunFor(seconds);
        take();
    }
    ComparePicture("painted", all);
}

// For whoever watches a game that plays by itself.
struct Shots : EngineTest {
    // The number of the process is in the name, so that test programs running side by side don't
    // write into or delete each other's folder.
    static inline const std::string Folder =
        std::filesystem::temp_directory_path() / ("guesthouse-shots-" + std::to_string(getpid()));
    Shots()
        : EngineTest(
              {.Width = 320, .Height = 200, .ShotsFolder = Folder, .StripFrom = 0.2, .StripTo = 0.59}) {}
    ~Shots() override { std::filesystem::remove_all(Folder); }
};

TEST_F(Shots, ShowEachSceneAndEachMomentOfAStrip) {
    Scenes::Register("Green house", [] {
        Scenes::AddRoot<Camera>("Camera").Object().SetLocalPosition({0, 0, -10});
        Scenes::First<Camera>()->Background = Color::Hex(0x308040);
        Image& sun = Scenes::AddRoot<Canvas>("Canvas").Object().AddChild<Image>("Sun");
        sun.Tint = Color::Hex(0xffd040);
        sun.Object().Rect()->Centre({-800, 300}, {200, 300});
        // Moves evenly by 1600 in 0.8 seconds. A quarter of the way is done at 0.2, so the sun is
        // then near -400, and the strip until 0.59 ends while it still moves.
        AnchorXTo(*sun.Object().Rect(), 800, 0.8).With(Ease::Linear);
    });
    Scenes::Load("Green house");
    Engine::RunFor(1);
    Engine::Shoot("at the end");
    // Makes 10.5 seconds together with the one above, just past the ten at which a shot is taken.
    // That is the third; the first came with the scene and the second was asked for.
    Engine::RunFor(9.5); // and one every ten seconds
    std::vector<std::string> files;
    for (const auto& file : std::filesystem::directory_iterator(Folder))
        files.push_back(file.path().filename());
    // A directory lists its files in no particular order.
    std::sort(files.begin(), files.end());
    EXPECT_EQ(files, (std::vector<std::string>{"001-Green-house.png", "002-at-the-end.png",
                                               "003-Green-house.png", "strip-0.20.png"}));
    const PixelImage last = ReadPng(ReadFile(Folder + "/002-at-the-end.png"));
    EXPECT_EQ(last.Width, 320);
    EXPECT_EQ(last.Height, 200);
    ComparePicture("painted", ReadPng(ReadFile(Folder + "/strip-0.20.png")));
    // The number goes on from the last shot, so the same scene gets a new file in place of the old
    // one.
    Scenes::Load("Green house");
    Engine::RunFor(0.5);
    EXPECT_TRUE(std::filesystem::exists(Folder + "/004-Green-house.png")) << "and each scene as it begins";
}

TEST_F(Shots, SayWhenNothingWasPlayedMeanwhile) {
    // Takes the clock past the whole time of the strip, 0.2 to 0.59, with no frame in between.
    // That has to be reported as the one expected error, and no strip may be written.
    Clock::Advance(5); // a player who waits for a new life
    ExpectedErrors = 1;
    Engine::RunFor(1);
    EXPECT_FALSE(std::filesystem::exists(Folder + "/strip-0.20.png"));
}

// Where a picture is said to be empty a tap goes past it.
TEST_F(Painted, PicturesAreEmptyWhereNothingIsToBeSeen) {
    SpriteRenderer& sprite = Put({});
    int empty = 0, filled = 0;
    for (const char* name : {"world/tree", "piece/red", "ui/ribbon"}) {
        sprite.Picture = Sprites::Get(name);
        const Vec2 size = {sprite.Picture->Width / 100, sprite.Picture->Height / 100};
        // The largest scale at which the picture stays within 14 × 8 of the 16 × 9 units, so that
        // nothing tested lies outside the view.
        const float scale = std::min(14 / size.X, 8 / size.Y);
        sprite.Object().SetLocalScale(scale);
        // Moves the sprite so that the middle of its picture is at the origin, wherever its pivot
        // is. With the pivot at the lower edge, (0.5, 0), it goes down by half its height.
        sprite.Object().SetLocalPosition(
            Vec2{sprite.Picture->Pivot.X - 0.5f, sprite.Picture->Pivot.Y - 0.5f} * size * scale);
        Take();
        // 31 × 31 points from 1/32 to 31/32, so the edges themselves are left out.
        for (float x = 1 / 32.0f; x < 1; x += 1 / 32.0f)
            for (float y = 1 / 32.0f; y < 1; y += 1 / 32.0f)
                if (IsEmptyAt(*sprite.Picture, {x, y})) {
                    const Vec2 at = camera->WorldToScreen(Vec2{x - 0.5f, y - 0.5f} * size * scale);
                    // The screen's Y counts from the bottom and the rows of the picture from the
                    // top, so a Y of 0 is the last row, 269.
                    const std::size_t row = std::size_t(picture.Height - 1 - int(at.Y)),
                                      column = std::size_t(at.X);
                    const std::uint8_t* pixel = &picture.Pixels[3 * (row * picture.Width + column)];
                    // Adds 1 where the pixel is more than 60 away from the background in some
                    // channel. The colour has to be the one that the fixture gives the camera.
                    filled +=
                        !Near(unsigned(pixel[0]) << 16 | unsigned(pixel[1]) << 8 | pixel[2], 0x6a8caf, 60);
                    ++empty;
                }
    }
    // Makes sure that enough points were compared; with none, the share below would say nothing.
    // Of 400 empty points fewer than 20 may show something.
    EXPECT_GT(empty, 100);
    EXPECT_LT(filled, empty / 20) << "but for a rim here and there";
}
