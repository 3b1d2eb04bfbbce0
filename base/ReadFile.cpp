#include "base/ReadFile.h"

#include "base/Error.h"

#include <filesystem>
#include <fstream>
#include <sstream>

namespace ORVO {

std::string ReadFile(const std::string& path) {
    std::ifstream file(path, std::ios::binary);
    std::ostringstream text;
    bool isEmpty = file && file.peek() == EOF && !file.bad(); // which a stream takes for a failure
    if (!file || !(isEmpty || text << file.rdbuf()))
        throw Error("\"" + path + "\" can't be read");
    return text.str();
}

std::string NameAside(const std::string& path, const char* why) {
    std::string aside = path + why;
    for (int i = 2; std::filesystem::exists(aside); ++i)
        aside = path + why + "-" + std::to_string(i);
    return aside;
}

}
