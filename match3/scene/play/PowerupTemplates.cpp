#include "kit/Layers.h"
#include "match3/scene/pieces/board/AssetTemplates.h"
#include "match3/scene/play/Powerups.h"
#include "platform/Animator.h"
#include "platform/Drawing.h"

namespace ORVO::Match3 {

static std::vector<Match3Asset> BuildTools() {
    std::vector<Match3Asset> tools;
    Match3AssetsList::Add(tools, "Shears", [](SceneObject& root) {
        root.Add<PowerupSingleTile>();
        SceneObject& tool = root.AddChild("Tool");
        int order = 0;
        for (auto [name, picture] : {std::pair{"Lower", "tool/shears-lower"},
                                     {"Upper", "tool/shears-upper"},
                                     {"Screw", "tool/shears-screw"}}) {
            SpriteRenderer& part = AddPicture(tool, name, picture, order++);
            part.Layer = Layers::UIEffects;
            part.Object().SetLocalPosition({-0.25f, 0}); // the blades meet over the middle
        }
        root.Add<Animator>().Use(AnimatorController("shears").State(
            "Cut", Clip("shears/cut", 0.8f)
                       .Scale("Tool", {{0, 0}, {0.15f, 1.5f}, {0.6f, 1.5f}, {0.8f, 0}})
                       .Turn("Upper", {{0, 10}, {0.3f, 34}, {0.45f, 0}, {0.55f, 6}, {0.8f, 6}})
                       .Turn("Lower", {{0, -10}, {0.3f, -34}, {0.45f, 0}, {0.55f, -6}, {0.8f, -6}})));
    });
    Match3AssetsList::Add(tools, "Rake", [](SceneObject& root) {
        root.Add<PowerupRake>();
        root.SetLocalScale(0.0f);
        SpriteRenderer& picture = AddPicture(root, "Picture", "tool/rake", 0);
        picture.Layer = Layers::UIEffects;
        picture.Object().SetLocalScale(1.3f);
    });
    Match3AssetsList::Add(tools, "Glove", [](SceneObject& root) {
        root.Add<PowerupGlove>();
        SpriteRenderer& picture = AddPicture(root, "Picture", "tool/glove", 0);
        picture.Layer = Layers::UIEffects;
        root.Add<Animator>().Use(AnimatorController("glove").State(
            "Take", Clip("glove/take", 0.3f)
                        .Scale("Picture", {{0, 0}, {0.15f, 1.4f}, {0.3f, 1.15f}})
                        .Picture("Picture", {{0, "tool/glove"}, {0.2f, "tool/glove-closed"}})));
    });
    return tools;
}

const std::vector<Match3Asset>& PowerupTemplates() {
    static const auto& tools = *new std::vector<Match3Asset>(BuildTools()); // they outlive every scene
    return tools;
}

}
