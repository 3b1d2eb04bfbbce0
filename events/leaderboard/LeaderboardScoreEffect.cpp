/*
 * Shows points counting up above a place on the board and takes them away again. Show sets the
 * target and the time to stay; OnUpdate counts towards the target, then shrinks the object and
 * switches it off.
 */
#include "events/leaderboard/LeaderboardScoreEffect.h"

#include "base/Text.h"
#include "kit/Kit.h"
#include "kit/audio/AudioManager.h"
#include "platform/Engine.h"

#include <algorithm>
#include <cmath>

namespace ORVO {

static constexpr float PointsPerSecond = 70, Ceiling = 350;

LeaderboardScoreEffect& LeaderboardScoreEffect::Build(SceneObject& parent) {
    SceneObject& object = UI::Area(parent, "LeaderboardScore", {0, 0}, {300, 130});
    auto& effect = object.Add<LeaderboardScoreEffect>();
    UI::Picture(object, "icon/trophy", {-76, 0}, {96, 96});
    effect.ScoreText = UI::BrightText(object, UI::Plain(""), {46, 0}, {190, 110}, 88);
    effect.ScoreText->SetLook("gold");
    object.SetActive(false);
    return effect;
}

void LeaderboardScoreEffect::Show(Vec3 place, int points) {
    // A larger or equal number while it is visible only moves the target, so the count runs on
    // from where it is.
    if (!Object().IsActive() || points < target) {
        fading.Kill();
        Object().SetActive(true);
        Object().SetPosition(place);
        // The place is set in the world, but the lift and its limit are local: a height of 300
        // becomes 350, not 390.
        Vec3 local = Object().LocalPosition();
        Object().SetLocalPosition({local.X, std::min(local.Y + 90, Ceiling)}); // the firefly stays in view
        Object().SetLocalScale(0.0f);
        ScaleTo(Object(), 1, 0.25).With(Ease::OutBack);
        counter = 0;
        SetScore(0);
    }
    target = points;
    shownUntil = Time::Game() + 1.3;
}

void LeaderboardScoreEffect::SetScore(int amount) {
    score = amount;
    ScoreText->SetText(Format("+{0}", amount));
}

void LeaderboardScoreEffect::OnUpdate() {
    if (score < target) {
        counter = std::min(counter + PointsPerSecond * Time::Frame(), float(target));
        if (int now = int(std::lround(counter)); now != score) {
            SetScore(now);
            if (now == target)
                AudioManager::Play("rewards/points");
        }
    } else if (Time::Game() >= shownUntil && !fading.Running()) {
        // A count of 140 takes two seconds, longer than the 1.3 of shownUntil, so it shrinks as
        // soon as it is done.
        fading = Sequence(*this);
        fading.Append(ScaleTo(Object(), 0, 0.25).With(Ease::InBack)).Call([this] {
            Object().SetActive(false);
        });
    }
}

}
