/*
 * Checks that a level's picture shows that level and no other, by comparing colours and
 * proportions of the PNG files that reach the service's folder. Keep writes small levels of one
 * colour to the disk before the editor is entered, the editor takes the pictures, and PictureOf
 * reads them back. The one test goes on from step to step with the same levels and pictures, so
 * the order of its parts counts.
 */
#include "editor/scene/Saving.h"
#include "tests/editor/EditorFixture.h"
#include "tests/session/RealPictures.h"

using namespace ORVO;
using namespace ORVO::LevelEditor;

namespace {

// With real pictures.
class PaintedTest : public EditorTest {
protected:
    PaintedTest() {
        OpenWithPictures();
        StartEditor();
    }

    // Fruit of one colour, as wide as high but for what is said.
    void Keep(const char* id, Match3::BlockColor color, int columns, bool cloth = false) {
        LevelDesign design;
        design.Settings = NewSettings();
        design.Settings.Goals = {{Match3::GoalType::Red, 3}};
        // Four rows high, so four columns give a square.
        for (Point at : Painter::Rectangle({0, 0}, {columns - 1, 3})) {
            design.At(at).Kind = TileKind::Block;
            design.At(at).Block = Match3::BlockInternal(Match3::BlockType::ColorBlock, true, 0, color);
        }
        // The cloth covers 4 of the 16 cells of a level with four columns, which is why less
        // redness is asked of it below than of a level that is red all over.
        if (cloth)
            design.TableCloths = {{Painter::Rectangle({0, 0}, {1, 1}), Match3::BlockColor::Red, 7}};
        Match3::LevelView level = WriteDesign(design, false);
        level.Id = id;
        RecordFolder(folder / "levels").Write(id, ToJson(level).Dump());
    }
    PixelImage PictureOf(const char* id) {
        const std::optional<std::string> png = RecordFolder(folder / "service/images", ".png").Read(id);
        return png ? ReadPng(*png) : PixelImage();
    }
    static double Redness(const PixelImage& picture) { // against blue
        double sum = 0;
        // Works with three bytes to a pixel as well as with four. The picture must not be empty,
        // or this divides by zero; the test asserts that before it measures.
        const std::size_t channels = picture.Pixels.size() / std::size_t(picture.Width * picture.Height);
        for (std::size_t i = 0; i + 2 < picture.Pixels.size(); i += channels)
            sum += double(picture.Pixels[i]) - double(picture.Pixels[i + 2]);
        return sum / double(picture.Width * picture.Height);
    }
};

}

TEST_F(PaintedTest, EachLevelHasThePictureOfItsOwnBoard) {
    using Match3::BlockColor;
    // Whatever levels lie there go first, so that the run is about the four below.
    const RecordFolder levels(folder / "levels");
    for (const std::string& id : levels.Ids())
        levels.Remove(id);
    Keep("red", BlockColor::Red, 4);
    Keep("blue", BlockColor::Blue, 4);
    Keep("long", BlockColor::Blue, 12);
    Keep("covered", BlockColor::Blue, 4, true);
    LevelFolder(folder / "levels").SetOrder({"red", "blue", "long", "covered"});
    EnterEditor();
    Engine::RunFor(0.3);
    Tap("Pictures");
    Tap("Yes");
    EXPECT_TRUE(Engine::RunUntil([] { return !Editor::Instance->TakesPictures(); }, 20));
    const PixelImage red = PictureOf("red"), blue = PictureOf("blue"), wide = PictureOf("long"),
                     covered = PictureOf("covered");
    for (const PixelImage* picture : {&red, &blue, &wide, &covered})
        ASSERT_FALSE(picture->Empty());
    EXPECT_GT(Redness(red), Redness(blue) + 20);
    EXPECT_GT(Redness(covered), Redness(blue) + 5) << "a red cloth lies there";
    auto shape = [](const PixelImage& picture) { return double(picture.Width) / picture.Height; };
    EXPECT_NEAR(shape(red), 1, 0.1) << "with the same edge all round";
    // Half a cell of edge on each side makes 12 by 4 cells into 13 by 5, and 4 by 4 into 5 by 5.
    EXPECT_NEAR(shape(wide), 13.0 / 5, 0.2) << "nothing is cut off";

    // A level that is saved brings its own along.
    const LevelCatalog& catalog = EditorSession::Instance.Catalog;
    Editor::Instance->OpenLevel(catalog.Find(Environment::Development, "red"));
    Engine::RunFor(0.1);
    SaveTable("new", Environment::Development, 1);
    Engine::RunFor(0.5);
    Yes(); // if it asks whether it can be won
    ASSERT_FALSE(PictureOf("new").Empty()) << Question() << Message();
    // The table still holds what was opened as "red", so the picture under the new name has to
    // look like that one.
    EXPECT_NEAR(Redness(PictureOf("new")), Redness(red), 3);
    EXPECT_NEAR(Redness(PictureOf("blue")), Redness(blue), 0.1) << "the other one keeps its own";

    // While another one is on the table for its picture.
    Editor::Instance->FixImages();
    Frames(3);
    // Makes sure that the save below really falls into a run of pictures.
    ASSERT_TRUE(Editor::Instance->TakesPictures());
    SaveTable("late", Environment::Development);
    EXPECT_TRUE(Engine::RunUntil([] { return !Editor::Instance->TakesPictures(); }, 20));
    ASSERT_FALSE(PictureOf("late").Empty());
    EXPECT_NEAR(Redness(PictureOf("late")), Redness(red), 3);

    // One that can't be sent isn't taken over and over.
    std::filesystem::remove_all(folder / "service/images");
    // Reading still works; what is posted, and so a picture that is sent, is refused.
    Http::Serve(LevelServiceHost, [this](const HttpRequest& request) {
        return request.Method == "POST" ? HttpResponse{503, {}, ""} : service->Requests()(request);
    });
    Tap("Organizer");
    Tap("View Detailed");
    auto takes = [] { return Editor::Instance->TakesPictures(); };
    // The three waits belong together: the taking starts, it comes to an end, and it doesn't start
    // again in the half second after that.
    EXPECT_TRUE(Engine::RunUntil(takes, 5));
    EXPECT_TRUE(Engine::RunUntil([&] { return !takes(); }, 3));
    EXPECT_FALSE(Engine::RunUntil(takes, 0.5));
}
