/*
 * Puts simulated fingers on a running board and compares the board, the moves left and the tool
 * still in hand with what is expected. Boards are written as text with the top row first, while
 * cells count from the bottom left: in "G P R G / R Booster_1 B P / P R R B" the cell (0, 1) holds
 * R and (3, 2) the last G of the top row. Input is only handed in by the calls, so frames have to
 * run after it before the board is read.
 */
#include "tests/match3/scene/play/BoardTest.h"

#include "base/Text.h"
#include "kit/Kit.h"
#include "kit/dialogs/Dialog.h"
#include "match3/scene/pieces/tiles/Tile.h"
#include "match3/scene/play/Tools.h"
#include "platform/Drawing.h"
#include "platform/Input.h"
#include "platform/interface/InputStage.h"

using namespace ORVO;
using namespace ORVO::Match3;

class TouchTest : public BoardTest {
protected:
    static constexpr Point Beside = {-2, 1}; // no tile is there
    // A cell is one unit wide in the world, and half a unit more leads to its middle: (3, 2)
    // becomes (3.5, 2.5).
    static Vec2 On(Point cell) {
        return Camera::Main()->WorldToScreen({float(cell.X) + 0.5f, float(cell.Y) + 0.5f});
    }
    // No frame runs between press and release, so the game gets the whole stroke at once. With
    // equal ends it is a tap.
    static void Slide(Point from, Point to, int finger = 0) {
        Input::Press(On(from), finger);
        Input::MoveTo(On(to), finger);
        Input::Release(finger);
    }
};

// Where a finger goes down is one thing, and where it is let go another.
TEST_F(TouchTest, AFingerDoesWhatItPointsAt) {
    constexpr int none = Tools::None, shears = Tools::Shears, rake = Tools::Rake, glove = Tools::Glove;
    // In the swapped board the R of (0, 1) has changed places with the P below it. The bottom row
    // is then R R R B, the three R go, and the first three columns come down by one, which leaves
    // their top cells empty. That costs one of the 20 moves; the tools cost none.
    const std::string before = "G P R G / R Booster_1 B P / P R R B, 20 moves",
                      swapped = ". . . G / G P R P / P Booster_1 B B, 19 moves",
                      gloved = "G P G R / R Booster_1 B P / P R R B, 20 moves",
                      cut = "G P R . / R Booster_1 B P / P R R B, 20 moves";
    // Each of the ways leads from where a finger goes down to where it is let go. A tool that has
    // done its work is gone from the hand, so left is None then; when nothing came of it, left
    // names the same tool. What prepare does happens on the fresh board, before the tool is
    // chosen.
    struct Case {
        const char* name;
        int tool;
        std::vector<std::pair<Point, Point>> ways;
        std::string after;
        int left = Tools::None; // in the hand
        void (*prepare)() = [] {};
    };
    // Captures nothing, since only such a lambda fits the plain function pointer in Case.
    auto lockCorner = [] { ViewOf(*Game().Board().Grid.At(3, 2)).LockInput = true; };
    // The slanting swipe goes one cell across and three down, so it counts as down. Shears and
    // rake act where the finger is let go, the glove needs both ends. The sweet at (1, 1) takes
    // its four neighbours along, and the G of the left column then slides aside to the bottom of
    // the emptied one.
    for (const Case& c : {
             Case{"a swipe that makes a line", none, {{{0, 1}, {0, 0}}}, swapped},
             Case{"a long swipe goes no farther", none, {{{0, 1}, {0, -1}}}, swapped},
             Case{"a slanting one goes the longer way", none, {{{0, 1}, {1, -2}}}, swapped},
             Case{"a swipe that makes none", none, {{{0, 1}, {0, 2}}}, before},
             Case{"off the board", none, {{{0, 1}, Beside}}, before},
             Case{"a tap", none, {{{0, 1}, {0, 1}}}, before},
             Case{"taps on two neighbours", none, {{{0, 1}, {0, 1}}, {{0, 0}, {0, 0}}}, swapped},
             Case{"taps on two far from each other", none, {{{0, 1}, {0, 1}}, {{3, 0}, {3, 0}}}, before},
             Case{"the last two of three taps",
                  none,
                  {{{3, 2}, {3, 2}}, {{0, 1}, {0, 1}}, {{0, 0}, {0, 0}}},
                  swapped},
             Case{"two taps on a sweet",
                  none,
                  {{{1, 1}, {1, 1}}, {{1, 1}, {1, 1}}},
                  ". . . G / . . R P / P G R B, 19 moves"},
             Case{"shears on a piece",
                  shears,
                  {{{0, 1}, {0, 1}}},
                  ". P R G / G Booster_1 B P / P R R B, 20 moves"},
             Case{"shears let go over another piece", shears, {{{0, 1}, {3, 2}}}, cut},
             Case{"shears let go beside the board", shears, {{{0, 1}, Beside}}, before},
             Case{"shears over a piece that a lesson holds",
                  shears,
                  {{{0, 1}, {3, 2}}, {{3, 2}, {3, 2}}},
                  before,
                  shears,
                  lockCorner},
             Case{"a swipe of a piece that a lesson holds",
                  none,
                  {{{3, 2}, {2, 2}}},
                  before,
                  none,
                  lockCorner},
             Case{"a rake let go over another piece",
                  rake,
                  {{{0, 1}, {3, 2}}},
                  ". . . . / R Booster_1 . . / P R R B, 20 moves"},
             Case{"a glove on two neighbours", glove, {{{2, 2}, {2, 2}}, {{3, 2}, {3, 2}}}, gloved},
             Case{"two taps on a sweet with the glove",
                  glove,
                  {{{1, 1}, {1, 1}}, {{1, 1}, {1, 1}}},
                  before,
                  glove},
             Case{"a glove that swipes", glove, {{{2, 2}, {3, 2}}}, gloved},
             Case{"a glove that swipes onto a piece that a lesson holds",
                  glove,
                  {{{2, 2}, {3, 2}}},
                  before,
                  glove,
                  lockCorner},
             Case{"a glove that swipes this piece itself",
                  glove,
                  {{{3, 2}, {2, 2}}},
                  before,
                  glove,
                  lockCorner},
             Case{"a glove let go beside the board", glove, {{{0, 1}, Beside}}, before, glove},
         }) {
        SCOPED_TRACE(c.name);
        Play(View("G P R G / R Booster_1 B P / P R R B"));
        Engine::RunFor(0.6);
        c.prepare();
        Game().Tools->SelectPowerUp(c.tool);
        Engine::RunFor(0.6);
        for (const auto& [from, to] : c.ways) {
            Slide(from, to);
            // Gives the game time to handle one stroke before the next, so that two taps stay two.
            Engine::RunFor(0.1);
        }
        // The pieces must have come down before the board is read.
        Engine::RunFor(2.5);
        EXPECT_EQ(Format("{0}, {1} moves", Show(Game().Board()), Game().MovesLeft()), c.after);
        EXPECT_EQ(Game().Tools->SelectedPowerup, c.left);
    }
}

