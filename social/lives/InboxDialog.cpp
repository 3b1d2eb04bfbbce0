#include "social/lives/InboxDialog.h"

#include "kit/Kit.h"
#include "kit/Lists.h"
#include "platform/Engine.h"
#include "platform/Localisation.h"
#include "platform/Scenes.h"
#include "session/PlayFabRequestQueue.h"
#include "session/Player.h"
#include "social/friends/FriendRow.h"
#include "world/WorldUI.h"

#include <algorithm>

namespace ORVO {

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
    PlayFabRequestQueue::Ask(Calls::GetInboxLivesFriends(), *this,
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
    std::size_t index = letters.size();
    button.Clicked.Add(*this, [this, index] {
        AnswerLetter(letters[index]);
        UpdateButtons();
    });
    letters.push_back({info.FriendPlayFabId, bringsLife, row, button});
}

// A life for which there is no room waits.
void InboxDialog::AnswerLetter(const Letter& letter) {
    Player& player = Player::Instance;
    player.GetRealLives(); // brings them up to date
    if (!letter.Row->IsActive() || !Interactable || (letter.BringsLife && player.LivesAreFull()))
        return;
    letter.Row->SetActive(false);
    if (letter.BringsLife)
        player.AddVirtualCurrency(Currency::Lives, 1, true);
    (letter.BringsLife ? acceptLifeFriends : sendLifeFriends).push_back(letter.Friend);
}

void InboxDialog::UpdateButtons() {
    for (const Letter& letter : letters)
        letter.Answer->Interactable = !letter.BringsLife || !Player::Instance.LivesAreFull();
    AcceptAndSendAllButton->Interactable = HasLetter(true) || HasLetter(false);
}

bool InboxDialog::HasLetter(bool bringsLife) const {
    return std::any_of(letters.begin(), letters.end(), [&](const Letter& letter) {
        return letter.BringsLife == bringsLife && letter.Row->IsActive();
    });
}

void InboxDialog::OnUpdate() {
    SceneObject& spinner = LoadingIndicator->Object();
    if (spinner.IsActive())
        spinner.SetLocalRotation(spinner.LocalRotation() * Quat::AboutZ(-360 * Time::Frame()));
}

void InboxDialog::OnAcceptAndSendClick() {
    for (const Letter& letter : letters)
        AnswerLetter(letter);
    CloseDialog();
}

bool InboxDialog::CloseDialog() {
    if (!Dialog::CloseDialog())
        return false;
    SendActions();
    if (received && WorldUI::Instance) {
        WorldUI::Instance->Inbox.HasSentLives = HasLetter(true);
        WorldUI::Instance->Inbox.HasLiveRequests = HasLetter(false);
    }
    return true;
}

void InboxDialog::SendActions() {
    if (auto accepted = std::exchange(acceptLifeFriends, {}); !accepted.empty())
        PlayFabRequestQueue::Report(Calls::AcceptLives{accepted});
    if (auto sent = std::exchange(sendLifeFriends, {}); !sent.empty())
        for (const std::vector<std::string>& group : Batch(sent, 10))
            PlayFabRequestQueue::Report(Calls::SendLives{group, ToJson(TermValue{"DIALOGS/INBOX/PUSH"}), {}});
}

InboxDialog& InboxDialog::Build(SceneObject& canvas) {
    auto& dialog = UI::Fill(canvas, "InboxDialog").Add<InboxDialog>();
    SceneObject& panel = UI::DialogPanel(dialog, "DIALOGS/INBOX/TITLE", {940, 760});
    dialog.Rows = UI::List(panel, {0, 40}, {800, 440});
    dialog.LoadingIndicator = UI::Picture(panel, "icon/spinner", {0, 40}, {120, 120});
    dialog.AcceptAndSendAllButton = UI::GreenButton(panel, "DIALOGS/INBOX/ALL", {0, -260}, {620, 130});
    dialog.AcceptAndSendAllButton->Clicked.Add(dialog, &InboxDialog::OnAcceptAndSendClick);
    dialog.Object().SetActive(false);
    return dialog;
}

}
