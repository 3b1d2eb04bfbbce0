/*
 * Fans three buttons out of a toggle button and folds them up again, and carries out their clicks.
 * OnStart notes where Build placed the three and hides them; OpenButtons moves them from the
 * toggle to these places, and CloseButtons moves them back and then hides them. The flag opened
 * changes at once, ahead of the movement, so the steps that come later go by it. Sound and music
 * write straight into the player's settings and save them.
 */
#include "match3/scene/display/bars/MenuButtons.h"

#include "kit/Kit.h"
#include "kit/audio/AudioManager.h"
#include "match3/scene/display/bars/DifficultyLook.h"
#include "match3/scene/display/bars/Match3UI.h"
#include "match3/scene/display/lessons/Match3Tutorials.h"
#include "match3/scene/play/LevelVisit.h"
#include "match3/scene/play/Match3Game.h"
#include "match3/scene/play/Tools.h"
#include "session/Match3GameData.h"
#include "session/Player.h"

namespace ORVO::Match3 {

MenuButtons& MenuButtons::Build(SceneObject& canvas) {
    SceneObject& root = UI::Area(canvas, "MenuButtons", UI::BottomRight(0, 0), {280, 280});
    auto& menu = root.Add<MenuButtons>();
    auto button = [&](const char* icon, Vec2 place, void (MenuButtons::*click)()) {
        UI::KitButton& made = UI::PictureButton(root, "hud/menu", place);
        // The click handlers play their own sounds.
        made.Sound = "";
        UI::Picture(made.Object(), icon, {0, 4}, {68, 68});
        made.Clicked.Add(menu, click);
        return Ref<UI::KitButton>(made);
    };
    auto crossedOut = [](UI::KitButton& made) {
        Image& mark = UI::Picture(made.Object(), "icon/off", {0, 4}, {84, 84});
        return Ref<Image>(mark);
    };
    // The toggle lies at (66, -66), sound at the same height, music in the same column and exit
    // diagonally across.
    constexpr float near = 66, far = -68; // from the middle of the four
    menu.SoundButton = button("icon/sound", {far, -near}, &MenuButtons::OnSoundClick);
    menu.MusicButton = button("icon/music", {near, -far}, &MenuButtons::OnMusicClick);
    menu.ExitButton = button("icon/exit", {far, -far}, &MenuButtons::OnExitClick);
    menu.ToggleButton = button("icon/settings", {near, -near}, &MenuButtons::OnToggleClick);
    menu.SoundToggleSprite = crossedOut(*menu.SoundButton);
    menu.MusicToggleSprite = crossedOut(*menu.MusicButton);
    return menu;
}

// The order matches openPositions, which is filled and read by the same index.
std::array<SceneObject*, 3> MenuButtons::Fan() const {
    return {&SoundButton->Object(), &MusicButton->Object(), &ExitButton->Object()};
}

void MenuButtons::OnStart() {
    for (std::size_t i = 0; i < openPositions.size(); ++i)
        openPositions[i] = Fan()[i]->LocalPosition();
    DeactivateButtons();
    SoundToggleSprite->Object().SetActive(!Player::GetSettings().SoundOn);
    MusicToggleSprite->Object().SetActive(!Player::GetSettings().MusicOn);
}

void MenuButtons::SetSkin(LevelDifficulty difficulty) {
    for (const Ref<UI::KitButton>& button : {ToggleButton, SoundButton, MusicButton, ExitButton})
        button->Get<Image>()->Picture = Sprites::Get(InLook("hud/menu", difficulty));
}

bool MenuButtons::InputIsLocked() const { return Match3Tutorials::Instance->ShowingTutorial(); }

void MenuButtons::DeactivateButtons() {
    // CloseButtons calls this half a second later. If the menu was opened again in the meantime,
    // the buttons must stay.
    if (!opened)
        for (SceneObject* button : Fan())
            button->SetActive(false);
}

void MenuButtons::OnToggleClick() {
    // A selected tool prevents opening, but an open menu can still be closed.
    if (InputIsLocked() || (!opened && Match3Game::Instance->Tools->SelectedPowerup != Tools::None))
        return;
    opened ? CloseButtons() : OpenButtons();
    AudioManager::Play("ui/click");
}

void MenuButtons::OpenButtons() {
    // Yields the old value while setting the new one, so a second call doesn't throw the buttons
    // back to the start.
    if (std::exchange(opened, true))
        return;
    for (std::size_t i = 0; i < openPositions.size(); ++i) {
        SceneObject& button = *Fan()[i];
        button.SetActive(true);
        button.SetLocalPosition(ToggleButton->Object().LocalPosition());
        button.SetLocalScale(0.5f);
        MoveLocalTo(button, openPositions[i], 0.5).With(Ease::OutBack);
        ScaleTo(button, 1, 0.5).With(Ease::InOutSine);
    }
}

void MenuButtons::CloseButtons() {
    // Taking up a tool calls this whether or not the menu is open, so a closed one is left as it
    // is.
    if (!std::exchange(opened, false))
        return;
    // The joined movements run together for half a second; the call comes after them, so the
    // buttons don't vanish on the way.
    Sequence fold(*this);
    for (SceneObject* button : Fan()) {
        fold.Join(MoveLocalTo(*button, ToggleButton->Object().LocalPosition(), 0.5).With(Ease::InOutSine));
        fold.Join(ScaleTo(*button, 0.5f, 0.5).With(Ease::InOutSine));
    }
    fold.Call([this] { DeactivateButtons(); });
}

void MenuButtons::OnSoundClick() {
    if (InputIsLocked())
        return;
    // A reference into the settings: flipping it changes the setting itself, which SaveLocalData
    // then keeps.
    bool& on = Player::GetSettings().SoundOn;
    on = !on;
    // Switching off makes no sound here, whereas OnMusicClick plays one either way.
    if (on)
        AudioManager::Play("ui/on");
    SoundToggleSprite->Object().SetActive(!on);
    if (AudioManager::Instance)
        AudioManager::Instance->MuteEffects(!on);
    Player::SaveLocalData();
}

void MenuButtons::OnMusicClick() {
    if (InputIsLocked())
        return;
    bool& on = Player::GetSettings().MusicOn;
    on = !on;
    MusicToggleSprite->Object().SetActive(!on);
    // Without an audio manager the setting is still changed and saved.
    if (AudioManager::Instance)
        AudioManager::Instance->MuteMusic(!on);
    Player::SaveLocalData();
    AudioManager::Play(on ? "ui/on" : "ui/off");
}

void MenuButtons::OnExitClick() {
    if (InputIsLocked())
        return;
    // Before the first move and the first tool the level ends without a question; after either,
    // AskToLeave comes first.
    if (Match3GameData::Stats->MovesMade == 0 && !Match3GameData::Stats->HasUsedTools())
        return Match3Game::Instance->Visit->EndLevel();
    Match3UI::Instance->AskToLeave();
}

}
