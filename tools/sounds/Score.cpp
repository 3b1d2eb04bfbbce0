#include "tools/sounds/Score.h"

#include "base/Error.h"
#include "base/Text.h"

#include <algorithm>
#include <cmath>
#include <fstream>
#include <sstream>

namespace ORVO {

namespace {

class Reader {
public:
    Reader(const std::string& path, Instruments& instruments) : path(path), instruments(instruments) {}

    std::vector<Sound> Read() {
        std::ifstream file(path);
        if (!file)
            throw Error(path + ": there is no such file");
        for (std::string line; std::getline(file, line);) {
            ++number;
            for (std::size_t i = 0; i < line.size(); ++i) // "F#4" is a note
                if (line[i] == '#' && (i == 0 || isspace(line[i - 1])))
                    line.resize(i);
            words.clear();
            std::istringstream stream(line);
            for (std::string word; stream >> word;)
                words.push_back(word);
            next = 0;
            if (!words.empty())
                ReadLine(line[0] == ' ' || line[0] == '\t');
        }
        for (const Sound& sound : sounds) {
            number = sound.Line;
            bool plays = false;
            for (const std::string& name : sound.Order) {
                auto part = sound.Parts.find(name);
                if (part == sound.Parts.end())
                    Fail(sound.Name + " has no part \"" + name + "\"");
                for (const Track& track : part->second.Tracks)
                    plays |= !track.Notes.empty();
            }
            if (!plays)
                Fail(sound.Name + " plays nothing");
        }
        return std::move(sounds);
    }

private:
    [[noreturn]] void Fail(const std::string& what) const {
        throw Error(path + ":" + ToText(number) + ": " + what);
    }
    bool More() const { return next < words.size(); }
    std::string Word() {
        if (!More())
            Fail("something is missing at the end of the line");
        return words[next++];
    }
    bool IsNumber(const std::string& word) const {
        char* end = nullptr;
        std::strtod(word.c_str(), &end);
        return !word.empty() && !*end;
    }
    double Number(const std::string& word) const {
        if (!IsNumber(word))
            Fail("\"" + word + "\" is no number");
        return ParseReal(word);
    }
    double Number() { return Number(Word()); }
    double NumberOr(double otherwise) { return More() && IsNumber(words[next]) ? Number() : otherwise; }

    // "800", "800 200" for a move, "6x" for a multiple of the note.
    Span ReadSpan() {
        Span span;
        auto one = [&](std::string word) {
            if ((span.OfNote = word.ends_with('x')))
                word.pop_back();
            return Number(word);
        };
        span.From = span.To = one(Word());
        if (More() && (isdigit(words[next][0]) || words[next][0] == '.'))
            span.To = one(Word());
        return span;
    }

    void ReadLine(bool inside) {
        std::string word = Word();
        if (!inside) {
            instrument = nullptr;
            if (word == "instrument") {
                instrument = &instruments[Word()];
                *instrument = {};
            } else if (word == "sound") {
                ReadSound();
            } else
                Fail("a line at the margin begins with \"instrument\" or \"sound\"");
        } else if (instrument)
            ReadInstrument(word);
        else if (sounds.empty())
            Fail("this belongs to no sound");
        else
            ReadSetting(word, sounds.back());
    }

    // "sound tier-2", or "sound tier-2 like tier-1 up 2": the same, two semitones higher.
    void ReadSound() {
        Sound sound;
        std::string name = Word();
        if (More()) {
            if (Word() != "like")
                Fail("after its name, a sound can only be \"like\" another one");
            std::string other = Word();
            auto found = std::find_if(sounds.begin(), sounds.end(),
                                      [&](const Sound& earlier) { return earlier.Name == other; });
            if (found == sounds.end())
                Fail("there is no sound \"" + other + "\" above");
            sound = *found;
            if (More() && Word() != "up")
                Fail("\"up\" is missing before the semitones");
            double up = NumberOr(0);
            for (auto& [partName, part] : sound.Parts)
                for (Track& track : part.Tracks)
                    for (Note& note : track.Notes) {
                        note.Line = number;
                        note.Pitch += up;
                    }
        }
        sound.Name = name;
        sound.Line = number;
        sounds.push_back(sound);
        part.clear();
        phrases.clear();
    }

