#include "editor/organizer/SelectChangeDialog.h"

#include "base/Text.h"
#include "editor/dialogs/LevelDialogs.h"
#include "editor/organizer/Arrivals.h"
#include "editor/organizer/OrderView.h"
#include "platform/Scenes.h"

namespace ORVO::LevelEditor {

void SelectChangeDialog::Build() {
    AddPaper("", {560, 740});
    title = Caption(*Paper, "", UI::TopLeft(50, 34), {460, 50});
    title->Size = 38;
    arrivals = Caption(*Paper, "", UI::TopLeft(50, 90), {460, 100});
    arrivals->Size = 24;
    float y = 205;
    auto add = [&](const char* name, std::function<void()> press) {
        Command(*Paper, name, UI::Top(0, y), {400, 80}, std::move(press));
        y += 95;
    };
    add("Replace", [this] { Replace(); });
    add("Add before", [this] { Change([this] { view->Order().Insert(place); }); });
    add("Add after", [this] { Change([this] { view->Order().Insert(place + 1); }); });
    add("Remove", [this] { Change([this] { view->Order().Remove(place); }); });
    add("Close", [this] { Close(); });
}

void SelectChangeDialog::OpenDialog(OrderView& newView, int newPlace) {
    view = newView;
    place = newPlace;
    title->SetText(ToText(place + 1) + " - " + view->Order().NameAt(place));
    std::vector<std::string> said;
    for (const Arrival& arrival : ArrivalsAt(view->Order(), place))
        said.push_back("New here: " + arrival.Words +
                       (arrival.Problem.empty() ? "" : ". But " + arrival.Problem));
    arrivals->SetText(Join(said, "\n"));
    Open();
}

void SelectChangeDialog::Change(const std::function<void()>& edit) {
    Close();
    edit();
    view->Refresh();
}

void SelectChangeDialog::Replace() {
    Scenes::First<LevelNameSelectDialog>()->OpenToLoad(
        Environment::Development,
        [this](const LevelPtr& level) { Change([&] { view->Order().Put(place, level); }); },
        EditorSession::Instance.Catalog.LevelMapping);
}

}
