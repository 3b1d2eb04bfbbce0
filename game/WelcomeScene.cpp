/*
 * Builds the start screen: camera, sound and one canvas with picture, butterflies, sign, loading
 * bar, buttons and dialogs. The small builders each make one part, connect its buttons to methods
 * of WelcomeScreen where it has some, and leave there the references that the screen needs; what a
 * tap leads to is decided in WelcomeScreen. The parts are added from back to front, from the
 * background to the panel for fading in. At the end the automatic player learns which buttons to
 * tap here.
 */
#include "game/AutoPlayer.h"
#include "game/ContentDownload.h"
#include "game/Game.h"
#include "game/TrackingDialog.h"
#include "game/WelcomeScreen.h"
#include "kit/Kit.h"
#include "kit/audio/AudioManager.h"
#include "kit/dialogs/LeaveGameDialog.h"
#include "kit/dialogs/NameInputDialog.h"
#include "kit/dialogs/TermsDialog.h"
#include "kit/widgets/AnimationOffsetController.h"
#include "kit/widgets/CoversWindow.h"
#include "kit/widgets/SafeArea.h"
#include "kit/widgets/TextEffects.h"
#include "platform/Animator.h"
#include "platform/Scenes.h"

namespace ORVO {

namespace {

Dialog& PrivacyDialog(SceneObject& canvas, WelcomeScreen& screen) {
    auto& dialog = UI::Fill(canvas, "PolicyDialog").Add<Dialog>();
    // The back key mustn't get the player round the question; the green button is the one that
    // accepts.
    dialog.ClosedByBackKey = false;
    SceneObject& panel = UI::DialogPanel(dialog, "DIALOGS/PRIVACY/TITLE", {980, 640}, false);
    UI::Text(panel, "DIALOGS/PRIVACY/CONTENT", {0, 70}, {780, 220});
    UI::GreenButton(panel, "DIALOGS/PRIVACY/ACCEPT", {0, -110}, {420, 150})
        .Clicked.Add(screen, &WelcomeScreen::AcceptPrivacyPolicy);
    // The button has no look of its own and is exactly as large as the text on it, 460 by 60, so
    // the words themselves work as a link.
    UI::KitButton& terms = UI::HiddenButton(panel, {0, -225}, {460, 60});
    UI::Text(terms.Object(), "DIALOGS/PRIVACY/TERMS", {0, 0}, {460, 60}, UI::Small);
    terms.Clicked.Add(screen, &WelcomeScreen::OpenPrivacyPolicy);
    return dialog;
}

Dialog& UpdatePrompt(SceneObject& canvas, WelcomeScreen& screen) {
    auto& dialog = UI::Fill(canvas, "UpdateDialog").Add<Dialog>();
    // As with the privacy dialog, the back key doesn't close it, and its single button leads to
    // OnUpdateClick.
    dialog.ClosedByBackKey = false;
    SceneObject& panel = UI::DialogPanel(dialog, "DIALOGS/UPDATE/TITLE", {940, 560}, false);
    UI::Text(panel, "DIALOGS/UPDATE/CONTENT", {0, 50}, {760, 200});
    UI::GreenButton(panel, "DIALOGS/UPDATE/BUTTON", {0, -150})
        .Clicked.Add(screen, &WelcomeScreen::OnUpdateClick);
    return dialog;
}

void BuildLoadingBar(SceneObject& canvas, WelcomeScreen& screen) {
    SceneObject& bar = UI::Area(canvas, "LoadingBar", UI::Bottom(0, 130), {500, 60});
    Image& back = bar.Add<Image>();
    back.Picture = Sprites::Get("ui/bar");
    back.Shape = Image::Mode::Sliced;
    // Progress is the width of this mask, which starts at 0, while the fill inside keeps its full
    // size. So the fill is uncovered and not stretched: at half way the mask is 235 wide and shows
    // half of the 470. With 15 free on either side that makes the bar's 500.
    SceneObject& mask = bar.AddChild("Mask");
    mask.Add<UiRect>().Hang({0, 0.5f}, {0, 0.5f}, {15, 0}, {0, 40});
    mask.Add<RectMask>();
    SceneObject& fill = mask.AddChild("Fill");
    fill.Add<UiRect>().Hang({0, 0.5f}, {0, 0.5f}, {0, 0}, {470, 36});
    Image& colour = fill.Add<Image>();
    colour.Picture = Sprites::Get("ui/bar-fill");
    colour.Shape = Image::Mode::Sliced;
    UI::LetHop(UI::BrightText(bar, "WELCOME/LOADING", {0, 62}, {400, 50}, 38));
    screen.LoadingBar = bar;
    screen.LoadingBarMask = mask.Rect();
    bar.SetActive(false);
}

// The picture is the first thing to see: nothing lies on its door.
void BuildButtons(SceneObject& canvas, WelcomeScreen& screen) {
    SceneObject& group = SafeArea::Build(canvas);
    group.Name = "ButtonsGroup";
    constexpr Vec2 size = {440, 160};
    UI::KitButton& play =
        UI::GreenButton(UI::Area(group, "Play", UI::Bottom(0, 34), size), "WELCOME/PLAY", {0, 0}, size);
    play.Clicked.Add(screen, &WelcomeScreen::OnPlayClick);
    play.Squeezes = false; // it hops
    // A tap squashes the button and then stretches it: at 0.08 seconds it is 1.08 wide and 0.84
    // high, at 0.2 seconds 0.95 wide and 1.1 high. At that highest point the clip sends
    // OnAnimationTrigger, so what hangs on it comes a moment after the tap.
    play.Object().Add<Animator>().Use(
        AnimatorController("play button")
            .Trigger("Click")
            .State("Rests")
            .State("Hops", Clip("play button/hops", 0.4f)
                               .ScaleX("", {{0, 1}, {0.08f, 1.08f}, {0.2f, 0.95f}, {0.4f, 1}})
                               .ScaleY("", {{0, 1}, {0.08f, 0.84f}, {0.2f, 1.1f}, {0.4f, 1}})
                               .At(0.2f, "OnAnimationTrigger"))
            .On("Rests", "Click", "Hops") // whoever taps on and on doesn't begin it anew
            .AtEnd("Hops", "Rests"));
    // `words` serves twice, as the name of the area and as the key of the text below the icon.
    auto corner = [&](const char* icon, const char* words, UI::Place place) -> UI::KitButton& {
        UI::KitButton& button = UI::IconButton(UI::Area(group, words, place, {120, 120}), icon, {0, 0});
        UI::BrightText(button.Object(), words, {0, -74}, {260, 44}, 34);
        return button;
    };
    UI::KitButton& connect = corner("icon/connect", "WELCOME/CONNECT", UI::BottomLeft(76, 84));
    connect.Clicked.Add(screen, &WelcomeScreen::OnSocialClick);
    UI::KitButton& apple = corner("icon/connect", "WELCOME/APPLE", UI::BottomRight(76, 84));
    apple.Clicked.Add(screen, &WelcomeScreen::OnSignInWithAppleClick);
    UI::LetPopUp(group);
    screen.ButtonsGroup = group;
    screen.SocialButton = connect.Object();
    screen.SignInWithAppleButton = apple.Object();
}

// They visit the flowers in both corners.
void BuildButterflies(SceneObject& canvas) {
    SceneObject& flowers = UI::Fill(canvas, "Butterflies");
    for (auto [name, x] : {std::pair("start/butterfly-1", -620.0f), {"start/butterfly-2", 640.0f}}) {
        // Two animators work on one butterfly, so each gets its own object: the one on the way
        // moves "Flies", the one on "Flies" beats the wings of the picture inside. On one object
        // they would have to share a state.
        SceneObject& way = UI::Area(flowers, name, {x, -300}, {10, 10});
        SceneObject& flies = UI::Area(way, "Flies", {0, 0}, {10, 10});
        UI::Picture(flies, name, {0, 0});
        // Mirrors the path, so that both set out towards the middle: the left one from -620 by 150
        // to the right, the right one from 640 by 150 to the left. Both curves end at 0, where
        // they began, and the round of 12 seconds repeats without a jump.
        float side = x < 0 ? 1 : -1;
        way.Add<Animator>().Use(AnimatorController(name).State(
            "Flies",
            Clip(name, 12, true)
                .MoveX("Flies", {{0, 0}, {3, 150 * side}, {5, 160 * side}, {8, -60 * side}, {12, 0}})
                .MoveY("Flies",
                       {{0, 0}, {1.5f, 90}, {3, 20}, {5, 24}, {6.5f, 130}, {8, 60}, {10, 110}, {12, 0}})));
        // A wing beat is the picture narrowed to 0.35 of its width and back, about 33 times in one
        // round of the path.
        flies.Add<Animator>().Use(AnimatorController("wings").State(
            "Flap", Clip("start/flap", 0.36f, true).ScaleX("Picture", {{0, 1}, {0.18f, 0.35f}, {0.36f, 1}})));
    }
}

// Adds no StartsGame, unlike the match-3 scene, because the later stages of Startup are left to
// the start screen.
void BuildWelcome() {
    SceneObject& eye = Scenes::AddRoot("Main Camera");
    eye.SetPosition({0, 0, -10});
    eye.Add<Camera>();
    eye.Add<AudioListener>();
    AudioManager::Build();

    SceneObject& canvas = Scenes::AddRoot("Canvas");
    canvas.Add<UiRect>();
    canvas.Add<Canvas>();
    // Comes before its parts, since the builders below connect their buttons to it and fill in its
    // fields.
    auto& screen = canvas.Add<WelcomeScreen>();
    screen.OnPlayClickAudio = AudioAsset::Get("ui/play");

    UI::Picture(canvas, "start/background", {0, 0}, {2560, 1440}).Object().Add<CoversWindow>();
    BuildButterflies(canvas);
    SceneObject& sign = UI::Area(canvas, "Sign", UI::Top(0, 60), {1000, 420});
    UI::Picture(sign, "start/sign", {0, 0}, {1000, 420});
    Label& name = UI::BrightText(sign, "WELCOME/TITLE", {0, 4}, {720, 200}, 104);
    // The curve is meant for a single line, so a long title mustn't break into two.
    name.Wraps = false;
    name.Object().Add<CurvedText>().TextCurveScale = 28; // like the upper edge of its board

    BuildLoadingBar(canvas, screen);
    BuildButtons(canvas, screen);
    screen.PolicyDialog = PrivacyDialog(canvas, screen);
    TermsDialog::Build(canvas);
    screen.TrackingDialog = TrackingDialog::Build(canvas);
    screen.UpdateDialog = UpdatePrompt(canvas, screen);
    // Uses the loading bar, so BuildLoadingBar must have run before.
    screen.ContentDownload = ContentDownload::Build(canvas, *screen.LoadingBar);
    screen.NameInputDialog = NameInputDialog::Build(canvas);
    LeaveGameDialog::Build(canvas);

    // Added last, in front of everything else, so that it can hide the finished screen until it
    // fades.
    SceneObject& curtain = UI::Fill(canvas, "FadeInPanel");
    curtain.Add<Image>().Tint = Color::Hex(0x1B2A41);
    screen.FadeInPanel = curtain;
}

}

void RegisterAppScenes() {
    Scenes::Register("Welcome", BuildWelcome);
    AutoPlayer::Add("", [] {
        // The question about leaving is answered with staying, or an automatic run could end
        // itself.
        return AutoPlayer::TapButton("DIALOGS/CONNECTION_ERROR/BUTTON") ||
               AutoPlayer::TapButton("DIALOGS/GENERIC_ERROR/BUTTON") ||
               AutoPlayer::TapButton("DIALOGS/LEAVE_GAME/STAY");
    });
    // One rule for each button. The pointer is captured by value, because the loop's variable is
    // gone when the rule runs; the literals it points to last as long as the program.
    for (const char* button : {"WELCOME/PLAY", "DIALOGS/PRIVACY/ACCEPT", "DIALOGS/TRACKING/CONTINUE",
                               "DIALOGS/DOWNLOAD/CONTINUE", "Close"})
        AutoPlayer::Add("Welcome", [button] { return AutoPlayer::TapButton(button); });
}

}
