#include "story/book/StoryNotices.h"

#include "kit/DisplayLocks.h"
#include "kit/InputLocks.h"
#include "kit/Kit.h"
#include "kit/Skins.h"
#include "kit/audio/AudioManager.h"
#include "kit/dialogs/Dialogs.h"
#include "kit/tutorials/GameTutorials.h"
#include "platform/Animator.h"
#include "platform/Localisation.h"
#include "session/CurrentTitle.h"
#include "session/Player.h"
#include "story/StoryBook.h"
#include "story/cutscene/StoryPopupAnimationDirector.h"

namespace ORVO {

// --- New tasks ---

// Above a dialog it would cross it, to a button that nobody sees; below a lesson it flies in the dark.
static bool IsCovered() {
    return Dialogs::AnyOpen() || (GameTutorials::Instance && GameTutorials::Instance->IsShowingTutorial());
}

void NewTaskPopup::IntroduceTask(StoryTask& task) {
    if (std::exchange(task.Introduced, true))
        return;
    task.New = true;
    waiting.push_back(&task);
    ShowNext();
}

void NewTaskPopup::ShowNext() {
    if (showing)
        return;
    // Not what the book has shown or the player has done meanwhile, nor what is left of the last chapter.
    std::erase_if(waiting, [](const StoryTask* task) {
        return !task->New || !task->GetProgress() || task->State() > StoryTaskState::Active;
    });
    if (waiting.empty())
        return;
    showing = true;
    auto* scene = StoryPopupAnimationDirector::Instance.Get();
    if (IsCovered() || (scene && scene->IsPlaying()))
        return TryLater();
    TaskIcon->Picture = waiting.front()->Icon;
    UiRect& banner = *Object().Rect();
    Object().SetActive(true);
    Object().SetLocalScale(1);
    banner.SetAnchoredPosition({-300, 380});
    AudioManager::Play(PopupAudio);
    flight = Sequence(*this);
    flight.Append(AnchorXTo(banner, 150, 0.3).With(Ease::OutBack)).Pause(ShowTime).Call([this] {
        FlyToBook();
    });
}

// The book may have come back with its bar only meanwhile.
void NewTaskPopup::FlyToBook() {
    UiRect& banner = *Object().Rect();
    Vec2 target = {150, 0};
    if (BookButton)
        target = banner.AnchoredPosition() + (Object().Parent()->WorldToLocal(BookButton->Position()) -
                                              Object().Parent()->WorldToLocal(Object().Position()))
                                                 .XY();
    flight = Sequence(*this);
    flight.Append(AnchorXTo(banner, target.X, 0.4).With(Ease::InSine))
        .Join(AnchorYTo(banner, target.Y, 0.4).With(Ease::InBack))
        .Join(ScaleTo(Object(), 0, 0.4).With(Ease::InCubic))
        .Call([this] {
            showing = false;
            waiting.erase(waiting.begin());
            Object().SetActive(false);
            if (Animator* animator = BookButton ? BookButton->Get<Animator>() : nullptr)
                animator->SetTrigger("New");
            ShowNext();
        });
}

void NewTaskPopup::TryLater() {
    After(*this, 0.5, [this] {
        showing = false;
        ShowNext();
    });
}

void NewTaskPopup::OnStart() {
    if (StoryPopupAnimationDirector::Instance)
        StoryPopupAnimationDirector::Instance->HoldsWorld.Add(*this, &NewTaskPopup::MakeWay);
}

void NewTaskPopup::OnUpdate() { MakeWay(IsCovered()); }

void NewTaskPopup::MakeWay(bool covered) {
    if (!covered || !Object().IsActive())
        return;
    flight.Kill();
    Object().SetActive(false);
    TryLater();
}

NewTaskPopup& NewTaskPopup::Build(SceneObject& canvas) {
    SceneObject& object = canvas.AddChild("NewTaskPopup");
    object.Add<UiRect>().Hang({0, 0}, {0.5f, 0.5f}, {-300, 380}, {230, 230});
    auto& popup = object.Add<NewTaskPopup>();
    UI::Picture(object, "ui/glow", {0, 0}, {340, 340});
    UI::Picture(object, "ui/slot", {0, 0}, {230, 236});
    popup.TaskIcon = UI::Picture(object, "icon/book", {0, 6}, {170, 170});
    UI::Badge(object, {82, 78});
    popup.PopupAudio = AudioAsset::Get("world/task");
    StoryBook::TaskIntroduced.Add(popup, &NewTaskPopup::IntroduceTask);
    object.SetActive(false);
    return popup;
}

// --- The chapter card ---

Ref<NextChapterDialog> NextChapterDialog::instance;

bool NextChapterDialog::IsShowing() { return instance && instance->Object().IsActiveInScene(); }

void NextChapterDialog::Show(const StoryChapter& chapter) {
    ChapterLocalizer->Apply();
    TitleLocalizer->SetTerm(chapter.TitleTerm);
    Object().SetActive(true);
    backKey = BlockBackKey("chapter card");
    display = HideDisplay("chapter card");
    AudioManager::Play(OpenAudioAsset);
}

void NextChapterDialog::OnAnimationEnd() {
    backKey.Release();
    display.Release();
    if (StoryChapter* chapter = StoryBook::Instance().GetActiveChapter())
        chapter->PlayIntroAnimation();
    Object().SetActive(false);
}

void NextChapterDialog::ListClipEvents(ClipEvents& events) {
    events.Needs("OnAnimationEnd", [this] { OnAnimationEnd(); });
}

NextChapterDialog& NextChapterDialog::Build(SceneObject& canvas) {
    SceneObject& object = UI::Fill(canvas, "NextChapterDialog");
    auto& dialog = object.Add<NextChapterDialog>();
    Image& dim = UI::Fill(object, "Dim").Add<Image>();
    dim.Tint = Color::Hex(0x2A1F3A);
    SceneObject& card = UI::Area(object, "Card", {0, 40}, {1160, 420});
    UI::Picture(card, "ui/rays", {0, 0}, {1500, 1500});
    SceneObject& panel = UI::Panel(card, "DIALOGS/NEXT_CHAPTER/NUMBER", {0, 0}, {980, 330});
    dialog.ChapterLocalizer = UI::TitleOf(panel).Object().Get<Localiser>();
    Label& title = UI::Text(panel, "", {0, -28}, {860, 160}, 88);
    title.SetLook("title");
    dialog.TitleLocalizer = title.Object().Add<Localiser>();
    dialog.OpenAudioAsset = AudioAsset::Get("world/chapter");
    StoryBook::ChapterStarted.Add(dialog, &NextChapterDialog::Show);
    instance = dialog;

    object.Add<Animator>().Use(
        AnimatorController("chapter card")
            .State(
                "Shown",
                Clip("chapter/card", 3.6f)
                    .Fade("Dim", {{0, 0}, {0.4f, 0.6f}, {3.1f, 0.6f}, {3.6f, 0}})
                    .Scale("Card", {{0, 0}, {0.3f, 1.08f}, {0.45f, 1}, {3.15f, 1}, {3.3f, 1.06f}, {3.6f, 0}})
                    .Turn("Card/Picture", {{0, 0}, {3.6f, 60}})
                    .At(3.6f, "OnAnimationEnd")));
    object.SetActive(false);
    return dialog;
}

// --- More diamonds ---

bool PlayForDiamondsDialog::OpenDialog() {
    const StoryChapter* chapter = StoryBook::Instance().GetActiveChapter();
    const bool lacksSome = chapter && chapter->IsShortOfDiamonds();
    Title->SetTerm(lacksSome ? "DIALOGS/PLAY_FOR_DIAMONDS/TITLE" : "DIALOGS/PLAY_FOR_DIAMONDS/MORE");
    const bool hasLevel = CurrentTitle().HasLevel(Player::Instance.CurrentLevel);
    Advice->SetTerm(hasLevel ? "DIALOGS/PLAY_FOR_DIAMONDS/DESC" : "DIALOGS/PLAY_FOR_DIAMONDS/LATER");
    PlayButton->Object().SetActive(hasLevel);
    Advice->Object().Rect()->Centre({0, hasLevel ? -80.0f : -160.0f}, {960, hasLevel ? 80.0f : 160.0f});
    return Dialog::OpenDialog();
}

void PlayForDiamondsDialog::OnContinueClick() {
    CloseDialog();
    Continued.Raise();
}

PlayForDiamondsDialog& PlayForDiamondsDialog::Build(SceneObject& canvas) {
    auto& dialog = UI::Fill(canvas, "PlayForDiamondsDialog").Add<PlayForDiamondsDialog>();
    SceneObject& panel = UI::DialogPanel(dialog, "DIALOGS/PLAY_FOR_DIAMONDS/TITLE", {1180, 640});
    dialog.Title = UI::TitleOf(panel).Object().Get<Localiser>();
    UI::Picture(panel, "ui/glow", {0, 70}, {380, 380});
    UI::Picture(panel, "icon/diamond", {0, 70}, {210, 210});
    dialog.Advice =
        UI::Text(panel, "DIALOGS/PLAY_FOR_DIAMONDS/DESC", {0, -80}, {960, 80}, UI::Large).Get<Localiser>();
    dialog.PlayButton = UI::GreenButton(panel, "DIALOGS/PLAY_FOR_DIAMONDS/BUTTON", {0, -200});
    dialog.PlayButton->Clicked.Add(dialog, &PlayForDiamondsDialog::OnContinueClick);
    return dialog;
}

}
