/*
 * Plays the garden's reward scenes, first as previews and then as won rewards, and counts what
 * they leave standing. The fixture supplies a reader who taps the talk away (IsOver), a wait built
 * on that reader (Watch) and the names of the won looks now in place (WonLooks). Where unclaimed
 * rewards are needed, they go into the player's state and into the backend's database before they
 * are claimed. Killing and restarting the game then shows what was really kept.
 */
#include "base/Contains.h"
#include "base/Text.h"
#include "platform/Animator.h"
#include "platform/Controls.h"
#include "platform/Input.h"
#include "platform/Interface.h"
#include "platform/Localisation.h"
#include "story/StoryBook.h"
#include "story/popup/StoryPopup.h"
#include "tests/world/WorldTest.h"
#include "world/objects/AnimationRewardCatalog.h"
#include "world/objects/RewardScenes.h"
#include "world/people/MessageBalloon.h"

using namespace ORVO;

namespace {

class WonSceneTest : public WorldTest {
protected:
    // Somebody who reads every line.
    static bool IsOver() {
        // Asking has an effect: a call also moves the talk on, so this has to be polled, as Watch
        // does, until it returns true.
        if (StoryPopup::Instance->HasSpoken())
            StoryPopup::Instance->OnContinueClick();
        // Only a balloon at exactly full size gets the tap; one at another scale is left for a
        // later call.
        for (const MessageBalloon* balloon : Scenes::All<MessageBalloon>(true))
            if (balloon->Object().LocalScale().X == 1) // it waits for a tap, too
                Input::Tap(Vec2{640, 60});
        // A won scene is over when the director stops. A preview counts as over once its cancel
        // button shows, even if the director still plays, because only a tap on that button ends
        // it.
        return !Director().IsPlaying() || RewardScenes::Instance->CancelButton->Object().IsActiveInScene();
    }
    static void Watch() { EXPECT_TRUE(Engine::RunUntil(IsOver, 60)); }
    // Counts only groups whose present choice has an UnlockId, so ordinary choices don't show up.
    // A negative choice stands for none and has to be ruled out before it is used as an index.
    static std::vector<std::string> WonLooks() {
        std::vector<std::string> names;
        for (const UpgradeGroup* group : Scenes::All<UpgradeGroup>())
            if (int choice = group->GetCurrentChoice();
                choice >= 0 && !group->UpgradeChoices[std::size_t(choice)].UnlockId.empty())
                names.push_back(group->Object().Name);
        return names;
    }
};

}

// What a season's scene brings into the garden: seen in its preview, kept only when it is won.
TEST_F(WonSceneTest, WhatItBringsStays) {
    EnterAndWait();
    const std::vector<AnimationReward>& rewards = AnimationRewardCatalog::Instance().Rewards;
    // With an empty catalogue the loops below would pass without having tested anything.
    ASSERT_GE(rewards.size(), 3u);
    // The last season has left all of them.
    StarPassState& state = Player::Instance.StarPassState;
    for (const AnimationReward& reward : rewards)
        state.LastSeasonUnclaimedRewards.push_back({ResourceType::Animation, reward.Id});
    // The list above was changed in the game's memory only, so the backend's record is overwritten
    // to match it.
    Database(folder / "data/backend.db")
        .Run("INSERT OR REPLACE INTO records VALUES (?, ?, ?)", BackendSession::PlayerId,
             std::string(RecordNames::StarPassState), ToJson(state).Dump());
    for (const AnimationReward& reward : rewards) {
        // Counted anew for each reward, since the earlier ones stay: with 2 standing, the preview
        // makes it 3, cancelling 2 again, and winning 3 for good.
        std::size_t before = WonLooks().size();
        Director().StartPreviewAnimation(StoryBook::Instance().MakeScene(reward.PreviewAnimation), nullptr,
                                         "DIALOGS/STAR_PASS/PREVIEW");
        Watch();
        const RewardScenes& scenes = *RewardScenes::Instance;
        EXPECT_LT(scenes.Message->Get<Label>()->Tint.A, 0.5f) << "it fades in";
        EXPECT_EQ(WonLooks().size(), before + 1) << reward.Id;
        Engine::RunFor(0.5);
        ShowScreen("preview of " + reward.Id);
        // A reference, so the checks below read the present alpha as it falls from 1 to 0.
        const float& edges = scenes.Vignette->Get<Image>()->Tint.A; // are dark
        EXPECT_EQ(edges, 1);
        EXPECT_TRUE(Input::Tap(scenes.CancelButton->Object()));
        Frames(2);
        EXPECT_FALSE(scenes.CancelButton->CanBeClicked()) << "on its way out";
        Engine::RunFor(0.1);
        EXPECT_LT(scenes.CancelButton->Object().Parent()->LocalScale().X, 0.9f);
        // Stops at the first frame below 1. A value still above 0.5 then proves a gradual fade,
        // where a jump to 0 would fail.
        EXPECT_TRUE(Engine::RunUntil([&] { return edges < 1; }, 1));
        EXPECT_GT(edges, 0.5f) << "they fade";
        Engine::RunFor(1);
        EXPECT_EQ(edges, 0);
        EXPECT_FALSE(scenes.CancelButton->Object().IsActiveInScene() || scenes.Message->Object().IsActive());
        EXPECT_EQ(WonLooks().size(), before) << reward.Id;

        EXPECT_TRUE(World::Instance->CollectReward({ResourceType::Animation, reward.Id}, nullptr, {}));
        Watch();
        Engine::RunFor(1);
        EXPECT_EQ(WonLooks().size(), before + 1) << reward.Id;
        EXPECT_TRUE(Eye().IsUserControlled()) << reward.Id;
    }
    // What was bought at a last chance is shown one after the other.
    Resources bought = {{ResourceType::Currency, "CN", 5}};
    std::vector<std::string> played, all;
    for (const AnimationReward& reward : rewards) {
        bought.push_back({ResourceType::Animation, reward.Id});
        all.push_back(reward.Id);
    }
    RewardScenes::Instance->Play(bought, [&] { played.push_back("done"); });
    // The condition runs again and again, so a name is noted only when it is new. The callback
    // adds "done" at the end; for scenes a, b and c the text has to be "a b c done". The currency
    // among the things bought has no scene and adds nothing.
    EXPECT_TRUE(Engine::RunUntil(
        [&] {
            if (const std::string& now = Director().Animation->Name; !Contains(played, now))
                played.push_back(now);
            return IsOver();
        },
        120));
    EXPECT_EQ(Join(played, " "), Join(all, " ") + " done");

    std::vector<std::string> won = WonLooks();
    ExpectInStep();
    KillAndRestart();
    LogIn();
    Load();
    EXPECT_EQ(WonLooks(), won);
}

