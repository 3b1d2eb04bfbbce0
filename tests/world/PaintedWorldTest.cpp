/*
 * Photographs parts of the world and judges the pictures. One test builds a small garden from
 * text, wakes it and compares the capture with a kept picture. The other has StoryStage photograph
 * a place by day and by night and measures the middle pixel of both.
 */
#include "base/Text.h"
#include "platform/Drawing.h"
#include "tests/KeptPicture.h"
#include "tests/platform/EngineTest.h"
#include "tests/session/RealPictures.h"
#include "tests/world/OtherWorld.h"
#include "tests/world/WorldTest.h"

using namespace ORVO;

// A corner of a garden as the player sees it: ground with its light, what stands before what, and shadows.
struct PaintedWorld : EngineTest {
    PaintedWorld() : EngineTest({.Width = 480, .Height = 270}) {}
};

// The whole one.
struct PaintedHouse : WorldTest {
    PaintedHouse() {
        OpenWithPictures();
        StartProcess();
        LogIn();
    }
};

TEST_F(PaintedWorld, ACornerOfAGarden) {
    Camera& eye = Scenes::AddRoot<Camera>("Eye");
    eye.Object().SetPosition({0, 8, -11});
    eye.Object().SetRotation(Quat::Euler({30, 0, 0}));
    eye.FieldOfView = 30;
    SetAmbientColor({}); // whatever time it was before
    {
        OtherWorld garden(R"(
camera, down 30, from 0 0 0, to 1 1 1
light d4e6c8
    -5 0, reach 6 4, tint ffb060
    5 0, reach 5 4, tint 4060c0, strength 0.6
ground world/ground-grass, wide 3
    -12 -4, 12 -4, 12 14, -12 14
ground world/ground-paving, wide 2, rim 0.3, coloured 8a6a4a
    -1.5 -4, 1 -4, 1 5, -1.5 5
picture world/tree at -4 4, size 0.8
picture world/bush at -3.4 3.2
picture world/barrel at -2.6 2.6, tint ff8080
picture world/lamp-1 at 1.8 2
    picture ui/glow at 0 2.4, order -1, glows
picture world/well at 4 3, mirrored
picture world/flowers at 3.4 1.6, size 1.3
group at 0 6, size 0.7
    picture world/sign-1
    picture world/flowers at 1 0.5, turned 20, order 1
)");
        EXPECT_EQ(Join(garden.Problems, "\n"), "");
        SceneObject& things = *garden.Things.WorldTransform;
        // Switched off while the things still sleep, so that no weather gets into the kept
        // picture.
        things.Get<WeatherEffect>()->SetEnabled(false);
        // The root is inactive and destroyed at the end of this block. Without that parent the
        // things wake and outlive it.
        things.SetParent(nullptr); // they stay, awake
    }
    Frames(2);
    ComparePicture("painted", Capture(eye, {0, 0, 1, 1}));
}

// Whoever talks stands before the place that the stage names, out of focus but in its colours.
TEST_F(PaintedHouse, IsPhotographedForAStage) {
    EnterAndWait();
    const Vec3 place = {400, 1, 380};
    auto& wall = Scenes::AddRoot<SpriteRenderer>("Wall");
    // Four pixels of pure red, so that red must stay the strongest channel in whatever light the
    // wall is photographed.
    wall.Picture = MakeSprite({2, 2, {255, 0, 0, 255, 0, 0, 255, 0, 0, 255, 0, 0}});
    wall.UseMaterial(World::Material());
    wall.Object().SetPosition(place);
    wall.Object().SetRotation(Eye().Object().Rotation());
    wall.Object().SetLocalScale(100);
    KeepStill();
    WorldCharacter& tom = *WorldCharacterController::Instance->GetWorldCharacter("Tom");
    // Tom stands at {400, 0, 379}, one unit before the wall, and would spoil the picture if Look
    // didn't hide him.
    tom.NavMeshAgent->Warp(place - Vec3(0, 1, 1));
    Frames(2);
    const Sprite* photograph = StoryStage{.Place = place, .Distance = 12}.Look();
    ASSERT_TRUE(photograph);
    const Color light = AmbientColor();
    const Sprite* byNight = StoryStage{.Place = place, .Distance = 12, .AtNight = true}.Look();
    EXPECT_EQ(AmbientColor(), light) << "it is still day";
    EXPECT_EQ(tom.Object().GetInParents<CanvasGroup>()->Alpha, 1) << "who stands in the way is back";

    auto& frame = Scenes::AddRoot<SpriteRenderer>("Photograph");
    frame.Object().SetPosition({0, 9000, 5});
    auto& eye = Scenes::AddRoot<Camera>("Whoever looks at it");
    eye.Object().SetPosition({0, 9000, 0});
    eye.HalfHeight = 0.2f;
    for (const Sprite* picture : {photograph, byNight}) {
        frame.Picture = picture;
        const PixelImage seen = Capture(eye, {0, 0, 1, 1});
        // Row times width plus column, three bytes a pixel: in a picture of 4 by 2 that is 3 * (1
        // * 4 + 2) = 18.
        const std::uint8_t* middle =
            &seen.Pixels[std::size_t(3 * (seen.Height / 2 * seen.Width + seen.Width / 2))];
        EXPECT_GT(middle[0], 2 * middle[1]);
        EXPECT_GT(middle[0], 2 * middle[2]);
        // Only the picture by day may be brighter than 240; the one by night is darker but still
        // red.
        EXPECT_EQ(middle[0] > 240, picture == photograph) << "as bright as the garden";
    }
    FreeSprite(wall.Picture);
}
