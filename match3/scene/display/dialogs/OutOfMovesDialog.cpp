/*
 * Offers extra moves for coins when a try has run out of them, and makes room so that the board
 * stays in view. Opening copies the goals into the window, fills the offer from the current bundle
 * and then lets FindPlace choose between a tall panel beside the board and a low one beneath it.
 * That choice also moves the board's camera and the side bars, which closing puts back. A purchase
 * closes the window; the close button goes to a warning first.
 */
#include "match3/scene/display/dialogs/OutOfMovesDialog.h"

#include "base/Text.h"
#include "kit/Kit.h"
#include "kit/StringUtils.h"
#include "kit/audio/AudioManager.h"
#include "kit/currency/CurrencyUI.h"
#include "kit/dialogs/Overlay.h"
#include "match3/model/Goals.h"
#include "match3/scene/display/BoardCamera.h"
#include "match3/scene/display/bars/DifficultyLook.h"
#include "match3/scene/display/bars/Match3GUIBar.h"
#include "match3/scene/display/bars/Match3UI.h"
#include "match3/scene/display/bars/PowerUpsGUI.h"
#include "match3/scene/display/dialogs/DontGiveUpNowDialog.h"
#include "match3/scene/play/ExtraMoves.h"
#include "match3/scene/play/Match3Game.h"
#include "platform/Drawing.h"
#include "platform/Localisation.h"
#include "platform/Tween.h"
#include "player/title/Catalog.h"
#include "session/Player.h"

#include <algorithm>

