/*
 * Announces a new guest twice: on a card at the end of a level, and as a picture in the world that
 * flies to the guest book's bell. The card follows the window's shape from `Show` until `Hide`.
 * The picture's visit is one sequence, started by `FlyToBell` and closed by `End`, either at its
 * own end or early through `MakeWay`. New guests come before friends, and the old guest book gets
 * just the mark at the bell.
 */
#include "social/guestbook/NewGuestBanner.h"

#include "base/Text.h"
#include "kit/InputLocks.h"
#include "kit/Kit.h"
#include "kit/Skins.h"
#include "kit/audio/AudioManager.h"
#include "platform/Animator.h"
#include "platform/Localisation.h"
#include "session/LessonTags.h"
#include "session/Player.h"
#include "social/friends/Avatars.h"
#include "social/guestbook/GuestBookRoom.h"
#include "story/cutscene/StoryPopupAnimationDirector.h"
#include "world/BottomBar.h"
#include "world/VisitLessons.h"
#include "world/World.h"
#include "world/WorldUI.h"
#include "world/objects/TakenRooms.h"

namespace ORVO {

// --- At the end of a level ---

static constexpr float BannerAway = 320;
static constexpr float RoomyWidth = 2130; // from this one on the card fits beside the counters

void NewGuestBanner::Show() {
    GuestBookRoomData* room = Player::Instance.GuestBook.NewGuest();
    // The order of the two checks matters: without a guest `showing` stays false, so a later call
    // may still find one. Once set it isn't cleared, not even by `Hide`, so the card drops once.
    if (!room || std::exchange(showing, true))
        return;
    guest->Picture = TakenRooms::PictureOf(room->GuestID);
    card->Object().SetActive(true);
    FindPlace();
    // `FindPlace` has just put the card where it belongs. That place is kept as the goal before
    // the card is lifted out of view.
    const Vec2 place = card->AnchoredPosition();
    card->SetAnchoredPosition({place.X, BannerAway});
    AnchorYTo(*card, place.Y, 0.5).With(Ease::OutBack);
    WindowReshaped().Add(*this, &NewGuestBanner::FindPlace);
    AudioManager::Play("guests/new-guest");
}

void NewGuestBanner::FindPlace() {
    // At a width of 2130 the card has full size and hangs 32 below the top; at 2000 it is scaled
    // to 0.85 and hangs 112 below.
    const bool isRoomy = Object().Rect()->Size().X >= RoomyWidth; // else it hangs below them, and is smaller
    KillTweens(card->Object()); // it may still drop to the place of the other shape
    card->Object().SetLocalScale(isRoomy ? 1 : 0.85f);
    card->SetAnchoredPosition(isRoomy ? Vec2{40, -32} : Vec2{20, -112});
}

void NewGuestBanner::Hide() {
    // Comes first, so that a change of the window's shape can't put the card back while it slides
    // away.
    WindowReshaped().Remove(*this);
    if (showing)
        AnchorYTo(*card, BannerAway, 0.3).With(Ease::InBack);
}

NewGuestBanner& NewGuestBanner::Build(SceneObject& parent) {
    auto& banner = UI::Fill(parent, "NewGuestBanner").Add<NewGuestBanner>();
    SceneObject& card = banner.Object().AddChild<UiRect>("Card").Object();
    card.Rect()->Hang({0, 1}, {0, 1}, {40, BannerAway}, {470, 200});
    UI::Dress(card, UI::Skins::Card);
    SceneObject& pane = UI::Area(card, "Pane", UI::Left(16, 4), {170, 180});
    pane.Add<RectMask>();
    banner.guest = UI::Picture(pane, "guests/visitor-0", {0, -4}, {166, 180});
    UI::Text(card, "DIALOGS/GUESTBOOK/NEW_GUEST", UI::Right(20, 4), {256, 130}, UI::Normal);
    banner.card = *card.Rect();
    card.SetActive(false);
    return banner;
}

// --- In the world ---

bool NewGuestPopup::ShowPopup() {
    BottomBar& bar = *WorldUI::Instance->BottomBar;
    Player& player = Player::Instance;
    GuestBookRoomData* room = player.GuestBook.NewGuest();
    const GuestBookFriendsReservation* arrived = player.GuestBook.ArrivedFriend();
    static std::int64_t greeted; // once in each session
    // A friend is greeted only if no new guest is there, no friend's room is taken up in the book
    // and this invitation wasn't the last one greeted.
    const bool isFriend =
        !room && arrived && player.GuestBook.FriendsRooms.empty() && greeted != arrived->InviteDate;
    // Nothing has been marked by this point, so a guest who can't be shown now is still there for
    // the next call.
    if (showing || (!room && !isFriend) || World::IsPlayingStory())
        return false;
    if (GuestBookRoom::IsOldGuestBook()) { // there the bell alone tells of guests
        Sequence mark(bar);
        mark.Pause(0.5);
        bar.UpdateGuestbookExclamation(mark);
        return false;
    }
    greeting->Object().Parent()->SetActive(isFriend);
    if (isFriend) {
        greeted = arrived->InviteDate;
        ShowFriend(*arrived);
    } else {
        // The banner leaves this flag alone, so a guest announced at the end of a level is still
        // new here. Clearing it keeps the same guest from being presented again.
        room->IsNewGuest = false;
        guest->Picture = TakenRooms::PictureOf(room->GuestID);
    }
    FlyToBell();
    // These are the tags with which `GuestBookLessons` points to the second check-in, so the hint
    // at the bell leads on to that lesson.
    if (room && player.HasSeenTutorial(LessonTags::GuestWinLevels) &&
        !player.HasSeenTutorial(LessonTags::GuestSecondCheckIn))
        VisitLessons::Instance->ShowGuestbookTutorial("TUTORIALS/TUTORIAL_GUESTBOOK_10");
    return true;
}

void NewGuestPopup::ShowFriend(const GuestBookFriendsReservation& arrived) {
    Avatars::Show(*guest, arrived.AvatarUrl);
    greeting->SetText(
        Format(Localisation::Translate("DIALOGS/GUESTBOOK/FRIEND_IS_HERE"),
               arrived.Name.empty() ? Localisation::Translate("DEFAULT_PLAYER_NAME") : arrived.Name));
}

void NewGuestPopup::FlyToBell() {
    BottomBar& bar = *WorldUI::Instance->BottomBar;
    showing = true;
    if (!IsInputBlocked()) // else a lesson leads to the bell, and has the floor
        floor = BlockBackKey("new guest");
    Object().SetActive(true);
    SceneObject& picture = Object();
    UiRect& rect = *picture.Rect();
    // The last visit may have ended at the bell with a scale of 0, so size and place are set anew.
    picture.SetLocalScale(1);
    rect.SetAnchoredPosition({-300, 380});
    AudioManager::Play("guests/new-guest");

    // The bell hangs in the bar, at the same corner.
    Vec3 bell = picture.Parent()->WorldToLocal(bar.GuestBookButton->Object().Position());
    visit = Sequence(*this);
    // The picture slides in for 0.3 s, rests for 1.5 s and flies for 0.4 s, so the bell rings
    // after 2.2 s and `End` follows at 2.7 s. The joined steps run together, and their different
    // easings bend the path.
    visit.Append(AnchorXTo(rect, 310, 0.3).With(Ease::OutBack))
        .Pause(1.5)
        .Append(MoveLocalXTo(picture, bell.X, 0.4).With(Ease::InSine))
        .Join(MoveLocalYTo(picture, bell.Y, 0.4).With(Ease::InBack))
        .Join(ScaleTo(picture, 0, 0.4).With(Ease::InCubic));
    visit.Call([&bar] {
        if (Animator* bell = bar.GuestBookButton->Get<Animator>())
            bell->SetTrigger("Animate");
        Sequence now(bar);
        bar.UpdateGuestbookExclamation(now);
    });
    visit.Pause(0.5).Call([this] { End(); });
}

void NewGuestPopup::OnStart() {
    StoryPopupAnimationDirector::Instance->HoldsWorld.Add(*this, [this](bool holds) {
        if (holds)
            MakeWay();
    });
    // Whoever is quicker at the bell needs nobody to lead there.
    WorldUI::Instance->BottomBar->GuestBookButton->Clicked.Add(*this, &NewGuestPopup::MakeWay);
}

void NewGuestPopup::MakeWay() {
    // A story scene or a press on the bell can come when no visit is under way.
    if (!showing)
        return;
    // Killing the sequence drops its remaining steps, the closing `End` among them, so that has to
    // be called by hand. Otherwise the back key would stay blocked and the picture visible.
    visit.Kill();
    End();
}

void NewGuestPopup::End() {
    floor.Release();
    showing = false;
    Object().SetActive(false);
}

NewGuestPopup& NewGuestPopup::Build(SceneObject& canvas) {
    SceneObject& object = canvas.AddChild<UiRect>("NewGuestPopup").Object();
    object.Rect()->Hang({0, 0}, {0.5f, 0.5f}, {-300, 380}, {250, 250});
    auto& popup = object.Add<NewGuestPopup>();
    UI::Picture(object, "ui/glow", {0, 0}, {340, 340});
    UI::Dress(object, UI::Skins::Card).TakesHits = false;
    SceneObject& pane = UI::Area(object, "Pane", {0, 2}, {230, 234});
    pane.Add<RectMask>();
    popup.guest = UI::Picture(pane, "guests/visitor-0", {0, -6}, {214, 231});
    SceneObject& plate = UI::Area(object, "Greeting", UI::Bottom(0, -44), {330, 72});
    UI::Dress(plate, UI::Skins::Card).TakesHits = false;
    popup.greeting = UI::Text(plate, "", {0, 2}, {300, 56}, 40);
    object.SetActive(false);
    return popup;
}

}
