#pragma once

#include "platform/Math.h"
#include "platform/SceneObject.h"

#include <string>
#include <vector>

namespace ORVO {

class Animator;
class Drawable;
class Image;
class Localiser;
class SpriteMask;
class UiRect;

// The little arrow in the corner of a balloon that waits for a tap.
Image& AddContinueArrow(SceneObject& balloon, Vec2 fromCorner);

// What all tutorials guide the player with: they dim the screen, cut holes over what matters, speak in a
// bubble, and point with an arrow or a hand.
class TutorialLayer : public Component {
public:
    Ref<Image> Overlay;
    Ref<SpriteMask> CircleMask, PowerUpButtonMask;
    Ref<UiRect> TextDialog;
    Ref<Localiser> TutorialTextLocalizer;
    Ref<Image> TutorialImage;
    Ref<SceneObject> HintArrow, ContinueArrow;
    Ref<UiRect> HandRectTransform;
    Ref<Animator> HandAnimator;

    void BuildParts(); // below its own object, all of them hidden
    SpriteMask& AddMask(const char* name, const char* picture);

    // By which the player is known to have answered a lesson, whose words these are.
    static std::string TagOf(const std::string& textId);

    void ShowTextDialog(const std::string& textId, Vec2 position);
    void ShowImage(const char* sprite);                   // of what the words are about, beside them
    void ShowHintArrow(Vec3 position, float degrees = 0); // its tip is there, and it comes from above
    void ShowHintArrow(const SceneObject& button);
    // Another shape of the window moves bars and boards: the part stays with what it is about.
    void KeepWith(SceneObject& part, SceneObject& shown);
    void LetGo(const SceneObject& part);
    bool IsBeingRead() const; // for whom the game that plays itself waits
    // Words along the upper or the lower edge take so much of the screen's height. 1: at the upper one,
    // -1: at the lower one, 0: there are none.
    static constexpr float Strip = 250, InStrip = 122; // units of the canvas; a bubble's middle is there
    int WordsAtEdge() const;

protected:
    void OnCreate() override;
    void OnLateUpdate() override;
    void FadeBubble(float alpha, double seconds);

    float overlayAlpha = 0.7f; // as it was built

private:
    struct Companion {
        Ref<SceneObject> Part, Shown;
        Vec3 Away;      // from what is shown
        float Unit = 1; // of the canvas, when that was measured
    };
    std::vector<Companion> companions;
    Vec2 window;                   // its size in the last frame
    Vec3 eye;                      // where the camera was then
    int framesToMove = 0;          // since it has changed
    std::vector<Drawable*> bubble; // its pictures and its text
    double shownSince = -10;
};

}
