/*
 * Flies a firefly from the colour bar to a tile and, when it is triggered, sends a spark to each
 * matched block and then hits them all together. Trigger collects the tiles, and a clip event
 * starts the work of OnUpdate, which goes from Spawning over Tagging to Exploding. There
 * HitMatchedTiles takes over as a routine. The same guards for input, tile and host serve the
 * flight and the burst, so one has to be over before the other begins, which Trigger checks.
 */
#include "match3/scene/pieces/boosters/ColorBooster.h"

#include "base/Contains.h"
#include "kit/Effects.h"
#include "kit/Layers.h"
#include "kit/audio/AudioManager.h"
#include "match3/model/AffectedFields.h"
#include "match3/model/Hits.h"
#include "match3/model/MoveFinding.h"
#include "match3/scene/pieces/BoardHost.h"
#include "match3/scene/pieces/blocks/BlockManager.h"
#include "match3/scene/pieces/board/AssetTemplates.h"
#include "match3/scene/pieces/board/BoardEffects.h"
#include "match3/scene/pieces/board/Match3AssetsList.h"
#include "match3/scene/pieces/board/PieceColors.h"
#include "match3/scene/pieces/boosters/DoubleColorBoosterEffect.h"
#include "match3/scene/pieces/overlays/Bubble.h"
#include "match3/scene/pieces/tiles/Tile.h"
#include "platform/Animator.h"
#include "platform/Drawing.h"
#include "platform/Engine.h"
#include "platform/EngineRandom.h"
#include "session/GameValues.h"
#include "session/Match3GameData.h"

#include <algorithm>