namespace ORVO::Match3 {

namespace {

// The first is what it is all about.
constexpr const char* ItemIds[] = {"extra_moves_move",
                                   "extra_moves_booster1",
                                   "extra_moves_booster2",
                                   "extra_moves_booster3",
                                   "extra_moves_booster4",
                                   "extra_moves_colorbug",
                                   "power_1"};
// Positions in ItemIds, and so in Rewards, which Build fills in the same order. Whoever adds or
// moves an id has to adjust them.
enum { Moves, Shears = 6 };

// Panel sizes beside the board and below it. PanelBeside tells the two layouts apart by comparing
// with Standing.
constexpr Vec2 Standing = {960, 800}, Lying = {1300, 440};

// Where the board and the window want to be.
void SlideBars(bool away) {
    // The goals' bar leaves to the left (-1) and the skills' bar to the right (1); coming back,
    // both return to anchor 0.
    const Match3UI& display = *Match3UI::Instance;
    for (const auto& [bar, side] :
         {std::pair(display.GUIBar->Object().Rect(), -1), {display.SkillsBar.Get(), 1}})
        AnchorXTo(*bar, away ? float(side) * Match3UI::BarsLeaveBy : 0, 0.35)
            .With(away ? Ease::InSine : Ease::OutSine);
}

}

OutOfMovesDialog& OutOfMovesDialog::Build(SceneObject& canvas) {
    auto& dialog = UI::Fill(canvas, "OutOfMovesDialog").Add<OutOfMovesDialog>();
    SceneObject& panel = UI::DialogPanel(dialog, "LEVEL/OUT_OF_MOVES/TITLE", Standing, false);
    dialog.panel = panel.Rect();
    dialog.Overlay->VisibleAlphaStrength = 0.25f;
    UI::CloseButton(panel).Clicked.Add(dialog, &OutOfMovesDialog::OnCloseClick);
    SceneObject& goals = UI::Row(panel, {0, 180}, {420, 200}, 48);
    dialog.goals = goals.Rect();
    for (Ref<Match3UIGoal>& goal : dialog.MatchGoals)
        goal = Match3UIGoal::Build(goals, {0, 0}, 174, Match3UIGoal::Shows::Result);

    dialog.OfferText = UI::Text(panel, "LEVEL/OUT_OF_MOVES/OFFER", {0, 36}, {760, 56}).Object();
    dialog.Offer = dialog.OfferText->Get<Localiser>();
    dialog.CoinsText = UI::Counter(dialog.Object(), "icon/coin", UI::TopRight(40, 30));
    // Lets OnUpdate fade picture and number together.
    dialog.CoinsText->Object().Parent()->Add<CanvasGroup>();
    SceneObject& offer = UI::Row(panel, {0, -86}, {820, 170}, 20);
    dialog.bundle = offer.Rect();
    for (const char* id : ItemIds) {
        Image& item = UI::Slot(offer, ("item/" + std::string(id)).c_str(), {0, 0}, 160);
        // Keeps the slot around the picture, so that BuildOffer can switch off the whole place and
        // the row holds only what the bundle contains.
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
    WindowReshaped().Add(dialog, &OutOfMovesDialog::OnReshaped);
    return dialog;
}

bool OutOfMovesDialog::OpenDialog() {
    if (!Dialog::OpenDialog())
        return false;
    AudioManager::Play("level/out-of-moves");
    // Goals and difficulty are read anew at each opening, as the window is built once and used for
    // later tries too.
    const LevelInternal& board = Game().Board();
    SetGoals(MatchGoals, board.Goals, board.Settings->Difficulty);
    DressPanel(*Object().FindChild("Panel"), board.Settings->Difficulty);
    // Has to come before FindPlace: it shows the offer's text whenever there is a bundle, and
    // FindPlace hides it again in the low layout. The other way round the text would stand in a
    // panel without room for it.
    BuildOffer();
    FindPlace();
    return true;
}

bool OutOfMovesDialog::CloseDialog() {
    if (!Dialog::CloseDialog())
        return false;
    BoardCamera& board = *Game().MainCamera->Get<BoardCamera>();
    // Takes back both camera moves without asking which one FindPlace had made.
    board.StepAside(false);
    board.KeepAbove(0);
    SlideBars(false);
    return true;
}

// Beside the board, which takes the bar's place: its goals are here, too. Else it lies below.
void OutOfMovesDialog::FindPlace() {
    BoardCamera& board = *Game().MainCamera->Get<BoardCamera>();
    constexpr float ribbon = 70, least = 0.68f;
    constexpr float rim = 24, title = 44; // the panel's distance to the edge, and what stands out above it
    const Vec2 screen = Object().Rect()->Size();
    // Full size needs 1030 of room, panel and ribbon together. With 824 the scale is 0.8 and the
    // panel stands beside the board; with 600 it would be 0.58, under the least of 0.68, so the
    // panel lies below.
    const float room = board.RoomBeside(), besideScale = std::min(1.0f, room / (Standing.X + ribbon));
    const bool beside = besideScale >= least;
    // Lying, it shrinks only when the window is narrower than 1348, which is the panel with a rim
    // on both sides.
    const float scale = beside ? besideScale : std::min(1.0f, screen.X / (Lying.X + 2 * rim));
    const bool upright = !beside && screen.X < 1.2f * screen.Y; // or nearly: the board can rise to make room
    if (beside)
        board.StepAside(true);
    else if (upright)
        board.KeepAbove(rim + (Lying.Y + title) * scale);
    // The bars stay only when the panel lies low in a wide window, where the board is not moved.
    SlideBars(beside || upright);
    panel->Object().SetLocalScale(scale);
    panel->SetSize(beside ? Standing : Lying);
    // Offsets from the middle. Beside: with a screen 2000 wide and 900 of room, the free strip has
    // its middle at 550, and the panel sits 24 to the left of that, at 526. Below: with a height
    // of 1000 and scale 1 the result is -256, so the lower edge is at -476, one rim above the
    // screen's edge at -500.
    panel->SetAnchoredPosition(beside ? Vec2{(screen.X - room) / 2 - 24, -30}
                                      : Vec2{0, (Lying.Y * scale - screen.Y) / 2 + rim});
    // The standing places are those from Build. Lying, the goals move to the left and the bundle
    // to the right, on one line.
    goals->SetAnchoredPosition(beside ? Vec2{0, 180} : Vec2{-400, 56});
    bundle->SetAnchoredPosition(beside ? Vec2{0, -86} : Vec2{190, 56});
    PlayOnButton->Rect()->SetAnchoredPosition({0, beside ? -270.0f : -124.0f});
    if (!beside)
        OfferText->SetActive(false);
}

void OutOfMovesDialog::OnReshaped() {
    // A closed window must not move the board.
    if (!Opened)
        return;
    BoardCamera& board = *Game().MainCamera->Get<BoardCamera>();
    // FindPlace switches on at most one of the two and clears neither, so a window turned from
    // wide to tall would otherwise leave the board both aside and raised.
    board.StepAside(false);
    board.KeepAbove(0);
    // Brings back the offer's text, which the low layout may have hidden.
    BuildOffer();
    FindPlace();
}

const UiRect* OutOfMovesDialog::PanelBeside() const {
    // FindPlace sets exactly one of the two sizes, and the scale is kept apart from them, so the
    // comparison holds for a shrunken panel as well.
    return panel->Size() == Standing ? panel.Get() : nullptr;
}

void OutOfMovesDialog::OnUpdate() {
    CoinsText->SetText(StringUtils::GetNumberString(Player::Instance.Coins.GetDisplayValue()));
    // The shop brings counters of its own, from above into the same corner.
    if (const CurrencyUI* bar = CurrencyUI::Instance.Get())
        CoinsText->Object().Parent()->Get<CanvasGroup>()->Alpha =
            Clamp(bar->Object().Rect()->AnchoredPosition().Y / 100, 0, 1);
}

// Each of them takes many moves.
static bool IsBig(GoalType type) {
    return type == GoalType::Hidden || type == GoalType::Falling || type == GoalType::GardenHose;
}

// A tenth of the work is left, or no more than a few pieces of a level that is half won.
static bool IsClose(LevelInternal& board) {
    double left = 0;
    int pieces = 0;
    constexpr int many = 10;
    // Sums the open share of the goals, and the pieces still missing. A goal collected beyond its
    // need counts as 0 pieces, not as fewer, so it cannot hide what others lack. One big piece
    // counts as 10 and so rules out the way by few pieces.
    for (const Goal& goal : board.Goals) {
        left += 1 - GetGoalCompletionPercentage(goal, board);
        pieces += std::max(goal.Needed - goal.Collected, 0) * (IsBig(goal.GoalType) ? many : 1);
    }
    left /= double(board.Goals.size());
    // The share is the average over the goals: one done and one with a fifth open give 0.1, which
    // is close. A single goal half done with 3 ordinary pieces missing is close as well; with 4 it
    // is not.
    return left <= 0.1 || (pieces <= 3 && left <= 0.5);
}

void OutOfMovesDialog::BuildOffer() {
    Offer->SetTerm(IsClose(Game().Board()) ? "LEVEL/OUT_OF_MOVES/OFFER" : "LEVEL/OUT_OF_MOVES/OFFER_ANYWAY");
    // Null when nothing is for sale: then button and text vanish, the amounts become 0 and with
    // them the slots go.
    const CatalogItem* bundle = ExtraMoves::GetBundle();
    for (const Ref<SceneObject>& part : {PlayOnButton, OfferText})
        part->SetActive(bundle != nullptr);
    PlayOnPriceText->SetText(
        StringUtils::GetNumberString(bundle ? bundle->VirtualCurrencyPrices.At(Currency::Coins) : 0));
    for (Reward& reward : Rewards) {
        reward.Amount = bundle ? ExtraMoves::CountIn(*bundle, reward.ItemId) : 0;
        reward.Slot->SetActive(reward.Amount > 0);
        bool isMoves = &reward == &Rewards[Moves];
        // Moves read "+5", several of another item "x2", and a single one has no number.
        reward.AmountText->SetText(isMoves             ? Format("+{0}", reward.Amount)
                                   : reward.Amount > 1 ? Format("x{0}", reward.Amount)
                                                       : "");
    }
}

void OutOfMovesDialog::OnPlayOnClick() {
    // A tap while the window is still moving does nothing, and when the purchase fails the window
    // stays open.
    if (!HasSettled() || !ExtraMoves::Buy(Game()))
        return;
    // Rewards still describes the bundle just bought, as only BuildOffer changes it. The tool in
    // it has its count on the bar, which needs a refresh.
    if (Rewards[Shears].Amount > 0)
        Match3UI::Instance->PowerUpsGUI->UpdatePowerUpCounts(0);
    CloseDialog();
}

void OutOfMovesDialog::OnCloseClick() {
    // Closes nothing here: the decision is left to the warning.
    if (HasSettled())
        Match3UI::Instance->DontGiveUpNowDialog->Warn();
}

}
