/*
 * Tests how the people of the world walk, stand, sit, speak and make room for each other, for
 * repairs and for scenes. Every test begins in an entered world, and most take people by name from
 * the one WorldCharacterController and put them somewhere with Warp. Then a task is stepped by
 * hand, or a scene runs through Director(), while the engine moves time on. What is measured
 * afterwards are positions, actions, pictures and balloons. The order matters: a change needs its
 * frames before it can be seen, and checks without a frame between demand an effect at once.
 */
#include "base/Text.h"
#include "kit/DisplayLocks.h"
#include "platform/Drawing.h"
#include "platform/Input.h"
#include "platform/Interface.h"
#include "platform/Stages.h"
#include "platform/Walking.h"
#include "story/people/Figures.h"
#include "story/people/Gestures.h"
#include "story/popup/StoryPopup.h"
#include "tests/KeptText.h"
#include "tests/seen/Look.h"
#include "tests/world/WorldTest.h"
#include "world/WorldTasks.h"
#include "world/people/MessageBalloon.h"
#include "world/people/WorldAnimationSocket.h"
#include "world/people/WorldCharacter.h"
#include "world/people/WorldCharacterController.h"

using namespace ORVO;

namespace {

class PeopleTest : public WorldTest {
protected:
    void SetUp() override { EnterAndWait(); }
    static WorldCharacterController& People() { return *WorldCharacterController::Instance; }
    // Dereferences without a check, and GetWorldCharacter gives null for a name that it doesn't
    // know. Call it only for people who exist.
    static WorldCharacter& Person(const std::string& name) { return *People().GetWorldCharacter(name); }
    // As a scene does that goes on for a while, after a line of its own.
    void LookAtThePath(const std::string& before = "") {
        Arrange();
        Repair("Path").FixStep(0, false, false);
        Engine::RunFor(5);
        // The text after `before` starts with a line break, so `before` needs none at its end. The
        // steps of the camera and the waits add up to 0 + 1 + 0.2 + 9 = 10.2 seconds, and half a
        // second of the scene is used up when this method returns.
        const SceneText scene = {"test", "", "test",
                                 Outline::Read(before + R"(
camera on Path, distance 12, in 0s
wait 1
camera on Path, distance 12, in 0.2s
wait 9)")
                                     .Below};
        Director().StartAnimation(StoryBook::Instance().MakeScene(scene), nullptr);
        Engine::RunFor(0.5);
    }
};

// A walk to a point that ends with a turn of 90 degrees about Y, which makes the walker look along
// positive X. Tests can tell by Forward().X whether the final turn has happened.
struct Way : WorldCharacterTask {
    Way(const std::string& name, Vec3 to) {
        Action = WorldCharacterAction::WalkTo;
        CharacterName = name;
        MovePosition = to;
        MoveRotation = {0, 90, 0};
    }
};

// Plays one step by itself.
bool Play(Task& task, double seconds) {
    // Starts the task itself, so one that has been started before is started again here. A task
    // that is finished right after its start gets no update.
    task.StartTask();
    // The limit is reckoned at 30 frames a second and the count begins at 1: for 0.1 seconds the
    // bound is 3, which leaves two updates, and for 20 seconds it leaves 599.
    for (int frame = 1; frame < int(seconds * 30) && !task.IsFinished(); ++frame) {
        Engine::Frame();
        task.UpdateTask(frame);
    }
    return task.IsFinished();
}

}

// Whoever is to watch a repair doesn't jump there before everybody's eyes.
TEST_F(PeopleTest, TakeTheirPlacesBeforeTheCurtainFalls) {
    const StoryTask& door = *StoryBook::Instance().Chapters[0]->GetStoryTask(6);
    Director().StartAnimation(StoryBook::Instance().MakeScene(door.StepSettings[0].StepCompleteAnimation),
                              nullptr);
    StoryPopup& popup = *StoryPopup::Instance;
    // More than a question: each time RunUntil asks, Continue is clicked once more, which carries
    // the scene forward until the popup begins to close.
    auto falls = [&] {
        popup.OnContinueClick();
        return popup.PopupState == StoryPopup::State::Closing;
    };
    ASSERT_TRUE(Engine::RunUntil([&] { return popup.PopupState == StoryPopup::State::Opened; }, 10));
    ASSERT_TRUE(Engine::RunUntil(falls, 120));
    // Taken at the moment when the popup begins to close. From here to the end of the two seconds
    // Bruno may not move by more than 0.1, so he must have reached his place before.
    Vec3 place = Person("Bruno").Object().Position();
    Engine::RunFor(2);
    EXPECT_EQ(popup.PopupState, StoryPopup::State::Closed);
    EXPECT_LT(Distance(Person("Bruno").Object().Position(), place), 0.1f);
}

TEST_F(PeopleTest, WhoStandsWhereWorkBeginsIsGoneBeforeTheCurtainFalls) {
    KeepStill();
    const Vec3 chair = Scenes::FindActive("Chair")->Position();
    // Two people and the cat stand exactly on the chair, where the task is about to have Edda
    // work.
    for (const char* name : {"Finch", "Tom"})
        Person(name).NavMeshAgent->Warp(chair);
    const Animal& cat = *Scenes::All<Animal>().at(0);
    cat.NavMeshAgent->Warp(chair);
    WorldCharacterTask task;
    task.Action = WorldCharacterTask::WorldCharacterAction::MoveCharacter;
    task.CharacterName = "Edda";
    task.TargetName = "Chair Side";
    task.Beside = "Chair";
    task.StartTask();
    // No frame runs between StartTask and this check, so room must be made within the call. Only
    // the way to the left or right counts; somebody who had merely stepped back in Z would fail.
    for (const char* name : {"Finch", "Tom"})
        EXPECT_GE(std::abs(Person(name).Object().Position().X - chair.X), 0.7f) << name;
    // The cat is looked at right after the start and then once a second, at 0 to 4, so that it is
    // noticed if it comes back to the chair.
    for (int second = 0; second < 5; ++second) {
        EXPECT_GT(Distance(cat.Object().Position(), chair), 2) << second;
        Engine::RunFor(1);
    }
}

// From whichever side they come.
TEST_F(PeopleTest, FaceTheThingThatTheyWorkOn) {
    KeepStill();
    const SceneObject& chair = *Scenes::FindActive("Chair");
    WorldCharacter& edda = Person("Edda");
    using Action = WorldCharacterTask::WorldCharacterAction;
    // Both actions are tried from the left and from the right, since a turn that is right by
    // chance on one side shows itself as wrong on the other.
    for (Action action : {Action::MoveCharacter, Action::Face})
        for (float side : {-1.5f, 1.5f}) {
            WorldCharacterTask task;
            task.Action = action;
            task.CharacterName = "Edda";
            task.MovePosition = chair.Position() + Vec3(side, 0, 0);
            task.Beside = "Chair";
            // Face is to do nothing but turn her, so she is put beside the chair first and the
            // task gets no position of its own.
            if (action == Action::Face) {
                edda.NavMeshAgent->Warp(task.MovePosition);
                task.MovePosition = {};
            }
            task.StartTask();
            // The chair lies in the direction of -side. With side = -1.5 she stands to the left of
            // it, and looking right gives a positive X times 1.5, which passes.
            EXPECT_GT(edda.Object().Forward().X * -side, 0) << int(action) << ", " << side;
        }
}

// Whoever stands before or behind the place where a scene puts somebody makes room at once.
TEST_F(PeopleTest, StepAsideForWhoArrives) {
    Arrange();
    // Behind, before, and farther behind with a growing step to the side. What stands farther from
    // the camera can still be hidden although it isn't exactly in line.
    for (Vec3 aside : {Vec3(0, 0, 1), Vec3(0.5f, 0, -1), Vec3(-0.6f, 0, 2), Vec3(1.4f, 0, 3)}) {
        const Vec3 place = {400, 0, 380};
        Person("Tom").NavMeshAgent->Warp(place + aside);
        WorldCharacterTask task;
        task.CharacterName = "Edda";
        task.MovePosition = place;
        task.StartTask();
        // Asked before any frame has run. The farthest start, 1.4 to the side and 3 behind, is
        // already about 3.3 from the place, so the limit of 4.5 leaves Tom some 1.2 units if he
        // goes straight away from it.
        EXPECT_TRUE(People().HidesNobody(place, Person("Edda"))) << aside.Z;
        EXPECT_GT(Distance(Person("Tom").Object().Position(), place + aside), 0.2f) << aside.Z;
        EXPECT_LT(Distance(Person("Tom").Object().Position(), place), 4.5f) << "but no farther than needed";
    }
    for (const char* passing : {"Nora", "Bruno"}) // each other, when the scene stopped them
        Person(passing).NavMeshAgent->Warp({405, 0, 377});
    // Edda is the one who is named, yet those who have to part are Nora and Bruno, who were put on
    // the very same point.
    People().KeepApart(Person("Edda"));
    EXPECT_TRUE(People().HidesNobody(Person("Nora").Object().Position(), Person("Nora")));
}

