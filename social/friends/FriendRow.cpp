#include "social/friends/FriendRow.h"

#include "kit/Kit.h"
#include "platform/Localisation.h"
#include "social/friends/Avatars.h"

namespace ORVO {

std::string FriendRow::GetName(const FriendInfo& info) {
    return info.Name().empty() ? Localisation::Translate("DEFAULT_PLAYER_NAME") : info.Name();
}

SceneObject& FriendRow::Build(SceneObject& content, const FriendInfo& info, const std::string& messageTerm) {
    SceneObject& row = UI::ListRow(content, 130);
    Image& face = UI::Picture(row, "icon/friends", UI::Left(24, 2), {100, 108});
    Avatars::Show(face, info.Profile.AvatarUrl);
    UI::Text(row, UI::Plain(GetName(info)), UI::Left(136, 22), {380, 56}).Align.X = 0;
    UI::Text(row, messageTerm, UI::Left(136, -28), {380, 44}, UI::Small).Align.X = 0;
    return row;
}

}
