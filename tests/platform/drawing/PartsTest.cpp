/*
 * Builds small scenes, has them drawn off screen and compares single points with the colours they
 * ought to have. The drawing tests share one pattern: set up objects, let frames run, call Take,
 * then ask At, so a new look needs a new Take after a change. The later tests do without scenes
 * and check smaller copies of pictures, their reading in the background and PNG data going out and
 * in. What FitAtlas sets is shared by the atlas pages, so tests that depend on it set it first.
 */
#include "platform/EngineRandom.h"
#include "platform/drawing/Texture.h"
#include "tests/platform/drawing/OffScreen.h"

using namespace ORVO;

struct DrawnParts : OffScreen {};

TEST_F(DrawnParts, ParticlesStayWhereTheyCameOut) {
    ParticleSystem& system = Scenes::AddRoot<ParticleSystem>("Sparks");
    ParticleSystem& child = system.Object().AddChild<ParticleSystem>("More");
    for (ParticleSystem* one : {&system, &child}) {
        // Least and most are equal, so nothing is left to chance: one particle of size 1 that
        // rests where it came out and lives for 2 seconds.
        one->Settings.Pictures = {Plain(White)};
        one->Settings.Burst = 1;
        one->Settings.LifeLeast = one->Settings.LifeMost = 2;
        one->Settings.SpeedLeast = one->Settings.SpeedMost = 0;
        one->Settings.SizeLeast = one->Settings.SizeMost = 1;
    }
    child.Object().SetLocalPosition({2, 0});
    child.Settings.Loops = true; // until both are stopped
    system.Play();
    // The bursts come out in this frame, at (0, 0) and (2, 0). Were the parent moved before it,
    // the test could not tell particles that stay from particles that follow.
    Engine::Frame();
    system.Object().SetLocalPosition({0, 3});
    system.Stop();
    Take();
    EXPECT_EQ(At(0, 0), White);
    EXPECT_EQ(At(2, 0), White);
    EXPECT_EQ(At(0, 3), Black);
    // One of the two seconds of life has passed here. The next 1.2 make it 2.2, enough for the
    // last particle to be gone.
    Engine::RunFor(1);
    EXPECT_TRUE(system.Alive());
    Engine::RunFor(1.2);
    EXPECT_FALSE(system.Alive());

    system.Play();
    // No frame runs between Play and switching off, so the burst may still be ahead. Switching on
    // again must bring back neither particles nor the rest of the burst.
    system.Object().SetActive(false);
    system.Object().SetActive(true);
    Take();
    EXPECT_EQ(At(0, 3), Black) << "switching off removes them";
    EXPECT_FALSE(system.Alive()) << "and ends what was still to come";
}

TEST_F(DrawnParts, ALoopBeginsWithItsBurstEachTime) {
    ParticleSystem& system = Scenes::AddRoot<ParticleSystem>("Sparks");
    system.Settings.Pictures = {Plain(White)};
    system.Settings.Burst = 1;
    system.Settings.Duration = 1;
    system.Settings.Loops = true;
    system.Settings.LifeLeast = system.Settings.LifeMost = 0.5f;
    system.Settings.SpeedLeast = system.Settings.SpeedMost = 0;
    system.Settings.SizeLeast = system.Settings.SizeMost = 1;
    system.Play();
    for (int round = 0; round < 3; ++round) {
        // One round takes 0.25 + 0.5 + 0.25 = 1 second, as long as the loop. The looks come at
        // 0.25, while the particle lives, and at 0.75, when its half second is over.
        Engine::RunFor(0.25);
        Take();
        EXPECT_EQ(At(0, 0), White) << round;
        Engine::RunFor(0.5);
        Take();
        EXPECT_EQ(At(0, 0), Black) << round;
        Engine::RunFor(0.25);
    }
}

TEST_F(DrawnParts, ParticlesOfTheInterfaceMoveWithIt) {
    SceneObject& canvas = Scenes::AddRoot<Canvas>("Canvas").Object();
    ParticleSystem& system = canvas.AddChild<ParticleSystem>("Sparks");
    system.Object().SetLocalScale(120); // one of its units is one of the board's
    system.Settings.Pictures = {Plain(White)};
    system.Settings.Burst = 1;
    system.Settings.LifeLeast = system.Settings.LifeMost = 2;
    system.Settings.SpeedLeast = system.Settings.SpeedMost = 0;
    system.Settings.SizeLeast = system.Settings.SizeMost = 1;
    Engine::Frame();
    system.Play();
    // Particles left in the world would be far out of view after this. Those of the canvas are
    // still in the middle, and being one unit wide they end at 0.5, short of the black point at
    // 0.8.
    camera->Object().SetLocalPosition({50, 0, -10});
    Take();
    EXPECT_EQ(At(0, 0), White);
    EXPECT_EQ(At(0.8f, 0), Black);
}

