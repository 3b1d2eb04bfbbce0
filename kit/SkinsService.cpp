#include "kit/SkinsService.h"

#include "base/Json.h"
#include "platform/Scenes.h"
#include "platform/Signal.h"
#include "platform/services/RemoteContent.h"

namespace ORVO {

namespace {

OrderedMap<std::string, std::string> replacements; // of the skin in use

}

void SkinsService::Init(Ref<const Tracked> owner, std::string activeSkin, std::function<void()> onComplete) {
    replacements = {};
    RemoteContent::Get().Load(owner, SkinsConfig::Address, [=](const std::string& text) {
        Guarded("skins", [&] {
            auto config = text.empty() ? SkinsConfig() : FromJson<SkinsConfig>(Json::ParseOrThrow(text));
            for (const SkinGroup& skin : config.Skins)
                for (const SkinReference& each : skin.SkinReferencesList)
                    if (skin.SkinId == activeSkin && !replacements.Find(each.BasePrefab))
                        replacements[each.BasePrefab] = each.ReplaceablePrefab;
        });
        RemoteContent::Get().Release(SkinsConfig::Address);
        onComplete();
    });
}

const Template* SkinsService::GetSkinnableAsset(const std::string& assetName) {
    const std::string* name = replacements.Find(assetName);
    const Template* asset = name ? Template::Find(*name) : nullptr;
    return asset && asset->Prototype().GetInChildren<SkinnableAsset>() ? asset : nullptr;
}

}
