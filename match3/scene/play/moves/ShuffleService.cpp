#include "match3/scene/play/moves/ShuffleService.h"

#include "kit/Layers.h"
#include "kit/audio/AudioManager.h"
#include "match3/model/MoveFinding.h"
#include "match3/model/Shuffling.h"
#include "match3/scene/pieces/blocks/Block.h"
#include "match3/scene/pieces/board/AssetTemplates.h"
#include "match3/scene/pieces/tiles/Tile.h"
#include "match3/scene/play/Match3Game.h"
#include "match3/scene/play/MoveAdvice.h"
#include "match3/scene/play/moves/MatchService.h"
#include "platform/Animator.h"
#include "platform/Drawing.h"
#include "platform/EngineRandom.h"
#include "session/Match3GameData.h"

#include <algorithm>

namespace ORVO::Match3 {

namespace {

std::vector<Ref<Tile>> ReceivingTiles(const ShuffledTiles& shuffled) {
    std::vector<Ref<Tile>> tiles;
    for (const auto* moved : {&shuffled.ShuffledBlocks, &shuffled.ShuffledBubbles})
        for (const auto& [to, from] : *moved)
            tiles.push_back(ViewOf(*to));
    return tiles;
}

// Over everything else, as long as they fly.
void SetLayer(const std::vector<Ref<Tile>>& tiles, Layer layer) {
    for (const Ref<Tile>& tile : tiles)
        if (tile->Block)
            tile->Block->BlockSpriteRenderer->Layer = layer;
}

// The rules have moved everything; now it is to be seen. Returns how long the last one takes.
float JumpToNewTiles(const std::vector<Ref<Tile>>& tiles) {
    float longest = 0;
    for (const Ref<Tile>& tile : tiles) {
        SceneObject& content = *tile->Content();
        Vec3 goal = tile->Object().Position();
        float seconds = Distance(content.Position(), goal) * EngineRandom::Real(0.15f, 0.2f);
        if (seconds > 0)
            tile->Glide(JumpTo(content, goal, 2, 1, seconds).With(Ease::InOutSine));
        tile->KeepContents();
        longest = std::max(longest, seconds);
    }
    return longest;
}

constexpr float Above = 13; // the height to which they fly, out of sight
float FlightTime(float way) { return way * EngineRandom::Real(0.04f, 0.06f); }

void SetFalling(Block& block, bool on) { block.Animator->SetBool("Falling", on); }

void FlyOut(const TileList& tiles) {
    for (const TileInternal* tile : tiles) {
        SceneObject& content = *ViewOf(*tile).Content();
        SetFalling(*ViewOf(*tile).Block, true);
        float seconds = FlightTime(Above - content.Position().Y);
        ViewOf(*tile).Glide(MoveYTo(content, Above, seconds).With(Ease::InCubic));
    }
}

void FlyIn(const std::vector<Ref<Tile>>& tiles) {
    for (const Ref<Tile>& tile : tiles) {
        SceneObject& content = *tile->Content();
        Vec3 goal = tile->Object().Position();
        tile->KeepContents();
        content.SetPosition({goal.X, Above, content.Position().Z});
        Ref<Block> block = tile->Block;
        SetFalling(*block, true);
        Tween fall = MoveYTo(content, goal.Y, FlightTime(Above - goal.Y)).With(Ease::InCubic);
        tile->Glide(fall.Then(content, [block] { SetFalling(*block, false); }));
    }
}

// Turns above the empty board.
void ShowWhisk(double seconds) {
    Match3Game& game = *Match3Game::Instance;
    const Grid& grid = game.Board().Grid;
    SceneObject& whisk = game.BlockObjectParent->AddChild("Shuffle");
    whisk.SetPosition({float(grid.Width()) / 2, float(grid.Height()) / 2});
    whisk.SetLocalScale(0.0f);
    AddPicture(whisk, "Picture", "icon/shuffle", 0).Layer = Layers::Match3Effects;
    RotateTo(whisk, {0, 0, -720}, seconds).With(Ease::InOutSine);
    Sequence(whisk)
        .Append(ScaleTo(whisk, 3, 0.35).With(Ease::OutBack))
        .Pause(seconds - 0.6)
        .Append(ScaleTo(whisk, 0, 0.25).With(Ease::InBack))
        .Call([&whisk] { whisk.Destroy(); });
}

Routine PlayBoughtShuffle(ShuffleableTiles tiles, ShuffledTiles shuffled, BusyCounter::Guard input) {
    Match3Game& game = *Match3Game::Instance;
    BusyCounter::Guard busy = game.Turn.Take("bought shuffle"),
                       shuffling = game.Shuffling.Take("bought shuffle");
    std::vector<Ref<Tile>> moved = ReceivingTiles(shuffled);
    SetLayer(moved, Layers::Match3Shuffle);
    AudioManager::Play("board/mix-out");
    FlyOut(tiles.ShuffleableItems);
    ShowWhisk(1.4);
    co_await Seconds(0.85);
    AudioManager::Play("board/mix-in");
    FlyIn(moved);
    co_await Seconds(0.9);
    SetLayer(moved, Layers::Match3);
    busy.Release();
    shuffling.Release();
    input.Release();
    game.GridState = GridState::Shuffled;
    game.Shuffled = true;
    game.Advice->DeactivateActiveHint(false);
    game.UpdateGrid();
    MatchService::CheckGridForMatches();
}

}

Routine ShuffleService::ShuffleGridIfNeeded() {
    Match3Game& game = *Match3Game::Instance;
    // A mower that is still being filled will clear its row: asked again in the next frame.
    if (game.Collecting.Busy() && GetAllPossibleMatchesInGrid(game.Board()).empty())
        co_return;
    game.GridState = GridState::CheckingForShuffle;
    BusyCounter::Guard busy = game.Turn.Take("shuffle");
    std::optional<ShuffledTiles> shuffled = Match3::ShuffleGridIfNeeded(game.Board());
    game.CannotShuffle = !shuffled;
    if (shuffled && !shuffled->Empty()) {
        game.GridState = GridState::Shuffling;
        BusyCounter::Guard shuffling = game.Shuffling.Take("shuffle"); // nothing falls away under it
        game.ShufflesByItself(true);
        co_await Until([&game] { return !game.AnnouncingShuffle.Busy(); });
        std::vector<Ref<Tile>> tiles = ReceivingTiles(*shuffled);
        SetLayer(tiles, Layers::Match3Shuffle);
        AudioManager::Play("board/mix-out");
        float longest = JumpToNewTiles(tiles);
        co_await Seconds(longest);
        SetLayer(tiles, Layers::Match3);
        shuffling.Release();
        game.UpdateGrid();
        game.ShufflesByItself(false);
    }
    game.GridState = GridState::Shuffled;
    game.Shuffled = true;
}

bool ShuffleService::ShuffleForPlayer() {
    Match3Game& game = *Match3Game::Instance;
    ShuffleableTiles tiles = GetShuffleableTiles(game.Board());
    if (game.Match3GameState != Match3GameState::Ready || !CanShuffleToNewLayout(game.Board(), tiles))
        return false;
    game.Advice->DeactivateActiveHint(false);
    // Those that fly out do so from where they are now.
    ShuffledTiles shuffled = GetShuffledGrid(game.Board(), tiles);
    game.Match3GameState = Match3GameState::UsingPowerup;
    game.GridState = GridState::CheckingForShuffle;
    Match3GameStats& stats = *Match3GameData::Stats;
    stats.ShufflesUsed.push_back(stats.MovesMade);
    game.Start(PlayBoughtShuffle(std::move(tiles), std::move(shuffled), game.AddInputLock("bought shuffle")));
    return true;
}

}
