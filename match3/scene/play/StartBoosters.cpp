/*
 * Brings the player's boosters to the board in routines that wait between drops. The choices made
 * before the level become a LevelStartBoosters, which PlaceBoosters works off one by one. Whatever
 * must wait for a tutorial or finds no room gathers in levelStartBoostersStillNeedToSpawn, and a
 * won stacker event waits in spawningStackerEvent. Turn asks AreDue when it gives the board back
 * and then has both stores emptied through SpawnBoostersAfterTutorial.
 */
#include "match3/scene/play/StartBoosters.h"

#include "match3/scene/pieces/blocks/BlockManager.h"
#include "match3/scene/play/LevelVisit.h"
#include "match3/scene/play/Match3Game.h"
#include "match3/scene/play/MoveAdvice.h"
#include "match3/scene/play/StackerBoosterSpawn.h"
#include "session/Player.h"

namespace ORVO::Match3 {

Routine StartBoosters::SpawnLevelStartBoosters() {
    const std::array<bool, 3>& chosen = Player::Instance.boosterStates;
    LevelStartBoosters boosters;
    if (chosen[0])
        boosters.BoostersToSpawn = {2, 2};
    if (chosen[2])
        boosters.BoostersToSpawn.push_back(3);
    // The third choice counts twice, as a booster of radius 3 and as a colour booster. With all
    // three chosen the radii are 2, 2, 3 and there are 1 + 1 = 2 colour boosters.
    boosters.ColorBoostersToSpawn = chosen[1] + chosen[2];
    bool hasTutorial = game.Board().Tutorial.has_value();
    if (hasTutorial)
        levelStartBoostersStillNeedToSpawn = boosters;
    else if (boosters.HasAnythingToSpawn())
        co_await PlaceBoosters(boosters);

    if (!game.Visit->IsTestLevel)
        for (const PlayerEvent& event : Player::Instance.Match3Events.Events)
            if (event.LiveOpsEvent.EventType == LiveOpsEventType::Stacker && event.GetCurrentTierIndex() > 0)
                spawningStackerEvent = event;
    // During a tutorial the event stays stored, so AreDue keeps reporting it. Otherwise it is
    // taken out here, and the level is left for the event's boosters to start.
    if (!spawningStackerEvent || hasTutorial)
        game.Visit->StartLevelForPlayer();
    else
        SpawnStackerEventBoosters(game, *std::exchange(spawningStackerEvent, {}),
                                  levelStartBoostersStillNeedToSpawn);
}

void StartBoosters::SpawnBoosters(LevelStartBoosters boosters) {
    game.Start(PlaceBoosters(std::move(boosters)));
}

Routine StartBoosters::PlaceBoosters(LevelStartBoosters boosters) {
    auto input = game.AddInputLock("start boosters");
    // While this is held, Turn doesn't shuffle a board without moves.
    auto coming = game.Collecting.Take("start boosters");
    LevelStartBoosters& due = levelStartBoostersStillNeedToSpawn;
    bool room = true, anyCame = false;
    for (int radius : boosters.BoostersToSpawn) {
        // After the first failure nothing more is tried. If only the first of 2, 2, 3 finds room,
        // 2 and 3 become due.
        room = room && game.BlockManager->CreateBoosterOnRandomTile(radius);
        anyCame |= room;
        if (room)
            co_await Seconds(0.3);
        else
            due.BoostersToSpawn.push_back(radius);
    }
    room = true;
    for (int i = 0; i < boosters.ColorBoostersToSpawn; ++i) {
        room = room && game.BlockManager->CreateColorBooster();
        anyCame |= room;
        if (room)
            co_await Seconds(0.3);
        else
            ++due.ColorBoostersToSpawn;
    }
    co_await Seconds(0.4);
    input.Release();
    coming.Release();
    if (anyCame && game.LevelStarted)
        game.SettleAgain(); // they may be the only moves on the board
    game.Advice->FindPossibleMatches();
    game.Advice->ShowHint();
}

bool StartBoosters::AreDue() const {
    return levelStartBoostersStillNeedToSpawn.HasAnythingToSpawn() || spawningStackerEvent;
}

void StartBoosters::SpawnBoostersAfterTutorial() {
    // Turn may ask again while the last round is still dropping boosters; the flag keeps a second
    // one from starting.
    if (!placingBoostersStillDue)
        game.Start(PlaceBoostersStillDue());
}

Routine StartBoosters::PlaceBoostersStillDue() {
    placingBoostersStillDue = true;
    // Both stores are emptied before the first wait, so that PlaceBoosters can put back what finds
    // no room without mixing it with what it is placing.
    std::optional<PlayerEvent> event = std::exchange(spawningStackerEvent, {});
    LevelStartBoosters due = std::exchange(levelStartBoostersStillNeedToSpawn, {});
    if (due.HasAnythingToSpawn())
        co_await PlaceBoosters(due);
    placingBoostersStillDue = false;
    if (event)
        SpawnStackerEventBoosters(game, *event, levelStartBoostersStillNeedToSpawn);
    else
        AllPlaced();
}

}