TEST_F(DrawnParts, TrailsFadeAndCanBeCleared) {
    TrailRenderer& trail = Scenes::AddRoot<TrailRenderer>("Trail");
    trail.Lasts = 1;
    trail.Width = 1;
    auto run = [&] {
        // 31 frames lead from x = 0 to x = 3. The trail passes 2.5 five steps before the end and 1
        // twenty steps before it, so the part at 1 is older and has to be darker.
        for (int i = 0; i <= 30; ++i) {
            trail.Object().SetLocalPosition({float(i) * 0.1f, 0});
            Engine::Frame();
        }
    };
    run();
    Take();
    // The lowest eight bits are one colour channel, which is enough to compare brightness.
    EXPECT_GT(At(2.5f, 0) & 255, 150u);
    EXPECT_GT(At(2.5f, 0) & 255, At(1, 0) & 255);
    trail.Clear();
    Take();
    EXPECT_EQ(At(2.5f, 0), Black);
    run();
    // Longer than the one second a trail lasts, so even its newest piece has faded without Clear.
    Engine::RunFor(1.1);
    Take();
    EXPECT_EQ(At(2.5f, 0), Black);
    // Width 1 times scale 3 reaches 1.5 to either side. Unscaled it would end at 0.5, and the
    // point at 0.8 would stay black.
    trail.Object().SetLocalScale(3);
    run();
    Take();
    EXPECT_NE(At(2.5f, 0.8f), Black) << "it is as large as what it follows";

    TrailRenderer& second = Scenes::AddRoot<TrailRenderer>("Second");
    second.Object().SetLocalPosition({-6, 3});
    // The order matters: the trail is moved while it is off. Joined to its old end at (3, 0), it
    // would pass x = -2 at about y = -1.67, right by the point looked at below.
    trail.Object().SetActive(false);
    trail.Object().SetLocalPosition({-6, -3});
    trail.Object().SetActive(true);
    // Both trails grow in turn, so that pieces of one mixed up with the other would show. The way
    // from (-5, -3), where the first ends, to (-6, 3), where the second begins, leads through
    // (-5.5, 0).
    for (TrailRenderer* each : {&trail, &second}) {
        Engine::Frame();
        each->Object().SetLocalPosition(each->Object().LocalPosition() + Vec3{1, 0});
    }
    Take();
    EXPECT_EQ(At(-2, -1.5f), Black) << "none leads from where it was switched off";
    EXPECT_EQ(At(-5.5f, 0), Black) << "nor from one to the other";
}

TEST_F(DrawnParts, LinesAreAsWideAsTheySay) {
    LineRenderer& line = Scenes::AddRoot<LineRenderer>("Line");
    line.From = {-4, 0};
    line.To = {4, 0};
    // A width of 2 is 1 to either side of the middle, so 0.8 is on the line and 1.2 beside it.
    line.Width = 2;
    Take();
    for (float side : {-1.0f, 1.0f}) {
        EXPECT_EQ(At(0, 0.8f * side), White);
        EXPECT_EQ(At(0, 1.2f * side), Black);
    }
}

TEST_F(DrawnParts, TilesMayBeTurnedAndFlipped) {
    struct Asset : Tilemap::TileAsset {
        Look Shown;
        Look Choose(const Tilemap&, int, int) const override { return Shown; }
    } turned, flipped;
    turned.Shown.Picture = flipped.Shown.Picture = Paint([](int x) { return x < 50 ? Red : Blue; });
    // A quarter turn takes the left, red half to the smaller y and the blue half to the larger
    // one.
    turned.Shown.Turn = 90;
    flipped.Shown.FlipX = true;
    Tilemap& map = Scenes::AddRoot<Tilemap>("Floor");
    // With 100 pixels a cell is one unit wide, so the tile at (2, 0) covers x from 2 to 3.
    // Flipped, it is blue at 2.2 and red at 2.8.
    map.CellPixels = 100;
    map.SetTile(0, 0, &turned);
    map.SetTile(2, 0, &flipped);
    map.RefreshAll();
    Take();
    EXPECT_EQ(At(0.5f, 0.2f), Red);
    EXPECT_EQ(At(0.5f, 0.8f), Blue);
    EXPECT_EQ(At(2.2f, 0.5f), Blue);
    EXPECT_EQ(At(2.8f, 0.5f), Red);
}

