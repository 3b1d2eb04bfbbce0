#include "base/Text.h"
#include "kit/audio/AudioManager.h"
#include "platform/Audio.h"
#include "platform/Drawing.h"
#include "platform/Walking.h"
#include "tests/KeptText.h"
#include "tests/seen/Ears.h"
#include "tests/world/WorldTest.h"
#include "world/scene/WorldLayout.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <set>

using namespace ORVO;

namespace {

// Writes down how each thing below an object comes, moves and goes: for how long, how far from where it
// belongs, how small and large it gets, in how many pieces it is drawn, and the seconds at which that begins.
//
//     flowers comes in 0.4s, 0.5 away, from 0 to 1 of its size: 1.2 1.3 1.4
class ComingAndGoing {
public:
    explicit ComingAndGoing(const SceneObject& all) : all(all), begin(Time::Game()) {
        ears.Listen();
        for (const Drawable* part : all.GetAllInChildren<Drawable>())
            things[part] = {NameOf(*part), IsShown(*part), StateOf(*part), ColourOf(*part)};
    }

    void Look() {
        now = Time::Game() - begin;
        for (const Ears::Sound& sound : ears.Listen()) {
            if (sound.Name.starts_with("world/pick-"))
                Tell(sound.Name + " on the notes",
                     ToText(int(std::lround(12 * std::log2(sound.From->Pitch)))));
            else
                Tell(sound.Name, now);
        }
        for (const Drawable* part : all.GetAllInChildren<Drawable>()) {
            if (part->Object().Name == "Outline") // its shadow, which goes with it
                continue;
            auto [entry, isNew] =
                things.try_emplace(part, Thing{NameOf(*part), false, StateOf(*part), ColourOf(*part)});
            if (std::exchange(entry->second.Colour, ColourOf(*part)) != ColourOf(*part))
                Tell(Format("{0} is painted {1}", NameOf(*part), ColourOf(*part)), now);
            Follow(entry->second, IsShown(*part), StateOf(*part), dynamic_cast<const ParticleSystem*>(part));
        }
    }

    std::string Told() const {
        std::string text;
        for (const auto& [what, when] : told)
            text += Format("{0}: {1}\n", what, Join(when, " "));
        return text;
    }

private:
    struct State {
        Vec3 Place, Size, Side;
        float Drawn; // as much of it
        bool operator==(const State& other) const {
            return Distance(Place, other.Place) < 0.001f && Distance(Size, other.Size) < 0.001f &&
                   Distance(Side, other.Side) < 0.001f && std::abs(Drawn - other.Drawn) < 0.001f;
        }
    };
    struct Thing {
        std::string Name;
        bool Shown;
        State Now;
        std::string Colour;
        std::vector<State> Way = {}; // none while it rests
        double Since = 0, Moved = 0;
        bool Comes = false;
    };

    static std::string NameOf(const Drawable& part) {
        const SceneObject& object = part.Object();
        return object.Name == "shape" ? object.Parent()->Name : object.Name;
    }
    // Of who paints it.
    static std::string ColourOf(const Drawable& part) {
        const Color paint = part.SharedMaterial() ? part.SharedMaterial()->GetColor("_Color") : Color();
        return Format("{0} {1} {2}", Fixed(paint.R, 1), Fixed(paint.G, 1), Fixed(paint.B, 1));
    }
    static bool IsShown(const Drawable& part) {
        auto* effect = dynamic_cast<const ParticleSystem*>(&part);
        return effect ? effect->Alive() : part.Object().IsActiveInScene();
    }
    static State StateOf(const Drawable& part) {
        float drawn = 0;
        if (auto* picture = dynamic_cast<const SpriteRenderer*>(&part); picture && picture->Picture)
            drawn = picture->Picture->Drawn.Width;
        if (auto* ground = dynamic_cast<const GroundRenderer*>(&part))
            for (std::size_t i = 0; i < ground->Points.size(); ++i) {
                Vec2 a = ground->Points[i], b = ground->Points[(i + 1) % ground->Points.size()];
                drawn += (a.X * b.Y - a.Y * b.X) / 2;
            }
        return {part.Object().Position(), part.Object().WorldScale(), part.Object().Right(), std::abs(drawn)};
    }

