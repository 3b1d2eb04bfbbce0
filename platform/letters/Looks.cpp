/*
 * Reads the looks from their file on the first request and finds them by name from then on. Read
 * throws at the first word of a line that it can't use; Get catches that line by line, so one bad
 * line costs only itself.
 */
#include "platform/letters/Looks.h"

#include "base/Text.h"
#include "platform/Colours.h"
#include "platform/Engine.h"
#include "platform/Files.h"

#include <deque>
#include <set>
#include <sstream>

namespace ORVO {

// The name comes first, then words of the form key=value, with commas and no spaces between
// values. Numbers are hundredths: an outline of 4 is 0.04 of the text's size.
TextLook TextLook::Read(std::string_view line) {
    std::istringstream words{std::string(line)};
    TextLook look;
    words >> look.Name;
    for (std::string word; words >> word;) {
        std::size_t equals = word.find('=');
        std::string what = word.substr(0, equals);
        std::vector<std::string> values = Split(equals < word.size() ? word.substr(equals + 1) : "", ',');
        // Has to run before any value is used, as it alone makes sure that values[i] exists.
        auto need = [&](std::size_t count) {
            if (values.size() != count)
                throw Error(Format("The look \"{0}\" has an unreadable \"{1}\"", look.Name, word));
        };
        auto part = [&](int i) { return float(ParseReal(values[i])) / 100; };
        if (what == "fill") {
            need(1);
            look.Fill = ToColour(values[0]);
        } else if (what == "bottom") {
            need(1);
            look.Bottom = ToColour(values[0]);
        } else if (what == "outline") {
            need(2);
            look.Outline = ToColour(values[0]);
            look.OutlineWidth = part(1);
        } else if (what == "shadow") {
            need(4);
            look.Shadow = ToColour(values[0]).WithAlpha(part(1));
            look.ShadowDown = part(2);
            look.ShadowBlur = part(3);
        } else {
            throw Error(Format("The look \"{0}\" has an unknown \"{1}\"", look.Name, what));
        }
    }
    return look;
}

// The list doesn't change once it is built, so a label can keep the address of its look.
const TextLook& TextLook::Get(std::string_view name) {
    static const std::deque<TextLook> looks = [] {
        std::deque<TextLook> all;
        int number = 0;
        for (const std::string& line : Split(Assets::TryRead("fonts/looks.txt"), '\n'))
            try {
                // Counted before reading, so that empty lines and remarks count too and the log
                // names the right line.
                ++number;
                if (std::string text = Trim(line.substr(0, line.find('#'))); !text.empty()) {
                    // The line is in the list before it is compared. Of two with one name the
                    // earlier is found, as the search starts at the front.
                    all.push_back(Read(text));
                    for (std::size_t i = 0; i + 1 < all.size(); ++i)
                        if (all[i].Name == all.back().Name)
                            throw Error(Format("\"{0}\" is there twice", all[i].Name));
                }
            } catch (const Error& error) {
                Log::Error(Format("fonts/looks.txt:{0}: {1}", number, error.what()));
            }
        // Even without a usable line there is one look, which front() below relies on.
        if (all.empty())
            all.emplace_back();
        return all;
    }();
    for (const TextLook& look : looks)
        if (look.Name == name)
            return look;
    static std::set<std::string, std::less<>> missing;
    // Logs each missing name once, however often it is asked for.
    if (missing.emplace(name).second)
        Log::Error(Format("fonts/looks.txt: there is no look \"{0}\"", name));
    return looks.front();
}

}
