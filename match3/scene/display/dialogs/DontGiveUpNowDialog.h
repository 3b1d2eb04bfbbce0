#pragma once

#include "kit/dialogs/Dialog.h"

namespace ORVO {

class Character;
class Image;
class Label;
class LevelStartRewardSet;
class Localiser;
class UiRect;

}

namespace ORVO::Match3 {

// The last word before the player gives up a level: what that would cost in the running events. With nothing
// to lose it quits at once.
class DontGiveUpNowDialog : public Dialog {
public:
    static DontGiveUpNowDialog& Build(SceneObject& canvas);

    Ref<ORVO::Character> Character; // would rather stay
    Ref<Localiser> Message;
    Ref<Image> Picture; // of what is at stake
    Ref<Label> Points;
    Ref<LevelStartRewardSet> StreakRewards;
    Ref<SceneObject> StarPassMedals; // what a win brings now, and at the next try
    Ref<SceneObject> NextMedal, Arrow;
    Ref<Label> MedalPoints, NextMedalPoints;

    void Warn();

private:
    void FindPlace();
    Ref<UiRect> panel;
    Ref<SceneObject> person;
    bool ShowWhatIsAtStake();
    void ShowStarPass();
    void Show(const char* message, const char* picture, const std::string& points = "");
};

}
