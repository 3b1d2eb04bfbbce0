/*
 * Registers the level editor as a scene that sets up sound, a listener and the game's start-up
 * before it builds the editor.
 */
#include "game/EditorScene.h"

#include "editor/scene/EditorScene.h"
#include "game/Startup.h"
#include "kit/audio/AudioManager.h"
#include "platform/Audio.h"
#include "platform/Scenes.h"

void ORVO::RegisterEditorScene() {
    Scenes::Register("Editor", [] {
        AudioManager::Build();
        Scenes::AddRoot<StartsGame>("Start").Object().Add<AudioListener>();
        LevelEditor::BuildEditor();
    });
}
