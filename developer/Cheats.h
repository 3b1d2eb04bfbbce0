#pragma once

#include "kit/dialogs/NavigationManager.h"
#include "platform/SceneObject.h"

#include <functional>
#include <string>
#include <vector>

namespace ORVO {

class CanvasGroup;
class Label;

// An entry of the developers' menu: it does something, or opens a column of further ones.
struct Cheat {
    std::string Label;
    std::function<void()> Action;
    std::vector<Cheat> Children;
    const char* SceneName = nullptr; // the only scene in which it is shown
};

// The developers' and testers' menu over the running game: key C, or four fingers at once. What it changes of
// the player lasts until the next login; the backend hears only of what any player could have done. Some keys
// do the same at once (`ListenToKeys`).
class Cheats : public Component, public INavigationHandler {
public:
    static Ref<Cheats> Instance;
    static void Begin(); // from then on it is there in every scene

    int TileDebugMode = 0; // what the colours of the board's cells tell (BoardCheats.h)

    void OpenOrClose();
    void Close(); // it begins anew when it is opened again
    void GoBack() override { Close(); }
    void Redraw(); // something has changed that it shows
    void ToggleUI();

protected:
    void OnCreate() override;
    void OnUpdate() override;

private:
    int DrawColumn(const std::vector<Cheat>& cheats, int column);
    void DrawButton(const std::string& label, int column, int row, bool isOpen, std::function<void()> press);
    void Press(const Cheat& cheat, int column);
    void ListenToKeys();
    void Show(bool show);
    void ShowOverlays();

    Ref<SceneObject> menu;
    Ref<Label> frameTimeText, levelName;
    Ref<Label> holders; // who keeps something busy, locked or hidden: for when the game doesn't go on
    std::vector<std::string> opened; // the labels of the way that is open, column by column
    std::string scene;
    bool shown = false, touched = false, showsUI = true;
    float deltaTime = 0; // smoothed
};

}
