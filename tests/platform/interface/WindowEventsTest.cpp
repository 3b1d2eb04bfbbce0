#include "tests/platform/RealWindow.h"
#include "tests/platform/interface/InterfaceTest.h"

#include "platform/Files.h"
#include "platform/drawing/Window.h"

// The graphics driver has leaks of its own.
extern "C" const char* __asan_default_options() { return "detect_leaks=0"; }

namespace ORVO {

static SDL_Event Mouse(Uint32 type, int x, int y) {
    SDL_Event event = {};
    event.type = type;
    if (type == SDL_MOUSEMOTION) {
        event.motion.x = x;
        event.motion.y = y;
    } else {
        event.button.button = SDL_BUTTON_LEFT;
        event.button.x = x;
        event.button.y = y;
    }
    return event;
}

// What a window says reaches the game as what a test says does.
TEST_F(RealWindow, TellsTheGame) {
    UiRect& sheet = *Scenes::AddRoot<Canvas>("Canvas").Object().Rect();
    int reshaped = 0;
    WindowReshaped().Add(sheet, [&] { ++reshaped; });
    Engine::Frame();
    EXPECT_EQ(sheet.Size(), (Vec2{1920, 1080}));
    SDL_SetWindowSize(Shown, 1600, 720);
    Engine::Frame();
    EXPECT_EQ(reshaped, 1);
    EXPECT_EQ(sheet.Size(), (Vec2{2400, 1080}));
    SDL_SetWindowSize(Shown, 1280, 720);

    Push(Mouse(SDL_MOUSEBUTTONDOWN, 100, 20));
    Push(Mouse(SDL_MOUSEMOTION, 120, 20));
    Engine::Frame();
    EXPECT_TRUE(Input::Held());
    EXPECT_EQ(Input::PointerPosition(), (Vec2{120, 700})) << "counted from the bottom";
    Push(Mouse(SDL_MOUSEBUTTONUP, 120, 20));
    SDL_Event finger = {};
    finger.type = SDL_FINGERDOWN;
    finger.tfinger.fingerId = 77;
    finger.tfinger.x = finger.tfinger.y = 0.5f;
    Push(finger);
    Engine::Frame();
    ASSERT_EQ(Input::Touches().size(), 1u);
    EXPECT_EQ(Input::Touches()[0].Finger, 1);
    EXPECT_EQ(Input::Touches()[0].Position, (Vec2{640, 360}));

    SceneObject& object = Scenes::AddRoot<UiRect>("Field").Object();
    TextField& field = object.Add<TextField>();
    field.Focus();
    SDL_Event text = {};
    text.type = SDL_TEXTINPUT;
    std::strcpy(text.text.text, "Ö!");
    Push(text);
    SDL_Event key = {};
    key.type = SDL_KEYDOWN;
    key.key.keysym.sym = SDLK_BACKSPACE;
    Push(key);
    Engine::Frame();
    EXPECT_EQ(field.Text(), "Ö");
    SDL_Event composing = {};
    composing.type = SDL_TEXTEDITING;
    std::strcpy(composing.edit.text, "か");
    field.Shown = object.AddChild<Label>("Words");
    Push(composing);
    Engine::Frame();
    EXPECT_EQ(field.Shown->Text(), "Öか") << "it is still being put together";
    EXPECT_EQ(field.Text(), "Ö");
    field.Unfocus();
    for (auto [code, meant] : {std::pair{SDLK_b, ORVO::Key::B},
                               {SDLK_7, ORVO::Key::Digit7},
                               {SDLK_F3, ORVO::Key::F3},
                               {SDLK_AC_BACK, ORVO::Key::Escape}}) {
        key.key.keysym.sym = code;
        Push(key);
        bool isDown = false;
        After(field, 0, [&] { isDown = Input::WentDown(meant); });
        Engine::Frame();
        Engine::Frame();
        EXPECT_TRUE(isDown || Input::IsHeld(meant)) << code;
    }
    Input::Copy("copied");
    EXPECT_EQ(Input::CopiedText(), "copied");

    Files::Write("show-window", ""); // the game has been started a second time
    Engine::Frame();
    EXPECT_TRUE(Files::Exists("show-window")) << "a window that nobody sees has come forward";

    Window::WasUncovered();
    Push(SDL_WINDOWEVENT, SDL_WINDOWEVENT_EXPOSED);
    EXPECT_TRUE(Window::WasUncovered()) << "what another window lay over stays blank";

    Push(SDL_QUIT);
    EXPECT_FALSE(Engine::Frame());
}

TEST(WindowEvents, WithoutAScreenTheGameEnds) {
    setenv("SDL_VIDEODRIVER", "x11,offscreen", 1); // as SDL goes on looking by itself
    setenv("DISPLAY", ":no-such-screen", 1);
    EngineOptions options;
    options.DataFolder =
        std::filesystem::temp_directory_path() / ("guesthouse-unseen-" + std::to_string(getpid()));
    EXPECT_THROW(Engine::Open(options), NoWindow);
    EXPECT_FALSE(Engine::IsOpen());
    options.Headless = true;
    Engine::Open(options); // the saved game is free
    Engine::Close();
    std::filesystem::remove_all(options.DataFolder);
}

}
