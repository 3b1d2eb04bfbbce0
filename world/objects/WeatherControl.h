#pragma once

#include "platform/Math.h"
#include "platform/SceneObject.h"
#include "platform/Tween.h"
#include "player/WorldState.h"

#include <vector>

namespace ORVO {

class Image;
struct AudioAsset;

struct WeatherControlSeasonSettings {
    EnvironmentSeason Season = EnvironmentSeason::Summer;
    Color AmbientColorDay, AmbientColorNight;

    Color GetAmbientColor(EnvironmentTime time) const {
        return time == EnvironmentTime::Night ? AmbientColorNight : AmbientColorDay;
    }
};

// Season and time of day, as the story has left them: they colour the whole world. In the stormy season there
// is lightning, a few flashes at a time.
class WeatherControl : public Component {
public:
    static Ref<WeatherControl> Instance;

    std::vector<WeatherControlSeasonSettings> SeasonSettings;
    Ref<SceneObject> NightObjectsContainer; // lit windows, lanterns
    Color ThunderColor;
    Ref<Image> ThunderOverlayImage;

    void Setup();
    void ChangeSeason(EnvironmentSeason season);
    void ChangeTime(EnvironmentTime time);
    void Thunder(float strength, float duration); // one flash
    void Pose(EnvironmentTime time);              // all that can be seen of it, at once: for a photograph
    EnvironmentSeason GetCurrentSeason() const { return currentSeason; }
    EnvironmentTime GetCurrentTime() const { return currentTime; }
    const WeatherControlSeasonSettings* GetSeasonSettings(EnvironmentSeason season) const;

protected:
    int CreateOrder() const override { return -1; }
    int StartOrder() const override { return -4; }
    void OnCreate() override { Instance = this; }
    void OnStart() override;
    void OnUpdate() override;
    void OnDestroy() override { PlayAir(nullptr); }

private:
    void ShowTime(float duration = 0);
    void PlayAir(AudioAsset* sound); // birds, crickets or rain
    void Flash(float ambient, float overlay);
    void ResetThunder();

    EnvironmentSeason currentSeason = EnvironmentSeason::Summer;
    EnvironmentTime currentTime = EnvironmentTime::Day;
    bool isSetup = false;
    float thunderTimer = 1;
    Tween light;          // on its way to another time or season
    int thunderStage = 0; // flashes that are left
    bool customThunder = false;
    AudioAsset* air = nullptr;
};

// Shows some objects only in a season, or at a time of day.
class WeatherEffect : public Component {
public:
    struct SeasonEffect {
        EnvironmentSeason Season;
        std::vector<Ref<SceneObject>> ActivateObjects;
    };
    struct TimeEffect {
        EnvironmentTime Time;
        std::vector<Ref<SceneObject>> ActivateObjects;
    };
    std::vector<SeasonEffect> SeasonEffects;
    std::vector<TimeEffect> TimeEffects;

    void ChangeSeason(EnvironmentSeason season, float duration = 0); // clouds and puddles fade
    void ChangeTime(EnvironmentTime time, float duration = 0);       // and lamps and lit windows

protected:
    int StartOrder() const override { return -3; }
    void OnStart() override;

private:
    Sequence clearing, fading;
};

}
