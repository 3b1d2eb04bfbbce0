#pragma once

#include "kit/dialogs/Dialog.h"
#include "platform/Tween.h"

namespace ORVO {

class AnimatedCurvedText;
class Company;
class Localiser;
class ParticleSystem;

// All levels are won: everybody who has come to live here is there. It comes by itself once, when the last
// one has been won, and whenever somebody wants to play on. The house stays open. Whoever goes on with the
// story first isn't interrupted: then it comes with the next visit.
class EndGameDialog : public Dialog {
public:
    bool OpenDialog() override;
    bool OpenUnlessSeen();
    bool CloseDialog() override;
    void GoBack() override;

    static EndGameDialog& Build(SceneObject& canvas);

protected:
    void OnUpdate() override;

private:
    void BuildPeople();

    Ref<SceneObject> people, kittens, cup, balloon; // from behind
    Ref<Company> company;                           // comes when it is needed
    Ref<ParticleSystem> confetti, sparks;
    Ref<Localiser> remark;
    Ref<AnimatedCurvedText> title;
    Sequence coming;
    double nextConfetti = 0; // in game time
    bool storyGoesOn = false;
};

}