namespace ORVO::Match3 {

// With the swap and its call it bursts a second and a half after the player's move.
static constexpr float SparksLeave = 0.45f, SparkFlies = 0.4f;

// --- From the colour bar to the board ---

void ColorBooster::SpawnFromUI(Tile& tile) {
    // The input, the spawning of the board and the target tile stay locked until Land, so the
    // place cannot change under a firefly on its way.
    input = Host().AddInputLock("colour booster");
    busy = Host().LockedForSpawning.Take("colour booster");
    lock = TileLock(Host().Board(), *tile.TileInternal);
    Host().SpawningFireFlyTiles.push_back(tile);
    targetTile = tile;
    BlockSpriteRenderer->Layer = Layers::UIEffects;
    Vec3 from = Host().ColorBar->Position(), to = tile.Object().Position();
    Object().SetPosition(Vec3(from.XY()));
    Animator->SetBool("Flying", true);
    flyParticles = Effects::Add(Object(), "flight");
    flyParticles->Layer = Layers::UIEffects;
    flyParticles->Order = -1;
    flyParticles->Play();
    AudioManager::Play("boosters/firefly-fly");
    // Both curves return to 0, so it lands at its own size and upright. In between it is largest
    // at 0.45 of the way.
    static const Curve grow = Curve::Through({{0, 0}, {0.45f, 1}, {1, 0}}),
                       lean = Curve::Through({{0, 0}, {0.25f, 1}, {0.7f, 1}, {1, 0}});
    // A target on the left gives +28 degrees, which leans the top to the left.
    float side = to.X < from.X ? 1 : -1; // it flies head first
    // Half a second of waiting and two of flight, with size and lean beside the jump: Land comes
    // after 2.5 seconds.
    Sequence(*this)
        .Pause(0.5)
        .Append(JumpTo(Object(), to, 1.5f, 1, 2).With(Ease::InOutSine))
        .Join(ScaleTo(Object(), 1.8f, 2).With(grow))
        .Join(RotateTo(Object(), {0, 0, side * 28}, 2).With(lean))
        .Call([this] { Land(); });
}

bool ColorBooster::IsAt(const VisualTile& tile) const {
    // During the flight it already counts as being at its target, though the tile does not hold it
    // yet.
    return targetTile == &static_cast<const Tile&>(tile) || Block::IsAt(tile);
}

void ColorBooster::Land() {
    // Emptied first: as long as a target is set, Trigger refuses to work.
    Tile& tile = *std::exchange(targetTile, nullptr);
    // The bubble lets go of the old block before that is destroyed, and takes the firefly once it
    // is on the tile.
    if (tile.Bubble)
        tile.Bubble->ResetLinkedBlock();
    if (tile.Block)
        tile.Block->SafeDestroy(0);
    Animator->SetBool("Flying", false);
    flyParticles->Stop();
    flyParticles->Object().Destroy(1);
    Host().Effects->Play(BoardEffects::Sparkle, tile.Object().Position());
    AudioManager::Play("boosters/firefly-land");
    BlockSpriteRenderer->Layer = Layers::Match3;
    SetBlockOnTile(tile);
    if (tile.Bubble)
        tile.Bubble->AssignBlockToBubble(*this);
    std::erase(Host().SpawningFireFlyTiles, Ref<Tile>(tile));
    // All three are released before the grid is updated and the board settles, as both need the
    // tile to be free.
    lock.Release();
    input.Release();
    busy.Release();
    Host().UpdateGrid();
    Host().SettleAgain(); // it may be the only move on the board
    Host().ColorBoosterLanded(*this);
}

// --- Setting it off ---

void ColorBooster::SetLook(BlockColor color) {
    PopColor = ColorOf(color);
    ShowPicture(*BlockSpriteRenderer, Sprites::Get(InColor("booster/firefly", color)));
    if (BodyGlow) {
        BodyGlow->SetActive(true);
        BodyGlow->Get<SpriteRenderer>()->Tint = PopColor;
    }
}

void ColorBooster::Trigger(std::shared_ptr<ScoreMove> newMove, const ScoreMatch& newMatch,
                           const TileList& newBlocks, OrderedMap<TileInternal*, int> toCome) {
    // A second trigger would overwrite the tiles and guards of the one that is running.
    if (triggering || targetTile)
        return; // hit once more, or still on its way
    triggering = true;
    busy = Host().TriggeringColorBooster.Take("colour booster");
    input = Host().AddInputLock("colour booster");
    move = std::move(newMove);
    // The match of the move itself: those hit what is next to them only once.
    ScoreMatch& ofMove = move->Matches.at(std::size_t(&newMatch - move->Matches.data()));
    TileInternal* own = ofMove.MatchedTiles.front();
    Grid& grid = Host().Board().Grid;
    // A match without a colour goes for the chestnuts, and the firefly then turns brown below. The
    // first matched tile is read before the list is replaced.
    ofMove.MatchedTiles = ofMove.MatchColor ? GetAllColorBoosterColorMatches(grid, *ofMove.MatchColor, own)
                                            : GetAllColorBoosterChestnutMatches(grid, own);
    // Works from the matched tiles, so it comes after they are set, and the copy for later comes
    // after both.
    SetAffectedFields(*move, ofMove);
    match = ofMove;
    newBlockTiles = newBlocks;
    boostersToCome = std::move(toCome);
    SetLook(match.MatchColor.value_or(BlockColor::Brown));
    Animator->SetTrigger("Trigger");
    AudioManager::Play("boosters/firefly-trigger");
    AudioManager::Rewind("boosters/firefly-hit");
    // Holds the matched blocks in place until the sparks have arrived and the hits are done.
    lock = TileLock(Host().Board(), match.MatchedTiles);
    for (const TileInternal* tile : match.MatchedTiles)
        ViewOf(*tile).LightUp(0.5f, 1.3f);
}

void ColorBooster::ListClipEvents(ClipEvents& events) {
    Block::ListClipEvents(events);
    events.Needs("OnTriggerAnimationEnd", [this] { state = State::Spawning; });
}

void ColorBooster::OnUpdate() {
    if (state != State::Spawning && state != State::Tagging)
        return;
    // They all leave within the same time, however many they are.
    float pause = SparksLeave / float(match.MatchedTiles.size());
    for (spawnTimer -= Time::Frame(); state == State::Spawning && spawnTimer <= 0; spawnTimer += pause)
        SpawnTrail();
    // FlyTrails stands first because it also moves the sparks; behind the state it would be
    // skipped while others are still leaving.
    if (FlyTrails() && state == State::Tagging)
        Start(HitMatchedTiles());
}

// --- The sparks ---

void ColorBooster::SpawnTrail() {
    if (spawnIterator < match.MatchedTiles.size()) {
        Host().ColorBoosterHits(Object().Position(), int(spawnIterator));
        TileInternal* tile = match.MatchedTiles[spawnIterator++];
        ++Match3GameData::Stats->ColorBoosterTilesHit;
        const Template* asset = Match3AssetsList::Instance().GetAsset("FireFlyTrail");
        bool isNew = Contains(newBlockTiles, tile);
        // A tile without a block, or with one that this move has just made, gets no spark but
        // still takes its turn and counts in the statistics.
        if (asset && tile->HasBlock() && !isNew) {
            SceneObject& spark = asset->Copy(Host().BlockObjectParent.Get());
            spark.SetPosition(Object().Position());
            spark.GetInChildren<SpriteRenderer>()->Tint = PopColor;
            spark.GetInChildren<TrailRenderer>()->Tint = PopColor;
            Vec3 from = Object().Position(), way = ViewOf(*tile).Object().Position() - from;
            // At right angles to the way, by up to 0.45 of its length. A way of (4, 0) bends at X
            // 1.6, at most 1.8 above or below the line.
            Vec3 aside = Vec3(-way.Y, way.X) * EngineRandom::Real(-0.45f, 0.45f);
            trails.push_back({spark, ViewOf(*tile), from, from + way * 0.4f + aside});
        }
    }
    // Checked after each spark, so the state changes together with the last one.
    if (spawnIterator >= match.MatchedTiles.size())
        state = State::Tagging;
}

bool ColorBooster::FlyTrails() {
    bool allThere = true;
    // No early exit: each spark has to move in every frame. Without sparks the answer is true, and
    // the hits follow at once.
    for (Trail& trail : trails)
        allThere &= trail.FlyToTarget();
    return allThere;
}

bool ColorBooster::Trail::FlyToTarget() {
    if (Flown >= 1)
        return true;
    Flown = std::min(Flown + Time::Frame() / SparkFlies, 1.0f);
    // Halfway through the time it has covered 0.35 of the curve.
    float part = Flown * (0.4f + 0.6f * Flown); // faster and faster
    Vec3 goal = Target->Object().Position();
    // A curve from the start over the bend to the target, whose place is read anew each frame in
    // case it moves. The direction comes from the last position, so the turn is set before the new
    // one.
    Vec3 place = Mix(Mix(From, Bend, part), Mix(Bend, goal, part), part), way = place - Object->Position();
    Object->SetRotation(Quat::AboutZ(std::atan2(way.Y, way.X) * 180 / Pi));
    Object->SetPosition(place);
    if (Flown < 1)
        return false;
    // Reached once for each spark, as a finished one returns at the top.
    Arrive();
    return true;
}

void ColorBooster::Trail::Arrive() {
    AudioManager::Play("boosters/firefly-hit");
    // Swells for a tenth of a second and then shrinks to nothing. The object itself stays until
    // the hits.
    for (SpriteRenderer* picture : Object->GetAllInChildren<SpriteRenderer>()) {
        SceneObject& part = picture->Object();
        Sequence(part)
            .Append(ScaleTo(part, part.LocalScale() * 1.3f, 0.1).With(Ease::InSine))
            .Append(ScaleTo(part, 0, 0.15).With(Ease::OutSine));
    }
    // A bubble shakes in place of the block inside it. HitMatchedTiles stops the shaking by the
    // same choice.
    if (Target->Bubble)
        Target->Bubble->EnableShaking(true);
    else if (Target->Block)
        Target->Block->EnableShaking(true);
}

// --- The hits ---

Routine ColorBooster::HitMatchedTiles() {
    // Set before the first wait, so OnUpdate does not start the routine again.
    state = State::Exploding;
    co_await Seconds(0.1);
    std::vector<ScoreHit> hits;
    TileList fireworks;
    HitCause cause{*move->Level,     hits, fireworks, move.get(), nullptr, match.NewBoosterTile,
                   match.MatchColor, true};
    // Its own tile is the first: that hit removes it.
    for (TileInternal* tile : match.MatchedTiles) {
        Tile& view = ViewOf(*tile);
        // Blocks that came with this move stand on matched tiles too and must survive it.
        bool isNew = Contains(newBlockTiles, tile);
        if (tile->HasBlock() && !isNew) {
            // Stopped before the hit, which may take the block or the bubble off the tile.
            if (view.Bubble)
                view.Bubble->EnableShaking(false);
            else if (view.Block)
                view.Block->EnableShaking(false);
            Match3::TakeHit(*tile, cause);
        }
        view.LightDown(0.5f, 0.3f);
    }
    lock.Release();
    // The tiles around come second and share the cause with the matched ones, so all hits count as
    // one burst.
    for (TileInternal* tile : match.AffectedTiles)
        Match3::TakeHit(*tile, cause);
    for (const Trail& trail : trails)
        if (trail.Object)
            trail.Object->Destroy(1);
    input.Release();
    // New boosters are placed after the last hit, or this burst would set them off or remove them.
    for (const auto& [tile, radius] : boostersToCome)
        Host().BlockManager->PlaceBooster(*tile, radius);
    Host().BoosterSpent(Object().Position(), 3);
    co_await Seconds(GameValues::Instance().MatchWaitTime);
    triggering = false;
    Host().UpdateGrid();
    // The host counts the firefly as triggering until the grid has been updated.
    busy.Release();
}

void ColorBooster::OnDestroy() {
    // The sparks hang on the parent of the blocks and not on the firefly, so they would stay
    // behind if it is destroyed during their flight.
    for (const Trail& trail : trails)
        if (trail.Object)
            trail.Object->Destroy();
    Block::OnDestroy();
}

// --- Two of them ---

void ColorBooster::TriggerDouble(ColorBooster& other, const ScoreMatch& doubleMatch) {
    const Template* asset = Match3AssetsList::Instance().GetAsset("DoubleColorBooster");
    // From here on the effect runs the show for both fireflies; neither goes through Trigger for
    // it.
    asset->Copy<DoubleColorBoosterEffect>(Host().BlockObjectParent.Get()).Activate(*this, other, doubleMatch);
    AudioManager::Play("boosters/firefly-double");
}

}
