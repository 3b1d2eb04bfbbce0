/*
 * Moves and dresses a figure that has been put together elsewhere. Body and face each have an
 * animator with two states that take turns, so that a new clip blends with the one before, and a
 * third slot for what follows. Props are copied into sockets and kept in a list by socket and
 * name. View, outfit and light are only remembered as values; ShowParts brings them onto the
 * joints, so whoever changes one of them has to call it.
 */
#include "story/people/Character.h"

#include "platform/Animator.h"
#include "platform/Drawing.h"
#include "platform/Engine.h"
#include "platform/Scenes.h"
#include "platform/Tween.h"
#include "story/people/Gestures.h"

#include <algorithm>
#include <utility>

namespace ORVO {

void Character::OnCreate() {
    // An animator that has a controller already keeps it. The others need one before anything is
    // played, since PlayInTurn does nothing without.
    for (const auto& animator : {BodyAnimator, FaceAnimator})
        if (animator && !animator->Controller())
            animator->Use(Gestures::Controller());
    SetDefaultAnimations();
    SetDefaultProps();
    PlayDefaultAnimations();
}

// --- Acting ---

void Character::SetDefaultAnimations() {
    for (const char* clip : {"Anim1", "Anim2", "Afterwards"}) {
        if (BodyAnimator && DefaultBodyAnimation)
            BodyAnimator->ReplaceClip(clip, Gestures::Own(Figure, DefaultBodyAnimation));
        if (FaceAnimator && DefaultFaceAnimation)
            FaceAnimator->ReplaceClip(clip, DefaultFaceAnimation);
    }
}

void Character::PlayDefaultAnimations() {
    if (DefaultBodyAnimation)
        PlayBodyAnimation(DefaultBodyAnimation, 0);
    if (DefaultFaceAnimation)
        PlayFaceAnimation(DefaultFaceAnimation, 0);
}

// The new clip goes into the state that isn't playing, so that the animator can blend into it.
static void PlayInTurn(Animator* animator, bool& second, const ClipPointer& clip,
                       const ClipPointer& afterwards, float crossFadeTime, const std::string& figure) {
    if (!animator || !animator->Controller() || !clip)
        return;
    // With second false the clip goes into "Anim2" and the state "Animation2", and the flag turns
    // true; the next call takes "Anim1" and "Animation1".
    const char* state = second ? "Animation1" : "Animation2";
    animator->ReplaceClip(second ? "Anim1" : "Anim2", Gestures::Own(figure, clip));
    animator->CrossFade(state, crossFadeTime);
    if (afterwards) {
        animator->CrossFade(state, crossFadeTime); // from this very pose: its clip may be the one that goes
        animator->ReplaceClip("Afterwards", Gestures::Own(figure, afterwards));
    }
    animator->SetBool("SecondAnim", second);
    second = !second;
}

void Character::PlayBodyAnimation(ClipPointer clip, float crossFadeTime) {
    ClipPointer afterwards = clip ? Gestures::Afterwards(*clip) : nullptr;
    // Asks about the clip before, so it has to stand above the line that replaces bodyAnimation.
    // The default then takes the slot "Afterwards", which would otherwise keep its old clip.
    if (!afterwards && bodyAnimation && Gestures::IsWork(*bodyAnimation)) // that is over
        afterwards = DefaultBodyAnimation;
    bodyAnimation = std::move(clip);
    PlayInTurn(BodyAnimator.Get(), secondBodyAnimation, bodyAnimation, afterwards, crossFadeTime, Figure);
}

void Character::PlayFaceAnimation(ClipPointer clip, float crossFadeTime) {
    PlayInTurn(FaceAnimator.Get(), secondFaceAnimation, clip, clip ? Gestures::Afterwards(*clip) : nullptr,
               crossFadeTime, Figure);
}

// Pupils have that much room beside them, in units of the figure.
static constexpr float Aside = 0.04f;

void Character::LookAt(const SceneObject* who) {
    if (!Gaze)
        return;
    // Only the sign counts: somebody at X 2 and somebody at X 200 both move the pupils to 0.04.
    float side = who ? Gaze->Parent()->WorldToLocal(who->Position()).X : 0;
    MoveLocalXTo(*Gaze, side > 0 ? Aside : side < 0 ? -Aside : 0, 0.2);
}

// --- Props ---

void Character::AddProp(const std::string& socketName, const Template& prop, const std::string& name) {
    for (const PropSocket& socket : PropSockets)
        if (socket.Name == socketName && socket.Socket) {
            SceneObject& object = prop.Copy(socket.Socket.Get());
            const auto* hand = socket.Socket->GetInParents<SpriteRenderer>();
            for (SpriteRenderer* part : object.GetAllInChildren<SpriteRenderer>()) {
                part->Tint = light;
                // Figures::PutInOrder numbers the parts in twos, so a prop on a part at 6 gets 7,
                // between it and the part at 8.
                part->Order = hand ? hand->Order + 1 : 0;
            }
            props.push_back({socketName, name, object});
            return;
        }
    Log::Write(socketName + " not found!");
}

template<class Act> void Character::EachProp(const std::string& socket, const std::string& name, Act act) {
    for (Prop& prop : props)
        if (prop.Socket == socket && (name.empty() || prop.Name == name))
            act(prop);
}

void Character::RemoveProp(const std::string& socket, const std::string& name) {
    EachProp(socket, name, [](Prop& prop) {
        if (prop.Object)
            prop.Object->Destroy();
        prop.Object = nullptr;
    });
    // Goes through the props of all sockets, so an entry elsewhere whose Object is empty is
    // dropped too.
    std::erase_if(props, [](const Prop& prop) { return !prop.Object; });
}

void Character::AnimateProp(const std::string& socket, const std::string& trigger, const std::string& name) {
    EachProp(socket, name, [&](Prop& prop) {
        Animator* animator = prop.Object ? prop.Object->GetInChildren<Animator>() : nullptr;
        if (animator)
            animator->SetTrigger(trigger);
        else
            Log::Error("Can't find animator for " + socket);
    });
}

// The default props are destroyed as well and come back as fresh copies.
void Character::ClearProps() {
    for (Prop& prop : props)
        if (prop.Object)
            prop.Object->Destroy();
    props.clear();
    SetDefaultProps();
}

void Character::SetDefaultProps() {
    for (const PropSocket& socket : PropSockets)
        if (socket.DefaultProp)
            AddProp(socket.Name, *socket.DefaultProp, "default");
}

// --- What one sees of them ---

void Character::ChangeOutfit(const std::string& name) {
    auto found = std::find(Outfits.begin(), Outfits.end(), name);
    if (found == Outfits.end())
        return;
    // An index into the Pictures of each look, which therefore must be as long as Outfits. An
    // unknown name leaves the clothes as they are.
    outfit = std::size_t(found - Outfits.begin());
    ShowParts();
}

void Character::Turn(View to) {
    if (std::exchange(view, to) != to)
        ShowParts();
}

void Character::SetLight(Color color) {
    light = color;
    for (SpriteRenderer* part : Object().GetAllInChildren<SpriteRenderer>())
        part->Tint = light;
    // The loop has put the plain light on the far limbs too; this gives them their shade back.
    ShowParts();
}

void Character::ShowParts() {
    const Color shade = Color::Hex(0xd6d0e0) * light;
    for (const Part& part : Parts) {
        const Part::Look& look = part.Looks[std::size_t(view)];
        part.Joint->SetLocalPosition(look.Place);
        if (auto* picture = part.Joint->Get<SpriteRenderer>()) {
            picture->Picture = look.Pictures[outfit];
            picture->Tint = look.Shaded ? shade : light;
        }
        // Reaches what hangs below as well, so a part nested in a hidden one must be marked hidden
        // itself, or its own turn in the outer loop would show it again. Tailor::Measure hands the
        // mark down for that.
        for (SpriteRenderer* below : part.Joint->GetAllInChildren<SpriteRenderer>())
            below->SetEnabled(!look.Hidden);
    }
}

}
