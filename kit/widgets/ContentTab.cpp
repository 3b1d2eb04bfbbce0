/*
 * Colours a tab by whether it is selected and passes clicks on an unselected one to its handler.
 * The click leaves the flag alone; SetSelected changes it and repaints.
 */
#include "kit/widgets/ContentTab.h"

#include "platform/Interface.h"
#include "platform/Label.h"

namespace ORVO {

void ContentTab::SetSelected(bool value) {
    selected = value;
    UpdateState();
}

void ContentTab::UpdateState() {
    TabBackgroundImage->Tint = selected ? TabBackgroundColorSelected : TabBackgroundColorUnselected;
    Label->Tint = selected ? TextColorTabSelected : TextColorTabUnselected;
}

void ContentTab::OnTabClick(int tabToChangeTo) {
    if (TabChangeHandler && !selected) // its page stays as it is
        TabChangeHandler->ChangeTab(tabToChangeTo);
}

}
