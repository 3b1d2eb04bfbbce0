/*
 * Checks how text tables are read from lines like "TERM = text", how a translation is compared
 * with its original, and whether the game fills in the marks in braces. The first three tests feed
 * in small tables written in the code, and the last runs the same checks over the shipped texts of
 * each listed language. `Unfilled` draws on `Everywhere` and `Here`, so a text with a new mark
 * fails until one of them names it.
 */
#include "platform/localisation/TextTable.h"

#include "base/Text.h"
#include "platform/Files.h"
#include "tests/Content.h"

#include <gtest/gtest.h>

using namespace ORVO;

namespace {

// `Startup` fills these in wherever they stand. (It also knows {[MOVES]}, but only in a level.)
const std::string Everywhere =
    "{[PLAYER]} {[PLAYER_ID]} {[LEVEL]} {[LEVELS_WON]} {[CURRENT_CHAPTER]} {[LIFETIME]} "
    "{[MATCH3_POINTS]} {[GUESTBOOK_UNLOCK_LEVEL]} {[FACEBOOK_NAME]}";

// And whoever shows these texts fills in more. A text that gets something new has its line here.
const std::map<std::string, std::string> Here = {
    {"DIALOGS/DAILY_BONUS/DAY", "{[DAY]}"},
    {"DIALOGS/DOWNLOAD/BIG", "{[DATA AMOUNT]}"},
    {"DIALOGS/DOWNLOAD/SPACE", "{[DATA AMOUNT]}"},
    {"DIALOGS/EVENTS/LEADERBOARD/END_TITLE", "{[PLACE]}"},
    {"DIALOGS/EVENTS/LEADERBOARD/GATE_DESC", "{[GATE_POINTS]}"},
    {"DIALOGS/GIVE_UP/STAR_PASS", "{[NOW]} {[NEXT]}"},
    {"DIALOGS/GUESTBOOK/FRIEND_IS_HERE", "{0}"},
    {"DIALOGS/GUESTBOOK/ON_THE_WAY", "{0}"},
    {"DIALOGS/LIVES/UNLIMITED", "{[TIME]}"},
    {"DIALOGS/PIGGY_BANK/HELP", "{[PG_MULTIPLIER]} {[PG_FIRST_MILESTONE]}"},
    {"DIALOGS/PIGGY_BANK/LOCKED", "{[PG_FIRST_MILESTONE]}"},
    {"DIALOGS/PROFILE_CONFLICT/CONFIRM_DESC", "{0} {1}"},
    {"DIALOGS/PROFILE_CONFLICT/LEVEL", "{0}"},
    {"MISC/DATE", "{0} {1} {2}"},
    {"MISC/TIME_UNIT_DAY", "{0}"},
    {"MISC/TIME_UNIT_HOUR", "{0}"},
    {"MISC/TIME_UNIT_MINUTE", "{0}"},
    {"MISC/TIME_UNIT_SECOND", "{0}"},
    {"SAVED_GAME/DAMAGED_GAME", "{0}"},
    {"SAVED_GAME/OLDER", "{0}"},
    {"SHOP/DISCOUNT", "{[NUMBER]}"},
    {"STAND_IN/ADVERT_REWARD", "{0}"},
    {"STAND_IN/PRICE", "{0}"},
    {"STAND_IN/STORE", "{0} {1}"},
    {"START/FAILED", "{0}"},
    {"WORLD/TEASER/REMAINING", "{[NUMBER OF CHAPTERS REMAINING]}"},
};

// Walks the table in its own order and words a message for a mark that neither list holds, led by
// the place where the term was read. `Places` has to know the term, or `at` throws.
std::vector<std::string> Unfilled(const TextTable& table) {
    std::vector<std::string> problems;
    for (const auto& [term, text] : table.Texts) {
        auto here = Here.find(term);
        // The lists are joined without a space between them. A mark is looked up with its braces,
        // so "{0}" isn't found inside "{10}" or across the seam.
        const std::string filled = Everywhere + (here == Here.end() ? "" : here->second);
        // Tags such as "<b>" are marks too, but nobody has to fill them in.
        for (const std::string& mark : MarksOf(text))
            if (mark.starts_with('{') && filled.find(mark) == filled.npos)
                problems.push_back(Format("{0}: players would read \"{1}\" in {2}: the game fills nothing in "
                                          "there (what it fills stands in TextTableTest.cpp)",
                                          table.Places.at(term), mark, term));
    }
    return problems;
}

}

