#include "match3/scene/display/dialogs/OutOfMovesDialog.h"

#include "base/Text.h"
#include "kit/Kit.h"
#include "kit/audio/AudioManager.h"
#include "match3/scene/display/bars/DifficultyLook.h"
#include "match3/scene/display/bars/Match3UI.h"
#include "match3/scene/display/bars/PowerUpsGUI.h"
#include "match3/scene/display/dialogs/DontGiveUpNowDialog.h"
#include "match3/scene/display/dialogs/LeavingAlreadyDialog.h"
#include "match3/scene/play/Match3Game.h"
#include "session/Match3GameData.h"
#include "session/PlayFabManager.h"
#include "session/Player.h"
#include "session/services/GameAnalytics.h"

#include <algorithm>

namespace ORVO::Match3 {

namespace {

constexpr int HighestTier = 7;

Match3Game& Game() { return *Match3Game::Instance; }
DontGiveUpNowDialog& LastWarning() { return *Game().Match3UI->DontGiveUpNowDialog; }

// The first is what it is all about; of the four after it each sets a booster on the board, by its radius.
constexpr const char* ItemIds[] = {"extra_moves_move",
                                   "extra_moves_booster1",
                                   "extra_moves_booster2",
                                   "extra_moves_booster3",
                                   "extra_moves_booster4",
                                   "extra_moves_colorbug",
                                   "power_1"};
enum { Moves, Booster1, ColorBug = 5, Shears };

const CatalogItem* FindBundle(int tier) {
    const CatalogItem* bundle = PlayFabManager::Title.ItemCatalog.Find(Format("extra_moves_tier_{0}", tier));
    return bundle && bundle->Bundle && bundle->VirtualCurrencyPrices.Contains(Currency::Coins) ? bundle
                                                                                               : nullptr;
}

}

OutOfMovesDialog& OutOfMovesDialog::Build(SceneObject& canvas) {
    auto& dialog = UI::Fill(canvas, "OutOfMovesDialog").Add<OutOfMovesDialog>();
    SceneObject& panel = UI::DialogPanel(dialog, "LEVEL/OUT_OF_MOVES/TITLE", {960, 800}, false);
    UI::CloseButton(panel).Clicked.Add(dialog, &OutOfMovesDialog::OnCloseClick);
    SceneObject& goals = UI::Row(panel, {0, 180}, {700, 200}, 48);
    for (Ref<Match3UIGoal>& goal : dialog.MatchGoals)
        goal = Match3UIGoal::Build(goals, {0, 0}, 174, Match3UIGoal::Shows::Result);

    UI::Text(panel, "LEVEL/OUT_OF_MOVES/OFFER", {0, 36}, {760, 56});
    SceneObject& offer = UI::Row(panel, {0, -86}, {820, 170}, 20);
    for (const char* id : ItemIds) {
        Image& item = UI::Slot(offer, ("item/" + std::string(id)).c_str(), {0, 0}, 160);
        dialog.Rewards.push_back({id, *item.Object().Parent(), item.Object().GetInChildren<Label>()});
    }

    UI::KitButton& button = UI::PriceButton(panel, {0, -270}, {600, 160});
    button.Clicked.Add(dialog, &OutOfMovesDialog::OnPlayOnClick);
    dialog.PlayOnButton = button.Object();
    dialog.PlayOnPriceText = button.Object().GetInChildren<Label>();
    // The coin and the price leave room for the word before them.
    dialog.PlayOnPriceText->Object().Rect()->Centre({195, 10}, {150, 100});
    button.Object().FindChild("Icon")->Rect()->Centre({75, 10}, {80, 80});
    UI::BrightText(button.Object(), "LEVEL/OUT_OF_MOVES/PLAY_ON", {-130, 10}, {280, 100}, 66)
        .SetLook("white-orange");
    dialog.Object().SetActive(false);
    return dialog;
}

bool OutOfMovesDialog::OpenDialog() {
    Game().Match3UI->LeavingAlreadyDialog->CloseDialog();
    if (!Dialog::OpenDialog())
        return false;
    AudioManager::Play("level/out-of-moves");
    const LevelInternal& board = Game().Board();
    SetGoals(MatchGoals, board.Goals, board.Settings->Difficulty);
    DressPanel(*Object().FindChild("Panel"), board.Settings->Difficulty);
    quit = false;
    BuildOffer();
    return true;
}

void OutOfMovesDialog::BuildOffer() {
    tier = std::min(HighestTier, Match3GameData::Stats->Fails);
    const CatalogItem* bundle = FindBundle(tier);
    PlayOnButton->SetActive(bundle != nullptr);
    price = bundle ? bundle->VirtualCurrencyPrices.At(Currency::Coins) : 0;
    PlayOnPriceText->SetText(ToText(price));
    for (Reward& reward : Rewards) {
        reward.Amount = 0;
        if (bundle)
            reward.Amount = int(std::count(bundle->Bundle->BundledItems.begin(),
                                           bundle->Bundle->BundledItems.end(), reward.ItemId));
        reward.Slot->SetActive(reward.Amount > 0);
        bool isMoves = &reward == &Rewards[Moves];
        reward.AmountText->SetText(isMoves             ? Format("+{0}", reward.Amount)
                                   : reward.Amount > 1 ? Format("x{0}", reward.Amount)
                                                       : "");
    }
}

void OutOfMovesDialog::OnPlayOnClick() {
    const CatalogItem* bundle = FindBundle(tier);
    if (!Interactable || !bundle || !Player::Instance.TryCoinPurchase(price, "out_of_moves"))
        return;
    PlayFabManager::PurchaseItem(bundle->ItemId);
    Match3GameData::Stats->ExtraMovesTiers = tier;
    RewardPlayer(*bundle);
    Game().ContinueLevel();
    GameAnalytics::TrackCustomEvent("level_continue",
                                    {{"level", Player::Instance.CurrentLevel},
                                     {"level_name", Player::Instance.CurrentLevelName},
                                     {"tier", tier},
                                     {"fails", Match3GameData::Stats->Fails},
                                     {"dont_give_up", false},
                                     {"live_event_id", 0}},
                                    true);
    LastWarning().CloseDialog();
    CloseDialog();
}

void OutOfMovesDialog::RewardPlayer(const CatalogItem& bundle) {
    int moves = Rewards[Moves].Amount;
    Game().Level->AmountOfMoves.AddRealAndDisplay(moves);
    Match3GameData::Stats->MovesGainedPurchase += moves;
    Player::Instance.AddCatalogItem(bundle, true); // the shears
    if (Rewards[Shears].Amount > 0)
        Game().Match3UI->PowerUpsGUI->UpdatePowerUpCounts(0);
    LevelStartBoosters boosters;
    for (const std::string& item : bundle.Bundle->BundledItems)
        for (int radius = 1; radius <= 4; ++radius)
            if (item == ItemIds[Booster1 + radius - 1])
                boosters.BoostersToSpawn.push_back(radius);
    boosters.ColorBoostersToSpawn = Rewards[ColorBug].Amount;
    if (boosters.HasAnythingToSpawn())
        Game().SpawnBoosters(std::move(boosters));
}

void OutOfMovesDialog::OnCloseClick() {
    if (!Interactable)
        return;
    if (!std::exchange(quit, true))
        return LastWarning().OpenDialogFrom(DontGiveUpNowDialog::FromDialog::OutOfMoves);
    LastWarning().CloseDialog();
    LastWarning().OnQuit();
}

}
