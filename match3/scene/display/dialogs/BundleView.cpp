/*
 * Builds the widgets for a bundle of three and fills them for a given item. The price comes from
 * the title's catalog, the picture and the texts from the game values, both looked up under the
 * bundle's id and not the item's.
 */
#include "match3/scene/display/dialogs/BundleView.h"

#include "kit/Kit.h"
#include "kit/StringUtils.h"
#include "platform/Localisation.h"
#include "session/CurrentTitle.h"
#include "session/GameValues.h"

namespace ORVO::Match3 {

BundleView BundleView::Build(SceneObject& panel) {
    BundleView view;
    view.Name = UI::Text(panel, "ITEMS/booster_1/NAME", {0, 220}, {700, 70}, UI::Large).Get<Localiser>();
    UI::Picture(panel, "ui/glow", {0, 66}, {380, 380});
    view.Icon = UI::Picture(panel, "item/booster_1", {0, 66}, {220, 220});
    view.Amount = UI::BrightText(panel, UI::Plain("x3"), {110, -12}, {120, 80}, 60).Object();
    view.Description = UI::Text(panel, "ITEMS/booster_1/DESC", {0, -96}, {760, 104}).Get<Localiser>();
    SceneObject& buy = UI::PriceButton(panel, {0, -244}, {380, 150}).Object();
    buy.Name = "Buy";
    view.Price = buy.GetInChildren<Label>();
    return view;
}

bool BundleView::Show(const std::string& itemId) const {
    const CatalogItem* bundle = CurrentTitle().ItemCatalog.Find(IdOf(itemId));
    std::optional<ItemResources> item = GameValues::Instance().GetItemResources(IdOf(itemId));
    // Comes before the first widget is touched, so the view keeps its old content when the answer
    // is false. It also makes sure that the coin price read below exists.
    if (!item || !bundle || !bundle->VirtualCurrencyPrices.Contains(Currency::Coins))
        return false;
    Icon->Picture = item->LargeDialogImage;
    Name->SetTerm(item->Name);
    Description->SetTerm(item->Description);
    Price->SetText(StringUtils::GetNumberString(bundle->VirtualCurrencyPrices.At(Currency::Coins)));
    return true;
}

}
