/*
 * Checks when the hooks of components run: on waking, in each frame, on switching off, on
 * destruction and when scenes change or the engine closes. Each `Witness` writes its hooks into
 * the shared `diary` and may then act through `Does`, so a test can step in at an exact moment.
 * `Diary` hands out the notes and empties them, and the tests compare them as one line of text in
 * which the order counts. Further tests cover templates, delayed calls, the order of root objects
 * and places under a new parent.
 */
#include "tests/platform/EngineTest.h"

#include "base/Text.h"
#include "platform/Closing.h"
#include "platform/Tween.h"

using namespace ORVO;

namespace {

// Shared by all witnesses, since the order between different objects is what the tests look at.
std::vector<std::string> diary;

std::string Diary() { return Join(std::exchange(diary, {}), " "); }

// Writes down each hook as "name:hook", and does in them what a test asks for.
class Witness : public Component {
public:
    std::function<void(const std::string& hook)> Does;
    // Serves for creating and for starting alike; lower numbers come first. Updates don't follow
    // it.
    int Order = 0;

    // The note is written before `Does` runs, so a hook that throws is in the diary all the same.
    // The name is read at that moment, so a renamed object appears under its new name.
    void Say(const std::string& hook) {
        diary.push_back(Object().Name + ":" + hook);
        if (Does)
            Does(hook);
    }

protected:
    void OnCreate() override { Say("create"); }
    void OnEnable() override { Say("on"); }
    void OnDisable() override { Say("off"); }
    void OnStart() override { Say("start"); }
    void OnUpdate() override { Say("update"); }
    void OnDestroy() override { Say("destroy"); }
    void OnQuit() override { Say("quit"); }
    int CreateOrder() const override { return Order; }
    int StartOrder() const override { return Order; }
};

class LifeTest : public EngineTest {
protected:
    // The diary outlives a test, and a new one must not begin with the notes of the last.
    LifeTest() { diary.clear(); }
};

}

TEST_F(LifeTest, HooksFollowTheLifeOfAnObject) {
    SceneObject& root = Scenes::AddRoot("root");
    auto& a = root.AddChild<Witness>("a");
    // Outside of a `Building` block a component is created and switched on as soon as it is added.
    // `start` waits for the next frame.
    EXPECT_EQ(Diary(), "a:create a:on");
    Frames(2);
    EXPECT_EQ(Diary(), "a:start a:update a:update");
    root.SetActive(false);
    EXPECT_EQ(Diary(), "a:off");
    Frames();
    root.SetActive(true);
    Frames();
    // Coming on again repeats neither `create` nor `start`.
    EXPECT_EQ(Diary(), "a:on a:update");
    a.SetEnabled(false);
    Frames();
    a.SetEnabled(true);
    EXPECT_EQ(Diary(), "a:off a:on");
    Frames();
    // Off and on between two frames must not enter it twice among those to update.
    a.SetEnabled(false);
    a.SetEnabled(true);
    Frames();
    EXPECT_EQ(Diary(), "a:update a:off a:on a:update") << "once a frame";
    // Shows how long the object lives: `Destroy` only marks it, it still has its update in the
    // next frame, and after that the reference is empty and throws when used.
    Ref<Witness> seen = a;
    root.Destroy();
    EXPECT_TRUE(seen);
    EXPECT_EQ(Diary(), "");
    Frames();
    EXPECT_EQ(Diary(), "a:update a:off a:destroy");
    EXPECT_FALSE(seen);
    EXPECT_THROW(seen->Say("?"), Error);
}

TEST_F(LifeTest, SomebodyMayAskBeforeTheWindowCloses) {
    Closing::Allowed = [] { return false; };
    Closing::Request();
    // `Frame` returns whether the game goes on. A refused request leaves it running.
    EXPECT_TRUE(Engine::Frame());
    Closing::Allowed = [] { return true; };
    Closing::Request();
    EXPECT_FALSE(Engine::Frame());
    // `Allowed` belongs to no single test, so it has to be emptied for those that follow.
    Closing::Allowed = {};
}

