#include "base/Clock.h"
#include "base/Text.h"
#include "platform/Engine.h"
#include "platform/Files.h"
#include "platform/scene/Loop.h"

#include <cstdio>
#include <deque>
#include <filesystem>
#include <mutex>

namespace ORVO {

namespace {

struct Line {
    std::string Text;
    double Time;
};

std::mutex fileLock; // workers write too
std::deque<Line> recent;
bool terminal = false;
bool toFile = false;
int errors = 0;

constexpr std::size_t MostKept = 500;
constexpr const char* FileName = "log.txt";

// One line, whatever somebody outside has written into it, and nothing that moves a terminal's cursor.
std::string OneLine(std::string text) {
    for (char& c : text)
        if (static_cast<unsigned char>(c) < ' ' || c == 127)
            c = ' ';
    return text;
}

void AddLine(const std::string& given, bool error) {
    const std::string text = OneLine(given);
    std::lock_guard hold(fileLock);
    errors += error;
    double now = Clock::SinceStart();
    for (auto line = recent.rbegin(); line != recent.rend() && line->Time > now - 1; ++line)
        if (line->Text == text)
            return;
    recent.push_back({text, now});
    if (recent.size() > MostKept)
        recent.pop_front();
    if (terminal)
        std::fprintf(stderr, "%s\n", text.c_str());
    if (toFile)
        try {
            Files::Append(FileName, Fixed(now, 2) + " " + text + "\n");
        } catch (const std::exception&) { // a full disk is no reason to stop, and may have room again
        }
}

}

// The file tells of the last run, and another one of the run before: whoever asks for the log of a crash has
// often started the game again.
void Loop::StartLog() {
    std::lock_guard hold(fileLock);
    try {
        const std::filesystem::path folder = Files::Folder();
        std::error_code isFirst;
        std::filesystem::rename(folder / FileName, folder / "log-before.txt", isFirst);
        Files::Delete(FileName);
        toFile = true;
    } catch (const std::exception&) {
        toFile = false;
    }
}

void Loop::EndLog() {
    std::lock_guard hold(fileLock);
    toFile = false;
}

void Log::Write(const std::string& line) { AddLine(line, false); }
void Log::Error(const std::string& line) { AddLine("Error: " + line, true); }

int Log::Errors() {
    std::lock_guard hold(fileLock);
    return errors;
}

std::vector<std::string> Log::Recent() {
    std::lock_guard hold(fileLock);
    std::vector<std::string> lines;
    for (const Line& line : recent)
        lines.push_back(line.Text);
    return lines;
}

void Log::ToTerminal(bool on) {
    std::lock_guard hold(fileLock);
    terminal = on;
}

void ReportError(const std::string& where) {
    try {
        throw;
    } catch (const std::exception& error) {
        Log::Error(where + ": " + error.what());
    } catch (...) {
        Log::Error(where + ": something that is no exception was thrown");
    }
}

}
