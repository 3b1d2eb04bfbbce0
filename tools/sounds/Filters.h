#pragma once

#include <algorithm>
#include <array>
#include <cmath>
#include <vector>

namespace ORVO {

constexpr double Turn = 6.283185307179586;

// A filter of second order that stays steady while its frequency moves.
class StateFilter {
public:
    void Set(double hz, double q, double rate) {
        double g = std::tan(Turn / 2 * std::clamp(hz, 10.0, rate * 0.45) / rate);
        k = 1 / q;
        a1 = 1 / (1 + g * (g + k));
        a2 = g * a1;
        a3 = g * a2;
    }
    void Run(double in) {
        double v3 = in - s2;
        band = a1 * s1 + a2 * v3;
        low = s2 + a2 * s1 + a3 * v3;
        s1 = 2 * band - s1;
        s2 = 2 * low - s2;
        high = in - k * band - low;
    }
    double Low() const { return low; }
    double High() const { return high; }
    double Band() const { return band * k; }

private:
    double k = 1, a1 = 0, a2 = 0, a3 = 0, s1 = 0, s2 = 0, low = 0, band = 0, high = 0;
};

// Five numbers of the usual second-order filter.
class Biquad {
public:
    Biquad(double b0, double b1, double b2, double a0, double a1, double a2)
        : b0(b0 / a0), b1(b1 / a0), b2(b2 / a0), a1(a1 / a0), a2(a2 / a0) {}
    static Biquad Peak(double hz, double decibels, double q, double rate) {
        double a = std::pow(10, decibels / 40), w = Turn * hz / rate, alpha = std::sin(w) / (2 * q);
        return {1 + alpha * a, -2 * std::cos(w), 1 - alpha * a,
                1 + alpha / a, -2 * std::cos(w), 1 - alpha / a};
    }
    static Biquad HighPass(double hz, double q, double rate) {
        double w = Turn * hz / rate, c = std::cos(w), alpha = std::sin(w) / (2 * q);
        return {(1 + c) / 2, -(1 + c), (1 + c) / 2, 1 + alpha, -2 * c, 1 - alpha};
    }
    static Biquad HighShelf(double hz, double decibels, double rate) {
        double a = std::pow(10, decibels / 40), w = Turn * hz / rate, c = std::cos(w);
        double s = std::sin(w) / std::sqrt(2.0) * 2 * std::sqrt(a);
        return {a * ((a + 1) + (a - 1) * c + s), -2 * a * ((a - 1) + (a + 1) * c),
                a * ((a + 1) + (a - 1) * c - s), (a + 1) - (a - 1) * c + s,
                2 * ((a - 1) - (a + 1) * c),     (a + 1) - (a - 1) * c - s};
    }
    double Run(double in) {
        double out = b0 * in + x1;
        x1 = b1 * in - a1 * out + x2;
        x2 = b2 * in - a2 * out;
        return out;
    }
    void Run(std::vector<float>& samples) {
        for (float& sample : samples)
            sample = float(Run(sample));
    }

private:
    double b0, b1, b2, a1, a2, x1 = 0, x2 = 0;
};

// A room: a few first reflections, then eight delays that feed each other and lose their treble as
// they fade, like wooden walls with curtains.
class RoomSound {
public:
    RoomSound(double seconds, double rate) {
        static const double lengths[] = {0.0297, 0.0371, 0.0411, 0.0437, 0.0531, 0.0587, 0.0617, 0.0683};
        for (int i = 0; i < 8; ++i) {
            double length = lengths[i] * std::clamp(0.6 + seconds * 0.3, 0.6, 1.3);
            lines[i].assign(std::size_t(length * rate), 0);
            gains[i] = std::pow(10, -3 * length / seconds);
        }
        static const double first[] = {0.0047, 0.0083, 0.0113, 0.0149};
        for (int i = 0; i < 4; ++i)
            diffusers[i].assign(std::size_t(first[i] * rate), 0);
    }

    void Run(double in, double& left, double& right) {
        for (int i = 0; i < 4; ++i) {
            float& cell = diffusers[i][place % diffusers[i].size()];
            double before = cell, fed = in + before * 0.6;
            cell = float(fed);
            in = before - fed * 0.6;
        }
        std::array<double, 8> out;
        double sum = 0;
        for (int i = 0; i < 8; ++i) {
            double heard = lines[i][place % lines[i].size()];
            damped[i] += (heard - damped[i]) * 0.55;
            out[i] = damped[i] * gains[i];
            sum += out[i];
        }
        for (int i = 0; i < 8; ++i)
            lines[i][place % lines[i].size()] = float(in + out[i] - sum / 4);
        ++place;
        left = out[0] - out[2] + out[4] - out[6];
        right = out[1] - out[3] + out[5] - out[7];
    }

private:
    std::array<std::vector<float>, 8> lines;
    std::array<std::vector<float>, 4> diffusers;
    std::array<double, 8> gains{}, damped{};
    std::size_t place = 0;
};

}
