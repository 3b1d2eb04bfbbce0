#pragma once

#include "app/profile/records/TitleData.h"

namespace ORVO {

// Everything that designers set in `assets/data` and `assets/story`: what is the same for every player, and what a new one
// starts with.
struct Title : TitleData {
    Title(const std::string& assets, int amountOfLevels);

    struct NewPlayerSettings {
        OrderedMap<std::string, int> Currencies;
        std::vector<std::string> WorldCharacters;

        template<class Archive> void Fields(Archive& a) {
            a("Currencies", Currencies)("WorldCharacters", WorldCharacters);
        }
    };
    NewPlayerSettings NewPlayer;
    int LivesWithStarPass = 0;

    OrderedMap<std::string, std::string> Texts; // the title data as the game asks for them

    template<class Archive> void Fields(Archive& a) {
        a("NewPlayer", NewPlayer)("LivesWithStarPass", LivesWithStarPass);
    }
};

}
