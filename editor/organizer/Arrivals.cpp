/*
 * Works out which tools, boosters, lessons and events come at which place of an order, and whether
 * the level there can carry them. ReadAll gathers them once, each with the level of the game that
 * brings it. PlaceOf turns that level into a place of the order at hand, ArrivalsAt puts the level
 * there to the test, and FirstProblemOf walks over these places until something doesn't fit.
 */
#include "editor/organizer/Arrivals.h"

#include "base/Contains.h"
#include "base/Json.h"
#include "base/Text.h"
#include "match3/model/Kinds.h"
#include "platform/Files.h"
#include "platform/Localisation.h"
#include "player/events/LiveOpsEvents.h"
#include "session/GameValues.h"

#include <algorithm>

namespace ORVO::LevelEditor {

namespace {

// Whether something that the player brings along finds a piece to take the place of.
bool HasRoomForBoosters(const Match3::LevelView& level) {
    // One cell with a coloured piece is enough. A cell marked Non_Start_Booster doesn't count,
    // whatever else lies on it.
    return std::any_of(level.Layout.begin(), level.Layout.end(), [](const Match3::TileLayout& cell) {
        return !Contains(cell.Layouts, std::string("Non_Start_Booster")) &&
               std::any_of(cell.Layouts.begin(), cell.Layouts.end(), [](const std::string& word) {
                   const Match3::BlockKind* kind = Match3::BlockNamed(word);
                   return kind && kind->Type == Match3::BlockType::ColorBlock;
               });
    });
}

// WhyNot answers "" when the level can carry it. Null means that there is nothing to ask, as with
// events.
struct Known : Arrival {
    int Level = 0; // of the game, from 0
    std::string (*WhyNot)(const Match3::LevelView& level) = nullptr;
};

std::string HasLesson(const Match3::LevelView& level) {
    return level.Tutorial ? "its level has a lesson of its own, so the next one without brings it" : "";
}
std::string HasNoLesson(const Match3::LevelView& level) {
    return level.Tutorial ? "" : "its level has no lesson after which it could be told";
}
std::string IsFull(const Match3::LevelView& level) {
    return HasRoomForBoosters(level) ? "" : "its level leaves no room for it";
}

std::vector<Known> ReadAll() {
    std::vector<Known> all;
    const GameValues& values = GameValues::Instance();
    auto addItems = [&](const char* id, const std::array<int, 3>& after, auto whyNot) {
        for (int slot = 0; slot < int(after.size()); ++slot) {
            std::string item = Format("{0}_{1}", id, slot + 1);
            std::optional<ItemResources> face = values.GetItemResources(item);
            all.push_back({{"item/" + item, face ? Localisation::Translate(face->Name) : item, ""},
                           after[std::size_t(slot)], // which counts from 1: it is there in the next level
                           whyNot});
        }
    };
    addItems("power", values.PowerUnlockLevels, &HasLesson);
    addItems("booster", values.BoosterUnlockLevels, &IsFull);
    // Lesson levels count from 1 too, but the lesson comes in that very level: 3 becomes 2. An
    // item unlocked after level 3 keeps its 3, which from 0 is the fourth level.
    all.push_back({{"ui/guide", "what has to be collected", ""}, values.LessonLevels[0] - 1, &HasNoLesson});
    all.push_back({{"ui/guide", "that moves are limited", ""}, values.LessonLevels[1] - 1, &HasLesson});

    LiveOpsEvents calendar;
    if (std::optional<Json> read = Json::Parse(Assets::TryRead("data/Events.json")))
        try {
            FromJson(*read, calendar);
        } catch (const Error&) { // its own tests say so
        }
    calendar.Events.insert(calendar.Events.begin(), calendar.OnboardingEvent);
    for (const LiveOpsEvent& event : calendar.Events) {
        int level = event.MinLevel - 1;
        // Events that start at the same level are told once. The list grows in this loop, so the
        // check sees earlier events too. A MinLevel of 0 gives -1 and is left out.
        bool known = std::any_of(all.begin(), all.end(), [&](const Known& other) {
            return other.Level == level && other.Picture.starts_with("event/");
        });
        if (level >= 0 && !known)
            all.push_back({{"event/flower-1", "an event", ""}, level, nullptr});
    }
    return all;
}

// Read at the first call and then kept, so later changes to the values or the file don't show.
const std::vector<Known>& All() {
    static const std::vector<Known> all = ReadAll();
    return all;
}

}

// Players pass over places that wait for their level. Only those at the end count, as if they had it.
static int PlaceOf(const LevelOrder& order, int level) {
    // With levels at places 0 and 2 only, level 1 is at place 2. Level 3 isn't found in the loop:
    // end is 3 and level has come down to 1, which gives place 4.
    int end = 0;
    for (int place = 0; place < order.Count(); ++place)
        if (!order.IsEmpty(place)) {
            if (level-- == 0)
                return place;
            end = place + 1;
        }
    return end + level;
}

std::vector<Arrival> ArrivalsAt(const LevelOrder& order, int place) {
    std::vector<Arrival> here;
    // PlaceOf can give a place behind the end, so the count is checked before a level is asked
    // for.
    for (const Known& known : All())
        if (place < order.Count() && PlaceOf(order, known.Level) == place) {
            // Copies just the Arrival part, so a problem written below stays out of the shared
            // table.
            here.push_back(known);
            if (LevelPtr level = order.LevelAt(place); level && known.WhyNot && !IsDamaged(*level))
                here.back().Problem = known.WhyNot(level->definition);
        }
    return here;
}

std::string FirstProblemOf(const LevelOrder& order) {
    std::vector<int> places;
    for (const Known& known : All())
        places.push_back(PlaceOf(order, known.Level));
    // Sorted, so that the problem nearest the start is told. Places that come twice do no harm, as
    // the first problem ends the search.
    std::sort(places.begin(), places.end());
    for (int place : places)
        for (const Arrival& arrival : ArrivalsAt(order, place))
            if (!arrival.Problem.empty())
                return Format("Place {0} brings {1}, but {2}.", place + 1, arrival.Words, arrival.Problem);
    return "";
}

}
