/*
 * Shows the order as rows, one for each place, with an icon for each mechanic, coloured by how it
 * is spread, and a line of totals and colour keys below. BuildUpTotals sits on the same object as
 * the OrderView and keeps the list of levels that all cards share. A change of the order only
 * marks that list as stale; the next call of Levels, from a card or from the update, reads it
 * again. Clicks on an empty row plan mechanics for it.
 */
#include "base/Text.h"
#include "editor/kit/EditorKit.h"
#include "editor/organizer/BuildUp.h"
#include "editor/organizer/LevelIcons.h"
#include "editor/organizer/OrderViews.h"

namespace ORVO::LevelEditor {

namespace {

// The icons start at 292; 34 of them, 42 apart, end at 1720, and the two patches behind them at
// 1864, just within RowWidth. One more mechanic needs 42 more.
constexpr float PlaceWidth = 66, LevelWidth = 220, IconStep = 42, PatchWidth = 72, RowWidth = 1866,
                RowHeight = 54, TotalsHeight = 132, FirstIcon = PlaceWidth + LevelWidth + 6;

// Reads the order for the cards, and counts below them how many levels have each mechanic.
class BuildUpTotals : public Component {
public:
    void Build(OrderView& newView) {
        view = newView;
        // Reading waits until the list is asked for, so many changes in a row cost one reading.
        view->Changed.Add(*this, [this] { stale = true; });
        SceneObject& row = Object().AddChild("Totals");
        // The 8 above and the height of 124 together fill the 132 that the view leaves free below
        // itself.
        row.Add<UiRect>().Hang({0, 0}, {0, 1}, {0, -8}, {RowWidth, TotalsHeight - 8});
        Caption(row, "Levels with it", UI::Left(16, 0), {280, 50});
        for (std::size_t i = 0; i < Mechanics.size(); ++i) {
            // The same start and step as in the cards, so that each total stands under its icons.
            float x = FirstIcon + IconStep * float(i);
            SceneObject& column = UI::Area(row, Mechanics[i].Key, UI::TopLeft(x, 0), {IconStep - 3, 84});
            UI::Picture(column, IconPicture(Mechanics[i].Key).c_str(), UI::Top(0, 2), {40, 40}).KeepAspect =
                true;
            totals[i] = UI::Text(column, UI::Plain("0"), UI::Bottom(0, 0), {IconStep - 3, 40}, 26);
        }
        // What the colours say.
        float left = 16;
        // Each width moves the next entry on. Together they end at 1786, so there is little room
        // for another one.
        for (auto [color, meaning, width] :
             {std::tuple{Color{0, 1, 0}, "as it should", 190.0f},
              {Color{1, 235 / 255.0f, 0}, "nearly too rare, or too often", 380.0f},
              {Color{1, 0, 0}, "too rare, or too often", 310.0f},
              {Color{0, 0, 1}, "stays for four or five levels", 370.0f},
              {Color{1, 0, 1}, "for more; behind a name: like the level beside it", 520.0f}}) {
            Image& patch = row.AddChild<Image>("Key");
            patch.Tint = Calm(color);
            patch.Object().Rect()->Hang({0, 0}, {0, 0}, {left, 8}, {24, 24});
            Caption(row, meaning, UI::BottomLeft(left + 32, 4), {width, 32}).Size = 22;
            left += width;
        }
        // Puts the headings at 1720 and 1792, where the cards have their patches for moves and win
        // ratio.
        float x = FirstIcon + IconStep * float(Mechanics.size());
        UI::Text(row, UI::Plain("moves"), UI::TopLeft(x, 44), {PatchWidth, 40}, 20);
        UI::Text(row, UI::Plain("won %"), UI::TopLeft(x + PatchWidth, 44), {PatchWidth, 40}, 20);
    }

    const BuildUpLevels& Levels() {
        // The mark is taken away before reading, so a change that is told meanwhile isn't lost.
        if (std::exchange(stale, false))
            Read();
        return levels;
    }

private:
    // Keeps the totals up to date even when no card asks for the levels.
    void OnUpdate() override { Levels(); }

    void Read() {
        LevelOrder& order = view->Order();
        levels.clear();
        std::array<int, Mechanics.size()> counts = {};
        for (int place = 0; place < order.Count(); ++place) {
            LevelPtr level = order.LevelAt(place);
            // Empty places get an entry too, since cards look up their level by place. Their
            // planned mechanics count in the totals like those of real levels.
            levels.push_back({level ? MechanicsOf(level->definition) : MechanicsOf(order.SlotAt(place)),
                              level ? level->definition.AmountOfMoves : 0, !level});
            // Ends with the table: the goal bits behind it have no column.
            for (std::size_t i = 0; i < counts.size(); ++i)
                counts[i] += levels.back().Uses[i];
        }
        for (std::size_t i = 0; i < counts.size(); ++i)
            totals[i]->SetText(ToText(counts[i]));
    }

