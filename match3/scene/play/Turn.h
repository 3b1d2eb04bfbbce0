#pragma once

namespace ORVO::Match3 {

class Match3Game;

// Whose turn it is. A move, a tool or a sweet of the finale sets the board going, and it goes through the
// same steps until it rests: it plays out its lines; without a move left it is shuffled; the water and the
// animals have their turn; and the player gets it back. Everybody asks here. Nobody else takes a step.
class Turn {
public:
    explicit Turn(Match3Game& game) : game(game) {}

    // --- Where it stands ---
    bool IsPlayers() const;                             // the next move can be made
    bool IsOver() const { return step == Step::Over; }  // everything has come to rest, whoever is next
    bool IsStuck() const { return isStuck; }            // there is no move, and no shuffle can make one
    bool Drifts() const { return step == Step::Drift; } // nothing new comes to the board meanwhile
    bool LetsFirefliesIn() const { return IsOver() || !isMove; } // not during a move of the player

    // --- What sets it going ---
    void BeginMove();    // of the player
    void BeginWork();    // of a tool, a bought shuffle or the finale: it costs no move
    void SettleAgain();  // something has changed late
    void LookForLines(); // at once, also while others still fall

    // Every frame. A grower that finds no room for its blocks isn't waited for.
    void GoOn(bool growersFindNoRoom);

private:
    enum class Step {
        Lines,  // are played out as soon as everything has landed
        Moves,  // there are no lines: is there a move?
        Others, // the water, the butterflies and the bunnies, one after the other
        Drift,  // the water or the butterflies are on their way
        Over,
    };
    void LookForMoves();
    void LetOthersMove();
    void GiveBack();

    Match3Game& game;
    Step step = Step::Over;
    bool isMove = false; // of the player
    bool isStuck = false;
    bool waterHasMoved = true, butterfliesHaveMoved = true, bunniesHaveMoved = false;
};

}