TEST_F(LifeTest, ATreeWakesUpTogether) {
    {
        // Holds back the hooks until the block ends. Then all are created before the first is
        // switched on, so a component can find its finished neighbours in `OnEnable`.
        Building building;
        SceneObject& root = Scenes::AddRoot("root");
        root.Add<Witness>();
        root.AddChild<Witness>("late").Order = 1;
        root.AddChild<Witness>("a").Object().AddChild<Witness>("b");
        root.AddChild<Witness>("early").Order = -1;
        root.AddChild<Witness>("inactive").Object().SetActive(false);
        EXPECT_EQ(Diary(), "");
    }
    // Sorted by `Order`; equal ones keep the order of the tree, parents before children. The
    // inactive one isn't even created.
    EXPECT_EQ(Diary(), "early:create root:create a:create b:create late:create "
                       "early:on root:on a:on b:on late:on");
    Frames();
    // Starts are sorted in the same way, but updates run in the order in which the components were
    // added, so "early" comes last.
    EXPECT_EQ(Diary(), "early:start root:start a:start b:start late:start "
                       "root:update late:update a:update b:update early:update");
    Scenes::AddRoot<Witness>("second").Order = 1;
    Scenes::AddRoot<Witness>("first").Order = -1;
    // Drops the notes of creating, which followed the order of the two calls.
    Diary();
    Frames();
    EXPECT_TRUE(Diary().starts_with("first:start second:start ")) << "whichever was made first";
}

TEST_F(LifeTest, WhatIsAddedToAnObjectWakesUpWithTheRest) {
    SceneObject& house = Scenes::AddRoot("house");
    {
        Building building;
        house.Add<Witness>();
        house.AddChild<Witness>("room");
        EXPECT_EQ(Diary(), "");
    }
    // The house was awake before the block began, and its new component comes after the new room,
    // both for `create` and for `on`.
    EXPECT_EQ(Diary(), "room:create house:create room:on house:on");
}

TEST_F(LifeTest, ADialogSwitchesItselfOffWhenItIsCreated) {
    SceneObject* dialog;
    {
        Building building;
        dialog = &Scenes::AddRoot("dialog");
        auto& self = dialog->Add<Witness>();
        self.Does = [&](const std::string& hook) {
            if (hook == "create")
                self.Object().SetActive(false);
        };
        dialog->Add<Witness>();
        dialog->AddChild<Witness>("button");
    }
    // The second component of the dialog is still created, as its neighbour was. The button isn't,
    // because its parent is already off when its turn comes.
    EXPECT_EQ(Diary(), "dialog:create dialog:create");
    Frames();
    EXPECT_EQ(Diary(), "");
    dialog->SetActive(true);
    // Now the button's `create` is made up for, before anything is switched on.
    EXPECT_EQ(Diary(), "button:create dialog:on dialog:on button:on");
}

TEST_F(LifeTest, WhatAFrameMakesStartsBeforeItIsSeen) {
    auto& maker = Scenes::AddRoot<Witness>("maker");
    maker.Does = [&](const std::string& hook) {
        if (hook == "update" && !maker.Object().ChildCount())
            maker.Object().AddChild<Witness>("made").Does = [&](const std::string& hook) {
                if (hook == "start")
                    maker.Object().AddChild<Witness>("next");
            };
    };
    Frames();
    // Starting goes on until nobody new is left: "next", made while "made" starts, still starts in
    // this frame. Neither has an update before the next one.
    EXPECT_EQ(Diary(), "maker:create maker:on maker:start maker:update "
                       "made:create made:on made:start next:create next:on next:start");
}

TEST_F(LifeTest, MarkedObjectsLeaveTheListsAtOnceAndWorkUntilTheFrameEnds) {
    SceneObject& list = Scenes::AddRoot("list");
    auto& row = list.AddChild<Witness>("row");
    Ref<SceneObject> below = row.Object().AddChild("below");
    row.Object().Destroy();
    // A second call changes nothing; `destroy` is in the diary once.
    row.Object().Destroy();
    EXPECT_EQ(list.ChildCount(), 0);
    EXPECT_EQ(list.FindChild("row"), nullptr);
    EXPECT_EQ(Scenes::First<Witness>(), nullptr);
    // What stands below a marked object counts as destroyed with it, though both still work until
    // the frame ends.
    EXPECT_TRUE(below->IsDestroyed());
    EXPECT_TRUE(row.Object().IsActiveInScene());
    SceneObject& next = list.AddChild("row");
    // The name is free again at once, so a list can be filled anew in the same frame.
    EXPECT_EQ(list.FindChild("row"), &next);
    Frames();
    EXPECT_FALSE(below);
    EXPECT_EQ(Diary(), "row:create row:on row:start row:update row:off row:destroy");

    auto& kept = list.AddChild<Witness>("kept");
    Ref<Witness> removed = list.Add<Witness>();
    list.Remove(*removed);
    kept.Object().Destroy(0.05);
    // Switched off before the delay is over, to show that neither the delay nor the removal needs
    // an active object.
    list.SetActive(false);
    Frames(2);
    EXPECT_FALSE(removed);
    EXPECT_EQ(list.ChildCount(), 2);
    Frames(2);
    EXPECT_EQ(list.ChildCount(), 1) << "the delay counts on while the object is off";

    list.SetActive(true);
    Diary();
    Witness& part = list.Add<Witness>();
    list.Remove(part);
    list.Remove(part);
    Frames();
    // Removed before its first frame, it still gets `start` and `update`, and goes at the end.
    EXPECT_EQ(Diary(), "list:create list:on list:start list:update list:off list:destroy");
}

