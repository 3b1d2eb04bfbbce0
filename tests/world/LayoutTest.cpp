/*
 * Checks the world, the story and the prices that ship with the game against each other, and the
 * checks themselves against mistakes made on purpose. The tests of shipped content gather their
 * problems in a list and hand it over at the end, so that one run names them all. Where it can, a
 * problem says the file and line to change. The tests of sight and touch first carry out every
 * repair, because what has been built may hide people or catch a finger. The last test reads small
 * texts of the world's language, each into a world of its own.
 */
#include "platform/Drawing.h"
#include "platform/EmptyParts.h"
#include "platform/Files.h"
#include "platform/Input.h"
#include "platform/Walking.h"
#include "session/CurrentTitle.h"
#include "story/StoryCheck.h"
#include "tests/Content.h"
#include "tests/world/WorldTest.h"
#include "world/WorldTasks.h"
#include "world/objects/SeasonalStation.h"
#include "world/objects/WeatherControl.h"
#include "world/people/WorldCharacterController.h"
#include "world/scene/Sightlines.h"
#include "world/scene/WorldLayout.h"

#include <algorithm>
#include <set>

using namespace ORVO;

namespace {

// --- The world as designers have made it ---

class LayoutTest : public WorldTest {
protected:
    // "garden.txt:12", where a line says that.
    static std::string FindLine(const std::string& thing) {
        // Commas become spaces and one more space is put at the end, so a name ends where its word
        // ends: "spot Bell" finds "spot Bell, ..." but not "spot Belfry". The number goes up
        // before each comparison, so lines count from 1. What no file says comes back unchanged.
        for (const auto& file : std::filesystem::directory_iterator("assets/world")) {
            int number = 0;
            for (const std::string& line : Split(ReadFile(file.path()), '\n'))
                if (++number, (Replace(Trim(line), ",", " ") + " ").starts_with(thing + " "))
                    return Format("{0}:{1}", file.path().filename().string(), number);
        }
        return thing;
    }
};

}

// Whatever the game finds wrong as it begins is in its log, whichever file it is in.
TEST_F(LayoutTest, TheShippedWorldIsSound) {
    EnterAndWait();
    std::vector<std::string> problems;
    // Behind the seven characters of "Error: " the text up to the next colon is taken for a file:
    // "Error: world/a.txt:3: ..." gives "world/a.txt". Only errors about an asset that exists are
    // picked out here.
    for (const std::string& line : Log::Recent())
        if (line.starts_with("Error: ") && Assets::Exists(line.substr(7, line.find(':', 7) - 7)))
            problems.push_back(line.substr(7));
    // These errors are told below as problems with their file, so the log's count has to allow for
    // them.
    ExpectedErrors = int(problems.size());
    ExpectSound("", problems);
    ExpectSound("story", MissingPlaces(StoryBook::Instance().Places));
    ExpectSound("story", ImpossibleSteps(ScenesOf(StoryBook::Instance())));
    ExpectSound("story", NeverRepaired(StoryBook::Instance().Places, ScenesOf(StoryBook::Instance())));
    const std::vector<StoryCharacter>& people = StoryBook::Instance().StoryCharacters;
    // The people that a new player's world begins with must also be known to the story, by their
    // internal names.
    for (const std::string& name : Player::Instance.WorldState.WorldCharacters)
        if (std::none_of(people.begin(), people.end(), [&](auto& one) { return one.InternalName == name; }))
            ExpectSound("", {WithLine("assets",
                                      "data/Accounts.json: NewPlayer.WorldCharacters: there is no " + name)});
}

