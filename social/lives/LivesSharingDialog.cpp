/*
 * Lets the player choose friends to send lives to or to ask for them, and invite others.
 * OpenDialog sets the words for the type and LoadData asks for the matching friends; the answer
 * shows the list or one of two notes. OnActionButtonClick passes the ticked friends to Deeds,
 * shows a word of thanks and closes after a moment. An invitation needs a login first, after which
 * the list is loaded again. Each load raises openings, which makes answers and timers from before
 * it void.
 */
#include "social/lives/LivesSharingDialog.h"

#include "kit/Kit.h"
#include "kit/widgets/Turning.h"
#include "platform/Localisation.h"
#include "platform/Scenes.h"
#include "session/BackendQueue.h"
#include "session/Deeds.h"
#include "session/services/FriendRequestManager.h"
#include "session/services/GameAnalytics.h"
#include "session/services/SocialLogin.h"
#include "social/friends/FriendRow.h"
#include "social/lives/AwaitedLives.h"

#include <algorithm>

namespace ORVO {

bool LivesSharingDialog::OpenDialog(LiveSharingDialogTypes type) {
    if (!Dialog::OpenDialog())
        return false;
    openedType = type;
    bool sends = type == LiveSharingDialogTypes::Send;
    TitleLocalizer->SetTerm(sends ? "DIALOGS/LIVES_SHARING/TITLE_SEND" : "DIALOGS/LIVES_SHARING/TITLE_ASK");
    ActionLocalizer->SetTerm(sends ? "DIALOGS/LIVES_SHARING/BUTTON_SEND"
                                   : "DIALOGS/LIVES_SHARING/BUTTON_ASK");
    // The note for when nobody is left to choose. OnActionButtonClick puts another term on the
    // same label, so each opening has to set this one again.
    UnableLocalizer->SetTerm(sends ? "DIALOGS/LIVES_SHARING/SEND_DONE" : "DIALOGS/LIVES_SHARING/ASK_DONE");
    LoadData();
    return true;
}

void LivesSharingDialog::LoadData() {
    // All three parts are hidden first, since a load after a login finds the dialog open with one
    // of them showing.
    for (const auto& part : {FriendsAvailable, AlreadySentOrAskedAll, NoFriends})
        part->SetActive(false);
    LoadingIndicator->Object().SetActive(true);
    // One handler serves both calls. It holds the number of its own load: if a login starts load 2
    // while answer 1 is still on its way, that answer no longer matches and is dropped.
    auto received = [this, opening = ++openings](const Calls::GetSendLivesFriends::Answer& answer) {
        if (opening == openings)
            OnFriendsReceived(answer);
    };
    if (openedType == LiveSharingDialogTypes::Send)
        BackendQueue::Ask(Calls::GetSendLivesFriends(), *this, received);
    else
        BackendQueue::Ask(Calls::GetRequestLivesFriends(), *this, received);
}

void LivesSharingDialog::OnFriendsReceived(const Calls::GetSendLivesFriends::Answer& answer) {
    LoadingIndicator->Object().SetActive(false);
    // An answer without LifeSharing ends the spinner but shows neither list nor note.
    if (!answer.LifeSharing)
        return;
    friendsList = answer.LifeSharing->Friends;
    totalFriendsCount = answer.LifeSharing->TotalFriends;
    // The total decides first. With 0 friends the invitation note appears; with 12 friends of whom
    // none is listed, all have had their turn today; with 12 and 5 listed, those 5 are shown.
    SceneObject& shown = totalFriendsCount == 0 ? *NoFriends
                         : friendsList.empty()  ? *AlreadySentOrAskedAll
                                                : *FriendsAvailable;
    shown.SetActive(true);
    if (FriendsAvailable->IsActive())
        AddFriends();
}

void LivesSharingDialog::AddFriends() {
    SceneObject& content = Rows->Content->Object();
    while (content.ChildCount() > 0)
        content.Child(0).Destroy();
    // The toggles belonged to the rows just destroyed. They have to be refilled in the order of
    // friendsList, because OnActionButtonClick matches the two by index.
    toggles.clear();
    Building build;
    for (const FriendInfo& info : friendsList) {
        SceneObject& row =
            FriendRow::Build(content, info,
                             openedType == LiveSharingDialogTypes::Send ? "DIALOGS/LIVES_SHARING/ROW_SEND"
                                                                        : "DIALOGS/LIVES_SHARING/ROW_ASK");
        Toggle& toggle = UI::CheckBox(row, UI::Plain(""), UI::Right(20, 0), 90);
        // Ticked before the handler is attached, so that filling the rows can't reach
        // SelectAllToggle while the list is still incomplete.
        toggle.Set(true);
        toggle.Changed.Add(*this, [this](bool) {
            // The box for all is ticked only while every row is: with 5 rows, clearing one clears
            // it, and ticking that one again brings it back.
            SelectAllToggle->Set(std::all_of(toggles.begin(), toggles.end(),
                                             [](const Ref<Toggle>& one) { return one->IsOn(); }));
        });
        toggles.push_back(toggle);
    }
    SelectAllToggle->Set(true);
    Rows->SetPosition({0, 1});
}

// A second tap was meant for the button that has led here.
bool LivesSharingDialog::IsHasty() const { return !HasSettled(0.5); }

void LivesSharingDialog::OnActionButtonClick() {
    if (IsHasty())
        return;
    std::vector<std::string> chosen;
    // Toggle i stands for friend i. If rows 0 and 2 of three are ticked, the ids of friends 0 and
    // 2 are passed on.
    for (std::size_t i = 0; i < toggles.size(); ++i)
        if (toggles[i]->IsOn())
            chosen.push_back(friendsList[i].PlayerId);
    if (openedType == LiveSharingDialogTypes::Send)
        Deeds::SendLives(chosen, "DIALOGS/LIVES_SHARING/PUSH", totalFriendsCount);
    else {
        Deeds::AskForLives(chosen, totalFriendsCount);
        // Opens the time in which AwaitedLives looks for answers in the inbox.
        AwaitedLives::Expect();
    }
    // With nobody ticked there is nothing to confirm, so the dialog closes without the word of
    // thanks.
    if (chosen.empty())
        return void(CloseDialog());
    // A word that it is done, and the dialog closes by itself.
    FriendsAvailable->SetActive(false);
    UnableLocalizer->SetTerm(openedType == LiveSharingDialogTypes::Send ? "DIALOGS/LIVES_SHARING/SENT"
                                                                        : "DIALOGS/LIVES_SHARING/ASKED");
    AlreadySentOrAskedAll->SetActive(true);
    // The list is hidden by now, and the action button with it, so the choice can't be sent twice
    // during the wait. If a new load has begun meanwhile, openings has moved on and the dialog
    // stays open.
    After(*this, 1.8, [this, opening = openings] {
        if (opening == openings)
            CloseDialog();
    });
}

// Through the social network. With the login come the friends who are there.
void LivesSharingDialog::OnInviteFriendsClick() {
    // While a login is under way further taps are ignored, or a second one would be started beside
    // it.
    if (connecting || IsHasty())
        return;
    if (!SocialLogin::IsLoggedIn()) {
        connecting = true;
        // Unlike the other calls here, Connect isn't given the dialog as owner, so the callback
        // holds a Ref and checks it before touching anything.
        return SocialLogin::Connect([self = Ref<LivesSharingDialog>(this)] {
            if (!self)
                return;
            // Cleared even if the dialog has been closed in the meantime; otherwise the invite
            // button would stay dead at the next opening.
            self->connecting = false;
            if (self->Opened)
                self->OnSocialLogin();
        });
    }
    SocialLogin::SendGameRequest(
        Localisation::Translate("DIALOGS/LIVES_SHARING/REQUEST_MESSAGE"),
        Localisation::Translate("DIALOGS/LIVES_SHARING/REQUEST_TITLE"), *this,
        [this](bool cancelled, const std::vector<std::string>& to) {
            if (cancelled)
                return;
            GameAnalytics::TrackCustomEvent("invited_friends", {{"amount", int(to.size())}}, true);
            CloseDialog();
        });
}

void LivesSharingDialog::OnSocialLogin() {
    // A login loads the friends again for the same type, after a short wait. A login that failed
    // or was given up closes the dialog.
    if (SocialLogin::IsLoggedIn())
        After(*this, 1.5, [this] { LoadData(); });
    else
        CloseDialog();
}

LivesSharingDialog& LivesSharingDialog::Build(SceneObject& canvas) {
    auto& dialog = UI::Fill(canvas, "LivesSharingDialog").Add<LivesSharingDialog>();
    dialog.CloseWorldUI = true;
    SceneObject& panel = UI::DialogPanel(dialog, "DIALOGS/LIVES_SHARING/TITLE_SEND", {940, 860});
    dialog.TitleLocalizer = UI::TitleOf(panel).Get<Localiser>();
    dialog.LoadingIndicator = UI::ListSpinner(panel);

    dialog.FriendsAvailable = UI::Fill(panel, "Friends");
    dialog.Rows = UI::List(*dialog.FriendsAvailable, {0, 92}, {800, 430});
    dialog.SelectAllToggle =
        UI::CheckBox(*dialog.FriendsAvailable, "DIALOGS/LIVES_SHARING/SELECT_ALL", {-200, -188}, 380);
    // Passes its state on to every row. It reads the list of toggles at the time of the change, so
    // it works for rows added long after Build.
    dialog.SelectAllToggle->Changed.Add(dialog, [&dialog](bool on) {
        for (const auto& toggle : dialog.toggles)
            toggle->Set(on);
    });
    dialog.ActionButton = UI::GreenButton(*dialog.FriendsAvailable, "DIALOGS/LIVES_SHARING/BUTTON_SEND",
                                          {255, -320}, {330, 130});
    dialog.ActionButton->Clicked.Add(dialog, &LivesSharingDialog::OnActionButtonClick);
    dialog.ActionLocalizer = dialog.ActionButton->Object().GetInChildren<Localiser>();

    auto note = [&](const char* term) {
        SceneObject& area = UI::Fill(panel, "Note");
        UI::Text(area, term, {0, 40}, {760, 220}, UI::Large);
        return Ref<SceneObject>(area);
    };
    // Both notes are filled once with a term, but only this one has its label kept, as its words
    // change with the type and after the action.
    dialog.AlreadySentOrAskedAll = note("DIALOGS/LIVES_SHARING/SEND_DONE");
    dialog.UnableLocalizer = dialog.AlreadySentOrAskedAll->GetInChildren<Localiser>();
    dialog.NoFriends = note("DIALOGS/LIVES_SHARING/NO_FRIENDS");
    UI::OrangeButton(panel, "DIALOGS/LIVES_SHARING/INVITE", {-245, -320}, {350, 130})
        .Clicked.Add(dialog, &LivesSharingDialog::OnInviteFriendsClick);
    // With a link, for those who aren't in the network.
    UI::KitButton& link = UI::IconButton(panel, "icon/send", {10, -320}, 124);
    link.Object().Name = "Link";
    link.Clicked.Add(dialog, [&dialog] {
        if (!dialog.IsHasty())
            FriendRequestManager::NativeShareFriendRequest();
    });
    return dialog;
}

}