TEST_F(LifeTest, AnErrorEndsOnlyTheHookThatRaisedIt) {
    // Two come from switching "a" off and on, two from the delayed calls further down.
    ExpectedErrors = 4;
    auto fails = [](const std::string& hook) {
        if (hook != "create" && hook != "update")
            throw Error("no " + hook);
    };
    auto& a = Scenes::AddRoot<Witness>("a");
    a.Does = fails;
    a.SetEnabled(false);
    a.SetEnabled(true);
    Diary();
    Scenes::AddRoot<Witness>("b");
    a.Does = {};
    Frames();
    // "a" starts and updates although its `OnEnable` failed: an error doesn't switch a component
    // off.
    EXPECT_EQ(Diary(), "b:create b:on a:start b:start a:update b:update");
    EXPECT_EQ(Log::Recent().back(), "Error: OnEnable of (anonymous namespace)::Witness on 'a': no on");
    // Anything may be thrown, not just an `Error`. The engine has to catch this too and go on to
    // the next call.
    After(a, 0.001, [] { throw 7; });
    After(a, 0.001, [] { Engine::Frame(); });
    Frames(2);
    const std::vector<std::string> lines = Log::Recent();
    EXPECT_EQ(lines[lines.size() - 2], "Error: delayed call: something that is no exception was thrown");
    EXPECT_EQ(lines.back(), "Error: delayed call: A frame can't run within a frame");
}

TEST_F(LifeTest, ScenesReplaceEachOtherAndPersistentObjectsStay) {
    Scenes::Register("one", [] {
        Scenes::AddRoot<Witness>("first");
        Scenes::Persist(Scenes::AddRoot<Witness>("music").Object());
    });
    Scenes::Register("two", [] { Scenes::AddRoot<Witness>("second"); });
    EXPECT_THROW(Scenes::Load("three"), Error);
    // Both calls only ask for a scene. The later one wins, and the change is made in the next
    // frame, so "two" isn't built here.
    Scenes::Load("two");
    Scenes::Load("one");
    EXPECT_EQ(Scenes::ActiveName(), "");
    Frames();
    EXPECT_EQ(Scenes::ActiveName(), "one");
    EXPECT_EQ(Diary(), "first:create music:create first:on music:on");
    Frames();
    Scenes::Load("two");
    Diary();
    Frames();
    // The old scene gets its last update and is destroyed before the new one is built. "music"
    // passes through without a hook.
    EXPECT_EQ(Diary(), "first:update music:update first:off first:destroy second:create second:on");
    EXPECT_EQ(Scenes::Roots().size(), 2u);
    EXPECT_EQ(Scenes::Roots().back()->Name, "music");
    Engine::Close();
    // Everybody hears `quit` while all objects still exist; the tearing down comes after that.
    EXPECT_EQ(Diary(), "second:quit music:quit second:off second:destroy music:off music:destroy");
}

