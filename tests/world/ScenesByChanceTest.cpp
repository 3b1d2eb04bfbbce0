/*
 * Nine seeds each write a small script, have it read into a scene and play it in front of one kind
 * of player. Author draws the lines, and the same dice then choose the player and the moment of
 * the first input, so a seed settles the whole round. The text goes through Outline and StoryBook,
 * which may report no problems, and on to the Director. While it plays, a Witness looks once per
 * frame. The Witness outlives the rounds and compares what it gathered at the very end.
 */
#include "base/Text.h"
#include "kit/audio/AudioManager.h"
#include "platform/Input.h"
#include "story/popup/StoryPopup.h"
#include "tests/Dice.h"
#include "tests/world/Witness.h"
#include "tests/world/WorldTest.h"
#include "world/people/MessageBalloon.h"

#include <set>

using namespace ORVO;

// Small scenes by chance, before all kinds of players: what is seen and heard of them.

namespace {

// Writes lines as designers could, one after the other.
class Author : public Dice {
public:
    using Dice::Dice;

    // The garden part is written in any case, the stage part unless the dice give 0. Without a
    // stage the garden starts on an empty text, which matters to Line().
    std::string Write() {
        if (Below(4))
            WriteStage();
        WriteGarden();
        return text;
    }

private:
    // The words are built before this is called, so a choice inside them uses up the dice even
    // when the result is dropped.
    std::string Sometimes(const std::string& words) { return Below(3) ? "" : words; }
    // A leading "+ " is drawn for about one line in three. The first line of a text never gets
    // one, as there is nothing before it to join.
    void Line(const std::string& line) { text += (text.empty() || Below(3) ? "" : "+ ") + line + "\n"; }
    std::string Does() {
        return One("waves", "nods", "thinks", "laughs", "points") + Sometimes(", " + One("happy", "cross"));
    }
    std::string Says() { return One(": it fell", " 0.6s: his favourite word", ", proud: nearly everything"); }
    std::string Hand() { return Sometimes(" in left hand"); }

    void WriteStage() {
        // Who is on the stage and what has been put there. People have to enter before they do
        // anything else, and a thing is put and removed in turns.
        std::set<std::string> there, things;
        text += "stage " + One("garden", "garden-night", "hall") + "\n";
        // Four to eight rounds. An entrance uses up the round, so a short stage may consist of
        // little else.
        for (int line = 4 + Below(5); line > 0; --line) {
            const std::string who = One("Nora", "Tom", "Edda");
            if (!there.contains(who)) {
                Line(who + " enters " + One("left", "right", "middle", "middle from right") +
                     Sometimes(", wears " + One("work", "festive")));
                there.insert(who);
                continue;
            }
            switch (Below(9)) {
            case 0:
                Line(who + " leaves" + One("", " left", " right"));
                there.erase(who);
                break;
            case 1: Line(who + " goes to " + One("-300", "0", "450")); break;
            case 2:
                // The hand is drawn separately for both lines, so a letter may be taken with one
                // wording and shown with the other.
                Line(who + " takes prop/letter" + Hand());
                Line(who + " shows prop/letter" + Hand());
                break;
            case 3: Line(who + " drops prop/letter" + Hand()); break;
            case 4:
                // The insertion succeeds when the thing isn't there yet, and then it is put.
                // Otherwise the same name, still in scope in the else branch, is removed and
                // forgotten.
                if (const std::string thing = One("item/CN", "world/sign-old"); things.insert(thing).second)
                    Line("put " + thing + One(" left", " middle", " right") + Sometimes(" 50 200") +
                         Sometimes(", size 2") + Sometimes(", in 0.2s"));
                else {
                    Line("remove " + thing + Sometimes(", in 0.3s"));
                    things.erase(thing);
                }
                break;
            case 5: Line(One("balloon away", "sound story/bell", "wait 0.4", "music calm")); break;
            case 6: Line(who + " " + Does()); break;
            default: Line(who + Says());
            }
        }
        // These lines bypass Line(), so they never get a "+ ". The person named needn't be on the
        // stage.
        if (Below(2)) // before the curtain falls
            text += One("Nora", "Tom") + " stands " + One("beside Gate", "at Dance 3") + "\n";
        text += "curtain\n";
    }
    // Nobody's whereabouts are tracked here: people may arrive, take or drop things in any order,
    // and the scene must still be made without problems.
    void WriteGarden() {
        for (int line = 3 + Below(4); line > 0; --line) {
            const std::string who = One("Nora", "Tom", "Edda");
            switch (Below(10)) {
            case 0: Line(who + " goes to " + One("Dance 1", "Dance 5")); break;
            case 1: Line(who + " arrives beside " + One("Gate", "Letter Box")); break;
            case 2: Line(who + One(" takes", " drops") + " prop/hammer" + Hand()); break;
            case 3:
                Line("camera " + One("free", "held", "on Gate", "on Letter Box, distance 9",
                                     "on Dance 1, above 2, in 0.3s", "at 402 0 380, distance 14, in 0s"));
                break;
            case 4: Line(One("show Bunting", "hide Bunting", "move Bunting by 0 1 0, in 0.3s")); break;
            case 5: Line(One("time night", "time day", "thunder 0.5")); break;
            case 6: Line(One("picture story/garden story/hall, over 0.3s: lovely", "picture away")); break;
            case 7: Line(who + " " + Does()); break;
            case 8:
                text +=
                    "make prop/hammer as Lost Hammer, at Gate\nwait 0.2\n" + One("destroy Lost Hammer\n", "");
                break;
            default: Line(who + Says());
            }
        }
        // A picture may still be up from one of the rounds above, so the script ends by taking it
        // away.
        text += "picture away\n";
    }

