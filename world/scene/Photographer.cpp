#include "world/scene/Photographer.h"

#include "platform/Drawing.h"
#include "platform/Interface.h"
#include "story/StoryBook.h"
#include "world/World.h"
#include "world/WorldCamera.h"
#include "world/objects/WeatherControl.h"
#include "world/people/WorldCharacterController.h"

#include <array>
#include <span>

namespace ORVO {

namespace {

constexpr std::size_t MostPhotographs = 4; // one may still be fading, and a scene can turn day into night

// Each value becomes the mean of itself and those so many before and behind it, but for the first and last.
void Blur(std::span<std::uint8_t> values, std::size_t step) {
    const std::vector<std::uint8_t> sharp(values.begin(), values.end());
    for (std::size_t i = step; i + step < sharp.size(); ++i)
        values[i] = std::uint8_t((sharp[i - step] + sharp[i] + sharp[i + step]) * 171 / 512); // a third
}

// Half as large, a little out of focus and paler, so that whoever stands before it is seen first. It is done
// within a frame: so all of its loops go along the rows.
PixelImage Soften(const PixelImage& sharp, float haze) {
    PixelImage soft = {sharp.Width / 2, sharp.Height / 2, {}};
    const std::size_t row = std::size_t(soft.Width) * 3, below = std::size_t(sharp.Width) * 3;
    soft.Pixels.resize(row * std::size_t(soft.Height));
    std::array<std::uint8_t, 4 * 255 + 1> paler;
    for (std::size_t sum = 0; sum < paler.size(); ++sum)
        paler[sum] = std::uint8_t(Mix(float(sum) / 4, 255, haze));
    for (std::size_t y = 0; y < std::size_t(soft.Height); ++y) {
        const std::uint8_t* from = &sharp.Pixels[2 * y * below];
        std::uint8_t* to = &soft.Pixels[y * row];
        for (std::size_t x = 0; x < row; x += 3, from += 6)
            for (std::size_t i = x; i < x + 3; ++i) {
                const std::uint8_t* four = from + (i - x);
                to[i] = paler[std::size_t(four[0] + four[3] + four[below] + four[below + 3])];
            }
    }
    for (int pass = 0; pass < 2; ++pass) {
        Blur(soft.Pixels, row);
        for (std::size_t start = 0; start < soft.Pixels.size(); start += row)
            Blur(std::span(soft.Pixels).subspan(start, row), 3);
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
