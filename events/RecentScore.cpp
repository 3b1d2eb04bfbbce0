/*
 * Pops a picture with a number up on a badge, lets the badge's icon jump and shrinks the picture
 * again. Tell empties the caller's counter as it reads it, so a second call finds nothing to tell.
 */
#include "events/RecentScore.h"

#include "base/Text.h"
#include "kit/Kit.h"
#include "kit/audio/AudioManager.h"
#include "platform/Tween.h"
#include "session/Player.h"

namespace ORVO {

RecentScore& RecentScore::Build(SceneObject& badge, const char* picture) {
    Image& image = UI::Picture(badge, picture, {110, 30}, {120, 120});
    auto& score = image.Object().Add<RecentScore>();
    score.Amount = UI::BrightText(image.Object(), UI::Plain(""), {44, -36}, {140, 70}, 58);
    image.Object().SetActive(false);
    return score;
}

void RecentScore::Tell(int& collected, SceneObject& icon, int jumps) {
    // While the icon can't be seen the counter keeps its amount for a later call.
    if (!icon.IsActiveInScene() || collected <= 0)
        return;
    Amount->SetText(Format("+{0}", std::exchange(collected, 0)));
    Player::SaveLocalData(); // or a game that is killed tells it again
    Object().SetActive(true);
    Object().SetLocalScale(0.0f);
    AudioManager::Play("ui/badge");
    Sequence telling(*this);
    telling.Append(ScaleTo(Object(), 1, 0.35).With(Ease::OutBack)).Pause(0.7);
    // Each sound starts with its punch. Three jumps make 0.35 + 0.7 + 3 * 0.3 + 0.25 = 2.2 seconds
    // in all.
    for (int i = 0; i < jumps; ++i)
        telling.Call([] { AudioManager::Play("rewards/points"); })
            .Append(PunchScale(icon, {0.16f, 0.16f, 0}, 0.3, 4));
    telling.Append(ScaleTo(Object(), 0, 0.25).With(Ease::InBack)).Call([this] { Object().SetActive(false); });
}

}
