/*
 * Registers a scene that shows the world's display and the story without the way into a level. As
 * Game::Start may not have run, registration itself prepares the canvases and ties the story book
 * to the player; the scene is built when it is loaded.
 */
#include "game/StoryDisplay.h"

#include "game/Canvases.h"
#include "game/WorldScene.h"
#include "kit/audio/AudioManager.h"
#include "kit/currency/CurrencyUI.h"
#include "platform/Controls.h"
#include "platform/Scenes.h"
#include "story/StoryBook.h"
#include "story/cutscene/StoryPopupAnimationDirector.h"
#include "world/BottomBar.h"
#include "world/WorldTasks.h"
#include "world/WorldUI.h"

namespace ORVO {

static void BuildStoryScene() {
    SceneObject& eye = Scenes::AddRoot("Main Camera");
    eye.SetPosition({0, 0, -10});
    eye.Add<Camera>();
    eye.Add<AudioListener>();
    AudioManager::Build();
    Scenes::AddRoot<StoryPopupAnimationDirector>("Director");

    SceneObject& canvas = Scenes::AddRoot("Canvas");
    canvas.Add<UiRect>();
    canvas.Add<Canvas>();
    WorldUI& display = BuildWorldDisplay(canvas);
    display.BottomBar->PlayButton->Object().SetActive(false); // nothing leads out of here

    // The templates are used without a check, so RegisterPersistentCanvases must have come first.
    // These copies aren't persisted, unlike those Startup makes.
    if (!CurrencyUI::Instance) // the game itself has them already
        for (const char* persistent : {"Prefabs/GameCanvas", "Prefabs/OverlayCanvas"})
            Template::Find(persistent)->Copy(nullptr);
}

void RegisterStoryScene() {
    RegisterPersistentCanvases();
    StoryBook::Instance().FollowPlayer();
    BringWorldIntoScenes();
    Scenes::Register("Story", BuildStoryScene);
}

}
