/*
 * Turns the description of a level into a board that can be played, and throws an Error where the
 * description makes no sense to it. The constructor checks and copies the fields, then collects
 * the words of the cells. Build creates the tiles from them, puts blockers and blocks on, draws
 * the open colours and links what spans several cells. Things with a number are gathered in maps
 * on the way, so that the tiles of one table cloth or boom box share one object. Words remember
 * whether some step has understood them, which is how UnreadWords finds the rest.
 */
#include "match3/model/LevelBuilder.h"

#include "base/Text.h"
#include "match3/model/BoardQueries.h"
#include "match3/model/GridCopy.h"
#include "match3/model/LevelText.h"
#include "match3/model/RefillColors.h"

#include <algorithm>
#include <cstdlib>
#include <map>
#include <set>

namespace ORVO::Match3 {

namespace {

std::string Name(Point cell) { return Format("Cell ({0}, {1})", cell.X, cell.Y); }

// No level needs more of anything, and sums of it stay far from the end of the numbers.
constexpr int MostOfAnything = 1'000'000;
// Holds for other numbers in the words of a cell too, such as those that tell locks apart, because
// Token::Number checks against it.
constexpr int MostLayers = 10'000;

void CheckCount(int number, const std::string& where, int most = MostOfAnything) {
    // Widened first, because the lowest int has no positive counterpart. Numbers below zero pass
    // down to the same distance, so callers for whom they make no sense check that themselves.
    if (std::abs(std::int64_t(number)) > most)
        throw Error(Format("{0}: {1} is out of range", where, number));
}

// A word of a cell, like "Lock_2_0": its parts are read by their position.
class Token {
public:
    Token(const std::string& text, Point cell) : text(text), cell(cell), parts(Split(text, '_')) {}

    int PartCount() const { return int(parts.size()); }
    const std::string& Part(int index) const {
        if (index >= PartCount())
            Fail("has too few parts");
        return parts[index];
    }
    int Number(int index) const {
        int number = 0;
        if (!TryParseInt(Part(index), number))
            Fail(Format("\"{0}\" is no number", Part(index)));
        CheckCount(number, Format("{0}, \"{1}\"", Name(cell), text), MostLayers);
        return number;
    }
    BlockColor Color(int index) const {
        std::optional<BlockColor> color = ColorNamed(Part(index));
        if (!color)
            Fail(Format("\"{0}\" is no colour", Part(index)));
        return *color;
    }
    // Callers rely on this never returning: Part would go on to index past the end, and Color to
    // read an empty optional.
    [[noreturn]] void Fail(const std::string& reason) const {
        throw Error(Format("{0}, \"{1}\": {2}", Name(cell), text, reason));
    }

private:
    // Belongs to the layout, so the view has to outlive the token.
    const std::string& text;
    Point cell;
    std::vector<std::string> parts;
};

// The words of a cell. It remembers which of them have been understood.
class Words {
public:
    Words(const TileLayout* layout, Point cell) : cell(cell) {
        // A hole has to be written as "None"; a cell that is not listed at all is an error.
        if (!layout)
            throw Error(Name(cell) + " is missing in the layout");
        words = &layout->Layouts;
        understood.resize(words->size());
    }

    Point Cell() const { return cell; }

    // For words of which a cell can have several, such as blockers. All are offered, and those for
    // which read gives true count as understood.
    template<class Read> void ForEach(Read read) const {
        for (std::size_t i = 0; i < words->size(); ++i)
            if (read((*words)[i]))
                understood[i] = true;
    }
    // The first one that is meant.
    template<class IsMeant> const std::string* Find(IsMeant isMeant) const {
        for (std::size_t i = 0; i < words->size(); ++i)
            if (isMeant((*words)[i])) {
                // Marks just this word. A second one equal to it stays unread, and UnreadWords
                // reports it.
                understood[i] = true;
                return &(*words)[i];
            }
        return nullptr;
    }
    // Asking leaves a mark, so a || or && that skips the question can leave a word unread.
    bool Has(std::string_view word) const {
        return Find([&](const std::string& each) { return each == word; });
    }
    // "Grass" is the name of "Grass_2".
    std::optional<Token> Named(std::string_view name) const {
        const std::string* word = Find([&](const std::string& each) {
            return each.starts_with(name) && (each.size() == name.size() || each[name.size()] == '_');
        });
        return word ? std::optional(Token(*word, cell)) : std::nullopt;
    }
    int NumberOf(std::string_view name, int part) const {
        std::optional<Token> token = Named(name);
        // Without the word the number is 0. With the word but without that part, like "Grass"
        // alone, it fails.
        return token ? token->Number(part) : 0;
    }

