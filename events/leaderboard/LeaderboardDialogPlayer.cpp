/*
 * Builds and fills one competitor's row. Build lays out the card once, and SetPlayer then writes
 * name, face and score into it and ends in SetPosition, which chooses the frame, the number and
 * the present for the place. SetPosition can also be called alone, when only the place changes.
 * Places count from 0 in the code and from 1 on the screen.
 */
#include "events/leaderboard/LeaderboardDialogPlayer.h"

#include "base/Text.h"
#include "kit/Kit.h"
#include "kit/Skins.h"
#include "kit/StringUtils.h"
#include "kit/rewards/RewardsBalloon.h"
#include "platform/Localisation.h"
#include "session/BackendSession.h"
#include "session/CurrentTitle.h"
#include "social/friends/Avatars.h"

#include <algorithm>

namespace ORVO {

// Rivals may have chosen a picture that players can't.
static void ShowFace(Image& face, const std::string& avatarUrl) {
    constexpr std::string_view known = "avatar:";
    const bool isOurs = avatarUrl.starts_with(known);
    // "avatar:cat" is looked up as the sprite "avatar/cat". If there is no such sprite, the whole
    // address goes to Avatars instead, as do addresses without the prefix.
    if (const Sprite* own = isOurs ? Sprites::Find("avatar/" + avatarUrl.substr(known.size())) : nullptr)
        face.Picture = own;
    else
        Avatars::Show(face, avatarUrl);
}

// A key that is missing and one that is null both give an empty text, so SetPlayer needs one test
// for its default name.
static std::string TextIn(const LeaderBoardPlayer& player, const char* key) {
    const Json* value = player.Metadata.Find(key);
    return value && !value->IsNull() ? value->AnyText() : "";
}

const Sprite* LeaderboardDialogPlayer::FrameOf(int position) {
    // Places past the third share a frame: 0 gives event/place-1, while 3 and 9 both give
    // event/place-4.
    return Sprites::Get(Format("event/place-{0}", std::clamp(position, 0, 3) + 1));
}

LeaderboardDialogPlayer& LeaderboardDialogPlayer::Build(SceneObject& parent, RewardsBalloon& balloon,
                                                        bool isMine) {
    SceneObject& slot = UI::Area(parent, isMine ? "Me" : "Player", {0, 0}, Size);
    auto& row = slot.Add<LeaderboardDialogPlayer>();
    SceneObject& card = UI::Area(slot, "Card", {0, 0}, {Size.X - 8, Size.Y - 10});
    Image& paper = UI::Dress(card, UI::Skins::Card);
    paper.TakesHits = false;
    if (isMine)
        paper.Tint = Color::Hex(0xFFE07A);
    row.Frame = UI::Picture(card, "event/place-4", UI::Left(12, 0), {104, 104});
    row.PositionText = UI::Text(card, UI::Plain(""), UI::Left(32, 5), {64, 50}, 40);
    row.AvatarImage = UI::Picture(card, "guests/default", UI::Left(130, 2), {84, 84});
    row.NameText = UI::Text(card, UI::Plain(""), UI::Left(232, 0), {330, 60}, 42);
    row.NameText->Align.X = 0;
    UI::Picture(card, "booster/firefly", UI::Right(236, 2), {64, 64});
    row.ScoreText = UI::Text(card, UI::Plain(""), UI::Right(122, 0), {110, 60}, 42);
    row.ScoreText->Align.X = 0;
    UI::KitButton& present = UI::PictureButton(card, "icon/gift", UI::Right(18, 2), {86, 86});
    row.Present = present.Get<Image>();
    // The place is read at the tap, not here, so one handler serves the row wherever it moves. A
    // place without rewards opens nothing.
    present.Clicked.Add(row, [&row, &balloon] {
        if (const Resources* rewards = CurrentTitle().LeaderBoardRewards.GetRewards(row.position))
            balloon.Open(*row.Present->Object().Rect(), *rewards);
    });
    return row;
}

void LeaderboardDialogPlayer::SetPlayer(const LeaderBoardPlayer& player) {
    // One's own may be newer than the board.
    const bool isMe = player.PlayerId == BackendSession::PlayerId;
    const PlayerProfile& me = BackendSession::PlayerProfile;
    const std::string name = isMe ? me.DisplayName.value_or("") : TextIn(player, "Name");
    NameText->SetText(name.empty() ? Localisation::Translate("DEFAULT_PLAYER_NAME") : name);
    ShowFace(*AvatarImage, isMe ? me.AvatarUrl : TextIn(player, "AvatarUrl"));
    score = player.Score;
    ScoreText->SetText(StringUtils::GetNumberString(score));
    // Forgets the old place, or SetPosition would return early for an equal one and leave the
    // pictures and the present as they were before.
    position = -1;
    SetPosition(player.Position);
}

void LeaderboardDialogPlayer::SetPosition(int newPosition) {
    if (std::exchange(position, newPosition) == newPosition)
        return;
    Frame->Picture = FrameOf(position);
    PositionText->SetText(ToText(position + 1));
    static constexpr const char* presents[] = {"item/present-large", "item/present-medium",
                                               "item/present-small", "item/present-parcel"};
    Present->Picture = Sprites::Get(presents[std::clamp(position, 0, 3)]);
    Present->Object().SetActive(CurrentTitle().LeaderBoardRewards.IsWinningPosition(position));
}

}
