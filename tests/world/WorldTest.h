#pragma once

#include "tests/session/GameTest.h"

#include "game/Canvases.h"
#include "game/Game.h"
#include "kit/SceneChange.h"
#include "kit/tutorials/GameTutorials.h"
#include "platform/Audio.h"
#include "platform/Controls.h"
#include "platform/Label.h"
#include "story/book/StoryNotices.h"
#include "story/cutscene/StoryPopupAnimationDirector.h"
#include "world/BottomBar.h"
#include "world/Visit.h"
#include "world/World.h"
#include "world/WorldCamera.h"
#include "world/WorldUI.h"
#include "world/objects/UpgradeDialog.h"
#include "world/objects/UpgradeGroup.h"

namespace ORVO {

struct WithCanvases {
    WithCanvases() { RegisterPersistentCanvases(); }
};

// The guest house itself, as the game shows it, with the real backend behind it.
class WorldTest : WithCanvases, public GameTest {
protected:
    WorldTest() {
        RegisterWorldScenes();
        Scenes::Register("Match3", [] { Scenes::AddRoot<AudioListener>("Level"); });
        LogIn();
        BackendSession::SetDisplayName("Alex");
    }

    // Far enough for nothing to begin by itself.
    void PlayFirstLevels() {
        while (Player::Instance.CurrentLevel < 5)
            PlayLevel(true);
        Player::Instance.AddSeenTutorial("upgrade_change");
        Engine::RunFor(3);
    }

    void Enter() {
        PlayFirstLevels();
        Load();
    }
    void Load() {
        const Ref<WorldUI> before = WorldUI::Instance;
        SceneChange::Instance->LoadScene("World Environment", true);
        ASSERT_TRUE(Engine::RunUntil([&] { return !before && WorldUI::Instance; }, 10));
        Frames(2);
        Display().Visit->Most = 99; // in one visit, what players meet in several
    }
    // …and until everything has slid to its place.
    void EnterAndWait() {
        Enter();
        Engine::RunFor(6);
    }

    static WorldUI& Display() { return *WorldUI::Instance; }
    static WorldCamera& Eye() { return *World::Instance->WorldCamera; }
    static StoryPopupAnimationDirector& Director() { return *StoryPopupAnimationDirector::Instance; }
    static UpgradeGroup& Look(const std::string& name) { return *World::GetUpgradeGroup(name); }
    static FixGroup& Repair(const std::string& name) { return *World::GetFixGroup(name); }
    static bool IsShown(const std::string& name) {
        const SceneObject* object = World::Instance->WorldTransform->FindBelow(name);
        return object && object->IsActiveInScene();
    }
};

}