TEST_F(LayoutTest, WhatTheStoryNamesAndTheWorldLacksIsTold) {
    EnterAndWait();
    // A copy, so that the changes below don't reach the story book that the game itself uses.
    StoryPlaces places = StoryBook::Instance().Places;
    places.Repairs.Set("Bell Tower", 1); // a name that has been changed in one of the two
    places.Repairs.Set("Sign", 2);
    places.Looks.push_back("Bell");
    places.Spots.push_back("Belfry");
    // Each place is looked up here by its kind and name, and the numbers 5 to 9 come back in the
    // expected messages.
    places.Lines = {{"repairs Sign", 5},
                    {"repairs Bell Tower", 6},
                    {"repairs Gate", 7},
                    {"looks Bell", 8},
                    {"spots Belfry", 9}};
    // The place beside a repair is an object named after it with " Side" behind. Renamed, it
    // leaves the repair "Gate" in the world but nowhere to stand.
    Scenes::FindActive("Gate Side")->Name = "Beside the Gate";
    std::vector<std::string> missing = MissingPlaces(places);
    std::ranges::sort(missing);
    EXPECT_EQ(Join(missing, "\n"), "book.txt:5: ../world has only 1 steps of \"Sign\"\n"
                                   "book.txt:6: ../world has no repair \"Bell Tower\"\n"
                                   "book.txt:7: nobody can stand beside \"Gate\" in ../world\n"
                                   "book.txt:8: ../world has no look \"Bell\"\n"
                                   "book.txt:9: ../world has no spot \"Belfry\"");
    // Steps count from 0, so two steps of "Sign" ask for a "repair Sign 1". The bell tower has a
    // single step and is named without a number.
    EXPECT_EQ(Join(NeverRepaired(places, ScenesOf(StoryBook::Instance())), "\n"),
              "book.txt:5: no scene says \"repair Sign 1\"\n"
              "book.txt:6: no scene says \"repair Bell Tower\"");
}

TEST_F(LayoutTest, WhatAThingCannotDoIsTold) {
    EnterAndWait();
    // Only the second and third lines are wrong. The first and the last are there to show that
    // what can be done brings no message.
    const SceneText scene = {
        "test", "", "chapter-9.txt",
        Outline::Read("show Bunting\nhide Sign\ntrigger Open of Gate\ntrigger OnClick of cat").Below};
    EXPECT_EQ(Join(ImpossibleSteps({&scene}), "\n"),
              "chapter-9.txt:2: \"Sign\" can't be shown or hidden: it isn't `remembered` in ../world\n"
              "chapter-9.txt:3: nothing of \"Gate\" does \"Open\"");
}

// Whoever watches a repair, or stands somewhere in a scene, is seen there, whatever has been built by then.
TEST_F(LayoutTest, TheShippedPlacesOfPeopleAreInSight) {
    EnterAndWait();
    // Hands every step of every repair to FixStep, so the places are judged in the finished world,
    // where the most can stand in the way.
    for (FixGroup* repair : Scenes::All<FixGroup>())
        for (int step = 0; step < int(repair->FixSteps.size()); ++step)
            repair->FixStep(step, true, false);
    Engine::RunFor(1);
    Sightlines garden;
    garden.Add(*World::Instance->WorldTransform);
    std::vector<std::string> problems;
    auto look = [&](const std::string& name, const std::string& line, const std::string& who) {
        // The name must be in the world, as the result is used at once. MissingPlaces names those
        // that aren't, in the test of the sound world.
        const SceneObject& spot = *World::Instance->WorldTransform->FindBelow(name);
        if (!spot.Components().empty() || name == "Swing Seat")
            return; // something is there, or they sit
        const Vec3 place = spot.Position();
        // Asks the whole garden first. Only if that fails is each child of the world tried alone,
        // to find the one to blame. If several fail alone, the last is named; if none does,
        // because it takes them together, the general words in `others` stay.
        auto expect = [&](auto isFine, const char* verb, const char* others) {
            if (isFine(garden))
                return;
            std::string what = others; // unless a single thing does it
            for (const SceneObject* thing : World::Instance->WorldTransform->Children()) {
                Sightlines alone;
                alone.Add(*thing);
                if (!isFine(alone))
                    what = thing->Name;
            }
            problems.push_back(Format("{0}: {1} {2} {3}", FindLine(line), who, verb, what));
        };
        expect([&](auto& all) { return all.IsSeen(place); }, "is hidden by", "what stands before them");
        if (name != "Hedge Side") // it is longer than anybody is wide
            expect([&](auto& all) { return all.HidesNothing(place); }, "hides", "what stands behind them");
    };
    // A spot has its own name in the world, while a repair is looked at from its side: "Gate"
    // leads to the object "Gate Side", yet the line to find is "repair Gate".
    for (const std::string& spot : StoryBook::Instance().Places.Spots)
        look(spot, "spot " + spot, "who stands at " + spot);
    for (const auto& [name, steps] : StoryBook::Instance().Places.Repairs)
        look(name + " Side", "repair " + name, "who stands beside " + name);
    ExpectSound("world", problems);
}

