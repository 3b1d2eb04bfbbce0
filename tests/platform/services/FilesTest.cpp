/*
 * Checks the game's own folder against the real file system: reading and writing, damaged or
 * blocked names, limits of the system, and who may use the folder. The tests reach it through
 * Files with relative paths and use system calls to set up what Files itself would not make, such
 * as pipes, links and low limits. Two tests fork a second process, because the folder belongs to
 * one running engine at a time. Whatever is changed for the whole process, such as a limit or the
 * open engine, matters to the rest of the test.
 */
#include "platform/Files.h"

#include "base/Clock.h"
#include "base/Error.h"
#include "platform/files/FolderLock.h"
#include "tests/platform/EngineTest.h"

#include <chrono>
#include <csignal>
#include <fcntl.h>
#include <filesystem>
#include <sys/resource.h>
#include <sys/stat.h>
#include <sys/statvfs.h>
#include <sys/wait.h>
#include <thread>

using namespace ORVO;
namespace fs = std::filesystem;

using FilesTest = EngineTest;

TEST_F(FilesTest, KeepsAndFindsWhatWasWritten) {
    Files::MakeFolder("Levels/Old");
    // The first line ends before "\r\n" as well as before "\n", so no stray "\r" is left on it.
    Files::Write("Levels/one", "first\r\nsecond");
    EXPECT_EQ(Files::FirstLine("Levels/one"), "first");
    Files::Write("Levels/one", "new\nsecond");
    Files::Append("Levels/one", "\nthird");
    EXPECT_EQ(Files::Read("Levels/one"), "new\nsecond\nthird");
    EXPECT_EQ(Files::FirstLine("Levels/one"), "new");
    EXPECT_EQ(Files::List("Levels"), (std::vector<std::string>{"Old", "one"}));

    // The age follows the engine's Clock, so a hundred seconds can pass without waiting. Writing
    // the file again sets it back to zero.
    Clock::Advance(100);
    EXPECT_NEAR(Files::AgeInSeconds("Levels/one"), 100, 0.1);
    Files::Write("Levels/one", "again");
    EXPECT_NEAR(Files::AgeInSeconds("Levels/one"), 0, 0.1);

    Files::Delete("Levels/one");
    // Deleting what is already gone is no error, while reading it is.
    Files::Delete("Levels/one");
    EXPECT_FALSE(Files::Exists("Levels/one"));
    EXPECT_THROW(Files::Read("Levels/one"), Error);
}

TEST_F(FilesTest, WhatCannotBeReadIsKeptBeside) {
    EXPECT_EQ(Files::FirstLine("language"), "");
    // A folder with something in it now has the file's name. FirstLine treats it like a missing
    // file, and the next Write moves it to "language.damaged" instead of failing or deleting it.
    Files::MakeFolder("language/in the way");
    EXPECT_EQ(Files::FirstLine("language"), "");
    Files::Write("language", "d\xff");
    // The name "language.damaged" is taken by the folder, so this one becomes "language.damaged-2"
    // and neither is lost.
    Files::SetAside("language");
    Files::Write("language", "de");
    EXPECT_EQ(Files::List("language.damaged"), std::vector<std::string>{"in the way"});
    EXPECT_EQ(Files::FirstLine("language.damaged-2"), "d\xff");
    EXPECT_EQ(Files::FirstLine("language"), "de");

    Files::MakeFolder("win/in the way");
    Files::Delete("win");
    EXPECT_FALSE(Files::Exists("win"));
    EXPECT_TRUE(Files::Exists("win.damaged/in the way"));
    Files::MakeFolder("draw");
    Files::Delete("draw");
    EXPECT_FALSE(Files::Exists("draw.damaged")) << "nothing was in it";
    mkfifo((Files::Folder() + "/pipe").c_str(), 0600);
    EXPECT_THROW(Files::Read("pipe"), Error); // rather than wait for somebody to write
    Files::Write("endless", "");
    // One byte more than 256 MiB. Only the length is set, so the test need not write that much
    // data.
    fs::resize_file(Files::Folder() + "/endless", (1 << 28) + 1);
    EXPECT_THROW(Files::Read("endless"), Error);

    // TryRead gives an empty text where Read would throw, so the error is announced to the fixture
    // beforehand.
    ExpectedErrors = 1;
    EXPECT_EQ(Assets::TryRead("texts/nobody-wrote-it"), "");
}

