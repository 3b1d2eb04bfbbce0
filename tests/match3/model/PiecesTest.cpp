#include "base/Text.h"
#include "match3/model/AffectedFields.h"
#include "match3/model/Creatures.h"
#include "match3/model/GridUpdate.h"
#include "match3/model/Growth.h"
#include "match3/model/Hits.h"
#include "match3/model/MoveFinding.h"
#include "match3/model/MoveScores.h"
#include "tests/KeptText.h"
#include "tests/match3/model/AnyLevel.h"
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

std::string Middle(const LevelInternal& level) { return ThingsAt(level, {1, 1}); }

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
    EXPECT_EQ(KindsMissingIn(EachPiece()), "") << "Add it to that list, in AnyLevel.cpp.";
    for (const std::string& piece : EachPiece()) {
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

// What no goal asks for is still in the way. Pieces of a colour are judged by their lines, and a mower by
// what it clears.
TEST(Pieces, HintsWantEachOutOfTheWay) {
    TestBoard board("G");
    auto worthOf = [&](HitType type) {
        ScoreMove move(nullptr, nullptr, {}, board.Level);
        move.HitObjects = {{type, &board.At(0, 0), 2, 1}};
        AddTileScore(move);
        return move.Score;
    };
    for (const BlockKind& kind : BlockKinds)
        if (!kind.Goal && !kind.Has(MatchesColor) && kind.Form != WordForm::Apart &&
            kind.Type != BlockType::LawnMower) {
            EXPECT_NE(worthOf(kind.Type), 0) << "Say in TileScores.cpp what it is worth: " << kind.Name;
        }
    for (const BlockerKind& kind : BlockerKinds)
        if (!kind.Goal) {
            EXPECT_NE(worthOf(kind.Type), 0) << "Say in TileScores.cpp what it is worth: " << kind.Name;
        }
}
