/*
 * Runs the atlas tool as a program of its own on small drawings and checks the index that it
 * writes. A test writes its drawing, Run writes the list and starts the tool, and ReadCuts turns
 * the lines of out/test.index into one Cut for each name. What the tool says on its error stream
 * lands in the file "said", which the tests print or search.
 */
#include "tests/platform/ToolTest.h"

#include "base/Text.h"

#include <map>
#include <sstream>

using namespace ORVO;
namespace fs = std::filesystem;

// On a drawing of two rectangles.
class AtlasTool : public ToolTest {
protected:
    AtlasTool() {
        Write("two.svg", R"(<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 200 100">
            <rect id="left" x="20" y="30" width="40" height="60" fill="#f00"/>
            <rect id="right" x="120" y="0" width="80" height="100" fill="#00f"/></svg>)");
    }
    // True only when the tool ends with 0. List and messages are written over each time, so "said"
    // tells of the last run alone.
    bool Run(const std::string& list) {
        Write("test.atlas", list);
        std::string command =
            Format("\"{0}\" \"{1}/test.atlas\" \"{1}/out\" 2> \"{1}/said\"", ATLAS_TOOL, folder.string());
        return std::system(command.c_str()) == 0;
    }

    struct Area {
        int Left, Top, Right, Bottom;
        int Size() const { return (Right - Left) * (Bottom - Top); }
    };
    // The fields stand in the order of the numbers in a line of the index, and ReadCuts relies on
    // it.
    struct Cut {
        float Page, X, Y, PixelWidth, PixelHeight, Width, Height, PivotX, PivotY, Drawn[4], Border[4];
        Area Solid;
        std::vector<Area> Inked;
        std::string Empty;
    };
    std::map<std::string, Cut> ReadCuts() {
        std::map<std::string, Cut> cuts;
        std::istringstream lines(Read("out/test.index"));
        for (std::string line, name; std::getline(lines, line);) {
            std::istringstream words(line);
            words >> name;
            Cut& cut = cuts[name];
            // Fills 17 floats in a row: nine single ones from Page to PivotY, then four each for
            // Drawn and Border. A new field among them must be a float and have its number in the
            // line.
            for (float* number = &cut.Page; number < std::end(cut.Border); ++number)
                words >> *number;
            auto read = [&](Area& area) { words >> area.Left >> area.Top >> area.Right >> area.Bottom; };
            read(cut.Solid);
            std::size_t pieces = 0;
            // The number of pieces stands before them, and each is four whole numbers.
            words >> pieces;
            cut.Inked.resize(pieces);
            for (Area& piece : cut.Inked)
                read(piece);
            // The last word may be missing; the string then stays empty, as it does for "left"
            // below.
            words >> cut.Empty;
        }
        return cuts;
    }
};

TEST_F(AtlasTool, CutsPicturesOutOfDrawings) {
    ASSERT_TRUE(Run("# pictures\n"
                    "whole two.svg\n"
                    "left two.svg part=left joint=30,90 border=1,2,3,4 scale=2 # twice as fine\n"
                    "right two.svg part=right pivot=0,1\n"))
        << Read("said");
    std::map<std::string, Cut> cuts = ReadCuts();
    EXPECT_EQ(cuts["whole"].Width, 200);
    EXPECT_EQ(cuts["whole"].Height, 100);
    // Between the two rectangles, and below the left one. What is drawn begins at 20.
    EXPECT_EQ(cuts["whole"].Empty.substr(0, 4), "01ff") << "the leftmost cell is the lowest bit";
    // Four hexadecimal digits make one row of cells, and a set bit is an empty cell: 01ff above
    // means that the nine leftmost are empty. Seven rows further down, 01f0 has the lowest four
    // bits clear, where the left rectangle lies.
    EXPECT_EQ(cuts["whole"].Empty.substr(7 * 4, 4), "01f0");
    EXPECT_EQ(cuts["left"].Empty, "");
    const Cut& left = cuts["left"];
    EXPECT_EQ(left.Width, 40) << "its size is what the drawing states";
    EXPECT_EQ(left.Height, 60);
    EXPECT_GE(left.PixelWidth, 80) << "its pixels are as many as asked for";
    // The part begins at 20 and is 40 wide, so a joint at 30 gives (30 - 20) / 40 = 0.25. Its
    // lower edge is at 30 + 60 = 90, and the pivot counts upwards from there.
    EXPECT_EQ(left.PivotX, 0.25f);
    EXPECT_EQ(left.PivotY, 0) << "the joint lies on its lower edge";
    EXPECT_EQ(left.Border[3], 4);
    EXPECT_EQ(cuts["right"].PivotY, 1);
    EXPECT_TRUE(fs::exists(folder / "out/test-0.png"));
}

TEST_F(AtlasTool, DrawsPeopleForTheGardenWithAStrongerPen) {
    Write("lines.svg", R"(<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 200 100" stroke="#000">
        <path id="outline" d="M20 50H60" stroke-width="4"/><path id="eye" d="M120 50H160" stroke-width="4.4"/></svg>)");
    ASSERT_TRUE(Run("tom/outline lines.svg part=outline scale=2 outdoors\n"
                    "tom/eye lines.svg part=eye outdoors\n"))
        << Read("said");
    std::map<std::string, Cut> cuts = ReadCuts();
    EXPECT_EQ(cuts["tom/outline"].Height, 4);
    // A level line is as high as its pen is wide, so the height shows the pen: 4 indoors and about
    // 8 in the second picture that "outdoors" adds. The eye keeps its pen of 4.4 in both.
    EXPECT_NEAR(cuts["tom/outdoors/outline"].Height, 8, 1);
    EXPECT_EQ(cuts["tom/outdoors/eye"].Height, cuts["tom/eye"].Height) << "what lies within a face";
}

// A window of 200 × 100 in a frame of 20, and beside it nothing but a spot.
TEST_F(AtlasTool, KnowsWhatNeedNotBePainted) {
    Write("frame.svg", R"(<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 500 140">
        <path d="M0 0h240v140h-240z M20 20v100h200v-100z" fill="#840"/>
        <rect x="480" y="60" width="20" height="20" fill="#f00"/></svg>)");
    ASSERT_TRUE(Run("frame frame.svg\n")) << Read("said");
    Cut frame = ReadCuts()["frame"];
    // The upper and lower bars have 240 × 20 = 4800, more than the sides with 20 × 140 = 2800.
    EXPECT_EQ(frame.Solid.Size(), 240 * 20) << "a bar of the frame";
    int painted = 0;
    for (const Area& piece : frame.Inked)
        painted += piece.Size();
    // The pieces must cover all that is drawn: 33600 - 20000 for the frame and 400 for the spot,
    // 14000 together. They stay below 35000, half the picture, only if the bulk of the empty space
    // is left out.
    EXPECT_GE(painted, 240 * 140 - 200 * 100 + 20 * 20);
    EXPECT_LT(painted, 500 * 140 / 2);
    EXPECT_LT(frame.Inked.size(), 12u);
}

TEST_F(AtlasTool, NamesTheLineThatItCannotRead) {
    for (const char* line :
         {"a", "a none.svg", "a two.svg part=none", "a two.svg border=1,2", "a two.svg pivot=1;2",
          "a two.svg scale=0", "a two.svg colour=3", "good two.svg", "a two.svg scale=12"}) {
        EXPECT_FALSE(Run(std::string("good two.svg\n") + line)) << line;
        EXPECT_NE(Read("said").find("test.atlas:2: "), std::string::npos) << line << ": " << Read("said");
    }
}
