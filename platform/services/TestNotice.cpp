#include "platform/services/TestNotice.h"

#include "base/Text.h"
#include "platform/Controls.h"
#include "platform/Engine.h"
#include "platform/Localisation.h"
#include "platform/Scenes.h"

#include <cmath>

namespace ORVO {

namespace {

const Color Wood = Color::Hex(0x6B4226), Leaf = Color::Hex(0x5FA845), Sky = Color::Hex(0xBFE6F2),
            Meadow = Color::Hex(0x8CC152), Sun = Color::Hex(0xFFD35A), Petal = Color::Hex(0xF08AA8);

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
    float Length = 6;

    float Left() const { return std::max(Length - played, 0.0f); }

protected:
    void OnCreate() override {
        SceneObject& field = Object();
        AddImage(field, "sky", "", Sky, {0, 0}, {1000, 440});
        sun = &AddImage(field, "sun", "particle/dust", Sun, {-330, 0}, {130, 130});
        AddImage(field, "meadow", "", Meadow, {0, -170}, {1000, 100});
        stem = &AddImage(field, "stem", "", Leaf, {0, -120}, {18, 10});
        for (int i = 0; i < 7; ++i)
            petals.push_back(&AddImage(field, "petal", "particle/dust", i == 6 ? Sun : Petal, {0, 0}, {1, 1}));
        Grow();
    }
    void OnUpdate() override {
        played += Time::Frame();
        Grow();
    }

private:
    void Grow() {
        float grown = Clamp01(played / (Length * 0.6f)), open = Clamp01(played / (Length * 0.4f) - 1.5f);
        grown = grown * grown * (3 - 2 * grown);
        float height = 10 + 230 * grown, sway = 10 * std::sin(played * 2) * grown;
        sun->Object().Rect()->SetAnchoredPosition({-330, -60 + 190 * Clamp01(played / Length)});
        stem->Object().Rect()->SetSize({18, height});
        stem->Object().Rect()->SetAnchoredPosition({0, -130 + height / 2});
        Vec2 head = {sway, -130 + height};
        for (int i = 0; i < 7; ++i) {
            float angle = float(i) * Pi / 3 + played * 0.3f, size = i == 6 ? 46 : 66;
            Vec2 out = i == 6 ? Vec2() : Vec2{std::cos(angle), std::sin(angle)} * (46 * open);
            petals[std::size_t(i)]->Object().Rect()->SetAnchoredPosition(head + out);
            petals[std::size_t(i)]->Object().Rect()->SetSize(Vec2{size, size} * (0.3f + 0.7f * open));
        }
    }

    Image *sun = nullptr, *stem = nullptr;
    std::vector<Image*> petals;
    float played = 0;
};

class NoticeSheet : public Component {
public:
    void Build(const TestNotice& notice, std::function<void(int)> newAnswer) {
        answer = std::move(newAnswer);
        bool advert = notice.ClipSeconds > 0;
        Object().Add<UiRect>().Stretch();
        Canvas& canvas = Object().Add<Canvas>();
        canvas.Layer = Layer::Errors;
        canvas.Order = 100;

        SceneObject& shade = Object().AddChild("shade");
        shade.Add<UiRect>().Stretch(-200, -200, -200, -200);
        shade.Add<Image>().Tint = {0, 0, 0, advert ? 0.85f : 0.55f};

        Vec2 size = advert ? Vec2{1160, 840} : Vec2{900, 520};
        SceneObject& panel = AddImage(Object(), "panel", "ui/panel", {}, {0, 0}, size).Object();
        if (advert) {
            SceneObject& field = panel.AddChild("clip");
            field.Add<UiRect>().Centre({0, 110}, {1000, 440});
            field.Add<RectMask>();
            clip = &field.Add<FlowerClip>();
            clip->Length = float(notice.ClipSeconds);
        }
        Label& text = AddLabel(panel, "text", 44, {0, advert ? -160.0f : 60.0f},
                               {size.X - 160, advert ? 90.0f : 220.0f});
        text.SetText(FormatList(Localisation::Translate(notice.Text), notice.Values));
        countdown = &AddLabel(panel, "countdown", 36, {0, -235}, {size.X - 160, 50});

        Label& mark = AddLabel(panel, "mark", 34, {0, size.Y / 2 + 30}, {400, 60});
        mark.SetText(Localisation::Translate("STAND_IN/MARK"));
        mark.Tint = {};

        int count = int(notice.Buttons.size());
        for (int i = 0; i < count; ++i) {
            float place = (float(i) - float(count - 1) / 2) * 340;
            Image& face = AddImage(panel, "button", i == 0 ? "ui/button-green" : "ui/button-orange", {},
                                   {place, -size.Y / 2 + 105}, {310, 120});
            Label& word = AddLabel(face.Object(), "word", 40, {0, 6}, {250, 60});
            word.SetText(Localisation::Translate(notice.Buttons[std::size_t(i)]));
            word.Tint = {};
            Button& button = face.Object().Add<Button>();
            button.Clicked.Add(*this, [this, i] { Press(i); });
            buttons.push_back(&button);
        }
        OnUpdate();
    }

protected:
    void OnUpdate() override {
        bool running = clip && clip->Left() > 0;
        if (clip) {
            buttons.front()->Object().SetActive(!running);
            countdown->SetText(running ? Format(Localisation::Translate("STAND_IN/ADVERT_REWARD"),
                                                int(std::ceil(clip->Left())))
                                       : Localisation::Translate("STAND_IN/ADVERT_EARNED"));
        }
        if (!running && (shown += Time::Frame()) > 1.5f && Engine::Options().Headless)
            Press(0);
    }

private:
    void Press(int button) {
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

void TestNotice::Show(const TestNotice& notice, std::function<void(int)> answer) {
    Building together;
    SceneObject& root = Scenes::AddRoot("TestNotice");
    Scenes::Persist(root);
    root.Add<NoticeSheet>().Build(notice, std::move(answer));
}

}
