/*
 * Reads story/figures.txt and makes people and props out of it. The file is read once, on first
 * use, and its problems are logged. Build goes over the joints twice: AddJoint makes the objects
 * and Equip ties them to the character, then Tailor::Measure works out place, pictures and
 * visibility for each view, for Character::ShowParts to use. Places in the file count from the
 * root of the figure, but objects want them from the joint above, so both passes subtract the
 * parent's place. Prop makes templates of things to hold, and Held poses the arm and the thing.
 */
#include "story/people/Figures.h"

#include "base/Contains.h"
#include "base/Outline.h"
#include "base/Reading.h"
#include "base/Text.h"
#include "platform/Animator.h"
#include "platform/Drawing.h"
#include "platform/Engine.h"
#include "platform/Files.h"
#include "platform/Scenes.h"
#include "story/people/Gestures.h"
#include "story/people/Limbs.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <map>
#include <memory>
#include <optional>
#include <set>

namespace ORVO {

namespace {

constexpr float UnitOfDrawing = 0.01f; // a hundred of them are one of the world

const Outline& FigureFile() {
    static const Outline figures = [] {
        Outline read = Outline::Read(Assets::TryRead("story/figures.txt"));
        // Calls the version that takes the outline. The one without arguments would ask FigureFile
        // again while figures is still being set up.
        for (const std::string& problem : Figures::Problems(read))
            Log::Error("story/" + problem);
        return read;
    }();
    return figures;
}

const Outline* FigureNamed(std::string_view name) {
    for (const Outline& figure : FigureFile().Below)
        if (figure.FirstWord() == "figure" && figure.Rest() == name)
            return &figure;
    return nullptr;
}

// How people hold a thing.
struct Hold {
    // It hangs and stays upright however the arm is turned, or tips with it by that much. None: it follows
    // the hand like a hammer.
    std::optional<float> Tips;
    std::vector<float> Raised; // arm and forearm, in degrees, whatever else their owner does
};

class Held : public Component {
public:
    Hold How;

protected:
    void OnLateUpdate() override {
        auto* limbs = Object().GetInParents<Limbs>();
        SceneObject* arm = Object().Parent();
        // Runs from the last angle to the first, as the way leads from the hand upwards: with 80
        // and 30 the forearm gets 30, then the arm 80. On joints of the left side the angle is
        // negated. It ends early where there is no Limbs or no joint left above.
        for (std::size_t i = How.Raised.size(); i-- > 0 && limbs && arm && arm->Parent();) {
            arm = arm->Parent();
            limbs->Reach(*arm, arm->Name.ends_with("Left") ? -How.Raised[i] : How.Raised[i]);
        }
        if (!How.Tips)
            return;
        float turned = 0;
        // Adds up the turns of the joints below "Figure", the name that Build gives the body; the
        // body's own turn isn't counted.
        for (SceneObject* joint = Object().Parent(); joint && joint->Name != "Figure";
             joint = joint->Parent())
            turned += joint->LocalRotation().Euler().Z;
        // With the joints turned by 60, a Tips of 0 turns the thing back by 60, so it stays
        // upright; 0.25 turns it back by 45 and leaves 15. The remainder takes the shorter way
        // round: 350 counts as -10, which at 0.5 gives 5 and not -175.
        Object().SetLocalRotation(Quat::AboutZ(std::remainder(turned, 360.0f) * (*How.Tips - 1)));
    }
};

// A prop may have both a "hangs" and a "raises" line; of two of the same kind the later one holds.
// A prop that isn't mentioned gets an empty Hold.
Hold HoldOf(const std::string& prop) {
    Hold hold;
    for (const Outline& line : FigureFile().Below) {
        std::vector<std::string> words = Words(line.Rest());
        if (words.empty() || words[0] != prop)
            continue;
        if (line.FirstWord() == "hangs")
            hold.Tips = ToNumber(words.at(1));
        else if (line.FirstWord() == "raises")
            hold.Raised = {ToNumber(words.at(1)), ToNumber(words.at(2))};
    }
    return hold;
}

void ExpectHold(const Outline& line) {
    const std::vector<std::string> words = Words(line.Rest());
    const std::string how = line.FirstWord();
    if (how != "hangs" && how != "raises")
        throw Error(Format("\"{0}\" means nothing here", how));
    if (words.empty() || !Sprites::Find(words[0]))
        throw Error(Format("there is no picture \"{0}\"", words.empty() ? "" : words[0]));
    // One number belongs behind the picture for "hangs", two for "raises", as HoldOf reads them.
    // The check above makes sure that there is a first word to cut off.
    ToNumbers(line.Rest().substr(words[0].size()), how == "hangs" ? 1 : 2);
}

// The joints that hold something.
constexpr std::pair<const char*, const char*> Sockets[] = {
    {"HandRight", "right hand"}, {"HandLeft", "left hand"}, {"Top", "head"}, {"Back", "back"}};

// What a person has at a joint, beyond its picture.
void Equip(Character& owner, SceneObject& joint) {
    if (joint.Name == "Face")
        owner.FaceAnimator = joint.Add<Animator>();
    if (joint.Name == "Gaze")
        owner.Gaze = joint;
    for (const auto& [name, socket] : Sockets)
        if (joint.Name == name)
            owner.PropSockets.push_back({socket, joint});
}

// What a line says of a joint, behind its name: "0,150 people/nora/torso work=people/apron shaded".
struct JointWords {
    std::optional<Vec2> Place;
    std::string Picture;
    std::vector<std::pair<std::string, std::string>> Dressed; // outfit and picture
    bool Shaded = false, Hidden = false;

