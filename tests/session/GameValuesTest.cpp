#include "session/GameValues.h"

#include "player/title/Catalog.h"
#include "tests/platform/EngineTest.h"

using namespace ORVO;

using GameValuesTest = EngineTest;

TEST_F(GameValuesTest, ItemsHaveAFaceAndAName) {
    const GameValues& values = GameValues::Instance();
    for (const char* id : {"booster_1", "booster_3", "power_2", "power_3_bundle"}) {
        std::optional<ItemResources> item = values.GetItemResources(id);
        ASSERT_TRUE(item) << id;
        EXPECT_TRUE(item->LargeDialogImage) << id;
    }
    EXPECT_FALSE(values.GetItemResources("skill_1_tier_0"));

    CatalogItem borrows{.ItemId = "sale", .CustomData = ItemCustomData{.resource_override = "booster_1"}};
    EXPECT_EQ(values.GetItemResources(borrows)->PlayFabItemId, "booster_1");
}
