#include "match3/scene/play/moves/StreamService.h"

#include "match3/model/Streams.h"
#include "match3/scene/pieces/tiles/Tile.h"
#include "match3/scene/play/Match3Game.h"
#include "match3/scene/play/moves/MatchService.h"

#include <cstdlib>

namespace ORVO::Match3 {

namespace {

constexpr double DriftTime = 0.5;

}

void StreamService::MoveStreams() {
    Match3Game& game = *Match3Game::Instance;
    game.GridState = GridState::ExecutingTurn;
    BusyCounter::Guard busy = game.Turn.Take("streams");
    DroppedItems moved = Match3::MoveStreams(game.Board());
    After(game, DriftTime, [&game, busy, moved]() mutable {
        busy.Release();
        game.UpdateGrid();
        for (const BlockInternal* block : moved.DroppedBlocks) // a booster appears where one has come to
            game.DroppedTiles.push_back(block->CurrentTile);
        MatchService::CheckGridForMatches();
        game.DroppedTiles.clear();
    });
}

Sequence StreamService::Drift(SceneObject& object, const Tile& from, const Tile& to) {
    Point way = to.TileInternal->Location - from.TileInternal->Location;
    Vec3 goal = to.Object().Position();
    Sequence drift(object);
    if (std::abs(way.X) <= 1 && std::abs(way.Y) <= 1) {
        drift.Append(MoveTo(object, goal, DriftTime).With(Ease::InOutSine));
        return drift;
    }
    float scale = object.LocalScale().X;
    drift.Append(ScaleTo(object, 0, DriftTime / 2))
        .Call([&object, goal] { object.SetPosition(goal); })
        .Append(ScaleTo(object, scale, DriftTime / 2));
    return drift;
}

}
