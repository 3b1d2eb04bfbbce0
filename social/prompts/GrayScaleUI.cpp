/*
 * Turns the pictures and words below its object grey and can switch off particle systems, each by
 * its own flag.
 */
#include "social/prompts/GrayScaleUI.h"

#include "platform/Interface.h"
#include "platform/Label.h"

namespace ORVO {

void GrayScaleUI::SetGrayScale() {
    // Only what is there at the time of the call is reached; children added later keep their
    // colours.
    if (Pictures)
        for (Image* picture : Object().GetAllInChildren<Image>())
            picture->UseLook(Material::Look::Grey);
    if (Texts)
        for (Label* text : Object().GetAllInChildren<Label>()) {
            text->UseLook(Material::Look::Grey); // dark words stay dark, or nobody could read them
            text->BottomTint.reset();
        }
    if (DisableParticleSystems)
        for (ParticleSystem* particles : Object().GetAllInChildren<ParticleSystem>())
            particles->Object().SetActive(false);
}

}
