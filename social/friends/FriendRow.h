#pragma once

#include "platform/SceneObject.h"
#include "player/Friends.h"

namespace ORVO {

// What lists of friends have in common: each row shows who it is about.
namespace FriendRow {

std::string GetName(const FriendInfo& info);
// With the name, and a line below it when there is a term for that.
SceneObject& Build(SceneObject& content, const FriendInfo& info, const std::string& messageTerm);

}

}
