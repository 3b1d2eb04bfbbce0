#pragma once

#include "tests/KeptText.h"
#include "tests/seen/Look.h"

#include "kit/InputLocks.h"
#include "platform/Busy.h"
#include "platform/Engine.h"
#include "platform/Scenes.h"
#include "session/BackendQueue.h"

#include <algorithm>

namespace ORVO {

// Writes down who locks or hides something, and for how long, up to the end of the test or of the game:
//
//     0.5 s  All input: guest book, Back key: tutorial
//     0.2 s  All input: next guest, until there is an answer
class HolderBook {
public:
    HolderBook() {
        SceneObject& object = Scenes::AddRoot<Watcher>("Watcher").Object();
        Scenes::Persist(object);
        watcher = object.Get<Watcher>();
        watcher->Book = this;
    }
    ~HolderBook() {
        if (watcher) {
            Write();
            watcher->Object().Destroy();
        }
        CompareWithKept("held", text);
    }

private:
    struct Watcher : Component {
        HolderBook* Book = nullptr;

    private:
        void OnLateUpdate() override { Book->Look(); }
    };

    void Look() {
        std::vector<std::string> now = BusyCounter::AllHolders();
        std::ranges::sort(now);
        if (BackendQueue::WaitingForConnection && IsInputBlocked())
            now.push_back("until there is an answer");
        if (now == held)
            return;
        Write();
        held = std::move(now);
        since = Time::Game();
    }
    void Write() {
        if (!held.empty())
            text += Format("{0} s  {1}\n", Tenth(float(Time::Game() - since)), Join(held, ", "));
    }

    Ref<Watcher> watcher;
    std::vector<std::string> held;
    double since = 0;
    std::string text;
};

}
