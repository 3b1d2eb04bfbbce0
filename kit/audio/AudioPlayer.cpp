#include "kit/audio/AudioPlayer.h"

#include "platform/Engine.h"

#include <algorithm>

namespace ORVO {

AudioSource& AudioPlayer::Source() const { return *Get<AudioSource>(); }

void AudioPlayer::OnStart() {
    if (AudioAsset)
        Play(AudioAsset);
}

void AudioPlayer::Play(ORVO::AudioAsset* asset) {
    double now = Time::Game();
    if (!asset)
        return;
    bool known = asset->LastPlayTime >= 0 && asset->LastPlayTime <= now; // else from before the clock's start
    if (known && asset->Cooldown > 0 && asset->LastPlayTime > now - asset->Cooldown)
        return;
    Stop();
    playing = asset;
    ++asset->ActiveInstances;
    asset->LastPlayTime = startTime = now;
    loopCount = 0;
    Source().Loops = asset->LoopMode == AudioAssetLoopMode::Loop;
    StartPass();
    if (asset->FadeIn > 0) {
        Source().Volume = 0;
        Sequence fade(*this);
        fade.Pause(startDelay).Append(VolumeTo(Source(), asset->Volume.Value(), asset->FadeIn));
        fadeIn = fade;
    }
}

void AudioPlayer::StartPass() {
    startTime = Time::Game();
    startDelay = playing->GetStartDelay();
    if (startDelay > 0)
        delay = After(*this, startDelay, [this] { PlayPass(); });
    else
        PlayPass();
}

void AudioPlayer::PlayPass() {
    AudioSource& source = Source();
    source.Clip = playing->GetAudioClip();
    if (loopCount > 0 || playing->FadeIn <= 0)
        source.Volume = playing->Volume.Value();
    source.Pitch = playing->Pitch.Value();
    source.Spread = playing->Spread.Value();
    ++loopCount;
    source.Play();

    bool last = playing->LoopMode == AudioAssetLoopMode::Once ||
                (playing->LoopMode == AudioAssetLoopMode::LoopCount && loopCount == playing->LoopCount);
    if (playing->FadeOut > 0 && last && source.Clip) {
        float length = source.Clip->Length;
        Sequence fade(*this);
        fade.Pause(std::max(0.f, length - playing->FadeOut))
            .Append(VolumeTo(source, 0, std::min(playing->FadeOut, length)));
        fadeOut = fade;
    }
}

void AudioPlayer::DoPitchOverTime(float time) {
    if (!playing || playing->PitchOverTimeCurve.Keys.empty())
        return;
    auto follow = [this](float part) { Source().Pitch = playing->PitchOverTimeCurve.At(part); };
    follow(0);
    glide = ValueTo(*this, 0, 1, time, follow).With(Ease::Linear);
}

void AudioPlayer::OnUpdate() {
    if (!playing || Time::Game() < startTime + startDelay || delay.Running() || Source().IsPlaying())
        return;
    if (playing->LoopMode == AudioAssetLoopMode::LoopCount && loopCount != playing->LoopCount)
        StartPass();
    else
        Stop();
}

void AudioPlayer::Stop() {
    if (!playing)
        return;
    // What is left of the former sound must not reach into the next one.
    delay.Kill();
    fadeIn.Kill();
    fadeOut.Kill();
    glide.Kill();
    if (AudioSource* source = Get<AudioSource>())
        source->Stop();
    --playing->ActiveInstances;
    playing = nullptr;
}

}
