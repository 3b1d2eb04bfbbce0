#include "editor/kit/RowList.h"

#include "base/Text.h"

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

}
