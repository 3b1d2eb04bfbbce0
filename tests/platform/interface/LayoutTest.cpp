/*
 * Checks where rectangles, canvases and layout groups put things, by changing anchors, sizes,
 * cameras or rows and reading the places back. Many reads follow a change with no frame between,
 * so the getters themselves have to bring the layout up to date. Local positions are measured from
 * the parent's pivot, so a test that moves the pivot moves the origin of its numbers. The last
 * test draws layouts by chance and compares their edges with a kept text.
 */
#include "platform/EngineRandom.h"
#include "tests/KeptText.h"
#include "tests/platform/interface/InterfaceTest.h"

namespace ORVO {

using Direction = LayoutGroup::Direction;

// A notch, or round corners: what has to be seen moves away from them.
TEST_F(InterfaceTest, TellsWhatOfTheWindowIsFree) {
    // Setting an area and taking it away again with null each have to send a notice, hence 2 at
    // the end.
    int reshaped = 0;
    WindowReshaped().Add(Sheet, [&] { ++reshaped; });
    const Box free = {50, 20, 1180, 680}, whole = {0, 0, 1280, 720};
    for (const Box* area : {&free, static_cast<const Box*>(nullptr)}) {
        Canvas::SetSafeArea(area);
        const Box now = Canvas::SafeArea(), &wanted = area ? free : whole;
        EXPECT_AT((Vec2{now.X, now.Y}), wanted.X, wanted.Y);
        EXPECT_AT((Vec2{now.Width, now.Height}), wanted.Width, wanted.Height);
    }
    EXPECT_EQ(reshaped, 2);
}

TEST_F(InterfaceTest, RectanglesHangAndStretch) {
    SceneObject& parent = AddRect(Root, "Parent", {0, 0}, {400, 200}).Object();
    parent.Rect()->SetPivot({0, 0}); // its own space begins at its lower left corner
    // The anchors, least and most, are shares of the parent's size; position leads from the anchor
    // to the pivot, and delta is added to the span between the anchors. In the middle: the anchor
    // is at 200, 100 and the pivot at 210, 100, so half of 100 × 50 taken off gives the corner
    // 160, 75. Stretched: the span is 400 × 200, and with -20 and -40 there remain 380 × 160.
    struct Case {
        const char* name;
        Vec2 least, most, pivot, position, delta, corner, size;
    };
    for (const Case& c : {
             Case{"in the middle",
                  {0.5f, 0.5f},
                  {0.5f, 0.5f},
                  {0.5f, 0.5f},
                  {10, 0},
                  {100, 50},
                  {160, 75},
                  {100, 50}},
             Case{"from the upper right",
                  {1, 1},
                  {1, 1},
                  {1, 1},
                  {-10, -20},
                  {100, 50},
                  {290, 130},
                  {100, 50}},
             Case{"stretched", {0, 0}, {1, 1}, {0.5f, 0.5f}, {0, 0}, {-20, -40}, {10, 20}, {380, 160}},
             Case{"as high as its room, from the top",
                  {0, 0},
                  {1, 1},
                  {0.5f, 1},
                  {0, -10},
                  {0, -30},
                  {0, 20},
                  {400, 170}},
             Case{"a bar at the bottom", {0, 0}, {1, 0}, {0.5f, 0}, {0, 5}, {0, 30}, {0, 5}, {400, 30}},
         }) {
        UiRect& rect = parent.AddChild<UiRect>(c.name);
        rect.SetAnchors(c.least, c.most);
        rect.SetPivot(c.pivot);
        rect.SetAnchoredPosition(c.position);
        rect.SetSizeDelta(c.delta);
        EXPECT_EQ(rect.Size(), c.size) << c.name;
        Vec2 corner = parent.WorldToLocal(rect.WorldCorners()[0]).XY();
        EXPECT_AT(corner, c.corner.X, c.corner.Y) << c.name;
    }

    // The margins are left, bottom, right and top: 400 - 10 - 30 = 360 and 200 - 20 - 40 = 140.
    // They hold when the parent grows, so the upper right corner, number 2, comes to 600 - 30 and
    // 300 - 40.
    UiRect& margins = parent.AddChild<UiRect>("Margins").Stretch(10, 20, 30, 40);
    EXPECT_AT(margins.Size(), 360, 140);
    EXPECT_AT(parent.WorldToLocal(margins.WorldCorners()[0]), 10, 20);
    parent.Rect()->SetSize({600, 300});
    EXPECT_AT(margins.Size(), 560, 240);
    EXPECT_AT(parent.WorldToLocal(margins.WorldCorners()[2]), 570, 260);
}

TEST_F(InterfaceTest, PlacesOfObjectAndRectangleAreOne) {
    // Root is 1920 × 1080 about its middle, so its upper right corner is at 960, 540 and the
    // rectangle at 860, 490. Below, the object's position is set and the anchored one read: local
    // 0, 0 is -960, -540 from that corner.
    UiRect& rect = Root.AddChild<UiRect>("Corner").Hang({1, 1}, {1, 1}, {-100, -50}, {40, 40});
    EXPECT_AT(rect.Object().LocalPosition(), 860, 490);
    rect.Object().SetLocalPosition({0, 0, 3});
    EXPECT_AT(rect.AnchoredPosition(), -960, -540);
    // The anchored position has no depth, so the 3 must be kept beside it.
    EXPECT_EQ(rect.Object().LocalPosition(), Vec3(0, 0, 3));
    rect.Object().SetPosition({5, 5, 0}); // before the camera's middle
    EXPECT_AT(rect.AnchoredPosition(), -960, -540);
    rect.Object().SetPosition({6, 5, 0}); // a cell of the board is 108 units
    EXPECT_AT(rect.AnchoredPosition(), -852, -540);

    SceneObject& corner = rect.Object();
    corner.Remove(corner.Add<Image>());
    Frames();
    EXPECT_EQ(corner.Rect(), &rect) << "what else goes leaves it its place";
    corner.Remove(rect);
    Frames();
    EXPECT_EQ(corner.Rect(), nullptr);
}

TEST_F(InterfaceTest, CanvasesFollowTheCameraAtOnce) {
    UiRect& rect = AddRect(Root, "Thing", {108, 0}, {50, 50});
    EXPECT_AT(rect.Object().Position(), 6, 5);
    // No frame runs between this and the next read, so the canvas can't wait for an update.
    Eye.Object().SetPosition({20, 5, -10});
    EXPECT_AT(rect.Object().Position(), 21, 5);
    Vec2 local;
    // The place 118, 5 is 10, 5 from the rectangle's middle at 108, 0. That stays true wherever
    // the camera goes, since the point is fixed in the window.
    ASSERT_TRUE(rect.ToLocal(Screen(118, 5), local));
    EXPECT_AT(local, 10, 5);

    // A perspective camera has the same canvas before it, a thousand times smaller than the world.
    Eye.Orthographic = false;
    Eye.FieldOfView = 40;
    EXPECT_FLOAT_EQ(Canvas::UnitSize(), 0.001f);
    // The canvas is 1080 units of 0.001 high. Its upper half, 0.54, has to fill 20 of the 40
    // degrees, and 0.54 / tan 20° puts it about 1.48 before the camera.
    EXPECT_NEAR(Root.Position().Z, -10 + 0.54 / std::tan(20 * Pi / 180), 1e-4);
    ASSERT_TRUE(rect.ToLocal(Screen(118, 5), local));
    EXPECT_AT(local, 10, 5);
    // The left edge is at 108 - 25 = 83, between the two probes.
    EXPECT_TRUE(rect.Contains(Screen(84, 0)));
    EXPECT_FALSE(rect.Contains(Screen(82, 0)));

    Eye.Object().SetRotation(Quat::Euler({0, 180, 0}));
    ASSERT_TRUE(rect.ToLocal(Screen(118, 5), local));
    EXPECT_AT(local, 10, 5) << "the canvas has turned with the camera";
    // Set while the camera still looks backwards, so turning the camera back leaves the canvas
    // behind it.
    Sheet.InScene = true;
    Eye.Object().SetRotation({});
    EXPECT_FALSE(rect.ToLocal(Screen(118, 5), local)) << "a canvas in the scene stays behind";
}

TEST_F(InterfaceTest, CanvasesFitTheWindow) {
    struct Case {
        // With a match of 1 the height alone sets the scale: the canvas is 1080 units high at both
        // widths. Between 4:3 and 16:9 the expected values rise evenly from 0.25 to 1. The shape
        // 1500 × 1000 lies 0.375 of the way, so 0.25 + 0.75 × 0.375 = 0.53125.
        int width, height;
        float match, unitsWide, unitsHigh;
    };
    for (const Case& c : {
             Case{1920, 1080, 1, 1920, 1080},
             Case{2400, 1080, 1, 2400, 1080},
             Case{1440, 1080, 0.25f, 1786.61f, 1339.96f},
             Case{720, 960, 0.25f, 1473.6f, 1964.8f},
             Case{720, 1560, 0.25f, 1300, 2816.67f},
             Case{1500, 1000, 0.53125f, 1754.29f, 1169.53f},
         }) {
        EngineOptions options;
        options.Headless = true;
        options.Pictures = false;
        options.Width = c.width;
        options.Height = c.height;
        // Each size gets a newly opened engine, and the canvas to be measured is added after that;
        // the fixture's own canvas plays no part here.
        Engine::Open(options);
        Canvas& canvas = Scenes::AddRoot<Canvas>("Canvas");
        EXPECT_NEAR(Canvas::Match(), c.match, 1e-4) << c.width;
        EXPECT_NEAR(canvas.Object().Rect()->Size().X, c.unitsWide, 0.6) << c.width;
        EXPECT_NEAR(canvas.Object().Rect()->Size().Y, c.unitsHigh, 0.6) << c.width;
    }
}

TEST_F(InterfaceTest, RowsStandInOrder) {
    struct Case {
        const char* name;
        Direction runs;
        Vec2 align;
        std::vector<Vec2> middles; // of three boxes of 40 × 20 in 200 × 100, with gaps of 10
    };
    // In the middle, three boxes and two gaps are 80 high, so the middles run from 30 down to -30.
    // The grid goes by its cells, not by the boxes: two cells and a gap are 170 wide, a third
    // would need 260 of the 200, so it starts the next row.
    for (const Case& c : {
             Case{"from the top", Direction::Vertical, {0, 1}, {{-80, 40}, {-80, 10}, {-80, -20}}},
             Case{"in the middle", Direction::Vertical, {0.5f, 0.5f}, {{0, 30}, {0, 0}, {0, -30}}},
             Case{"side by side", Direction::Horizontal, {0.5f, 1}, {{-50, 40}, {0, 40}, {50, 40}}},
             Case{"a grid", Direction::Grid, {0, 1}, {{-60, 30}, {30, 30}, {-60, -20}}},
         }) {
        LayoutGroup& group = AddRect(Root, c.name, {0, 0}, {200, 100}).Object().Add<LayoutGroup>();
        group.Flow = c.runs;
        group.Align = c.align;
        group.Spacing = {10, 10};
        group.CellSize = {80, 40};
        std::vector<UiRect*> boxes;
        for (int i = 0; i < 3; ++i)
            boxes.push_back(&AddRect(group.Object(), "Box", {0, 0}, {40, 20}));
        for (int i = 0; i < 3; ++i) {
            SCOPED_TRACE(c.name + std::string(" ") + std::to_string(i));
            EXPECT_AT(boxes[i]->AnchoredPosition(), c.middles[i].X, c.middles[i].Y);
        }
    }
}

// Whatever has happened, who reads a place gets the one that will be drawn; hidden lists too.
TEST_F(InterfaceTest, AGridThatIsntFullStandsInTheMiddle) {
    LayoutGroup& group = AddRect(Root, "Grid", {0, 0}, {500, 300}).Object().Add<LayoutGroup>();
    group.Flow = Direction::Grid;
    group.CellSize = {100, 50};
    group.Align = {0.5f, 1};
    for (int count = 1; count <= 6; ++count)
        AddRect(group.Object(), "Cell", {0, 0}, {10, 10});
    Frames();
    // Five cells of 100 fill the width. The sixth stands under the first one: an unfinished last
    // row isn't centred by itself.
    EXPECT_AT(group.Object().Child(0).LocalPosition(), -200, 125);
    EXPECT_AT(group.Object().Child(5).LocalPosition(), -200, 75);
    // Counts on a destroyed cell leaving the children at once, so that Child(0) is another one
    // each time. Otherwise five would remain, and the first would still be at -200.
    for (int i = 0; i < 4; ++i)
        group.Object().Child(0).Destroy();
    Frames(2);
    // A single row of two is 200 wide, and that is centred.
    EXPECT_AT(group.Object().Child(0).LocalPosition(), -50, 125);
    EXPECT_AT(group.Object().Child(1).LocalPosition(), 50, 125);
}

TEST_F(InterfaceTest, ReadingBringsLayoutUpToDate) {
    SceneObject& list = AddRect(Root, "List", {0, 0}, {300, 0}).Object();
    list.SetActive(false);
    LayoutGroup& group = list.Add<LayoutGroup>();
    group.Top = -10;
    group.FillWidth = true;
    list.Add<SizeFitter>();
    // With the pivot at the top, the rows' places count from the upper edge, whatever height the
    // fitter gives the list.
    list.Rect()->SetPivot({0.5f, 1});
    std::vector<SceneObject*> rows;
    for (int i = 0; i < 4; ++i)
        rows.push_back(&AddRect(list, "Row", {0, 0}, {10, 50}).Object());

    // The first row begins 10 above the edge, so the content is 4 × 50 - 10 = 190 high and the
    // last row's middle is at 10 - 150 - 25 = -165. Each row that goes brings it up by 50.
    EXPECT_AT(group.ContentSize(), 300, 190);
    EXPECT_AT(rows[3]->Rect()->Size(), 300, 50);
    EXPECT_AT(list.Rect()->Size(), 300, 190);
    EXPECT_AT(rows[3]->LocalPosition(), 0, -165);
    rows[0]->SetActive(false);
    EXPECT_AT(rows[3]->LocalPosition(), 0, -115);
    rows[1]->Destroy();
    EXPECT_AT(rows[3]->LocalPosition(), 0, -65);
    // As the first row its middle is at 10 - 25 = -15. With a height of 80 it ends at -70, so the
    // next row's middle is at -95.
    rows[3]->SetIndex(0);
    EXPECT_AT(rows[3]->LocalPosition(), 0, -15);
    rows[3]->Rect()->SetHeight(80);
    EXPECT_AT(rows[2]->LocalPosition(), 0, -95);
    group.Top = 20;
    // Two different getters are asked, each right after a change, because each has to refresh the
    // height by itself: 20 + 80 + 50 = 150, then 160.
    EXPECT_NEAR(list.Rect()->LocalEdges().Height, 150, 0.1f);
    group.Top = 30;
    EXPECT_NEAR(list.Rect()->SizeDelta().Y, 160, 0.1f);
    group.Top = 0;
    EXPECT_AT(rows[2]->Position(), 5, 5 - 105 / 108.0f);
    EXPECT_AT(group.ContentSize(), 300, 130);

    // Code may move a row, and a group that is switched off leaves them all alone.
    rows[2]->SetLocalPosition({70, -200});
    // The row stays where it was put as long as nothing about the group changes. The row that
    // comes back below lays them out anew: 80 + 50 + 25 = 155.
    EXPECT_AT(rows[2]->LocalPosition(), 70, -200);
    rows[0]->SetActive(true);
    EXPECT_AT(rows[2]->LocalPosition(), 0, -155);
    group.SetEnabled(false);
    rows[0]->SetActive(false);
    EXPECT_AT(rows[2]->LocalPosition(), 0, -155);
}

TEST_F(InterfaceTest, GroupsWithinGroupsFitTheirContent) {
    SceneObject& outer = AddRect(Root, "Outer", {0, 0}, {300, 0}).Object();
    outer.Add<LayoutGroup>();
    outer.Add<SizeFitter>();
    std::vector<SceneObject*> inner;
    for (int i = 0; i < 2; ++i) {
        inner.push_back(&AddRect(outer, "Inner", {0, 0}, {300, 0}).Object());
        inner[i]->Add<LayoutGroup>();
        inner[i]->Add<SizeFitter>();
        AddRect(*inner[i], "Row", {0, 0}, {300, 40});
    }
    AddRect(*inner[0], "Another", {0, 0}, {300, 60});
    // The inner heights, 100 and 40, have to be known before the outer one. Its top is then at 70
    // and the second group reaches from -30 to -70. Ten more units in the first group move the top
    // to 75 and that middle to -55.
    EXPECT_AT(outer.Rect()->Size(), 300, 140);
    EXPECT_AT(inner[1]->LocalPosition(), 0, -50);
    Frames();
    AddRect(*inner[0], "Later", {0, 0}, {300, 10});
    EXPECT_AT(inner[1]->LocalPosition(), 0, -55);

    Label& sign = Root.AddChild<Label>("Sign");
    sign.Wraps = false;
    sign.Object().Add<SizeFitter>().Width = true;
    // The second text shows that the size is fitted again with each change.
    for (const char* text : {"Open", "Back in five minutes"}) {
        sign.SetText(text);
        EXPECT_AT(sign.Object().Rect()->Size(), sign.TextSize().X, sign.TextSize().Y);
    }
    Label& note = Root.AddChild<Label>("Note"); // as wide as its page, and as high as it has to be
    note.Object().Rect()->SetSize({200, 10});
    note.Object().Add<SizeFitter>();
    note.SetText("Back in five minutes, or in ten");
    // The width is left alone, so the text has to wrap, and the height grows with its lines.
    EXPECT_EQ(note.Object().Rect()->Size().X, 200);
    EXPECT_GT(note.Object().Rect()->Size().Y, 2 * note.Size);
}

// Rows, columns and grids by chance, one in the other, with where each piece comes to stand; and again when
// something in them has changed.
TEST_F(InterfaceTest, RowsAndGridsByChance) {
    using EngineRandom::Below, EngineRandom::Coin;
    std::string text;
    // Braces evaluate from left to right, so the width is drawn before the height.
    auto size = [] { return Vec2{float(20 + 10 * Below(8)), float(20 + 10 * Below(5))}; };
    // The kept text depends on the order of the random draws: one more Below() or Coin() changes
    // the sketches that follow, and the text no longer matches.
    for (int sketch = 0; sketch < 40; ++sketch) {
        UiRect& outer = AddRect(Root, "", {0, 0}, {400, 300});
        std::vector<SceneObject*> pieces;
        std::string line;
        auto fill = [&](UiRect& rect, int count) {
            LayoutGroup& group = rect.Object().Add<LayoutGroup>();
            group.Flow = Direction(Below(3));
            group.Spacing = {float(Below(3) * 10), float(Below(3) * 5)};
            group.Align = {float(Below(3)) / 2, float(Below(3)) / 2};
            group.Left = float(Below(2) * 15), group.Right = float(Below(2) * 5);
            group.Top = float(Below(2) * 10), group.Bottom = float(Below(2) * 20);
            group.CellSize = size();
            group.FillWidth = !Below(4), group.FillHeight = !Below(4);
            line += group.Flow == Direction::Grid       ? "grid"
                    : group.Flow == Direction::Vertical ? "column"
                                                        : "row";
            if (!Below(3)) {
                SizeFitter& fitter = rect.Object().Add<SizeFitter>();
                fitter.Width = Coin(), fitter.Height = Coin();
                line += " fits";
            }
            line += ",";
            for (int i = 0; i < count; ++i) {
                UiRect& piece = AddRect(rect.Object(), "", {0, 0}, size());
                piece.SetPivot({float(Below(3)) / 2, float(Below(3)) / 2});
                pieces.push_back(&piece.Object());
            }
        };
        fill(outer, 2 + Below(4));
        // At least two pieces exist by now, so 0 and 1 are both valid. The new pieces join the
        // same list, so the change below can strike them, too.
        fill(*pieces[std::size_t(Below(2))]->Rect(), 1 + Below(4));
        auto tell = [&] {
            Frames();
            for (const SceneObject* piece : pieces) {
                if (!piece->IsActiveInScene())
                    continue;
                const auto corners = piece->Rect()->WorldCorners();
                const Vec3 least = Root.WorldToLocal(corners[0]), most = Root.WorldToLocal(corners[2]);
                // Without the 0.02, lround would take halves away from zero, and a tiny float
                // error could tip them either way. So -12.5 gives -12, and 12.49 gives 13 just as
                // 12.5 does.
                for (float edge : {least.X, least.Y, most.X, most.Y})
                    line += (edge == least.X ? " " : ",") + ToText(int(std::lround(edge + 0.02f)));
            }
        };
        tell();
        SceneObject& one = *pieces[std::size_t(Below(int(pieces.size())))];
        switch (Below(6)) {
        case 0: line += " OFF", one.SetActive(false); break;
        case 1: line += " LARGER", one.Rect()->SetSize({90, 70}); break;
        case 2: line += " LAST", one.MoveToEnd(); break;
        case 3: line += " PUSHED", one.SetLocalPosition({7, 7}); break;
        case 4: line += " WIDER", outer.SetSize({500, 300}); break;
        default: line += " GONE", one.Destroy();
        }
        // A piece with a group of its own takes its pieces along when it goes, so more than one
        // entry may have to leave. It must happen before tell(), which reads through each pointer
        // that is left.
        std::erase_if(pieces, [](const SceneObject* piece) { return piece->IsDestroyed(); });
        tell();
        text += ToText(sketch) + ": " + line + "\n";
        outer.Object().Destroy();
        Frames();
    }
    CompareWithKept("kept", text);
}

}
