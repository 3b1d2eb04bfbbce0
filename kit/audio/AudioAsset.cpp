#include "kit/audio/AudioAsset.h"

#include "kit/audio/SoundList.h"
#include "platform/EngineRandom.h"
#include "platform/Files.h"

#include <algorithm>

namespace ORVO {

float MinMaxValue::Value() const { return Random ? EngineRandom::Real(MinValue, MaxValue) : MaxValue; }

const AudioClip* AudioAsset::GetAudioClip() {
    int count = int(AudioClips.size());
    if (count == 0)
        return nullptr;
    switch (PlayMode) {
    case AudioAssetPlayMode::Single: return AudioClips[0];
    case AudioAssetPlayMode::ListLoop: clipPointer = (clipPointer + 1) % count; break;
    case AudioAssetPlayMode::ListCapped: clipPointer = std::min(clipPointer + 1, count - 1); break;
    case AudioAssetPlayMode::Random: return EngineRandom::Pick(AudioClips);
    }
    return AudioClips[clipPointer];
}

float AudioAsset::GetStartDelay() const {
    return RandomStartDelay ? EngineRandom::Real(RandomStartDelayMin, RandomStartDelayMax) : StartDelay;
}

AudioAsset* AudioAsset::Get(std::string_view name) {
    constexpr const char* list = "sounds/effects.txt";
    static SoundList assets = ReadSounds(Assets::Exists(list) ? Assets::Read(list) : "");
    auto found = assets.find(name);
    if (found == assets.end()) {
        std::unique_ptr<AudioAsset> asset;
        if (const AudioClip* clip = AudioClips::Find(name)) {
            asset = std::make_unique<AudioAsset>();
            asset->Name = name;
            asset->AudioClips = {clip};
        }
        found = assets.emplace(name, std::move(asset)).first;
    }
    return found->second.get();
}

}
