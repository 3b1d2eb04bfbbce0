#include "base/Text.h"
#include "match3/model/AffectedFields.h"
#include "match3/model/Creatures.h"
#include "match3/model/GridUpdate.h"
#include "match3/model/Growth.h"
#include "match3/model/Hits.h"
#include "match3/model/LevelWriter.h"
#include "match3/model/MoveFinding.h"
#include "tests/KeptText.h"
#include "tests/match3/model/Board.h"

#include <gtest/gtest.h>

using namespace ORVO;
using namespace ORVO::Match3;

namespace {

void Make(TestBoard& board, std::vector<ScoreMatch> matches) {
    ScoreMove move(&board.At(1, 2), &board.At(1, 2), std::move(matches), board.Level);
    for (ScoreMatch& match : move.Matches)
        SetAffectedFields(move, match);
    TakeHits(move, true);
}
void MakeLines(TestBoard& board) { Make(board, GetAllMatchesInGrid(board)); }
ScoreMove MoveElsewhere(const TestBoard& board) {
    return {&board.At(0, 0), &board.At(0, 0), {}, board.Level};
}

struct Situation {
    const char *Name, *Board; // with "?" for the piece, in the middle
    void (*Happen)(TestBoard&);
};
const Situation Situations[] = {
    {"line beside", "R R R / G ? B / B G B", MakeLines},
    {"under ice", "R R R / G ?+Ice_1 B / B G B", MakeLines},
    {"in a line", "G B G / R ? R / B G B", MakeLines},
    {"blast", "G Booster_1 G / G ? B / B G B",
     [](TestBoard& board) {
         Make(board, GetMatchesMadeByMove(&board.At(1, 2), &board.At(1, 2), board)->Matches);
     }},
    {"mower", "G B G / Lawn_Mower_Blue_0_1_0_Right ? G / B G G",
     [](TestBoard& board) { TakeHit(board.At(0, 0), board); }},
    {"find below", "G B G / G Hidden_Object_0+? Hidden_Object_0+Grass_1+G / B G B",
     [](TestBoard& board) { TakeHit(board.At(2, 1), board); }},
    {"butterfly", "G B G / G Butterfly_Entry+? G / B G B", [](TestBoard& board) { MoveButterflies(board); }},
    {"honey", "_ _ _ / Honey_1+G ? _ / G _ _",
     [](TestBoard& board) { GrowHoneyIfNoneWasRemoved(MoveElsewhere(board), false); }},
    {"ivy", "_ _ _ / Ivy_2+G ? _ / G _ _",
     [](TestBoard& board) { GrowIvyIfNoneWasRemoved(MoveElsewhere(board), false); }},
    {"gap below", "_ _ _ / _ ? _ / _ . _", [](TestBoard& board) { GetDroppingItems(board); }},
};

std::string Middle(const LevelInternal& level) {
    std::vector<std::string> words;
    for (const TileLayout& cell : WriteLevel(level).Layout)
        if (cell.Location == Point{1, 1})
            words = cell.Layouts;
    std::erase_if(
        words, [](const std::string& word) { return word.starts_with("Hidden") || word.ends_with("Entry"); });
    return words.empty() ? "gone" : Join(words, "+");
}

// What counts for a goal when it is hit until it has gone.
std::string CountsFor(const std::string& piece) {
    LevelView view = View("G B G / G " + piece + " G / B G B");
    for (int type = 0; type < int(GoalType::Count); ++type)
        view.Goals.push_back({GoalType(type), 99});
    TestBoard board(view);
    for (int hit = 0; hit < 5; ++hit)
        TakeHit(board.At(1, 1), board);
    std::string text;
    for (const Goal& goal : board.Level->Goals)
        if (goal.Collected > 0)
            text += Format(" {0} {1}", goal.Collected, KindOf(goal.GoalType).Name);
    return text.empty() ? " nothing" : text;
}

}

// A line for each piece: what is left of it, or comes in its place, whatever happens around it.
TEST(Pieces, InEachSituation) {
    std::string text;
    const std::vector<std::string> pieces = {
        "Red",          "Booster_2",     "Color_Booster", "Move_Bonus_2",  "Falling",
        "Dirt_2",       "Gem_2",         "HoneyJar",      "Statue_2",      "Lawn_Mower_Green_1_9_0_Top",
        "Mushroom_2",   "Butterfly_Red", "FireFlyJar_2",  "Firework_Red",  "MysteryBag_Red",
        "Key_Red",      "Brown_2",       "Red+Box_2",     "Red+Box_Red_2", "Red+Chain_2",
        "Red+Ice_2",    "Rock_2",        "Red+Honey_2",   "Red+FlyTrap_2", "Red+TallGrass_2",
        "Red+Lock_2_0", "Red+Ivy_1",     "Red+Ivy_2",     "Red+Bubble",    "Red+Grass_2",
        "Red+Stone_2",  "Red+Rope_Top_2"};
    EXPECT_EQ(KindsMissingIn(pieces), "") << "Add it to the list above.";
    for (const std::string& piece : pieces) {
        text += piece;
        text += ": counts for" + CountsFor(piece);
        for (const Situation& situation : Situations) {
            LevelView view = View(Replace(situation.Board, "?", piece));
            view.MaxConcurrentButterflies = 1;
            view.Goals = {{GoalType::Butterfly, 9}};
            view.MysteryBagSettings = {{MysteryBagType::Rock, 1}};
            TestBoard board(view);
            const std::string before = Middle(board);
            situation.Happen(board);
            if (const std::string after = Middle(board); after != before)
                text += Format("; {0}: {1}", situation.Name, after);
        }
        text += "\n";
    }
    CompareWithKept("games", text);
}
