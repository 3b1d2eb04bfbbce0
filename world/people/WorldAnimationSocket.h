#pragma once

#include "story/cutscene/Scene.h"
#include "world/people/WorldCharacterAnimations.h"

namespace ORVO {

class WorldCharacter;

// A place where somebody does something of their own: sits on the bench, waters the flowers. One at a time,
// and after each the place rests for a while.
class WorldAnimationSocket : public Component {
public:
    float Range = 0; // within this they stand anywhere and look anywhere; 0: right here, turned like it
    float CooldownTime = 10;
    // Something to sit on: how high it is, and how far behind the place where one stands before it.
    struct SeatPlace {
        float Height = 0, Behind = 0;
    } Seat;

    struct Served {
        std::string CharacterName;
        WorldCharacterAnimations Animations;
        SceneText Scene; // in place of those
    };
    std::vector<Served> CharactersList;

    bool CanCharacterEnter(const WorldCharacter& character) const;
    bool IsInCooldown() const;
    bool HasRoomLeft() const;
    void EnterCharacter(WorldCharacter& character);
    void ExitCharacter();
    void Clear(); // whoever is there, or on their way, finds something else
    // What the character does here, with the way to it; none when it isn't served.
    std::shared_ptr<TaskAnimation> GetAnimation(WorldCharacter& character, bool instant) const;

protected:
    int StartOrder() const override { return -2; }
    void OnStart() override;

private:
    const Served* Find(const std::string& character) const;
    Vec3 GetMovePosition() const;
    Vec3 GetMoveRotation() const;
    double lastPlayedTime = 0;
    Ref<WorldCharacter> occupant;
};

}
