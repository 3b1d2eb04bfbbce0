#include "kit/Kit.h"
#include "kit/Skins.h"
#include "kit/audio/AudioManager.h"
#include "kit/rewards/RewardsPresent.h"
#include "kit/widgets/TooltipBalloon.h"
#include "platform/Localisation.h"
#include "platform/Scenes.h"
#include "story/book/StoryBookUI.h"
#include "story/book/StoryBookUICharacter.h"
#include "story/book/StoryBookUITask.h"

namespace ORVO {

namespace {

constexpr float CardWidth = 960, RowWidth = 1240;

// A thin bar: its fill is as wide as its mask lets it be.
SceneObject& ThinBar(SceneObject& parent, UI::Place place, float width, Ref<UiRect>& mask, Ref<Label>& text) {
    SceneObject& bar = UI::Area(parent, "Progress", place, {width + 16, 42});
    UI::Dress(bar, UI::Skins::Bar).TakesHits = false;
    mask = bar.AddChild<UiRect>("Mask").Hang({0, 0.5f}, {0, 0.5f}, {8, 0}, {width, 42});
    mask->Object().Add<RectMask>();
    SceneObject& fill = mask->Object().AddChild("Fill");
    fill.Add<UiRect>().Hang({0, 0.5f}, {0, 0.5f}, {0, 0}, {width, 42});
    UI::Dress(fill, UI::Skins::BarFill).TakesHits = false;
    text = UI::BrightText(bar, "", {0, 0}, {width, 38}, 28);
    return bar;
}

// A word above a price.
Ref<Button> PricedButton(SceneObject& card, const char* term, const char* icon, bool orange,
                         Ref<Image>& picture, Ref<Label>& price) {
    UI::KitButton& button = orange ? UI::OrangeButton(card, term, UI::Right(24, 2), {228, 138})
                                   : UI::GreenButton(card, term, UI::Right(24, 2), {228, 138});
    Label& word = *button.Object().GetInChildren<Label>();
    word.Size = 42;
    word.Object().Rect()->Centre({0, 32}, {196, 56});
    picture = UI::Picture(button.Object(), icon, {-34, -18}, {62, 62});
    price = UI::BrightText(button.Object(), "", {34, -18}, {96, 56}, 46);
    price->SetLook(orange ? "white-orange" : "white-green");
    return button;
}

void BuildCard(SceneObject& root) {
    root.Add<UiRect>().Hang({0.5f, 1}, {0.5f, 1}, {0, 0}, {CardWidth, 180});
    auto& card = root.Add<StoryBookUITask>();
    SceneObject& paper = UI::Area(root, "Paper", {0, 0}, {CardWidth, 164});
    UI::Dress(paper, UI::Skins::Card).TakesHits = false;
    UI::Picture(paper, "ui/slot", UI::Left(20, 0), {132, 136});
    card.IconImage = UI::Picture(paper, "icon/book", UI::Left(36, 4), {100, 100});

    SceneObject& words = UI::Area(paper, "Words", {-56, 0}, {510, 140});
    card.Words = words.Rect();
    auto line = [&](float y, Vec2 size, float letters) -> Ref<Localiser> {
        Label& label = UI::Text(words, "", {0, y}, size, letters);
        label.Align.X = 0;
        return label.Object().Add<Localiser>();
    };
    card.TitleLocalizer = line(42, {510, 56}, 42);
    card.DescriptionLocalizer = line(-22, {510, 84}, 29);

    card.DoButton = PricedButton(paper, "DIALOGS/STORYBOOK/DO_IT", "icon/diamond", false, card.DoDiamondImage,
                                 card.DoDiamondPriceText);
    card.DoButton->Clicked.Add(card, &StoryBookUITask::OnDoClick);
    card.SpeedUpButton = PricedButton(paper, "DIALOGS/STORYBOOK/SPEED_UP", "icon/coin", true,
                                      card.SpeedUpCoinImage, card.SpeedUpPriceText);
    card.SpeedUpButton->Clicked.Add(card, &StoryBookUITask::OnSpeedUpClick);
    card.CompleteButton = UI::GreenButton(paper, "DIALOGS/STORYBOOK/COMPLETE", UI::Right(24, 2), {228, 120});
    card.CompleteButton->Clicked.Add(card, &StoryBookUITask::OnCompleteClick);

    card.ProgressBar = ThinBar(paper, UI::Bottom(-134, -14), 333, card.ProgressMask, card.ProgressText);
    SceneObject& time = UI::Area(paper, "Time", UI::Bottom(-160, -20), {250, 54});
    UI::Dress(time, UI::Skins::Counter).TakesHits = false;
    SceneObject& clock = UI::Area(time, "Clock", UI::Left(-20, 0), {62, 62});
    UI::Picture(clock, "icon/clock", {0, 0}, {62, 62});
    card.TimeFill = UI::Area(clock, "Fill", {0, 0}, {34, 34}).Add<Image>();
    card.TimeFill->Shape = Image::Mode::Radial;
    card.TimeFill->Tint = Color::Hex(0x5BB83A, 0.7f);
    card.TimeFill->TakesHits = false;
    card.TimeText = UI::Text(time, "", {18, 0}, {180, 44}, 32);
    card.TimeBar = time;

    SceneObject& locked = UI::Area(paper, "Locked", {0, 0}, {CardWidth, 164});
    UI::Picture(locked, "icon/lock", UI::Right(84, 0), {104, 104});
    card.LockedState = locked;
    SceneObject& done = UI::Area(paper, "Done", UI::Right(70, 0), {130, 130});
    UI::Picture(done, "ui/button-round-green", {0, 0}, {130, 130});
    UI::Picture(done, "icon/check", {0, 4}, {84, 84});
    card.DoneState = done;
}

void BuildRow(SceneObject& root) {
    root.Add<UiRect>().Hang({0.5f, 1}, {0.5f, 1}, {0, 0}, {RowWidth, 220});
    auto& row = root.Add<StoryBookUICharacter>();
    SceneObject& tasks = root.AddChild("Tasks");
    tasks.Add<UiRect>().Hang({1, 1}, {0.5f, 1}, {-CardWidth / 2 - 36, -14}, {CardWidth, 0});
    row.Tasks = tasks;

    row.EmptyPlace = UI::Picture(root, "story/book-place", UI::TopRight(38, 24));
    UI::Picture(row.EmptyPlace->Object(), "story/book-to-come", UI::Left(48, 0)).Object().Name = "ToCome";

    Label& rests = UI::Text(root, "", UI::TopLeft(312, 72), {800, 60}, 36);
    rests.Align.X = 0;
    rests.Tint.A = 0.6f;
    row.Rests = rests.Object().Add<Localiser>();

    row.PortraitImage = UI::Picture(root, "people/nora/portrait", UI::TopLeft(14, 4), {196, 196});
    SceneObject& portrait = row.PortraitImage->Object();
    row.ProgressBar = ThinBar(portrait, UI::Bottom(0, -10), 155, row.ProgressMask, row.ProgressText);
    row.RewardImage = UI::Picture(*row.ProgressBar, "icon/heart", UI::Right(-34, 6), {72, 72});
    UI::HiddenButton(*row.ProgressBar, {10, 0}, {220, 80}).Clicked.Add(row, [&row] {
        row.Book->LifeHint->Open(*row.RewardImage->Object().Rect());
    });
    row.Lock = UI::Picture(portrait, "icon/lock", {68, -34}, {84, 84}); // one sees who it will be
}

// The chapter's bar stands beside the list, with its present on top.
void BuildChapterBar(SceneObject& panel, StoryBookUI& book) {
    SceneObject& side = UI::Area(panel, "Chapter", UI::Left(62, -34), {170, 620});
    SceneObject& bar = UI::Area(side, "Bar", {0, -70}, {452, 66});
    bar.SetLocalRotation(Quat::AboutZ(90));
    UI::Dress(bar, UI::Skins::Bar).TakesHits = false;
    SceneObject& fill = UI::Area(bar, "Fill", {0, 0}, {432, 46});
    book.ProgressFill = fill.Add<Image>();
    book.ProgressFill->Picture = Sprites::Get("story/bar-fill");
    book.ProgressFill->Shape = Image::Mode::Horizontal;
    book.ProgressFill->TakesHits = false;
    SceneObject& tip = UI::Area(side, "Tip", {0, -70}, {10, 0});
    book.ProgressBarTip = UI::Picture(tip, "icon/star", {0, 0}, {92, 92}).Object().Rect();
    book.ProgressText = UI::BrightText(side, "", UI::Bottom(0, -24), {160, 60}, 44);

    book.PresentOpenedImage = UI::Picture(side, "item/present-large-box", UI::Top(0, -20), {180, 180});
    auto& present = RewardsPresent::Large().Copy<RewardsPresent>(&side);
    UiRect& place = *present.Object().Rect();
    place.Hang({0.5f, 1}, {0.5f, 0.5f}, {0, -70}, {256, 256});
    present.Object().SetLocalScale(0.72f);
    book.Present = present;

    auto hint = [&book](const char* term) -> TooltipBalloon& {
        auto& balloon = TooltipBalloon::Build(book.Object(), term, {540, 190});
        balloon.BoundsTransform = book.Object().Rect();
        return balloon;
    };
    book.LifeHint = hint("DIALOGS/STORYBOOK/LIFE_HINT");
    auto& forPresent = hint("DIALOGS/STORYBOOK/PRESENT_HINT");
    UI::HiddenButton(side, {0, 0}, {170, 620}).Clicked.Add(forPresent, [&forPresent, &book] {
        forPresent.Open(*book.ProgressBarTip);
    });
}

}

const Template& StoryBookUITask::Look() {
    static const Template look("story task", BuildCard);
    return look;
}

const Template& StoryBookUICharacter::Look() {
    static const Template look("story row", BuildRow);
    return look;
}

StoryBookUI& StoryBookUI::Build(SceneObject& canvas) {
    auto& book = UI::Fill(canvas, "StoryBookUI").Add<StoryBookUI>();
    book.OpenSound = AudioAsset::Get("world/book-open");
    book.ProgressBarFill = AudioAsset::Get("ui/sprinkles");
    book.ProgressBarFull = AudioAsset::Get("world/chapter-done");
    SceneObject& panel = UI::DialogPanel(book, "DIALOGS/STORYBOOK/TITLE", {1600, 820}, false);
    panel.Rect()->SetAnchoredPosition({0, -56}); // below the currency bar
    UI::KitButton& close = UI::CloseButton(panel);
    close.Clicked.Add(book, &StoryBookUI::OnCloseClick);
    book.CloseButton = close.Object();

    // It is a book that lies open.
    for (float side : {-1.0f, 1.0f}) {
        Image& leaves =
            UI::Picture(panel, "story/book-leaves", {side * 756, 6}, {40, 648}); // up to the flowers
        leaves.Object().SetLocalScale({side, 1, 1});
    }
    UI::Picture(panel, "story/book-fold", {-524, -30}, {120, 720});
    UI::Picture(panel, "story/book-marker", UI::Bottom(-524, -56));

    ScrollView& list = UI::List(panel, {112, -40}, {RowWidth, 650}, 0);
    book.TaskScrollRect = list;
    book.CharactersContent = list.Content;
    // The book lays out its rows itself, because they change places.
    list.Content->Object().Get<LayoutGroup>()->SetEnabled(false);
    list.Content->Object().Get<SizeFitter>()->SetEnabled(false);
    BuildChapterBar(panel, book);
    book.Object().SetActive(false);
    return book;
}

}
