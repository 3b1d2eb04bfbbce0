#include "platform/localisation/TextTable.h"

#include "base/Text.h"
#include "platform/Files.h"
#include "tests/Content.h"

#include <gtest/gtest.h>

using namespace ORVO;

TEST(TextTable, NamesWhatIsWrongAndGoesOn) {
    TextTable table;
    table.Read(
        "# a remark\nA/B = One = 1\n\nC=\nno text here\n = nothing\nA/B = Two\r\n \r\n\r\nD = a\\nb\r\n",
        "en/x.txt");
    EXPECT_EQ(table.Texts.find("A/B")->second, "One = 1");
    EXPECT_EQ(table.Texts.find("C")->second, "");
    EXPECT_EQ(table.Texts.find("D")->second, "a\nb");
    ASSERT_EQ(table.Complaints.size(), 3u);
    EXPECT_TRUE(table.Complaints[0].starts_with("en/x.txt:5:"));
    EXPECT_TRUE(table.Complaints[1].starts_with("en/x.txt:6:"));
    EXPECT_TRUE(table.Complaints[2].starts_with("en/x.txt:7: A/B"));
}

TEST(TextTable, ComparesATranslationWithItsOriginal) {
    TextTable original, translation;
    original.Read("SAME = <b>{[WHO]}</b> in {0}\nGONE = 1\nEMPTY = 1\nMARKS = {[WHO]}\nBOLD = <b>1</b>",
                  "en/x");
    translation.Read("SAME = {0}: <b>{[WHO]}</b>\nEMPTY =\nMARKS = {[WER]}\nBOLD = 1\nNEW = 1", "de/x");
    EXPECT_EQ(Join(Differences(original, translation, "de"), "\n"),
              "de/x:4: BOLD has other marks in braces or angle brackets than en/x:5\n"
              "en/x:3: EMPTY isn't translated into de\n"
              "en/x:2: GONE isn't translated into de\n"
              "de/x:3: MARKS has other marks in braces or angle brackets than en/x:4\n"
              "de/x:5: NEW is no text of the game");
}

// What people write into assets/texts is whole, in every language that can be chosen.
TEST(TextTable, TheShippedTextsAreSound) {
    const std::string list = Assets::Read("texts/languages.txt");
    const std::vector<Language> languages = ReadLanguages(list);
    const TextTable original = ReadTexts(languages.at(0).Code);
    EXPECT_TRUE(original.Places.at("MISC/DECIMAL_SEPARATOR").starts_with("en/")) << "as people find it";
    std::set<std::string> codes;
    for (const Language& language : languages) {
        const std::string line =
            Format("languages.txt:{0}: ", LineOf(list, (language.Disabled ? "-" : "") + language.Code));
        if (!codes.insert(language.Code).second)
            ExpectSound("texts", {Format("{0}\"{1}\" is there twice", line, language.Code)});
        if (language.Culture.size() != 2 || language.Name.empty())
            ExpectSound("texts", {line + "a line is like \"de de Deutsch\""});
        const TextTable table = ReadTexts(language.Code);
        if (table.Texts.empty()) {
            ExpectSound("texts",
                        {Format("{0}there are no texts in the folder \"{1}\"", line, language.Code)});
            continue;
        }
        std::vector<std::string> problems = table.Complaints;
        for (const auto& [term, text] : table.Texts)
            if (Split(text, '[').size() != Split(text, ']').size())
                problems.push_back(table.Places.at(term) + ": a [ or ] is missing in " + term);
        ExpectSound("texts", problems);
        if (!language.Disabled)
            ExpectSound("texts", Differences(original, table, language.Code));
    }
}
