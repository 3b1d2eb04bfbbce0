/*
 * Moves the garden's camera with simulated fingers, scenes and windows of other shapes, and
 * measures where it ends up. The fixture enters the garden and sets a common view; At then tells
 * where the camera is and Ground which point of the ground lies under a point of the screen. A
 * drag is right when the ground that was under the finger at the start is under it at the end.
 * Hold and FixOnPosition take the camera from the player until they are released. Tests that open
 * another window open the usual one again before they end.
 */
#include "kit/dialogs/Dialogs.h"
#include "platform/Drawing.h"
#include "platform/Engine.h"
#include "platform/Input.h"
#include "platform/Stages.h"
#include "tests/world/WorldTest.h"
#include "world/WorldTasks.h"

using namespace ORVO;

namespace {

// The middle of the garden, where nothing but grass lies under a finger.
constexpr Vec2 Grass = {700, 260};

class WorldCameraTest : public WorldTest {
protected:
    // The frames let the camera settle before a test measures; tests that need another view set it
    // themselves.
    void SetUp() override {
        EnterAndWait();
        Eye().SetFocusPoint({401, 0, 380}, 24);
        Frames(20);
    }

    static Vec3 At() { return Eye().Object().Position(); }
    // Sends a ray from the camera through the screen point and meets it with the level plane at
    // height 0. The point has to lie below the horizon for the ray to meet that plane.
    static Vec3 Ground(Vec2 point) {
        Vec3 where;
        Eye().Camera().ScreenToRay(point).Meets({}, {0, 1, 0}, where);
        return where;
    }
    // Moves in equal steps, one frame each: {-60, 30} in 4 frames goes by {-15, 7.5} a time and
    // ends exactly at the goal. The finger stays down, so that the caller can check the hold and
    // has to call Release itself.
    static void Drag(Vec2 from, Vec2 by, int frames) {
        Input::Press(from);
        Frames(2);
        for (int i = 1; i <= frames; ++i) {
            Input::MoveTo(from + by * (float(i) / float(frames)));
            Frames();
        }
    }
};

void ExpectNear(Vec3 a, Vec3 b, float by, const char* when) {
    EXPECT_LT(Distance(a, b), by) << when << ": " << a.X << " " << a.Y << " " << a.Z << " in place of " << b.X
                                  << " " << b.Y << " " << b.Z;
}

}

TEST_F(WorldCameraTest, TheGroundStaysUnderTheFinger) {
    Vec3 held = Ground(Grass);
    float height = At().Y;
    Drag(Grass, {-60, 30}, 4);
    ExpectNear(Ground(Grass + Vec2{-60, 30}), held, 0.05f, "dragged");
    // Dragging moves the camera level; only two fingers change its height.
    EXPECT_NEAR(At().Y, height, 0.001f);

    // It glides on, a quarter slower in each frame.
    Input::Release();
    Frames(2);
    Vec3 before = At();
    Frames();
    // Two steps of one frame each are compared: after a step of 0.2 the next has to be about 0.15.
    Vec3 first = At() - before;
    before = At();
    Frames();
    // Without this a camera that stands still would pass, since 0 is also three quarters of 0.
    EXPECT_GT(first.Length(), 0.01f);
    ExpectNear(At() - before, first * 0.75f, 0.01f, "gliding");
    Engine::RunFor(2);
    before = At();
    Frames();
    ExpectNear(At(), before, 0.001f, "at rest");
}

// A mouse is always the same finger.
TEST_F(WorldCameraTest, EachDragTakesHoldWhereItBegins) {
    Vec2 by = {-60, 30};
    for (Vec2 from : {Grass, Grass + Vec2{-200, 60}, Grass + Vec2{150, -40}}) {
        // Read anew for each start, after the glide of the drag before has had half a second to
        // die down. The direction changes each time, so the camera stays about the same part of
        // the garden.
        const Vec3 held = Ground(from);
        Drag(from, by, 4);
        ExpectNear(Ground(from + by), held, 0.05f, "again");
        by = by * -1;
        Input::Release();
        Engine::RunFor(0.5);
    }
}