TEST_F(FilesTest, ALongGameKeepsNoFileOpen) {
    rlimit before;
    getrlimit(RLIMIT_NOFILE, &before);
    // The system hands out the lowest free number, so this finds where new descriptors begin. With
    // free at 7 the limit becomes 11, which leaves at most 7 to 10. Ten rounds that each left a
    // file open would run out.
    const int free = open("/dev/null", O_RDONLY);
    close(free);
    const rlimit few = {rlim_t(free) + 4, before.rlim_max};
    setrlimit(RLIMIT_NOFILE, &few);
    for (int i = 0; i < 10; ++i) {
        EXPECT_NO_THROW(Files::Append("diary", "one more day\n"));
        EXPECT_NO_THROW(Files::Write("game", "one more day"));
    }
    setrlimit(RLIMIT_NOFILE, &before);
}

// A later version has to find it, too.
TEST_F(FilesTest, TheSavedGameLiesWhereTheSystemWantsIt) {
    const EngineOptions options = Engine::Options();
    EngineOptions unsaid = options;
    // With no folder given, the engine has to choose one from the environment: XDG_DATA_HOME if it
    // is filled, otherwise .local/share under HOME.
    unsaid.DataFolder.clear();
    const std::string home = options.DataFolder;
    for (const auto& [data, folder] : {std::pair{home + "/own", home + "/own/guest-house"},
                                       {std::string(), home + "/.local/share/guest-house"}}) {
        setenv("XDG_DATA_HOME", data.c_str(), 1);
        setenv("HOME", home.c_str(), 1);
        Engine::Open(unsaid);
        EXPECT_EQ(Files::Folder(), folder);
        EXPECT_TRUE(fs::is_directory(folder));
    }
    // Back to the fixture's own folder, as the loop has left the engine open on another one.
    Engine::Open(options);
}

TEST_F(FilesTest, AFullDiskIsSaidAndTakesNothingAway) {
    Files::Write("game", "as it was");
    // Growing a file past the limit raises this signal, which would end the process. Ignored, it
    // lets the write fail with an error that can be thrown.
    std::signal(SIGXFSZ, SIG_IGN);
    rlimit before;
    getrlimit(RLIMIT_FSIZE, &before);
    // Twenty bytes leave room for the 9 of "as it was" but not for a thousand. The old text must
    // survive the failed Write, and no half-written "game." file may stay behind.
    const rlimit full = {20, before.rlim_max};
    setrlimit(RLIMIT_FSIZE, &full);
    EXPECT_THROW(Files::Write("game", std::string(1000, 'x')), Error);
    EXPECT_THROW(Files::Append("diary", std::string(1000, 'x')), Error);
    setrlimit(RLIMIT_FSIZE, &before);
    EXPECT_EQ(Files::Read("game"), "as it was");
    EXPECT_THROW(Files::Write("no such folder/game", "new"), Error);
    for (const std::string& file : Files::List("."))
        EXPECT_FALSE(file.starts_with("game.")) << file << " takes room that is needed";
}

// Before a download a player is warned of a full disk.
TEST_F(FilesTest, KnowsHowMuchMoreFits) {
    struct statvfs disk;
    ASSERT_EQ(statvfs(Files::Folder().c_str(), &disk), 0);
    // f_bavail counts the blocks open to ordinary users, in units of f_frsize; a megabyte is a
    // million bytes here.
    const double megabytes = double(disk.f_bavail) * double(disk.f_frsize) / 1e6;
    EXPECT_NEAR(Files::FreeMegabytes(), megabytes, megabytes / 2) << "others write to it, too";
}

TEST_F(FilesTest, OneGameHasTheFolderUntilItEnds) {
    EngineOptions options = Engine::Options();
    // Closed before the fork, so that the child does not start with a copy of an open engine and
    // the folder is free for it.
    Engine::Close();
    int ends[2];
    ASSERT_EQ(pipe(ends), 0);
    pid_t first = fork();
    if (first == 0) {
        Engine::Open(options);
        // Sends one byte, the zero that ends the empty string. The parent's read waits for it and
        // so tries the folder only once the child has it.
        write(ends[1], "", 1);
        for (;;)
            pause();
    }
    char running;
    ASSERT_EQ(read(ends[0], &running, 1), 1);
    EXPECT_THROW(Engine::Open(options), AlreadyOpen);

    // Who starts the game again while it ends gets the folder, and here there is only no screen.
    std::thread end([first] {
        std::this_thread::sleep_for(std::chrono::milliseconds(100));
        // SIGKILL leaves the child no chance to tidy up, so its hold on the folder must end with
        // the process itself.
        kill(first, SIGKILL);
    });
    EngineOptions again = options;
    again.Headless = false;
    setenv("SDL_VIDEODRIVER", "x11,offscreen", 1);
    setenv("DISPLAY", ":no-such-screen", 1);
    // NoWindow instead of AlreadyOpen shows that this call waited for the folder and got it, and
    // failed only later at the screen.
    EXPECT_THROW(Engine::Open(again), NoWindow);
    end.join();
    waitpid(first, nullptr, 0);
    // The failed start must have let go of the folder again, or this one would throw.
    EXPECT_NO_THROW(Engine::Open(options));
}

