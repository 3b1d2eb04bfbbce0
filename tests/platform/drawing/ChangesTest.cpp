/*
 * Checks that repainting only the changed parts of a picture finds enough of them, finds little
 * more than needed, and ends in the same pixels as painting everything. The first fixture keeps
 * its own Changes and measures which share of the view it wants painted. The second takes a
 * picture, has all of it painted anew and compares the bytes. Each check depends on the picture
 * taken before it, so the steps within a test can't be reordered.
 */
#include "platform/drawing/Changes.h"
#include "platform/EngineRandom.h"
#include "platform/drawing/Frame.h"
#include "platform/drawing/Graphics.h"
#include "tests/platform/drawing/OffScreen.h"

#include <SDL.h>

using namespace ORVO;

// --- What has changed ---

struct ChangedParts : OffScreen {
    ChangedParts() : OffScreen(640, 360) {}

    // The part of the picture that has to be painted over one so many pictures older; -1 when nothing has
    // changed.
    float Look(int age = 1) {
        Engine::Frame();
        const DrawList& list = ListFrame(*camera);
        // Since is asked only after Look has found a difference; with none, the age plays no part
        // and the answer is -1.
        if (!changes.Look(list, view))
            return -1;
        float area = 0;
        for (const Changes::Part& part : changes.Since(age, list))
            area += float(part.Width * part.Height);
        // 1 stands for the whole view; a single part of 64 by 36 pixels in 640 by 360 would be
        // 0.01.
        return area / float(view.Width * view.Height);
    }

    Changes changes;
    Changes::View view = {640, 360, {}, {}};
};

TEST_F(ChangedParts, AreFewWhereLittleMoves) {
    Square(Green, {}, 20);
    SpriteRenderer &left = Square(Red, {-6, 0}, 1), &right = Square(Blue, {6, 3}, 1);
    EXPECT_EQ(Look(), 1) << "the first picture";
    const std::size_t corners = ListFrame(*camera).Vertices().size();
    EXPECT_EQ(Look(), -1) << "the same again";
    EXPECT_EQ(ListFrame(*camera).Vertices().size(), corners) << "nothing is left of the last frame";
    left.Object().SetLocalPosition({-6, 0.5f});
    float one = Look();
    // The old and the new place together cover 1 by 1.5 units of the 16 by 9 in view: 1.5 / 144,
    // or about 0.0104.
    EXPECT_GT(one, 0.01f);
    EXPECT_LT(one, 0.05f);
    right.Object().SetLocalPosition({6, 2.5f});
    EXPECT_LT(Look(), 0.05f) << "they lie far apart";
    right.Object().SetLocalPosition({6, 2});
    // Three pictures back takes in the left square's move and both moves of the right one, so the
    // share must clearly exceed that of one move.
    EXPECT_GT(Look(3), one * 1.5f) << "what has moved in the two pictures before moves there too";
    // Something has to move before each of these checks, or Look would answer -1 whatever the age.
    right.Object().SetLocalPosition({6, 2.5f});
    EXPECT_EQ(Look(20), 1) << "too old";
    right.Object().SetLocalPosition({6, 2});
    EXPECT_EQ(Look(0), 1) << "nobody knows how old";

    // From here on no object moves. Only the view differs, and that alone must call for the whole
    // picture.
    view.Background = Color::Hex(Red);
    EXPECT_EQ(Look(), 1) << "another background";
    view.Width = 600;
    EXPECT_EQ(Look(), 1) << "another size";
}