    std::string text;
};

class ScenesByChance : public WorldTest {
protected:
    void SetUp() override {
        AudioManager::Build();
        EnterAndWait();
    }
};

}

TEST_F(ScenesByChance, BeforeAllKindsOfPlayers) {
    Witness witness;
    for (unsigned seed = 1; seed <= 9; ++seed) {
        Arrange();
        Author author(seed);
        const std::string text = author.Write();
        std::vector<std::string> problems;
        const SceneText scene = {"test", "STORY/C1/SIGN/", "test", Outline::Read(text).Below};
        auto animation = StoryBook::Instance().MakeScene(scene, &problems);
        EXPECT_EQ(Join(problems, "\n"), "") << text;
        enum { Reads, Hurries, Skips, GoesBack };
        const int player = author.Below(4);
        // From 0.3 to 4.2 seconds after the start, in steps of a tenth.
        const double when = 0.3 + author.Below(40) * 0.1;
        static const char* const players[] = {"who reads", "who hurries", "who skips", "who goes back"};
        witness.Begin(Format("{0}, {1} after {2}\n{3}", int(seed), players[player], Fixed(when, 1), text));
        Director().StartAnimation(animation, nullptr);
        const double begin = Time::Game();
        bool done = false;
        // The rests add up while the Director isn't playing, and the round ends when they reach
        // 1.2 seconds. What happens just after a scene is therefore witnessed as well.
        for (double rests = 0, next = when; rests < 1.2; Frames()) {
            witness.Look();
            // A scene that is still playing after nine seconds is skipped, or a script that waits
            // for long would hold up the loop.
            if (Time::Game() > begin + 9)
                Director().Skip();
            rests += Director().IsPlaying() ? 0 : Time::Frame();
            if (Time::Game() < begin + next)
                continue;
            // Somebody who starts at 1.0 and hurries acts again at 1.2 and 1.4, the others at 1.7
            // and 2.4.
            next += player == Hurries ? 0.2 : 0.7;
            // The exchange gives false the first time and true from then on, so skip is clicked
            // once. After that this player falls through to plain taps.
            if (player == Skips && !std::exchange(done, true))
                StoryPopup::Instance->OnSkipClick();
            else if (player == GoesBack)
                Input::PressKey(Key::Escape);
            else
                Input::Tap(Vec2{640, 60});
        }
        // What a scene has left in the garden would otherwise be there when the next seed begins.
        Player::Instance.WorldState.WorldObjectStates.Clear();
    }
    witness.ExpectAsKept();
}