TEST_F(LifeTest, TemplatesMakeCopiesAndPrototypes) {
    Template row("row", [](SceneObject& root) {
        root.SetActive(false);
        root.Add<Witness>().Order = 7;
        root.AddChild("icon");
    });
    EXPECT_EQ(row.Prototype<Witness>().Order, 7);
    SceneObject& list = Scenes::AddRoot("list");
    auto& copy = row.Copy<Witness>(&list);
    // The template builds its root switched off, so neither the prototype nor the copy has run a
    // hook yet.
    EXPECT_EQ(Diary(), "");
    copy.Object().Name = "row 1";
    copy.Object().SetActive(true);
    EXPECT_EQ(Diary(), "row 1:create row 1:on");

    Template broken("broken", [](SceneObject& root) {
        root.Add<Witness>();
        throw Error("no picture");
    });
    EXPECT_THROW(broken.Copy(&list), Error);
    // The builder threw after it had added a component. The half-made copy must not stay in the
    // list, which still holds the one from before.
    EXPECT_EQ(list.ChildCount(), 1);
    EXPECT_EQ(Diary(), "");
}

TEST_F(LifeTest, PlacesAreKeptUnderANewParent) {
    SceneObject& a = Scenes::AddRoot("a");
    SceneObject& b = Scenes::AddRoot("b");
    a.SetLocalPosition({10, 0, 0});
    a.SetLocalRotation(Quat::AboutZ(90));
    a.SetLocalScale(2);
    SceneObject& child = a.AddChild("child");
    child.SetLocalPosition({1, 0, 0});
    // The child's 1 is doubled by the scale and turned from X to Y, then moved by 10: (10, 2, 0).
    // `Right` is a direction and keeps length 1.
    EXPECT_LT(Distance(child.Position(), Vec3(10, 2, 0)), 1e-4f);
    EXPECT_LT(Distance(child.Right(), Vec3(0, 1, 0)), 1e-5f);

    // Keeps the place in the world. As "b" stands at the origin, unturned and unscaled, local and
    // world values are the same here.
    child.SetParent(&b);
    EXPECT_LT(Distance(child.LocalPosition(), Vec3(10, 2, 0)), 1e-4f);
    EXPECT_LT(Distance(child.LocalScale(), Vec3(2, 2, 2)), 1e-4f);
    EXPECT_NEAR(child.LocalRotation().Euler().Z, 90, 1e-3f);
    b.SetLocalPosition({0, 1, 0});
    EXPECT_LT(Distance(child.Position(), Vec3(10, 3, 0)), 1e-4f);

    // With `false` the local values are kept instead, so the child jumps to where (10, 2, 0) lies
    // under "a".
    child.SetParent(&a, false);
    EXPECT_LT(Distance(child.LocalPosition(), Vec3(10, 2, 0)), 1e-4f);
    EXPECT_LT(Distance(child.Position(), a.ToWorld().Point(Vec3(10, 2, 0))), 1e-4f) << "it goes along";
    // An object can't go below its own child, which would close a ring. "a" has one child, so
    // index 1 is out of range.
    EXPECT_THROW(a.SetParent(&child), Error);
    EXPECT_THROW(a.Child(1), Error);

    // Keeping the place means dividing by the new parent's scale, here by 0 in X. The wide
    // tolerance asks just that the result stays finite and of a sensible size.
    b.SetLocalScale({0, 1, 1}); // it is about to open
    child.SetParent(&b);
    b.SetLocalScale(1);
    EXPECT_LT(Distance(child.LocalScale(), Vec3(2, 4, 4)), 10) << "nothing is lost for ever";
}

TEST_F(LifeTest, TheNextGameBeginsWithoutTheScenesOfTheLast) {
    Scenes::Register("house", [] { Scenes::AddRoot<Witness>("guest"); });
    Scenes::Load("house");
    Frames(2);
    // Leaves a scene change and a posted call waiting when the engine closes. Both must be gone
    // after it opens again. `owner` is still alive, so it isn't its end that drops the call.
    Scenes::Load("house");
    Tracked owner;
    Post(owner, [] { diary.push_back("an answer to the last one"); });
    // Copied before closing, to open the second game with the same settings.
    EngineOptions options = Engine::Options();
    Engine::Close();
    diary.clear();
    Engine::Open(options);
    Frames(2);
    EXPECT_EQ(Scenes::ActiveName(), "");
    EXPECT_EQ(Diary(), "");
}

