#include "tools/sounds/Synth.h"

#include "tools/sounds/Filters.h"

#include <cstdint>
#include <optional>

namespace ORVO {

namespace {

// The same sound each time it is built.
class Dice {
public:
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
        double period = Rate / hz;
        damping = std::clamp(0.45 * (1 - bright) * std::sqrt(220 / hz), 0.02, 0.5);
        double whole = period - damping; // the damping delays too
        line.assign(std::size_t(whole), 0);
        double rest = whole - double(line.size());
        allpass = (1 - rest) / (1 + rest);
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
        for (double n : line)
            mean += n / double(count);
        double top = 1e-9;
        for (double& n : line)
            top = std::max(top, std::abs(n -= mean));
        for (double& n : line)
            n /= top;
    }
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
    Envelope(const Layer& layer, double held, double hz)
        : l(layer), held(held), decay(l.Decay * std::pow(261.6 / hz, l.Shorter)) {
        if (l.Sustain > 0)
            atRelease = Held(held);
    }
    double At(double t) const {
        if (l.Sustain <= 0 || t < held)
            return Held(t);
        return atRelease * std::pow(10, -3 * (t - held) / std::max(l.Release, 0.002));
    }
    double End() const {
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

struct Sounding {
    double Start, Held, Hz, Loudness; // seconds
};

void Play(const Layer& l, const Sounding& note, Dice& dice, Samples& out) {
    Envelope envelope(l, note.Held, note.Hz);
    double end = envelope.End(), hz = l.Fixed > 0 ? l.Fixed : note.Hz * l.Ratio;
    if (hz > Rate * 0.45 && l.Source != Layer::Wave::Noise)
        return;
    std::size_t first = std::size_t((note.Start + l.Delay) * Rate), count = std::size_t(end * Rate);
    if (out.Count() < first + count) {
        out.Left.resize(first + count);
        out.Right.resize(first + count);
    }
    double dull = std::pow(note.Loudness, l.Touch), level = l.Level * note.Loudness * dull;
    auto cutoff = [&](const Span& span, double t) {
        double part = std::min(t / end, 1.0);
        return span.From * std::pow(span.To / span.From, part) * (span.OfNote ? note.Hz : 1);
    };

    for (int voice = 0; voice < l.Voices; ++voice) {
        double place = l.Voices > 1 ? 2.0 * voice / (l.Voices - 1) - 1 : 0; // from left to right
        double own = hz * std::pow(2, place * l.Detune / 2400);
        double left = std::sqrt(0.5 - 0.35 * place) / std::sqrt(l.Voices),
               right = std::sqrt(0.5 + 0.35 * place) / std::sqrt(l.Voices);
        double phase = l.Voices > 1 ? dice.Next() * 0.5 + 0.5 : 0, fmPhase = 0, wobble = dice.Next();
        StateFilter low, high, band;
        std::optional<String> string;
        if (l.Source == Layer::Wave::Pluck)
            string.emplace(own, l.Decay * 3, l.Bright * dull);
        double vibrato = 1, gain = 0, gainStep = 0;

        for (std::size_t i = 0; i < count; ++i) {
            double t = double(i) / Rate;
            if (i % 16 == 0) { // what moves slowly
                double semitones = 0;
                if (l.GlideTime > 0 && t < l.GlideTime) {
                    double left = 1 - t / l.GlideTime;
                    semitones = l.GlideFrom * left * left;
                }
                if (l.VibratoCents > 0) {
                    double grown = l.VibratoAfter > 0 ? std::min(t / l.VibratoAfter, 1.0) : 1;
                    semitones += grown * l.VibratoCents / 100 * std::sin(Turn * (l.VibratoRate * t + wobble));
                }
                vibrato = semitones == 0 ? 1 : std::pow(2, semitones / 12);
                if (l.Low.From > 0)
                    low.Set(cutoff(l.Low, t) * dull, l.Q, Rate);
                if (l.High.From > 0)
                    high.Set(cutoff(l.High, t), 0.7, Rate);
                if (l.Band.From > 0)
                    band.Set(cutoff(l.Band, t), l.Q, Rate);
                double ahead = t + 16.0 / Rate;
                double then = envelope.At(ahead) *
                              (1 - l.TremoloDepth * (0.5 + 0.5 * std::sin(Turn * l.TremoloRate * ahead)));
                gainStep = (then - gain) / 16;
            }
            gain += gainStep;

            double step = own * vibrato / Rate, value = 0;
            phase += step;
            phase -= std::floor(phase);
            double bent = 0;
            if (l.FmIndex > 0) {
                fmPhase += step * l.FmRatio;
                bent = l.FmIndex / Turn * std::pow(10, -3 * t / l.FmDecay) * dull * std::sin(Turn * fmPhase);
            }
            switch (l.Source) {
            case Layer::Wave::Sine: value = std::sin(Turn * (phase + bent)); break;
            case Layer::Wave::Triangle: value = 1 - 4 * std::abs(phase - 0.5); break;
            case Layer::Wave::Saw: value = 2 * phase - 1 - Corner(phase, step); break;
            case Layer::Wave::Square: {
                double other = phase < 0.5 ? phase + 0.5 : phase - 0.5;
                value = (phase < 0.5 ? 1 : -1) + Corner(phase, step) - Corner(other, step);
                break;
            }
            case Layer::Wave::Pluck: value = string->Next(); break;
            case Layer::Wave::Noise: value = dice.Next(); break;
            }
            if (l.Band.From > 0)
                band.Run(value), value = band.Band();
            if (l.Low.From > 0)
                low.Run(value), value = low.Low();
            if (l.High.From > 0)
                high.Run(value), value = high.High();
            value *= gain * level;
            out.Left[first + i] += float(value * left);
            out.Right[first + i] += float(value * right);
        }
    }
}

// Keeps the peaks below the top without a sound of its own: it looks ahead.
void Limit(Samples& samples, double top) {
    const std::size_t ahead = Rate / 200;
    std::size_t count = samples.Count();
    std::vector<float> gain(count, 1);
    for (std::size_t i = 0; i < count; ++i) {
        double peak = std::max(std::abs(samples.Left[i]), std::abs(samples.Right[i]));
        if (peak > top)
            for (std::size_t j = i > ahead ? i - ahead : 0; j < std::min(i + ahead, count); ++j)
                gain[j] = std::min(gain[j], float(top / peak));
    }
    // Smoothed over a part of that window, so it never gets above what is allowed.
    double sum = double(ahead);
    std::vector<float> smooth(count);
    for (std::size_t i = 0; i < count + ahead / 2; ++i) {
        sum += (i < count ? gain[i] : 1) - (i >= ahead ? gain[i - ahead] : 1);
        if (i >= ahead / 2)
            smooth[i - ahead / 2] = float(sum / double(ahead));
    }
    for (std::size_t i = 0; i < count; ++i) {
        samples.Left[i] *= smooth[i];
        samples.Right[i] *= smooth[i];
    }
}

}

double Loudness(const Samples& samples) {
    // The ear hears less of the bass, and a little more of the treble.
    Biquad low[] = {Biquad::HighPass(60, 0.5, Rate), Biquad::HighPass(60, 0.5, Rate)};
    Biquad high[] = {Biquad::HighShelf(1700, 4, Rate), Biquad::HighShelf(1700, 4, Rate)};
    const std::size_t window = Rate / 5, hop = window / 4;
    std::vector<double> power(samples.Count() / hop + 1);
    for (std::size_t i = 0; i < samples.Count(); ++i) {
        double left = high[0].Run(low[0].Run(samples.Left[i])),
               right = high[1].Run(low[1].Run(samples.Right[i]));
        power[i / hop] += left * left + right * right;
    }
    double most = 1e-12;
    for (std::size_t i = 0; i < power.size(); ++i) {
        double sum = 0;
        for (std::size_t j = i; j < std::min(i + 4, power.size()); ++j)
            sum += power[j];
        most = std::max(most, sum / double(window));
    }
    return 10 * std::log10(most);
}

Samples Render(const Sound& sound, const Instruments& instruments) {
    Dice dice(sound.Name);
    double beat = 60 / sound.Tempo, length = 0;
    Samples dry, wet;
    for (const std::string& name : sound.Order) {
        const Part& part = sound.Parts.at(name);
        for (const Track& track : part.Tracks) {
            const Instrument& instrument = instruments.at(track.Plays);
            Samples own;
            for (const Note& note : track.Notes) {
                double at = note.Start;
                if (double eighth = at * 2; sound.Swing > 0 && std::fmod(std::round(eighth), 2) == 1 &&
                                            std::abs(eighth - std::round(eighth)) < 1e-6)
                    at += sound.Swing / 2;
                Sounding sounding;
                sounding.Start = std::max(0.0, (length + at) * beat + sound.Loose * dice.Next());
                sounding.Held = note.Length * beat;
                sounding.Hz = 440 * std::pow(2, (note.Pitch - 69) / 12);
                sounding.Loudness = note.Loudness * (1 + sound.Loose * 8 * dice.Next());
                for (const Layer& layer : instrument.Layers)
                    Play(layer, sounding, dice, own);
            }
            for (const Peak& peak : instrument.Peaks) {
                Biquad::Peak(peak.Hz, peak.Decibels, peak.Q, Rate).Run(own.Left);
                Biquad::Peak(peak.Hz, peak.Decibels, peak.Q, Rate).Run(own.Right);
            }
            for (Samples* all : {&dry, &wet})
                if (all->Count() < own.Count()) {
                    all->Left.resize(own.Count());
                    all->Right.resize(own.Count());
                }
            double gain = Gain(track.Decibels), left = std::sqrt(1 - instrument.Pan),
                   right = std::sqrt(1 + instrument.Pan);
            for (std::size_t i = 0; i < own.Count(); ++i) {
                double middle = (own.Left[i] + own.Right[i]) / 2, side = (own.Left[i] - own.Right[i]) / 2;
                double l = (middle + side * instrument.Width) * left * gain;
                double r = (middle - side * instrument.Width) * right * gain;
                dry.Left[i] += float(l);
                dry.Right[i] += float(r);
                wet.Left[i] += float((l + r) / 2 * instrument.Room);
            }
        }
        length += part.Length;
    }

    std::size_t loop = std::size_t(std::llround(length * beat * Rate));
    if (sound.Room > 0) {
        std::size_t tail = std::size_t(sound.RoomSeconds * 1.1 * Rate);
        dry.Left.resize(dry.Count() + tail);
        dry.Right.resize(dry.Left.size());
        wet.Left.resize(dry.Count());
        RoomSound room(sound.RoomSeconds, Rate);
        for (std::size_t i = 0; i < dry.Count(); ++i) {
            double left = 0, right = 0;
            room.Run(wet.Left[i], left, right);
            dry.Left[i] += float(left * sound.Room);
            dry.Right[i] += float(right * sound.Room);
        }
    }
    if (sound.Loops) { // what still rings at the end sounds on at the beginning
        dry.Left.resize(std::max(dry.Count(), loop));
        dry.Right.resize(dry.Left.size());
        for (std::size_t i = loop; i < dry.Count(); ++i) {
            dry.Left[i % loop] += dry.Left[i];
            dry.Right[i % loop] += dry.Right[i];
        }
        dry.Left.resize(loop);
        dry.Right.resize(loop);
    } else {
        if (sound.Cut > 0 && dry.Count() > std::size_t(sound.Cut * Rate)) {
            dry.Left.resize(std::size_t(sound.Cut * Rate));
            dry.Right.resize(dry.Left.size());
        }
        // Nothing that can't be heard, and a soft end.
        double top = 0;
        for (std::size_t i = 0; i < dry.Count(); ++i)
            top = std::max<double>(top, std::max(std::abs(dry.Left[i]), std::abs(dry.Right[i])));
        std::size_t end = dry.Count();
        while (end > 1 && std::max(std::abs(dry.Left[end - 1]), std::abs(dry.Right[end - 1])) < top * 0.0015)
            --end;
        dry.Left.resize(end);
        dry.Right.resize(end);
        std::size_t fade = std::min(end, std::size_t(std::max(sound.Fade, 0.01) * Rate));
        for (std::size_t i = 0; i < fade; ++i) {
            double gain = 0.5 - 0.5 * std::cos(Turn / 2 * double(i) / double(fade));
            dry.Left[end - 1 - i] *= float(gain);
            dry.Right[end - 1 - i] *= float(gain);
        }
    }

    double gain = Gain(sound.Level - Loudness(dry));
    for (std::vector<float>* side : {&dry.Left, &dry.Right})
        for (float& sample : *side)
            sample *= float(gain);
    Limit(dry, 0.89);
    return dry;
}

}
