#include "developer/Diagnostics.h"

#include "base/Text.h"
#include "kit/Kit.h"
#include "kit/Skins.h"
#include "kit/SkinsService.h"
#include "platform/Engine.h"
#include "platform/Files.h"
#include "platform/Scenes.h"
#include "platform/services/RemoteContent.h"

#include <algorithm>
#include <set>

namespace ORVO {

// --- What is loaded ---

void ListAllObjectsInScene() {
    std::string list = "********** UI Images:\n";
    auto add = [&](const char* type, const std::string& name) { list += Format("<{0}>: {1}\n", type, name); };
    std::set<const Material*> materials;
    for (const Drawable* drawable : Scenes::All<Drawable>()) {
        if (dynamic_cast<const Image*>(drawable))
            add("Image", drawable->Object().Name);
        if (drawable->SharedMaterial())
            materials.insert(drawable->SharedMaterial());
    }
    list += "\n\n********** Sprites:\n";
    for (const Sprite* sprite : Sprites::All())
        add("Sprite", sprite->Name);
    list += "\n\n********** Materials:\n";
    for (const Material* material : materials)
        add("Material", ToText(int(material->Kind)));
    list += "\n\n********** 2D Textures:\n";
    for (const std::string& page : Sprites::Pages())
        add("Texture", page);
    Files::Append("object-list.txt", list);
    Log::Write("All Objects ********");
}

// --- Speed ---

void FPSDisplay::OnUpdate() {
    deltaTime += (Time::UnscaledFrame() - deltaTime) * 0.1f;
    text->SetText(
        Format("{0} ms ({1} fps)", Fixed(deltaTime * 1000, 1), Fixed(1 / std::max(deltaTime, 0.0001f), 0)));
}

FPSDisplay& FPSDisplay::Build(SceneObject& canvas) {
    auto& display = UI::Area(canvas, "FPSDisplay", UI::BottomLeft(30, 20), {500, 60}).Add<FPSDisplay>();
    display.text = UI::Text(display.Object(), "", {0, 0}, {500, 60});
    display.text->Align.X = 0;
    display.text->Tint = Color::Hex(0x00007F);
    return display;
}

void Benchmark::OnStart() {
    Engine::Quality() = {.Level = 1, .ShadowDistance = 30};
    Engine::SetTargetFrameRate(60);
}

void Benchmark::OnUpdate() {
    for (Ref<SceneObject>* setup : {&Setup1, &Setup2})
        for (SceneObject* object : (*setup)->Children())
            object->SetLocalRotation(object->LocalRotation() * Quat::AboutZ(10 * Time::Frame()));
}

void Benchmark::Build() {
    Scenes::AddRoot<Camera>("Main Camera").Object().SetPosition({0, 0, -10});
    auto& benchmark = Scenes::AddRoot<Benchmark>("Benchmark");
    auto setup = [&](const char* name, const char* picture, int columns) {
        SceneObject& group = benchmark.Object().AddChild(name);
        for (int i = 0; i < columns * columns; ++i) {
            auto& sprite = group.AddChild<SpriteRenderer>("Picture");
            sprite.Picture = Sprites::Get(picture);
            float step = 10.0f / float(columns);
            sprite.Object().SetLocalPosition(
                {(float(i % columns) + 0.5f) * step - 5, (float(i / columns) + 0.5f) * step - 5});
        }
        return Ref(group);
    };
    benchmark.Setup1 = setup("Setup 1", "icon/trophy", 12);
    benchmark.Setup2 = setup("Setup 2", "icon/clock", 30);
    benchmark.Setup2->SetActive(false);

    SceneObject& canvas = Scenes::AddRoot("Canvas");
    canvas.Add<UiRect>();
    canvas.Add<Canvas>();
    auto button = [&](const char* label, float y, std::function<void()> press) {
        UI::CreamButton(canvas, UI::Plain(label), UI::TopLeft(130, y), {220, 100})
            .Clicked.Add(benchmark, std::move(press));
    };
    button("Back", 60, [] { Scenes::Load("World Environment"); });
    button("Switch", 170, [&benchmark] {
        for (Ref<SceneObject>* each : {&benchmark.Setup1, &benchmark.Setup2})
            (*each)->SetActive(!(*each)->IsActive());
    });
    FPSDisplay::Build(canvas);
    button("Shadow", 280, [] { Engine::Quality().ShadowMode = Engine::Quality().ShadowMode == 0; });
}

// --- Skins ---

namespace {

// What the star pass looks like where it is sold, on a card that a season can bring along.
const Sprite* cardOfSeason = nullptr;

void BuildPassCard(SceneObject& root, const Sprite* card) {
    root.Add<UiRect>().Centre({0, 40}, {960, 540});
    if (card)
        root.Add<Image>().Picture = card;
    else
        UI::Dress(root, {"shop/card-offer", 8, 13, 8, 5});
    UI::Picture(root, "item/orvo.seasonpass", {0, 30}, {360, 360});
    UI::BrightText(root, card ? "DIALOGS/STAR_PASS/SEASON_2" : "SHOP/TILE_SEASON_PASS", UI::Bottom(0, 34),
                   {800, 70});
}

}

void SkinnableTest::OnStart() {
    RemoteContent::Get().Download(*this, "skins", {}, [this](bool) {
        RemoteContent::Get().Load(*this, "SeasonPassCard.png", [this](const std::string& png) {
            if (PixelImage pixels = ReadPng(png); !pixels.Empty() && !cardOfSeason)
                cardOfSeason = MakeSprite(pixels);
            SkinsService::Init(*this, ActiveSeason, [] { Log::Write("The skins are there"); });
        });
    });
}

void SkinnableTest::ActivateDialogPrefabSkin() {
    const Template* skin = SkinsService::GetSkinnableAsset(DialogPrefab->Name());
    (skin ? skin : DialogPrefab)->Copy(&Object());
}

void SkinnableTest::Build() {
    if (!RemoteContent::Get().HasServer())
        RemoteContent::Use(RemoteContent::From(Assets::Folder() + "/content"));
    Scenes::AddRoot<Camera>("Main Camera").Object().SetPosition({0, 0, -10});
    SceneObject& canvas = Scenes::AddRoot("Canvas");
    canvas.Add<UiRect>();
    canvas.Add<Canvas>();
    auto& test = canvas.Add<SkinnableTest>();
    static const Template plain("SeasonPassCard", [](SceneObject& root) { BuildPassCard(root, nullptr); });
    Template::Register("SeasonPassCard with its own picture", [](SceneObject& root) {
        BuildPassCard(root, cardOfSeason);
        root.Add<SkinnableAsset>();
    });
    test.DialogPrefab = &plain;
    test.ActiveSeason = "season_2";
    UI::CreamButton(canvas, UI::Plain("Show dialog"), UI::BottomLeft(190, 70), {340, 100})
        .Clicked.Add(test, &SkinnableTest::ActivateDialogPrefabSkin);
    // A press for each look: with the skin in use, and without one.
    UI::CreamButton(canvas, UI::Plain("Without skin"), UI::BottomLeft(550, 70), {340, 100})
        .Clicked.Add(test, [&test] { test.DialogPrefab->Copy(&test.Object()); });
}

}
