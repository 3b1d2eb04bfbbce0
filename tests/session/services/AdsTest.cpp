/*
 * Tests rewarded videos from the offer to the payment, with a fake advert service on one side and
 * the backend's answers under control on the other. The fixture installs Videos, whose Video
 * objects follow two static switches, and connects itself in place of the backend. There it passes
 * calls on, changes the placements in the reply and writes the reported activities into told.
 * Answers and adverts come later through posted jobs, so the tests let the engine run before they
 * look.
 */
#include "tests/session/GameTest.h"

#include "platform/Audio.h"
#include "platform/services/Adverts.h"
#include "session/services/AdsManager.h"

using namespace ORVO;

namespace {

// A video that ends as the test wants it.
struct Video : RewardedAdvert {
    enum End { Watched, ClosedEarly, Fails, Never };
    // Static, because the game makes the videos itself and a test never holds one. They are read
    // when the posted job runs, so a change still counts for a video that was just asked for.
    static inline End Ends = Watched;
    static inline bool Loads = true;
    bool loaded = false;

    void Load() override {
        Post(this, [this] {
            loaded = Loads;
            loaded ? Loaded() : FailedToLoad("no video");
        });
    }
    bool IsLoaded() const override { return loaded; }
    void Show() override {
        // One load is good for one showing, so the game has to load again before it can offer the
        // next.
        loaded = false;
        Post(this, [this] {
            if (Ends == Fails)
                return FailedToShow("broken");
            Opening();
            // What was earned is told before the closing, which comes in a job of its own. After
            // Never the video stays open, and after Fails it was never opened.
            if (Ends == Watched)
                Earned();
            if (Ends != Never)
                Post(this, [this] { Closed(); });
        });
    }
};
struct Videos : Adverts {
    void SetConsent(bool) override {}
    void Initialise(Ref<const Tracked> owner, std::function<void()> done) override { Post(owner, done); }
    std::unique_ptr<RewardedAdvert> Make(const std::string&) override { return std::make_unique<Video>(); }
    void OpenTestSuite() override {}
};

}

// Puts itself before the backend, to see what is asked of it and to change what it says.
class AdsTest : public GameTest, public GameService {
protected:
    AdsTest() {
        Adverts::Use(std::make_unique<Videos>());
        // The switches are static and would otherwise keep what the test before has set.
        Video::Ends = Video::Watched;
        Video::Loads = true;
        between = this;
        GameBackend::Connect(this);
    }
    ~AdsTest() override { Adverts::Use(nullptr); }

    CallReply Call(const std::string& endpoint, const Json& arguments, const std::string& ticket) override {
        // The backend answers first, so its own books stay true, and only what the game gets to
        // read is changed.
        CallReply reply = backend->Call(endpoint, arguments, ticket);
        if (endpoint == Endpoint::GetAdPlacements) {
            auto answer = FromJson<Calls::GetAdPlacements::Answer>(reply.Result);
            AdPlacementDetails& placement = answer.AdPlacements.front();
            placement.PlacementName = place;
            // A negative number leaves the backend's own limit as it is.
            if (viewsLeft >= 0) {
                placement.PlacementViewsRemaining = viewsLeft;
                placement.PlacementViewsResetMinutes = 30;
            }
            if (!description.empty())
                placement.RewardDescription = description;
            reply.Result = ToJson(answer);
        }
        if (endpoint == Endpoint::ReportAdActivity)
            told +=
                FromJson<Calls::ReportAdActivity>(arguments).Activity == Calls::ReportAdActivity::Kind::Opened
                    ? "opened "
                    : "closed ";
        if (endpoint == Endpoint::RewardAdActivity)
            told += "pays ";
        return reply;
    }
    static AdsManager& Ads() { return *AdsManager::Instance; }
    static bool CanShow() { return Ads().CanShowRewardedAd(AdPlacement::LevelWon); }

    int viewsLeft = -1;
    std::string place = "LevelWon", description, told;
};

