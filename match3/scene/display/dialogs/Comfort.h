#pragma once

#include "platform/SceneObject.h"
#include "platform/Tween.h"

#include <array>

namespace ORVO {

class Character;
class Image;
class Label;

}

namespace ORVO::Match3 {

class LevelInternal;

// Beside the dialog that leads to another try: the life that the last one cost breaks where it can be seen,
// and Nora has a kind word about this very level.
class Comfort : public Component {
public:
    static Comfort& Build(SceneObject& dialog);

    Ref<ORVO::Character> Character;
    Ref<SceneObject> Balloon, Heart;
    Ref<Label> Words, LivesText;

    void Show(LevelInternal& board, int livesLost);

private:
    void FitBesideDialog();
    void BreakHeart();

    std::array<Ref<Image>, 2> halves;
    Sequence story;
};

}