TEST_F(DrawnParts, TilemapsAskTheirAssetsWhenRefreshed) {
    struct Chessboard : Tilemap::TileAsset {
        const Sprite *Inner, *Last;
        // Choose is const, hence mutable. The count shows how often the map asks, which the
        // picture alone would not tell.
        mutable int Asked = 0;
        Look Choose(const Tilemap& map, int x, int y) const override {
            ++Asked;
            // The answer depends on the tile to the right, so changing one cell can change the
            // look of another, but only once the map asks again.
            bool neighbour = map.GetTile(x + 1, y);
            return {neighbour ? Inner : Last};
        }
    } asset;
    asset.Inner = Plain(Red);
    asset.Last = Plain(Blue);
    Tilemap& map = Scenes::AddRoot<Tilemap>("Floor");
    map.CellPixels = 100;
    // Cell -1 has a neighbour at 0 and becomes red. Cell 0 has none at 1 and becomes blue.
    map.SetTile(-1, 0, &asset);
    map.SetTile(0, 0, &asset);
    Take();
    EXPECT_EQ(At(0.5f, 0.5f), Black) << "nothing refreshes by itself";

    map.RefreshAll();
    // Two tiles, two questions: SetTile asked nothing, and neither did the map for empty cells.
    EXPECT_EQ(asset.Asked, 2);
    map.SetColor(0, 0, Color::Hex(0x000080));
    Take();
    EXPECT_EQ(At(-0.5f, 0.5f), Red);
    EXPECT_TRUE(Near(At(0.5f, 0.5f), 0x000080));
    map.RefreshAll();
    Take();
    EXPECT_TRUE(Near(At(0.5f, 0.5f), 0x000080)) << "the colour stays";

    // The copy has the same pictures but another address. GetTile hands out the pointer, so this
    // tells a replaced tile from one that was kept.
    Chessboard other = asset;
    map.SetTile(0, 0, &other);
    EXPECT_EQ(map.GetTile(0, 0), &other) << "in place of the first";
    map.SetTile(0, 0, nullptr);
    EXPECT_EQ(map.GetTile(0, 0), nullptr);
    map.RefreshAll();
    Take();
    EXPECT_EQ(At(0.5f, 0.5f), Black);
    EXPECT_EQ(At(-0.5f, 0.5f), Blue) << "it has no neighbour any more";
    map.ClearAll();
    EXPECT_EQ(map.GetTile(-1, 0), nullptr);
}

TEST_F(DrawnParts, CamerasTurnPointsIntoPixelsAndBack) {
    for (bool orthographic : {true, false}) {
        camera->Orthographic = orthographic;
        // Tilted, so that a mix-up of the camera's axes with the world's cannot go unnoticed.
        camera->Object().SetLocalRotation(Quat::Euler({30, 0, 0}));
        Vec3 point = camera->ScreenToWorld({120, 60}, 7);
        EXPECT_LT(Distance(camera->WorldToScreen(point), {120, 60}), 0.01f);
        Ray ray = camera->ScreenToRay({120, 60});
        Vec3 met;
        // The plane goes through the point and faces the camera. The ray of the same pixel has to
        // cross it at that very point, or ScreenToRay and ScreenToWorld disagree.
        ASSERT_TRUE(ray.Meets(point, camera->Forward(), met));
        EXPECT_LT(Distance(met, point), 0.001f);
        EXPECT_LT(
            Distance(camera->WorldToViewport(camera->Object().Position() + camera->Forward()), {0.5f, 0.5f}),
            0.001f);
    }
}

// --- Copies of pictures for what is drawn small ---

