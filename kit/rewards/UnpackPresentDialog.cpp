/*
 * Runs a reward scene as tweens held in `running`. Each way of opening notes where its source
 * stands, has Begin reset the shared state and starts a flight from that place. Things then come
 * out through CreateItems, or the single one lands, and OnAnimationCompleted lets taps in. A tap
 * leads through Collect to CloseDialog, and the closing clip calls OnDialogClosed, which runs the
 * caller's callback. The entries in `shown` are kept for the next opening, so Begin has to hide
 * them.
 */
#include "kit/rewards/UnpackPresentDialog.h"

#include "kit/Kit.h"
#include "kit/audio/AudioManager.h"
#include "kit/currency/CurrencyUI.h"
#include "kit/rewards/ResourceItemUI.h"
#include "kit/rewards/RewardsPresent.h"
#include "kit/rewards/TakesEveryTap.h"
#include "kit/widgets/FitsWindow.h"
#include "kit/widgets/TextEffects.h"
#include "kit/widgets/Turning.h"
#include "platform/Animator.h"
#include "platform/Input.h"
#include "platform/Localisation.h"
#include "platform/Scenes.h"
#include "session/Player.h"

namespace ORVO {

namespace {

constexpr float HintHidden = -60, HintShown = 80;
constexpr float ItemDistance = 180, ItemScale = 0.7f;
constexpr float ItemsHeight = 120, BelowTitle = 92;
constexpr float PresentScale = 1.4f, PresentHeight = -256; // it stands on the ground, as wide as a hand
constexpr float Dimmed = 0.72f;

// To the middle of the screen. What comes from below overshoots, what comes from above rises a little first.
constexpr double FlyTime = 0.8;
Curve Rising(float most) { return Curve::Through({{0, 0}, {0.7f, most}, {1, 1}}); }
// A negative `least` at a quarter of the time is a step backwards: with -0.12 and a goal 500
// lower, the thing is 60 higher first.
Curve Sinking(float least) { return Curve::Through({{0, 0}, {0.25f, least}, {1, 1}}); }

void PlayUnpacking() {
    AudioManager::Rewind("rewards/present-open");
    AudioManager::Play("rewards/present-open");
}

}

// Grows the pool until `index` exists and fills the entry from `rewards[index]`, so `rewards` must
// be set and longer than `index`. Light and name are set anew because Collect clears them. The
// reference points into a vector: a later call that makes it grow may leave it dangling.
UnpackPresentDialog::Shown& UnpackPresentDialog::Show(std::size_t index) {
    while (shown.size() <= index) {
        auto& item = ResourceItemUI::Look().Copy<ResourceItemUI>(Items.Get());
        item.MaxFloaters = MaxFloaters;
        Image& light = UI::Picture(item.Object(), "ui/glow", {0, 0}, {420, 420});
        light.Object().SetIndex(0);
        shown.push_back({item, light, UI::BrightText(item.Object(), "", {0, -160}, {250, 50}, 36)});
    }
    Shown& one = shown[index];
    one.Item->Object().SetActive(true);
    one.Item->SetResource(rewards[index], true);
    one.Light->SetAlpha(1);
    one.Name->SetText(ResourceItemUI::GetResourceName(rewards[index]));
    return one;
}

// The fewer things, the larger they are.
void UnpackPresentDialog::MakeRoom(float lastScale) {
    // `lastScale` is the scale that a thing ends with, divided out so that both callers get the
    // same size: 2.5 for things ending at 0.7, 1.75 for one ending at 1. Three to six things get
    // 1.5; for eight, 1800 / (8 * 180) = 1.25 is less and keeps the row 1800 wide.
    constexpr float widest = 1800;
    const float count = float(rewards.size());
    const float alone = TitleText->Object().IsActive() ? 2.2f : 2.5f;
    const float size = rewards.size() == 1 ? alone : rewards.size() == 2 ? 2 : 1.5f;
    Items->SetLocalScale(std::min(size, widest / (count * ItemDistance)) * ItemScale / lastScale);
}

// When OpenDialog refuses, this returns false before it touches the rewards or the running
// sequence, and `completed` is dropped without a call.
bool UnpackPresentDialog::Begin(const Resources& newRewards, const std::string& title, Callback completed,
                                bool isLargeOccasion) {
    Overlay->VisibleAlphaStrength = isLargeOccasion ? 0.4f : Dimmed;
    if (!OpenDialog())
        return false;
    isLarge = isLargeOccasion;
    Company->SetActive(isLarge);
    Items->Rect()->SetAnchoredPosition({0, isLarge ? 130 : title.empty() ? ItemsHeight : BelowTitle});
    running.Kill();
    currencies = CurrencyUI::Bring("present");
    completeCallback = std::move(completed);
    rewards = newRewards;
    // Until `ready` is set, OnUpdate ignores taps; until `collected` is set, CloseDialog treats
    // closing as breaking off.
    ready = collected = false;
    PresentImage->Object().SetActive(false);
    RewardsEffects->SetActive(false);
    for (const Shown& one : shown)
        one.Item->Object().SetActive(false);
    TapToContinue->Object().Rect()->SetAnchoredPosition({0, HintHidden});
    TitleText->Object().SetActive(!title.empty());
    if (!title.empty())
        TitleCurved->SetText(Localisation::Translate(title));
    return true;
}

// --- A present from somewhere on the screen ---

void UnpackPresentDialog::OpenForRewardPresent(RewardsPresent& present, const Resources& newRewards,
                                               const std::string& title, Callback completed,
                                               bool isLargeOccasion) {
    SceneObject& source = present.Object();
    const Vec3 place = source.Position(), scale = source.WorldScale();
    const Template& look = present.Look ? *present.Look : RewardsPresent::Small();
    if (!Begin(newRewards, title, std::move(completed), isLargeOccasion))
        return;
    auto& clone = look.Copy<RewardsPresent>(RewardPresentParent.Get());
    presentClone = clone;
    SceneObject& object = clone.Object();
    object.SetActive(true);
    object.SetPosition(place);
    // A world scale turned into a local one: a source at 0.7 under a parent at 1.4 starts at 0.5.
    // The lower bound avoids a division by zero.
    object.SetLocalScale(scale * (1 / std::max(1e-6f, RewardPresentParent->WorldScale().X)));
    if (clone.Animator)
        clone.Animator->SetTrigger("Fly");

    const bool above = Object().WorldToLocal(place).Y > 0;
    AudioManager::Play("rewards/present-fly");
    running = Sequence(*this);
    // The goal is (0, -300) in the parent's units, at scale 1 and without a turn, whatever the
    // source had. Build places the parent to suit.
    running.Append(MoveLocalXTo(object, 0, FlyTime).With(Curve::EaseInOut()))
        .Join(MoveLocalYTo(object, -300, FlyTime).With(above ? Sinking(-0.12f) : Rising(1.12f)))
        .Join(ScaleTo(object, 1, FlyTime))
        .Join(RotateTo(object, {}, FlyTime))
        .Call([this] { OpenRewardPresent(); });
}

void UnpackPresentDialog::OpenRewardPresent() {
    PlayUnpacking();
    if (presentClone && presentClone->Animator)
        presentClone->Animator->SetTrigger("Open"); // its clip calls `CreateItems`
    else
        CreateItems();
}

// --- A present that is only a picture ---

void UnpackPresentDialog::OpenForPresentImage(Image& present, const Resources& newRewards,
                                              const std::string& title, Callback completed) {
    SceneObject& source = present.Object();
    const Vec3 place = source.Position();
    const Quat rotation = source.Rotation();
    const Vec3 scale = source.LocalScale();
    const Vec2 size = source.Rect()->Size();
    if (!Begin(newRewards, title, std::move(completed)))
        return;
    SceneObject& object = PresentImage->Object();
    UiRect& rect = *object.Rect();
    PresentImage->Picture = present.Picture;
    object.SetActive(true);
    rect.SetSize(size);
    object.SetPosition(place);
    object.SetRotation(rotation);
    object.SetLocalScale(scale);
    AudioManager::Play("rewards/present-fly");

    const float x = rect.AnchoredPosition().X, y = rect.AnchoredPosition().Y;
    // The fall takes 0.0014 s for each unit from the top of the hop, y + 100, to the resting
    // height of -340: from y = 60 that is 500 units and 0.7 s.
    const double fall = (y + 100 + 340) * 0.002 * 0.7;
    const float end = 300 / size.Y; // the height that it has in the end
    running = Sequence(*this);
    // With a fall of 0.7 s, the hop ends at 0.2 and the fall at 0.9, 40 below rest. The stretch to
    // 1.1 ends at 0.8, just where the inserted squash to 0.9 begins, and the last 0.3 s bring
    // height and scale to rest. The times depend on each other.
    running.Append(AnchorXTo(rect, x * 0.5f, 0.2).With(Ease::InCubic))
        .Join(AnchorYTo(rect, y + 100, 0.2).With(Ease::OutCubic))
        .Join(RotateTo(object, {0, 0, x > 0 ? -10.0f : 10.0f}, 0.2).With(Ease::InCubic))
        .Append(AnchorXTo(rect, 0, fall).With(Ease::OutCubic))
        .Join(AnchorYTo(rect, -380, fall).With(Ease::InOutCubic))
        .Join(RotateTo(object, {}, fall).With(Ease::OutCubic))
        .Join(ScaleYTo(object, 1.1f * end, fall - 0.1).With(Ease::InCubic))
        .Join(ScaleXTo(object, end, fall - 0.1).With(Ease::InCubic))
        .Insert(fall + 0.1, ScaleYTo(object, 0.9f * end, 0.1).With(Ease::OutCubic))
        .Append(ScaleYTo(object, end, 0.3).With(Ease::InCubic))
        .Join(AnchorYTo(rect, -340, 0.3).With(Ease::InCubic))
        .Call([this] {
            PlayUnpacking();
            CreateItems();
            // On a timer of its own, because CreateItems has just replaced `running`, the sequence
            // that this call comes from.
            After(*PresentImage, 0.5, [this] { ScaleTo(PresentImage->Object(), 0, 0.3); });
        });
}

// --- A reward by itself ---

void UnpackPresentDialog::OpenForResource(ResourceItemUI& source, const std::string& title,
                                          Callback completed) {
    const Resource reward = source.CurrentResource();
    const Vec3 place = source.Object().Position(), scale = source.Object().WorldScale();
    if (!Begin({reward}, title, std::move(completed)))
        return;
    // Comes before the item is placed, as its starting scale is worked out from the scale that
    // Items gets here. The item ends at 1, hence the argument.
    MakeRoom(1);
    const Shown& one = Show(0);
    SceneObject& object = one.Item->Object();
    one.Item->ResourceText->Object().SetActive(false);
    one.Light->SetAlpha(0);
    one.Name->SetText("");
    object.SetPosition(place);
    object.SetLocalScale(scale * (1 / std::max(1e-6f, Items->WorldScale().X)));
    UiRect& rect = *object.Rect();
    const bool above = rect.AnchoredPosition().Y > 0;
    running = Sequence(*this);
    running.Append(AnchorXTo(rect, 0, FlyTime).With(Curve::EaseInOut()))
        .Join(AnchorYTo(rect, 0, FlyTime).With(above ? Sinking(-0.1f) : Rising(1.1f)))
        .Join(ScaleTo(object, 1, FlyTime))
        .Call([this, text = one.Item->ResourceText, name = one.Name] {
            text->Object().SetActive(!text->Text().empty());
            name->SetText(ResourceItemUI::GetResourceName(rewards[0]));
            RewardsEffects->SetActive(true);
            OnAnimationCompleted();
        });
}

// --- What was in it ---

void UnpackPresentDialog::CreateItems() {
    const int count = int(rewards.size());
    MakeRoom(ItemScale);
    // In the units of Items, so that the start is 250 lower on the dialog whatever the size: at a
    // scale of 2.5 this is -100.
    const float below = -250 / Items->LocalScale().X;
    const Curve aside = Curve::Through({{0, 0}, {0.5f, 0.85f}, {1, 1}}),
                upAndDown = Curve::Through({{0, 0}, {0.45f, 1.5f}, {0.75f, 0.92f}, {1, 1}});
    running = Sequence(*this);
    for (int i = 0; i < count; ++i) {
        SceneObject& object = Show(std::size_t(i)).Item->Object();
        UiRect& rect = *object.Rect();
        object.SetLocalScale(0);
        rect.SetAnchoredPosition({0, below});
        // Centred on 0: three things stand at -180, 0 and 180.
        const float x = (float(i) - float(count - 1) / 2) * ItemDistance;
        const double start = (count - i) * 0.05; // the last one comes first
        // The height overshoots to 1.5 times the way at 0.45 s, dips to 0.92 and settles, while
        // the sideways way is 85% done after 0.4 s.
        running.Insert(start, ScaleTo(object, ItemScale, 0.2))
            .Insert(start, AnchorXTo(rect, x, 0.8).With(aside))
            .Insert(start, AnchorYTo(rect, 0, 1).With(upAndDown));
    }
    // The first thing starts last, at count * 0.05, and its height takes 1 s, so this is when the
    // last movement ends: 1.15 s for three things.
    running.InsertCall(count * 0.05 + 1, [this] { OnAnimationCompleted(); });
    if (isLarge && presentClone)
        After(*presentClone, 0.7, [this] { GiveWay(); }); // the lid has flown off
}

// The clone is forgotten before the signal goes out, so a listener that closes the dialog doesn't
// have it destroyed a second time.
void UnpackPresentDialog::GiveWay() {
    if (!presentClone)
        return;
    ScaleTo(presentClone->Object(), 0, 0.2).With(Ease::InBack);
    presentClone->Object().Destroy(0.2);
    presentClone = nullptr;
    GaveWay.Raise();
}

void UnpackPresentDialog::OnAnimationCompleted() {
    ready = true;
    AnchorYTo(*TapToContinue->Object().Rect(), HintShown, 0.5);
}

void UnpackPresentDialog::OnUpdate() {
    if (ready && Input::ReleasedNow())
        Collect();
}

// The pauses add up, so the gaps widen: four things go at 0, 0.05, 0.15 and 0.3 s. Clearing
// `ready` first keeps a second tap from collecting again.
void UnpackPresentDialog::Collect() {
    ready = false;
    AnchorYTo(*TapToContinue->Object().Rect(), HintHidden, 0.5);
    running = Sequence(*this);
    for (std::size_t i = 0; i < rewards.size(); ++i)
        running.Pause(double(i) * 0.05).Call([one = shown[i]] {
            one.Item->CreateResourceFloaters();
            one.Name->SetText("");
            FadeTo(*one.Light, 0, 0.2);
        });
    running.Call([this] {
        // Set before closing, else CloseDialog would bring the counters up to date while the
        // floaters are still on their way.
        collected = true;
        CloseDialog();
    });
}

// Can come early, in mid flight: killing `running` then keeps its remaining calls from acting on a
// closed dialog.
bool UnpackPresentDialog::CloseDialog() {
    if (!Dialog::CloseDialog())
        return false;
    running.Kill();
    ready = false;
    // Asked for before the guard below lets go of the counters.
    if (CurrencyUI::Instance)
        CurrencyUI::Instance->StayFor(1.5); // the last coins still fly there
    currencies.Release();
    if (!collected) // nothing will fly any more
        Player::Instance.SyncDisplayValues();
    if (presentClone) {
        ScaleTo(presentClone->Object(), 0, 0.3);
        presentClone->Object().Destroy(0.3);
        presentClone = nullptr;
    }
    return true;
}

// The callback is taken out before it is called, so it runs once and may open this dialog again
// with a new one.
void UnpackPresentDialog::OnDialogClosed() {
    Dialog::OnDialogClosed();
    if (auto completed = std::exchange(completeCallback, nullptr))
        completed();
}

UnpackPresentDialog& UnpackPresentDialog::Build(SceneObject& canvas) {
    ORVO::Overlay& dim = UI::Dim(canvas);
    dim.VisibleAlphaStrength = Dimmed;
    SceneObject& object = UI::Fill(canvas, "UnpackPresentDialog");
    auto& dialog = object.Add<UnpackPresentDialog>();
    dialog.Overlay = dim;
    object.Add<CanvasGroup>();
    object.Add<TakesEveryTap>();
    // The clips call methods by name: OnDialogOpened after 0.25 s, long before the title's 2.2 s
    // are over, and OnDialogClosed when the fade out ends. The caller's callback depends on that
    // last event.
    object.Add<ORVO::Animator>().Use(
        AnimatorController("unpacking")
            .Trigger("Open")
            .Trigger("Close")
            .State("Waiting")
            .State("Open", Clip("unpack/open", 2.2f)
                               .Fade("", {{0, 0}, {0.25f, 1}})
                               .Field("Title", "AnimationTime", {{0, 0}, {2.2f, 2}})
                               .At(0.25f, "OnDialogOpened"))
            .State("Close", Clip("unpack/close", 0.3f)
                                .Fade("", {{0, 1}, {0.3f, 0}})
                                .Field("Title", "AnimationTime", {{0, 2}})
                                .At(0.3f, "OnDialogClosed"))
            .OnAny("Open", "Open")
            .OnAny("Close", "Close"));

    UI::Rays(object, {0, 0}, 1300, Color::Hex(0xFFE7A0, 0.22f));
    dialog.Company = FitsWindow::Fill(object, "Company", 1800);
    dialog.Company->SetActive(false);
    SceneObject& light = UI::Fill(object, "Effects");
    UI::Picture(light, "ui/glow", {0, ItemsHeight}, {760, 760});
    dialog.RewardsEffects = light;
    // This stands at -256 + 420 = 164, and 300 units at a scale of 1.4 are 420, so the present
    // lands at PresentHeight.
    dialog.RewardPresentParent =
        UI::Area(object, "Present", {0, PresentHeight + 300 * PresentScale}, {10, 10}); // it lands 300 below
    dialog.RewardPresentParent->SetLocalScale(PresentScale);
    dialog.PresentImage = UI::Picture(object, "item/present-small", {0, 0}, {256, 256});
    dialog.Items = UI::Area(object, "Items", {0, ItemsHeight}, {10, 10});

    dialog.TitleText = UI::BrightText(object, "", {0, 300}, {1300, 150}, 104);
    // The clips above reach the title by this name.
    dialog.TitleText->Object().Name = "Title";
    dialog.TitleText->SetLook("title");
    dialog.TitleText->Shrinks = false;
    auto& curved = dialog.TitleText->Object().Add<AnimatedCurvedText>();
    curved.TextCurveScale = 46;
    curved.ScaleXCurve = curved.ScaleYCurve = Curve::Through({{0, 0}, {0.22f, 1.25f}, {0.4f, 1}});
    curved.AlphaCurve = Curve::Through({{0, 0}, {0.1f, 1}});
    curved.OffsetYCurve = Curve::Through({{0, 1}, {0.3f, 0}});
    curved.OffsetYStrength = 70;
    dialog.TitleCurved = curved;

    dialog.TapToContinue = UI::TapHint(object, UI::Bottom(0, HintHidden));
    return dialog;
}

}
