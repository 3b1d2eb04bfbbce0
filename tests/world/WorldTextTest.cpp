/*
 * Builds a little world from one text in the designers' language and tells back what came of it,
 * to be held against a kept text. AllWords goes into OtherWorld, which makes the objects, people
 * and weather and gathers the problems it met. Back walks through the result and writes a line for
 * whatever differs from a plain object, so a change in what a word does shows up as a changed
 * line. The other two tests hand a text and a small reader to MisspellEach and keep the messages
 * that come back, one for the world's language and one for the rewards'.
 */
#include "base/Text.h"
#include "kit/audio/AudioAsset.h"
#include "platform/Animator.h"
#include "platform/Audio.h"
#include "platform/Drawing.h"
#include "platform/Input.h"
#include "platform/Interface.h"
#include "platform/Lamp.h"
#include "story/people/Gestures.h"
#include "tests/KeptText.h"
#include "tests/Misspelt.h"
#include "tests/world/OtherWorld.h"
#include "tests/world/WorldTest.h"
#include "world/animals/Animals.h"
#include "world/objects/AnimationRewardCatalog.h"
#include "world/objects/ChapterTeaser.h"
#include "world/objects/GardenGate.h"
#include "world/objects/Rain.h"
#include "world/objects/SeasonalStation.h"
#include "world/objects/Sways.h"
#include "world/people/WorldAnimationSocket.h"
#include "world/scene/Shadows.h"

#include <cmath>

using namespace ORVO;

namespace {

// Two decimals keep tiny differences in float arithmetic out of the kept text. Adding 0.0f turns a
// negative zero into a plain one: -0.001 is rounded to -0, and would otherwise be told as a minus
// zero.
std::string Say(float number) { return ToText(std::round(number * 100) / 100 + 0.0f); }
std::string Say(Vec2 v) { return Say(v.X) + " " + Say(v.Y); }
std::string Say(Vec3 v) { return Say(v.X) + " " + Say(v.Y) + " " + Say(v.Z); }
// Red, green and blue are told and nothing else, so two colours that agree in these read the same.
std::string Say(Color c) { return Format("({0} {1} {2})", Say(c.R), Say(c.G), Say(c.B)); }
// A null picture is told as "nothing", so it becomes a difference in the kept text instead of
// ending the test.
std::string Say(const Sprite* picture) { return picture ? picture->Name : "nothing"; }
std::string NameOf(const Ref<SceneObject>& object) { return object ? object->Name : "nothing"; }
// Gives the name of the object that carries the part. A Ref to a SceneObject takes the overload
// above, since a plain function wins over a template that matches equally well.
template<class T> std::string NameOf(const Ref<T>& part) { return part ? part->Object().Name : "nothing"; }
std::string NameOf(const ClipPointer& clip) { return clip ? clip->Name() : "nothing"; }

// What a text of assets/world has made, told back: each thing with its place, and all that is special about
// it.
class Back {
public:
    // Goes depth first: the object's own line, then its children, indented by two more spaces for
    // each level. What has its default value is left out, so an active object at the origin,
    // unturned and of size 1, begins with nothing but its name.
    void Tell(const SceneObject& object, int depth = 0) {
        if (object.Name == "Shadow") // its outline leans: ShadowTest
            return;
        text += std::string(std::size_t(depth) * 2, ' ') + object.Name;
        const Vec3 turned = object.LocalRotation().Euler(), size = object.LocalScale();
        If(object.LocalPosition().Length() > 0, "at " + Say(object.LocalPosition()));
        // The angles are worked back from a rotation and may miss zero by a hair. Up to 0.01 in
        // total counts as unturned.
        If(std::abs(turned.X) + std::abs(turned.Y) + std::abs(turned.Z) > 0.01f, "turned " + Say(turned));
        If(Distance(size, {1, 1, 1}) > 0.001f, "size " + Say(size));
        If(!object.IsActive(), "hidden");
        // The parts add to the line that is still open, in the order in which the object holds
        // them. Changing that order changes the kept text, even if the world looks the same.
        for (const auto& component : object.Components())
            Tell(*component);
        // The line has to end before the children are told, as each of them begins its own.
        text += "\n";
        for (const SceneObject* child : object.Children())
            Tell(*child, depth + 1);
    }
    void Line(const std::string& line) { text += line + "\n"; }
    // One line for each set of animations, led by the person and the occasion, such as "Tom does".
    // Whoever has no sets leaves no line.
    void Habits(const std::string& who, const WorldCharacterAnimations& habits) {
        for (const WorldCharacterAnimationSet& set : habits.Animations) {
            text += who;
            Tell(set);
            text += "\n";
        }
    }
    // Grows with each call and is never emptied, so the order of the calls is the order of the
    // kept text.
    std::string text;

private:
    // The caller builds the words before the condition is looked at, even if they are then
    // dropped. A condition that guards a null pointer therefore doesn't protect the words next to
    // it: these need a check of their own, as in TellChange and TellLook.
    void If(bool so, const std::string& what) { text += so ? ", " + what : ""; }

