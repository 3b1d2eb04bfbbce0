#pragma once

#include "kit/dialogs/Dialog.h"
#include "player/calls/FriendCalls.h"

#include <vector>

namespace ORVO {

class Button;
class Image;
class Localiser;
class ScrollView;
class Toggle;

enum class LiveSharingDialogTypes { Send, Ask };

// Friends who can be sent a life, or asked for one, once a day each.
class LivesSharingDialog : public Dialog {
public:
    Ref<Localiser> TitleLocalizer, ActionLocalizer, UnableLocalizer;
    Ref<SceneObject> FriendsAvailable, AlreadySentOrAskedAll,
        NoFriends; // one of them, once there is an answer
    Ref<Image> LoadingIndicator;
    Ref<ScrollView> Rows;
    Ref<Toggle> SelectAllToggle;
    Ref<Button> ActionButton;

    bool OpenDialog(LiveSharingDialogTypes type);
    void OnActionButtonClick();
    void OnInviteFriendsClick();

    static LivesSharingDialog& Build(SceneObject& canvas);

private:
    using Dialog::OpenDialog;
    bool IsHasty() const;
    void LoadData();
    void OnSocialLogin();
    void OnFriendsReceived(const Calls::GetSendLivesFriends::Answer& answer);
    void AddFriends();
    LiveSharingDialogTypes openedType = LiveSharingDialogTypes::Send;
    bool connecting = false; // with the social network
    int openings = 0;        // answers to an earlier one don't count
    int totalFriendsCount = 0;
    std::vector<FriendInfo> friendsList;
    std::vector<Ref<Toggle>> toggles; // one for each
};

}
