#include "session/LocalSaveData.h"

#include "base/Random.h"
#include "base/ReadFile.h"

#include <gtest/gtest.h>

using namespace ORVO;

namespace {

LocalSaveData SomeData() {
    LocalSaveData data;
    data.AcceptedPrivacyPolicy = true;
    data.Settings.MusicOn = false;
    data.LastPurchaseData = {638000000000000000, "orvo.coins_2", "t-1"};
    data.ErrorMessages = {"No connection", std::string(300, 'x'), "früher"};
    data.LastSeenLeaderboardPosition = -7;
    data.FeatureToggleCache = {{"Ads", true}, {"StarPass", false}};
    return data;
}

std::string Text(const LocalSaveData& data) { return ToJson(data).Dump(); }

}

TEST(LocalSaveData, ReadsWhatItWrites) {
    for (const LocalSaveData& data : {LocalSaveData(), SomeData()})
        EXPECT_EQ(Text(ReadLocalSaveData(WriteLocalSaveData(data))), Text(data));
    for (int length : {127, 128, 16383, 16384}) { // from where on its length takes another byte
        LocalSaveData data;
        data.ErrorMessages = {std::string(length, 'x'), "the next one"};
        EXPECT_EQ(Text(ReadLocalSaveData(WriteLocalSaveData(data))), Text(data)) << length;
    }
}

// Its lists stood in place; today they are objects of their own.
TEST(LocalSaveData, ReadsTheFileOfAnOlderGame) {
    LocalSaveData data = SomeData();
    data.ErrorMessages = {"No connection", "früher"};
    data.SeenSpecialOffers = {"orvo.offer_1"};
    EXPECT_EQ(Text(ReadLocalSaveData(ReadFile("tests/session/settings-1.0.sav"))), Text(data));
}

TEST(LocalSaveData, IsAnObjectGraphWithNamedAndTypedMembers) {
    std::string bytes = WriteLocalSaveData(SomeData());
    EXPECT_EQ(bytes.substr(0, 17), std::string("\0\1\0\0\0\xff\xff\xff\xff\1\0\0\0\0\0\0\0", 17));
    EXPECT_NE(bytes.find("\x15"
                         "AcceptedPrivacyPolicy\x08Settings"),
              std::string::npos);
    // No member holds a list: the root refers to it, and it stands behind.
    EXPECT_GT(bytes.find("No connection"), bytes.rfind("StarPass"));
    EXPECT_EQ(bytes.back(), 11);
}

// Whatever has happened to the file, reading it ends: with a record, or with an error.
TEST(LocalSaveData, SurvivesAnyDamage) {
    const std::string whole = WriteLocalSaveData(SomeData());
    auto read = [](const std::string& bytes) {
        try {
            ReadLocalSaveData(bytes);
            return true;
        } catch (const Error&) {
            return false;
        }
    };
    for (std::size_t size = 0; size < whole.size(); ++size)
        EXPECT_FALSE(read(whole.substr(0, size))) << size;
    for (std::size_t at = 0; at < whole.size(); ++at)
        for (int value : {0, 1, 5, 17, 127, 128, 255}) {
            std::string damaged = whole;
            damaged[at] = char(value);
            read(damaged);
        }
    SharedRandom random(1);
    for (int i = 0; i < 3000; ++i) {
        std::string damaged = whole;
        for (int changes = random.Draw(1, 8); changes > 0; --changes)
            damaged[random.Draw(0, int(damaged.size()))] = char(random.Draw(0, 256));
        read(damaged);
    }
}
