/*
 * Reads whole files in chunks up to a limit, and finds names that are still free.
 */
#include "base/ReadFile.h"

#include "base/Error.h"

#include <filesystem>
#include <fstream>

namespace ORVO {

std::string ReadFile(const std::string& path) {
    constexpr std::size_t most = 1 << 28; // a device may never end
    std::ifstream file(path, std::ios::binary);
    std::string text;
    for (char part[1 << 16]; file && text.size() <= most; text.append(part, std::size_t(file.gcount())))
        file.read(part, sizeof part);
    // Only reaching the end sets eof, so a file that didn't open, or one left at the limit, throws
    // here.
    if (!file.eof() || file.bad())
        throw Error("\"" + path + (text.size() > most ? "\" is too long" : "\" can't be read"));
    return text;
}

std::string NameAside(const std::string& path, const char* why) {
    std::string aside = path + why;
    // Tries x.damaged, then x.damaged-2, x.damaged-3 and so on.
    for (int i = 2; std::filesystem::exists(aside); ++i)
        aside = path + why + "-" + std::to_string(i);
    return aside;
}

}
