#pragma once

#include "platform/Math.h"
#include "tests/seen/Ears.h"

#include <map>
#include <optional>
#include <set>
#include <string>
#include <utility>
#include <vector>

namespace ORVO {

class ParticleSystem;
class SceneObject;
struct Thing;

}

namespace ORVO::Match3 {

// What a level shows and lets hear as time passes, kept as text in `films/TEST.txt` beside the test's source.
//
//     == a crate
//     0.2  elements/box  splinters 1.5,2.5  |  blocker/box-1: 1.5,2.5  -blocker/box-2: 1.5,2.5
//
// Until that time since the last cut a sound was heard and an effect was seen; behind the line is what is
// new, has changed or moved, and with a "-" what has gone. Places are cells. "x0.5" is the size, "r90" the
// turn, "a0.5" how much one sees of it, "#" the colour, "@" the order and "^" the layer in which it is drawn.
// "sliced 2x3" is stretched to that size. Of buttons it is told where they go, not where they stand: `drawn/`
// knows that. A "hole" lets the player see through a lesson. `SCREENS=new` in the environment writes the
// texts anew, as for `ShowScreen`.
class Film {
public:
    enum class Tells { All, Interface };                        // or only what lies before the board
    explicit Film(double step = 0.2, Tells tells = Tells::All); // seconds from one line to the next
    ~Film();                                                    // compares

    // Another scene. Of what stands there already only that in these cells is told.
    void Cut(const std::string& title, Box cells = {});
    void Roll(double seconds);
    void Note(const std::string& line);

private:
    using Pictures = std::multiset<std::pair<std::string, std::string>>; // how they look, and where they are
    Pictures Look(const Box* cells = nullptr) const;
    bool StandsOnAButton(const Thing& thing) const;
    static std::string List(const Pictures& pictures, const char* before = "");
    void Listen();
    void Tell(const Pictures& now);
    void End(); // of a scene

    const double step;
    const Tells tells;
    std::string text;
    double begun = 0, waited = 0;       // for the board
    std::map<std::string, double> held; // by whom, and for how long
    Pictures seen;
    mutable std::map<const SceneObject*, Vec3> buttons; // where they were seen first
    std::vector<std::string> events;
    Ears ears;
    std::map<const ParticleSystem*, std::optional<Vec3>> played;
    std::set<std::string> trails;         // that this scene has had
    std::map<std::string, float> ripples; // seconds since each of them began
};

}