// Neither beyond its border nor after a scene that has begun meanwhile.
TEST_F(WorldCameraTest, ItGlidesNoFurtherThanItMay) {
    Drag(Grass, {-60, 0}, 3);
    Input::Release();
    Frames();
    // Taken one frame after the finger lets go, while the camera still glides. What is left of
    // that glide must not go on when the scene gives the camera back.
    auto scene = Eye().Hold("a scene");
    Frames(20);
    Vec3 before = At();
    scene.Release();
    Frames(10);
    ExpectNear(At(), before, 0.001f, "after the scene");

    // Puts the camera 1 inside the right border. The finger's long way to the left pulls it to the
    // right, over that border.
    Eye().Object().SetPosition(Eye().CameraBoundsCenter + Vec3(Eye().CameraBoundsSize.X * 0.5f - 1, 0, 0));
    Drag(Grass, {-400, 0}, 16);
    Input::Release();
    for (int frame = 0; frame < 10; ++frame) {
        // Compared frame by frame, so that even a short slide outwards fails, though the camera
        // may have come back by the end.
        before = At();
        Frames();
        EXPECT_LE(At().X, before.X) << "at the border, " << frame;
    }
}

// Beyond each edge the garden hardly follows the finger any more.
TEST_F(WorldCameraTest, NobodyDragsItOutOfTheGarden) {
    // The finger goes against Outwards on the screen, because the ground follows it: to move the
    // camera right, one drags left.
    struct Way {
        const char* Edge;
        Vec3 Outwards;
        Vec2 Finger;
    };
    for (const Way& way : {Way{"right", {1, 0, 0}, {-300, 0}},
                           {"left", {-1, 0, 0}, {300, 0}},
                           {"far", {0, 0, 1}, {0, -200}},
                           {"near", {0, 0, -1}, {0, 200}}}) {
        // How far the camera is past the edge, negative inside. With a size of 20 along the axis,
        // a camera 12 from the centre is 12 - 10 = 2 beyond. The abs is for the edges whose
        // Outwards points to the negative side.
        auto beyond = [&] {
            return Vec3::Dot(At() - Eye().CameraBoundsCenter, way.Outwards) -
                   std::abs(Vec3::Dot(Eye().CameraBoundsSize, way.Outwards)) / 2;
        };
        Eye().Object().SetPosition(Eye().CameraBoundsCenter);
        // At the centre beyond() is minus half the size, so taking it away moves the camera
        // outwards by just that half, onto the edge.
        Eye().Object().SetPosition(At() - way.Outwards * beyond());
        Drag(Grass, way.Finger, 10);
        // It gives way a little under the finger, but less than 2.5 for all the length of the
        // drag, and is drawn back after the release.
        EXPECT_GT(beyond(), 0) << way.Edge;
        EXPECT_LT(beyond(), 2.5f) << way.Edge;
        Input::Release();
        Engine::RunFor(1);
        EXPECT_LT(beyond(), 0.01f) << way.Edge;
    }
}

TEST_F(WorldCameraTest, TwoFingersZoom) {
    // The fingers start 160 apart and end 200 apart. For the same ground to stay under both, the
    // camera has to come down.
    Vec2 left = Grass - Vec2{80, 0}, right = Grass + Vec2{80, 0};
    Input::Press(left, 1);
    Frames(2);
    Input::Press(right, 2);
    Frames(2);
    Vec3 leftHeld = Ground(left), rightHeld = Ground(right);
    float height = At().Y;
    left = left - Vec2{20, 0}, right = right + Vec2{20, 0};
    Input::MoveTo(left, 1);
    Input::MoveTo(right, 2);
    Frames(2);
    EXPECT_LT(At().Y, height - 0.5f);
    ExpectNear(Ground(left), leftHeld, 0.2f, "left");
    ExpectNear(Ground(right), rightHeld, 0.2f, "right");

    // The finger that stays holds the ground anew, also when they have turned round each other.
    left = Grass + Vec2{-60, 40};
    Input::MoveTo(left, 1);
    // The fingers now lie at {-60, 40} and {60, -40} from the middle, so the line between them has
    // turned as well as changed its length.
    Input::MoveTo(Grass - Vec2{-60, 40}, 2);
    Frames(2);
    // Taken before the second finger leaves. If the first one kept its old hold on the ground, the
    // camera would jump here.
    Vec3 before = At();
    Input::Release(2);
    Frames(4);
    ExpectNear(At(), before, 0.05f, "one finger less");

    // Both on one point say nothing about the height.
    Input::Press(left, 2);
    Frames(3);
    // The gap between the fingers is 0, so a height worked out from a ratio of gaps could become
    // infinite or NaN.
    EXPECT_TRUE(std::isfinite(At().X) && std::isfinite(At().Y) && std::isfinite(At().Z));
    ExpectNear(At(), before, 0.5f, "both on one point");
}

