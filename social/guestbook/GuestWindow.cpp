/*
 * Draws a guest house window as a stack of pictures, switched on and off by `Show`. It compares
 * the new view with the last one: a guest who appears slides up through `Enter`, one who goes
 * slides down through `Leave`, and a change from arrived to staying moves nobody. Both slides
 * share `moving`, so a new one can stop the old.
 */
#include "social/guestbook/GuestWindow.h"

#include "kit/Skins.h"
#include "platform/Engine.h"

#include <cmath>

namespace ORVO {

static constexpr float Below = -300; // the sill

void GuestWindow::Show(View view, const Sprite* who) {
    View before = std::exchange(shown, view);
    bool isSomebody = view == View::Arrived || view == View::Staying;
    bool wasSomebody = before == View::Arrived || before == View::Staying;
    // Done before the early return, so a different guest in an unchanged view still gets the right
    // picture. For views without a guest `who` is ignored, and whoever is leaving keeps their
    // picture.
    if (isSomebody && who)
        Guest->Picture = who;
    if (before == view)
        return;
    boards->Object().SetActive(view == View::Boarded);
    curtains->Object().SetActive(view == View::Curtains);
    inside->Object().SetActive(view != View::Boarded && view != View::Curtains);
    frame->Object().SetActive(inside->Object().IsActive());
    insideLit->Object().SetActive(view == View::Staying);
    flowers->Object().SetActive(view == View::Staying);
    // The first view appears as it is, with no slide, fade or growing flowers.
    if (before == View::None) {
        pane->SetActive(isSomebody);
        return;
    }
    if (view == View::Staying) {
        insideLit->Tint.A = 0;
        FadeTo(*insideLit, 1, 0.4);
        flowers->Object().SetLocalScale(0);
        ScaleTo(flowers->Object(), 1, 0.4).With(Ease::OutBack);
    }
    if (isSomebody && !wasSomebody)
        Enter();
    else if (wasSomebody && !isSomebody)
        Leave();
}

void GuestWindow::Enter() {
    // Without this, a departure still under way would reach its last step and hide the pane with
    // the new guest in it.
    moving.Kill();
    pane->SetActive(true);
    UiRect& rect = *Guest->Object().Rect();
    // The picture is 259 high and hangs from the pane's lower edge, so at -300 its top is 41 below
    // that edge and the mask hides it.
    rect.SetAnchoredPosition({0, Below});
    moving = AnchorYTo(rect, 0, 0.5).With(Ease::OutSine);
}

void GuestWindow::Leave() {
    moving.Kill();
    Sequence leaving(*this);
    leaving.Append(AnchorYTo(*Guest->Object().Rect(), Below, 0.4).With(Ease::InBack));
    leaving.Call([this] {
        pane->SetActive(false);
        Guest->Object().Rect()->SetAnchoredPosition({0, 0});
    });
    moving = leaving;
}

void GuestWindow::OnUpdate() {
    // The height swings between 0.988 and 1.012 about every 2.4 s (2π / 2.6). The window's own X
    // shifts the phase, so windows side by side don't breathe in step.
    if (pane->IsActive())
        Guest->Object().SetLocalScale(
            {1, 1 + 0.012f * float(std::sin(Time::Game() * 2.6 + Object().Position().X)), 1});
}

GuestWindow& GuestWindow::Build(SceneObject& parent, UI::Place place) {
    SceneObject& object = UI::Area(parent, "Window", place, Size);
    auto& window = object.Add<GuestWindow>();
    auto part = [&](const char* name) -> Image& {
        Image& image = UI::Picture(object, name, {0, 0}, Size);
        image.Object().SetActive(false);
        return image;
    };
    window.inside = part("guests/inside");
    window.insideLit = part("guests/inside-lit");
    SceneObject& pane = UI::Area(object, "Pane", {-3, 12}, {220, 270});
    pane.Add<RectMask>();
    pane.SetActive(false);
    window.pane = pane;
    window.Guest = UI::Picture(pane, "guests/visitor-0", {0, 0}, {240, 259});
    window.Guest->Object().Rect()->Hang({0.5f, 0}, {0.5f, 0}, {0, 0}, {240, 259});
    window.frame = part("guests/frame");
    window.flowers = part("guests/flowers");
    window.curtains = part("guests/closed");
    window.boards = part("guests/locked");
    return window;
}

Label& GuestWindow::Countdown(SceneObject& parent) {
    Label& time = UI::Counter(parent, "icon/clock", {16, -118}, 250);
    time.Size = 36;
    time.Object().Rect()->SetWidth(156);
    return time;
}

Label& GuestWindow::Promise(SceneObject& parent, const char* icon) {
    SceneObject& plate = UI::Area(parent, "Promise", UI::Top(10, -10), {176, 60});
    UI::Dress(plate, UI::Skins::Counter).TakesHits = false;
    UI::Picture(plate, icon, UI::Left(-16, 0), {76, 76});
    return UI::Text(plate, "", {24, 0}, {112, 50}, 40);
}

}
