#include "match3/scene/display/lessons/PowerUpTutorial.h"

#include "base/Text.h"
#include "kit/Kit.h"
#include "platform/Interface.h"
#include "platform/Label.h"
#include "platform/Localisation.h"

#include <array>

namespace ORVO::Match3 {

PowerUpTutorial& PowerUpTutorial::Build(SceneObject& layer) {
    SceneObject& card = UI::Area(layer, "PowerUpTutorial", UI::BottomLeft(4, 8), {262, 236});
    card.Add<CanvasGroup>().Alpha = 0;
    auto& tutorial = card.Add<PowerUpTutorial>();
    Image& face = card.Add<Image>();
    face.Picture = Sprites::Get("ui/card");
    face.Shape = Image::Mode::Sliced;
    face.TakesHits = false;
    tutorial.Title = UI::Text(card, "", UI::Top(0, 16), {230, 54}, 42).Object().Add<Localiser>();
    tutorial.Description = UI::Text(card, "", UI::Top(0, 70), {226, 140}, 34).Object().Add<Localiser>();
    card.SetActive(false);
    return tutorial;
}

void PowerUpTutorial::SetSelectedPowerUp(int powerup) {
    const char* name = std::array{"SHEARS", "RAKE", "GLOVE"}.at(std::size_t(powerup));
    Title->SetTerm(Format("POWER_UPS/{0}/TITLE", name));
    Description->SetTerm(Format("POWER_UPS/{0}/DESC", name));
}

Tween PowerUpTutorial::Fade(float alpha, double seconds) {
    return FadeTo(*Get<CanvasGroup>(), alpha, seconds);
}

}
