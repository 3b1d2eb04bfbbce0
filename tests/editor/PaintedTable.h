/*
 * Lets a test paint on a table by running each stroke on a Painter that lives for that stroke
 * alone. What has to last from one stroke to the next, such as a half-drawn path, therefore lies
 * in Design and Brush. The strokes return the table itself, so they can be chained.
 */
#pragma once

#include "base/Text.h"
#include "editor/grid/DesignMapping.h"
#include "editor/grid/Painting.h"

#include <string>

namespace ORVO::LevelEditor {

// What a designer has in front, without the editor round it: the whole table, and the brush in the hand.
struct PaintedTable {
    LevelDesign Design = LevelDesign::Full();
    LevelEditor::Brush Brush;
    std::string Said; // to the last stroke
    bool AsksHowMany = false;

    PaintedTable& Take(const std::string& button) {
        if (button == "Stream")
            Brush.StartStream();
        else
            Brush.Select(button, false);
        return *this;
    }
    template<class Action> PaintedTable& Do(Action action) {
        Painter painter(Design, Brush);
        action(painter);
        // Set anew by each stroke, so after a Drag both tell of the release alone.
        Said = painter.Says ? painter.Says->Message : "";
        AsksHowMany = painter.AsksForAmount.has_value();
        return *this;
    }
    PaintedTable& Press(Point at, PaintButton button = PaintButton::Left) {
        return Do([&](Painter& painter) { painter.Press(at, button); });
    }
    PaintedTable& Erase(Point at) { return Press(at, PaintButton::Right); }
    PaintedTable& Drag(Point from, Point to) {
        Press(from);
        Do([&](Painter& painter) { painter.Enter(to, PaintButton::Left); });
        return Do([](Painter& painter) { painter.Release(); });
    }
    PaintedTable& FinishPath() {
        return Do([](Painter& painter) {
            painter.FinishStream();
            painter.FinishGardenHose();
        });
    }
    // As a level has it.
    std::string Words(Point at) const {
        Match3::LevelView level = WriteDesign(Design, true, {{0, 0}, {11, 8}});
        // The layout runs column by column: the cell with X 2 and Y 3 is entry 2 * Rows + 3.
        return Join(level.Layout[std::size_t(at.X * LevelDesign::Rows + at.Y)].Layouts, " ");
    }
};

}
