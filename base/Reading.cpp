/*
 * Turns the words of hand-written lines into numbers and points, and throws an Error at the first
 * that doesn't fit. ToPoints cuts at commas and hands each part to ToNumbers, which sends each
 * word through ToNumber. ReadEach catches what its callback throws, so a bad line doesn't stop the
 * ones after it.
 */
#include "base/Reading.h"

#include "base/Error.h"
#include "base/Text.h"

#include <charconv>
#include <cmath>

namespace ORVO {

void ReadEach(const std::vector<Outline>& lines, const std::string& file, std::vector<std::string>& problems,
              const std::function<void(const Outline&)>& read) {
    for (const Outline& line : lines)
        try {
            read(line);
        } catch (const Error& error) {
            // Only an Error becomes a problem; any other exception leaves the loop.
            problems.push_back(Format("{0}:{1}: {2}", file, line.Line, error.what()));
        }
}

float ToNumber(std::string_view text) {
    float number = 0;
    const char* end = text.data() + text.size();
    auto read = std::from_chars(text.data(), end, number);
    // from_chars stops at the first character it can't use, so "1.5x" is caught by the pointer,
    // not by the error code. It also accepts "inf" and "nan", which isfinite turns away.
    if (read.ec != std::errc() || read.ptr != end || !std::isfinite(number))
        throw Error(Format("\"{0}\" is no number", text));
    return number;
}

std::vector<float> ToNumbers(std::string_view text, std::size_t least, std::size_t most) {
    std::vector<float> numbers;
    for (const std::string& word : Words(text))
        numbers.push_back(ToNumber(word));
    if (numbers.size() < least || numbers.size() > most)
        throw Error(least == most ? Format("needs {0} numbers here", int(least))
                                  : Format("needs {0} to {1} numbers here", int(least), int(most)));
    return numbers;
}

std::vector<std::pair<float, float>> ToPoints(std::string_view text) {
    std::vector<std::pair<float, float>> points;
    for (const std::string& part : Parts(text)) {
        std::vector<float> point = ToNumbers(part, 2);
        // The first number has to grow strictly: "0 1, 0 2" fails at its second point.
        if (!points.empty() && point[0] <= points.back().first)
            throw Error(Format("\"{0}\" comes before the point in front of it", part));
        points.emplace_back(point[0], point[1]);
    }
    if (points.empty())
        throw Error("needs points here, like \"0 1, 1 0\"");
    return points;
}

}
