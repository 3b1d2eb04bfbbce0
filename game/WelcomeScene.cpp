#include "game/AutoPlayer.h"
#include "game/Game.h"
#include "game/WelcomeScreen.h"
#include "kit/Kit.h"
#include "kit/audio/AudioManager.h"
#include "kit/dialogs/LeaveGameDialog.h"
#include "kit/dialogs/NameInputDialog.h"
#include "platform/Scenes.h"

namespace ORVO {

namespace {

Dialog& PrivacyDialog(SceneObject& canvas, WelcomeScreen& screen) {
    auto& dialog = UI::Fill(canvas, "PolicyDialog").Add<Dialog>();
    dialog.ClosedByBackKey = false;
    SceneObject& panel = UI::DialogPanel(dialog, "DIALOGS/PRIVACY/TITLE", {980, 640}, false);
    UI::Text(panel, "DIALOGS/PRIVACY/CONTENT", {0, 70}, {780, 220});
    UI::GreenButton(panel, "DIALOGS/PRIVACY/ACCEPT", {0, -110}, {420, 150})
        .Clicked.Add(screen, &WelcomeScreen::AcceptPrivacyPolicy);
    UI::KitButton& terms = UI::HiddenButton(panel, {0, -225}, {460, 60});
    UI::Text(terms.Object(), "DIALOGS/PRIVACY/TERMS", {0, 0}, {460, 60}, UI::Small);
    terms.Clicked.Add(screen, &WelcomeScreen::OpenPrivacyPolicy);
    dialog.Object().SetActive(false);
    return dialog;
}

Dialog& UpdatePrompt(SceneObject& canvas, WelcomeScreen& screen) {
    auto& dialog = UI::Fill(canvas, "UpdateDialog").Add<Dialog>();
    dialog.ClosedByBackKey = false;
    SceneObject& panel = UI::DialogPanel(dialog, "DIALOGS/UPDATE/TITLE", {940, 560}, false);
    UI::Text(panel, "DIALOGS/UPDATE/CONTENT", {0, 50}, {760, 200});
    UI::GreenButton(panel, "DIALOGS/UPDATE/BUTTON", {0, -150})
        .Clicked.Add(screen, &WelcomeScreen::OnUpdateClick);
    dialog.Object().SetActive(false);
    return dialog;
}

void BuildLoadingBar(SceneObject& canvas, WelcomeScreen& screen) {
    SceneObject& bar = UI::Area(canvas, "LoadingBar", UI::Bottom(0, 130), {500, 60});
    Image& back = bar.Add<Image>();
    back.Picture = Sprites::Get("ui/bar");
    back.Shape = Image::Mode::Sliced;
    SceneObject& mask = bar.AddChild("Mask");
    mask.Add<UiRect>().Hang({0, 0.5f}, {0, 0.5f}, {15, 0}, {0, 40});
    mask.Add<RectMask>();
    SceneObject& fill = mask.AddChild("Fill");
    fill.Add<UiRect>().Hang({0, 0.5f}, {0, 0.5f}, {0, 0}, {470, 36});
    Image& colour = fill.Add<Image>();
    colour.Picture = Sprites::Get("ui/bar-fill");
    colour.Shape = Image::Mode::Sliced;
    UI::BrightText(bar, "WELCOME/LOADING", {0, 62}, {400, 50}, 38);
    screen.LoadingBar = bar;
    screen.LoadingBarMask = mask.Rect();
    bar.SetActive(false);
}

void BuildButtons(SceneObject& canvas, WelcomeScreen& screen) {
    SceneObject& group = UI::Area(canvas, "ButtonsGroup", UI::Bottom(0, 60), {1200, 260});
    UI::GreenButton(group, "WELCOME/PLAY", {0, 40}, {460, 170})
        .Clicked.Add(screen, &WelcomeScreen::OnPlayClick);
    UI::KitButton& connect = UI::OrangeButton(group, "WELCOME/CONNECT", {-470, 20}, {340, 130});
    connect.Clicked.Add(screen, &WelcomeScreen::OnFacebookClick);
    UI::KitButton& apple = UI::OrangeButton(group, "WELCOME/APPLE", {470, 20}, {340, 130});
    apple.Clicked.Add(screen, &WelcomeScreen::OnSignInWithAppleClick);
    screen.ButtonsGroup = group;
    screen.FacebookButton = connect.Object();
    screen.SignInWithAppleButton = apple.Object();
}

void BuildWelcome() {
    SceneObject& eye = Scenes::AddRoot("Main Camera");
    eye.SetPosition({0, 0, -10});
    eye.Add<Camera>();
    eye.Add<AudioListener>();
    AudioManager::Build();

    SceneObject& canvas = Scenes::AddRoot("Canvas");
    canvas.Add<UiRect>();
    canvas.Add<Canvas>();
    auto& screen = canvas.Add<WelcomeScreen>();
    screen.OnPlayClickAudio = AudioAsset::Get("ui/play");

    Image& background = UI::Picture(canvas, "start/background", {0, 0}, {2560, 1440});
    background.TakesHits = false;
    SceneObject& sign = UI::Area(canvas, "Sign", UI::Top(0, 60), {1000, 420});
    UI::Picture(sign, "start/sign", {0, 0}, {1000, 420});
    UI::BrightText(sign, "WELCOME/TITLE", {0, -6}, {720, 200}, 104);

    BuildLoadingBar(canvas, screen);
    BuildButtons(canvas, screen);
    screen.PolicyDialog = PrivacyDialog(canvas, screen);
    screen.UpdateDialog = UpdatePrompt(canvas, screen);
    screen.NameInputDialog = NameInputDialog::Build(canvas);
    LeaveGameDialog::Build(canvas);

    SceneObject& curtain = UI::Fill(canvas, "FadeInPanel");
    curtain.Add<Image>().Tint = Color::Hex(0x1B2A41);
    screen.FadeInPanel = curtain;
}

}

void RegisterAppScenes() {
    Scenes::Register("Welcome", BuildWelcome);
    AutoPlayer::Add("", [] {
        return AutoPlayer::TapButton("DIALOGS/CONNECTION_ERROR/BUTTON") ||
               AutoPlayer::TapButton("DIALOGS/LEAVE_GAME/STAY");
    });
    AutoPlayer::Add("Welcome", [] { return AutoPlayer::TapButton("WELCOME/PLAY"); });
    AutoPlayer::Add("Welcome", [] { return AutoPlayer::TapButton("DIALOGS/PRIVACY/ACCEPT"); });
}

}
