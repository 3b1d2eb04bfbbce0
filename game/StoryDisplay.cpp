#include "game/StoryDisplay.h"

#include "game/Canvases.h"
#include "kit/audio/AudioManager.h"
#include "kit/currency/CurrencyUI.h"
#include "kit/rewards/UnpackPresentDialog.h"
#include "platform/Controls.h"
#include "platform/Scenes.h"
#include "story/book/StoryBookUI.h"
#include "story/book/StoryNotices.h"
#include "story/cutscene/StoryPopupAnimationDirector.h"
#include "story/popup/StoryPopup.h"
#include "world/BottomBar.h"
#include "world/WorldUI.h"

namespace ORVO {

void BuildStoryDisplay(SceneObject& canvas, WorldUI& display) {
    display.StoryBookUI = StoryBookUI::Build(canvas);
    display.NewTaskPopup = NewTaskPopup::Build(canvas);
    display.NotEnoughDiamondsDialog = PlayForDiamondsDialog::Build(canvas);
    display.NextChapterDialog = NextChapterDialog::Build(canvas);
    display.UnpackPresentDialog = UnpackPresentDialog::Build(canvas);
    StoryPopup::Build(canvas);
}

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
    if (!CurrencyUI::Instance) // the game itself has them already
        for (const char* persistent : {"Prefabs/GameCanvas", "Prefabs/OverlayCanvas"})
            Template::Find(persistent)->Copy(nullptr);
}

void RegisterStoryScene() {
    RegisterPersistentCanvases();
    Scenes::Register("Story", BuildStoryScene);
}

}
