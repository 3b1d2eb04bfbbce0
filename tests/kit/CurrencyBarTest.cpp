#include "base/Text.h"
#include "game/Canvases.h"
#include "kit/StringUtils.h"
#include "kit/audio/AudioManager.h"
#include "kit/currency/CurrencyUI.h"
#include "kit/dialogs/Dialogs.h"
#include "kit/rewards/ResourceItemUI.h"
#include "kit/rewards/RewardHome.h"
#include "platform/Animator.h"
#include "platform/Busy.h"
#include "platform/Drawing.h"
#include "platform/EngineRandom.h"
#include "session/CurrentTitle.h"
#include "session/Player.h"
#include "session/ServerTime.h"
#include "tests/Drawn.h"
#include "tests/KeptText.h"
#include "tests/Screen.h"
#include "tests/platform/interface/InterfaceTest.h"
#include "tests/seen/Ears.h"

using namespace ORVO;

namespace {

// Writes down what it is asked for.
class HomeDouble : public RewardHome {
public:
    std::vector<std::string> Asked;
    bool Mail = false;
    Ref<SceneObject> Play, Book;

    const Sprite* GetRewardIcon(const Resource& reward) const override {
        return reward.ID == "bench" ? Sprites::Get("ui/guide") : nullptr; // as it stands there
    }
    bool CollectReward(const Resource& reward, const Sprite*, Vec3) override {
        Asked.push_back("house " + reward.ID);
        return reward.ID != "kept";
    }
    SceneObject& ItemTarget() const override { return *Play; }
    SceneObject& UpgradeTarget() const override { return *Book; }
    bool HasLivesMail() const override { return Mail; }
    void GetLives() override { Asked.push_back("lives"); }
    void GetDiamonds() override { Asked.push_back("diamonds"); }
};

class CurrencyBarTest : public InterfaceTest {
protected:
    CurrencyBarTest() {
        TellOf("CurrencyUI");
        Player::Instance = Player();
        Player::Instance.Lives.Refill(5);
        Player::Instance.SyncDisplayValues();
        StringUtils::InitializeTerms();
        RegisterPersistentCanvases();
        Template::Find("Prefabs/GameCanvas")->Copy(nullptr);
        Home = Scenes::AddRoot<HomeDouble>("Home");
        Home->Play =
            AddRect(AddRect(Root, "Bar", {700, -400}, {200, 200}).Object(), "Play", {0, 0}, {200, 200})
                .Object();
        Home->Book = AddRect(Root, "Book", {-700, -400}, {200, 200}).Object();
        Home->Book->Add<Animator>().Use(
            AnimatorController("book").Trigger("New").State("Waiting").State("News").OnAny("New", "News"));
        Bar().Show(false);
        Frames(2);
    }
    ~CurrencyBarTest() override { Player::Instance = Player(); }

    static CurrencyUI& Bar() { return *CurrencyUI::Instance; }
    std::string Told() { return Join(std::exchange(Home->Asked, {}), ", "); }
    // All buttons of the bar that can be seen, from the left.
    void PressAll() {
        for (Button* button : Bar().Object().GetAllInChildren<Button>())
            if (Input::Tap(button->Object()))
                Frames(3);
    }
    Ref<HomeDouble> Home;
};

}

TEST_F(CurrencyBarTest, EachButtonLeadsToMoreOfItsOwn) {
    Player& player = Player::Instance;
    player.AddVirtualCurrency("CN", 1234567, true);
    player.AddVirtualCurrency("DM", 12, true);
    std::string drawn;
    Tracked owner;
    Player::NeedsCoins.Add(owner, [&](const std::string& who) { Home->Asked.push_back("coins " + who); });
    struct Case {
        const char* Name;
        int Lost;
        bool Unlimited, Mail;
        const char* Asked; // by all buttons, one after the other
    };
    for (const Case& c : {
             Case{"all lives", 0, false, false, "lives, coins currency_bar, diamonds"},
             {"some lost", 2, false, false, "lives, lives, coins currency_bar, diamonds"},
             {"friends have sent some", 2, false, true, "lives, lives, coins currency_bar, diamonds"},
             {"none left", 5, false, false, "lives, lives, coins currency_bar, diamonds"},
             {"unlimited", 1, true, true, "lives, coins currency_bar, diamonds"},
         }) {
        player.Lives.Refill(5);
        player.ReduceLives(c.Lost);
        player.SyncDisplayValues();
        player.Buffs.UnlimitedLives = // or until a moment ago
            BackendSession::GetServerTimeMilliseconds() + (c.Unlimited ? 2 * 3600 * 1000 + 5000 : -1);
        Home->Mail = c.Mail;
        Frames(2);
        ShowScreen(c.Name);
        drawn += DrawnBelow(c.Name, Bar().Object());
        PressAll();
        EXPECT_EQ(Told(), c.Asked) << c.Name;
    }
    Home->Object().Destroy();
    Frames(2);
    ShowScreen("in a level");
    Bar().Show(false, true);
    drawn += DrawnBelow("at its end", *Bar().Diamonds.Bar);
    Bar().Hide(true);
    Engine::RunFor(1);
    ShowScreen("away");
    {
        auto brought = CurrencyUI::Bring("test");
        Engine::RunFor(1);
        ShowScreen("brought by somebody");
    }
    Bar().StayFor(2);
    Bar().StayFor(0.5); // for something else
    Engine::RunFor(1.5);
    ShowScreen("it stays for what still flies");
    Engine::RunFor(1.5);
    ShowScreen("and goes");
    Bar().StayFor(9);
    Dialogs::Covered.Raise(true);
    Frames(2);
    EXPECT_EQ(Join(BusyCounter::AllHolders(), " ").find("landing"), std::string::npos)
        << "a dialog takes its place";
    CompareWithKept("drawn", drawn);
}

