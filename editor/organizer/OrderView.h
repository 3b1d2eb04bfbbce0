#pragma once

#include "editor/organizer/LevelOrder.h"
#include "platform/Controls.h"

#include <functional>

namespace ORVO::LevelEditor {

class OrderView;

// What one place of the level order looks like in a view. As that scrolls, the same card shows one place
// after the other. Dragged onto another one it swaps them; the right button opens the menu of its place.
class OrderCard : public Component, public DragHandler, public ClickHandler {
public:
    int Place = -1;
    Ref<Image> SelectedImage; // shown while another card would swap with it

    virtual void Build(Vec2 size) = 0; // its pieces, once
    virtual void Show() = 0;           // the place that it has now
    virtual void OnLeftClick(const PointerEvent&) {}

    OrderView& View() const { return *view; }
    LevelOrder& Order() const;

    void OnDragBegin(const PointerEvent& event) override;
    void OnDrag(const PointerEvent&) override {} // the view moves it, also when the list moves below it
    void OnDragEnd(const PointerEvent&) override;
    void OnClick(const PointerEvent& event) override;

private:
    friend class OrderView;
    Ref<OrderView> view;
};

// The level order as one long row of cards, of which only those in view exist.
class OrderView : public Component {
public:
    struct Arrangement {
        Vec2 Card, Step; // their size, and the way from one to the next
        bool Sideways = false;
        int Rows = 1;         // of a view that goes sideways: it is filled from the top, then to the right
        float ChapterGap = 0; // before the first level of a chapter; 0: chapters aren't shown
    };
    template<class Card> static OrderView& Build(SceneObject& parent, LevelOrder& order, const char* name,
                                                 Arrangement arrangement) {
        return Build(parent, order, name, arrangement,
                     [](SceneObject& object) -> OrderCard& { return object.Add<Card>(); });
    }

    LevelOrder& Order() const { return *order; }
    void Refresh();   // the order has changed
    void ShowAgain(); // what stands at the places has, but not their number
    Signal<> Changed; // for what is shown beside the cards

    // It can also be there to choose a place from: nothing is moved then, and a click marks one or takes the
    // mark away.
    bool IsChoice = false;
    int Chosen() const { return target; } // -1: none
    void Choose(int place) { Aim(place); }
    Signal<int> Picked; // by the designer

    int FirstInView() const;
    void LookAt(int place);             // it becomes the first in view
    OrderCard* CardOf(int place) const; // none while it is out of view

private:
    friend class OrderCard;
    using MakeCard = std::function<OrderCard&(SceneObject&)>;
    static OrderView& Build(SceneObject& parent, LevelOrder& order, const char* name, Arrangement arrangement,
                            MakeCard make);
    void OnLateUpdate() override;
    void OnDisable() override { Drop(false); }
    OrderCard& AddCard();
    void Arrange();
    void AddChapter(int number, float along);
    void PlaceCard(OrderCard& card, Vec2 corner) const;
    float Along(Vec2 v) const { return arrangement.Sideways ? v.X : v.Y; }
    float Scrolled() const;
    void Scroll(float to);

    void Take(OrderCard& card, Vec2 pointer);
    void MoveDragged();
    int PlaceAt(Vec2 point) const; // -1: between the cards
    void Aim(int place);
    void Drop(bool swap);

    LevelOrder* order = nullptr;
    Arrangement arrangement;
    MakeCard make;
    Ref<ScrollView> scroll;
    std::vector<Vec2> corners;         // of the cards, from the upper left of the content
    std::vector<Ref<OrderCard>> cards; // the place p is shown by number p modulo their count
    std::vector<Ref<SceneObject>> chapters;
    Ref<OrderCard> dragged, spare; // the other one is ready to take its place
    Vec2 grip;                     // where in the card the pointer holds it
    int target = -1;
};

// Where the chapters of the story begin, as places in the order: each won level pays one of the diamonds that
// its tasks cost. Behind the last one comes "chapter -1".
std::map<int, int> GetChaptersByDiamonds();

}
