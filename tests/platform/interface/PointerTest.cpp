/*
 * Checks how presses, drags, the wheel and keys reach the objects of a scene, and which objects a
 * point hits. A test puts input in, lets frames run and compares what the listeners have written
 * into the shared list. Told() empties that list, so a check sees what came since the last one,
 * and a bare call throws a stretch away. Events that would hide each other are spread over several
 * frames, which is why the number given to Frames() matters.
 */
#include "base/Contains.h"
#include "platform/EmptyParts.h"
#include "platform/interface/InputStage.h"
#include "tests/platform/interface/InterfaceTest.h"

#include "base/Text.h"

namespace ORVO {

// Writes down what its object is told, as "Name down", in one common list.
static std::vector<std::string> told;

// Takes the handler interfaces as a pack, so each listener has just the ones it names. Tests
// depend on that: which handlers an object has decides what it is told and whether a press goes on
// to its parent.
template<class... Kinds> class Listener : public Component, public Kinds... {
protected:
    void Tell(const char* what) { told.push_back(Object().Name + " " + what); }
};
class Presses : public Listener<PointerDownHandler, PointerUpHandler> {
    void OnPointerDown(const PointerEvent&) override { Tell("down"); }
    void OnPointerUp(const PointerEvent&) override { Tell("up"); }
};
class Clicks : public Listener<ClickHandler> {
    void OnClick(const PointerEvent& event) override {
        Tell(event.Button == MouseButton::Right ? "right click" : "click");
    }
};
class Drags : public Listener<DragHandler> {
    void OnDragBegin(const PointerEvent&) override { Tell("begin"); }
    void OnDrag(const PointerEvent& event) override {
        // Moved is in pixels, and 1280 of them show 1920 units, so a factor of 1.5 keeps the
        // object under the pointer. Nothing is written down here; the lists show where a drag
        // begins and ends.
        Object().Rect()->SetAnchoredPosition(Object().Rect()->AnchoredPosition() + event.Moved * 1.5f);
    }
    void OnDragEnd(const PointerEvent&) override { Tell("end"); }
};

class PointerTest : public InterfaceTest {
protected:
    // The list is static and outlives a test, so what an earlier one left must go.
    PointerTest() { told.clear(); }

    // What was told since the last look.
    static std::string Told() { return Join(std::exchange(told, {}), ", "); }

