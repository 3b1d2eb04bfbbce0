/*
 * Renders one sound from the score into finished stereo samples. Render walks the parts in their
 * order and has PlayTrack lay the notes of each track into a buffer of its own, where Play adds
 * every layer in blocks: waves from Sing, then filters, then gain. The mix gets its room, is
 * folded into a loop or trimmed, brought to its level and limited, in that order. One Dice goes
 * through it all, so a draw added, dropped or moved changes whatever is drawn later.
 */
#include "tools/sounds/Synth.h"

#include "tools/sounds/Filters.h"
#include "tools/sounds/Loudness.h"

#include <cstdint>
#include <optional>
#include <utility>

namespace ORVO {

namespace {

// The same sound each time it is built.
class Dice {
public:
    // The name is hashed (FNV-1a) into the start of a xorshift generator, so a renamed sound gets
    // other draws.
    explicit Dice(const std::string& name) {
        for (char c : name)
            state = (state ^ std::uint8_t(c)) * 16777619u;
    }
    double Next() { // from −1 to 1
        state ^= state << 13;
        state ^= state >> 17;
        state ^= state << 5;
        return double(state) / 2147483648.0 - 1;
    }

private:
    std::uint32_t state = 2166136261u;
};

double Gain(double decibels) { return std::pow(10, decibels / 20); }

// Takes the corners off a saw or square, which would ring at foreign frequencies.
double Corner(double phase, double step) {
    // Phase and step are in turns, and only the samples next to the jump at 0 are touched. A saw
    // takes this away from itself: at phase 0 that is −1 − (−1) = 0, and just below 1 it is 1 − 1
    // = 0, so both sides meet in the middle.
    if (phase < step) {
        double t = phase / step;
        return t + t - t * t - 1;
    }
    if (phase > 1 - step) {
        double t = (phase - 1) / step;
        return t * t + t + t + 1;
    }
    return 0;
}

// A string: a delay of one period that loses a little, and more of its treble, each time round.
class String {
public:
    String(double hz, double seconds, double bright) {
        // The whole round has to last one period, or the string is out of tune. At 441 Hz and
        // bright 0.5 the period is 100 samples and damping about 0.16, so the line holds 99 and
        // the allpass delays by the other 0.84.
        double period = Rate / hz;
        damping = std::clamp(0.45 * (1 - bright) * std::sqrt(220 / hz), 0.02, 0.5);
        double whole = period - damping; // the damping delays too
        line.assign(std::size_t(whole), 0);
        double rest = whole - double(line.size());
        allpass = (1 - rest) / (1 + rest);
        // After `seconds` the string is down to a thousandth, or 60 dB. At 100 Hz and 2 s that is
        // 200 rounds of about 0.966 each.
        loss = std::pow(10, -3 / (seconds * hz));
        // Pulled aside at a sixth of its length, and let go: gently it starts as a bent line, with a
        // nail as a jerk. The finger takes off the edge.
        double finger = 1 - std::exp(-Turn * std::min(hz * (4 + 30 * bright), 14000.0) / Rate);
        double soft = 0, softer = 0, mean = 0;
        std::size_t count = line.size();
        for (std::size_t i = 0; i < 2 * count; ++i) { // twice round, since the end meets the beginning
            double at = double(i % count) / double(count), spot = 1 / 6.0;
            double bent = at < spot ? at / spot : (1 - at) / (1 - spot), jerk = at < spot ? 1 : 0;
            soft += ((1 - bright) * bent + bright * jerk - soft) * finger;
            softer += (soft - softer) * finger;
            line[i % count] = softer;
        }
        // The damping doesn't touch a constant offset, which would go round as long as the lowest
        // tone, so it is taken out first. Then the highest point becomes 1; the tiny start of top
        // avoids a division by zero.
        for (double n : line)
            mean += n / double(count);
        double top = 1e-9;
        for (double& n : line)
            top = std::max(top, std::abs(n -= mean));
        for (double& n : line)
            n /= top;
        before = x1 = y1 = line.back(); // as if it had gone round already
    }
    // The line is a ring: what is read is damped, tuned and put back in the same place, to be
    // heard again one round later.
    double Next() {
        double out = line[place];
        double mixed = (out * (1 - damping) + before * damping) * loss;
        before = out;
        double tuned = allpass * mixed + x1 - allpass * y1;
        x1 = mixed;
        y1 = tuned;
        line[place] = tuned;
        place = (place + 1) % line.size();
        return out;
    }

private:
    std::vector<double> line;
    std::size_t place = 0;
    double damping, loss, allpass, before = 0, x1 = 0, y1 = 0;
};

// How loud a layer is at a time, with its note held for so long.
class Envelope {
public:
    // Higher notes fade sooner: with Shorter at 0.4, 523.2 Hz gets 0.76 of the Decay. The layer is
    // kept by reference and has to outlive the envelope.
    Envelope(const Layer& layer, double held, double hz)
        : l(layer), held(held), decay(l.Decay * std::pow(261.6 / hz, l.Shorter)) {
        if (l.Sustain > 0)
            atRelease = Held(held);
    }
    double At(double t) const {
        // Without Sustain a layer rings out by itself, however long the note is held. With it, the
        // release starts from the loudness reached when the note ends, so even one let go during
        // its attack doesn't jump.
        if (l.Sustain <= 0 || t < held)
            return Held(t);
        return atRelease * std::pow(10, -3 * (t - held) / std::max(l.Release, 0.002));
    }
    double End() const {
        // Decay and Release are the times for a fall of 60 dB; a fifth more takes it to 72 dB
        // before the layer is cut off.
        double ring = l.Attack + l.Hold + decay * 1.2;
        return l.Sustain > 0 ? held + l.Release * 1.2 : ring;
    }

private:
    double Held(double t) const {
        if (t < l.Attack)
            return 0.5 - 0.5 * std::cos(Turn / 2 * t / l.Attack);
        t = std::max(t - l.Attack - l.Hold, 0.0);
        return l.Sustain + (1 - l.Sustain) * std::pow(10, -3 * t / std::max(decay, 0.002));
    }
    const Layer& l;
    double held, decay, atRelease = 0;
};

// PlayTrack puts each note this much later, so that a negative offset still lands inside the
// buffer, and Render takes it away again.
constexpr double Early = 0.02; // players who aren't exact may begin so long before their time

struct Sounding {
    double Start, Held, Hz, Loudness; // seconds
};

// A sine from a table: there are millions to be had.
class SineTable {
public:
    SineTable() {
        for (int i = 0; i <= Size; ++i)
            values[i] = float(std::sin(Turn * i / Size));
    }
    float operator()(double phase) const { // of one turn, from 0 on
        // Masking needs Size to be a power of two, and the extra last value lets the last cell
        // blend into the first. Whole turns drop out: 8.25 gives cell 33792, masked to 1024, which
        // is a quarter turn.
        double place = phase * Size;
        int cell = int(place);
        float rest = float(place - cell);
        cell &= Size - 1;
        return values[cell] + (values[cell + 1] - values[cell]) * rest;
    }

private:
    static constexpr int Size = 4096;
    float values[Size + 1];
};
// Only read once it is built, so sounds rendered on several threads can share it.
const SineTable sine;

// Phase, FmPhase and Wobble are in turns. Plucked is filled for Pluck alone, where Sing reads it
// unchecked.
struct Voice {
    double Hz, Phase, FmPhase, Wobble;
    float Left, Right;
    std::optional<String> Plucked;
};

constexpr int Block = 16; // samples; what moves slowly moves from one block to the next

// Adds one voice of a layer to a block.
void Sing(const Layer& l, Voice& voice, double bend, double metal, Dice& dice, float* left, float* right) {
    // The phase is carried from block to block, so a wave goes on without a jump. A string is
    // tuned when it is built and noise has no pitch, so bend reaches neither.
    double step = voice.Hz * bend / Rate, phase = voice.Phase;
    for (int i = 0; i < Block; ++i) {
        phase += step;
        if (phase >= 1)
            phase -= 1;
        float value = 0;
        switch (l.Source) {
        case Layer::Wave::Sine:
            if (metal > 0) {
                voice.FmPhase += step * l.FmRatio;
                // A large FmRatio can take more than one turn in a step, so all whole turns are
                // removed.
                if (voice.FmPhase >= 1)
                    voice.FmPhase -= std::floor(voice.FmPhase);
                // The 8 whole turns don't change the sine, but keep its argument from going below
                // 0, which the table can't take, while metal is at most 8.
                value = sine(phase + metal * sine(voice.FmPhase) + 8);
            } else
                value = sine(phase);
            break;
        case Layer::Wave::Triangle: value = float(1 - 4 * std::abs(phase - 0.5)); break;
        case Layer::Wave::Saw: value = float(2 * phase - 1 - Corner(phase, step)); break;
        case Layer::Wave::Square: {
            // A square jumps up at 0 and down at 0.5. Seen from half a turn away the second jump
            // lies at 0 too, where Corner looks for it.
            double other = phase < 0.5 ? phase + 0.5 : phase - 0.5;
            value = float((phase < 0.5 ? 1 : -1) + Corner(phase, step) - Corner(other, step));
            break;
        }
        case Layer::Wave::Pluck: value = float(voice.Plucked->Next()); break;
        case Layer::Wave::Noise: value = float(dice.Next()); break;
        }
        left[i] += value * voice.Left;
        right[i] += value * voice.Right;
    }
    voice.Phase = phase;
}

// Adds one layer of one note to out, which grows with silence as needed, so notes and layers may
// overlap and come in any order.
void Play(const Layer& l, const Sounding& note, Dice& dice, Samples& out) {
    Envelope envelope(l, note.Held, note.Hz);
    double end = envelope.End(), hz = l.Fixed > 0 ? l.Fixed : note.Hz * l.Ratio;
    // Above 19845 Hz a tone is too near half the rate, the highest the samples can hold, and is
    // left out.
    if (hz > Rate * 0.45 && l.Source != Layer::Wave::Noise)
        return;
    // Rounded down to whole blocks, since Sing and the mixing below write nothing smaller.
    std::size_t first = std::size_t((note.Start + l.Delay) * Rate),
                count = std::size_t(end * Rate) / Block * Block;
    if (out.Count() < first + count) {
        out.Left.resize(first + count);
        out.Right.resize(first + count);
    }
    // A softer note is also duller: this lowers the level, a string's brightness, the FM and the
    // low filter. Loudness 0.5 with Touch 0.4 gives 0.76, and so 0.38 of the layer's level.
    double dull = std::pow(note.Loudness, l.Touch), level = l.Level * note.Loudness * dull;
    auto cutoff = [&](const Span& span, double t) {
        // Moves evenly in octaves, not in Hz: from 400 to 1600 it is at 800 halfway.
        double moved = span.From == span.To ? span.From : span.From * std::pow(span.To / span.From, t / end);
        return moved * (span.OfNote ? note.Hz : 1);
    };

    std::vector<Voice> voices;
    for (int i = 0; i < l.Voices; ++i) {
        // Detune is the cents between the outermost voices: three voices at 20 get −10, 0 and 10.
        // The squares of Left and Right add up to 1 / Voices, so their number doesn't change the
        // power. Several voices start at random phases, or they would begin as one.
        double place = l.Voices > 1 ? 2.0 * i / (l.Voices - 1) - 1 : 0; // from left to right
        Voice voice{hz * std::pow(2, place * l.Detune / 2400), 0, 0, dice.Next() * 0.5 + 0.5, 0, 0, {}};
        voice.Phase = l.Voices > 1 ? dice.Next() * 0.5 + 0.5 : 0;
        voice.Left = float(std::sqrt((0.5 - 0.35 * place) / l.Voices));
        voice.Right = float(std::sqrt((0.5 + 0.35 * place) / l.Voices));
        if (l.Source == Layer::Wave::Pluck)
            voice.Plucked.emplace(voice.Hz, l.Decay * 3, l.Bright * dull);
        voices.push_back(std::move(voice));
    }

    StateFilter low[2], high[2], band[2];
    float gain = 0;
    for (std::size_t i = 0; i < count; i += Block) {
        double t = double(i) / Rate, glide = 0;
        // Falls fast, then settles: a GlideFrom of 12 semitones is at 3 after half the GlideTime.
        if (l.GlideTime > 0 && t < l.GlideTime)
            glide = l.GlideFrom * std::pow(1 - t / l.GlideTime, 2);
        // FmIndex is in radians while the sine takes turns, hence the division.
        double metal = l.FmIndex > 0 ? l.FmIndex / Turn * std::pow(10, -3 * t / l.FmDecay) * dull : 0;
        float sides[2][Block] = {};
        for (Voice& voice : voices) {
            double semitones = glide;
            if (l.VibratoCents > 0) {
                double grown = l.VibratoAfter > 0 ? std::min(t / l.VibratoAfter, 1.0) : 1;
                semitones += grown * l.VibratoCents / 100 * sine(l.VibratoRate * t + voice.Wobble);
            }
            Sing(l, voice, semitones == 0 ? 1 : std::exp2(semitones / 12), metal, dice, sides[0], sides[1]);
        }

        // The loudness is looked up for the end of the block, and gain goes there in equal steps
        // from where the last block left it. Set at once, it would step audibly.
        double ahead = t + double(Block) / Rate;
        double tremolo =
            l.TremoloDepth > 0 ? 1 - l.TremoloDepth * (0.5 + 0.5 * sine(l.TremoloRate * ahead)) : 1;
        float then = float(envelope.At(ahead) * tremolo * level), change = (then - gain) / Block;
        // With one voice both sides are the same, and are filtered once.
        int different = l.Voices > 1 ? 2 : 1;
        // The filters keep their state between blocks and only get new frequencies. A span whose
        // From is 0 leaves its filter out.
        for (int side = 0; side < different; ++side) {
            if (l.Band.From > 0) {
                band[side].Set(cutoff(l.Band, t), l.Q, Rate);
                for (float& sample : sides[side])
                    band[side].Run(sample), sample = float(band[side].Band());
            }
            if (l.Low.From > 0) {
                low[side].Set(cutoff(l.Low, t) * dull, l.Q, Rate);
                for (float& sample : sides[side])
                    low[side].Run(sample), sample = float(low[side].Low());
            }
            if (l.High.From > 0) {
                high[side].Set(cutoff(l.High, t), 0.7, Rate);
                for (float& sample : sides[side])
                    high[side].Run(sample), sample = float(high[side].High());
            }
        }
        for (int j = 0; j < Block; ++j) {
            gain += change;
            out.Left[first + i + j] += sides[0][j] * gain;
            out.Right[first + i + j] += sides[different - 1][j] * gain;
        }
    }
}

// Keeps the peaks below the top without a sound of its own: it looks ahead, in a loop also round the end.
void Limit(Samples& samples, double top, bool loops) {
    // 220 samples, or 5 ms. It has to be even, since the average below takes ahead / 2 on each
    // side and divides by ahead.
    const std::ptrdiff_t ahead = Rate / 200, count = std::ptrdiff_t(samples.Count());
    std::vector<float> gain(samples.Count(), 1);
    // i goes down to −ahead, so count * ahead is added before the remainder is taken. Without a
    // loop the first and last values stand in for what lies outside.
    auto at = [&](std::ptrdiff_t i) -> float& {
        return gain[std::size_t(loops ? (i + count * ahead) % count
                                      : std::clamp<std::ptrdiff_t>(i, 0, count - 1))];
    };
    for (std::ptrdiff_t i = 0; i < count; ++i) {
        // A peak of 1.78 under a top of 0.89 asks for 0.5 from ahead samples before it to ahead
        // after it; where peaks overlap, the lowest gain wins.
        double peak =
            std::max(std::abs(samples.Left[std::size_t(i)]), std::abs(samples.Right[std::size_t(i)]));
        if (peak > top)
            for (std::ptrdiff_t j = i - ahead; j < i + ahead; ++j)
                at(j) = std::min(at(j), float(top / peak));
    }
    // Smoothed over a part of that window, so it never gets above what is allowed.
    double sum = 0;
    for (std::ptrdiff_t i = -ahead / 2; i < ahead / 2; ++i)
        sum += at(i);
    for (std::ptrdiff_t i = 0; i < count; ++i) {
        samples.Left[std::size_t(i)] *= float(sum / double(ahead));
        samples.Right[std::size_t(i)] *= float(sum / double(ahead));
        sum += at(i + ahead / 2) - at(i - ahead / 2);
    }
}

// One track of a part by itself, through the body of its instrument.
Samples PlayTrack(const Sound& sound, const Track& track, const Instrument& instrument, Dice& dice) {
    Samples own;
    for (const Note& note : track.Notes) {
        // An odd number of half beats is an offbeat, and swings: with Swing 0.2, a note at 1.5
        // moves to 1.6, while 1.25 stays.
        double at = note.Start, eighth = std::round(at * 2);
        if (std::abs(at * 2 - eighth) < 1e-6 && std::fmod(eighth, 2) == 1)
            at += sound.Swing / 2;
        Sounding sounding;
        // A loop can take an early note, whose start wraps round to its end. Elsewhere Render cuts
        // off the first Early seconds, so there a note may only be late.
        double off = std::max(sound.Loose * dice.Next(), -Early);
        sounding.Start = Early + at * 60 / sound.Tempo + (sound.Loops ? off : std::abs(off));
        sounding.Held = note.Length * 60 / sound.Tempo;
        sounding.Hz = 440 * std::exp2((note.Pitch - 69) / 12);
        // Loose 0.01 lets the loudness vary by up to 8 %.
        sounding.Loudness = note.Loudness * (1 + sound.Loose * 8 * dice.Next());
        for (const Layer& layer : instrument.Layers)
            Play(layer, sounding, dice, own);
    }
    for (const Peak& peak : instrument.Peaks) {
        Biquad::Peak(peak.Hz, peak.Decibels, peak.Q, Rate).Run(own.Left);
        Biquad::Peak(peak.Hz, peak.Decibels, peak.Q, Rate).Run(own.Right);
    }
    // Pan has to lie from −1 to 1. The squares of both factors keep the same sum, so panning
    // doesn't change the power of a centred track. Width 0 leaves only the middle, and 1 changes
    // nothing.
    double gain = Gain(track.Decibels), left = gain * std::sqrt(1 - instrument.Pan),
           right = gain * std::sqrt(1 + instrument.Pan);
    for (std::size_t i = 0; i < own.Count(); ++i) {
        double middle = (own.Left[i] + own.Right[i]) / 2, side = (own.Left[i] - own.Right[i]) / 2;
        own.Left[i] = float((middle + side * instrument.Width) * left);
        own.Right[i] = float((middle - side * instrument.Width) * right);
    }
    return own;
}

// The input is lengthened with silence, so the room can ring out after the last sample.
void AddRoom(Samples& samples, std::vector<float> heardByRoom, double amount, double seconds) {
    std::size_t count = samples.Count() + std::size_t(seconds * 1.1 * Rate);
    samples.Left.resize(count);
    samples.Right.resize(count);
    heardByRoom.resize(count);
    RoomSound room(seconds, Rate);
    for (std::size_t i = 0; i < count; ++i) {
        double left = 0, right = 0;
        room.Run(heardByRoom[i], left, right);
        samples.Left[i] += float(left * amount);
        samples.Right[i] += float(right * amount);
    }
}

// Leaves out what can't be heard any more, and ends softly.
void End(std::vector<float>& left, std::vector<float>& right, double cut, double fade) {
    // The cut comes first, so the loudest sample is sought only in what stays. Then the tail below
    // 0.15 % of it goes, about 56 dB down.
    auto at = [&](std::size_t i) { return std::max(std::abs(left[i]), std::abs(right[i])); };
    std::size_t end = left.size();
    if (cut > 0)
        end = std::min(end, std::size_t(cut * Rate));
    float top = 0;
    for (std::size_t i = 0; i < end; ++i)
        top = std::max(top, at(i));
    while (end > 1 && at(end - 1) < top * 0.0015f)
        --end;
    left.resize(end);
    right.resize(end);
    // Counted back from the new end, so it has to follow the resizing. At least 10 ms fade, and
    // the last sample becomes 0, so a cut in mid-sound doesn't click.
    std::size_t fading = std::min(end, std::size_t(std::max(fade, 0.01) * Rate));
    for (std::size_t i = 0; i < fading; ++i) {
        float gain = float(0.5 - 0.5 * std::cos(Turn / 2 * double(i) / double(fading)));
        left[end - 1 - i] *= gain;
        right[end - 1 - i] *= gain;
    }
}

}

// Changes nothing outside itself, so several sounds may be rendered at once. A part or instrument
// that isn't known throws from `at`.
Samples Render(const Sound& sound, const Instruments& instruments) {
    Dice dice(sound.Name);
    Samples all;
    std::vector<float> heardByRoom;
    double beats = 0;
    for (const std::string& name : sound.Order) {
        const Part& part = sound.Parts.at(name);
        // Worked out from all beats so far, not added up in samples, so rounding doesn't pile up
        // over many parts. Notes may ring on into the next part.
        std::size_t begin = std::size_t(std::llround(beats * 60 / sound.Tempo * Rate));
        for (const Track& track : part.Tracks) {
            const Instrument& instrument = instruments.at(track.Plays);
            Samples own = PlayTrack(sound, track, instrument, dice);
            if (all.Count() < begin + own.Count()) {
                all.Left.resize(begin + own.Count());
                all.Right.resize(all.Left.size());
                heardByRoom.resize(all.Left.size());
            }
            for (std::size_t i = 0; i < own.Count(); ++i) {
                all.Left[begin + i] += own.Left[i];
                all.Right[begin + i] += own.Right[i];
                heardByRoom[begin + i] += (own.Left[i] + own.Right[i]) / 2 * float(instrument.Room);
            }
        }
        beats += part.Length;
    }
    if (sound.Room > 0)
        AddRoom(all, std::move(heardByRoom), sound.Room, sound.RoomSeconds);

    std::size_t early = std::size_t(Early * Rate);
    // Follows the room, so its tail wraps too. In a loop of 44100 samples with 882 early ones,
    // sample 882 lands at 0, sample 0 at 43218, and 44982 at 0 again.
    if (sound.Loops) { // what still rings at the end sounds on at the beginning
        std::size_t length = std::size_t(std::llround(beats * 60 / sound.Tempo * Rate));
        for (std::vector<float>* side : {&all.Left, &all.Right}) {
            std::vector<float> round(length);
            for (std::size_t i = 0; i < side->size(); ++i)
                round[(i + length - early) % length] += (*side)[i];
            *side = std::move(round);
        }
    } else {
        for (std::vector<float>* side : {&all.Left, &all.Right})
            side->erase(side->begin(), side->begin() + std::ptrdiff_t(early));
        End(all.Left, all.Right, sound.Cut, sound.Fade);
    }

    // Measured at −26 with a Level of −20, it is raised by 6 dB, about twice. This can push peaks
    // over the top, so Limit has to come after it.
    double gain = Gain(sound.Level - LevelOf(all, sound.Loops));
    for (std::vector<float>* side : {&all.Left, &all.Right})
        for (float& sample : *side)
            sample *= float(gain);
    Limit(all, 0.89, sound.Loops);
    return all;
}

}