TEST_F(PeopleTest, LiveInTheWorldAndFindSomethingToDo) {
    ASSERT_FALSE(Player::Instance.WorldState.WorldCharacters.empty());
    for (const std::string& name : Player::Instance.WorldState.WorldCharacters)
        EXPECT_NE(Person(name).CurrentAction(), WorldCharacter::Action::None) << name;
    WorldCharacter& nora = Person("Nora"); // comes in when she is asked for
    EXPECT_FALSE(People().GetWorldCharacter("Nobody"));
    Engine::RunFor(60);
    EXPECT_NE(nora.CurrentAction(), WorldCharacter::Action::None);
    ExpectInStep();
    // The Ref turns false when Nora is destroyed. The plain reference `nora` must not be used
    // after RemoveWorldCharacter.
    const Ref<WorldCharacter> leaves = nora;
    MessageBalloon& words = Display().GetUnusedMessageBalloon();
    words.Open("WORLD/SPEECH/TOM_CLOUDS", &nora.Object(), {0, 2, 0});
    Engine::RunFor(0.5);
    // Read while the speaker still exists. The balloon was opened on her object, and once she is
    // gone it has nothing left to follow.
    const Vec3 said = words.Object().Position();
    People().RemoveWorldCharacter(nora);
    Engine::RunFor(1);
    EXPECT_FALSE(leaves);
    EXPECT_LT(Distance(words.Object().Position(), said), 0.01f) << "her last words stay where she said them";
    words.Close();
    ExpectInStep();

    // A scene of the story has them to itself.
    Director().StartAnimation(
        StoryBook::Instance().MakeScene(StoryBook::Instance().Chapters[0]->IntroAnimation), nullptr);
    Engine::RunFor(1);
    for (const std::string& name : Player::Instance.WorldState.WorldCharacters)
        EXPECT_EQ(Person(name).CurrentAction(), WorldCharacter::Action::None) << name;
}

// The player looks elsewhere, and somebody follows: not all the way, and not out of nothing.
TEST_F(PeopleTest, ComeFromTheEdgeOfThePicture) {
    Arrange();
    WorldCharacter& tom = Person("Tom");
    const WorldCharacterAnimations habits = {{{.Main = {Gestures::Body("works"), Gestures::Face("calm")}}}};
    auto& seat = World::Instance->WorldTransform->AddChild<WorldAnimationSocket>("Seat");
    seat.Object().SetPosition({412, 0, 379});
    seat.CharactersList = {{"Tom", habits, {}}};
    Eye().SetFocusPoint({412, 0, 379}, 14);
    auto isSeen = [&] { return Eye().IsPointInView(tom.Object().Position() + Vec3(0, 1, 0), 0); };
    for (const char* wants : {"something to do", "a seat"}) {
        // Both rounds begin alike: Tom has no action and stands 24 units to the left of the point
        // that the camera looks at, outside the picture.
        tom.CancelCurrentAction();
        tom.NavMeshAgent->Warp({388, 0, 379});
        Frames(2);
        ASSERT_FALSE(isSeen());
        // `wants` is a const char*, and comparing it directly would compare addresses. The
        // std::string makes it a comparison of the words.
        if (wants == std::string("a seat"))
            tom.EnterSocket(seat, false);
        else {
            // The habits are lent to him for this one search. Emptied again, they can't give him
            // anything else to do while the walk is being watched.
            tom.WorldAnimations = habits;
            tom.FindNewAction(false);
            tom.WorldAnimations = {};
        }
        Frames(2);
        EXPECT_FALSE(isSeen()) << wants;
        // He started 24 away. To be nearer than 20 after two frames he must have been moved, but
        // only to where he still isn't seen; the rest of the way he walks into the picture.
        EXPECT_LT(Distance(tom.Object().Position(), Eye().GetWorldFocusPoint()), 20) << wants;
        EXPECT_TRUE(Engine::RunUntil(isSeen, 5)) << wants;
    }
}

// Not across the whole garden, as long as the player sees them.
TEST_F(PeopleTest, FindSomethingToDoNearby) {
    Arrange();
    WorldCharacter& tom = Person("Tom");
    tom.WorldAnimations.Animations = {{.Main = {Gestures::Body("works"), Gestures::Face("calm")}}};
    const auto [focus, radius] = WorldCharacterController::GetView();
    EXPECT_FALSE(Eye().IsPointInView(focus + Vec3(0, 0, radius), 0)) << "as far as the player sees";
    for (int time = 0; time < 8; ++time) {
        // The sides take turns: in rounds 0, 2, 4 and 6 he starts 2.5 to the left of the focus, in
        // the others 2.5 to the right.
        const Vec3 here = focus + Vec3(time % 2 ? 2.5f : -2.5f, 0, 0);
        tom.NavMeshAgent->Warp(here);
        tom.FindNewAction(false);
        // No frame has run since the search, so he himself has hardly left `here`. Whereabouts
        // tells the place he has chosen, and that must lie within a fifth of the view's radius.
        EXPECT_LT(Distance(tom.Whereabouts(), here), radius / 5) << time;
        EXPECT_TRUE(People().IsGoodPlace(tom.Whereabouts(), tom)) << time;
        tom.CancelCurrentAction();
    }
    // What they do for us they do facing us.
    tom.WorldAnimations.Animations[0].FaceCamera = true;
    tom.FindNewAction(true);
    Frames(1);
    // People who look at the camera look along negative Z. A limit of -0.99 allows about eight
    // degrees to either side.
    EXPECT_LT(tom.Object().Forward().Z, -0.99f);
    tom.WorldAnimations = {};
}

// Nobody comes walking when the doors open, and whoever comes later doesn't appear before everybody's eyes.
TEST_F(PeopleTest, AreThereAtTheStartOfAVisit) {
    // Copied before Load, so that the comparison below doesn't depend on what the controller holds
    // afterwards.
    const auto habits = People().CharacterHabits;
    Load();
    ASSERT_FALSE(Player::Instance.WorldState.WorldCharacters.empty());
    for (const std::string& name : Player::Instance.WorldState.WorldCharacters) {
        const WorldCharacter& person = Person(name);
        EXPECT_FALSE(person.NavMeshAgent->HasPath()) << name;
        EXPECT_TRUE(person.Get<SortingGroup>()) << name << "'s arms would lie over who stands before them";
        // They are found in the middle of their first habit instead of a walk: the body must
        // already play the first entry of Start.
        EXPECT_EQ(person.BodyAnimation(), habits.Find(name)->Start.Animations.at(0).Main.Body) << name;
        EXPECT_LT(Distance(person.Object().Position(), Eye().GetWorldFocusPoint()), 12) << name;
        EXPECT_NE(person.Object().FindBelow("Head")->Get<SpriteRenderer>()->Picture->Name.find("/outdoors/"),
                  std::string::npos)
            << name << " has thin outlines";
    }
    for (float x : {388.f, 396.f, 404.f, 412.f}) {
        Eye().SetFocusPoint({x, 0, 382}, 20);
        const Vec3 place = People().GetSpawnPosition("Finch");
        // A place to come in at is allowed for one of two reasons: it belongs to a spawn that
        // works in view, such as a door, or it lies outside the picture. The four views shift the
        // picture along the garden, so different spawns fall inside it.
        bool atADoor = false;
        for (const auto& spawn : People().WorldCharacterSpawns)
            atADoor |= spawn->WorksInView && Distance(spawn->Object().Position(), place) < 0.1f;
        EXPECT_TRUE(atADoor || !Eye().IsPointInView(place, 0.05f)) << x;
    }
}

