/*
 * Builds the scene in which a level is played, plays a single level from a file, and tells the
 * automatic player what to tap around a level. The builder puts camera, parents and effects into
 * the game component and then connects game, display and tutorials. A level file takes the
 * editor's way: the level becomes the player's EditorLevel, and a scene named "Editor" stands in
 * for the real one, logs the result and quits.
 */
#include "game/Match3Scene.h"

#include "base/ReadFile.h"
#include "base/Text.h"
#include "events/firsttry/EventRewardsDialog.h"
#include "game/AutoPlayer.h"
#include "game/Game.h"
#include "game/OrdinaryPlayer.h"
#include "game/Startup.h"
#include "kit/audio/AudioManager.h"
#include "kit/dialogs/Dialogs.h"
#include "kit/dialogs/NavigationManager.h"
#include "kit/rewards/UnpackPresentDialog.h"
#include "match3/model/LevelText.h"
#include "match3/scene/display/BoardCamera.h"
#include "match3/scene/display/BoardListener.h"
#include "match3/scene/display/bars/Match3UI.h"
#include "match3/scene/display/dialogs/LevelEndDialog.h"
#include "match3/scene/display/lessons/Match3Tutorials.h"
#include "match3/scene/pieces/board/AssetTemplates.h"
#include "match3/scene/pieces/board/BoardEffects.h"
#include "match3/scene/pieces/board/Match3TileGrid.h"
#include "match3/scene/pieces/board/MoveSwapEffect.h"
#include "match3/scene/pieces/boosters/RippleEffect.h"
#include "match3/scene/play/Match3Game.h"
#include "match3/scene/play/Match3WeatherControl.h"
#include "platform/Animator.h"
#include "platform/Audio.h"
#include "platform/Engine.h"
#include "platform/Input.h"
#include "platform/Interface.h"
#include "platform/Scenes.h"
#include "platform/Stages.h"
#include "player/LevelRecords.h"
#include "session/GameRoot.h"
#include "session/Match3GameData.h"
#include "session/Player.h"

namespace ORVO::Match3 {

namespace {

// The pulse scales the child picture and not the indicator itself, whose own position and scale
// stay free for the code that places it.
Ref<SceneObject> BuildSelectionIndicator(SceneObject& parent) {
    SceneObject& indicator = parent.AddChild("SelectionIndicator");
    AddPicture(indicator, "Picture", "board/selection", -4);
    indicator.Add<Animator>().Use(
        AnimatorController("selection")
            .State(
                "Pulse",
                Clip("selection/pulse", 0.9f, true).Scale("Picture", {{0, 1}, {0.45f, 1.07f}, {0.9f, 1}})));
    return indicator;
}

}

void BuildMatch3Scene() {
    AudioManager::Build();
    auto& camera = Scenes::AddRoot<Camera>("Main Camera");
    camera.Object().SetLocalPosition({6, 4.5f, -10}); // the middle of the largest board
    camera.Object().Add<AudioListener>();
    camera.Object().Add<RippleEffect>();
    camera.Object().Add<BoardCamera>();

    SceneObject& root = Scenes::AddRoot("Match3Game");
    // Starts the game if this scene is the first. After PlayLevelFile it changes nothing:
    // Initialize has run by then with coreOnly, so the later stages stay out.
    root.Add<StartsGame>();
    auto& game = root.Add<Match3Game>();
    game.MainCamera = camera;
    game.WeatherControl = Match3WeatherControl::Build();
    game.TileGrid = Match3TileGrid::Build(root);
    game.FishObjectParent = root.AddChild("Fish");
    game.TileObjectParent = root.AddChild("Tiles");
    game.BlockObjectParent = root.AddChild("Blocks");
    game.SelectionIndicator = BuildSelectionIndicator(root);
    game.MoveSwapEffect = MoveSwapEffect::Build(root);
    game.Effects = BoardEffects::Build(root);

    SceneObject& canvas = Scenes::AddRoot("Canvas");
    canvas.Add<UiRect>();
    canvas.Add<Canvas>();
    Match3UI& display = Match3UI::Build(canvas);
    ListenToBoard(game, display, Match3Tutorials::Build(canvas));
    NavigationManager::WhenNothingIsOpen(display, [] { Match3UI::Instance->AskToLeave(); });
}

}

// The order matters. The file is read and parsed before anything starts, so a bad one stops here.
// EditorLevel is set after Initialize, which loads and resets the player, and "Editor" is
// registered before the level that ends in it is loaded.
void ORVO::PlayLevelFile(const std::string& path) {
    auto level = std::make_shared<LevelViewEditor>();
    const std::string text = ReadFile(path); // names the file by itself
    try {
        level->definition = Match3::ReadLevelText(text);
    } catch (const Error& error) {
        // The parser sees the text alone, so the path is put in front of its message here.
        throw Error(path + ": " + error.what());
    }
    level->id = level->definition.Id;
    level->place = Game::Options().LevelPlace;
    Startup::Initialize(true);
    Player::Instance.EditorLevel = level;
    // There is nothing else to go back to.
    Scenes::Register("Editor", [] {
        const Match3::Match3GameStats& stats = *Match3::Match3GameData::Stats;
        Log::Write(Format("{0} after {1} moves", stats.Won ? "Won" : "Lost", stats.MovesMade));
        Engine::Quit();
    });
    Scenes::Load("Match3");
}

void ORVO::RegisterMatch3Scene() {
    Scenes::Register("Match3", Match3::BuildMatch3Scene);
    // The level makes the moves by itself. Afterwards a player reads the dialogs, and closes them.
    AutoPlayer::Add("Match3", [] {
        const Match3::LevelEndDialog& won = *Match3::Match3UI::Instance->LevelEndDialog;
        if (won.Object().IsActive() && !won.HasPaid)
            return false;
        // A level from a file is played once: with an EditorLevel set, the start button isn't
        // tapped again.
        bool triesAgain = !Player::Instance.EditorLevel;
        // These two are moved on by a tap in the middle of the window, not by a named button.
        if (Dialogs::Find<UnpackPresentDialog>()->Object().IsActiveInScene() ||
            Scenes::First<EventRewardsDialog>()->Opened) {
            Input::Tap(Stages::WindowSize() * 0.5f);
            return true;
        }
        // The first choice that succeeds ends the chain, so its order is a ranking. Buying moves
        // must stand before giving up, or the level would be lost before the offer is weighed;
        // "Close" comes last, because it fits many dialogs.
        return AutoPlayer::TapButton("LEVEL/WON/CONTINUE") || OrdinaryPlayer::BuyMoves() ||
               AutoPlayer::TapButton("DIALOGS/GIVE_UP/QUIT") ||
               (triesAgain && AutoPlayer::TapPlay("LEVEL/START/PLAY")) || AutoPlayer::TapButton("Close");
    });
}
