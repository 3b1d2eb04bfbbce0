#include "social/settings/SettingsCommunityPanel.h"

#include "kit/Kit.h"
#include "kit/dialogs/MessageDialog.h"

namespace ORVO {

SettingsCommunityPanel& SettingsCommunityPanel::Build(SceneObject& panel) {
    SceneObject& area = UI::Area(panel, "Community", {0, 0}, {960, 620});
    auto& page = area.Add<SettingsCommunityPanel>();
    UI::Text(area, "DIALOGS/SETTINGS/COMMUNITY_DESC", {0, 215}, {860, 120});
    struct Place {
        const char *Term, *Address;
    };
    float y = 80;
    for (const Place& place :
         {Place{"DIALOGS/SETTINGS/COMMUNITY_FRIENDS", "https://guesthouse.example/friends"},
          Place{"DIALOGS/SETTINGS/COMMUNITY_PICTURES", "https://guesthouse.example/pictures"},
          Place{"DIALOGS/SETTINGS/COMMUNITY_FILMS", "https://guesthouse.example/films"}}) {
        UI::CreamButton(area, place.Term, {0, y}, {560, 120}).Clicked.Add(page, [address = place.Address] {
            MessageDialog::OpenPage(address);
        });
        y -= 140;
    }
    return page;
}

}
