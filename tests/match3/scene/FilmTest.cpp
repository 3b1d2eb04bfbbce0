/*
 * Plays small boards written as text and keeps what they show and sound like, so that a change in
 * either comes out as a difference. A test turns its text into a LevelView, lets Begin start the
 * game from a fixed seed, cuts the film, acts, and then rolls time on; steps put off with After
 * happen while the film rolls. Rows are written from the top down but y counts from the bottom, so
 * in a board of two rows the first is y = 1. The game, the player and the engine's random numbers
 * are shared, which is why Begin resets them before it plays.
 */
#include "tests/match3/scene/Film.h"
#include "tests/KeptText.h"
#include "tests/match3/scene/play/BoardTest.h"

#include "base/Text.h"
#include "match3/model/Hits.h"
#include "match3/scene/pieces/blocks/Block.h"
#include "match3/scene/pieces/board/Match3TileGrid.h"
#include "match3/scene/pieces/overlays/Blocker.h"
#include "match3/scene/pieces/overlays/Bubble.h"
#include "match3/scene/pieces/overlays/Fish.h"
#include "match3/scene/pieces/overlays/Rope.h"
#include "match3/scene/pieces/tiles/Tile.h"
#include "match3/scene/play/BoardCheck.h"
#include "match3/scene/play/Match3WeatherControl.h"
#include "match3/scene/play/MoveAdvice.h"
#include "match3/scene/play/StackerBoosterSpawn.h"
#include "match3/scene/play/StartBoosters.h"
#include "match3/scene/play/Tools.h"
#include "match3/scene/play/Turn.h"
#include "match3/scene/play/moves/ShuffleService.h"
#include "platform/EngineRandom.h"
#include "platform/Tween.h"
#include "player/calls/LevelCalls.h"
#include "session/CurrentTitle.h"
#include "session/GameValues.h"
#include "session/Match3GameData.h"

using namespace ORVO;
using namespace ORVO::Match3;

// Both functions are plain pointers, so their lambdas can capture nothing: whatever has to outlast
// a call must be static or reached through Game(). The board text goes into a LevelView first, and
// `change` then adds what the letters don't say, such as wormholes, streams or goals.
struct Scene {
    const char *title, *board;
    double seconds;
    void (*act)();
    void (*change)(LevelView&) = nullptr;
};

class FilmTest : public BoardTest {
protected:
    static void Begin(LevelView level) {
        // Only a level without any goal gets these. A scene that names its own goals has to name
        // all it needs, which is also how the teapot that nobody needs loses its goal.
        if (level.Goals.empty())
            level.Goals = {{GoalType::Purple, 99}, {GoalType::Falling, 9}};
        EngineRandom::Seed(1); // whatever has been filmed before
        // The cast makes this assign only the PlayerRecords part of the player. Other members keep
        // what an earlier test left in them, so a test that changes those must put them back
        // itself.
        static_cast<PlayerRecords&>(Player::Instance) = PlayerRecords();
        CurrentTitle() = TitleData();
        // Comes after the records are cleared, so that clearing them can't undo it, and before
        // Play, so that the level starts with it.
        Player::Instance.CurrentLevel = 20;
        Play(level);
        // This time passes before the caller cuts, so a scene's clock starts at its own action and
        // not at the start of the level.
        Engine::RunFor(0.6);
    }
    // The pointer is followed without a look, so x and y must name a cell that the grid has.
    static TileInternal& At(int x, int y) { return *Game().Board().Grid.At(x, y); }
    // Strikes the cell without a move or a line. Scenes in which something shall then fall or rise
    // call UpdateGrid themselves after it.
    static void Hit(int x, int y) { TakeHit(At(x, y), Game().Board()); }
    static void Up(int x, int y) { Game().TryMoveTileInDirection(At(x, y), {0, 1}); }
    // Selecting the same tile twice is what makes a tap; two different tiles are the two choices
    // of another scene below.
    static void Tap(int x, int y) {
        Game().SelectTile(At(x, y));
        Game().SelectTile(At(x, y));
    }
    // The tool has to be chosen first, or the tile would be selected as for a move. The glove
    // needs a second tile, which its scene selects itself.
    static void Use(int tool, int x, int y) {
        Game().Tools->SelectPowerUp(tool);
        Game().SelectTile(At(x, y));
    }
    static void Show(const std::vector<Scene>& scenes) {
        // One film for all the scenes, compared when it goes out of scope after the last. The
        // seconds of the scenes are multiples of this step: 0.9 makes three steps, 2.1 seven.
        Film film(0.3);
        for (const Scene& scene : scenes) {
            SCOPED_TRACE(scene.title);
            LevelView level = View(BesideAMove(scene.board));
            // Has to happen before Begin, which looks at the goals and then plays the level as it
            // finds it.
            if (scene.change)
                scene.change(level);
            Begin(level);
            // Cut before acting, so that what the action shows or sounds at once belongs to this
            // scene and not to the one before.
            film.Cut(scene.title);
            scene.act();
            film.Roll(scene.seconds);
            film.Note("report" + Report());
            ExpectRightBoard();
        }
    }
    // What the backend will hear of it, but for how good the moves were.
    static std::string Report() {
        // Each entry brings its own two spaces in front, so callers can put the result straight
        // behind a word, and a report with nothing to tell adds nothing.
        std::string told;
        const Json report = ToJson(Match3GameData::Stats->Report(Game().Board()));
        // Values that say nothing, such as 0, false or an empty text, are dropped, so a new field
        // in the report changes the kept films only where a scene gives it a value. Names are
        // dropped by a part of them, so "score" anywhere in a name is enough.
        for (const auto& [name, value] : report.Members())
            if (const std::string text = value.AnyText();
                text != "" && text != "0" && text != "false" && text != "null" && name != "moves_start" &&
                name.find("score") == name.npos && name.find("rank") == name.npos)
                told += Format("  {0} {1}", name, text);
        return told;
    }
    static void ExpectRightBoard() {
        EXPECT_EQ(FindBoardDifferences(Game()), std::vector<std::string>());
        // While the game is at work a cell may be reserved for something on its way, so a film
        // that stops in the middle passes. Once the game rests, a reservation left behind would
        // keep the cell from being filled.
        for (const TileInternal& tile : Game().Board().Grid)
            EXPECT_TRUE(Game().IsAtWork() || (!tile.ReservedBlock && !tile.ReservedBubble))
                << "nothing else can come to " << tile.Location.X << " " << tile.Location.Y;
    }
};