    explicit JointWords(const Outline& line) {
        // The "=" is looked for before the "/", since "work=people/apron" has both. A word that is
        // none of the others has to be a place such as "0,150".
        for (const std::string& word : Words(line.Rest()))
            if (std::size_t at = word.find('='); at != std::string::npos)
                Dressed.emplace_back(word.substr(0, at), word.substr(at + 1));
            else if (word.find('/') != std::string::npos)
                Picture = word;
            else if (word == "shaded")
                Shaded = true;
            else if (word == "hidden")
                Hidden = true;
            else {
                const std::vector<std::string> numbers = Split(word, ',');
                if (numbers.size() != 2)
                    throw Error(Format("\"{0}\" means nothing for a joint", word));
                Place = {ToNumber(numbers[0]), ToNumber(numbers[1])};
            }
    }
    // Asked for apart from the reading, because a line that tells what changes from another side
    // may leave the place out.
    Vec2 PlaceOfJoint() const {
        if (!Place)
            throw Error("a joint needs a place, like \"Head 0,330\"");
        return *Place;
    }
};

JointWords ExpectJoint(const Outline& line, const std::vector<std::string>& outfits) {
    const JointWords words(line);
    auto expectPicture = [](const std::string& name) {
        if (!name.empty() && !Sprites::Find(name))
            throw Error(Format("there is no picture \"{0}\"", name));
    };
    expectPicture(words.Picture);
    for (const auto& [outfit, picture] : words.Dressed) {
        if (!Contains(outfits, outfit))
            throw Error(Format("the figure has no outfit \"{0}\"", outfit));
        expectPicture(picture);
    }
    return words;
}

// Behind the joints of a figure stands what is different from another side.
constexpr std::pair<const char*, Character::View> Sides[] = {
    {"from ahead", Character::View::Ahead},
    {"from the side", Character::View::Side},
    {"from half behind", Character::View::HalfBehind},
    {"from behind", Character::View::Behind}};

const Outline* FindSide(const Outline& figure, Character::View view) {
    for (const Outline& line : figure.Below)
        for (const auto& [words, side] : Sides)
            if (side == view && line.Text == words)
                return &line;
    return nullptr;
}

bool IsJoint(const Outline& line) { return line.FirstWord() != "outfits" && line.FirstWord() != "from"; }

// Finds the joints that change with side and clothes, and how.
class Tailor {
public:
    // The map of View::Front stays empty, as the joint lines themselves describe that view. If a
    // joint is named twice for one side, the first line holds, since emplace doesn't replace.
    Tailor(Character& owner, const Outline& figure) : owner(owner) {
        for (const auto& [words, view] : Sides)
            if (const Outline* side = FindSide(figure, view))
                for (const Outline& line : side->Below)
                    changes[std::size_t(view)].emplace(line.FirstWord(), JointWords(line));
    }