TEST_F(PeopleTest, ComeInByTheNearestWay) {
    // Emptied so that only the spawns made in the loop below count for the expected numbers.
    People().WorldCharacterSpawns.clear();
    Eye().SetFocusPoint({402, 0, 380}, 14);
    auto comesFrom = [](const char* name) { return People().GetSpawnPosition(name).X; };
    EXPECT_EQ(comesFrom("Tom"), Eye().GetWorldFocusPoint().X) << "there is no way in";
    // Hides the walking task of the same name within this test. Each row adds one spawn to those
    // of the rows before, and the last two numbers are where Tom and Edda come from after that, so
    // the order of the rows matters.
    struct Way {
        const char* Name;
        float Place;
        bool IsDoor, IsForEdda, IsBuilt;
        float TomComesFrom, EddaComesFrom;
    };
    // The camera looks at 402. The spawn at 403 is in the picture and serves only until there is
    // another: 350 is preferred although it is far away. Then 370 wins as the nearer one and 360
    // changes nothing. 380 takes only Edda, the inactive door at 402 doesn't count, and the door
    // at 400 may be used in view and beats them all.
    for (const Way& way : {Way{"before everybody's eyes", 403, false, false, true, 403, 403},
                           {"far away", 350, false, false, true, 350, 350},
                           {"nearer", 370, false, false, true, 370, 370},
                           {"farther", 360, false, false, true, 370, 370},
                           {"hers", 380, false, true, true, 370, 380},
                           {"a door that isn't there yet", 402, true, false, false, 370, 380},
                           {"a door", 400, true, false, true, 400, 400}}) {
        auto& spawn = World::Instance->WorldTransform->AddChild<WorldCharacterSpawn>(way.Name);
        spawn.Object().SetPosition({way.Place, 0, 380});
        spawn.Object().SetActive(way.IsBuilt);
        spawn.WorksInView = way.IsDoor;
        // A spawn with an empty list lets everybody in; one with names serves only those.
        if (way.IsForEdda)
            spawn.CharacterList = {"Edda"};
        EXPECT_EQ(comesFrom("Tom"), way.TomComesFrom) << way.Name;
        EXPECT_EQ(comesFrom("Edda"), way.EddaComesFrom) << way.Name;
    }
}

TEST_F(PeopleTest, WalkWhereTheyAreSent) {
    KeepStill();
    struct Walk {
        const char* Name;
        Vec3 To, Arrives;
    };
    // The walks follow on each other. The second sends Tom to where the first has left him and
    // must still finish. The third names a point that he can't get to: he ends at Z 385.2 instead
    // of 389, and the task counts that as arrived.
    for (const Walk& walk :
         {Walk{"near", {398, 0, 381}, {398, 0, 381}}, Walk{"already there", {398, 0, 381}, {398, 0, 381}},
          Walk{"into the house", {400, 0, 389}, {400, 0, 385.2f}}}) {
        Way task("Tom", walk.To);
        EXPECT_TRUE(Play(task, 20)) << walk.Name;
        EXPECT_LT(Distance(Person("Tom").Object().Position(), walk.Arrives), 0.5f) << walk.Name;
        EXPECT_GT(Person("Tom").Object().Forward().X, 0.99f) << walk.Name;
    }
    Way skipped("Tom", {404, 0, 380});
    // The task has not been started. Skipping alone must put him at the goal.
    skipped.SkipTask();
    EXPECT_LT(Distance(Person("Tom").Object().Position(), {404, 0, 380}), 0.5f);

    // Whoever can't move on gives up, once; not who only stops for a moment, now and then.
    int gaveUp = 0;
    Way stuck("Tom", {396, 0, 376});
    stuck.SetWalkStuckTimeout(0.5f, [&] { ++gaveUp; });
    stuck.StartTask();
    for (int frame = 1; frame < 150; ++frame) {
        // Until frame 79 he walks for 12 frames of every 20 and stands for 8, about 0.27 seconds
        // at 30 frames a second, which is under the timeout of 0.5. From frame 80 on he stands for
        // good. Before that he has had 47 frames of walking, some 3.9 of the nearly 9 units, so he
        // can't have arrived.
        Person("Tom").NavMeshAgent->Speed = frame < 80 && frame % 20 < 12 ? 2.5f : 0;
        Frames();
        stuck.UpdateTask(frame);
        // Before frame 80 nobody may have given up. Afterwards the callback may come once, though
        // the task goes on being updated while he still stands.
        EXPECT_LE(gaveUp, frame < 80 ? 0 : 1) << frame;
    }
    EXPECT_EQ(gaveUp, 1);
}

TEST_F(PeopleTest, WalkOutOfTheWayOfWork) {
    Arrange();
    WorldCharacter& tom = Person("Tom");
    for (auto [work, aside] : {std::pair{"Letter Box", Vec3(0.1f, 0, -0.6f)}, {"Path", Vec3(0.3f, 0, 4)}}) {
        const FixGroup& repair = Repair(work);
        const Vec3 place = repair.Object().Position() + aside;
        Eye().SetFocusPoint(place, 14);
        tom.NavMeshAgent->Warp(place);
        Repair(work).FixStep(0, false, false);
        Frames(2);
        // Two frames after the work has begun he must still be near his old spot. A jump out of
        // the way would show here.
        EXPECT_LT(Distance(tom.Object().Position(), place), 0.5f) << work << ": he walks";
        Engine::RunFor(2.5);
        const Vec3 away = tom.Object().Position() - repair.Object().Position();
        // Room is measured from the middle of the repair, its Y along the ground's Z. Being
        // outside on one axis is enough: with a Room of 1 by 2 and Tom at 1.5 and 0.5, the larger
        // of 0.5 and -1.5 is 0.5, and he is clear.
        EXPECT_GE(std::max(std::abs(away.X) - repair.Room.X, std::abs(away.Z) - repair.Room.Y), 0) << work;
        EXPECT_GT(Distance(tom.Object().Position(), place), 0.6f) << work;
        Engine::RunFor(3);
    }
}

// A scene may look once more at what is done, and its last words stand there for long.
TEST_F(PeopleTest, AreNotCutOffDuringTheLastWords) {
    LookAtThePath();
    auto shows = [&](Vec3 place, float height) { return Eye().IsPointInView(place + Vec3(0, height), 0); };
    Vec3 place = Repair("Path").Object().Position() + Vec3(2, 0, 0);
    // Moves the spot towards the camera in steps of 0.1 until a point 1.2 above the ground has
    // left the picture. The check below makes sure that one at 2 is still in it, so that Tom would
    // be cut off below the head.
    while (shows(place, 1.2f))
        place.Z -= 0.1f;
    ASSERT_TRUE(shows(place, 2));
    WorldCharacter& tom = Person("Tom");
    tom.NavMeshAgent->Warp(place);
    Engine::RunFor(5);
    const Vec3 aside = tom.Object().Position();
    // Feet and head must agree: he may be wholly in the picture or wholly outside, but not cut by
    // its edge.
    EXPECT_EQ(shows(aside, 0), shows(aside, 2)) << "only his head is seen";

    // The same when the work itself was the last that happened.
    const auto view = Eye().Hold("test");
    FixTask work;
    work.FixGroupName = "Path";
    work.StartTask();
    for (int frame = 1; frame < 300 && !work.IsFinished(); ++frame) {
        // Put back before every frame, so that he can't leave while the work goes on and is
        // certainly in the way when it ends. Only the three seconds after it are his to walk off.
        tom.NavMeshAgent->Warp(place);
        Engine::Frame();
        work.UpdateTask(frame);
    }
    ASSERT_TRUE(work.IsFinished());
    Engine::RunFor(3);
    EXPECT_GT(Distance(tom.Object().Position(), place), 0.5f);
}

// They stand well to the side of who speaks, and yet behind the words: what is farther away is seen nearer to
// the middle of the picture.
TEST_F(PeopleTest, WatchWhereNoWordsCoverTheirFaces) {
    LookAtThePath("\nNora stands beside Path");
    WorldCharacter &nora = Person("Nora"), &tom = Person("Tom");
    MessageBalloon& balloon = Display().GetUnusedMessageBalloon();
    balloon.Open("WORLD/SPEECH/TOM_CLOUDS", &nora.Object(), {0, 2, 0}, true);
    // A little to the side of Nora and well behind her, where the picture of his face falls on her
    // words.
    tom.NavMeshAgent->Warp(nora.Object().Position() + Vec3(1.9f, 0, 3.5f));
    auto isCovered = [&] {
        // Corners 0 and 2 lie opposite each other, lower left and upper right. The face is
        // projected by Eye().Camera() and the balloon by Camera::Main(), but both results are
        // shares of the picture and can be compared.
        auto corners = balloon.BalloonRect->WorldCorners();
        const Vec2 face = Eye().Camera().WorldToViewport(tom.Object().Position() + Vec3(0, 1.4f, 0)),
                   least = Camera::Main()->WorldToViewport(corners[0]),
                   most = Camera::Main()->WorldToViewport(corners[2]);
        return face.X > least.X && face.X < most.X && face.Y > least.Y && face.Y < most.Y;
    };
    Engine::RunFor(0.3);
    // Proves that the face was covered to begin with. Without that the check after five seconds
    // would pass even if nobody had moved.
    EXPECT_TRUE(isCovered());
    Engine::RunFor(5);
    EXPECT_FALSE(isCovered());
}