    void ReadInstrument(const std::string& word) {
        static const std::map<std::string, Layer::Wave> waves = {
            {"sine", Layer::Wave::Sine},   {"triangle", Layer::Wave::Triangle},
            {"saw", Layer::Wave::Saw},     {"square", Layer::Wave::Square},
            {"pluck", Layer::Wave::Pluck}, {"noise", Layer::Wave::Noise}};
        if (word == "pan")
            instrument->Pan = Number();
        else if (word == "width")
            instrument->Width = Number();
        else if (word == "room")
            instrument->Room = Number();
        else if (word == "peak") {
            double hz = Number(), decibels = Number();
            instrument->Peaks.push_back({hz, decibels, NumberOr(1)});
        } else if (auto wave = waves.find(word); wave != waves.end()) {
            Layer layer;
            layer.Source = wave->second;
            layer.Ratio = NumberOr(1);
            while (More())
                ReadLayer(Word(), layer);
            instrument->Layers.push_back(layer);
        } else
            Fail("an instrument knows no \"" + word + "\"");
    }

    void ReadLayer(const std::string& word, Layer& l) {
        if (word == "glide") {
            l.GlideFrom = Number();
            l.GlideTime = Number();
        } else if (word == "vibrato") {
            l.VibratoRate = Number();
            l.VibratoCents = Number();
            l.VibratoAfter = NumberOr(0);
        } else if (word == "tremolo") {
            l.TremoloRate = Number();
            l.TremoloDepth = Number();
        } else if (word == "voices") {
            l.Voices = int(Number());
            l.Detune = Number();
        } else if (word == "fm") {
            l.FmRatio = Number();
            l.FmIndex = Number();
            l.FmDecay = NumberOr(0.3);
        } else if (word == "low")
            l.Low = ReadSpan();
        else if (word == "high")
            l.High = ReadSpan();
        else if (word == "band") {
            l.Band = ReadSpan();
            l.Q = 2;
        } else {
            static const std::map<std::string, double Layer::*> fields = {
                {"fixed", &Layer::Fixed},     {"level", &Layer::Level},     {"delay", &Layer::Delay},
                {"attack", &Layer::Attack},   {"hold", &Layer::Hold},       {"decay", &Layer::Decay},
                {"sustain", &Layer::Sustain}, {"release", &Layer::Release}, {"q", &Layer::Q},
                {"touch", &Layer::Touch},     {"bright", &Layer::Bright},   {"shorter", &Layer::Shorter}};
            auto field = fields.find(word);
            if (field == fields.end())
                Fail("a layer knows no \"" + word + "\"");
            l.*field->second = Number();
        }
    }

    void ReadSetting(const std::string& word, Sound& sound) {
        static const std::map<std::string, double Sound::*> fields = {
            {"tempo", &Sound::Tempo}, {"bar", &Sound::Bar},     {"level", &Sound::Level},
            {"loose", &Sound::Loose}, {"swing", &Sound::Swing}, {"fade", &Sound::Fade},
            {"cut", &Sound::Cut}};
        if (auto field = fields.find(word); field != fields.end())
            sound.*field->second = Number();
        else if (word == "room") {
            sound.Room = Number();
            sound.RoomSeconds = NumberOr(sound.RoomSeconds);
        } else if (word == "loop")
            sound.Loops = true;
        else if (word == "part")
            part = Word();
        else if (word == "order")
            while (More())
                sound.Order.push_back(Word());
        else if (word == "phrase")
            ReadPhrase(sound);
        else
            ReadTrack(word, sound);
    }

    // "phrase tune: C4 E4:2 …", which the lines below can play by its name.
    void ReadPhrase(const Sound& sound) {
        std::string name = Word();
        if (!name.ends_with(':'))
            Fail("a \":\" is missing after the name of the phrase");
        name.pop_back();
        Track notes;
        ReadLineOfNotes(sound, notes);
        phrases[name] = {notes.Notes, at};
    }

    void ReadLineOfNotes(const Sound& sound, Track& track) {
        at = 0;
        length = 1;
        ReadNotes(sound, track);
    }

    // "marimba -3: C4 E4:2 …"
    void ReadTrack(std::string word, Sound& sound) {
        Track track;
        bool ended = word.ends_with(':');
        if (ended)
            word.pop_back();
        track.Plays = word;
        if (!instruments.contains(word))
            Fail("there is no instrument \"" + word + "\"");
        if (!ended) {
            word = Word();
            if (!word.ends_with(':'))
                Fail("a \":\" is missing before the notes");
            word.pop_back();
            track.Decibels = Number(word);
        }
        ReadLineOfNotes(sound, track);
        Part& target = sound.Parts[part];
        if (sound.Bar > 0 && !target.Tracks.empty() && std::abs(target.Length - at) > 1e-6)
            Fail("lasts " + ToText(at) + " beats, the line above " + ToText(target.Length));
        target.Length = std::max(target.Length, at);
        target.Tracks.push_back(track);
        if (part.empty())
            sound.Order = {""};
    }

