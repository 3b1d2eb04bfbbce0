#pragma once

#include "match3/model/LevelBuilder.h"

#include <map>
#include <memory>
#include <set>
#include <string>
#include <string_view>

namespace ORVO::Match3 {

// Boards for tests are written as they look: rows from the top, with "/" between them, cells with a
// blank between them. A cell is a few words of a level definition joined by "+", or short:
// R G B P O W a block of that colour, "." an empty tile, "#" a statue, "_" a hole.
LevelView View(std::string_view board);

struct TestBoard {
    explicit TestBoard(std::string_view board, PlayType playType = PlayType::Bot)
        : TestBoard(View(board), playType) {}
    explicit TestBoard(const LevelView& view, PlayType playType = PlayType::Bot)
        : Attempt(std::make_shared<LevelAttempt>(*Random)), Level(BuildLevel(view, playType, Attempt)) {}

    TileInternal& At(int x, int y) const { return *Level->Grid.At(x, y); }
    operator LevelInternal&() const { return *Level; }

    std::unique_ptr<SharedRandom> Random = std::make_unique<SharedRandom>(1);
    std::shared_ptr<LevelAttempt> Attempt;
    std::shared_ptr<LevelInternal> Level;
};

// The board as text again, to be compared with `Same(...)` of what is expected.
std::string Show(const LevelInternal& level);
std::string Same(std::string_view board);

// The kinds of pieces that none of these words of cells speaks of, by name. Words may be joined by "+".
std::string KindsMissingIn(const std::vector<std::string>& words);

// For kept texts, in few letters: its pieces row by row from the top, with "?" for all that isn't plain, "."
// for nothing and "_" for holes; what has been collected; and where other things have come and gone since
// last time.
class BoardNews {
public:
    explicit BoardNews(const LevelInternal& level) { Tell(level); }
    std::string Tell(const LevelInternal& level);

private:
    std::map<std::string, std::set<std::string>> things; // where they are
};

// "1,0 2,0"
std::string Show(const TileList& tiles);

}