// Wherever they stroll; only those whom the scene has brought there stay.
TEST_F(PeopleTest, FadeBeforeWhatASceneShows) {
    Arrange();
    const Vec3 box = Repair("Letter Box").Object().Position();
    // Edda has a step in this scene and Tom has none. Both are put on the same spot before the
    // letter box, so the scene's naming her is what tells them apart.
    const SceneText scene = {"test", "", "test",
                             Outline::Read(R"(
Edda waves
camera on Letter Box, distance 9, above 1, in 0.6s
wait 2)")
                                 .Below};
    for (const char* name : {"Tom", "Edda"})
        Person(name).NavMeshAgent->Warp(box + Vec3(0.2f, 0, -0.6f));
    auto alpha = [](const char* name) {
        const auto* group = Person(name).Object().Get<CanvasGroup>();
        // Somebody without a CanvasGroup has not been faded and counts as fully visible.
        return group ? group->Alpha : 1;
    };
    Director().StartAnimation(StoryBook::Instance().MakeScene(scene), nullptr);
    MessageBalloon& balloon = Display().GetUnusedMessageBalloon();
    balloon.Open("WORLD/SPEECH/TOM_CLOUDS", &Person("Tom").Object(), {0, 2, 0}, true);
    // The camera's way and the wait take 2.6 seconds, and the waving comes before them, so the
    // scene still plays here. Three seconds later it must be over and Tom visible again.
    Engine::RunFor(2.8);
    ASSERT_TRUE(Director().IsPlaying());
    EXPECT_EQ(alpha("Tom"), 0);
    EXPECT_EQ(balloon.Get<CanvasGroup>()->Alpha, 0) << "nor does anybody see what he says";
    EXPECT_EQ(alpha("Edda"), 1);
    Engine::RunFor(3);
    ASSERT_FALSE(Director().IsPlaying());
    EXPECT_EQ(alpha("Tom"), 1);
}

TEST_F(PeopleTest, GiveUpWhatTheyCannotReach) {
    Arrange();
    WorldCharacter& tom = Person("Tom");
    tom.NavMeshAgent->Warp({400, 0, 380});
    tom.WorldAnimations.Animations = {{.Main = {Gestures::Body("works"), Gestures::Face("calm")}}};
    tom.FindNewAction(false);
    // Without habits he has nothing else to begin after giving up. Otherwise a new action might
    // hide that the old one was dropped.
    tom.WorldAnimations = {};
    // The action is looked at on the way: after 0.3 seconds without moving he still holds on to
    // it, and after 0.7 in all he must have let go.
    for (double waits : {0.3, 0.4}) {
        EXPECT_EQ(tom.CurrentAction(), WorldCharacter::Action::FreeSpot);
        // The speed is taken away again before each frame, in case something gives it back to him
        // while he is walking.
        for (double end = Time::Game() + waits; Time::Game() < end; Frames())
            tom.NavMeshAgent->Speed = 0;
    }
    EXPECT_EQ(tom.CurrentAction(), WorldCharacter::Action::None);
}

TEST_F(PeopleTest, ShowWhereTheyGo) {
    KeepStill();
    WorldCharacter& tom = Person("Tom");
    tom.ChangeOutfit("work");
    const Vec3 middle = {399, 0, 381};
    const SceneObject& figure = *tom.Object().FindChild("Figure");
    auto picture = [&](const char* joint) { return tom.Object().FindBelow(joint)->Get<SpriteRenderer>(); };
    using View = Character::View;
    struct Direction {
        const char* Name;
        Vec3 Way;
        View SeenFrom;
        bool Mirrored;
        const char *Body, *Apron;
    };
    // Each row walks from the same middle. Seen half or wholly from behind he wears the pictures
    // of the back; the two side views share one picture.
    for (const Direction& going :
         {Direction{"towards us",
                    {0, 0, -3},
                    View::Ahead,
                    false,
                    "people/tom/outdoors/torso",
                    "people/outdoors/apron"},
          Direction{
              "to the right", {3, 0, 0}, View::Side, false, "people/tom/torso-side", "people/outdoors/apron"},
          Direction{"away to the right",
                    {2.5f, 0, 2.5f},
                    View::HalfBehind,
                    false,
                    "people/tom/torso-back",
                    "people/apron-back"},
          Direction{"away", {0, 0, 3}, View::Behind, false, "people/tom/torso-back", "people/apron-back"},
          Direction{"to the left",
                    {-3, 0, 0},
                    View::Side,
                    true,
                    "people/tom/torso-side",
                    "people/outdoors/apron"}}) {
        tom.NavMeshAgent->Warp(middle);
        Way task("Tom", middle + going.Way);
        task.StartTask();
        std::set<int> steps;
        for (int frame = 0; frame < 21; ++frame) {
            Frames();
            const SceneObject& leg = *tom.Object().FindBelow("LegLeft");
            // Packs two things into one number: the leg's turn in whole degrees, and 1000 times
            // its length in fiftieths. A turn of 350 with a scale of 0.98 gives 350 + 49000 =
            // 49350. The set then counts poses that differ in either.
            steps.insert(RoundEven(leg.LocalRotation().Euler().Z) +
                         1000 * RoundEven(leg.LocalScale().Y * 50));
        }
        // Of the 21 frames more than eight must show different poses of the leg. If he slid along
        // without moving his legs there would be one.
        EXPECT_GT(steps.size(), 8u) << going.Name << ": he doesn't glide";
        EXPECT_EQ(tom.SeenFrom(), going.SeenFrom) << going.Name;
        // Walking left is the right-hand view with a negative X scale on the figure. The mirror is
        // checked for side views only.
        EXPECT_TRUE(going.SeenFrom != View::Side || (figure.LocalScale().X < 0) == going.Mirrored)
            << going.Name;
        EXPECT_EQ(picture("Body")->Picture->Name, going.Body) << going.Name;
        EXPECT_EQ(picture("Wear")->Picture->Name, going.Apron) << going.Name;
        // The pupils belong to the face and must be off whenever the back of the body is shown.
        EXPECT_EQ(picture("Pupils")->Enabled(), going.Body != std::string("people/tom/torso-back"))
            << going.Name;
    }
    // What they do there they show us.
    Way away("Tom", middle + Vec3(0, 0, 3));
    EXPECT_TRUE(Play(away, 10));
    Engine::RunFor(0.5);
    EXPECT_EQ(tom.SeenFrom(), View::Front);
}

TEST_F(PeopleTest, KeepAnUmbrellaOverTheirHeads) {
    SceneObject& somebody = Scenes::AddRoot("Somebody");
    Character* character;
    {
        // Lasts only for this block, while the figure is put together. It has ended before the
        // umbrella is added and frames run.
        Building build;
        character = &somebody.Add<Character>();
        Figures::Build(somebody, *character, "nora", 0.01f);
    }
    character->AddProp("right hand", *Figures::Prop("prop/umbrella-open"), "umbrella");
    for (const char* gesture : {"waits", "walks", "cheers"}) {
        character->PlayBodyAnimation(Gestures::Body(gesture), 0);
        Engine::RunFor(0.3);
        float tips = somebody.FindBelow("prop/umbrella-open")->Rotation().Euler().Z;
        // Euler angles may come as 0 to 360. The remainder brings them to between -180 and 180, so
        // that a slight tilt read as 350 counts as -10 and passes.
        EXPECT_LT(std::abs(std::remainder(tips, 360.0f)), 25) << gesture;
        EXPECT_GT(somebody.FindBelow("HandRight")->Position().Y, 2.4f) << gesture;
    }
}

