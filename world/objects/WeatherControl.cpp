/*
 * Applies season and time of day to the scene: ambient colour, night objects, background sound and
 * the objects that belong to one season or time. Setup reads the stored state once; after that
 * ChangeSeason and ChangeTime update the control, store the new value and pass it to the weather
 * effects with the same duration as the light. Lightning borrows the ambient colour, and ShowTime
 * puts it back, so both go through the same tween and stop it before they set a colour.
 */
#include "world/objects/WeatherControl.h"

#include "kit/audio/AudioManager.h"
#include "platform/Drawing.h"
#include "platform/Engine.h"
#include "platform/EngineRandom.h"
#include "platform/Interface.h"
#include "platform/Scenes.h"
#include "session/BackendSession.h"
#include "session/HouseDeeds.h"
#include "session/Player.h"

namespace ORVO {

Ref<WeatherControl> WeatherControl::Instance;

// Without synced data nothing is read yet, and Setup has to be called later. Its flag makes
// further calls harmless to a change under way.
void WeatherControl::OnStart() {
    if (BackendSession::Synced)
        Setup();
}

void WeatherControl::Setup() {
    if (std::exchange(isSetup, true))
        return;
    currentSeason = Player::Instance.WorldState.CurrentEnvironmentSeason;
    currentTime = Player::Instance.WorldState.CurrentEnvironmentTime;
    ShowTime();
}

const WeatherControlSeasonSettings* WeatherControl::GetSeasonSettings(EnvironmentSeason season) const {
    for (const WeatherControlSeasonSettings& settings : SeasonSettings)
        if (settings.Season == season)
            return &settings;
    return nullptr;
}

static constexpr float Dusk = 3;        // the light changes so slowly, while somebody watches
static constexpr float Clearing = 1.6f; // and the sky

// The old tween is stopped first, or it would go on writing its colour over the new one. The fade
// starts from the colour shown at that moment, so a change halfway through another doesn't jump.
// Night objects and sound switch at once, whatever the duration, and rain goes before the sounds
// of the night.
void WeatherControl::ShowTime(float duration) {
    light.Kill();
    if (const WeatherControlSeasonSettings* settings = GetSeasonSettings(currentSeason)) {
        Color before = AmbientColor(), now = settings->GetAmbientColor(currentTime);
        if (duration > 0)
            light = ValueTo(*this, 0, 1, duration,
                            [before, now](float done) { SetAmbientColor(Mix(before, now, done)); });
        else
            SetAmbientColor(now);
    }
    if (NightObjectsContainer)
        NightObjectsContainer->SetActive(currentTime == EnvironmentTime::Night);
    PlayAir(AudioAsset::Get(currentSeason == EnvironmentSeason::Stormy ? "ambience/rain"
                            : currentTime == EnvironmentTime::Night    ? "ambience/night"
                                                                       : "ambience/day"));
}

void WeatherControl::PlayAir(AudioAsset* sound) {
    // ShowTime runs after each round of lightning too, and the same sound must not start anew
    // then.
    if (sound == air || !AudioManager::Instance)
        return;
    if (air)
        AudioManager::Instance->StopEffect(air);
    air = sound;
    AudioManager::Play(air);
}

void WeatherControl::ChangeSeason(EnvironmentSeason season) {
    if (season == currentSeason)
        return;
    // Has to come before the new fade: it ends in ShowTime without a duration, which would stop
    // that fade and set its final colour at once. Here it clears a flash away, so the fade starts
    // from the old season's plain colour.
    ResetThunder();
    currentSeason = season;
    ShowTime(Clearing);
    Player::Instance.WorldState.CurrentEnvironmentSeason = season;
    HouseDeeds::SaveSeasonAndTime();
    for (WeatherEffect* effect : Scenes::All<WeatherEffect>())
        effect->ChangeSeason(season, Clearing);
}

void WeatherControl::ChangeTime(EnvironmentTime time) {
    if (time == currentTime)
        return;
    currentTime = time;
    ShowTime(Dusk);
    Player::Instance.WorldState.CurrentEnvironmentTime = time;
    HouseDeeds::SaveSeasonAndTime();
    for (WeatherEffect* effect : Scenes::All<WeatherEffect>())
        effect->ChangeTime(time, Dusk);
}

// Leaves currentTime and the stored state alone, so nothing of this is saved.
void WeatherControl::Pose(EnvironmentTime time) {
    if (const WeatherControlSeasonSettings* settings = GetSeasonSettings(currentSeason))
        SetAmbientColor(settings->GetAmbientColor(time));
    for (WeatherEffect* effect : Scenes::All<WeatherEffect>())
        effect->ChangeTime(time);
}

// --- Lightning ---

void WeatherControl::OnUpdate() {
    // A flash ordered by Thunder runs its course in any season.
    if (!customThunder && currentSeason != EnvironmentSeason::Stormy)
        return;
    thunderTimer -= Time::Frame();
    if (thunderTimer >= 0)
        return;
    // Part of a round: each flash lasts 0.05 to 0.15 seconds. A random 0.5 gives strength 0.2 for
    // the light and 0.6 for the overlay.
    if (thunderStage > 0) {
        --thunderStage;
        float strength = EngineRandom::Real(0, 1) * 0.4f;
        Flash(strength, strength + 0.4f);
        thunderTimer = EngineRandom::Real(0.05f, 0.15f);
        return;
    }
    // The round is over, so light and overlay go back, the thunder follows 0.6 to 1.6 seconds
    // later, and the next two or three flashes wait for 3 to 7 seconds.
    ResetThunder();
    if (!std::exchange(customThunder, false)) // a scene has a sound of its own
        After(*this, EngineRandom::Real(0.6f, 1.6f), [] { AudioManager::Play("world/thunder"); });
    thunderTimer = float(3 + EngineRandom::Below(5));
    thunderStage = 2 + EngineRandom::Below(2);
}

void WeatherControl::Flash(float ambient, float overlay) {
    light.Kill();
    const WeatherControlSeasonSettings* settings = GetSeasonSettings(currentSeason);
    // Mixed from the season's own colour and not from the one shown, so flashes in a row don't add
    // up. The overlay stays until ResetThunder.
    SetAmbientColor(Mix(settings ? settings->GetAmbientColor(currentTime) : Color(), ThunderColor, ambient));
    ThunderOverlayImage->Object().SetActive(true);
    ThunderOverlayImage->SetAlpha(overlay);
}

void WeatherControl::ResetThunder() {
    ThunderOverlayImage->Object().SetActive(false);
    ShowTime();
}

// With no stages left, OnUpdate goes straight to ResetThunder when the duration is over.
// customThunder keeps OnUpdate running until then and holds back the usual sound.
void WeatherControl::Thunder(float strength, float duration) {
    Flash(strength, strength);
    thunderStage = 0;
    thunderTimer = duration;
    customThunder = true;
}

// --- What shows only then ---

void WeatherEffect::OnStart() {
    // Reads what the control has set up, hence the start orders: -4 there and -3 here. Without a
    // duration the objects switch at once.
    ChangeSeason(WeatherControl::Instance->GetCurrentSeason());
    ChangeTime(WeatherControl::Instance->GetCurrentTime());
}

template<class Effects, class When>
static void SwitchEffects(const Effects& effects, When now, When Effects::value_type::*when) {
    // First off, then on: an object listed for both summer and winter would otherwise go dark in
    // summer if the winter entry came later.
    for (bool on : {false, true}) // an object may belong to several
        for (const auto& effect : effects)
            if ((effect.*when == now) == on)
                for (const Ref<SceneObject>& object : effect.ActivateObjects)
                    if (object)
                        object->SetActive(on);
}

// What comes fades in, and what goes fades out before it is switched off.
template<class Effects, class When> static void Change(Sequence& fading, Component& owner,
                                                       const Effects& effects, When now,
                                                       When Effects::value_type::*when, float duration) {
    // Brings an earlier fade to its end, so that two don't pull at the same pictures.
    fading.Complete();
    if (duration == 0)
        return SwitchEffects(effects, now, when);
    fading = Sequence(owner);
    std::vector<Ref<SpriteRenderer>> going;
    for (const auto& effect : effects)
        for (const Ref<SceneObject>& object : effect.ActivateObjects) {
            if (!object)
                continue;
            bool comes = effect.*when == now;
            if (comes)
                object->SetActive(true);
            for (SpriteRenderer* picture : object->template GetAllInChildren<SpriteRenderer>(true)) {
                if (comes)
                    picture->SetAlpha(0);
                else
                    going.push_back(picture);
                fading.Insert(0, FadeTo(*picture, comes ? 1 : 0, duration));
            }
        }
    // The list is held by reference, so it has to outlive the fade; here it is a member of the
    // owner. The pictures are held by Ref and tested, as they may be gone by then.
    fading.Call([&effects, now, when, going] {
        SwitchEffects(effects, now, when);
        // Now that they are hidden they get their full alpha back, or a later switch without a
        // fade would show them invisible.
        for (const Ref<SpriteRenderer>& picture : going)
            if (picture)
                picture->SetAlpha(1);
    });
}

// Season and time have a sequence each, so a change of one doesn't cut short the fade of the
// other.
void WeatherEffect::ChangeSeason(EnvironmentSeason season, float duration) {
    Change(clearing, *this, SeasonEffects, season, &SeasonEffect::Season, duration);
}

void WeatherEffect::ChangeTime(EnvironmentTime time, float duration) {
    Change(fading, *this, TimeEffects, time, &TimeEffect::Time, duration);
}

}