// Each on its own, above the left corner.
TEST_F(FilmTest, EachHitIsSeenAndHeard) {
    Film film;
    struct Scene {
        const char *title, *piece;
        // Often the number in the piece's name, so that the last hit finishes it: Dirt_3 is struck
        // three times, Brown_2 twice. Move_Bonus_3 is struck only once.
        int hits = 1;
        GoalType goal = GoalType::Green; // that it counts for
    };
    for (const Scene& scene : {
             // The first entry names its type so that the compiler can tell what the list holds;
             // the others may then be bare braces.
             Scene{"a piece", "G"},
             {"a chestnut", "Brown_2", 2, GoalType::Chestnut},
             {"earth", "Dirt_3", 3},
             {"a gem", "Gem_2", 2, GoalType::Gem},
             {"a statue", "Statue_3", 3, GoalType::Statue},
             {"a mushroom", "Mushroom_2", 2},
             {"a honey jar", "HoneyJar", 1, GoalType::HoneyJar},
             {"fireflies in a jar", "FireFlyJar_2", 2, GoalType::FireFlyJar},
             {"more moves", "Move_Bonus_3"},
             {"a butterfly", "Butterfly_Red", 1, GoalType::Butterfly},
             {"a bag", "MysteryBag_Red", 1, GoalType::MysteryBag},
             {"a rocket", "Firework_Red", 1, GoalType::Firework},
             {"a key", "Key_Red"},
             {"a crate", "G+Box_2", 2},
             {"a red crate", "G+Box_Red_2", 2, GoalType::ColorBox},
             {"a chain", "G+Chain_2", 2},
             {"ice", "G+Ice_2", 2, GoalType::Ice},
             {"a rock", "Rock_2", 2},
             {"honey", "G+Honey_2", 2, GoalType::Honey},
             {"a fly trap", "G+FlyTrap_2", 2, GoalType::FlyTrap},
             {"tall grass", "G+TallGrass_2", 2, GoalType::TallGrass},
             {"grass", "G+Grass_2", 2},
             {"stone", "Box_1+G+Stone_2", 2},
             {"ivy", "G+Ivy_2", 2, GoalType::Ivy},
             {"a bubble", "G+Bubble", 1, GoalType::Bubble},
         }) {
        SCOPED_TRACE(scene.title);
        // The piece becomes the first cell of the upper row, (0, 1), which is the cell that is
        // filmed and hit below.
        LevelView level = View(BesideAMove(std::string(scene.piece) + " B R / B W Lock_1_0+O"));
        const int needed = scene.goal == GoalType::FireFlyJar ? 2 : 1;
        // The second goal stays open, so that the level isn't won when the first is reached, and
        // the finale doesn't get into the film.
        level.Goals = {{scene.goal, needed}, {GoalType::Purple, 99}};
        Begin(level);
        film.Cut(scene.title, {0, 1, 1, 1});
        for (int i = 0; i < scene.hits; ++i) {
            // Each hit has 1.2 seconds to itself, six steps of 0.2, so that the sounds and effects
            // of one are told before the next begins.
            Hit(0, 1);
            film.Roll(1.2);
        }
        film.Note("report" + Report());
        ExpectRightBoard();
    }
}

