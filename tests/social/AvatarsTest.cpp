#include "social/friends/Avatars.h"
#include "tests/Content.h"
#include "tests/platform/EngineTest.h"

#include "base/Clock.h"
#include "platform/Drawing.h"
#include "platform/Files.h"
#include "platform/Interface.h"
#include "platform/services/SocialNetwork.h"

#include <ctime>

using namespace ORVO;

namespace {

class AvatarsTest : public EngineTest {
protected:
    AvatarsTest() { Clock::MakeVirtual(std::time(nullptr) * 1000); } // the age of files is real
    Image& image = Scenes::AddRoot<Image>("Face");
    // Its width tells where it comes from: photos of the network are 200 wide, ours here 7 or less.
    float WidthOf(const std::string& url) {
        Avatars::Show(image, url);
        Engine::RunFor(0.1);
        return image.Picture == Avatars::GetAvatarWithName("default") ? 0 : image.Picture->Width;
    }
    static void Keep(const std::string& user, const std::string& png, int daysOld = 0) {
        Files::MakeFolder("ProfilePictures/Normal");
        std::string path = "ProfilePictures/Normal/" + user + ".png";
        Files::Write(path, png);
        std::filesystem::last_write_time(std::filesystem::path(Files::Folder()) / path,
                                         std::filesystem::file_time_type::clock::now() -
                                             std::chrono::hours(24 * daysOld));
    }
    static std::string Png(int width) {
        return WritePng({width, 1, std::vector<std::uint8_t>(std::size_t(width) * 3, 200)});
    }
};

}

TEST_F(AvatarsTest, AnAddressLeadsToItsPicture) {
    const Sprite* standard = Avatars::GetAvatarWithName("default");
    for (auto [url, name, index] : {std::tuple("avatar:guest-2", "guest-2", 3),
                                    {"avatar:default", "default", 0},
                                    {"avatar:nobody", "default", -1},
                                    {"", "default", -1},
                                    {"https://elsewhere.example/me.png", "default", -1}}) {
        Avatars::Show(image, url);
        EXPECT_EQ(image.Picture, Avatars::GetAvatarWithName(name)) << url;
        EXPECT_EQ(Avatars::GetAvatarIndexWithUrl(url), index) << url;
    }
    EXPECT_NE(Avatars::GetAvatarWithName("guest-2"), standard);
}

TEST_F(AvatarsTest, PhotosAreKeptForTwoDays) {
    Keep("fresh", Png(5), 1);
    EXPECT_EQ(WidthOf("facebook:fresh"), 5);
    Keep("player", Png(6), 3); // whom no list of friends has shown before
    EXPECT_EQ(WidthOf("facebook:player"), 200) << "there is a newer one";
    EXPECT_EQ(ReadPng(Files::Read("ProfilePictures/Normal/player.png")).Width, 200);
    Keep("gone", Png(7), 3);
    EXPECT_EQ(WidthOf("facebook:gone"), 0);
    EXPECT_EQ(WidthOf("facebook:gone"), 7) << "better than none";
    Keep("damaged", "no picture");
    EXPECT_EQ(WidthOf("facebook:damaged"), 0);
}

// The address comes from another player.
TEST_F(AvatarsTest, NoAddressLeadsOutOfTheFolder) {
    Files::MakeFolder("ProfilePictures/Normal");
    Files::Write("secret.png", Png(3));
    for (const char* user : {"../../secret", "", "a/b", "a b", "."})
        EXPECT_EQ(WidthOf(std::string("facebook:") + user), 0) << user;
    EXPECT_EQ(WidthOf("facebook:" + std::string(65, 'a')), 0);
}

TEST_F(AvatarsTest, AnImageMayShowSomebodyElseMeanwhile) {
    Keep("2005", Png(6), 3);
    Avatars::Show(image, "facebook:2005");
    Avatars::Show(image, "avatar:guest-1");
    Engine::RunFor(0.1);
    EXPECT_EQ(image.Picture, Avatars::GetAvatarWithName("guest-1"));
}

// Who has none gets that of people who haven't chosen yet. Rivals may also have one that players can't
// choose.
TEST_F(AvatarsTest, TheShippedPlayersHaveFaces) {
    for (const std::string file : {"Friends.json", "LeaderBoard.json"}) {
        int number = 0;
        for (const std::string& line : Split(ReadFile("assets/data/" + file), '\n')) {
            ++number;
            const std::string field = "\"AvatarUrl\": \"";
            for (std::size_t at = line.find(field); at != line.npos; at = line.find(field, at + 1)) {
                const std::size_t begin = at + field.size();
                const std::string url = line.substr(begin, line.find('"', begin) - begin);
                const bool isRivals = file == "LeaderBoard.json" && url.starts_with("avatar:") &&
                                      Sprites::Find("avatar/" + url.substr(7));
                const bool isPhoto = url.starts_with("facebook:") &&
                                     Assets::Exists("content/friends/" + url.substr(9) + ".png");
                if (!isRivals && !isPhoto && Avatars::GetAvatarIndexWithUrl(url) < 0)
                    ExpectSound("data", {Format("{0}:{1}: there is no face \"{2}\"", file, number, url)});
            }
        }
    }
}
