#include "story/people/Figures.h"

#include "base/Contains.h"
#include "base/Outline.h"
#include "base/Text.h"
#include "platform/Animator.h"
#include "platform/Drawing.h"
#include "platform/Files.h"
#include "platform/Scenes.h"
#include "story/people/Gestures.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <memory>
#include <optional>

namespace ORVO {

namespace {

const Outline& Drawn() {
    static const Outline figures = Outline::Read(Assets::TryRead("story/figures.txt"));
    return figures;
}

const Outline* Find(std::string_view name) {
    for (const Outline& figure : Drawn().Below)
        if (figure.FirstWord() == "figure" && figure.Rest() == name)
            return &figure;
    return nullptr;
}

// Something that hangs from a hand and stays upright however the arm is turned, or tips with it a little.
class Hangs : public Component {
public:
    float Tips = 0; // so much of the arm's turn

protected:
    void OnEnable() override { OnLateUpdate(); }
    void OnLateUpdate() override {
        float turned = 0;
        for (SceneObject* joint = Object().Parent(); joint && joint->Name != "Figure";
             joint = joint->Parent())
            turned += joint->LocalRotation().Euler().Z;
        Object().SetLocalRotation(Quat::AboutZ(std::remainder(turned, 360.0f) * (Tips - 1)));
    }
};

// How much it tips; none when it follows the hand like a hammer.
std::optional<float> TipsOf(const std::string& prop) {
    for (const Outline& line : Drawn().Below)
        if (line.FirstWord() == "hangs" && Words(line.Rest())[0] == prop)
            return float(ParseReal(Words(line.Rest())[1]));
    return {};
}

// The joints that hold something.
constexpr std::pair<const char*, const char*> Sockets[] = {
    {"HandRight", "right hand"}, {"HandLeft", "left hand"}, {"Top", "head"}, {"Back", "back"}};

// What a person has at a joint, beyond its picture.
void Equip(Character& owner, SceneObject& joint, const std::string& picture) {
    if (joint.Name == "Face")
        owner.FaceAnimator = joint.Add<Animator>();
    if (joint.Name == "Gaze")
        owner.Gaze = joint;
    for (const auto& [name, socket] : Sockets)
        if (joint.Name == name)
            owner.PropSockets.push_back({socket, joint});
    if (!picture.empty())
        for (Character::Outfit& outfit : owner.Outfits) {
            SpriteRenderer& part = *joint.Get<SpriteRenderer>();
            const Sprite* dressed = Sprites::Find(picture + "-" + outfit.Name);
            outfit.Pictures.emplace_back(part, dressed ? dressed : part.Picture);
        }
}

}

std::vector<std::string> Figures::Names() {
    std::vector<std::string> names;
    for (const Outline& figure : Drawn().Below)
        if (figure.FirstWord() == "figure")
            names.push_back(figure.Rest());
    return names;
}

static std::vector<std::string> OutfitsOf(const Outline& figure) {
    std::vector<std::string> outfits = {"everyday"};
    for (const Outline& line : figure.Below)
        if (line.FirstWord() == "outfits")
            for (const std::string& outfit : Parts(line.Rest()))
                outfits.push_back(outfit);
    return outfits;
}

bool Figures::HasOutfit(std::string_view outfit) {
    const std::vector<Outline>& all = Drawn().Below;
    return std::any_of(all.begin(), all.end(),
                       [&](const Outline& figure) { return Contains(OutfitsOf(figure), outfit); });
}

std::vector<std::string> Figures::MissingPictures() {
    std::vector<std::string> missing;
    auto look = [&](auto& self, const Outline& joint) -> void {
        std::vector<std::string> words = Words(joint.Text);
        if (words.size() > 2 && !Sprites::Find(words[2]))
            missing.push_back(Format("figures.txt:{0}: there is no picture \"{1}\"", joint.Line, words[2]));
        for (const Outline& below : joint.Below)
            self(self, below);
    };
    for (const Outline& figure : Drawn().Below)
        if (figure.FirstWord() == "figure")
            for (const Outline& line : figure.Below)
                if (line.FirstWord() != "outfits")
                    look(look, line);
    return missing;
}

void Figures::AddJoint(SceneObject& parent, const Outline& line, const JointAdded& added, Vec2 parentPlace) {
    std::vector<std::string> words = Words(line.Text);
    std::vector<std::string> numbers = Split(words.size() > 1 ? words[1] : "", ',');
    if (numbers.size() != 2)
        throw Error(Format("line {0}: a joint needs a place, like \"Head 0,330\"", line.Line));
    Vec2 place = {float(ParseReal(numbers[0])), float(ParseReal(numbers[1]))};
    SceneObject& joint = parent.AddChild(words[0]);
    joint.SetLocalPosition((place - parentPlace) * 0.01f);
    if (words.size() > 2)
        joint.Add<SpriteRenderer>().Picture = Sprites::Get(words[2]);
    if (added)
        added(joint, words.size() > 2 ? words[2] : "");
    for (const Outline& below : line.Below)
        AddJoint(joint, below, added, place);
}

void Figures::Build(SceneObject& object, Character& character, std::string_view name, float scale) {
    const Outline* figure = Find(name);
    if (!figure)
        throw Error("story/figures.txt has no \"" + std::string(name) + "\"");
    SceneObject& body = object.AddChild("Figure");
    body.SetLocalScale(scale * 100);
    character.BodyAnimator = body.Add<Animator>();
    character.DefaultBodyAnimation = Gestures::Body("waits");
    character.DefaultFaceAnimation = Gestures::Face("calm");
    for (const std::string& outfit : OutfitsOf(*figure))
        character.Outfits.push_back({outfit, {}});
    for (const Outline& line : figure->Below)
        if (line.FirstWord() != "outfits")
            AddJoint(body, line, [&](SceneObject& joint, const std::string& picture) {
                Equip(character, joint, picture);
            });
}

static const std::shared_ptr<const AnimatorController>& CatchesTheEye() {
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

const Template* Figures::Prop(const std::string& name) {
    if (const Template* known = Template::Find(name))
        return known;
    static std::map<std::string, std::unique_ptr<Template>> made;
    const Sprite* picture = Sprites::Find(name);
    if (!picture)
        return nullptr;
    auto& prop = made[name];
    if (!prop)
        prop = std::make_unique<Template>(name, [picture, tips = TipsOf(name)](SceneObject& root) {
            root.Add<SpriteRenderer>().Picture = picture;
            root.Add<Animator>().Use(CatchesTheEye());
            if (tips)
                root.Add<Hangs>().Tips = *tips;
        });
    return prop.get();
}

}
