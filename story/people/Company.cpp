#include "story/people/Company.h"

#include "kit/Kit.h"
#include "platform/Scenes.h"
#include "platform/Tween.h"
#include "story/StoryBook.h"
#include "story/people/Character.h"
#include "story/people/Figures.h"
#include "story/people/Gestures.h"

namespace ORVO {

void Company::Dance() {
    for (const Ref<Character>& person : people) {
        person->PlayBodyAnimation(Gestures::Body("dances"), 0);
        person->PlayFaceAnimation(Gestures::Face("happy"), 0);
    }
}

void Company::ComeUp() {
    Dance();
    constexpr float below = 700;
    double start = 0.2;
    for (const Ref<Character>& person : people) {
        SceneObject& object = person->Object();
        Vec3 place = object.LocalPosition();
        CompleteTweens(object);
        object.SetLocalPosition({place.X, ground - below, place.Z});
        Sequence coming(*this);
        coming.Pause(start).Append(MoveLocalTo(object, {place.X, ground, place.Z}, 0.45).With(Ease::OutBack));
        start += 0.1;
    }
}

Company& Company::Build(SceneObject& parent, Vec2 feet, float apart, float scale) {
    Building build;
    SceneObject& object = UI::Area(parent, "Company", {0, 0}, {10, 10});
    auto& company = object.Add<Company>();
    company.ground = feet.Y;
    const std::vector<StoryCharacter>& everybody = StoryBook::Instance().StoryCharacters;
    float x = feet.X - apart * float(everybody.size() - 1) / 2;
    for (const StoryCharacter& one : everybody) {
        SceneObject& person = UI::Area(object, one.InternalName.c_str(), {x, feet.Y}, {100, 100});
        auto& character = person.Add<Character>();
        Figures::Build(person, character, one.Figure, scale);
        character.ChangeOutfit("festive");
        company.people.push_back(character);
        x += apart;
    }
    return company;
}

}
