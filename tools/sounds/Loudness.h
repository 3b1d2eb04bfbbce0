#pragma once

#include "tools/sounds/Synth.h"

#include <optional>

namespace ORVO {

// How a sound reaches the ear, in dB below full scale; deep tones count little, as they do there.
struct Heard {
    double Level = 0;   // in its loudest fifth of a second; of what loops, on the whole
    double Loudest = 0; // that fifth of a second
    double ByPhone = 0; // its level through a small loudspeaker, which plays little below 300 Hz
    double Peak = 0;
    bool Joins = true;         // without a click from its end to its beginning
    std::vector<double> Parts; // the level of each part, in their order
};
Heard Listen(const Samples& samples, const Sound& sound);
double LevelOf(const Samples& samples, bool loops);

// Whether it plays notes that an ear would sing along with: those of an instrument that keeps its pitch.
bool HasMelody(const Sound& sound, const Instruments& instruments);

// What assets/sounds/rules.txt asks of each sound.
class Rules {
public:
    explicit Rules(const std::string& path);
    // What is wrong with a sound, a line each, with its place in the file `path`. `name` is that in the
    // game: "board/swap".
    std::string Judge(const std::string& path, const std::string& name, const Sound& sound,
                      const Heard& heard) const;

private:
    struct Rule {
        int Line = 0;
        std::string Names;
        std::optional<double> Least, Most, Loudest, ByPhone, Parts;
        std::string Notes; // a letter for each of the twelve: "F" may be played, "-" not. Empty: any
    };
    std::string path;
    std::vector<Rule> rules;
};

}
