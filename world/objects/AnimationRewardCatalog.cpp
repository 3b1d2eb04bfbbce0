#include "world/objects/AnimationRewardCatalog.h"

#include "base/Text.h"
#include "platform/Drawing.h"
#include "platform/Files.h"
#include "story/StoryBook.h"
#include "world/WorldTasks.h"

namespace ORVO {

const AnimationRewardCatalog& AnimationRewardCatalog::Instance() {
    static const AnimationRewardCatalog catalog(Assets::Read("world/rewards.txt"));
    return catalog;
}

static bool ChangesForGood(const Task& step) {
    return dynamic_cast<const FixTask*>(&step) || dynamic_cast<const WorldTask*>(&step) ||
           dynamic_cast<const EnvironmentControlTask*>(&step) ||
           dynamic_cast<const WorldCharacterTask*>(&step);
}

AnimationRewardCatalog::AnimationRewardCatalog(const std::string& text) {
    constexpr const char* file = "rewards.txt";
    auto complain = [&](int line, const std::string& problem) {
        Problems.push_back(Format("{0}:{1}: {2}", file, line, problem));
    };
    const Outline all = Outline::Read(text);
    for (const Outline& line : all.Below) {
        AnimationReward& reward = Rewards.emplace_back();
        reward.Id = line.Rest();
        std::string terms = "WORLD/REWARDS/" + TermOf(reward.Id) + "/";
        for (const Outline& below : line.Below) {
            std::string word = below.FirstWord();
            if (word == "icon") {
                reward.RewardIcon = Sprites::Find(below.Rest());
                if (!reward.RewardIcon)
                    complain(below.Line, Format("there is no picture \"{0}\"", below.Rest()));
            } else if (word == "scene")
                reward.Animation = {reward.Id, terms, file, below.Below};
            else if (word == "preview")
                reward.PreviewAnimation = {reward.Id + " preview", terms, file, below.Below};
            else
                complain(below.Line, Format("\"{0}\" means nothing for a reward", word));
        }
        if (line.FirstWord() != "reward" || reward.Animation.Empty() || !reward.RewardIcon)
            complain(line.Line, "a reward has an icon and a scene");
        if (!reward.Animation.Empty())
            StoryBook::Instance().MakeScene(reward.Animation, &Problems);
        if (reward.PreviewAnimation.Empty())
            continue;
        const auto preview = StoryBook::Instance().MakeScene(reward.PreviewAnimation, &Problems);
        for (const auto& step : preview->Tasks())
            if (ChangesForGood(*step))
                Problems.push_back(step->Where + ": a preview changes nothing but looks");
    }
}

const AnimationReward* AnimationRewardCatalog::GetReward(const std::string& id) const {
    for (const AnimationReward& reward : Rewards)
        if (reward.Id == id)
            return &reward;
    return nullptr;
}

}
