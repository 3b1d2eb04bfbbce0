/*
 * Plays through the garden of the world scene and checks what a player would notice: the gate,
 * cat, hens and mice, animals described in text, herb beds, signs for later chapters, the guest
 * window and the swing. SetUp enters the world before each test. A test then changes something
 * through a scene object or a shared instance such as Player::Instance, lets the engine run for a
 * stretch of game time, and looks at the objects again. The stretches are part of what is checked:
 * a look taken earlier or later would meet another stage of the same movement.
 */
#include "base/Text.h"
#include "kit/audio/AudioManager.h"
#include "platform/Animator.h"
#include "platform/Input.h"
#include "platform/Localisation.h"
#include "platform/Walking.h"
#include "platform/scene/SceneTree.h"
#include "platform/sound/SoundMixer.h"
#include "player/calls/StoryCalls.h"
#include "tests/KeptText.h"
#include "tests/world/WorldTest.h"
#include "world/WorldTasks.h"
#include "world/animals/AnimalFigure.h"
#include "world/animals/Animals.h"
#include "world/objects/ChapterTeaser.h"
#include "world/objects/GardenGate.h"
#include "world/objects/SeasonalStation.h"
#include "world/people/WorldCharacter.h"
#include "world/people/WorldCharacterController.h"
#include "world/scene/WorldLayout.h"

using namespace ORVO;

namespace {

class GardenTest : public WorldTest {
protected:
    void SetUp() override { EnterAndWait(); }

    // A mouse counts as hidden by its height, below -1, and not by being inactive. The mouse test
    // relies on this to find the one that is out.
    static std::vector<Mouse*> ShownMice() {
        std::vector<Mouse*> shown = Scenes::All<Mouse>();
        std::erase_if(shown, [](Mouse* mouse) { return mouse->Object().Position().Y < -1; });
        return shown;
    }
    static std::string Says(const ChapterTeaser& teaser) {
        return teaser.UnlockChapterLocalizer->Object().Get<Label>()->Text();
    }
};

}

TEST_F(GardenTest, TheGateOpensForWhoWalksThrough) {
    AudioManager::Build();
    Repair("Gate").FixStep(0, true, false);
    Engine::RunFor(1);
    GardenGate& gate = *Scenes::All<GardenGate>().at(0);
    EXPECT_EQ(gate.Opened(), 0);
    WorldCharacter& tom = *WorldCharacterController::Instance->GetWorldCharacter("Tom");
    tom.CancelCurrentAction();
    // Tom's action is cancelled and his list of animations emptied before the warp, so that the
    // walk ordered below is all he has to do.
    tom.WorldAnimations = {};
    tom.NavMeshAgent->Warp({396.6f, 0, 372.5f});
    // Each gate sound is added with a space behind it, so the string keeps order and number: a
    // gate that opened twice would make it longer and fail the last check.
    std::string heard;
    SoundMixer::Get().Heard.Add(gate, [&](const AudioSource&, const AudioClip& clip) {
        heard += clip.Name.starts_with("world/gate") ? clip.Name + " " : "";
    });
    tom.WalkTo({396.6f, 0, 378}, 1.5f);
    const float where = gate.Object().Position().Z;
    // He is caught 0.3 short of the gate, walking towards greater Z. The gate has to be open by
    // then, not just when he stands in it.
    ASSERT_TRUE(Engine::RunUntil([&] { return tom.Object().Position().Z > where - 0.3f; }, 10));
    EXPECT_EQ(gate.Opened(), 1);
    Engine::RunFor(4);
    EXPECT_EQ(gate.Opened(), 0);
    EXPECT_EQ(heard, "world/gate world/gate-shut ");
}

// --- Animals ---

