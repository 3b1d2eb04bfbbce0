/*
 * Builds the tree of objects behind the story popup and hands its parts to the StoryPopup
 * component. Children added later lie in front of earlier ones, so the order of the calls in Build
 * is the order of depth: picture, airs, things, people, bars, tap layer, balloon, skip button.
 * What slides or pops up is built in its hidden state: the bars and the balloon lie outside the
 * popup's edges, while the airs, the name tag and the skip button are inactive.
 */
#include "kit/Effects.h"
#include "kit/Kit.h"
#include "kit/tutorials/TutorialLayer.h"
#include "kit/widgets/CoversWindow.h"
#include "kit/widgets/FitsWindow.h"
#include "platform/Animator.h"
#include "platform/Localisation.h"
#include "platform/Scenes.h"
#include "story/StoryBook.h"
#include "story/popup/StoryPopup.h"

namespace ORVO {

namespace {

constexpr Vec2 BalloonSize = {1560, 290};

// Grows out of the balloon's upper edge, behind it.
const Template& NameTag() {
    static const Template tag("name tag", [](SceneObject& root) {
        root.Add<UiRect>().Hang({0.5f, 1}, {0.5f, 0}, {0, 0}, {420, 90});
        auto& name = root.Add<StoryPopupNameTag>();
        SceneObject& back = UI::Area(root, "Name", {0, 0}, {0, 0});
        // The same -76 as `Sunk` in the tag's code, as the tip's place below is the same as
        // `TipPlace`; change them together. Sunk, the board of 84 shows 8 units above the tag's
        // lower edge, and risen to -3 it shows 81.
        back.Rect()->Hang({0.5f, 0}, {0.5f, 0}, {0, -76}, {360, 84});
        name.NameTagBackground = back.Add<Image>();
        name.NameTagBackground->Picture = Sprites::Get("story/name");
        name.NameTagBackground->Shape = Image::Mode::Sliced;
        Image& frame = UI::Fill(back, "Frame").Add<Image>(); // of the balloon's wood
        frame.Picture = Sprites::Get("story/name-frame");
        frame.Shape = Image::Mode::Sliced;
        name.NameTag = UI::BrightText(back, "", {0, 2}, {310, 66}, 46);
        name.NameTag->Object().Add<Localiser>();
        SceneObject& line = root.AddChild("Line");
        line.Add<UiRect>().Hang({0.5f, 0}, {0.5f, 0}, {0, -8}, {0, 12});
        name.Line = line.Add<Image>();
        name.Line->Tint = Color::Hex(0x7A4A26);
        name.BalloonTip = UI::Picture(root, "story/tip", {0, 0});
        name.BalloonTip->Object().Rect()->Hang({0.5f, 0}, {0.5f, 0}, {225, -21}, {90, 86});
        // Comes after the last image is added, so that none of them keeps a tap from the layer
        // behind the balloon that goes on with the talk. Labels are passed over.
        for (Drawable* part : root.GetAllInChildren<Drawable>())
            if (auto* image = dynamic_cast<Image*>(part))
                image->TakesHits = false;
        root.SetActive(false);
    });
    return tag;
}

// A beam of the same wood as the balloon's frame, above and below the picture.
Ref<Image> Bar(SceneObject& popup, const char* name, float edge) {
    constexpr float width = 6000, height = 48, line = 7; // beyond the edges of every window
    SceneObject& bar = popup.AddChild(name);
    // `edge` is 1 for the top and 0 for the bottom, and serves as anchor and pivot alike. The top
    // bar's upper side is 110 above the popup's edge, so with its height of 48 it waits 62 units
    // out of view.
    bar.Add<UiRect>().Hang({0.5f, edge}, {0.5f, edge}, {0, edge > 0 ? 110.0f : -110.0f}, {width, height});
    Image& image = bar.Add<Image>();
    image.Tint = Color::Hex(0xC98D55);
    image.TakesHits = false;
    // Both strips lie along the side that faces the picture, hence 1 - edge: the dark one on the
    // rim, the light one 7 units further into the bar.
    for (auto [place, tint] : {std::pair(0.0f, 0x5F3A1C), {line, 0xE6B780}}) {
        SceneObject& strip = bar.AddChild("Line");
        strip.Add<UiRect>().Hang({0.5f, 1 - edge}, {0.5f, 1 - edge}, {0, edge > 0 ? place : -place},
                                 {width, line});
        strip.Add<Image>().Tint = Color::Hex(tint);
        strip.Get<Image>()->TakesHits = false;
    }
    return image;
}

// Between the picture and the people.
Ref<SceneObject> Air(SceneObject& popup, const std::string& effect) {
    // A stage without an effect gets an empty Ref, so whoever shows a scene has to check for it.
    if (effect.empty())
        return {};
    SceneObject& air = UI::Area(popup, "Air", {0, 60}, {0, 0});
    Effects::Add(air, effect).Object().SetLocalScale(100); // a unit of the world in the canvas
    air.SetActive(false);
    return air;
}

SceneObject& PlaceOnStage(SceneObject& popup, const char* name, float x) {
    return UI::Area(popup, name, UI::Bottom(x, -110), {10, 0});
}

void BuildBalloon(SceneObject& canvas, StoryPopup& popup) {
    SceneObject& balloon = canvas.AddChild("Balloon");
    // Waits below the popup: its top is at -400 + 290 = -110, and a name tag of 90 on it still
    // ends at -20.
    balloon.Add<UiRect>().Hang({0.5f, 0}, {0.5f, 0}, {0, -400}, BalloonSize);
    popup.Balloon = balloon.Rect();
    // Added before the face, so that the names can sink behind it.
    popup.NameTags = UI::Fill(balloon, "NameTags");
    popup.NameTagTemplate = &NameTag();
    SceneObject& face = balloon.AddChild("Face");
    face.Add<UiRect>().Stretch(-21, -31, -21, -11); // its shadow reaches out
    popup.TextBalloon = face.Add<Image>();
    popup.TextBalloon->Shape = Image::Mode::Sliced;
    popup.TextBalloon->TakesHits = false;
    popup.BalloonText = UI::Text(balloon, "", {0, 2}, {1290, 200}, 50);
    popup.BalloonText->Object().Add<Localiser>();

    popup.ContinueArrow = AddContinueArrow(balloon, {118, 26});
}

}

StoryPopup& StoryPopup::Build(ORVO::SceneObject& canvas) {
    // Asks for 1620 units of width, which leaves the balloon 30 on either side.
    ORVO::SceneObject& object = FitsWindow::Fill(canvas, "StoryPopup", BalloonSize.X + 60);
    auto& popup = object.Add<StoryPopup>();
    popup.BackgroundImage = UI::Picture(object, "story/garden", {0, 60}, {2430, 1367});
    popup.BackgroundImage->Object().Add<CoversWindow>();
    popup.BackgroundImage->Tint.A = 0;
    popup.BackgroundImage->TakesHits = true; // the garden behind it rests
    // Each scene keeps a pointer to its stage, so the book's stages must be loaded before this and
    // stay where they are afterwards. The airs are created here too, which puts them in front of
    // the picture and behind the boxes that follow.
    for (const StoryStage& stage : StoryBook::Instance().Stages)
        popup.StoryScenes.push_back({stage.Name, stage.Picture, Sprites::Get("ui/panel"),
                                     Sprites::Get("story/tip"), Sprites::Get("ui/button-blue"), Color(),
                                     Sprites::Get("story/continue"), &stage, Air(object, stage.Air),
                                     stage.Light});
    // Things come first and so stand behind the people, and those at the sides stand in front of
    // those in the centre.
    for (auto [name, box, x] : {std::tuple("LeftObjects", &popup.LeftObjectBox, -700.0f),
                                {"RightObjects", &popup.RightObjectBox, 700.0f},
                                {"CenterObjects", &popup.CenterObjectBox, 0.0f},
                                {"CenterCharacters", &popup.CenterCharacterBox, 0.0f},
                                {"LeftCharacters", &popup.LeftCharacterBox, -700.0f},
                                {"RightCharacters", &popup.RightCharacterBox, 700.0f}})
        *box = PlaceOnStage(object, name, x);
    popup.TopBlackBar = Bar(object, "TopBar", 1);
    popup.BottomBlackBar = Bar(object, "BottomBar", 0);
    popup.ContinueLayer = UI::Fill(object, "Continue").Add<Button>();
    popup.ContinueLayer->Squeezes = false;
    // Unseen, but it gives the button an area to be tapped.
    popup.ContinueLayer->Object().Add<Image>().Tint.A = 0;
    popup.ContinueLayer->Clicked.Add(popup, &StoryPopup::OnContinueClick);
    BuildBalloon(object, popup);

    // Comes after the tap layer, so that a tap on it skips and does not just go on.
    UI::KitButton& skip = UI::PictureButton(object, "ui/button-blue", UI::TopRight(36, 22), {190, 92});
    skip.Clicked.Add(popup, &StoryPopup::OnSkipClick);
    popup.SkipButton = skip.Object().Get<Image>();
    popup.SkipButton->KeepAspect = false;
    popup.SkipButton->Shape = Image::Mode::Sliced;
    popup.SkipButtonText = UI::BrightText(skip.Object(), "STORY_POPUP/SKIP", {0, 6}, {150, 60}, 38);
    popup.SkipButtonText->SetLook("white-blue");
    skip.Object().SetActive(false);

    return popup;
}

}
