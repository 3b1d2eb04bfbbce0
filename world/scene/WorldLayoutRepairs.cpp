/*
 * Builds repairs and looks from the layout: a repair is a row of steps in which things go, are
 * repainted or arrive, and a look is a set of choices. Each reader takes the options it knows off
 * a line, and CheckOptions follows once they are taken. A line may name a thing that does not
 * exist yet, so such gaps are filled later, by index into the steps and choices. When a repair
 * brings a look, AddArrival hides it and decides how its choices appear, and the repair's stars go
 * over the look's first choice.
 */
#include "base/Text.h"
#include "kit/audio/AudioAsset.h"
#include "platform/Drawing.h"
#include "platform/Input.h"
#include "platform/Localisation.h"
#include "story/cutscene/Scene.h"
#include "story/people/Gestures.h"
#include "world/World.h"
#include "world/objects/FixGroup.h"
#include "world/objects/SeasonalStation.h"
#include "world/objects/UpgradeGroup.h"
#include "world/people/MessageBalloon.h"
#include "world/scene/WorldLayout.h"

// What the player repairs and decorates.

namespace ORVO {

// Of what can be seen of it.
static Vec3 MiddleOf(const SceneObject& object) {
    // A mean of the pictures' middles, weighted by area so that small parts hardly shift it: a
    // picture of 2 by 1 counts twice as much as one of 1 by 1.
    Vec3 sum;
    float weight = 0;
    for (const SpriteRenderer* part : object.GetAllInChildren<SpriteRenderer>()) {
        if (!part->Picture || part->Order < 0)
            continue;
        const Sprite& picture = *part->Picture;
        // A hundred pixels make one unit. The drawn middle is taken from the pivot as a share of
        // the picture: for 200 by 100 pixels, a pivot of 0.5, 0 and a drawn middle of 0.5, 0.5
        // give 0, 0.5.
        const Vec2 size = Vec2{picture.Width, picture.Height} * 0.01f;
        const Vec2 middle = (picture.Drawn.Centre() - picture.Pivot) * size;
        const float area = size.X * size.Y;
        sum = sum + part->Object().ToWorld().Point({middle.X, middle.Y, 0}) * area;
        weight += area;
    }
    // With nothing to weigh, the object's own position serves, which also avoids dividing by zero.
    return weight > 0 ? sum * (1 / weight) : object.Position();
}

// Stars over what is finished. A name on it stays free: they come out from behind its board.
Ref<ParticleSystem> WorldLayout::AddSparks(const Line& line, SceneObject& at, const SceneObject& finished) {
    const std::vector<SignName*> names = finished.GetAllInChildren<SignName>();
    Ref<ParticleSystem> sparks = AddParticles(line, at, names.empty() ? "sparks" : "sparks-behind");
    if (!sparks)
        return sparks;
    sparks->Object().SetPosition(MiddleOf(finished));
    if (!names.empty()) {
        // The first sign's place replaces the middle set above. The 0.4 is turned by facing, so it
        // is a step along that depth and not along the world's.
        sparks->Object().SetPosition(names[0]->Object().Position() +
                                     facing * Vec3(0, 0, 0.4f)); // and behind who has built it
        sparks->Order = 0; // has its place by its depth, as the board has
    }
    return sparks;
}

Ref<ParticleSystem> WorldLayout::TakeEffect(Line& line, SceneObject& at) {
    std::string name;
    // An empty reference means no effect, so whoever wants to move the effect has to test it
    // first, as AddArrival does.
    if (!line.Take("with", &name))
        return {};
    return AddParticles(line, at, name);
}

FixAppearAnimation WorldLayout::TakeAppearance(Line& line) {
    // The words are tried in this order and the first one found wins; the rest are then not taken
    // from the line. With none of them the thing jumps.
    return line.Take("appears")   ? FixAppearAnimation::None
           : line.Take("punches") ? FixAppearAnimation::Punch
           : line.Take("falls")   ? FixAppearAnimation::FallJelly
           : line.Take("lands")   ? FixAppearAnimation::FallSolid
           : line.Take("lowers")  ? FixAppearAnimation::Lower
                                  : FixAppearAnimation::Jump;
}

void WorldLayout::ExpectNew(const Line& line, const SceneObject& object) {
    // The kind is part of the key, so things of different kinds may share a name. A repeat is
    // reported, but the object is still built.
    const std::string thing = line.Kind + " " + object.Name;
    if (!named.insert(thing).second)
        Complain(*line.Source, Format("there is a {0} already", thing));
}

void WorldLayout::AddRepair(Line& line, SceneObject& object) {
    ExpectNew(line, object);
    const Place place = {object, line.Upright};
    auto& group = object.Add<FixGroup>();
    line.Pair("room", group.Room.X, group.Room.Y);
    // The pair is X and Z, so the height stays 0: "beside 2 1" puts the child at 2, 0, 1 from the
    // object.
    if (Vec3 side; line.Pair("beside", side.X, side.Z))
        object.AddChild(object.Name + " Side").SetLocalPosition(side);
    // Steps are stored in the order of their lines. Anything else below a repair belongs to the
    // place as a whole and comes with no step.
    for (const Outline& below : line.Source->Below)
        if (Line(below).Kind == "step")
            AddStep(below, group, place);
        else
            AddThing(below, place);
    // This needs the steps to be complete. Each arriving look that has choices overwrites the one
    // before, so the last one in step order gets the stars.
    const SceneObject* finished = nullptr;
    for (const FixStep& step : group.FixSteps)
        for (const FixStep::Activate& comes : step.ActivateObjects)
            if (const auto* look = comes.ActivateObject->Get<UpgradeGroup>();
                look && !look->UpgradeChoices.empty())
                finished = look->UpgradeChoices.front().Object.Get();
    group.Finished = finished ? AddSparks(line, object, *finished) : AddParticles(line, object, "sparks");
    // Only the plain sparks are lifted, since AddSparks has already placed its own.
    if (group.Finished && !finished)
        group.Finished->Object().SetLocalPosition({0, 1, 0}); // not at its feet
}

const Sprite* WorldLayout::FindIcon(const Outline& line, const std::string& name) {
    const Sprite* icon = Sprites::Find(name);
    if (!icon)
        Complain(line, Format("there is no icon \"{0}\"", name));
    return icon;
}

void WorldLayout::AddStep(const Outline& outline, FixGroup& group, Place place) {
    // The reference holds because no other step is added while this one is read. AddRemoval and
    // AddRepaint reach the same step as the last in the group.
    FixStep& step = group.FixSteps.emplace_back();
    Line own(outline);
    // The step keeps the short name, and the prefix is added for the lookup: "wood" stands for
    // "world/pick-wood".
    if (own.Take("sound", &step.Sound) && !AudioAsset::Get("world/pick-" + step.Sound))
        Complain(outline, Format("there is no sound \"world/pick-{0}\"", step.Sound));
    CheckOptions(own);
    for (const Outline& below : outline.Below) {
        Line line(below);
        if (line.Kind == "icon")
            step.SeasonRewardUnlockIcon = FindIcon(below, line.Name);
        else if (line.Kind == "effect") {
            float delay = line.Number("after", 0);
            // The particle system may sit on a child of the new object, so it is searched for
            // downwards.
            step.ParticleEffects.push_back({delay, AddThing(line, place)->GetInChildren<ParticleSystem>()});
        } else if (line.Kind == "removes")
            AddRemoval(line, group, place);
        else if (line.Kind == "repaints")
            AddRepaint(line, group, place);
        else
            AddArrival(line, step, place);
        // One check serves every kind of line, but only after its branch has taken what it knows.
        CheckOptions(line);
    }
}

template<class Line, class Change> static void TakeTiming(Line& line, Change& change) {
    // Serves removals and arrivals through the fields both have. "after 0.5, each 0.1" gives a
    // Delay of 0.5, AnimateChildren true and a Between of 0.1.
    change.Delay = line.Number("after", 0);
    std::string between;
    change.AnimateChildren = line.Take("each", &between);
    change.Between = line.Real(between);
}

void WorldLayout::AddRemoval(Line& line, FixGroup& group, Place place) {
    FixStep::Deactivate goes;
    TakeTiming(line, goes);
    goes.RemoveAnimation = line.Take("vanishes") ? FixRemoveAnimation::None
                           : line.Take("hops")   ? FixRemoveAnimation::JumpShrink
                           : line.Take("rises")  ? FixRemoveAnimation::UpShrink
                           : line.Take("drops")  ? FixRemoveAnimation::Drop
                                                 : FixRemoveAnimation::Shrink;
    goes.ParticleEffect = TakeEffect(line, place.Parent);
    std::vector<FixStep::Deactivate>& all = group.FixSteps.back().DeactivateObjects;
    all.push_back(goes);
    // The entry is stored without its object, which is filled in when found. Step and index are
    // kept as numbers because both vectors can grow and move their entries; the second removal of
    // the first step has 0 and 1.
    FindLater(line, line.Name, group,
              [&group, step = group.FixSteps.size() - 1, index = all.size() - 1](SceneObject& object) {
                  group.FixSteps[step].DeactivateObjects[index].DeactivateObject = object;
              });
}

void WorldLayout::AddRepaint(Line& line, FixGroup& group, Place place) {
    MaterialSwapFixStep swap;
    swap.Delay = line.Number("after", 0);
    swap.NewMaterial = Paint(line);
    swap.ParticleEffect = TakeEffect(line, place.Parent);
    std::vector<MaterialSwapFixStep>& all = group.FixSteps.back().MaterialSwaps;
    all.push_back(swap);
    // Numbers again and no pointers, for the same reason as in AddRemoval. The paint is ready by
    // now; only what it goes on is still open.
    FindLater(line, line.Name, group,
              [&group, step = group.FixSteps.size() - 1, index = all.size() - 1](SceneObject& object) {
                  group.FixSteps[step].MaterialSwaps[index].Paints(object);
              });
}

void WorldLayout::AddArrival(Line& line, FixStep& step, Place place) {
    FixStep::Activate comes;
    TakeTiming(line, comes);
    std::string parts;
    // These two are tried before TakeAppearance, which would answer Jump for them. "wipes 4" also
    // sets Parts to 4, and without a number Parts keeps its default.
    comes.AppearAnimaton = line.Take("spreads")         ? FixAppearAnimation::Spread
                           : line.Take("wipes", &parts) ? FixAppearAnimation::Wipe
                                                        : TakeAppearance(line);
    if (!parts.empty())
        comes.Parts = int(line.Real(parts));
    comes.ParticleEffect = TakeEffect(line, place.Parent);
    comes.ActivateObject = AddThing(line, place);
    // It waits hidden until its step brings it.
    comes.ActivateObject->SetActive(false);
    // This has to follow AddThing: ReadLook has given the choices an animation of their own, and
    // the arrival's replaces it.
    if (auto* look = comes.ActivateObject->Get<UpgradeGroup>())
        for (UpgradeChoice& choice : look->UpgradeChoices)
            choice.Animation = comes.AppearAnimaton; // it shows its first look by itself, and each other one
    // Both hang on the same parent, so the local position can be copied as it is.
    if (comes.ParticleEffect)
        comes.ParticleEffect->Object().SetLocalPosition(comes.ActivateObject->LocalPosition());
    step.ActivateObjects.push_back(comes);
}

std::shared_ptr<const Material> WorldLayout::Paint(Line& line) {
    // Each call makes a new material, so tints of different lines do not mix. Without "tint" the
    // colour is white.
    auto paint = std::make_shared<Material>();
    paint->Kind = Material::Look::World;
    std::string tint = "ffffff";
    line.Take("tint", &tint);
    paint->Colors["_Color"] = line.Colour(tint);
    return paint;
}

// --- Decorations ---

void WorldLayout::AddLook(Line& line, SceneObject& object) {
    ExpectNew(line, object);
    auto& group = object.Add<UpgradeGroup>();
    // There is one target, so if several looks are "learned" the last one read stays.
    if (line.Take("learned"))
        world.UpgradeTutorialTarget = group;
    ReadLook(line, group);
}

void WorldLayout::AddStation(Line& line, SceneObject& object) {
    // A station is an UpgradeGroup as well, so ReadLook fills it in like any look.
    auto& station = object.Add<SeasonalStation>();
    station.TeachesHarvest = line.Take("learned");
    ReadLook(line, station);
}

void WorldLayout::ReadLook(Line& line, UpgradeGroup& group) {
    group.CameraFocusDistance = line.Number("view", 16);
    group.CameraFocusOffset = {0, line.Number("above", 0), 0};
    std::string sound = "wood", other, more;
    line.Take("sound", &sound);
    // "also" names a sound in full, while "sound" gets "world/pick-" put before it.
    if (line.Take("also", &more) && !AudioAsset::Get(more))
        Complain(*line.Source, Format("there is no sound \"{0}\"", more));
    if (line.Take("glad", &group.CharacterName)) {
        ExpectPerson(*line.Source, group.CharacterName);
        for (const char* body : {"cheers", "laughs", "waves"})
            group.CharacterAnimations.push_back({Gestures::Body(body), Gestures::Face("happy")});
    }
    // The other look may come later in the layout. Group and line are held by reference and must
    // outlive the wait; the names of the look and the file are copied.
    if (line.Take("copies", &other))
        later.push_back([this, &group, &line = *line.Source, other, in = file] {
            group.CopyChoiceFrom = World::GetUpgradeGroup(other);
            if (!group.CopyChoiceFrom)
                file = in, Complain(line, Format("there is no look \"{0}\"", other));
        });
    if (Vec2 size; line.Pair("touched", size.X, size.Y)) {
        auto& touched = group.Object().Add<Collider>(); // its choices have no pictures of their own
        touched.Size = size;
        // Raised by half its height so that it starts at the foot of the group: "touched 3 2"
        // gives an offset of 1 and reaches from 0 to 2.
        touched.Offset = {0, size.Y / 2};
    }
    std::string between;
    group.AnimateChildrenOnChoice = line.Take("each", &between);
    group.BetweenChildren = line.Real(between);
    // "builds 0.1 4" gives a BetweenArrivals of 0.1 and 4 pieces; a single number leaves the
    // pieces at 0.
    if (std::vector<float> builds = line.Numbers("builds"); !builds.empty()) {
        group.BetweenArrivals = builds[0];
        group.ArrivalPieces = builds.size() > 1 ? int(builds[1]) : 0;
    }
    FixAppearAnimation appearance = TakeAppearance(line);
    const Place place = {group.Object(), line.Upright};
    for (const Outline& below : line.Source->Below)
        if (Line(below).Kind == "choice")
            AddChoice(below, group, place);
        else
            AddThing(below, place);
    // The choices must exist by now, because the stars are placed over the first of them. The one
    // particle system is then shared by all choices.
    Ref<ParticleSystem> sparks = group.UpgradeChoices.empty()
                                     ? AddParticles(line, group.Object(), "sparks")
                                     : AddSparks(line, group.Object(), *group.UpgradeChoices[0].Object);
    for (UpgradeChoice& choice : group.UpgradeChoices) {
        choice.Animation = appearance;
        choice.SelectSound = AudioAsset::Get("world/pick-" + sound);
        choice.AdditionalSelectSound = AudioAsset::Get(more);
        choice.FinalChoiceSound = AudioAsset::Get("world/build");
        choice.FinalChoiceParticles.push_back(sparks);
        if (!choice.SelectSound)
            Complain(*line.Source, Format("there is no sound \"world/pick-{0}\"", sound));
    }
}

void WorldLayout::AddChoice(const Outline& outline, UpgradeGroup& group, Place place) {
    Line line(outline);
    UpgradeChoice& choice = group.UpgradeChoices.emplace_back();
    // Counted after the new choice is in, so numbers start at 1 and the second choice looks for a
    // text ending in "/2".
    int number = int(group.UpgradeChoices.size());
    choice.NameTerm = Format("WORLD/UPGRADES/{0}/{1}", TermOf(group.Object().Name), number);
    if (!Localisation::Has(choice.NameTerm))
        Complain(outline, Format("there is no text {0}", choice.NameTerm));
    line.Take("unlock", &choice.UnlockId);
    choice.Retired = line.Take("retired");
    if (std::string painted; line.Take("repaints", &painted)) {
        choice.MaterialSwaps.emplace_back().NewMaterial = Paint(line);
        // The number is kept instead of the choice, which can move when further choices are added.
        // Taking 1 off turns it back into an index.
        FindLater(line, painted, group, [&group, number](SceneObject& object) {
            group.UpgradeChoices[std::size_t(number) - 1].MaterialSwaps[0].Paints(object);
        });
    }
    // The name serves as both picture and icon unless "icon" gives another.
    std::string icon = line.Name;
    line.Take("icon", &icon);
    choice.Icon = choice.SeasonRewardUnlockIcon = FindIcon(outline, icon);
    if (line.Take("each"))
        choice.AnimationTarget = UpgradeChoice::UpgradeAnimationTarget::Children;
    // The kind is rewritten so that AddThing builds the choice like any other thing: a picture if
    // it has a name, otherwise a group when upright and an area when not.
    line.Kind = line.Name.empty() ? (place.Upright ? "group" : "area") : "picture";
    choice.Object = AddThing(line, place);
    // Every choice starts hidden, the first one too.
    choice.Object->SetActive(false);
    MakeTouchable(*choice.Object);
    CheckOptions(line);
}

}
