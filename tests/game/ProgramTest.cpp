/*
 * Starts the built game as a program of its own, with options as from a terminal, and judges it by
 * its exit code, its output and the files that it leaves. Each run goes through a shell that
 * writes all output to one file, and the answer puts the exit code before that text, as in "0:
 * ...". One way of starting clears the data folder first, the other goes on with what the last run
 * has saved, so the order of runs within a test matters. Files that must outlive a fresh start lie
 * beside the data folder and not in it.
 */
#include "tests/KeptText.h"
#include "tests/platform/ToolTest.h"

#include "backend/Database.h"
#include "platform/Drawing.h"

#include <algorithm>
#include <csignal>
#include <cstdio>
#include <fcntl.h>
#include <sys/file.h>
#include <sys/wait.h>

using namespace ORVO;

namespace {

// The game as it is started from a terminal.
class ProgramTest : public ToolTest {
protected:
    // How it ended, and what it said.
    std::string Run(const std::string& options) {
        // The language is set so that the messages can be compared word by word. No X display has
        // this name, so a run that isn't headless can't get a window on the developer's screen.
        // Errors go to the same file as the ordinary output.
        const std::string command =
            Format("LANG=en LP_NUM_THREADS=2 DISPLAY=:none SDL_VIDEODRIVER=x11,offscreen "
                   "\"{0}\" {1} > \"{2}/said\" 2>&1",
                   game, options, folder.string());
        // The status packs several things together. A program that was ended by a signal has no
        // exit code and gives "-1: ", which no test takes for success.
        const int status = std::system(command.c_str());
        return Format("{0}: {1}", WIFEXITED(status) ? WEXITSTATUS(status) : -1, Read("said"));
    }
    // Without a window, from a first start on.
    std::string Play(const std::string& options) {
        // The saved game, the log and the device's id go with it. Whatever a test has put directly
        // into the outer folder stays.
        std::filesystem::remove_all(folder / "data");
        return PlayOn(options);
    }
    std::string PlayOn(const std::string& options) {
        return Run(Format("--headless --data \"{0}/data\" {1}", folder.string(), options));
    }
    // Of the log, with their times.
    std::vector<std::string> Lines(const char* about) {
        // Only lines that contain the given text are kept, in the order of the log.
        std::vector<std::string> lines = Split(Read("data/log.txt"), '\n');
        std::erase_if(lines, [&](const std::string& line) { return line.find(about) == line.npos; });
        return lines;
    }

    // Not a constant, as one test replaces it with a copy that has assets of its own.
    std::string game = GAME;
};

}

// Only the first line of each answer is kept, together with the exit code before it. The list of
// options that follows may grow without changing the kept text, but it has to name "--headless"
// each time.
TEST_F(ProgramTest, SaysWhatIsWrongWithAnOption) {
    std::string text;
    for (const char* options : {"--nonsense", "--data", "--best 101", "--seconds 0", "--size 640x99",
                                "--notch -1", "--shots x --strip 4 3"}) {
        const std::string said = Run(options);
        text += Format("{0} -> {1}\n", options, said.substr(0, said.find('\n')));
        EXPECT_NE(said.find("--headless"), said.npos) << "all options are named: " << said;
    }
    CompareWithKept("kept", text);
}

TEST_F(ProgramTest, NamesALevelThatItCantRead) {
    // This is proper JSON, but the layout is a number. The message has to name the file, or nobody
    // would know which one to look at.
    std::ofstream(folder / "mine.json") << "{\"Layout\": 7}";
    const std::string said = Play(Format("--level \"{0}/mine.json\"", folder.string()));
    EXPECT_TRUE(said.starts_with("1: ")) << said;
    EXPECT_NE(said.find("mine.json: "), said.npos) << said;
}

