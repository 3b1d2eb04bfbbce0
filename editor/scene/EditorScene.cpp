#include "editor/scene/EditorScene.h"

#include "editor/dialogs/LevelDialogs.h"
#include "editor/dialogs/LogInDialog.h"
#include "editor/dialogs/MessageSheets.h"
#include "editor/dialogs/PieceDialogs.h"
#include "editor/organizer/AbTestDialogs.h"
#include "editor/organizer/LevelOrganizer.h"
#include "editor/organizer/SelectChangeDialog.h"
#include "editor/panel/EditorPanel.h"
#include "editor/scene/Editor.h"
#include "kit/SceneChange.h"
#include "kit/currency/CurrencyUI.h"
#include "platform/Closing.h"
#include "platform/Drawing.h"
#include "platform/Engine.h"
#include "platform/Interface.h"
#include "platform/Scenes.h"
#include "session/Player.h"

namespace ORVO::LevelEditor {

namespace {

class ToolSize : public Component {
    void OnUpdate() override {
        Vec2 whole = Object().Parent()->Rect()->Size();
        float scale = ToolScale();
        Vec2 more = whole * ((1 / scale - 1) / 2); // on each side
        Object().SetLocalScale(scale);
        Object().Rect()->Stretch(-more.X, -more.Y, -more.X, -more.Y);
    }
};

// Keeps the table in the free part of the window.
class TableView : public Component {
    void OnStart() override {
        if (CurrencyUI::Instance) // it would lie over the panel
            CurrencyUI::Instance->Hide(false);
    }
    void OnUpdate() override {
        Camera& camera = *Get<Camera>();
        float panel = EditorPanel::Width * ToolScale() * Canvas::UnitSize();
        float free = 1 - panel / (2 * camera.HalfHeight * camera.Aspect()); // of the window's width
        camera.HalfHeight = std::max(5.0f, 12.5f / (2 * camera.Aspect() * free));
        Object().SetLocalPosition({6 + panel / 2, 4.5f, -10});
    }
};

// A save is finished, and an order that isn't saved is worth a question. Closing the window twice means it.
bool MayClose() {
    static bool asked = false, sentBack = false;
    static RoutineHandle waiting;
    auto* dialog = Scenes::First<ChoiceDialog>(); // none outside of the editor
    if (dialog && EditorSession::Saves.Busy() && !waiting.Running()) {
        waiting = Editor::Instance->WhenNothingIsOnItsWay(Closing::Request);
        return false;
    }
    bool open = dialog && dialog->Object().IsActiveInScene();
    if (TextField* field = TextField::Focused(); field && field->Object().GetInParents<LevelOrganizer>())
        field->Unfocus(); // what is typed there counts
    if (!dialog) {        // a test play, from which nobody is asked
        if (!Player::Instance.EditorLevel || Editor::KeepWork() || std::exchange(sentBack, true))
            return true;
        SceneChange::Instance->LoadScene("Editor", true);
        return false;
    }
    sentBack = false;
    if (asked && open)
        return true;
    const bool isKept = Editor::KeepWork(); // a machine that goes off waits for no answer
    if (isKept && !EditorSession::Instance.Catalog.HasUnsaved())
        return true;
    asked = true;
    Ask(std::string(isKept ? "The order of the levels has changes that are not saved yet."
                           : "There is no room on the disk for what isn't saved: it would be lost.") +
            " Close the editor all the same?",
        Engine::Quit, [] { asked = false; });
    return false;
}

// Whoever closes the window finds the level again at the next start, also from a test play. It outlives the
// editor's scene.
class WorkKeeper : public Component {
    void OnUpdate() override {
        if (Time::Game() >= EditorSession::Instance.KeepsAt)
            Editor::KeepWork();
    }
    void OnPause(bool) override { Editor::KeepWork(); } // nothing runs while the window is minimised
    void OnQuit() override { Editor::KeepWork(); }
};

}

void BuildEditor() {
    auto& camera = Scenes::AddRoot<Camera>("Main Camera");
    camera.Object().SetLocalPosition({6, 4.5f, -10});
    camera.Background = Color::Hex(0x9DB8B0);
    camera.Object().Add<TableView>();
    if (!Scenes::First<WorkKeeper>())
        Scenes::Persist(Scenes::AddRoot<WorkKeeper>("WorkKeeper").Object());
    Closing::Allowed = MayClose;
    Editor& editor = Editor::Build(camera);

    SceneObject& window = Scenes::AddRoot("Canvas");
    window.Add<UiRect>();
    window.Add<Canvas>();
    SceneObject& canvas = UI::Fill(window, "Tools");
    canvas.Add<ToolSize>();
    EditorPanel& panel = EditorPanel::Build(canvas);
    LevelOrganizer& organizer = LevelOrganizer::Build(canvas);
    AddSheet<SelectChangeDialog>(canvas, "SelectChangeDialog");
    AddSheet<SelectAbTestVariantDialog>(canvas, "SelectAbTestVariantDialog");
    AddSheet<SelectAbTestDialog>(canvas, "SelectAbTestDialog");
    AddSheet<SelectEnvironmentDialog>(canvas, "SelectEnvironmentDialog");
    AddSheet<LevelNameSelectDialog>(canvas, "LevelNameSelectDialog");
    AddSheet<SaveLevelDevelopmentDialog>(canvas, "SaveLevelDevelopmentDialog");
    AddSheet<OpenFileDialog>(canvas, "OpenFileDialog");
    AddSheet<MysteryBagSettingsDialog>(canvas, "MysteryBagSettingsDialog");
    AddSheet<BoomBoxDialog>(canvas, "BoomBoxDialog");
    auto& amount = AddSheet<SelectAmountDialog>(canvas, "SelectAmountDialog");
    AddSheet<ChoiceDialog>(canvas, "ChoiceDialog");
    AddSheet<ErrorDialog>(canvas, "ErrorDialog");
    auto& door = AddSheet<LogInDialog>(canvas, "LogInDialog");

    EditorSession::Instance.LoggedOut.Add(editor, &Editor::KeepWork); // the next login brings the levels anew
    editor.Says.Add(editor, [](const Notice& notice) { Tell(notice.Title, notice.Message); });
    editor.LevelsMissing.Add(editor, [&editor](const std::string& reason) {
        Ask("The levels could not be loaded: " + reason + "\nTry again?", [&editor] { editor.LoadLevels(); });
    });
    editor.AsksForAmount.Add(amount, &SelectAmountDialog::OpenDialog);
    // What is behind the door begins when it opens.
    SceneObject& table = *editor.Object().Parent();
    table.SetActive(false);
    panel.Object().SetActive(false);
    // The table stays below it, where the pictures are taken that it misses.
    organizer.Covers.Add(organizer, [&panel](bool covered) {
        panel.Object().SetActive(!covered);
        if (!covered)
            Editor::Instance->ForgetPictures();
    });
    door.Entered.Add(door, [&table, &panel, &organizer] {
        table.SetActive(true);
        panel.Object().SetActive(!organizer.Object().IsActive());
        if (bool again = std::exchange(EditorSession::Instance.LoadsAnew, false);
            again || !EditorSession::Instance.Catalog.IsLoaded())
            Editor::Instance->LoadLevels();
        else
            Editor::Instance->Redraw(); // somebody else may do other things
        if (std::exchange(EditorSession::Instance.SaveWasCut, false))
            Tell("Level editor", "Your login ended before everything was saved. Please save once more.");
    });
    door.Open();
}

}