TEST_F(FilmTest, EachMoveIsSeenAndHeard) {
    Show({
        {"a swap that makes nothing", "R G B / R R G", 0.9, [] { Up(1, 0); }},
        {"what was swapped in vain falls when it is back", "R G B / W B R", 1.2,
         [] {
             Game().TryMoveTileInDirection(At(0, 1), {1, 0});
             // The swap gives G R B above W B R, which is no line, so the pieces have to go back.
             // The hit takes the W from below the R while that is still under way.
             After(Game(), 0.1, [] {
                 Hit(0, 0);
                 Game().UpdateGrid();
             });
         }},
        {"a crate is no place to go to", "R G+Box_1 B / R R G", 0.9, [] { Up(1, 0); }},
        {"a line of three below two others", "_ B _ / _ G _ / B R W / R P R", 1.5, [] { Up(1, 0); }},
        {"a line of four", "_ _ R _ / R R P R", 0.9, [] { Up(2, 0); }},
        {"a line of eight", "_ _ _ R _ _ _ _ / R R R P R R R R", 0.9, [] { Up(3, 0); }},
        {"one line after the other", "_ B B _ / B R W _ / R P R _", 2.4, [] { Up(1, 0); }},
        {"a lollipop that is tapped twice", "G Box_1+B G / Grass_1+B Booster_1 P+Stone_2 / R G B", 1.5,
         [] { Tap(1, 1); }},
        {"each of two lollipops has its word", "G Booster_1 R _ G Booster_1 B / R B G _ B R G", 1.2,
         [] {
             Hit(1, 1);
             After(Game(), 0.75, [] { Hit(5, 1); });
         }},
        {"a cupcake that sets off another sweet", "G B G _ / Booster_4 B Booster_2 R / R G B P", 1.8,
         [] { Tap(0, 1); }},
        {"a firefly and a blue piece", "Color_Booster G B+Ice_2 / B R G / G+Bubble B R", 2.1,
         [] { Up(0, 1); }},
        {"two fireflies", "Color_Booster G / Color_Booster R / B R", 2.7, [] { Up(0, 1); }},
        {"two beside each other dance, each on its side", "R B / Color_Booster Color_Booster / B R", 2.7,
         [] {
             // Sideways this time: the two stand at (0, 1) and (1, 1), where the scene before had
             // one above the other.
             Game().TryMoveTileInDirection(At(0, 1), {1, 0});
         }},
        {"pieces come in, and again", "Entry _ _ / R _ _ / G R B / R W P", 1.8,
         [] {
             Hit(0, 0);
             Game().UpdateGrid();
             After(Game(), 0.9, [] {
                 Hit(0, 0);
                 Game().UpdateGrid();
             });
         }},
        {"what was in a bubble comes in again", "Entry+G _ / G+Bubble _", 2.4,
         [] {
             // Three rounds, 0.8 seconds apart, share the 2.4 seconds of the scene. Even the first
             // goes through After and so isn't done within the action itself.
             for (double time : {0.0, 0.8, 1.6})
                 After(Game(), time, [] {
                     Hit(0, 1);
                     Game().UpdateGrid();
                 });
         },
         [](LevelView& level) {
             // With one colour to draw from, whatever comes in is green, and the scene doesn't
             // hang on the random numbers.
             level.Probabilities = {{BlockColor::Green, 1}};
         }},
        {"a bubble waits until its way is free", "B _ _ _ / P+Bubble R R G / W G W R", 1.5, [] { Up(3, 0); }},
        {"a bubble bursts on its way up", ". _ / . _ / . _ / . _ / G+Bubble R", 1.2,
         [] {
             Game().UpdateGrid();
             After(Game(), 0.1, [] {
                 // The bubble is already rising, so it is looked for instead of being expected in
                 // a certain cell.
                 for (TileInternal& tile : Game().Board().Grid)
                     if (tile.HasBubble())
                         TakeHit(tile, Game().Board());
                 Game().UpdateGrid();
             });
         }},
        {"two bubbles, and only one way up", ". _ / . _ / . B+Bubble / G+Bubble R", 1.5,
         [] { Game().UpdateGrid(); },
         [](LevelView& level) {
             // The bubble at (1, 1) comes out of this hole at (0, 1), which is also the cell above
             // the bubble at (0, 0). Both need the same cell, so one has to wait.
             level.WormHoles = {{{0, 1}, {1, 1}}};
         }},
        {"a firefly flies in", "G R B / R W B", 3, [] { Game().AddSpawnFireFlies(); }},
        {"shears", "G R B / R W+Box_1 B", 1.2, [] { Use(Tools::Shears, 1, 0); }},
        {"a rake", "G R B / R W+Box_1 B", 3, [] { Use(Tools::Rake, 1, 0); }},
        {"new pieces wait for the rake", "Entry+G Entry+R / R W+Box_1 / G B", 3.6,
         [] {
             Hit(0, 0);
             Game().UpdateGrid();
             After(Game(), 0.9, [] { Use(Tools::Rake, 0, 1); });
         }},
        {"a bubble waits for the rake", ". _ / . _ / . _ / . _ / . _ / G+Bubble R", 3,
         [] {
             Game().UpdateGrid();
             After(Game(), 0.1, [] { Use(Tools::Rake, 1, 0); });
         }},
        {"a bubble that waits for it bursts", ". _ / . _ / . _ / . _ / . _ / G+Bubble R", 3,
         [] {
             Game().UpdateGrid();
             // (0, 1) is the cell right above where the bubble started, so the rake works in its
             // way; the scene before used it on (1, 0), beside the bubble.
             After(Game(), 0.1, [] { Use(Tools::Rake, 0, 1); });
         }},
        {"a glove", "G R B / R W B+Bubble", 1.2,
         [] {
             Use(Tools::Glove, 1, 0);
             Game().SelectTile(At(2, 0));
         }},
        {"a basket of sweets, with moves", "G R B / R W B", 2.4,
         [] {
             PlayerEvent event;
             event.Progress = 2;
             // The first tier is left without rewards. What is pushed below goes to index 1, the
             // tier numbered 2, which is the one that the progress has reached.
             event.LiveOpsEvent.Tiers = {{1, {}}, {2, {}}};
             for (const auto& [id, amount] : {std::pair{"booster_1", 1},
                                              {"booster_2", 1},
                                              {"booster_3", 1},
                                              {"booster_4", 1},
                                              {"moves", 2},
                                              {"booster_10", 1}})
                 event.LiveOpsEvent.Tiers[1].Rewards.push_back({ResourceType::Item, id, amount});
             // Static, so that it is still there while the film rolls on after this function has
             // returned.
             static LevelStartBoosters due;
             SpawnStackerEventBoosters(Game(), event, due);
         }},
        {"the best basket", "G R B / R W B", 2.1,
         [] {
             PlayerEvent event;
             event.Progress = 3;
             event.LiveOpsEvent.Tiers = {{1, {}}, {2, {}}, {3, {{ResourceType::Item, "moves", 3}}}};
             static LevelStartBoosters due;
             SpawnStackerEventBoosters(Game(), event, due);
         }},
        {"a shuffle for coins", "G R B / R W B", 2.1, [] { ShuffleService::ShuffleForPlayer(Game()); }},
        {"no move is left", "R B W / W R B", 3.3, [] { MoveBeside(); }},
        {"shears are put back", "G R B / R W B", 1.2,
         [] {
             Game().Tools->SelectPowerUp(Tools::Shears);
             Game().Tools->SelectPowerUp(Tools::None);
         }},
        {"one piece is chosen, then another", "G R B / R W B", 0.6,
         [] {
             Game().SelectTile(At(0, 0));
             Game().SelectTile(At(2, 1));
         }},
        {"whoever waits is shown a move", "G R B / R W B", 6.3, [] {}},
        {"each firefly begins its tune anew", "Color_Booster G B _ Color_Booster R B / R W B _ G B R", 4.2,
         [] {
             // Each swap lifts a piece into the firefly above it. The second starts at 2.1 of 4.2
             // seconds, so that both have the same time to be heard.
             Up(0, 0);
             After(Game(), 2.1, [] { Up(4, 0); });
         }},
        {"two fireflies are the best of moves", "G Color_Booster Color_Booster / R W B", 0.9,
         [] {
             Game().Advice->ShowHint();
             After(Game(), 0.5, [] { Game().Advice->DeactivateActiveHint(); });
         }},
        {"a second hint takes the place of the first", "G G R G / W B W B", 0.6,
         [] {
             // The list must not be empty, and needs two moves for a first and a second hint. Each
             // is handed over as a copy, so the list keeps its own.
             for (const ScoreMove* move :
                  {&Game().Advice->PossibleMatches.front(), &Game().Advice->PossibleMatches.back()})
                 Game().Advice->SetActiveHint(ScoreMove(*move));
             // Puts away the active hint at once, so that a first one that wasn't replaced would
             // stay behind and be seen in the film.
             Game().Advice->DeactivateActiveHint();
         }},
        {"whoever takes a tool needs no hint", "G R B / R W B", 1.5,
         [] {
             Game().Advice->ShowHint();
             Game().Tools->SelectPowerUp(Tools::Shears);
         }},
        {"a sweet charges the bar", "G R B / Booster_2 W B", 3, [] { Tap(0, 0); },
         [](LevelView& level) { level.ColorBoosterNeeded = 100; }},
    });
}

