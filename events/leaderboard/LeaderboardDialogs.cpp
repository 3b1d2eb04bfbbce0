/*
 * Runs three dialogs around the leaderboard: a gate that fills with points, an explanation, and a
 * wait while results are counted. For the gate, Show sets the starting picture and OnDialogOpened
 * fills the bar; when the gate is full, OpenGate and ShowReward follow and hand over to the
 * present, with a callback that leads to the board or the explanation. The flag passes, set in
 * Show, decides between these two courses. The other dialogs read the board from Player::Instance,
 * where there may be none, and go by the server's clock.
 */
#include "events/leaderboard/LeaderboardDialogs.h"

#include "base/Text.h"
#include "events/EventFace.h"
#include "events/EventTimer.h"
#include "events/leaderboard/LeaderboardDialog.h"
#include "kit/InputLocks.h"
#include "kit/Kit.h"
#include "kit/audio/AudioManager.h"
#include "kit/dialogs/Dialogs.h"
#include "kit/rewards/ResourceItemUI.h"
#include "kit/rewards/UnpackPresentDialog.h"
#include "kit/widgets/ProgressBar.h"
#include "kit/widgets/Turning.h"
#include "platform/Localisation.h"
#include "platform/Tween.h"
#include "session/Deeds.h"
#include "session/Player.h"
#include "session/ServerTime.h"

#include <algorithm>