    void Follow(Thing& thing, bool shown, const State& state, bool isEffect) {
        constexpr double rest = 0.3;
        if (isEffect) {
            if (shown && !thing.Shown)
                Tell("effect " + thing.Name, now);
            if (shown && (thing.Way.empty() || Distance(thing.Way.back().Place, state.Place) > 1)) {
                const Vec3 place = state.Place - all.Position();
                Tell(thing.Name + " is at",
                     Format("{0},{1},{2}", Fixed(place.X, 1), Fixed(place.Y, 1), Fixed(place.Z, 1)));
                thing.Way.push_back(state);
            }
        } else if (shown && !thing.Shown) {
            thing.Way = {state};
            thing.Since = thing.Moved = now;
            thing.Comes = true;
        } else if (!shown && thing.Shown)
            End(thing, "goes", thing.Way.empty() ? thing.Now : thing.Way.front());
        else if (shown && !(state == thing.Now)) {
            if (thing.Way.empty()) {
                thing.Way = {thing.Now};
                thing.Since = now;
            }
            thing.Way.push_back(state);
            thing.Moved = now;
        } else if (shown && !thing.Way.empty() && now > thing.Moved + rest)
            End(thing, thing.Comes ? "comes" : "moves", state);
        thing.Shown = shown;
        thing.Now = state;
    }

    // `whole` is how it belongs.
    void End(Thing& thing, const std::string& does, const State& whole) {
        float away = 0, up = 0, least = 1, most = 1;
        std::set<int> pieces;
        for (const State& one : thing.Way) {
            if (const float far = Distance(one.Place, whole.Place); far > away) {
                away = far;
                up = one.Place.Y - whole.Place.Y;
            }
            least = std::min(least, one.Size.Y / whole.Size.Y);
            most = std::max(most, one.Size.Y / whole.Size.Y);
            if (whole.Drawn > 0)
                pieces.insert(int(std::lround(one.Drawn / whole.Drawn * 1000)));
        }
        std::string what = thing.Name + " " + does;
        if (thing.Way.size() > 1)
            what += Format(" in {0}s", Fixed(thing.Moved - thing.Since, 1));
        if (away > 0.02f)
            what += Format(", {0} {1}", Fixed(away, 1),
                           up > away / 2    ? "above"
                           : up < -away / 2 ? "below"
                                            : "away");
        if (least < 0.98f || most > 1.02f)
            what += Format(", from {0} to {1} of its size", Fixed(least, 1), Fixed(most, 1));
        if (pieces.size() > 1)
            what += Format(", in {0} pieces", int(pieces.size()));
        Tell(what, thing.Way.empty() ? now : thing.Since);
        thing.Way.clear();
        thing.Comes = false;
    }
    void Tell(const std::string& what, double when) { Tell(what, Fixed(when, 1)); }
    void Tell(const std::string& what, const std::string& how) {
        auto known =
            std::find_if(told.begin(), told.end(), [&](const auto& one) { return one.first == what; });
        if (known == told.end())
            known = told.insert(known, {what, {}});
        known->second.push_back(how);
    }

    const SceneObject& all;
    Ears ears;
    double begin, now = 0;
    std::map<const Drawable*, Thing> things;
    std::vector<std::pair<std::string, std::vector<std::string>>> told; // in the order in which it happens
};

class PlayedRepairTest : public WorldTest {};

}

