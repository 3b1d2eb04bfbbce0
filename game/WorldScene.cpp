#include "game/Game.h"
#include "game/Startup.h"
#include "game/WorldRewards.h"
#include "platform/Audio.h"
#include "platform/Drawing.h"
#include "platform/Engine.h"
#include "platform/Interface.h"
#include "platform/Scenes.h"
#include "story/cutscene/StoryPopupAnimationDirector.h"
#include "world/World.h"
#include "world/WorldCamera.h"
#include "world/WorldUI.h"
#include "world/objects/WeatherControl.h"
#include "world/people/WorldCharacterController.h"
#include "world/scene/WorldLayout.h"

namespace ORVO {

static void BuildWorld() {
    SceneObject& eye = Scenes::AddRoot("Main Camera");
    auto& camera = eye.Add<Camera>();
    camera.Orthographic = false;
    eye.Add<AudioListener>();

    SceneObject& root = Scenes::AddRoot("World");
    root.Add<StartsGame>();
    root.Add<WorldRewards>();
    auto& world = root.Add<World>();
    world.WorldCamera = eye.Add<WorldCamera>();
    root.Add<StoryPopupAnimationDirector>();
    auto& people = root.Add<WorldCharacterController>();
    auto& weather = root.Add<WeatherControl>();
    world.WorldTransform = root.AddChild("Things");
    people.CharacterParent = root.AddChild("People");

    SceneObject& canvas = Scenes::AddRoot("Canvas");
    canvas.Add<UiRect>();
    canvas.Add<Canvas>();
    SceneObject& lightning = canvas.AddChild("Lightning");
    lightning.Add<UiRect>().Stretch();
    weather.ThunderOverlayImage = lightning.Add<Image>();
    weather.ThunderOverlayImage->TakesHits = false;
    weather.ThunderColor = Color::Hex(0xE8F0FF);
    lightning.SetActive(false);

    for (const std::string& problem : WorldLayout::Build(world, "world").Problems)
        Log::Error("world/" + problem);
    WorldUI::Build(canvas);
}

void RegisterWorldScenes() { Scenes::Register("World Environment", BuildWorld); }

}
