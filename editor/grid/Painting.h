#pragma once

#include "editor/grid/Brush.h"
#include "editor/grid/Validation.h"

namespace ORVO::LevelEditor {

// The brush in the designer's hand, and what is half drawn with it.
struct Brush {
    std::optional<LevelEditorObjectType> Type; // none: it paints nothing
    std::optional<BlockColor> Color;           // of the last press of a button that goes through the colours
    int Layers = 0;                            // of the next thing with layers; 0 until the first press

    bool StreamInProgress = false, GardenHoseInProgress = false;
    Cells StreamTemp, GardenHoseTemp;
    std::optional<Point> WormHoleEntry; // waits for its exit
    std::optional<Point> Start, Last;   // corners of a cookie or table cloth that is being drawn

    // A button of the panel, by the name that it passes: a brush, or a family such as "Key_Color", whose next
    // colour it then takes. `onGridPage`: without another brush, cells themselves are painted.
    void Select(const std::string& button, bool onGridPage);
    void StartStream();
    void Reset(); // drops what is half drawn

    bool DrawsCookie() const { return Type == LevelEditorObjectType::Biscuit; }
    bool DrawsTableCloth() const { return Type && Type->Thing == LevelEditorObjectType::TableCloth; }
    bool HoldsPath() const { return !StreamTemp.empty() || !GardenHoseTemp.empty(); }
};

enum class PaintButton { Left, Right, Middle }; // paints, erases, asks for an amount

// What a press, a drag or a release does to the level. What is refused changes nothing.
class Painter {
public:
    Painter(LevelDesign& design, Brush& brush) : design(design), brush(brush) {}

    void Press(Point cell, PaintButton button) { Act(cell, button, true); }
    void Enter(Point cell, PaintButton button) { Act(cell, button, false); }
    void Release(); // wherever the pointer is by then
    void FinishStream();
    void FinishGardenHose();
    void FinishPath(); // whichever of them is half drawn

    std::optional<Notice> Says;         // the last thing that the designer has to know
    std::optional<Point> AsksForAmount; // of the jar or the cloth there

    // What a release would cover now.
    static Cells Rectangle(Point a, Point b);
    static bool IsCookieShape(Point a, Point b);
    // Not over another one of its kind.
    static bool IsFree(const LevelDesign& design, const Brush& brush);
    // A piece of any colour wherever there is room for one.
    static void FillEmptyGridWithQuestionMark(LevelDesign& design);

private:
    template<class Action> void Try(Action action);
    void Act(Point cell, PaintButton button, bool click);

    LevelDesign& design;
    Brush& brush;
};

}
