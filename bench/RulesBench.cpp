/*
 * Measures the rules of the match-3 game on the bare model, with no scene: ranking the moves of a
 * board, copying it, playing whole games on several threads, and how soon a ranking gives up when
 * told to. The benchmarks use one made-up level, which is built without chance so that results can
 * be compared from run to run. A ranking takes a flag that tells it to stop; three of the
 * benchmarks have no need of that, and only the last one raises it.
 */
#include "base/Json.h"
#include "match3/model/BotGame.h"
#include "match3/model/GridCopy.h"
#include "match3/model/LevelBuilder.h"
#include "match3/model/MoveRanking.h"

#include <benchmark/benchmark.h>

#include <atomic>
#include <chrono>
#include <thread>

using namespace ORVO;
using namespace ORVO::Match3;

namespace {

// Const, so it stays false, and the threads below may read it together.
const std::atomic<bool> goOn = false;

// 12 by 9 tiles with something on most of them, and no more colours than a real level has.
LevelView BusyLevel() {
    LevelView view;
    view.RandomSeed = 2;
    view.AmountOfMoves = 30;
    view.LevelDimensions = {12, 9};
    for (int x = 0; x < 12; ++x)
        for (int y = 0; y < 9; ++y) {
            std::vector<std::string> words = {"Color", "Grass_1"};
            if (y == 8)
                words.push_back("Entry");
            // The remainders scatter things over the board in a fixed pattern: a box goes where x
            // + 2y divides by 17, as at (0, 0), (3, 7) and (1, 8).
            if ((x + 2 * y) % 17 == 0)
                words.push_back("Box_1");
            if ((x * 5 + y * 3) % 13 == 0)
                words.push_back("Ice_1");
            if ((x * 3 + y) % 19 == 0)
                words.push_back("Chain_1");
            // Meets only x = 2 and x = 7 in that row, which become Booster_3 and Booster_2 in
            // place of the colour.
            if (y == 3 && x % 5 == 2)
                words[0] = "Booster_" + std::to_string(1 + x % 3);
            view.Layout.push_back({{x, y}, words});
        }
    for (int color = 0; color < 5; ++color)
        view.Probabilities.push_back({BlockColor(color), 20});
    view.Goals = {{GoalType::Red, 1000}, {GoalType::Ice, 100}}; // not to be met
    view.ColorBoosterNeeded = 100;
    view.AutoMatchChance = 15;
    return view;
}

void RankAllMoves(benchmark::State& state) {
    SharedRandom random;
    auto level = BuildLevel(BusyLevel(), PlayType::Bot, std::make_shared<LevelAttempt>(random));
    std::size_t moves = 0;
    for (auto _ : state)
        moves = GetPossibleMovesAndCalculateScore(*GetGridCopy(*level), goOn).size();
    // Reported as moves per second: the library multiplies the number by the iterations and
    // divides by the time. 40 moves in 1000 iterations of 2 ms make 20,000. The copy is in that
    // time too; CopyBoard tells its share.
    state.counters["moves"] =
        benchmark::Counter(double(moves), benchmark::Counter::kIsIterationInvariantRate);
}
BENCHMARK(RankAllMoves)->Unit(benchmark::kMicrosecond);

void CopyBoard(benchmark::State& state) {
    SharedRandom random;
    auto level = BuildLevel(BusyLevel(), PlayType::Bot, std::make_shared<LevelAttempt>(random));
    for (auto _ : state)
        benchmark::DoNotOptimize(GetGridCopy(*level));
}
BENCHMARK(CopyBoard)->Unit(benchmark::kMicrosecond);

// From one core to all of them.
void PlayAThousandGames(benchmark::State& state) {
    LevelView view = BusyLevel();
    for (auto _ : state) {
        std::atomic<int> next = 0;
        std::vector<std::thread> threads;
        for (int i = 0; i < state.range(0); ++i)
            threads.emplace_back([&] {
                // Hands out the numbers 0 to 999 once each to whichever thread is free, and the
                // number is the seed, so the same thousand games are played however the threads
                // take turns. Each thread draws one number too many before it ends: with 8 of them
                // the counter stops at 1008.
                for (int game = next++; game < 1000; game = next++) {
                    SharedRandom random(game);
                    BotGame(view, random).PlayToTheEnd(goOn);
                }
            });
        for (std::thread& thread : threads)
            thread.join();
    }
}
// Real time, because the thread that is measured does little but wait for the others.
BENCHMARK(PlayAThousandGames)->Arg(8)->Unit(benchmark::kSecond)->Iterations(1)->UseRealTime();

// From the word to stop until a ranking has come back.
void StopAWorker(benchmark::State& state) {
    SharedRandom random;
    auto level = BuildLevel(BusyLevel(), PlayType::Bot, std::make_shared<LevelAttempt>(random));
    for (auto _ : state) {
        std::atomic<bool> stop = false;
        // The copy is made on this thread before the worker starts and belongs to it. The flag is
        // only referred to, so the join has to come before it goes out of scope.
        std::thread worker([&, copy = GetGridCopy(*level)] {
            while (!stop)
                GetPossibleMovesAndCalculateScore(*copy, stop);
        });
        // Gives the worker time to be in the middle of a ranking when the word comes.
        std::this_thread::sleep_for(std::chrono::milliseconds(5));
        auto start = std::chrono::steady_clock::now();
        stop = true;
        worker.join();
        state.SetIterationTime(
            std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count());
    }
}
// Only the time set by hand counts, so the library wouldn't notice the sleeping. The fixed 50
// iterations keep that to a quarter of a second.
BENCHMARK(StopAWorker)->Unit(benchmark::kMicrosecond)->UseManualTime()->Iterations(50);

}

BENCHMARK_MAIN();