// To whoever looks at the screen, and to the script that has started it.
TEST_F(ProgramTest, SaysWhyItCantStart) {
    // The steps build on each other: each run finds the folder as the one before has left it, so
    // they can't be put in another order.
    const std::string data = folder / "data";
    EXPECT_EQ(Run(Format("--seconds 0.1 --data \"{0}\"", data)),
              "1: The game can't find a screen to open its window on.\n");

    // The test plays the part of a game that is already open, by holding the lock on the data
    // folder. Opening it works only because the run before has made the folder. The descriptor is
    // closed in programs that are started from here, so that closing it below really gives the
    // lock back.
    const int other = open(data.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    ASSERT_EQ(flock(other, LOCK_EX), 0);
    // The folder must not be cleared here, as the lock belongs to this very folder. A second start
    // gives up, but leaves its link for the first one.
    EXPECT_EQ(PlayOn("--seconds 0.1 --link a://b?frpid=7"),
              "1: The game is already open, with the same saved game.\n");
    EXPECT_EQ(Read("data/opened-by"), "a://b?frpid=7") << "the open one takes it";
    close(other);

    // Now that the lock is gone, a few seconds of play give the folder a saved game and a device
    // id.
    EXPECT_TRUE(PlayOn("--auto --seconds 6").starts_with("0: "));
    const std::string device = Read("data/device-id");
    // Only the id is lost, the saved game is still there. The next start has to find the same id
    // again and write it back.
    std::filesystem::remove(folder / "data/device-id");
    EXPECT_TRUE(PlayOn("--seconds 0.1").starts_with("0: "));
    EXPECT_EQ(Read("data/device-id"), device) << "or the house would be lost";
    for (const auto& file : std::filesystem::directory_iterator(data))
        if (file.path().filename().string().starts_with("backend."))
            std::filesystem::remove(file);
    // Without its database the game begins anew. That is no failure, so the exit code is 0, but
    // the player is told of it.
    const std::string anew = PlayOn("--seconds 0.1");
    EXPECT_TRUE(anew.starts_with("0: The saved game")) << anew;

    // The version is far above any that the game knows. The database object lives only for this
    // line, so the file is closed again before the program opens it.
    Database(data + "/backend.db").Run("PRAGMA user_version = 1000");
    EXPECT_EQ(PlayOn("--seconds 0.1"), "1: The saved game was made by a newer version of the game.\n");
    // The wanted folder lies below an ordinary file, so it can't be made whatever rights the user
    // has.
    EXPECT_EQ(Run(Format("--headless --data \"{0}/backend.db/below\"", data)),
              "1: The saved game can't be written. Its folder may be read-only.\n");
}

TEST_F(ProgramTest, TakesTheLeastAndTheMostOfEachOption) {
    // These are the limits themselves, and they are accepted. One step beyond them, "--best 101"
    // and "--notch -1" are refused in the test above.
    for (const char* options :
         {"--best 0 --notch 0 --size 200x200 --seconds 0.1", "--best 100 --size 200x8000 --seconds 0.1"}) {
        const std::string said = Play(options);
        EXPECT_TRUE(said.starts_with("0: ")) << options << "\n" << said;
    }
}

TEST_F(ProgramTest, PlaysAlikeWithTheSameSeed) {
    // Plays one level from a fresh start and gives the first line about a win, from its first
    // space on. That cuts off the time in front, which may differ between two runs alike. A level
    // that wasn't won gives an empty text.
    auto play = [this](int seed, const char* how = "--best 100") {
        Play(Format("--level assets/levels/elements/Boosters.json --auto --seconds 60 --seed {0} {1}", seed,
                    how));
        const std::vector<std::string> won = Lines("Won after");
        return won.empty() ? "" : won[0].substr(won[0].find(' '));
    };
    const std::string first = play(3);
    // Two games that were both lost would be equal, too, and prove nothing.
    EXPECT_NE(first, "");
    EXPECT_EQ(play(3), first);
    EXPECT_NE(play(3, "--best 0"), first) << "any move is as good as another";
    // Two seeds may happen to need the same number of moves, so it is enough when one of three
    // differs.
    EXPECT_TRUE(play(4) != first || play(5) != first || play(6) != first) << first;
}

// Through lessons, tasks, questions and levels; and it says how an ordinary person would have fared.
TEST_F(ProgramTest, GetsOnByItself) {
    const std::string said = Play("--seed 3 --best 99 --seconds 450");
    int exit = -1, levels = 0, tasks = 0, next = 0, hours = 0, minutes = 0;
    // All six numbers must be found, the first of them being the exit code that was put before the
    // output. If the wording changes, this fails before any number is used.
    ASSERT_EQ(
        std::sscanf(said.c_str(),
                    "%d: Levels won: %d. Tasks done: %d. Next is level %d.\nThe last was won after %d:%d",
                    &exit, &levels, &tasks, &next, &hours, &minutes),
        6)
        << said;
    EXPECT_EQ(exit, 0);
    EXPECT_NE(said.find(Format("Errors: 0. Log: {0}/data/log.txt\n", folder.string())), said.npos) << said;
    EXPECT_GE(levels, 3) << said;
    EXPECT_GE(tasks, 3) << said;
    EXPECT_EQ(next, levels + 1);
    // The time runs from the first win to the last, so four wins have three stretches between
    // them: 9 minutes, give or take 4.
    EXPECT_NEAR(hours * 60 + minutes, 3 * (levels - 1), levels) << "a level takes three minutes";
    // The coins stand first so that pairs are compared by them. With (300, 4), (500, 1) and (300,
    // 2) the smallest is (300, 2): among equal purses the earliest level wins, and the report has
    // to name the same one.
    std::vector<std::pair<int, int>> purses; // and after which level
    for (const std::string& line : Lines(": won at ")) {
        int level = 0, coins = 0;
        // What is marked with a star is read but not counted, so only the level and the coins make
        // up the 2.
        EXPECT_EQ(
            std::sscanf(line.c_str(), "%*f Level %d: won at %*d:%*d, try %*d, %d coins", &level, &coins), 2)
            << line;
        purses.emplace_back(coins, level);
    }
    ASSERT_EQ(int(purses.size()), levels);
    const auto [fewest, poorest] = *std::min_element(purses.begin(), purses.end());
    EXPECT_NE(said.find(Format("the fewest {0} (level {1})", fewest, poorest)), said.npos) << said;
    // Both begin below zero, so that numbers which can't be read fail the checks below.
    float dialogs = -1;
    int most = -1;
    const std::size_t between = said.find("between two wins: ");
    ASSERT_NE(between, said.npos) << said;
    std::sscanf(said.c_str() + between, "between two wins: %f on average, at most %d", &dialogs, &most);
    EXPECT_GE(dialogs, 0) << said;
    EXPECT_GE(float(most), dialogs) << said;
    // An average can't be above the highest value, and one of them is zero only when the other is.
    EXPECT_EQ(most > 0, dialogs > 0) << said;
    // The saved game goes on, but the report counts from this start, and five seconds are too
    // short for a win.
    const std::string later = PlayOn("--auto --seconds 5");
    EXPECT_TRUE(later.starts_with("0: Levels won: 0. Tasks done: 0.")) << "since this start: " << later;
}

TEST_F(ProgramTest, OpensWhatIsAskedFor) {
    const std::string password = "with the password";
    // A fresh start has no password yet, so the first visit to the editor tells one. The second
    // visit keeps the data and must not tell it again, unless a new one is asked for.
    EXPECT_NE(Play("--editor --seconds 1").find(password), std::string::npos);
    EXPECT_EQ(Lines("Not logged in yet").size(), 1u) << Read("data/log.txt");
    EXPECT_EQ(PlayOn("--editor --seconds 1").find(password), std::string::npos) << "it is known";
    EXPECT_NE(PlayOn("--new-password --seconds 1").find(password), std::string::npos);
    EXPECT_EQ(Play("--scene Benchmark --seconds 1").substr(0, 2), "0:");
    EXPECT_NE(Play("--developer --seconds 1").find(password), std::string::npos) << "its menu leads there";
    // This folder lies beside the data, so the fresh start below doesn't remove it. The file comes
    // from the package "scenes" but is stored under its own name alone.
    std::filesystem::create_directories(folder / "server/scenes");
    Write("server/scenes/new", "what the server has");
    Play(Format("--auto --seconds 15 --content \"{0}/server\"", folder.string()));
    EXPECT_EQ(Read("data/content/new"), "what the server has");
}

// A script that has started it reads along.
TEST_F(ProgramTest, TellsTheFirstPasswordWhileItRuns) {
    // The shell prints its own number and is then replaced by the timeout, which keeps that
    // number. So the signal below reaches the timeout, and that passes it on to the game. If the
    // game never says anything, it is killed after 20 seconds and the test doesn't hang.
    FILE* said =
        popen(Format("echo $$; exec timeout -s KILL 20 \"{0}\" --headless --editor --data \"{1}/data\"", game,
                     folder.string())
                  .c_str(),
              "r");
    ASSERT_NE(said, nullptr);
    int running = 0;
    char line[200] = "";
    // The space after the number also takes the line break, so the next line read is the game's
    // first. It arrives only if the game doesn't hold its output back until it ends.
    ASSERT_EQ(std::fscanf(said, "%d ", &running), 1);
    EXPECT_NE(std::fgets(line, sizeof line, said), nullptr);
    EXPECT_NE(std::string(line).find("with the password"), std::string::npos) << line;
    kill(running, SIGTERM);
    pclose(said);
}

// Whoever has mistyped a line finds out why nothing has changed.
TEST_F(ProgramTest, LogsTheMistakesInWhatDesignersWrite) {
    namespace fs = std::filesystem;
    // The game gets an assets folder of its own. What is a link beside the built game is copied,
    // as it is about to be spoilt; the rest is only linked, which saves time and room.
    const fs::path assets = folder / "assets";
    fs::create_directory(assets);
    for (const auto& part : fs::directory_iterator(fs::path(GAME).parent_path() / "assets"))
        if (const fs::path own = assets / part.path().filename(); part.is_symlink()) // what they edit
            fs::copy(fs::canonical(part), own, fs::copy_options::recursive);
        else
            fs::create_directory_symlink(part, own);
    game = folder / "game"; // it looks for them beside itself
    fs::copy_file(GAME, game);

    const auto files = {"data/values.txt",     "effects/particles.txt", "story/book.txt",
                        "story/chapter-1.txt", "story/figures.txt",     "story/gestures.txt",
                        "world/garden.txt",    "world/rewards.txt"};
    // The line break in front keeps the nonsense on a line of its own, even when the file doesn't
    // end with one.
    for (const char* file : files)
        std::ofstream(assets / file, std::ios::app) << "\nnonsense\n";
    // The game still runs to its end, but mistakes in its files make the exit code 1. Each file
    // has to be named exactly once: one bad line must neither hide the others nor be told twice.
    const std::string said = Play("--scene \"World Environment\" --seconds 0.1");
    EXPECT_TRUE(said.starts_with("1: ")) << said;
    for (const char* file : files)
        EXPECT_EQ(Lines(Format("Error: {0}:", file).c_str()).size(), 1u) << file;
    // A file that isn't there at all has to be named as well.
    fs::remove(assets / "effects/particles.txt");
    EXPECT_NE(PlayOn("--scene Benchmark --seconds 0.1").find("effects/particles.txt"), std::string::npos)
        << "or nobody would know why the garden is empty";
}

TEST_F(ProgramTest, TakesPicturesOfTheWantedShape) {
    // The same options serve both runs, so that only the notch differs between their pictures.
    const std::string options = Format("--level assets/levels/elements/Boosters.json --size 400x220 --seed 3 "
                                       "--shots \"{0}/shots\" --strip 2 2.1 ", // and there it ends
                                       folder.string());
    const std::string said = Play(options);
    EXPECT_NE(said.find("Pictures: "), said.npos) << said;
    std::vector<std::string> names;
    for (const auto& file : std::filesystem::directory_iterator(folder / "shots")) {
        names.push_back(file.path().filename().string());
        const PixelImage picture = ReadPng(Read("shots/" + names.back()));
        if (names.back().find("trip") == std::string::npos) {
            EXPECT_EQ(Format("{0}x{1}", picture.Width, picture.Height), "400x220") << names.back();
        } else { // three moments side by side, with much room below
            // The pixel lies an eighth down and at five sixths of the width, which is the middle
            // of the third moment. In a picture of 1200 by 440 that is row 55 and column 1000, so
            // pixel 67000 and byte 201000, as each pixel has three. It has to differ from the
            // bottom right corner, or the last moment would be missing.
            const int inTheLast = picture.Height / 8 * picture.Width + picture.Width * 5 / 6;
            EXPECT_NE(picture.Pixels.at(std::size_t(3 * inTheLast)), picture.Pixels.back());
        }
    }
    EXPECT_GE(names.size(), 2u) << Join(names, " ");
    // A folder lists its files in no certain order. Sorted, the last name is always the same one.
    std::ranges::sort(names);
    // Read before the second run, which writes its pictures to the same folder.
    const std::string whole = Read("shots/" + names.back());
    Play(options + "--notch 80");
    EXPECT_FALSE(Read("shots/" + names.back()) == whole) << "what is pressed makes room for the camera";
}