TEST_F(FilmTest, EachPieceDoesItsPart) {
    Show({
        {"a mower is filled, one after the other", "R R _ _ / Lawn_Mower_Red_0_2_0_Right Box_2+G Falling P",
         2.7,
         [] {
             Hit(0, 1);
             After(Game(), 0.9, [] { Hit(1, 1); });
         }},
        {"with the last mushroom all of them go", "Mushroom_2 G _ _ _ _ Mushroom_2 / R B _ _ _ _ W", 1.5,
         [] {
             Hit(0, 1);
             After(Game(), 0.2, [] { Hit(6, 1); });
         }},
        {"nor does one in a crate let the others go", "Mushroom_2 G _ _ _ _ Mushroom_2+Box_1 / R B _ _ _ _ W",
         1.5, [] { Hit(0, 1); }},
        {"a firefly that is hit takes what there is most of", "Color_Booster G B / G R G", 2.1,
         [] { Hit(0, 1); }},
        {"a pie is finished",
         "_ _ R R / TableCloth_0_3_2 TableCloth_0_3_2 _ G / TableCloth_0_3_2 TableCloth_0_3_2 _ B / "
         "TableCloth_0_3_2 TableCloth_0_3_2 _ W",
         2.4,
         [] {
             // The two red pieces lie in the top row, y = 3, beside the pie, and are hit half a
             // second apart.
             Hit(3, 3);
             After(Game(), 0.5, [] { Hit(2, 3); });
         }},
        {"a key makes room", "G _ / B R / Key_Red G / R Lock_1_0+B", 1.5,
         [] {
             Hit(0, 1);
             Game().UpdateGrid();
         }},
        {"ice breaks where it was, and its piece falls", "G+Ice_1 R / . B", 0.9,
         [] {
             // The cell below is empty, so once the ice is gone the green piece has somewhere to
             // fall; that is why the grid is updated right after the hit.
             Hit(0, 1);
             Game().UpdateGrid();
         }},
        {"a sweet is made in ice", "_ _ R+Ice_2 _ / R R . R", 1.2, [] { Game().UpdateGrid(); }},
        {"a bag in a line of four", "_ _ MysteryBag_Red _ / R R P R", 1.5, [] { Up(2, 0); }},
        {"a sweet is made where a chain lay", "_ _ MysteryBag_Red _ / R+Chain_2 R P R", 1.5,
         [] { Up(2, 0); }},
        {"a gnome is found", "Hidden_Object_0+Grass_1+R Hidden_Object_0+B / G R", 2.1, [] { Hit(0, 1); },
         [](LevelView& level) {
             // Begin adds nothing to a level that has goals, so the hidden one is asked for here.
             // The purple goal stays open when the gnome has been found.
             level.Goals = {{GoalType::Hidden, 1}, {GoalType::Purple, 9}};
         }},
        {"honey closes around a hole in it", "Honey_1+R Honey_1+G G / Honey_2+G R B", 0.6, [] { Hit(0, 1); }},
        {"earth closes around a hole in it", "Dirt_1 Dirt_1 G / Dirt_2 R B", 0.6, [] { Hit(0, 1); }},
        {"a gnome that stood upright", "Hidden_Object_0+Grass_1+R G / Hidden_Object_0+B R", 0.9,
         [] {
             Hit(0, 1);
             After(Game(), 0.4, [] { Game().UpdateGrid(); });
         },
         [](LevelView& level) {
             level.Goals = {{GoalType::Hidden, 1}, {GoalType::Purple, 9}};
         }},
        {"ropes are cut", "B G+Rope_Left_2+Rope_Top_1 G / R R+Rope_Top_1 P+Rope_Left_2 / G B R", 1.5,
         [] { Up(2, 0); }},
        {"a cake bursts", "Boom_Box_0 Boom_Box_0 R / Boom_Box_0 Boom_Box_0 G / R R G / G B R", 1.8,
         [] { Up(2, 0); }, [](LevelView& level) { level.BoomBoxColors = {BlockColor::Red}; }},
        {"a hose is rolled up", "_ _ _ G / _ _ _ R", 2.4,
         [] {
             // Four hits for a hose of four cells: one alone, so that a single step can be seen,
             // then three in the same moment.
             Hit(2, 1);
             After(Game(), 0.8, [] {
                 for (Point piece : {Point{2, 1}, {1, 1}, {0, 1}})
                     Hit(piece.X, piece.Y);
             });
         },
         [](LevelView& level) {
             level.GardenHoses = {{{{0, 1}, {1, 1}, {2, 1}, {2, 0}}}};
             // The cells stay part of the board and lose only what lay in them, so that the three
             // columns around the hose hold no pieces.
             for (TileLayout& cell : level.Layout)
                 if (cell.Location.X < 3)
                     cell.Layouts.clear();
         }},
        {"a teapot comes to its exit", "Falling R / G R / Exit+B G", 0.9,
         [] {
             Hit(0, 0);
             Hit(0, 1);
             Game().UpdateGrid();
         }},
        {"a teapot that nobody needs", "Falling R / G R / Exit+B G", 1.2,
         [] {
             Hit(0, 0);
             Hit(0, 1);
             Game().UpdateGrid();
         },
         [](LevelView& level) {
             // Purple alone, so that Begin doesn't put in its own goals, among them the one for
             // what falls.
             level.Goals = {{GoalType::Purple, 99}};
         }},
        {"a plant throws its fruit", "Growing_2 R B G / G B G R", 2.4, [] { Hit(0, 1); }},
        {"others move after a move",
         "Bunny+TallGrass_1+B TallGrass_1+G G _ / R G P B / Butterfly_Blue B R P+Honey_1 / P P G P", 3.9,
         [] { MoveBeside(); }},
        {"ivy and fly traps, too", "G Ivy_1+B R / B G FlyTrap_1+R", 1.5, [] { MoveBeside(); }},
        {"a river flows, with what swims on it",
         "G G R G / Water+Lily_Pad+G+Bubble Water+Lily_Pad+R Water Water+Lily_Pad+W+Box_1 / P P G P", 2.1,
         [] { MoveBeside(); },
         [](LevelView& level) {
             // The cells are listed in the order in which the water flows, here from left to right
             // along the middle row.
             level.Streams = {{{{0, 1}, {1, 1}, {2, 1}, {3, 1}}}};
         }},
        {"a river full of bubbles",
         "G G R G / Water+Lily_Pad+G+Bubble Water+Lily_Pad+R+Bubble Water+Lily_Pad+W+Bubble "
         "Water+Lily_Pad+B+Bubble / P P G P",
         1.5, [] { MoveBeside(); },
         [](LevelView& level) {
             level.Streams = {{{{0, 1}, {1, 1}, {2, 1}, {3, 1}}}};
         }},
        {"a river that comes down begins anew above",
         "G G R G Water+Lily_Pad+R / B W B W Water / W B W P Water+Lily_Pad+W", 1.5, [] { MoveBeside(); },
         [](LevelView& level) {
             // From the top down; what leaves the last cell, (4, 0), comes in again at the first,
             // (4, 2).
             level.Streams = {{{{4, 2}, {4, 1}, {4, 0}}}};
         }},
        {"a butterfly is at the top, and leaves", "G Butterfly_Blue R G G R G / B W G P W B W", 2.1,
         [] { MoveBeside(); }},
        {"a bubble brings the last of a line", "R+Chain_1 R+Chain_1 . / # # G / # # R+Bubble", 1.8,
         [] {
             // With the green piece gone the way is free from (2, 0) up to (2, 2), where the
             // bubble's red piece ends the line begun by the two in chains.
             Hit(2, 1);
             Game().UpdateGrid();
         }},
        {"down a wormhole, and up in a bubble", "R . / _ _ / . G+Bubble / B R", 1.2,
         [] { Game().UpdateGrid(); },
         [](LevelView& level) {
             // Of each pair the upper cell is named first. The red piece falls from (0, 3) to (0,
             // 1), while the bubble takes the other hole backwards, from (1, 1) up to (1, 3).
             level.WormHoles = {{{0, 3}, {0, 1}}, {{1, 3}, {1, 1}}};
         }},
    });
}

