#include "kit/rewards/RewardsPresent.h"

#include "kit/Kit.h"
#include "kit/dialogs/Dialogs.h"
#include "kit/rewards/UnpackPresentDialog.h"
#include "platform/Animator.h"
#include "platform/Scenes.h"

#include <map>

namespace ORVO {

void RewardsPresent::Open(const std::string& newTitle, std::function<void()> opened, bool isLargeOccasion) {
    title = newTitle;
    openedCallback = std::move(opened);
    Opened = true;
    if (auto* dialog = Dialogs::Find<UnpackPresentDialog>())
        dialog->OpenForRewardPresent(*this, Rewards, title, openedCallback, isLargeOccasion);
}

void RewardsPresent::OpenWithPreFlyAnimation(const std::string& newTitle, std::function<void()> before,
                                             std::function<void()> opened) {
    title = newTitle;
    beforeFlight = std::move(before);
    openedCallback = std::move(opened);
    if (HasPreFlyAnimation && Animator && Animator->HasParameter("PreFly"))
        Animator->SetTrigger("PreFly");
    else
        Fly();
}

void RewardsPresent::Fly() {
    if (auto before = std::exchange(beforeFlight, nullptr))
        before();
    Open(title, std::move(openedCallback));
}

void RewardsPresent::ListClipEvents(ClipEvents& events) {
    events.Knows("FlyAfterPreAnimation", [this] { Fly(); });
    events.Needs("AnimationShowItems", [] {
        if (auto* dialog = Dialogs::Find<UnpackPresentDialog>())
            dialog->CreateItems();
    });
}

// The lid and the box lie on each other as they were drawn.
static void BuildPresent(SceneObject& root, const char* box, const char* lid) {
    root.Add<UiRect>().Centre({0, 0}, {256, 256});
    auto& present = root.Add<RewardsPresent>();
    SceneObject& body = UI::Area(root, "Body", {0, 0}, {256, 256});
    UI::Picture(body, box, {0, 0}, {256, 256});
    SceneObject& top = UI::Area(body, "Lid", {0, 0}, {256, 256});
    UI::Picture(top, lid, {0, 0}, {256, 256});
    present.Animator = root.Add<Animator>();
    static const auto controller = std::make_shared<const AnimatorController>(
        AnimatorController("present")
            .Trigger("Fly")
            .Trigger("Open")
            .Trigger("Wait")
            .State("Wait",
                   Clip("present/wait", 2.4f, true)
                       .Turn("Body",
                             {{0, 0}, {1.7f, 0}, {1.8f, 4}, {1.95f, -4}, {2.1f, 3}, {2.25f, 0}, {2.4f, 0}})
                       .MoveY("Lid", {{0, 0}, {1.8f, 0}, {1.95f, 7}, {2.15f, 0}}))
            .State("Fly", Clip("present/fly", 0.8f).Turn("Body", {{0, 0}, {0.3f, 10}, {0.8f, 0}}))
            .State("Open", Clip("present/open", 0.9f)
                               .ScaleX("Body", {{0, 1}, {0.16f, 1.14f}, {0.3f, 0.92f}, {0.5f, 1}})
                               .ScaleY("Body", {{0, 1}, {0.16f, 0.8f}, {0.3f, 1.1f}, {0.5f, 1}})
                               .MoveY("Lid", {{0, 0}, {0.16f, 0}, {0.5f, 330}, {0.9f, 240}})
                               .MoveX("Lid", {{0, 0}, {0.16f, 0}, {0.9f, 300}})
                               .Turn("Lid", {{0, 0}, {0.16f, 0}, {0.9f, -130}})
                               .Fade("Lid/Picture", {{0, 1}, {0.5f, 1}, {0.9f, 0}})
                               .At(0.24f, "AnimationShowItems"))
            .OnAny("Wait", "Wait")
            .OnAny("Fly", "Fly")
            .OnAny("Open", "Open"));
    present.Animator->Use(controller);
}

const Template& RewardsPresent::In(const std::string& paper) {
    static std::map<std::string, Template> looks;
    auto look = looks.find(paper);
    if (look == looks.end())
        look =
            looks
                .try_emplace(paper, paper + " present",
                             [paper](SceneObject& root) {
                                 const std::string picture = "item/present-" + paper;
                                 BuildPresent(root, (picture + "-box").c_str(), (picture + "-lid").c_str());
                                 root.Get<RewardsPresent>()->Look = &In(paper);
                             })
                .first;
    return look->second;
}

}