TEST_F(LayoutTest, TheShippedLooksAreChosenWhereTheyAreTouched) {
    EnterAndWait();
    for (FixGroup* repair : Scenes::All<FixGroup>())
        for (int step = 0; step < int(repair->FixSteps.size()); ++step)
            repair->FixStep(step, true, false);
    std::vector<UpgradeGroup*> looks = Scenes::All<UpgradeGroup>();
    // A look without a choice gets its first, so that each shows something while the others are
    // tried.
    for (UpgradeGroup* look : looks)
        if (look->GetCurrentChoice() == WorldState::NoChoice)
            look->SetChoice(0, true);
    Engine::RunFor(5); // until the last light hangs
    // Takes the hits in the order they come and climbs from each one that has a collider to the
    // nearest look above it. A hit that belongs to no look doesn't end the search; the next one is
    // tried. Null means that the finger chooses nothing.
    auto chosenAt = [](Vec2 screen) -> const SceneObject* {
        for (const SceneObject* hit : Input::HitsAt(screen))
            if (hit->Get<Collider>())
                for (; hit; hit = hit->Parent())
                    if (hit->Get<UpgradeGroup>())
                        return hit;
        return nullptr;
    };
    // A set, because several choices of one look may bring the same message.
    std::set<std::string> problems;
    for (UpgradeGroup* look : looks)
        for (int choice = 0; choice < int(look->UpgradeChoices.size()); ++choice) {
            look->SetChoice(choice, true);
            std::vector<Vec3> seen;
            Vec3 middle;
            // Collects the points of this choice that can be both seen and touched. Each picture
            // is sampled in the middle of 32 by 32 cells: cell 33 is column 1 of row 1, at 1.5 /
            // 32 = 0.046875 both ways. Parts without a collider, inactive parts and empty spots of
            // a picture don't count.
            for (const SpriteRenderer* part :
                 look->UpgradeChoices[choice].Object->GetAllInChildren<SpriteRenderer>())
                for (int cell = 0; cell < 32 * 32; ++cell) {
                    const Sprite& picture = *part->Picture;
                    Vec2 place = {(cell % 32 + 0.5f) / 32, (cell / 32 + 0.5f) / 32};
                    if (part->Object().Get<Collider>() && part->Object().IsActiveInScene() &&
                        !IsEmptyAt(picture, place))
                        seen.push_back(part->Object().ToWorld().Point(
                            {(place.X - picture.Pivot.X) * picture.Width / 100,
                             (place.Y - picture.Pivot.Y) * picture.Height / 100}));
                }
            if (seen.empty())
                continue; // the colour of something else
            for (Vec3 place : seen)
                middle = middle + place * (1 / float(seen.size()));
            // The average may fall into a gap, as in a ring or between two parts. So the finger
            // goes to the sampled point nearest to it, where there is surely something to touch.
            middle = *std::min_element(seen.begin(), seen.end(), [&](Vec3 a, Vec3 b) {
                return Distance(a, middle) < Distance(b, middle);
            });
            // The camera is moved first, since the point on the screen depends on where it looks.
            Eye().SetFocusPoint(middle, 16);
            const SceneObject* chosen = chosenAt(Eye().Camera().WorldToScreen(middle));
            if (const std::string& name = look->Object().Name; chosen != &look->Object())
                problems.insert(Format("{0}: a finger on {1} chooses {2}", FindLine("look " + name), name,
                                       chosen ? chosen->Name : "nothing"));
        }
    ExpectSound("world", {problems.begin(), problems.end()});
}

