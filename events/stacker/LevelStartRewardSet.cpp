/*
 * Draws rewards as a row whose icons are all made in Build; SetIcons then just changes, shows or
 * hides them.
 */
#include "events/stacker/LevelStartRewardSet.h"

#include "base/Text.h"
#include "kit/Kit.h"

namespace ORVO {

// The part after the underscore picks the picture: "booster_2" becomes
// "item/extra_moves_booster2". An id without an underscore is appended whole.
static const Sprite* PictureOf(const std::string& id) {
    if (id == "moves")
        return Sprites::Get("item/moves");
    if (id == "booster_10")
        return Sprites::Get("item/extra_moves_colorbug");
    return Sprites::Get("item/extra_moves_booster" + id.substr(id.find('_') + 1));
}

LevelStartRewardSet& LevelStartRewardSet::Build(SceneObject& parent, UI::Place place, int icons) {
    SceneObject& row = UI::Row(parent, place, {float(icons) * 150, 140}, 10);
    auto& set = row.Add<LevelStartRewardSet>();
    while (icons-- > 0) {
        Image& icon = UI::Picture(row, "item/moves", {0, 0}, {140, 140});
        // SetIcons finds this label again as the icon's child.
        UI::BrightText(icon.Object(), "", {30, -44}, {120, 60}, 50);
        set.RewardIcons.push_back(icon);
    }
    return set;
}

void LevelStartRewardSet::SetIcons(const Resources& resources) {
    // Spare icons are hidden, and resources beyond the last icon are not shown. Moves get their
    // amount, as in "+3"; boosters get an empty label.
    for (std::size_t i = 0; i < RewardIcons.size(); ++i) {
        SceneObject& icon = RewardIcons[i]->Object();
        icon.SetActive(i < resources.size());
        if (i >= resources.size())
            continue;
        RewardIcons[i]->Picture = PictureOf(resources[i].ID);
        bool isMoves = resources[i].ID == "moves";
        icon.GetInChildren<Label>()->SetText(isMoves ? Format("+{0}", resources[i].Amount) : "");
    }
}

}
