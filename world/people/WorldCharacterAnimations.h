#pragma once

#include "story/people/Character.h"

#include <string>
#include <vector>

namespace ORVO {

class Task;
class TaskAnimation;

// What somebody says in passing, and about what.
struct SpeechLine {
    std::string Term;
    std::string About; // a repair or a look that has to be there; "": it can always be said
    int Look = -1;     // which of its looks; -1: any, or it is a repair

    bool CanBeSaid() const;
    bool IsNews() const; // it is about one of the last things that were repaired or chosen
};

// Something that people do when the story doesn't need them: water a bed, look at the clouds, sweep.
struct WorldCharacterAnimationSet {
    struct Clips {
        ClipPointer Body, Face;
        bool Complete() const { return Body && Face; }
    };
    Clips Intro, Main, Outro;                // the first and the last one may be missing
    float MinDuration = 1, MaxDuration = 10; // of the main one, in seconds
    std::vector<SpeechLine> SpeechLines;     // sometimes one of them is said
    struct Prop {
        std::string Socket;
        const Template* Prefab = nullptr;
    };
    std::vector<Prop> Props;
    bool FaceCamera = false;
    int Weight = 1; // against the others
};

// Several, of which one is picked by weight.
struct WorldCharacterAnimations {
    std::vector<WorldCharacterAnimationSet> Animations;
    const WorldCharacterAnimationSet* GetRandomFromWeight() const; // none when there are none
};

// Adds the steps in which somebody who has arrived does it: what they hold, the clips, and perhaps a word.
// `greets`: that word comes on arrival, else after the intro.
void AddSteps(TaskAnimation& graph, Task& arrival, const std::string& character,
              const WorldCharacterAnimationSet& set, const std::string& speechLine, bool greets);

}
