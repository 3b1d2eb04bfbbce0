#include "events/starpass/StarPassBalloon.h"

#include "kit/Kit.h"
#include "kit/Skins.h"
#include "session/Deeds.h"
#include "session/Player.h"

namespace ORVO {

bool StarsCount() {
    const Season* season = Player::Instance.GetCurrentSeason();
    const StarPassState& state = Player::Instance.StarPassState;
    return season && state.IsInSeason() && state.Progress < season->GetMaximumStarsPoints();
}

StarPassBalloon& StarPassBalloon::Build(SceneObject& bar) {
    SceneObject& object =
        bar.AddChild<UiRect>("StarPassBalloon").Hang({0, 0}, {0, 1}, {4, -4}, {262, 236}).Object();
    UI::Dress(object, UI::Skins::Bubble).TakesHits = false;
    UI::Text(object, "DIALOGS/STAR_PASS/BALLOON", {0, 4}, {220, 190}, 36);
    auto& balloon = object.Add<StarPassBalloon>();
    object.SetActive(false);
    return balloon;
}

void StarPassBalloon::OnLevelStart(bool isHard) {
    const bool isFirst = Player::Instance.StarPassState.ShowFirstAttemptDialog;
    Deeds::ShowStarPassScreen("FirstAttempt");
    if (isFirst || (isHard && Rules::TriesInSeason(Player::Instance) <= 1))
        Show();
}

}