    void AddUnread(std::vector<std::string>& unread) const {
        for (std::size_t i = 0; i < words->size(); ++i)
            if (!understood[i])
                unread.push_back(Format("{0}, \"{1}\"", Name(cell), (*words)[i]));
    }

private:
    Point cell;
    const std::vector<std::string>* words;
    // Mutable because the methods that ask are const. A copy of Words has marks of its own.
    mutable std::vector<bool> understood;
};

// Made for one level and one call of Build: a second call would add everything to the same level
// again, and find the numbers of its locks taken.
class Builder {
public:
    Builder(const LevelView& view, PlayType playType, std::shared_ptr<LevelAttempt> attempt) : view(view) {
        CheckFields();
        settings = std::make_shared<LevelSettings>();
        ReadSettings();
        // The level gets the settings now, but Build goes on adding to them, for example exits and
        // wormholes.
        level = std::make_shared<LevelInternal>(settings, playType, std::move(attempt),
                                                Grid(view.LevelDimensions));
        level->AmountOfMoves = view.AmountOfMoves;
        level->AutoMatchChance = view.AutoMatchChance;
        level->ColorBoosterPointsCollected = view.ColorBoosterCollected;
        for (const Goal& goal : view.Goals)
            level->Goals.push_back({goal.GoalType, goal.Needed, goal.Collected});
        ReadCells();
    }

    std::shared_ptr<LevelInternal> Build() {
        // Has to come before the first random colour, so that the seed decides the colours. With 0
        // or less the attempt's random numbers go on from where they are.
        if (view.RandomSeed > 0)
            level->Attempt->Random.Reseed(view.RandomSeed);
        // All tiles are made before anything is put on them, because the later steps find them
        // through Grid.At.
        for (const Words& cell : cells)
            CreateTile(cell);
        ForEachTile(&Builder::AddBubbleAndBlockers);
        ForEachTile(&Builder::AddBlockAndObjects);
        // Runs once the blocks with a given colour are in place, so that the draw finds them on
        // the board.
        ForEachTile(&Builder::AddRandomColorBlock);
        PlaceObjects();
        AddStreams();
        AddGardenHoses();
        AddWormHoles();
        // Needs the kinds of all tiles, and the hidden objects from PlaceObjects.
        CountNeighbours();
        SetPotentialHiddenObjectTiles(*level);
        SetAboveTileLocations();
        AddTutorial();
        return level;
    }

    // Has a meaning after Build only: before it, no cell has been asked for its blocks or
    // blockers. Cells with "None" are not kept, so their other words are not reported.
    std::vector<std::string> UnreadWords() const {
        std::vector<std::string> unread;
        for (const Words& cell : cells)
            cell.AddUnread(unread);
        return unread;
    }

private:
    void CheckFields() {
        Point size = view.LevelDimensions;
        if (size.X < 1 || size.Y < 1 || size.X > MaxBoardSide || size.Y > MaxBoardSide)
            throw Error(
                Format("LevelDimensions: a board of {0} by {1} cells can't be played", size.X, size.Y));
        for (const auto& [name, number] : {
                 std::pair{"AmountOfMoves", view.AmountOfMoves},
                 {"ColorBoosterCollected", view.ColorBoosterCollected},
                 {"ColorBoosterNeeded", view.ColorBoosterNeeded},
                 {"MaxConcurrentFallingItems", view.MaxConcurrentFallingItems},
                 {"MaxConcurrentButterflies", view.MaxConcurrentButterflies},
                 {"MaxConcurrentFireworks", view.MaxConcurrentFireworks},
                 {"MaxConcurrentMysteryBags", view.MaxConcurrentMysteryBags},
                 {"MaxConcurrentKeys", view.MaxConcurrentKeys},
             })
            CheckCount(number, name);
        CheckPlayed(view);
        for (const Goal& goal : view.Goals) {
            CheckCount(goal.Needed, "Goals");
            CheckCount(goal.Collected, "Goals");
            if (goal.Needed < 0 || goal.Collected < 0)
                throw Error("Goals: less than nothing can't be collected");
        }
        for (const MysteryBagSetting& setting : view.MysteryBagSettings)
            CheckCount(setting.Chance, "MysteryBagSettings");
    }

