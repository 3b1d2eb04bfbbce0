#include "game/AutoVisit.h"

#include "game/AutoPlayer.h"
#include "game/OrdinaryPlayer.h"
#include "kit/dialogs/Dialogs.h"
#include "kit/dialogs/NameInputDialog.h"
#include "kit/tutorials/GameTutorials.h"
#include "platform/Controls.h"
#include "platform/Engine.h"
#include "platform/Scenes.h"
#include "platform/Stages.h"
#include "platform/services/TestNotice.h"
#include "session/CurrentTitle.h"
#include "session/Player.h"
#include "session/ServerTime.h"
#include "shop/PurchaseDisplay.h"
#include "shop/SalesDialog.h"
#include "story/StoryBook.h"
#include "story/book/StoryBookUI.h"
#include "story/book/StoryBookUITask.h"
#include "world/BottomBar.h"
#include "world/WorldUI.h"
#include "world/objects/DecorationLesson.h"
#include "world/objects/UpgradeDialog.h"

#include <algorithm>

namespace ORVO {

namespace {

bool FollowTutorial() {
    SceneObject* button = GameTutorials::Instance ? GameTutorials::Instance->TutorialButton() : nullptr;
    if (!button || !Camera::Main())
        return false;
    if (!GameTutorials::Instance->IsBeingRead())
        Input::Tap(Camera::Main()->WorldToScreen(button->Position()));
    return true;
}

// A decoration is changed by holding it for a while.
bool HoldDecoration() {
    const DecorationLesson& lesson = *DecorationLesson::Instance;
    if (!lesson.AwaitsHold() || WorldUI::Instance->IsChooserOpen() || !Camera::Main())
        return false;
    if (Input::Touches().empty()) {
        Input::Press(Camera::Main()->WorldToScreen(lesson.HandPosition()));
        static Tween lettingGo; // of the last time, should something have disturbed it
        lettingGo.Kill();
        lettingGo = After(*WorldUI::Instance, 2, [] { Input::Release(); });
    }
    return true;
}

bool GiveName() {
    auto* dialog = Dialogs::Find<NameInputDialog>();
    if (!dialog || !dialog->Interactable)
        return false;
    if (!NameInputDialog::IsGoodName(dialog->InputField->Text()))
        dialog->InputField->SetAndNotify("Robin");
    else
        AutoPlayer::Tap(&dialog->SubmitButton->Object());
    return true;
}

bool ChooseLook() {
    const auto& chooser = WorldUI::Instance->UpgradeDialog;
    if (!WorldUI::Instance->IsChooserOpen())
        return false;
    const auto shown =
        chooser->Object().GetAllInChildren<UpgradeDialogChoice>(true); // the first may be retired
    bool picked = !DecorationLesson::Instance->AwaitsPick();
    return (picked && AutoPlayer::Tap(chooser->AcceptButton.Get())) ||
           (!shown.empty() && AutoPlayer::Tap(&shown.front()->Object()));
}

bool CanBeMovedOn(const StoryTask& task) {
    if (task.State() == StoryTaskState::Waiting)
        return task.GetWaitTimeLeft() <= 0;
    return task.State() == StoryTaskState::Finished || task.CanBePaid();
}

bool HasTaskToDo() {
    const StoryChapter* chapter = StoryBook::Instance().GetActiveChapter();
    if (chapter && !Player::Instance.Story.CurrentChapterFinished) // else there is no next one
        for (const StoryTask* task : chapter->GetActiveTasks())
            if (CanBeMovedOn(*task))
                return true;
    return false;
}

// After the last one there is only the garden to look at.
bool HasLevelToPlay() { return CurrentTitle().HasLevel(Player::Instance.CurrentLevel); }

bool OpenStoryBook() {
    return !WorldUI::Instance->IsAnyDialogOpened() && HasTaskToDo() &&
           AutoPlayer::Tap(&WorldUI::Instance->BottomBar->StoryBookButton->Object());
}

bool DoTask() {
    for (StoryBookUITask* card : Scenes::All<StoryBookUITask>(true))
        if (card->GetTask() && CanBeMovedOn(*card->GetTask()) &&
            (AutoPlayer::Tap(&card->DoButton->Object()) || AutoPlayer::Tap(&card->CompleteButton->Object())))
            return true;
    if (auto* book = Dialogs::Find<StoryBookUI>()) // somebody may have moved the list
        book->TaskScrollRect->SetPosition({0, 1});
    return false;
}

// Whoever waits at the desk.
bool ServeGuests() {
    std::int64_t now = BackendSession::GetServerTimeMilliseconds();
    const std::vector<GuestBookRoomData>& rooms = Player::Instance.GuestBook.Rooms;
    if (std::none_of(rooms.begin(), rooms.end(),
                     [&](const GuestBookRoomData& room) { return room.WantsIn() || room.WantsOut(now); }))
        return false;
    if (!WorldUI::IsAnyDialogOpened())
        return AutoPlayer::Tap(&WorldUI::Instance->BottomBar->GuestBookButton->Object());
    return AutoPlayer::TapButton("DIALOGS/GUESTBOOK/CHECK_OUT") ||
           AutoPlayer::TapButton("DIALOGS/GUESTBOOK/CHECK_IN");
}

// Whoever has run out of lives buys new ones, if need be for money.
bool Refill() { return !OrdinaryPlayer::Plays() && AutoPlayer::TapButton("DIALOGS/LIVES/REFILL"); }

// The story book stays open as long as there is something to do in it.
bool Close() {
    auto* book = Dialogs::Find<StoryBookUI>();
    bool isBook = book && book->Object().IsActiveInScene();
    return !(isBook && HasTaskToDo()) && AutoPlayer::TapButton("Close");
}

// Whoever talks goes on when the screen is tapped. An ordinary person doesn't pay for something by that.
bool ListenOn() {
    if (OrdinaryPlayer::Plays())
        for (const SalesDialog* dialog : Scenes::All<SalesDialog>(true))
            if (dialog->Opened)
                return false;
    Vec2 window = Stages::WindowSize();
    Input::Tap(Vec2{window.X * 0.5f, window.Y * 0.2f});
    return true;
}

}

void RegisterAutoVisit() {
    auto add = [](AutoPlayer::Act act) {
        AutoPlayer::Add("World Environment", [act] { return WorldUI::Instance && act(); });
    };
    AutoPlayer::Add("", [] { // what was bought is unpacked
        auto* purchase = Scenes::First<PurchaseDisplay>();
        return purchase && purchase->IsUnpacking() && (Input::Tap(Stages::WindowSize() * 0.5f), true);
    });
    AutoPlayer::Add("", [] { // without a window a stand-in's question answers itself
        return TestNotice::IsOpen() && !Engine::Options().Headless && AutoPlayer::TapButton("button");
    });
    AutoPlayer::Add("", [] { // with coins, or test money
        return !OrdinaryPlayer::Plays() && AutoPlayer::TapButton("Buy");
    });
    add(HoldDecoration);
    add(FollowTutorial);
    for (const char* button : {"DIALOGS/END_GAME/BUTTON", "STORY/LAST_PAGE/BUTTON"})
        add([button] { return AutoPlayer::TapButton(button); }); // there may be a story to finish
    add(GiveName);
    add(ChooseLook);
    add(DoTask);
    add(OpenStoryBook);
    add(ServeGuests);
    add([] { return AutoPlayer::TapPlay("LEVEL/START/PLAY"); });
    add([] { return HasLevelToPlay() && !HasTaskToDo() && AutoPlayer::TapPlay("WORLD/PLAY"); });
    add(Refill);
    for (const char* button :
         {"DIALOGS/DAILY_BONUS/CLAIM", "DIALOGS/STAR_PASS/CLAIM", "DIALOGS/STAR_PASS/COLLECT",
          "DIALOGS/STAR_PASS/CONTINUE", "DIALOGS/NOTIFICATIONS_OPT_IN/LATER", "WORLD/PREVIEW/CANCEL",
          "STAND_IN/CLOSE"})
        add([button] { return AutoPlayer::TapButton(button); });
    add(Close);
    add(ListenOn);
}

}
