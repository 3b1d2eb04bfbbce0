#pragma once

#include "platform/SceneObject.h"

#include <array>
#include <memory>
#include <string>
#include <vector>

namespace ORVO {

class Animator;
class Clip;
class SpriteRenderer;
class Template;
struct Sprite;

using ClipPointer = std::shared_ptr<const Clip>;

// Anybody of the story, on its stage and in the world: a cut-out figure (see Figures.h) with a body and a
// face, each of which goes over from one clip into the next. What they can do and look like is in Gestures.h.
class Character : public Component {
public:
    std::string Figure;                       // of figures.txt
    Ref<Animator> BodyAnimator, FaceAnimator; // may be absent
    Ref<SceneObject> Gaze;                    // holds the pupils
    ClipPointer DefaultBodyAnimation, DefaultFaceAnimation;

    struct PropSocket {
        std::string Name; // "right hand"
        Ref<SceneObject> Socket;
        const Template* DefaultProp = nullptr;
    };
    std::vector<PropSocket> PropSockets;

    // From where one sees somebody; `Ahead` they walk towards us. To the left they look as in a mirror.
    enum class View { Front, Ahead, Side, HalfBehind, Behind };
    static constexpr int Views = 5;
    std::vector<std::string> Outfits; // by name; they come in the first
    // A joint that looks different from another side or in other clothes.
    struct Part {
        struct Look {
            Vec3 Place;                          // from the joint above
            std::vector<const Sprite*> Pictures; // in each outfit; may be none
            bool Shaded = false;                 // the far one of two
            bool Hidden = false;                 // with all that hangs on it
        };
        Ref<SceneObject> Joint;
        std::array<Look, Views> Looks;
    };
    std::vector<Part> Parts;

    void SetDefaultAnimations(); // what plays when nothing else does
    void PlayDefaultAnimations();
    void PlayBodyAnimation(ClipPointer clip, float crossFadeTime);
    void PlayFaceAnimation(ClipPointer clip, float crossFadeTime);
    const ClipPointer& BodyAnimation() const { return bodyAnimation; } // the last that was begun
    void LookAt(const SceneObject* who);                               // none: ahead

    // Without a name all props of the socket are meant.
    void AddProp(const std::string& socket, const Template& prop, const std::string& name);
    void RemoveProp(const std::string& socket, const std::string& name);
    void AnimateProp(const std::string& socket, const std::string& trigger, const std::string& name);
    void ClearProps(); // only what they always have stays
    void SetDefaultProps();
    void ChangeOutfit(const std::string& name);
    void Turn(View view);
    void SetLight(Color color); // on them and all that they hold
    View SeenFrom() const { return view; }

protected:
    void OnCreate() override;

private:
    struct Prop {
        std::string Socket, Name;
        Ref<SceneObject> Object;
    };
    template<class Act> void EachProp(const std::string& socket, const std::string& name, Act act);
    void ShowParts();
    std::vector<Prop> props;
    View view = View::Front;
    std::size_t outfit = 0;
    Color light;
    ClipPointer bodyAnimation;
    // Which of its two states each animator goes into next.
    bool secondBodyAnimation = false, secondFaceAnimation = false;
};

}
