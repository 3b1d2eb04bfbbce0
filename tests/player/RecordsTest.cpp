/*
 * Checks the records that are stored as JSON in two ways. The first test counts a record's members
 * at compile time, lets the record name its fields to a visitor, and compares the two numbers,
 * following containers and nested records by type. The second reads shop items whose custom data
 * is malformed and expects the rest of the item to survive.
 */
#include "player/PlayerRecords.h"

#include "player/LevelRecords.h"
#include "player/LoginData.h"
#include "player/title/StoreItems.h"
#include "player/title/TitleData.h"

#include <gtest/gtest.h>

#include <set>
#include <typeinfo>
#include <utility>

using namespace ORVO;

namespace {

// Converts to whatever a member needs, so an initialiser can be tried without knowing the member's
// type. The operators need no body, because they are used only inside a requires expression, which
// is not evaluated.
struct Anything {
    template<class T> operator T&() const&;
    template<class T> operator T&&() const&&;
};
// Adds one initialiser at a time until the compiler refuses the list. A record with three members
// accepts one, two and three of them and rejects the fourth, which gives 3.
template<class Record, class... Members> constexpr int MembersOf() {
    if constexpr (requires { Record{Members()..., Anything()}; })
        return MembersOf<Record, Members..., Anything>();
    return sizeof...(Members);
}

// Goes through the fields that a record names, and through the records in them.
struct Fields {
    int Named = 0;
    std::set<std::string> Names;
    std::set<const void*> Places = {};

    template<class T> Fields& operator()(const char* name, T& field) {
        ++Named;
        EXPECT_TRUE(Names.insert(name).second) << name << " is there twice";
        // A field named twice under different names would keep the count right while another one
        // is missing, so the addresses must differ too.
        EXPECT_TRUE(Places.insert(&field).second) << name << " stands for another one's field";
        Expect<T>();
        return *this;
    }
    template<class T> static void Expect() {
        // Maps are recognised before other containers, so that the type they map to is followed
        // and not their value_type. Types that fit no branch, such as numbers, end the descent.
        if constexpr (requires(T map) {
                          map.Get({});
                          map.begin()->second;
                      })
            Expect<std::decay_t<decltype(std::declval<T>().begin()->second)>>();
        else if constexpr (requires { typename T::value_type; })
            Expect<typename T::value_type>();
        else if constexpr (requires(T record, Fields fields) { record.Fields(fields); }) {
            // There is one flag for each T. It ends the recursion for a record that contains its
            // own type through a container.
            static bool isKnown = false;
            if (std::exchange(isKnown, true))
                return;
            T record;
            // Starts afresh, because two records may use the same field name.
            Fields fields;
            record.Fields(fields);
            // Is 1 for the two types with one member left unnamed on purpose, otherwise 0.
            constexpr int linked =
                std::is_same_v<T, PlayerEvent> ||   // its definition comes with the title's data
                std::is_same_v<T, LevelViewEditor>; // its place with the order of the levels
            EXPECT_EQ(fields.Named, MembersOf<T>() - linked) << typeid(T).name() << " leaves out a field";
        }
    }
};

}

// What `Fields` doesn't name is lost at the next login, and game and backend would agree on that.
TEST(Records, NameAllTheirFields) {
    // Only the types of the arguments matter; their values go unused.
    auto expect = []<class... Records>(const Records&...) { (Fields::Expect<Records>(), ...); };
    const PlayerRecords player;
    // The cast makes the template deduce Progress itself instead of PlayerRecords.
    expect(static_cast<const Progress&>(player), player.Buffs, player.Story, player.WorldState,
           player.StarPassState, player.Match3Events, player.PiggyBank, player.LeaderBoard, player.DailyBonus,
           player.GuestBook, PlayerProfile(), AccountInfo(), InventoryItem(), CurrencyRecharge());
    expect(Globals(), ItemCatalog(), StoryBookSettings(), UpgradeGroupSettings(), LeaderBoardRewards(),
           StarPass(), LiveOpsEvents(), LevelViewEditor(), LevelMappingAbTest());
}

// A designer's slip in the shop: the item is sold all the same, like any other.
TEST(Records, AnOfferThatIsNoneCostsTheItemNoMore) {
    for (auto [look, title, offer] : {
             std::tuple(R"({"Title": "T", "SpecialOffer": {"OfferId": "picnic"}})", "T", "picnic"),
             {R"({"Title": "T", "SpecialOffer": {}})", "T", "none"},
             {R"({"Title": "T", "SpecialOffer": []})", "T", "none"},
             {R"({"Title": "T", "SpecialOffer": "picnic"})", "T", "none"},
             {R"("hidden")", "", "none"},
             {"null", "", "none"},
         }) {
        const auto item = FromJson<StoreItem>(
            Json::ParseOrThrow(Format(R"({"CustomData": {0}, "ItemId": "coins"})", look)));
        EXPECT_EQ(item.ItemId, "coins") << look;
        EXPECT_EQ(item.CustomData.Title, title) << look;
        // An offer without an id must come back as no offer: an empty OfferId would not equal
        // "none".
        EXPECT_EQ(item.Offer() ? item.Offer()->OfferId : "none", offer) << look;
    }
}
