/*
 * Shows the players of the leaderboard in a list, lets the player's row climb to a better place,
 * and leads on to the prize when the time is up. That row doesn't scroll with the others: it lies
 * above the list and follows an empty spacer that holds its slot. While the board runs, FillBoard
 * decides on a climb and RankUp starts it once the dialog is open. When a prize is due, the list
 * waits for the backend, then LetRead allows the tap that leads to RewardPlayer and
 * LeaderboardCupDialog.
 */
#include "events/leaderboard/LeaderboardDialog.h"

#include "events/EventFace.h"
#include "events/EventTimer.h"
#include "events/leaderboard/LeaderboardCupDialog.h"
#include "events/leaderboard/LeaderboardDialogPlayer.h"
#include "events/leaderboard/LeaderboardDialogs.h"
#include "kit/InputLocks.h"
#include "kit/Kit.h"
#include "kit/Skins.h"
#include "kit/audio/AudioManager.h"
#include "kit/dialogs/Dialogs.h"
#include "kit/rewards/RewardsBalloon.h"
#include "kit/widgets/FitsWindow.h"
#include "kit/widgets/TextEffects.h"
#include "kit/widgets/Turning.h"
#include "platform/Engine.h"
#include "session/BackendSession.h"
#include "session/Deeds.h"
#include "session/Player.h"
#include "story/people/Character.h"
#include "story/people/Figures.h"
#include "story/people/Gestures.h"

#include <algorithm>

