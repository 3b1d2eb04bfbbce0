/*
 * Switches each target object on or off by its feature toggle, when created and again for all on
 * `ForceApply`; without a target nothing happens.
 */
#include "session/FeatureToggle.h"

#include "platform/Scenes.h"
#include "session/BackendSession.h"

namespace ORVO {

void FeatureToggle::ApplyToggle() {
    if (TargetObject)
        TargetObject->SetActive(BackendSession::GetFeatureToggle(ToggleKey));
}

void FeatureToggle::ForceApply() {
    for (FeatureToggle* toggle : Scenes::All<FeatureToggle>())
        toggle->ApplyToggle();
}

}
