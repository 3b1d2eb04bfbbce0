#include "world/scene/Photographer.h"

#include "platform/Drawing.h"
#include "platform/Interface.h"
#include "story/StoryBook.h"
#include "world/World.h"
#include "world/WorldCamera.h"
#include "world/objects/WeatherControl.h"
#include "world/people/WorldCharacterController.h"

#include <algorithm>

namespace ORVO {

namespace {

constexpr std::size_t MostPhotographs = 4; // one may still be fading, and a scene can turn day into night

// Each pixel becomes the mean of those around it along one way: `next` leads to the neighbour.
void Blur(std::vector<std::uint8_t>& pixels, int lines, int length, int line, int next) {
    constexpr int reach = 1, width = 2 * reach + 1;
    std::vector<int> row(std::size_t(length) + 2 * reach);
    for (int i = 0; i < lines; ++i)
        for (int channel = 0; channel < 3; ++channel) {
            std::uint8_t* first = &pixels[std::size_t(i) * line + channel];
            for (int at = 0; at < int(row.size()); ++at)
                row[at] = first[std::size_t(std::clamp(at - reach, 0, length - 1)) * next];
            int sum = 0;
            for (int at = 0; at < width - 1; ++at)
                sum += row[at];
            for (int at = 0; at < length; ++at) {
                sum += row[at + width - 1];
                first[std::size_t(at) * next] = std::uint8_t(sum / width);
                sum -= row[at];
            }
        }
}

// Half as large, a little out of focus and paler, so that whoever stands before it is seen first.
PixelImage Soften(const PixelImage& sharp, float haze) {
    PixelImage soft = {sharp.Width / 2, sharp.Height / 2, {}};
    soft.Pixels.reserve(std::size_t(soft.Width) * soft.Height * 3);
    for (int y = 0; y < soft.Height; ++y)
        for (int x = 0; x < soft.Width; ++x)
            for (int channel = 0; channel < 3; ++channel) {
                const std::uint8_t* four =
                    &sharp.Pixels[(std::size_t(2 * y) * sharp.Width + 2 * x) * 3 + channel];
                const int below = sharp.Width * 3;
                const float mean = float(four[0] + four[3] + four[below] + four[below + 3]) / 4;
                soft.Pixels.push_back(std::uint8_t(Mix(mean, 255, haze)));
            }
    for (int pass = 0; pass < 2; ++pass) {
        Blur(soft.Pixels, soft.Height, soft.Width, soft.Width * 3, 3);
        Blur(soft.Pixels, soft.Width, soft.Height, 3, soft.Width * 3);
    }
    return soft;
}

}

void Photographer::OnCreate() {
    camera = Object().AddChild<Camera>("Photographer's Camera");
    camera->Object().SetActive(false);
    StoryStage::Photographed.Add(*this, &Photographer::Take);
}

void Photographer::OnDestroy() {
    for (const Sprite* photograph : photographs)
        FreeSprite(photograph);
}

void Photographer::Take(const StoryStage& stage, const Sprite*& picture) {
    const WorldCamera& eye = *World::Instance->WorldCamera;
    camera->Orthographic = false;
    camera->FieldOfView = eye.Camera().FieldOfView;
    camera->Background = eye.Camera().Background;
    camera->Object().SetRotation(eye.Object().Rotation());
    camera->Object().SetPosition(eye.GetFocusPosition(stage.Place, stage.Distance));

    SceneObject& people = *WorldCharacterController::Instance->CharacterParent;
    CanvasGroup& all = people.Get<CanvasGroup>() ? *people.Get<CanvasGroup>() : people.Add<CanvasGroup>();
    WeatherControl& weather = *WeatherControl::Instance;
    const EnvironmentTime now = weather.GetCurrentTime();
    const float seen = std::exchange(all.Alpha, 0.0f);
    weather.Pose(stage.AtNight ? EnvironmentTime::Night : now);
    const PixelImage photograph = Capture(*camera, {0, 0, 1, 1});
    weather.Pose(now);
    all.Alpha = seen;
    if (photograph.Empty())
        return;
    picture = photographs.emplace_back(MakeSprite(Soften(photograph, stage.AtNight ? 0 : 0.16f)));
    if (photographs.size() > MostPhotographs) {
        FreeSprite(photographs.front());
        photographs.erase(photographs.begin());
    }
}

}
