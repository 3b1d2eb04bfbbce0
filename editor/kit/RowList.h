#pragma once

#include "editor/kit/EditorKit.h"

namespace ORVO::LevelEditor {

// Rows of controls for a list that grows and shrinks. A row belongs to a place in it, whatever is there.
class RowList : public Component {
public:
    using Builder = std::function<void(SceneObject& row, int index)>;
    static RowList& Build(SceneObject& parent, UI::Place place, Vec2 size, float rowHeight, Builder build);

    void SetCount(int count);
    void LookAt(int index); // scrolls no further than it takes to see all of that row

private:
    Ref<ScrollView> view;
    Vec2 rowSize;
    Builder build;
    std::vector<Ref<SceneObject>> rows;
};

// The entry at that place, or none: a row can be asked for something that has just gone.
template<class List> auto* EntryAt(List& list, int index) {
    return index >= 0 && index < int(list.size()) ? &list[std::size_t(index)] : nullptr;
}

}
