/*
 * A difficulty becomes an ending on a sprite's name, and dressing a panel swaps the pictures of
 * parts that are already built. Each picture used this way therefore needs a sprite under all
 * three names.
 */
#include "match3/scene/display/bars/DifficultyLook.h"

#include "kit/Kit.h"
#include "match3/model/LevelView.h"

namespace ORVO::Match3 {

std::string InLook(std::string_view picture, LevelDifficulty difficulty) {
    // Whatever is neither Normal nor Hard gets the super look.
    const char* ending = difficulty == LevelDifficulty::Normal ? ""
                         : difficulty == LevelDifficulty::Hard ? "-hard"
                                                               : "-super";
    return std::string(picture) + ending;
}

void DressPanel(SceneObject& panel, LevelDifficulty difficulty) {
    auto dress = [&](SceneObject& piece, const char* picture) {
        piece.FindChild("Face")->Get<Image>()->Picture = Sprites::Get(InLook(picture, difficulty));
    };
    dress(panel, "ui/panel");
    // The ribbon is optional; a panel without one keeps its title's look as well.
    if (SceneObject* ribbon = panel.FindChild("Ribbon")) {
        dress(*ribbon, "ui/ribbon");
        UI::TitleOf(panel).SetLook(difficulty == LevelDifficulty::Normal ? "title"
                                   : difficulty == LevelDifficulty::Hard ? "white-red"
                                                                         : "white-purple");
    }
}

}
