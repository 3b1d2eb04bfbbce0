#pragma once

#include "tests/seen/Ears.h"

#include <map>
#include <string>
#include <vector>

namespace ORVO {

class Character;

// Writes down what somebody sees who watches: who comes, stands where, is seen from which side, looks where,
// wears, holds, does and says what; what the camera looks at; what is heard; and who keeps the player from
// going on. Each change stands there with its second, what moves when it has arrived.
//
//      4.0 Tom: nods
//      4.4 Tom: at 500 -650 in 0.5s, waits
//
// It has to be as the test's kept text says, `played/TEST.txt` beside its source; `SCREENS=new` in the
// environment writes that anew.
class Witness {
public:
    void Begin(const std::string& title); // the seconds count from here
    void Look();                          // once a frame
    void ExpectAsKept() const;

private:
    // What has a number or several is told when they stay the same.
    using Numbers = std::vector<float>;
    struct Motion {
        Numbers Last;
        std::vector<Numbers> Way;
        double Begun = 0;
    };
    void See(const std::string& who, const std::string& aspect, const std::string& what);
    bool HasArrived(const std::string& who, const std::string& aspect, const Numbers& now, Motion& way);
    void SeeAt(const std::string& who, const std::string& aspect, const Numbers& now, int decimals = 0);
    void SeePerson(const std::string& who, const Character& person);
    void SeeStage();
    void SeeWorld();

    Ears ears;
    double begin = 0;
    std::map<std::string, std::string> seen; // by who and aspect
    std::map<std::string, Motion> moving;
    std::map<std::string, Numbers> things;                 // on the stage, a frame ago
    std::vector<std::pair<std::string, std::string>> news; // of this frame
    std::string text;
};

}
