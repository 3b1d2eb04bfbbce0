/*
 * Switches an object on or off by a feature toggle, at creation and again whenever OnDataLoaded
 * fires.
 */
#include "app/backend/FeatureToggle.h"

#include "app/backend/PlayFabManager.h"

namespace ORVO {

void FeatureToggle::OnCreate() {
    PlayFabManager::OnDataLoaded.Add(*this, &FeatureToggle::ApplyToggle);
    ApplyToggle();
}

void FeatureToggle::ApplyToggle() {
    if (TargetObject)
        TargetObject->SetActive(PlayFabManager::GetFeatureToggle(ToggleKey));
}

}