TEST_F(ChangedParts, AreWhateverLooksOtherwise) {
    SpriteRenderer& square = Square(Red);
    Image& veil = Panel(Scenes::AddRoot<Canvas>("Canvas").Object(), {0, 0, 0, 0.2f}, {}, {1920, 1080});
    // Set before the first picture, so that the first case changes only the amount of a flash that
    // is already there.
    square.SetMaterialValue("_FlashAmount", 0.1f);
    Look();
    const std::pair<const char*, std::function<void()>> changes[] = {
        {"it flashes", [&] { square.SetMaterialValue("_FlashAmount", 0.3f); }},
        {"its colour", [&] { square.Tint = Color::Hex(0xffff80); }},
        {"it fades", [&] { square.SetAlpha(0.9f); }},
        {"it turns grey", [&] { square.UseLook(Material::Look::Grey); }},
        {"it adds light", [&] { square.UseLook(Material::Look::Additive); }},
        {"it is mirrored", [&] { square.FlipX = true; }},
        {"it gets darker around", [&] { veil.SetAlpha(0.3f); }},
    };
    // The changes pile up on the same two objects. The second Look shows that a change is reported
    // for one picture and then counts as known.
    for (const auto& [what, change] : changes) {
        change();
        EXPECT_GT(Look(), 0) << what;
        EXPECT_EQ(Look(), -1) << what << ", once";
    }
}

TEST_F(ChangedParts, LeaveOutWhatNobodySees) {
    SpriteRenderer& hidden = Square(Red);
    SceneObject& canvas = Scenes::AddRoot<Canvas>("Canvas").Object();
    Panel(canvas, Color::Hex(Green), {}, {1000, 700});
    Look();
    // The panel reaches 500 / 120 = 4.17 units to each side. The square, two units wide, now ends
    // at 1.5 and stays covered; at 5 it spans 4 to 6 and sticks out.
    hidden.Object().SetLocalPosition({0.5f, 0});
    EXPECT_EQ(Look(), -1);
    hidden.Object().SetLocalPosition({5, 0});
    EXPECT_GT(Look(), 0) << "it looks out";
}

TEST_F(ChangedParts, AreSeenBesideWhatStandsAslant) {
    SpriteRenderer& small = Square(Red, {}, 0.3f);
    SceneObject& canvas = Scenes::AddRoot<Canvas>("Canvas").Object();
    Panel(canvas, Color::Hex(Green), {}, {600, 600}).Object().SetLocalRotation(Quat::AboutZ(45));
    Look();
    // Turned by 45 degrees, the panel covers points whose X and Y add up to at most 3.54. These
    // add up to 4.5, yet lie within the upright box around it, so hiding by that box would lose
    // them.
    for (Vec3 corner : {Vec3{1.5f, 3}, {1.5f, -3}, {-1.5f, 3}, {-1.5f, -3}, {3, 1.5f}, {-3, -1.5f}}) {
        small.Object().SetLocalPosition(corner);
        EXPECT_GT(Look(), 0) << corner.X << ", " << corner.Y;
        small.Object().SetLocalPosition(corner * 0.3f);
        // Takes in the move from the visible place to the hidden one; the next move then happens
        // wholly behind the panel.
        Look();
        small.Object().SetLocalPosition(corner * 0.4f);
        EXPECT_EQ(Look(), -1) << "behind it";
    }
}

// The lawn's edge runs past the camera on the right, and the stone lies beside it.
TEST_F(ChangedParts, AreSeenBesideALawnThatReachesBehindTheCamera) {
    camera->Orthographic = false;
    camera->FieldOfView = 90;
    camera->Object().SetLocalPosition({0, 2, 0});
    SpriteRenderer& stone = Square(Red, {2.8f, 0, 2.8f}, 0.3f);
    GroundRenderer& lawn = Scenes::AddRoot<GroundRenderer>("Lawn");
    // Two corners have a Z of -8, behind the camera, and can't simply be projected. At the stone's
    // Z of 2.8 the edge runs at X = 1.25, well left of the stone.
    lawn.Points = {{-20, -8}, {-20, 8}, {-2, 8}, {8, -8}};
    Look();
    stone.Object().SetLocalPosition({2.9f, 0, 2.8f});
    EXPECT_GT(Look(), 0);
}

// --- The picture is the same ---

struct PaintedInParts : OffScreen {
    PaintedInParts() : OffScreen(320, 180) {}

    // Once what has changed over the last picture, once all of it.
    void Compare(const char* what) {
        Take();
        PixelImage inParts = picture;
        Graphics::PaintAnew();
        picture = Capture(*camera, {0, 0, 1, 1});
        // The bytes must match exactly; a part that was forgotten or painted twice with half-clear
        // colours would show here.
        EXPECT_TRUE(inParts.Pixels == picture.Pixels) << what;
    }
};

