#pragma once

#include "platform/SceneObject.h"

#include <functional>
#include <string>
#include <vector>

namespace ORVO {

class Template;

// Marks a template that stands in for another while its skin is in use.
class SkinnableAsset : public Component {};

// As the remote content names them.
struct SkinReference {
    std::string BasePrefab, ReplaceablePrefab;
    template<class Archive> void Fields(Archive& a) {
        a("BasePrefab", BasePrefab)("ReplaceablePrefab", ReplaceablePrefab);
    }
};

struct SkinGroup {
    std::string SkinId;
    std::vector<SkinReference> SkinReferencesList;
    template<class Archive> void Fields(Archive& a) {
        a("SkinId", SkinId)("SkinReferencesList", SkinReferencesList);
    }
};

struct SkinsConfig {
    static constexpr const char* Address = "SkinsConfig";
    std::vector<SkinGroup> Skins;
    template<class Archive> void Fields(Archive& a) { a("Skins", Skins); }
};

// An event can give dialogs another look: its skin names templates, and those that take their place. The
// names come with the remote content.
namespace SkinsService {

// Again whenever another skin is in use; "" for none.
void Init(Ref<const Tracked> owner, std::string activeSkin, std::function<void()> onComplete);
// What stands in for the template of that name; null when it looks as always.
const Template* GetSkinnableAsset(const std::string& assetName);

}

}