TEST_F(GardenTest, TheCatGoesFromPlaceToPlaceAndRestsThere) {
    Animal& cat = *Scenes::All<Animal>().at(0);
    std::set<AnimalArea*> visited;
    std::set<std::string> done;
    AnimalArea* last = nullptr;
    Vec3 lies;
    bool walked = false, isIdle = false;
    // 6000 steps of 0.1 make ten minutes of game time, enough for the cat to get round to all its
    // areas. "since" counts the steps in a row in which it has had a path.
    for (int i = 0, since = 0; i < 6000; ++i) {
        Engine::RunFor(0.1);
        bool walks = cat.NavMeshAgent->HasPath();
        const std::string does = cat.Object().GetInChildren<Animator>()->CurrentState();
        done.insert(does);
        since = walks ? since + 1 : 0;
        if (since > 10) // it has got up
            ASSERT_EQ(does, "walks");
        // Without a path the place is noted anew at each step, so "lies" ends up as the spot it
        // sets out from. Three steps into the walk it must still be there if it was resting, since
        // it has to get up first. A cat that only stood may leave at once and isn't checked.
        if (since == 0)
            lies = cat.Object().Position(), isIdle = does != "stands" && does != "walks";
        else if (since == 3 && isIdle)
            ASSERT_LT(Distance(cat.Object().Position(), lies), 0.05f) << "it slides away as it lay";
        // The exchange yields the previous step's value and stores the new one, so this holds just
        // in the step where a path has ended, that is, on arrival.
        if (std::exchange(walked, walks) && !walks)
            for (const Ref<AnimalArea>& area : cat.Areas)
                if (Distance(area->Object().Position(), cat.Object().Position()) < area->Range + 0.3f) {
                    // An area with range 0 is a single spot, so choosing it twice running would
                    // mean getting up for nothing. A wider area may follow itself, as it offers
                    // another place.
                    EXPECT_FALSE(area->Range == 0 && area == last) << "it got up to lie down again";
                    last = area.Get();
                    visited.insert(last);
                }
    }
    EXPECT_EQ(visited.size(), cat.Areas.size());
    // A trigger's BoolName is also the name of the animator state it leads to, which is why the
    // states collected above can be compared with it.
    for (const Ref<AnimalArea>& area : cat.Areas)
        for (const AnimalArea::Trigger& trigger : area->Triggers)
            EXPECT_TRUE(done.contains(trigger.BoolName)) << trigger.BoolName;
}

TEST_F(GardenTest, AnAnimalStrollsAllOverItsPlace) {
    auto& meadow = Scenes::AddRoot("Meadow").Add<AnimalArea>();
    meadow.Object().SetPosition({400, 0, 380});
    meadow.Range = 4;
    // Both corners start at the centre and are pushed outwards by each place. The circle is 8
    // across, so a spread of more than 5 both ways fails if the places crowd around the middle.
    Vec3 least = {400, 0, 380}, most = least;
    for (int i = 0; i < 300; ++i) {
        const Vec3 place = meadow.GetRandomPosition();
        EXPECT_LE(Distance(place, meadow.Object().Position()), 4.001f);
        least = {std::min(least.X, place.X), 0, std::min(least.Z, place.Z)};
        most = {std::max(most.X, place.X), 0, std::max(most.Z, place.Z)};
    }
    EXPECT_GT(most.X - least.X, 5);
    EXPECT_GT(most.Z - least.Z, 5);
}

TEST_F(GardenTest, TheCatLiesAsItLikesIt) {
    Animal& cat = *Scenes::All<Animal>().at(0);
    // Only spots with range 0 remain, where the direction matters as well. The place below has to
    // be picked after this, or at(0) could be an area for strolling.
    std::erase_if(cat.Areas, [](const Ref<AnimalArea>& area) { return area->Range > 0; });
    const SceneObject& place = cat.Areas.at(0)->Object();
    ASSERT_TRUE(Engine::RunUntil(
        [&] {
            // Being near isn't enough, as the cat may just be passing; it must have no path left,
            // too.
            return Distance(cat.Object().Position(), place.Position()) < 0.3f && !cat.NavMeshAgent->HasPath();
        },
        120));
    Engine::RunFor(2);
    // 0.98 allows about 11 degrees between the two directions.
    EXPECT_GT(Vec3::Dot(cat.Object().Forward(), place.Forward()), 0.98f);
}

