#pragma once

#include "platform/SceneObject.h"
#include "platform/Signal.h"

#include <functional>
#include <string>
#include <vector>

namespace ORVO {

class Image;
class Label;
struct CatalogItem;
struct StoreItem;

// The tile of something that is sold for money: what is in it, what it costs, and how long there is it.
class ShopItem : public Component {
public:
    // In the look that the item names. The one that is meant to be seen first has two places.
    static ShopItem& Build(SceneObject& parent, const StoreItem& item, bool isFirst = false);
    static constexpr float Width = 284, Height = 600, Gap = 16;
    static constexpr float FirstWidth = 2 * Width + Gap;
    static constexpr float SmallHeight = (Height - Gap) / 2; // two of them stand in a column
    static bool IsSmall(const StoreItem& item);
    static bool HasLook(const StoreItem& item); // both that it names; else it gets another one
    static Signal<> PassWanted;                 // the star pass has a dialog of its own

    std::string ItemId;
    std::string Origin;           // where the player was
    std::function<void()> Bought; // after everything has set off to its place

    void ShowTimeLeft(bool shown);
    void OnBuyClick();

protected:
    void OnUpdate() override;

private:
    void ShowContents(const CatalogItem& goods, Vec2 place, float size);
    void ShowOffer(const StoreItem& item, bool isFirst);
    void OnPurchaseDone();
    bool Unpack(const CatalogItem& goods);
    void SendToBar(const CatalogItem& goods);

    Ref<Image> Picture;
    Ref<Label> CoinRewardText, TimeLeftText;
    std::vector<Ref<Image>> BundleItems;
    std::int64_t timedEndTime = 0;
};

}
