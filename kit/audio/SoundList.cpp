#include "kit/audio/SoundList.h"

#include "base/Error.h"
#include "base/Text.h"
#include "platform/Engine.h"

namespace ORVO {

namespace {

// "0.9" or "0.9..1.1"
MinMaxValue ReadRange(const std::string& text) {
    std::size_t dots = text.find("..");
    if (dots == std::string::npos)
        return {float(ParseReal(text)), float(ParseReal(text)), false};
    return {float(ParseReal(text.substr(0, dots))), float(ParseReal(text.substr(dots + 2))), true};
}

// "board/pop-1..3" are three, and "," stands between others.
std::vector<std::string> ReadClips(const std::string& text) {
    std::vector<std::string> names;
    for (const std::string& name : Split(text, ',')) {
        std::size_t dots = name.find(".."), first = name.rfind('-', dots) + 1;
        if (dots == std::string::npos)
            names.push_back(name);
        else
            for (int i = ParseInt(name.substr(first, dots - first)); i <= ParseInt(name.substr(dots + 2));
                 ++i)
                names.push_back(name.substr(0, first) + ToText(i));
    }
    return names;
}

// One asset a line: its name, then settings such as "clips=match/1,match/2 play=random volume=0.8
// pitch=0.95..1.05 most=4 cooldown=0.04".
std::unique_ptr<AudioAsset> ReadLine(const std::string& line, const std::string& where) {
    auto asset = std::make_unique<AudioAsset>();
    for (const std::string& word : Split(line, ' ')) {
        if (word.empty())
            continue;
        std::size_t equals = word.find('=');
        if (equals == std::string::npos) {
            asset->Name = word;
            continue;
        }
        std::string key = word.substr(0, equals), value = word.substr(equals + 1);
        if (key == "clips") {
            for (const std::string& clip : ReadClips(value))
                if (const AudioClip* found = AudioClips::Find(clip))
                    asset->AudioClips.push_back(found);
                else
                    Log::Error(Format("{0}: there is no sound \"{1}\"", where, clip));
        } else if (key == "play")
            asset->PlayMode = value == "random"  ? AudioAssetPlayMode::Random
                              : value == "loop"  ? AudioAssetPlayMode::ListLoop
                              : value == "climb" ? AudioAssetPlayMode::ListCapped
                                                 : AudioAssetPlayMode::Single;
        else if (key == "times") {
            asset->LoopCount = ParseInt(value);
            asset->LoopMode = asset->LoopCount ? AudioAssetLoopMode::LoopCount : AudioAssetLoopMode::Loop;
        } else if (key == "volume")
            asset->Volume = ReadRange(value);
        else if (key == "pitch")
            asset->Pitch = ReadRange(value);
        else if (key == "spread")
            asset->Spread = ReadRange(value);
        else if (key == "glide") {
            MinMaxValue pitch = ReadRange(value);
            asset->PitchOverTimeCurve = Curve::Linear(pitch.MinValue, pitch.MaxValue);
        } else if (key == "most")
            asset->MaxInstances = ParseInt(value);
        else if (key == "steals")
            asset->Stealing = value == "yes";
        else if (key == "cooldown")
            asset->Cooldown = float(ParseReal(value));
        else if (key == "delay") {
            MinMaxValue delay = ReadRange(value);
            asset->RandomStartDelay = delay.Random;
            asset->RandomStartDelayMin = delay.MinValue;
            asset->RandomStartDelayMax = asset->StartDelay = delay.MaxValue;
        } else if (key == "hush")
            asset->Hush = float(ParseReal(value));
        else if (key == "fadein")
            asset->FadeIn = float(ParseReal(value));
        else if (key == "fadeout")
            asset->FadeOut = float(ParseReal(value));
        else
            throw Error("\"" + key + "\" is no setting of a sound");
    }
    if (asset->PlayMode == AudioAssetPlayMode::ListCapped && !asset->AudioClips.empty())
        asset->AudioClips.insert(asset->AudioClips.begin(), asset->AudioClips[0]); // the cursor moves first
    if (asset->AudioClips.empty())
        if (const AudioClip* clip = AudioClips::Find(asset->Name))
            asset->AudioClips.push_back(clip);
    return asset;
}

}

SoundList ReadSounds(const std::string& text) {
    SoundList sounds;
    int number = 0;
    for (const std::string& line : Split(text, '\n')) {
        const std::string where = Format("sounds/effects.txt:{0}", ++number);
        if (Trim(line).empty() || line[0] == '#')
            continue;
        try {
            auto asset = ReadLine(Trim(line), where);
            sounds[asset->Name] = std::move(asset);
        } catch (const Error& error) {
            Log::Error(Format("{0}: {1}", where, error.what()));
        }
    }
    return sounds;
}

}
