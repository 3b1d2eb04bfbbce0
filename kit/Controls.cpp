#include "kit/Kit.h"
#include "kit/Skins.h"
#include "kit/audio/AudioManager.h"
#include "platform/Animator.h"
#include "platform/Scenes.h"

namespace ORVO::UI {

// --- Buttons ---

void KitButton::Press() {
    AudioManager::Play(Sound);
    if (Animator* own = Get<Animator>(); own && own->HasParameter("Click"))
        own->SetTrigger("Click");
    else
        Button::Press();
}

void KitButton::ListClipEvents(ClipEvents& events) {
    events.Knows("OnAnimationTrigger", [this] { Button::Press(); });
}

void KitButton::OnLateUpdate() {
    if (grey == (GreysOut && !Interactable))
        return;
    grey = !grey;
    for (Drawable* part : Object().GetAllInChildren<Drawable>())
        part->UseLook(grey ? Material::Look::Grey : Material::Look::Plain);
}

static KitButton& WordButton(SceneObject& parent, Words words, Place place, Vec2 size, const Skin& skin,
                             const char* look) {
    SceneObject& object = Area(parent, words.Text.empty() ? "Button" : words.Text, place, size);
    KitButton& button = object.Add<KitButton>();
    Dress(object, skin);
    // Above the button's lower rim.
    BrightText(object, std::move(words), {0, size.Y * 0.06f}, {size.X - 50, size.Y * 0.66f}, size.Y * 0.42f)
        .SetLook(look);
    return button;
}

KitButton& GreenButton(SceneObject& parent, Words words, Place place, Vec2 size) {
    return WordButton(parent, std::move(words), place, size, Skins::GreenButton, "white-green");
}

KitButton& OrangeButton(SceneObject& parent, Words words, Place place, Vec2 size) {
    return WordButton(parent, std::move(words), place, size, Skins::OrangeButton, "white-orange");
}

KitButton& CreamButton(SceneObject& parent, Words words, Place place, Vec2 size) {
    return WordButton(parent, std::move(words), place, size, Skins::CreamButton, "plain");
}

KitButton& PriceButton(SceneObject& parent, Place place, Vec2 size) {
    KitButton& button = OrangeButton(parent, "", place, size);
    float coin = size.Y * 0.5f;
    Picture(button.Object(), "icon/coin", Left(size.Y * 0.2f, size.Y * 0.06f), {coin, coin});
    UiRect& price = *button.Object().GetInChildren<Label>()->Object().Rect();
    price.Centre({coin * 0.6f, size.Y * 0.06f}, {size.X - coin - size.Y * 0.4f, size.Y * 0.66f});
    return button;
}

KitButton& PictureButton(SceneObject& parent, const char* sprite, Place place, Vec2 size) {
    Image& image = Picture(parent, sprite, place, size);
    image.TakesHits = true;
    return image.Object().Add<KitButton>();
}

KitButton& CloseButton(SceneObject& panel) {
    KitButton& button = PictureButton(panel, "ui/button-close", TopRight(-24, -36));
    button.Object().Name = "Close";
    return button;
}

KitButton& IconButton(SceneObject& parent, const char* icon, Place place, float size) {
    KitButton& button = PictureButton(parent, "ui/button-round", place, {size, size});
    Picture(button.Object(), icon, {0, size * 0.03f}, {size * 0.6f, size * 0.6f});
    return button;
}

KitButton& HiddenButton(SceneObject& parent, Place place, Vec2 size) {
    SceneObject& object = Area(parent, "Button", place, size);
    object.Add<Image>().Tint.A = 0;
    return object.Add<KitButton>();
}

// --- Things to set ---

class KitToggle : public Toggle {
public:
    void OnClick(const PointerEvent& event) override {
        bool before = IsOn();
        Toggle::OnClick(event);
        if (IsOn() != before)
            AudioManager::Play(IsOn() ? "ui/on" : "ui/off");
    }
};

Toggle& CheckBox(SceneObject& parent, Words words, Place place, float width) {
    SceneObject& object = Area(parent, "CheckBox", place, {width, 90});
    object.Add<Image>().Tint.A = 0;
    Toggle& toggle = object.Add<KitToggle>();
    Image& off = Picture(object, "ui/toggle-off", Left(0, 0));
    toggle.Mark = Picture(object, "ui/toggle-on", Left(0, 0)).Object();
    toggle.Mark->SetActive(false);
    float taken = off.Picture->Width + 20;
    Text(object, std::move(words), Right(0, 0), {width - taken, 80}).Align.X = 0;
    return toggle;
}

TextField& Field(SceneObject& parent, Words hint, Place place, float width) {
    SceneObject& object = Area(parent, "Field", place, {width, 96});
    TextField& field = object.Add<TextField>();
    Dress(object, Skins::Field);
    SceneObject& window = object.AddChild<UiRect>("Window").Stretch(28, 8, 28, 8).Object();
    window.Add<RectMask>();
    auto line = [&](Words words) -> Label& {
        Label& label = Text(window, std::move(words), {0, 0});
        label.Object().Rect()->Stretch();
        label.Align.X = 0;
        label.Wraps = label.Shrinks = false;
        return label;
    };
    field.Hint = line(std::move(hint));
    field.Hint->Tint.A = 0.5f;
    field.Shown = line("");
    return field;
}

Slider& SlideBar(SceneObject& parent, Place place, float width) {
    SceneObject& object = Area(parent, "Slider", place, {width, 60});
    Slider& slider = object.Add<Slider>();
    Dress(object, Skins::Bar);
    SceneObject& trough = object.AddChild<UiRect>("Trough").Stretch(10, 0, 10, 0).Object();
    SceneObject& filled = Area(trough, "Filled", {0, 0}, {0, 60});
    Dress(filled, Skins::BarFill).TakesHits = false;
    filled.Rect()->SetSizeDelta({0, 0});
    slider.Filled = filled.Rect();
    Image& handle = Picture(object, "ui/button-round", {0, 0}, {88, 88});
    handle.TakesHits = true;
    slider.Handle = handle.Object().Rect();
    return slider;
}

// One line of an opened choice.
static const Template& ChoiceRow() {
    static const Template row("choice row", [](SceneObject& root) {
        root.Add<UiRect>().Centre({0, 0}, {300, 64});
        root.Add<Image>().Tint = Color::Hex(0xFFFDF6);
        root.Add<KitButton>().Squeezes = false;
        Label& label = Text(root, "", {0, 0});
        label.Object().Rect()->Stretch(28, 0, 28, 0);
        label.Align.X = 0;
    });
    return row;
}

DropDown& Choice(SceneObject& parent, Place place, float width) {
    SceneObject& object = Area(parent, "Choice", place, {width, 80});
    DropDown& choice = object.Add<DropDown>();
    Dress(object, Skins::Field);
    Label& shown = Text(object, "", {0, 0});
    shown.Object().Rect()->Stretch(28, 0, 80, 0);
    shown.Align.X = 0;
    choice.Shown = shown;
    Picture(object, "icon/next", Right(20, 0), {44, 44}).Object().SetLocalRotation(Quat::AboutZ(-90));

    // Above whatever lies below the button.
    SceneObject& list = object.AddChild<UiRect>("Choices").Object();
    list.Rect()->Hang({0.5f, 0}, {0.5f, 1}, {0, -6}, {width, 420});
    Canvas& above = list.Add<Canvas>();
    above.OwnOrder = true;
    above.Order = 100;
    Dress(list, Skins::Inner);
    ScrollView& rows = List(list, {0, 0}, {width, 420}, 2);
    rows.Object().Rect()->Stretch(4, 6, 4, 6);
    choice.Rows = rows.Content->Object();
    choice.MostHeight = 420;
    choice.Row = &ChoiceRow();
    choice.List = list;
    list.SetActive(false);
    return choice;
}

}
