/*
 * Shows a level order of any length with just enough cards to fill the window. Arrange works out
 * the corner of each place, and OnLateUpdate gives the cards the places now in view, redrawing
 * those whose Place differs; setting Place to -1 is therefore how a card is marked for redrawing.
 * Refresh has to run when the number of places changes, since the corners are looked up by place.
 * A drag goes from Take through MoveDragged to Drop, and the dragged card is kept out of the
 * reused ones meanwhile.
 */
#include "editor/organizer/OrderView.h"

#include "base/Text.h"
#include "editor/kit/EditorKit.h"
#include "editor/organizer/SelectChangeDialog.h"
#include "platform/Engine.h"
#include "platform/Scenes.h"
#include "story/StoryBook.h"

#include <algorithm>

namespace ORVO::LevelEditor {

namespace {

constexpr float Header = 50;     // above a view that goes sideways stand the names of its chapters
constexpr float EdgeZone = 70;   // a card held there moves the list
constexpr float EdgeSpeed = 900; // units a second

}

// Adds up the cost of the tasks, where a task costs its diamonds once for each step, or once if it
// has none. If the first chapter has a task of 1 diamond with 3 steps and one of 2 without steps,
// chapter 2 begins at place 5. A chapter that costs nothing loses its entry to the next one, which
// starts at the same place.
std::map<int, int> GetChaptersByDiamonds() {
    std::map<int, int> starts;
    int diamonds = 0, number = 0;
    for (const auto& chapter : StoryBook::Instance().Chapters) {
        starts[diamonds] = ++number;
        for (const auto& task : chapter->StoryTasks)
            diamonds += task->GetDiamondsRequired() * std::max(int(task->StepSettings.size()), 1);
    }
    starts[diamonds] = -1;
    return starts;
}

// --- Cards ---

LevelOrder& OrderCard::Order() const { return view->Order(); }
void OrderCard::OnDragBegin(const PointerEvent& event) {
    if (!view->IsChoice)
        view->Take(*this, event.Position - event.Moved);
}
void OrderCard::OnDragEnd(const PointerEvent& event) { view->Drop(!event.Lost); }

void OrderCard::OnClick(const PointerEvent& event) {
    if (view->IsChoice) {
        if (event.Button != MouseButton::Left)
            return;
        // A click on the chosen place takes the mark away. Picked comes after Choose, so its
        // listeners already read the new state from Chosen().
        view->Choose(Place == view->Chosen() ? -1 : Place);
        view->Picked(view->Chosen());
    } else if (event.Button == MouseButton::Right)
        Scenes::First<SelectChangeDialog>()->OpenDialog(*view, Place);
    else if (event.Button == MouseButton::Left)
        OnLeftClick(event);
}

// --- The view ---

OrderView& OrderView::Build(SceneObject& parent, LevelOrder& order, const char* name, Arrangement arrangement,
                            MakeCard make) {
    SceneObject& object = UI::Fill(parent, name);
    OrderView& view = object.Add<OrderView>();
    view.order = &order;
    view.arrangement = arrangement;
    view.make = std::move(make);
    constexpr float bar = 22;
    SceneObject& window = UI::Fill(object, "Window");
    window.Rect()->Stretch(0, arrangement.Sideways ? bar : 0, arrangement.Sideways ? 0 : bar, 0);
    window.Add<Image>().Tint.A = 0; // the wheel works between the cards too
    window.Add<RectMask>();
    view.scroll = window.Add<ScrollView>();
    view.scroll->Horizontal = arrangement.Sideways;
    view.scroll->Vertical = !arrangement.Sideways;
    view.scroll->Content = window.AddChild<UiRect>("Content").Hang({0, 1}, {0, 1}, {0, 0}, {0, 0});

    SceneObject& track = object.AddChild<UiRect>("Bar").Object();
    if (arrangement.Sideways)
        track.Rect()->SetAnchors({0, 0}, {1, 0});
    else
        track.Rect()->SetAnchors({1, 0}, {1, 1});
    track.Rect()->SetPivot(arrangement.Sideways ? Vec2{0.5f, 0} : Vec2{1, 0.5f});
    track.Rect()->SetSizeDelta(arrangement.Sideways ? Vec2{0, bar} : Vec2{bar, 0});
    track.Add<Image>().Tint = Color::Hex(0xCDC2AB);
    ScrollBar& scrollBar = track.Add<ScrollBar>();
    scrollBar.View = view.scroll;
    scrollBar.Horizontal = arrangement.Sideways;
    Image& handle = UI::Fill(track, "Handle").Add<Image>();
    handle.Tint = Color::Hex(0x8A6A4A);
    scrollBar.Handle = handle.Object().Rect();
    return view;
}

OrderCard& OrderView::AddCard() {
    SceneObject& object = UI::Area(scroll->Content->Object(), "Card", {0, 0}, arrangement.Card);
    OrderCard& card = make(object);
    // The view has to be set before Build, because Order() goes through it. The mark is made after
    // Build, to lie over the pieces made there, and takes no hits, so the pointer still reaches
    // the card.
    card.view = *this;
    card.Build(arrangement.Card);
    SceneObject& mark = UI::Fill(object, "Selected");
    card.SelectedImage = mark.Add<Image>();
    card.SelectedImage->Tint = Color::Hex(0xF2A33A, 0.45f);
    card.SelectedImage->TakesHits = false;
    mark.SetActive(false);
    object.SetActive(false);
    return card;
}

void OrderView::AddChapter(int number, float along) {
    bool sideways = arrangement.Sideways;
    SceneObject& object = scroll->Content->Object().AddChild("Chapter");
    object.Add<UiRect>().Hang({0, 1}, {0, 1}, sideways ? Vec2{along, 0} : Vec2{0, -along},
                              {600, sideways ? Header : arrangement.ChapterGap});
    Label& text = Caption(object, number > 0 ? "Chapter " + ToText(number) : "After the story",
                          UI::Left(16, 0), {560, Header});
    text.Size = 34;
    if (number != 1) { // a line between it and the one before
        Image& line = object.AddChild<Image>("Line");
        line.Tint = Color::Hex(0x8A6A4A);
        line.TakesHits = false;
        Vec2 size = sideways ? Vec2{4, Header + arrangement.Step.Y * float(arrangement.Rows)}
                             : Vec2{scroll->ViewportSize().X, 4};
        line.Object().Rect()->Hang({0, 1}, {0, 1}, {sideways ? 4.0f : 0, 0}, size);
    }
    chapters.push_back(object);
}

void OrderView::Arrange() {
    for (const Ref<SceneObject>& chapter : chapters)
        chapter->Destroy();
    chapters.clear();
    std::map<int, int> starts;
    if (arrangement.ChapterGap > 0)
        starts = GetChaptersByDiamonds();
    corners.clear();
    float shift = 0;
    Vec2 step = arrangement.Step, window = scroll->ViewportSize();
    // The number of rows follows the height of the window: 700 high with a step of 160 gives (700
    // - 50) / 160 = 4. It never falls below 2, or this condition would take the view for one with
    // a single row from then on.
    if (arrangement.Rows > 1)
        arrangement.Rows = std::max(int((window.Y - Header) / step.Y), 2);
    int skips = 0, rows = arrangement.Rows;
    for (int place = 0; place < order->Count(); ++place) {
        if (auto start = starts.find(place); start != starts.end()) {
            // Cells left empty so that the chapter starts a new column: with 4 rows, place 5 would
            // be in cell 5, so 3 are skipped and it gets cell 8.
            skips += (rows - (place + skips) % rows) % rows; // it begins at the top
            AddChapter(start->second, shift + float((place + skips) / rows) * Along(step));
            // The heading was placed before this shift, so it stands inside the gap. Sideways the
            // names are above the cards, and the first chapter needs no gap before it.
            if (!arrangement.Sideways || start->second != 1)
                shift += arrangement.ChapterGap;
        }
        int cell = place + skips;
        corners.push_back(arrangement.Sideways
                              ? Vec2{shift + float(cell / rows) * step.X,
                                     (starts.empty() ? 0 : Header) + float(cell % rows) * step.Y}
                              : Vec2{0, shift + float(cell) * step.Y});
    }
    float length = corners.empty() ? 0 : Along(corners.back()) + Along(step);
    scroll->Content->SetSizeDelta(arrangement.Sideways ? Vec2{length, window.Y} : Vec2{window.X, length});
}

void OrderView::Refresh() {
    float before = Scrolled();
    Arrange();
    Scroll(before);
    ShowAgain();
}

// Only marks the cards; OnLateUpdate fills them again. The dragged card isn't among them and keeps
// its Place, which Drop still needs.
void OrderView::ShowAgain() {
    Changed();
    for (const Ref<OrderCard>& card : cards)
        card->Place = -1;
}

float OrderView::Scrolled() const {
    Vec2 place = scroll->Content->AnchoredPosition();
    return arrangement.Sideways ? -place.X : place.Y;
}

void OrderView::Scroll(float to) {
    // Content shorter than the window gives 0 here, which keeps the range for clamp valid and the
    // list at its start.
    float most = std::max(Along(scroll->Content->Size()) - Along(scroll->ViewportSize()), 0.0f);
    to = std::clamp(to, 0.0f, most);
    scroll->Content->SetAnchoredPosition(arrangement.Sideways ? Vec2{-to, 0} : Vec2{0, to});
}

// Finds the first card that ends behind the start of the window. The binary search relies on
// corners never going back along the list. Scrolled to 120 with cards of 51, it passes over
// corners up to 69.
int OrderView::FirstInView() const {
    float from = Scrolled() - Along(arrangement.Card);
    auto first = std::partition_point(corners.begin(), corners.end(),
                                      [&](Vec2 corner) { return Along(corner) <= from; });
    return int(first - corners.begin());
}

void OrderView::LookAt(int place) {
    // Place 0 goes to the very start, so that the heading before it is seen too.
    if (place < int(corners.size()))
        Scroll(place == 0 ? 0 : Along(corners[std::size_t(place)]));
}

OrderCard* OrderView::CardOf(int place) const {
    for (const Ref<OrderCard>& card : cards)
        if (card->Place == place && card->Object().IsActive())
            return card.Get();
    return nullptr;
}

void OrderView::PlaceCard(OrderCard& card, Vec2 corner) const {
    Vec2 size = arrangement.Card;
    if (!arrangement.Sideways)
        size.X = std::max(size.X, scroll->ViewportSize().X - 4);
    else if (arrangement.Rows == 1)
        size.Y = std::max(size.Y, scroll->ViewportSize().Y - 4);
    card.Object().Rect()->Hang({0, 1}, {0, 1}, {corner.X, -corner.Y}, size);
}

void OrderView::OnLateUpdate() {
    // The 2 extra steps cover cards cut off at both ends: a window of 990 with a step of 55 needs
    // 20. More cards change which one shows a place, so all are drawn again.
    std::size_t needed =
        std::size_t((Along(scroll->ViewportSize()) / Along(arrangement.Step) + 2) * float(arrangement.Rows));
    if (cards.size() < needed) {
        while (cards.size() < needed)
            cards.push_back(AddCard());
        ShowAgain();
    }
    // This may scroll the list, so it comes before the first place in view is worked out.
    if (dragged)
        MoveDragged();
    int first = FirstInView();
    for (int place = first; place < first + int(cards.size()); ++place) {
        // With 20 cards, scrolling on from place 6 to 7 gives only card 6 a new place, 26; the
        // others stay as they are.
        OrderCard& card = *cards[std::size_t(place) % cards.size()];
        if (card.Place == place)
            continue;
        // Set for hidden cards too, so that they aren't looked at again in each frame.
        card.Place = place;
        bool shown = place < order->Count() && !(dragged && dragged->Place == place);
        card.Object().SetActive(shown);
        if (!shown)
            continue;
        PlaceCard(card, corners[std::size_t(place)]);
        card.SelectedImage->Object().SetActive(place == target);
        card.Show();
    }
}

// --- Dragging ---

void OrderView::Take(OrderCard& card, Vec2 pointer) {
    Drop(false);
    if (!spare)
        spare = AddCard();
    Vec2 at;
    scroll->Content->ToLocal(pointer, at);
    grip = at - card.Object().Rect()->AnchoredPosition();
    dragged = card;
    // The spare takes over the card's slot, otherwise scrolling would give the card in the hand
    // another place.
    Ref<OrderCard>& shows = *std::find(cards.begin(), cards.end(), dragged);
    shows = std::exchange(spare, nullptr);
    shows->Place = -1;
    card.Object().MoveToEnd();          // in front of the others
    card.Object().SetLocalScale(0.85f); // what it would swap with is seen below it
}

int OrderView::PlaceAt(Vec2 point) const {
    int first = FirstInView(), end = std::min(first + int(cards.size()), order->Count());
    for (int place = first; place < end; ++place) {
        Vec2 corner = corners[std::size_t(place)];
        // Corners count downwards, while the point's Y grows upwards, hence the sign.
        if (Box{corner.X, corner.Y, arrangement.Card.X, arrangement.Card.Y}.Contains({point.X, -point.Y}))
            return place;
    }
    return -1;
}

void OrderView::MoveDragged() {
    Vec2 pointer = Input::PointerPosition(), inWindow, at;
    const UiRect& window = *scroll->Object().Rect();
    if (!window.ToLocal(pointer, inWindow))
        return;
    // Near an end of the window the list moves on.
    Box edges = window.LocalEdges();
    float before = arrangement.Sideways ? inWindow.X - edges.X : edges.Y + edges.Height - inWindow.Y;
    float behind = Along({edges.Width, edges.Height}) - before;
    // Ranges from -1 to 1: 35 units from the far end give 0.5, so 450 units a second. Outside the
    // window it stays at full speed.
    float push = Clamp01(1 - behind / EdgeZone) - Clamp01(1 - before / EdgeZone);
    if (push != 0)
        Scroll(Scrolled() + push * EdgeSpeed * Time::Frame());

    // Read after scrolling, since the content has moved below the pointer. Over a gap between
    // cards the last target stays.
    scroll->Content->ToLocal(pointer, at);
    Vec2 corner = at - grip;
    if (!arrangement.Sideways)
        corner.X = 110; // beside the numbers
    dragged->Object().Rect()->SetAnchoredPosition(corner);
    if (!edges.Contains(inWindow))
        Aim(-1); // dropped there, it goes back
    else if (int place = PlaceAt(at); place >= 0)
        Aim(place == dragged->Place ? -1 : place);
}

// The target is the place to swap with, or the chosen one in a view for choosing. Its card may be
// out of view; OnLateUpdate then sets the mark when the place comes into view.
void OrderView::Aim(int place) {
    if (place == target)
        return;
    if (OrderCard* card = CardOf(target))
        card->SelectedImage->Object().SetActive(false);
    target = place;
    if (OrderCard* card = CardOf(target))
        card->SelectedImage->Object().SetActive(true);
}

void OrderView::Drop(bool swap) {
    // Also keeps the choice when a view for choosing is disabled, since nothing is ever dragged
    // there.
    if (!dragged)
        return;
    int from = dragged->Place, to = std::exchange(target, -1);
    dragged->Object().SetActive(false);
    dragged->Object().SetLocalScale(1);
    // The dropped card becomes the spare for the next drag, as its slot was given away in Take.
    spare = std::exchange(dragged, nullptr);
    if (swap && to >= 0)
        order->Swap(from, to);
    // Needed without a swap too: the place the card came from is hidden until it is drawn again.
    ShowAgain();
}

}
