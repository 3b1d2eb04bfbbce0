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
#include "platform/Label.h"
#include "session/Match3GameData.h"

namespace ORVO::Match3 {

namespace {

constexpr const char* Moves = "moves";
constexpr int FireFly = 10;
constexpr float IconScale = 1.8f; // before it flies

// Of "booster_3", or 0 when there is no such booster.
int StrengthOf(const std::string& reward) {
    for (int strength : {1, 2, 3, 4, FireFly})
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
    case FireFly: return "booster/firefly";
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
        cup->SetPosition({float(grid.Width()) / 2, float(grid.Height()) / 2 - 1});
        AddPicture(*cup, "Picture", Format("event/basket-{0}", std::min(tier, 3)).c_str(), 1).Layer =
            Layers::Match3Effects;
        cup->SetLocalScale(0.0f);
        ScaleTo(*cup, 2 + 0.3f * float(tier), 0.45).With(Ease::OutBack);
        AudioManager::Play(tier > 2   ? "boosters/basket-3"
                           : tier > 1 ? "boosters/basket-2"
                                      : "boosters/basket");
    }

    // What has been won comes out, and stays above it for a moment.
    void Show(const Resources& rewards) {
        for (int i = 0; i < int(rewards.size()); ++i) {
            SceneObject& icon = AddIcon(rewards[i], cup->Position());
            icon.SetLocalScale(0.0f);
            Vec3 place = cup->Position() + Vec3(1.9f * (float(i) - float(rewards.size() - 1) / 2), 2.8f);
            Sequence(icon)
                .Pause(0.3)
                .Append(MoveTo(icon, place, 0.3).With(Ease::OutBack))
                .Join(ScaleTo(icon, IconScale, 0.3).With(Ease::OutBack));
            icons.push_back(icon);
        }
    }

    void Drop(const Resources& rewards) {
        for (int i = 0; i < int(rewards.size()); ++i) {
            from = icons[std::size_t(i)]->Position();
            icons[std::size_t(i)]->Destroy();
            Drop(rewards[i]);
        }
    }

    void Leave() {
        ScaleTo(*cup, 0, 0.25).With(Ease::InBack);
        cup->Destroy(0.3f);
    }

private:
    void Drop(const Resource& reward) {
        if (reward.ID == Moves)
            return Throw(reward, game.MovesCounter->Position(), 3, 0.6,
                         [&game = game, moves = reward.Amount] {
                             game.Level->AmountOfMoves.AddReal(moves);
                             game.MovesArrived(moves);
                         });
        for (int i = 0; i < reward.Amount; ++i)
            DropBooster(reward);
    }

    void DropBooster(const Resource& reward) {
        int strength = StrengthOf(reward.ID);
        bool isColorBooster = strength == FireFly;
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
        Throw(reward, ViewOf(*tile).Object().Position(), 2, EngineRandom::Real(0.5f, 0.7f),
              [&game = game, tile, strength, isColorBooster] {
                  game.BlockManager->Place(
                      *tile, isColorBooster ? BlockInternal(BlockType::ColorBooster, false, 0)
                                            : BlockInternal(BlockType::Booster, false, 0, strength));
                  if (isColorBooster)
                      ++Match3GameData::Stats->FireFlySpawned;
                  game.Effects->Play(BoardEffects::Sparkle, ViewOf(*tile).Object().Position());
              });
    }

    SceneObject& AddIcon(const Resource& reward, Vec3 place) {
        SceneObject& icon = game.BlockObjectParent->AddChild("Reward");
        icon.SetPosition(place);
        icon.SetLocalScale(IconScale);
        AddPicture(icon, "Picture", PictureOf(StrengthOf(reward.ID)), 2).Layer = Layers::UIEffects;
        if (reward.ID == Moves) {
            auto& amount = icon.AddChild<Label>("Amount");
            amount.SetText(Format("+{0}", reward.Amount));
            amount.SetLook("white-brown");
            amount.Size = 45;
            amount.Layer = Layers::UIEffects;
            amount.Order = 3;
        }
        return icon;
    }

    template<class Then>
    void Throw(const Resource& reward, Vec3 goal, float height, double seconds, Then land) {
        SceneObject& icon = AddIcon(reward, from);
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
    std::vector<Ref<SceneObject>> icons; // of the rewards
    Vec3 from;                           // where the one that is thrown now is
};

Routine DropRewards(Match3Game& game, PlayerEvent event, LevelStartBoosters& due) {
    BusyCounter::Guard input = game.AddInputLock("stacker event");
    BusyCounter::Guard coming = game.Collecting.Take("stacker event");
    int tier = event.GetCurrentTierIndex();
    Match3GameData::Stats->StackerEventTier = tier;
    Cup cup(game, due, tier);
    Resources rewards = event.LiveOpsEvent.Tiers.at(tier - 1).Rewards;
    std::erase_if(rewards, [](const Resource& each) { return each.ID != Moves && StrengthOf(each.ID) == 0; });
    cup.Show(rewards);
    co_await Seconds(0.95);
    cup.Drop(rewards);
    co_await Seconds(0.7);
    cup.Leave();
    input.Release();
    coming.Release();
    if (game.LevelStarted) {
        game.SettleAgain(); // the only moves on the board may be among them
        game.Boosters->AllPlaced();
    } else
        game.Visit->StartLevelForPlayer();
}

}

void SpawnStackerEventBoosters(Match3Game& game, const PlayerEvent& event, LevelStartBoosters& due) {
    game.Start(DropRewards(game, event, due));
}

}
