#include "editor/scene/EditorBoard.h"

#include "editor/grid/DesignMapping.h"
#include "match3/model/LevelBuilder.h"
#include "match3/model/MoveScores.h"
#include "match3/scene/pieces/blocks/BlockManager.h"
#include "match3/scene/pieces/board/Match3TileGrid.h"
#include "match3/scene/pieces/tiles/Tile.h"
#include "match3/scene/play/BoardBuilder.h"
#include "platform/Animator.h"
#include "platform/Drawing.h"
#include "platform/Engine.h"
#include "platform/Input.h"

namespace ORVO::LevelEditor {

EditorBoard& EditorBoard::Build(SceneObject& parent) {
    SceneObject& object = parent.AddChild("Board");
    auto& board = object.Add<EditorBoard>();
    board.floor = Match3::Match3TileGrid::Build(object);
    board.FishObjectParent = object.AddChild("Fish");
    board.TileObjectParent = object.AddChild("Tiles");
    board.BlockObjectParent = object.AddChild("Blocks");
    return board;
}

// None when the rules refuse it.
static std::shared_ptr<Match3::LevelInternal> BuildLevel(const LevelDesign& design) {
    static SharedRandom random;
    try {
        auto view = WriteDesign(design, true, {{0, 0}, {LevelDesign::Columns - 1, LevelDesign::Rows - 1}});
        return Match3::BuildLevel(view, Match3::PlayType::Visual,
                                  std::make_shared<Match3::LevelAttempt>(random));
    } catch (const Error& error) {
        Log::Write(std::string("The design can't be shown whole: ") + error.what());
        return nullptr;
    }
}

void EditorBoard::OnUpdate() { gone = std::exchange(leaving, {}); }

void EditorBoard::Show(const LevelDesign& design) {
    // What is still open, and the ways of things, are drawn as marks.
    LevelDesign shown = design;
    for (LevelEditorTile& tile : shown.Tiles())
        if (std::exchange(tile.AnyColor, std::nullopt))
            tile.Ice = 0;
    shown.Streams.clear();
    shown.WormHoles.clear();
    shown.Settings.Tutorial.reset();
    shown.Settings.Goals = {{Match3::GoalType::Falling}}; // or there would be no exits
    auto next = BuildLevel(shown);
    if (!next) { // an old level can be wrong; its cells are to be seen all the same
        shown.GardenHoses.clear();
        shown.BoomBoxes.clear();
        shown.TableCloths.clear();
        next = BuildLevel(shown);
    }
    if (!next)
        return;
    if (level) {
        Match3::ClearBoard(*this);
        leaving.push_back(level);
    }
    level = std::move(next);
    Match3::BuildBoard(*this, *floor);

    for (SceneObject* parent : {TileObjectParent.Get(), BlockObjectParent.Get()}) {
        for (Match3::Tile* tile : parent->GetAllInChildren<Match3::Tile>())
            tile->SetEnabled(false);
        for (Collider* collider : parent->GetAllInChildren<Collider>())
            collider->SetEnabled(false);
        for (Animator* animator : parent->GetAllInChildren<Animator>()) {
            animator->Advance(10);
            animator->SetEnabled(false);
        }
    }
}

}
