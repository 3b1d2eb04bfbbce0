#pragma once

#include "editor/grid/Painting.h"
#include "editor/scene/PageView.h"
#include "platform/Drawing.h"
#include "platform/Label.h"

namespace ORVO::LevelEditor {

// What the game doesn't show, or decides only when it begins: entries, the ways of water and wormholes,
// pieces of any colour, numbers; also what the brush would do now.
class EditorMarks : public Component {
public:
    void Show(const LevelDesign& design, const Brush& brush, const PageView& view);
    // The next stroke, at that cell; none: the pointer is elsewhere.
    void ShowBrush(std::optional<Point> cell, const Brush& brush, bool fits); // or in red
    void PointAt(std::optional<Point> cell);                                  // until the next change

private:
    SpriteRenderer& Add(const char* picture, Vec3 place, float scale = 1, float turn = 0);
    Label& AddNumber(int number, Point cell);
    void ShowTile(const LevelDesign& design, const LevelEditorTile& tile);
    void ShowAnyColor(const LevelDesign& design, const LevelEditorTile& tile);
    void ShowEntries(const LevelEditorTile& tile);
    void ShowCookies(const LevelDesign& design, CookieView view);
    void ShowTutorialStep(const Match3::Match3TutorialStepView& step);
    void ShowWay(const Cells& way, std::optional<Point> next);
    void ShowStream(const LevelDesign& design, const Cells& stream);
    void ShowWormHoles(const LevelDesign& design, const Brush& brush);
    void ShowStroke(const LevelDesign& design, const Brush& brush);

    // Made once and used again; those behind the numbers are hidden.
    std::vector<Ref<SpriteRenderer>> pictures;
    std::vector<Ref<Label>> numbers;
    std::size_t usedPictures = 0, usedNumbers = 0;
    Ref<SpriteRenderer> frame, ghost;
};

}
