#include "game/Canvases.h"

#include "events/starpass/StarPassDisplay.h"
#include "kit/Kit.h"
#include "kit/Layers.h"
#include "kit/LoadingDoors.h"
#include "kit/currency/CurrencyUI.h"
#include "kit/dialogs/ConnectionErrorDialog.h"
#include "kit/dialogs/GenericErrorDialog.h"
#include "kit/dialogs/MessageDialog.h"
#include "kit/tutorials/GameTutorials.h"
#include "match3/scene/display/dialogs/PurchaseBoosterDialog.h"
#include "platform/Scenes.h"
#include "shop/ShopDisplay.h"
#include "social/accounts/ProfileConflictDialog.h"

namespace ORVO {

static void MakeCanvas(SceneObject& root, Layer layer) {
    root.Add<UiRect>();
    root.Add<Canvas>().Layer = layer;
}

void RegisterPersistentCanvases() {
    Template::Register("Prefabs/GameCanvas", [](SceneObject& root) {
        MakeCanvas(root, Layers::Currency);
        CurrencyUI::Build(root);
    });
    Template::Register("Prefabs/ShopCanvas", [](SceneObject& root) {
        MakeCanvas(root, Layers::Shop);
        Match3::PurchaseBoosterDialog::Build(root);
        BuildShop(root);
        BuildSeasonPass(root);
    });
    Template::Register("Prefabs/OverlayCanvas", [](SceneObject& root) {
        MakeCanvas(root, Layers::Tutorial);
        GameTutorials::Build(root);
        // Errors have to be closable above the doors and whatever blocks the input.
        SceneObject& errors = UI::Fill(root, "Errors");
        Canvas& above = errors.Add<Canvas>();
        above.OwnOrder = true;
        above.Layer = Layer::Front;
        ProfileConflictDialog::Build(errors); // a login may ask before there is any scene
        ConnectionErrorDialog::Build(errors);
        GenericErrorDialog::Build(errors);
        MessageDialog::Build(errors);
    });
    Template::Register("Prefabs/LiveOpsEventsCanvas",
                       [](SceneObject& root) { MakeCanvas(root, Layers::Events); });
    Template::Register("Prefabs/LoadingCanvas", [](SceneObject& root) {
        MakeCanvas(root, Layers::Doors);
        LoadingDoors::Build(root);
    });
}

}