    void ReadSettings() {
        settings->Id = view.Id;
        settings->Version = view.Version;
        settings->LevelDimensions = view.LevelDimensions;
        settings->AmountOfMovesStart = view.AmountOfMoves;
        settings->RandomSeed = view.RandomSeed;
        settings->Spicy = view.Spicy;
        settings->Difficulty = view.Difficulty;
        settings->MaxConcurrentFallingItems = view.MaxConcurrentFallingItems;
        settings->MaxConcurrentButterflies = view.MaxConcurrentButterflies;
        settings->MaxConcurrentFireworks = view.MaxConcurrentFireworks;
        settings->MaxConcurrentMysteryBags = view.MaxConcurrentMysteryBags;
        settings->MaxConcurrentKeys = view.MaxConcurrentKeys;
        settings->MysteryBagSettings = view.MysteryBagSettings;
        settings->BoomBoxColors = view.BoomBoxColors;
        settings->ChestnutLayers = view.ChestnutLayers;
        settings->ColorBoosterNeeded = view.ColorBoosterNeeded;
        for (const Probability& probability : view.Probabilities) {
            CheckCount(probability.ProbabilityAmount, "Probabilities");
            if (settings->Probabilities.Contains(probability.Color))
                throw Error(Format("Probabilities: {0} is listed twice", NameOf(probability.Color)));
            settings->Probabilities.Set(probability.Color, float(probability.ProbabilityAmount));
        }
        for (const ChestnutProbabilityView& probability : view.ChestnutProbabilities) {
            CheckCount(probability.Layers, "ChestnutProbabilities");
            CheckCount(probability.ProbabilityAmount, "ChestnutProbabilities");
            if (settings->ChestnutProbabilities.Contains(probability.Layers))
                throw Error(Format("ChestnutProbabilities: {0} layers are listed twice", probability.Layers));
            settings->ChestnutProbabilities.Set(probability.Layers, probability.ProbabilityAmount);
        }
    }

    // The words of every cell of the board; where a cell is listed twice, the first ones count.
    void ReadCells() {
        // Null stands for a cell that the level doesn't list; Words refuses it below.
        std::vector<const TileLayout*> layouts(level->Grid.IndexCount());
        for (const TileLayout& layout : view.Layout) {
            // A first look over the level, because CreateTile has to know whether there are
            // special entries anywhere before it can tell what a plain "Entry" lets in. The marks
            // of these Words are lost, and the cells kept below start afresh.
            Words words(&layout, layout.Location);
            hasFallingEntry |= words.Has("Falling_Entry");
            hasSpecialEntry |= words.Has("Special_Entry") || words.Has("Special_Only_Entry");
            if (level->Grid.Contains(layout.Location) && !layouts[level->Grid.IndexAt(layout.Location)])
                layouts[level->Grid.IndexAt(layout.Location)] = &layout;
        }
        // Column by column, which is also the order in which ForEachTile runs and random colours
        // are drawn.
        for (int x = 0; x < level->Grid.Width(); ++x)
            for (int y = 0; y < level->Grid.Height(); ++y) {
                Words words(layouts[level->Grid.IndexAt({x, y})], {x, y});
                if (!words.Has("None"))
                    cells.push_back(words);
            }
    }

    void ForEachTile(void (Builder::*step)(const Words&, TileInternal&)) {
        // The tile can be used without a check, because CreateTile has run for the same cells.
        for (const Words& cell : cells)
            (this->*step)(cell, *level->Grid.At(cell.Cell()));
    }

