#include "match3/scene/play/LevelLessons.h"

#include "base/Text.h"
#include "kit/tutorials/TutorialLayer.h"
#include "match3/model/Kinds.h"
#include "platform/Files.h"
#include "session/Player.h"

#include <algorithm>

namespace ORVO::Match3 {

namespace {

// Players from before lessons were remembered have had those of the levels that they had played. The keys of
// their words still tell the numbers of these.
constexpr const char* Before = "lessons_until_";

int LevelOf(const std::string& textKey) {
    constexpr std::string_view name = "TUTORIAL_LEVEL";
    std::size_t at = textKey.find(name);
    int level = 0;
    if (at != textKey.npos) {
        std::string number = textKey.substr(at + name.size());
        TryParseInt(number.substr(0, number.find('_')), level);
    }
    return level;
}

bool Speaks(const std::string& word, const std::string& thing) {
    if (thing == "Box" || thing == "ColorBox") {
        const BlockerKind* kind = BlockerNamed(word);
        return kind && kind->Type == (thing == "Box" ? BlockerType::Box : BlockerType::ColorBox);
    }
    return word == thing || word.starts_with(thing + "_");
}

// Where it lies; an entry alone shows nothing yet. Where gnomes hide isn't told: of them, it is all that may
// hide one.
std::pair<bool, std::vector<Point>> Find(const LevelView& level, const std::string& thing) {
    std::vector<Point> cells;
    auto add = [&](const std::vector<Point>& way) { cells.insert(cells.end(), way.begin(), way.end()); };
    if (thing == "Stream")
        for (const Stream& stream : level.Streams)
            add(stream.Locations);
    if (thing == "GardenHose")
        for (const Stream& hose : level.GardenHoses)
            add(hose.Locations);
    if (thing == "WormHole")
        for (const WormHole& hole : level.WormHoles)
            add({hole.Entry, hole.Exit});
    bool comes = !cells.empty();
    const bool hides = thing == "Hidden_Object";
    for (const TileLayout& cell : level.Layout) {
        auto lies = [&](const std::string& word) {
            return hides ? Speaks(word, "Grass") || Speaks(word, "Stone")
                         : Speaks(word, thing) && !word.ends_with("Entry");
        };
        for (const std::string& word : cell.Layouts)
            comes |= Speaks(word, thing);
        if (std::any_of(cell.Layouts.begin(), cell.Layouts.end(), lies))
            cells.push_back(cell.Location);
    }
    return {comes, cells};
}

}

LevelLessons::LevelLessons(std::string_view text) {
    for (const std::string& line : Split(std::string(text), '\n'))
        if (std::size_t equals = line.find('='); equals != line.npos && !line.starts_with('#'))
            Things.emplace_back(Trim(line.substr(0, equals)), Trim(line.substr(equals + 1)));
}

const LevelLessons& LevelLessons::Instance() {
    static const LevelLessons lessons(Assets::TryRead("data/lessons.txt"));
    return lessons;
}

void LevelLessons::Fit(LevelView& level, const Knows& knows) const {
    std::vector<Match3TutorialStepView> steps;
    if (level.Tutorial)
        steps = level.Tutorial->Steps;
    std::erase_if(steps, [&](const Match3TutorialStepView& step) { return knows(step.TextKey); });
    for (const auto& [textKey, thing] : Things) {
        bool told = std::any_of(steps.begin(), steps.end(),
                                [&, &key = textKey](const auto& step) { return step.TextKey == key; });
        if (told || knows(textKey))
            continue;
        auto [comes, cells] = Find(level, thing);
        if (!comes)
            continue;
        int height = 0; // of the middle one: the words keep off it
        for (Point cell : cells)
            height += cell.Y;
        bool high = !cells.empty() && height >= int(cells.size()) * 4;
        steps.push_back({"Tutorial_" + thing, textKey, {0, high ? -800 : -200}, std::move(cells), {}});
    }
    if (steps.empty())
        level.Tutorial.reset();
    else
        level.Tutorial = Match3TutorialView{std::move(steps)};
}

void LevelLessons::Fit(LevelView& level) const {
    Player& player = Player::Instance;
    auto findUntil = [&] {
        return std::find_if(player.TutorialTags.begin(), player.TutorialTags.end(),
                            [](const std::string& tag) { return tag.starts_with(Before); });
    };
    if (findUntil() == player.TutorialTags.end())
        player.AddSeenTutorial(Before + ToText(player.CurrentLevel));
    int until = 0;
    TryParseInt(findUntil()->substr(std::string_view(Before).size()), until);
    Fit(level, [&](const std::string& textKey) {
        int number = LevelOf(textKey);
        return (number > 0 && number < until) || player.HasSeenTutorial(TutorialLayer::TagOf(textKey));
    });
}

void LevelLessons::Remember(const std::string& textKey) {
    Player::Instance.AddSeenTutorial(TutorialLayer::TagOf(textKey));
}

}
