#pragma once

#include "kit/dialogs/Dialog.h"
#include "platform/Tween.h"
#include "player/Resource.h"

#include <array>

namespace ORVO {

class Character;
class Image;
class Label;
class ParameterHolder;
class ParticleSystem;
class ResourceItemUI;
class RewardsPresent;

// The end of the leaderboard, before its prize. The first three are handed a cup, with light, confetti and
// cheers. Everybody else gets a rosette and a friendly wave, and isn't kept long.
class LeaderboardCupDialog : public Dialog {
public:
    static LeaderboardCupDialog& Build(SceneObject& canvas);
    static constexpr int Cups = 3;
    static void Congratulate(Character& who, int position); // as gladly as the place is good

    Ref<Image> Cup;
    Ref<Label> PlaceText; // on the rosette
    Ref<ParameterHolder> Title;
    Ref<SceneObject> Rays, Thanks;
    Ref<ParticleSystem> Confetti;
    std::array<Ref<Character>, 2> Friends; // the second comes for a cup
    Ref<RewardsPresent> Present;           // for the places that win one
    Ref<ResourceItemUI> SingleRewardItem;  // for the others

    void Celebrate(int position, const Resources& prize); // the first is 0
    void GoOn();                                          // to the prize
    void GoBack() override { GoOn(); }

private:
    Resources prize;
    int position = 0;
    Sequence party;
};

}