TEST_F(WorldCameraTest, ComesBackIntoItsBounds) {
    Vec3 most = Eye().CameraBoundsCenter + Eye().CameraBoundsSize * 0.5f;
    // Each shift starts from where the camera came to rest after the one before. They push it out
    // along one axis, two and all three.
    for (Vec3 away : {Vec3(20, 0, 0), Vec3(0, 9, -9), Vec3(0, -6, 6), Vec3(-30, 20, 30)}) {
        Eye().Object().SetPosition(At() + away);
        Engine::RunFor(2);
        Vec3 off = At() - Eye().CameraBoundsCenter, size = Eye().CameraBoundsSize * 0.5f;
        EXPECT_LE(std::abs(off.X), size.X + 0.01f);
        EXPECT_LE(std::abs(off.Y), size.Y + 0.01f);
        EXPECT_LE(std::abs(off.Z), size.Z + 0.01f);
    }
    EXPECT_GT(most.Y, 0);

    // After a scene it glides back before the player has it.
    auto scene = Eye().Hold("a scene");
    Frames(2);
    Eye().Object().SetPosition(Vec3(most.X + 10, At().Y, At().Z));
    scene.Release();
    // The first check comes after 0.25 s, when of the 10 beyond the border less than 7 may be
    // left; the second after 0.6 s in all, when it has to be back. The player has no control at
    // the start of either step, only after both.
    for (double halves : {0.25, 0.35}) {
        EXPECT_FALSE(Eye().IsUserControlled());
        Engine::RunFor(halves);
        EXPECT_LT(At().X, most.X + (halves < 0.3 ? 7 : 0.01f)) << halves;
    }
    EXPECT_TRUE(Eye().IsUserControlled());
}

TEST_F(WorldCameraTest, TheLastHolderGivesItBack) {
    // Two holders at once. The second also moves the camera, to the place that GetFocusPosition
    // works out for the same point and distance.
    auto held = Eye().Hold("one"), fixed = Eye().FixOnPosition("another", {395, 0, 384}, 15);
    Vec3 there = Eye().GetFocusPosition({395, 0, 384}, 15);
    Engine::RunFor(2);
    ExpectNear(At(), there, 0.01f, "fixed");
    Drag(Grass, {100, 0}, 3);
    ExpectNear(At(), there, 0.01f, "not the player's");
    Input::Release();

    // The later holder lets go first, and the earlier one alone still has to keep the player out.
    fixed.Release();
    Frames(3);
    EXPECT_FALSE(Eye().IsUserControlled());
    held.Release();
    Engine::RunFor(1); // it may have to come back into its bounds
    EXPECT_TRUE(Eye().IsUserControlled());
    // A hold has to work again after all the earlier ones were given back.
    held = Eye().Hold("one more");
    EXPECT_FALSE(Eye().IsUserControlled());
}

// After a level one sees what the chapter builds.
TEST_F(WorldCameraTest, EachChapterBeginsWhereItIsBuilt) {
    const auto starts = WorldCharacterController::Instance->ChapterCameraFocusPoints;
    // Place and range are copied out before the first Load, so the checks need nothing of the
    // world that stood before it.
    std::vector<std::pair<Vec3, float>> places;
    for (const auto& start : starts)
        places.emplace_back(start.Point->Position(), start.Range);
    ASSERT_GE(places.size(), 3u);
    StoryProgress& story = Player::Instance.Story;
    for (std::size_t chapter = 0; chapter < places.size(); ++chapter) {
        story.CurrentChapter = StoryBook::Instance().Chapters[chapter]->Name;
        Load();
        Vec3 focus = Eye().GetWorldFocusPoint();
        // The focus may lie anywhere within the start's own range, with 0.6 to spare.
        EXPECT_LT(Distance(focus, places[chapter].first), places[chapter].second + 0.6f) << chapter;
    }
    backendLog.clear();
}

// …and what was made last, when its scene says from where.
TEST_F(WorldCameraTest, AVisitBeginsWhereTheLastRepairWantsIt) {
    struct Work {
        const char* Name;
        int Step;
        bool IsRight; // of the door
    };
    // Outlives the loop, because the last view found is what the loaded garden is measured
    // against.
    std::optional<HomeTask::View> home;
    for (const Work& work : {Work{"Tower", 0, true}, Work{"Swing", 0, false}, Work{"Tower", 1, true},
                             Work{"Letter Box", 0, true}}) { // whose scene says nothing of it
        // The step is made on the thing itself and also entered in the player's state. Latest then
        // has to give the view of this step; the tower comes again after the swing, so the order
        // of the work counts and not the thing.
        Repair(work.Name).FixStep(work.Step, true, true);
        Player::Instance.WorldState.AddFixStep(work.Name, work.Step);
        home = HomeTask::Latest();
        ASSERT_TRUE(home);
        EXPECT_EQ(home->Place.X > 400, work.IsRight) << work.Name;
    }
    Load();
    // The camera has to look at the place and also stand at the distance that the view asks for.
    EXPECT_LT(Distance(Eye().GetWorldFocusPoint(), home->Place), 0.6f);
    EXPECT_NEAR(Distance(At(), home->Place), home->Distance, 1);
    backendLog.clear();
}

