#include "social/visit/RatingDialog.h"

#include "kit/Kit.h"
#include "kit/Skins.h"
#include "platform/Engine.h"
#include "platform/Tween.h"
#include "session/BackendSession.h"
#include "session/CurrentTitle.h"
#include "session/Deeds.h"
#include "session/Match3GameData.h"
#include "session/Player.h"
#include "session/services/FriendRequestManager.h"
#include "session/services/Support.h"
#include "story/people/Character.h"
#include "story/people/Figures.h"

#include <algorithm>

namespace ORVO {

namespace {

// Some have seen it before the game noted down at which level.
void GuessLastSeenLevel(Player& player, const std::vector<int>& levels) {
    if (player.RatingPromptTime <= 0 || player.RatingPromptLastSeenLevel != 0)
        return;
    if (player.CurrentLevel >= levels.back())
        player.RatingPromptLastSeenLevel = levels[levels.size() > 1 ? levels.size() - 2 : 0];
    else
        for (int level : levels)
            if (level < player.CurrentLevel)
                player.RatingPromptLastSeenLevel = level;
}

}

bool RatingDialog::CanBeShown() {
    Player& player = Player::Instance;
    if (player.RatingPromptRated || !BackendSession::GetFeatureToggle("ReviewPrompt") ||
        !player.LastMatch3Stats || !player.LastMatch3Stats->Won)
        return false;
    const auto& settings = CurrentTitle().Globals.ReviewDialog;
    std::vector<int> levels = settings ? settings->LevelsToShow : std::vector<int>{15};
    if (levels.empty())
        return false;
    GuessLastSeenLevel(player, levels);
    auto next = std::upper_bound(levels.begin(), levels.end(), player.RatingPromptLastSeenLevel);
    return next != levels.end() && player.CurrentLevel >= *next;
}

bool RatingDialog::OpenDialog() {
    if (!Dialog::OpenDialog())
        return false;
    ScreenIntro->SetActive(true);
    ScreenLike->SetActive(false);
    ScreenNoLike->SetActive(false);
    Deeds::SeeRatingPrompt();
    return true;
}

void RatingDialog::OnLikeGameClick(bool liked) {
    ScreenIntro->SetActive(false);
    ScreenLike->SetActive(liked);
    ScreenNoLike->SetActive(!liked);
    PunchScale(*TextBalloon, {0.2f, 0.2f, 0.2f}, 0.3);
    answered = Time::Game();
}

// A hasty second tap was meant for the question before.
bool RatingDialog::IsHasty() const { return Time::Game() < answered + 0.5; }

void RatingDialog::OnRateClick(bool rate) {
    if (IsHasty())
        return;
    if (rate) {
        InvitationLinks::OpenStore();
        Deeds::RateGame();
    }
    CloseDialog();
}

void RatingDialog::OnHelpClick(bool needHelp) {
    if (IsHasty())
        return;
    if (needHelp)
        Support::OpenConversationScreen({{"channel", {"dd", "Rating prompt"}}});
    CloseDialog();
}

RatingDialog& RatingDialog::Build(SceneObject& canvas) {
    auto& dialog = UI::Fill(canvas, "RatingDialog").Add<RatingDialog>();
    dialog.CloseWorldUI = true;
    SceneObject& panel = UI::DialogPanel(dialog, "", {1120, 600});
    SceneObject& person = UI::Area(panel, "Person", {-385, -250}, {100, 100});
    Figures::Build(person, person.Add<Character>(), "nora", 1.15f);
    SceneObject& balloon = UI::Area(panel, "Balloon", {150, 100}, {640, 230});
    UI::Dress(balloon, UI::Skins::Bubble);
    Image& tail = UI::Picture(balloon, "ui/bubble-tail", {0, 0});
    tail.Object().SetLocalRotation(Quat::AboutZ(-90)); // to who speaks
    tail.Object().SetLocalPosition({-320 - tail.Picture->Height / 2 + 7, 0, 0});
    dialog.TextBalloon = balloon;

    using Answer = void (RatingDialog::*)(bool);
    auto screen = [&](const char* question, const char* yes, const char* no, Answer answer) {
        SceneObject& area = UI::Area(panel, question, {150, 0}, {700, 500});
        UI::Text(area, question, {0, 100}, {560, 180}, UI::Large);
        UI::GreenButton(area, yes, {176, -150}, {340, 130}).Clicked.Add(dialog, [&dialog, answer] {
            (dialog.*answer)(true);
        });
        UI::OrangeButton(area, no, {-176, -150}, {340, 130}).Clicked.Add(dialog, [&dialog, answer] {
            (dialog.*answer)(false);
        });
        return Ref<SceneObject>(area);
    };
    dialog.ScreenIntro = screen("DIALOGS/RATING/INTRO", "DIALOGS/RATING/YES", "DIALOGS/RATING/NO",
                                &RatingDialog::OnLikeGameClick);
    dialog.ScreenLike = screen("DIALOGS/RATING/LIKE", "DIALOGS/RATING/RATE", "DIALOGS/RATING/NOT_NOW",
                               &RatingDialog::OnRateClick);
    dialog.ScreenNoLike = screen("DIALOGS/RATING/HELP", "DIALOGS/RATING/CONTACT", "DIALOGS/RATING/CLOSE",
                                 &RatingDialog::OnHelpClick);
    return dialog;
}

}