TEST_F(GardenTest, TheCatLeavesWhereWorkBegins) {
    Animal& cat = *Scenes::All<Animal>().at(0);
    auto does = [&] { return cat.Object().GetInChildren<Animator>()->CurrentState(); };
    // The cat must be at rest when it is warped, for the test asks whether that pose is dropped.
    ASSERT_TRUE(Engine::RunUntil([&] { return does() != "stands" && does() != "walks"; }, 120));
    const FixGroup& work = Repair("Swing");
    const Vec3 place = work.Object().Position();
    cat.NavMeshAgent->Warp(place);
    work.ClearTheWay();
    Engine::RunFor(0.7);
    EXPECT_EQ(does(), "stands") << "it doesn't lie there as it lay here";
    // Held against each area in turn, this asks for the farthest one: with areas 5 and 20 away
    // from the work, the cat has to be more than 19.5 away.
    for (const Ref<AnimalArea>& area : cat.Areas)
        EXPECT_GT(Distance(cat.Object().Position(), place),
                  Distance(area->Object().Position(), place) - 0.5f);
}

// It would stroll through the picture, behind whoever speaks.
TEST_F(GardenTest, TheCatStaysWhereItIsDuringAScene) {
    const Animal& cat = *Scenes::All<Animal>().at(0);
    // The script is nothing but a wait, so the scene is running without moving anybody itself.
    const SceneText scene = {"test", "", "test", Outline::Read("wait 200").Below};
    Director().StartAnimation(StoryBook::Instance().MakeScene(scene), nullptr);
    Engine::RunFor(20); // on its way it may go on
    const Vec3 place = cat.Object().Position();
    Engine::RunFor(100);
    EXPECT_LT(Distance(cat.Object().Position(), place), 0.1f);
}

TEST_F(GardenTest, HensStayNearTheirPlace) {
    std::map<Chicken*, Vec3> starts;
    for (Chicken* hen : Scenes::All<Chicken>())
        starts[hen] = hen->Object().Position();
    // Without hens the loops below would have nothing to check and the test would pass.
    ASSERT_FALSE(starts.empty());
    std::set<Chicken*> moved;
    for (int i = 0; i < 60; ++i) {
        Engine::RunFor(1);
        for (const auto& [hen, start] : starts) {
            // Measured from where the hen began, not from the last look, so that a slow drift away
            // shows up as well.
            float distance = Distance(hen->Object().Position(), start);
            EXPECT_LT(distance, 6);
            if (distance > 0.5f)
                moved.insert(hen);
        }
    }
    EXPECT_EQ(moved.size(), starts.size());
}

TEST_F(GardenTest, WhoTouchesAMouseSeesItElsewhere) {
    std::set<int> places;
    for (int i = 0; i < 12; ++i) {
        std::vector<Mouse*> shown = ShownMice();
        ASSERT_EQ(shown.size(), 1u);
        int id = shown[0]->Id;
        places.insert(id);
        Eye().SetFocusPoint(shown[0]->Object().Position(), 12);
        Engine::RunFor(0.5);
        // Odd rounds tap the screen, which needs the camera moved there first. Even rounds call
        // OnClick for two fingers at once: the second touch reaches a mouse that has just been
        // touched, and still exactly one mouse may be out afterwards.
        if (i % 2)
            Input::Tap(Eye().Camera().WorldToScreen(shown[0]->Object().Position() + Vec3(0, 0.2f, 0)));
        else
            for (int finger : {1, 2})
                shown[0]->OnClick({.Pointer = finger});
        Engine::RunFor(1);
        ASSERT_EQ(ShownMice().size(), 1u);
        EXPECT_NE(ShownMice()[0]->Id, id);
    }
    EXPECT_EQ(places.size(), 3u);
    Mouse& mouse = *ShownMice()[0];
    mouse.ShowHide(false);
    Vec3 hidden = mouse.Object().Position();
    // Hiding a hidden mouse must not sink it any further.
    mouse.ShowHide(false);
    EXPECT_EQ(mouse.Object().Position(), hidden);
    mouse.ShowHide(true);
    // No time has passed since it was shown, so its height must still be zero, from which it
    // grows.
    EXPECT_EQ(mouse.Object().GetInChildren<Animator>()->Object().LocalScale().Y, 0) << "it pops up";
}

