#include "game/WelcomeScreen.h"

#include "game/ContentDownload.h"
#include "game/Startup.h"
#include "game/TrackingDialog.h"
#include "kit/SceneChange.h"
#include "kit/audio/AudioManager.h"
#include "kit/currency/CurrencyUI.h"
#include "kit/dialogs/Dialogs.h"
#include "kit/dialogs/NameInputDialog.h"
#include "kit/dialogs/TermsDialog.h"
#include "platform/Engine.h"
#include "platform/Interface.h"
#include "platform/Tween.h"
#include "platform/services/Adverts.h"
#include "platform/services/Analytics.h"
#include "platform/services/Device.h"
#include "platform/services/GameBackend.h"
#include "platform/services/SocialNetwork.h"
#include "session/BackendSession.h"
#include "session/CurrentTitle.h"
#include "session/GameVersion.h"
#include "session/Player.h"
#include "session/services/FriendRequestManager.h"
#include "session/services/GameAnalytics.h"
#include "session/services/PushService.h"
#include "session/services/SignInWithAppleManager.h"
#include "session/services/SocialLogin.h"
#include "session/services/Support.h"

namespace ORVO {

namespace {

constexpr float FullBar = 470;
bool isFirstLoad = true; // of the process

}

void WelcomeScreen::OnCreate() {
    ButtonsGroup->SetActive(false);
    Startup::Initialize(true);
}

void WelcomeScreen::OnStart() {
    FadeInPanel->SetActive(isFirstLoad);
    if (isFirstLoad)
        FadeTo(*FadeInPanel->Get<Image>(), 0, 0.6).Then(*this, [this] { FadeInPanel->SetActive(false); });
    isFirstLoad = false;
    Engine::SetTargetFrameRate(60);
    if (AudioManager::Instance) {
        AudioManager::Instance->MuteEffects(!Player::GetSettings().SoundOn);
        AudioManager::Instance->MuteMusic(!Player::GetSettings().MusicOn);
    }
    if (CurrencyUI::Instance)
        CurrencyUI::Instance->Hide(false);
    ButtonsGroup->SetActive(false);
    CheckPrivacyPolicy();
}

void WelcomeScreen::CheckPrivacyPolicy() {
    if (!Player::GetLocalSaveData().AcceptedPrivacyPolicy) {
        constexpr double firstLook = 1.5; // at the house
        After(*this, firstLook, [this] {
            if (!acceptedPrivacyPolicy)
                PolicyDialog->OpenDialog();
        });
        return;
    }
    acceptedPrivacyPolicy = true;
    AskAboutTracking();
}

void WelcomeScreen::AcceptPrivacyPolicy() {
    if (acceptedPrivacyPolicy)
        return;
    PolicyDialog->CloseDialog();
    Player::GetLocalSaveData().AcceptedPrivacyPolicy = true;
    Player::SaveLocalData();
    Player::Instance.SendNewPlayerEvent();
    acceptedPrivacyPolicy = true;
    AskAboutTracking();
}

// In the game's own words first, where the device will ask.
void WelcomeScreen::AskAboutTracking() {
    auto ask = [this] {
        Device::Get().AdvertisingId(this, [this](const std::string& id) {
            Player::Instance.advertisingId = id;
            TrackingDialog->CloseDialog();
        });
    };
    if (!Device::Get().AsksAboutTracking()) {
        ask();
        return InitializeGame();
    }
    TrackingDialog->Hidden = ask;
    TrackingDialog->OnDialogClosedAction = [this] { InitializeGame(); };
    TrackingDialog->OpenDialog();
}

void WelcomeScreen::OpenPrivacyPolicy() { Dialogs::Open<TermsDialog>(); }

void WelcomeScreen::InitializeGame() {
    CrashReporter::Get().Log("Welcome Screen Loading Start");
    Startup::Instance->InitializeGame();
    GameAnalytics::TrackCustomEvent("app_loading", false);
    Support::Initialize();
    Adverts::Get().SetConsent(true);
    LoadingBar->SetActive(true);
    loadingBarSteps += 5;
    if (!GameBackend::Get().IsLoggedIn() || BackendSession::ForceNewLogin)
        ++loadingBarSteps;
    Adverts::Get().Initialise(this, [] {});
    if (SocialNetwork::Get().IsInitialised())
        ConnectToBackend();
    else {
        ++loadingBarSteps;
        SocialLogin::Initialize([self = Ref(*this), this] {
            if (!self)
                return;
            if (SocialNetwork::Get().IsInitialised())
                SocialNetwork::Get().LogActivation();
            ConnectToBackend();
            CompleteStep();
        });
    }
    CompleteStep();
}

void WelcomeScreen::ConnectToBackend() {
    BackendSession::Synced = false; // what an earlier screen asked for may just have come
    BackendSession::OnDataSynced.Add(*this, &WelcomeScreen::OnDataSynced);
    if (GameBackend::Get().IsLoggedIn() && !BackendSession::ForceNewLogin) {
        BackendSession::SyncAllData();
        return;
    }
    BackendSession::OnLogin.Add(*this, &WelcomeScreen::OnConnected);
    BackendSession::Login(2);
}

void WelcomeScreen::OnConnected() {
    PushService::SyncData();
    CompleteStep();
}

void WelcomeScreen::OnDataSynced() {
    bool newEnough = IsNewEnoughVersion(Device::Get().Version(), CurrentTitle().Globals.MinGameVersion);
    if (newEnough && Player::Instance.CurrentChapterNotInGame) {
        GameAnalytics::TrackCustomEvent("chapter_missing", false);
        newEnough = false;
    }
    if (!newEnough) {
        UpdateDialog->OpenDialog();
        LoadingBar->SetActive(false);
        return;
    }
    CompleteStep();
    CompleteStep();
    ContentDownload->Run([this] {
        GetTitleNews();
        CompleteStep();
    });
}

void WelcomeScreen::OnUpdateClick() { InvitationLinks::OpenStore(); }

void WelcomeScreen::GetTitleNews() {
    BackendSession::LoadTitleNews(*this, [this] {
        CompleteStep();
        BadNameCheck();
    });
}

void WelcomeScreen::BadNameCheck() {
    std::string name = Player::Instance.GetPlayerName().value_or("");
    if (!BadWords::Get().HasBadWord(name)) {
        CompleteStep();
        return;
    }
    NameInputDialog->OnDialogClosedAction = [this] { CompleteStep(); };
    NameInputDialog->OpenDialog();
    GameAnalytics::TrackCustomEvent("bad_name", {{"name", name}}, false);
}

void WelcomeScreen::CompleteStep() {
    const bool isLast = ++loadingBarStepsCompleted >= loadingBarSteps;
    float width = FullBar / float(loadingBarSteps) * float(loadingBarStepsCompleted);
    SizeTo(*LoadingBarMask, {width, LoadingBarMask->Size().Y}, 0.2)
        .With(Ease::InOutSine)
        .Then(*this, [this, isLast] {
            if (isLast)
                OnLoadBarFilled();
        });
}

void WelcomeScreen::OnLoadBarFilled() {
    if (ButtonsGroup->IsActive())
        return;
    CrashReporter::Get().Log("Welcome Screen Loading Finished");
    if (AudioManager::Instance)
        AudioManager::Instance->PlayThemeMusic(1);
    Start(LoadingComplete());
    GameAnalytics::TrackCustomEvent("app_loading_complete", true);
}

Routine WelcomeScreen::LoadingComplete() {
    co_await Seconds(0.2);
    LoadingBar->SetActive(false);
    ButtonsGroup->SetActive(true);
    SocialButton->SetActive(!SocialLogin::IsLoggedIn());
    SignInWithAppleButton->SetActive(SignInWithAppleManager::IsAvailable() &&
                                     !SignInWithAppleManager::IsConnected());
}

void WelcomeScreen::OnPlayClick() {
    if (lockInput)
        return;
    AudioManager::Play(OnPlayClickAudio);
    lockInput = true;
    SceneChange::Instance->LoadScene("World Environment", true);
}

void WelcomeScreen::OnSocialClick() {
    if (lockInput)
        return;
    SocialButton->SetActive(false); // whoever presses twice is asked once
    SocialLogin::Connect([self = Ref(*this)] {
        if (self)
            self->SocialButton->SetActive(!SocialLogin::IsLoggedIn());
    });
}

void WelcomeScreen::OnSignInWithAppleClick() {
    if (lockInput)
        return;
    SignInWithAppleButton->SetActive(false);
    SignInWithAppleManager::Connect([self = Ref(*this)] {
        if (self)
            self->SignInWithAppleButton->SetActive(!SignInWithAppleManager::IsConnected());
    });
}

void WelcomeScreen::OnDisable() {
    BackendSession::OnLogin.Remove(*this);
    BackendSession::OnDataSynced.Remove(*this);
}

}
