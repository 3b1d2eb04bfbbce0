#pragma once

#include "story/cutscene/Scene.h"

#include <string>
#include <vector>

namespace ORVO {

struct Sprite;

// A reward that is a scene in the world.
struct AnimationReward {
    std::string Id;
    const Sprite* RewardIcon = nullptr;
    SceneText Animation;
    SceneText PreviewAnimation; // changes nothing but looks
};

// All of them, from assets/world/rewards.txt.
class AnimationRewardCatalog {
public:
    explicit AnimationRewardCatalog(const std::string& text);
    static const AnimationRewardCatalog& Instance();

    std::vector<AnimationReward> Rewards;
    std::vector<std::string> Problems; // of the file, by line
    const AnimationReward* GetReward(const std::string& id) const;
};

}
