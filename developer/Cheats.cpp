#include "developer/Cheats.h"

#include "base/Text.h"
#include "developer/BoardCheats.h"
#include "developer/CheatTree.h"
#include "kit/SceneChange.h"
#include "kit/currency/CurrencyUI.h"
#include "match3/scene/display/bars/Match3UI.h"
#include "match3/scene/play/Match3Game.h"
#include "platform/Busy.h"
#include "platform/Controls.h"
#include "platform/Engine.h"
#include "platform/Scenes.h"
#include "session/BackendSession.h"
#include "session/Player.h"
#include "world/WorldUI.h"

#include <algorithm>

namespace ORVO {

Ref<Cheats> Cheats::Instance;

namespace {

constexpr float Width = 0.15f; // of a button, to the window's; its height is 0.3 of that

Label& Text(SceneObject& parent, Vec2 corner, Vec2 position, float size, Color colour) {
    auto& label = parent.AddChild<Label>("Text");
    label.Object().Rect()->Hang(corner, corner, position, {1200, size * 1.5f});
    label.Size = size;
    label.Align = corner;
    label.Wraps = false;
    label.SetLook("plain");
    label.Tint = colour;
    return label;
}

template<class Display> void Show(const Ref<Display>& display, bool shown) {
    if (!display)
        return;
    CanvasGroup* present = display->template Get<CanvasGroup>();
    CanvasGroup& group = present ? *present : display->Object().template Add<CanvasGroup>();
    group.Alpha = shown ? 1 : 0;
    group.TakesHits = shown; // or a click would open what nobody sees
}

void ShowDisplays(bool shown) {
    Show(WorldUI::Instance, shown);
    Show(Match3::Match3UI::Instance, shown);
    Show(CurrencyUI::Instance, shown);
}

}

void Cheats::Begin() {
    SceneObject& root = Scenes::AddRoot("Cheats");
    Scenes::Persist(root);
    Building together;
    root.Add<UiRect>();
    Canvas& canvas = root.Add<Canvas>();
    canvas.Layer = Layer::Front;
    canvas.Order = 1; // above the errors
    root.Add<Cheats>();
}

void Cheats::OnCreate() {
    Instance = this;
    frameTimeText = Text(Object(), {0, 0}, {8, 4}, 22, {1, 1, 1, 1});
    levelName = Text(Object(), {0, 0}, {8, 34}, 22, {1, 1, 1, 1}); // clear of the goals
    holders = Text(Object(), {1, 0}, {-8, 4}, 22, {1, 1, 1, 1});
    menu = Object().AddChild("Menu");
    menu->Add<UiRect>().Stretch();
    BackendSession::OnDataSynced.Add(*this, &Cheats::Redraw); // other seasons, perhaps
}

void Cheats::OnUpdate() {
    deltaTime += (Time::UnscaledFrame() - deltaTime) * 0.1f;
    bool many = Input::Touches().size() > 3;
    if ((many && !touched) || Input::WentDown(Key::C))
        OpenOrClose();
    touched = many;
    ListenToKeys();
    GoOnBehindTheDoor();
    if (std::exchange(scene, Scenes::ActiveName()) != scene) {
        if (scene == "Editor") // a test play begins in its own colours
            TileDebugMode = 0;
        if (shown) { // the last scene's list has gone
            NavigationManager::Remove(*this);
            NavigationManager::AddToStack(*this);
        }
        Redraw();
    }
    if (!showsUI)
        ShowDisplays(false); // also those that have come meanwhile
    BoardCheats::KeepBoards();
    BoardCheats::ShowTileColours(TileDebugMode);
    ShowOverlays();
}

void Cheats::ToggleUI() {
    showsUI = !showsUI;
    ShowDisplays(showsUI);
}

void Cheats::ShowOverlays() {
    frameTimeText->SetText(!showsUI ? ""
                                    : Fixed(deltaTime * 1000, 1) + " ms (" +
                                          Fixed(1 / std::max(deltaTime, 0.0001f), 0) + " fps)");
    const Match3::Match3Game* game = Match3::Match3Game::Instance.Get();
    levelName->SetText(showsUI && game && game->Level ? game->Board().Settings->Id : "");
    holders->SetText(shown ? Join(BusyCounter::AllHolders(), "\n") : "");
}

// --- The menu ---

// While it is there, a press is meant for it and not for a lesson below that waits for one.
void Cheats::Show(bool show) {
    shown = show;
    if (shown)
        NavigationManager::AddToStack(*this);
    else
        NavigationManager::Remove(*this);
    Redraw();
}

void Cheats::OpenOrClose() { Show(!shown); }

void Cheats::Close() {
    opened.clear();
    Show(false);
}

void Cheats::Redraw() {
    for (SceneObject* old : std::vector(menu->Children()))
        old->Destroy();
    if (!shown)
        return;
    Building together;
    std::vector<Cheat> column = MakeCheats();
    std::erase_if(column, [](const Cheat& cheat) {
        return cheat.SceneName && cheat.SceneName != Scenes::ActiveName();
    });
    int rows = DrawColumn(column, 0);
    DrawButton("Close", 0, rows, false, [this] { Close(); });
    for (std::size_t i = 0; i < opened.size(); ++i) {
        auto branch = std::find_if(column.begin(), column.end(),
                                   [&](const Cheat& cheat) { return cheat.Label == opened[i]; });
        if (branch == column.end()) // it belongs to another scene
            return opened.resize(i);
        column = std::vector(branch->Children);
        DrawColumn(column, int(i) + 1);
    }
}

int Cheats::DrawColumn(const std::vector<Cheat>& cheats, int column) {
    int row = 0;
    for (const Cheat& cheat : cheats) {
        bool isOpen = column < int(opened.size()) && opened[std::size_t(column)] == cheat.Label;
        DrawButton(cheat.Label, column, row++, isOpen, [this, cheat, column] { Press(cheat, column); });
    }
    return row;
}

void Cheats::Press(const Cheat& cheat, int column) {
    if (cheat.Children.empty()) {
        if (cheat.Action)
            cheat.Action();
        return;
    }
    opened.resize(std::size_t(column));
    opened.push_back(cheat.Label);
    Redraw();
}

void Cheats::DrawButton(const std::string& label, int column, int row, bool isOpen,
                        std::function<void()> press) {
    float width = Object().Rect()->Size().X * Width, height = width * 0.3f;
    SceneObject& object = menu->AddChild(label);
    object.Add<UiRect>().Hang({0, 1}, {0, 1}, {width * float(column), -height * float(row)},
                              {width - 2, height - 2});
    object.Add<Image>().Tint = isOpen ? Color{0, 0.55f, 0.55f, 0.95f} : Color{0.13f, 0.15f, 0.2f, 0.92f};
    auto& button = object.Add<Button>();
    button.Squeezes = false;
    button.Clicked.Add(*this, std::move(press));
    auto& text = object.AddChild<Label>("Label");
    text.Object().Rect()->Stretch(8, 0, 8, 0);
    text.Size = 34;
    text.Shrinks = true;
    text.Wraps = false;
    text.SetLook("plain");
    text.Tint = {1, 1, 1, 1};
    text.SetText(label);
}

// --- Keys ---

void Cheats::ListenToKeys() {
    using namespace Match3;
    auto pressed = [](Key key, int offset = 0) { return Input::WentDown(Key(int(key) + offset)); };
    for (int mode = 0; mode <= 4 && scene != "Editor"; ++mode)
        if (pressed(Key::Digit0, mode))
            TileDebugMode = mode;
    if (pressed(Key::Plus))
        Time::SetScale(Time::Scale() + 0.1f);
    if (pressed(Key::Minus))
        Time::SetScale(Time::Scale() - 0.1f);
    for (int strength = 1; strength <= 4; ++strength)
        if (pressed(Key::F1, strength - 1))
            BoardCheats::PlaceUnderPointer({BlockType::Booster, false, 0, strength});
    if (pressed(Key::F5))
        BoardCheats::PlaceUnderPointer({BlockType::ColorBooster, false, 0});
    for (int color = 0; color <= int(BlockColor::Brown); ++color)
        if (pressed(Key::F6, color))
            BoardCheats::PlaceUnderPointer({BlockType::ColorBlock, true, 0, BlockColor(color)});
    if (pressed(Key::R))
        BoardCheats::PlayAgain();
    if (pressed(Key::N))
        BoardCheats::OneMove();
    if (pressed(Key::B))
        BoardCheats::MakeBestMoveHint();
    for (int step : {1, -1})
        if (pressed(step > 0 ? Key::PageUp : Key::PageDown)) {
            Player::Instance.SetCurrentLevel(std::max(0, Player::Instance.CurrentLevel + step));
            BackendSession::LoadNextLevelInformation(); // for the next try's dialog
            SceneChange::Instance->LoadScene("Match3", true);
        }
    for (int step : {1, -1})
        if (pressed(step > 0 ? Key::Up : Key::Down))
            BoardCheats::PlayAgainWithSeed(step);
    if (pressed(Key::Z))
        BoardCheats::GoToPreviousGridState(0);
    if (pressed(Key::S))
        BoardCheats::Shuffle();
}

}
