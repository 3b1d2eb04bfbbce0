#pragma once

#include "platform/SceneObject.h"
#include "platform/Tween.h"

#include <string>

namespace ORVO {

class Image;
class Label;
class Localiser;
struct Sprite;

// Fades from one full-screen picture into another, with a caption: "later that day".
class SceneTransition : public Component {
public:
    static Ref<SceneTransition> Instance;

    Ref<Image> StartingImage, EndImage;
    Ref<Label> Text;
    Ref<Localiser> TextLocalizer;

    void ShowTransition(const Sprite* startSprite, const Sprite* endSprite, const std::string& term,
                        float fadeInTime, float crossFadeTime);
    void HideTransition(float fadeOutTime);

    static SceneTransition& Build(SceneObject& canvas);

private:
    Sequence fade;
};

}