// Whoever made it, and when in the frame: before anybody sees it, it has started.
TEST_F(LifeTest, WhatIsMadeInAFrameStartsInIt) {
    class Late : public Witness {
        void OnLateUpdate() override { Say("late"); }
    };
    auto& maker = Scenes::AddRoot<Witness>("maker");
    maker.Does = [&](const std::string& hook) {
        if (hook == "update" && !Scenes::FindActive("one"))
            Scenes::AddRoot<Late>("one");
    };
    // A delayed call comes after the updates of the frame, so "other" is made even later than
    // "one". Both still start before the first late update.
    After(maker, 0.001, [] { Scenes::AddRoot<Late>("other"); });
    Frames();
    EXPECT_EQ(Diary(),
              "maker:create maker:on maker:start maker:update one:create one:on other:create other:on "
              "one:start other:start one:late other:late");
    SceneObject& other = *Scenes::FindActive("other");
    other.SetActive(false);
    Frames();
    other.SetActive(true);
    Diary();
    Frames();
    // Once started, an object that was off for a while takes its updates again in its old place.
    EXPECT_EQ(Diary(), "maker:update one:update other:update one:late other:late") << "as before";
    maker.Does = [](const std::string& hook) {
        if (hook == "destroy")
            Scenes::AddRoot<Witness>("heir");
    };
    maker.Object().Destroy();
    Frames();
    // Even what is made while the frame clears away its dead starts before the frame is over.
    EXPECT_TRUE(Diary().ends_with("maker:destroy heir:create heir:on heir:start"));
}

TEST_F(LifeTest, WhatOutlivesTheSceneStandsBehindIt) {
    auto names = [] {
        std::string text;
        for (const SceneObject* root : Scenes::Roots())
            text += root->Name;
        return text;
    };
    std::vector<SceneObject*> roots;
    for (const char* name : {"a", "b", "c", "d"})
        roots.push_back(&Scenes::AddRoot(name));
    Scenes::Persist(*roots[0]);
    Scenes::Persist(*roots[1]);
    EXPECT_EQ(names(), "cdab");
    // The index counts among the persistent objects alone: 0 puts "b" before "a", not before "c".
    roots[1]->SetIndex(0);
    EXPECT_EQ(names(), "cdba");
    // In the same way the end for "c" is the end of the scene's own objects, in front of the
    // persistent ones.
    roots[2]->MoveToEnd();
    EXPECT_EQ(names(), "dcba");
    Scenes::AddRoot("e");
    EXPECT_EQ(names(), "dceba");
    // "b" is now a child of "a" and no root any more, so it lives on but isn't among the names.
    roots[1]->SetParent(roots[0]);
    Scenes::Register("next", [] {});
    Scenes::Load("next");
    Frames(2);
    EXPECT_EQ(names(), "a") << "and nothing else outlives it";
}

TEST_F(LifeTest, TheLastDeedOfAnObjectMovesOnlyWhatStays) {
    SceneObject& shelf = Scenes::AddRoot("shelf");
    SceneObject& book = Scenes::AddRoot("book");
    auto& guest = Scenes::AddRoot<Witness>("guest");
    SceneObject& suitcase = guest.Object().AddChild("suitcase");
    guest.Does = [&](const std::string& hook) {
        if (hook != "destroy")
            return;
        // The book isn't about to die and may be moved in the last hook. The suitcase goes with
        // its parent and can't be saved from there.
        book.SetParent(&shelf);
        EXPECT_THROW(suitcase.SetParent(&shelf), Error);
    };
    guest.Object().Destroy();
    Frames();
    // Also proves that the hook ran at all, since nothing else fills the shelf.
    ASSERT_EQ(shelf.ChildCount(), 1);
    EXPECT_EQ(&shelf.Child(0), &book);
}

TEST_F(LifeTest, AnObjectStandsInTheWorldWhereItIsPut) {
    SceneObject& parent = Scenes::AddRoot("parent");
    parent.SetLocalPosition({3, -2, 5});
    parent.SetLocalRotation(Quat::Euler({30, 40, 50}));
    parent.SetLocalScale(2);
    SceneObject& child = parent.AddChild("child");
    const Quat turn = Quat::Euler({10, 70, 20});
    // World values have to be turned into local ones through the parent's place, turn and scale.
    // The place is read after the rotation is set, so turning mustn't move the child.
    child.SetPosition({1, 2, 3});
    child.SetRotation(turn);
    EXPECT_LT(Distance(child.Position(), {1, 2, 3}), 1e-4f);
    EXPECT_LT(Distance(child.Right(), turn * Vec3(1, 0, 0)), 1e-4f);
    EXPECT_LT(Distance(child.Forward(), turn * Vec3(0, 0, 1)), 1e-4f);
}
