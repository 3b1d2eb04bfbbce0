#pragma once

#include "player/LoginData.h"

namespace ORVO {

// A friend, as every list of friends describes them.
struct FriendInfo {
    std::string FriendPlayFabId;
    std::string TitleDisplayName;
    std::optional<AccountInfo::SocialAccount> FacebookInfo;
    struct PublicProfile {
        std::string AvatarUrl; // "avatar:" and the name of a picture

        template<class Archive> void Fields(Archive& a) { a("AvatarUrl", AvatarUrl); }
    };
    PublicProfile Profile;

    // As their other friends know them; "" for who has no name at all.
    const std::string& Name() const {
        return FacebookInfo && !FacebookInfo->FullName.empty() ? FacebookInfo->FullName : TitleDisplayName;
    }

    template<class Archive> void Fields(Archive& a) {
        a("FriendPlayFabId", FriendPlayFabId)("TitleDisplayName", TitleDisplayName);
        a("FacebookInfo", FacebookInfo)("Profile", Profile);
    }
};

// Null for nobody.
inline const FriendInfo* FindFriend(const std::vector<FriendInfo>& friends, const std::string& id) {
    for (const FriendInfo& info : friends)
        if (info.FriendPlayFabId == id)
            return &info;
    return nullptr;
}

}
