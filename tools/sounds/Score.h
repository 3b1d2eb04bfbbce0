#pragma once

#include <map>
#include <string>
#include <vector>

namespace ORVO {

// What the files in assets/sounds say. Their words are explained in README.md there.

struct Span { // a frequency that may move while a note sounds
    double From = 0, To = 0;
    bool OfNote = false; // multiples of the note's own frequency in place of Hz
};

struct Layer {
    enum class Wave { Sine, Triangle, Saw, Square, Pluck, Noise } Source = Wave::Sine;
    double Ratio = 1, Fixed = 0;
    double Level = 1;
    double Delay = 0, Attack = 0.002, Hold = 0, Decay = 0.5, Sustain = 0, Release = 0.1;
    double GlideFrom = 0, GlideTime = 0;
    double VibratoRate = 0, VibratoCents = 0, VibratoAfter = 0;
    double TremoloRate = 0, TremoloDepth = 0;
    int Voices = 1;
    double Detune = 0;
    double FmRatio = 0, FmIndex = 0, FmDecay = 0.3;
    Span Low, High, Band;
    double Q = 0.7, Touch = 0.4, Bright = 0.5, Shorter = 0.4;
};

struct Peak {
    double Hz = 1000, Decibels = 0, Q = 1;
};

struct Instrument {
    std::vector<Layer> Layers;
    std::vector<Peak> Peaks;
    double Pan = 0, Width = 1, Room = 1;
};
using Instruments = std::map<std::string, Instrument>;

struct Note {
    double Start = 0, Length = 1; // beats
    double Pitch = 60;            // 60 is C4, and each semitone 1
    double Loudness = 0.8;
    int Line = 0, Bar = 1; // where it is written
};

struct Track {
    std::string Plays;
    double Decibels = 0;
    std::vector<Note> Notes;
};

struct Part {
    std::vector<Track> Tracks;
    double Length = 0; // beats
};

struct Sound {
    int Line = 0;
    std::string Name;
    double Tempo = 60, Bar = 0;
    double Level = -20;
    double Room = 0, RoomSeconds = 0.8;
    double Loose = 0, Swing = 0;
    double Fade = 0, Cut = 0;
    bool Loops = false;
    std::map<std::string, Part> Parts;
    std::vector<std::string> Order;
};

// Reads one file: adds its instruments and gives its sounds. What can't be read is an `Error` that
// names the line.
std::vector<Sound> ReadScore(const std::string& path, Instruments& instruments);

}
