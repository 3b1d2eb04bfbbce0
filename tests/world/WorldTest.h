#pragma once

#include "tests/session/GameTest.h"

#include "game/Canvases.h"
#include "game/Game.h"
#include "kit/SceneChange.h"
#include "kit/audio/AudioManager.h"
#include "kit/tutorials/GameTutorials.h"
#include "platform/Audio.h"
#include "platform/Controls.h"
#include "platform/EngineRandom.h"
#include "platform/Label.h"
#include "platform/Walking.h"
#include "story/book/StoryNotices.h"
#include "story/cutscene/StoryPopupAnimationDirector.h"
#include "world/BottomBar.h"
#include "world/Visit.h"
#include "world/World.h"
#include "world/WorldCamera.h"
#include "world/WorldUI.h"
#include "world/animals/Animals.h"
#include "world/objects/UpgradeDialog.h"
#include "world/objects/UpgradeGroup.h"
#include "world/people/WorldCharacter.h"
#include "world/people/WorldCharacterController.h"

namespace ORVO {

struct WithCanvases {
    WithCanvases() { RegisterPersistentCanvases(); }
};

// The guest house itself, as the game shows it, with the real backend behind it.
class WorldTest : WithCanvases, public GameTest {
protected:
    WorldTest() {
        RegisterWorldScenes();
        for (const auto& chapter : StoryBook::Instance().Chapters) // nobody has seen any of it yet
            for (const auto& task : chapter->StoryTasks)
                task->New = task->Introduced = false;
        Scenes::Register("Match3", [] { Scenes::AddRoot<AudioListener>("Level"); });
        LogIn();
        BackendSession::SetDisplayName("Alex");
    }

    // Far enough for nothing to begin by itself.
    void PlayFirstLevels() {
        const double begun = Time::Game();
        Engine::RunUntil([] { return BackendQueue::IsQueueEmpty(); }, 2); // so much at once is a lot for it
        while (Player::Instance.CurrentLevel < 5)
            PlayLevel(true);
        Player::Instance.AddSeenTutorial("upgrade_change");
        Engine::RunFor(3 - (Time::Game() - begun));
    }

    void Enter() {
        PlayFirstLevels();
        Load();
    }
    void Load() {
        AudioManager::Build(); // unless the start screen's is still there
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

    // Nobody finds anything to do by themselves.
    static void KeepStill() {
        auto& people = *WorldCharacterController::Instance;
        people.WorldAnimationSockets.clear();
        people.CharacterHabits.Clear();
        for (const std::string& name : Player::Instance.WorldState.WorldCharacters) {
            WorldCharacter& person = *people.GetWorldCharacter(name);
            person.WorldAnimations = {};
            person.CancelCurrentAction();
        }
    }
    // …and everybody stands where a test expects them, whatever chance has done until now.
    static void Arrange() {
        KeepStill();
        for (const std::string& name : Player::Instance.WorldState.WorldCharacters) {
            WorldCharacter& person = *WorldCharacterController::Instance->GetWorldCharacter(name);
            person.NavMeshAgent->Warp({412, 0, 380});
            person.Object().SetRotation(Quat::Euler({0, 180, 0}));
        }
        for (Animal* animal : Scenes::All<Animal>()) // they take chances, too
            animal->SetEnabled(false);
        for (Chicken* hen : Scenes::All<Chicken>())
            hen->SetEnabled(false);
        Eye().SetFocusPoint({401, 0, 380}, 24);
        Engine::RunFor(1);
        for (const WorldCharacter* person : Scenes::All<WorldCharacter>()) {
            SceneObject& figure = *person->Object().FindChild("Figure");
            figure.SetLocalScale(figure.LocalScale().Y); // whichever side they have shown
        }
        EngineRandom::Seed(1);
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
