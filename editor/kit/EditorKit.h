#pragma once

#include "kit/Kit.h"
#include "kit/dialogs/NavigationManager.h"

#include <functional>

// The editor is made of the game's own pieces in a calmer mood: plain sheets without ribbons, small letters
// and low buttons. Designers work in English, so texts stand where they are used.
namespace ORVO::LevelEditor {

constexpr float Letters = 30, ButtonLetters = 24; // every button has the same

// Of all panels and dialogs, against the game's. A large window has room for more, not for larger letters:
// from 900 pixels of height on they keep their size.
float ToolScale();

// The pure colours by which lists tell things, soft enough to be looked at all day.
Color Calm(Color pure);

// A dialog of the editor: it is switched on and off, over a dimmed table. Pieces are put on its sheet. The
// one that was opened last lies on top, and has the keys.
class Sheet : public Component, public INavigationHandler {
public:
    Ref<SceneObject> Paper;

    void Open();
    void Close();
    void GoBack() override { Close(); }

    static bool IsAnyOpen();
    // A second click can still be on its way, and isn't meant for what lies below.
    static bool ClosedJustNow();

protected:
    // By the press that closed another one.
    bool FollowedJustNow() const { return openedAt == closedAt && ClosedJustNow(); }
    bool UncoveredJustNow() const { return uncoveredAt == closedAt && ClosedJustNow(); }
    void AddPaper(const std::string& title, Vec2 size);
    void OnUpdate() override;

private:
    static double closedAt; // the last one; all in game time
    double openedAt = 0, uncoveredAt = 0;
};

// Each kind puts its pieces together in `Build`.
template<class Kind> Kind& AddSheet(SceneObject& canvas, const char* name) {
    Kind& sheet = UI::Fill(canvas, name).Add<Kind>();
    sheet.Build();
    sheet.Object().SetActive(false);
    return sheet;
}

// Brown letters from the left.
Label& Caption(SceneObject& parent, const std::string& text, UI::Place place, Vec2 size);
UI::KitButton& Command(SceneObject& parent, const std::string& text, UI::Place place, Vec2 size,
                       std::function<void()> press, bool main = false);

// A small square with an arrow that is turned from the right by so many degrees.
Button& Arrow(SceneObject& parent, const char* name, float turn, UI::Place place,
              std::function<void()> press);

// Low ones, for pages with many of them.
constexpr float LowHeight = 48;
TextField& LowField(SceneObject& parent, const std::string& hint, UI::Place place, float width);
DropDown& LowChoice(SceneObject& parent, std::vector<std::string> choices, UI::Place place, float width);

// A picture that is grey while it is off.
class PictureSwitch : public Toggle {
public:
    static PictureSwitch& Build(SceneObject& parent, const char* picture, UI::Place place, float size);

private:
    void OnLateUpdate() override;
    Ref<Image> picture;
};

// A list of any length of which only the rows in view exist.
class TextList : public Component {
public:
    static TextList& Build(SceneObject& parent, UI::Place place, Vec2 size);

    void SetTexts(std::vector<std::string> newTexts); // nothing is chosen then
    const std::vector<std::string>& Texts() const { return texts; }
    int Chosen() const { return chosen; } // -1: none
    void Choose(int index);               // and shows it
    Signal<int> Picked;                   // by the designer

private:
    void OnLateUpdate() override;
    void ShowRow(int slot, int index);
    static constexpr float RowHeight = 55;
    struct Row {
        Ref<SceneObject> Object;
        Ref<Label> Text;
        Ref<Image> Mark;
        int Index = -1;
    };
    std::vector<std::string> texts;
    std::vector<Row> rows;
    int chosen = -1, firstShown = -1;
    Ref<ScrollView> view;
    Ref<UiRect> space;
};

}
