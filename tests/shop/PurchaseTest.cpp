#include "tests/session/GameBook.h"
#include "tests/session/GameTest.h"

#include "platform/Controls.h"
#include "platform/Files.h"
#include "platform/services/Store.h"
#include "session/CurrentTitle.h"
#include "session/services/PurchaseManager.h"

using namespace ORVO;

namespace {

class PurchaseTest : public GameTest {
protected:
    PurchaseTest() {
        Begin();
        Before = Coins();
    }

    void Begin() {
        LogIn();
        Engine::RunFor(1); // the store has opened
    }

    void Buy(const char* product = "orvo.coins_2") {
        PurchaseManager::Instance->InitiatePurchase(product, "test", customer,
                                                    [this](bool success) { ends += success ? "+" : "-"; });
    }
    static void Answer(int button) {
        ASSERT_TRUE(Engine::RunUntil([] { return Scenes::FindActive("TestNotice"); }, 5));
        Scenes::FindActive("TestNotice")->GetAllInChildren<Button>().at(std::size_t(button))->Clicked();
    }
    // Somebody logs in once more: what counts is what the backend has.
    void ExpectCoins(int coins) {
        Engine::RunFor(8);
        EXPECT_EQ(Player::Instance.Coins.GetRealValue(), coins);
        EXPECT_EQ(Player::Instance.Coins.GetDisplayValue(), coins);
        ExpectInStep();
        EXPECT_EQ(Files::Exists("store.json") ? Files::Read("store.json") : "[]\n", "[]\n");
    }

    int Before = 0; // coins
    const int Bought = CoinsIn("orvo.coins_2");
    Tracked customer;
    std::string ends;
};

}

TEST_F(PurchaseTest, BringsItsGoodsAndIsPaidOnce) {
    GameBook book(backend, between);
    Buy();
    Buy(); // a second tap on the button
    Answer(0);
    Engine::RunFor(1);
    EXPECT_EQ(ends, "+");
    Player::Instance.SyncDisplayValues(); // as floaters do
    ExpectCoins(Before + Bought);
    KillAndRestart();
    Begin();
    ExpectCoins(Before + Bought);
}

TEST_F(PurchaseTest, TakesNothingWhenItDoesNotComeAbout) {
    GameBook book(backend, between);
    Buy();
    Answer(1); // the player has thought better of it
    Engine::RunFor(1);
    Buy();
    Engine::RunUntil([] { return Scenes::FindActive("TestNotice"); }, 5);
    Http::SetOffline(true);
    Answer(0);
    Engine::RunFor(1);
    bool told = false;
    PurchaseManager::CheckFailed.Add(customer, [&] { told = true; });
    Buy();
    Engine::RunFor(1);
    EXPECT_TRUE(told);
    EXPECT_EQ(ends, "---");
    Http::SetOffline(false);
    ExpectCoins(Before);
}

// All that has a price, once: what it takes and what it brings, here and at the backend.
TEST_F(PurchaseTest, EachThingBringsWhatIsInIt) {
    const std::vector<CatalogItem> catalog = CurrentTitle().ItemCatalog.Catalog;
    int prices = 0;
    clockLag = 1000; // free lives begin when they are told of
    for (const CatalogItem& item : catalog)
        prices += item.VirtualCurrencyPrices.Get(Currency::Coins);
    HaveCoins(prices);
    PlayLevel(false); // lives can be bought, too
    ExpectInStep();
    GameBook book(backend, between);
    for (const CatalogItem& item : catalog) {
        const bool isSold = PurchaseManager::Instance->IsProductAvailable(item.ItemId);
        if (!isSold && !item.VirtualCurrencyPrices.Contains(Currency::Coins))
            continue;
        book.Say("== " + item.ItemId);
        if (isSold) {
            Buy(item.ItemId.c_str());
            Answer(0);
        } else
            EXPECT_TRUE(Deeds::Buy(item.ItemId, "test"));
        Engine::RunFor(1);
    }
    Player::Instance.SyncDisplayValues(); // as floaters do
    ExpectInStep();
}

// As after a week's sleep of the machine.
TEST_F(PurchaseTest, ASessionThatHasEndedIsRenewed) {
    Clock::Advance(8 * 24 * 3600);
    Buy();
    Engine::RunFor(1);
    EXPECT_EQ(ends, "-");
    Buy();
    Answer(0);
    Engine::RunFor(1);
    EXPECT_EQ(ends, "-+");
    EXPECT_EQ(Player::Instance.Coins.GetRealValue(), Before + Bought);
}

TEST_F(PurchaseTest, WhatIsNewInTheShopIsSoldFromTheNextLoginOn) {
    BackendSession::StoreItems.Store.push_back({.ItemId = "orvo.new"});
    EXPECT_FALSE(PurchaseManager::Instance->IsProductAvailable("orvo.new"));
    PurchaseManager::Initialize();
    EXPECT_TRUE(PurchaseManager::Instance->IsProductAvailable("orvo.new"));
}

