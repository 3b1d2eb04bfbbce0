#pragma once

#include "kit/dialogs/Dialog.h"
#include "platform/Tween.h"
#include "player/Resource.h"

#include <string>
#include <vector>

namespace ORVO {

class EventTimer;
class Label;
class Localiser;
class ScrollView;
class SeasonalDialogReward;
class UiRect;
struct Season;

// The star pass: the ladder that the season's stars climb, and what each step brings. It shows the stars that
// have come since the last look, and hands out what they have reached.
class SeasonalDialog : public Dialog {
public:
    static SeasonalDialog& Build(SceneObject& canvas);

    Ref<Localiser> HeaderText; // the season's name
    Ref<EventTimer> TimeLeft;
    Ref<ScrollView> Track;
    Ref<UiRect> Bar, BarFill;
    Ref<SceneObject> FreeLabel, PassLabel; // what the rows are; off in a season without a pass
    Ref<SceneObject> ActivateSeasonPassButton, ActivateSeasonPassCheck;
    std::vector<Ref<SeasonalDialogReward>> Rewards; // by tier

    // What is owed from the last season, or the news of this one, comes first: then that opens.
    bool OpenDialog() override;
    void OpenDialogForUpgrade(const std::string& unlockId); // and shows where that can be won
    void OnDialogOpened() override;
    bool CloseDialog() override;

    bool ShowSeasonPassUnlockAnimation =
        false; // the pass has been bought: its row opens before the player's eyes
    void OnPassBought();

    Resources Claim(int tier, bool isFree);
    void Preview(const Resource& reward); // of what is still to be won

protected:
    void OnUpdate() override;

private:
    void Show(const Season& season);
    void ChangeSeason(const Season& season);
    void ShowNewStars(const Season& season); // that have come since the last look
    void AnimateMeter(const Season& season);
    void OnMeterFull();
    Routine UnlockPass();
    void ScrollToUnlockItem(); // if one is wanted
    void LetPlayerIn();        // the dialog is theirs, once it has explained itself
    void StartTutorial();
    void EndTutorial();
    float GetBarSizeForPoints(const Season& season, int points, bool atStart) const;
    float ScrollPosition(int tier) const;

    int seasonId = 0;
    bool inIntroUnlock = false;
    bool isAway = false; // for a preview, after which it is found as it was left
    std::string scrollToUnlockItem;
    Ref<SeasonalDialogReward> unlockingReward; // when the meter gets there
    Tween meter;
    float reportIn = 0; // seconds, for what has been collected
    BusyCounter::Guard bars, input;
};

}
