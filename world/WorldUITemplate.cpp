/*
 * Builds the objects of the world's display in code, below one canvas, and hands them to the
 * components that run them. Build adds WorldUI first, so that the helpers can store their parts in
 * its fields and tie clicks to its methods; OnStart and OnUpdate use those fields without checking
 * most of them. Bars and settings hang in a safe area, while the hold ring and the preview hang on
 * the canvas itself. What is shown only now and then is switched off as soon as it is built, and
 * the component that got it switches it on.
 */
#include "kit/Kit.h"
#include "kit/widgets/FitsWindow.h"
#include "kit/widgets/SafeArea.h"
#include "kit/widgets/Turning.h"
#include "platform/Animator.h"
#include "platform/Localisation.h"
#include "platform/Scenes.h"
#include "story/cutscene/SceneTransition.h"
#include "world/BottomBar.h"
#include "world/Visit.h"
#include "world/VisitLessons.h"
#include "world/WorldUI.h"
#include "world/objects/DecorationLesson.h"
#include "world/objects/RewardScenes.h"
#include "world/objects/UpgradeDialog.h"

namespace ORVO {

namespace {

// A button squeezes itself when it is pressed, so it is its holder that grows and shrinks with the display.
SceneObject& Holder(SceneObject& parent, const char* name, UI::Place place, float size) {
    return UI::Area(parent, name, place, {size, size});
}

void BuildBottomBar(SceneObject& canvas, WorldUI& display) {
    SceneObject& object = canvas.AddChild("BottomBar");
    object.Add<UiRect>().SetAnchors({0, 0}, {1, 0});
    object.Rect()->SetPivot({0.5f, 0});
    // The anchors lie at both lower corners, so a width of 0 here means no wider or narrower than
    // the parent. 260 is the real height.
    object.Rect()->SetSizeDelta({0, 260});
    object.Rect()->SetAnchoredPosition({0, 0});
    auto& bar = object.Add<BottomBar>();
    display.BottomBar = bar;

    SceneObject& play = UI::Area(object, "Play", UI::BottomRight(40, 36), {420, 190});
    UI::KitButton& playButton = UI::GreenButton(play, "WORLD/PLAY", {0, 0}, {420, 190});
    playButton.Sound = "ui/play";
    playButton.Clicked.Add(display, &WorldUI::OnPlayClick);
    bar.PlayButton = playButton;
    // The word moves up by 32 to leave the lower half of the button to the level, which is centred
    // at -42.
    playButton.Object().GetInChildren<Label>()->Object().Rect()->SetAnchoredPosition({0, 32});
    bar.PlayButtonLevelText =
        UI::BrightText(playButton.Object(), "WORLD/PLAY_LEVEL", {0, -42}, {340, 50}, 38);
    bar.PlayButtonLevelText->Object().Add<ParameterHolder>();

    SceneObject& book = Holder(object, "StoryBook", UI::BottomLeft(40, 36), 190);
    UI::KitButton& bookButton = UI::IconButton(book, "icon/book", {0, 0}, 190);
    bookButton.Clicked.Add(display, &WorldUI::OpenStoryBookDialog);
    bar.StoryBookButton = bookButton;
    // Scales the picture alone, so it doesn't disturb the button's squeeze or the scale of its
    // holder. It ends at 1, the size it has at rest.
    auto glad = Clip("book/new", 0.5f)
                    .Scale("Icon", {{0, 1}, {0.1f, 1.35f}, {0.25f, 0.9f}, {0.36f, 1.12f}, {0.5f, 1}});
    // Nothing leads back from "New" to "Lies", and nothing has to: both leave the icon at its
    // normal size. The trigger works from whichever state is current.
    bookButton.Object().Add<Animator>().Use(AnimatorController("book")
                                                .Trigger("New")
                                                .State("Lies", Clip("book/lies", 1))
                                                .State("New", glad)
                                                .OnAny("New", "New"));
    bar.StoryBookButtonExclamation = UI::Badge(bookButton.Object(), UI::TopRight(-14, -14));

    // The book takes up 40 to 230, so starting at 260 leaves a gap of 30.
    SceneObject& guests = Holder(object, "GuestBook", UI::BottomLeft(260, 36), 150);
    UI::KitButton& guestButton = UI::IconButton(guests, "icon/bell", {0, 0}, 150);
    bar.GuestBookButton = guestButton;
    auto rings =
        Clip("bell/rings", 0.7f)
            .Scale("Icon", {{0, 1}, {0.1f, 1.3f}, {0.24f, 0.92f}, {0.38f, 1.14f}, {0.52f, 0.97f}, {0.7f, 1}});
    guestButton.Object().Add<Animator>().Use(AnimatorController("bell")
                                                 .Trigger("Animate")
                                                 .State("Hangs", Clip("bell/hangs", 1))
                                                 .State("Rings", rings)
                                                 .OnAny("Animate", "Rings"));
    // The button must have a child of exactly this name. The result isn't checked here, and the
    // clips above find their picture by the same name.
    bar.GuestBookButtonBell = guestButton.Object().FindBelow("Icon")->Get<Image>();
    bar.GuestbookExclamation = UI::Badge(guestButton.Object(), UI::TopRight(-14, -14));
    bar.GuestbookLock = UI::Picture(guestButton.Object(), "icon/lock", UI::BottomRight(-6, -6), {70, 70});
}

void BuildSideBars(SceneObject& canvas, WorldUI& display) {
    // One x serves both anchors: 0 is the left edge and 1 the right. Both bars rest at position 0,
    // which is where WorldUI::SlideBars brings them back to; a different resting place has to be
    // changed there too.
    auto side = [&](const char* name, float x) {
        UiRect& bar = canvas.AddChild<UiRect>(name).Hang({x, 0.5f}, {x, 0.5f}, {0, 60}, {220, 640});
        LayoutGroup& column = bar.Object().Add<LayoutGroup>();
        column.Spacing = {0, 18};
        column.Align = {0.5f, 1};
        return Ref<UiRect>(bar);
    };
    display.LeftBar = side("LeftBar", 0);
    display.LeftBar->Hang({0, 1}, {0, 1}, {0, -140}, {220, 640}); // below the settings, and above the path
    display.LeftBar->Object().Get<LayoutGroup>()->Spacing.Y = 4;
    display.RightBar = side("RightBar", 1);

    // WorldUI::ShowElements scales the parent of the button. Without this holder that would be the
    // whole safe area, with the bars in it.
    SceneObject& settings = Holder(canvas, "Settings", UI::TopLeft(30, 24), 110);
    UI::KitButton& button = UI::IconButton(settings, "icon/settings", {0, 0}, 110);
    display.SettingsButton = button;
    display.SettingsExclamation = UI::Badge(button.Object(), UI::TopRight(-14, -14));
    display.SettingsExclamation->Object().SetActive(false);
}

void BuildHoldRing(SceneObject& canvas, WorldUI& display) {
    SceneObject& ring = UI::Area(canvas, "UpgradeTimer", {0, 0}, {170, 170});
    Image& back = UI::Picture(ring, "ui/slot", {0, 0}, {170, 170});
    back.SetAlpha(0.6f);
    // 140 within 170 leaves a rim of 15 all round, which stays visible when the ring is full.
    Image& fill = UI::Picture(ring, "ui/button-round-green", {0, 0}, {140, 140});
    // Makes the Fill that WorldUI::OnUpdate sets grow around the centre.
    fill.Shape = Image::Mode::Radial;
    display.UpgradeTimer = ring;
    display.UpgradeTimerFill = fill;
    ring.SetActive(false);
}

void BuildPreview(SceneObject& canvas) {
    auto& scenes = canvas.Add<RewardScenes>();
    SceneObject& vignette = UI::Fill(canvas, "Vignette");
    Image& shade = vignette.Add<Image>();
    shade.Picture = Sprites::Get("world/vignette"); // what is shown stays bright
    // Starts invisible, as the first clip fades it in from 0.
    shade.Tint = Color::Hex(0xFFFFFF, 0);
    // It covers the whole canvas and would otherwise catch the taps meant for what lies beneath.
    shade.TakesHits = false;
    scenes.Vignette = vignette.Add<Animator>();
    // "Leaving" has one way out, at its end. If "show" is set again during the 0.3 s of fading,
    // the fade is finished first, and only then does "Hidden" lead to "Shown" again.
    scenes.Vignette->Use(AnimatorController("vignette")
                             .Bool("show")
                             .State("Hidden")
                             .State("Shown", Clip("vignette/show", 0.4f).Fade("", {{0, 0}, {0.4f, 1}}))
                             .State("Leaving", Clip("vignette/hide", 0.3f).Fade("", {{0, 1}, {0.3f, 0}}))
                             .When("Hidden", {"show", AnimatorController::Test::IsSet}, "Shown")
                             .When("Shown", {"show", AnimatorController::Test::IsNot}, "Leaving")
                             .AtEnd("Leaving", "Hidden"));
    SceneObject& back = UI::Area(canvas, "CancelPreview", UI::Bottom(0, 60), {375, 150});
    UI::KitButton& button = UI::OrangeButton(back, "WORLD/PREVIEW/CANCEL", {0, 0});
    button.Clicked.Add(scenes, &RewardScenes::OnCancelClick);
    scenes.CancelButton = button;
    // It is the holder that is switched off, not the button in it, so the button appears only when
    // its parent is switched on.
    back.SetActive(false);
    Label& message = UI::BrightText(canvas, "", UI::Top(0, 150), {1200, 90}, UI::Large);
    scenes.Message = message.Object().Add<Localiser>();
    message.Object().SetActive(false);
}

}

// From back to front.
WorldUI& WorldUI::Build(SceneObject& canvas) {
    auto& display = canvas.Add<WorldUI>();
    display.Visit = canvas.Add<ORVO::Visit>();
    canvas.Add<DecorationLesson>();
    // A root of its own and not a child of the canvas, so hiding the canvas wouldn't hide the
    // clocks; WorldUI::ShowElements switches them separately.
    display.StoryTaskTimerBalloonParent = Scenes::AddRoot("TimerBalloons");
    display.Balloons = UI::Fill(canvas, "Balloons").Rect();
    BuildHoldRing(canvas, display);
    SceneObject& edges = SafeArea::Build(canvas);
    BuildSideBars(edges, display);
    BuildBottomBar(edges, display);
    BuildPreview(canvas);
    // Comes after the bars and so lies above them. It isn't inside their safe area and needs one
    // of its own.
    display.UpgradeDialog = UpgradeDialog::Build(SafeArea::Build(FitsWindow::Fill(canvas, "Chooser", 1500)));
    auto& lessons = canvas.Add<VisitLessons>();
    lessons.AwaitsGuestBook = UI::SlowAnswerPlate(canvas, {0, 0});
    lessons.AwaitsGuestBook->SetActive(false);
    // Built last, so that a transition covers everything before it, the chooser and the waiting
    // plate included.
    SceneTransition::Build(canvas);
    return display;
}

}
