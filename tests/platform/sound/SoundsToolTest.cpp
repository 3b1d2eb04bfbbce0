/*
 * Runs the sounds tool as a program of its own on small scores and checks what it complains about
 * and what it writes. Play() puts the score beside the rules and instruments that the constructor
 * wrote, runs the tool and returns its complaints; files under out can be read only after that.
 */
#include "tests/platform/ToolTest.h"

#include "base/Text.h"

using namespace ORVO;

// On one sound.
class SoundsTool : public ToolTest {
protected:
    SoundsTool() {
        Write("rules.txt", "test/gong  notes any\n"
                           "test/air   loudest -30\n"
                           "*          level -36..-10  phone 4  notes F G A C D\n"
                           "test/song  parts 2\n");
        Write("instruments.txt", "instrument bell\n  sine 1 decay .4\n"
                                 "instrument rumble\n  sine fixed 70 sustain 1\n"
                                 "instrument wind\n  noise band 900 attack .5 sustain 1 release 2\n");
    }
    // What it says: nothing when all is well.
    std::string Play(const std::string& score) {
        Write("test.txt", score);
        std::string command = Format("cd \"{0}\" && \"{1}\" out instruments.txt rules.txt test.txt 2> said",
                                     folder.string(), SOUNDS_TOOL);
        bool ended = std::system(command.c_str()) == 0;
        std::string said = Read("said");
        // The exit code and the words must agree: success is silent, and a failure says why.
        EXPECT_EQ(ended, said.empty());
        return said;
    }
};

TEST_F(SoundsTool, NamesWhatIsOutOfOrder) {
    const struct {
        const char *Score, *Said;
    } cases[] = {
        {"sound hit\n  level -20\n  bell: F5:.2 A5\n", ""},
        {"sound hit\n  level -20\n  bell: H5\n", "test.txt:3: \"H5\" is no note"},
        {"sound hit\n  level -20\n  bell: -:2\n", "test.txt:1: hit plays nothing"},
        {"\nsound hit\n  level -5\n  bell: F5\n",
         "test.txt:2: test/hit has level -5, but here it is -36 to -10 (rules.txt:3)"},
        {"sound hit\n  level -20\n  bell: F5\nsound hit-2 like hit up 1\n",
         "test.txt:4: test/hit-2 plays Gb"},
        {"sound gong\n  level -20\n  bell: Gb5\n", ""},
        {"sound quake\n  level -20\n  rumble: x:1\n", "test.txt:1: test/quake loses"},
        {"sound tick\n  level -10\n  cut .02\n  bell: F5\n", "test.txt:1: test/tick can't be as loud"},
        {"sound air\n  level -28\n  loop\n  wind: x:4\n", "test.txt:1: test/air has a moment of"},
        {"sound air\n  level -34\n  loop\n  wind: x:4\n", ""},
        {"sound song\n  bar 2\n  phrase tune: F5 G5 | A5 E5 |\n  bell: F4:4 |\n  bell: tune\n",
         "test.txt:3: test/song plays E in bar 2"},
        {"sound song\n  loop\n  order verse pause\n  part verse\n  bell: ( F5:.2 )x9\n"
         "  part pause\n  bell -9: ( F5:.2 )x9\n",
         "test.txt:1: test/song is 9.0 dB louder in its part \"verse\" than in \"pause\""},
        {"sound song\n  bell: tune\n", "test.txt:2: \"tune\" is no note"},
    };
    for (const auto& [score, said] : cases) {
        // Only the beginning has to match, but where nothing is expected a single word fails.
        // Names get "test/" from test.txt, and the rules go by that: Gb passes for test/gong with
        // its "notes any" and is refused for test/hit-2.
        const std::string is = Play(score);
        EXPECT_TRUE(*said ? is.starts_with(said) : is.empty()) << score << is;
    }
}

TEST_F(SoundsTool, PlaysAPhraseLikeItsNotes) {
    // Both versions are written to the same file, so its bytes are read before the next run, and
    // they must be equal to the last one.
    auto render = [&](const std::string& notes) {
        EXPECT_EQ(Play("sound song\n  phrase tune: C5:.5 D5\n  phrase chords: F4+C5:2 G4+D5:1\n" + notes),
                  "");
        return Read("out/test/song.ogg");
    };
    for (const auto& [phrase, notes] : {
             // A length holds until the next one, so tune is two notes of .5. In the second pair
             // the numbers pick notes of the chord, and 3 goes past its two notes to the lowest an
             // octave up: F4+C5:2 has room for four steps, F4 C5 F5 F4, and G4+D5:1 begins the
             // pattern anew with G4 D5.
             std::pair("  bell: tune F5 ( tune up -12 )x2 F5\n",
                       "  bell: C5:.5 D5 F5:1 C4:.5 D4 C4 D4 F5:1\n"),
             {"  bell: chords broken 1:.5 2 3\n", "  bell: F4:.5 C5 F5 F4 G4 D5\n"},
             {"  bell: ( chords broken -:.5 1+2 )x2 C5\n", "  bell: ( -:.5 F4+C5 - F4+C5 - G4+D5 )x2 C5:1\n"},
         })
        EXPECT_EQ(render(phrase), render(notes)) << phrase;
}

TEST_F(SoundsTool, TellsWhatLoopsAndWhatHasAMelody) {
    EXPECT_EQ(Play("sound air\n  level -34\n  loop\n  wind: x:4\n"
                   "sound hit\n  level -20\n  cut .1\n  bell: F5\n"),
              "");
    // A single F5 is enough to be a melody, and its length is what cut leaves of it.
    EXPECT_EQ(Read("out/test.list"), "test/air 4.0000 loops\ntest/hit 0.1000 melody\n");
}