// They go in at one end, and come out of the other on the same way.
TEST_F(FilmTest, WormholesShrinkWhatGoesThrough) {
    // The board of the last scene above, but told in steps of a sixtieth: a quarter of a second
    // gives fifteen of them, where 0.3 would step right over the shrinking.
    Film film(1 / 60.0); // a bubble takes no longer
    LevelView level = View(BesideAMove("R . / _ _ / . G+Bubble / B R"));
    level.WormHoles = {{{0, 3}, {0, 1}}, {{1, 3}, {1, 1}}};
    Begin(level);
    film.Cut("a piece down, and a bubble up");
    Game().UpdateGrid();
    film.Roll(0.25);
}

// The second time like the first.
TEST_F(FilmTest, TheFinalePaysForWhatIsLeft) {
    Film film(0.5);
    // The first round is only played, to see whether anything of it is left behind; the second is
    // the one that is filmed.
    for (bool again : {false, true}) {
        LevelView level = View("G R B P G / R W B Booster_2 B / Color_Booster R G B R");
        level.AmountOfMoves = 4;
        level.Goals = {{GoalType::Green, 1}, {GoalType::Red, 1}};
        Begin(level);
        // Begin always plays level 20, so the level of the visit can be raised only after it.
        Game().Visit->CurrentLevel = GameValues::Instance().FirstFinaleLevel;
        if (again)
            film.Cut("won");
        // Won by hand, without a single move, so that all four moves and the sweets on the board
        // are left to be paid for. It comes after the cut, so that the finale is in the scene from
        // its start.
        Game().Board().Attempt->AllGoalsCompleted = true;
        again ? film.Roll(4.5) : Engine::RunFor(5);
    }
}

