#pragma once

#include <cstdint>
#include <string>

namespace ORVO {

// Durations and numbers as the player reads them in their language.
namespace StringUtils {

void InitializeTerms(); // again whenever the language has changed

// At most so many units, the largest first: "1h 20m". Seconds also when there are none.
std::string MilisecondsToTimeString(std::int64_t miliseconds, int maxUnits);
std::string GetNumberString(int number);   // 1.234.567
std::string GetNumberString(float number); // with one decimal

}

}