    // Continues a line that somebody else has begun and will end. Clips that aren't complete are
    // left out, while duration and weight are told even if nobody has set them.
    void Tell(const WorldCharacterAnimationSet& set) {
        for (const auto& clips : {set.Intro, set.Main, set.Outro})
            If(clips.Complete(), NameOf(clips.Body) + " " + NameOf(clips.Face));
        If(true, Format("lasts {0} {1} weight {2}", Say(set.MinDuration), Say(set.MaxDuration), set.Weight));
        If(set.FaceCamera, "faces us");
        for (const auto& prop : set.Props)
            If(true, prop.Prefab->Name() + " in " + prop.Socket);
        for (const SpeechLine& line : set.SpeechLines)
            If(true, Format("{0} {1} {2}", line.Term, line.About, line.Look));
    }
    // The first question stands apart from the chain below, so a part that is drawn tells its
    // order, tint and glow and then still what it is. In the chain the first match wins: a type
    // derived from another one listed here must come before it. A part that matches nothing adds
    // no words.
    void Tell(const Component& part) {
        if (auto* drawn = dynamic_cast<const Drawable*>(&part)) {
            If(drawn->Order != 0, Format("order {0}", drawn->Order));
            If(!(drawn->Tint == Color()), "tint " + Say(drawn->Tint));
            If(drawn->SharedMaterial() && drawn->SharedMaterial()->Kind == Material::Look::Plain, "glows");
        }
        if (auto* picture = dynamic_cast<const SpriteRenderer*>(&part)) {
            If(true, Say(picture->Picture));
            If(picture->Shape != SpriteRenderer::Mode::Simple, "stretched " + Say(picture->Size));
        } else if (auto* ground = dynamic_cast<const GroundRenderer*>(&part)) {
            If(true, Format("{0} wide {1} rim {2} {3}", Say(ground->Picture), Say(ground->PictureWidth),
                            Say(ground->BorderWidth), Say(ground->BorderTint)));
            // The corners keep their order, since the same points in another order make another
            // outline.
            for (Vec2 corner : ground->Points)
                If(true, Say(corner));
        } else if (auto* sound = dynamic_cast<const AudioSource*>(&part))
            If(true,
               Format("heard {0} within {1}", sound->Clip ? sound->Clip->Name : "", Say(sound->HeardWithin)));
        else if (auto* touched = dynamic_cast<const Collider*>(&part))
            If(true, Format("touched {0} off {1}", Say(touched->Size), Say(touched->Offset)));
        else if (dynamic_cast<const WorldStateObject*>(&part))
            If(true, "remembered");
        else if (dynamic_cast<const SortingGroup*>(&part))
            If(true, "sorted as one");
        else if (dynamic_cast<const GardenGate*>(&part))
            If(true, "opens");
        else if (dynamic_cast<const Lamp*>(&part))
            If(true, "shines");
        else if (auto* dry = dynamic_cast<const DryPlace*>(&part))
            If(true, "dry " + Say(dry->Size));
        else if (auto* swing = dynamic_cast<const Sways*>(&part))
            If(true, "sways " + Say(swing->Degrees));
        else if (auto* spawn = dynamic_cast<const WorldCharacterSpawn*>(&part))
            If(true,
               Format("for {0}{1}", Join(spawn->CharacterList, " "), spawn->WorksInView ? " by a door" : ""));
        else if (auto* teaser = dynamic_cast<const ChapterTeaser*>(&part))
            If(true, Format("of chapter {0}", teaser->Chapter));
        else if (auto* plant = dynamic_cast<const SeasonalGrower*>(&part))
            If(true, Format("grows from {0} to {1}", Say(plant->GrowSprites.front()),
                            Say(plant->GrowSprites.back())));
        else if (auto* label = dynamic_cast<const Label*>(&part))
            If(true, "letters " + Say(label->Size));
        else if (auto* canvas = dynamic_cast<const Canvas*>(&part))
            If(true, Format("before {0}", canvas->Order));
        else if (auto* rect = dynamic_cast<const UiRect*>(&part))
            If(true, "sheet " + Say(rect->Size()));
        else if (auto* repair = dynamic_cast<const FixGroup*>(&part))
            TellRepair(*repair);
        else if (auto* look = dynamic_cast<const UpgradeGroup*>(&part))
            TellLook(*look);
        else if (auto* socket = dynamic_cast<const WorldAnimationSocket*>(&part))
            TellSocket(*socket);
        else if (auto* animal = dynamic_cast<const Animal*>(&part))
            If(true, Format("speed {0}, {1} places", Say(animal->Speed), int(animal->Areas.size())));
        else if (auto* area = dynamic_cast<const AnimalArea*>(&part)) {
            If(true,
               Format("within {0}, stays {1} {2}, pauses {3} {4}", Say(area->Range), Say(area->MinAreaTime),
                      Say(area->MaxAreaTime), Say(area->MinIdleTime), Say(area->MaxIdleTime)));
            for (const auto& does : area->Triggers)
                If(true, Format("{0} {1} {2}", does.BoolName, Say(does.MinTime), Say(does.MaxTime)));
        }
    }
    // Writes one change of a repair's step on a line of its own, below the step. The pause between
    // children counts only if they are animated one by one; callers that have no children to
    // animate pass false and 0.
    void TellChange(const std::string& what, float delay, bool each, float between,
                    const Ref<ParticleSystem>& effect) {
        text += Format("\n    > {0} after {1}", what, Say(delay));
        If(each, "each " + Say(between));
        // The effect is asked for twice because its place is read while the words are being built,
        // which happens without an effect too.
        If(bool(effect),
           "with " + NameOf(effect) + " at " + (effect ? Say(effect->Object().LocalPosition()) : ""));
    }
    // Each step gets a line, followed by its changes grouped by kind: what comes, what goes, what
    // is repainted, and effects. Within a group they keep the order of the list, not that of their
    // delays.
    void TellRepair(const FixGroup& repair) {
        // Both tables are indexed with the number of the animation, so their words must stand in
        // the order of the enums. An animation added there needs its word here, or the index runs
        // past the end.
        static const char* comes[] = {"jumps", "punches", "appears", "falls",
                                      "lands", "lowers",  "wipes",   "spreads"};
        static const char* goes[] = {"vanishes", "shrinks", "hops", "rises", "drops"};
        If(true, "room " + Say(repair.Room));
        for (const FixStep& step : repair.FixSteps) {
            text += Format("\n   step with {0}, icon {1}", step.Sound, Say(step.SeasonRewardUnlockIcon));
            for (const auto& one : step.ActivateObjects)
                TellChange(Format("{0} {1} in {2}", NameOf(one.ActivateObject),
                                  comes[int(one.AppearAnimaton)], one.Parts),
                           one.Delay, one.AnimateChildren, one.Between, one.ParticleEffect);
            for (const auto& one : step.DeactivateObjects)
                TellChange(NameOf(one.DeactivateObject) + " " + goes[int(one.RemoveAnimation)], one.Delay,
                           one.AnimateChildren, one.Between, one.ParticleEffect);
            // Names the first of the repainted things. With an empty list at(0) throws, which
            // fails the test instead of reading beyond the list.
            for (const auto& one : step.MaterialSwaps)
                TellChange(NameOf(one.TargetRenderers.at(0)) + " is " +
                               Say(one.NewMaterial->GetColor("_Color")),
                           one.Delay, false, 0, one.ParticleEffect);
            for (const auto& one : step.ParticleEffects)
                TellChange("an effect", one.Delay, false, 0, one.ParticleEffect);
        }
    }
    // Tells the look as a whole on the open line, then each choice on a line of its own.
    void TellLook(const UpgradeGroup& look) {
        If(true, Format("seen from {0} at {1}", Say(look.CameraFocusDistance), Say(look.CameraFocusOffset)));
        If(bool(look.CopyChoiceFrom), "copies " + NameOf(look.CopyChoiceFrom));
        If(look.AnimateChildrenOnChoice, "each " + Say(look.BetweenChildren));
        If(look.BetweenArrivals > 0, Format("builds {0} {1}", Say(look.BetweenArrivals), look.ArrivalPieces));
        If(!look.CharacterName.empty(), "glad " + look.CharacterName);
        for (const auto& glad : look.CharacterAnimations)
            If(true, NameOf(glad.BodyAnimation) + " " + NameOf(glad.FaceAnimation));
        // The quotes make an empty unlock visible. The way of appearing is told as the bare number
        // of the enum, so reordering that enum changes the kept text.
        for (const UpgradeChoice& choice : look.UpgradeChoices) {
            text += Format("\n    > {0} {1} icon {2} unlock '{3}' way {4}{5} sounds {6}", choice.NameTerm,
                           NameOf(choice.Object), Say(choice.Icon), choice.UnlockId, int(choice.Animation),
                           choice.AnimationTarget == UpgradeChoice::UpgradeAnimationTarget::Children ? " each"
                                                                                                     : "",
                           choice.SelectSound->Name);
            // As with the effects in TellChange, the name is built even when there is no second
            // sound, hence the second check.
            If(choice.AdditionalSelectSound,
               choice.AdditionalSelectSound ? choice.AdditionalSelectSound->Name : "");
            for (const auto& paint : choice.MaterialSwaps)
                If(true,
                   NameOf(paint.TargetRenderers.at(0)) + " is " + Say(paint.NewMaterial->GetColor("_Color")));
        }
    }
    // Each person served gets a line, and their sets of animations continue it. Somebody with two
    // sets therefore has both on one line, each with its own "lasts".
    void TellSocket(const WorldAnimationSocket& socket) {
        If(true, Format("within {0} rests {1} seat {2} {3}", Say(socket.Range), Say(socket.CooldownTime),
                        Say(socket.Seat.Height), Say(socket.Seat.Behind)));
        for (const auto& served : socket.CharactersList) {
            text += "\n    > " + served.CharacterName +
                    (served.Scene.Empty() ? "" : " plays " + served.Scene.Name);
            for (const WorldCharacterAnimationSet& set : served.Animations.Animations)
                Tell(set);
        }
    }
};

// Adds nothing to WorldTest but gives these tests their own name. They don't enter the game's
// world: each makes what it needs from a text.
class WorldTextTest : public WorldTest {};

// Both tests of the world's language read this text, so a word taken out here is no longer tried
// by either. Lines refer to each other by name: the first step removes stump, Bed, Oak, Party and
// barrel, which stand further up, and Pond Lamp copies the Lamp made in the second step. Whoever
// renames one has to follow it through.
const char* const AllWords = R"(
camera, down 30, view 25, sky ff0000, from 1 2 3, to 5 8 13
start at 3 4, within 2
start at 5 6, chapter 2, within 1
weather summer, day ffffff, night 0000ff
weather stormy, day 00ff00, night ff0000
ground world/ground-paving, called Yard, wide 3, rim 0.2, coloured ff0000, tint 00ff00
    0 0, 4 0, 4 2
picture world/tree at 1 2, size 2, mirrored, up 1, height 3, turned 90, order 4, called Oak
    picture world/flowers at 1 2, only night, glows
picture world/lamplight at 2 2, shines
picture world/barrel at 3 4, stretched 3 1, tint ff0000, hidden, remembered
picture world/fountain at 5 6, hums ambience/stream, only stormy
group Party at 1 1, only summer
    picture world/gate-1-leaf, opens
area Bed at 1 1, only day
    picture world/bush at 1 2
rain
dry at 1 2, wide 3, high 4
effect ripples at 1 1, flat, order 3
picture world/swing at 1 1, sways 5
picture world/suitcase-1 at 1 1, only taken 2
guest 2 at 2 2, size 0.5, order 8
spawn at 7 8, door, for Tom Edda
spawn at 8 9
teaser 3 at 9 9, size 0.5, wide 2, high 1, letters 30
repair Corner at 10 10, beside 1 2, room 3 4
    picture world/stump
    step, sound stone
        icon world/well
        removes stump, drops, after 1, with dust
        removes Bed, hops, each 0.3
        removes Oak, vanishes
        removes Party, rises
        removes barrel
        picture world/well at 1 0, after 2, with puff
        picture world/bush at 2 0, wipes 3
        area Flowers, each 0.1, lands
            picture world/flowers
        repaints barrel, tint 00ff00, after 3
        effect splash at 1 1, after 4
    step
        ground world/ground-grass, spreads
            0 0, 1 0, 1 1
        look Lamp at 1 1, view 9, above 2, glad Tom, sound metal, also ui/click, falls, each 0.2, builds 0.3 4
            choice world/lamp-1
                picture ui/glow at 0 2.4, order -1
            choice, icon world/lamp-2, unlock stars, each
                picture world/lamp-2
                picture world/lamp-3 at 1 0
            choice, icon world/lamp-3, repaints barrel, tint 0000ff
            socket Seat at 1 -1, within 0.5, rests 12, looks 90, seat 0.2 0.4
                Edda sits calm, lasts 10 20
                Edda waves happy
                Tom plays
                    Tom waves, happy
look Pond Lamp at 2 2, copies Lamp, touched 3 4, lands
    choice world/lamp-1
look Sign at 5 5
    choice world/sign-1
        nameplate at 0 1.5, wide 2, high 0.6
station SS_Herbs_01 at 3 3, learned
    choice world/station, icon world/basil-4
        plant basil at 1 1, order 2
light d4e6c8
    1 2, reach 3 4, tint ff0000, strength 0.5
figure cat, stride 0.5, casts cat
    Body 0,0 world/animals/hive
    loop stands 1
    loop sits 1
figure hen
    loop stands 1
figure mouse
    Body 0,0 world/animals/hive
    loop stands 1
figure hive
    Body 0,0 world/animals/hive
    loop stands 1
hen hen at 1 1, speed 0.5
mouse 2 at 1 1
hive at 2 2
animal cat at 1 1, speed 0.9
    likes 4 5, within 1, stays 2 3, pauses 4 5, looks 270
        sits 6 7
person Tom
    begins waters happy, lasts 5 10, holds prop/letter
    does thinks thoughtful, weight 3, anyhow
        first waves happy
        then bows calm
        says tom clouds
    says tom ducks, after Corner
    says tom weeds, with Lamp 2
)";
}

