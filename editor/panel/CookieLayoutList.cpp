#include "editor/panel/CookieLayoutList.h"

#include "editor/dialogs/MessageSheets.h"
#include "editor/grid/CookieSizes.h"
#include "editor/scene/Editor.h"

namespace ORVO::LevelEditor {

static std::vector<HiddenObjectLayout>& Layouts() { return Editor::Table.Design.Layouts; }

void CookieLayoutList::Build(float top) {
    Object().Rect()->Stretch(0, 0, 0, top);
    Vec2 size = Object().Rect()->Size();
    Caption(Object(), "Gnomes hide in", UI::TopLeft(0, 4), {size.X - 200, LowHeight});
    Command(Object(), "Add layout", UI::TopRight(0, 0), {190, 52}, [this] { AddLayout(); });
    list = RowList::Build(
        Object(), UI::Bottom(0, 0), {size.X, size.Y - 60}, 88, [this](SceneObject& row, int index) {
            float width = row.Rect()->Size().X;
            Row& made = rows.emplace_back();
            made.Mark = row.Get<Image>();
            made.Text = Caption(row, "", UI::TopLeft(12, 4), {width - 20, 36});
            made.Text->Size = 25;
            Command(row, "Edit", UI::BottomLeft(8, 3), {130, 44}, [this, index] { Edit(index); });
            Command(row, "Remove", UI::BottomLeft(146, 3), {150, 44}, [this, index] { Remove(index); });
        });
    list->Object().Rect()->Stretch(0, 0, 0, 60);
    Editor::Instance->Changed.Add(*this, &CookieLayoutList::Refresh);
}

void CookieLayoutList::Refresh() {
    list->SetCount(int(Layouts().size()));
    for (std::size_t i = 0; i < Layouts().size(); ++i) {
        CookieSizes sizes(Layouts()[i]);
        rows[i].Text->SetText(sizes.Text());
        rows[i].Text->Tint = Color::Hex(sizes == CookieSizes(Layouts().front()) ? 0x2F8F2F : 0xC0392B);
        bool open = Editor::Instance->EditsCookies() && int(i) == Editor::Table.Design.ActiveLayout;
        rows[i].Mark->Tint = Color::Hex(open ? 0xF7B64D : 0xFFF8E8);
    }
}

void CookieLayoutList::AddLayout() {
    Layouts().push_back({Editor::Table.Design.HiddenObjects()}); // begins with those seen last
    Edit(int(Layouts().size()) - 1);
    list->LookAt(int(Layouts().size()) - 1);
}

void CookieLayoutList::Edit(int index) {
    Editor::Table.Design.ActiveLayout = index;
    Editor::Instance->View.Cookies = CookieView::Edited;
    Editor::Instance->Brush = {};
    Editor::Instance->Brush.Type = LevelEditorObjectType::Biscuit;
    Editor::Instance->Redraw();
}

void CookieLayoutList::Remove(int index) {
    bool isGoal = false;
    for (const Match3::Goal& goal : Editor::Table.Design.Settings.Goals)
        isGoal |= goal.GoalType == Match3::GoalType::Hidden;
    if (isGoal && Layouts().size() == 1)
        return Tell("Ground tab",
                    "The level has gnomes as a goal and therefore needs at least one layout of them");
    Layouts().erase(Layouts().begin() + index);
    int& active = Editor::Table.Design.ActiveLayout;
    if (index == active) {
        Editor::Instance->View.Cookies = CookieView::Counted;
        Editor::Instance->Brush = {};
    }
    if (index <= active)
        active = std::max(active - 1, 0);
    Editor::Instance->Redraw();
}

}