TEST(TextTable, NamesWhatIsWrongAndGoesOn) {
    TextTable table;
    table.Read(
        "# a remark\nA/B = One = 1\n\nC=\nno text here\n = nothing\nA/B = Two\r\n \r\n\r\nD = a\\nb\r\n",
        "en/x.txt");
    // The text begins after the first "=", and a later "=" belongs to it. The second `A/B` is
    // complained about and doesn't replace the first.
    EXPECT_EQ(table.Texts.find("A/B")->second, "One = 1");
    EXPECT_EQ(table.Texts.find("C")->second, "");
    // A written backslash and "n" become a line break, and the "\r" before the line's end is
    // dropped.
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
    // SAME has the marks of the original in another order, which a language may need, so it isn't
    // reported.
    translation.Read("SAME = {0}: <b>{[WHO]}</b>\nEMPTY =\nMARKS = {[WER]}\nBOLD = 1\nNEW = 1", "de/x");
    // Problems come sorted by term. An empty text counts as untranslated and, like a missing one,
    // is named by its line in the original.
    EXPECT_EQ(Join(Differences(original, translation, "de"), "\n"),
              "de/x:4: BOLD has other marks in braces or angle brackets than en/x:5\n"
              "en/x:3: EMPTY isn't translated into de\n"
              "en/x:2: GONE isn't translated into de\n"
              "de/x:3: MARKS has other marks in braces or angle brackets than en/x:4\n"
              "de/x:5: NEW is no text of the game");
}

TEST(TextTable, NamesWhatNobodyFillsIn) {
    TextTable table;
    // `{[DAY]}` is filled in for another term, which doesn't help this one. The date leaves out
    // "{1}" and passes: a text needn't use all it could get.
    table.Read("MISC/TIME_UNIT_DAY = {0}d {1}h\nNEW = <b>{[PLAYER]}</b>, {0}\nMISC/DATE = {2}, {0}\n"
               "DIALOGS/LIVES/UNLIMITED = {[DAY]}",
               "en/x");
    EXPECT_EQ(Join(Unfilled(table), "\n"),
              "en/x:4: players would read \"{[DAY]}\" in DIALOGS/LIVES/UNLIMITED: the game fills nothing in "
              "there (what it fills stands in TextTableTest.cpp)\n"
              "en/x:1: players would read \"{1}\" in MISC/TIME_UNIT_DAY: the game fills nothing in there "
              "(what it fills stands in TextTableTest.cpp)\n"
              "en/x:2: players would read \"{0}\" in NEW: the game fills nothing in there (what it fills "
              "stands in TextTableTest.cpp)");
}

// What people write into assets/texts is whole, in every language that can be chosen.
TEST(TextTable, TheShippedTextsAreSound) {
    const std::string list = Assets::Read("texts/languages.txt");
    const std::vector<Language> languages = ReadLanguages(list);
    // The first language of the list is the original for all others. With an empty list `at`
    // throws and the test fails here.
    const TextTable original = ReadTexts(languages.at(0).Code);
    EXPECT_TRUE(original.Places.at("MISC/DECIMAL_SEPARATOR").starts_with("en/")) << "as people find it";
    std::set<std::string> codes;
    for (const Language& language : languages) {
        // A disabled language has "-" before its code in the list, so the search for its line
        // needs it too.
        const std::string line =
            Format("languages.txt:{0}: ", LineOf(list, (language.Disabled ? "-" : "") + language.Code));
        if (!codes.insert(language.Code).second)
            ExpectSound("texts", {Format("{0}\"{1}\" is there twice", line, language.Code)});
        // Neither this nor a doubled code ends the round; the texts of the language are still
        // checked.
        if (language.Culture.size() != 2 || language.Name.empty())
            ExpectSound("texts", {line + "a line is like \"de de Deutsch\""});
        const TextTable table = ReadTexts(language.Code);
        if (table.Texts.empty()) {
            ExpectSound("texts",
                        {Format("{0}there are no texts in the folder \"{1}\"", line, language.Code)});
            // Going on would report each text of the original as missing.
            continue;
        }
        std::vector<std::string> problems = table.Complaints;
        for (const std::string& problem : Unfilled(table))
            problems.push_back(problem);
        // Compares the number of pieces at the opening and the closing sign: "a [b" gives two at
        // "[" and one at "]". The order of the signs isn't looked at.
        for (const auto& [term, text] : table.Texts)
            for (const char* pair : {"[]", "{}"})
                if (Split(text, pair[0]).size() != Split(text, pair[1]).size())
                    problems.push_back(table.Places.at(term) + ": half of a " + pair + " is missing in " +
                                       term);
        ExpectSound("texts", problems);
        // A disabled language may still lack texts, but what it has is held to the checks above.
        if (!language.Disabled)
            ExpectSound("texts", Differences(original, table, language.Code));
    }
}
