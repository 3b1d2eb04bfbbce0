#pragma once

#include "base/Outline.h"

#include <functional>

namespace ORVO {

// For the files that people write. What `read` can't make sense of is an `Error`, and becomes a problem with
// its file and line; the other lines count.
void ReadEach(const std::vector<Outline>& lines, const std::string& file, std::vector<std::string>& problems,
              const std::function<void(const Outline&)>& read);

float ToNumber(std::string_view text);
// Numbers between blanks, as many as are asked for.
std::vector<float> ToNumbers(std::string_view text, std::size_t least, std::size_t most);
inline std::vector<float> ToNumbers(std::string_view text, std::size_t count) {
    return ToNumbers(text, count, count);
}
// Values over time, or over another value that grows: "0 1, 0.5 1.2, 1 0".
std::vector<std::pair<float, float>> ToPoints(std::string_view text);

}
