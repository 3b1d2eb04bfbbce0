/*
 * Bytes travel with the eight raw bytes of their 64-bit FNV-1a sum behind them, lowest byte first.
 * Reading them back cuts that tail off, sums the rest again and compares.
 */
#include "base/Checksum.h"

namespace ORVO {

namespace {

constexpr std::size_t SealSize = 8;

std::string Seal(std::string_view bytes) {
    std::uint64_t sum = Checksum(bytes);
    std::string seal;
    for (std::size_t i = 0; i < SealSize; ++i)
        seal += char(sum >> 8 * i);
    return seal;
}

}

std::uint64_t Checksum(std::string_view bytes) {
    std::uint64_t sum = 14695981039346656037u; // FNV-1a
    for (unsigned char byte : bytes)
        sum = (sum ^ byte) * 1099511628211u;
    return sum;
}

std::string Sealed(const std::string& bytes) { return bytes + Seal(bytes); }

std::optional<std::string> Unsealed(std::string bytes) {
    // Eight bytes could hold nothing but a seal, so sealed empty bytes yield none as well.
    if (bytes.size() <= SealSize)
        return std::nullopt;
    std::string seal = bytes.substr(bytes.size() - SealSize);
    bytes.resize(bytes.size() - SealSize);
    return Seal(bytes) == seal ? std::optional(std::move(bytes)) : std::nullopt;
}

}
