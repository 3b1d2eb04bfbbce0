/*
 * Sets the target active or inactive at creation, and again whenever PlayFabManager reports loaded
 * data.
 */
#include "kit/widgets/FeatureToggle.h"

#include "session/PlayFabManager.h"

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
