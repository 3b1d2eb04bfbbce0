/*
 * Edits the lesson of the level: a list of steps, fields for the one that is open, and a balloon
 * over the table that shows its text in place. Which step is open is kept in the editor's View,
 * not here, and the View also carries the function that receives the cells pressed on the table.
 * Most actions change the steps or the View and then call Redraw; Refresh brings list, fields and
 * balloon in line when Changed comes. A move is recorded between two presses of the same button,
 * with its two ends waiting in the View.
 */
#include "editor/panel/TutorialPage.h"

#include "base/Contains.h"
#include "editor/dialogs/MessageSheets.h"
#include "editor/panel/EditorPanel.h"
#include "editor/panel/SettingFields.h"
#include "editor/scene/Editor.h"
#include "match3/scene/display/lessons/Match3Tutorials.h"
#include "platform/Localisation.h"

#include <algorithm>
#include <cstdlib>

namespace ORVO::LevelEditor {

namespace {

constexpr float StepWidth = EditorPanel::Width - 32;
constexpr Vec2 BalloonSize = {820, 220};

// A level without a lesson gives a shared empty list, so that callers can count and loop without
// asking. Nothing may be added to that one: AddStep makes the lesson first.
std::vector<Match3::Match3TutorialStepView>& Steps() {
    static std::vector<Match3::Match3TutorialStepView> none;
    auto& tutorial = Editor::Table.Design.Settings.Tutorial;
    return tutorial ? tutorial->Steps : none;
}

PageView& View() { return Editor::Instance->View; }

}

void TutorialPage::Add(EditorPanel& panel) {
    TutorialPage& page = panel.AddPage("Tutorial").Add<TutorialPage>();
    // All three parts have to stand before Refresh is hooked up, since it touches each of them.
    page.BuildList();
    page.BuildStep();
    page.BuildPopup();
    Editor::Instance->Changed.Add(page, &TutorialPage::Refresh);
}

void TutorialPage::BuildList() {
    Caption(Object(), "Steps", UI::TopLeft(0, 2), {200, LowHeight});
    Command(Object(), "Add step", UI::TopRight(0, 0), {170, 50}, [this] { AddStep(); });
    // Refresh takes names[i] for the label of row i, so this has to run once for each row, in the
    // order of the index.
    list =
        RowList::Build(Object(), UI::Top(0, 54), {StepWidth, 152}, 46, [this](SceneObject& row, int index) {
            Label& text = Caption(row, "", UI::Left(8, 0), {250, 40});
            text.Size = 24;
            text.Wraps = false;
            names.push_back(text);
            Command(row, "x", UI::Right(4, 0), {42, 42}, [this, index] { Remove(index); });
            Arrow(row, "Down", -90, UI::Right(49, 0), [this, index] { Move(index, 1); });
            Arrow(row, "Up", 90, UI::Right(94, 0), [this, index] { Move(index, -1); });
            Command(row, "Edit", UI::Right(139, 0), {66, 42}, [this, index] { Edit(index); });
        });
}

void TutorialPage::BuildStep() {
    step = UI::Area(Object(), "Step", UI::Bottom(0, 0), {StepWidth, 258});
    // The pointer to a member lets one function serve both texts. While no step is open, what is
    // typed is written nowhere.
    auto text = [this](const char* hint, float top, std::string Step::*of) -> TextField& {
        TextField& field = LowField(*step, hint, UI::Top(0, top), StepWidth);
        field.Changed.Add(*this, [this, of](const std::string& typed) {
            if (Edited())
                Edited()->*of = typed;
            Editor::Instance->Redraw();
        });
        return field;
    };
    name = text("Name of the step", 0, &Step::Name);
    textKey = text("Key of its text in en/levels.txt", 52, &Step::TextKey);
    // Moves one coordinate of the balloon. Dragging calls ShowPopup directly, as nothing but the
    // balloon depends on the place.
    auto slide = [this](const char* caption, float top, int Point::*of, float least, float most) {
        Caption(*step, caption, UI::TopLeft(0, top), {120, 44}).Size = 26;
        Slider& slider = UI::SlideBar(*step, UI::Top(60, top - 4), 600);
        slider.Object().SetLocalScale(0.6f);
        slider.Least = least;
        slider.Most = most;
        slider.WholeNumbers = true;
        slider.Changed.Add(*this, [this, of](float value) {
            if (Edited())
                Edited()->Location.*of = int(value);
            ShowPopup();
        });
        Editor::Instance->Changed.Add(slider, [this, &slider, of] {
            if (Edited())
                slider.Set(float(Edited()->Location.*of));
        });
    };
    slide("Left, right", 106, &Point::X, -600, 600);
    slide("Up, down", 150, &Point::Y, -1000, -80);
    UI::KitButton& match =
        Command(*step, "Create Match", UI::BottomLeft(0, 0), {250, 54}, [this] { ToggleRecording(); });
    matchText = match.Object().GetInChildren<Label>();
    Command(*step, "Show text", UI::BottomRight(0, 0), {250, 54}, [this] {
        showsPopup = !showsPopup;
        ShowPopup();
    });
}

// Over the table, as large as in the game.
void TutorialPage::BuildPopup() {
    // Three levels up from the page. This rests on how deep the panel nests its pages, and has to
    // change with it.
    SceneObject& window = *Object().Parent()->Parent()->Parent();
    popup = UI::Area(window, "Popup", {0, 0}, BalloonSize);
    popup->SetIndex(0); // behind panels and dialogs
    popup->Add<Image>().Tint = Color::Hex(0xFFF8E8, 0.92f);
    // Presses go through the balloon to the cells beneath, which are chosen while it is shown.
    popup->Get<Image>()->TakesHits = false;
    popupText = UI::Text(*popup, "", {0, 0}, {BalloonSize.X - 40, BalloonSize.Y - 20}, 40);
    popup->SetActive(false);
}

// Points into the vector of steps, so it must be fetched again after steps are added, removed or
// moved.
TutorialPage::Step* TutorialPage::Edited() const { return EntryAt(Steps(), View().TutorialStep); }

void TutorialPage::Refresh() {
    // The count comes first, so that there is a label for each step the loop goes through.
    list->SetCount(int(Steps().size()));
    for (std::size_t i = 0; i < Steps().size(); ++i) {
        names[i]->SetText(Steps()[i].Name.empty() ? "without a name" : Steps()[i].Name);
        names[i]->Object().Parent()->Get<Image>()->Tint =
            Color::Hex(int(i) == View().TutorialStep ? 0xF7B64D : 0xFFF8E8);
    }
    Step* edited = Edited();
    step->SetActive(edited);
    // With the step closed there is nothing to record for, and the button must not go on saying
    // "Save Match".
    if (!edited)
        recording = false;
    else {
        // A field being typed in already agrees with the step, as its listener has just written
        // there; it is set only when the step differs.
        if (name->Text() != edited->Name)
            name->Set(edited->Name);
        if (textKey->Text() != edited->TextKey)
            textKey->Set(edited->TextKey);
    }
    matchText->SetText(recording ? "Save Match" : "Create Match");
    ShowPopup();
}

void TutorialPage::ShowPopup() {
    Step* edited = Edited();
    // The balloon hangs in the window and not in the page, so it does not vanish along with the
    // page. Whether the page is in sight has to be asked here.
    popup->SetActive(edited && showsPopup && Object().IsActiveInScene());
    if (!edited)
        return;
    // An empty translation is taken for a missing key and named in the balloon. A step that has no
    // key yet gets a plain sentence instead.
    std::string text = Localisation::Translate(edited->TextKey);
    popupText->SetText(edited->TextKey.empty() ? "Here it stands"
                       : text.empty()          ? "No text has the key " + edited->TextKey +
                                            ". Write it into levels.txt of each language in assets/texts: "
                                            "it counts at the next start"
                                      : text);
    const Vec2 place = Match3::Match3Tutorials::BesideBoard(
        popup->Parent()->Rect()->Size(), {float(edited->Location.X), float(edited->Location.Y)});
    // The panel takes part of the window, so the middle of the room that is left lies half the
    // panel's width further left: 300 at a scale of 1.
    const float panel = EditorPanel::Width * ToolScale();
    popup->Rect()->Hang({0.5f, 1}, {0.5f, 0.5f}, place - Vec2{panel / 2, 0}, BalloonSize);
}

// --- Steps ---

void TutorialPage::AddStep() {
    auto& tutorial = Editor::Table.Design.Settings.Tutorial;
    if (!tutorial)
        tutorial.emplace();
    // The first place lies within the range of both sliders, which go from -600 to 600 and from
    // -1000 to -80.
    tutorial->Steps.emplace_back().Location = {-75, -200};
    Edit(int(tutorial->Steps.size()) - 1);
    list->LookAt(int(tutorial->Steps.size()) - 1);
}

// Opens a step and directs the cells pressed on the table to this page. Ends chosen for another
// step are dropped, so that they cannot end up in this one.
void TutorialPage::Edit(int index) {
    View().TutorialStep = index;
    View().TakesCell = [this](Point cell) { TakeCell(cell); };
    View().From = View().To = {};
    recording = false;
    Editor::Instance->Redraw();
}

// Changes places with the neighbour; at either end of the list nothing happens. The open step
// stays open wherever it goes: with step 1 open, moving 1 up makes it 0, and so does moving 0
// down.
void TutorialPage::Move(int index, int by) {
    auto& steps = Steps();
    if (!EntryAt(steps, index + by))
        return;
    std::swap(steps[std::size_t(index)], steps[std::size_t(index + by)]);
    int& edited = View().TutorialStep;
    if (edited == index)
        edited += by;
    else if (edited == index + by)
        edited = index;
    Editor::Instance->Redraw();
}

void TutorialPage::Remove(int index) {
    Steps().erase(Steps().begin() + index);
    if (Steps().empty())
        Editor::Table.Design.Settings.Tutorial.reset(); // or the level would count as one with a lesson
    int& edited = View().TutorialStep;
    // Removing the open step resets the whole View, with the function that takes cells. Removing
    // one before it only shifts the number: with 2 open, taking out 0 leaves 1.
    if (edited == index)
        View() = {};
    else if (edited > index)
        --edited;
    Editor::Instance->Redraw();
}

void TutorialPage::TakeCell(Point cell) {
    Step* edited = Edited();
    if (!edited)
        return;
    // While recording, the first cell becomes From and the next one To; each further one replaces
    // To. The cells of the step itself stay as they are.
    if (recording)
        (View().From ? View().To : View().From) = cell;
    else if (!Contains(edited->Tiles, cell))
        edited->Tiles.push_back(cell);
    else {
        // A move needs both its ends among the cells of the step, so it goes when one of them is
        // taken out.
        std::erase(edited->Tiles, cell);
        if (edited->Match && (edited->Match->From == cell || edited->Match->To == cell))
            edited->Match.reset();
    }
    Editor::Instance->Redraw();
}

// The first press starts recording, the second ends it and keeps the move if both ends are cells
// of the step. Ended with no cell chosen, it leaves the step without a move and says nothing.
void TutorialPage::ToggleRecording() {
    Step* edited = Edited();
    if (!edited)
        return;
    recording = !recording;
    // Taken out and cleared in one go, at the start as well as at the end, so each recording
    // begins with no ends.
    const std::optional<Point> from = std::exchange(View().From, {}), to = std::exchange(View().To, {});
    // The old move goes at the start already; a recording that fails does not bring it back.
    if (recording)
        edited->Match.reset();
    else if (from && to && Contains(edited->Tiles, *from) && Contains(edited->Tiles, *to)) {
        edited->Match = {true, *from, *to};
        const LevelDesign& design = Editor::Table.Design;
        // Steps across plus steps up or down: from (2, 3) to (2, 4) is 1 and fine, to (3, 4) is 2
        // and brings the warning. The move is kept in both cases.
        if (std::abs(from->X - to->X) + std::abs(from->Y - to->Y) > 1)
            Tell("Tutorial tab", "Warning: Pieces change places only with those beside them, so this step "
                                 "is passed over.");
        else if (design.At(*from).AnyColor || design.At(*to).AnyColor)
            Tell("Tutorial tab",
                 "Warning: A piece of any colour may make no match there, and then this step is passed "
                 "over. Paint the pieces that the move needs.");
    } else if (from)
        Tell("Tutorial tab",
             "No match was kept: it needs two cells, both among those of the step. Choose them "
             "first, then press \"Create Match\".");
    Editor::Instance->Redraw();
}

}
