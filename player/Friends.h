#pragma once

#include "player/LoginData.h"

namespace ORVO {

// A friend, as every list of friends describes them.
struct FriendInfo {
    std::string PlayerId;
    std::string TitleDisplayName;
    std::optional<AccountInfo::SocialAccount> SocialInfo;
    struct PublicProfile {
        std::string AvatarUrl; // "avatar:" and the name of a picture

        template<class Archive> void Fields(Archive& a) { a("AvatarUrl", AvatarUrl); }
    };
    PublicProfile Profile;

    // As their other friends know them; "" for who has no name at all.
    const std::string& Name() const {
        return SocialInfo && !SocialInfo->FullName.empty() ? SocialInfo->FullName : TitleDisplayName;
    }

    template<class Archive> void Fields(Archive& a) {
        a("FriendPlayFabId", PlayerId)("TitleDisplayName", TitleDisplayName);
        a("FacebookInfo", SocialInfo)("Profile", Profile);
    }
};

// Null for nobody.
inline const FriendInfo* FindFriend(const std::vector<FriendInfo>& friends, const std::string& id) {
    for (const FriendInfo& info : friends)
        if (info.PlayerId == id)
            return &info;
    return nullptr;
}

}
