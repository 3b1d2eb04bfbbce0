// Renders the sounds of one file: sounds [--report] FOLDER INSTRUMENTS.txt RULES.txt SCORE.txt
// For "board.txt" it writes FOLDER/board/<sound>.ogg, and FOLDER/board.list with a name and the seconds
// a line, and whether it "loops" and has a "melody". What breaks a rule is named, and ends it with status 1.
// `--report` prints what can be measured, for those who write sounds and want them to match.

#include "base/Error.h"
#include "base/Text.h"
#include "tools/sounds/Loudness.h"

#include <cstdint>
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <future>
#include <iostream>
#include <vorbis/vorbisenc.h>

using namespace ORVO;
namespace fs = std::filesystem;

// In Ogg Vorbis: a tenth of the size, and no ear hears it. Music and air lie below all else, and are packed
// tighter.
static void Write(const fs::path& path, const Samples& samples) {
    // Two identical sides are packed as one channel. Long means more than 20 seconds, and gets the
    // lower quality.
    const bool stereo = samples.Left != samples.Right, isLong = samples.Count() > 20 * std::size_t(Rate);
    vorbis_info info;
    vorbis_info_init(&info);
    if (vorbis_encode_init_vbr(&info, stereo ? 2 : 1, Rate, isLong ? 0.15f : 0.4f) != 0)
        throw Error("The sounds can't be packed");
    vorbis_comment comment;
    vorbis_comment_init(&comment);
    vorbis_dsp_state encoder;
    vorbis_analysis_init(&encoder, &info);
    vorbis_block block;
    vorbis_block_init(&encoder, &block);
    ogg_stream_state stream;
    ogg_stream_init(&stream, 1);

    std::ofstream file(path, std::ios::binary);
    auto write = [&](const ogg_page& page) {
        file.write(reinterpret_cast<char*>(page.header), page.header_len);
        file.write(reinterpret_cast<char*>(page.body), page.body_len);
    };
    ogg_packet packet, comments, books;
    ogg_page page;
    // Vorbis wants its three headers first and the sound on a fresh page, so they are flushed
    // before any samples go in.
    vorbis_analysis_headerout(&encoder, &comment, &packet, &comments, &books);
    for (ogg_packet* header : {&packet, &comments, &books})
        ogg_stream_packetin(&stream, header);
    while (ogg_stream_flush(&stream, &page))
        write(page);

    constexpr std::size_t Part = 4096;
    // The encoder has to be told of the end once, with a count of 0. 8192 samples take passes of
    // 4096, 4096 and 0; 10000 take 4096, 4096 and 1808, and the short one sends the 0 itself.
    for (std::size_t first = 0; first <= samples.Count(); first += Part) {
        std::size_t count = std::min(Part, samples.Count() - first); // 0 says that it was the last
        float** room = vorbis_analysis_buffer(&encoder, int(Part));
        for (std::size_t i = 0; i < count; ++i) {
            room[0][i] = float(samples.Left[first + i]);
            if (stereo)
                room[1][i] = float(samples.Right[first + i]);
        }
        vorbis_analysis_wrote(&encoder, int(count));
        if (count > 0 && count < Part)
            vorbis_analysis_wrote(&encoder, 0);
        // Each piece may complete several blocks, a block several packets and those several pages,
        // so all are drained before the next piece.
        while (vorbis_analysis_blockout(&encoder, &block) == 1) {
            vorbis_analysis(&block, nullptr);
            vorbis_bitrate_addblock(&block);
            while (vorbis_bitrate_flushpacket(&encoder, &packet)) {
                ogg_stream_packetin(&stream, &packet);
                while (ogg_stream_pageout(&stream, &page))
                    write(page);
            }
        }
    }
    // Writes what is left in a page that never filled up.
    while (ogg_stream_flush(&stream, &page))
        write(page);
    // The encoder still refers to info, so that is cleared last.
    ogg_stream_clear(&stream);
    vorbis_block_clear(&block);
    vorbis_dsp_clear(&encoder);
    vorbis_comment_clear(&comment);
    vorbis_info_clear(&info);
    // Also catches a file that couldn't be opened, since the stream then stays failed through all
    // the writing.
    if (!file.flush())
        throw Error(path.string() + ": can't be written");
}

static void Report(const Sound& sound, const Samples& samples, const Heard& heard) {
    std::printf("%-28s %6.2f s  level %5.1f  by phone %5.1f  loudest %5.1f  peak %5.1f dB%s\n",
                sound.Name.c_str(), double(samples.Count()) / Rate, heard.Level, heard.ByPhone, heard.Loudest,
                heard.Peak, heard.Joins ? "" : "  CLICKS");
    // Single parts are listed only when there is more than one. They are named by their place in
    // Order, so both have to run in step.
    for (std::size_t i = 0; heard.Parts.size() > 1 && i < heard.Parts.size(); ++i)
        std::printf("  %-35s level %5.1f\n", sound.Order[i].c_str(), heard.Parts[i]);
}

int main(int count, char** arguments) try {
    std::vector<std::string> words(arguments + 1, arguments + count);
    bool report = !words.empty() && words[0] == "--report";
    if (report)
        words.erase(words.begin());
    if (words.size() != 4)
        throw Error("usage: sounds [--report] FOLDER INSTRUMENTS.txt RULES.txt SCORE.txt");
    // Instruments are read before the score, which can add its own. Both have to be complete
    // before rendering starts, as the threads read them without a lock.
    Instruments instruments;
    ReadScore(words[1], instruments);
    const Rules rules(words[2]);
    const std::string& score = words[3];
    std::string area = fs::path(score).stem();
    // Emptied first, so a sound taken out of the score leaves no file behind.
    fs::remove_all(fs::path(words[0]) / area);
    fs::create_directories(fs::path(words[0]) / area);
    std::vector<Sound> sounds = ReadScore(score, instruments);
    std::vector<std::future<Samples>> rendered;
    // The threads use sounds and instruments by reference. If an exception leaves early, the
    // futures wait for their threads as they are destroyed, and being declared last they go first.
    for (const Sound& sound : sounds)
        rendered.push_back(std::async(std::launch::async, [&] { return Render(sound, instruments); }));
    std::string list, wrong;
    for (std::size_t i = 0; i < sounds.size(); ++i) {
        const Sound& sound = sounds[i];
        // Taken in the order of the score, whichever is done first, so the list and report keep
        // that order. An exception from Render comes out here.
        Samples samples = rendered[i].get();
        Write(fs::path(words[0]) / area / (sound.Name + ".ogg"), samples);
        const std::string name = area + "/" + sound.Name;
        list += name + " " + Fixed(double(samples.Count()) / Rate, 4) + (sound.Loops ? " loops" : "") +
                (HasMelody(sound, instruments) ? " melody" : "") + "\n";
        const Heard heard = Listen(samples, sound);
        // Collected rather than thrown, so one run names the broken rules of all sounds.
        wrong += rules.Judge(score, name, sound, heard);
        if (report)
            Report(sound, samples, heard);
    }
    if (!wrong.empty()) {
        std::cerr << wrong;
        return 1;
    }
    // Written last, and only if no rule was broken.
    std::ofstream(fs::path(words[0]) / (area + ".list")) << list;
    return 0;
} catch (const std::exception& error) {
    std::cerr << error.what() << "\n";
    return 1;
}
