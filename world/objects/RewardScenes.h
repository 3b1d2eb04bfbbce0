#pragma once

#include "platform/SceneObject.h"
#include "player/Resource.h"

#include <functional>
#include <string>

namespace ORVO {

class Animator;
class Button;
class Dialog;
class Localiser;

// Scenes that can be won: a preview of them, with a button that ends it, and then the scenes themselves.
class RewardScenes : public Component {
public:
    static Ref<RewardScenes> Instance;

    Ref<Button> CancelButton;
    Ref<Localiser> Message;
    Ref<Animator> Vignette;
    void ShowCancelButton(const std::string& term);
    void HideCancelButton();
    void OnCancelClick();

    // Of what is still to be won. The dialog makes room for it, and is there again afterwards.
    void Preview(const std::string& id, Dialog& dialog);
    void Play(Resources rewards, std::function<void()> done); // one after the other
    bool PlayInterrupted();                                   // that were won; false when there are none
    void PlayBought();                                        // at the last chance

protected:
    int CreateOrder() const override { return -3; }
    void OnCreate() override { Instance = this; }
    void OnStart() override;
};

}
