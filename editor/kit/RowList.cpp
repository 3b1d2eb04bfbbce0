/*
 * Keeps rows of controls that are made once for their place in the list, and shown or hidden as
 * its length changes.
 */
#include "editor/kit/RowList.h"

#include "base/Text.h"

#include <algorithm>

namespace ORVO::LevelEditor {

RowList& RowList::Build(SceneObject& parent, UI::Place place, Vec2 size, float rowHeight, Builder build) {
    ScrollView& view = UI::List(parent, place, size, 4);
    RowList& list = view.Object().Add<RowList>();
    list.view = view;
    list.rowSize = {size.X - 24, rowHeight};
    list.build = std::move(build);
    return list;
}

void RowList::SetCount(int count) {
    // Rows are only added here, and build runs once for each; a shorter list hides the rest and
    // shows them again later.
    while (int(rows.size()) < count) {
        int index = int(rows.size());
        SceneObject& row = UI::Area(view->Content->Object(), "Row " + ToText(index + 1), {0, 0}, rowSize);
        row.Add<Image>().Tint = Color::Hex(0xFFF8E8);
        build(row, index);
        rows.push_back(row);
    }
    for (int i = 0; i < int(rows.size()); ++i)
        rows[std::size_t(i)]->SetActive(i < count);
}

void RowList::LookAt(int index) {
    const LayoutGroup& group = *view->Content->Object().Get<LayoutGroup>();
    const float window = view->ViewportSize().Y, hidden = view->Content->Size().Y - window;
    if (hidden <= 0)
        return;
    const float top = float(index) * (rowSize.Y + group.Spacing.Y);
    const float bottom = top + group.Top + rowSize.Y + group.Bottom;
    const float scrolled = (1 - view->Position().Y) * hidden;
    // Rows of 60 with 10 between, no padding, window 200: row 5 spans 350 to 410, so from 0 it
    // scrolls to 210. The min lets the top of a row win when it is taller than the window.
    view->SetPosition({0, 1 - std::min(std::max(scrolled, bottom - window), top) / hidden});
}

}