TEST_F(PurchaseTest, WhatTheStoreDoesNotSellNowHasNoPrice) {
    struct Closed : Store {
        StoreProduct Known{.Id = "orvo.coins_2", .PriceText = "$4.99"};
        void Initialise(const std::vector<std::string>&, StoreListener&) override {}
        void AddProducts(const std::vector<std::string>&) override {}
        const StoreProduct* Find(const std::string&) const override { return &Known; }
        void Buy(const std::string&, const std::string&) override {}
        void Confirm(const std::string&) override {}
    };
    Store::Use(std::make_unique<Closed>());
    EXPECT_EQ(PurchaseManager::Instance->GetPrice("orvo.coins_2"), "-");
    Buy(); // it went while the player looked at it
    Engine::RunFor(1);
    EXPECT_EQ(ends, "-") << "nobody waits for it";
    Store::Use(nullptr);
}

// An hour of free lives that the backend hears of late would be added to the one that is bought now.
TEST_F(PurchaseTest, WhatWasEarnedBeforeIsBookedBefore) {
    backend->FailNext(Calls::SeenRatingPrompt::Name, {.Code = 1123}); // it goes again two seconds later
    Deeds::SeeRatingPrompt();
    Buy();
    Engine::RunFor(1.5);
    EXPECT_FALSE(Scenes::FindActive("TestNotice"));
    Answer(0);
    Engine::RunFor(1);
    EXPECT_EQ(ends, "+");
}

// Wherever the game ends, either nothing was paid or the goods are there, once.
TEST_F(PurchaseTest, KilledAtAnyMoment) {
    int coins = Before;
    for (int frames = 0; frames < 14; ++frames) {
        Buy();
        if (frames > 3)
            Answer(0);
        for (int i = 0; i < frames % 10; ++i)
            Engine::Frame();
        bool paid = Files::Exists("store.json") && Files::Read("store.json") != "[]\n";
        paid |= Player::Instance.Coins.GetRealValue() > coins;
        coins += paid ? Bought : 0;
        KillAndRestart();
        Begin();
        ASSERT_EQ(Player::Instance.Coins.GetRealValue(), coins) << frames;
    }
    EXPECT_GT(coins, Before);
    ExpectCoins(coins);
}

TEST_F(PurchaseTest, PaidButNotDeliveredComesLater) {
    std::string told;
    PurchaseManager::Delayed.Add(customer, [&] { told += "delayed "; });
    PurchaseManager::Arrived.Add(customer, [&] { told += "arrived "; });
    for (int i = 0; i < 2; ++i)
        backend->FailNext(LocalBackend::Delivery, {.Code = 1});
    Buy();
    Answer(0);
    Engine::RunFor(1);
    EXPECT_EQ(ends, "-");
    EXPECT_EQ(Player::Instance.Coins.GetRealValue(), Before);
    ExpectInStep();
    Buy(); // what is on its way isn't paid for a second time
    Engine::RunFor(1);
    EXPECT_FALSE(Scenes::FindActive("TestNotice"));
    EXPECT_EQ(ends, "--");
    Engine::RunFor(12);
    EXPECT_EQ(told, "delayed delayed arrived ");
    ExpectCoins(Before + Bought);

    backend->FailNext(LocalBackend::Delivery, {.Code = 1});
    Buy();
    Answer(0);
    Engine::RunFor(1);
    KillAndRestart(); // before the backend knows of it
    Begin();
    ExpectCoins(Before + 2 * Bought);
}

// And meanwhile the game has been updated: it sells less by the same name, and an hour is shorter.
TEST_F(PurchaseTest, WhatWaitsOverAnUpdateArrivesAsItWasSold) {
    const std::string bundle = "orvo.bundle_1", hour = "unlimited_lives_1h",
                      file = folder / "assets/data/Catalog.json";
    const std::string whole = ReadFile(file);
    auto update = [&](bool isGone) {
        Json catalog = Json::ParseOrThrow(whole);
        std::vector<Json>& items = catalog["Catalog"].Items();
        for (Json& item : items)
            if (item["ItemId"] == Json(bundle))
                item["Bundle"] = Json::Object{{"BundledVirtualCurrencies", Json::Object{{"CN", 1}}}};
            else if (item["ItemId"] == Json(hour))
                item["CustomData"]["value"] = 60000;
        if (isGone)
            std::erase_if(items, [&](Json& item) { return item["ItemId"] == Json(bundle); });
        std::ofstream(file) << catalog.Dump(true);
    };
    int coins = Before, boosters = Player::Instance.BoosterAmount[0];
    for (bool isGone : {false, true}) {
        backend->FailNext(LocalBackend::Delivery, {.Code = 1});
        Buy(bundle.c_str());
        Answer(0);
        Engine::RunFor(1);
        update(isGone);
        KillAndRestart();
        Begin();
        const std::int64_t now = BackendSession::GetServerTimeMilliseconds();
        EXPECT_EQ(Player::Instance.BoosterAmount[0], boosters += AmountIn(bundle, "booster_1"));
        EXPECT_GT(Player::Instance.Buffs.UnlimitedLives, now + 3500000);
        ExpectCoins(coins += CoinsIn(bundle));
        std::ofstream(file) << whole;
        KillAndRestart();
        Begin();
    }

    // An older game hasn't written down what it sold.
    Files::Write("store.json",
                 Format("[{\"Product\": \"{0}\", \"Transaction\": \"T1\", \"Player\": \"{1}\"}]", bundle,
                        BackendSession::PlayerId));
    KillAndRestart();
    Begin();
    ExpectCoins(coins + CoinsIn(bundle));
}