TEST_F(PeopleTest, RemarksKeepAPause) {
    KeepStill();
    Engine::RunFor(10);
    EXPECT_TRUE(People().CanShowSoloWorldMessage(3));
    // A yes for a message of three seconds starts the count. At 3.9 the answer is still no and at
    // 4.1 it is yes, so about a second of pause follows the message. The no in between doesn't
    // start the count anew.
    Engine::RunFor(3.9);
    EXPECT_FALSE(People().CanShowSoloWorldMessage(3));
    Engine::RunFor(0.2);
    EXPECT_TRUE(People().CanShowSoloWorldMessage(3));
    // Long enough for the last yes to have run out, so the refusal below can come only from the
    // tutorial on the screen.
    Engine::RunFor(4.1);
    GameTutorials::Instance->ShowTextTutorial("TUTORIALS/TUTORIAL_STORYBOOK_3", {});
    EXPECT_FALSE(People().CanShowSoloWorldMessage(3)) << "the player reads something else";
    GameTutorials::Instance->CancelTutorial();

    // What is new comes first, and nothing twice within a quarter of an hour.
    WorldState& house = Player::Instance.WorldState;
    WorldCharacterAnimationSet set;
    // A line may name what it is about, and also which look that must have. The first is about
    // nothing, the second wants the pond repaired, and the third wants the roof to have look 1.
    set.SpeechLines = {{"hello"}, {"a pond", "Pond"}, {"a blue roof", "Roof", 1}};
    // Moves the clock on before it asks, so each number is the time since the question before.
    auto says = [&](double later) {
        Clock::Advance(later);
        return Person("Tom").GetRandomSpeechLine(set);
    };
    house.FixGroupStates["Pond"] = {0};
    // The pond is new and goes before "hello", though it stands later in the list. One second
    // later it is too soon for anybody. Ten seconds on "hello" follows, and then nothing is left:
    // both have been said and the roof has no look 1 yet.
    EXPECT_EQ(says(10), "a pond");
    EXPECT_EQ(says(1), "") << "the others want to say something, too";
    EXPECT_EQ(says(10), "hello");
    EXPECT_EQ(says(10), "");
    house.UpgradeGroupStates["Roof"] = 1;
    EXPECT_EQ(says(10), "a blue roof");
    house.UpgradeGroupStates["Roof"] = 2;
    // After 15 * 60 = 900 seconds the first two lines may be said again, in either order, which
    // gives two answers. The third question gets none, because the roof now has look 2 and its
    // line asks for 1.
    EXPECT_NE(says(15 * 60), "");
    EXPECT_NE(says(10), "");
    EXPECT_EQ(says(10), "") << "it isn't blue any more";
    EXPECT_TRUE(set.SpeechLines[1].IsNews());
    // Three later repairs are enough to make the pond old news; before them it still was news.
    for (const char* later : {"Gate", "Sign", "Bench"})
        house.FixGroupStates[later] = {0};
    EXPECT_FALSE(set.SpeechLines[1].IsNews()) << "nobody wonders at the pond any more";
}

TEST_F(PeopleTest, DoEachThingAsOftenAsItsWeightSays) {
    WorldCharacterAnimations habits;
    for (int weight : {3, 0, 2, 1})
        habits.Animations.emplace_back().Weight =
            weight * 1000; // as often as the first reaches the draw by one
    std::map<int, int> done;
    // The weights add up to 6000, as many as there are draws, so each habit is expected as often
    // as its weight says: 3000, 0, 2000 and 1000 times.
    for (int i = 0; i < 6000; ++i)
        ++done[habits.GetRandomFromWeight()->Weight / 1000];
    // For the heaviest habit, drawn half the time, chance spreads the count by about 39, the root
    // of 6000 * 0.5 * 0.5. A margin of 150 is nearly four times that. done[0] is made as 0 if the
    // weightless habit was not drawn.
    for (int weight : {3, 0, 2, 1})
        EXPECT_NEAR(done[weight], weight * 1000, 150) << weight;
    // With no habits there is nothing to give and the result is null. With habits that all weigh
    // nothing, the first is given.
    EXPECT_FALSE(WorldCharacterAnimations().GetRandomFromWeight());
    for (auto& habit : habits.Animations)
        habit.Weight = 0;
    EXPECT_EQ(habits.GetRandomFromWeight(), &habits.Animations.front());
}

TEST_F(PeopleTest, PlacesTakeOneAtATime) {
    KeepStill();
    WorldAnimationSocket& socket = World::Instance->WorldTransform->AddChild<WorldAnimationSocket>("Swing");
    socket.CooldownTime = 5;
    socket.CharactersList = {{"Tom", {}, {}}, {"Nora", {}, {}}};
    // Longer than the CooldownTime of 5, so that a rest can't be the reason for any answer that
    // follows.
    Engine::RunFor(6);
    EXPECT_TRUE(socket.CanCharacterEnter(Person("Tom")));
    EXPECT_FALSE(socket.CanCharacterEnter(Person("Edda"))) << "not for her";
    socket.EnterCharacter(Person("Tom"));
    EXPECT_FALSE(socket.CanCharacterEnter(Person("Nora")));
    socket.ExitCharacter();
    EXPECT_FALSE(socket.CanCharacterEnter(Person("Nora"))) << "it rests";
    // The rest is counted from ExitCharacter. Nora, who was refused twice, once because the place
    // was taken and once because it rested, may enter now.
    Engine::RunFor(5.1);
    EXPECT_TRUE(socket.CanCharacterEnter(Person("Nora")));

    // Where there is room around it, they don't always stand on the same spot.
    socket.CharactersList[0].Animations.Animations = {
        {.Main = {Gestures::Body("works"), Gestures::Face("calm")}}};
    socket.Object().SetPosition({401, 0, 380});
    // Without a rest Tom can take the same place five times in a row in each of the two rounds.
    socket.CooldownTime = 0;
    for (float range : {0.f, 1.f}) {
        socket.Range = range;
        std::set<int> places;
        for (int time = 0; time < 5; ++time) {
            ASSERT_TRUE(Person("Tom").EnterSocket(socket, true));
            Frames(2);
            const Vec3 away = Person("Tom").Object().Position() - socket.Object().Position();
            EXPECT_LT(away.Length(), range + 0.1f);
            // Kept in hundredths of a unit, so that tiny differences don't count as another spot.
            // With Range 0 all five visits must fall on one number, with Range 1 on at least two.
            places.insert(int(away.X * 100));
            Person("Tom").CancelCurrentAction();
        }
        EXPECT_EQ(places.size() > 1, range > 0);
    }
}

// One seat nearby is seldom taken; of ten always one.
TEST_F(PeopleTest, FindSeatsByThemselves) {
    Arrange();
    WorldCharacter& tom = Person("Tom");
    const auto [focus, radius] = WorldCharacterController::GetView();
    struct Case {
        const char* Seats;
        // Both are shares of the view's radius, counted to the right from the focus: with a radius
        // of 20, 0.1 is two units.
        float Place, Tom; // of the way to the edge of the picture
        bool AreBuilt, IsTaken;
    };
    // From the middle, seats at 0.1 are taken and those at 0.25 are too far. In the last row Tom
    // is only 0.1 away from them, as near as in the first, and still leaves them alone because of
    // where they lie in the picture.
    for (const Case& c : {Case{"nearby", 0.1f, 0, true, true}, Case{"not built yet", 0.1f, 0, false, false},
                          Case{"too far away", 0.25f, 0, true, false},
                          Case{"hardly in the picture", 0.4f, 0.3f, true, false}}) {
        // The seats of the round before are still in the scene, but the controller no longer knows
        // them.
        People().WorldAnimationSockets.clear();
        for (int i = 0; i < 10; ++i) {
            auto& seat = World::Instance->WorldTransform->AddChild<WorldAnimationSocket>("Seat");
            seat.Object().SetPosition(focus + Vec3(c.Place * radius, 0, 0));
            seat.CharactersList = {
                {"Tom", {{{.Main = {Gestures::Body("works"), Gestures::Face("calm")}}}}, {}}};
            seat.CooldownTime = 0;
            seat.Object().SetActive(c.AreBuilt);
            People().WorldAnimationSockets.push_back(seat);
        }
        tom.NavMeshAgent->Warp(focus + Vec3(c.Tom * radius, 0, 0));
        tom.FindNewAction(false);
        EXPECT_EQ(tom.CurrentAction() == WorldCharacter::Action::Socket, c.IsTaken) << c.Seats;
        tom.CancelCurrentAction();
    }
}