TEST_F(PaintedInParts, WhateverMoves) {
    using EngineRandom::Real;
    SceneObject& canvas = Scenes::AddRoot<Canvas>("Canvas").Object();
    SceneObject& window = canvas.AddChild<UiRect>("Window").Centre({60, 0}, {1500, 700}).Object();
    window.Add<RectMask>();
    std::vector<SceneObject*> moving;
    for (int i = 0; i < 60; ++i) {
        Image& pane = Panel(window, {Real(0, 1), Real(0, 1), Real(0, 1), i % 3 ? 1 : 0.5f},
                            {Real(-700, 700), Real(-300, 300)}, {Real(100, 500), Real(100, 400)});
        moving.push_back(&pane.Object());
        SpriteRenderer& piece = Square(Red, {Real(-7, 7), Real(-4, 4)}, Real(0.2f, 2));
        piece.Picture = Sprites::Get(i % 2 ? "piece/red" : "ui/spot");
        piece.Layer = Layer{i % 2 ? 0 : 70};
        moving.push_back(&piece.Object());
    }
    Label& label = canvas.AddChild<Label>("Words");
    label.SetLook("white-brown");
    label.Object().Rect()->Centre({}, {1600, 200});
    Image& dimmer = Panel(canvas, {0, 0, 0, 0.5f}, {}, {1000, 1080});
    dimmer.HasHoles = true;
    SpriteMask& hole = canvas.AddChild<SpriteMask>("Hole");
    hole.Picture = Sprites::Get("ui/spot");
    hole.Object().SetLocalScale(240);
    for (int i = 0; i < 60; ++i) {
        // Up to three objects move per picture. In picture 4 neither they, the words, the hole nor
        // the dimmer change, so a picture without any change is compared as well.
        for (int k = 0; k < i % 4; ++k) {
            SceneObject& one = *moving[std::size_t(EngineRandom::Below(int(moving.size())))];
            one.SetLocalPosition(one.LocalPosition() + Vec3(Real(-0.5f, 0.5f), Real(-0.5f, 0.5f)));
            one.SetLocalRotation(Quat::AboutZ(Real(0, 20)));
        }
        if (i % 5 == 0)
            label.SetText("Letters " + std::string(1, char('A' + i / 2)) + std::string(1, char('a' + i / 3)));
        if (i % 7 == 0)
            hole.Object().SetLocalPosition({Real(-400, 400), Real(-300, 300)});
        if (i % 20 == 19)
            dimmer.Object().Rect()->Centre({}, {i > 30 ? 1920.f : 1200.f, 1080}); // all of it, at last
        Compare(std::to_string(i).c_str());
    }
}

TEST_F(PaintedInParts, WhateverHappensToAllOfIt) {
    SpriteRenderer& square = Square(Red);
    Compare("at first");
    camera->Background = Color::Hex(Blue);
    Compare("another background");
    camera->HalfHeight = 6;
    Compare("from farther away");
    camera->ScreenEffect.Shader = "ripple";
    // Not compared itself: it only leaves a picture with the effect behind, over which the next
    // one has to be painted.
    Take();
    camera->ScreenEffect.Shader.clear();
    Compare("after an effect");
    // Overwrites the sprite in place. The pointer in the square stays the same, so only a look at
    // the contents can tell the difference.
    Sprite* other = const_cast<Sprite*>(square.Picture);
    *other = *Plain(Green); // its place in memory says nothing
    Compare("another picture");

    // The graphics were lost, and SDL has made new ones.
    SDL_Window* window = SDL_GL_GetCurrentWindow();
    // Whatever the old context held is gone with it. The window was asked for beforehand, while
    // that context was still current.
    SDL_GL_DeleteContext(SDL_GL_GetCurrentContext());
    SDL_GL_CreateContext(window);
    SDL_Event reset = {.type = SDL_RENDER_DEVICE_RESET};
    SDL_PushEvent(&reset);
    Compare("the graphics were lost");
    // Two equally empty pictures would pass the comparison, so the square itself is checked too.
    EXPECT_EQ(At(0, 0), Green);
}