    using Places = std::array<Vec2, Character::Views>;
    using Hidden = std::array<bool, Character::Views>;
    void Measure(const SceneObject& above, const Outline& line, const Places& parents = {},
                 Hidden hidden = {}) {
        SceneObject& joint = *above.FindChild(line.FirstWord());
        const JointWords plain(line);
        Character::Part part = {joint, {}};
        Places places;
        // A joint that merely goes along with its parent keeps its offset and its picture in all
        // views, so it needs no Part.
        bool varies = !plain.Dressed.empty();
        for (std::size_t view = 0; view < places.size(); ++view) {
            auto& look = part.Looks[view];
            auto found = changes[view].find(joint.Name);
            const JointWords* change = found == changes[view].end() ? nullptr : &found->second;
            // A place given for this side counts from the root. Else the joint keeps its distance
            // from the parent: with the parent at 0,150 in front and 10,150 here, a joint at
            // 20,330 comes to 30,330, which is 0.2 and 1.8 from the parent once scaled.
            places[view] =
                change && change->Place ? *change->Place : parents[view] + plain.PlaceOfJoint() - parents[0];
            look.Place = (places[view] - parents[view]) * UnitOfDrawing;
            look.Pictures.assign(owner.Outfits.size(), nullptr);
            Dress(look, plain);
            if (change) {
                // Second, so that the change wins. A picture without an outfit covers all of them,
                // even one that the joint's own line had dressed.
                Dress(look, *change);
                look.Shaded = change->Shaded;
                // This is a copy that goes on to the joints below, so they are hidden along with
                // this one, and no change of their own can show them again.
                hidden[view] |= change->Hidden;
                varies = true;
            }
            look.Hidden = hidden[view];
        }
        if (varies) {
            bool drawn = std::any_of(part.Looks.begin(), part.Looks.end(), [](const auto& look) {
                return std::any_of(look.Pictures.begin(), look.Pictures.end(),
                                   [](auto* picture) { return picture; });
            });
            if (drawn && !joint.Get<SpriteRenderer>())
                joint.Add<SpriteRenderer>();
            // Added before the joints below, so that ShowParts comes to the parent first and
            // doesn't switch a hidden child on again after the child's turn.
            owner.Parts.push_back(std::move(part));
        }
        for (const Outline& below : line.Below)
            Measure(joint, below, places, hidden);
    }

private:
    void Dress(Character::Part::Look& look, const JointWords& words) {
        if (!words.Picture.empty())
            std::fill(look.Pictures.begin(), look.Pictures.end(), Sprites::Get(words.Picture));
        for (const auto& [outfit, picture] : words.Dressed)
            for (std::size_t i = 0; i < owner.Outfits.size(); ++i)
                if (owner.Outfits[i] == outfit)
                    look.Pictures[i] = Sprites::Get(picture);
    }