// The counterpart of the test of places: if HidesNothing always said yes, that one would pass and
// this one fail.
TEST_F(LayoutTest, SomebodyBeforeALongTableHidesAPartOfIt) {
    EnterAndWait();
    const FixGroup& table = Repair("Long Table");
    Sightlines work;
    work.Add(*table.FixSteps[0].ActivateObjects[0].ActivateObject, true);
    // Steps along the table by tenths from -2 to 2, always 0.6 before it; at each of these places
    // a part of the table must be hidden.
    for (float aside = -2; aside <= 2; aside += 0.1f)
        EXPECT_FALSE(work.HidesNothing(table.Object().Position() + Vec3(aside, 0, -0.6f))) << aside;
}

TEST_F(LayoutTest, TheShippedDecorationsHaveLooksAndPrices) {
    Enter();
    std::vector<std::string> problems;
    // Takes whatever can be asked for yes or no, such as pointers and comparisons, and goes on
    // after a problem.
    auto expect = [&](const auto& sound, const std::string& problem) {
        if (!sound)
            problems.push_back(problem);
    };
    expect(World::Instance->UpgradeTutorialTarget, "world: no look is `learned`");
    std::vector<SeasonalStation*> beds = Scenes::All<SeasonalStation>();
    expect(std::count_if(beds.begin(), beds.end(), [](auto* bed) { return bed->TeachesHarvest; }) == 1,
           "world: one station is `learned`, no more and no less");
    const std::string file = "data/title/UpgradeGroupSettings.json: ";
    const UpgradeGroupSettings& prices = CurrentTitle().UpgradeGroupSettings;
    // Prices and world are compared both ways: here each price needs its look, and below each look
    // needs its price.
    for (const auto& [name, choices] : prices.UpgradeGroups)
        expect(World::GetUpgradeGroup(name),
               file + "UpgradeGroups." + name + " has a price and is not in the world");
    for (const UpgradeGroup* group : Scenes::All<UpgradeGroup>()) {
        const std::string& name = group->Object().Name;
        expect(group->UpgradeChoices.size() >= 3, "world: " + name + " has less than three looks");
        expect(prices.UpgradeGroups.Contains(name), file + name + " of the world has no price");
        for (const UpgradeChoice& choice : group->UpgradeChoices)
            expect(choice.Icon && choice.Object, "world: " + choice.NameTerm + " has no picture");
    }
    const auto pass = FromJson<StarPass>(Json::ParseOrThrow(Assets::Read("data/StarPass.json")));
    for (const Season& season : pass.Seasons)
        for (std::size_t tier = 0; tier < season.Tiers.size(); ++tier)
            for (const auto& [name, rewards] : {std::pair("FreeRewards", &season.Tiers[tier].FreeRewards),
                                                {"StarPassRewards", &season.Tiers[tier].StarPassRewards}})
                for (const Resource& reward : *rewards)
                    expect(reward.ResourceType < ResourceType::Upgrade || World::GetRewardIcon(reward),
                           Format("data/StarPass.json: season {0}.Tiers[{1}].{2} bring \"{3}\", which is not "
                                  "in the world",
                                  season.Id, int(tier), name, reward.ID));
    // Changes each problem in place, and only after all are gathered, since the checks above name
    // the data file without a line.
    for (std::string& problem : problems)
        problem = WithLine("assets", problem);
    ExpectSound("", problems);
}

// --- The language ---

