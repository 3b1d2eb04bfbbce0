/*
 * Passes what happens in the level on to the bar, the dialogs and the pools of flying pictures.
 * DressForLevel comes first, since it builds the widgets that SetGoals then hands to the board as
 * targets. During play a collected goal, a spark or a coin usually flies first, and the displayed
 * number changes in the callback of its landing. At the end OnLevelEndSequenceEnd clears the
 * screen and asks for the piggy bank, and OnLevelGained relies on that answer to decide who opens
 * the last screen.
 */
#include "match3/scene/display/bars/Match3UI.h"

#include "events/LiveOpsEventsBadgesPanel.h"
#include "events/firsttry/FirstTryEventProgressPanel.h"
#include "events/starpass/StarPassBalloon.h"
#include "kit/audio/AudioAsset.h"
#include "kit/audio/AudioManager.h"
#include "kit/currency/CurrencyUI.h"
#include "kit/dialogs/Dialogs.h"
#include "kit/tutorials/GameTutorials.h"
#include "match3/model/Goals.h"
#include "match3/scene/display/bars/BoosterWordFloaters.h"
#include "match3/scene/display/bars/GoalAssets.h"
#include "match3/scene/display/bars/Match3GUIBar.h"
#include "match3/scene/display/bars/MenuButtons.h"
#include "match3/scene/display/bars/PowerUpsGUI.h"
#include "match3/scene/display/dialogs/BoosterTipDialog.h"
#include "match3/scene/display/dialogs/DontGiveUpNowDialog.h"
#include "match3/scene/display/dialogs/LeavingAlreadyDialog.h"
#include "match3/scene/display/dialogs/LevelBanners.h"
#include "match3/scene/display/dialogs/LevelEndDialog.h"
#include "match3/scene/display/dialogs/OutOfMovesDialog.h"
#include "match3/scene/display/dialogs/StartLevelUI.h"
#include "match3/scene/display/lessons/Match3Tutorials.h"
#include "match3/scene/pieces/blocks/Block.h"
#include "match3/scene/pieces/collectables/LawnMower.h"
#include "match3/scene/pieces/overlays/TableCloth.h"
#include "match3/scene/play/LevelVisit.h"
#include "match3/scene/play/Match3Game.h"
#include "match3/scene/play/Match3WeatherControl.h"
#include "match3/scene/play/Tools.h"
#include "platform/EngineRandom.h"
#include "platform/Interface.h"
#include "platform/Label.h"
#include "session/CurrentTitle.h"
#include "session/LessonTags.h"
#include "session/Match3GameData.h"
#include "session/Player.h"
#include "session/ServerTime.h"