    Character& owner;
    std::array<std::map<std::string, JointWords>, Character::Views> changes;
};

}

std::vector<std::string> Figures::Names() {
    std::vector<std::string> names;
    for (const Outline& figure : FigureFile().Below)
        if (figure.FirstWord() == "figure")
            names.push_back(figure.Rest());
    return names;
}

static std::vector<std::string> OutfitsOf(const Outline& figure) {
    // Stands first, so that index 0, with which a Character begins, is the everyday look.
    std::vector<std::string> outfits = {"everyday"};
    for (const Outline& line : figure.Below)
        if (line.FirstWord() == "outfits")
            for (const std::string& outfit : Parts(line.Rest()))
                outfits.push_back(outfit);
    return outfits;
}

bool Figures::HasOutfit(std::string_view outfit) {
    const std::vector<Outline>& all = FigureFile().Below;
    return std::any_of(all.begin(), all.end(),
                       [&](const Outline& figure) { return Contains(OutfitsOf(figure), outfit); });
}

std::vector<std::string> Figures::Problems() { return Problems(FigureFile()); }

std::vector<std::string> Figures::Problems(const Outline& drawn) {
    std::vector<std::string> problems;
    auto readEach = [&](const std::vector<Outline>& lines, const std::function<void(const Outline&)>& read) {
        ReadEach(lines, "figures.txt", problems, read);
    };
    readEach(drawn.Below, [&](const Outline& figure) {
        if (figure.FirstWord() != "figure")
            return ExpectHold(figure);
        const std::vector<std::string> outfits = OutfitsOf(figure);
        std::set<std::string> joints;
        // The set of joints fills up as the lines are read, so a "from" block has to stand behind
        // the joints it speaks of, or they are reported as unknown.
        readEach(figure.Below, [&](const Outline& line) {
            if (IsJoint(line))
                return joints.merge(CheckJoint(line, "figures.txt", problems, outfits));
            if (line.FirstWord() != "from")
                return;
            if (std::ranges::none_of(Sides, [&](const auto& side) { return line.Text == side.first; }))
                throw Error(Format("nobody is seen \"{0}\"", line.Text));
            readEach(line.Below, [&](const Outline& change) {
                if (!joints.count(change.FirstWord()))
                    throw Error(Format("there is no joint \"{0}\"", change.FirstWord()));
                ExpectJoint(change, outfits);
                if (!change.Below.empty())
                    throw Error("what changes has nothing below it");
            });
        });
    });
    return problems;
}

std::set<std::string> Figures::CheckJoint(const Outline& line, const std::string& file,
                                          std::vector<std::string>& problems,
                                          const std::vector<std::string>& outfits) {
    // The name counts even if the line turns out wrong, so that changes which mention it aren't
    // reported as well.
    std::set<std::string> joints = {line.FirstWord()};
    ReadEach({line}, file, problems, [&](const Outline&) { ExpectJoint(line, outfits).PlaceOfJoint(); });
    for (const Outline& below : line.Below)
        joints.merge(CheckJoint(below, file, problems, outfits));
    return joints;
}

void Figures::AddJoint(SceneObject& parent, const Outline& line, const JointAdded& added, Vec2 parentPlace) {
    const JointWords words(line);
    SceneObject& joint = parent.AddChild(line.FirstWord());
    const Vec2 place = words.PlaceOfJoint();
    // A joint at 0,330 below one at 0,150 ends up 1.8 above it.
    joint.SetLocalPosition((place - parentPlace) * UnitOfDrawing);
    if (!words.Picture.empty())
        joint.Add<SpriteRenderer>().Picture = Sprites::Get(words.Picture);
    if (added)
        added(joint);
    for (const Outline& below : line.Below)
        AddJoint(joint, below, added, place);
}

void Figures::PutInOrder(SceneObject& figure) {
    int order = 0;
    for (SpriteRenderer* part : figure.GetAllInChildren<SpriteRenderer>())
        part->Order = order += 2; // with room for what is held
}

void Figures::Build(SceneObject& object, Character& character, std::string_view name, float scale) {
    const Outline* figure = FigureNamed(name);
    if (!figure)
        throw Error("story/figures.txt has no \"" + std::string(name) + "\"");
    SceneObject& body = object.AddChild("Figure");
    // Undoes UnitOfDrawing: at scale 1 a unit of the drawing is 100 times 0.01, thus one unit of
    // the object.
    body.SetLocalScale(scale * 100);
    character.Figure = name;
    character.BodyAnimator = body.Add<Animator>();
    body.Add<Limbs>();
    character.DefaultBodyAnimation = Gestures::Body("waits");
    character.DefaultFaceAnimation = Gestures::Face("calm");
    // Needed before Measure, which makes each list of pictures as long as this one.
    character.Outfits = OutfitsOf(*figure);
    Tailor tailor(character, *figure);
    for (const Outline& line : figure->Below)
        if (IsJoint(line)) {
            AddJoint(body, line, [&](SceneObject& joint) { Equip(character, joint); });
            tailor.Measure(body, line);
        }
    // Comes last, as Measure may still add renderers, and they need a rank too.
    PutInOrder(body);
}

void Figures::GoOutdoors(SceneObject& object, Character& character) {
    auto change = [](const Sprite*& picture) {
        if (!picture)
            return;
        std::string name = picture->Name;
        // "people/nora/torso" becomes "people/nora/outdoors/torso". Without a slash rfind gives
        // npos, which plus one is 0, so the folder goes to the very front.
        name.insert(name.rfind('/') + 1, "outdoors/");
        if (const Sprite* outdoors = Sprites::Find(name))
            picture = outdoors;
    };
    for (SpriteRenderer* part : object.GetAllInChildren<SpriteRenderer>())
        change(part->Picture);
    // The looks change as well, else the next ShowParts would put the indoor pictures back.
    for (Character::Part& part : character.Parts)
        for (Character::Part::Look& look : part.Looks)
            for (const Sprite*& picture : look.Pictures)
                change(picture);
}

static const std::shared_ptr<const AnimatorController>& CatchesTheEye() {
    // One controller serves all props made here. When triggered, the thing swells to 1.7 within
    // 0.15 seconds, stays at 1.5 from 0.3 to 0.85 and is back at 1 after 1.1.
    static const auto controller = std::make_shared<const AnimatorController>(
        AnimatorController("prop")
            .Trigger(Figures::Shown)
            .State("Held")
            .State("Shown", Clip("prop/shown", 1.1f)
                                .Scale("", {{0, 1}, {0.15f, 1.7f}, {0.3f, 1.5f}, {0.85f, 1.5f}, {1.1f, 1}}))
            .OnAny(Figures::Shown, "Shown")
            .AtEnd("Shown", "Held"));
    return controller;
}

bool Figures::HoldsSomethingUp(const SceneObject& person) {
    std::vector<Held*> held = person.GetAllInChildren<Held>();
    return std::any_of(held.begin(), held.end(),
                       [](const Held* thing) { return !thing->How.Raised.empty(); });
}

const Template* Figures::Prop(const std::string& name) {
    if (const Template* known = Template::Find(name))
        return known;
    static std::map<std::string, std::unique_ptr<Template>> made;
    const Sprite* picture = Sprites::Find(name);
    if (!picture)
        return nullptr;
    // Reached only with a picture, so a name without one leaves no entry. The map owns the
    // templates until the program ends, so the pointers handed out stay good.
    auto& prop = made[name];
    if (!prop)
        prop = std::make_unique<Template>(name, [picture, how = HoldOf(name)](SceneObject& root) {
            root.Add<SpriteRenderer>().Picture = picture;
            root.Add<Animator>().Use(CatchesTheEye());
            if (how.Tips || !how.Raised.empty())
                root.Add<Held>().How = how;
        });
    return prop.get();
}

}
