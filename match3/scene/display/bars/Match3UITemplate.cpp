/*
 * Puts together the display of a level: bars along the safe edges, the managers of what flies, and
 * the dialogs on a canvas above them. Match3UI::Build keeps the parts in the members of one
 * Match3UI, through which other classes reach them. Two floater templates are made once and shared
 * by the managers. The build also ties the ends together: the skip button to the end sequence, the
 * piggy bank to the level end screen, and the events to the retry dialog after a lost level.
 */
#include "events/LiveOpsEventsBadgesPanel.h"
#include "events/LiveOpsEventsUI.h"
#include "events/firsttry/EventRewardsDialog.h"
#include "events/leaderboard/LeaderboardScoreEffect.h"
#include "events/piggybank/PiggyBankViews.h"
#include "kit/Kit.h"
#include "kit/Layers.h"
#include "kit/audio/AudioAsset.h"
#include "kit/currency/Floaters.h"
#include "kit/rewards/UnpackPresentDialog.h"
#include "kit/widgets/CoversWindow.h"
#include "kit/widgets/SafeArea.h"
#include "match3/scene/display/bars/BoosterWordFloaters.h"
#include "match3/scene/display/bars/Match3GUIBar.h"
#include "match3/scene/display/bars/Match3UI.h"
#include "match3/scene/display/bars/MenuButtons.h"
#include "match3/scene/display/bars/PowerUpsGUI.h"
#include "match3/scene/display/dialogs/BoosterTipDialog.h"
#include "match3/scene/display/dialogs/BoosterUnlockedDialog.h"
#include "match3/scene/display/dialogs/DontGiveUpNowDialog.h"
#include "match3/scene/display/dialogs/LeavingAlreadyDialog.h"
#include "match3/scene/display/dialogs/LevelBanners.h"
#include "match3/scene/display/dialogs/LevelEndDialog.h"
#include "match3/scene/display/dialogs/OutOfMovesDialog.h"
#include "match3/scene/display/dialogs/ReshuffleDialog.h"
#include "match3/scene/display/dialogs/StartLevelUI.h"
#include "match3/scene/play/EndGameSequenceService.h"
#include "match3/scene/play/LevelVisit.h"
#include "match3/scene/play/Match3Game.h"
#include "platform/Scenes.h"
#include "session/Match3GameData.h"