    // Three steps of the game with a picture after each, or all in one as when its time runs fast.
    static void ThreeSteps(bool fast) {
        // The scale stays as it is set here; a test that goes on after a fast round has to put it
        // back to 1.
        Time::SetScale(fast ? 18 : 1);
        Frames(fast ? 1 : 3);
    }
};

TEST_F(PointerTest, APressAndItsReleaseHaveAFrameEach) {
    SceneObject& button = AddImage(Root, "Button", {0, 0}, {200, 100}).Object();
    button.Add<Presses>();
    button.Add<Clicks>();
    // The icon lies on top but handles nothing, so the press has to go up to the button.
    AddImage(button, "Icon", {0, 0}, {50, 50});

    Input::Tap(Screen(0, 0));
    EXPECT_EQ(Told(), "");
    Frames();
    EXPECT_EQ(Told(), "Button down");
    Frames();
    EXPECT_EQ(Told(), "Button up, Button click");

    // A quick flick: down and its way in one frame, up in the next, with the state to match.
    struct Watch : Component {
        void OnUpdate() override {
            // P, H and R stand for pressed, held and released, followed by the number of touches
            // and the pointer's x. Screen(360, 0) gives 640 + 240 = 880.
            told.push_back(std::string(Input::PressedNow() ? "P" : "") + (Input::Held() ? "H" : "") +
                           (Input::ReleasedNow() ? "R" : "") + ToText(int(Input::Touches().size())) + "@" +
                           ToText(int(Input::PointerPosition().X)));
        }
    };
    Scenes::AddRoot<Watch>("Watch");
    for (bool fast : {false, true}) {
        Input::Press(Screen(300, 0));
        Input::MoveTo(Screen(330, 0));
        Input::MoveTo(Screen(360, 0));
        Input::Release();
        // The fast round has to show the same three steps within one frame, so input is shared out
        // by steps of the game and not by pictures.
        ThreeSteps(fast);
        EXPECT_EQ(Told(), "PH1@880, R0@880, 0@880") << (fast ? "fast" : "");
    }
    Time::SetScale(1);
    Input::Press(Screen(300, 0));
    Frames(2);
    Told();
    Input::MoveTo(Screen(360, 0));
    Input::Release();
    Frames(2);
    EXPECT_EQ(Told(), "H1@880, R0@880") << "nor do the last way and the release share one";
    Input::Press(Screen(300, 0));
    Frames(2);
    Told();
    // The release still stands at 840, where the pointer was, and the press at 880 waits for the
    // next frame.
    Input::Release();
    Input::Press(Screen(360, 0));
    Frames(2);
    EXPECT_EQ(Told(), "R0@840, PH1@880") << "nor a release and the next press";
}

TEST_F(PointerTest, WhoeverIsPressedKnowsTheFingersAndWhoeverIsLetGoNeedNotListenBefore) {
    struct Fingers : Component, PointerDownHandler {
        void OnPointerDown(const PointerEvent&) override {
            // Counts at the moment of the call. The first press must see one finger and the second
            // two, although three arrive in the same frame.
            told.push_back(ToText(int(Input::Touches().size())));
        }
    };
    struct LetGo : Component, PointerUpHandler {
        void OnPointerUp(const PointerEvent&) override { told.push_back("let go"); }
    };
    AddImage(Root, "Ground", {0, 0}, {200, 100}).Object().Add<Fingers>();
    // The bell doesn't handle the press but must be remembered as pressed, or the release would
    // find nobody.
    AddImage(Root, "Bell", {300, 0}, {200, 100}).Object().Add<LetGo>();
    Input::Press(Screen(-50, 0), 1);
    Input::Press(Screen(50, 0), 2);
    Input::Press(Screen(300, 0), 3);
    Frames();
    Input::Release(3);
    Frames();
    EXPECT_EQ(Told(), "1, 2, let go");
}

TEST_F(PointerTest, QuickTapsAndOtherFingersAreToldApart) {
    AddImage(Root, "Button", {0, 0}, {200, 100}).Object().Add<Clicks>();
    Input::Tap(Screen(0, 0));
    // Each tap takes two frames, so this one's press waits for the third frame and its click comes
    // with the fourth.
    Input::Tap(Screen(0, 0)); // before a frame has passed
    Frames();
    EXPECT_EQ(Told(), "");
    Frames();
    EXPECT_EQ(Told(), "Button click");
    Frames(2);
    EXPECT_EQ(Told(), "Button click");

    Input::Press(Screen(300, 0), 1);
    Frames();
    Input::Press(Screen(400, 0), 2);
    bool isNew = false;
    // Read while the frames run, not after them, when a new press would already be old.
    After(Sheet, 0, [&] { isNew = Input::PressedNow(); });
    Frames(2);
    EXPECT_FALSE(isNew) << "only the first finger counts as the pointer";
    EXPECT_EQ(Input::Touches().size(), 2u);
    Input::Release(1);
    Input::Release(2);
    Frames(2);

    Input::Press(Screen(300, 0), 1);
    Input::Release(1);
    Input::Press(Screen(400, 0), 2);
    // The release of finger 1 may not share a frame with its own press and waits. The press of
    // finger 2 goes ahead, so both are down after this frame.
    Frames();
    EXPECT_EQ(Input::Touches().size(), 2u) << "a finger doesn't wait for another one's tap";
    Input::Release(2);
    Frames(2);
}

TEST_F(PointerTest, ClicksNeedTheSameObjectAtBothEnds) {
    SceneObject& left = AddImage(Root, "Left", {-200, 0}, {100, 100}).Object();
    SceneObject& right = AddImage(Root, "Right", {200, 0}, {100, 100}).Object();
    for (SceneObject* object : {&left, &right}) {
        object->Add<Presses>();
        object->Add<Clicks>();
    }
    // The press and both moves go into the first of the two frames, the release into the second.
    // Neither object handles drags, so the moves can't take the press away.
    auto drag = [&](float from, float over, float to, MouseButton button = MouseButton::Left) {
        Input::Press(Screen(from, 0), 0, button);
        Input::MoveTo(Screen(over, 0));
        Input::MoveTo(Screen(to, 0));
        Input::Release(0, button);
        Frames(2);
        return Told();
    };
    // The release goes to the object that was pressed, not to the one under the pointer, and
    // without a match there is no click.
    EXPECT_EQ(drag(-200, -200, 200), "Left down, Left up");
    EXPECT_EQ(drag(-200, 200, -200), "Left down, Left up, Left click") << "the way between doesn't matter";
    EXPECT_EQ(drag(200, 200, 200, MouseButton::Right), "Right down, Right up, Right right click");
    left.Get<Clicks>()->SetEnabled(false);
    EXPECT_EQ(drag(-200, -200, -200), "Left down, Left up") << "what is switched off isn't told";
    left.Get<Clicks>()->SetEnabled(true);

    Input::Press(Screen(200, 0));
    Frames();
    // Destroyed while it is pressed, with a frame before the release, so the press has lost its
    // object by then.
    right.Destroy();
    Frames();
    Input::Release();
    Frames();
    EXPECT_EQ(Told(), "Right down") << "what has gone hears nothing more";
    Input::Press(Screen(-200, 0));
    Frames();
    // Here no frame comes between hiding and releasing, so whether the object can be told has to
    // be seen when the release is handed out.
    left.SetActive(false);
    Input::Release();
    Frames();
    EXPECT_EQ(Told(), "Left down") << "nor does what is hidden";
}

// The window doesn't hear of a button that is let go over another one.
TEST_F(PointerTest, WhatAnotherWindowTakesIsNoClick) {
    SceneObject& list = AddImage(Root, "List", {0, 0}, {400, 400}).Object();
    list.Add<Drags>();
    SceneObject& button = AddImage(list, "Button", {0, 0}, {200, 100}).Object();
    button.Add<Presses>();
    button.Add<Clicks>();
    for (MouseButton which : {MouseButton::Left, MouseButton::Right}) {
        Input::Press(Screen(0, 0), 0, which);
        Frames(2);
        // Ends the press from outside: the button gets its release so that it doesn't stay
        // pressed, but no click.
        InputStage::Get().LetGo();
        Frames();
        EXPECT_EQ(Told(), "Button down, Button up");
        EXPECT_FALSE(Input::Held(which) || Input::ReleasedNow());
        // These 90 units are 60 pixels and would begin a drag of the list if the press were still
        // alive.
        Input::MoveTo(Screen(90, 0));
        Input::MoveTo(Screen(0, 0));
        Frames();
        EXPECT_EQ(Told(), "");
    }
    Input::Press(Screen(0, 0), 1); // a finger that moves the list
    // 60 units are 40 pixels, enough for a drag, so the list takes the press over and moves up by
    // 60 units.
    Input::MoveTo(Screen(0, 60), 1);
    Frames(2);
    InputStage::Get().LetGo();
    Frames();
    EXPECT_EQ(Told(), "Button down, Button up, List begin, List end");
    EXPECT_TRUE(Input::Touches().empty());
    // The button is 100 high, so 90 lies on it just because the list has carried it to between 10
    // and 110.
    Input::Tap(Screen(0, 90));
    Frames(2);
    EXPECT_EQ(Told(), "Button down, Button up, Button click");
}

TEST_F(PointerTest, DraggingTakesThePressFromWhatLiesOnTop) {
    SceneObject& list = AddImage(Root, "List", {0, 0}, {600, 600}).Object();
    list.Add<Drags>();
    SceneObject& row = AddImage(list, "Row", {0, 0}, {400, 100}).Object();
    row.Add<Presses>();
    row.Add<Clicks>();
    Input::Press(Screen(0, 0));
    Input::MoveTo(Screen(0, 10)); // less than 0.75 % of the window's width
    Frames();
    EXPECT_EQ(Told(), "Row down");
    // The threshold is 0.0075 × 1280 = 9.6 pixels. The first move, 10 units, was 6.7 pixels; this
    // one is 26.7 from the start. The row gets its release before the list begins, and no click
    // later.
    Input::MoveTo(Screen(0, 40));
    Frames();
    EXPECT_EQ(Told(), "Row up, List begin");
    Input::Release();
    Frames();
    EXPECT_EQ(Told(), "List end");

    // Who takes its own drag keeps its click.
    SceneObject& card = AddImage(Root, "Card", {700, 0}, {200, 200}).Object();
    card.Add<Drags>();
    card.Add<Clicks>();
    card.Add<Presses>();
    // The card follows the pointer and is still under it at the release, so both ends of the click
    // are the same object.
    Input::Press(Screen(700, 0));
    Input::MoveTo(Screen(700, 80));
    Input::Release();
    Frames(2);
    EXPECT_EQ(Told(), "Card down, Card begin, Card up, Card click, Card end");
}

// The card under the hand would hide the one that it is held over.
TEST_F(PointerTest, WhatIsDraggedIsHitLast) {
    for (float x : {-300.0f, 0.0f, 300.0f}) {
        SceneObject& card = AddImage(Root, "Card " + ToText(int(x)), {x, 0}, {200, 200}).Object();
        card.Add<Drags>();
    }
    // Children keep the order they were made in: the cards at -300, 0 and 300. The last one is
    // picked up.
    SceneObject& held = Root.Child(2);
    SceneObject& house = Scenes::AddRoot<Collider>("House").Object();
    house.SetPosition({5, 5, 1});
    Input::Press(Screen(300, 0));
    Input::MoveTo(Screen(0, 0));
    Frames();
    // The dragged card comes even after the house, which is otherwise behind what lies on the
    // canvas.
    EXPECT_EQ(Input::HitsAt(Screen(0, 0)), (std::vector{&Root.Child(1), &house, &held}));
    // With a collider the card can be hit in two ways. It must still be listed once, and last.
    held.Add<Collider>().Size = {200, 200};
    EXPECT_EQ(Input::HitsAt(Screen(0, 0)), (std::vector{&Root.Child(1), &house, &held}));
    held.Get<Collider>()->SetEnabled(false);
    house.SetActive(false);
    Input::Release();
    Frames();
    EXPECT_EQ(Told(), "Card 300 begin, Card 300 end");
    // Once let go, the card is in front again as the later child.
    EXPECT_EQ(Input::HitsAt(Screen(0, 0)), (std::vector{&held, &Root.Child(1)}));
}

TEST_F(PointerTest, WhoeverPaintsIsToldAllOfTheWay) {
    struct Paints : Listener<DragHandler> {
        // Unlike Drags, this writes each step. The moves are 60 units apart, 40 pixels, and must
        // come one by one although a single frame takes them; summed up, they would leave gaps in
        // a painted line.
        void OnDrag(const PointerEvent& event) override { Tell(ToText(int(event.Position.X)).c_str()); }
    };
    AddImage(Root, "Paper", {0, 0}, {800, 100}).Object().Add<Paints>();
    Input::Press(Screen(0, 0));
    for (int i = 1; i < 5; ++i)
        Input::MoveTo(Screen(60.0f * float(i), 0));
    Frames();
    EXPECT_EQ(Told(), "Paper 680, Paper 720, Paper 760, Paper 800");
    EXPECT_TRUE(Input::Held());
}

TEST_F(PointerTest, HitsComeFromFrontToBack) {
    auto names = [&] {
        std::vector<std::string> found;
        for (SceneObject* hit : Input::HitsAt(Screen(0, 0)))
            found.push_back(hit->Name);
        return Join(found, " ");
    };
    // Later siblings lie above earlier ones, and children above their parent but below its next
    // sibling: hence Front, OnBack, Back. Colliders follow by their distance, Near at a depth of 1
    // and Far at 2.
    Image& back = AddImage(Root, "Back", {0, 0}, {100, 100});
    Image& front = AddImage(Root, "Front", {0, 0}, {100, 100});
    AddImage(back.Object(), "OnBack", {0, 0}, {100, 100});
    Scenes::AddRoot<Collider>("Far").Object().SetPosition({5, 5, 2});
    auto& near = Scenes::AddRoot<Collider>("Near");
    near.Object().SetPosition({5, 5, 1});
    auto& ring = Scenes::AddRoot<Collider>("Triangle");
    ring.Object().SetPosition({5, 5, 0});
    ring.Form = Collider::Shape::Polygon;
    // Stands before the other colliders but begins 0.1 beside the middle, so it isn't hit there.
    ring.Points = {{0.1f, 0}, {1, 1}, {1, 0}};
    EXPECT_EQ(names(), "Front OnBack Back Near Far");
    auto& shape = Scenes::AddRoot<Collider>("L");
    shape.Object().SetPosition({5, 5, -1});
    shape.Form = Collider::Shape::Polygon;
    // The inner corner is at -1, -1. So 2, 2 and 0, 0 are within the square around the L and still
    // outside the shape, which a check of the bounds alone would get wrong.
    shape.Points = {{-3, -3}, {3, -3}, {3, -1}, {-1, -1}, {-1, 3}, {-3, 3}};
    for (auto [x, y, isIn] : {std::tuple{-2.f, 2.f, true},
                              {-2.f, -2.f, true},
                              {2.f, -2.f, true},
                              {2.f, 2.f, false},
                              {-3.5f, 0.f, false},
                              {0.f, 0.f, false},
                              {-2.9f, 0.f, true}}) {
        const std::vector<SceneObject*> hits = Input::HitsAt(Eye.WorldToScreen({5 + x, 5 + y, -1}));
        EXPECT_EQ(Contains(hits, &shape.Object()), isIn) << x << ", " << y;
    }
    shape.Form = Collider::Shape::Rectangle;
    shape.Size = {2, 2};
    // Moves the square of 2 × 2 so that it reaches from 2 to 4 across, relative to the object.
    shape.Offset = {3, 0};
    for (auto [x, isIn] : {std::pair{2.1f, true}, {3.9f, true}, {1.9f, false}, {4.1f, false}, {-3.f, false}})
        EXPECT_EQ(Contains(Input::HitsAt(Eye.WorldToScreen({5 + x, 5, -1})), &shape.Object()), isIn) << x;
    shape.Object().SetActive(false);

    Canvas& shop = Scenes::AddRoot<Canvas>("Shop");
    // As the first of the roots the shop would lie behind the other canvas; its layer has to bring
    // it to the front, and the nested shelf with it.
    shop.Object().SetIndex(0);
    shop.Layer = Layer{60};
    Canvas& shelf = shop.Object().AddChild<Canvas>("Shelf"); // lies where the shop does
    shelf.Object().Rect()->Centre({0, 0}, {100, 100});
    AddImage(shelf.Object(), "Tile", {0, 0}, {100, 100});
    EXPECT_EQ(names(), "Tile Front OnBack Back Near Far");
    Canvas& badge = back.Object().AddChild<Canvas>("Badge");
    badge.Object().Rect()->Centre({0, 0}, {10, 10});
    // With an order of its own the badge leaves its place among Back's children and rises above
    // Front, though not above the shop's layer.
    badge.OwnOrder = true;
    badge.Order = 5;
    AddImage(badge.Object(), "Icon", {0, 0}, {100, 100});
    EXPECT_EQ(names(), "Tile Icon Front OnBack Back Near Far");
    // A canvas inside another keeps the size it was given and isn't fitted to the window.
    EXPECT_AT(badge.Object().Rect()->Size(), 10, 10);

    shop.SetEnabled(false);
    EXPECT_EQ(names(), "Icon Front OnBack Back Near Far") << "what isn't drawn isn't touched";
    shop.Object().SetActive(false);
    badge.Object().SetActive(false);
    // On an image this counts for that image alone, so OnBack is still hit. The same switch on the
    // group below also covers the children.
    back.TakesHits = false;
    front.SetAlpha(0); // unseen, and still in the way
    EXPECT_EQ(names(), "Front OnBack Near Far");
    CanvasGroup& group = back.Object().Add<CanvasGroup>();
    group.TakesHits = false;
    EXPECT_EQ(names(), "Front Near Far");
    front.SetEnabled(false);
    near.SetEnabled(false);
    EXPECT_EQ(names(), "Far");

    SceneObject& window = AddRect(Root, "Window", {200, 0}, {100, 100}).Object();
    // From a window at 200 this puts the row at 0, outside its parent's 150 to 250. That alone
    // doesn't keep it from being hit; the mask does.
    AddImage(window, "Row", {-200, 0}, {100, 100});
    EXPECT_EQ(names(), "Row Far");
    RectMask& mask = window.Add<RectMask>();
    EXPECT_EQ(names(), "Far");
    mask.SetEnabled(false);
    EXPECT_EQ(names(), "Row Far");
    mask.SetEnabled(true);
    Scenes::FindActive("Far")->Destroy();
    EXPECT_EQ(names(), "") << "what goes with this frame isn't touched any more";
}

// A tree whose crown leaves a corner free, and a house behind it.
TEST_F(PointerTest, ATapGoesPastWhereAPictureIsEmpty) {
    SpriteRenderer& tree = Scenes::AddRoot<SpriteRenderer>("Tree");
    tree.Picture = Sprites::Get("world/tree");
    const Vec2 size = Vec2{tree.Picture->Width, tree.Picture->Height} * 0.01f, pivot = tree.Picture->Pivot;
    // Twice the picture's size, so the corner is well within the collider and the picture decides.
    tree.Object().Add<Collider>().Size = size * 2;
    const Vec2 corner = {0.02f, 0.98f};
    ASSERT_TRUE(IsEmptyAt(*tree.Picture, corner));
    EXPECT_TRUE(IsEmptyAt(*tree.Picture, {1.2f, 0.5f})) << "beside it";
    // The way from the pivot to the corner. Moving the tree back by it brings the empty corner to
    // 5, 5, the middle of the window. A picture 2 units wide with its pivot at 0.5 gives (0.02 -
    // 0.5) × 2 = -0.96, so the tree goes to 5.96.
    const Vec2 at = {(corner.X - pivot.X) * size.X, (corner.Y - pivot.Y) * size.Y};
    tree.Object().SetPosition({5 - at.X, 5 - at.Y, 0});
    Collider& house = Scenes::AddRoot<Collider>("House");
    house.Object().SetPosition({5, 5, 1});
    // The tree is nearer, yet the house comes first: an empty spot moves the tree back in the list
    // and doesn't drop it.
    EXPECT_EQ(Input::HitsAt(Screen(0, 0)), (std::vector{&house.Object(), &tree.Object()}));
    tree.FlipX = true; // nobody knows where that one is empty
    EXPECT_EQ(Input::HitsAt(Screen(0, 0)), (std::vector{&tree.Object(), &house.Object()}));
}

// A speech bubble over a house: as far away as that, and still to be tapped.
TEST_F(PointerTest, CanvasesInTheSceneTakeHits) {
    Eye.Orthographic = false;
    Eye.Object().SetRotation(Quat::Euler({30, 0, 0}));
    Canvas& bubble = Scenes::AddRoot<Canvas>("Bubble");
    bubble.InScene = true;
    bubble.Layer = Layer::Default;
    bubble.Object().Rect()->SetSize({400, 200});
    bubble.Object().SetPosition(Eye.Object().Position() + Eye.Forward() * 25 + Vec3(3, 0, 0));
    bubble.Object().SetRotation(Eye.Object().Rotation());
    // Makes the 400 × 200 units of the bubble 4 × 2 in the world.
    bubble.Object().SetLocalScale(0.01f);
    SceneObject& button = AddImage(bubble.Object(), "Button", {100, 0}, {100, 50}).Object();
    button.Add<Clicks>();
    Scenes::AddRoot<Collider>("Behind").Object().SetPosition(button.Position() + Eye.Forward());
    EXPECT_TRUE(Input::Tap(button));
    Frames(2);
    EXPECT_EQ(Told(), "Button click");
    EXPECT_EQ(Input::HitsAt(Eye.WorldToScreen(button.Position())).size(), 2u);
    // The button reaches from 50 to 150, so 20 is on the bubble but on no picture, and a bare
    // canvas takes no hits.
    Vec2 beside = Eye.WorldToScreen(bubble.Object().ToWorld().Point(Vec2{20, 0}));
    EXPECT_TRUE(Input::HitsAt(beside).empty());

    bubble.Object().SetLocalScale(0.001f);
    button.SetLocalScale(0.9f); // as while it is pressed
    EXPECT_TRUE(Input::Tap(button));
}

TEST_F(PointerTest, TapsOnObjectsOnlyWhereTheyCanBeReached) {
    SceneObject& button = AddImage(Root, "Button", {100, 50}, {200, 100}).Object();
    button.Add<Clicks>();
    // The answer says at once whether the button can be reached; the click still needs its two
    // frames.
    EXPECT_TRUE(Input::Tap(button));
    Frames(2);
    EXPECT_EQ(Told(), "Button click");
    // The pivot is now a whole height below the rectangle, which spans 150 to 250 while the object
    // stays at 50. Aiming at the object's position would miss it.
    button.Rect()->SetPivot({0.5f, -1}); // it hangs above its place
    EXPECT_TRUE(Input::Tap(button));
    Frames(2);
    EXPECT_EQ(Told(), "Button click");
    Image& cover = AddImage(Root, "Cover", {0, 0}, {1920, 1080});
    EXPECT_FALSE(Input::Tap(button));
    cover.Object().SetActive(false);
    button.SetActive(false);
    EXPECT_FALSE(Input::Tap(button));
    button.SetActive(true);
    // Calls the handler at once, with no pointer and no frame between.
    EXPECT_TRUE(Input::SendClick(button, {}));
    EXPECT_EQ(Told(), "Button click");
    // The canvas ends at 960 and the button begins at 1100.
    button.Rect()->Centre({1200, 0}, {200, 100});
    EXPECT_FALSE(Input::Tap(button)) << "beside the window";
}

TEST_F(PointerTest, FingersAreListedInTheirOrder) {
    struct Counts : Listener<PointerDownHandler> {
        void OnPointerDown(const PointerEvent&) override {
            Tell(ToText(int(Input::Touches().size())).c_str());
        }
    };
    AddImage(Root, "Garden", {0, 0}, {1920, 1080}).Object().Add<Counts>();
    Input::Press({100, 100}, 1);
    Input::Press({200, 100}, 2);
    Frames();
    EXPECT_EQ(Told(), "Garden 1, Garden 2") << "a second one pinches";
    Input::MoveTo({250, 100}, 2);
    Frames();
    ASSERT_EQ(Input::Touches().size(), 2u);
    EXPECT_EQ(Input::Touches()[0].Finger, 1);
    EXPECT_EQ(Input::Touches()[1].Position, (Vec2{250, 100}));
    // The pointer stays with finger 1, whatever the second one does.
    EXPECT_EQ(Input::PointerPosition(), (Vec2{100, 100}));
    Input::Release(1);
    Frames();
    ASSERT_EQ(Input::Touches().size(), 1u);
    EXPECT_EQ(Input::Touches()[0].Finger, 2);
    Input::Release(2);
    Frames(2);
    EXPECT_TRUE(Input::Touches().empty());
    EXPECT_EQ(Input::PointerPosition(), (Vec2{100, 100})) << "where the first one was lifted";
}

TEST_F(PointerTest, TheWheelPinchesTheWorld) {
    Input::MoveTo({600, 300});
    // The wheel shows up as two touches with the pointer in their middle, which move apart. They
    // are no press, so Held() stays false.
    Input::Wheel(1);
    Frames();
    ASSERT_EQ(Input::Touches().size(), 2u);
    auto apart = [] { return Distance(Input::Touches()[0].Position, Input::Touches()[1].Position); };
    float first = apart(), last = first;
    const int finger = Input::Touches()[0].Finger;
    EXPECT_EQ(Mix(Input::Touches()[0].Position, Input::Touches()[1].Position, 0.5f), (Vec2{600, 300}));
    EXPECT_FALSE(Input::Held());
    // Runs until the touches are gone. The bound of 30 lets a pinch that doesn't end fail the next
    // check instead of looping forever.
    for (int i = 0; i < 30 && Input::Touches().size() == 2; ++i) {
        EXPECT_GE(apart(), last);
        EXPECT_LE(apart(), last * 1.07f) << "it grows gently";
        last = apart();
        Frames();
    }
    EXPECT_TRUE(Input::Touches().empty());
    EXPECT_NEAR(last / first, 1.2f, 0.01f);

    Input::Wheel(1);
    Frames();
    ASSERT_EQ(Input::Touches().size(), 2u);
    EXPECT_NE(Input::Touches()[0].Finger, finger) << "or they would seem to have jumped";
    // A press ends the pinch under way, and its own touch is the one that remains. While it lasts,
    // the wheel adds none.
    Input::Press({600, 300});
    Frames(2);
    EXPECT_EQ(Input::Touches().size(), 1u) << "a hand that holds something holds the world, too";
    Input::Wheel(1);
    Frames();
    EXPECT_EQ(Input::Touches().size(), 1u);
    Input::Release();
    Frames(2);
    EXPECT_TRUE(Input::Touches().empty());

    // A picture over the whole canvas keeps the wheel from the world behind it.
    AddImage(Root, "Dialog", {0, 0}, {1920, 1080});
    Input::Wheel(1);
    Frames();
    EXPECT_TRUE(Input::Touches().empty());
}

TEST_F(PointerTest, KeysHoldForAFrameOrUntilTheyAreLetGo) {
    struct Watch : Component {
        void OnUpdate() override {
            // A quiet frame adds an empty entry, so the commas in the joined text count the
            // frames.
            told.push_back(std::string(Input::WentDown(Key::F2) ? "down " : "") +
                           (Input::IsHeld(Key::F2) ? "held" : "") + (Input::BackPressed() ? "back" : ""));
        }
    };
    Scenes::AddRoot<Watch>("Watch");
    for (bool fast : {false, true}) {
        Input::PressKey(Key::F2);
        ThreeSteps(fast);
        Input::PressKey(Key::Escape);
        ThreeSteps(fast);
        EXPECT_EQ(Told(), "down held, , , back, , ") << (fast ? "fast" : "");
    }
    Time::SetScale(1);
    for (bool repeated : {false, true, true}) { // as long as it is held down
        // Given as single events, unlike PressKey(), so the key stays down until KeyUp. Repeats
        // keep it held but don't make it go down again.
        InputStage::Get().Add({.Type = InputEvent::Kind::KeyDown, .Key = Key::F2, .Repeated = repeated});
        Frames();
    }
    InputStage::Get().Add({.Type = InputEvent::Kind::KeyUp, .Key = Key::F2});
    Frames();
    EXPECT_EQ(Told(), "down held, held, held, ");
    for (bool repeated : {false, true, true}) {
        InputStage::Get().Add({.Type = InputEvent::Kind::KeyDown, .Key = Key::Escape, .Repeated = repeated});
        Frames();
    }
    InputStage::Get().Add({.Type = InputEvent::Kind::KeyUp, .Key = Key::Escape});
    Frames();
    EXPECT_EQ(Told(), "back, , , ") << "one window closes, however long it is held";
    // While the field has the focus, F2 leaves three empty frames, but Escape still comes through
    // as back.
    AddImage(Root, "Field", {0, 0}, {200, 80}).Object().Add<TextField>().Focus();
    Input::PressKey(Key::F2);
    ThreeSteps(false);
    Input::PressKey(Key::Escape);
    ThreeSteps(false);
    EXPECT_EQ(Told(), ", , , back, , ") << "other keys are for the text";
    for (bool repeated : {false, true}) { // as a held one that has ended the typing
        InputStage::Get().Add({.Type = InputEvent::Kind::KeyDown, .Key = Key::F2, .Repeated = repeated});
        Frames();
        // The focus goes between the two events. The repeat belongs to a press that the text has
        // taken, so it must not count as held afterwards.
        if (!repeated)
            TextField::Focused()->Unfocus();
    }
    EXPECT_EQ(Told(), ", ") << "it does nothing else as well";
}

}
