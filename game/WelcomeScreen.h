#pragma once

#include "platform/SceneObject.h"

#include <string>

namespace ORVO {

class ContentDownload;
class Dialog;
class NameInputDialog;
class TrackingDialog;
class UiRect;
struct AudioAsset;

// The start screen: the first thing a player sees, and where every re-sync returns to. It holds the player
// at the privacy gate, then starts up behind a loading bar that grows a step with each finished task, and
// ends at the Play button.
class WelcomeScreen : public Component {
public:
    Ref<SceneObject> FadeInPanel;
    Ref<SceneObject> LoadingBar;
    Ref<UiRect> LoadingBarMask;
    Ref<SceneObject> ButtonsGroup;
    Ref<SceneObject> SocialButton, SignInWithAppleButton;
    Ref<Dialog> UpdateDialog, PolicyDialog;
    Ref<ORVO::NameInputDialog> NameInputDialog;
    Ref<ORVO::TrackingDialog> TrackingDialog;
    Ref<ORVO::ContentDownload> ContentDownload;
    AudioAsset* OnPlayClickAudio = nullptr;

    void AcceptPrivacyPolicy();
    void OpenPrivacyPolicy();
    void OnPlayClick();
    void OnSocialClick();
    void OnSignInWithAppleClick();
    void OnUpdateClick();

protected:
    void OnCreate() override;
    void OnStart() override;
    void OnDisable() override;

private:
    void CheckPrivacyPolicy();
    void AskAboutTracking();
    void InitializeGame();
    void ConnectToBackend();
    void OnConnected();
    void OnDataSynced();
    void GetTitleNews();
    void BadNameCheck();
    void CompleteStep();
    void OnLoadBarFilled();
    Routine LoadingComplete();

    int loadingBarSteps = 1;
    int loadingBarStepsCompleted = 0;
    bool lockInput = false;
    bool acceptedPrivacyPolicy = false;
};

}
