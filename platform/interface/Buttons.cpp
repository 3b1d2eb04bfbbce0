/*
 * Turns pointer events into the behaviour of buttons, toggles, sliders and drop-downs. A click or
 * press counts only with the left button, on a control that is interactable, and while no canvas
 * group around it forbids it. The value controls have a silent way to set them and one that raises
 * Changed, and the second raises it only when the value really differs. Toggles in a group share
 * its member list, through which switching one on switches the others off.
 */
#include "platform/Controls.h"
#include "platform/Scenes.h"

#include <algorithm>

namespace ORVO {

// Starts with the object itself and goes up to the root. One enabled group that says no is enough,
// and nothing further in can lift that.
static bool GroupsAllow(const SceneObject& object) {
    for (const SceneObject* around = &object; around; around = around->Parent())
        if (const CanvasGroup* group = around->Get<CanvasGroup>();
            group && group->Enabled() && !group->Interactable)
            return false;
    return true;
}

// --- Buttons ---

bool Button::CanBeClicked() const { return Interactable && Enabled() && GroupsAllow(Object()); }

void Button::OnPointerDown(const PointerEvent& event) {
    if (!Squeezes || event.Button != MouseButton::Left || !CanBeClicked())
        return;
    // The scale is measured only at rest. A second press during the spring back might find 0.95
    // instead of 1, and the button would get smaller with each quick click.
    if (!squeeze.Running())
        rest = Object().LocalScale();
    squeeze.Kill();
    squeeze = ScaleTo(Object(), rest * 0.92f, 0.06);
    pressed = true;
}

// Asks only whether it was pressed, so a button that was made unclickable in the meantime still
// returns to its size.
void Button::OnPointerUp(const PointerEvent&) {
    if (!pressed)
        return;
    pressed = false;
    squeeze.Kill();
    squeeze = ScaleTo(Object(), rest, 0.15).With(Ease::OutBack);
}

void Button::OnClick(const PointerEvent& event) {
    if (event.Button == MouseButton::Left && CanBeClicked())
        Press();
}

// A button switched off while held down gets its size back at once, so that it doesn't come back
// squeezed.
void Button::OnDisable() {
    if (!pressed)
        return;
    pressed = false;
    squeeze.Kill();
    Object().SetLocalScale(rest);
}

// --- Toggles ---

void Toggle::Show() {
    if (Mark)
        Mark->SetActive(on);
}

// Sets without asking the group, which is how Change and Join get the others off. Mark and value
// are up to date before listeners hear of it.
void Toggle::Switch(bool value, bool notify) {
    on = value;
    Show();
    if (notify)
        Changed(value);
}

void Toggle::Change(bool value, bool notify) {
    if (value == on)
        return;
    // In a group the one that is on can't simply be switched off; it goes off when another goes
    // on. So a choice, once made, stays made.
    if (group && !value)
        return;
    // The others go off first, so listeners never find two on at once.
    if (group && value)
        for (Toggle* other : group->Members())
            if (other != this && other->on)
                other->Switch(false, notify);
    Switch(value, notify);
}

void Toggle::Join(ToggleGroup& newGroup) {
    if (group == &newGroup)
        return;
    if (group)
        std::erase(group->members, this);
    group = newGroup;
    std::erase(newGroup.members, nullptr); // those that are gone
    // One that joins while on wins, and the others go off without notice. It isn't in the list
    // yet, so it doesn't switch itself off.
    if (on)
        for (Toggle* other : newGroup.Members())
            if (other->on)
                other->Switch(false, false);
    newGroup.members.push_back(this);
}

void Toggle::OnClick(const PointerEvent& event) {
    if (event.Button == MouseButton::Left && Interactable && GroupsAllow(Object()))
        SetAndNotify(!on);
}

// A fresh list each time, so listeners may destroy or regroup toggles without upsetting a loop
// over it.
std::vector<Toggle*> ToggleGroup::Members() const {
    std::vector<Toggle*> found;
    for (const Ref<Toggle>& member : members)
        if (member && !member->Object().IsDestroyed())
            found.push_back(member.Get());
    return found;
}

Toggle* ToggleGroup::On() const {
    for (Toggle* member : Members())
        if (member->IsOn())
            return member;
    return nullptr;
}

// --- Sliders ---

void Slider::Set(float newValue) {
    if (WholeNumbers)
        newValue = std::round(newValue);
    value = Clamp(newValue, Least, Most);
}

void Slider::SetAndNotify(float newValue) {
    float before = value;
    Set(newValue);
    // Compared after rounding and clamping, so dragging within one whole step or beyond the end
    // stays silent.
    if (value != before)
        Changed(value);
}

void Slider::OnPointerDown(const PointerEvent& event) {
    const UiRect& rect = *Object().Rect();
    Vec2 local;
    if (event.Button != MouseButton::Left || !Interactable || !GroupsAllow(Object()) ||
        !rect.ToLocal(event.Position, local))
        return;
    Box edges = rect.LocalEdges();
    float handle = Handle ? Handle->Size().X : 0;
    // The middle of the handle travels from half its width to half its width before the end. With
    // a width of 200 and a handle of 20, a press at 100 gives (100 - 10) / 180 = 0.5. The minimum
    // of 1 avoids dividing by zero when the handle fills the slider.
    float fraction = (local.X - edges.X - handle / 2) / std::max(1.0f, edges.Width - handle);
    SetAndNotify(Mix(Least, Most, Clamp01(fraction)));
}

void Slider::OnDrag(const PointerEvent& event) { OnPointerDown(event); }

void Slider::OnLateUpdate() {
    float width = Object().Rect()->Size().X, handle = Handle ? Handle->Size().X : 0;
    float fraction = Most > Least ? (value - Least) / (Most - Least) : 0;
    // The reverse of the sum in OnPointerDown, as a share of the width: with 200 and 20, a
    // fraction of 0 gives 0.05 and 0.5 gives 0.5. Done every frame, so it also follows values set
    // by code and changes of size.
    float place = width > 0 ? (handle / 2 + fraction * (width - handle)) / width : 0;
    if (Handle)
        Handle->SetAnchors({place, 0.5f}, {place, 0.5f});
    if (Filled)
        Filled->SetAnchors({0, 0}, {place, 1});
}

// --- Drop-downs ---

std::string DropDown::Choice() const {
    return index >= 0 && index < int(choices.size()) ? choices[index] : "";
}

void DropDown::Show() {
    if (Shown)
        Shown->SetText(Choice());
}

void DropDown::SetChoices(std::vector<std::string> texts) {
    choices = std::move(texts);
    // The old index is kept where it still fits and otherwise moved to the last choice, without
    // notice.
    Set(index);
}

void DropDown::Set(int newIndex) {
    // With no choices the index is 0, and Choice answers with an empty text.
    index = std::clamp(newIndex, 0, std::max(0, int(choices.size()) - 1));
    Show();
}

void DropDown::SetAndNotify(int newIndex) {
    int before = index;
    Set(newIndex);
    if (index != before)
        Changed(index);
}

void DropDown::OnClick(const PointerEvent& event) {
    if (event.Button != MouseButton::Left || !Interactable || !GroupsAllow(Object()) || !List)
        return;
    if (List->IsActive())
        Close();
    else
        Open();
}

void DropDown::Open() {
    // Goes over a copy, since destroying a row may change the list of children.
    for (SceneObject* old : std::vector(Rows->Children()))
        old->Destroy();
    for (int i = 0; i < int(choices.size()); ++i) {
        SceneObject& row = Row->Copy(Rows.Get());
        row.SetActive(true);
        row.GetInChildren<Label>()->SetText(choices[i]);
        row.GetInChildren<Button>()->Clicked.Add(*this, [this, i] {
            // Closed first, so listeners to Changed find the list shut and may open it or set new
            // choices.
            Close();
            SetAndNotify(i);
        });
    }
    const LayoutGroup* rows = Rows->Get<LayoutGroup>();
    if (MostHeight > 0 && rows)
        List->Rect()->SetHeight(std::min(MostHeight, rows->ContentSize().Y + 12));
    List->SetActive(true);
}

void DropDown::Close() {
    if (List)
        List->SetActive(false);
}

// A press anywhere else closes it.
void DropDown::OnUpdate() {
    if (!List || !List->IsActive() || !Input::PressedNow())
        return;
    std::vector<SceneObject*> hits = Input::HitsAt(Input::PointerPosition());
    // Only the topmost hit counts. A press on the drop-down itself is left to OnClick: closed
    // here, the list would be opened again by the click that follows.
    if (hits.empty() || !(hits.front()->IsBelow(*List) || hits.front()->IsBelow(Object())))
        Close();
}

}