TEST_F(FilmTest, RopesShareTheirPosts) {
    Film film;
    Begin(View(BesideAMove(
        "G+Rope_Top_1+Rope_Left_1 B+Rope_Top_2 R / R+Rope_Left_2 G+Rope_Left_3 B / G+Rope_Top_1 R B")));
    // The cells begin a tenth before the edge and are 2.2 wide and high, so they end at 2.1 and
    // 3.1. Ropes lie on the borders of cells, and a box of whole numbers would run right along
    // them.
    film.Cut("round a corner, and two one above the other", {-0.1f, 0.9f, 2.2f, 2.2f});
    Hit(0, 2);
    film.Roll(0.6);
}

TEST_F(FilmTest, HoneyAndEarthHaveNoSeams) {
    Film film;
    Begin(View(BesideAMove("Honey_1+R Honey_1+G Honey_1+B Dirt_1 Dirt_1 Dirt_1 / "
                           "Honey_1+G Honey_1+B Honey_2+R Dirt_1 Dirt_1 Dirt_2 / "
                           "Honey_2+R Honey_2+G Honey_2+B Dirt_2 Dirt_2 Dirt_2")));
    // Nothing is hit and no time is rolled: what stands there at the cut is all that is told.
    film.Cut("one field beside the other", {0, 1, 6, 3});
}

