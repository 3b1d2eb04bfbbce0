/*
 * Shows the wait for a timed task in two places: a balloon with a clock over its spot in the
 * world, and a dialog that offers to pay for the rest. Both ask the task itself for the time left
 * in each update and keep no count of their own, so they agree even when the wait is cut short. A
 * tap on the balloon opens the dialog, or runs the task once its time is over. Both keep a bare
 * pointer to the task, which has to outlive their use of it.
 */
#include "world/TimedTask.h"

#include "kit/DisplayLocks.h"
#include "kit/InputLocks.h"
#include "kit/Kit.h"
#include "kit/Skins.h"
#include "kit/StringUtils.h"
#include "kit/currency/CurrencyUI.h"
#include "kit/dialogs/Dialogs.h"
#include "kit/widgets/ProgressBar.h"
#include "platform/Engine.h"
#include "platform/Localisation.h"
#include "platform/Scenes.h"
#include "session/LessonTags.h"
#include "session/Player.h"
#include "story/StoryBook.h"
#include "world/WorldUI.h"
#include "world/people/MessageBalloon.h"

namespace ORVO {

static constexpr float BarWidth = 568, BalloonBarWidth = 130;

// From 0 to 1. What takes no time is over.
static float Elapsed(const StoryTask& task) {
    // Minutes are turned into the milliseconds of the time left: of 10 minutes, or 600000, with
    // 150000 left, 0.75 has passed. Testing the total first also avoids a division by zero.
    double total = double(task.GetCompleteTimeInMinutes()) * 60000;
    return total > 0 ? Clamp01(float((total - double(task.GetWaitTimeLeft())) / total)) : 1;
}

// --- The dialog ---

void TimedTaskDialog::OpenDialogForTask(StoryTask& task) {
    // If the dialog doesn't open, the task it had before stays untouched.
    if (!OpenDialog())
        return;
    openedTask = &task;
    taskEnded = false;
    TaskTitleLocalize->SetTerm(task.TitleTerm);
    TaskDescriptionLocalize->SetTerm(task.TimedDescriptionTerm);
    const StoryCharacter* character = StoryBook::Instance().GetStoryCharacter(task.Settings.Character);
    PortraitImage->Picture = character ? character->CharacterPortrait : nullptr;
    // The bars are hidden before the first update, because a wait that is already over closes the
    // dialog right there, and closing has to find the guard to release it.
    bars = HideBars("timed task");
    OnUpdate();
}

bool TimedTaskDialog::CloseDialog() {
    // The bars come back even if the dialog has never had a task. Only a closing with a task marks
    // that task's own waiting lesson as seen.
    bars.Release();
    if (!Dialog::CloseDialog() || !openedTask)
        return false;
    Player::Instance.AddSeenTutorial(LessonTags::Wait + openedTask->Name);
    return true;
}

void TimedTaskDialog::OnUpdate() {
    // The flag starts as true, so no update reaches for a task before one has been opened.
    if (taskEnded)
        return;
    TimeText->SetText(StringUtils::MilisecondsToTimeString(openedTask->GetWaitTimeLeft(), 2));
    PriceText->SetText(StringUtils::GetNumberString(openedTask->GetSpeedUpPrice()));
    float elapsed = Elapsed(*openedTask);
    TimeBarMask->SetWidth(elapsed * BarWidth);
    if (elapsed >= 1) {
        // Set before closing, so that further updates don't close the dialog again.
        taskEnded = true;
        CloseDialog();
    }
}

void TimedTaskDialog::OnSpeedUpClick() {
    // The price is read before paying, since the task may ask for another one afterwards. It is
    // needed for the coins that fly.
    int price = taskEnded ? 0 : openedTask->GetSpeedUpPrice();
    if (taskEnded || !openedTask->SpeedUp())
        return;
    // Stops the updates, which would otherwise see the wait at its end and close the dialog before
    // the coins have flown. It also makes a second click do nothing.
    taskEnded = true;
    CurrencyUI::Instance->CreateFloatersFromCurrency(CurrencyType::Coin, price, 100,
                                                     PurchaseCoinTarget->Position(), 0.6f, 8);
    // Nothing else opens until its scene plays.
    After(*this, 1, [this, task = openedTask, input = BlockInput("payment of a task")] {
        CloseDialog();
        if (task->State() == StoryTaskState::Waiting)
            task->ExecuteTask();
    });
}

TimedTaskDialog& TimedTaskDialog::Build(SceneObject& canvas) {
    auto& dialog = UI::Fill(canvas, "TimedTaskDialog").Add<TimedTaskDialog>();
    SceneObject& panel = UI::DialogPanel(dialog, UI::Plain(" "), {980, 760});
    dialog.TaskTitleLocalize = UI::TitleOf(panel).Object().Add<Localiser>();
    dialog.PortraitImage = UI::Picture(panel, "ui/slot", {-310, 140}, {250, 250});
    Label& description = UI::Text(panel, "", {120, 140}, {540, 220});
    dialog.TaskDescriptionLocalize = description.Object().Add<Localiser>();
    UI::Text(panel, "DIALOGS/TIMED_TASK/TIME_LEFT", {0, -20}, {500, 50}, UI::Small);
    // The frame is 20 wider than the mask ever gets, since updates widen the mask to BarWidth at
    // most.
    ProgressBar& bar = UI::Bar(panel, {0, -78}, BarWidth + 20);
    dialog.TimeBarMask = bar.ProgressBarMask;
    dialog.TimeText = bar.ProgressText;
    UI::Text(panel, "DIALOGS/TIMED_TASK/SPEED_UP", {0, -158}, {500, 50}, UI::Small);
    UI::KitButton& button = UI::PriceButton(panel, {0, -256}, {380, 140});
    button.Clicked.Add(dialog, &TimedTaskDialog::OnSpeedUpClick);
    dialog.PriceText = button.Object().GetInChildren<Label>();
    dialog.PurchaseCoinTarget = button.Object();
    return dialog;
}

// --- The balloon ---

void StoryTaskTimerBalloon::Setup(StoryTask& task) {
    linkedStoryTask = &task;
    // Kept apart from the object's own position, which is moved about later to stay clear of the
    // counters.
    place = task.GetTimedBalloonTarget()->Position() + task.TimedBalloonOffset;
    Object().SetPosition(place);
    // The size must be read before the scale goes to 0, or the balloon would have nothing to grow
    // to.
    Vec3 size = Object().LocalScale();
    Object().SetLocalScale(0);
    ScaleTo(Object(), size, 0.3);
    Show(false);
}

void StoryTaskTimerBalloon::Show(bool isDone) {
    done = isDone;
    TimeState->SetActive(!done);
    DoneState->SetActive(done);
}

void StoryTaskTimerBalloon::OnUpdate() {
    float elapsed = Elapsed(*linkedStoryTask);
    TimerBarMask->SetWidth(elapsed * BalloonBarWidth);
    // Changes over once. The balloon doesn't go back to the clock unless it is set up again.
    if (elapsed >= 1 && !done)
        Show(true);
    // The hands turn at fixed speeds, whatever time is left. Multiplying by the length of the
    // frame keeps them even at any frame rate.
    for (auto [hand, speed] : {std::pair{SmallHand, -45.f}, {LargeHand, -200.f}})
        hand->SetLocalRotation(hand->LocalRotation() * Quat::AboutZ(speed * Time::Frame()));
}

// It hangs lower where the counters would cover it, as long as its place is in the picture.
void StoryTaskTimerBalloon::OnLateUpdate() {
    if (linkedStoryTask->State() != StoryTaskState::Waiting) // its scene is over, and all clocks come back
        return Object().SetActive(false);
    constexpr float height = 2.75f; // above the tip of its tail
    const Vec3 up = Object().Rotation() * Vec3(0, height, 0);
    const UiRect& screen = *WorldUI::Instance->Object().Rect();
    // Both points are measured from the kept place and not from where the balloon hangs now, so
    // the shift doesn't add up from frame to frame. If either can't be found on the screen, the
    // balloon stays where it is.
    Vec2 top, tip;
    if (!screen.ToLocal(Camera::Main()->WorldToScreen(place + up), top) ||
        !screen.ToLocal(Camera::Main()->WorldToScreen(place), tip))
        return;
    const float most = screen.LocalEdges().Y + screen.LocalEdges().Height - MessageBalloon::BelowBars;
    // Lowers it by the share of its height that sticks out: with the top at 900, the tip at 700
    // and 850 allowed, that is 50 / 200, a quarter of 2.75. It is not raised if it fits, nor
    // lowered by more than its full height.
    Object().SetPosition(place - up * Clamp01((top.Y - most) / (top.Y - tip.Y)));
}

void StoryTaskTimerBalloon::OnClick() {
    if (done)
        linkedStoryTask->ExecuteTask();
    else
        Dialogs::Find<TimedTaskDialog>()->OpenDialogForTask(*linkedStoryTask);
}

// Turns about its joint.
static Ref<SceneObject> ClockHand(SceneObject& clock, const char* picture) {
    const Sprite& hand = *Sprites::Get(picture);
    Image& image = UI::Picture(clock, picture, {0, 0}, {hand.Width, hand.Height});
    image.Object().Rect()->SetPivot(hand.Pivot);
    // Set again after the pivot, so that the joint and not the middle of the picture sits at the
    // clock's centre.
    image.Object().Rect()->SetAnchoredPosition({0, 0});
    return image.Object();
}

StoryTaskTimerBalloon& StoryTaskTimerBalloon::Build(SceneObject& parent) {
    SceneObject& object = parent.AddChild("TimerBalloon");
    auto& canvas = object.Add<Canvas>();
    canvas.InScene = true;
    canvas.Layer = Layer::Default;
    canvas.Order = 10; // before the house
    object.Rect()->Centre({0, 0}, {190, 190});
    // Makes the 190 units of the canvas about 2.1 in the world. This has to come before Setup,
    // which takes the scale it finds as the full size.
    object.SetLocalScale(0.011f);
    // Taken from the camera once, so the balloon doesn't follow if the camera turns later.
    object.SetRotation(Camera::Main()->Object().Rotation());
    auto& balloon = object.Add<StoryTaskTimerBalloon>();
    SceneObject& body = UI::Balloon(object, {0, 0}, {190, 190});
    UI::HiddenButton(body, {0, 0}, {210, 230}).Clicked.Add(balloon, &StoryTaskTimerBalloon::OnClick);

    SceneObject& time = UI::Area(body, "Time", {0, 0}, {190, 190});
    SceneObject& clock = UI::Area(time, "Clock", {0, 22}, {108, 108});
    UI::Picture(clock, "world/clock", {0, 0}, {112, 112});
    balloon.SmallHand = ClockHand(clock, "world/clock-hour");
    balloon.LargeHand = ClockHand(clock, "world/clock-minute");
    balloon.TimeState = time;
    // The 12 extra units leave 6 at each end, which is where the fill begins. It is hung by its
    // left edge with no width, so it grows to the right.
    SceneObject& bar = UI::Area(time, "Bar", {0, -62}, {BalloonBarWidth + 12, 26});
    UI::Dress(bar, UI::Skins::Bar).TakesHits = false;
    UiRect& fill = bar.AddChild<UiRect>("Fill").Hang({0, 0.5f}, {0, 0.5f}, {6, 0}, {0, 16});
    auto& colour = fill.Object().Add<Image>();
    colour.Tint = Color::Hex(0x6CC644);
    // The picture lets taps through, so they can reach the hidden button that covers the balloon.
    colour.TakesHits = false;
    balloon.TimerBarMask = fill;

    // Lies over the same area as the clock. Setup decides which of the two is seen first.
    SceneObject& done = UI::Area(body, "Done", {0, 0}, {190, 190});
    UI::Picture(done, "ui/check", {0, 2}, {120, 120});
    balloon.DoneState = done;
    return balloon;
}

}