    void CreateTile(const Words& cell) {
        TileInternal& tile = level->Grid[level->Grid.IndexAt(cell.Cell())];
        bool growing = cell.Named("Growing").has_value();
        // The first word that fits wins: water before tunnel, tunnel before growing. A cell with
        // none of them is an ordinary tile.
        tile.Kind = cell.Has("Water")                                ? TileKind::Water
                    : cell.Has("Tunnel") || cell.Has("Tunnel_Water") ? TileKind::Tunnel
                    : growing                                        ? TileKind::Growing
                                                                     : TileKind::Block;
        tile.TopWall = cell.Has("Wall_Top");
        tile.LeftWall = cell.Has("Wall_Left");
        // The name itself takes up two parts: "Rope_Top_1" splits into Rope, Top and 1.
        tile.TopRope = cell.NumberOf("Rope_Top", 2);
        tile.LeftRope = cell.NumberOf("Rope_Left", 2);
        // Tiles with the same number hide one object: "Hidden_Object_3" on four cells gives one
        // list of four tiles.
        if (std::optional<Token> hidden = cell.Named("Hidden_Object"))
            hiddenObjects[hidden->Number(2)].push_back(&tile);
        if (cell.Has("Non_Start_Booster"))
            settings->NonStartBoosterTiles.push_back(cell.Cell());

        if (tile.IsBlockTile()) {
            // Here || may skip words, but the lines below ask for the special ones again, so they
            // still get marked. A "Butterfly_Entry" alone doesn't make the tile an entry.
            tile.Entry = cell.Has("Entry") || cell.Has("Falling_Entry") || cell.Has("Special_Entry") ||
                         cell.Has("Special_Only_Entry") || cell.Has("Chestnut_Entry");
            // A plain "Entry" lets falling objects in as long as no cell of the level has
            // "Falling_Entry". As soon as one has it, only cells with that word do. The next line
            // follows the same rule for special entries, where "Special_Only_Entry" counts too.
            tile.FallingObjectEntry = cell.Has("Falling_Entry") || (cell.Has("Entry") && !hasFallingEntry);
            tile.SpecialEntry = cell.Has("Special_Entry") || (cell.Has("Entry") && !hasSpecialEntry);
            tile.SpecialOnlyEntry = cell.Has("Special_Only_Entry");
            tile.ChestnutEntry = cell.Has("Chestnut_Entry");
            tile.ButterflyEntry = cell.Has("Butterfly_Entry");
            tile.Exit = cell.Has("Exit");
            if (tile.Exit)
                settings->Exits.push_back(level->Grid.IndexOf(tile));
            tile.Grass = cell.NumberOf("Grass", 1);
            tile.Stone = cell.NumberOf("Stone", 1);
            // "Ivy_2" gives true and "Ivy_1" false, so a tile without the word is left as it is
            // rather than set to false.
            if (std::optional<Token> ivy = cell.Named("Ivy"))
                tile.Ivy = ivy->Part(1) == "2";
            tile.HiddenObject = cell.Named("Hidden_Object").has_value();
            // On dry tiles the word isn't even asked for, and so shows up as unread.
            tile.LilyPad = tile.IsWaterTile() && cell.Has("Lily_Pad");
            if (cell.Named("Bunny"))
                tile.Bunny = level->Bunnies.New();
        } else if (tile.IsGrowingTile()) {
            tile.CurrentStage = cell.NumberOf("Growing", 1);
            settings->Growers.push_back(level->Grid.IndexOf(tile));
        } else
            tile.OverWater = cell.Has("Tunnel_Water");
    }

    void AddBubbleAndBlockers(const Words& cell, TileInternal& tile) {
        if (cell.Has("Bubble"))
            tile.SetBubble(level->Bubbles.New());
        // A cell can have several blockers, which are added in the order of their words.
        cell.ForEach([&](const std::string& word) {
            const BlockerKind* kind = BlockerNamed(word);
            if (kind)
                AddBlocker(*kind, Token(word, cell.Cell()), tile);
            return kind;
        });
    }

    void AddBlocker(const BlockerKind& kind, const Token& token, TileInternal& tile) {
        BlockerInternal blocker{kind.Type, kind.LetsMatch};
        if (kind.Type == BlockerType::ColorBox)
            blocker.Color = PieceColor(token, 1);
        // A colour moves the layers back by one part: "Box_2" has them at 1, "Box_Red_2" at 2.
        blocker.Layers = token.Number(kind.Type == BlockerType::ColorBox ? 2 : 1);
        // "Lock_2_0" is lock number 0 with 2 layers. Locks are told apart by this number, so
        // emplace has to find it free.
        if (blocker.BlockerType == BlockerType::Lock && !locks.emplace(token.Number(2), tile.Location).second)
            token.Fail("there is another lock with this number");
        tile.AddBlocker(level->Blockers.New(blocker));
    }

