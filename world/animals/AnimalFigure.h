#pragma once

#include "platform/SceneObject.h"

#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace ORVO {

class Animator;
class AnimatorController;
class AudioSource;
class Walker;
struct Outline;

// How a kind of animal is put together and moves: cut out at its joints like the people, and drawn from the
// side. assets/world/animals.txt has them all.
struct AnimalDrawing {
    std::string Name;
    std::shared_ptr<const Outline> Source;
    std::shared_ptr<const AnimatorController> Moves;
    std::vector<std::string> Hidden; // parts that show only in some of its moves
    float Stride = 0;                // how far it comes with one round of "walks"
    std::string Shadow;              // "": it has none of its own

    static AnimalDrawing Read(const Outline& figure, float stride,
                              const std::string& shadow); // an `Error` names what can't be read
    bool Does(std::string_view move) const;
    static bool IsMove(const Outline& line); // of a figure; the others are its joints
};

// An animal as the player sees it. Its feet keep step with the way that it goes, and it turns like a card
// when it goes the other way.
class AnimalFigure : public Component {
public:
    void SetMove(std::string_view move, bool on); // one that goes on: "sits"
    void React();                                 // somebody has touched it
    float ReactionLength() const;
    void PopUp(); // out of its hole

    static AnimalFigure& Build(SceneObject& animal, const AnimalDrawing& drawing);

protected:
    void OnStart() override;
    void OnUpdate() override;
    void OnLateUpdate() override;
    void ListClipEvents(ClipEvents& events) override;

private:
    Ref<Animator> animator;
    Ref<Walker> walker; // none: it stays where it is
    Ref<AudioSource> voice;
    float stride = 0;
    float side = 1; // 1: it looks to the right
    bool left = false;
};

}
