#include "tools/sounds/Loudness.h"

#include "base/Error.h"
#include "base/Text.h"
#include "tools/sounds/Filters.h"

#include <algorithm>
#include <fnmatch.h>
#include <fstream>
#include <numeric>
#include <set>
#include <sstream>

namespace ORVO {

namespace {

constexpr std::size_t Moment = Rate / 20;

// How strong each twentieth of a second is to the ear.
std::vector<double> Moments(const Samples& samples, bool byPhone) {
    std::vector<double> powers(samples.Count() / Moment + 1);
    for (const std::vector<float>* side : {&samples.Left, &samples.Right}) {
        // The ear hears less of the bass, and a little more of the treble.
        std::vector<Biquad> filters = {Biquad::HighPass(60, 0.5, Rate), Biquad::HighShelf(1700, 4, Rate)};
        if (byPhone)
            for (double q : {0.54, 1.31})
                filters.push_back(Biquad::HighPass(380, q, Rate));
        for (std::size_t i = 0; i < samples.Count(); ++i) {
            double value = (*side)[i];
            for (Biquad& filter : filters)
                value = filter.Run(value);
            powers[i / Moment] += value * value / double(Moment);
        }
    }
    return powers;
}

double Loudest(const std::vector<double>& powers) {
    double most = 0;
    for (std::size_t i = 0; i < powers.size(); ++i)
        most = std::max(most, std::accumulate(powers.begin() + std::ptrdiff_t(i),
                                              powers.begin() + std::ptrdiff_t(std::min(i + 4, powers.size())),
                                              0.0));
    return 10 * std::log10(most / 4 + 1e-12);
}

// Pauses don't count.
double OnTheWhole(const std::vector<double>& powers) {
    double all = std::accumulate(powers.begin(), powers.end(), 0.0) / double(powers.size()), sum = 0;
    int count = 0;
    for (double power : powers)
        if (power >= all / 10) {
            sum += power;
            ++count;
        }
    return 10 * std::log10(sum / std::max(count, 1) + 1e-12);
}

const char* const Steps[] = {"C", "Db", "D", "Eb", "E", "F", "Gb", "G", "Ab", "A", "Bb", "B"};

}

double LevelOf(const Samples& samples, bool loops) {
    std::vector<double> powers = Moments(samples, false);
    return loops ? OnTheWhole(powers) : Loudest(powers);
}

Heard Listen(const Samples& samples, const Sound& sound) {
    Heard heard;
    const bool loops = sound.Loops;
    std::vector<double> powers = Moments(samples, false), byPhone = Moments(samples, true);
    double beats = 0;
    auto at = [&] { // the moment
        return powers.begin() +
               std::ptrdiff_t(std::min(std::size_t(beats * 60 / sound.Tempo * Rate) / Moment, powers.size()));
    };
    if (loops)
        for (const std::string& part : sound.Order) {
            auto begin = at();
            beats += sound.Parts.at(part).Length;
            heard.Parts.push_back(OnTheWhole({begin, at()}));
        }
    heard.Loudest = Loudest(powers);
    heard.Level = loops ? OnTheWhole(powers) : heard.Loudest;
    heard.ByPhone = loops ? OnTheWhole(byPhone) : Loudest(byPhone);
    float peak = 0;
    for (const std::vector<float>* side : {&samples.Left, &samples.Right}) {
        float step = 0.002f;
        for (std::size_t i = 0; i < side->size(); ++i) {
            peak = std::max(peak, std::abs((*side)[i]));
            step = std::max(step, i ? std::abs((*side)[i] - (*side)[i - 1]) : 0);
        }
        if (loops && std::abs(side->front() - side->back()) > step)
            heard.Joins = false;
    }
    heard.Peak = 20 * std::log10(peak + 1e-6);
    return heard;
}

bool HasMelody(const Sound& sound, const Instruments& instruments) {
    auto keepsPitch = [](const Layer& l) {
        return l.Source != Layer::Wave::Noise && l.Fixed == 0 && l.GlideTime == 0;
    };
    for (const auto& [name, part] : sound.Parts)
        for (const Track& track : part.Tracks)
            if (std::ranges::any_of(instruments.at(track.Plays).Layers, keepsPitch))
                return true;
    return false;
}

// "board/match-*  level -17..-13  loudest -12  phone 4  notes F G A C D"
Rules::Rules(const std::string& path) : path(path) {
    std::ifstream file(path);
    if (!file)
        throw Error(path + ": there is no such file");
    int number = 0;
    for (std::string line; std::getline(file, line);) {
        ++number;
        std::istringstream words(line.substr(0, line.find('#')));
        Rule rule;
        rule.Line = number;
        if (!(words >> rule.Names))
            continue;
        auto fail = [&](const std::string& what) { throw Error(path + ":" + ToText(number) + ": " + what); };
        std::string word;
        auto real = [&](const std::string& text) {
            double value = 0;
            if (!TryParseReal(text, value))
                fail("\"" + text + "\" is no number");
            return value;
        };
        while (words >> word) {
            std::string value;
            if (word == "notes") {
                rule.Notes = "------------";
                while (words >> value) {
                    if (value == "any") {
                        rule.Notes = "xxxxxxxxxxxx";
                        break;
                    }
                    auto step = std::ranges::find(Steps, value);
                    if (step == std::end(Steps))
                        fail("\"" + value + "\" is no note of the scale");
                    rule.Notes[std::size_t(step - Steps)] = 'x';
                }
            } else if (!(words >> value))
                fail("a number is missing after \"" + word + "\"");
            else if (word == "level") {
                std::size_t dots = value.find("..");
                rule.Least = real(value.substr(0, dots));
                rule.Most = dots == std::string::npos ? rule.Least : real(value.substr(dots + 2));
            } else if (word == "loudest")
                rule.Loudest = real(value);
            else if (word == "phone")
                rule.ByPhone = real(value);
            else if (word == "parts")
                rule.Parts = real(value);
            else
                fail("there is no rule \"" + word + "\"");
        }
        rules.push_back(rule);
    }
}

std::string Rules::Judge(const std::string& file, const std::string& name, const Sound& sound,
                         const Heard& heard) const {
    std::string said;
    auto say = [&](int line, const std::string& what, const Rule* rule = nullptr) {
        said += file + ":" + ToText(line) + ": " + name + " " + what;
        said += rule ? " (" + path + ":" + ToText(rule->Line) + ")\n" : "\n";
    };
    // For each question the first line counts that fits the sound and answers it.
    auto find = [&](auto asks) -> const Rule* {
        for (const Rule& rule : rules)
            if (asks(rule) && fnmatch(rule.Names.c_str(), name.c_str(), 0) == 0)
                return &rule;
        return nullptr;
    };
    auto dB = [](double value) { return Fixed(value, 1) + " dB"; };

    if (const Rule* rule = find([](const Rule& r) { return r.Least.has_value(); });
        rule && (sound.Level < *rule->Least || sound.Level > *rule->Most))
        say(sound.Line,
            Format("has level {0}, but here it is {1} to {2}", ToText(sound.Level), ToText(*rule->Least),
                   ToText(*rule->Most)),
            rule);
    if (heard.Level < sound.Level - 1)
        say(sound.Line,
            Format("can't be as loud as level {0}: it is at the top with {1}. Longer notes are louder",
                   ToText(sound.Level), dB(heard.Level)));
    if (const Rule* rule = find([](const Rule& r) { return r.Loudest.has_value(); });
        rule && heard.Loudest > *rule->Loudest)
        say(sound.Line, Format("has a moment of {0}; {1} is the most", dB(heard.Loudest), dB(*rule->Loudest)),
            rule);
    if (const Rule* rule = find([](const Rule& r) { return r.ByPhone.has_value(); });
        rule && heard.Level - heard.ByPhone > *rule->ByPhone)
        say(sound.Line,
            Format("loses {0} through a phone; {1} is the most. It needs more above 400 Hz",
                   dB(heard.Level - heard.ByPhone), dB(*rule->ByPhone)),
            rule);
    if (!heard.Joins)
        say(sound.Line, "clicks where it begins again");
    if (const Rule* rule = find([](const Rule& r) { return r.Parts.has_value(); });
        rule && !heard.Parts.empty())
        if (auto [softest, loudest] = std::ranges::minmax_element(heard.Parts);
            *loudest - *softest > *rule->Parts)
            say(sound.Line,
                Format("is {0} louder in its part \"{1}\" than in \"{2}\"; {3} is the most",
                       dB(*loudest - *softest), sound.Order[std::size_t(loudest - heard.Parts.begin())],
                       sound.Order[std::size_t(softest - heard.Parts.begin())], dB(*rule->Parts)),
                rule);
    if (const Rule* rule = find([](const Rule& r) { return !r.Notes.empty(); })) {
        std::set<int> named; // a phrase may be heard in many parts
        for (const auto& [partName, part] : sound.Parts)
            for (const Track& track : part.Tracks)
                for (const Note& note : track.Notes)
                    if (auto step = std::size_t(note.Pitch) % 12;
                        rule->Notes[step] == '-' && named.insert(note.Line).second)
                        say(note.Line,
                            Format("plays {0}{1}, which is none of its notes", Steps[step],
                                   sound.Bar > 0 ? " in bar " + ToText(note.Bar) : ""),
                            rule);
    }
    return said;
}

}