    // Up to the end of the line or of the bracket.
    void ReadNotes(const Sound& sound, Track& track) {
        while (More()) {
            std::string word = Word();
            if (word == "|") {
                if (sound.Bar > 0 && std::abs(std::remainder(at, sound.Bar)) > 1e-6)
                    Fail("the bar ends at beat " + ToText(at));
            } else if (word == "(") {
                std::size_t begin = next;
                double lengthThere = length;
                ReadNotes(sound, track);
                std::size_t end = next;
                for (int times = int(Number(words[end - 1].substr(2))); times > 1; --times) {
                    next = begin;
                    length = lengthThere;
                    ReadNotes(sound, track);
                }
            } else if (word.starts_with(")x"))
                return;
            else if (auto phrase = phrases.find(word); phrase != phrases.end())
                Quote(phrase->second, sound, track);
            else
                ReadNote(word, sound, track);
        }
    }

    struct Phrase {
        std::vector<Note> Notes;
        double Length = 0;
    };

    // "tune", "tune up 12", "chords broken 1:.5 3 2 3"
    void Quote(const Phrase& phrase, const Sound& sound, Track& track) {
        auto says = [&](const char* word) { return More() && words[next] == word && ++next; };
        const double begin = at, before = length, up = says("up") ? Number() : 0;
        std::vector<Note> notes = says("broken") ? Break(phrase, sound) : phrase.Notes;
        for (Note& note : notes) {
            note.Start += begin;
            note.Pitch += up;
            track.Notes.push_back(note);
        }
        at = begin + phrase.Length;
        length = before;
    }

    // Each chord's notes one by one, by their numbers from below, for as long as the chord lasts. After the
    // highest it goes on with the lowest, an octave higher.
    std::vector<Note> Break(const Phrase& phrase, const Sound& sound) {
        Track figure;
        numbers = true;
        ReadLineOfNotes(sound, figure);
        numbers = false;
        const double lasts = at;
        if (lasts <= 0)
            Fail("the numbers of the notes are missing after \"broken\"");
        if (words[next - 1].starts_with(")x"))
            --next; // it closes what the phrase stands in
        std::vector<Note> notes;
        for (auto chord = phrase.Notes.begin(); chord != phrase.Notes.end();) {
            auto end = std::find_if(chord, phrase.Notes.end(),
                                    [&](const Note& note) { return note.Start != chord->Start; });
            const int count = int(end - chord);
            for (double round = 0; round < chord->Length; round += lasts)
                for (Note note : figure.Notes) {
                    if (note.Start + round >= chord->Length)
                        break;
                    const int number = int(note.Pitch) - 1;
                    const Note& of = chord[number % count];
                    note.Start += chord->Start + round;
                    note.Pitch = of.Pitch + 12 * (number / count);
                    note.Line = of.Line;
                    note.Bar = of.Bar;
                    notes.push_back(note);
                }
            chord = end;
        }
        return notes;
    }

    // "C4+E4:2*.5": pitches, length in beats, loudness.
    void ReadNote(std::string word, const Sound& sound, Track& track) {
        Note note;
        note.Line = number;
        note.Bar = sound.Bar > 0 ? int(at / sound.Bar + 1e-6) + 1 : 1;
        for (std::size_t mark; (mark = word.find_last_of(":*")) != std::string::npos; word.resize(mark))
            (word[mark] == ':' ? length : note.Loudness) = Number(word.substr(mark + 1));
        note.Start = at;
        note.Length = length;
        at += length;
        if (word == "-")
            return;
        for (const std::string& name : Split(word, '+')) {
            note.Pitch = ReadPitch(name);
            track.Notes.push_back(note);
        }
    }

    double ReadPitch(const std::string& name) const {
        if (numbers) {
            if (Number(name) < 1)
                Fail("the notes of a chord count from 1");
            return Number(name);
        }
        if (name == "x")
            return 60;
        static const std::string steps = "C D EF G A B";
        std::size_t step = name.empty() ? std::string::npos : steps.find(name[0]);
        std::size_t octave = name.find_first_of("-0123456789");
        if (step == std::string::npos || name[0] == ' ' || octave == std::string::npos)
            Fail("\"" + name + "\" is no note");
        double pitch = double(step) + 12 * (Number(name.substr(octave)) + 1);
        for (char sign : name.substr(1, octave - 1))
            pitch += sign == '#' ? 1 : sign == 'b' ? -1 : 0;
        return pitch;
    }

    std::string path;
    Instruments& instruments;
    Instrument* instrument = nullptr;
    std::vector<Sound> sounds;
    std::string part;
    std::map<std::string, Phrase> phrases; // of the last sound
    bool numbers = false;                  // in place of notes: those of a chord
    std::vector<std::string> words;
    std::size_t next = 0;
    int number = 0;
    double at = 0, length = 1;
};

}

std::vector<Sound> ReadScore(const std::string& path, Instruments& instruments) {
    return Reader(path, instruments).Read();
}

}