TEST_F(AdsTest, OnlyAVideoThatWasWatchedPays) {
    LogIn();
    const int before = Coins();
    PlayLevel(true);
    Engine::RunFor(2);
    Scenes::Load("World Environment"); // they are there in every scene
    Engine::Frame();
    // The order matters: a failure right after a paid video shows whether the earned mark was
    // cleared, and the second paid one shows that the same level isn't doubled again.
    for (auto [end, pays] : {std::pair{Video::ClosedEarly, false},
                             {Video::Watched, true},
                             {Video::Fails, false}, // what was earned before doesn't count again
                             {Video::ClosedEarly, false},
                             {Video::Watched, true}}) {
        SCOPED_TRACE(int(end));
        Video::Ends = end;
        told.clear();
        ServiceCalls::Forget();
        std::string answers;
        ASSERT_TRUE(CanShow());
        EXPECT_TRUE(Ads().ShowRewardedAd(AdPlacement::LevelWon,
                                         [&](bool rewarded) { answers += rewarded ? "yes" : "no"; }));
        // Refused while the first is still showing. Its callback must stay silent too, or "twice"
        // would turn up in the answers.
        EXPECT_FALSE(Ads().ShowRewardedAd(AdPlacement::LevelWon, [&](bool) { answers += "twice"; }));
        Engine::RunFor(1);
        EXPECT_EQ(answers, pays ? "yes" : "no");
        // A video that fails to show is expected to be reported as opened and closed as well,
        // though it never called Opening.
        EXPECT_EQ(told, pays ? "opened closed pays " : "opened closed ");
        EXPECT_EQ(
            ServiceCalls::Of(pays ? "Analytics.video_ad_completed" : "Analytics.video_ad_closed").size(), 1u);
        EXPECT_EQ(Mixer::Get("masterVol"), 0);
    }
    // 50 for the level and 50 for the first paid video. The second one reports its payment but
    // adds no coins.
    EXPECT_EQ(Stored().Coins.GetRealValue(), before + 2 * 50) << "a level's coins are doubled once";

    Video::Ends = Video::Never;
    EXPECT_TRUE(Ads().ShowRewardedAd(AdPlacement::LevelWon, [](bool) {}));
    Engine::RunFor(1);
    EXPECT_LT(Mixer::Get("masterVol"), -60) << "the game is silent meanwhile";
    EXPECT_FALSE(CanShow()) << "another one";
}

TEST_F(AdsTest, WhereThereIsNoneNoneIsOffered) {
    // Set before the login, so that the very first load already fails.
    Video::Loads = false;
    LogIn();
    Engine::RunFor(1);
    EXPECT_FALSE(CanShow());
    EXPECT_EQ(ServiceCalls::Of("Analytics.player_ad_available").back().Dump(), R"({"available":"False"})");
    EXPECT_EQ(ServiceCalls::Of("Analytics.video_ad_unavailable").back().Dump(),
              R"({"level":1,"placement":"LevelWon","reward_name":"Double coins"})");
    Video::Loads = true;
    EXPECT_FALSE(CanShow()) << "it has to be loaded first";
    Engine::RunFor(1);
    EXPECT_TRUE(CanShow());

    // The last view is used up, and comes back with the time.
    PlayLevel(true);
    // Not complete JSON: the placement has to stay usable, just without rewards to describe.
    description = "[{";
    viewsLeft = 1;
    AdsManager::Initialize();
    Engine::RunFor(1);
    EXPECT_TRUE(CanShow());
    EXPECT_TRUE(Ads().GetAdPlacementDetails(AdPlacement::LevelWon)->Rewards.empty()) << "damaged";
    // The game still believes in one view and may show it. The 0 reaches it only with the next
    // answer about the placements.
    viewsLeft = 0;
    EXPECT_TRUE(Ads().ShowRewardedAd(AdPlacement::LevelWon, [](bool) {}));
    Engine::RunFor(1);
    EXPECT_FALSE(CanShow()) << "that was the last";
    viewsLeft = 5;
    // The placement names 30 minutes, which are 1800 seconds. After about 1910 there is still no
    // offer, and some 15 seconds later there is, so the wait includes a margin of about two
    // minutes.
    Clock::Advance(1910);
    Engine::RunFor(1);
    EXPECT_FALSE(CanShow());
    Clock::Advance(15);
    Engine::RunFor(1);
    EXPECT_TRUE(CanShow());

    for (const char* name : {"Elsewhere", "LevelWon"}) {
        place = name;
        AdsManager::Initialize();
        Engine::RunFor(1);
        EXPECT_EQ(CanShow(), place == "LevelWon") << name;
    }
    // Changed without Initialize, so the video is still shown on the strength of the old answer.
    // That the offer is gone afterwards shows that the placements were asked for again.
    place = "Elsewhere";
    EXPECT_TRUE(Ads().ShowRewardedAd(AdPlacement::LevelWon, [](bool) {}));
    Engine::RunFor(1);
    EXPECT_FALSE(CanShow()) << "it was withdrawn meanwhile";
    Player::GetLocalSaveData().FeatureToggleCache = {{"Ads", false}};
    AdsManager::Initialize();
    EXPECT_FALSE(CanShow());
}