// README.md in assets/world says what each word does.
TEST_F(WorldTextTest, EachWordDoesWhatTheReadmeSays) {
    // Holds the world, the people and the weather that the references below point into, so it has
    // to outlive them.
    OtherWorld other(AllWords);
    const World& world = other.Things;
    const WorldCharacterController& people = other.People;
    const WeatherControl& weather = other.Weather;
    const WorldCamera& eye = *world.WorldCamera;
    const Camera& camera = eye.Camera();
    // The problems are joined so that a failure prints them in full. The test goes on after it,
    // and the comparison below then shows what did get made.
    EXPECT_EQ(Join(other.Problems, "\n"), "");

    // First comes what the tree of objects doesn't tell: camera, places to start, seasons, weather
    // and habits. The tree itself follows at the end.
    Back back;
    back.Line(Format("camera from {0}, within {1}, view {2}, {3}", Say(eye.CameraBoundsCenter),
                     Say(eye.CameraBoundsSize), Say(camera.FieldOfView), Say(camera.Background)));
    back.Line(Format("start within {0}", Say(people.DefaultCameraFocusPoint.Range)));
    // A start without a point is told with an empty place, and so stays visible in the kept text.
    for (const auto& start : people.ChapterCameraFocusPoints)
        back.Line(Format("chapter at {0} within {1}", start.Point ? Say(start.Point->Position()) : "",
                         Say(start.Range)));
    for (const auto& season : weather.SeasonSettings)
        back.Line(Format("season {0}: {1} {2}", int(season.Season), Say(season.AmbientColorDay),
                         Say(season.AmbientColorNight)));
    // Holds what is there in certain seasons or at certain times, such as the flowers that are
    // "only night". The first object of each entry is named, and at(0) throws for an entry without
    // one.
    const WeatherEffect& only = *world.WorldTransform->Get<WeatherEffect>();
    for (const auto& effect : only.SeasonEffects)
        back.Line(Format("season {0} has {1}", int(effect.Season), NameOf(effect.ActivateObjects.at(0))));
    for (const auto& effect : only.TimeEffects)
        back.Line(Format("time {0} has {1}", int(effect.Time), NameOf(effect.ActivateObjects.at(0))));
    for (const auto& [name, habits] : people.CharacterHabits) {
        back.Habits(name + " begins", habits.Start);
        back.Habits(name + " does", habits.Anywhere);
    }
    // Reads "nothing" if no station had been marked as learned. In AllWords it is the one called
    // SS_Herbs_01.
    back.Line("learned: " + NameOf(world.UpgradeTutorialTarget));
    back.Tell(*world.WorldTransform);
    CompareWithKept("played", back.text);
}