TEST(SmallerCopies, LookLikeTheWhole) {
    // The noise must be the same in each run, since the limits below are narrow.
    EngineRandom::Seed(3);
    MipLevels::Level whole = {96, 96, {}};
    for (int i = 0; i < 96 * 96; ++i) {
        const int x = i % 96, y = i / 96, noise = EngineRandom::Below(80);
        // Red grows with x and green with y, up to 2 * 95 = 190, so a shifted or mirrored copy is
        // found out. Blue is noise from 60 upwards, and alpha is full.
        whole.Pixels.push_back(std::uint32_t(x * 2 | (y * 2) << 8 | (noise + 60) << 16) | 0xff000000u);
    }
    // What a part of it, from 0 to 1, is coloured like on the whole.
    auto mean = [](const MipLevels::Level& level, int column, int row, int shift) {
        double sum = 0;
        // The borders come from the level's own size, so the same third and half are compared in
        // any copy: a third is 32 pixels of 96, but 16 of 48.
        const int left = column * level.Width / 3, right = (column + 1) * level.Width / 3,
                  top = row * level.Height / 2, bottom = (row + 1) * level.Height / 2;
        for (int y = top; y < bottom; ++y)
            for (int x = left; x < right; ++x)
                sum += level.Pixels[std::size_t(y) * level.Width + x] >> shift & 255;
        return sum / (right - left) / (bottom - top);
    };
    // How rough it is: the mean of four pixels in place of one of them makes it smooth.
    auto roughness = [](const MipLevels::Level& level) {
        // Only blue is measured, as it alone is noise. The step from the end of a row to the next
        // one counts too, which does no harm because blue has no slope.
        double sum = 0;
        for (std::size_t i = 1; i < level.Pixels.size(); ++i)
            sum += std::abs(int(level.Pixels[i] >> 16 & 255) - int(level.Pixels[i - 1] >> 16 & 255));
        return sum / double(level.Pixels.size());
    };
    for (float part : {1.0f, 0.75f, 2 / 3.0f, 0.5f}) {
        const MipLevels copies = MipLevels::Of(whole, part);
        ASSERT_GE(copies.Levels.size(), 3u);
        // The first copy is already reduced by the part: 96 * 0.75 gives a width of 72.
        EXPECT_EQ(copies.Levels[0].Width, int(std::ceil(96 * part)));
        for (std::size_t i = 0; i < 3; ++i) {
            const MipLevels::Level& level = copies.Levels[i];
            for (int place = 0; place < 6; ++place)
                for (int shift : {0, 8, 16, 24})
                    EXPECT_NEAR(mean(level, place % 3, place / 3, shift),
                                mean(whole, place % 3, place / 3, shift), 4 + 2 * double(i))
                        << part << ", copy " << i;
            // Averaging k by k pixels leaves about 1/k of independent noise. For part 0.5, copy 2
            // should keep 0.5 * 0.25 = 1/8 of the roughness. A copy that merely skips pixels stays
            // as rough as the whole and fails.
            const double smooth = roughness(whole) * (i ? part * std::pow(0.5, double(i)) : part);
            EXPECT_LT(roughness(level), smooth * 1.25 + (part == 1 && !i)) << part << ", copy " << i;
        }
    }
}

TEST(PicturesOfTheAtlas, AreAsDetailedAsTheWindowShows) {
    PictureTexture page([] { return MipLevels::Level{1, 1, {0}}; });
    page.OfAtlas = true;
    PictureTexture::FitAtlas(1080); // whatever was drawn before
    // The expected details fit lines / 1080, taken up to the next step: 480 gives 0.44 and so 0.5,
    // 800 gives 0.74 and so 0.75. More than 1080 lines don't go beyond 1.
    for (auto [lines, detail] : {std::pair{480, 0.5f}, {720, 2 / 3.0f}, {800, 0.75f}, {1440, 1.0f}}) {
        PictureTexture::FitAtlas(lines);
        EXPECT_EQ(page.Detail, detail) << lines;
    }
}

// Nobody waits for the new pages who has turned the phone.
TEST_F(DrawnParts, PagesStayUntilTheTurnedWindowHasItsOwn) {
    Take();
    PictureTexture page([] { return MipLevels::Level{4, 4, std::vector<std::uint32_t>(16)}; });
    page.OfAtlas = true;
    PictureTexture::FitAtlas(1080); // whatever was drawn before
    page.Load();
    const int old = page.Version();
    // With true the old picture stays usable while the new one is read, so the page is still
    // ready. The last call of this test goes without it, and the version drops to 0 at once.
    PictureTexture::FitAtlas(540, true);
    EXPECT_TRUE(page.IsReady());
    page.Begin();
    // The reading goes on beside this thread. Its end alone changes nothing on show: the version
    // stays the old one until Load takes over what was read.
    while (page.IsComing())
        std::this_thread::yield();
    EXPECT_EQ(page.Version(), old);
    EXPECT_FALSE(page.IsReady()) << "the next frame is drawn with the new one";
    page.Load();
    EXPECT_TRUE(page.IsReady());
    page.Begin();
    EXPECT_TRUE(page.IsComing()) << "once";
    PictureTexture::FitAtlas(1080);
    EXPECT_FALSE(page.Version()) << "a picture that is kept waits for them";
}

