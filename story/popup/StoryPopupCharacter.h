#pragma once

#include "platform/Tween.h"
#include "story/people/Character.h"

namespace ORVO {

class Image;
class Label;
class StoryPopupNameTag;
struct StoryPopupScene;

enum class StoryPopupCharacterSide { Left, Right, Center };
enum class StoryPopupCharacterEntranceSide { Left, Right };

// Somebody on the stage of the story.
class StoryPopupCharacter : public Character {
public:
    std::string InternalName;
    Ref<SceneObject> ModelTransform; // the figure, which looks to the middle of the stage
    Ref<StoryPopupNameTag> NameTag;
    bool OnStage = false;
    StoryPopupCharacterEntranceSide EntranceSide = StoryPopupCharacterEntranceSide::Left;

    StoryPopupCharacterSide CurrentSide() const { return currentSide; }
    void SetCurrentSide(StoryPopupCharacterSide side);
    // One sees where they go. Whoever comes to stay turns to us on the last of the way.
    void WalkTo(Vec3 place, float duration, bool stays);

private:
    void Look(View from, float side = 0); // 0: to the middle of the stage
    StoryPopupCharacterSide currentSide = StoryPopupCharacterSide::Left;
    Tween turning;
};

// The name that pops up over the balloon while somebody speaks, with a tip towards them.
class StoryPopupNameTag : public Component {
public:
    Ref<Label> NameTag;
    Ref<Image> NameTagBackground, Line, BalloonTip;
    std::string InternalCharacterName;

    void SetSceneTheme(const StoryPopupScene& scene);
    void Show();
    void Hide();
    void SetSide(StoryPopupCharacterSide side, const StoryPopupCharacter& character);

private:
    StoryPopupCharacterSide currentSide = StoryPopupCharacterSide::Left;
    bool visible = false;
    Sequence slide;
};

}