TEST_F(PeopleTest, SitOnWhatHasBeenBuilt) {
    KeepStill();
    auto seat = [](const char* name) {
        return World::Instance->WorldTransform->FindBelow(name)->Get<WorldAnimationSocket>();
    };
    WorldAnimationSocket& left = *seat("Bench Left");
    EXPECT_FALSE(left.Object().IsActiveInScene()) << "there is no bench yet";
    Repair("Bench").FixStep(0, true, true);
    Look("Bench").SaveChoice(false);
    ASSERT_TRUE(left.Object().IsActiveInScene());
    Frames(2);
    KeepStill(); // also whoever has found the bench before her

    WorldCharacter &nora = Person("Nora"), &tom = Person("Tom");
    const SceneObject& figure = *nora.Object().FindChild("Figure");
    // Only the figure is lifted onto the seat, not the person it belongs to. Its height is 0 while
    // she walks or stands and rises when she sits.
    auto height = [&] { return figure.Position().Y; };
    Engine::RunFor(left.CooldownTime);
    ASSERT_TRUE(nora.EnterSocket(left, false));
    // The seat belongs to her from the moment she sets out, not from when she sits down. Otherwise
    // two could walk to the same one.
    EXPECT_FALSE(left.CanCharacterEnter(tom)) << "she is on her way";
    EXPECT_LT(Distance(nora.Whereabouts(), left.Object().Position()), 0.1f) << "nobody else goes there";
    EXPECT_NEAR(height(), 0, 0.01f);
    ASSERT_TRUE(Engine::RunUntil([&] { return height() > 0.2f; }, 20));
    Engine::RunFor(5);
    EXPECT_GT(nora.Object().FindBelow("LegLeft")->LocalRotation().Euler().Z, 40) << "she stands on the bench";
    People().LookForBetterPlaces();
    EXPECT_EQ(nora.CurrentAction(), WorldCharacter::Action::Socket) << "who sits has found her place";

    // Another look: she gets up, and nobody sits down before it is chosen.
    nora.WorldAnimations.Animations = {{.Main = {Gestures::Body("works"), Gestures::Face("calm")}}};
    ASSERT_TRUE(Look("Bench").OpenUpgradeDialog());
    // Getting up takes a moment: two frames after the dialog opens she has no action yet, and 0.6
    // seconds later she has found one.
    Frames(2);
    EXPECT_EQ(nora.CurrentAction(), WorldCharacter::Action::None) << "until she stands";
    Engine::RunFor(0.6);
    EXPECT_EQ(nora.CurrentAction(), WorldCharacter::Action::FreeSpot);
    nora.WorldAnimations = {};
    nora.CancelCurrentAction();
    // The seat's rest is over by then, so only the open dialog can keep Tom from it. Once that is
    // closed without a choice the seat is free again.
    Engine::RunFor(left.CooldownTime + 1);
    EXPECT_NEAR(height(), 0, 0.01f);
    EXPECT_FALSE(left.CanCharacterEnter(tom));
    Display().UpgradeDialog->CloseWithoutChoice();
    Engine::RunFor(1);
    EXPECT_TRUE(left.CanCharacterEnter(tom));
}

TEST_F(PeopleTest, StandWhereTheyAreSeen) {
    KeepStill();
    // Everybody is sent to one far spot so that the first answer is about an empty place. The
    // checks after it add one reason at a time.
    for (const std::string& name : Player::Instance.WorldState.WorldCharacters)
        Person(name).NavMeshAgent->Warp({412, 0, 380});
    Person("Nora").NavMeshAgent->Warp({405, 0, 380});
    EXPECT_TRUE(People().IsGoodPlace({398.5f, 0, 381.5f}, Person("Tom")));
    // She starts at 405 and is hardly on her way after two frames. What makes the place bad is her
    // goal, about 0.7 away from it.
    Person("Nora").WalkTo({398, 0, 382}, 1);
    Frames(2);
    EXPECT_FALSE(People().IsGoodPlace({398.5f, 0, 381.5f}, Person("Tom"))) << "Nora is on her way there";
    Person("Nora").NavMeshAgent->Warp({398, 0, 382});
    EXPECT_FALSE(People().IsGoodPlace({398.5f, 0, 381.5f}, Person("Tom"))) << "Nora is there";
    // The person who asks is left out of the reckoning: Nora doesn't stand in her own way.
    EXPECT_TRUE(People().IsGoodPlace({398.5f, 0, 381.5f}, Person("Nora")));
    EXPECT_FALSE(People().IsGoodPlace({394.6f, 0, 380}, Person("Nora"))) << "behind the lamp";

    const Camera& camera = *Camera::Main();
    Vec3 there;
    // The button's place on the screen is followed along a ray to the plane at height 0. That
    // gives the spot on the ground that the button covers.
    ASSERT_TRUE(camera.ScreenToRay(camera.WorldToScreen(Display().BottomBar->PlayButton->Object().Position()))
                    .Meets({}, {0, 1, 0}, there));
    EXPECT_FALSE(People().IsGoodPlace(there, Person("Nora"))) << "behind the play button";
    const auto corners = Display().BottomBar->StoryBookButton->Object().Rect()->WorldCorners();
    // Corners 0 and 1 are the lower and the upper one on the left. Starting from the middle this
    // goes down by 0.4 of the button's height, to just above its lower edge: for a height of 100
    // it ends 10 above it.
    const Vec3 low = Mix(corners[0], corners[2], 0.5f) + (corners[0] - corners[1]) * 0.4f,
               face = {0, 1.5f, 0};
    Vec3 seen;
    // This plane lies at 1.5, the height of a face. Taking `face` off again gives the ground
    // below, where somebody stands whose face is behind the button although their feet are not.
    ASSERT_TRUE(camera.ScreenToRay(camera.WorldToScreen(low)).Meets(face, {0, 1, 0}, seen));
    EXPECT_TRUE(Display().BottomBar->Covers(seen - face)) << "a body without a face";
    // With the display out of the way the place behind the play button becomes good. A second
    // gives it time to go.
    auto hidden = HideDisplay("test");
    Engine::RunFor(1);
    EXPECT_TRUE(People().IsGoodPlace(there, Person("Nora")));
}

// The view makes room for them, whatever it has shown before.
TEST_F(PeopleTest, AtWorkAreKnown) {
    Arrange();
    const SceneText scene = {
        "test", "", "test",
        Outline::Read("camera on Gate, in 0.1s\nrepair Sign, Tom works happy with prop/hammer\nwait 9")
            .Below};
    Director().StartAnimation(StoryBook::Instance().MakeScene(scene), nullptr);
    // The camera needs only 0.1 seconds, so the repair has begun by now and Tom must be listed as
    // working, at the very place where he is.
    Engine::RunFor(0.5);
    ASSERT_EQ(FixTask::PeopleAtWork().size(), 1u);
    EXPECT_EQ(FixTask::PeopleAtWork()[0], Person("Tom").Object().Position());
}

// Somebody stands where the bench hides them once it is a butterfly, twice as high.
TEST_F(PeopleTest, StepAsideForWhatIsNew) {
    KeepStill();
    for (const std::string& name : Player::Instance.WorldState.WorldCharacters)
        Person(name).NavMeshAgent->Warp({412, 0, 378});
    Repair("Bench").FixStep(0, true, false);
    Frames(2);
    People().WorldAnimationSockets.clear(); // he would sit down on it
    WorldCharacter& tom = Person("Tom");
    // Asking changes the world: the bench keeps the look that was asked about, and a second passes
    // so that the change is complete.
    auto isGood = [&](int look, Vec3 place) {
        Look("Bench").SetChoice(look, false);
        Engine::RunFor(1);
        return People().IsGoodPlace(place, tom);
    };
    Vec3 behind = {405.6f, 0, 383.4f};
    // Goes left from 405.6 in steps of 0.3 for a spot that is good beside look 0 and bad beside
    // look 4. Reaching 401 means that there is none, and the test stops.
    while (!(isGood(0, behind) && !isGood(4, behind)) && behind.X > 401)
        behind.X -= 0.3f;
    ASSERT_GT(behind.X, 401);
    // The search ended with look 4. The bench must have its small look again before Tom is put
    // there, or the change below would be no change.
    isGood(0, behind);
    tom.NavMeshAgent->Warp(behind);
    isGood(4, behind);
    // No path can mean that he has arrived or that he didn't set out. The distance checked after
    // it tells the two apart.
    Engine::RunUntil([&] { return !tom.NavMeshAgent->HasPath(); }, 10);
    EXPECT_GT(Distance(tom.Object().Position(), behind), 0.3f);
    EXPECT_TRUE(People().IsGoodPlace(tom.Object().Position(), tom));
}

TEST_F(PeopleTest, HoldThingsInTheSameLight) {
    WorldCharacter& tom = Person("Tom");
    WorldCharacterTask take;
    take.Action = WorldCharacterTask::WorldCharacterAction::AddProp;
    take.CharacterName = "Tom";
    take.Socket = "left hand";
    take.PropPrefab = Figures::Prop("prop/letter");
    take.StartTask();
    // Asserted before the loop, which would otherwise pass on Tom's own parts alone if he held no
    // letter.
    ASSERT_TRUE(tom.Object().FindBelow("prop/letter"));
    for (SpriteRenderer* part : tom.Object().GetAllInChildren<SpriteRenderer>())
        EXPECT_EQ(part->SharedMaterial(), World::Material().get()) << part->Object().Name;
}