    Ref<OrderView> view;
    std::array<Ref<Label>, Mechanics.size()> totals;
    BuildUpLevels levels;
    bool stale = true;
};

class BuildUpCard : public OrderCard {
public:
    void Build(Vec2 size) override {
        Object().Add<Image>().Tint = Color::Hex(0xFFF8E8);
        number = Caption(Object(), "", UI::Left(16, 0), {PlaceWidth - 16, size.Y});
        nameImage = Patch(PlaceWidth, LevelWidth);
        name = Caption(Object(), "", UI::Left(PlaceWidth + 10, 0), {LevelWidth - 20, size.Y});
        // Show gives the name another colour at empty places and needs this one to put it back.
        letters = name->Tint;
        float x = FirstIcon;
        for (std::size_t i = 0; i < icons.size(); ++i, x += IconStep) {
            icons[i].Spread = Patch(x, IconStep - 3, Mechanics[i].Key);
            Image& picture = UI::Picture(icons[i].Spread->Object(), IconPicture(Mechanics[i].Key).c_str(),
                                         {0, 0}, {34, 34});
            picture.KeepAspect = true;
            icons[i].Picture = picture;
        }
        for (auto [image, text] : {std::pair{&movesImage, &moves}, {&winRatioImage, &winRatio}}) {
            *image = Patch(x, PatchWidth - 3);
            *text = UI::Text((*image)->Object(), UI::Plain(""), {0, 0}, {PatchWidth - 6, 40}, 28);
            (*text)->Tint = Color{0, 0, 0};
            x += PatchWidth;
        }
    }

    void Show() override {
        // Asked for anew each time, so that after a change the list is read again before Place is
        // looked up in it.
        const BuildUpLevels& levels = Totals().Levels();
        const BuildUpLevel& level = levels[std::size_t(Place)];
        const std::string& id = Order().NameAt(Place);
        bool placed = EditorSession::Instance.Catalog.IsInOrder(id); // others can be saved over too
        // A level outside the order shows 0, and its mechanics below are plain green, as it has no
        // real neighbours to be compared with.
        number->SetText(ToText(placed ? Place + 1 : 0));
        name->SetText(Order().TitleAt(Place));
        name->Tint = level.Empty ? Color{} : letters;
        nameImage->Tint = level.Empty                                ? Calm({0, 0, 0})
                          : placed && IsLikeNeighbour(levels, Place) ? Calm({1, 0, 1})
                                                                     : Color{};
        for (std::size_t i = 0; i < icons.size(); ++i) {
            bool uses = level.Uses[i];
            // At an empty place the unused icons stay, faintly, to be clicked. A view for choosing
            // a level leaves them out.
            icons[i].Spread->Object().SetActive(uses || (level.Empty && !View().IsChoice));
            icons[i].Spread->Tint = !uses    ? Color{0, 0, 0, 0}
                                    : placed ? Calm(MechanicColor(levels, Place, int(i)))
                                             : Calm({0, 1, 0});
            icons[i].Picture->Tint.A = uses ? 1 : 0.15f; // could be planned
        }
        moves->SetText(level.Empty ? "" : ToText(level.Moves));
        // An empty place has 0 moves, which MovesColor could take for a level that is too short.
        movesImage->Object().SetActive(!level.Empty);
        movesImage->Tint = Calm(MovesColor(levels, Place));
        winRatio->SetText(ToText(Order().WinRatioAt(Place)));
        winRatioImage->Tint = Calm(WinRatioColor(Order().WinRatioAt(Place)));
    }

    // Plans what an empty place is to have.
    void OnLeftClick(const PointerEvent& event) override {
        Vec2 at;
        if (!Order().IsEmpty(Place) || !Object().Rect()->ToLocal(event.Position, at))
            return;
        // Counts icons from the row's left edge: 400 from there gives (400 - 292) / 42 = 2.57, so
        // number 2, "Growing". The narrow gap behind an icon belongs to it.
        float along = (at.X - Object().Rect()->LocalEdges().X - FirstIcon) / IconStep;
        // Clicks on the number or name come out below 0, those on the patches at the end at 34 or
        // more. This has to be checked before the number becomes an index.
        if (along < 0 || along >= float(Mechanics.size()))
            return;
        Order().ToggleMechanic(Place, Mechanics[std::size_t(along)].Key);
        View().ShowAgain();
    }

private:
    // The totals have to be on the view's object before the first card is shown; nothing here
    // checks for them.
    BuildUpTotals& Totals() const { return *View().Object().Get<BuildUpTotals>(); }

    Image& Patch(float x, float width, const char* called = "Patch") {
        Image& image = Object().AddChild<Image>(called);
        // Clicks are for the whole card, which works out the mechanic from the position.
        image.TakesHits = false;
        image.Object().Rect()->Hang({0, 0.5f}, {0, 0.5f}, {x, 0}, {width, 44});
        return image;
    }

    struct Icon {
        Ref<Image> Spread, Picture; // the color tells how the mechanic is spread
    };
    Ref<Label> number, name, moves, winRatio;
    Ref<Image> nameImage, movesImage, winRatioImage;
    std::array<Icon, Mechanics.size()> icons;
    Color letters;
};

}

OrderView& BuildBuildUpView(SceneObject& parent, LevelOrder& order) {
    OrderView& view = OrderView::Build<BuildUpCard>(
        parent, order, "BuildUpView", {.Card = {RowWidth, RowHeight - 4}, .Step = {0, RowHeight}});
    view.Object().Rect()->Stretch(0, TotalsHeight, 0, 0);
    // On the view's own object, because that is where the cards look for it.
    view.Object().Add<BuildUpTotals>().Build(view);
    return view;
}

}
