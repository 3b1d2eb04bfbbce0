#include "social/friends/Avatars.h"

#include "base/Text.h"
#include "platform/Drawing.h"
#include "platform/Files.h"
#include "platform/Interface.h"
#include "platform/services/SocialNetwork.h"

#include <algorithm>
#include <map>

namespace ORVO::Avatars {

namespace {

constexpr std::string_view Ours = "avatar:", Social = "facebook:";
constexpr const char* Folder = "ProfilePictures/Normal";
constexpr double TwoDays = 2 * 24 * 3600;

using Callback = std::function<void(const Sprite*)>;

// Those of the social network, by user: they are needed again for as long as the game runs.
std::map<std::string, const Sprite*>& Loaded() {
    static auto* loaded = new std::map<std::string, const Sprite*>;
    return *loaded;
}

const Sprite* Keep(const std::string& user, std::string_view png) {
    const Sprite*& picture = Loaded()[user];
    if (!picture)
        picture = MakeSprite(ReadPng(png));
    return picture;
}

// Another player's address may hold anything, and this becomes the name of a file.
bool IsUser(const std::string& id) {
    return !id.empty() && id.size() <= 64 && std::all_of(id.begin(), id.end(), [](char c) {
        return (c >= '0' && c <= '9') || (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || c == '-' ||
               c == '_';
    });
}

void GetSocialPicture(const std::string& user, Ref<const Tracked> owner, Callback onLoad) {
    if (!IsUser(user))
        return onLoad(nullptr);
    const Sprite* known = Loaded()[user];
    std::string path = Format("{0}/{1}.png", Folder, user);
    Guarded("profile picture", [&] {
        if (known || !Files::Exists(path))
            return;
        std::string png = Files::Read(path);
        if (Files::AgeInSeconds(path) < TwoDays)
            known = Keep(user, png);
        else
            Files::Write(path, png); // good for two days more if there is no newer one
    });
    if (known)
        return onLoad(known);
    SocialNetwork::Get().Picture(owner, user, [=](const std::string& png) {
        const Sprite* picture = Keep(user, png);
        if (picture)
            Guarded("profile picture", [&] {
                Files::MakeFolder(Folder);
                Files::Write(path, png);
            });
        onLoad(picture);
    });
}

}

const std::vector<std::string>& Names() {
    static const std::vector<std::string> names = {"default", "guest-0", "guest-1", "guest-2", "guest-3",
                                                   "guest-4", "guest-5", "guest-6", "guest-7"};
    return names;
}

const Sprite* GetAvatarWithName(const std::string& name) {
    bool isKnown = std::find(Names().begin(), Names().end(), name) != Names().end();
    return Sprites::Get("guests/" + (isKnown ? name : Names().front()));
}

int GetAvatarIndexWithUrl(const std::string& url) {
    if (!url.starts_with(Ours))
        return -1;
    auto found = std::find(Names().begin(), Names().end(), url.substr(Ours.size()));
    return found == Names().end() ? -1 : int(found - Names().begin());
}

void GetAvatarWithUrl(const std::string& url, Ref<const Tracked> owner, Callback onLoad) {
    if (url.starts_with(Social))
        GetSocialPicture(url.substr(Social.size()), owner, std::move(onLoad));
    else
        onLoad(GetAvatarWithName(url.starts_with(Ours) ? url.substr(Ours.size()) : ""));
}

namespace {

struct Face : Component {
    std::string Url; // whose picture the image is to show
};

}

void Show(Image& image, const std::string& url) {
    Face* face = image.Get<Face>();
    if (!face)
        face = &image.Object().Add<Face>();
    face->Url = url;
    image.Picture = GetAvatarWithName("");
    image.KeepAspect = true; // not all of them are as wide
    GetAvatarWithUrl(url, face, [&image, face, url](const Sprite* picture) {
        if (picture && face->Url == url)
            image.Picture = picture;
    });
}

}
