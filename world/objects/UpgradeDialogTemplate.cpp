/*
 * Builds the upgrade dialog's scene objects in code and returns the finished component switched
 * off. Build lays out a bar with a row that scrolls sideways, the cancel and accept buttons on
 * either side of it and a plate with name and price, and stores in the dialog the parts it works
 * with later. The row stays empty here: the dialog is given a template for its buttons instead,
 * and that template also ties a click to the choice component.
 */
#include "kit/Kit.h"
#include "kit/Skins.h"
#include "kit/audio/AudioAsset.h"
#include "platform/Localisation.h"
#include "platform/Scenes.h"
#include "world/objects/UpgradeDialog.h"

namespace ORVO {

// Made on the first call and kept for good, so the dialog may hold a plain pointer to it.
static const Template& ChoiceButton() {
    static const Template button("UpgradeDialogChoice", [](SceneObject& root) {
        root.Add<UiRect>().Centre({0, 0}, {230, 230});
        auto& choice = root.Add<UpgradeDialogChoice>();
        // The glow hangs on the root, while icon, star and lock hang on the button's face, so
        // moving or scaling the face leaves the glow alone. At 262 wide against 224 it stands out
        // by 19 on either side.
        choice.ButtonSelectGlow = UI::Picture(root, "ui/button-round-green", {0, -2}, {262, 262});
        UI::KitButton& button = UI::PictureButton(root, "ui/slot", {0, 0}, {224, 228});
        button.Clicked.Add(choice, &UpgradeDialogChoice::OnClick);
        SceneObject& face = button.Object();
        choice.Icon = UI::Picture(face, "ui/slot", {0, 4}, {150, 150});
        choice.Icon->KeepAspect = true;
        choice.SeasonStarImage = UI::Picture(face, "icon/star", {-80, 78}, {64, 64});
        choice.LockImage = UI::Picture(face, "icon/lock", {80, -75}, {76, 76});
    });
    return button;
}

// There is more on that side.
static Image& MoreMark(SceneObject& bar, UI::Place place, const char* icon) {
    Image& mark = UI::Picture(bar, icon, place, {70, 70});
    return mark;
}

UpgradeDialog& UpgradeDialog::Build(SceneObject& canvas) {
    SceneObject& root = canvas.AddChild("UpgradeDialog");
    root.Add<UiRect>().SetAnchors({0, 0}, {1, 0});
    root.Rect()->SetPivot({0.5f, 0});
    root.Rect()->SetSizeDelta({0, 320});
    // The pivot is on the lower edge, so the upper edge starts at -350 + 320 = -30, just below the
    // canvas.
    root.Rect()->SetAnchoredPosition({0, -350});
    root.Add<CanvasGroup>();
    auto& dialog = root.Add<UpgradeDialog>();
    dialog.ChoiceTemplate = &ChoiceButton();
    dialog.OpenAudio = AudioAsset::Get("world/choose");
    dialog.CancelAudio = AudioAsset::Get("world/choose-back");
    dialog.ConfirmAudio = AudioAsset::Get("world/choose-done");

    UiRect& bar = root.AddChild<UiRect>("Bar");
    bar.SetAnchors({0, 0.5f}, {1, 0.5f});
    // Leaves 275 free at either end for the cancel and accept buttons, which hang on the root.
    bar.SetSizeDelta({-550, 280});
    UI::Dress(bar.Object(), UI::Skins::Panel);
    dialog.BarRect = bar;

    SceneObject& view = bar.Object().AddChild("Choices");
    view.Add<UiRect>().Stretch(35, 10, 35, 10);
    view.Add<RectMask>();
    view.Add<Image>().Tint.A = 0; // the gaps between the buttons can be dragged too
    auto& scroll = view.Add<ScrollView>();
    scroll.Horizontal = true;
    scroll.Vertical = false;
    // The width of 100 is only a start, because the fitter below takes it over. The height is what
    // the bar's 280 leaves after two margins of 10.
    UiRect& content = view.AddChild<UiRect>("Content").Hang({0, 0.5f}, {0, 0.5f}, {0, 0}, {100, 260});
    LayoutGroup& row = content.Object().Add<LayoutGroup>();
    row.Flow = LayoutGroup::Direction::Horizontal;
    row.Spacing = {23, 0};
    // Half the spacing at both ends gives each button the same room: three of 230 make 3 * 253 =
    // 759.
    row.Left = row.Right = 11.5f;
    row.Align = {0, 0.5f};
    auto& fitter = content.Object().Add<SizeFitter>();
    fitter.Width = true;
    fitter.Height = false;
    scroll.Content = content;
    dialog.ChoiceScrollView = scroll;
    // These marks hang on the bar and not on the view, so they neither scroll along nor get cut
    // off by its mask.
    dialog.ScrollCutLeft = MoreMark(bar.Object(), UI::Left(-20, 0), "icon/back");
    dialog.ScrollCutRight = MoreMark(bar.Object(), UI::Right(-20, 0), "icon/next");

    UI::KitButton& cancel = UI::IconButton(root, "icon/close", UI::Left(90, 0), 150);
    cancel.Clicked.Add(dialog, &UpgradeDialog::OnCancelClick);
    dialog.CancelButton = cancel.Object();
    UI::KitButton& accept = UI::GreenButton(root, "", UI::Right(60, 0), {190, 150});
    UI::Picture(accept.Object(), "icon/check", {0, 4}, {90, 90});
    accept.Clicked.Add(dialog, &UpgradeDialog::OnAcceptClick);
    dialog.AcceptButton = accept.Object();

    // On the upper edge of the row, where it hides nothing of what is being chosen.
    SceneObject& plate = UI::Area(bar.Object(), "Plate", UI::Top(0, -38), {400, 62});
    UI::Dress(plate, UI::Skins::Counter).TakesHits = false;
    dialog.PlateRect = plate.Rect();
    Label& name = UI::Text(plate, "", {0, 3}, {900, 54}, 38);
    name.Wraps = false;
    dialog.PlateText = name.Object().Add<Localiser>();
    SceneObject& price = UI::Area(plate, "Price", UI::Right(20, 3), {PriceWidth, 54});
    UI::Picture(price, "icon/coin", UI::Left(0, 0), {50, 50});
    // Moved by half of the 52 that it is narrower, the text begins right after the coin and still
    // ends at the right edge of the price.
    dialog.PriceText = UI::Text(price, "", {26, 0}, {PriceWidth - 52, 54}, 40);
    dialog.PriceBar = price;

    root.SetActive(false);
    return dialog;
}

}
