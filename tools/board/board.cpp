// Plays a level without the game around it.
//
//   board LEVEL.json --moves FILE      plays the moves of the file and prints the board after each
//   board LEVEL.json --games N --seed N  lets the best moves play so many games. With --best 70 only 70
//                                        of 100 moves are the best one, the others any: that is a
//                                        person, who overlooks things
//
// A level with several layouts of gnomes is played so often in each of them, with a line for each.

#include "base/Json.h"
#include "base/ReadFile.h"
#include "match3/model/BotGame.h"
#include "match3/model/LevelText.h"
#include "match3/model/LevelWriter.h"

#include <atomic>
#include <chrono>
#include <iostream>
#include <sstream>
#include <thread>

using namespace ORVO;
using namespace ORVO::Match3;

namespace {

void PrintBoard(BotGame& game, bool valid) {
    Json line;
    line["valid"] = valid;
    line["moves"] = game.MovesLeft();
    line["goals"] = Json::EmptyList();
    for (const Goal& goal : game.Level().Goals) {
        Json entry;
        entry["GoalType"] = goal.GoalType;
        entry["Needed"] = goal.Needed;
        entry["Collected"] = goal.Collected;
        line["goals"].Add(entry);
    }
    line["level"] = ToJson(WriteLevel(game.Level()));
    std::cout << line.Dump() << std::endl;
}

void PlayMoves(const LevelView& level, const std::string& fileName) {
    std::istringstream lines(ReadFile(fileName));
    SharedRandom random;
    BotGame game(level, random);
    PrintBoard(game, true);
    for (std::string line; std::getline(lines, line);) {
        if (Trim(line).empty())
            continue;
        std::istringstream numbers(line);
        Point from, to;
        if (!(numbers >> from.X >> from.Y))
            throw Error(fileName + ": \"" + line + "\" is no move");
        if (!(numbers >> to.X >> to.Y))
            to = from;
        PrintBoard(game, game.MakeMove(from, to));
    }
}

void PlayGames(const LevelView& level, int games, int seed, int bestMoves) {
    SharedRandom first(seed);
    BotGame(level, first); // what is wrong with the level shows here, not on a thread

    std::atomic<int> next = 0, won = 0;
    std::atomic<long> movesLeft = 0;
    std::atomic<bool> stop = false;
    auto start = std::chrono::steady_clock::now();
    auto play = [&] {
        for (int i = next++; i < games; i = next++) {
            int gameSeed = int(unsigned(seed) + unsigned(i));
            SharedRandom random(gameSeed);
            BotGame game(level, random);
            random.Reseed(gameSeed);
            won += game.PlayToTheEnd(stop, bestMoves);
            movesLeft += game.MovesLeft();
        }
    };
    std::vector<std::thread> threads;
    for (unsigned i = 0; i < std::max(1u, std::thread::hardware_concurrency()); ++i)
        threads.emplace_back(play);
    for (std::thread& thread : threads)
        thread.join();
    std::chrono::duration<double> seconds = std::chrono::steady_clock::now() - start;

    Json result;
    result["games"] = games;
    result["won"] = won.load();
    result["moves_left"] = games ? double(movesLeft) / games : 0.0;
    result["seconds"] = seconds.count();
    std::cout << result.Dump() << std::endl;
}

}

int main(int count, char** arguments) {
    std::string levelName, moves;
    int games = 0, seed = 1, bestMoves = 100;
    try {
        for (int i = 1; i < count; ++i) {
            std::string argument = arguments[i];
            if (argument.starts_with("--") && i + 1 == count)
                throw Error(argument + " needs a value");
            if (argument == "--moves")
                moves = arguments[++i];
            else if (argument == "--games")
                games = ParseInt(arguments[++i]);
            else if (argument == "--seed")
                seed = ParseInt(arguments[++i]);
            else if (argument == "--best")
                bestMoves = ParseInt(arguments[++i]);
            else if (argument.starts_with("--") || !levelName.empty())
                throw Error(argument + " is not known");
            else
                levelName = argument;
        }
        if (levelName.empty() || (moves.empty() && games <= 0)) {
            std::cerr << "board LEVEL.json --moves FILE | --games N [--seed N] [--best PERCENT]\n";
            return 2;
        }
        LevelView level = ReadLevelText(ReadFile(levelName));
        if (!moves.empty())
            PlayMoves(level, moves);
        else
            for (const Layout& layout : level.Layouts) {
                level.Layout = layout.Grid;
                PlayGames(level, games, seed, bestMoves);
            }
    } catch (const Error& error) {
        std::cerr << levelName << ": " << error.what() << "\n";
        return 1;
    }
    return 0;
}
