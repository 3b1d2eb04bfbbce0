#include "story/book/LastPage.h"

#include "kit/Kit.h"
#include "story/StoryBook.h"
#include "story/people/Company.h"

namespace ORVO {

bool LastPage::OpenDialog() {
    if (!Dialog::OpenDialog())
        return false;
    if (!company) {
        company = Company::Build(*picture, {0, -250}, 218, 0.66f);
        UI::Picture(*picture, "world/basket-1", {0, -236}, {212, 156});
    }
    company->Dance();
    return true;
}

void LastPage::OnDialogClosed() {
    Dialog::OnDialogClosed();
    if (std::exchange(turned, false))
        StoryBook::LastPageTurned.Raise();
}

void LastPage::Turn() { turned = CloseDialog(); }

LastPage& LastPage::Build(SceneObject& canvas) {
    auto& dialog = UI::Fill(canvas, "LastPage").Add<LastPage>();
    dialog.CloseWorldUI = true;
    SceneObject& panel = UI::DialogPanel(dialog, "STORY/LAST_PAGE/TITLE", {1320, 980}, false);
    dialog.picture = UI::Area(panel, "Picture", {0, 84}, {1180, 664});
    UI::Picture(*dialog.picture, "story/garden", {0, 0}, {1180, 664});
    UI::Text(panel, "STORY/LAST_PAGE/DESC", {0, -290}, {1140, 60});
    UI::GreenButton(panel, "STORY/LAST_PAGE/BUTTON", {0, -386}, {375, 130}).Clicked.Add(dialog, [&dialog] {
        dialog.Turn();
    });
    StoryBook::StoryEnded.Add(dialog, [&dialog] { dialog.OpenDialog(); });
    return dialog;
}

}