// Rims around the board, and banks around its water.
TEST_F(FilmTest, TheFloorFollowsTheBoard) {
    Film film;
    Begin(View("_ R G _ / B Water Water G / R Water _ G / _ P B Tunnel"));
    film.Cut("from the upper left corner");
    const auto& map = *Game().TileGrid->TileTilemap;
    // One cell further than the board of four by four on each side, because the rims lie outside
    // it. That makes six rows of six names, with "-" where nothing is drawn.
    for (int y = 4; y >= -1; --y) {
        std::string row;
        for (int x = -1; x <= 4; ++x) {
            // Only what follows the first slash is kept. A name without one stays whole, as npos +
            // 1 is 0.
            const Sprite* picture = map.GetTile(x, y)->Choose(map, x, y).Picture;
            row += "  " + (picture ? picture->Name.substr(picture->Name.find('/') + 1) : "-");
        }
        film.Note(row);
    }
}

// Also below a bridge, but not where that leads over land.
TEST_F(FilmTest, FishStayInTheWater) {
    Begin(View(
        BesideAMove("Tunnel Water Water Water Water Tunnel / Tunnel_Water Water Water Water Water Tunnel / "
                    "Tunnel Water Water Water Water Tunnel_Water / G B R B G R")));
    // Without any fish the loops below would have nothing to look at and would pass.
    ASSERT_FALSE(Scenes::All<Fish>().empty());
    for (const Fish* fish : Scenes::All<Fish>()) {
        const float size =
            fish->Object().LocalScale().X * fish->Object().GetInChildren<SpriteRenderer>()->Size.X;
        EXPECT_TRUE(size > 0.1f && size < 1) << "of a cell: " << size;
        const Vec3 before = fish->Object().Position();
        Engine::RunFor(0.1);
        EXPECT_NE(fish->Object().Position(), before) << "it glides";
    }
    // A hundred and twenty looks, half a second apart, follow the fish for a minute.
    for (int look = 0; look < 120; ++look) {
        Engine::RunFor(0.5);
        for (const Fish* fish : Scenes::All<Fish>()) {
            const Vec3 place = fish->Object().Position();
            // Rounded down, not cut off: at -0.3 a cast alone would give column 0 and take a fish
            // beside the board for one in it, where floor gives -1.
            const TileInternal* tile =
                Game().Board().Grid.At({int(std::floor(place.X)), int(std::floor(place.Y))});
            // Outside the grid there is no tile, so that is asked first. The first stray fish ends
            // the test, and its place is told.
            ASSERT_TRUE(tile && (tile->IsWaterTile() || tile->OverWater)) << place.X << ", " << place.Y;
        }
    }
}