// The head of assets/world/animals.txt explains the words.
TEST_F(GardenTest, AnAnimalMovesAsItsFigureSays) {
    Arrange();
    {
        Building build;
        // After a part come pairs of time and value: "Tail 0 0, 1.5 40, 3 0" turns the tail to 40
        // in the middle of the three seconds and back again. The looks below are timed to these
        // numbers.
        WorldLayout(*World::Instance).Read("t", R"(
figure Beast, stride 0.5, casts cat
    Body 0,0 world/animals/hive
        Tail 50,100 world/animals/bee
    Dreams 0,200 world/animals/hive-straw
    loop stands 1
    loop sits 3
        Tail 0 0, 1.5 40, 3 0
        Body up 0 0, 1.5 50, 3 0
        Body aside 1 30
        Tail tall 0 1, 3 2
        Tail wide 1.5 0.5
        shows Dreams
    loop walks 0.8
        Tail 0 -10, 0.4 10, 0.8 -10
    once touched 1
        Body up 0 0, 0.5 100, 1 0
        sound 0.2 world/cat
animal Beast at 400 380, speed 1)");
    }
    SceneObject& animal = *World::Instance->WorldTransform->FindBelow("Beast");
    AnimalFigure* figure = animal.Get<AnimalFigure>();
    std::string told;
    // Adds one line to the report. Parts that aren't active are left out, so Dreams appears only
    // while a move shows it. The remainder turns an angle of 350 into -10, and the rounding keeps
    // tiny differences out of the text.
    auto look = [&](const std::string& when) {
        told += when + ":";
        for (const char* name : {"Figure", "Body", "Tail", "Dreams"}) {
            const SceneObject& part = *animal.FindBelow(name);
            if (part.IsActive())
                told += Format("  {0} at {1} {2} turned {3} size {4} {5}", name,
                               Fixed(part.LocalPosition().X, 1), Fixed(part.LocalPosition().Y, 1),
                               Fixed(std::remainder(part.LocalRotation().Euler().Z, 360.f), 0),
                               Fixed(part.LocalScale().X, 1), Fixed(part.LocalScale().Y, 1));
        }
        told += "\n";
    };
    EXPECT_LT(animal.FindBelow("Body")->Get<SpriteRenderer>()->Order,
              animal.FindBelow("Tail")->Get<SpriteRenderer>()->Order)
        << "what is written first lies behind";
    Frames(2);
    look("stands");
    figure->SetMove("sits", true);
    for (const char* when : {"sits down", "sits", "still sits"}) {
        Engine::RunFor(0.75);
        look(when);
    }
    // The second look came at 1.5 seconds, this one comes at 4.5: one whole loop of 3 lies between
    // them, so the pose should be the same.
    Engine::RunFor(2.25);
    look("sits, a round later");
    figure->SetMove("sits", false);
    Engine::RunFor(1);
    look("up again");
    int cries = 0;
    // Only sounds from the animal's own object add one; whatever else sounds in the garden adds
    // nothing.
    SoundMixer::Get().Heard.Add(
        *figure, [&](const AudioSource& source, const AudioClip&) { cries += &source.Object() == &animal; });
    figure->React();
    // Half a second is the top of the jump in "touched" and past its sound at 0.2, so one look
    // catches both.
    Engine::RunFor(0.5);
    look("touched");
    EXPECT_EQ(cries, 1);
    EXPECT_EQ(figure->ReactionLength(), 1);
    // The reaction lasts one second and half of it is over; this lets it end before the scene asks
    // for the next.
    Engine::RunFor(1);
    WorldTask scene;
    scene.Action = WorldTask::WorldTaskAction::PlayAnimation;
    scene.TargetName = "Beast";
    scene.AnimationTrigger = "OnClick";
    scene.StartTask();
    Engine::RunFor(0.5);
    EXPECT_EQ(cries, 2) << "a scene can have it done, too";
    Engine::RunFor(1);
    animal.Get<Walker>()->SetDestination({396, 0, 380});
    for (const char* when : {"turns", "walks", "walks on"}) { // two rounds a second take it a unit far
        Engine::RunFor(0.1);
        look(when);
    }
    ASSERT_TRUE(Engine::RunUntil([&] { return !animal.Get<Walker>()->HasPath(); }, 10));
    Engine::RunFor(0.5);
    look("has arrived");
    // At half the size a stride covers 0.25 instead of 0.5, so at speed 1 it takes four rounds a
    // second rather than two.
    animal.SetLocalScale(0.5f);
    animal.Get<Walker>()->SetDestination({400, 0, 380});
    Engine::RunFor(0.5);
    for (const char* when : {"walks half as large", "takes twice the steps"}) {
        Engine::RunFor(0.1);
        look(when);
    }
    figure->PopUp();
    Engine::RunFor(0.05);
    look("pops up");
    // The poses are judged only here, against the text kept under this name. Whoever changes a
    // movement on purpose has to renew that text.
    CompareWithKept("played", told);
}

