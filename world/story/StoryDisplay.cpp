#include "world/story/StoryDisplay.h"

#include "app/Canvases.h"
#include "app/audio/AudioManager.h"
#include "app/currency/CurrencyUI.h"
#include "app/rewards/UnpackPresentDialog.h"
#include "platform/Controls.h"
#include "platform/Scenes.h"
#include "world/BottomBar.h"
#include "world/WorldUI.h"
#include "world/story/book/StoryBookUI.h"
#include "world/story/book/StoryNotices.h"
#include "world/story/cutscene/StoryPopupAnimationDirector.h"
#include "world/story/popup/StoryPopup.h"

namespace ORVO {

// The dialogs share one canvas and are kept in the display for others to open. The popup is built
// on the same canvas, but its result is not kept here.
void BuildStoryDisplay(SceneObject& canvas, WorldUI& display) {
    display.StoryBookUI = StoryBookUI::Build(canvas);
    display.NewTaskPopup = NewTaskPopup::Build(canvas);
    display.NotEnoughDiamondsDialog = PlayForDiamondsDialog::Build(canvas);
    display.NextChapterDialog = NextChapterDialog::Build(canvas);
    display.UnpackPresentDialog = UnpackPresentDialog::Build(canvas);
    StoryPopup::Build(canvas);
}

// Sets up the story on its own, without the world: a camera drawn back to z -10, sound, the
// director and the canvas with its display.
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
    WorldUI& display = WorldUI::Build(canvas);
    display.BottomBar->PlayButton->Object().SetActive(false); // nothing leads out of here
    // CurrencyUI stands as the sign that both canvases exist; copying them again would double
    // them.
    if (!CurrencyUI::Instance) // the game itself has them already
        for (const char* persistent : {"Prefabs/GameCanvas", "Prefabs/OverlayCanvas"})
            Template::Find(persistent)->Copy(nullptr);
}

// The scene's builder looks up the persistent canvases by name, so they have to be registered
// before it runs.
void RegisterStoryScene() {
    RegisterPersistentCanvases();
    Scenes::Register("Story", BuildStoryScene);
}

}
