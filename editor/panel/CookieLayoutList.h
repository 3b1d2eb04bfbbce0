#pragma once

#include "editor/kit/RowList.h"

namespace ORVO::LevelEditor {

// The cookie layouts of the level, each with its cookies by size: green when they are as many as in the first
// one. One of them can be opened, and painted in.
class CookieLayoutList : public Component {
public:
    void Build(float top); // so much room stays free above it

private:
    void Refresh();
    void AddLayout();
    void Edit(int index);
    void Remove(int index);
    struct Row {
        Ref<Label> Text;
        Ref<Image> Mark;
    };
    std::vector<Row> rows;
    Ref<RowList> list;
};

}