// Two seconds, and a pause of three.
TEST_F(GardenTest, AnAnimalTakesItsTime) {
    Arrange();
    {
        Building build;
        WorldLayout(*World::Instance).Read("t", R"(
figure Beast
    Body 0,0 world/animals/hive
    loop stands 1
    loop sits 1
    loop lies 1
animal Beast at 400 380, speed 1
    likes 400 380, stays 900 900, pauses 3 3
        sits 2 2
        lies 2 2)");
    }
    const Animator& animator =
        *World::Instance->WorldTransform->FindBelow("Beast")->GetInChildren<Animator>();
    std::string before = animator.CurrentState();
    std::vector<double> changes;
    for (double end = Time::Game() + 60; Time::Game() < end; Frames())
        if (const std::string& now = animator.CurrentState(); now != "stands" && now != before) {
            changes.push_back(Time::Game());
            before = now;
        }
    ASSERT_GE(changes.size(), 4u);
    // Two seconds of rest and three of pause make a round of 5. As a repeated move isn't recorded,
    // changes may lie 10 or 15 apart, so only the distance to the nearest multiple of 5 counts:
    // 10.2 gives 0.2, 4.9 gives -0.1.
    for (std::size_t i = 1; i < changes.size(); ++i)
        EXPECT_LT(std::abs(std::remainder(changes[i] - changes[0], 5)), 0.5) << i;
}

// --- Herbs ---