    // The first word that names a block gives it.
    BlockInternal* ReadBlock(const Words& cell) {
        // Words that leave the colour open, like "Key", are passed over and stay unmarked until
        // AddRandomColorBlock asks for them.
        const std::string* word = cell.Find([](const std::string& each) {
            const BlockKind* kind = BlockNamed(each);
            return kind && !kind->MeansAnyColor(each);
        });
        if (!word)
            return nullptr;
        const BlockKind& kind = *BlockNamed(*word);
        Token token(*word, cell.Cell());
        int last = token.PartCount() - 1;
        if (kind.Type == BlockType::LawnMower)
            return ReadLawnMower(token);
        // The colour stands last: it is part 0 of "Red" and part 1 of "Key_Red".
        if (kind.Has(MatchesColor))
            return level->Blocks.New(kind.Type, true, 0, PieceColor(token, last));
        // A numbered kind without its number has one layer: "Brown" gives 1, "Brown_2" gives 2,
        // "Move_Bonus_3" gives 3. Kinds that aren't numbered get 0.
        int layers = kind.Form != WordForm::Numbered ? 0 : last == 0 ? 1 : token.Number(last);
        return level->Blocks.New(kind.Type, false, 0, layers);
    }

    static BlockColor PieceColor(const Token& token, int part) {
        BlockColor color = token.Color(part);
        // ColorNamed knows "Brown" too, so it is refused here for pieces, boxes and mowers.
        if (color == BlockColor::Brown)
            token.Fail("only chestnuts are brown");
        return color;
    }

    BlockInternal* ReadLawnMower(const Token& token) {
        // "Lawn_Mower_Red_1_10_4_Left" is the red mower number 1, with 4 of 10 collected, heading
        // left. A direction other than the three compared below means the top.
        BlockInternal* mower = level->Blocks.New(BlockType::LawnMower, false, 0, PieceColor(token, 2));
        mower->Needed = token.Number(4);
        mower->Collected = token.Number(5);
        const std::string& direction = token.Part(6);
        mower->Direction = direction == "Right"    ? Direction::Right
                           : direction == "Bottom" ? Direction::Bottom
                           : direction == "Left"   ? Direction::Left
                                                   : Direction::Top;
        if (!lawnMowers.emplace(token.Number(3), mower).second)
            token.Fail("there is another lawn mower with this number");
        return mower;
    }

    // Ice is a number of the block and not a blocker, so this has to follow SetBlock. Without a
    // block there is nothing to hold it.
    void AddIceIfPresent(const Words& cell, TileInternal& tile) {
        if (tile.GetBlock())
            tile.GetBlock()->Ice = cell.NumberOf("Ice", 1);
    }

    void AddBlockAndObjects(const Words& cell, TileInternal& tile) {
        if (BlockInternal* block = ReadBlock(cell)) {
            tile.SetBlock(block);
            AddIceIfPresent(cell, tile);
        }
        if (std::optional<Token> token = cell.Named("Boom_Box")) {
            // A reference into the map: a number seen for the first time gives null, and the box
            // made below is kept for the other tiles with that number.
            BoomBoxInternal*& box = boomBoxes[token->Number(2)];
            if (!box)
                box = level->BoomBoxes.New(BoomBoxInternal{{}, view.BoomBoxColors});
            if (!tile.IsBlockTile())
                token->Fail("a boom box can't stand here");
            box->Tiles.push_back(tile.Location);
            tile.BoomBox = box;
        }
        if (std::optional<Token> token = cell.Named("TableCloth")) {
            TableClothInternal*& cloth = tableCloths[token->Number(1)];
            // "TableCloth_1_3_20_5" is cloth 1 in colour 3, which is Red, with 20 needed and 5
            // collected. Colour and need are taken from the first tile of a cloth; on the others
            // they must be readable but change nothing.
            int color = token->Number(2), needed = token->Number(3);
            if (!cloth) {
                CheckKind(color, ColorCount, Name(cell.Cell()) + ", table cloth");
                cloth = level->Cloths.New(TableClothInternal{{}, BlockColor(color), needed});
            }
            if (token->PartCount() > 4)
                cloth->Collected = token->Number(4);
            cloth->Tiles.push_back(tile.Location);
            tile.TableCloth = cloth;
        }
    }

