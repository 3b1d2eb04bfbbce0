#include "tests/social/SocialTest.h"

#include "platform/services/Device.h"
#include "social/accounts/ProfileConflictDialog.h"

#include <algorithm>

using namespace ORVO;

namespace {

// A player who is connected has lost the device, has begun anew on another one, and connects.
class TwoHousesTest : public SocialTest {
protected:
    TwoHousesTest() {
        PlayLevel(true);
        PlayLevel(true);
        Connect();
        first = PlayFabManager::PlayFabID;
        SocialNetwork::Get().LogOut();
        std::string device = Device::Get().UniqueId();
        device[0] = device[0] == '0' ? '1' : '0';
        Device::Get().SetUniqueId(device);
        KillAndRestart();
        LogIn();
        PlayFabManager::SetDisplayName("Alex");
        EnterAndWait();
        second = PlayFabManager::PlayFabID;
        Connect();
    }
    void Connect() {
        Tell();
        ended = 0;
        FacebookManager::Connect([this] { ++ended; });
        Engine::RunFor(1);
    }
    static ProfileConflictDialog& Question() { return The<ProfileConflictDialog>(); }
    static void Decide(const char* house) {
        Press(house);
        Question().InputField->SetAndNotify("kee");
        Engine::Frame();
        EXPECT_FALSE(Question().SubmitButton->Interactable);
        Question().InputField->SetAndNotify("keep");
        Engine::Frame();
        Press("DIALOGS/PROFILE_CONFLICT/CONFIRM");
    }
    int LevelOf(const std::string& player) { return backend->Stored(player).Player.CurrentLevel; }

    std::string first, second;
    int ended = 0;
};

}

TEST_F(TwoHousesTest, TheOtherComesToThisDevice) {
    ASSERT_NE(first, second);
    ASSERT_TRUE(IsOpen(Question()));
    EXPECT_EQ(ended, 0);
    Player::Instance.AddSeenTutorial("of the second"); // its report is still on the way
    Decide("Other");
    Engine::RunFor(2);
    LogIn();
    EXPECT_FALSE(IsOpen(Question()));
    EXPECT_EQ(PlayFabManager::PlayFabID, first);
    EXPECT_EQ(Player::Instance.CurrentLevel, 3);
    EXPECT_TRUE(FacebookManager::IsLoggedIn());
    auto has = [&](const std::string& player) {
        auto tags = backend->Stored(player).Player.TutorialTags;
        return std::find(tags.begin(), tags.end(), "of the second") != tags.end();
    };
    EXPECT_TRUE(has(second));
    EXPECT_FALSE(has(first));
    KillAndRestart();
    LogIn();
    EXPECT_EQ(PlayFabManager::PlayFabID, first);
}

TEST_F(TwoHousesTest, ThisOneStays) {
    Decide("This");
    Engine::RunFor(1);
    EXPECT_FALSE(IsOpen(Question()));
    EXPECT_EQ(ended, 1);
    EXPECT_EQ(PlayFabManager::PlayFabID, second);
    EXPECT_TRUE(FacebookManager::IsLoggedIn());
    KillAndRestart();
    LogIn();
    EXPECT_TRUE(FacebookManager::IsLoggedIn()); // the link holds
    EXPECT_EQ(PlayFabManager::PlayFabID, second);
}

TEST_F(TwoHousesTest, WithoutAnAnswerBothStayAsTheyWere) {
    int level = LevelOf(second);
    Press("Other");
    Question().GoBack(); // to the two houses
    EXPECT_TRUE(Question().Choice->IsActive());
    Question().GoBack();
    Engine::RunFor(1);
    EXPECT_FALSE(IsOpen(Question()));
    EXPECT_EQ(ended, 1);
    EXPECT_FALSE(FacebookManager::IsLoggedIn());

    Connect();
    Press("Other");
    KillAndRestart();
    LogIn();
    EXPECT_EQ(PlayFabManager::PlayFabID, second);
    EXPECT_EQ(LevelOf(first), 3);
    EXPECT_EQ(LevelOf(second), level);
}