// Where they are and how large, what the counters say, and what is heard, ten times a second.
TEST_F(CurrencyBarTest, RewardsFlyToWhereTheyAreCounted) {
    AudioManager::Build();
    ForgetSounds();
    Ears ears;
    std::string text;
    auto watch = [&](const std::string& moment) {
        text += "== " + moment + "\n";
        std::string before;
        for (int step = 0; step < 20; ++step) {
            std::string now;
            for (const char* pool : {"LifeFloaters", "CoinFloaters", "DiamondFloaters", "ItemFloaters"})
                for (const SceneObject* floater : Scenes::FindActive(pool)->Children())
                    if (auto* image = floater->GetInChildren<Image>(); floater->IsActive() && image &&
                                                                       image->Enabled() &&
                                                                       image->Object().IsActiveInScene()) {
                        Vec3 at = Root.WorldToLocal(floater->Position());
                        now += Format(" {0}@{1},{2}x{3}", image->Picture ? image->Picture->Name : "none",
                                      int(std::lround(at.X / 10)) * 10, int(std::lround(at.Y / 10)) * 10,
                                      Fixed(floater->LocalScale().X, 1));
                    }
            Player& player = Player::Instance;
            now = Format("{0} lives, {1} coins, {2} diamonds{3}{4}:", player.GetDisplayLives(),
                         player.Coins.GetDisplayValue(), player.Diamonds.GetDisplayValue(),
                         Bar().IsCounting() ? ", counting" : "",
                         Home->Book->Get<Animator>()->CurrentState() == "News" ? ", news in the book"
                         : std::abs(Home->Play->LocalScale().X - 1) > 0.02f    ? ", play hops"
                                                                               : "") +
                  now;
            for (const auto* coin : Scenes::All<CurrencyFloater>())
                if (!coin->FloaterImage->Object().IsActive() && coin->FloaterParticle->Alive())
                    now += " trail";
            for (const CurrencyUI::Counter* counter : {&Bar().Lives, &Bar().Coins, &Bar().Diamonds}) {
                now += counter->Amount->Object().LocalScale().X > 1.01f ? " (number swells)" : "";
                now += counter->Icon->Object().LocalScale().X > 1.01f ? " (icon hops)" : "";
                now += counter->Icon->MaterialValue("_FlashAmount") > 0.01f ? " (icon flashes)" : "";
                now += counter->Burst->Alive() ? " (sparkles)" : "";
            }
            for (const Ears::Sound& sound : ears.Listen())
                now += sound.Name.starts_with("music/") ? "" : " " + sound.Name;
            if (now != before)
                text += Format("{0} ms {1}\n", step * 100, now);
            before = now;
            Engine::RunFor(0.1);
        }
        if (std::string asked = Told(); !asked.empty())
            text += "asked: " + asked + "\n";
    };
    ResourceItemUI& item = ResourceItemUI::Look().Copy<ResourceItemUI>(&Root);
    item.Object().Rect()->SetAnchoredPosition({-200, -100});
    item.MaxFloaters = 4;
    Player::Instance.ReduceLives(3);
    Player::Instance.SyncDisplayValues();
    Home->Play->Parent()->SetLocalScale(0); // behind the dialog in which all this was won
    using Type = ResourceType;
    for (const Resource& reward : {Resource{Type::Currency, "CN", 25},
                                   {Type::Currency, "CN", 90},
                                   {Type::Currency, "DM", 2},
                                   {Type::Collectable, Currency::Lives, 1},
                                   {Type::Item, "booster_1", 3},
                                   {Type::Upgrade, "bench", 1},
                                   {Type::Fix, "kept", 1}}) {
        if (reward.ResourceType == Type::Currency)
            Player::Instance.AddRewardItem(reward, false);
        item.SetResource(reward, true);
        item.CreateResourceFloaters(false);
        watch(Format("{0} {1}", reward.ID, reward.Amount));
        text += Format("left: {0}{1}\n", item.ResourceImage->Enabled() ? "picture " : "",
                       item.ResourceText->Enabled() && item.ResourceText->Object().IsActive()
                           ? item.ResourceText->Text()
                           : "");
    }
    EXPECT_EQ(Home->Play->Parent()->LocalScale().X, 1) << "what flies to the button needs to see it";
    Bar().CreateFloatersFromCurrency(CurrencyType::Diamond, 3, 1, Root.Position(), 0.5f, 5);
    watch("3 diamonds are paid");
    Bar().CreateUpgradeFloater(Sprites::Get("ui/glow"), Root.Position(), 0.5f);
    watch("an upgrade goes into the book");
    for (auto type : {Type::Upgrade, Type::Animation}) {
        item.SetResource({type, "bench", 1}, true);
        item.CreateResourceFloaters(true);
        watch(type == Type::Upgrade ? "an upgrade flies by itself" : "a dance stays");
        text += item.ResourceImage->Enabled() ? "left: picture\n" : "";
    }
    for (const char* picture : {"icon/star", ""}) {
        Bar().CreateFloatersToCurrency(CurrencyType::Coin, 4, 1, Root.Position(), 0.5f, 4,
                                       Sprites::Find(picture));
        watch(*picture ? "coins that are won as stars" : "the next are coins");
    }
    // An hour of something flies to where that is counted.
    std::vector<CatalogItem>& catalog = CurrentTitle().ItemCatalog.Catalog;
    for (const char* type : {"UnlimitedLives", "UnlimitedBooster1"}) {
        catalog = {{.ItemId = "an hour", .ItemClass = "buff", .CustomData = ItemCustomData{.type = type}}};
        item.SetResource({Type::Item, "an hour", 1}, true);
        item.CreateResourceFloaters(false);
        watch(type);
    }
    catalog.clear();
    EXPECT_EQ(ResourceItemUI::GetResourceString({Type::Item, "booster_1", 1}), "x1");
    CompareWithKept("kept", text);
}

