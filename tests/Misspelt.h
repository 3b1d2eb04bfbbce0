#pragma once

#include "base/Text.h"

#include <algorithm>
#include <functional>
#include <string>
#include <vector>

namespace ORVO {

// Misspells each word of a text in its turn, and writes down what is found wrong then and wasn't before:
//
//     Nora enters left
//        Xora: t:2: "Xora" is nobody and nothing that a scene can do (+1)
//
// with how many more there are. A word that can be anything has nothing behind it. What is wrong with a line
// without its last word stands behind "...".
inline std::string MisspellEach(const std::string& text,
                                const std::function<std::vector<std::string>(const std::string&)>& problems) {
    const std::vector<std::string> before = problems(text);
    std::string told;
    for (std::size_t start = 0; start <= text.size();) {
        const std::size_t end = std::min(text.find('\n', start), text.size());
        told += text.substr(start, end - start) + "\n";
        for (std::size_t at = start; at < end; ++at) {
            const std::size_t next = std::min(text.find_first_of(" ,:\n", at), end);
            if (next == at)
                continue;
            const std::string word = text.substr(at, next - at);
            std::vector<std::string> others = {"X" + word.substr(1)};
            if (word.size() == 6 && word.find_first_not_of("0123456789abcdef") == word.npos)
                others.push_back(word.substr(1)); // of a colour
            for (const std::string& other : others) {
                std::vector<std::string> found = problems(std::string(text).replace(at, word.size(), other));
                std::erase_if(
                    found, [&](const std::string& problem) { return std::ranges::count(before, problem); });
                told += Format("        {0}: {1}{2}\n", other, found.empty() ? "" : found[0],
                               found.size() > 1 ? Format(" (+{0})", int(found.size()) - 1) : "");
            }
            at = next;
        }
        if (const std::size_t last = text.find_last_of(' ', end - 1);
            last > start && last < end && end > start)
            for (const std::string& problem : problems(std::string(text).erase(last, end - last)))
                if (!std::ranges::count(before, problem)) {
                    told += "        ...: " + problem + "\n";
                    break;
                }
        start = end + 1;
    }
    return told;
}

}
