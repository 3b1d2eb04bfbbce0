#include "tests/seen/Ears.h"

#include "base/Text.h"
#include "kit/audio/AudioPlayer.h"
#include "platform/Files.h"
#include "platform/sound/SoundMixer.h"
#include "tests/Screen.h"

#include <utility>

using namespace ORVO;

static std::vector<AudioAsset*> sounds; // all, once something has been heard

Ears::Ears() {
    SoundMixer::Get().Heard.Add(*this, [this](const AudioSource& source, const AudioClip& clip) {
        if (sounds.empty())
            for (const std::string& line : Split(Assets::TryRead("sounds/effects.txt"), '\n'))
                if (AudioAsset* each = AudioAsset::Get(line.substr(0, line.find(' '))))
                    sounds.push_back(each);
        const AudioPlayer* player = source.Get<AudioPlayer>();
        const AudioAsset* sound = player ? player->PlayingAudioAsset() : nullptr;
        const std::string& name = sound ? sound->Name : clip.Name;
        if (!name.starts_with("ambience/") && source.HeardWithin <= 0)
            heard.push_back({name, &clip, Ref(source)});
    });
}

std::vector<Ears::Sound> Ears::Listen() { return std::exchange(heard, {}); }

void ORVO::ForgetSounds() {
    for (AudioAsset* sound : sounds) {
        sound->LastPlayTime = -1;
        sound->ResetList();
    }
}