// The login data may be older than the purchase, or newer, and the goods must not come twice or go again.
TEST_F(PurchaseTest, MeetsALogin) {
    int coins = Before;
    for (int frames = 0; frames < 12; ++frames) {
        Buy();
        Engine::RunUntil([] { return Scenes::FindActive("TestNotice"); }, 5);
        BackendSession::ReSync();
        for (int i = 0; i < frames; ++i)
            Engine::Frame();
        Answer(0);
        Begin();
        ASSERT_EQ(Player::Instance.Coins.GetRealValue(), coins += Bought) << frames;
    }
    ExpectCoins(coins);
}

TEST_F(PurchaseTest, BelongsToWhoMadeIt) {
    std::string buyer = BackendSession::PlayerId;
    backend->Deliver({"orvo.coins_2", "T1", buyer});
    backend->Deliver({"orvo.coins_2", "T1", buyer}); // told twice
    backend->Deliver({"orvo.coins_2", "T1", "somebody else"});
    EXPECT_EQ(Stored().Coins.GetRealValue(), Before + Bought);
    PurchaseManager::Instance->OnBought(
        {.Id = "orvo.coins_2", .TransactionId = "T2", .Player = "somebody else"});
    EXPECT_EQ(Player::Instance.Coins.GetRealValue(), Before);
}

// What takes effect with a call of its own waits for that call, also when the game ends before it.
TEST_F(PurchaseTest, APiggyBankIsOpenedOnce) {
    backend->Deliver({"orvo.piggybank_1", "T1", BackendSession::PlayerId});
    KillAndRestart();
    Begin();
    EXPECT_EQ(backend->Stored(BackendSession::PlayerId).Purchases.Get("orvo.piggybank_1"), 1);
    ExpectInStep(); // there is none yet: it keeps for later
}

// The goods are there, and the next purchase can begin.
TEST_F(PurchaseTest, EndsAlsoWhenNobodyWaitsForItAnyMore) {
    int arrived = 0;
    PurchaseManager::Arrived.Add(customer, [&] { ++arrived; });
    auto window = std::make_unique<Tracked>();
    PurchaseManager::Instance->InitiatePurchase("orvo.coins_2", "test", *window,
                                                [this](bool) { ends += "!"; });
    ASSERT_TRUE(Engine::RunUntil([] { return Scenes::FindActive("TestNotice"); }, 5));
    window.reset();
    Answer(0);
    Engine::RunFor(1);
    EXPECT_FALSE(PurchaseManager::Instance->IsPurchasing());
    EXPECT_EQ(arrived, 1);
    Buy();
    Answer(0);
    Engine::RunFor(1);
    EXPECT_EQ(ends, "+");
    Player::Instance.SyncDisplayValues(); // as floaters do
    ExpectCoins(Before + 2 * Bought);
}

// One that was paid for earlier arrives while the player is buying something else.
TEST_F(PurchaseTest, ALateOneIsNotTakenForTheOneThatIsAwaited) {
    int arrived = 0;
    PurchaseManager::Arrived.Add(customer, [&] { ++arrived; });
    Buy();
    ASSERT_TRUE(Engine::RunUntil([] { return Scenes::FindActive("TestNotice"); }, 5));
    backend->Deliver({"orvo.coins_1", "T1", BackendSession::PlayerId});
    PurchaseManager::Instance->OnBought(
        {.Id = "orvo.coins_1", .TransactionId = "T1", .Player = BackendSession::PlayerId});
    PurchaseManager::Instance->OnPurchaseFailed({.Id = "orvo.coins_1"}, "another one");
    EXPECT_EQ(ends, "");
    EXPECT_EQ(arrived, 1);
    EXPECT_EQ(Player::Instance.Coins.GetDisplayValue(), Before + CoinsIn("orvo.coins_1"))
        << "nothing flies for it";
    Answer(0);
    Engine::RunFor(1);
    EXPECT_EQ(ends, "+");
    EXPECT_EQ(arrived, 1);
    ExpectInStep();
}
