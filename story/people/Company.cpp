/*
 * Sets up the people of the story in a row and lets them rise into view. Build makes the figures
 * at their places; ComeUp puts them below the window and starts their way up, except for the
 * middle one, who waits for ComeUpInTheMiddle.
 */
#include "story/people/Company.h"

#include "kit/Kit.h"
#include "platform/Interface.h"
#include "platform/Scenes.h"
#include "platform/Tween.h"
#include "story/StoryBook.h"
#include "story/people/Character.h"
#include "story/people/Figures.h"
#include "story/people/Gestures.h"

#include <algorithm>

namespace ORVO {

void Company::Dance() {
    for (const Ref<Character>& person : people) {
        person->PlayBodyAnimation(Gestures::Body("dances"), 0);
        person->PlayFaceAnimation(Gestures::Face("happy"), 0);
    }
}

float Company::WindowBottom() const {
    const Vec3 corner = Object().GetInParents<Canvas>()->Object().Rect()->WorldCorners()[0];
    return Object().WorldToLocal(corner).Y;
}

void Company::ComeUp() {
    Dance();
    constexpr float tall = 800; // with a hat, and arms in the air
    // With the ground at -300 and the window's edge at -600 it is the lower of -1000 and -1400,
    // thus -1400.
    const float below = std::min(ground - 700, WindowBottom() - tall);
    double start = 0.2;
    for (std::size_t i = 0; i < people.size(); ++i) {
        SceneObject& object = people[i]->Object();
        // A rise still under way would otherwise go on and pull the person away from the new
        // place.
        CompleteTweens(object);
        object.SetLocalPosition({object.LocalPosition().X, below, object.LocalPosition().Z});
        if (i != people.size() / 2)
            ComeUp(*people[i], start);
        // Counted for the middle one as well: of five, the others start at 0.2, 0.3, 0.5 and 0.6.
        start += 0.1;
    }
}

void Company::ComeUpInTheMiddle() { ComeUp(*people[people.size() / 2], 0); }

void Company::ComeUp(Character& person, double after) {
    Vec3 place = person.Object().LocalPosition();
    Sequence coming(*this);
    coming.Pause(after).Append(
        MoveLocalTo(person.Object(), {place.X, ground, place.Z}, 0.45).With(Ease::OutBack));
}

Company& Company::Build(SceneObject& parent, Vec2 feet, float apart, float scale) {
    Building build;
    SceneObject& object = UI::Area(parent, "Company", {0, 0}, {10, 10});
    auto& company = object.Add<Company>();
    company.ground = feet.Y;
    const std::vector<StoryCharacter>& everybody = StoryBook::Instance().StoryCharacters;
    // Four people 100 apart around 0 stand at -150, -50, 50 and 150; the one at 50 then counts as
    // the middle.
    float x = feet.X - apart * float(everybody.size() - 1) / 2;
    for (const StoryCharacter& one : everybody) {
        SceneObject& person = UI::Area(object, one.InternalName.c_str(), {x, feet.Y}, {100, 100});
        auto& character = person.Add<Character>();
        Figures::Build(person, character, one.Figure, scale);
        // Comes after Figures::Build, which fills Outfits. Whoever has no such outfit stays in the
        // first.
        character.ChangeOutfit("festive");
        company.people.push_back(character);
        x += apart;
    }
    return company;
}

}
