/*
 * Makes and moves the pieces that a tutorial is shown with: a dimming overlay, masks, a bubble
 * with words, an arrow and a hand. BuildParts has to come first, since OnCreate reads the
 * overlay's strength and makes overlay and bubble transparent for the first fade. ShowTextDialog
 * then brings the words in. KeepWith ties a piece to what it points at, and OnLateUpdate moves it
 * along when the camera or the window changes.
 */
#include "kit/tutorials/TutorialLayer.h"

#include "kit/Kit.h"
#include "kit/widgets/FitsWindow.h"
#include "platform/Animator.h"
#include "platform/Drawing.h"
#include "platform/Engine.h"
#include "platform/Interface.h"
#include "platform/Label.h"
#include "platform/Localisation.h"
#include "platform/Stages.h"
#include "platform/Tween.h"

namespace ORVO {

Image& AddContinueArrow(SceneObject& balloon, Vec2 fromCorner) {
    SceneObject& arrow = UI::Area(balloon, "Continue", UI::BottomRight(fromCorner.X, fromCorner.Y), {80, 60});
    Image& picture = UI::Picture(arrow, "story/continue", {0, 0});
    arrow.Add<Animator>().Use(
        AnimatorController("continue")
            .State("Bounces", Clip("story/continue", 0.9f, true)
                                  .MoveY("Picture", {{0, 0}, {0.3f, -10}, {0.6f, 0}, {0.9f, 0}})));
    return picture;
}

SpriteMask& TutorialLayer::AddMask(const char* name, const char* picture) {
    SceneObject& object = UI::Fill(Object(), name);
    object.SetActive(false);
    auto& hole = object.Add<SpriteMask>();
    hole.Picture = Sprites::Get(picture);
    return hole;
}

void TutorialLayer::BuildParts() {
    SceneObject& layer = Object();
    SceneObject& dim = UI::Fill(layer, "Overlay");
    dim.SetActive(false);
    Overlay = dim.Add<Image>();
    Overlay->Tint = Color::Hex(0x2E1808, 0.58f);
    Overlay->TakesHits = false;
    Overlay->HasHoles = true;
    CircleMask = AddMask("CircleMask", "ui/spot");
    PowerUpButtonMask = AddMask("PowerUpButtonMask", "hud/tool-mask");
    PowerUpButtonMask->Object().SetLocalScale(100); // as large as the picture

    SceneObject& balloon = UI::Area(layer, "TextDialog", UI::Top(0, 0), {820, 220});
    balloon.Add<FitsWindow>().Width = 1600; // beside the bars
    Image& panel = balloon.Add<Image>();
    panel.Picture = Sprites::Get("ui/bubble");
    panel.Shape = Image::Mode::Sliced;
    panel.TakesHits = false;
    UI::Picture(balloon, "ui/guide", UI::Left(-92, 8), {208, 208});
    Label& text = UI::Text(balloon, "", {44, 0}, {660, 170});
    TutorialTextLocalizer = text.Object().Add<Localiser>();
    TutorialImage = UI::Picture(balloon, "ui/glow", UI::Right(-144, 8), {168, 168});
    ContinueArrow = AddContinueArrow(balloon, {-12, -20}).Object(); // clear of three full lines
    TextDialog = balloon.Rect();
    balloon.SetActive(false);

    Image& arrow = UI::Picture(layer, "ui/arrow", {0, 0});
    HintArrow = arrow.Object();
    arrow.Object().SetActive(false);

    SceneObject& hand = UI::Area(layer, "Hand", {0, 0}, {160, 160});
    UI::Picture(hand, "ui/hand", {0, 0});
    // The clips move this child by its name, which leaves the hand's own position free for
    // ShowHand and KeepWith.
    hand.Child(0).Name = "Picture";
    HandRectTransform = hand.Rect();
    HandAnimator = hand.Add<Animator>();
    HandAnimator->Use(AnimatorController("hand")
                          .Bool("Visible")
                          .Bool("Tapping")
                          .State("Hidden", Clip("hand/hidden", 0.1f).Fade("Picture", {{0, 0}}))
                          .State("Shown", Clip("hand/shown", 1.2f, true)
                                              .Fade("Picture", {{0, 1}})
                                              .Scale("Picture", {{0, 1}, {0.3f, 0.88f}, {0.6f, 1}, {1.2f, 1}})
                                              .MoveY("Picture", {{0, 0}, {0.3f, -14}, {0.6f, 0}, {1.2f, 0}}))
                          .When("Hidden", {"Visible"}, "Shown")
                          .When("Shown", {"Visible", AnimatorController::Test::IsNot}, "Hidden"));
    hand.SetActive(false);
}

void TutorialLayer::OnCreate() {
    // Read before the alpha is cleared: this 0.58 is the strength that GameTutorials darkens to
    // unless told otherwise.
    overlayAlpha = Overlay->Tint.A;
    Overlay->SetAlpha(0);
    // Gathered once: a drawable added to the bubble later wouldn't fade with it.
    bubble = TextDialog->Object().GetAllInChildren<Drawable>();
    for (Drawable* part : bubble)
        part->SetAlpha(0);
}

std::string TutorialLayer::TagOf(const std::string& textId) {
    // Takes what follows the last slash: "house/first" gives "lesson_first". Without a slash,
    // rfind returns npos, npos + 1 is 0, and the whole id is used.
    return "lesson_" + textId.substr(textId.rfind('/') + 1);
}

// --- What goes along ---

void TutorialLayer::LetGo(const SceneObject& part) {
    std::erase_if(companions, [&](const Companion& each) { return !each.Part || each.Part == &part; });
}

void TutorialLayer::KeepWith(SceneObject& part, SceneObject& shown) {
    // A part follows one thing at a time; a second entry would pull it between two.
    LetGo(part);
    companions.push_back({part, shown, part.Position() - shown.Position(), Canvas::UnitSize()});
}

int TutorialLayer::WordsAtEdge() const {
    if (!TextDialog->Object().IsActiveInScene())
        return 0;
    // The bubble hangs from the top with y negative below it, so the sign is turned to give a
    // distance: -100 means 100 down. The result is 1 near the top, -1 near the bottom, and 0 in
    // between.
    const float y = -TextDialog->AnchoredPosition().Y, height = Object().Rect()->Size().Y;
    return y <= InStrip ? 1 : y >= height - InStrip ? -1 : 0;
}

void TutorialLayer::OnLateUpdate() {
    const Camera* camera = Camera::Main();
    // HalfHeight is added to z so that a zoom counts as a move even when the camera stays in
    // place.
    const Vec3 there = camera ? camera->Object().Position() + Vec3(0, 0, camera->HalfHeight) : Vec3();
    const bool isSameWindow = std::exchange(window, Stages::WindowSize()) == Stages::WindowSize();
    if (!isSameWindow || Distance(std::exchange(eye, there), there) > 0)
        framesToMove = 2; // what is shown may follow one frame later
    bool moves = framesToMove > 0;
    framesToMove -= moves;
    float unit = Canvas::UnitSize();
    for (Companion& each : companions) {
        if (!each.Part || !each.Shown || !each.Part->IsActive())
            continue;
        SceneObject& part = *each.Part;
        if (moves) {
            // If the unit grows from 0.01 to 0.0125, `larger` is 1.25. Beside something with a
            // Rect, an offset of 0.4 becomes 0.5. Otherwise the offset stays, and a mask's local
            // scale of 200 becomes 160, which makes up for the larger unit.
            float larger = unit / each.Unit;
            if (each.Shown->Rect())
                each.Away = each.Away * larger;
            else if (part.Get<SpriteMask>()) // as large as a thing on the board
                part.SetLocalScale(part.LocalScale() * (1 / larger));
            part.SetPosition(each.Shown->Position() + each.Away);
        }
        // Taken anew on each frame for active parts, so one that has been placed elsewhere between
        // moves keeps its new offset.
        each.Away = part.Position() - each.Shown->Position();
        each.Unit = unit;
    }
}

void TutorialLayer::FadeBubble(float alpha, double seconds) {
    for (Drawable* part : bubble)
        FadeTo(*part, alpha, seconds);
}

void TutorialLayer::ShowTextDialog(const std::string& textId, Vec2 position) {
    TextDialog->Object().SetActive(true);
    // Both are hidden for each new text, so ShowImage and WaitForClick have to come after this
    // call.
    TutorialImage->Object().SetActive(false);
    ContinueArrow->SetActive(false);
    TutorialTextLocalizer->SetTerm(textId);
    TextDialog->SetAnchoredPosition(position - Vec2{200, 0});
    AnchorTo(*TextDialog, position, 0.5).With(Ease::OutSine);
    FadeBubble(1, 0.5);
    After(*this, 0.7, [] { Engine::Shoot("Lesson"); });
    shownSince = Time::Game();
}

void TutorialLayer::ShowImage(const char* sprite) {
    TutorialImage->Picture = Sprites::Get(sprite);
    TutorialImage->Object().SetActive(true);
}

bool TutorialLayer::IsBeingRead() const { return Time::Game() < shownSince + 1.5; }

void TutorialLayer::ShowHintArrow(const SceneObject& button) {
    // Points at the middle of the top edge, 12 inside: edges from (-100, -40), 200 wide and 80
    // high, give (0, 28), which is then turned into a world position. The button must have a Rect.
    Box edges = button.Rect()->LocalEdges();
    // Above the words.
    ShowHintArrow(button.ToWorld().Point({edges.X + edges.Width / 2, edges.Y + edges.Height - 12}));
}

void TutorialLayer::ShowHintArrow(Vec3 position, float degrees) {
    HintArrow->SetPosition(position);
    HintArrow->SetLocalRotation(Quat::AboutZ(degrees));
    HintArrow->SetActive(true);
}

}
