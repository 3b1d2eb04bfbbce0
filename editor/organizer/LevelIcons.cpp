/*
 * Boils the first board of a level down to three sorted lists of ids, and finds the sprite for an
 * id. IconsOf sends each word of each cell through AddIcon, which picks a list by how the word
 * begins and often shortens it. Words with a number at the end are merged by family, so Chain_1
 * and Chain_3 leave Chain_3. IconPicture takes such an id apart again into a name and a number of
 * layers.
 */
#include "editor/organizer/LevelIcons.h"

#include "base/Contains.h"
#include "base/Text.h"
#include "editor/scene/BrushPicture.h"

#include <algorithm>
#include <map>

namespace ORVO::LevelEditor {

namespace {

using List = std::vector<std::string>;

void AddIfUnique(List& list, const std::string& id) {
    if (!Contains(list, id))
        list.push_back(id);
}

// Without an underscore rfind gives npos, and npos + 1 is 0: the whole word comes back, which then
// fails to parse as a number.
std::string LastPart(const std::string& id) { return id.substr(id.rfind('_') + 1); }

// Of a family only the one with the highest number stays.
void AddIfUniqueWithRank(List& list, const std::string& id) {
    // "Box_Color_2" and "Box_2" are of two families that begin alike. The search below therefore
    // has to keep the colored ones out when it looks for a plain box.
    bool colored = id.starts_with("Box_Color"), box = id.starts_with("Box") && !colored;
    std::string family = colored ? "Box_Color" : box ? "Box" : id.substr(0, id.find('_'));
    auto member = std::find_if(list.begin(), list.end(), [&](const std::string& other) {
        return other == family ||
               (other.starts_with(family + "_") && !(box && other.starts_with("Box_Color")));
    });
    if (member == list.end())
        return list.push_back(id);
    // Compared as numbers, so 10 beats 9. Unless both end in a number, the one already in the list
    // stays.
    int rank = 0, present = 0;
    if (TryParseInt(LastPart(id), rank) && TryParseInt(LastPart(*member), present) && present < rank)
        *member = id;
}

bool StartsWithAny(const std::string& word, std::initializer_list<const char*> beginnings) {
    return std::any_of(beginnings.begin(), beginnings.end(),
                       [&](const char* beginning) { return word.starts_with(beginning); });
}

// The first test that fits ends the search, so their order matters: "Box_Red_2" must become
// "Box_Color_2" before the plain test for "Box" further down sees it.
void AddIcon(LevelIcons& icons, const std::string& word) {
    // A part that isn't there is empty, so "Box_3" has no third one and goes on as a plain box.
    auto part = [&](std::size_t index) {
        List parts = Split(word, '_');
        return index < parts.size() ? parts[index] : "";
    };
    if (word.starts_with("Box") && !part(2).empty())
        return AddIfUniqueWithRank(icons.Blockers, "Box_Color_" + part(2));
    if (word.starts_with("Lock"))
        return AddIfUniqueWithRank(icons.Blockers, "Lock_" + part(1));
    // The middle part is dropped: "Rope_Top_2" is entered as "Rope_2", and IconPicture puts "Top"
    // back.
    if (word.starts_with("Rope"))
        return AddIfUniqueWithRank(icons.Blockers, "Rope_" + part(2));
    // Entered by the bare name, so that each of them appears once whatever follows it in the word.
    for (const char* name : {"Rock", "Mushroom", "Statue", "MysteryBag", "Bubble"})
        if (word.starts_with(name))
            return AddIfUnique(icons.Blockers, name);
    if (StartsWithAny(word, {"Box", "Chain", "Honey", "Dirt", "Gem", "Ice", "Grass", "Brown", "Stone", "Ivy",
                             "FlyTrap", "TallGrass"}))
        return AddIfUniqueWithRank(icons.Blockers, word);
    for (const char* name : {"Wall", "Growing", "Lawn_Mower"})
        if (word.starts_with(name))
            return AddIfUnique(icons.Miscs, name);
    if (StartsWithAny(word, {"Water", "Tunnel", "Bunny"}))
        return AddIfUnique(icons.Miscs, word);
    for (const char* name : {"Move_Bonus", "Firework", "Key", "Boom_Box"})
        if (word.starts_with(name))
            return AddIfUnique(icons.Helpers, name);
    if (word.starts_with("Booster"))
        AddIfUniqueWithRank(icons.Helpers, word);
    else if (word.starts_with("Color_Booster"))
        AddIfUnique(icons.Helpers, word);
    else if (const Match3::BlockKind* kind = Match3::BlockNamed(word); // those with a goal are shown by it
             kind && !kind->Goal && !kind->Has(Match3::MatchesColor))
        AddIfUnique(icons.Blockers, std::string(kind->Word));
}

}

LevelIcons IconsOf(const Match3::LevelView& level) {
    LevelIcons icons;
    // A level with several boards has them in Layouts and only the first counts; otherwise its one
    // board is Layout.
    for (const Match3::TileLayout& cell : level.Layouts.empty() ? level.Layout : level.Layouts.front().Grid)
        for (const std::string& word : cell.Layouts)
            AddIcon(icons, word);
    if (!level.Streams.empty())
        AddIfUnique(icons.Miscs, "Stream");
    if (!level.WormHoles.empty())
        AddIfUnique(icons.Miscs, "WormHole");
    // A chance above 0 lets brown blocks come in though none stands on the board. If a "Brown_2"
    // is there already, it stays, since the bare word has no number to beat it.
    if (!level.Difficulties.empty())
        for (const Match3::Probability& chance : level.Difficulties.front().Probabilities)
            if (chance.Color == Match3::BlockColor::Brown && chance.ProbabilityAmount > 0)
                AddIfUniqueWithRank(icons.Blockers, "Brown");
    // The same things give the same row, in whatever order the cells named them.
    for (List* list : {&icons.Blockers, &icons.Helpers, &icons.Miscs})
        std::sort(list->begin(), list->end());
    return icons;
}

std::string IconPicture(const std::string& id) {
    // For names whose picture goes by another name: "Rope_2" is drawn as "Rope_Top" with 2 layers.
    static const std::map<std::string, const char*> brushes = {
        {"Box_Color", "Box_Purple"},
        {"MysteryBag", "MysteryBag_Purple"},
        {"Rope", "Rope_Top"},
        {"Wall", "Wall_Top"},
        {"Growing", "Grower"},
        {"Lawn_Mower", "Lawn_Mower_Green"},
        {"Firework", "Firework_Red"},
        {"Key", "Key_White"},
        {"Hidden", "Biscuit"},
        {"Chestnut", "Brown"},
        {"BonusMove", "Move_Bonus"},
        {"ColorBox", "Box_Purple"},
        {"LawnMower", "Lawn_Mower_Green"},
        {"Butterfly", "Butterfly_Purple"},
        {"BoomBox", "Boom_Box"},
        {"TableCloth", "TableCloth_Red"},
    };
    int layers = 0;
    std::string name = id;
    // Cut only at a number: "Chain_2" gives "Chain" and 2, while "Move_Bonus" stays whole with 0
    // layers.
    if (TryParseInt(LastPart(id), layers))
        name = id.substr(0, id.rfind('_'));
    auto brush = brushes.find(name);
    auto type = ObjectTypeNamed(brush != brushes.end() ? brush->second : name);
    return type ? BrushPicture(type, layers) : "";
}

}
