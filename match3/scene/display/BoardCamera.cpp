#include "match3/scene/display/BoardCamera.h"

#include "kit/tutorials/GameTutorials.h"
#include "match3/scene/display/lessons/Match3Tutorials.h"
#include "match3/scene/play/Match3Game.h"
#include "platform/Drawing.h"
#include "platform/Engine.h"
#include "platform/Interface.h"

#include <algorithm>
#include <cmath>

namespace ORVO::Match3 {

namespace {

constexpr float Margin = 24; // of the screen, in units of the canvas
constexpr float Rim = 0.3f;  // around the board, in cells

float CanvasHeight() { return 2 * Camera::Main()->HalfHeight / Canvas::UnitSize(); }
float CanvasWidth() { return CanvasHeight() * Camera::Main()->Aspect(); }

// What the camera shows, in cells: first the board as it stands while nothing else wants room, then each
// wish moves it on.
struct View {
    const Vec2 Board;
    const float Aspect = Camera::Main()->Aspect(), Canvas = CanvasHeight();
    Vec2 Middle = Board * 0.5f;
    float HalfHeight = HighestBoard;

    static constexpr float HighestBoard = 5; // half of it, with some air

    float Unit() const { return 2 * HalfHeight / Canvas; }

    void StandBetweenBars() {
        constexpr float wide = 1.66f, slope = 5; // a window that isn't shows more above and below the board
        constexpr float widestBoard = 8.7f;      // half of it, with a bar beside it
        HalfHeight = std::max(HighestBoard + slope * std::max(0.0f, wide - Aspect), widestBoard / Aspect);
    }

    // In a narrow window there is more room.
    void StandBelowBars() {
        constexpr float above = 830, below = 170; // what bars and buttons take of the canvas
        const float left = Canvas - above - below;
        if (left <= 0)
            return;
        const float needed =
            std::max({HighestBoard, (Board.X / 2 + Rim) / Aspect, (Board.Y / 2 + Rim) * Canvas / left});
        if (needed >= HalfHeight)
            return;
        HalfHeight = needed;
        Middle.Y += (above - below) / Canvas * HalfHeight;
    }

    // They take this part of the height; below 0 along the lower edge.
    void MakeRoomForWords(float part) {
        const float taken = std::abs(part), half = Board.Y / 2 + Rim;
        HalfHeight = std::max(HalfHeight, half / (1 - taken));
        if (const float hidden = half - HalfHeight * (1 - 2 * taken); hidden > 0)
            Middle.Y += part > 0 ? hidden : -hidden;
    }

    // As far as there is room above the board.
    void RiseAbove(float window) {
        const float hidden = Middle.Y - HalfHeight + window * Unit() + Rim;
        const float room = Middle.Y + HalfHeight - Board.Y - Rim;
        if (window > 0 && hidden > 0 && room > 0)
            Middle.Y -= std::min(hidden, room);
    }

    void StepAside(float way, float boardWidth) {
        Middle.X += way * (HalfHeight * Aspect - Margin * Unit() - boardWidth / 2);
    }
};

View AmongBars(float words) {
    const Grid& grid = Match3Game::Instance->Board().Grid;
    View view{{float(grid.Width()), float(grid.Height())}};
    view.StandBetweenBars();
    view.StandBelowBars();
    view.MakeRoomForWords(words);
    return view;
}

}

float BoardCamera::BoardWidth() const { return float(Match3Game::Instance->Board().Grid.Width()) + 0.5f; }

float BoardCamera::RoomBeside() const {
    return CanvasWidth() - 2 * Margin - BoardWidth() / AmongBars(words).Unit();
}

void BoardCamera::StepAside(bool away) {
    step.Kill();
    step = ValueTo(*this, aside, away ? 1 : 0, 0.35, [this](float now) { aside = now; });
    step.With(Ease::InOutSine);
}

void BoardCamera::KeepAbove(float window) {
    lift.Kill();
    if (window != covered)
        lift = ValueTo(*this, covered, window, 0.35, [this](float now) { covered = now; });
}

static float WordsOfLessons() {
    const TutorialLayer* layers[] = {Match3Tutorials::Instance.Get(), GameTutorials::Instance.Get()};
    for (const TutorialLayer* layer : layers)
        if (int edge = layer ? layer->WordsAtEdge() : 0)
            return float(edge) * TutorialLayer::Strip / layer->Object().Rect()->Size().Y;
    return 0;
}

void BoardCamera::OnLateUpdate() {
    if (!Match3Game::Instance->Level)
        return;
    constexpr float pace = 9; // the nearer, the slower
    const float wanted = WordsOfLessons();
    words =
        std::abs(wanted - words) < 0.001f ? wanted : Mix(words, wanted, std::min(1.0f, pace * Time::Frame()));

    View view = AmongBars(words);
    view.RiseAbove(covered);
    view.StepAside(aside, BoardWidth());
    Get<Camera>()->HalfHeight = view.HalfHeight;
    Object().SetPosition({view.Middle.X, view.Middle.Y, Object().Position().Z});
}

}
