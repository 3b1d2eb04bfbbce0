#include "session/WonLevel.h"

#include "base/Checksum.h"
#include "platform/Files.h"
#include "platform/Signal.h"
#include "player/calls/LevelCalls.h"
#include "session/BackendSession.h"
#include "session/Deeds.h"
#include "session/Player.h"

namespace ORVO {

namespace {

// Two, so that damage to one costs nothing.
constexpr const char* Copies[] = {"WonLevel.json", "WonLevel-copy.json"};

struct Win {
    std::string PlayerId;
    int Level = 0;
    int Attempts = 0; // to book it after a restart
    Calls::LevelPlayed Report;

    template<class Archive> void Fields(Archive& a) {
        a("PlayerId", PlayerId)("Level", Level)("Attempts", Attempts)("Report", Report);
    }
};

void Write(const Win& win) {
    for (const char* file : Copies)
        Guarded("won level", [&] { Files::Write(file, Sealed(ToJson(win).Dump())); });
}

std::optional<Win> Read() {
    std::optional<Win> win;
    for (const char* file : Copies)
        Guarded("won level", [&] {
            if (win || !Files::Exists(file))
                return;
            if (std::optional<std::string> text = Unsealed(Files::Read(file)))
                win = FromJson<Win>(Json::ParseOrThrow(*text));
        });
    return win;
}

void Forget() {
    for (const char* file : Copies)
        Guarded("won level", [&] { Files::Delete(file); });
}

}

void WonLevel::Remember(const Calls::LevelPlayed& report) {
    Write({BackendSession::PlayerId, Player::Instance.CurrentLevel, 0, report});
}

// A win that has been booked has led to the next level, so none counts twice. One that the backend keeps
// refusing is given up.
void WonLevel::BookIfForgotten() {
    std::optional<Win> win = Read();
    if (!win || win->PlayerId != BackendSession::PlayerId || win->Level != Player::Instance.CurrentLevel ||
        ++win->Attempts > 3)
        return Forget();
    Write(*win); // until the next start shows that it has arrived
    Guarded("won level", [&] {
        Deeds::FinishLevel(std::move(win->Report));
        BackendSession::LoadNextLevelInformation();
    });
}

}
