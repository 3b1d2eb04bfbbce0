/*
 * Changes the time of day and the season in a running world and checks what can be seen and heard
 * of it. A change is asked for through Weather(), then Frames or Engine::RunFor lets time pass
 * before tints, sounds or raindrops are looked at; where no time passes in between, the effect has
 * to be there at once. The last two tests draw maps in letters of where people are seen or covered
 * and compare them with a kept text.
 */
#include "base/Text.h"
#include "kit/audio/AudioManager.h"
#include "platform/Drawing.h"
#include "platform/Interface.h"
#include "platform/drawing/DrawList.h"
#include "tests/KeptText.h"
#include "tests/seen/Ears.h"
#include "tests/seen/Look.h"
#include "tests/world/WorldTest.h"
#include "world/objects/Rain.h"
#include "world/objects/WeatherControl.h"
#include "world/scene/Sightlines.h"

using namespace ORVO;

namespace {

// Weather() follows the Instance pointer anew at each call, so no test holds on to the weather of
// before across Load().
class WeatherTest : public WorldTest {
protected:
    void SetUp() override {
        AudioManager::Build();
        EnterAndWait();
        Arrange();
    }
    static WeatherControl& Weather() { return *WeatherControl::Instance; }
};

}

// Lamps and lit windows fade in, the sun fades out; afterwards each is as before.
TEST_F(WeatherTest, LightsFadeAtDusk) {
    Repair("Lamp").FixStep(0, true, false);
    Frames(2);
    // An object that is switched off counts as 0 whatever its tint. The sun is searched in the
    // whole world, other names only below the lamp, and what is asked for must exist.
    auto seen = [](const std::string& name) {
        const SceneObject& all = name == "sun" ? *World::Instance->WorldTransform : Look("Lamp").Object();
        const SceneObject& object = *all.FindBelow(name);
        return object.IsActiveInScene() ? object.Get<SpriteRenderer>()->Tint.A : 0;
    };
    EXPECT_EQ(seen("sun"), 1);
    for (bool night : {true, false, true, false}) {
        SCOPED_TRACE(night);
        Weather().ChangeTime(night ? EnvironmentTime::Night : EnvironmentTime::Day);
        // After 1.5 seconds both lights must be on their way, between 0.1 and 0.9; after 2 more
        // they must be at 0 or 1 exactly. So a fade lasts longer than 1.5 and at most 3.5 seconds.
        Engine::RunFor(1.5);
        for (const char* light : {"sun", "lamplight"}) {
            EXPECT_GT(seen(light), 0.1f) << light;
            EXPECT_LT(seen(light), 0.9f) << light;
        }
        Engine::RunFor(2);
        EXPECT_EQ(seen("sun"), night ? 0 : 1);
        EXPECT_EQ(seen("lamplight"), night ? 1 : 0);
        EXPECT_EQ(AmbientColor(), Weather()
                                      .GetSeasonSettings(Weather().GetCurrentSeason())
                                      ->GetAmbientColor(Weather().GetCurrentTime()));
        EXPECT_EQ(Weather().NightObjectsContainer && Weather().NightObjectsContainer->IsActive(),
                  Weather().NightObjectsContainer && night);
    }
    Weather().Pose(EnvironmentTime::Night); // for a picture, at once
    EXPECT_EQ(seen("lamplight"), 1);
}

// A few flashes at a time, then thunder. It ends with the season.
TEST_F(WeatherTest, StormsFlashAndThunder) {
    EXPECT_FALSE(IsShown("puddle"));
    Weather().ChangeSeason(EnvironmentSeason::Stormy);
    Frames();
    EXPECT_TRUE(IsShown("puddle"));
    const SceneObject& flash = Weather().ThunderOverlayImage->Object();
    Ears ears;
    ears.Listen();
    int storms = 0, thunders = 0;
    // dark starts at 9, more than the 1 second that parts two storms, so a flash in the very first
    // frame counts as a new storm.
    double dark = 9, longest = 0, flashes = 0;
    for (double end = Time::Game() + 40; Time::Game() < end; Frames()) {
        for (const Ears::Sound& sound : ears.Listen())
            thunders += sound.Name == "world/thunder";
        if (flash.IsActive()) {
            if (dark > 1) {
                ++storms;
                const Box lit = OnScreen(flash);
                EXPECT_TRUE(lit.Width > 0.99f && lit.Height > 0.99f) << lit.Width << " x " << lit.Height;
            }
            // Adds up the lit frames of one storm and leaves out the short dark gaps; the first
            // lit frame counts 0. With frames of 0.02 seconds, lit, lit, dark, lit gives 0, 0.02,
            // then 0.04. It has to read dark before that is set back to 0.
            flashes = dark > 1 ? 0 : flashes + Time::Frame();
            longest = std::max(longest, flashes);
            dark = 0;
        } else
            dark += Time::Frame();
    }
    EXPECT_TRUE(storms >= 4 && storms <= 14) << storms;
    EXPECT_NEAR(thunders, storms, 1);
    EXPECT_TRUE(longest > 0.1 && longest < 0.8) << longest;
    Weather().ChangeSeason(EnvironmentSeason::Summer);
    Engine::RunFor(10);
    EXPECT_FALSE(flash.IsActive() || IsShown("puddle"));
    EXPECT_EQ(AmbientColor(), Color());
}

