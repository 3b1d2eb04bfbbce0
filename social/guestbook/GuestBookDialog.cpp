#include "social/guestbook/GuestBookDialog.h"

#include "kit/InputLocks.h"
#include "kit/Kit.h"
#include "kit/Skins.h"
#include "kit/currency/CurrencyUI.h"
#include "kit/widgets/Turning.h"
#include "platform/Engine.h"
#include "platform/Localisation.h"
#include "session/BackendQueue.h"
#include "session/Deeds.h"
#include "session/LessonTags.h"
#include "session/Player.h"
#include "social/guestbook/FriendRoom.h"
#include "social/guestbook/GuestBookLessons.h"
#include "social/guestbook/GuestBookRoom.h"
#include "world/Visit.h"
#include "world/WorldUI.h"

#include <algorithm>
#include <cmath>

namespace ORVO {

static constexpr float Gap = 16;
static constexpr int RoomsBeforeFriends = 2;

bool GuestBookDialog::OpenDialog() {
    if (!Dialog::OpenDialog())
        return false;
    currencies = CurrencyUI::Bring("guest book");
    ChangeTab(RoomsTab);
    LoadFriends();
    strip->SetPosition({0, 0});
    ShowRooms();
    ScrollToWork(false);
    bool isLocked = Book().UnlockedLevel <= 0;
    locked->SetActive(isLocked);
    if (isLocked)
        locked->GetInChildren<Localiser>()->Apply();
    // Whoever was invited may have arrived.
    if (Book().ExpectsFriend())
        WorldUI::Instance->PullInboxNotifications();
    return true;
}

void GuestBookDialog::OnDialogOpened() {
    Dialog::OnDialogOpened();
    if (Book().UnlockedLevel <= 0)
        return;
    lessons->OnOpened();
    Teach();
}

bool GuestBookDialog::CloseDialog() {
    if (!Dialog::CloseDialog())
        return false;
    currencies.Release();
    Deeds::ReportGuests();
    return true;
}

void GuestBookDialog::OnDisable() {
    newRoom.Release();
    currencies.Release();
    Deeds::ReportGuests();
}

void GuestBookDialog::ChangeTab(int tabToChangeTo) {
    for (int i = 0; i < int(tabs.size()); ++i) {
        tabs[i]->SetSelected(i == tabToChangeTo);
        pages[i]->SetSelected(i == tabToChangeTo);
    }
    if (tabToChangeTo != RoomsTab)
        LoadFriends();
    ShowFriends();
}

// --- Rooms ---

static void RememberRooms(int open) {
    Player::Instance.AddSeenTutorial(LessonTags::GuestRooms + ToText(open));
}

// The game may have ended before the player saw the last ones open. Who has seen none open, in a saved game
// from before that was written down, knows those that there are.
static int KnownRooms() {
    const int open = Book().UnlockedLevel;
    for (int rooms = open; rooms > 0; --rooms)
        if (Player::Instance.HasSeenTutorial(LessonTags::GuestRooms + ToText(rooms)))
            return rooms;
    if (open > 0)
        RememberRooms(open);
    return open;
}

void GuestBookDialog::OnGuestBookChanged(int roomsBefore) {
    bool hasMore = roomsBefore > 0 && Book().UnlockedLevel > roomsBefore;
    if (hasMore)
        LockFrom(roomsBefore);
    if (Object().IsActiveInScene())
        return ShowRooms();
    if (hasMore) // the task's scene may still go on
        WorldUI::Instance->Visit->Add(Visit::Today, [this] { return OpenForNewRoom(); });
}

void GuestBookDialog::LockFrom(int known) {
    for (int i = known; i < std::min(Book().UnlockedLevel, int(rooms.size())); ++i)
        rooms[i]->ShowLocked();
}

bool GuestBookDialog::OpenForNewRoom() {
    return Book().UnlockedLevel > RoomsBeforeFriends &&
           std::any_of(rooms.begin(), rooms.end(),
                       [](const Ref<GuestBookRoom>& room) { return room->IsAboutToOpen(); }) &&
           OpenDialog();
}

void GuestBookDialog::ShowRooms() {
    const GuestBookRoom* hidden = nullptr;
    for (const auto& room : rooms)
        if (room->IsAboutToOpen() && std::abs(PositionOf(room->Object()) - strip->Position().X) > 0.01f)
            hidden = hidden ? hidden : room.Get();
        else
            room->Refresh();
    friendRoom->Refresh();
    if (hidden)
        Reveal(*hidden);
    Teach();
}

void GuestBookDialog::Teach() {
    if (Interactable && Object().LocalScale().X == 1 && !newRoom.Held())
        lessons->OnRoomsShown();
}

// The player sees how it opens.
void GuestBookDialog::Reveal(const GuestBookRoom& room) {
    if (newRoom.Held())
        return;
    newRoom = BlockInput("new room");
    Sequence showing(*this);
    showing.Pause(1).Append(ScrollTo(*strip, {PositionOf(room.Object()), 0}, 0.3));
    showing.Call([this] {
        if (!newRoom.Held()) // the dialog has closed
            return;
        newRoom.Release();
        ShowRooms();
    });
}

static float LeftOf(const SceneObject& room) { return float(room.Index()) * (GuestBookRoom::Size.X + Gap); }

// How much of the strip there is beyond the window.
float GuestBookDialog::Hidden() const {
    return (GuestBookRoom::Size.X + Gap) * float(rooms.size() + 1) - strip->Object().Rect()->Size().X;
}

// That of the strip, with the room in the middle as far as that goes.
float GuestBookDialog::PositionOf(const SceneObject& room) const {
    float middle = LeftOf(room) + (GuestBookRoom::Size.X + Gap) / 2;
    return std::clamp((middle - strip->Object().Rect()->Size().X / 2) / Hidden(), 0.f, 1.f);
}

float GuestBookDialog::LeftInView(const SceneObject& room) const {
    return LeftOf(room) - strip->Position().X * Hidden();
}

// Somebody who waits beyond the edge comes into view, once nobody waits before the player's eyes: the next
// button stays under the finger.
void GuestBookDialog::ScrollToWork(bool animated) {
    const SceneObject* first = nullptr;
    for (const SceneObject* room : strip->Content->Object().Children()) {
        const auto* own = room->Get<GuestBookRoom>();
        if (own ? !own->NeedsPlayer() : !friendRoom->NeedsPlayer())
            continue;
        float width = GuestBookRoom::Size.X, left = LeftInView(*room);
        if (left > -width / 3 && left < strip->Object().Rect()->Size().X - width * 2 / 3)
            return;
        first = first ? first : room;
    }
    if (!first)
        return;
    Vec2 position = {PositionOf(*first), 0};
    if (animated)
        ScrollTo(*strip, position, 0.4);
    else
        strip->SetPosition(position);
}

void GuestBookDialog::ShowWhole(const SceneObject& room) {
    const float left = LeftInView(room);
    if (left < 0 || left + GuestBookRoom::Size.X > strip->Object().Rect()->Size().X)
        ScrollTo(*strip, {PositionOf(room), 0}, 0.3);
}

void GuestBookDialog::OnDeskUsed(bool tellNow) {
    bool somebodyWaits = std::any_of(rooms.begin(), rooms.end(),
                                     [](const Ref<GuestBookRoom>& room) { return room->NeedsPlayer(); });
    if (tellNow || !somebodyWaits) {
        telling.Kill();
        Deeds::ReportGuests();
    } else if (!telling.Running())
        telling = After(*this, 5, [] { Deeds::ReportGuests(); });
    if (!tellNow)
        After(*this, 0.6, [this] { ScrollToWork(true); });
}

void GuestBookDialog::OnUpdate() {
    invited->SetActive(Book().UnlockedLevel > 0 && Player::Instance.GuestbookHasPendingInvitations);
    untilTick -= Time::Frame();
    if (untilTick > 0)
        return;
    untilTick = 1;
    bool changes = false;
    for (const auto& room : rooms) {
        auto before = room->Shown();
        room->Tick();
        changes |= room->Shown() != before;
    }
    friendRoom->Tick();
    if (changes)
        Teach();
}

// --- Friends ---

void GuestBookDialog::LoadFriends() {
    if (loading)
        return;
    loading = true;
    BackendQueue::AskNow(
        Calls::GetGuestBookFriends(), *this, [this](const Calls::GetGuestBookFriends::Answer& answer) {
            loading = false;
            if (answer.Friends) {
                friends = *answer.Friends;
                Player::Instance.GuestbookHasPendingInvitations =
                    std::any_of(friends.begin(), friends.end(),
                                [](const auto& one) { return one.FriendReservationInvited; });
            }
            ShowFriends();
        });
}

void GuestBookDialog::ShowFriends() {
    bool isShown = false;
    for (int tab : {FriendsTab, InvitationsTab})
        if (tabs[tab]->Selected()) {
            isShown = true;
            auto& page = *pages[tab]->Get<FriendsPage>();
            loading ? page.Clear() : page.Show(friends);
        }
    spinner->Object().SetActive(isShown && loading);
}

// --- The book ---

GuestBookDialog& GuestBookDialog::Build(SceneObject& canvas) {
    auto& dialog = UI::Fill(canvas, "GuestBookDialog").Add<GuestBookDialog>();
    dialog.CloseWorldUI = true;
    SceneObject& panel = UI::DialogPanel(dialog, "DIALOGS/GUESTBOOK/TITLE", {1340, 900});
    panel.Rect()->SetAnchoredPosition({0, -62}); // below the counters
    SceneObject& row = UI::Row(panel, UI::Top(0, 104), {1200, 90}, 6);
    for (const char* term : {"DIALOGS/GUESTBOOK/TAB_ROOMS", "DIALOGS/GUESTBOOK/TAB_FRIENDS",
                             "DIALOGS/GUESTBOOK/TAB_INVITATIONS"}) {
        int index = row.ChildCount();
        ContentTab& tab = UI::Tab(row, term, index, {340, 90});
        tab.TabChangeHandler = &dialog;
        dialog.tabs[index] = tab;
    }
    dialog.invited = UI::Badge(dialog.tabs[InvitationsTab]->Object(), UI::TopRight(-14, -22)).Object();
    dialog.invited->Name = "Waiting";
    SceneObject& pages = UI::Area(panel, "Pages", {0, -80}, {1270, 650});
    UI::Dress(pages, UI::Skins::Inner);

    SceneObject& roomsPage = UI::Fill(pages, "Rooms");
    dialog.pages[RoomsTab] = roomsPage.Add<TabContentPanel>();
    dialog.strip = UI::Strip(roomsPage, {0, 0}, {1250, 640}, Gap);
    SceneObject& content = dialog.strip->Content->Object();
    for (int i = 0; i < GuestRooms; ++i) {
        if (i == RoomsBeforeFriends)
            dialog.friendRoom = FriendRoom::Build(content);
        GuestBookRoom& room = GuestBookRoom::Build(content, i);
        room.CheckedIn.Add(
            dialog, [&dialog](GuestBookRoom& used) { dialog.OnDeskUsed(dialog.lessons->OnCheckedIn(used)); });
        room.CheckedOut.Add(dialog,
                            [&dialog](GuestBookRoom&) { dialog.OnDeskUsed(dialog.lessons->OnCheckedOut()); });
        room.Unlocked.Add(dialog, [&dialog, i] {
            RememberRooms(i + 1);
            dialog.Teach();
        });
        room.LockPressed.Add(dialog, [&dialog](GuestBookRoom& one) { dialog.ShowWhole(one.Object()); });
        dialog.rooms.push_back(room);
    }
    dialog.friendRoom->InviteClicked.Add(dialog, [&dialog] { dialog.ChangeTab(FriendsTab); });
    auto& lessons = dialog.Object().Add<GuestBookLessons>();
    lessons.Rooms = dialog.rooms;
    lessons.FriendRoom = dialog.friendRoom;
    lessons.BringIntoView = [&dialog](const GuestBookRoom& taught) {
        ScrollTo(*dialog.strip, {dialog.PositionOf(taught.Object()), 0}, 0.4);
    };
    dialog.lessons = lessons;

    dialog.pages[FriendsTab] = FriendsPage::Build(pages, FriendsPage::Kind::Invite);
    dialog.pages[InvitationsTab] = FriendsPage::Build(pages, FriendsPage::Kind::Accept);
    dialog.spinner = UI::ListSpinner(pages);

    // While there are no rooms yet, the book only says when it opens.
    SceneObject& locked = UI::Area(panel, "Locked", {0, -34}, {1290, 762});
    UI::Dress(locked, UI::Skins::Inner);
    GuestWindow& promise = GuestWindow::Build(locked, {0, 110}); // somebody will come
    promise.Show(GuestWindow::View::Staying, Sprites::Get("guests/shadow"));
    UI::Picture(locked, "icon/lock", {130, -20}, {120, 120});
    UI::Text(locked, "DIALOGS/GUESTBOOK/LOCKED", {0, -190}, {900, 120}, UI::Large);
    dialog.locked = locked;

    dialog.LockFrom(KnownRooms());
    Player::GuestBookDialog = dialog;
    Player::GuestBookChanged.Add(dialog, &GuestBookDialog::OnGuestBookChanged);
    return dialog;
}

}