TEST_F(GardenTest, BedsAreRipeWhateverIsSown) {
    Repair("Herb Garden").FixStep(0, false, true);
    ASSERT_TRUE(Engine::RunUntil([] { return Display().IsChooserOpen(); }, 10));
    auto& bed = dynamic_cast<SeasonalStation&>(Look("SS_Herbs_01"));
    // A plant is ripe when it shows the last of its pictures.
    auto ripe = [&] { // of nine plants
        int count = 0;
        for (const SeasonalGrower* plant : bed.Object().GetAllInChildren<SeasonalGrower>(true))
            count += plant->Object().Get<SpriteRenderer>()->Picture == plant->GrowSprites.back();
        return count;
    };
    EXPECT_EQ(ripe(), 9);
    Display().UpgradeDialog->ChangeSelection(2);
    Frames(2);
    EXPECT_EQ(ripe(), 0) << "seedlings first";
    Engine::RunFor(1);
    EXPECT_EQ(ripe(), 9);
    // Choosing the same herb again must not make it grow anew.
    Display().UpgradeDialog->ChangeSelection(2);
    Frames(2);
    EXPECT_EQ(ripe(), 9) << "they stand there already";
    Display().UpgradeDialog->OnAcceptClick();
    Engine::RunFor(1);
    // The bed beside it wasn't asked about, and keeps what grows there.
    const auto& chosen = Player::Instance.WorldState.UpgradeGroupStates;
    EXPECT_EQ(*chosen.Find("SS_Herbs_01"), 2);
    EXPECT_EQ(*chosen.Find("SS_Herbs_02"), 0);
    ExpectInStep();

    SeasonalGrower& plant = *bed.Object().GetInChildren<SeasonalGrower>();
    // The stages fit the whole part of three times the fraction: 0.5 gives 1.5 and so stage 1,
    // 0.99 gives 2.97 and so stage 2. The last picture is kept for a full 1.
    for (auto [fraction, stage] : {std::pair{0.0f, 0}, {0.5f, 1}, {0.99f, 2}, {1.0f, 3}}) {
        plant.SetGrowthFraction(fraction);
        EXPECT_EQ(plant.Object().Get<SpriteRenderer>()->Picture, plant.GrowSprites[stage]) << fraction;
    }
}

// The lesson takes any tap for the first harvest; from then on a bed is harvested by a tap on it.
TEST_F(GardenTest, ATapHarvestsWhatGrowsAgain) {
    Arrange();
    Repair("Herb Garden").FixStep(0, false, true);
    ASSERT_TRUE(Engine::RunUntil([] { return Display().IsChooserOpen(); }, 10));
    Display().UpgradeDialog->OnAcceptClick();
    Engine::RunFor(1);
    Load();
    ASSERT_TRUE(Engine::RunUntil([] { return GameTutorials::Instance->IsShowingTutorial(); }, 4));
    // Counts plants that are visible, nearly full size and at their last picture, so one that is
    // still growing isn't counted.
    auto grown = [] {
        std::vector<SeasonalGrower*> plants = Look("SS_Herbs_01").Object().GetAllInChildren<SeasonalGrower>();
        return std::count_if(plants.begin(), plants.end(), [](const SeasonalGrower* plant) {
            return plant->Object().IsActiveInScene() && plant->Object().LocalScale().X > 0.9f &&
                   plant->Object().Get<SpriteRenderer>()->Picture == plant->GrowSprites.back();
        });
    };
    const auto all = grown();
    // With no plants at all, every later comparison with "all" would hold for a bed that never
    // grows back.
    ASSERT_GT(all, 0);
    Input::Tap({20, 20});
    Engine::RunFor(1);
    ASSERT_TRUE(GameTutorials::Instance->IsShowingTutorial()) << "nobody has read it yet";
    ShowScreen("the first harvest");
    Input::Tap({20, 20});
    // Each round starts from a harvest: bare after 1.1 seconds, still unripe at 3.3, full at 5.1.
    // If the early Harvest at 3.3 started the growth again, the bed would not be full in time. The
    // tap at the end of a round is the harvest the next one starts from, and the last one makes
    // the third.
    for (const char* harvest : {"first", "second"}) {
        Engine::RunFor(1.1);
        EXPECT_EQ(grown(), 0) << harvest;
        Engine::RunFor(2.2);
        Look("SS_Herbs_01").Object().Get<SeasonalStation>()->Harvest(); // too early: it isn't ripe yet
        Engine::RunFor(1.8);
        EXPECT_EQ(grown(), all) << harvest;
        Eye().SetFocusPoint(Look("SS_Herbs_01").Object().Position(), 20);
        Engine::RunFor(1);
        Input::Tap(Eye().Camera().WorldToScreen(Look("SS_Herbs_01").Object().Position() + Vec3(0, 0.3f, 0)));
    }
    Engine::RunFor(1.5);
    ShowScreen("three harvests");
    EXPECT_TRUE(std::ranges::any_of(Log::Recent(), [](const std::string& line) {
        return line.ends_with(Calls::CollectStations::Name);
    })) << "the backend hears of it soon";
    // Whoever looks for other herbs meanwhile finds the bed full.
    ASSERT_TRUE(Look("SS_Herbs_01").OpenUpgradeDialog());
    Engine::RunFor(0.6);
    Display().UpgradeDialog->OnCancelClick();
    Engine::RunFor(2);
    EXPECT_EQ(grown(), all);
    const Vec3 bed = Look("SS_Herbs_01").Object().Position();
    Eye().SetFocusPoint(bed, 20);
    Engine::RunFor(1);
    const Vec2 finger = Eye().Camera().WorldToScreen(bed + Vec3(0, 0.3f, 0));
    Input::Press(finger);
    Frames(2);
    // The finger moves 80 aside before it is lifted, which makes this a drag and not a tap, though
    // it began on the bed.
    Input::MoveTo(finger + Vec2(80, 0));
    Engine::RunFor(0.2);
    Input::Release();
    Engine::RunFor(1);
    EXPECT_EQ(grown(), all) << "it moved the picture";
    EXPECT_TRUE(Eye().IsUserControlled());
    ExpectInStep();
    Load();
    Engine::RunFor(3);
    EXPECT_FALSE(GameTutorials::Instance->IsShowingTutorial()) << "it is known";
}