namespace ORVO::Match3 {

Ref<Match3UI> Match3UI::Instance;

namespace {

// The order of the checks is the priority. An attempt without a colour bar gets the short look in
// normal colours, even on a hard level. After that stars win over the first try event, which needs
// an event that is neither completed nor past its end, and a player with no earlier try at this
// level.
Match3GUIBarSkin ChooseSkin(LevelDifficulty difficulty) {
    using enum Match3GUIBarSkin::Look;
    Player& player = Player::Instance;
    if (!Game().Board().Attempt->HasColorBar)
        return {Short, LevelDifficulty::Normal};
    if (StarsCount())
        return {StarPass, difficulty};
    const PlayerEvent* firstTry = player.Match3Events.Find(LiveOpsEventType::FirstTry);
    if (firstTry && !firstTry->Completed && player.CurrentLevelTries == 0 &&
        BackendSession::GetServerTimeMilliseconds() < firstTry->LiveOpsEvent.EndTime)
        return {FirstTryEvent, difficulty};
    return {Regular, difficulty};
}

}

// --- A level begins ---

void Match3UI::DressForLevel(const Level& level) {
    LevelDifficulty difficulty = level.LevelInternal->Settings->Difficulty;
    Match3GUIBarSkin skin = ChooseSkin(difficulty);
    // This has to come first: the progress panel, the points label and the charge bar used below
    // are made in it.
    GUIBar->SetSkin(skin);
    PowerUpsGUI->SetSkin(skin.Difficulty);
    MenuButtons->SetSkin(skin.Difficulty);
    if (skin.Kind == Match3GUIBarSkin::FirstTryEvent)
        GUIBar->FirstTryProgress->UpdateProgress(
            *Player::Instance.Match3Events.Find(LiveOpsEventType::FirstTry));
    // The medal shows what the try that now begins can earn, so it is counted on top of the
    // earlier ones: after 2 tries the points are those of try 3.
    if (skin.Kind == Match3GUIBarSkin::StarPass)
        GUIBar->StarPassPoints->SetText(ToText(
            CurrentTitle().StarPass.Points(int(difficulty), Rules::TriesInSeason(Player::Instance) + 1)));
    GUIBar->SetCharge(0);
}

void Match3UI::SetGoals(const Level& level) {
    GUIBar->SetGoals(level);
    Match3Game& board = Game();
    // The board gets the objects themselves as targets for its own effects, so they must exist by
    // now. Without a hidden goal its target is null.
    board.MovesCounter = GUIBar->MovesRect->Object();
    board.ColorBar = GUIBar->ColorBoosterBug->Object();
    const Match3UIGoal* hidden = GUIBar->FindGoal(GoalType::Hidden);
    board.HiddenObjectGoal = hidden ? &hidden->GoalIcon->Object() : nullptr;
}

void Match3UI::SetShuffleButton(const CatalogItem* item) {
    if (item)
        ShuffleSkillButton->SetActive(item->VirtualCurrencyPrices.Get(Currency::Coins));
    else
        ShuffleSkillButton->SetInActive();
}

// --- Goals ---

void Match3UI::OnGoalCollected(Goal& goal, Block* block) {
    // The goal's own state is passed on at once, but the displayed score waits until the picture
    // lands. Goals that don't fly, or come without a block, count immediately, except hidden ones,
    // which wait for FoundHiddenObject.
    Match3UIGoal* widget = GUIBar->FindGoal(goal.GoalType);
    if (!widget)
        return;
    widget->OnGoalCollected(goal);
    auto arrive = [widget = Ref<Match3UIGoal>(widget)](FloaterBase&) { widget->AddDisplayScore(); };
    if (block && KindOf(goal.GoalType).Has(Flies)) {
        // The icon of the goal flies by default; a null icon makes FlyBlock take the picture that
        // the block shows at this moment.
        const Sprite* icon = widget->GoalIcon->Picture;
        if (goal.GoalType == GoalType::Butterfly)
            icon = nullptr; // each has its own colour
        else if (goal.GoalType == GoalType::FireFlyJar)
            icon = Sprites::Get("block/firefly-small"); // the jar stays until all are out
        FlyBlock(*GoalFloaterManager, *block, icon, widget->GoalIcon->Object(), arrive);
        AudioManager::Play(block->CollectSound);
    } else if (goal.GoalType != GoalType::Hidden) // that one flies by itself
        widget->AddDisplayScore();
}

void Match3UI::OnGoalIncreased(Goal& goal) {
    if (Match3UIGoal* widget = GUIBar->FindGoal(goal.GoalType))
        widget->OnGoalIncreased(goal);
}

void Match3UI::FoundHiddenObject() {
    if (Match3UIGoal* widget = GUIBar->FindGoal(GoalType::Hidden))
        widget->AddDisplayScore();
}

// --- What flies ---

void Match3UI::FlyBlock(FloaterManager& pool, Block& block, const Sprite* icon, const SceneObject& target,
                        std::function<void(FloaterBase&)> landed) {
    // The cast is unchecked, so the pools passed in here must hold floaters of this type.
    auto& floater = static_cast<Floater&>(pool.GetUnusedFloater());
    // Floaters are used again, so callback, picture and tint are all set anew before the flight
    // begins.
    floater.OnTargetReached = std::move(landed);
    floater.Image->Picture = icon ? icon : block.BlockSpriteRenderer->Picture;
    floater.TrailRenderer->Tint = block.PopColor;
    floater.FlyFromTo(block.Object(), target);
}

void Match3UI::FlyToLawnMower(LawnMower& lawnMower, Block& block) {
    // The counter is taken before the flight and held by the callback, so the board counts as
    // collecting until the picture lands. It is released before the mower is looked at, and so
    // also when the mower has gone in the meantime.
    FlyBlock(*LawnMowerFloaterManager, block, nullptr, lawnMower.Object(),
             [mower = Ref<LawnMower>(lawnMower),
              busy = Game().Collecting.Take("lawn mower")](FloaterBase&) mutable {
                 busy.Release();
                 if (mower)
                     mower->FloaterTargetReached();
             });
}

void Match3UI::FlyToTableCloth(TableCloth& tableCloth, Block& block) {
    // Works like the flight to the mower, but aims at a separate target object of the cloth.
    FlyBlock(*TableClothFloaterManager, block, nullptr, *tableCloth.FloaterTarget,
             [cloth = Ref<TableCloth>(tableCloth),
              busy = Game().Collecting.Take("table cloth")](FloaterBase&) mutable {
                 busy.Release();
                 if (cloth)
                     cloth->FloaterTargetReached();
             });
}

// --- The colour bar ---

void Match3UI::FlySparks(Block& booster, int sparks) {
    for (int i = 0; i < sparks; ++i) {
        auto& floater = static_cast<FloaterGuidingMissile&>(ColorBoosterFloaterManager->GetUnusedFloater());
        // Every spark reports its own landing, so 3 sparks make 3 calls; with 0 nothing flies and
        // nothing is reported.
        floater.OnTargetReached = [](FloaterBase&) { Game().OnSparkLanded(); };
        floater.FlyFromTo(booster.Object(), GUIBar->ColorBoosterBug->Object());
    }
}

void Match3UI::OnChargeChanged(bool wasFull) {
    // A bar that was full already has no room to grow, so the lesson is tried in place of the
    // bump. The bar is brought up to date in both cases.
    if (wasFull)
        Match3Tutorials::Instance->FireFlyChargeTutorial();
    else
        GUIBar->BumpColorBug();
    AudioManager::Play(wasFull ? "boosters/bar-full" : "boosters/charge");
    GUIBar->UpdateColorBoosterBar();
}

// --- Lessons ---

void Match3UI::ShowShuffleTutorial(std::function<void()> finished) {
    GameTutorials& tutorials = *GameTutorials::Instance;
    SceneObject& button = ShuffleSkillButton->Object();
    tutorials.ShowTextTutorial("TUTORIALS/TUTORIAL_SHUFFLE_2", {0, -GameTutorials::InStrip});
    tutorials.AddCircleToOverlay(button.Position());
    tutorials.ShowButtonTutorial(button, false);
    tutorials.ShowHintArrow(button);
    tutorials.OnTutorialFinished = [finished = std::move(finished)] {
        if (!Match3GameData::Stats->ShufflesUsed.empty()) // a firefly that came just then keeps the board busy
            Player::Instance.AddSeenTutorial(LessonTags::Shuffle);
        // Runs whether or not a shuffle took place, so the caller can go on even when the lesson
        // stays unseen.
        if (finished)
            finished();
    };
}

// --- The level is lost, or left ---

void Match3UI::OfferMoves() {
    // An offer that is already open is left alone; going on would close the dialogs and open it
    // afresh.
    if (OutOfMovesDialog->Opened)
        return;
    Dialogs::CloseAll(); // who was about to leave, or to buy a tool, may think again
    MenuButtons->CloseButtons();
    OutOfMovesDialog->OpenDialog();
}

void Match3UI::AskToLeave() {
    Tools& tools = *Game().Tools;
    // One press does one thing: a tool in hand is put back, else a test ends, else the question
    // appears.
    if (tools.CanBePutBack())
        return tools.SelectPowerUp(Tools::None); // first the tool is put back
    if (Game().Visit->IsTestLevel)
        return Game().Visit->StopTest();
    LeavingAlreadyDialog->OpenDialog();
    MenuButtons->CloseButtons();
}

// --- It is won ---

void Match3UI::OnLevelWon() {
    MenuButtons->Object().SetActive(false);
    Dialogs::CloseAll(); // also the shop, which would go along into the house
    AnchorXTo(*SkillsBar, BarsLeaveBy, 0.5).With(Ease::InBack);
}

void Match3UI::GoalsToCoins() {
    AllGoalsCompleteDialog->Object().SetActive(true);
    // Every coin that lands plays this same sound, so it is rewound before the first of them
    // arrives.
    AudioManager::Rewind("currency/climb");
}

void Match3UI::SpawnBoosterCoin(Vec3 from, int value) {
    Vec3 to = GUIBar->CoinImage->Object().Position();
    // Each coin is a floater of its own and adds 1 on landing, so a value of 3 raises the
    // displayed number in three steps.
    for (int i = 0; i < value; ++i) {
        auto& floater = static_cast<Floater&>(CoinFloaterManager->GetUnusedFloater());
        floater.OnTargetReached = [this](FloaterBase&) { OnCoinFloaterReached(); };
        floater.JumpPower = EngineRandom::Real(0.5f, 2);
        // The last argument grows with the flat distance, leaving depth out: 10 units give 0.5 to
        // 0.7. This and the random jump power keep coins from the same place from moving as one.
        floater.FlyFromTo(from, to, Distance(from.XY(), to.XY()) * EngineRandom::Real(0.05f, 0.07f));
    }
}

void Match3UI::OnCoinFloaterReached() {
    AudioManager::Play("currency/climb");
    // Goes before the effects; the bar reads the displayed value again in its next update, so the
    // label needs no call.
    Match3GameData::Stats->Coins.AddDisplay(1);
    GUIBar->OnCoinFloaterReached();
}

void Match3UI::OnLevelEndSequenceEnd() {
    SkipEndSequenceButton->SetActive(false);
    AnchorXTo(*GUIBar->Object().Rect(), -BarsLeaveBy, 0.5).With(Ease::InBack);
    // The board leaves, and the place where it stood is seen as a whole.
    BackgroundFadeIn->Picture = Game().WeatherControl->BackgroundImage->Picture;
    // The picture is set before the object is switched on, so no older one can show during the
    // fade.
    BackgroundFadeIn->Object().SetActive(true);
    FadeTo(*BackgroundFadeIn, 1, 0.5);
    LiveOpsEventsBadgesPanel->ActivateIfNeeded();
    LiveOpsEventsBadgesPanel->SetInteractive(false); // a dialog of theirs would be in the way of what follows
    // Without a handler the answer is no. The first test is needed because calling an empty
    // std::function throws. The answer is kept for OnLevelGained.
    piggyBankShows = OpenPiggyBankIfNeeded && OpenPiggyBankIfNeeded();
}

void Match3UI::OnLevelGained() {
    // Must follow OnLevelEndSequenceEnd, which sets the flag. If the piggy bank shows, it opens
    // the last screen itself when it has ended, and doing so here would open it too early.
    if (!piggyBankShows)
        ShowLevelEndScreen();
}

void Match3UI::ShowLevelEndScreen() {
    LevelEndDialog->Object().SetActive(true);
    // Takes back the block that OnLevelEndSequenceEnd put on the badges; from here on their
    // dialogs are no longer in the way.
    LiveOpsEventsBadgesPanel->SetInteractive(true);
    // The currency bar may not exist, and then the screen opens without it.
    if (CurrencyUI* bar = CurrencyUI::Instance.Get()) {
        constexpr bool animated = true, endOfLevel = true;
        bar->Show(animated, endOfLevel);
        bar->Diamonds.Bar->SetActive(true);
    }
}

}
