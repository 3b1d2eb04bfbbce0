#pragma once

#include "editor/grid/LayerFilter.h"
#include "editor/grid/Painting.h"
#include "editor/scene/PageView.h"
#include "editor/service/EditorSession.h"
#include "platform/Input.h"

namespace ORVO {

class Camera;

}

namespace ORVO::LevelEditor {

class EditorBoard;
class EditorMarks;

// Where copies of the levels stay on this machine.
inline constexpr const char* LevelCopies = "CreatedLevels";

// The table on which a designer builds a level. The design is a record (`LevelDesign`): whoever changes it
// calls `Redraw`, and everybody who shows something of it listens to `Changed`. Painting goes through
// `Paint`.
class Editor : public Component, public PointerDownHandler {
public:
    static Ref<Editor> Instance;

    // What lies on the table. It outlives the scene, so that a test play comes back to it as it was.
    struct Work {
        Work();
        LevelDesign Design;
        std::string LevelName;
        int WinRatio = 25; // planned share of won attempts, in percent
        int Planned = 25;  // the same, as the level had it last: its place and the organizer change it, too
        LevelPtr Level;    // that was opened last; none after a new one was begun
        std::string Area;  // where that came from; "" when the service doesn't have it
        Match3::DifficultyLevel Difficulty = Match3::DifficultyLevel::Medium; // of test plays

        Cells Brook;      // that was half drawn when the hand was emptied; the panel gives it back
        std::string Safe; // the design as text, when it was opened or saved
        std::string AsText(const std::string& name = "") const; // "" for an empty table
        bool IsUnsaved() const;
    };
    static Work Table;
    LevelEditor::Brush Brush;
    LayerFilter Layers;
    PageView View;
    bool EditsCookies() const; // a layout is open, and the brush can paint in it

    Signal<> Opened;                                 // another level lies on the table
    Signal<> Changed;                                // it, or the brush
    Signal<> Pointed;                                // another cell, or one that the brush isn't for
    const std::string& Hint() const { return hint; } // why a press there would do nothing; "" when it would
    Signal<const Notice&> Says;
    Signal<std::optional<Notice>&> LooksForSlips; // in what was typed and can't count
    Signal<Point> AsksForAmount;                  // of the jar or the cloth there
    Signal<const std::string&> Saved;             // under that name

    Signal<const std::string&> LevelsMissing; // and why
    Signal<bool> WorkAtRisk;                  // a dialog is open that may throw it away

    void LoadLevels(); // what the level service has
    bool LoadsLevels() const { return loading.Busy(); }
    // For ways out of here: the service's answers come only to who stays. At once when none is on its way,
    // and not at all when one asks or tells something.
    RoutineHandle WhenNothingIsOnItsWay(std::function<void()> go);
    bool HasUnsaved() const; // on the table or, of a path, in hand
    static bool KeepWork();  // what isn't saved, for the next start; false when there is no room for it
    void Redraw();
    bool FinishPath(); // the stream or hose that is half drawn; false when it can't be
    void KeepPath();   // before the brush is put away: finishes it if that can be
    void Paint(const std::function<void(Painter&)>& stroke);

    // --- Levels ---
    void OpenLevel(LevelPtr level);         // works on a copy of it
    void OpenCopy(const std::string& file); // of `LevelCopies`
    // From the one that was opened, so many places on in the order of the game; none when no level is there.
    LevelPtr Neighbour(int step) const;
    void NewLevel();
    void ClearLevel(); // the settings stay
    void CreateRandomGrid();
    void MoveLevel(int columns); // sideways, as long as there is room

    bool IsComplete(const std::string& name); // or says what is missing
    // None when it isn't complete. A copy stays on this machine: that of a save is written over by the next
    // one, each test play leaves one of its own.
    LevelPtr MakeRecord(const std::string& name, bool playing);
    void PlayLevel();
    // Goes on at once, or after warnings: when the best moves never win what lies on the table, in any of its
    // layouts, when cells of it stay empty, or its lesson has nothing to say.
    void WarnAndGoOn(Match3::DifficultyLevel difficulty, std::function<void()> next);
    std::string TakeScreenShot(); // a PNG of what is used; "" when nothing is, or without graphics

    void FixImages(); // takes and uploads one of each level in Development
    // The same for one that has none. Whoever asks lies over the table, so that nobody sees it done.
    void TakePictureOf(const std::string& levelId);
    Signal<const std::string&> PictureTaken;
    void ForgetPictures();                                    // that were asked for and aren't taken yet
    bool TakesPictures() const { return posing.has_value(); } // so the board shows other levels

    void OnPointerDown(const PointerEvent& event) override;

    static Editor& Build(Camera& camera);

protected:
    void OnStart() override;
    void OnUpdate() override;
    void OnLateUpdate() override;
    void OnDisable() override;

private:
    void OfferKeptOrder();
    static void FollowPlan();
    const LevelDesign& Shown() const { return posing ? *posing : Table.Design; }
    Routine TakeScreenShots();
    Routine SayNext(Notice notice);
    Routine WaitForAnswers(std::function<void()> go);
    Point CellBelow(Vec2 screenPoint) const;             // also beside the table
    bool IsCovered(Vec2 screenPoint) const;              // by a panel or a dialog
    std::optional<Point> CellAt(Vec2 screenPoint) const; // none there, nor beside the table
    void BeginBeside(Vec2 pointer);

    Ref<EditorBoard> board;
    Ref<EditorMarks> marks;
    Ref<Camera> camera, thumbnailCamera;
    std::optional<LevelDesign> posing; // for its picture, in place of what lies on the table
    bool stale = false;                // the board shows something older
    std::vector<std::string> toPose;   // ids
    bool uploading = false;
    BusyCounter loading{"editor levels"};
    std::string hint;
    std::optional<PaintButton> pressed;
    Point last; // cell of the running drag
};

}
