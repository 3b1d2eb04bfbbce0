#include "platform/localisation/TextTable.h"

#include "base/Text.h"
#include "platform/Files.h"

#include <gtest/gtest.h>

using namespace ORVO;

TEST(TextTable, NamesWhatIsWrongAndGoesOn) {
    TextTable table;
    table.Read("# a remark\nA/B = One = 1\n\nC=\nno text here\n = nothing\nA/B = Two\r\nD = a\\nb\r\n",
               "en/x.txt");
    EXPECT_EQ(table.Texts.find("A/B")->second, "One = 1");
    EXPECT_EQ(table.Texts.find("C")->second, "");
    EXPECT_EQ(table.Texts.find("D")->second, "a\nb");
    ASSERT_EQ(table.Complaints.size(), 3u);
    EXPECT_TRUE(table.Complaints[0].starts_with("en/x.txt:5:"));
    EXPECT_TRUE(table.Complaints[1].starts_with("en/x.txt:6:"));
    EXPECT_TRUE(table.Complaints[2].starts_with("en/x.txt:7: A/B"));
}

// What people write into assets/texts is whole.
TEST(TextTable, TheGamesOwnTexts) {
    for (const Language& language : ReadLanguages(Assets::Read("texts/languages.txt"))) {
        EXPECT_EQ(language.Culture.size(), 2u) << language.Code;
        EXPECT_FALSE(language.Name.empty()) << language.Code;
        TextTable table;
        for (const std::string& file : Assets::List("texts/" + language.Code))
            table.Read(Assets::Read("texts/" + language.Code + "/" + file), language.Code + "/" + file);
        EXPECT_FALSE(table.Texts.empty()) << language.Code;
        for (const auto& [term, text] : table.Texts)
            EXPECT_EQ(Split(text, '[').size(), Split(text, ']').size()) << term;
        for (const std::string& complaint : table.Complaints)
            ADD_FAILURE() << complaint;
    }
}
