/*
 * Shows a sheet with a text and buttons, and answers once with the number of the button pressed.
 * Show makes a root object and lets NoticeSheet build everything under it; Press removes the root
 * and gives the answer. For an advert the sheet also holds a FlowerClip, an animation drawn from
 * the time played, and the time it has left decides which button is to be seen.
 */
#include "platform/services/TestNotice.h"

#include "base/Text.h"
#include "platform/Controls.h"
#include "platform/Engine.h"
#include "platform/Input.h"
#include "platform/Localisation.h"
#include "platform/Scenes.h"

#include <cmath>

namespace ORVO {

namespace {

const Color Wood = Color::Hex(0x6B4226), Leaf = Color::Hex(0x5FA845), Sky = Color::Hex(0xBFE6F2),
            Meadow = Color::Hex(0x8CC152), Sun = Color::Hex(0xFFD35A);

// An empty sprite name leaves Picture unset, for areas of plain colour such as the sky and the
// stem.
Image& AddImage(SceneObject& parent, const char* name, const char* sprite, Color tint, Vec2 place,
                Vec2 size) {
    SceneObject& object = parent.AddChild(name);
    object.Add<UiRect>().Centre(place, size);
    Image& image = object.Add<Image>();
    if (*sprite)
        image.Picture = Sprites::Get(sprite);
    image.Shape = Image::Mode::Sliced;
    image.Tint = tint;
    return image;
}

Label& AddLabel(SceneObject& parent, const char* name, float size, Vec2 place, Vec2 area) {
    SceneObject& object = parent.AddChild(name);
    object.Add<UiRect>().Centre(place, area);
    Label& label = object.Add<Label>();
    label.Size = size;
    label.Tint = Wood;
    label.Shrinks = true;
    return label;
}

// A flower that takes its time: the advert that our own game would show.
class FlowerClip : public Component {
public:
    // Must be above 0, as Part divides by it. The sheet makes a clip only when ClipSeconds is, and
    // sets the length after adding it.
    float Length = 6;

    float Left() const { return std::max(Length - played, 0.0f); }

protected:
    void OnCreate() override {
        SceneObject& field = Object();
        AddImage(field, "sky", "", Sky, {0, 0}, {1000, 440});
        sun = &AddImage(field, "sun", "particle/light", Sun, {-330, 0}, {260, 260});
        AddImage(field, "meadow", "", Meadow, {0, -180}, {1000, 80});
        stem = &AddImage(field, "stem", "", Leaf, {0, -140}, {14, 10});
        for (Image*& leaf : leaves)
            leaf = &AddImage(field, "leaf", "particle/leaf", {}, {0, -140}, {1, 1});
        for (Image*& petal : petals)
            petal = &AddImage(field, "petal", "particle/petal", {}, {0, 0}, {1, 1});
        heart = &AddImage(field, "heart", "particle/crumb", Sun, {0, 0}, {1, 1});
        Grow();
    }
    void OnUpdate() override {
        played += Time::Frame();
        Grow();
    }

private:
    // From 0 to 1 between two parts of the clip's length, beginning and ending gently.
    float Part(float from, float to) const {
        // Clamped, so the result stays 0 before `from` and 1 after `to`. With 0.5 and 0.85 in a
        // clip of 6 seconds, 4.05 seconds is halfway and gives 0.5; a quarter of the way gives
        // only about 0.16.
        float part = Clamp01((played / Length - from) / (to - from));
        return part * part * (3 - 2 * part);
    }
    static void Put(Image& image, Vec2 place, float size, float angle = 0) {
        image.Object().Rect()->SetAnchoredPosition(place);
        image.Object().Rect()->SetSize({size, size});
        image.Object().SetLocalRotation(Quat::AboutZ(angle));
    }

    // Sets every part from `played` alone and adds nothing up, so a long frame can't distort the
    // flower.
    void Grow() {
        float height = 10 + 220 * Part(0, 0.6f), open = Part(0.5f, 0.85f), sway = 4 * std::sin(played * 2);
        Put(*sun, {-330, -40 + 160 * Part(0, 1)}, 260);
        stem->Object().Rect()->SetSize({14, height});
        // The place is the middle of the stem, so half the height is added to keep its foot at
        // -145: height 10 puts it at -140, height 230 at -30.
        stem->Object().Rect()->SetAnchoredPosition({0, -145 + height / 2});
        for (int i = 0; i < 2; ++i) {
            float side = i == 0 ? 1.0f : -1.0f, size = 90 * Part(0.25f, 0.6f);
            // A leaf moves outwards by 0.45 of its size, so its inner end stays at the stem as it
            // grows. The left one is turned by 90 - sway to mirror the right one.
            Put(*leaves[i], {side * size * 0.45f, -125 + height * 0.3f}, size, i == 0 ? sway : 90 - sway);
        }
        // The top of the stem: from -135 at the start to 85 when fully grown.
        Vec2 head = {0, -145 + height};
        for (int i = 0; i < 8; ++i) {
            float angle = float(i) * 45 + sway, size = 30 + 60 * open;
            // Eight petals stand 45 degrees apart, and as the flower opens their distance from the
            // head goes from 10 to 52 and their size from 30 to 90.
            Vec2 out = Vec2{std::cos(angle * Pi / 180), std::sin(angle * Pi / 180)} * (10 + 42 * open);
            Put(*petals[i], head + out, size, angle - 30);
        }
        Put(*heart, head, 30 + 30 * open, sway);
    }