TEST_F(FilesTest, WhoComesSecondHearsThatTheWindowHasCome) {
    EngineOptions options = Engine::Options();
    Files::Write("show-window", ""); // somebody asked for it before, and has gone
    Engine::Close();
    int ends[2];
    ASSERT_EQ(pipe(ends), 0);
    pid_t second = fork();
    if (second == 0) {
        char running;
        // Waits until the parent has opened the engine; otherwise the child could get the folder
        // first.
        read(ends[0], &running, 1);
        options.Headless = false;
        try {
            Engine::Open(options);
        } catch (const AlreadyOpen& other) {
            // The exit code carries the answer: 0 if the window was shown, 1 if not, 2 for any
            // other outcome. _exit skips the clean-up inherited from the parent.
            _exit(other.WindowShown ? 0 : 1);
        } catch (...) {
        }
        _exit(2);
    }
    Engine::Open(options);
    // The old request from before the start must not count as a call.
    EXPECT_FALSE(FolderLock::IsCalled());
    write(ends[1], "", 1);
    // Gives the child at least ten seconds to call, then goes on, so a missing call fails the test
    // instead of hanging it.
    for (int i = 0; i < 10000 && !FolderLock::IsCalled(); ++i)
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    FolderLock::AnswerCall();
    EXPECT_FALSE(FolderLock::IsCalled());
    // Starts at -1 so that a failed waitpid cannot pass for an exit with 0.
    int result = -1;
    waitpid(second, &result, 0);
    EXPECT_EQ(result, 0);
}

TEST_F(FilesTest, OnlyTheUserCanReadThem) {
    Files::Write("secret", "x");
    Files::Append("log", "x");
    Files::MakeFolder("folder");
    for (const char* name : {"secret", "log", "folder"}) {
        struct stat facts;
        ASSERT_EQ(stat((Files::Folder() + "/" + name).c_str(), &facts), 0);
        // 077 picks out the rights of the group and of others: 0600 leaves 0, while 0640 would
        // leave 040.
        EXPECT_EQ(facts.st_mode & 077, 0u) << name;
    }
}

TEST_F(FilesTest, NothingLeadsOutOfTheFolder) {
    fs::path outside = fs::path(Files::Folder()) / ".." / "outside-of-the-game";
    fs::create_directories(outside);
    fs::create_directory_symlink(outside, Files::Folder() + "/link");
    fs::create_symlink(outside / "new", Files::Folder() + "/dangling");
    // Climbing out, absolute paths and links are all refused, also where the climb hides behind a
    // folder, as in "a/../../x". Exists answers false instead of throwing.
    for (const char* path : {"../x", "a/../../x", "/etc/passwd", "..", "link/x", "link"}) {
        EXPECT_THROW(Files::Write(path, "x"), Error) << path;
        EXPECT_THROW(Files::Read(path), Error) << path;
        EXPECT_THROW(Files::Append(path, "x"), Error) << path;
        EXPECT_THROW(Files::Delete(path), Error) << path;
        EXPECT_THROW(Files::MakeFolder(path), Error) << path;
        EXPECT_FALSE(Files::Exists(path)) << path;
    }
    // Following this link would create "new" outside. Append refuses, whereas Write puts a file
    // where the link was, so the outer folder stays empty.
    EXPECT_THROW(Files::Append("dangling", "x"), Error);
    Files::Write("dangling", "x"); // takes the link's place
    EXPECT_TRUE(fs::is_empty(outside));
    fs::remove_all(outside);

    EXPECT_THROW(Assets::Read("../CMakeCache.txt"), Error);
    EXPECT_THROW(Assets::Read("/etc/passwd"), Error);
}
