#pragma once

#include "platform/Localisation.h"
#include "platform/SceneObject.h"

namespace ORVO {

// Starts everything up: the player's profile, the canvases that outlive every scene, the services outside. It
// also knows what texts may ask for, such as the player's name.
class Startup : public Component, public ParameterSource {
public:
    static Ref<Startup> Instance;

    // Every scene calls this first; only the first call does anything. `coreOnly` leaves the canvases and the
    // services outside to the start screen, which shows how far they are.
    static void Initialize(bool coreOnly);
    void InitializeCore();
    void InitializeGame();
    void InitializeRemoteSDKs();
    void InitializeAttribution(); // only once the player has accepted the privacy policy

    std::optional<std::string> GetParameterValue(const std::string& name) override;

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    bool coreInitialized = false;
    bool gameInitialized = false;
};

// For scenes that may be the first: it comes before everything else in them.
class StartsGame : public Component {
protected:
    int CreateOrder() const override { return -10; }
    void OnCreate() override { Startup::Initialize(false); }
};

}
