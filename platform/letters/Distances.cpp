/*
 * Turns a grey picture with soft edges into a map of signed distances to its outline, with a
 * margin of `reach` pixels around it. One grid holds squared distances to the covered pixels,
 * another those to the bare ones. Each goes through the same sweep, down the columns and then
 * along the rows, where the second pass builds on what the first has left. The difference of the
 * two roots becomes a byte.
 */
#include "platform/letters/Distances.h"

#include <algorithm>
#include <cmath>

namespace ORVO {

namespace {

// Huge but finite: Meeting subtracts two such values, and infinities would give no number there.
constexpr float Far = 1e10f;

// Turns squares of distances along one line into those over all lines seen so far: the lower hull of a
// parabola standing on each pixel.
class Sweep {
public:
    explicit Sweep(int longest) : in(longest), apexes(longest), borders(longest + 1) {}

    void Run(float* values, int count, int stride) {
        for (int i = 0; i < count; ++i)
            in[i] = values[i * stride];
        int last = 0;
        apexes[0] = 0;
        borders[0] = -Far;
        borders[1] = Far;
        for (int i = 1; i < count; ++i) {
            // A parabola that is undercut before its own stretch begins drops out of the hull. The
            // first border is -Far, which Meeting can't reach as it divides by at least 2, so one
            // apex stays.
            float meets = Meeting(apexes[last], i);
            while (meets <= borders[last])
                meets = Meeting(apexes[--last], i);
            apexes[++last] = i;
            borders[last] = meets;
            borders[last + 1] = Far;
        }
        for (int i = 0, hull = 0; i < count; ++i) {
            while (borders[hull + 1] < float(i))
                ++hull;
            float away = float(i - apexes[hull]);
            values[i * stride] = away * away + in[apexes[hull]];
        }
    }

private:
    // Right of this point b's parabola is the lower one: with zeros at 0 and 4 it is 16 / 8 = 2.
    float Meeting(int a, int b) const {
        return ((in[b] + float(b * b)) - (in[a] + float(a * a))) / float(2 * (b - a));
    }
    std::vector<float> in;
    std::vector<int> apexes;
    std::vector<float> borders;
};

}

DistanceField::DistanceField(const std::uint8_t* shape, int width, int height, int pitch, int reach)
    : Width(width + 2 * reach), Height(height + 2 * reach), Values(std::size_t(Width) * Height) {
    std::vector<float> outside(Values.size(), Far), inside(Values.size(), 0);
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x) {
            std::size_t i = std::size_t(y + reach) * Width + x + reach;
            // A pixel a quarter covered has its middle 0.25 outside the edge, so `outside` gets
            // 0.0625 and `inside` 0.
            float covered = float(shape[y * pitch + x]) / 255, edge = 0.5f - covered;
            if (covered <= 0)
                continue;
            outside[i] = edge > 0 ? edge * edge : 0;
            inside[i] = covered >= 1 ? Far : edge < 0 ? edge * edge : 0;
        }
    Sweep sweep(std::max(Width, Height));
    for (std::vector<float>* squares : {&outside, &inside}) {
        for (int x = 0; x < Width; ++x)
            sweep.Run(squares->data() + x, Height, Width);
        for (int y = 0; y < Height; ++y)
            sweep.Run(squares->data() + std::size_t(y) * Width, Width, 1);
    }
    for (std::size_t i = 0; i < Values.size(); ++i) {
        // With a reach of 16, the edge gives 128, 8 pixels outside give 64, and 16 or more give 0.
        float away = std::sqrt(outside[i]) - std::sqrt(inside[i]);
        Values[i] = std::uint8_t(std::clamp(127.5f - away * 127.5f / float(reach), 0.0f, 255.0f) + 0.5f);
    }
}

}
