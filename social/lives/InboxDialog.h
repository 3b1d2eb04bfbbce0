#pragma once

#include "kit/dialogs/Dialog.h"
#include "player/calls/FriendCalls.h"

#include <vector>

namespace ORVO {

class Button;
class Image;
class Localiser;
class ScrollView;

// Lives that friends have sent, and friends who ask for one. What the player answers counts at once, and is
// told when the dialog closes.
class InboxDialog : public Dialog {
public:
    Ref<Localiser> Title; // says why it has opened when no life is left
    Ref<Image> LoadingIndicator;
    Ref<ScrollView> Rows;
    Ref<Button> AcceptAndSendAllButton;

    bool OpenDialog() override;
    bool CloseDialog() override;
    void OnAcceptAndSendClick();

    static InboxDialog& Build(SceneObject& canvas);

protected:
    void OnUpdate() override;

private:
    struct Letter {
        std::string Friend;
        bool BringsLife = false; // or else it asks for one
        Ref<SceneObject> Row;    // hidden once it has been answered
        Ref<Button> Answer;
    };
    void OnInboxFriendsReceived(const Calls::GetInboxLivesFriends::Answer& answer);
    void AddLetter(const FriendInfo& info, bool bringsLife);
    void AnswerLetter(const Letter& letter);
    void UpdateButtons();
    bool HasLetter(bool bringsLife) const;

    int openings = 0; // answers to an earlier one don't count
    bool received = false;
    std::vector<Letter> letters;
    std::vector<std::string> sendLifeFriends, acceptLifeFriends;
};

}
