#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace ORVO {

std::uint64_t Checksum(std::string_view bytes); // other bytes, another number

// What is kept in a file for bad days carries its sum along, and damage to it is noticed.
std::string Sealed(const std::string& bytes);
std::optional<std::string> Unsealed(std::string bytes); // none for damaged ones

}
