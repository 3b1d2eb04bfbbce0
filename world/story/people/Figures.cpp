/*
 * Builds jointed figures from the outline in story/figures.txt, and the props they hold. Build
 * makes the body and lists its outfits, then Builder goes down the joints, hanging pictures on
 * them and entering each picture under each outfit. Joints with certain names also become the face
 * animator or sockets for props.
 */
#include "world/story/people/Figures.h"

#include "base/Outline.h"
#include "base/Text.h"
#include "platform/Animator.h"
#include "platform/Drawing.h"
#include "platform/Files.h"
#include "platform/Scenes.h"
#include "world/story/people/Gestures.h"

#include <map>
#include <memory>

namespace ORVO {

namespace {

// Read once, on first use, and kept to the end, so the pointers that Find returns stay valid.
const Outline& Drawn() {
    static const Outline figures = Outline::Read(Assets::Read("story/figures.txt"));
    return figures;
}

const Outline* Find(std::string_view name) {
    for (const Outline& figure : Drawn().Below)
        if (figure.Rest() == name)
            return &figure;
    return nullptr;
}

// The joints that hold something.
constexpr std::pair<const char*, const char*> Sockets[] = {
    {"HandRight", "right hand"}, {"HandLeft", "left hand"}, {"Top", "head"}, {"Back", "back"}};

struct Builder {
    Character& Owner;

    // A line is a joint's name, its place in the drawing and, if there is one, the picture that hangs on it.
    void Add(SceneObject& parent, const Outline& line, Vec2 parentPlace) {
        std::vector<std::string> words = Words(line.Text);
        std::vector<std::string> numbers = Split(words.size() > 1 ? words[1] : "", ',');
        if (numbers.size() != 2)
            throw Error(
                Format("story/figures.txt:{0}: a joint needs a place, like \"Head 0,330\"", line.Line));
        // Places are absolute in the drawing, so the parent's is taken off: "Head 0,330" below a
        // joint at 0,200 ends up 1.3 above it. Joints below get this place in turn.
        Vec2 place = {float(ParseReal(numbers[0])), float(ParseReal(numbers[1]))};
        SceneObject& joint = parent.AddChild(words[0]);
        joint.SetLocalPosition((place - parentPlace) * 0.01f);
        if (words.size() > 2)
            AddPicture(joint, words[2]);
        if (words[0] == "Face")
            Owner.FaceAnimator = joint.Add<Animator>();
        // ReadHabit asks for "right hand", which is what the joint HandRight is called here.
        for (const auto& [name, socket] : Sockets)
            if (words[0] == name)
                Owner.PropSockets.push_back({socket, joint});
        for (const Outline& below : line.Below)
            Add(joint, below, place);
    }

    void AddPicture(SceneObject& joint, const std::string& picture) {
        SpriteRenderer& part = joint.Add<SpriteRenderer>();
        part.Picture = Sprites::Get(picture);
        // Each outfit gets an entry for each part, with the plain picture where it has none of its
        // own. Changing outfits therefore also resets parts that the new one leaves alone.
        for (Character::Outfit& outfit : Owner.Outfits) {
            const Sprite* dressed = Sprites::Find(picture + "-" + outfit.Name);
            outfit.Pictures.emplace_back(part, dressed ? dressed : part.Picture);
        }
    }
};

}

std::vector<std::string> Figures::Names() {
    std::vector<std::string> names;
    for (const Outline& figure : Drawn().Below)
        names.push_back(figure.Rest());
    return names;
}

void Figures::Build(SceneObject& object, Character& character, std::string_view name, float scale) {
    const Outline* figure = Find(name);
    if (!figure)
        throw Error("story/figures.txt has no \"" + std::string(name) + "\"");
    SceneObject& body = object.AddChild("Figure");
    // The 100 undoes the 0.01 in Builder, so at scale 1 a place of 330 lies 330 units from the
    // object.
    body.SetLocalScale(scale * 100);
    character.BodyAnimator = body.Add<Animator>();
    character.DefaultBodyAnimation = Gestures::Body("waits");
    character.DefaultFaceAnimation = Gestures::Face("calm");
    // "everyday" comes first and needs no line in the file.
    character.Outfits.push_back({"everyday", {}});
    // Outfits are collected before a joint is built, because AddPicture goes through them for each
    // part. Their line may thus stand anywhere in the figure.
    for (const Outline& line : figure->Below)
        if (line.FirstWord() == "outfits")
            for (const std::string& outfit : Parts(line.Rest()))
                character.Outfits.push_back({outfit, {}});
    Builder builder = {character};
    for (const Outline& line : figure->Below)
        if (line.FirstWord() != "outfits")
            builder.Add(body, line, {0, 0});
}

// A template of that name comes first, then a picture of that name. With neither the answer is
// null, which ReadHabit reports.
const Template* Figures::Prop(const std::string& name) {
    if (const Template* known = Template::Find(name))
        return known;
    static std::map<std::string, std::unique_ptr<Template>> made;
    const Sprite* picture = Sprites::Find(name);
    if (!picture)
        return nullptr;
    // Looked up after the picture is found, so a missing one leaves no empty entry. The map keeps
    // each template for good, and asking again returns the same one.
    auto& prop = made[name];
    if (!prop)
        prop = std::make_unique<Template>(
            name, [picture](SceneObject& root) { root.Add<SpriteRenderer>().Picture = picture; });
    return prop.get();
}

}