TEST_F(PeopleTest, WhatASceneMakesStandsThereLikeAllElse) {
    InstantiateTask make;
    make.Prefab = Figures::Prop("prop/letter");
    make.Name = "Lost Letter";
    make.ParentName = "Gate";
    make.StartTask();
    const SceneObject& letter = *Scenes::FindActive("Lost Letter");
    EXPECT_EQ(letter.Parent(), Scenes::FindActive("Gate"));
    // The letter looks the same way as the camera, within about eight degrees, and so shows itself
    // unforeshortened although its parent is the gate.
    EXPECT_GT(Vec3::Dot(letter.Forward(), Eye().Object().Forward()), 0.99f) << "it lies flat";
    for (const SpriteRenderer* part : letter.GetAllInChildren<SpriteRenderer>())
        EXPECT_EQ(part->SharedMaterial(), World::Material().get()) << "at night it would shine";
}

// A letter comes and goes with what they do; what is theirs stays.
TEST_F(PeopleTest, PutAwayAllButWhatIsTheirs) {
    WorldCharacter& tom = Person("Tom");
    // Writes down each prop with the socket that holds it. Children whose names don't begin with
    // "prop/" belong to the figure itself and are left out, and a prop that is there twice is
    // written twice.
    auto holds = [&] {
        std::string things;
        for (const Character::PropSocket& socket : tom.PropSockets)
            for (const SceneObject* thing : socket.Socket->Children())
                if (thing->Name.starts_with("prop/"))
                    things += socket.Name + ": " + thing->Name + " ";
        return things;
    };
    tom.ClearProps();
    EXPECT_EQ(holds(), "");
    tom.AddProp("left hand", *Figures::Prop("prop/letter"), "letter");
    EXPECT_EQ(holds(), "left hand: prop/letter ");
    for (Character::PropSocket& socket : tom.PropSockets)
        if (socket.Name == "right hand")
            socket.DefaultProp = Figures::Prop("prop/letter");
    // The first call must bring the default prop back though it was not in the hand. The second
    // must neither lose it nor add another.
    for (int i = 0; i < 2; ++i) {
        tom.ClearProps();
        EXPECT_EQ(holds(), "right hand: prop/letter ");
    }
}

// Small talk keeps clear of the bars and buttons, and everything that is said on the screen, near its
// speaker.
TEST_F(PeopleTest, SpeakWhereThereIsRoom) {
    Arrange();
    std::string told;
    MessageBalloon& balloon = Display().GetUnusedMessageBalloon();
    const Vec2 window = Stages::WindowSize();
    enum { SmallTalk, Waits, BesideBadges };
    for (int how : {SmallTalk, Waits, BesideBadges}) {
        const bool waits = how == Waits;
        // The badges are hung on the bars when the last round begins and are not taken off again,
        // so this round has to stay the last.
        if (how == BesideBadges)
            for (const auto& bar : {Display().LeftBar, Display().RightBar})
                bar->Object().AddChild<UiRect>("Badge");
        // Shares of the window from its lower left: the middle, near each of the four edges, and
        // once beyond the left edge.
        for (Vec2 at :
             {Vec2(0.5f, 0.5f), {0.08f, 0.5f}, {0.92f, 0.5f}, {0.5f, 0.95f}, {0.5f, 0.05f}, {-0.2f, 0.5f}}) {
            Vec3 place;
            Eye().Camera().ScreenToRay({at.X * window.X, at.Y * window.Y}).Meets({}, {0, 1, 0}, place);
            balloon.Open("WORLD/SPEECH/TOM_CLOUDS", &Person("Tom").Object(), {0, 2, 0}, waits);
            // Tom is moved after the balloon has been opened, so what is written down is where it
            // has followed him to, not where it first appeared.
            Person("Tom").Object().SetPosition(place); // it follows him
            Engine::RunFor(0.5);
            auto corners = balloon.BalloonRect->WorldCorners();
            const Vec2 tip = Camera::Main()->WorldToViewport(balloon.Object().Position()),
                       least = Camera::Main()->WorldToViewport(corners[0]),
                       most = Camera::Main()->WorldToViewport(corners[2]);
            const auto tail = balloon.Tail->WorldCorners();
            // The words may be shifted to fit on the screen, but the middle of the tail's base
            // must stay at the balloon's own X.
            EXPECT_NEAR((tail[0].X + tail[3].X) / 2, balloon.Object().Position().X, 0.03f) << at.X;
            static const char* const ways[] = {"", "waits, ", "beside badges, "};
            // Whole hundredths of the picture, so that tiny differences don't change the kept
            // text. Three rounds with six speakers make 18 lines.
            told += Format("{0}speaker {1} {2}: tip {3} {4}, words {5} {6} to {7} {8}\n", ways[how],
                           RoundEven(at.X * 100), RoundEven(at.Y * 100), RoundEven(tip.X * 100),
                           RoundEven(tip.Y * 100), RoundEven(least.X * 100), RoundEven(least.Y * 100),
                           RoundEven(most.X * 100), RoundEven(most.Y * 100));
        }
    }
    CompareWithKept("played", told);
}

// Everybody's shadow lies on the same side, whichever way they look, and is smaller while they jump.
TEST_F(PeopleTest, CastAShadow) {
    KeepStill();
    WorldCharacter& nora = Person("Nora");
    const SceneObject& shadow = *nora.Object().FindBelow("Feet");
    const SpriteRenderer& outline = *shadow.GetInChildren<SpriteRenderer>();
    auto reach = [&] { // of its head, from the feet
        // The top edge of the outline is the shadow's head. The picture is reckoned at 100 pixels
        // to a unit, so one of 250 pixels reaches 2.5 from the feet before it is turned into the
        // world.
        Vec2 head = {0, outline.Picture->Height / 100};
        return outline.Object().ToWorld().Point(head) - nora.Object().Position();
    };
    for (float looks : {90.f, 270.f}) {
        nora.Object().SetRotation(Quat::Euler({0, looks, 0}));
        Frames(2);
        EXPECT_GT(reach().X, 0.3f) << looks;
        EXPECT_LT(reach().Y, 0) << looks;
    }
    float standing = reach().X;
    nora.PlayBodyAnimation(Gestures::Body("cheers"), 0);
    // Starts at the standing value, so only a shorter shadow can change it. Some frame of the 60
    // must be at least five percent shorter.
    float least = standing;
    for (int i = 0; i < 60; ++i) {
        Frames();
        least = std::min(least, reach().X);
    }
    EXPECT_LT(least, standing * 0.95f);
}

// --- Steps of scenes that play in the world ---

// A cup goes one way over a table that has been tipped over, told as each scope tells it.
TEST_F(PeopleTest, ThingsGlideFromWhereTheyAre) {
    SceneObject& table = Scenes::AddRoot("Table");
    table.SetPosition({400, 0, 380});
    table.SetRotation(Quat::Euler({0, 0, 90}));
    SceneObject& cup = table.AddChild("Cup");
    using Scope = TransformTask::TransformScope;
    struct Told {
        Scope As;
        Vec3 Position;
        float Turned, Size;
    };
    // The table is turned by 90 about Z, so its X points up in the world. The local goal (6, 0, 0)
    // is therefore (400, 6, 380) out there, and 40 degrees are 130. The offset goes up by 4 from 2
    // in the world's axes, and its turn and size are added to 0 and 1. All three end at 6, 40 and
    // 3.
    for (const Told& told : {Told{Scope::World, {400, 6, 380}, 130, 3},
                             {Scope::Local, {6, 0, 0}, 40, 3},
                             {Scope::Offset, {0, 4, 0}, 40, 2}}) {
        SCOPED_TRACE(int(told.As));
        cup.SetLocalPosition({2, 0, 0});
        cup.SetLocalRotation({});
        cup.SetLocalScale(1);
        TransformTask move;
        move.TargetName = "Cup";
        move.Scope = told.As;
        move.Position = told.Position;
        move.Rotation = {0, 0, told.Turned};
        move.Scale = {told.Size, told.Size, told.Size};
        move.TransformPosition = move.TransformRotation = move.TransformScale = true;
        move.Duration = 1;
        move.StartTask();
        // The second is checked at its half and at its end. Halfway the cup is at 4, turned by 20
        // and of size 2. The frame number starts at 1 again in the second half, so the glide has
        // to go by time and not by that number.
        for (float way : {0.5f, 1.0f}) {
            for (int frame = 1; frame <= 15; ++frame) {
                Engine::Frame();
                move.UpdateTask(frame);
            }
            EXPECT_LT(Distance(cup.LocalPosition(), {2 + 4 * way, 0, 0}), 0.01f) << way;
            EXPECT_NEAR(cup.LocalRotation().Euler().Z, 40 * way, 0.1f) << way;
            EXPECT_NEAR(cup.LocalScale().X, 1 + 2 * way, 0.01f) << way;
        }
    }

    // What isn't spoken of stays as it is.
    using Move = TransformTask;
    // Switches on one of the three flags in each round through a pointer to the member. Position,
    // turn and size are given in every round, and only the flagged one may be taken over.
    for (bool Move::*part : {&Move::TransformPosition, &Move::TransformRotation, &Move::TransformScale}) {
        cup.SetLocalPosition({2, 0, 0});
        cup.SetLocalRotation(Quat::AboutZ(10));
        cup.SetLocalScale(2);
        Move move;
        move.TargetName = "Cup";
        move.Scope = Scope::Local;
        move.Position = {6, 0, 0};
        move.Rotation = {0, 0, 40};
        move.Scale = {3, 3, 3};
        move.*part = true;
        EXPECT_TRUE(Play(move, 0.1));
        EXPECT_NEAR(cup.LocalPosition().X, move.TransformPosition ? 6 : 2, 0.01f);
        EXPECT_NEAR(cup.LocalRotation().Euler().Z, move.TransformRotation ? 40 : 10, 0.1f);
        EXPECT_NEAR(cup.LocalScale().X, move.TransformScale ? 3 : 2, 0.01f);
    }
}