    Image *sun = nullptr, *stem = nullptr, *heart = nullptr;
    Image *leaves[2] = {}, *petals[8] = {};
    float played = 0;
};

// The sheet itself. Build is called once, right after the component is added; from then on
// OnUpdate looks after the clip, the back key and games without a window.
class NoticeSheet : public Component {
public:
    void Build(const TestNotice& notice, std::function<void(int)> newAnswer) {
        answer = std::move(newAnswer);
        bool advert = notice.ClipSeconds > 0;
        Object().Add<UiRect>().Stretch();
        Canvas& canvas = Object().Add<Canvas>();
        canvas.Layer = Layer::Front;
        canvas.Order = 100;

        SceneObject& shade = Object().AddChild("shade");
        shade.Add<UiRect>().Stretch(-200, -200, -200, -200);
        shade.Add<Image>().Tint = {0, 0, 0, advert ? 0.85f : 0.55f};

        Vec2 size = advert ? Vec2{1160, 840} : Vec2{900, 520};
        SceneObject& panel = AddImage(Object(), "panel", "ui/panel", {}, {0, 0}, size).Object();
        if (advert) {
            SceneObject& field = panel.AddChild("clip");
            field.Add<UiRect>().Centre({0, 125}, {1000, 440});
            field.Add<RectMask>();
            clip = &field.Add<FlowerClip>();
            clip->Length = float(notice.ClipSeconds);
        }
        Label& text = AddLabel(panel, "text", 44, {0, advert ? -135.0f : 50.0f},
                               {size.X - 160, advert ? 90.0f : 220.0f});
        text.SetText(FormatList(Localisation::Translate(notice.Text), notice.Values));
        // Made for each notice, but given a text only when there is a clip.
        countdown = &AddLabel(panel, "countdown", 36, {0, -192}, {size.X - 160, 50});

        Image& ribbon = AddImage(panel, "mark", "ui/ribbon", {}, {0, size.Y / 2 - 14}, {420, 140});
        Label& mark = AddLabel(ribbon.Object(), "word", 44, {0, 10}, {260, 60});
        mark.SetText(Localisation::Translate(notice.Mark));
        mark.Tint = {};

        int count = int(notice.Buttons.size());
        for (int i = 0; i < count; ++i) {
            // The row is centred, 340 apart: two buttons stand at -170 and 170, three at -340, 0
            // and 340.
            float place =
                advert ? 0 : (float(i) - float(count - 1) / 2) * 340; // an advert shows one at a time
            Image& face = AddImage(panel, "button", i == 0 ? "ui/button-green" : "ui/button-orange", {},
                                   {place, -size.Y / 2 + 130}, {310, 120});
            Label& word = AddLabel(face.Object(), "word", 40, {0, 6}, {250, 60});
            word.SetText(Localisation::Translate(notice.Buttons[std::size_t(i)]));
            word.Tint = {};
            Button& button = face.Object().Add<Button>();
            button.Clicked.Add(*this, [this, i] { Press(i); });
            buttons.push_back(&button);
        }
        // Brings button and countdown into the right state at once, so that an advert doesn't show
        // both buttons for a frame.
        OnUpdate();
    }

protected:
    void OnUpdate() override {
        bool running = clip && clip->Left() > 0;
        if (clip) {
            // An advert needs two buttons. With one, first and last would be the same, and the
            // second call would hide it when the clip is over.
            buttons.front()->Object().SetActive(!running);
            buttons.back()->Object().SetActive(running);
            // Rounded up, so 0.2 seconds left still reads 1, and 0 is never shown while the clip
            // runs.
            countdown->SetText(running ? Format(Localisation::Translate("STAND_IN/ADVERT_REWARD"),
                                                int(std::ceil(clip->Left())))
                                       : Localisation::Translate("STAND_IN/ADVERT_EARNED"));
        }
        // Back presses the last button, which declines or closes. After a clip that one is hidden,
        // so back presses the first, the only one to be seen.
        if (Input::BackPressed())
            return Press(clip && !running ? 0 : int(buttons.size()) - 1);
        // The time counts only while no clip is running, so without a window an advert still plays
        // to its end, and the first button is pressed about 1.5 seconds later.
        if (!running && (shown += Time::Frame()) > 1.5f && Engine::Options().Headless)
            Press(0);
    }

private:
    void Press(int button) {
        // The back key and a click can come in the same frame; only the first of them is answered.
        if (pressed)
            return;
        pressed = true;
        Object().Destroy();
        if (answer)
            answer(button);
    }

    std::function<void(int)> answer;
    FlowerClip* clip = nullptr;
    Label* countdown = nullptr;
    std::vector<Button*> buttons;
    float shown = 0;
    bool pressed = false;
};

}

// Looks for the root by its name, which has to stay the same as in Show.
bool TestNotice::IsOpen() { return Scenes::FindActive("TestNotice"); }

void TestNotice::Show(const TestNotice& notice, std::function<void(int)> answer) {
    Building together;
    SceneObject& root = Scenes::AddRoot("TestNotice");
    Scenes::Persist(root);
    root.Add<NoticeSheet>().Build(notice, std::move(answer));
}

}
