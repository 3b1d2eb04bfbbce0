#pragma once

#include "kit/dialogs/Dialog.h"
#include "platform/Tween.h"

#include <vector>

namespace ORVO {

class Character;
class EventTimer;
class Image;
class LeaderboardDialogPlayer;
class RewardsBalloon;
class ScrollView;
class UiRect;

// The players with whom this one competes. Their own row floats above the list, and rises in it when they
// have climbed since the last look. In the end there is a prize for the place.
class LeaderboardDialog : public Dialog {
public:
    static LeaderboardDialog& Build(SceneObject& canvas);

    Ref<ScrollView> PlayerScrollRect;
    Ref<UiRect> PlayerPositionSpacer;    // the player's place in the list
    Ref<UiRect> PlayerOldPositionSpacer; // the one that was seen last, while climbing
    Ref<LeaderboardDialogPlayer> PlayerEntry;
    Ref<SceneObject> InfoButton, ScrollViewInputBlocker;
    Ref<EventTimer> Timer;
    Ref<SceneObject> ResultsText; // in its place once the end has come
    Ref<SceneObject> ResultsRead; // takes the tap with which the player goes on to the prize
    Ref<Image> AwaitsResults;
    Ref<ORVO::RewardsBalloon> RewardsBalloon;
    Ref<ORVO::Character> Character; // cheers along
    Ref<SceneObject> Greeting;      // what Nora says to who has just entered

    // Not without a board. While the results are being counted, what says so opens.
    bool OpenDialog() override;
    bool OpenFromGate(); // for the first time: it says what counts
    void OnDialogOpened() override;
    void OnDialogClosed() override;
    void GoBack() override;
    void OnInfoClick();

    bool IsClimbing() const { return animating; }

protected:
    void OnLateUpdate() override;

private:
    void FillBoard();
    void ShowList(bool shown);
    void OnLeaderboardUpdatedForReward();
    void LetRead();
    void RewardPlayer();

    // --- The climb ---
    void RankUp();
    void Climb();
    void EndClimb();
    float HeightOf(const UiRect& slot) const; // of the player's row when it lies on it
    float ScrollPositionFor(const UiRect& slot) const;
    int ShowPlacesAt(float height); // in the list, when the player's row is there: that's their place

    std::vector<Ref<LeaderboardDialogPlayer>> others;
    bool running = false;
    bool animating = false, animatingPlayer = false, scrolled = false;
    float playerVelocity = 0;
    double nextSound = 0;
    Sequence climb;
    bool dialogOpened = false, updatedForReward = false;
    BusyCounter::Guard waitingForReward;
};

}