// Each five levels somewhere else.
TEST_F(FilmTest, LevelsArePlayedInManyPlaces) {
    Film film;
    Player& player = Player::Instance;
    Begin(View(BesideAMove("G R B")));
    film.Cut("level: by day, by night, a spicy one, with the orchard awake");
    for (int level = 1; level <= 106; level += 5) {
        std::string places;
        // In the order of the title: day, night, spicy, awake, and at last awake by night. Each
        // line of the film holds these five pictures for one level.
        for (auto [night, spicy, awake] : {std::tuple{false, false, false},
                                           {true, false, false},
                                           {false, true, false},
                                           {false, false, true},
                                           {true, false, true}}) {
            player.CurrentLevel = level;
            player.WorldState.CurrentEnvironmentTime = night ? EnvironmentTime::Night : EnvironmentTime::Day;
            // Taken out each time, or the orchard would stay awake for the rows that follow.
            // Naming the entry below is enough to put it in.
            player.WorldState.FixGroupStates.Remove("Apple Trees");
            if (awake)
                player.WorldState.FixGroupStates["Apple Trees"];
            // The level isn't started anew for each picture, so the settings of the running one
            // are changed in place, before the background is chosen.
            const_cast<LevelSettings&>(*Game().Board().Settings).Spicy = spicy;
            Game().WeatherControl->SwitchBackground();
            const std::string picture = Game().WeatherControl->BackgroundImage->Picture->Name;
            places += "  " + picture.substr(picture.find('/') + 1);
        }
        film.Note(ToText(level) + places);
    }
    // The player outlives this test, and the next one shall not begin at night or with the orchard
    // awake.
    player.WorldState = {};
}

// What the game that plays itself reports after each turn.
TEST_F(FilmTest, TheCheckSeesWhatHasGoneWrong) {
    struct Case {
        const char* says;
        void (*breakIt)();
    };
    std::string text;
    for (const Case& c : {
             Case{"the tile is locked", [] { At(0, 0).AddLock(); }},
             {"a block isn't shown", [] { ViewOf(At(0, 0)).Block = nullptr; }},
             {"a block is shown that isn't there", [] { At(0, 0).RemoveBlock(); }},
             {"the block isn't on its tile",
              [] {
                  SceneObject& piece = ViewOf(At(0, 0)).Block->Object();
                  piece.SetPosition(piece.Position() + Vec3(0.1f, 0));
              }},
             {"is off its place",
              [] {
                  // Here only the picture inside the block is moved, while the block stays on its
                  // tile; the case before moved the whole block. The check has to tell the two
                  // apart.
                  ViewOf(At(0, 0)).Block->VisualsChild->SetLocalPosition({0.1f, 0});
              }},
             {"the block and its view have parted", [] { At(0, 0).GetBlock()->Block = nullptr; }},
             {"the block hasn't settled", [] { At(0, 0).GetBlock()->BlockState = BlockState::Falling; }},
             {"the block is hidden", [] { ViewOf(At(0, 0)).Block->VisualsChild->SetActive(false); }},
             {"the block has shrunk", [] { ViewOf(At(0, 0)).Block->Object().SetLocalScale(0.5f); }},
             {"grass has 2 layers and shows 1", [] { ViewOf(At(1, 0)).Grass->Layers = 1; }},
             {"stone has 1 layers and shows 2", [] { ViewOf(At(1, 0)).Stone->Layers = 2; }},
             {"a blocker has 2 layers and shows 1", [] { ViewOf(At(2, 0)).Blockers[0]->Layers = 1; }},
             {"Box is there, and 0 blockers are shown", [] { ViewOf(At(2, 0)).Blockers.clear(); }},
             {"the bubble", [] { ViewOf(At(0, 1)).Bubble = nullptr; }},
             {"the block isn't in its bubble", [] { ViewOf(At(0, 1)).Block->ReturnToBoard(); }},
             {"the upper rope has 1 layers and shows 0", [] { ViewOf(At(1, 1)).TopRope = nullptr; }},
             {"the block's ice has 1 layers and shows 0", [] { ViewOf(At(2, 1)).Block->Ice = nullptr; }},
             {"still held by somebody",
              [] {
                  // Static, so that it is still held when the board is checked; a local guard
                  // would be gone as soon as this function returned.
                  static BusyCounter::Guard guard;
                  guard = Game().Acting.Take("somebody");
              }},
         }) {
        // A new board for each case, so that the damage of one isn't found in the next. The lower
        // row has a plain piece, one on grass and stone, and one in a crate; the upper has the
        // bubble, the rope and the ice.
        Begin(View(BesideAMove("G+Bubble B+Rope_Top_1 R+Ice_1 / R G+Grass_2+Stone_1 B+Box_2")));
        // The board must be right before it is broken, so that what is found afterwards comes from
        // the break.
        ExpectRightBoard();
        c.breakIt();
        // One break can show up as several differences, so the expected words need only be
        // somewhere among them. The whole findings are kept as text, where a further one would be
        // noticed too.
        const std::string found = Join(FindBoardDifferences(Game()), "; ");
        EXPECT_NE(found.find(c.says), std::string::npos) << c.says << ": " << found;
        text += found + "\n";
    }
    CompareWithKept("kept", text);
}
