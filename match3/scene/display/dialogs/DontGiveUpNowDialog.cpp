/*
 * Warns a player who is about to give up, with the one loss that matters most. Warn is the way in:
 * it lets ShowWhatIsAtStake choose and fill the message, opens the dialog and finds its place. On
 * a test level, or with nothing at stake, it gives up the visit without asking. Otherwise the quit
 * button does that, while the other button just closes the dialog. The panel copies the place of
 * the out of moves offer when that stands beside the board.
 */
#include "match3/scene/display/dialogs/DontGiveUpNowDialog.h"

#include "events/firsttry/Chests.h"
#include "events/stacker/LevelStartRewardSet.h"
#include "events/stacker/StackerEventStatusBadge.h"
#include "events/starpass/StarPassBalloon.h"
#include "kit/Kit.h"
#include "kit/StringUtils.h"
#include "match3/scene/display/bars/Match3UI.h"
#include "match3/scene/display/dialogs/OutOfMovesDialog.h"
#include "match3/scene/play/LevelVisit.h"
#include "match3/scene/play/Match3Game.h"
#include "platform/Localisation.h"
#include "session/CurrentTitle.h"
#include "session/Match3GameData.h"
#include "session/Player.h"
#include "session/ServerTime.h"
#include "story/people/Character.h"
#include "story/people/Figures.h"
#include "story/people/Gestures.h"

#include <algorithm>