// All over the picture, downwards, and not under a roof.
TEST_F(WeatherTest, RainFallsWhereThereIsNoRoof) {
    Eye().SetFocusPoint({412, 0, 376}, 20); // beside the house
    auto drops = [] {                       // their corners, as parts of the picture
        DrawList list;
        list.Clear(Eye().Object().ToWorld(), Eye().Camera().Reach(), {1280, 720}, true);
        Scenes::First<Rain>()->Draw(list, {});
        std::vector<Vec2> corners;
        for (const DrawList::Vertex& vertex : list.Vertices())
            corners.push_back(list.OnScreen(vertex.Place) * Vec2(1 / 1280.f, 1 / 720.f));
        return corners;
    };
    auto within = [](const std::vector<Vec2>& corners, const Box& place) {
        return std::count_if(corners.begin(), corners.end(), [&](Vec2 corner) {
            return corner.X > place.X && corner.X < place.X + place.Width && corner.Y > place.Y &&
                   corner.Y < place.Y + place.Height;
        });
    };
    EXPECT_TRUE(drops().empty());
    Weather().ChangeSeason(EnvironmentSeason::Stormy);
    Engine::RunFor(0.6);
    const std::size_t some = drops().size();
    Engine::RunFor(1);
    const std::vector<Vec2> all = drops();
    // 0.6 seconds into the storm against 1.6: the earlier picture must have 0.4 to 0.6 of the
    // later one's corners. Without any rain, 0 / 0 is no number and fails too.
    EXPECT_NEAR(double(some) / double(all.size()), 0.5, 0.1) << "it begins slowly";
    const Rain& rain = *Scenes::First<Rain>(); // with its last drop
    int fallen = 0;
    for (int frame = 0; frame < 10; ++frame) {
        const Vec3 before = rain.To;
        Frames();
        drops();
        fallen += rain.To.Y < before.Y && rain.To.Y < rain.From.Y;
    }
    EXPECT_GE(fallen, 8);
    EXPECT_GT(all.size(), 3000u) << "it looks thin";
    // Eight boxes, four across and two up, cover the picture. Evenly spread rain would put 0.125
    // of its corners in each; more than 0.03 is asked, which for 3001 corners means at least 91.
    for (float x : {0.f, 0.25f, 0.5f, 0.75f})
        for (float y : {0.f, 0.5f})
            EXPECT_GT(within(all, {x, y, 0.25f, 0.5f}), 0.03 * double(all.size())) << x << " " << y;

    auto& roof = World::Instance->WorldTransform->AddChild<DryPlace>("Roof");
    roof.Size = {5, 3};
    roof.Object().SetPosition({410, 0, 376});
    roof.Object().SetRotation(Eye().Object().Rotation());
    const Vec2 from = Eye().Camera().WorldToViewport(roof.Object().Position()),
               to = Eye().Camera().WorldToViewport(roof.Object().ToWorld().Point({5, 3, 0}));
    // The roof is turned like the camera and so is an upright rectangle on the picture, which two
    // opposite corners describe. A margin of 0.01 on each side keeps drops at its very edge out of
    // the count.
    const Box below = {from.X + 0.01f, from.Y + 0.01f, to.X - from.X - 0.02f, to.Y - from.Y - 0.02f};
    // Rain drawn before the roof was there did cross this place; without that, the 0 in the next
    // check would say nothing.
    EXPECT_GT(within(all, below), 20);
    EXPECT_EQ(within(drops(), below), 0);
    EXPECT_GT(drops().size(), all.size() / 2);
    Load();
    Eye().SetFocusPoint({412, 0, 376}, 20);
    // One frame is too short for rain that begins slowly, so more than half of it can only be
    // there if loading doesn't start the storm anew.
    Frames(1);
    EXPECT_GT(drops().size(), all.size() / 2) << "it has rained all the time";
    Weather().ChangeSeason(EnvironmentSeason::Summer);
    Engine::RunFor(2);
    EXPECT_TRUE(drops().empty()) << "the storm is over";
}

