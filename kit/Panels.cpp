#include "kit/Kit.h"
#include "kit/Skins.h"
#include "kit/audio/AudioAsset.h"
#include "kit/dialogs/Dialog.h"
#include "kit/widgets/ContentTab.h"
#include "kit/widgets/FitsWindow.h"
#include "platform/Animator.h"

namespace ORVO::UI {

SceneObject& Panel(SceneObject& parent, Words title, Place place, Vec2 size) {
    SceneObject& panel = Area(parent, "Panel", place, size);
    Dress(panel, Skins::Panel);
    if (title.IsTerm && title.Text.empty())
        return panel;
    SceneObject& ribbon = Area(panel, "Ribbon", Top(0, -50), {size.X + 70, 142});
    Dress(ribbon, Skins::Ribbon);
    // A long title ends before the button that closes the panel.
    Label& text = BrightText(ribbon, std::move(title), {0, 8}, {size.X - 200, 90}, Huge);
    text.Object().Name = "Title";
    text.SetLook("title");
    return panel;
}

Label& TitleOf(SceneObject& panel) {
    SceneObject* title = panel.FindBelow("Title");
    if (!title)
        throw Error("'" + panel.Name + "' has no title");
    return *title->Get<Label>();
}

Overlay& Dim(SceneObject& parent) {
    SceneObject& object = Fill(parent, "Overlay");
    object.Add<Image>().Tint = Color::Hex(0x2A1F3A);
    return object.Add<Overlay>();
}

// Every dialog grows out of nothing and back into it.
static const std::shared_ptr<const AnimatorController>& PopInAndOut() {
    static const auto controller = std::make_shared<const AnimatorController>(
        AnimatorController("dialog")
            .Trigger("Open")
            .Trigger("Close")
            .State("Waiting")
            .State("Open", Clip("dialog/open", 0.36f)
                               .Scale("", {{0, 0}, {0.2f, 1.05f}, {0.29f, 0.985f}, {0.36f, 1}})
                               .At(0.36f, "OnDialogOpened"))
            .State("Close", Clip("dialog/close", 0.2f)
                                .Scale("", {{0, 1}, {0.07f, 1.04f}, {0.2f, 0}})
                                .At(0.2f, "OnDialogClosed"))
            .OnAny("Open", "Open")
            .OnAny("Close", "Close"));
    return controller;
}

SceneObject& DialogPanel(Dialog& dialog, Words title, Vec2 size, bool closeButton) {
    SceneObject& object = dialog.Object();
    if (!dialog.Overlay) {
        dialog.Overlay = Dim(*object.Parent());
        dialog.Overlay->Object().SetIndex(object.Index()); // behind the dialog
    }
    if (!object.Get<Animator>())
        object.Add<Animator>().Use(PopInAndOut());
    if (!dialog.OpenSound)
        dialog.OpenSound = AudioAsset::Get("ui/open");
    if (!dialog.CloseSound)
        dialog.CloseSound = AudioAsset::Get("ui/close");
    SceneObject& panel = Panel(object, std::move(title), {0, 0}, size);
    panel.Add<FitsWindow>().Width = size.X + 100; // with the ends of its ribbon
    if (closeButton)
        CloseButton(panel).Clicked.Add(dialog, [&dialog] { dialog.CloseDialog(); });
    return panel;
}

SceneObject& Balloon(SceneObject& parent, Place place, Vec2 size) {
    // The tail covers the bubble's outline where it leaves it.
    float overlap = 7, tip = Sprites::Get("ui/bubble-tail")->Height - overlap;
    SceneObject& balloon = Area(parent, "Balloon", place, size);
    balloon.Rect()->SetPivot({0.5f, -tip / size.Y}); // it grows out of its tip
    Dress(balloon, Skins::Bubble);
    Picture(balloon, "ui/bubble-tail", Bottom(0, -tip));
    return balloon;
}

// --- Rows and lists ---

static SceneObject& Lined(SceneObject& parent, const char* name, Place place, Vec2 size, float gap,
                          LayoutGroup::Direction runs) {
    SceneObject& object = Area(parent, name, place, size);
    LayoutGroup& group = object.Add<LayoutGroup>();
    group.Flow = runs;
    group.Spacing = {gap, gap};
    group.Align = {0.5f, 0.5f};
    return object;
}

SceneObject& Row(SceneObject& parent, Place place, Vec2 size, float gap) {
    return Lined(parent, "Row", place, size, gap, LayoutGroup::Direction::Horizontal);
}

SceneObject& Column(SceneObject& parent, Place place, Vec2 size, float gap) {
    return Lined(parent, "Column", place, size, gap, LayoutGroup::Direction::Vertical);
}

static ScrollView& Scrolling(SceneObject& parent, Place place, Vec2 size, float gap, bool vertical) {
    SceneObject& object = Area(parent, "List", place, size);
    object.Add<Image>().Tint.A = 0; // the gaps between the rows can be dragged too
    object.Add<RectMask>();
    ScrollView& view = object.Add<ScrollView>();
    view.Horizontal = !vertical;
    view.Vertical = vertical;
    UiRect& content = object.AddChild<UiRect>("Content");
    LayoutGroup& group = content.Object().Add<LayoutGroup>();
    SizeFitter& fitter = content.Object().Add<SizeFitter>();
    group.Spacing = {gap, gap};
    group.Left = group.Right = group.Top = group.Bottom = 12; // room for shadows
    fitter.Width = !vertical;
    fitter.Height = vertical;
    if (vertical) {
        content.Hang({0.5f, 1}, {0.5f, 1}, {0, 0}, size);
        group.FillWidth = true;
    } else {
        content.Hang({0, 0.5f}, {0, 0.5f}, {0, 0}, size);
        group.Flow = LayoutGroup::Direction::Horizontal;
        group.Align = {0, 0.5f};
    }
    view.Content = content;
    return view;
}

ScrollView& List(SceneObject& parent, Place place, Vec2 size, float gap) {
    constexpr float bar = 18;
    ScrollView& view = Scrolling(parent, place, size, gap, true);
    view.Content->Object().Get<LayoutGroup>()->Right += bar;
    SceneObject& track = view.Object().AddChild<UiRect>("Bar").Object();
    track.Rect()->SetAnchors({1, 0}, {1, 1});
    track.Rect()->SetPivot({1, 0.5f});
    track.Rect()->SetSizeDelta({bar, -16});
    track.Add<Image>().Tint.A = 0;
    ScrollBar& scroll = track.Add<ScrollBar>();
    scroll.View = view;
    Image& handle = Fill(track, "Handle").Add<Image>();
    handle.Picture = Sprites::Get("ui/scroll-handle");
    handle.Shape = Image::Mode::Sliced;
    scroll.Handle = handle.Object().Rect();
    return view;
}

ScrollView& Strip(SceneObject& parent, Place place, Vec2 size, float gap) {
    return Scrolling(parent, place, size, gap, false);
}

SceneObject& ListRow(SceneObject& content, float height) {
    SceneObject& row = Area(content, "Row", {0, 0}, {600, height});
    Dress(row, Skins::Card);
    return row;
}

ContentTab& Tab(SceneObject& parent, Words words, int index, Vec2 size) {
    SceneObject& object = Area(parent, "Tab", {0, 0}, size);
    ContentTab& tab = object.Add<ContentTab>();
    Dress(object, Skins::Tab);
    tab.TabBackgroundImage = Dress(object, Skins::TabOn); // covers the other one
    tab.TabBackgroundColorSelected = Color();
    tab.TabBackgroundColorUnselected = {1, 1, 1, 0};
    tab.Label = Text(object, std::move(words), {0, -4}, {size.X - 40, size.Y - 20});
    tab.TextColorTabSelected = Color::Hex(0x7A4A26);
    tab.TextColorTabUnselected = Color::Hex(0xFFF4DC);
    KitButton& button = object.Add<KitButton>();
    button.Squeezes = false;
    button.Sound = "ui/tab";
    button.Clicked.Add(tab, [&tab, index] { tab.OnTabClick(index); });
    tab.UpdateState();
    return tab;
}

}