// What designers are told who misspell a word, for each word in its turn.
TEST_F(WorldTextTest, AMisspeltWordIsNamed) {
    // Each changed text is made into a whole world of its own, so the messages can't depend on
    // what an earlier misspelling has left behind. The list is moved out of that world, which is
    // gone by the end of the statement.
    CompareWithKept("kept", MisspellEach(AllWords, [](const std::string& text) {
                        std::vector<std::string> problems = OtherWorld(text).Problems;
                        // Of "file:8: some words" this keeps "some words". In a message without a
                        // space find returns npos, adding 1 wraps it to 0, and nothing is erased.
                        for (std::string& problem : problems)
                            problem.erase(0, problem.find(' ') + 1); // without its line, which may move
                        return problems;
                    }));
}

// The same for the scenes that can be won.
TEST_F(WorldTextTest, AMisspeltRewardIsNamed) {
    const char* reward = R"(reward anim_fountain
    icon item/anim_fountain
    scene
        repair Gate
    preview
        camera on Gate, distance 9
        unlock anim_fountain of Frog
        time night)";
    // Even the text as it stands has one problem, and exactly one: a preview may not set the time.
    EXPECT_EQ(Join(AnimationRewardCatalog(reward).Problems, "\n"),
              "rewards.txt:8: a preview changes nothing but looks");
    // Here the messages keep their line numbers, unlike those of the world. A line added to the
    // reward changes the kept text as well as the expectation above.
    CompareWithKept("kept", MisspellEach(reward, [](const std::string& text) {
                        return AnimationRewardCatalog(text).Problems;
                    }));
}
