/*
 * Builds the pieces that the editor's pages are made of and runs its dialogs. Open sheets share
 * one stack: Open puts a sheet on top, Close takes it off and tells the next one when it was
 * uncovered, and OnUpdate uses these times to give the enter key to the top sheet alone. The free
 * functions put together labels, buttons, fields and choices in one style. TextList keeps a few
 * rows and moves them along as it scrolls, filling them in its late update.
 */
#include "editor/kit/EditorKit.h"

#include "kit/Skins.h"
#include "platform/Drawing.h"
#include "platform/Engine.h"
#include "platform/Input.h"
#include "platform/Scenes.h"
#include "platform/Stages.h"

#include <algorithm>

namespace ORVO::LevelEditor {

// Squeezes each channel into a middle range and keeps alpha: pure red {1, 0, 0} becomes {0.86,
// 0.47, 0.4}.
Color Calm(Color pure) {
    return {0.5f + 0.36f * pure.R, 0.47f + 0.3f * pure.G, 0.4f + 0.36f * pure.B, pure.A};
}

float ToolScale() {
    const Camera* camera = Camera::Main();
    if (!camera)
        return 1;
    // With 1080 units over the height, a window of 900 pixels has 0.83 pixels to a unit and gives
    // scale 1; one of 1800 has 1.67 and gives 0.5. Below 900 the clamp holds it at 1, from 2250 on
    // at 0.4.
    float pixels = Stages::WindowSize().Y * Canvas::UnitSize() / (2 * camera->HalfHeight); // of a unit
    return std::clamp(900 / 1080.0f / pixels, 0.4f, 1.0f);
}

// Shared by all sheets. One that was destroyed while open leaves an empty Ref here until the next
// Open or Close sweeps it out, so readers have to check for that.
static std::vector<Ref<Sheet>> open; // the last one lies on top

// A green button.
class MainButton : public Component {};

void Sheet::Open() {
    // Taken off first, so that a sheet opened again moves to the top and isn't in the stack twice.
    NavigationManager::Remove(*this);
    NavigationManager::AddToStack(*this);
    std::erase_if(open, [this](const Ref<Sheet>& each) { return !each || each == this; });
    open.push_back(*this);
    openedAt = Time::Game();
    Object().MoveToEnd();
    Object().SetActive(true);
    // Only the width counts: paper 1230 wide on a sheet of 992 shrinks to 0.8. Paper has to be
    // there by now, so AddPaper comes before the first Open.
    Paper->SetLocalScale(std::min(1.0f, Object().Rect()->Size().X / (Paper->Rect()->Size().X + 10)));
}

// Before the first close this lies a second or more back, so ClosedJustNow says no, and it differs
// from the 0 that openedAt and uncoveredAt start with.
double Sheet::closedAt = -1;

void Sheet::Close() {
    NavigationManager::Remove(*this);
    Object().SetActive(false);
    closedAt = Time::Game();
    std::erase_if(open, [this](const Ref<Sheet>& each) { return !each || each == this; });
    if (!open.empty())
        open.back()->uncoveredAt = closedAt;
}

// The enter key presses the green button. The same press doesn't answer what it has led to, nor what lay
// below.
void Sheet::OnUpdate() {
    if (!Input::WentDown(Key::Enter) || open.empty() || open.back() != this || Time::Game() == openedAt ||
        Time::Game() == uncoveredAt)
        return;
    // The first green button that is active gets the press, and the search ends there; hidden ones
    // are passed over.
    for (MainButton* main : Paper->GetAllInChildren<MainButton>())
        if (main->Object().IsActiveInScene())
            return main->Get<Button>()->Clicked();
}

bool Sheet::IsAnyOpen() {
    return std::any_of(open.begin(), open.end(), [](const Ref<Sheet>& each) { return bool(each); });
}

bool Sheet::ClosedJustNow() {
    double since = Time::Game() - closedAt;
    return since >= 0 && since < 0.3;
}

void Sheet::AddPaper(const std::string& title, Vec2 size) {
    Image& dim = Object().Add<Image>();
    dim.Tint = Color::Hex(0x24364A, 0.45f);
    SceneObject& paper = UI::Area(Object(), "Paper", {0, 0}, size);
    UI::Dress(paper, UI::Skins::Card);
    Label& label = Caption(paper, title, UI::TopLeft(50, 34), {size.X - 100, 50});
    label.Size = 38;
    Paper = paper;
}

Label& Caption(SceneObject& parent, const std::string& text, UI::Place place, Vec2 size) {
    Label& label = UI::Text(parent, UI::Plain(text), place, size, Letters);
    label.Align.X = 0;
    return label;
}

UI::KitButton& Command(SceneObject& parent, const std::string& text, UI::Place place, Vec2 size,
                       std::function<void()> press, bool main) {
    SceneObject& object = UI::Area(parent, text, place, size);
    UI::KitButton& button = object.Add<UI::KitButton>();
    UI::Dress(object, main ? UI::Skins::GreenButton : UI::Skins::Field);
    Vec2 room = {size.X - 8, size.Y - 8};
    Label& label = main ? UI::BrightText(object, UI::Plain(text), {0, 2}, room, ButtonLetters)
                        : UI::Text(object, UI::Plain(text), {0, 0}, room, ButtonLetters);
    if (main) {
        label.SetLook("white-green");
        // This mark is what Sheet::OnUpdate looks for when enter is pressed.
        object.Add<MainButton>();
    }
    button.Clicked.Add(button, std::move(press));
    return button;
}

Button& Arrow(SceneObject& parent, const char* name, float turn, UI::Place place,
              std::function<void()> press) {
    SceneObject& object = UI::Area(parent, name, place, {42, 42});
    object.Add<Image>().Tint = Color::Hex(0xFFF8E8);
    UI::Picture(object, "icon/next", {0, 0}, {30, 30}).Object().SetLocalRotation(Quat::AboutZ(turn));
    Button& button = object.Add<Button>();
    button.Clicked.Add(button, std::move(press));
    return button;
}

TextField& LowField(SceneObject& parent, const std::string& hint, UI::Place place, float width) {
    SceneObject& space = UI::Area(parent, "Low", place, {width, LowHeight});
    TextField& field = UI::Field(space, UI::Plain(hint), {0, 0}, width);
    field.Object().Rect()->Stretch();
    field.Shown->Size = field.Hint->Size = Letters;
    field.Shown->Object().Parent()->Rect()->Stretch(14, 2, 10, 2);
    return field;
}

DropDown& LowChoice(SceneObject& parent, std::vector<std::string> choices, UI::Place place, float width) {
    // Static because each choice keeps only a pointer to it, which must stay good after this
    // returns.
    static const Template row("low choice row", [](SceneObject& root) {
        root.Add<UiRect>().Centre({0, 0}, {200, 46});
        root.Add<Image>().Tint = Color::Hex(0xFFFDF6);
        root.Add<UI::KitButton>().Squeezes = false;
        Label& label = Caption(root, "", {0, 0}, {});
        label.Object().Rect()->Stretch(14, 0, 4, 0);
        label.Wraps = false;
    });
    SceneObject& space = UI::Area(parent, "Low", place, {width, LowHeight});
    DropDown& choice = UI::Choice(space, {0, 0}, width);
    choice.Object().Rect()->Stretch();
    choice.Shown->Object().Rect()->Stretch(14, 0, 44, 0);
    choice.Shown->Size = Letters;
    choice.Shown->Wraps = false;
    // Centred 26 from the right edge, the icon takes up 11 to 41, inside the 44 that the text
    // leaves free.
    choice.Object().FindChild("Icon")->Rect()->Hang({1, 0.5f}, {0.5f, 0.5f}, {-26, 0}, {30, 30});
    choice.Row = &row;
    choice.SetChoices(std::move(choices));
    return choice;
}

PictureSwitch& PictureSwitch::Build(SceneObject& parent, const char* picture, UI::Place place, float size) {
    Image& image = UI::Picture(parent, picture, place, {size, size});
    image.TakesHits = true;
    PictureSwitch& made = image.Object().Add<PictureSwitch>();
    made.picture = image;
    return made;
}

void PictureSwitch::OnLateUpdate() {
    float light = IsOn() ? 1 : 0.3f;
    picture->Tint = {light, light, light, 1};
}

// --- Lists ---

TextList& TextList::Build(SceneObject& parent, UI::Place place, Vec2 size) {
    SceneObject& frame = UI::Area(parent, "TextList", place, size);
    UI::Dress(frame, UI::Skins::Inner);
    TextList& list = frame.Add<TextList>();
    ScrollView& view = UI::List(frame, {0, 0}, {size.X - 24, size.Y - 24}, 0);
    list.view = view;
    SceneObject& space = UI::Area(view.Content->Object(), "Space", {0, 0}, {size.X - 60, 0});
    list.space = space.Rect();
    // At 400 high that makes 7 + 3 = 10 rows, enough for those cut off at both edges while
    // scrolling.
    int count = int(size.Y / RowHeight) + 3;
    for (int i = 0; i < count; ++i) {
        SceneObject& object = UI::Area(space, "Row", UI::Top(0, 0), {size.X - 60, RowHeight});
        Row& row = list.rows.emplace_back();
        row.Object = object;
        row.Mark = object.Add<Image>();
        row.Mark->Tint = Color::Hex(0xF2A33A, 0);
        row.Text = Caption(object, "", {0, 0}, {size.X - 90, RowHeight});
        row.Text->Wraps = false;
        Button& button = object.Add<Button>();
        button.Squeezes = false;
        // A row shows other texts as the list scrolls, so its index is read at the click. The slot
        // number is captured and not the row, which can move in memory while the vector grows.
        // Choose comes first, so whoever hears Picked finds Chosen up to date.
        button.Clicked.Add(list, [&list, i] {
            int index = list.rows[std::size_t(i)].Index;
            list.Choose(index);
            list.Picked(index);
        });
    }
    return list;
}

void TextList::SetTexts(std::vector<std::string> newTexts) {
    texts = std::move(newTexts);
    chosen = firstShown = -1;
    space->SetHeight(float(texts.size()) * RowHeight);
    view->SetPosition({0, 1});
}

void TextList::Choose(int index) {
    chosen = index;
    int height = int(view->ViewportSize().Y / RowHeight), first = std::max(firstShown, 0);
    int hidden = int(texts.size()) - height;
    // Scrolls only if the row isn't in view, and then puts it near the middle. With 6 rows in view
    // of 100 texts, 94 are hidden; index 50 wants 47 on top, so the position is 1 - 47 / 94 = 0.5.
    if (index >= 0 && hidden > 0 && (index < first || index >= first + height))
        view->SetPosition({0, 1 - float(std::clamp(index - height / 2, 0, hidden)) / float(hidden)});
    // Makes the next late update fill the rows again, so that the mark moves even when nothing
    // scrolls.
    firstShown = -1;
}

void TextList::OnLateUpdate() {
    float hidden = float(texts.size()) * RowHeight - view->ViewportSize().Y;
    // Position is 1 at the top and 0 at the bottom: with 5124 units hidden and position 0.5, 2562
    // / 55 gives row 46. The max keeps a pull beyond the top from giving a negative index.
    int first = hidden <= 0 ? 0 : std::max(int((1 - view->Position().Y) * hidden / RowHeight), 0);
    if (first == firstShown)
        return;
    firstShown = first;
    for (int slot = 0; slot < int(rows.size()); ++slot)
        ShowRow(slot, first + slot);
}

void TextList::ShowRow(int slot, int index) {
    Row& row = rows[std::size_t(slot)];
    row.Index = index;
    bool shown = index < int(texts.size());
    row.Object->SetActive(shown);
    if (!shown)
        return;
    row.Object->Rect()->SetAnchoredPosition({0, -(float(index) + 0.5f) * RowHeight});
    row.Text->SetText(texts[std::size_t(index)]);
    row.Mark->Tint.A = index == chosen ? 0.45f : 0;
}

}
