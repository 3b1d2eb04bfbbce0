#pragma once

#include "platform/SceneObject.h"
#include "shop/SalesDialog.h"

#include <string>
#include <vector>

namespace ORVO {

class ScrollView;
class ShopItem;
class UiRect;
struct StoreItem;

// The shop, in the house and in a level. It opens at every "+" and at every price that is too high.
class ShopDialog : public SalesDialog {
public:
    Ref<UiRect> Panel, Awning, Ribbon;
    Ref<ScrollView> Shelf;
    Ref<SceneObject> UnAvailableText, MoreItemsButton;
    std::string OpenedFrom = "unknown";

    using SalesDialog::OpenDialog;
    bool OpenDialog(const std::string& source);
    bool CloseDialog() override;
    void OnMoreItemsClick();
    void OnPassBought(); // above it: there is one thing less to buy
    static void TrackClosedWithoutPurchase(const std::string& origin);

    static ShopDialog& Build(SceneObject& canvas);

protected:
    void OnCreate() override;
    void OnUpdate() override;

private:
    std::vector<StoreItem> FirstItems() const;
    void SetupShop(const std::vector<StoreItem>& items, bool hasMore);
    void FitPanel(int columns, bool animated);
    Routine PlayItemAppearAnimations();

    std::vector<Ref<SceneObject>> shopItems; // in the order in which they appear
    bool purchaseMade = false;
};

}