TEST_F(WorldCameraTest, AnUprightWindowSeesWhoWorksBesideTheThing) {
    EXPECT_EQ(Eye().DistanceInWindow(10), 10);
    EngineOptions options = Engine::Options();
    options.Width = 720, options.Height = 1560;
    Stages::OpenWindow(options);
    // The narrow window asks for more distance, here about 2.17 times as much. By that factor 30
    // would become 65, but it stops at 36; 40 is already further away and is not brought nearer.
    EXPECT_NEAR(Eye().DistanceInWindow(10), 21.7f, 0.1f);
    EXPECT_EQ(Eye().DistanceInWindow(30), 36); // the whole garden, and no further
    EXPECT_EQ(Eye().DistanceInWindow(40), 40);
    const Vec3 thing = {400, 0, 380}, beside = {403, 0, 380};
    Eye().SetFocusPoint(thing, Eye().DistanceInWindow(8));
    // Shows that the list given to GetPositionToSee is needed: the greater distance alone doesn't
    // bring in a point 3 to the side.
    EXPECT_FALSE(Eye().IsPointInView(beside, 0));
    Eye().Object().SetPosition(Eye().GetPositionToSee(thing, 8, {beside}));
    // Looks a little past both ends, 2 on the thing's far side and 0.8 outside the one beside it,
    // so that neither is cut off at the edge.
    for (Vec3 place : {thing - Vec3(2, 0, 0), beside + Vec3(0.8f, 0, 0)})
        EXPECT_TRUE(Eye().IsPointInView(place, 0)) << place.X;
    Stages::OpenWindow(Engine::Options());

    // Also when the window becomes narrow while the camera is there.
    const auto fixed = Eye().FixOnPosition("chooser", thing, 8, {beside});
    Engine::RunFor(2);
    // The window changes after the camera was fixed, so its position has to be worked out again
    // from the places it was given.
    Stages::OpenWindow(options);
    Engine::RunFor(2);
    EXPECT_TRUE(Eye().IsPointInView(beside, 0));
    Stages::OpenWindow(Engine::Options());
}

TEST_F(WorldCameraTest, ASceneShowsTheSameWhenTheWindowTurns) {
    // Lies 1.9 beside the focus, inside the picture of the usual window, and has to stay inside
    // when the window is upright.
    const Vec3 aside = {401.9f, 0, 380};
    const auto scene = Eye().Hold("a scene");
    Eye().SetFocusPoint({400, 0, 380}, 9);
    Frames(2);
    const Vec3 before = At();
    ASSERT_TRUE(Eye().IsPointInView(aside, 0));
    EngineOptions options = Engine::Options();
    options.Width = 720, options.Height = 1560;
    Stages::OpenWindow(options);
    Frames(2);
    EXPECT_TRUE(Eye().IsPointInView(aside, 0));
    Stages::OpenWindow(Engine::Options());
    Frames(2);
    // The way back has to end at the starting place; a distance added for the narrow window must
    // not remain in the camera's position.
    ExpectNear(At(), before, 0.01f, "turned back");
}

TEST_F(WorldCameraTest, ATabletSeesAllOfWhoWorksBesideTheThing) {
    EngineOptions options = Engine::Options();
    options.Width = 960, options.Height = 720;
    Stages::OpenWindow(options);
    const Vec3 thing = {400, 0, 380}, beside = {403.6f, 0, 380};
    Eye().SetFocusPoint(thing, 8);
    EXPECT_FALSE(Eye().IsPointInView(beside, 0));
    Eye().Object().SetPosition(Eye().GetPositionToSee(thing, 8, {beside}));
    // The last point is 2.5 above the ground: who stands there has to be seen at full height, not
    // just at the feet.
    for (Vec3 place : {thing - Vec3(2, 0, 0), beside + Vec3(0.7f, 0, 0), beside + Vec3(0.7f, 2.5f, 0)})
        EXPECT_TRUE(Eye().IsPointInView(place, 0)) << place.X << " " << place.Y;
    Stages::OpenWindow(Engine::Options());
}

