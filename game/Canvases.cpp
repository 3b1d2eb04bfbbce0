#include "game/Canvases.h"

#include "events/starpass/StarPassDisplay.h"
#include "kit/Effects.h"
#include "kit/Kit.h"
#include "kit/Layers.h"
#include "kit/LoadingDoors.h"
#include "kit/audio/AudioAsset.h"
#include "kit/currency/CurrencyUI.h"
#include "kit/dialogs/ConnectionErrorDialog.h"
#include "kit/dialogs/GenericErrorDialog.h"
#include "kit/dialogs/MessageDialog.h"
#include "kit/tutorials/GameTutorials.h"
#include "kit/widgets/CoversWindow.h"
#include "kit/widgets/FitsWindow.h"
#include "kit/widgets/Turning.h"
#include "match3/scene/display/dialogs/PurchaseBoosterDialog.h"
#include "platform/Animator.h"
#include "platform/Localisation.h"
#include "platform/Scenes.h"
#include "session/BackendSession.h"
#include "shop/ShopDisplay.h"
#include "social/accounts/ProfileConflictDialog.h"

namespace ORVO {

namespace {

Canvas& MakeCanvas(SceneObject& root, Layer layer) {
    root.Add<UiRect>();
    auto& canvas = root.Add<Canvas>();
    canvas.Layer = layer;
    return canvas;
}

// --- Currency bar ---

Template& CurrencyFloaterTemplate(const char* icon, const char* sound) {
    static std::vector<std::unique_ptr<Template>> templates;
    templates.push_back(
        std::make_unique<Template>(std::string("floater ") + icon, [icon, sound](SceneObject& root) {
            root.Add<UiRect>().Centre({0, 0}, {90, 90});
            auto& floater = root.Add<CurrencyFloater>();
            floater.FloaterParticle = Effects::Add(root, "trail");
            floater.FloaterImage = UI::Picture(root, icon, {0, 0}, {90, 90});
            floater.FlyAudioAsset = AudioAsset::Get(std::string(sound) + "-fly");
            floater.LandAudioAsset = AudioAsset::Get(sound);
            root.SetActive(false);
        }));
    return *templates.back();
}

Ref<FloaterManager> MakePool(SceneObject& parent, const char* name, const char* icon, const char* sound) {
    SceneObject& object = UI::Fill(parent, name);
    auto& pool = object.Add<FloaterManager>();
    pool.FloaterTemplate = &CurrencyFloaterTemplate(icon, sound);
    return pool;
}

// Boosters, decorations: whatever is won and not counted in the bar.
const Template& ItemFloaterTemplate() {
    static const Template item("floater item", [](SceneObject& root) {
        root.Add<UiRect>().Centre({0, 0}, {130, 130});
        auto& floater = root.Add<Floater>();
        SceneObject& visuals = UI::Fill(root, "Visuals");
        floater.Visuals = visuals;
        floater.Image = UI::Picture(visuals, "ui/glow", {0, 0}, {130, 130});
        floater.DestroyDelay = 0.1f;
        floater.FlyAudioClip = AudioAsset::Get("currency/item-fly");
        floater.LandAudioClip = AudioAsset::Get("currency/item-land");
        root.SetActive(false);
    });
    return item;
}

void BuildCurrencyBar(SceneObject& canvas) {
    SceneObject& bar = canvas.AddChild("CurrencyUI");
    bar.Add<UiRect>().Hang({0.5f, 1}, {0.5f, 1}, {0, 0}, {1290, 120});
    bar.Add<FitsWindow>().Width = 1440; // beside the settings
    auto& currency = bar.Add<CurrencyUI>();

    auto section = [&](const char* name, float x, const char* icon, Ref<Image>& image, Ref<Label>& amount) {
        SceneObject& part = UI::Area(bar, name, UI::TopRight(x, 12), {330, 96});
        amount = UI::Counter(part, icon, {0, 0}, 300);
        amount->Object().Rect()->Centre({12, 0}, {164, 60}); // between its picture and the plus
        image = part.FindBelow("Icon")->Get<Image>();
        return Ref<SceneObject>(part);
    };
    currency.LivesBar = section("Lives", 850, "icon/heart", currency.LifeImage, currency.LivesAmountText);
    currency.CoinsBar = section("Coins", 480, "icon/coin", currency.CoinImage, currency.CoinsAmountText);
    currency.DiamondsBar =
        section("Diamonds", 110, "icon/diamond", currency.DiamondImage, currency.DiamondAmountText);

    SceneObject& lives = *currency.LivesBar;
    currency.LivesFullText = UI::Text(lives, "CURRENCY/LIVES_FULL", {30, 0}, {170, 50}, 36);
    currency.LivesTimerText = UI::Text(lives, UI::Plain(""), {20, 0}, {150, 50}, 36);
    // The number of lives stands on the heart; beside it is the time, or that they are full.
    SceneObject& count = currency.LivesAmountText->Object();
    count.SetParent(&currency.LifeImage->Object(), false);
    count.Rect()->Centre({0, 2}, {80, 60});
    currency.LivesAmountText->SetLook("white-red");
    currency.LivesAmountText->Size = 44;
    currency.UnlimitedLives = UI::Picture(currency.LifeImage->Object(), "icon/infinite", {0, 0}, {60, 40});

    auto button = [&](SceneObject& part, const char* icon, void (CurrencyUI::*click)()) {
        UI::KitButton& plus = UI::PictureButton(part, icon, {128, 0}, {58, 58});
        plus.Clicked.Add(currency, click);
        return Ref<Image>(plus.Object().Get<Image>());
    };
    // Friends may have asked for some while one's own are full and there is no plus.
    lives.Add<Image>().Tint.A = 0;
    lives.Add<Button>().Clicked.Add(currency, &CurrencyUI::OnAddLivesClick);
    currency.AddLivesPlus = button(lives, "icon/plus", &CurrencyUI::OnAddLivesClick);
    currency.AddLivesEnvelope = button(lives, "icon/envelope", &CurrencyUI::OnAddLivesClick);
    button(*currency.CoinsBar, "icon/plus", &CurrencyUI::OnAddCoinsClick);
    currency.AddDiamondsPlus = button(*currency.DiamondsBar, "icon/plus", &CurrencyUI::OnAddDiamondsClick);

    currency.LivesParticle = Effects::Add(currency.LifeImage->Object(), "counted");
    currency.CoinParticle = Effects::Add(currency.CoinImage->Object(), "counted");
    currency.DiamondParticle = Effects::Add(currency.DiamondImage->Object(), "counted");
    currency.LifeFloaters = MakePool(canvas, "LifeFloaters", "icon/heart", "currency/life");
    currency.CoinFloaters = MakePool(canvas, "CoinFloaters", "icon/coin", "currency/coin");
    currency.DiamondFloaters = MakePool(canvas, "DiamondFloaters", "icon/diamond", "currency/diamond");
    currency.ItemFloaters = UI::Fill(canvas, "ItemFloaters").Add<FloaterManager>();
    currency.ItemFloaters->FloaterTemplate = &ItemFloaterTemplate();
}

// --- Tutorials and errors ---

void BuildTutorials(SceneObject& canvas) {
    SceneObject& layer = UI::Fill(canvas, "GameTutorials");
    auto& tutorials = layer.Add<GameTutorials>();
    tutorials.TutorialRectTransform = layer.Rect();
    tutorials.TutorialShowSound = AudioAsset::Get("tutorial/show");

    tutorials.ClickBlockImage = layer.Add<Image>();
    tutorials.ClickBlockImage->Tint = {0, 0, 0, 0};
    tutorials.ClickBlockImage->SetEnabled(false);

    tutorials.BuildParts();
}

void BuildErrors(SceneObject& canvas) {
    auto& connection = UI::Fill(canvas, "ConnectionErrorDialog").Add<ConnectionErrorDialog>();
    SceneObject& panel = UI::DialogPanel(connection, "DIALOGS/CONNECTION_ERROR/TITLE", {980, 620}, false);
    connection.TitleLocalizer = panel.GetInChildren<Localiser>();
    connection.ContentLocalizer =
        UI::Text(panel, "DIALOGS/CONNECTION_ERROR/CONTENT", {0, 60}, {800, 220}).Get<Localiser>();
    UI::GreenButton(panel, "DIALOGS/CONNECTION_ERROR/BUTTON", {190, -170}, {340, 140})
        .Clicked.Add(connection, [&connection] { connection.CloseDialog(); });
    UI::KitButton& help =
        UI::OrangeButton(panel, "DIALOGS/CONNECTION_ERROR/SUPPORT", {-190, -170}, {340, 140});
    help.Clicked.Add(connection, &ConnectionErrorDialog::ContactSupport);
    connection.SupportExclamation = UI::Badge(help.Object(), {150, 60});
    connection.SupportExclamation->Object().SetActive(false);

    auto& generic = UI::Fill(canvas, "GenericErrorDialog").Add<GenericErrorDialog>();
    generic.CloseOtherDialogs = false; // the player goes on where they were
    SceneObject& sheet = UI::DialogPanel(generic, "", {900, 520}, false);
    generic.MessageLocalizer =
        UI::Text(sheet, "DIALOGS/GENERIC_ERROR/CONTENT", {0, 60}, {740, 220}).Get<Localiser>();
    UI::KitButton& ok = UI::GreenButton(sheet, "DIALOGS/GENERIC_ERROR/BUTTON", {0, -140}, {340, 140});
    ok.Clicked.Add(generic, [&generic] { generic.CloseDialog(); });
    generic.ButtonLocalizer = ok.Object().GetInChildren<Localiser>();
}

// --- Doors ---

AnimatorController DoorController() {
    // Each half hangs at the middle. They meet, spring back a little, and are shut.
    return AnimatorController("doors")
        .Trigger("Open")
        .Trigger("Close")
        .State("Away",
               Clip("doors/away", 0.1f).MoveX("Halves/Left", {{0, -1320}}).MoveX("Halves/Right", {{0, 1320}}))
        .State("Close", Clip("doors/close", 0.9f)
                            .MoveX("Halves/Left", {{0, -1320}, {0.45f, 8}, {0.55f, -14}, {0.7f, 0}})
                            .MoveX("Halves/Right", {{0, 1320}, {0.45f, -8}, {0.55f, 14}, {0.7f, 0}})
                            .At(0.45f, "PlayBlinkSound"))
        .State("Open", Clip("doors/open", 0.8f)
                           .MoveX("Halves/Left", {{0, 0}, {0.15f, 20}, {0.8f, -1320}})
                           .MoveX("Halves/Right", {{0, 0}, {0.15f, -20}, {0.8f, 1320}})
                           .At(0.8f, "DisableObject"))
        .OnAny("Close", "Close")
        .OnAny("Open", "Open");
}

void BuildDoors(SceneObject& canvas) {
    SceneObject& object = UI::Fill(canvas, "LoadingDoors");
    auto& doors = object.Add<LoadingDoors>();
    doors.DoorAnimator = object.Add<Animator>();
    doors.DoorAnimator->Use(DoorController());
    doors.OpenAudio = AudioAsset::Get("doors/open");
    doors.CloseAudio = AudioAsset::Get("doors/close");
    doors.BlinkAudio = AudioAsset::Get("doors/shut");
    SceneObject& halves = UI::Area(object, "Halves", {0, 0}, {2560, 1480});
    halves.Add<CoversWindow>();
    auto half = [&](const char* name, const char* picture, float pivot) {
        SceneObject& side = halves.AddChild(name);
        side.Add<UiRect>().Hang({0.5f, 0.5f}, {pivot, 0.5f}, {0, 0}, {1300, 1480});
        side.Add<Image>().Picture = Sprites::Get(picture);
    };
    half("Left", "doors/left", 1);
    half("Right", "doors/right", 0);
    SceneObject& waits = UI::SlowAnswerPlate(object, {0, -356}); // between the wreaths
    doors.AwaitsAnswer = waits;
    BackendSession::OnConnectionError.Add(doors, [&waits](const std::string&) { waits.SetActive(false); });
}

}

void RegisterPersistentCanvases() {
    Template::Register("Prefabs/GameCanvas", [](SceneObject& root) {
        MakeCanvas(root, Layers::Currency);
        BuildCurrencyBar(root);
    });
    Template::Register("Prefabs/ShopCanvas", [](SceneObject& root) {
        MakeCanvas(root, Layers::Shop);
        Match3::PurchaseBoosterDialog::Build(root);
        BuildShop(root);
        BuildSeasonPass(root);
    });
    Template::Register("Prefabs/OverlayCanvas", [](SceneObject& root) {
        MakeCanvas(root, Layers::Tutorial);
        BuildTutorials(root);
        // Errors have to be closable above the doors and whatever blocks the input.
        SceneObject& errors = UI::Fill(root, "Errors");
        Canvas& above = errors.Add<Canvas>();
        above.OwnOrder = true;
        above.Layer = Layer::Front;
        ProfileConflictDialog::Build(errors); // a login may ask before there is any scene
        BuildErrors(errors);
        MessageDialog::Build(errors);
    });
    Template::Register("Prefabs/LiveOpsEventsCanvas",
                       [](SceneObject& root) { MakeCanvas(root, Layers::Events); });
    Template::Register("Prefabs/LoadingCanvas", [](SceneObject& root) {
        MakeCanvas(root, Layers::Doors);
        BuildDoors(root);
    });
}

}
