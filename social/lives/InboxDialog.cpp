/*
 * Lists the letters from friends and lets the player answer them singly or all at once. OpenDialog
 * clears the old rows and asks the backend; the answer becomes rows and letters, and from then on
 * a hidden row is the mark of an answered letter. AnswerLetter collects friends in two lists,
 * which CloseDialog hands to Deeds and empties. CloseDialog also notes in the player's Inbox which
 * kinds of letter are left, and LivesDialog reads that.
 */
#include "social/lives/InboxDialog.h"

#include "kit/Kit.h"
#include "kit/widgets/Turning.h"
#include "platform/Localisation.h"
#include "platform/Scenes.h"
#include "session/BackendQueue.h"
#include "session/Deeds.h"
#include "session/Player.h"
#include "social/friends/FriendRow.h"

#include <algorithm>

namespace ORVO {

static constexpr const char* Push = "DIALOGS/INBOX/PUSH";

bool InboxDialog::OpenDialog() {
    if (!Dialog::OpenDialog())
        return false;
    SceneObject& content = Rows->Content->Object();
    while (content.ChildCount() > 0)
        content.Child(0).Destroy();
    letters.clear();
    received = false;
    UpdateButtons();
    LoadingIndicator->Object().SetActive(true);
    // The callback keeps the number of its own opening. If the dialog is closed and opened again
    // before the first answer comes, openings is 2 while that answer holds 1, and it is dropped
    // instead of adding its rows to the new list.
    BackendQueue::Ask(Calls::GetInboxLivesFriends(), *this,
                      [this, opening = ++openings](const Calls::GetInboxLivesFriends::Answer& answer) {
                          if (opening == openings && Opened)
                              OnInboxFriendsReceived(answer);
                      });
    return true;
}

void InboxDialog::OnInboxFriendsReceived(const Calls::GetInboxLivesFriends::Answer& answer) {
    if (!answer.LifeSharing)
        return;
    LoadingIndicator->Object().SetActive(false);
    received = true;
    Building build;
    for (const FriendInfo& info : answer.LifeSharing->Requests)
        AddLetter(info, false);
    for (const FriendInfo& info : answer.LifeSharing->FreeLives)
        AddLetter(info, true);
    UpdateButtons();
}

void InboxDialog::AddLetter(const FriendInfo& info, bool bringsLife) {
    SceneObject& row =
        FriendRow::Build(Rows->Content->Object(), info,
                         bringsLife ? "DIALOGS/INBOX/MESSAGE_ACCEPT" : "DIALOGS/INBOX/MESSAGE_SEND");
    UI::KitButton& button = UI::GreenButton(row, bringsLife ? "DIALOGS/INBOX/ACCEPT" : "DIALOGS/INBOX/SEND",
                                            UI::Right(20, 0), {220, 96});
    // The button keeps an index, not a reference, because letters may move in memory as the vector
    // grows. It is taken before the push, so the first letter gets 0.
    std::size_t index = letters.size();
    button.Clicked.Add(*this, [this, index] {
        AnswerLetter(letters[index]);
        UpdateButtons();
    });
    letters.push_back({info.PlayerId, bringsLife, row, button});
}

// A life for which there is no room waits.
void InboxDialog::AnswerLetter(const Letter& letter) {
    // The order matters: TakeSentLife really takes the life, so it may run only once the row is
    // known to be unanswered and the dialog takes input. When it returns false the row stays, and
    // the letter still counts as unanswered.
    if (!letter.Row->IsActive() || !Interactable ||
        (letter.BringsLife && !Deeds::TakeSentLife(letter.Friend, acceptLifeFriends)))
        return;
    letter.Row->SetActive(false);
    if (letter.BringsLife)
        return;
    // Each call passes the whole list gathered since the opening, not just the newest friend.
    sendLifeFriends.push_back(letter.Friend);
    BackendQueue::Gather(Calls::SendLives{sendLifeFriends, ToJson(TermValue{Push}), {}});
}

void InboxDialog::UpdateButtons() {
    Title->SetTerm(Player::Instance.GetRealLives() < 1 ? "DIALOGS/LIVES/NONE" : "DIALOGS/INBOX/TITLE");
    // Requests can be answered at any time, while letters that bring a life are blocked as long as
    // the lives are full.
    for (const Letter& letter : letters)
        letter.Answer->Interactable = !letter.BringsLife || !Player::Instance.LivesAreFull();
    AcceptAndSendAllButton->Interactable = HasLetter(true) || HasLetter(false);
}

void InboxDialog::OnUpdate() {
    if (Opened)
        UpdateButtons(); // a life may have come back
}

bool InboxDialog::HasLetter(bool bringsLife) const {
    return std::any_of(letters.begin(), letters.end(), [&](const Letter& letter) {
        return letter.BringsLife == bringsLife && letter.Row->IsActive();
    });
}

void InboxDialog::OnAcceptAndSendClick() {
    // Letters that can't be taken keep their rows, so CloseDialog still finds them and leaves
    // HasSentLives set.
    for (const Letter& letter : letters)
        AnswerLetter(letter);
    CloseDialog();
}

bool InboxDialog::CloseDialog() {
    if (!Dialog::CloseDialog())
        return false;
    // The exchange leaves both lists empty, so the next opening can't report the same friends
    // again.
    Deeds::ReportSentLives(std::exchange(acceptLifeFriends, {}));
    Deeds::SendLives(std::exchange(sendLifeFriends, {}), Push);
    // Without an answer the list is empty because nothing is known, and writing that back would
    // wipe out flags that may be right.
    if (received) {
        Player::Instance.Inbox.HasSentLives = HasLetter(true);
        Player::Instance.Inbox.HasLiveRequests = HasLetter(false);
    }
    return true;
}

InboxDialog& InboxDialog::Build(SceneObject& canvas) {
    auto& dialog = UI::Fill(canvas, "InboxDialog").Add<InboxDialog>();
    SceneObject& panel = UI::DialogPanel(dialog, "DIALOGS/INBOX/TITLE", {940, 760});
    dialog.Title = UI::TitleOf(panel).Get<Localiser>();
    dialog.Rows = UI::List(panel, {0, 40}, {800, 440});
    dialog.LoadingIndicator = UI::ListSpinner(panel);
    dialog.AcceptAndSendAllButton = UI::GreenButton(panel, "DIALOGS/INBOX/ALL", {0, -260}, {620, 130});
    dialog.AcceptAndSendAllButton->Clicked.Add(dialog, &InboxDialog::OnAcceptAndSendClick);
    return dialog;
}

}