// A thumb that holds the device, say.
TEST_F(TouchTest, AnotherFingerMayRestOnTheScreen) {
    // The first finger stays down, once beside the board and once on a tile, while finger 1 makes
    // the swipe.
    for (Point thumb : {Beside, Point{3, 0}}) {
        Play(View("G P R G / R Booster_1 B P / P R R B"));
        Engine::RunFor(0.6);
        Input::Press(On(thumb));
        Frames(2);
        Slide({0, 1}, {0, 0}, 1);
        Engine::RunFor(2.5);
        EXPECT_EQ(Show(Game().Board()), ". . . G / G P R P / P Booster_1 B B");
        // Lifted here, so that the next round begins with no finger down.
        Input::Release();
        Frames(2);
    }
}

// Another window gets the finger, or a dialog opens above it.
TEST_F(TouchTest, WhatIsHeldThenIsLetGo) {
    const std::string before = "G P R G / R Booster_1 B P / P R R B";
    for (int tool : {Tools::None, Tools::Rake})
        for (bool byDialog : {false, true}) {
            SCOPED_TRACE(Format("tool {0}, {1}", tool, byDialog ? "dialog" : "window"));
            Play(View(before));
            Engine::RunFor(0.6);
            Game().Tools->SelectPowerUp(tool);
            // Canvas and dialog are made in both variants, so that these differ only in how the
            // finger is taken away.
            SceneObject& canvas = Scenes::AddRoot<Canvas>("Canvas").Object();
            auto& dialog = UI::Fill(canvas, "Dialog").Add<Dialog>();
            Input::Press(On({0, 1}));
            Frames(2);
            // Both branches of the conditional need the same type, hence the cast to void.
            byDialog ? void(dialog.OpenDialog()) : InputStage::Get().LetGo();
            Frames(2);
            // The finger goes on as if nothing had happened. Were it still held, this stroke would
            // make a line, or use up the rake.
            Input::MoveTo(On({0, 0}));
            Frames(2);
            Input::Release();
            Engine::RunFor(1);
            EXPECT_EQ(Show(Game().Board()), before);
            EXPECT_EQ(Game().Tools->SelectedPowerup, tool);
            dialog.CloseDialog();
            Engine::RunFor(0.5);
            // A new press has to work at once, with the rake still in hand if there was one.
            Slide({0, 1}, {0, 0});
            Engine::RunFor(2.5);
            EXPECT_NE(Show(Game().Board()), before) << "the next one counts";
        }
}
