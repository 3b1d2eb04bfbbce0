/*
 * Collects names from the story, world and data files of an assets folder and holds them against
 * `shipped.txt`, the list of what earlier releases had. The constructor does the reading: three
 * readers hand what they find to Add, which fills `names`, then Compare walks the list, fills
 * Problems and puts names without a matching line in New. Release appends New to the list as a
 * sealed block, and Compare computes that seal again when the list is next read. Nothing is reread
 * after construction, so a change on disk needs a new object.
 */
#include "tests/player/ShippedNames.h"

#include "base/Checksum.h"
#include "base/Contains.h"
#include "base/Json.h"
#include "base/ReadFile.h"
#include "base/Text.h"
#include "player/StoryText.h"

#include <algorithm>
#include <filesystem>
#include <fstream>

namespace ORVO {

namespace {

// The slash is there because this is appended to `assets`; Compare cuts it off again for its
// messages.
constexpr const char* List = "/shipped.txt";

struct Advice {
    const char* Kind;
    const char* Text;
};
// RemedyFor takes the first match, and the empty kind at the end matches whatever is left, such as
// `person` or `scene`. A new kind has to go above it, or its advice is never reached.
constexpr Advice Remedies[] = {
    {"task", "Let it keep its number and its name, and give a new task a number of its own. A line `retired` "
             "below it takes it out of the story"},
    {"look", "Let it keep its place, and put new looks behind the last one. `retired` hides it from whoever "
             "doesn't have it"},
    {"repair",
     "Let it keep its name, and put new steps behind the last one. What players read is in `texts`"},
    {"unlock", "Let each look keep its `unlock`, or players have another one than they have won"},
    {"item", "Keep it, so that what was won or bought arrives. Nobody has to sell it"},
    {"product",
     "Keep it with its price, so that what was begun can be bought: `hidden` takes it out of the shop"},
    {"", "Let it keep its name. What players read is in `texts`"},
};

// The kind is what stands before the first space: "look Pond 2" gives "look". An id without a
// space is its own kind, since substr then takes the whole string.
std::string RemedyFor(const std::string& id) {
    const std::string kind = id.substr(0, id.find(' '));
    for (const Advice& advice : Remedies)
        if (kind == advice.Kind || !*advice.Kind)
            return advice.Text;
    return "";
}

// Covers the text of the lines in their order, but neither the release number nor the line
// numbers. Release seals the strings it is about to write and Compare those read back, so a line
// has to come through the file unchanged. The remainder is below 1000000000, which fits an int.
std::string SealOf(const Outline& release) {
    std::string lines;
    for (const Outline& line : release.Below)
        lines += line.Text + "\n";
    return Format("{0}", int(Checksum(lines) % 1000000000));
}

// "look Frog at 409 376, size 0.9": what it is, and its name.
std::string NameIn(const Outline& line) {
    const std::vector<std::string> parts = Parts(line.Rest());
    // In "choice, icon blue" the comma closes the first word, so what follows is an option and not
    // a name.
    const std::string name = parts.empty() || line.FirstWord().ends_with(',') ? "" : parts.front();
    // "Pond at 1 2" gives "Pond". A text that begins with "at " has a position but no name, and
    // one without " at " is kept whole.
    return Trim(name.substr(0, name.starts_with("at ") ? 0 : name.find(" at ")));
}

// The first part that fits wins: "unlock pond_stars" gives "pond_stars" for `unlock`. The space
// behind the option keeps it from matching a longer word that begins the same.
std::string OptionIn(const Outline& line, const std::string& option) {
    for (const std::string& part : Parts(line.Text))
        if (part.starts_with(option + " "))
            return Trim(part.substr(option.size()));
    return "";
}

// A thing is called by the last part of its picture's name, unless it is `called` something else.
std::string CalledIn(const Outline& line) {
    const std::string name = NameIn(line), called = OptionIn(line, "called");
    // "world/bench-4" gives "bench-4". Without a slash rfind returns npos, and npos + 1 wraps to
    // 0, so "pond-old" stays whole.
    return called.empty() ? name.substr(name.rfind('/') + 1) : called;
}

}

ShippedNames::ShippedNames(const std::string& assets) : assets(assets) {
    ReadStory();
    ReadWorld();
    ReadData();
    // Has to come last: whatever isn't in `names` by now is reported as missing.
    Compare();
}

// The first entry of `is` is the one written to the list, by Name::Line, while Compare accepts any
// of them later. So callers put first what should be written down. Adding an id again only widens
// what is accepted; the first place stays.
void ShippedNames::Add(const std::string& id, std::vector<std::string> is, const std::string& place) {
    for (Name& name : names)
        if (name.Id == id) { // several looks are won with one id
            name.Is.insert(name.Is.end(), is.begin(), is.end());
            return;
        }
    names.push_back({id, std::move(is), place});
}

void ShippedNames::ReadStory() {
    const StoryText story(assets + "/story");
    for (std::size_t i = 0; i < story.Chapters.size(); ++i) {
        const std::string file = "story/" + story.Chapters[i].File;
        // A chapter without a file still takes up its number, so the chapters behind it keep
        // theirs.
        if (!std::filesystem::exists(assets + "/" + file))
            continue;
        // "task 2 Pond" in the first chapter becomes "task C1-2" with the name "Pond". What stands
        // below the task, `retired` included, isn't looked at, so a retired task still counts as
        // present.
        for (const Outline& line : Outline::Read(ReadFile(assets + "/" + file)).Below)
            if (std::vector<std::string> words = Words(line.Rest());
                line.FirstWord() == "task" && words.size() > 1)
                Add(Format("task C{0}-{1}", int(i) + 1, words[0]),
                    {Join({words.begin() + 1, words.end()}, " ")}, Format("{0}:{1}", file, line.Line));
    }
    // There is nothing further to compare for a person, so only a missing one can be reported.
    for (const Outline& line : story.Rest)
        if (line.FirstWord() == "person")
            Add("person " + line.Rest());
}

void ShippedNames::ReadWorld() {
    std::vector<std::string> files;
    for (const auto& entry : std::filesystem::directory_iterator(assets + "/world"))
        if (entry.path().extension() == ".txt")
            files.push_back("world/" + entry.path().filename().string());
    // directory_iterator promises no order. Sorting keeps New, and so the block that Release
    // writes, the same everywhere.
    std::sort(files.begin(), files.end());
    for (const std::string& file : files) {
        // A lambda can't name itself, so it is handed itself as `again`. The return type is
        // spelled out because the call inside comes before one could be deduced.
        auto read = [&](auto& again, const Outline& line) -> void {
            const std::string kind = line.FirstWord(), name = CalledIn(line);
            // Steps and looks are known by their position below their holder, counted from 1. One
            // put in between shifts those behind it, and Compare then finds something else under
            // their numbers.
            int number = 0;
            for (const Outline& below : line.Below) {
                const std::string place = Format("{0}:{1}", file, below.Line);
                if (kind == "repair" && Parts(below.Text).front() == "step") {
                    // "removes pond-old" and "look Pond" give "pond-old" and "Pond". The first is
                    // written down, and the step is known again as long as that one is still among
                    // its things, in whatever order.
                    std::vector<std::string> things;
                    for (const Outline& thing : below.Below)
                        if (std::string called = CalledIn(thing);
                            thing.FirstWord() != "effect" && !called.empty())
                            things.push_back(std::move(called));
                    Add(Format("repair {0} {1}", name, ++number), things, place);
                } else if (Parts(below.Text).front().starts_with("choice")) {
                    std::vector<std::string> pictures;
                    // The icon goes first, so it is what gets written down for a look that has
                    // both. A look shipped by its picture is still known after it gets an icon,
                    // because the picture stays in the list.
                    for (const std::string& picture : {OptionIn(below, "icon"), NameIn(below)})
                        if (!picture.empty())
                            pictures.push_back(picture);
                    Add(Format("look {0} {1}", name, ++number), pictures, place);
                    // Tied to the number of the look and not to its picture, so an unlock that
                    // moves to another look is noticed even if the pictures stay.
                    if (const std::string won = OptionIn(below, "unlock"); !won.empty())
                        Add("unlock " + won, {Format("look {0} {1}", name, number)}, place);
                }
                again(again, below);
            }
            if (kind == "reward")
                Add("scene " + name);
            if (Contains(Parts(line.Text), "remembered"))
                Add("thing " + name);
        };
        read(read, Outline::Read(ReadFile(assets + "/" + file)));
    }
}

void ShippedNames::ReadData() {
    // A missing file counts as an empty one. Ids that were shipped from it are then reported as
    // missing by Compare.
    auto file = [&](const std::string& name) {
        const std::string path = assets + "/data/" + name;
        return std::filesystem::exists(path) ? Json::ParseOrThrow(ReadFile(path)) : Json::EmptyObject();
    };
    auto addAll = [&](const std::string& kind, const Json& holder, const char* list, const char* field) {
        if (const Json* entries = holder.Find(list))
            for (const Json& entry : entries->Items())
                if (const Json* id = entry.Find(field))
                    Add(kind + " " + id->AnyText());
    };
    addAll("item", file("Catalog.json"), "Catalog", "ItemId");
    addAll("friend", file("Friends.json"), "Friends", "FriendPlayFabId");
    const Json pass = file("StarPass.json"), prices = file("StorePrices.json");
    if (const Json* seasons = pass.Find("Seasons"))
        for (const Json& season : seasons->Items())
            if (const Json* skin = season.Find("SkinId")) {
                // A skin "star-fox" becomes "STAR_FOX", which is how HasWords then looks for it.
                std::string term = Replace(skin->AnyText(), "-", "_");
                for (char& letter : term)
                    letter = char(std::toupper(static_cast<unsigned char>(letter)));
                Add("words DIALOGS/STAR_PASS/" + term);
            }
    for (const Json::Member& product : prices.Members())
        Add("product " + product.Name);
}

// Who is in a season reads its name until it is over, planned or not.
bool ShippedNames::HasWords(const std::string& id) const {
    const std::string kind = "words ", file = assets + "/texts/en/shop.txt";
    // The line break in front ties the key to the start of a line, also in the first line of the
    // file. The " =" keeps it from matching a longer key that begins the same.
    return id.starts_with(kind) && std::filesystem::exists(file) &&
           ("\n" + ReadFile(file)).find("\n" + id.substr(kind.size()) + " =") != std::string::npos;
}

void ShippedNames::Compare() {
    // Without a list there are no releases, and whatever was read ends up in New.
    const Outline list = Outline::Read(std::filesystem::exists(assets + List) ? ReadFile(assets + List) : "");
    const std::string file = std::string(List).substr(1);
    std::vector<std::string> shipped;
    for (const Outline& release : list.Below) {
        ++releases;
        // Every block at the top level counts as a release, so a removed block or a stray line
        // also puts the numbers behind it out of step. The lines below are compared even if the
        // seal is wrong.
        if (Parts(release.Text) !=
            std::vector<std::string>{Format("release {0}", releases), "sealed " + SealOf(release)})
            Problems.push_back(
                Format("{0}:{1}: this release isn't as it was written down. Take the file back "
                       "from the last commit: its lines are never changed or removed",
                       file, release.Line));
        std::string before; // the id in the last line
        for (const Outline& line : release.Below) {
            shipped.push_back(line.Text);
            // "look Pond 2: blue" is split into the id "look Pond 2" and "blue". Without ": " the
            // whole line is the id and `was` stays empty, which asks only that the id still
            // exists.
            const std::size_t colon = line.Text.find(": ");
            const std::string id = line.Text.substr(0, colon);
            std::string was = colon < line.Text.size() ? line.Text.substr(colon + 2) : "";
            if (was.empty() && id.starts_with("unlock ")) // the first release has it behind its look
                was = before;
            // Set only after `was` is settled, since an unlock needs the id of the line above it.
            before = id;
            auto name =
                std::find_if(names.begin(), names.end(), [&](const Name& one) { return one.Id == id; });
            // A missing name is reported at its line in the list, a changed one at its place in
            // `assets`. A name that is gone but still has its words takes none of these branches
            // and is accepted.
            if (name == names.end() && !HasWords(id))
                Problems.push_back(Format("{0}:{1}: players may have \"{2}\", and it is missing. {3}", file,
                                          line.Line, line.Text, RemedyFor(id)));
            else if (name != names.end() && !was.empty() && !Contains(name->Is, was))
                Problems.push_back(Format("{0}: \"{1}\" was \"{2}\" for players, and is \"{3}\" now. {4}",
                                          name->Place, id, was, name->Is.empty() ? "" : name->Is.front(),
                                          RemedyFor(id)));
            else if (name != names.end())
                name->IsOld = true;
        }
    }
    // A changed name isn't old either, so it stands here as well as in Problems. Writing it down
    // doesn't silence the earlier line, which is compared each time.
    for (const Name& name : names)
        if (!name.IsOld)
            New.push_back(name.Line());
}

void ShippedNames::Release() {
    if (New.empty())
        return;
    Outline release;
    for (const std::string& line : New)
        release.Below.push_back({0, line, {}});
    std::ofstream file(assets + List, std::ios::app);
    file << Format("\nrelease {0}, sealed {1}\n", ++releases, SealOf(release));
    for (const std::string& line : New)
        file << "    " << line << "\n";
    // A second call then returns early instead of writing the same names twice.
    New.clear();
}

}
