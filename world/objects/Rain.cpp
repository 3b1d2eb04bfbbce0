/*
 * Draws rain as slanted streaks on a plane held in front of the main camera. OnUpdate moves a
 * strength between 0 and 1 with the season, and Draw turns it into a number of drops. No drop is
 * stored: its place follows from its index and the game time. Dry places list themselves while
 * enabled, and Draw leaves out the streaks over them.
 */
#include "world/objects/Rain.h"

#include "platform/Engine.h"
#include "world/objects/WeatherControl.h"

#include <algorithm>
#include <cmath>

namespace ORVO {

// Bare pointers, so a place has to be taken out before it is destroyed.
static std::vector<const DryPlace*> dryPlaces; // those that are there now

void DryPlace::OnEnable() { dryPlaces.push_back(this); }
void DryPlace::OnDisable() { std::erase(dryPlaces, this); }

static constexpr int Drops = 420;
static constexpr float Slant = -0.13f; // aside for each unit down
static constexpr float FadeTime = 1.2f;

static bool IsStormy() {
    return WeatherControl::Instance &&
           WeatherControl::Instance->GetCurrentSeason() == EnvironmentSeason::Stormy;
}

void Rain::OnStart() { strength = IsStormy() ? 1.0f : 0.0f; }

void Rain::OnUpdate() {
    const float step = Time::Frame() / FadeTime;
    strength = Clamp01(strength + (IsStormy() ? step : -step));
}

// Always the same for one drop, and like chance from one to the next.
static float Chance(int drop, int of) {
    const float mixed = std::sin(float(drop) * 12.9898f + float(of) * 78.233f) * 43758.547f;
    return mixed - std::floor(mixed);
}

void Rain::Draw(DrawList& list, Color color) {
    const Camera* camera = Camera::Main();
    if (strength <= 0 || !camera)
        return;
    const float high = 2 * camera->Reach() * Away, wide = high * camera->Aspect();
    std::vector<Box> dry; // as parts of the picture, like the drops
    for (const DryPlace* place : dryPlaces) {
        const Matrix plane = place->Object().ToWorld();
        const Vec2 from = camera->WorldToViewport(plane.Origin),
                   to = camera->WorldToViewport(plane.Point({place->Size.X, place->Size.Y, 0}));
        dry.push_back({from.X, from.Y, to.X - from.X, to.Y - from.Y});
    }
    const Vec3 middle = camera->Object().Position() + camera->Forward() * Away;
    const Quat turned = camera->Object().Rotation();
    for (int drop = 0; drop < int(Drops * strength); ++drop) {
        const float near = Chance(drop, 0); // the near ones are longer, and faster
        const float length = Mix(0.045f, 0.1f, near), fallen = float(Time::Game()) * Mix(1.5f, 2.4f, near);
        // The whole part counts the falls, the fraction is how far the present one has got; the
        // chance offset keeps drops out of step.
        const float way = Chance(drop, 1) + fallen;
        const int time = int(way);
        // Each fall gets another place across. The head runs from 1.1 down to -0.1, and no streak
        // is longer than 0.1, so the tail has left the view before the drop starts again.
        const Vec2 head = {Chance(drop, 2 + time % 997) * 1.1f, 1.1f - (way - float(time)) * 1.2f};
        const Vec2 tail = {head.X - Slant * length * high / wide, head.Y + length};
        // Across, the whole streak must lie within the place; up and down, an overlap is enough.
        const auto isDry = [&](const Box& place) {
            return head.X > place.X && tail.X < place.X + place.Width && tail.Y > place.Y &&
                   head.Y < place.Y + place.Height;
        };
        if (std::any_of(dry.begin(), dry.end(), isDry))
            continue;
        const auto at = [&](Vec2 seen) {
            return middle + turned * Vec3((seen.X - 0.5f) * wide, (seen.Y - 0.5f) * high, 0);
        };
        From = at(tail);
        To = at(head);
        Width = Mix(0.012f, 0.024f, near);
        EndTint = Color::Hex(0xdcecff, Mix(0.4f, 0.75f, near));
        LineRenderer::Draw(list, color * EndTint.WithAlpha(0));
    }
}

}
