#pragma once

#include <string>
#include <vector>

namespace ORVO {

// Saved games name tasks, places, looks, goods and people as `assets/` does, and some by their place in a
// list. So whatever players have had keeps its name, and its place. `assets/shipped.txt` has all of it, and
// only grows:
//
//     release 1, sealed 4f0c91e2     # whoever changes or removes a line below breaks the seal
//         task C4-1: Hedge
//         look Bench 4: world/bench-4
//         unlock bench_wisteria: look Bench 4
class ShippedNames {
public:
    explicit ShippedNames(const std::string& assets);

    std::vector<std::string> Problems; // by file and line: names that are missing, or something else now
    std::vector<std::string> New;      // lines that no release has had yet

    void Release(); // adds them, in a block of their own

private:
    // What `assets/` has today.
    struct Name {
        std::string Id;              // "look Bench 2"
        std::vector<std::string> Is; // by each of these one knows it again
        std::string Place;           // "world/garden.txt:174"
        bool IsOld = false;          // a later release needn't have it

        std::string Line() const { return Is.empty() ? Id : Id + ": " + Is.front(); }
    };

    void Add(const std::string& id, std::vector<std::string> is = {}, const std::string& place = "");
    void ReadStory();
    void ReadWorld();
    void ReadData();
    bool HasWords(const std::string& id) const;
    void Compare();

    std::string assets;
    std::vector<Name> names;
    int releases = 0;
};

}