// A corner of the garden with everything that a repair can do.
TEST_F(PlayedRepairTest, ThingsComeAndGoAsTheyAreWritten) {
    AudioManager::Build();
    EnterAndWait();
    Arrange();
    for (auto [name, x] : {std::pair("Tom", 403.f), {"Edda", 400.f}}) // one of them cheers for both
        WorldCharacterController::Instance->GetWorldCharacter(name)->NavMeshAgent->Warp({x, 0, 377});
    const char* corner = R"(
repair Corner at 404 380
    picture world/stump at 0 0
    picture world/barrel at 1 0
    picture world/well at 2 0
    picture world/picnic at 3 0
    picture world/bird-house at 4 0
    area Weeds
        picture world/weeds at 0 1
        picture world/weeds at 1 1
        picture world/weeds at 2 1
    area Rubbish
        picture world/pots at 3 1
        picture world/pots at 4 1
        picture world/pots at 5 1
        picture world/pots at 6 1
    step
        removes stump, with dust
        removes barrel, vanishes, after 0.2
        removes well, hops, after 0.4
        removes picnic, rises, after 0.6
        removes bird-house, drops, after 0.8
        removes Weeds, each 0.2, hops, after 1, with splash
        removes Rubbish, each, after 1.2
    step, sound stone
        picture world/bush at 0 0
        picture world/bush-pink at 1 0, appears, after 0.2, with petals
        picture world/bush-violet at 2 0, punches, after 0.4
        picture world/bush-yellow at 3 0, falls, after 0.6
        picture world/tree at 4 0, size 0.5, lands, after 0.8
        picture world/fir at 5 0, lowers, after 1
        area Flowers, each 0.2, after 1.2, with sparkle
            picture world/flowers at 0 1
            picture world/flowers at 1 1
            picture world/flowers at 2 1, mirrored
            picture world/bird-house at 3 1, hidden
        picture world/tree-fruit at 7 1, wipes, after 1.4, with puff
        picture world/scarecrow at 8 0, wipes 4, after 1.6
        ground world/ground-paving, called Yard, wipes, after 0.2, with dust
            0 -1, 4 -1, 4 -3, 0 -3
        ground world/ground-grass, called Lawn, spreads, after 0.4, with splash
            -3 -1, 3 -1, 3 2, -3 2
        effect splinters at 1 1, after 1.8
        repaints bush, tint ff0000, after 2, with splinters
        repaints Flowers, tint 0000ff, after 2.2
    step, sound cloth
        look Balloon at 0 2, lands, after 0.5, builds 0.2
            choice world/well, icon world/well
                picture world/flowers at -1 0
                picture world/flowers at 1 0
    step, sound metal
        look Frog at 3 2, builds 0.1 3
            choice, icon world/well
                picture world/barrel at -1 0
                picture world/stump at 1 0
    step
        repaints tree, tint 00ff00
)";
    WorldLayout layout(*World::Instance);
    {
        Building build;
        layout.Read("corner", corner);
        layout.Finish();
    }
    EXPECT_EQ(Join(layout.Problems, "\n"), "");
    std::string told;
    for (int step : {0, 1, 2, 3}) {
        ComingAndGoing things(Repair("Corner").Object());
        Sequence repair = Repair("Corner").FixStep(step, false, false);
        double end = 0;
        for (int frame = 0; frame < 150; ++frame) {
            Frames();
            things.Look();
            end += repair.Running() ? Time::Frame() : 0;
        }
        if (Display().IsChooserOpen())
            Display().UpgradeDialog->CloseWithoutChoice();
        told += Format("== step {0}, done after {1}s\n{2}", step, Fixed(end, 1), things.Told());
    }
    CompareWithKept("played", told);
    // Whoever comes back finds it in its new colour.
    auto& bush = *Repair("Corner").Object().FindBelow("bush")->Get<SpriteRenderer>();
    bush.UseMaterial(World::Material());
    Repair("Corner").FixStep(1, true, false);
    EXPECT_EQ(bush.SharedMaterial()->GetColor("_Color"), Color::Hex(0xff0000));
    for (const char* painted : {"tree", "bush"})
        EXPECT_EQ(Repair("Corner").Object().FindBelow(painted)->Get<SpriteRenderer>()->SharedMaterial()->Kind,
                  Material::Look::World)
            << painted << ": it would shine at night";
    EXPECT_EQ(Repair("Corner").GetFocusPointForFix(4), Vec3(408, 0, 380))
        << "the camera looks at what is painted";
}
