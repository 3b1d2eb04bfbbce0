#pragma once

#include "platform/SceneObject.h"

#include <functional>
#include <string>

namespace ORVO {

class Template;

// Marks a template that stands in for another while its skin is in use.
class SkinnableAsset : public Component {};

// An event can give dialogs another look: its skin names templates, and those that take their place. The
// names come with the remote content.
namespace SkinsService {

// Again whenever another skin is in use; "" for none.
void Init(Ref<const Tracked> owner, std::string activeSkin, std::function<void()> onComplete);
// What stands in for the template of that name; null when it looks as always.
const Template* GetSkinnableAsset(const std::string& assetName);

}

}
