#include "shop/ShopItem.h"

#include "kit/Kit.h"
#include "kit/Skins.h"
#include "kit/StringUtils.h"
#include "kit/audio/AudioManager.h"
#include "kit/currency/CurrencyUI.h"
#include "kit/rewards/ResourceItemUI.h"
#include "kit/widgets/Turning.h"
#include "platform/Localisation.h"
#include "platform/Scenes.h"
#include "player/title/StoreItems.h"
#include "session/CurrentTitle.h"
#include "session/ServerTime.h"
#include "session/services/PurchaseManager.h"
#include "shop/IapStoreItemManager.h"
#include "shop/PurchaseDisplay.h"
#include "social/prompts/GrayScaleUI.h"

#include <algorithm>

namespace ORVO {

namespace {

struct Tile {
    std::string_view Name;
    bool IsSmall;
    UI::Skin Skin;
};
// A tile is chosen by a part of its name; the first stands in for unknown ones.
const Tile Tiles[] = {{"CoinSmall", true, UI::Skins::Card},
                      {"CoinLarge", false, UI::Skins::Card},
                      {"Bundle", false, {"shop/card-bundle", 8, 13, 8, 5}},
                      {"Offer", false, {"shop/card-offer", 8, 13, 8, 5}},
                      {"SeasonPass", false, {"shop/card-offer", 8, 13, 8, 5}}};

struct Icon {
    std::string_view Name;
    const char* Picture;
};
const Icon Icons[] = {{"CoinPile_A", "item/orvo.coins_1"},  {"CoinPile_B", "item/orvo.coins_2"},
                      {"CoinPile_C", "item/orvo.coins_3"},  {"CoinPile_D", "item/orvo.coins_4"},
                      {"CoinPile_E", "item/orvo.coins_5"},  {"BundleBasic", "item/orvo.bundle_1"},
                      {"BundleBig", "item/orvo.bundle_2"},  {"PresentSmall", "item/present-medium"},
                      {"PresentBig", "item/present-large"}, {"StarPass", "item/orvo.seasonpass"}};

template<class List> auto FindByPart(const List& list, const std::string& part) {
    return std::find_if(std::begin(list), std::end(list),
                        [&](const auto& entry) { return entry.Name.find(part) != std::string_view::npos; });
}

const Tile& TileOf(const StoreItem& item) {
    auto tile = FindByPart(Tiles, item.CustomData.Tile);
    return tile == std::end(Tiles) ? Tiles[0] : *tile;
}

const char* PictureOf(const StoreItem& item) {
    auto icon = FindByPart(Icons, item.CustomData.Icon);
    return item.CustomData.Icon.empty() || icon == std::end(Icons) ? nullptr : icon->Picture;
}

int CoinsIn(const CatalogItem& goods) {
    return goods.Bundle ? goods.Bundle->BundledVirtualCurrencies.Get(Currency::Coins) : 0;
}

// Three of a kind are one entry that says so.
Resources ItemsIn(const CatalogItem& goods) {
    Resources items;
    for (const std::string& id : goods.Bundle->BundledItems) {
        auto known = std::find_if(items.begin(), items.end(),
                                  [&](const Resource& resource) { return resource.ID == id; });
        if (known != items.end())
            ++known->Amount;
        else if (ResourceItemUI::GetResourceImage({ResourceType::Item, id}))
            items.push_back({ResourceType::Item, id});
    }
    return items;
}

// Both together stand where the number stood.
void AddCoin(Label& number) {
    const float width = number.TextSize().X, coin = number.Size, gap = 8;
    UI::Picture(number.Object(), "icon/coin", {-(width + coin) / 2 - gap, 2}, {coin, coin});
    UiRect& rect = *number.Object().Rect();
    rect.SetAnchoredPosition(rect.AnchoredPosition() + Vec2{(coin + gap) / 2, 0});
}

// It keeps to the gap above its tile, where another one may stand.
void AddRibbon(SceneObject& tile, const char* term, UI::Skin skin) {
    SceneObject& ribbon = UI::Area(tile, "Ribbon", UI::Top(0, -ShopItem::Gap), {ShopItem::Width - 24, 50});
    UI::Dress(ribbon, skin).TakesHits = false;
    UI::BrightText(ribbon, term, {0, 3}, {ShopItem::Width - 110, 34}, 28).SetLook("title");
}

}

Signal<> ShopItem::PassWanted;

bool ShopItem::IsSmall(const StoreItem& item) { return TileOf(item).IsSmall; }

bool ShopItem::HasLook(const StoreItem& item) {
    return FindByPart(Tiles, item.CustomData.Tile) != std::end(Tiles) && PictureOf(item);
}

ShopItem& ShopItem::Build(SceneObject& parent, const StoreItem& item, bool isFirst) {
    const Tile& look = TileOf(item);
    const bool small = look.IsSmall;
    const float width = isFirst ? FirstWidth : Width;
    const CatalogItem& goods = *CurrentTitle().ItemCatalog.Find(item.ItemId);
    const int coins = CoinsIn(goods);
    const bool isBundle = goods.Bundle && !goods.Bundle->BundledItems.empty();

    SceneObject& object = UI::Area(parent, item.ItemId, {0, 0}, {width, small ? SmallHeight : Height});
    auto& tile = object.Add<ShopItem>();
    tile.ItemId = item.ItemId;
    UI::Dress(object, look.Skin);
    if (Localisation::Has(item.CustomData.Title))
        UI::Text(object, item.CustomData.Title, UI::Top(0, isFirst ? 38 : 34),
                 {width - 40, isFirst ? 56.0f : 44.0f}, isFirst ? 46 : 34);

    if (const char* picture = PictureOf(item)) {
        UI::Place place = small      ? UI::Place{-66, 14}
                          : isFirst  ? UI::Place{isBundle ? -142.0f : 0.0f, 36}
                          : isBundle ? UI::Place{0, 144}
                                     : UI::Place{0, 80};
        float size = small ? 106 : isFirst ? 280 : isBundle ? 164 : 230;
        if (isFirst)
            UI::Rays(object, place, 330, Color::Hex(0xFFD35A, 0.5f));
        if (!small)
            UI::Picture(object, "ui/glow", place, {size * 1.6f, size * 1.6f});
        tile.Picture = UI::Picture(object, picture, place, {size, size});
    }
    if (coins > 0) {
        UI::Place place = small                 ? UI::Place{64, 14}
                          : isFirst && isBundle ? UI::Place{140, 128}
                          : isBundle            ? UI::Place{0, 32}
                                                : UI::Place{0, -90};
        tile.CoinRewardText = UI::BrightText(object, UI::Plain(StringUtils::GetNumberString(coins)), place,
                                             {small ? 130.0f : 250.0f, isFirst ? 100.0f : 70.0f},
                                             small     ? 42
                                             : isFirst ? isBundle ? 64 : 88
                                                       : 60);
        tile.CoinRewardText->SetLook("white-orange");
        if (isBundle) // its picture shows no coins
            AddCoin(*tile.CoinRewardText);
    }
    if (isBundle)
        isFirst ? tile.ShowContents(goods, {140, 30}, 1.15f) : tile.ShowContents(goods, {0, -42}, 1);

    UI::KitButton& buy = UI::OrangeButton(object, UI::Plain(PurchaseManager::Instance->GetPrice(item.ItemId)),
                                          UI::Bottom(0, isFirst ? 34 : 26),
                                          {small     ? 220.0f
                                           : isFirst ? 400.0f
                                                     : 240.0f,
                                           small     ? 84.0f
                                           : isFirst ? 132.0f
                                                     : 104.0f});
    buy.Object().Name = "Buy";
    buy.Clicked.Add(tile, &ShopItem::OnBuyClick);

    if (item.CustomData.BestValue)
        AddRibbon(object, "SHOP/BEST_VALUE", {"ui/ribbon-super", 13, 9, 13, 9});
    if (item.CustomData.MostPopular)
        AddRibbon(object, "SHOP/MOST_POPULAR", {"ui/ribbon-hard", 13, 9, 13, 9});
    if (item.Offer())
        tile.ShowOffer(item, isFirst);
    return tile;
}

// Side by side; how much there is of each is below its picture.
void ShopItem::ShowContents(const CatalogItem& goods, Vec2 place, float scale) {
    Resources contents = ItemsIn(goods);
    contents.resize(std::min<std::size_t>(contents.size(), 4));
    const float count = float(contents.size());
    const float apart = (count <= 2 ? 122.0f : 258 / count) * scale, size = std::min(100 * scale, apart);
    for (std::size_t i = 0; i < contents.size(); ++i) {
        const Vec2 at = {(float(i) - (count - 1) / 2) * apart, -34 * scale};
        Image& picture = UI::Picture(Object(), ResourceItemUI::GetResourceImage(contents[i])->Name.c_str(),
                                     place + at, {size, size});
        UI::BrightText(picture.Object(), UI::Plain(ResourceItemUI::GetResourceString(contents[i])),
                       UI::Bottom(0, -34), {apart, 40}, (count > 3 ? 30.0f : 34.0f) * scale);
        BundleItems.push_back(picture);
    }
}

void ShopItem::ShowOffer(const StoreItem& item, bool isFirst) {
    const SpecialOffer& offer = *item.Offer();
    if (offer.Discount > 0) {
        Image& star =
            UI::Picture(Object(), "shop/discount", isFirst ? UI::TopLeft(-24, 84) : UI::TopRight(-18, 82),
                        isFirst ? Vec2{136, 136} : Vec2{112, 112});
        star.Object().SetLocalRotation(Quat::AboutZ(-10));
        Label& text =
            UI::BrightText(star.Object(), "", {0, 2}, {isFirst ? 104.0f : 84.0f, 46}, isFirst ? 40 : 32);
        text.SetLook("white-red");
        text.Object().Add<ParameterHolder>().Set("NUMBER", ToText(offer.Discount));
        text.Object().Add<Localiser>().SetTerm("SHOP/DISCOUNT");
    }
    if (offer.HasReachedPurchaseLimit()) {
        Object().Add<CanvasGroup>().Interactable = false;
        Object().Add<GrayScaleUI>().SetGrayScale();
        SceneObject& buy = *Object().FindChild("Buy");
        buy.GetInChildren<Label>()->SetText(Localisation::Translate("SHOP/SOLD_OUT"));
        return;
    }
    timedEndTime = offer.EndTime.value_or(0);
    if (timedEndTime == 0)
        return;
    SceneObject& time = UI::Area(Object(), "Time", UI::Top(0, -34), {220, 64});
    UI::Dress(time, UI::Skins::Counter).TakesHits = false;
    UI::Picture(time, "icon/clock", UI::Left(-14, 2), {72, 72});
    TimeLeftText = UI::Text(time, "", {22, 2}, {140, 44}, 32);
    OnUpdate();
}

void ShopItem::ShowTimeLeft(bool shown) {
    if (TimeLeftText)
        TimeLeftText->Object().Parent()->SetActive(shown);
}

void ShopItem::OnUpdate() {
    if (timedEndTime == 0)
        return;
    std::int64_t left = timedEndTime - BackendSession::GetServerTimeMilliseconds();
    if (left <= 0)
        Object().SetActive(false);
    else
        TimeLeftText->SetText(StringUtils::MilisecondsToTimeString(left, 2));
}

void ShopItem::OnBuyClick() {
    if (IapStoreItemManager::IsSeasonPass(ItemId))
        return PassWanted();
    PurchaseManager::Instance->InitiatePurchase(ItemId, Origin, *this, [this](bool success) {
        if (success)
            OnPurchaseDone();
    });
}

void ShopItem::OnPurchaseDone() {
    IapStoreItemManager::PurchasedStoreItem(ItemId);
    AudioManager::Play("ui/buy");
    const CatalogItem* goods = CurrentTitle().ItemCatalog.Find(ItemId);
    if (goods && !Unpack(*goods))
        SendToBar(*goods);
    if (Bought)
        Bought();
}

// Several things are a present; coins alone fly by themselves.
bool ShopItem::Unpack(const CatalogItem& goods) {
    auto* display = Scenes::First<PurchaseDisplay>();
    if (!display || !Picture || BundleItems.empty())
        return false;
    Resources contents = ItemsIn(goods);
    if (const int coins = CoinsIn(goods))
        contents.insert(contents.begin(), {ResourceType::Currency, Currency::Coins, coins});
    return display->Unpack(*Picture, contents);
}

void ShopItem::SendToBar(const CatalogItem& goods) {
    CurrencyUI& bar = *CurrencyUI::Instance;
    bar.StayFor(1.8);
    if (CoinRewardText)
        bar.CreateFloatersToCurrency(CurrencyType::Coin, CoinsIn(goods), 1000,
                                     CoinRewardText->Object().Position(), 0.6f, 10);
    double wait = 0.5; // the button to which items fly is on its way back
    for (const Ref<Image>& item : BundleItems) {
        After(bar, wait, [&bar, picture = item->Picture, from = item->Object().Position()] {
            bar.CreateItemFloater(picture, from, 0.6f);
        });
        wait += 0.12;
    }
}

}