    // In the order of the board, because each colour depends on those before it. A cell that asks for several
    // gets what comes first among the kinds.
    void AddRandomColorBlock(const Words& cell, TileInternal& tile) {
        auto kind = std::find_if(BlockKinds.begin(), BlockKinds.end(), [&](const BlockKind& each) {
            return each.Has(MatchesColor) && cell.Has(each.Word);
        });
        if (kind == BlockKinds.end())
            return;
        BlockColor color = GetRandomBlockColor(*level, tile, true, true);
        tile.SetBlock(level->Blocks.New(kind->Type, true, 0, color));
        AddIceIfPresent(cell, tile);
    }

    void PlaceObjects() {
        for (auto& [number, tiles] : hiddenObjects)
            level->HiddenObjects.push_back(tiles);
        // These maps hand things over by rising number, so a place in the lists is not the number
        // itself: locks 0 and 2 end up at 0 and 1.
        for (const auto& [number, cloth] : tableCloths)
            level->TableCloths.push_back(cloth);
        for (const auto& [number, mower] : lawnMowers)
            level->LawnMowers.push_back(mower);
        for (const auto& [number, location] : locks)
            level->Locks.push_back(location);
    }

    TileInternal& TileAt(Point location, const char* what) {
        TileInternal* tile = level->Grid.At(location);
        // Met by a hole as well as by a location outside of the board.
        if (!tile)
            throw Error(Format("{0}: there is no tile for {1}", Name(location), what));
        return *tile;
    }

    void AddStreams() {
        for (const Stream& stream : view.Streams) {
            for (Point location : stream.Locations)
                if (!TileAt(location, "a stream").IsWaterTile())
                    throw Error(Name(location) + ": a stream flows over water only");
            settings->Streams.push_back(stream.Locations);
        }
    }

    void AddGardenHoses() {
        std::set<const TileInternal*> taken;
        for (const Stream& hose : view.GardenHoses) {
            // An empty hose would take one off the total below.
            if (hose.Locations.empty())
                continue;
            GardenHosePiecesInternal* pieces = level->GardenHoses.New();
            for (Point location : hose.Locations) {
                TileInternal& tile = TileAt(location, "a garden hose");
                BlockInternal* block = level->Blocks.New(BlockType::GardenHose, false, 0);
                block->GardenHosePieces = pieces;
                tile.SetBlock(block);
                // The tile is asked whether the block has arrived. A tile that is already taken,
                // by another hose or by an earlier piece of this one, is refused too.
                if (tile.GetBlock() != block || !taken.insert(&tile).second)
                    throw Error(Name(location) + ": a garden hose can't lie here");
                pieces->Pieces.push_back({block, location});
            }
            // One cell of each hose doesn't count: a hose of 5 cells adds 4.
            settings->TotalGardenHoseTiles += int(hose.Locations.size()) - 1;
        }
    }

    void AddWormHoles() {
        for (const WormHole& wormHole : view.WormHoles) {
            for (Point end : {wormHole.Entry, wormHole.Exit})
                if (!level->Grid.Contains(end))
                    throw Error(Name(end) + ": a wormhole ends outside of the board");
            if (!level->Grid.At(wormHole.Entry) || !level->Grid.At(wormHole.Exit))
                continue; // nothing gets into a hole, or out of it
            // An entry leads to one exit and an exit belongs to one entry, which keeps the two
            // maps mirror images of each other.
            if (settings->WormHolesByEntry.Contains(wormHole.Entry))
                throw Error(Name(wormHole.Entry) + " is the entry of two wormholes");
            if (settings->WormHolesByExit.Contains(wormHole.Exit))
                throw Error(Name(wormHole.Exit) + " is the exit of two wormholes");
            settings->WormHolesByEntry.Set(wormHole.Entry, wormHole.Exit);
            settings->WormHolesByExit.Set(wormHole.Exit, wormHole.Entry);
        }
        // Blocks would go round and round where a column leads back into itself.
        CheckWormHoleColumns(settings->WormHolesByEntry, Direction::Bottom);
        CheckWormHoleColumns(settings->WormHolesByExit, Direction::Top);
    }

