/*
 * Turns a text list of drawings into Picture records, one line at a time. The first two words of a
 * line are a name and a drawing, and each further word is an option that sets a field of the
 * record. A line may yield up to two more records, copied only after its options are read so that
 * they inherit them. The first mistake throws an Error that tells its place, so a caller never
 * gets half a list.
 */
#include "tools/atlas/AtlasList.h"

#include "base/Error.h"
#include "base/Text.h"
#include "tools/atlas/Shade.h"

#include <charconv>
#include <fstream>
#include <map>
#include <sstream>

namespace ORVO::AtlasTool {

// As many numbers as asked for, with commas between them.
static bool ReadNumbers(std::string_view text, float* numbers, int count) {
    std::vector<std::string> parts = Split(text, ',');
    if (int(parts.size()) != count)
        return false;
    for (int i = 0; i < count; ++i) {
        const std::string& part = parts[i];
        auto [end, error] = std::from_chars(part.data(), part.data() + part.size(), numbers[i]);
        // A number must fill its part: "12px" stops at the p and is refused. from_chars also takes
        // "inf" and "nan", hence the last test.
        if (error != std::errc() || end != part.data() + part.size() || !std::isfinite(numbers[i]))
            return false;
    }
    return true;
}

static void ReadOption(Picture& picture, const std::string& word) {
    std::size_t equals = word.find('=');
    // Without an equals sign the whole word is the option and the value is empty, which suits
    // "outdoors" but makes "part" fail below.
    std::string option = word.substr(0, equals), value = equals < word.size() ? word.substr(equals + 1) : "";
    Vec2 joint, cell;
    bool good = true;
    if (option == "part")
        good = !(picture.Part = value).empty();
    else if (option == "border")
        good = ReadNumbers(value, picture.Border.data(), 4);
    else if (option == "pivot")
        good = ReadNumbers(value, &picture.Pivot.X, 2);
    else if (option == "joint")
        good = ReadNumbers(value, &joint.X, 2), picture.Joint = joint;
    else if (option == "cell")
        good = ReadNumbers(value, &cell.X, 2) && cell.X > 0 && cell.Y > 0, picture.Cell = cell;
    else if (option == "scale")
        good = ReadNumbers(value, &picture.Scale, 1) && picture.Scale > 0 && picture.Scale <= 16;
    else if (option == "pen")
        good = ReadNumbers(value, &picture.Pen, 1) && picture.Pen > 0 && picture.Pen <= 4;
    else if (option == "casts")
        good = !(picture.Casts = value).empty();
    else if (option == "outdoors")
        picture.Outdoors = true;
    else
        throw Error(Format("{0}: there is no option \"{1}\"", picture.Where, option));
    if (!good)
        throw Error(Format("{0}: \"{1}\" can't be read", picture.Where, word));
}

std::vector<Picture> ReadList(const std::string& path) {
    std::ifstream file(path);
    if (!file)
        throw Error(path + ": can't be opened");
    std::vector<Picture> pictures;
    std::map<std::string, std::string> places;
    std::string line;
    // Blank and comment lines count too, so that Where matches the line in an editor.
    for (int number = 1; std::getline(file, line); ++number) {
        std::istringstream words(line.substr(0, line.find('#')));
        Picture picture;
        picture.Where = Format("{0}:{1}", path, number);
        if (!(words >> picture.Name))
            continue;
        if (!(words >> picture.File))
            throw Error(Format("{0}: \"{1}\" has no drawing", picture.Where, picture.Name));
        for (std::string word; words >> word;)
            ReadOption(picture, word);
        auto [first, isNew] = places.emplace(picture.Name, picture.Where);
        if (!isNew)
            throw Error(
                Format("{0}: \"{1}\" was already named at {2}", picture.Where, picture.Name, first->second));
        pictures.push_back(picture);
        if (!picture.Casts.empty()) {
            // This reference holds only until pictures grows again.
            Picture& shade = pictures.emplace_back(picture);
            shade.Name = picture.Casts;
            shade.Scale = ShadeScale;
            shade.IsShade = true;
        }
        if (picture.Outdoors) {
            Picture& small = pictures.emplace_back(picture);
            // "trees/oak" becomes "trees/outdoors/oak". Without a slash rfind gives npos, which
            // plus one wraps to 0, so "oak" becomes "outdoors/oak".
            small.Name.insert(small.Name.rfind('/') + 1, "outdoors/");
            small.Scale = OutdoorScale;
            small.Pen = OutdoorPen;
        }
    }
    return pictures;
}

}