TEST_F(GardenTest, HarvestsAreToldTogether) {
    auto harvest = [](int times) {
        while (times-- > 0)
            World::Instance->AddSeasonStationCollectToQueue("SS_Herbs_01");
    };
    // Looks through the stored report files for the station's name, so it tells whether the
    // harvests would outlast the end of the game.
    auto isKept = [] {
        return std::ranges::any_of(Files::List(""), [](const std::string& file) {
            return file.starts_with("Reports-") && Files::Read(file).find("SS_Herbs_01") != std::string::npos;
        });
    };
    struct Case {
        const char* When;
        std::function<void()> Happens;
    };
    // Each case must turn the waiting harvests into exactly one report: 2 and 13 more are 15
    // harvests, but the count rises by one. Pausing comes last because nothing here resumes the
    // game.
    for (const Case& c : {Case{"nobody harvests for a while", [] { Engine::RunFor(5.1); }},
                          {"they are many", [&] { harvest(13); }},
                          {"the player leaves", [this] { Load(); }},
                          {"the game is put away", [] { SceneTree::Get().Pause(true); }}}) {
        const int before = BackendQueue::ReportsSoFar();
        harvest(2);
        EXPECT_EQ(BackendQueue::ReportsSoFar(), before) << c.When;
        EXPECT_TRUE(isKept()) << "if the game ends now, the next start tells it";
        c.Happens();
        EXPECT_EQ(BackendQueue::ReportsSoFar(), before + 1) << c.When;
    }
}

// --- What is still to come ---

TEST_F(GardenTest, TeasersCountTheChaptersAndGo) {
    std::map<int, ChapterTeaser*> teasers;
    for (ChapterTeaser* teaser : Scenes::All<ChapterTeaser>())
        teasers[teaser->Chapter] = teaser;
    // Looking up a missing chapter in the map adds a null pointer, so this also catches a teaser
    // that isn't there.
    ASSERT_TRUE(teasers[2] && teasers[3]);
    const std::string next = Localisation::Translate("WORLD/TEASER/NEXT");
    EXPECT_EQ(Says(*teasers[2]), next);
    EXPECT_NE(Says(*teasers[3]).find("2"), std::string::npos) << Says(*teasers[3]);

    SceneObject& sign = teasers[3]->Object();
    // The sign is moved along one axis from the eye, so the offset is the distance. It has full
    // size at 10, shrinks on the way and is gone at 41; a frame has to pass before the size is
    // read.
    for (auto [distance, size] : {std::pair{10.0f, 1.0f}, {30.0f, 0.525f}, {41.0f, 0.0f}}) {
        sign.SetPosition(Eye().Object().Position() + Vec3(distance, 0, 0));
        Frames();
        EXPECT_NEAR(sign.LocalScale().X, size, 0.01f) << distance;
    }

    // The next chapter is started only after the current one is marked as finished. Then the sign
    // for chapter 2 goes, and the one for 3 takes over its words.
    Player::Instance.Story.CurrentChapterFinished = true;
    ASSERT_TRUE(StoryBook::Instance().StartNextChapter());
    EXPECT_FALSE(teasers[2]->Object().IsActive());
    EXPECT_EQ(Says(*teasers[3]), next);
}