// Also one that only shows something: or it would come again at each visit.
TEST_F(WonSceneTest, EachCountsOnce) {
    EnterAndWait();
    // One scene brings nothing, the other unlocks something midway. Calls are counted, not just
    // flagged, so that a second report of the same scene would fail as well.
    for (const char* lines : {"wait 0.5", "unlock anim_fountain of Frog\nwait 0.5"}) {
        const SceneText scene = {"test", "", "test", Outline::Read(lines).Below};
        int brought = 0;
        Director().StartReward(
            StoryBook::Instance().MakeScene(scene), [&] { ++brought; }, nullptr);
        Engine::RunFor(3);
        EXPECT_FALSE(Director().IsPlaying()) << lines;
        EXPECT_EQ(brought, 1) << lines;
    }
    Dialog& dialog = *Dialogs::Find<PlayForDiamondsDialog>();
    dialog.OpenDialog();
    // A name without a scene has to leave the dialog open, while the real reward below closes it.
    RewardScenes::Instance->Preview("a scene of a later version", dialog);
    EXPECT_TRUE(dialog.Opened) << "there is nothing to show";
    World::Instance->CollectReward({ResourceType::Animation, "anim_fountain"}, nullptr, {});
    EXPECT_FALSE(dialog.Opened) << "it would hide the scene that was won in it";
    backendLog.clear(); // it knows of no such reward
}

// Whoever is interrupted before it has brought what was won sees it when they come home.
TEST_F(WonSceneTest, PlaysAgainUntilItHasBroughtWhatWasWon) {
    EnterAndWait();
    StarPassState& state = Player::Instance.StarPassState;
    state.LastSeasonUnclaimedRewards = {{ResourceType::Animation, "anim_fountain"}};
    Database(folder / "data/backend.db")
        .Run("INSERT OR REPLACE INTO records VALUES (?, ?, ?)", BackendSession::PlayerId,
             std::string(RecordNames::StarPassState), ToJson(state).Dump());
    RewardScenes::Instance->Play(Deeds::ClaimPreviousSeasonRewards(), [] {});
    // The first round kills the game before anything has come, so nothing stands after loading and
    // the scene starts again by itself. The second kills it once the look is there, so one look
    // stands and the scene must not return.
    for (bool stands : {false, true}) {
        ASSERT_TRUE(Engine::RunUntil([] { return Director().IsPlaying(); }, 10)) << stands;
        EXPECT_EQ(Director().Animation->Name, "anim_fountain");
        // IsOver comes first because it also taps the talk on; the other way round it would still
        // be called, but only while nothing has come.
        auto hasCome = [] { return IsOver() || !WonLooks().empty(); };
        EXPECT_TRUE(!stands || Engine::RunUntil(hasCome, 60));
        Engine::RunFor(0.1);
        // The kill has to fall into a running scene, or the round would test no interruption.
        EXPECT_TRUE(Director().IsPlaying());
        KillAndRestart();
        LogIn();
        EXPECT_TRUE(state.LastSeasonUnclaimedRewards.empty()) << "it is the player's";
        Load();
        EXPECT_EQ(WonLooks().size(), std::size_t(stands));
    }
    Engine::RunFor(5);
    EXPECT_FALSE(Director().IsPlaying());
    ExpectInStep();
}
