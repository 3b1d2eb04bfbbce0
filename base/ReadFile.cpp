#include "base/ReadFile.h"

#include "base/Error.h"

#include <fstream>
#include <sstream>

namespace ORVO {

std::string ReadFile(const std::string& path) {
    std::ifstream file(path, std::ios::binary);
    std::ostringstream text;
    if (!file || !(text << file.rdbuf()))
        throw Error("\"" + path + "\" can't be read");
    return text.str();
}

}