// A scene that looks at a place shows those who play there, and doesn't go back for who plays elsewhere.
TEST_F(WorldCameraTest, ATabletSeesWhoPlaysAtAPlace) {
    EngineOptions options = Engine::Options();
    options.Width = 960, options.Height = 720;
    Stages::OpenWindow(options);
    KeepStill();
    // Warp sets the person down at once, with no walk that would still be under way when the scene
    // starts.
    auto put = [](const char* name, float x) -> const SceneObject& {
        WorldCharacter& person = *WorldCharacterController::Instance->GetWorldCharacter(name);
        person.NavMeshAgent->Warp({x, 0, 380});
        return person.Object();
    };
    // The camera jumps there in 0s, and the long wait keeps the scene running when it is checked
    // after 4 seconds.
    const SceneText scene = {
        "test", "", "test",
        Outline::Read("Tom waves\nEdda waves\ncamera at 400 0 380, distance 10, in 0s\nwait 9").Below};
    for (float side : {1.f, -1.f}) {
        SCOPED_TRACE(side);
        // On the right side they stand at 403.8 and 408, on the left at 396.2 and 392. The nearer
        // one belongs to the place the camera looks at, the other doesn't.
        const SceneObject &near = put("Tom", 400 + 3.8f * side), &far = put("Edda", 400 + 8 * side);
        Director().StartAnimation(StoryBook::Instance().MakeScene(scene), nullptr);
        Engine::RunFor(4);
        // Once the scene was over the camera could have moved away, and the checks below would
        // tell nothing about it.
        ASSERT_TRUE(World::IsPlayingStory());
        EXPECT_TRUE(Eye().IsPointInView(near.Position() + Vec3(0.5f * side, 0, 0), 0));
        EXPECT_FALSE(Eye().IsPointInView(far.Position(), 0));
        // Ends what is left of the wait, so that the next side starts with no scene running.
        Director().Skip();
        Engine::RunFor(1);
    }
    Stages::OpenWindow(Engine::Options());
}

// Something upright stays under the finger that holds it.
TEST_F(WorldCameraTest, WhatStandsThereCanBeHeld) {
    Repair("Sign").FixStep(0, true, true);
    Look("Sign").SaveChoice(false);
    Eye().SetFocusPoint(Look("Sign").Object().Position(), 20);
    Engine::RunFor(1);
    // A point 1.6 above the ground. If the drag held the ground behind it, the board, being nearer
    // to the camera, would run ahead of the finger.
    const Vec3 board = Look("Sign").Object().Position() + Vec3(0, 1.6f, 0);
    const Vec2 sign = Eye().Camera().WorldToScreen(board);
    Drag(sign, {-50, 0}, 4);
    // Measured on the screen, not in the world: the board has to be within 4 pixels of where the
    // finger went.
    EXPECT_LT(Distance(Eye().Camera().WorldToScreen(board), sign + Vec2{-50, 0}), 4);
    Input::Release();
}

// On the ground in the middle of the picture.
TEST_F(WorldCameraTest, TheWorldIsHeardFromWhereItIsSeen) {
    for (float x : {397.f, 403.f}) {
        Eye().SetFocusPoint({x, 0, 380}, 24);
        Frames(2);
        // The listener has to go sideways with the view, but lie lower than half the camera's
        // height and further into the garden than the camera itself.
        const Vec3 ears = AudioListener::Current()->Object().Position();
        EXPECT_NEAR(ears.X, x, 0.3f);
        EXPECT_LT(ears.Y, At().Y / 2);
        EXPECT_GT(ears.Z, At().Z);
    }
}

TEST_F(WorldCameraTest, DialogsCoverIt) {
    Dialogs::Open<PlayForDiamondsDialog>();
    Engine::RunFor(1);
    Vec3 before = At();
    Drag(Grass, {100, 0}, 3);
    ExpectNear(At(), before, 0.001f, "covered");
    Input::Release();
    Dialogs::CloseAll();
    Engine::RunFor(1);
    GameTutorials::Instance->ShowTextTutorial("TUTORIALS/TUTORIAL_STORYBOOK_3", {0, 0});
    Engine::RunFor(0.5);
    // Read anew, since the camera need not be where it was before the dialog. No dialog is open
    // now, so the lesson alone has to keep the drag from it.
    before = At();
    Drag(Grass, {100, 0}, 3);
    ExpectNear(At(), before, 0.001f, "a lesson");
    Input::Release();
}
