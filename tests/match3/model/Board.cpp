#include "tests/match3/model/Board.h"

#include "base/Text.h"
#include "match3/model/LevelWriter.h"

#include <algorithm>
#include <utility>

namespace ORVO::Match3 {

namespace {

constexpr std::pair<char, const char*> ShortWords[] = {
    {'R', "Red"},    {'G', "Green"}, {'B', "Blue"},     {'P', "Purple"},
    {'O', "Orange"}, {'W', "White"}, {'#', "Statue_1"}, {'_', "None"},
};

std::vector<std::string> Words(const std::string& cell) {
    std::vector<std::string> words;
    for (const std::string& word : Split(cell, '+')) {
        auto isMeant = [&](const auto& entry) { return word == std::string(1, entry.first); };
        auto found = std::find_if(std::begin(ShortWords), std::end(ShortWords), isMeant);
        if (found != std::end(ShortWords))
            words.push_back(found->second);
        else if (word != ".")
            words.push_back(word);
    }
    return words;
}

}

LevelView View(std::string_view board) {
    LevelView view;
    view.AmountOfMoves = 20;
    for (BlockColor color : {BlockColor::Purple, BlockColor::Blue, BlockColor::Red, BlockColor::Green})
        view.Probabilities.push_back({color, 20});
    std::vector<std::string> rows = Split(board, '/');
    view.LevelDimensions.Y = int(rows.size());
    for (int y = 0; y < int(rows.size()); ++y) {
        int x = 0;
        for (const std::string& cell : Split(Trim(rows[rows.size() - 1 - y]), ' '))
            if (!cell.empty())
                view.Layout.push_back({{x++, y}, Words(cell)});
        view.LevelDimensions.X = std::max(view.LevelDimensions.X, x);
    }
    return view;
}

std::string Show(const LevelInternal& level) {
    LevelView view = WriteLevel(level);
    std::string text;
    for (int y = view.LevelDimensions.Y - 1; y >= 0; --y) {
        for (int x = 0; x < view.LevelDimensions.X; ++x) {
            std::vector<std::string> words = view.Layout[x * view.LevelDimensions.Y + y].Layouts;
            for (std::string& word : words)
                for (const auto& [letter, meaning] : ShortWords)
                    if (word == meaning)
                        word = letter;
            text += words.empty() ? "." : Join(words, "+");
            text += x + 1 < view.LevelDimensions.X ? " " : "";
        }
        text += y ? " / " : "";
    }
    return text;
}

std::string Same(std::string_view board) { return Show(*TestBoard(board).Level); }

std::string KindsMissingIn(const std::vector<std::string>& words) {
    std::set<const void*> shown;
    for (const std::string& cell : words)
        for (const std::string& word : Split(cell, '+')) {
            shown.insert(BlockNamed(word));
            shown.insert(BlockerNamed(word));
            if (word.starts_with("Ice_")) // which the builder reads apart
                shown.insert(&KindOf(BlockerType::Ice));
        }
    std::vector<std::string> missing;
    for (const BlockKind& kind : BlockKinds)
        if (kind.Form != WordForm::Apart && !shown.contains(&kind))
            missing.emplace_back(kind.Name);
    for (const BlockerKind& kind : BlockerKinds)
        if (!shown.contains(&kind))
            missing.emplace_back(kind.Name);
    return Join(missing, ", ");
}

std::string BoardNews::Tell(const LevelInternal& level) {
    std::string text;
    for (int y = level.Grid.Height() - 1; y >= 0; --y, text += " ")
        for (int x = 0; x < level.Grid.Width(); ++x) {
            const TileInternal* tile = level.Grid.At(x, y);
            const BlockInternal* block = tile ? tile->GetBlock() : nullptr;
            bool isPlain = block && block->IsColorBlock() && block->Color;
            text += !tile ? '_' : !block ? '.' : isPlain ? NameOf(*block->Color)[0] : '?';
        }
    for (const Goal& goal : level.Goals)
        text += Format(" {0} {1}/{2},", KindOf(goal.GoalType).Name, goal.Collected, goal.Needed);
    text += Format(" {0} moves", level.AmountOfMoves);

    std::map<std::string, std::set<std::string>> before = std::exchange(things, {});
    auto add = [&](const std::string& word, Point at) {
        things[word].insert(Format("{0}{1}", at.X, at.Y));
        before[word];
    };
    for (const TileLayout& cell : WriteLevel(level).Layout)
        for (const std::string& word : cell.Layouts)
            if (!ColorNamed(word))
                add(word, cell.Location);
    for (const TileInternal& tile : level.Grid)
        if (tile.HasBunny())
            add("Bunny", tile.Location);
    for (const auto& [word, places] : before) {
        const std::set<std::string>& now = things[word];
        std::string changes;
        for (const std::string& place : places)
            changes += now.contains(place) ? "" : " -" + place;
        for (const std::string& place : now)
            changes += places.contains(place) ? "" : " +" + place;
        text += changes.empty() ? "" : "  " + word + changes;
    }
    return text;
}

std::string Show(const TileList& tiles) {
    std::vector<std::string> texts;
    for (const TileInternal* tile : tiles)
        texts.push_back(Format("{0},{1}", tile->Location.X, tile->Location.Y));
    return Join(texts, " ");
}

}