TEST_F(GardenTest, ATakenRoomLooksTaken) {
    GuestBookData& book = Player::Instance.GuestBook;
    book.UnlockedLevel = 1;
    book.Rooms = {{.GuestID = 3, .Time = 1000}}; // at the door
    const SceneObject& window = *World::Instance->WorldTransform->FindBelow("window-open");
    const SpriteRenderer& face =
        *World::Instance->WorldTransform->FindBelow("Guest 1")->Get<SpriteRenderer>();
    // Two frames let the scene follow the guest book. Window and face must change together,
    // whichever way the answer goes.
    auto isTaken = [&] {
        Frames(2);
        EXPECT_EQ(window.IsActive(), face.Object().IsActive());
        return window.IsActive();
    };
    EXPECT_FALSE(isTaken());
    book.Rooms[0].StartTime = BackendSession::GetServerTimeMilliseconds();
    EXPECT_TRUE(isTaken());
    EXPECT_EQ(face.Picture->Name, "guests/visitor-3");
    // Guest 13 gets face 5, as counting round a row of eight faces gives: 13 - 8 = 5.
    book.Rooms[0].GuestID = 13; // there are more guests than faces
    EXPECT_TRUE(isTaken());
    EXPECT_EQ(face.Picture->Name, "guests/visitor-5");
    // The whole room is replaced, which also clears the StartTime set above.
    book.Rooms[0] = {.GuestID = 3, .Waiting = true}; // checked out
    EXPECT_FALSE(isTaken());
}

TEST_F(GardenTest, WhoSitsOnTheSwingSwingsAlong) {
    Repair("Swing").FixStep(0, true, false);
    KeepStill();
    const SceneObject& swing = *World::Instance->WorldTransform->FindBelow("swing");
    WorldCharacter& finch = *WorldCharacterController::Instance->GetWorldCharacter("Finch");
    const SceneObject& figure = *finch.Object().FindChild("Figure");
    // Turns a line hanging 2 down by the object's rotation and follows its lower end sideways:
    // from -0.1 to 0.3 gives 0.4. Something that hangs still gives 0.
    auto reach = [&](const SceneObject& of) { // to both sides, in a while
        float least = 0, most = 0;
        for (int i = 0; i < 120; ++i) {
            Frames(1);
            const float aside = (of.Rotation() * Vec3(0, -2, 0)).X;
            least = std::min(least, aside), most = std::max(most, aside);
        }
        return most - least;
    };
    const float alone = reach(swing);
    EXPECT_GT(alone, 0);
    EXPECT_EQ(reach(figure), 0);
    // The agent is switched off before he is placed by hand, so that navigation has no say in
    // where he stands.
    finch.NavMeshAgent->SetEnabled(false);
    finch.Object().SetPosition({swing.Position().X, 0, swing.Position().Z - 0.9f});
    Engine::RunFor(4);
    EXPECT_GT(reach(swing), 3 * alone);
    EXPECT_GT(reach(figure), 3 * alone);
    // From 0.9 on one side of the swing he gets to 2.6 on the other, still in line with it. Being
    // in line must not be enough to swing along.
    finch.Object().SetPosition(finch.Object().Position() + Vec3(0, 0, 3.5f));
    Frames(2);
    EXPECT_LT(reach(figure), 0.001f) << "behind it";
}
