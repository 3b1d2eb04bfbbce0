#pragma once

#include "platform/Controls.h"

#include <string>

namespace ORVO {

class ContentTab;
class Dialog;
class Overlay;
class ProgressBar;

}

// Everything on the screen is put together from these pieces, so that all dialogs, bars and buttons look
// alike: cream panels in a wooden frame, pink ribbons for titles, green buttons for going on, orange ones
// for paying.
//
//     SceneObject& panel = UI::DialogPanel(dialog, "DIALOGS/LIVES/TITLE", {900, 640});
//     dialog.TimeText = UI::Text(panel, "DIALOGS/LIVES/TIME_LEFT", {0, 120});
//     dialog.RefillButton = UI::OrangeButton(panel, "DIALOGS/LIVES/REFILL", {0, -190});
//     dialog.RefillButton->Clicked.Add(dialog, &LivesDialog::OnRefillClick);
//
// Each piece returns the component that its owner will want; the others are on its object or below it.
// Sizes are canvas units.
namespace ORVO::UI {

// What a piece says: a term of the text tables or, by `Plain`, words as they stand. "" leaves it to code.
struct Words {
    Words(const char* term) : Text(term) {}
    Words(std::string term) : Text(std::move(term)) {}
    std::string Text;
    bool IsTerm = true;
};
Words Plain(std::string text);

// Where the middle of a piece is, counted from the middle of its parent…
struct Place {
    Place(float x, float y) : At{x, y} {}
    Place(Vec2 at) : At(at) {}
    Vec2 At, Edge = {0.5f, 0.5f};
};
// …or how far it keeps from an edge or corner: `TopLeft(30, 20)` is 30 from the left, 20 from the top.
Place Top(float x, float distance);
Place Bottom(float x, float distance);
Place Left(float distance, float y);
Place Right(float distance, float y);
Place TopLeft(float fromSide, float fromTop);
Place TopRight(float fromSide, float fromTop);
Place BottomLeft(float fromSide, float fromBottom);
Place BottomRight(float fromSide, float fromBottom);

// --- Plain parts ---

SceneObject& Area(SceneObject& parent, std::string name, Place place, Vec2 size);
SceneObject& Fill(SceneObject& parent, std::string name); // all of its parent
// At its own size, unless another is given; it then fits into that. Taps go through it.
Image& Picture(SceneObject& parent, const char* sprite, Place place, Vec2 size = {});

// Sizes of letters.
constexpr float Small = 32, Normal = 42, Large = 56, Huge = 72;

Label& Text(SceneObject& parent, Words words, Place place, Vec2 size = {700, 60},
            float letters = Normal); // brown, for cream panels
Label& BrightText(SceneObject& parent, Words words, Place place, Vec2 size = {300, 60},
                  float letters = Normal); // white with a dark rim, for pictures and colours

// --- Panels ---

// With a title ribbon unless the title is "". Pieces are put on what it returns.
SceneObject& Panel(SceneObject& parent, Words title, Place place, Vec2 size);
// Dims everything behind it.
Overlay& Dim(SceneObject& parent);
// All that a dialog needs around its content: the dimmed background, a panel that pops in and out, and a
// button to close it. Its object has to be below a canvas.
SceneObject& DialogPanel(Dialog& dialog, Words title, Vec2 size, bool closeButton = true);
// The title of a panel, for those that change it.
Label& TitleOf(SceneObject& panel);
// A speech bubble; its tip points down, and lies at the place.
SceneObject& Balloon(SceneObject& parent, Place place, Vec2 size);

// --- Buttons: they squeeze and sound ---

class KitButton : public Button {
public:
    std::string Sound = "ui/click";
    bool GreysOut = true; // while it is not `Interactable`

protected:
    // With an animation "Click" of its own, the click counts when that calls `OnAnimationTrigger`.
    void Press() override;
    void ListClipEvents(ClipEvents& events) override;
    void OnLateUpdate() override;

private:
    bool grey = false;
};

KitButton& GreenButton(SceneObject& parent, Words words, Place place, Vec2 size = {375, 150});
KitButton& OrangeButton(SceneObject& parent, Words words, Place place, Vec2 size = {375, 150});
KitButton& CreamButton(SceneObject& parent, Words words, Place place,
                       Vec2 size = {375, 150}); // for what can wait
// Orange, with a coin beside the price, which is the label below it.
KitButton& PriceButton(SceneObject& parent, Place place, Vec2 size = {300, 150});
KitButton& CloseButton(SceneObject& panel); // at its upper right corner
KitButton& IconButton(SceneObject& parent, const char* icon, Place place, float size = 120);
// A picture that can be clicked.
KitButton& PictureButton(SceneObject& parent, const char* sprite, Place place, Vec2 size = {});
// Nothing to see: what lies there can be clicked.
KitButton& HiddenButton(SceneObject& parent, Place place, Vec2 size);

// --- Numbers ---

// A capsule with an icon; returns the number.
Label& Counter(SceneObject& parent, const char* icon, Place place, float width = 290);
ProgressBar& Bar(SceneObject& parent, Place place, float width = 650);
// A round slot for an item, with its amount at the lower right, which is the label below it.
Image& Slot(SceneObject& parent, const char* icon, Place place, float size = 174);
// The mark that asks to be looked at.
Image& Badge(SceneObject& parent, Place place);

// --- Rows and lists ---

// What is put into them stands side by side, or one below the other.
SceneObject& Row(SceneObject& parent, Place place, Vec2 size, float gap = 24);
SceneObject& Column(SceneObject& parent, Place place, Vec2 size, float gap = 24);
// One that scrolls. Its rows are children of `*list.Content`.
ScrollView& List(SceneObject& parent, Place place, Vec2 size, float gap = 12);
ScrollView& Strip(SceneObject& parent, Place place, Vec2 size, float gap = 12); // from left to right
SceneObject& ListRow(SceneObject& content, float height = 150);

// The tab number `index` of a row of them; the dialog sets its `TabChangeHandler`.
ContentTab& Tab(SceneObject& parent, Words words, int index, Vec2 size = {280, 90});

// --- Things to set ---

Toggle& CheckBox(SceneObject& parent, Words words, Place place, float width = 400);
TextField& Field(SceneObject& parent, Words hint, Place place, float width = 500);
Slider& SlideBar(SceneObject& parent, Place place, float width = 500);
DropDown& Choice(SceneObject& parent, Place place, float width = 400);

}