// What goes on until something else does: the air, the music, a finger's ring.
TEST_F(WeatherTest, EachThingIsHeardAsLongAsItLasts) {
    // Names the music first, then the players below the audio manager, each with a space after it,
    // which is why the expected texts end in one. While two tunes cross, both are listed, so a
    // check has to wait until the fade is over.
    auto expect = [](const std::string& sounds, const char* when) {
        std::string heard;
        const AudioManager& audio = *AudioManager::Instance;
        for (const AudioSource* music : {audio.MusicAudioSource1.Get(), audio.MusicAudioSource2.Get()})
            if (music->Enabled() && music->IsPlaying() && music->Volume > 0)
                heard += music->Clip == audio.MainGameMusic ? "theme " : music->Clip->Name + " ";
        for (const AudioPlayer* player : audio.Object().GetAllInChildren<AudioPlayer>())
            if (player->Playing())
                heard += player->PlayingAudioAsset()->Name + " ";
        EXPECT_EQ(heard, sounds) << when;
    };
    expect("theme ambience/day ", "by day");
    Weather().ChangeTime(EnvironmentTime::Night);
    Engine::RunFor(3);
    expect("theme ambience/night ", "at night");
    Weather().Thunder(0.5f, 5);
    EXPECT_TRUE(Weather().ThunderOverlayImage->Object().IsActive());
    // No frame runs between the lit overlay and the next check: changing the season must itself
    // put the flash out.
    Weather().ChangeSeason(EnvironmentSeason::Stormy);
    EXPECT_FALSE(Weather().ThunderOverlayImage->Object().IsActive()) << "a flash of the weather before";
    Engine::RunFor(2);
    expect("theme ambience/rain ", "in the rain");
    Weather().ChangeSeason(EnvironmentSeason::Summer);
    Weather().ChangeTime(EnvironmentTime::Day);
    Engine::RunFor(3);
    Display().ShowUpgradeArrow({640, 360});
    Engine::RunFor(0.4);
    expect("theme ambience/day world/hold ", "a finger holds something");
    Display().HideUpgradeArrow();
    Frames(2);
    expect("theme ambience/day ", "and lets it go");
    AudioManager::Instance->CrossFadeMusic(AudioAsset::Get("music/story-calm")->GetAudioClip(), 0.1f, 1);
    Engine::RunFor(1);
    Load(); // from a level, which has its own
    Engine::RunFor(3);
    expect("theme ambience/day ", "back at home");
}

// Around a well, a bush, a low bed and a lantern that hangs at the height of a face: where somebody can't be
// seen (h), hides them (b), or seems to wear them (w).
TEST_F(WeatherTest, PeopleKnowWhereTheyAreSeen) {
    SceneObject& things = Scenes::AddRoot("Things");
    const Vec3 corner = {394, 0, 376};
    auto put = [&](const char* name, float x, float z, float height = 0) {
        auto& picture = things.AddChild<SpriteRenderer>(name);
        picture.Picture = Sprites::Get(std::string("world/") + name);
        picture.Object().SetPosition(corner + Vec3(x, height, z));
        picture.Object().SetRotation(Eye().Object().Rotation());
    };
    put("well", 2, 2);
    put("bush", 5, 2);
    put("flowers", 8, 2);
    put("lantern-1", 11, 2, 1.5f);
    std::string map;
    for (Sightlines sight : {Sightlines(), Sightlines::FromCamera()}) {
        sight.Add(things);
        // Far rows come first: 11 rows of 49 letters for each of the two ways of looking. The well
        // at 2, 2 stands in the seventh row at the ninth letter.
        for (float z = 5; z >= 0; z -= 0.5f) {
            for (float x = 0; x <= 12; x += 0.25f) {
                const Vec3 place = corner + Vec3(x, 0, z);
                // The first that fits wins: a place that can't be seen is h, whatever else is true
                // of it.
                map += !sight.IsSeen(place)         ? "h"
                       : !sight.HidesNothing(place) ? "b"
                       : sight.WearsAnything(place) ? "w"
                                                    : ".";
            }
            map += "\n";
        }
        map += "\n";
    }
    CompareWithKept("played", map);
}

// Behind somebody who speaks (S), seen from the camera: where the balloon would cover a face (w).
TEST_F(WeatherTest, PeopleKnowWhereWordsCoverThem) {
    const Sightlines sight = Sightlines::FromCamera();
    const Vec3 speaker = {398, 0, 377};
    std::string map;
    for (float z = 383; z >= 376; z -= 0.5f) {
        // Steps of 0.25 and 0.5 are exact in a float, so comparing with == does meet the speaker,
        // in the 13th row at the 17th letter.
        for (float x = 394; x <= 402; x += 0.25f)
            map += Vec3{x, 0, z} == speaker ? "S" : sight.IsBehindWords({x, 0, z}, speaker) ? "w" : ".";
        map += "\n";
    }
    CompareWithKept("played", map);
}
