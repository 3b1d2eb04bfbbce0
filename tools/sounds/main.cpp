// Renders the sounds of one file: sounds [--report] FOLDER INSTRUMENTS.txt SCORE.txt
// For "board.txt" it writes FOLDER/board/<sound>.wav, and FOLDER/board.list with a name and the seconds
// a line. `--report` prints what can be measured, for those who write sounds and want them to match.

#include "base/Error.h"
#include "base/Text.h"
#include "tools/sounds/Filters.h"
#include "tools/sounds/Synth.h"

#include <cstdint>
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <future>
#include <iostream>

using namespace ORVO;
namespace fs = std::filesystem;

static void Write(const fs::path& path, const Samples& samples) {
    bool stereo = samples.Left != samples.Right;
    std::string bytes;
    auto number = [&](std::uint32_t value, int size) {
        for (int i = 0; i < size; ++i)
            bytes += char(value >> (8 * i));
    };
    std::uint32_t channels = stereo ? 2 : 1, length = std::uint32_t(samples.Count()) * channels * 2;
    bytes += "RIFF";
    number(36 + length, 4);
    bytes += "WAVEfmt ";
    number(16, 4);
    number(1, 2);
    number(channels, 2);
    number(Rate, 4);
    number(Rate * channels * 2, 4);
    number(channels * 2, 2);
    number(16, 2);
    bytes += "data";
    number(length, 4);
    for (std::size_t i = 0; i < samples.Count(); ++i) {
        number(std::uint32_t(std::lround(samples.Left[i] * 32767)), 2);
        if (stereo)
            number(std::uint32_t(std::lround(samples.Right[i] * 32767)), 2);
    }
    std::ofstream(path, std::ios::binary) << bytes;
}

static void Report(const std::string& name, const Samples& samples) {
    double peak = 0, change = 0, power = 0;
    for (std::size_t i = 1; i < samples.Count(); ++i) {
        peak = std::max<double>(peak, std::abs(samples.Left[i]));
        change += std::pow(samples.Left[i] - samples.Left[i - 1], 2);
        power += std::pow(samples.Left[i], 2);
    }
    // The mean frequency: how bright it is.
    double hz = 2 * std::asin(std::min(1.0, std::sqrt(change / power) / 2)) / Turn * Rate;
    std::printf("%-28s %6.2f s  peak %5.1f dB  loudness %5.1f dB  about %5.0f Hz  ends %.4f %.4f\n",
                name.c_str(), double(samples.Count()) / Rate, 20 * std::log10(peak), Loudness(samples), hz,
                samples.Left.front(), samples.Left.back());
}

int main(int count, char** arguments) try {
    std::vector<std::string> words(arguments + 1, arguments + count);
    bool report = !words.empty() && words[0] == "--report";
    if (report)
        words.erase(words.begin());
    if (words.size() != 3)
        throw Error("usage: sounds [--report] FOLDER INSTRUMENTS.txt SCORE.txt");
    Instruments instruments;
    ReadScore(words[1], instruments);
    std::string area = fs::path(words[2]).stem();
    fs::remove_all(fs::path(words[0]) / area);
    fs::create_directories(fs::path(words[0]) / area);
    std::vector<Sound> sounds = ReadScore(words[2], instruments);
    std::vector<std::future<Samples>> rendered;
    for (const Sound& sound : sounds)
        rendered.push_back(std::async(std::launch::async, [&] { return Render(sound, instruments); }));
    std::string list;
    for (std::size_t i = 0; i < sounds.size(); ++i) {
        const Sound& sound = sounds[i];
        Samples samples = rendered[i].get();
        Write(fs::path(words[0]) / area / (sound.Name + ".wav"), samples);
        list += area + "/" + sound.Name + " " + Fixed(double(samples.Count()) / Rate, 4) + "\n";
        if (report)
            Report(sound.Name, samples);
    }
    std::ofstream(fs::path(words[0]) / (area + ".list")) << list;
    return 0;
} catch (const std::exception& error) {
    std::cerr << error.what() << "\n";
    return 1;
}