namespace ORVO::Match3 {

namespace {

constexpr float Cell = 108; // canvas units

// The trail fades from its colour to transparent white. It is returned because PictureFloater
// keeps hold of it, while ChargeFloater lets it be.
TrailRenderer& AddTrail(SceneObject& root, Color color, float width) {
    auto& trail = root.AddChild<TrailRenderer>("Trail");
    trail.Tint = color;
    trail.EndTint = {1, 1, 1, 0};
    trail.Width = width;
    trail.Lasts = 0.25f;
    return trail;
}

// A block or a coin that hops to where it is counted.
const Template& PictureFloater() {
    // A local static, so the template is made on the first call and the same one is returned from
    // then on. The managers for goals, coins, lawn mowers and table cloths all get it; a change
    // here shows in all four.
    static const Template floater("picture floater", [](SceneObject& root) {
        root.Add<UiRect>().Centre({0, 0}, {Cell, Cell});
        auto& made = root.Add<Floater>();
        made.TrailRenderer = AddTrail(root, Color::Hex(0xFFD86B), 30);
        made.Visuals = UI::Fill(root, "Visuals");
        made.Image = UI::Picture(*made.Visuals, "icon/coin", {0, 0}, {Cell * 0.9f, Cell * 0.9f});
        made.Image->Layer = Layers::UIEffects; // before the trails of all others
        made.FlySpeed = 0.06f;
        made.JumpPower = 1.5f;
        // Longer than the 0.25 that AddTrail gives the trail.
        made.DestroyDelay = 0.3f;
    });
    return floater;
}

// A spark that finds its way to the colour bar.
const Template& ChargeFloater() {
    static const Template floater("charge floater", [](SceneObject& root) {
        root.Add<UiRect>().Centre({0, 0}, {60, 60});
        // Unlike the picture floater it has a component of its own kind, with sounds for flying
        // and landing, and it has neither Visuals nor an Image to set.
        auto& made = root.Add<FloaterGuidingMissile>();
        made.DestroyDelay = 0.4f;
        made.FlyAudioClip = AudioAsset::Get("currency/missile-fly");
        made.LandAudioClip = AudioAsset::Get("currency/missile-land");
        AddTrail(root, Color::Hex(0xFFE27A), 26);
        Image& light = UI::Picture(root, "particle/light", {0, 0}, {90, 90});
        light.Tint = Color::Hex(0xFFF3B0);
        UI::Picture(root, "particle/star", {0, 0}, {44, 44});
    });
    return floater;
}

}

Match3UI& Match3UI::Build(SceneObject& canvas) {
    SceneObject& root = UI::Fill(canvas, "Match3UI");
    auto& display = root.Add<Match3UI>();
    // Set before the parts are built, so that Instance already leads here during their Build. The
    // members fill up one by one, though, so a part can't count on those that come further down.
    Instance = display;
    // What has to stay clear of the screen's edges hangs on this object; floaters and dialogs hang
    // on the root and use the full area.
    SceneObject& edges = SafeArea::Build(root);
    display.GUIBar = Match3GUIBar::Build(edges);

    SceneObject& skills = edges.AddChild("SkillsBar");
    // Hangs in the top right corner; the tools and the shuffle button place themselves within
    // these 300 by 800 units.
    skills.Add<UiRect>().Hang({1, 1}, {1, 1}, {0, 0}, {300, 800});
    display.SkillsBar = skills.Rect();
    display.PowerUpsGUI = PowerUpsGUI::Build(skills);
    display.ShuffleSkillButton = ShuffleSkillButton::Build(skills);
    display.MenuButtons = MenuButtons::Build(edges);

    // Each kind has a manager of its own. Only the colour boosters use the guiding spark, the
    // other four the picture.
    display.GoalFloaterManager = FloaterManager::Build(root, "GoalFloaters", PictureFloater());
    display.CoinFloaterManager = FloaterManager::Build(root, "CoinFloaters", PictureFloater());
    display.LawnMowerFloaterManager = FloaterManager::Build(root, "LawnMowerFloaters", PictureFloater());
    display.TableClothFloaterManager = FloaterManager::Build(root, "TableClothFloaters", PictureFloater());
    display.ColorBoosterFloaterManager = FloaterManager::Build(root, "ColorBoosterFloaters", ChargeFloater());

    display.WordFloaters = BoosterWordFloaters::Build(root);
    display.LeaderboardScore = LeaderboardScoreEffect::Build(root);

    display.AllGoalsCompleteDialog = GoalsCompleteDialog::Build(root);
    display.ReshuffleDialog = ReshuffleDialog::Build(edges);
    UI::KitButton& skip = UI::GreenButton(edges, "LEVEL/SKIP", UI::BottomRight(30, 30), {230, 110});
    // The game is looked up at the click, not now, so it needn't exist yet while the display is
    // built.
    skip.Clicked.Add(display, [] { Match3Game::Instance->Visit->EndGameSequence->SkipEndSequence(); });
    display.SkipEndSequenceButton = skip.Object();
    // Hidden until the end sequence can be skipped.
    skip.Object().SetActive(false);

    // Above everything that still flies.
    SceneObject& dialogs = UI::Fill(root, "Dialogs");
    // The pictures of the floaters lie on the layer UIEffects too, so the dialogs need the same
    // layer and a higher order to cover them.
    Canvas& above = dialogs.Add<Canvas>();
    above.OwnOrder = true;
    above.Layer = Layers::UIEffects;
    above.Order = 100;
    // Made first among the dialogs, as it is their background.
    display.BackgroundFadeIn = UI::Picture(dialogs, "background/day", {0, 0}, {160, 90});
    display.BackgroundFadeIn->Object().Add<CoversWindow>();
    display.BackgroundFadeIn->SetAlpha(0);
    display.BackgroundFadeIn->TakesHits = true; // the board behind it rests
    // Since it takes hits even at alpha 0, it has to be inactive until it is needed; otherwise an
    // invisible picture would keep taps from the board.
    display.BackgroundFadeIn->Object().SetActive(false);

    display.LevelStartDialog = LevelStartDialog::Build(dialogs);
    display.LeavingAlreadyDialog = LeavingAlreadyDialog::Build(dialogs);
    display.OutOfMovesDialog = OutOfMovesDialog::Build(dialogs);
    display.DontGiveUpNowDialog = DontGiveUpNowDialog::Build(dialogs);
    display.RetryLevelDialog = StartLevelUI::Build(dialogs);
    display.NoLivesBanner = BuildNoLivesBanner(dialogs);
    display.BoosterTipDialog = BoosterTipDialog::Build(dialogs);
    display.LevelEndDialog = LevelEndDialog::Build(dialogs);
    display.BoosterUnlockDialog = BoosterUnlockedDialog::Build(dialogs);
    display.LiveOpsEventsBadgesPanel = LiveOpsEventsBadgesPanel::Build(dialogs);
    PiggyBankLevelEndDialog& piggy = PiggyBankLevelEndDialog::Build(dialogs);
    // The reference leads to the dialog itself and not to a local, so it outlasts this function.
    // The coins are read when the dialog is to open, not when it is built.
    display.OpenPiggyBankIfNeeded = [&piggy] {
        return piggy.OpenIfNeeded(Match3GameData::Stats->Coins.GetRealValue());
    };
    // The level end screen follows once the piggy bank is finished.
    piggy.Finished.Add(display, &Match3UI::ShowLevelEndScreen);
    EventRewardsDialog::Build(dialogs);
    UnpackPresentDialog::Build(dialogs);
    // After a won level nothing more happens here; after a lost one the retry dialog is opened
    // again.
    LiveOpsEventsUI::Build(dialogs).Played.Add(display, [&display] {
        if (!Match3GameData::Stats->Won)
            display.Start(StartLevelUI::OpenAgain(display.RetryLevelDialog));
    });
    return display;
}

}