TEST_F(LayoutTest, MistakesAreNamedByFileAndLine) {
    // A text of the language and everything that must be said about it, joined by line breaks. An
    // empty problem means that the text has to be accepted, which guards against complaints about
    // good texts.
    struct Mistake {
        const char* Text;
        const char* Problem;
    };
    Enter();
    for (const Mistake& mistake : {
             Mistake{"picture world/tree at 1 2, size 2", ""},
             Mistake{"picture world/nothing at 1 2", "t:1: there is no picture \"world/nothing\""},
             Mistake{"picture world/tree, sizes 2", "t:1: \"sizes\" means nothing for \"picture\""},
             Mistake{"picture world/tree, size 2, size 3", "t:1: \"size\" is there twice"},
             Mistake{"picture world/tree at 1 2 3", "t:1: \"1 2 3\" are not two numbers"},
             Mistake{"repair A\nrepair A", "t:2: there is a repair A already"},
             Mistake{"statue world/tree", "t:1: \"statue\" is nothing that the world knows"},
             Mistake{"repair A\n  step\n    removes B", "t:3: there is nothing called \"B\""},
             Mistake{"repair A\n  step\n    removes B\npicture world/tree, called B",
                     ""}, // also further below
             Mistake{"repair A\n  step\n    picture world/tree, with glitter",
                     "t:3: there is no effect \"glitter\""},
             Mistake{"look A\n  choice world/tree", "t:2: there is no text WORLD/UPGRADES/A/1"},
             Mistake{"walkable\n  1 1, 2 2",
                     "t:2: a shape has three corners or more, like \"390 372, 410 372, 400 380\""},
             Mistake{"light c4dcc0\n  near the house",
                     "t:2: light lies somewhere, like \"401 380, reach 8 5\""},
             Mistake{"person Tom\n  does flies happy",
                     "t:2: \"flies happy\" is no gesture with a face, like \"waves happy\""},
             Mistake{"person Eda\n  does waves happy", "t:1: story/book.txt knows no \"Eda\""},
             Mistake{"socket A\n  Eda waves happy", "t:2: story/book.txt knows no \"Eda\""},
             Mistake{"look Sign, glad Eda", "t:1: story/book.txt knows no \"Eda\""},
             Mistake{"figure dog\n  loop walks 1", "t:1: the first thing that an animal does is \"stands\""},
             Mistake{"figure dog\n  loop stands 0",
                     "t:1: what an animal does has a name and a length, like \"loop sits 3\""},
             Mistake{"figure dog\n  loop stands 1\n    Tail up 1", "t:1: needs 2 numbers here"},
             Mistake{"figure dog\n  loop stands 1\n    Tail 0 1, 1 2",
                     "t:3: the figure has no joint \"Tail\""},
             Mistake{"animal dog at 1 2", "t:1: there is no figure \"dog\""},
             Mistake{"figure dog\n  loop stands 1\nanimal dog\n  likes 1 2\n    barks 1 2",
                     "t:5: it does something for so many seconds, like \"sits 5 9\""},
         }) {
        // Each text gets a fresh world, because names such as "A" come back in many of them and
        // would otherwise count as there already.
        Building build;
        SceneObject& root = Scenes::AddRoot("Other World");
        root.SetActive(false);
        auto& world = root.Add<World>();
        root.Add<WorldCharacterController>();
        root.Add<WeatherControl>();
        world.WorldTransform = root.AddChild("Things");
        WorldLayout layout(world);
        // "t" stands for the file's name, so "t:3: ..." speaks of the third line of the text.
        layout.Read("t", mistake.Text);
        // The problems are complete only after this. A step may remove something that is described
        // further below, so a name can't be called missing before the whole text is read.
        layout.Finish();
        EXPECT_EQ(Join(layout.Problems, "\n"), mistake.Problem) << mistake.Text;
        root.Destroy();
    }
    // The ground is reached without any of the destroyed worlds, so it is emptied by itself, lest
    // the next test find shapes of these texts.
    Ground::Clear();
}
