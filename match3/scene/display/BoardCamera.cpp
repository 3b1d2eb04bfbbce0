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

float CanvasWidth() {
    const Camera& camera = *Camera::Main();
    return 2 * camera.HalfHeight * camera.Aspect() / Canvas::UnitSize();
}

}

float BoardCamera::BoardWidth() const { return float(Match3Game::Instance->Board().Grid.Width()) + 0.5f; }

float BoardCamera::RoomBeside() const {
    return CanvasWidth() - 2 * Margin - BoardWidth() / Canvas::UnitSize();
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
    const Match3Game& game = *Match3Game::Instance;
    if (!game.Level)
        return;
    const float wanted = WordsOfLessons();
    words =
        std::abs(wanted - words) < 0.001f ? wanted : Mix(words, wanted, std::min(1.0f, 9 * Time::Frame()));

    const Grid& grid = game.Board().Grid;
    Camera& camera = *Get<Camera>();
    float width = float(grid.Width()), height = float(grid.Height()), aspect = camera.Aspect();
    Vec3 middle(width / 2, height / 2, Object().Position().Z);

    // The bars lie beside it, as wide as they leave room for the largest board.
    float halfHeight = std::max({5.0f, 13.3f - 5 * aspect, 8.7f / aspect});
    // In a narrow window there is more room below them.
    constexpr float above = 830, below = 170; // what bars and buttons take of the canvas
    float canvas = 2 * camera.HalfHeight / Canvas::UnitSize(), left = canvas - above - below;
    if (left > 0) {
        constexpr float rim = 0.3f;
        float needed = std::max({5.0f, (width / 2 + rim) / aspect, (height / 2 + rim) * canvas / left});
        if (needed < halfHeight) {
            halfHeight = needed;
            middle.Y += (above - below) / canvas * halfHeight;
        }
    }
    const float taken = std::abs(words), half = height / 2 + 0.3f;
    halfHeight = std::max(halfHeight, half / (1 - taken)); // board and words have room below each other
    if (const float over = half - halfHeight * (1 - 2 * taken); over > 0)
        middle.Y += words > 0 ? over : -over;
    const float edge = middle.Y - halfHeight + covered * 2 * halfHeight / canvas; // of what covers it
    if (const float space = middle.Y + halfHeight - half - height / 2;
        covered > 0 && edge > -0.3f && space > 0)
        middle.Y -= std::min(edge + 0.3f, space);
    middle.X += aside * (halfHeight * aspect - Margin * halfHeight * 2 / canvas - BoardWidth() / 2);
    camera.HalfHeight = halfHeight;
    Object().SetPosition(middle);
}

}