// On a way of its own each time, and the next one looks as the first did.
TEST_F(CurrencyBarTest, AFireflyFindsItsTarget) {
    const Template firefly("firefly", [](SceneObject& root) {
        root.Add<UiRect>();
        root.Add<FloaterGuidingMissile>().DestroyDelay = 0.3f;
        root.AddChild<UiRect>("Light").Object().Add<Image>();
        ParticleSettings& sparks = root.AddChild("Sparks").Add<ParticleSystem>().Settings;
        sparks.Loops = sparks.PlayOnEnable = true;
        sparks.Pictures = {Sprites::Get("ui/glow")};
        sparks.Rate = 60;
        sparks.LifeMost = sparks.LifeLeast = 0.05f;
    });
    FloaterManager& pool = FloaterManager::Build(Root, "Fireflies", firefly);
    const SceneObject &from = AddRect(Root, "From", {-600, -300}, {10, 10}).Object(),
                      &to = AddRect(Root, "To", {500, 200}, {10, 10}).Object();
    EngineRandom::Seed(1);
    std::string text;
    for (int flight : {1, 2}) {
        text += Format("== flight {0}\n", flight);
        auto& floater = static_cast<FloaterGuidingMissile&>(pool.GetUnusedFloater());
        bool arrived = false;
        floater.OnTargetReached = [&](FloaterBase&) { arrived = true; };
        floater.FlyFromTo(from, to);
        for (int tenth = 0; floater.Object().IsActive() && tenth < 50; ++tenth) {
            const Vec3 at = Root.WorldToLocal(floater.Object().Position());
            text += Format("{0}, {1}{2}{3}{4}\n", std::lround(at.X / 10) * 10, std::lround(at.Y / 10) * 10,
                           arrived ? " arrived" : "",
                           floater.Object().GetInChildren<Image>()->Enabled() ? "" : " gone out",
                           floater.Object().GetInChildren<ParticleSystem>()->Alive() ? " sparkles" : "");
            Engine::RunFor(0.1);
        }
    }
    EXPECT_EQ(pool.Object().ChildCount(), 1) << "it is the same one";
    CompareWithKept("kept", text);

    Eye.Orthographic = false;
    SceneObject& house = Scenes::AddRoot("House");
    house.SetPosition({7, 6, 20});
    auto& floater = static_cast<FloaterGuidingMissile&>(pool.GetUnusedFloater());
    floater.FlyFromTo(house, to);
    EXPECT_LT(Distance(Eye.WorldToScreen(floater.Object().Position()), Eye.WorldToScreen(house.Position())),
              1)
        << "from where the player sees the house";
}