namespace ORVO {

static constexpr float ListHeight = 600;
// Heights count down from the top of the list. The middle of the row stays between -56 and 56 -
// 600 = -544, so it sticks to an edge when its slot is scrolled out of view.
static constexpr float Highest = -56, Lowest = 56 - ListHeight; // of the player's row

// --- Its look ---

LeaderboardDialog& LeaderboardDialog::Build(SceneObject& canvas) {
    auto& dialog =
        UI::Fill(FitsWindow::Fill(canvas, "Leaderboard", 1760), "LeaderboardDialog").Add<LeaderboardDialog>();
    dialog.CloseWorldUI = true;
    SceneObject& panel = UI::DialogPanel(dialog, "DIALOGS/EVENTS/LEADERBOARD/TITLE", {1040, 860}, false);
    UI::CloseButton(panel).Clicked.Add(dialog, &LeaderboardDialog::GoBack); // to the prize, if there is one
    EventFaces::Cup.Colour(panel);
    panel.Rect()->SetAnchoredPosition({130, -30});
    dialog.Timer = EventTimer::Build(panel, UI::Top(0, 104), 260);
    dialog.ResultsText =
        UI::Text(panel, "DIALOGS/EVENTS/LEADERBOARD/RESULTS", UI::Top(0, 104), {500, 60}).Object();
    UI::KitButton& info = UI::IconButton(panel, "icon/info", UI::TopLeft(40, 84), 90);
    info.Clicked.Add(dialog, &LeaderboardDialog::OnInfoClick);
    dialog.InfoButton = info.Object();

    SceneObject& board = UI::Area(panel, "Board", UI::Bottom(0, 40), {944, ListHeight + 24});
    UI::Dress(board, UI::Skins::Inner).TakesHits = false;
    dialog.PlayerScrollRect = UI::List(board, {0, 0}, {932, ListHeight}, 0);
    SceneObject& content = dialog.PlayerScrollRect->Content->Object();
    // The spacers hold room in the list for the player's row: the slot it has now and, during a
    // climb, the one it came from.
    dialog.PlayerPositionSpacer = UI::Area(content, "Mine", {0, 0}, LeaderboardDialogPlayer::Size).Rect();
    dialog.PlayerOldPositionSpacer =
        UI::Area(content, "Before", {0, 0}, LeaderboardDialogPlayer::Size).Rect();
    dialog.AwaitsResults = UI::ListSpinner(board);
    SceneObject& blocker = UI::Area(board, "Blocker", {0, 0}, {932, ListHeight});
    blocker.Add<Image>().Tint.A = 0;
    dialog.ScrollViewInputBlocker = blocker;

    dialog.RewardsBalloon = RewardsBalloon::Build(panel);
    SceneObject& above = UI::Area(board, "Above", {-9, 0}, {932, ListHeight});
    dialog.PlayerEntry = LeaderboardDialogPlayer::Build(above, *dialog.RewardsBalloon, true);
    dialog.PlayerEntry->Object().Rect()->Hang({0.5f, 1}, {0.5f, 0.5f}, {0, Highest},
                                              LeaderboardDialogPlayer::Size);

    SceneObject& person = UI::Area(dialog.Object(), "Person", {-629, -480}, {100, 100}); // room for both arms
    UI::Picture(person, "ui/shade", {6, -4}, {270, 84});
    dialog.Character = person.Add<ORVO::Character>();
    Figures::Build(person, *dialog.Character, "nora", 1.25f);
    person.SetIndex(0); // the panel stands before her
    SceneObject& greeting = UI::Balloon(dialog.Object(), {-640, 262}, {430, 190});
    UI::Text(greeting, "DIALOGS/EVENTS/LEADERBOARD/ENTERED_DESC", {0, 2}, {380, 160}, 36);
    dialog.Greeting = greeting;

    // Behind the panel, so that the list can be looked through.
    SceneObject& read = UI::Fill(dialog.Object(), "ResultsRead");
    UI::KitButton& anywhere = UI::HiddenButton(read, {0, 0}, {3000, 2000});
    anywhere.Object().Name = "Close";
    anywhere.Clicked.Add(dialog, &LeaderboardDialog::RewardPlayer);
    UI::TapHint(read, UI::Bottom(130, 4));
    read.SetIndex(panel.Index());
    read.SetActive(false);
    dialog.ResultsRead = read;
    return dialog;
}

// None without a board: the game may start over while it is open.
static const LeaderBoardPlayer* Me() {
    const std::optional<LeaderBoard>& board = Player::Instance.LeaderBoard;
    return board ? board->Find(BackendSession::PlayerId) : nullptr;
}

// --- Open and close ---

bool LeaderboardDialog::OpenDialog() {
    const std::optional<LeaderBoard>& board = Player::Instance.LeaderBoard;
    if (Rules::GetLeaderboardState(Player::Instance, Now()) == LeaderboardState::Gate)
        return false; // there may still be that of last time
    if (board && board->GetState(Now()) == LeaderboardState::Calculating)
        return Dialogs::Open<LeaderboardCalculatingResultsDialog>();
    if (!board || !Dialog::OpenDialog())
        return false;
    running = board->GetState(Now()) == LeaderboardState::Leaderboard;
    // Cleared before the backend is asked. Its answer and the end of the opening can come in
    // either order, and whichever is second calls LetRead.
    dialogOpened = updatedForReward = false;
    Timer->EndTime = board->EndTime;
    Timer->Object().SetActive(running);
    ResultsText->SetActive(!running);
    InfoButton->SetActive(running);
    ResultsRead->SetActive(false);
    Greeting->SetActive(false);
    EndClimb();
    const bool isOver = board->IsPrizeDue(Now());
    ShowList(!isOver);
    if (isOver) { // who has won what only the backend knows
        waitingForReward = BlockInput("leaderboard prize");
        Deeds::AskForLeaderBoard(*this, [this] { OnLeaderboardUpdatedForReward(); });
    } else
        FillBoard();
    return true;
}

bool LeaderboardDialog::OpenFromGate() {
    if (!OpenDialog())
        return false;
    Greeting->SetActive(true);
    return true;
}

void LeaderboardDialog::OnDialogOpened() {
    Dialog::OnDialogOpened();
    dialogOpened = true;
    if (animating)
        RankUp();
    if (waitingForReward.Held() && updatedForReward)
        LetRead();
}

void LeaderboardDialog::OnDialogClosed() {
    // The lock is still held if the dialog closes before the answer has come.
    waitingForReward.Release();
    EndClimb();
    Dialog::OnDialogClosed();
}

void LeaderboardDialog::OnInfoClick() {
    if (CloseDialog())
        Dialogs::Open<LeaderboardEnteredDialog>();
}

void LeaderboardDialog::ShowList(bool shown) {
    PlayerScrollRect->Content->Object().SetActive(shown);
    PlayerEntry->Object().SetActive(shown);
    AwaitsResults->Object().SetActive(!shown);
}

// --- The list ---

void LeaderboardDialog::FillBoard() {
    const std::vector<LeaderBoardPlayer>& players = Player::Instance.LeaderBoard->Bucket.Players;
    const LeaderBoardPlayer* me = Me();
    int& seen = Player::GetLocalSaveData().LastSeenLeaderboardPosition; // from 1
    // Kept within the board: with 50 seen last and 30 players the climb starts at 30.
    seen = std::min(seen, int(players.size()));
    // Position counts from 0: position 4 is place 5, so with 8 seen last the row climbs from 8 to
    // 5. A place that is the same or worse is stored right away, a better one when the climb has
    // run.
    animating = running && me && me->Position + 1 < seen;
    if (me && !animating)
        seen = me->Position + 1;

    SceneObject& content = PlayerScrollRect->Content->Object();
    Building together;
    // Rows are kept and used again, and more are built for a larger board. The row others[i]
    // belongs to players[i], so the one at the player's own index stays hidden.
    while (others.size() < players.size())
        others.push_back(LeaderboardDialogPlayer::Build(content, *RewardsBalloon, false));
    for (const auto& row : others)
        row->Object().SetActive(false);
    PlayerEntry->Object().SetActive(me);
    PlayerPositionSpacer->Object().SetActive(me);
    for (std::size_t i = 0; i < players.size(); ++i) {
        // This compares addresses, so Me() must point into this same list.
        if (&players[i] == me) {
            PlayerEntry->SetPlayer(*me);
            PlayerPositionSpacer->Object().SetIndex(int(i));
            continue;
        }
        others[i]->Object().SetActive(true);
        others[i]->SetPlayer(players[i]);
        others[i]->Object().SetIndex(int(i));
    }
    PlayerOldPositionSpacer->Object().SetActive(animating);
    PlayerPositionSpacer->SetHeight(animating ? 0 : LeaderboardDialogPlayer::Size.Y);
    // The new slot has no height yet. With 8 seen last and the player at index 4, index 8 puts the
    // old slot behind the new one and seven others, so the row starts as the eighth.
    if (animating) {
        PlayerOldPositionSpacer->SetHeight(LeaderboardDialogPlayer::Size.Y);
        PlayerOldPositionSpacer->Object().SetIndex(seen);
        PlayerEntry->SetPosition(seen - 1);
    }
    ScrollViewInputBlocker->SetActive(animating);

    const UiRect& slot = animating ? *PlayerOldPositionSpacer : *PlayerPositionSpacer;
    if (animating)
        ShowPlacesAt(slot.Object().LocalPosition().Y);
    // The scrolling is set first, because HeightOf adds it to the height of the slot.
    PlayerScrollRect->Content->SetAnchoredPosition({0, me ? ScrollPositionFor(slot) : 0});
    PlayerEntry->Object().Rect()->SetAnchoredPosition({0, HeightOf(slot)});
}

float LeaderboardDialog::HeightOf(const UiRect& slot) const {
    // A slot at -1000 with the content scrolled by 600 gives -400. Unscrolled it would be -1000
    // and is held at -544.
    const float inList = slot.Object().LocalPosition().Y;
    return std::clamp(PlayerScrollRect->Content->AnchoredPosition().Y + inList, Lowest, Highest);
}

float LeaderboardDialog::ScrollPositionFor(const UiRect& slot) const {
    const float all = PlayerScrollRect->Content->Size().Y, inView = PlayerScrollRect->ViewportSize().Y;
    // Puts the slot in the middle of the view if the list allows it: at -1000 in a view of 600
    // that is 1000 - 300 = 700, held at 600 when the list is 1200 high. The inner max keeps the
    // upper bound from falling below 0 for a short list, as clamp needs.
    return std::clamp(-slot.Object().LocalPosition().Y - inView / 2, 0.0f, std::max(0.0f, all - inView));
}

// Whoever has not been passed yet keeps the place from before, also with as many points.
int LeaderboardDialog::ShowPlacesAt(float height) {
    const std::vector<LeaderBoardPlayer>& players = Player::Instance.LeaderBoard->Bucket.Players;
    const LeaderBoardPlayer* me = Me();
    int ahead = 0;
    for (std::size_t i = 0; i < std::min(others.size(), players.size()); ++i) {
        LeaderboardDialogPlayer& row = *others[i];
        if (!row.Object().IsActive())
            continue;
        const bool isAhead = row.Object().LocalPosition().Y >= height;
        ahead += isAhead;
        // With the player at position 4, a row at position 6 shows as 5 until it is passed, then
        // as 6. The rows counted as ahead give the player's place from 0: seven ahead make it the
        // eighth.
        row.SetPosition(players[i].Position - (isAhead && me && players[i].Position > me->Position));
    }
    return ahead;
}

void LeaderboardDialog::OnLateUpdate() {
    if (!Opened)
        return;
    if (running && Timer->EndTime <= Now()) {
        CloseDialog();
        Dialogs::Open<LeaderboardCalculatingResultsDialog>();
        return;
    }
    // Between FillBoard and RankUp neither branch moves the row, so it waits at the old slot. Once
    // it has arrived it follows the new slot, which may still be moving.
    if (animatingPlayer)
        Climb();
    else if (!animating || scrolled || climb.Running())
        PlayerEntry->Object().Rect()->SetAnchoredPosition({0, HeightOf(*PlayerPositionSpacer)});
}

// --- The climb ---

void LeaderboardDialog::RankUp() {
    AudioManager::Play("rewards/rank");
    Character->PlayFaceAnimation(Gestures::Face("happy"), 0.1f);
    Character->PlayBodyAnimation(Gestures::Body("cheers"), 0.1f);
    animatingPlayer = true;
    scrolled = false;
    playerVelocity = 0;
    UiRect& content = *PlayerScrollRect->Content;
    const float target = ScrollPositionFor(*PlayerPositionSpacer);
    // A longer way takes more time, within 1 and 5 seconds: 750 units take 3.
    const double time = std::clamp((content.AnchoredPosition().Y - target) / 250, 1.0f, 5.0f);
    const Vec2 full = PlayerOldPositionSpacer->Size();
    climb = Sequence(*this);
    // One spacer shrinks as the other grows, with the same easing, so the list keeps its height
    // and the rows between them slide down.
    climb.Append(SizeTo(*PlayerOldPositionSpacer, {full.X, 0}, time).With(Ease::InOutCubic))
        .Join(SizeTo(*PlayerPositionSpacer, full, time).With(Ease::InOutCubic))
        .Join(AnchorYTo(content, target, time).With(Ease::InOutCubic))
        .Call([this] {
            scrolled = true;
            PlayerOldPositionSpacer->Object().SetActive(false);
            // Stored this late so that a climb cut short before can be shown again at the next
            // opening.
            if (const LeaderBoardPlayer* me = Me())
                Player::GetLocalSaveData().LastSeenLeaderboardPosition = me->Position + 1;
            // The row and the scrolling end each in their own time, and the later one calls
            // EndClimb.
            if (!animatingPlayer)
                EndClimb();
        });
}

// Faster and faster, past one after the other.
void LeaderboardDialog::Climb() {
    constexpr float framesPerSecond = 30;
    // The speed grows by 20 each second up to 100. After one second the row rises by 20 * 30 = 600
    // units per second, whatever the frame rate.
    playerVelocity = std::min(playerVelocity + 20 * Time::Frame(), 100.0f);
    UiRect& row = *PlayerEntry->Object().Rect();
    const float height =
        std::min(row.AnchoredPosition().Y + playerVelocity * Time::Frame() * framesPerSecond, Highest);
    row.SetAnchoredPosition({0, height});
    const float inList = height - PlayerScrollRect->Content->AnchoredPosition().Y;
    const int before = PlayerEntry->Position();
    animatingPlayer = inList < PlayerPositionSpacer->Object().LocalPosition().Y - 5;
    if (const LeaderBoardPlayer* me = Me()) {
        const int place = ShowPlacesAt(inList);
        // On the way up the number can only get better. On arrival it is set to the real place,
        // whatever the count says.
        PlayerEntry->SetPosition(animatingPlayer ? std::min(before, place) : me->Position);
    }
    // Rows passed in quick succession share a sound, with at least 0.12 seconds from one to the
    // next.
    if (PlayerEntry->Position() != before && Time::Game() >= nextSound) {
        AudioManager::Play("rewards/rank-other");
        nextSound = Time::Game() + 0.12;
    }
    if (!animatingPlayer) {
        PunchScale(PlayerEntry->Object(), {0.06f, 0.06f, 0}, 0.4, 4);
        if (scrolled)
            EndClimb();
    }
}

void LeaderboardDialog::EndClimb() {
    climb.Kill();
    animating = animatingPlayer = scrolled = false;
    ScrollViewInputBlocker->SetActive(false);
}

// --- The prize ---

void LeaderboardDialog::OnLeaderboardUpdatedForReward() {
    updatedForReward = true;
    // ShowList turns the player's row on, so FillBoard must come after it: it turns the row off
    // again for a player who isn't on the board.
    ShowList(true);
    if (Player::Instance.LeaderBoard)
        FillBoard();
    if (dialogOpened)
        LetRead();
}

// The results stay for as long as the player looks at them.
void LeaderboardDialog::LetRead() {
    waitingForReward.Release();
    ResultsRead->SetActive(true);
    if (Me())
        LeaderboardCupDialog::Congratulate(*Character, PlayerEntry->Position());
}

void LeaderboardDialog::GoBack() { ResultsRead->IsActive() ? RewardPlayer() : Dialog::GoBack(); }

void LeaderboardDialog::RewardPlayer() {
    // This comes first, as GoBack tests it: going back once more then closes the dialog without
    // taking the prize again.
    ResultsRead->SetActive(false);
    const Resources prize = Deeds::TakeLeaderBoardPrize();
    // Read from the row, so it doesn't matter whether the board is still there once the prize is
    // taken.
    const int position = PlayerEntry->Position();
    CloseDialog();
    // With an empty prize the dialog closes and no celebration follows.
    if (auto* cup = Dialogs::Find<LeaderboardCupDialog>(); cup && !prize.empty())
        cup->Celebrate(position, prize);
}

}
