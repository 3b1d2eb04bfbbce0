/*
 * Draws the level order as rows, one card for each place in view, with the level's number, type
 * colour, title, goals and icons. OrderView calls Build once for a card and Show whenever the card
 * gets another place or must be drawn again. Pictures come from a pool in the card that grows when
 * needed: Show sets used back to 0, each picture added takes the next one, and those left over are
 * hidden at the end.
 */
#include "base/Text.h"
#include "editor/kit/EditorKit.h"
#include "editor/organizer/Arrivals.h"
#include "editor/organizer/LevelIcons.h"
#include "editor/organizer/OrderViews.h"
#include "match3/scene/display/bars/GoalAssets.h"

namespace ORVO::LevelEditor {

Color GetLevelTypeColor(const LevelViewEditor* level) {
    if (!level)
        return {0, 0, 0};
    switch (level->definition.LevelType) {
    case Match3::LevelType::Casual: return {0, 1, 0};
    case Match3::LevelType::Grind: return {1, 0.92156863f, 0.015686275f};
    case Match3::LevelType::Puzzle: return {1, 0, 0};
    case Match3::LevelType::OnBoarding: return {1, 0, 1};
    default: return {};
    }
}

namespace {

class LevelOverviewLevel : public OrderCard {
public:
    void Build(Vec2 size) override {
        Object().Add<Image>().Tint = Color::Hex(0xFFF8E8);
        number = Caption(Object(), "", UI::Left(16, 0), {80, size.Y});
        type = Object().AddChild<Image>("Type");
        type->TakesHits = false;
        type->Object().Rect()->Hang({0, 0.5f}, {0, 0.5f}, {98, 0}, {12, size.Y});
        name = Caption(Object(), "", UI::Left(124, 0), {300, size.Y});
    }

    void Show() override {
        LevelPtr level = Order().LevelAt(Place);
        number->SetText(ToText(Place + 1));
        name->SetText(Order().TitleAt(Place));
        type->Tint = Calm(GetLevelTypeColor(level.get()));
        used = 0;
        ShowArrivals();
        // These labels stay active, so the numbers of the place shown before have to be emptied
        // when this one has fewer goals or no level.
        for (const Ref<Label>& text : needed)
            text->SetText("");
        if (level) {
            SetGoals(level->definition);
            LevelIcons icons = IconsOf(level->definition);
            AddRow(icons.Blockers, 760, 540);
            AddRow(icons.Helpers, 1320, 250);
            AddRow(icons.Miscs, 1590, 260);
        }
        for (std::size_t i = used; i < pictures.size(); ++i)
            pictures[i]->Object().SetActive(false);
    }

private:
    // Beside the name. What the level can't carry is red.
    void ShowArrivals() {
        // Pictures go from right to left, 46 units apart, and the name gets the rest: two arrivals
        // end at x = 332, which leaves it 208 instead of 300.
        float x = 424;
        for (const Arrival& arrival : ArrivalsAt(Order(), Place)) {
            x -= 46;
            AddPicture(Sprites::Get(arrival.Picture), x);
            if (!arrival.Problem.empty())
                pictures[used - 1]->Tint = Color::Hex(0xE5534B);
        }
        name->Object().Rect()->Hang({0, 0.5f}, {0, 0.5f}, {124, 0}, {x - 124, 51});
    }

    void SetGoals(const Match3::LevelView& level) {
        for (std::size_t i = 0; i < level.Goals.size() && i < 3; ++i) {
            const Match3::Goal& goal = level.Goals[i];
            float x = 440 + 105 * float(i);
            AddPicture(Match3::GetGoalIcon(goal.GoalType, level.Difficulty), x);
            // Labels are only appended, in the order of the goals, so number i stays at the x of
            // goal i and is made just once.
            if (i == needed.size())
                needed.push_back(Caption(Object(), "", UI::Left(x + 48, 0), {56, 50}));
            needed[i]->SetText(ToText(goal.Needed));
        }
    }

    // Many of them move closer together.
    void AddRow(const std::vector<std::string>& icons, float x, float width) {
        // Ten blockers still fit into 540 units at the full step of 52, twelve get 45 each.
        // Counting at least 1 avoids a division by zero for an empty row.
        float step = std::min(52.0f, width / float(std::max(icons.size(), std::size_t(1))));
        for (const std::string& icon : icons)
            if (std::string picture = IconPicture(icon); !picture.empty()) {
                AddPicture(Sprites::Get(picture), x);
                x += step;
            }
    }

    void AddPicture(const Sprite* sprite, float x) {
        if (used == pictures.size()) {
            Image& picture = Object().AddChild<Image>("Picture");
            picture.TakesHits = false;
            picture.KeepAspect = true;
            pictures.push_back(picture);
        }
        Image& picture = *pictures[used++];
        picture.Picture = sprite;
        // A reused picture may still be red from an arrival at the place shown before.
        picture.Tint = {};
        picture.Object().Rect()->Hang({0, 0.5f}, {0, 0.5f}, {x, 0}, {44, 44});
        picture.Object().SetActive(true);
    }

    Ref<Label> number, name;
    Ref<Image> type;
    std::vector<Ref<Label>> needed; // of each goal
    std::vector<Ref<Image>> pictures;
    std::size_t used = 0;
};

}

// Cards 51 high at a step of 55 leave 4 units between rows. The gap above 0 is what turns on the
// chapter headings.
OrderView& BuildListView(SceneObject& parent, LevelOrder& order) {
    return OrderView::Build<LevelOverviewLevel>(parent, order, "ListView",
                                                {.Card = {1870, 51}, .Step = {0, 55}, .ChapterGap = 64});
}

}
