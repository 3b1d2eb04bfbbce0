#pragma once

#include "editor/kit/EditorKit.h"

namespace ORVO::LevelEditor {

class OrderView;

// What can be done with one place of the level order.
class SelectChangeDialog : public Sheet {
public:
    void Build();
    void OpenDialog(OrderView& view, int place);

private:
    void Replace();
    void Change(const std::function<void()>& edit);
    Ref<OrderView> view;
    Ref<Label> title, arrivals; // the second: what players get there
    int place = 0;
};

}