namespace ORVO {

// --- The gate ---

LeaderboardEventDialog& LeaderboardEventDialog::Build(SceneObject& parent) {
    auto& dialog = UI::Fill(parent, "LeaderboardEventDialog").Add<LeaderboardEventDialog>();
    SceneObject& panel = BuildPanel(dialog, EventFaces::Cup, "DIALOGS/EVENTS/LEADERBOARD/TITLE", {1160, 820});

    SceneObject& gate = UI::Area(panel, "Gate", {-300, -40}, {512, 512});
    gate.SetLocalScale(1.15f);
    dialog.Gate = gate;
    Image& light = UI::Picture(gate, "ui/glow", {0, 0}, {760, 760});
    dialog.Light = light.Object();
    UI::Picture(gate, "event/gate-back", {0, 0}, {512, 512});
    // Each wing turns about its own side.
    auto wing = [&](const char* picture, float side) -> SceneObject& {
        // The picture is shifted back by as much as the hinge stands out, so the wing lies in the
        // middle of the gate, yet scaling the hinge narrows it towards its side. On the left, -122
        // and 122 add up to 0; at a scale of 0.16 the picture's middle lies near -102.
        SceneObject& hinge = UI::Area(gate, "Wing", {side * 122, 0}, {10, 10});
        UI::Picture(hinge, picture, {-side * 122, 0}, {512, 512});
        return hinge;
    };
    dialog.LeftWing = wing("event/gate-left", -1);
    dialog.RightWing = wing("event/gate-right", 1);
    UI::Picture(gate, "event/gate-arch", {0, 0}, {512, 512});

    Label& text = UI::Text(panel, "DIALOGS/EVENTS/LEADERBOARD/GATE_DESC", {250, 170}, {560, 120});
    dialog.GatePointsParamManager = text.Object().Add<ParameterHolder>();
    dialog.RewardIcon = ResourceItemUI::Look().Copy<ResourceItemUI>(&panel);
    dialog.RewardIcon->Object().Rect()->Centre({250, 16}, {200, 200});
    dialog.RewardIcon->Object().SetLocalScale(0.8f);
    dialog.ProgressBar = UI::Bar(panel, {270, -130}, 500);
    UI::Picture(dialog.ProgressBar->Object(), "booster/firefly", UI::Left(-58, 2), {110, 110});
    UiRect& play = *dialog.playButton->Rect(); // beside the gate
    play.SetAnchoredPosition({250, play.AnchoredPosition().Y});
    return dialog;
}

void LeaderboardEventDialog::Show(const PlayerEvent& event, bool openPlayDialogOnClose) {
    // Needs at least one tier, and that tier at least one reward.
    const EventRewardTier& tier = event.LiveOpsEvent.Tiers.front();
    int& seen = Player::GetLocalSaveData().LastSeenLeaderboardGateScore;
    if (event.Progress == 0)
        seen = 0;
    progress = event.Progress;
    passes = event.IsFullGate();
    // Starts where the player last saw it, but not beyond the real score: with 30 seen and 50
    // reached it begins at 30, and OnDialogOpened runs it on to 50.
    ProgressBar->SetProgress(std::min(seen, progress), tier.Amount);
    GatePointsParamManager->Set("GATE_POINTS", ToText(tier.Amount));
    RewardIcon->SetResource(tier.Rewards.front(), false);
    // OpenGate leaves the wings narrow and the light large, so both are put back for the next
    // showing.
    for (const auto& wing : {LeftWing, RightWing})
        wing->SetLocalScale(1);
    Light->SetLocalScale(0);
    playButton->SetActive(!passes);
    Timer->Object().SetActive(!passes); // it may have run out meanwhile
    // Done before the gate is seen to open, so that the pass does not hang on the animation being
    // watched to its end.
    if (passes)
        Deeds::PassLeaderboardGate();
    LiveOpsEventDialog::Show(event, openPlayDialogOnClose);
    if (passes && Opened) // nobody closes it before they have seen what is behind it
        opening = BlockInput("leaderboard gate");
}

void LeaderboardEventDialog::OnDialogOpened() {
    LiveOpsEventDialog::OnDialogOpened();
    LocalSaveData& local = Player::GetLocalSaveData();
    local.LastLeaderboardScoreCollected = 0; // they are seen here
    // A full gate goes on even when the bar has nothing left to fill, because the end of the
    // sequence below is what calls OpenGate.
    if (ProgressBar->CurrentAmount >= progress && !passes)
        return;
    if (!passes)
        local.LastSeenLeaderboardGateScore = progress;
    ProgressBar->FillAudio = AudioAsset::Get(passes ? "ui/full" : "ui/sprinkles");
    Sequence(*this).Append(ProgressBar->SetProgressAnimated(progress, 0.6f, Ease::InOutCubic)).Call([this] {
        if (passes)
            OpenGate();
    });
}

void LeaderboardEventDialog::OpenGate() {
    AudioManager::Play("rewards/cup");
    // The shake takes 0.3 seconds, the wings and the light move together for 0.9, and after a rest
    // of 0.7 the reward comes, 1.9 seconds in all.
    Sequence(*this)
        .Append(PunchScale(*Gate, {0.05f, 0.05f, 0}, 0.3, 4))
        .Append(ScaleXTo(*LeftWing, 0.16f, 0.9).With(Ease::InOutCubic))
        .Join(ScaleXTo(*RightWing, 0.16f, 0.9).With(Ease::InOutCubic))
        .Join(ScaleTo(*Light, 1, 0.9).With(Ease::OutCubic))
        .Pause(0.7)
        .Call([this] { ShowReward(); });
}

void LeaderboardEventDialog::ShowReward() {
    passes = false;
    // Input has been blocked since Show, and must be free before the next dialogs want taps.
    opening.Release();
    // Captures nothing of this dialog, which is told to close before the callback is handed on.
    // The explanation opens only when the board is not there or refuses to open.
    auto enter = [] {
        if (auto* board = Dialogs::Find<LeaderboardDialog>(); board && board->OpenFromGate())
            return;
        if (auto* entered = Dialogs::Find<LeaderboardEnteredDialog>())
            entered->OpenFromGate();
    };
    CloseDialog();
    if (auto* dialog = Dialogs::Find<UnpackPresentDialog>())
        dialog->OpenForResource(*RewardIcon, "DIALOGS/EVENTS/LEADERBOARD/REWARD_TITLE", enter);
}

void LeaderboardEventDialog::OnDialogClosed() {
    opening.Release();
    Dialog::OnDialogClosed();
}

// --- What it is about ---

LeaderboardEnteredDialog& LeaderboardEnteredDialog::Build(SceneObject& canvas) {
    auto& dialog = UI::Fill(canvas, "LeaderboardEnteredDialog").Add<LeaderboardEnteredDialog>();
    dialog.CloseWorldUI = true;
    SceneObject& panel = UI::DialogPanel(dialog, "DIALOGS/EVENTS/LEADERBOARD/TITLE", {960, 800}, false);
    EventFaces::Cup.Colour(panel);
    panel.Rect()->SetAnchoredPosition({0, -50}); // the bars may still be there from the reward
    // The cross, the button below and GoBack all go through Leave, so each of them leads to the
    // board.
    UI::CloseButton(panel).Clicked.Add(dialog, &LeaderboardEnteredDialog::Leave);
    dialog.Timer = EventTimer::Build(panel, UI::Top(0, 104), 260);
    UI::Picture(panel, "ui/glow", {0, 70}, {620, 620});
    UI::Picture(panel, "icon/trophy", {0, 88}, {250, 250});
    // First, second and third, as on a stand
    for (auto [place, x, y] : {std::tuple(1, 0, -10), {2, -190, 58}, {3, 190, 38}}) {
        Image& rosette =
            UI::Picture(panel, Format("event/place-{0}", place).c_str(), {float(x), float(y)}, {136, 136});
        UI::Text(rosette.Object(), UI::Plain(ToText(place)), {0, 8}, {70, 60}, 50);
    }
    Label& text = UI::Text(panel, "DIALOGS/EVENTS/LEADERBOARD/INFO_DESC", {0, -146}, {860, 110});
    dialog.DescriptionLocalizer = text.Object().Get<Localiser>();
    UI::GreenButton(panel, "DIALOGS/EVENTS/LEADERBOARD/TO_BOARD", UI::Bottom(0, 44), {480, 140})
        .Clicked.Add(dialog, &LeaderboardEnteredDialog::Leave);
    return dialog;
}

bool LeaderboardEnteredDialog::OpenDialog() {
    if (!Dialog::OpenDialog())
        return false;
    // Set anew at each opening, since OpenFromGate may have left its own words there.
    DescriptionLocalizer->SetTerm("DIALOGS/EVENTS/LEADERBOARD/INFO_DESC");
    ShowTime();
    return true;
}

void LeaderboardEnteredDialog::OnUpdate() { ShowTime(); }

// The board may still be on its way.
void LeaderboardEnteredDialog::ShowTime() {
    const std::optional<LeaderBoard>& board = Player::Instance.LeaderBoard;
    const std::int64_t now = BackendSession::GetServerTimeMilliseconds();
    // The timer is hidden without a board and while the state is still Gate. The test for the
    // board comes first, as EndTime is read from it below.
    const bool isThere = board && Rules::GetLeaderboardState(Player::Instance, now) != LeaderboardState::Gate;
    Timer->Object().SetActive(isThere);
    if (isThere)
        Timer->EndTime = board->EndTime;
}

bool LeaderboardEnteredDialog::OpenFromGate() {
    if (!OpenDialog())
        return false;
    // Must come after OpenDialog, which puts the general description there.
    DescriptionLocalizer->SetTerm("DIALOGS/EVENTS/LEADERBOARD/ENTERED_DESC");
    return true;
}

void LeaderboardEnteredDialog::Leave() {
    if (CloseDialog())
        Dialogs::Open<LeaderboardDialog>();
}

// --- Between the end and the results ---

LeaderboardCalculatingResultsDialog& LeaderboardCalculatingResultsDialog::Build(SceneObject& canvas) {
    auto& dialog =
        UI::Fill(canvas, "LeaderboardCalculatingDialog").Add<LeaderboardCalculatingResultsDialog>();
    dialog.CloseWorldUI = true;
    SceneObject& panel = UI::DialogPanel(dialog, "DIALOGS/EVENTS/LEADERBOARD/TITLE", {860, 680});
    EventFaces::Cup.Colour(panel);
    UI::Picture(panel, "ui/glow", {0, 60}, {520, 520});
    UI::Picture(panel, "icon/trophy", {0, 60}, {240, 240});
    // Fireflies fly round it while they count
    SceneObject& circle = UI::Area(panel, "Circle", {0, 70}, {10, 10});
    circle.Add<Rotator>().Speed = {0, 0, -50};
    for (int i = 0; i < 5; ++i) {
        SceneObject& arm = UI::Area(circle, "Arm", {0, 0}, {10, 10});
        // Five arms at 0, 72, 144, 216 and 288 degrees share the circle evenly. Each firefly sits
        // 170 out on its arm, so turning the circle carries them all round.
        arm.SetLocalRotation(Quat::AboutZ(float(i) * 72));
        UI::Picture(arm, "booster/firefly", {0, 170}, {72, 72});
    }
    UI::Text(panel, "DIALOGS/EVENTS/LEADERBOARD/CALCULATING", {0, -182}, {740, 70}, UI::Large);
    dialog.Timer = EventTimer::Build(panel, UI::Bottom(0, 60), 260);
    return dialog;
}

bool LeaderboardCalculatingResultsDialog::OpenDialog() {
    const std::optional<LeaderBoard>& board = Player::Instance.LeaderBoard;
    if (!board || !Dialog::OpenDialog())
        return false;
    Timer->EndTime = board->CalculationEndTime;
    return true;
}

void LeaderboardCalculatingResultsDialog::OnUpdate() {
    // Goes by the end time copied at opening, so it does not need the board to be there still.
    if (Opened && Timer->EndTime <= BackendSession::GetServerTimeMilliseconds())
        CloseDialog();
}

}
