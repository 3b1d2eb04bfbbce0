#include "session/WonLevel.h"

#include "platform/Files.h"
#include "platform/Signal.h"
#include "player/calls/LevelCalls.h"
#include "session/Deeds.h"
#include "session/PlayFabManager.h"
#include "session/Player.h"

namespace ORVO {

namespace {

constexpr const char* File = "WonLevel.json";

struct Win {
    std::string PlayerId;
    int Level = 0;
    int Attempts = 0; // to book it after a restart
    Calls::LevelPlayed Report;

    template<class Archive> void Fields(Archive& a) {
        a("PlayerId", PlayerId)("Level", Level)("Attempts", Attempts)("Report", Report);
    }
};

}

void WonLevel::Remember(const Calls::LevelPlayed& report) {
    Guarded("won level", [&] {
        Win win = {PlayFabManager::PlayFabID, Player::Instance.CurrentLevel, 0, report};
        Files::Write(File, ToJson(win).Dump());
    });
}

// A win that has been booked has led to the next level, so none counts twice. One that the backend keeps
// refusing is given up.
void WonLevel::BookIfForgotten() {
    Guarded("won level", [] {
        if (!Files::Exists(File))
            return;
        std::string text = Files::Read(File);
        Files::Delete(File);
        Win win = FromJson<Win>(Json::ParseOrThrow(text));
        if (win.PlayerId != PlayFabManager::PlayFabID || win.Level != Player::Instance.CurrentLevel ||
            ++win.Attempts > 3)
            return;
        Files::Write(File, ToJson(win).Dump()); // until the next start shows that it has arrived
        Deeds::FinishLevel(std::move(win.Report));
        PlayFabManager::LoadNextLevelInformation();
    });
}

}
