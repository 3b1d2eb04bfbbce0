#pragma once

#include "platform/Ref.h"

#include <functional>
#include <string>
#include <vector>

namespace ORVO {

class Image;
struct Sprite;

// The pictures by which players know each other. The address in a player's profile says which one is theirs:
// "avatar:" and the name of one of ours, or "facebook:" and whose picture of the social network it is. Any
// other address is the default one's.
namespace Avatars {

inline constexpr const char* DefaultUrl = "avatar:default";

const std::vector<std::string>& Names(); // to choose from, the default one first
const Sprite* GetAvatarWithName(const std::string& name);
int GetAvatarIndexWithUrl(const std::string& url); // -1: none of ours

// Hands over one of ours at once, and one of the social network when it is there; null when it can't be had.
void GetAvatarWithUrl(const std::string& url, Ref<const Tracked> owner,
                      std::function<void(const Sprite*)> onLoad);
// The default picture stands in until the right one is there. The image may show somebody else meanwhile.
void Show(Image& image, const std::string& url);

}

}
