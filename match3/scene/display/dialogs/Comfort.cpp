/*
 * Shows a figure with a speech balloon and a heart with the number of lives next to a dialog. Show
 * sets the state from before the loss, then a sequence breaks the heart, cheers up the face and
 * opens the balloon. The words depend on the goal that was furthest from done. FitBesideDialog
 * places and scales the whole corner, at each Show and whenever the window changes its shape.
 */
#include "match3/scene/display/dialogs/Comfort.h"

#include "base/Text.h"
#include "kit/Kit.h"
#include "match3/model/Goals.h"
#include "platform/Interface.h"
#include "platform/Localisation.h"
#include "session/Losses.h"
#include "session/Player.h"
#include "story/people/Character.h"
#include "story/people/Figures.h"
#include "story/people/Gestures.h"

#include <algorithm>

namespace ORVO::Match3 {

namespace {

constexpr float HeartSize = 170;
constexpr float FromDialog = 270, CornerWidth = 490, Ground = -480; // of the corner, beside the dialog's edge
constexpr float DialogEdge = -470, DialogFoot = -460;
constexpr float Top = 450; // of her words

// About what was missing most.
std::string KindWords(const LevelInternal& board) {
    const Goal* hardest = nullptr;
    int missing = 0;
    // The share still missing, so that goals of different sizes compare: 5 of 20 left is 0.25, 3
    // of 6 left is 0.5 and counts as harder. On a tie the earlier goal stays.
    auto left = [](const Goal& goal) { return float(goal.Needed - goal.Collected) / float(goal.Needed); };
    for (const Goal& goal : board.Goals) {
        missing += std::max(goal.Needed - goal.Collected, 0);
        if (!hardest || left(goal) > left(*hardest))
            hardest = &goal;
    }
    std::string term = "LEVEL/LOST/FRUIT";
    if (hardest) {
        std::string_view picture = KindOf(hardest->GoalType).Picture;
        // The part behind the slash. Without a slash, npos + 1 wraps round to 0 and the whole name
        // is used.
        std::string own = "LEVEL/LOST/" + std::string(picture.substr(picture.find('/') + 1));
        if (Localisation::Has(own))
            term = own;
    }
    std::string words = Localisation::Translate(term);
    // The extra sentence needs exactly one missing piece over all goals together, not one in the
    // hardest goal.
    return missing == 1 ? Localisation::Translate("LEVEL/LOST/ONE_SHORT") + " " + words : words;
}

}

Comfort& Comfort::Build(SceneObject& dialog) {
    SceneObject& corner = UI::Area(dialog, "Comfort", {DialogEdge - FromDialog, 0}, {400, 1000});
    corner.SetActive(false); // a figure wakes up when it is complete
    auto& comfort = corner.Add<Comfort>();
    SceneObject& person = UI::Area(corner, "Person", {-30, Ground}, {100, 100});
    comfort.Character = person.Add<ORVO::Character>();
    Figures::Build(person, *comfort.Character, "nora", 1.15f);
    comfort.Balloon = UI::Balloon(corner, {0, 190}, {430, 210});
    comfort.Words = UI::Text(*comfort.Balloon, UI::Plain(""), {0, 2}, {380, 180}, 36);

    SceneObject& heart = UI::Area(corner, "Heart", {186, -390}, {HeartSize, HeartSize});
    comfort.Heart = heart;
    UI::Picture(heart, "icon/heart", {0, 0}, {HeartSize, HeartSize});
    comfort.LivesText = UI::BrightText(heart, UI::Plain(""), {0, 8}, {130, 100}, 84);
    for (Ref<Image>& half : comfort.halves) {
        half = UI::Picture(corner, "icon/heart", {186, -390}, {HeartSize, HeartSize});
        half->Shape = Image::Mode::Horizontal;
        half->Fill = 0.5f;
        half->Object().SetActive(false);
    }
    WindowReshaped().Add(comfort, &Comfort::FitBesideDialog);
    return comfort;
}

void Comfort::Show(LevelInternal& board, int livesLost) {
    const int lives = Player::Instance.GetRealLives();
    Object().SetActive(true);
    FitBesideDialog();
    Heart->SetActive(livesLost > 0 || Deeds::NextLossCostsLife());
    // Lives are already counted without the lost one. With 4 left and 1 lost this shows 5, and the
    // sequence turns it into 4 when the heart breaks.
    LivesText->SetText(ToText(lives + livesLost));
    Words->SetText(KindWords(board));
    Balloon->SetLocalScale(0);
    Character->PlayFaceAnimation(Gestures::Face("sad"), 0.1f);
    // Stops a sequence from an earlier Show, whose calls would otherwise change the face and the
    // number in the middle of the new one.
    story.Kill();
    story = Sequence(*this);
    if (livesLost > 0)
        story.Pause(0.9).Call([this, lives] {
            LivesText->SetText(ToText(lives));
            BreakHeart();
        });
    story.Pause(0.6)
        .Call([this] { Character->PlayFaceAnimation(Gestures::Face("happy"), 0.2f); })
        .Append(ScaleTo(*Balloon, 1, 0.3).With(Ease::OutBack));
}

// In a narrow window she is smaller, and keeps her feet on the ground. An upright one has more room below.
void Comfort::FitBesideDialog() {
    const Vec2 window = Object().Parent()->Rect()->Size();
    // In a window 1920 wide this is (960 - 470) / 490 = 1, the full size. At 1600 it is about
    // 0.67.
    const float beside = std::min(1.0f, (window.X / 2 + DialogEdge) / CornerWidth);
    const float below = std::min(1.0f, (window.Y / 2 + DialogFoot) / (Top - Ground + 30));
    // The place that allows the larger figure wins. At 1080 by 2400 beside gives 0.14 and below
    // 0.77, so she goes under the dialog.
    const float scale = std::max(beside, below);
    Object().SetLocalScale(scale);
    // Beside, the shift in Y makes up for the scaling, so that Ground stays at -480 at any scale.
    // Below, the top of her words lands on DialogFoot.
    Object().Rect()->SetAnchoredPosition(beside >= below
                                             ? Vec2{DialogEdge - FromDialog * scale, Ground * (1 - scale)}
                                             : Vec2{0, DialogFoot - Top * scale});
}

// Its halves fall apart, and the next one is there.
void Comfort::BreakHeart() {
    for (int side : {-1, 1}) {
        Image& half = *halves[side > 0];
        SceneObject& piece = half.Object();
        piece.SetActive(true);
        piece.SetLocalScale({float(-side), 1, 1}); // the right one is the left one in a mirror
        // An earlier break has left the piece faded out and moved away, so alpha and position are
        // set anew.
        half.SetAlpha(1);
        Vec3 place = Heart->LocalPosition();
        piece.SetLocalPosition(place);
        JumpLocalTo(piece, place + Vec3(float(side) * 110, -170), 90, 1, 0.8);
        RotateTo(piece, {0, 0, float(side) * -50}, 0.8);
        FadeTo(half, 0, 0.8).With(Ease::InCubic);
    }
    Heart->SetLocalScale(0.3f);
    ScaleTo(*Heart, 1, 0.5).With(Ease::OutBack);
}

}
