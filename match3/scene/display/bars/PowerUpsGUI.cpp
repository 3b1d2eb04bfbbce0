/*
 * Lines up the three tool buttons beside the board and passes calls on to them, and runs the
 * button that sells a shuffle. A tool's id is also its index in Buttons, so Build's order has to
 * match the ids. The shuffle button stays hidden until SetActive gives it a price, and asks the
 * game's Tools each frame whether it can be used.
 */
#include "match3/scene/display/bars/PowerUpsGUI.h"

#include "kit/Kit.h"
#include "kit/StringUtils.h"
#include "match3/scene/display/bars/Match3UIPowerUp.h"
#include "match3/scene/play/Match3Game.h"
#include "match3/scene/play/Tools.h"

namespace ORVO::Match3 {

PowerUpsGUI& PowerUpsGUI::Build(SceneObject& bar) {
    auto& gui = UI::Fill(bar, "PowerUpsGUI").Add<PowerUpsGUI>();
    // The buttons hang at 100, 276 and 452 from the top.
    for (int i = 0; i < 3; ++i)
        gui.Buttons[std::size_t(i)] =
            Match3UIPowerUp::Build(gui.Object(), UI::TopRight(34, 100 + 176 * float(i)), i);
    return gui;
}

void PowerUpsGUI::SetSkin(LevelDifficulty difficulty) {
    for (const Ref<Match3UIPowerUp>& button : Buttons)
        button->SetSkin(difficulty);
}

void PowerUpsGUI::UpdatePowerUpCounts(int powerup) {
    // All is -1 and has to be sorted out before the cast, which would make it a huge index that
    // at() rejects with an exception. A single tool counts up and is then taken up; All only
    // refreshes the numbers.
    if (powerup != All)
        return Buttons.at(std::size_t(powerup))->AnimateCount();
    for (const Ref<Match3UIPowerUp>& button : Buttons)
        button->UpdateCountText();
}

void PowerUpsGUI::ShowShearsHint(bool show) { Buttons[0]->ShowHint(show); }
// Needs the id of one tool; All isn't handled here and would make at() throw.
void PowerUpsGUI::HideFreeBanner(int powerup) { Buttons.at(std::size_t(powerup))->HideFreeBanner(); }

// --- Shuffles ---

ShuffleSkillButton& ShuffleSkillButton::Build(SceneObject& bar) {
    UI::KitButton& face = UI::PictureButton(bar, "hud/tool", UI::TopRight(49, 638), {170, 170});
    SceneObject& object = face.Object();
    object.Name = "ShuffleSkillButton";
    auto& shuffle = object.Add<ShuffleSkillButton>();
    shuffle.Button = face;
    face.Clicked.Add(shuffle, [] { Match3Game::Instance->Tools->UseShuffleCatalogItem(); });
    UI::Picture(object, "icon/shuffle", {0, 8}, {92, 92});

    // Price and free label share one place; SetActive shows one of them.
    SceneObject& paid = UI::Area(object, "Paid", {0, -66}, {150, 50});
    UI::Picture(paid, "icon/coin", {-44, 0}, {52, 52});
    shuffle.PriceText = UI::BrightText(paid, "", {22, 0}, {100, 46}, 38);
    shuffle.PaidObject = paid;
    SceneObject& free = UI::Area(object, "Free", {0, -66}, {150, 50});
    UI::BrightText(free, "POWER_UPS/FREE", {0, 0}, {150, 46}, 38);
    shuffle.FreeObject = free;
    object.SetActive(false);
    return shuffle;
}

// Shows the button and sets its price: 50 shows the coin and the number, 0 or less the free label.
// The number is written in both cases, but it belongs to the paid part and is hidden along with
// it.
void ShuffleSkillButton::SetActive(int price) {
    Price = price;
    Object().SetActive(true);
    PaidObject->SetActive(price > 0);
    FreeObject->SetActive(price <= 0);
    PriceText->SetText(StringUtils::GetNumberString(price));
}

void ShuffleSkillButton::SetInActive() { Object().SetActive(false); }

void ShuffleSkillButton::OnUpdate() { Button->Interactable = Match3Game::Instance->Tools->CanShuffle(); }

}