// Whatever was fitted before, at least one of the two calls is a change, which ends older
// readings. The last one leaves full detail for the tests.
struct PicturesToCome : testing::Test {
    PicturesToCome() {
        for (int lines : {540, 1080})
            PictureTexture::FitAtlas(lines); // nothing else is being read
    }
};

// Whoever leaves a scene doesn't wait for what it was about to show.
TEST_F(PicturesToCome, AreReadOneAfterTheOther) {
    // Atomic, because the readers count beside the test's thread.
    std::atomic<int> read = 0;
    for (int i = 1; i <= 3; ++i) {
        auto count = [&] {
            ++read;
            return MipLevels::Level{1, 1, {0}};
        };
        {
            PictureTexture first(count), second(count);
            for (PictureTexture* page : {&first, &second}) {
                // The size claims the room, though the reader returns a single pixel. Two pages of
                // this size don't fit at once, so the second has to wait.
                page->Width = page->Height = 1000;
                page->Begin();
            }
        }
        // Both pages are gone by now. One reading is added per round: two would mean that the
        // second had started as well, none that the room was not given back.
        EXPECT_EQ(read, i) << "the first was given up, and the next one has its room";
    }
}

TEST_F(PicturesToCome, MakeWayForThoseThatAreNeeded) {
    // Declared outside the block, as the readers write to it through a reference and it is looked
    // at once more after the pages are gone.
    std::string read;
    {
        auto reader = [&](char name) {
            return [&read, name] {
                read += name;
                return MipLevels::Level{1, 1, {0}};
            };
        };
        PictureTexture early(reader('e')), needed(reader('n'));
        for (PictureTexture* page : {&early, &needed}) {
            page->Width = page->Height = 1000;
            page->Begin();
        }
        while (early.IsComing())
            std::this_thread::yield();
        EXPECT_EQ(read, "e") << "there is no room for both";
        // Gives up the page that was read but not yet used, and says so by true. Only then is
        // there room for the other, whose first Begin came to nothing and is therefore repeated.
        EXPECT_TRUE(Texture::DropRead());
        needed.Begin();
    }
    EXPECT_EQ(read, "en");
}

// --- Files ---

TEST(Png, GoesOutAndIn) {
    PixelImage image = {3, 2, {}};
    // 3 * 2 pixels of three bytes are 18. The largest value, 17 * 13 = 221, still fits a byte.
    for (int i = 0; i < 18; ++i)
        image.Pixels.push_back(std::uint8_t(i * 13));
    std::string bytes = WritePng(image);
    PixelImage read = ReadPng(bytes);
    EXPECT_EQ(read.Width, 3);
    EXPECT_EQ(read.Pixels, image.Pixels);

    // The length has to be given: the data contain zero bytes, and without it the string would end
    // at the first.
    const std::string clear("\x89PNG\r\n\x1a\n\0\0\0\rIHDR\0\0\0\1\0\0\0\1\b\6\0\0\0\x1f\x15\xc4\x89\0\0\0\v"
                            "IDATx\xda\x63`\0\2\0\0\5\0\1\xe9\xfa\xdc\xd8\0\0\0\0IEND\xae\x42`\x82",
                            68);
    EXPECT_EQ(ReadPng(clear).Pixels, std::vector<std::uint8_t>(3, 255)) << "white lies behind it";

    std::string huge = bytes, turned = bytes;
    // The width becomes 0x40000003, more than a billion, which must be refused and not allocated.
    huge[16] = 0x40; // the width's first byte
    turned[bytes.size() - 20] ^= 0x55;
    // The end chunk takes the last 12 bytes, so cutting 16 also removes the checksum of the chunk
    // before. The changed byte lies in front of that checksum, which no longer matches.
    for (const std::string& damaged : {std::string(), std::string("no picture"), bytes.substr(0, 20),
                                       bytes.substr(0, bytes.size() - 16), huge, turned})
        EXPECT_TRUE(ReadPng(damaged).Empty()) << damaged.size();
    // 8192 is the longest side that is read. The other side is 1, so the sum tells the cases
    // apart: 8192 + 1 passes, 8193 + 1 does not.
    for (auto [width, height] : {std::pair{8193, 1}, {1, 8193}, {8192, 1}, {1, 8192}}) {
        const std::string large = WritePng({width, height, std::vector<std::uint8_t>(3 * width * height)});
        EXPECT_EQ(ReadPng(large).Empty(), width + height > 8193) << width << " × " << height;
    }
}
