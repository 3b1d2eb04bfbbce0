#pragma once

#include "kit/audio/AudioPlayer.h"

#include <map>
#include <string>
#include <vector>

namespace ORVO {

// All sound of the game goes through the one manager that the first scene brings: two music sources
// that fade into each other, and a pool of players for everything else.
class AudioManager : public Component {
public:
    static Ref<AudioManager> Instance;

    Ref<AudioSource> MusicAudioSource1, MusicAudioSource2, EffectsAudioSource;
    const AudioClip* MainGameMusic = nullptr;
    const AudioClip* Match3EndSequence = nullptr;

    void MuteEffects(bool muted);
    void MuteMusic(bool muted);

    // The house's, or that of a feature. Like the music of levels, it goes on where it was left.
    void PlayThemeMusic(float crossFadeTime);
    void PlayLevelMusic(std::string_view piece);
    void CrossFadeMusic(const AudioClip* clip, float crossFadeTime, float volume, float from = 0);

    AudioPlayer* PlayEffect(AudioAsset* asset); // none when it is refused
    void PlayEffect(const AudioClip* clip);
    // Refused within `cooldown` real seconds of the last one with that tag.
    bool PlayEffect(const AudioClip* clip, const std::string& tag, float cooldown);
    void StopEffect(const AudioAsset* asset);
    int GetEffectInstanceCount(const AudioAsset* asset) const;
    AudioPlayer* GetOldestInstance(const AudioAsset* asset) const;
    AudioPlayer& GetUnusedAudioPlayer();

    // The object that a scene brings; of several the first stays.
    static void Build();
    // Play a sound, if there is a manager and such a sound.
    static AudioPlayer* Play(std::string_view sound);
    static AudioPlayer* Play(AudioAsset* sound);
    // One that climbs begins at the bottom again.
    static void Rewind(std::string_view sound);

protected:
    void OnCreate() override;
    void OnStart() override;
    void OnUpdate() override;

private:
    std::map<std::string, double> cooldownTags;
    Ref<AudioListener> audioListener;
    int currentMusicSource = 1;
    float musicVolume = 1;
    float hush = 0;                           // dB
    std::map<const AudioClip*, float> leftAt; // seconds into each piece
    Sequence fade;
    std::vector<Ref<AudioPlayer>> audioPlayers;
};

}
