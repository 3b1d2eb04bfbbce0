/*
 * Turns requests such as fading, sliding or scrolling into moves of the timed list. A constant
 * Movable describes one property by a kind, its axes and two functions that read and write it as
 * Values. Each public function picks one of them, puts the goal into the slots it wants moved and
 * passes it with a mask of axes through Change to TimedList, which hands back the Tween.
 */
#include "platform/Audio.h"
#include "platform/Controls.h"
#include "platform/scene/TimedList.h"

namespace ORVO {

namespace {

using Values = Movable::Values;
using Kind = Movable::Kind;
using enum Movable::Axis;

// These three casts check nothing: a Movable must be paired with a target of its own type, which
// the parameter types of the functions at the end ensure.
UiRect& Rect(Tracked& target) { return static_cast<UiRect&>(target); }
Drawable& Drawn(Tracked& target) { return static_cast<Drawable&>(target); }
ScrollView& View(Tracked& target) { return static_cast<ScrollView&>(target); }
Values ValuesOf(Vec2 v) { return {v.X, v.Y}; }
Values ValuesOf(Color c) { return {c.R, c.G, c.B, c.A}; }

// A plain number of a component.
template<class T, float T::*Field> constexpr Movable Number(Kind kind) {
    // Field is a template argument, so the lambdas capture nothing. A single number lives in slot
    // 0, hence axis X whatever it means.
    return {
        kind, X, [](Tracked& target, const std::string&) { return Values{static_cast<T&>(target).*Field}; },
        [](Tracked& target, const std::string&, const Values& v) { static_cast<T&>(target).*Field = v[0]; }};
}

const Movable Anchored = {
    Kind::Place, XY,
    [](Tracked& target, const std::string&) { return ValuesOf(Rect(target).AnchoredPosition()); },
    [](Tracked& target, const std::string&, const Values& v) {
        Rect(target).SetAnchoredPosition({v[0], v[1]});
    }};
const Movable Size = {Kind::Size, XY,
                      [](Tracked& target, const std::string&) { return ValuesOf(Rect(target).Size()); },
                      [](Tracked& target, const std::string&, const Values& v) {
                          Rect(target).SetSize({v[0], v[1]});
                      }};
const Movable Tint = {Kind::Tint, RGBA,
                      [](Tracked& target, const std::string&) { return ValuesOf(Drawn(target).Tint); },
                      [](Tracked& target, const std::string&, const Values& v) {
                          Drawn(target).Tint = {v[0], v[1], v[2], v[3]};
                      }};
const Movable Look = {
    Kind::Material, X,
    [](Tracked& target, const std::string& name) { return Values{Drawn(target).MaterialValue(name)}; },
    [](Tracked& target, const std::string& name, const Values& v) {
        Drawn(target).SetMaterialValue(name, v[0]);
    }};
const Movable Scroll = {Kind::Scroll, XY,
                        [](Tracked& target, const std::string&) { return ValuesOf(View(target).Position()); },
                        [](Tracked& target, const std::string&, const Values& v) {
                            View(target).SetPosition({v[0], v[1]});
                        }};
const Movable GroupAlpha = Number<CanvasGroup, &CanvasGroup::Alpha>(Kind::Alpha);
const Movable Fill = Number<Image, &Image::Fill>(Kind::Fill);
const Movable Volume = Number<AudioSource, &AudioSource::Volume>(Kind::Volume);

Tween Change(const Movable& what, unsigned axes, Component& target, Values to, double seconds) {
    return TimedList::Get().AddMove(what, axes, target, &target.Object(), to, seconds);
}

}

Tween AnchorTo(UiRect& rect, Vec2 to, double seconds) {
    return Change(Anchored, XY, rect, ValuesOf(to), seconds);
}
Tween AnchorXTo(UiRect& rect, float x, double seconds) { return Change(Anchored, X, rect, {x}, seconds); }
// y has to sit in slot 1, where Anchored's writer looks for it; the 0 only fills slot 0, which the
// mask Y doesn't name.
Tween AnchorYTo(UiRect& rect, float y, double seconds) { return Change(Anchored, Y, rect, {0, y}, seconds); }
Tween SizeTo(UiRect& rect, Vec2 size, double seconds) {
    return Change(Size, XY, rect, ValuesOf(size), seconds);
}

Tween FadeTo(Drawable& drawable, float alpha, double seconds) {
    // Tint keeps alpha in slot 3. The mask names that axis alone, so the zeros aren't meant as a
    // goal of black.
    return Change(Tint, Alpha, drawable, {0, 0, 0, alpha}, seconds);
}
Tween FadeTo(CanvasGroup& group, float alpha, double seconds) {
    return Change(GroupAlpha, X, group, {alpha}, seconds);
}
Tween MaterialTo(Drawable& drawable, const std::string& value, float to, double seconds) {
    Tween tween = Change(Look, X, drawable, {to}, seconds);
    // AddMove takes no name, so it is put into the fresh entry here. Look's functions need it to
    // tell which material value to read and write.
    TimedList::Get().Find(tween)->Name = value;
    return tween;
}
Tween FillTo(Image& image, float amount, double seconds) { return Change(Fill, X, image, {amount}, seconds); }
Tween ScrollTo(ScrollView& view, Vec2 position, double seconds) {
    return Change(Scroll, XY, view, ValuesOf(position), seconds);
}
Tween VolumeTo(AudioSource& source, float volume, double seconds) {
    return Change(Volume, X, source, {volume}, seconds);
}

}
