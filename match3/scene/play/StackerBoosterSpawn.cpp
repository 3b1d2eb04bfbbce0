#include "match3/scene/play/StackerBoosterSpawn.h"

#include "base/Choice.h"
#include "base/Text.h"
#include "kit/Layers.h"
#include "kit/audio/AudioManager.h"
#include "match3/model/Spawning.h"
#include "match3/scene/pieces/blocks/Block.h"
#include "match3/scene/pieces/blocks/BlockManager.h"
#include "match3/scene/pieces/board/AssetTemplates.h"
#include "match3/scene/pieces/board/BoardEffects.h"
#include "match3/scene/pieces/tiles/Tile.h"
#include "match3/scene/play/LevelVisit.h"
#include "match3/scene/play/Match3Game.h"
#include "match3/scene/play/StartBoosters.h"
#include "platform/Drawing.h"
#include "platform/EngineRandom.h"
#include "session/Match3GameData.h"

namespace ORVO::Match3 {

namespace {

constexpr int ColorBooster = 10;

// Of "booster_3", or 0 when there is no such booster.
int StrengthOf(const std::string& reward) {
    for (int strength : {1, 2, 3, 4, ColorBooster})
        if (reward == Format("booster_{0}", strength))
            return strength;
    return 0;
}

const char* PictureOf(int strength) {
    switch (strength) {
    case 1: return "booster/lollipop";
    case 2: return "booster/ice-cream";
    case 3: return "booster/doughnut";
    case 4: return "booster/cupcake";
    case ColorBooster: return "booster/firefly";
    default: return "block/move-bonus";
    }
}

class Cup {
public:
    Cup(Match3Game& game, LevelStartBoosters& due, int tier)
        : game(game), due(due), boosterTiles(GetPossibleBoosterSpawnTiles(game.Board())),
          colorBoosterTiles(GetPossibleColorBoosterSpawnTiles(game.Board())),
          cup(game.BlockObjectParent->AddChild("Cup")) {
        const Grid& grid = game.Board().Grid;
        cup->SetPosition({float(grid.Width()) / 2, float(grid.Height()) / 2});
        AddPicture(*cup, "Picture", Format("event/basket-{0}", std::min(tier, 3)).c_str(), 1).Layer =
            Layers::Match3Effects;
        cup->SetLocalScale(0.0f);
        ScaleTo(*cup, 2 + 0.3f * float(tier), 0.45).With(Ease::OutBack);
        AudioManager::Play(tier > 2   ? "boosters/basket-3"
                           : tier > 1 ? "boosters/basket-2"
                                      : "boosters/basket");
    }

    void Drop(const Resource& reward) {
        if (reward.ID == "moves")
            return Throw(0, game.MovesCounter->Position(), 3, 0.6, [&game = game, moves = reward.Amount] {
                game.Level->AmountOfMoves.AddReal(moves);
                game.MovesArrived(moves);
            });
        if (int strength = StrengthOf(reward.ID))
            for (int i = 0; i < reward.Amount; ++i)
                DropBooster(strength);
    }

    void Leave() {
        ScaleTo(*cup, 0, 0.25).With(Ease::InBack);
        cup->Destroy(0.3f);
    }

private:
    void DropBooster(int strength) {
        bool isColorBooster = strength == ColorBooster;
        const TileList& tiles = isColorBooster ? colorBoosterTiles : boosterTiles;
        if (tiles.empty()) {
            if (isColorBooster)
                ++due.ColorBoostersToSpawn;
            else
                due.BoostersToSpawn.push_back(strength);
            return;
        }
        TileInternal* tile = DrawFrom(game.Board().Attempt->Random, tiles);
        std::erase(boosterTiles, tile);
        std::erase(colorBoosterTiles, tile);
        Throw(strength, ViewOf(*tile).Object().Position(), 2, EngineRandom::Real(0.5f, 0.7f),
              [&game = game, tile, strength, isColorBooster] {
                  game.BlockManager->Place(
                      *tile, isColorBooster ? BlockInternal(BlockType::ColorBooster, false, 0)
                                            : BlockInternal(BlockType::Booster, false, 0, strength));
                  if (isColorBooster)
                      ++Match3GameData::Stats->FireFlySpawned;
                  game.Effects->Play(BoardEffects::Sparkle, ViewOf(*tile).Object().Position());
              });
    }

    template<class Then> void Throw(int strength, Vec3 goal, float height, double seconds, Then land) {
        SceneObject& icon = game.BlockObjectParent->AddChild("Reward");
        icon.SetPosition(cup->Position());
        AddPicture(icon, "Picture", PictureOf(strength), 2).Layer = Layers::UIEffects;
        Sequence(game)
            .Append(JumpTo(icon, Vec3(goal.XY()), height, 1, seconds).With(Ease::InOutSine))
            .Join(ScaleTo(icon, 0.7f, seconds))
            .Call(land)
            .Append(ScaleTo(icon, 0, 0.2))
            .Call([&icon] { icon.Destroy(); });
    }

    Match3Game& game;
    LevelStartBoosters& due;
    TileList boosterTiles, colorBoosterTiles; // where nothing has been thrown yet
    Ref<SceneObject> cup;
};

Routine DropRewards(Match3Game& game, PlayerEvent event, LevelStartBoosters& due) {
    BusyCounter::Guard input = game.AddInputLock("stacker event");
    int tier = event.GetCurrentTierIndex();
    Match3GameData::Stats->StackerEventTier = tier;
    Cup cup(game, due, tier);
    co_await Seconds(0.8);
    for (const Resource& reward : event.LiveOpsEvent.Tiers.at(tier - 1).Rewards)
        cup.Drop(reward);
    co_await Seconds(0.8);
    cup.Leave();
    co_await Seconds(0.3);
    input.Release();
    if (game.LevelStarted)
        game.Boosters->AllPlaced();
    else
        game.Visit->StartLevelForPlayer();
}

}

void SpawnStackerEventBoosters(Match3Game& game, const PlayerEvent& event, LevelStartBoosters& due) {
    game.Start(DropRewards(game, event, due));
}

}