TEST_F(PeopleTest, StepsGiveBackWhatTheyTake) {
    KeepStill();
    Vec3 before = Eye().Object().Position();

    CameraFocusTask focus;
    focus.FreePoint = {398, 0, 382};
    for (const char* end : {"finished", "skipped", "cancelled"}) {
        // The same task is used three times. It has to be reset before each new start, or it would
        // still be in its old end.
        focus.ResetTask();
        focus.StartTask();
        EXPECT_FALSE(Eye().IsUserControlled()) << end;
        Engine::RunFor(0.3);
        if (end == std::string("finished"))
            Play(focus, 3);
        else if (end == std::string("skipped"))
            focus.SkipTask();
        else
            focus.CancelTask();
        Engine::RunFor(1);
        EXPECT_TRUE(Eye().IsUserControlled()) << end;
    }
    EXPECT_GT(Distance(Eye().Object().Position(), before), 0.5f);
    // A target that doesn't exist ends the step within two updates, and the camera must be left
    // with the player.
    CameraFocusTask nowhere;
    nowhere.TargetName = "Nowhere";
    EXPECT_TRUE(Play(nowhere, 0.1));
    EXPECT_TRUE(Eye().IsUserControlled());

    // Somebody is pushed, no farther when that is skipped on the way, and can walk again.
    WorldCharacter& tom = Person("Tom");
    tom.NavMeshAgent->Warp({398, 0, 381});
    TransformTask push;
    push.TargetName = "Tom";
    push.Scope = TransformTask::TransformScope::Offset;
    push.Position = {2, 0, 0};
    push.TransformPosition = true;
    push.Duration = 1;
    push.StartTask();
    // The agent is off while the task moves him, since both would set his position. It has to be
    // on again however the push ends, or he couldn't walk any more.
    EXPECT_FALSE(tom.NavMeshAgent->Enabled());
    Frames(5);
    push.UpdateTask(1);
    push.SkipTask();
    // The goal is reckoned from where he stood at the start: 398 + 2 = 400. Reckoned from where he
    // had got to by the time of the skip it would lie farther on.
    EXPECT_NEAR(tom.Object().Position().X, 400, 0.1f);
    EXPECT_TRUE(tom.NavMeshAgent->Enabled());

    WorldMessageTask message;
    message.CharacterName = "Tom";
    message.Message = "WORLD/SPEECH/TOM_CLOUDS";
    auto balloons = [] { return Display().Balloons->Object().GetAllInChildren<MessageBalloon>(true).size(); };
    message.StartTask();
    EXPECT_EQ(balloons(), 1u);
    message.SkipTask();
    Engine::RunFor(0.3);
    EXPECT_EQ(balloons(), 0u);
    // Fetched one after the other before either has been opened, and yet they must be two. Both
    // are opened and closed afterwards, so that they don't stay behind for the counts below.
    MessageBalloon &one = Display().GetUnusedMessageBalloon(), &another = Display().GetUnusedMessageBalloon();
    EXPECT_NE(&one, &another) << "two who speak at once";
    for (MessageBalloon* balloon : {&one, &another}) {
        balloon->Open("WORLD/SPEECH/TOM_CLOUDS", nullptr, {});
        balloon->Close();
    }
    Engine::RunFor(0.3);

    // Small talk ends when a window opens; and it is seen above an umbrella.
    WorldMessageTask chat;
    chat.CharacterName = "Tom";
    chat.Message = "WORLD/SPEECH/TOM_CLOUDS";
    chat.Time = 9;
    Eye().SetFocusPoint(tom.Object().Position(), 24);
    float heights[2];
    // The umbrella is handed over at the end of the round. The first height is thus measured
    // without it and the second with it.
    for (float& height : heights) {
        chat.ResetTask();
        chat.StartTask();
        Engine::RunFor(0.5);
        height =
            OnScreen(Display().Balloons->Object().GetAllInChildren<MessageBalloon>(true).at(0)->Object()).Y;
        chat.CancelTask();
        Engine::RunFor(0.5);
        tom.AddProp("right hand", *Figures::Prop("prop/umbrella-open"), "umbrella");
    }
    EXPECT_GT(heights[1], heights[0] + 0.03f);
    tom.ClearProps();
    chat.SoloMessage = true;
    // Leaves time for the pause between solo messages to pass, so that the chat isn't refused for
    // that.
    Engine::RunFor(10);
    chat.ResetTask();
    chat.StartTask();
    // With a Time of 9 it must not end by itself within half a second. That makes the window
    // opened next the reason for its end.
    EXPECT_FALSE(Play(chat, 0.5));
    Dialogs::Open<PlayForDiamondsDialog>();
    chat.UpdateTask(99);
    EXPECT_TRUE(chat.IsFinished());
    Dialogs::CloseAll();
    Engine::RunFor(1);

    // A tap counts when the words have been seen.
    auto& director = Scenes::AddRoot<TaskAnimationDirector>("Director");
    director.Animation = std::make_shared<TaskAnimation>();
    auto& words = director.Animation->Add<WorldMessageTask>();
    words.CharacterName = "Tom";
    words.Message = "WORLD/SPEECH/TOM_CLOUDS";
    director.StartAnimation();
    Frames(2);
    // Two frames after the start is too early, and the scene goes on. The second tap comes after
    // eleven frames in all and ends it.
    Input::Tap(Vec2{600, 300});
    Frames(3);
    EXPECT_TRUE(director.IsPlaying());
    Frames(6);
    Input::Tap(Vec2{600, 300});
    Frames(3);
    EXPECT_FALSE(director.IsPlaying());

    // Whoever looks away misses nothing, nor what somebody beyond the edge of the picture says.
    Person("Tom").PlaceOutOfView();
    // The tasks have been played once and must be reset before the director can play them again.
    director.Animation->ResetTasks();
    director.StartAnimation();
    Engine::RunFor(1);
    auto shown = Display().Balloons->Object().GetAllInChildren<MessageBalloon>(true);
    ASSERT_EQ(shown.size(), 1u);
    Box balloon = shown[0]->BalloonRect->LocalEdges();
    // Two opposite corners are enough: if both lie within 0 and 1 the whole balloon is on the
    // screen, though its speaker isn't.
    for (Vec2 corner :
         {Vec2{balloon.X, balloon.Y}, {balloon.X + balloon.Width, balloon.Y + balloon.Height}}) {
        Vec2 seen = Camera::Main()->WorldToViewport(
            shown[0]->BalloonRect->Object().ToWorld().Point({corner.X, corner.Y, 0}));
        EXPECT_TRUE(seen.X > 0 && seen.X < 1 && seen.Y > 0 && seen.Y < 1) << seen.X << " " << seen.Y;
    }
    EXPECT_TRUE(director.IsPlaying());
    // Words that wait for the player don't run out: after 30 more seconds only the tap ends them.
    Engine::RunFor(30);
    EXPECT_TRUE(director.IsPlaying());
    Input::Tap(Vec2{600, 300});
    Frames(3);
    EXPECT_FALSE(director.IsPlaying());

    // Who is called off stops where they are.
    Way away("Tom", {404, 0, 381});
    away.StartTask();
    Engine::RunFor(0.5);
    away.CancelTask();
    Frames(2);
    // Read two frames after the cancel, so that he may still come to a halt. From then on he has
    // to stay put for a second.
    const Vec3 stopped = tom.Object().Position();
    Engine::RunFor(1);
    EXPECT_LT(Distance(tom.Object().Position(), stopped), 0.1f);

    message.Message = "WORLD/SIGN"; // the player's name is not for everybody's ears
    message.ResetTask();
    message.StartTask();
    EXPECT_TRUE(message.IsFinished());
}
