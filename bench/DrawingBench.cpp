/*
 * Measures how long ListFrame takes for one crowded scene. The engine opens headless and without
 * pictures, the scene is filled, and one whole frame runs before the timed loop, so the setup
 * isn't counted.
 */
#include "platform/Engine.h"
#include "platform/Interface.h"
#include "platform/Label.h"
#include "platform/Scenes.h"
#include "platform/drawing/Frame.h"

#include <benchmark/benchmark.h>

using namespace ORVO;

// What the main thread does for a picture before the driver gets it: 400 sprites and 40 labels, all
// blended, a third of them in a canvas.
static void ListOfABusyFrame(benchmark::State& state) {
    EngineOptions options;
    options.Headless = true;
    options.Pictures = false;
    Engine::Open(options);
    Camera& camera = Scenes::AddRoot<Camera>("Camera");
    camera.Object().SetPosition({5, 5, -10});
    SceneObject& canvas = Scenes::AddRoot<Canvas>("Canvas").Object();
    for (int i = 0; i < 400; ++i) {
        // Indices 0, 3, 6 and so on become icons in the canvas, 134 of them; the other 266 are
        // pieces outside it.
        if (i % 3) {
            SpriteRenderer& piece = Scenes::AddRoot<SpriteRenderer>("Piece");
            piece.Picture = Sprites::Get(i % 2 ? "piece/red" : "piece/blue");
            // Twenty pieces to a row: index 47 stands at x 7, y 2 and has order 2.
            piece.Object().SetPosition({float(i % 20), float(i / 20)});
            piece.Order = i / 20;
        } else {
            Image& image = canvas.AddChild<Image>("Icon");
            image.Picture = Sprites::Get("icon/coin");
            image.Object().Rect()->Centre({float(i % 20) * 90 - 900, float(i) * 2 - 400}, {64, 64});
        }
        if (i % 10 == 0) {
            Label& label = canvas.AddChild<Label>("Count");
            label.SetLook("white-brown");
            label.SetText("1,234 / 5,678");
            label.Object().Rect()->Centre({float(i % 20) * 90 - 900, float(i) * 2 - 400}, {400, 64});
        }
    }
    Engine::Frame();
    for (auto _ : state)
        benchmark::DoNotOptimize(&ListFrame(camera));
    Engine::Close();
}
BENCHMARK(ListOfABusyFrame)->Unit(benchmark::kMillisecond);