    void CheckWormHoleColumns(const OrderedMap<Point, Point>& otherEnds, Point step) {
        for (const auto& [start, end] : otherEnds) {
            int passed = 0;
            // Follows the column from the far end, cell by cell and through further wormholes,
            // until it meets a hole or the edge. With an exit three cells above its entry, three
            // steps down lead back to the start.
            for (Point at = end; level->Grid.At(at);) {
                const Point* next = otherEnds.Find(at);
                // Besides returning to the start, the walk may run into a circle that doesn't
                // contain the start. Passing more wormholes than there are proves this and ends
                // the walk.
                if (next && (at == start || ++passed > otherEnds.Count()))
                    throw Error(Name(start) + ": this wormhole leads back to itself");
                at = next ? *next : at + step;
            }
        }
    }

    void CountNeighbours() {
        auto isOrdinary = [](const TileInternal* tile) { return tile->Kind == TileKind::Block; };
        for (TileInternal& tile : level->Grid)
            if (isOrdinary(&tile)) {
                TileList neighbours = GetDirectNeighbours(level->Grid, tile);
                tile.AmountOfNeighbours =
                    int(std::count_if(neighbours.begin(), neighbours.end(), isOrdinary));
            }
        // Comes after the loop above, whose counts it turns into scores.
        for (const TileList& hidden : level->HiddenObjects)
            for (const TileInternal* tile : hidden)
                settings->TotalHiddenObjectTiles += GetScoreForNeighbourCount(tile->AmountOfNeighbours);
    }

    void SetAboveTileLocations() {
        // One list for each index of the grid, so that it can be looked up without a search; where
        // nothing lies above, the list stays empty.
        settings->AboveTileLocations.resize(level->Grid.IndexCount());
        for (const TileInternal& tile : level->Grid)
            for (const TileInternal* above : GetTilesAbove(*level, tile))
                settings->AboveTileLocations[level->Grid.IndexOf(tile)].push_back(
                    short(level->Grid.IndexOf(*above)));
    }

    void AddTutorial() {
        if (!view.Tutorial || view.Tutorial->Steps.empty())
            return;
        auto tileAt = [&](Point location) {
            if (!level->Grid.Contains(location))
                throw Error(
                    Format("Tutorial: cell ({0}, {1}) is outside of the board", location.X, location.Y));
            return level->Grid.At(location);
        };
        Match3Tutorial& tutorial = level->Tutorial.emplace();
        for (const Match3TutorialStepView& step : view.Tutorial->Steps) {
            Match3TutorialStep& to = tutorial.Steps.emplace_back();
            to.Name = step.Name;
            to.TextKey = step.TextKey;
            to.Location = step.Location;
            for (Point location : step.Tiles)
                to.Tiles.push_back(tileAt(location));
            if (step.Match && step.Match->Active)
                to.Match = {tileAt(step.Match->From), tileAt(step.Match->To)};
        }
    }

    // The builder and its Words point into the view, which has to outlive them.
    const LevelView& view;
    std::shared_ptr<LevelSettings> settings;
    std::shared_ptr<LevelInternal> level;
    std::vector<Words> cells; // without the holes
    bool hasFallingEntry = false, hasSpecialEntry = false;

    // By their numbers in the level; the hidden objects in the order in which they turned up.
    OrderedMap<int, TileList> hiddenObjects;
    std::map<int, BoomBoxInternal*> boomBoxes;
    std::map<int, TableClothInternal*> tableCloths;
    std::map<int, BlockInternal*> lawnMowers;
    std::map<int, Point> locks;
};

}

std::shared_ptr<LevelInternal> BuildLevel(const LevelView& view, PlayType playType,
                                          std::shared_ptr<LevelAttempt> attempt) {
    return Builder(view, playType, std::move(attempt)).Build();
}

std::vector<std::string> UnreadWords(const LevelView& view) {
    SharedRandom random;
    // Words are marked while a level is built, so one is built and thrown away, with random
    // numbers of its own. A level that can't be built throws here instead of giving a list.
    Builder builder(view, PlayType::Bot, std::make_shared<LevelAttempt>(random));
    builder.Build();
    return builder.UnreadWords();
}

}
