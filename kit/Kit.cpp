#include "kit/Kit.h"

#include "kit/Skins.h"
#include "kit/widgets/ProgressBar.h"
#include "platform/Localisation.h"

namespace ORVO::UI {

Words Plain(std::string text) {
    Words words = std::move(text);
    words.IsTerm = false;
    return words;
}

// --- Places ---

static Place From(Vec2 edge, Vec2 at) {
    Place place = at;
    place.Edge = edge;
    return place;
}
Place Top(float x, float distance) { return From({0.5f, 1}, {x, -distance}); }
Place Bottom(float x, float distance) { return From({0.5f, 0}, {x, distance}); }
Place Left(float distance, float y) { return From({0, 0.5f}, {distance, y}); }
Place Right(float distance, float y) { return From({1, 0.5f}, {-distance, y}); }
Place TopLeft(float fromSide, float fromTop) { return From({0, 1}, {fromSide, -fromTop}); }
Place TopRight(float fromSide, float fromTop) { return From({1, 1}, {-fromSide, -fromTop}); }
Place BottomLeft(float fromSide, float fromBottom) { return From({0, 0}, {fromSide, fromBottom}); }
Place BottomRight(float fromSide, float fromBottom) { return From({1, 0}, {-fromSide, fromBottom}); }

// --- Plain parts ---

SceneObject& Area(SceneObject& parent, std::string name, Place place, Vec2 size) {
    // The pivot stays in the middle, so that whatever grows or squeezes does it about its middle.
    Vec2 inward = Vec2{0.5f, 0.5f} - place.Edge;
    return parent.AddChild<UiRect>(std::move(name))
        .Hang(place.Edge, {0.5f, 0.5f}, place.At + inward * size, size)
        .Object();
}

SceneObject& Fill(SceneObject& parent, std::string name) {
    return parent.AddChild<UiRect>(std::move(name)).Stretch().Object();
}

Image& Picture(SceneObject& parent, const char* sprite, Place place, Vec2 size) {
    const Sprite* picture = Sprites::Get(sprite);
    bool native = size == Vec2();
    std::string name = std::string(sprite).starts_with("icon/") ? "Icon" : "Picture";
    Image& image =
        Area(parent, name, place, native ? Vec2{picture->Width, picture->Height} : size).Add<Image>();
    image.Picture = picture;
    image.KeepAspect = !native;
    image.TakesHits = false;
    return image;
}

Image& Dress(SceneObject& piece, const Skin& skin) {
    const Sprite* picture = Sprites::Get(skin.Picture);
    float scale = 1;
    if (picture->Border[1] == 0 && picture->Border[3] == 0)
        scale = piece.Rect()->Size().Y / (picture->Height - skin.Bottom - skin.Top);
    Image& image =
        piece.AddChild<UiRect>("Face")
            .Stretch(-skin.Left * scale, -skin.Bottom * scale, -skin.Right * scale, -skin.Top * scale)
            .Object()
            .Add<Image>();
    image.Picture = picture;
    image.Shape = Image::Mode::Sliced;
    return image;
}

static Label& MakeLabel(SceneObject& parent, Words& words, Place place, Vec2 size, float letters) {
    Label& label = Area(parent, "Text", place, size).Add<Label>();
    label.Size = letters;
    label.Shrinks = true;
    if (!words.IsTerm)
        label.SetText(std::move(words.Text));
    else if (!words.Text.empty())
        label.Object().Add<Localiser>().SetTerm(std::move(words.Text));
    return label;
}

Label& Text(SceneObject& parent, Words words, Place place, Vec2 size, float letters) {
    return MakeLabel(parent, words, place, size, letters);
}

Label& BrightText(SceneObject& parent, Words words, Place place, Vec2 size, float letters) {
    Label& label = MakeLabel(parent, words, place, size, letters);
    label.SetLook("white-brown");
    return label;
}

// --- Numbers ---

Label& Counter(SceneObject& parent, const char* icon, Place place, float width) {
    SceneObject& capsule = Area(parent, "Counter", place, {width, 78});
    Dress(capsule, Skins::Counter).TakesHits = false;
    Picture(capsule, icon, Left(-24, 0), {100, 100});
    return Text(capsule, "", {28, 0}, {width - 120, 60}, 48);
}

ProgressBar& Bar(SceneObject& parent, Place place, float width) {
    constexpr float height = 60, rim = 10;
    SceneObject& object = Area(parent, "Bar", place, {width, height});
    auto& bar = object.Add<ProgressBar>();
    Dress(object, Skins::Bar).TakesHits = false;

    // The fill is as wide as the mask, so that its ends are round at any length.
    UiRect& mask =
        object.AddChild<UiRect>("Mask").Hang({0, 0.5f}, {0, 0.5f}, {rim, 0}, {width - 2 * rim, height});
    mask.Object().Add<RectMask>();
    Dress(mask.Object(), Skins::BarFill).TakesHits = false;
    bar.ProgressBarMask = mask;
    bar.ProgressBarFill = Area(object, "Whole", {0, 0}, {width - 2 * rim, height}).Add<Image>();
    bar.ProgressBarFill->SetEnabled(false); // only measured
    bar.ProgressText = BrightText(object, "", {0, 0}, {width - 40, 50}, 36);
    return bar;
}

Image& Slot(SceneObject& parent, const char* icon, Place place, float size) {
    SceneObject& slot = Area(parent, "Slot", place, {size, size});
    Picture(slot, "ui/slot", {0, -2}, {size + 8, size + 12});
    Image& item = Picture(slot, icon, {0, 2}, {size * 0.64f, size * 0.64f});
    Label& amount =
        BrightText(item.Object(), "", {size * 0.2f, -size * 0.32f}, {size * 0.6f, 60}, size * 0.29f);
    amount.Align.X = 1;
    return item;
}

Image& Badge(SceneObject& parent, Place place) { return Picture(parent, "ui/badge-new", place, {76, 76}); }

}
