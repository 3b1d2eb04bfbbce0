/*
 * Shows pieces changing places after the rules have already moved them in the model. A board
 * without moves comes in through ShowShuffle, which lets the pieces jump straight to their new
 * tiles; a bought shuffle starts in ShuffleForPlayer, which mixes the model itself and then sends
 * the pieces up out of sight and down again. Both hold game.Acting and game.Shuffling while pieces
 * fly, lift them to a higher layer for that time, and call UpdateGrid once Shuffling has been
 * released.
 */
#include "match3/scene/play/moves/ShuffleService.h"

#include "kit/Layers.h"
#include "kit/audio/AudioManager.h"
#include "match3/model/Shuffling.h"
#include "match3/scene/pieces/blocks/Block.h"
#include "match3/scene/pieces/board/AssetTemplates.h"
#include "match3/scene/pieces/tiles/Tile.h"
#include "match3/scene/play/Match3Game.h"
#include "match3/scene/play/MoveAdvice.h"
#include "match3/scene/play/Turn.h"
#include "platform/Animator.h"
#include "platform/Drawing.h"
#include "platform/EngineRandom.h"
#include "session/Match3GameData.h"

#include <algorithm>

namespace ORVO::Match3 {

namespace {

// The tiles that got something, blocks first and then bubbles. Where it came from isn't needed, as
// the content is found through the new tile and still stands at its old place.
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
        // Time grows with the way: 5 units take between 0.75 and 1 second. The random factor keeps
        // pieces with equal ways from landing together.
        float seconds = Distance(content.Position(), goal) * EngineRandom::Real(0.15f, 0.2f);
        // Something that already stands at its goal gets no jump of zero length.
        if (seconds > 0)
            tile->Glide(JumpTo(content, goal, 2, 1, seconds).With(Ease::InOutSine));
        tile->KeepContents();
        longest = std::max(longest, seconds);
    }
    return longest;
}

constexpr float Above = 13; // the height to which they fly, out of sight
// From height 3 the way up is 10 units, which takes 0.4 to 0.6 seconds.
float FlightTime(float way) { return way * EngineRandom::Real(0.04f, 0.06f); }

void SetFalling(Block& block, bool on) { block.Animator->SetBool("Falling", on); }

// Every tile in the list must show a block, as neither content nor block is checked. The time is
// reckoned from where the content stands, which after the mixing need not be the place of its
// tile.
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
        // Out of sight it changes to its new column, so that the fall is straight down; its depth
        // stays.
        content.SetPosition({goal.X, Above, content.Position().Z});
        Ref<Block> block = tile->Block;
        SetFalling(*block, true);
        Tween fall = MoveYTo(content, goal.Y, FlightTime(Above - goal.Y)).With(Ease::InCubic);
        // The block leaves its falling state only when this glide has run to its end.
        tile->Glide(fall.Then(content, [block] { SetFalling(*block, false); }));
    }
}

// Turns above the empty board.
void ShowWhisk(Match3Game& game, double seconds) {
    // Growing takes 0.35 and shrinking 0.25, so the pause is what remains after 0.6: with 1.4
    // seconds it is 0.8. A shorter time than 0.6 would make the pause negative.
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

// The input lock comes in as an argument, taken by the caller before the routine starts, and is
// kept until the pieces have landed.
Routine PlayBoughtShuffle(Match3Game& game, ShuffleableTiles tiles, ShuffledTiles shuffled,
                          BusyCounter::Guard input) {
    BusyCounter::Guard busy = game.Acting.Take("bought shuffle"),
                       shuffling = game.Shuffling.Take("bought shuffle");
    std::vector<Ref<Tile>> moved = ReceivingTiles(shuffled);
    SetLayer(moved, Layers::Match3Shuffle);
    AudioManager::Play("board/mix-out");
    FlyOut(tiles.ShuffleableItems);
    ShowWhisk(game, 1.4);
    // The slowest flight from height 0 takes 13 * 0.06 = 0.78 seconds, so all from there upwards
    // are out of sight before FlyIn moves them. The wait of 0.9 below covers the way down
    // likewise.
    co_await Seconds(0.85);
    AudioManager::Play("board/mix-in");
    FlyIn(moved);
    co_await Seconds(0.9);
    SetLayer(moved, Layers::Match3);
    busy.Release();
    shuffling.Release();
    input.Release();
    // ShuffleForPlayer has done this before the flight; here it ends a hint that came up since.
    game.Advice->DeactivateActiveHint();
    game.UpdateGrid();
}

}

Routine ShuffleService::ShowShuffle(Match3Game& game, ShuffledTiles shuffled) {
    BusyCounter::Guard busy = game.Acting.Take("shuffle"),
                       shuffling = game.Shuffling.Take("shuffle"); // nothing falls away under it
    game.NoMoveLeft(true);
    // The pieces stay where they are until the announcement is no longer busy.
    co_await Until([&game] { return !game.AnnouncingShuffle.Busy(); });
    std::vector<Ref<Tile>> tiles = ReceivingTiles(shuffled);
    SetLayer(tiles, Layers::Match3Shuffle);
    AudioManager::Play("board/mix-out");
    float longest = JumpToNewTiles(tiles);
    // The longest jump decides, so no piece drops back to its usual layer in mid-air. With nothing
    // moved it is 0.
    co_await Seconds(longest);
    SetLayer(tiles, Layers::Match3);
    // Only this guard is released by hand; busy lasts until the routine ends, past UpdateGrid and
    // NoMoveLeft.
    shuffling.Release();
    game.UpdateGrid();
    game.NoMoveLeft(false);
}

// The turn is asked first, which spares the search for a new layout when it isn't the player's.
bool ShuffleService::CanMix(const Match3Game& game) {
    return game.Turn->IsPlayers() && CanShuffleToNewLayout(game.Board(), GetShuffleableTiles(game.Board()));
}

bool ShuffleService::ShuffleForPlayer(Match3Game& game) {
    if (!CanMix(game))
        return false;
    ShuffleableTiles tiles = GetShuffleableTiles(game.Board());
    game.Advice->DeactivateActiveHint();
    // Those that fly out do so from where they are now.
    ShuffledTiles shuffled = GetShuffledGrid(game.Board(), tiles);
    game.Turn->BeginWork();
    Match3GameStats& stats = *Match3GameData::Stats;
    // Notes after how many moves it was used: a shuffle after 7 moves adds a 7, a second one
    // before the next move another 7.
    stats.ShufflesUsed.push_back(stats.MovesMade);
    game.Start(
        PlayBoughtShuffle(game, std::move(tiles), std::move(shuffled), game.AddInputLock("bought shuffle")));
    return true;
}

}
