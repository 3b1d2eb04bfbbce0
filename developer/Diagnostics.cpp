#include "developer/Diagnostics.h"

#include "base/Text.h"
#include "kit/Kit.h"
#include "kit/Skins.h"
#include "kit/SkinsService.h"
#include "platform/Engine.h"
#include "platform/Files.h"
#include "platform/Scenes.h"
#include "platform/services/RemoteContent.h"
#include "session/Player.h"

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

// Without a server of its own the scene has the game's folder for one, with a look for each season.
void SkinnableTest::OnStart() {
    if (!RemoteContent::Get().HasServer())
        RemoteContent::Use(RemoteContent::From(Assets::Folder() + "/content"));
    RemoteContent::Get().Download(*this, "skins", {}, [this](bool) {
        SkinsService::Init(*this, ActiveSeason, [] { Log::Write("The skins are there"); });
    });
}

void SkinnableTest::ActivateDialogPrefabSkin() {
    const Template* skin = SkinsService::GetSkinnableAsset(DialogPrefab->Name());
    (skin ? skin : DialogPrefab)->Copy(&Object());
}

static void RegisterSkin(const char* season, const char* title, UI::Skin card, UI::Skin ribbon) {
    Template::Register(std::string("SkinnableDialog of ") + season, [=](SceneObject& root) {
        root.Add<UiRect>();
        root.Add<SkinnableAsset>();
        SceneObject& panel = UI::Area(root, "Panel", {0, 0}, {700, 500});
        UI::Dress(panel, card);
        SceneObject& top = UI::Area(panel, "Ribbon", UI::Top(0, -40), {780, 120});
        UI::Dress(top, ribbon);
        UI::BrightText(top, UI::Plain(title), {0, 8}, {560, 80}, UI::Huge).SetLook("title");
    });
}

void SkinnableTest::Build() {
    RegisterSkin("season_1", "First season", {"shop/card-bundle", 8, 13, 8, 5},
                 {"ui/ribbon-super", 13, 9, 13, 9});
    RegisterSkin("season_2", "Second season", {"shop/card-offer", 8, 13, 8, 5},
                 {"ui/ribbon-hard", 13, 9, 13, 9});
    Scenes::AddRoot<Camera>("Main Camera").Object().SetPosition({0, 0, -10});
    SceneObject& canvas = Scenes::AddRoot("Canvas");
    canvas.Add<UiRect>();
    canvas.Add<Canvas>();
    auto& test = canvas.Add<SkinnableTest>();
    static const Template plain("SkinnableDialog", [](SceneObject& root) {
        root.Add<UiRect>();
        UI::Panel(root, UI::Plain("Plain"), {0, 0}, {700, 500});
    });
    test.DialogPrefab = &plain;
    test.ActiveSeason =
        Player::Instance.GetCurrentSeason() ? Player::Instance.GetCurrentSeason()->SkinId : "season_1";
    UI::CreamButton(canvas, UI::Plain("Show dialog"), UI::BottomLeft(190, 70), {340, 100})
        .Clicked.Add(test, &SkinnableTest::ActivateDialogPrefabSkin);
}

}