namespace ORVO::Match3 {

DontGiveUpNowDialog& DontGiveUpNowDialog::Build(SceneObject& canvas) {
    auto& dialog = UI::Fill(canvas, "DontGiveUpNowDialog").Add<DontGiveUpNowDialog>();
    dialog.CloseOtherDialogs = false; // it is about the one below
    SceneObject& panel = UI::DialogPanel(dialog, "DIALOGS/GIVE_UP/TITLE", {980, 820}, false);
    dialog.panel = panel.Rect();
    UI::Picture(panel, "ui/glow", {0, 90}, {460, 460});
    dialog.Picture = UI::Picture(panel, "event/basket-1", {0, 110}, {230, 230});
    dialog.Points = UI::BrightText(dialog.Picture->Object(), UI::Plain(""), {0, -90}, {260, 80}, 66);
    dialog.StreakRewards = LevelStartRewardSet::Build(panel, {0, -30}, 3);
    dialog.StreakRewards->Object().SetLocalScale(0.8f);

    SceneObject& medals = UI::Row(panel, {0, 90}, {700, 200}, 40);
    dialog.StarPassMedals = medals;
    auto medal = [&](Ref<Label>& points) {
        Image& picture = UI::Picture(medals, "hud/medal", {0, 0}, {190, 190});
        UI::Picture(picture.Object(), "icon/star", {0, 4}, {150, 150});
        points = UI::BrightText(picture.Object(), UI::Plain(""), {0, 2}, {130, 90}, 76);
        return Ref<SceneObject>(picture.Object());
    };
    // The first medal needs no handle of its own, as it is shown and hidden with the row. The
    // second one is kept, because it can be missing while the row is visible.
    medal(dialog.MedalPoints);
    dialog.Arrow = UI::Picture(medals, "icon/next", {0, 0}, {90, 90}).Object();
    dialog.NextMedal = medal(dialog.NextMedalPoints);
    dialog.NextMedal->SetLocalScale(0.75f);

    dialog.Message = UI::Text(panel, "DIALOGS/GIVE_UP/STACKER", {0, -128}, {800, 90}).Get<Localiser>();
    dialog.Message->Object().Add<ParameterHolder>();
    UI::OrangeButton(panel, "DIALOGS/GIVE_UP/QUIT", {-236, -252}, {310, 140}).Clicked.Add(dialog, [&dialog] {
        if (dialog.HasSettled()) // or it was meant for "Leave", which was there before
            Match3Game::Instance->Visit->GiveUp();
    });
    UI::GreenButton(panel, "DIALOGS/GIVE_UP/KEEP_PLAYING", {170, -252}, {460, 140})
        .Clicked.Add(dialog, [&dialog] { dialog.CloseDialog(); });

    SceneObject& person = UI::Area(dialog.Object(), "Person", {-700, -480}, {100, 100});
    dialog.person = person;
    UI::Picture(person, "ui/shade", {6, -4}, {320, 96});
    dialog.Character = person.Add<ORVO::Character>();
    Figures::Build(person, *dialog.Character, "nora", 1.5f);
    WindowReshaped().Add(dialog, &DontGiveUpNowDialog::FindPlace); // after that of the offer
    return dialog;
}

// Sets the common state for each message. Without a picture the medals of the star pass take its
// place. The streak rewards are hidden here, so a caller who wants them has to turn them on
// afterwards.
void DontGiveUpNowDialog::Show(const char* message, const char* picture, const std::string& points) {
    Message->SetTerm(message);
    Picture->Object().SetActive(picture);
    if (picture)
        Picture->Picture = Sprites::Get(picture);
    Points->SetText(points);
    StreakRewards->Object().SetActive(false);
    StarPassMedals->SetActive(!picture);
}

// The first event that would suffer. A short streak counts for less than the star pass.
bool DontGiveUpNowDialog::ShowWhatIsAtStake() {
    const bool starsCount = StarsCount();
    const Match3GameStats& stats = *Match3GameData::Stats;
    const int points = stats.CanCollectLeaderboardPoints ? stats.ColorBoosterTilesHit : 0;
    for (const PlayerEvent& event : Player::Instance.Match3Events.Events) {
        // Events that have ended by the server's clock have nothing left to lose.
        if (event.LiveOpsEvent.EndTime <= BackendSession::GetServerTimeMilliseconds())
            continue;
        const LiveOpsEventType type = event.LiveOpsEvent.EventType;
        const int tier = event.GetCurrentTierIndex();
        // With stars to lose, a streak at tier 1 is passed over and the star pass speaks, while
        // tier 2 goes first. Without stars tier 1 is enough. Either way tier is at least 1 here,
        // which keeps the index tier - 1 below in range.
        if (type == LiveOpsEventType::Stacker && tier > (starsCount ? 1 : 0)) {
            Show("DIALOGS/GIVE_UP/STACKER", BasketPicture(tier));
            StreakRewards->Object().SetActive(true);
            StreakRewards->SetIcons(event.LiveOpsEvent.Tiers[tier - 1].Rewards);
        } else if (starsCount)
            continue;
        else if (type == LiveOpsEventType::FirstTry && !event.Completed &&
                 Player::Instance.CurrentLevelTries == 1)
            Show("DIALOGS/GIVE_UP/FIRST_TRY", ChestPicture(tier));
        else
            continue;
        // The first event that fits ends the search, so the order of the player's events decides
        // between several.
        return true;
    }
    // No event has spoken up. The star pass comes before the leaderboard points, and with neither
    // of them the answer is false and no widget has been changed.
    if (starsCount)
        ShowStarPass();
    else if (points > 0)
        Show("DIALOGS/GIVE_UP/LEADERBOARD", "icon/trophy", StringUtils::GetNumberString(points));
    return starsCount || points > 0;
}

void DontGiveUpNowDialog::ShowStarPass() {
    const int difficulty = int(Match3Game::Instance->Board().Settings->Difficulty);
    const int tries = std::max(Rules::TriesInSeason(Player::Instance), 1); // it may not have begun
    auto points = [&](int tries) { return ToText(CurrentTitle().StarPass.Points(difficulty, tries)); };
    const std::string now = points(tries), next = points(tries + 1);
    // At tries 1 and 2 both medals and the arrow between them are shown. From the third on just
    // the first medal remains, with a text of its own.
    const bool isLess = tries <= 2;
    MedalPoints->SetText(now);
    NextMedalPoints->SetText(next);
    Arrow->SetActive(isLess);
    NextMedal->SetActive(isLess);
    auto& numbers = *Message->Get<ParameterHolder>();
    // Filled in before Show sets the term, so that the numbers are there for the new text.
    numbers.Set("NOW", now);
    numbers.Set("NEXT", next);
    Show(isLess ? "DIALOGS/GIVE_UP/STAR_PASS" : "DIALOGS/GIVE_UP/STAR_PASS_LAST", nullptr);
}

void DontGiveUpNowDialog::Warn() {
    LevelVisit& visit = *Match3Game::Instance->Visit;
    // The test level is asked first, so that nothing is filled in for it. For other levels the
    // check also prepares the widgets, which is why it has to run before the dialog opens.
    if (visit.IsTestLevel || !ShowWhatIsAtStake())
        return visit.GiveUp();
    // A dialog that doesn't open leaves the player in the level: there is no giving up without the
    // warning.
    if (!OpenDialog())
        return;
    FindPlace();
    Character->PlayFaceAnimation(Gestures::Face("worried"), 0.1f);
}

// Before the offer that it is about, if that stands beside the board. Else in the middle.
void DontGiveUpNowDialog::FindPlace() {
    // Runs on every change of the window's shape as well, when the offer may have moved or this
    // dialog may not even be open. An offer that isn't open counts as none.
    const OutOfMovesDialog& offer = *Match3UI::Instance->OutOfMovesDialog;
    const UiRect* window = offer.Opened ? offer.PanelBeside() : nullptr;
    panel->SetAnchoredPosition(window ? window->AnchoredPosition() : Vec2());
    // X stands for the whole scale, so the offer's panel has to be scaled evenly.
    panel->Object().SetLocalScale(window ? window->Object().LocalScale().X : 1);
    // Else she would stand before the board, which has to stay in sight, or half outside the window.
    constexpr float roomForBoth = 1700;
    person->SetActive(!window && Object().Rect()->Size().X >= roomForBoth);
}

}
