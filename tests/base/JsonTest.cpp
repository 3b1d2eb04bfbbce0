/*
 * Checks how records are read from JSON and written back, which errors come of it, and how much of
 * a damaged record can be kept. Goal and Level name their fields once, in a template that serves
 * both directions. They cover enums, optionals, lists, ordered maps and owned pointers, and the
 * tests compare exact texts, since field order and the wording of errors are part of what is
 * promised.
 */
#include "base/Salvage.h"

#include <gtest/gtest.h>

#include <cmath>

using namespace ORVO;

namespace {

enum class Colour { Red, Blue };

struct Goal {
    Colour Kind = Colour::Red;
    // Not zero, so that a field left alone can be told from one that was read.
    int Needed = 7;
    std::optional<float> Weight;
    template<class Archive> void Fields(Archive& a) { a("Kind", Kind)("Needed", Needed)("Weight", Weight); }
};

struct Level {
    std::string Name;
    std::vector<Goal> Goals;
    OrderedMap<std::string, int> Chances;
    std::unique_ptr<Goal> Extra;
    template<class Archive> void Fields(Archive& a) {
        a("Name", Name)("Goals", Goals)("Chances", Chances)("Extra", Extra);
    }
};

}

TEST(Json, RecordsSurviveTheWayThere) {
    // Dump has to give back this very text: "b" stays in front of "a", the float 0.1 doesn't grow
    // digits, and the absent Weight in Extra isn't written as null.
    const char* text = R"({"Name":"Sunny \"hill\"\n","Goals":[{"Kind":1,"Needed":3,"Weight":0.1}],)"
                       R"("Chances":{"b":2,"a":1},"Extra":{"Kind":0,"Needed":7}})";
    Level level;
    FromJson(Json::ParseOrThrow(text), level);
    EXPECT_EQ(level.Goals[0].Kind, Colour::Blue);
    EXPECT_EQ(level.Chances.begin()->first, "b");
    EXPECT_EQ(ToJson(level).Dump(), text);
    EXPECT_EQ(ToJson(level), Json::ParseOrThrow(text));
    EXPECT_NE(Json::ParseOrThrow(R"({"a":1})"), Json::ParseOrThrow(R"({"b":1})"));
    EXPECT_NE(Json::ParseOrThrow(R"({"a":1})"), Json::ParseOrThrow(R"({"a":2})"));
    Json list;
    list.Add(Json(1));
    list.Add(Json("two"));
    EXPECT_EQ(list.Dump(), R"([1,"two"])");
}

TEST(Json, UnknownAbsentAndNullLeaveTheField) {
    Goal goal;
    // Kind is null and keeps its default. Needed comes twice and the later one counts; 2.0 passes
    // as a whole number.
    FromJson(Json::ParseOrThrow(R"({"Other":[1],"Kind":null,"Needed":1,"Needed":2.0})"), goal);
    EXPECT_EQ(goal.Kind, Colour::Red);
    EXPECT_EQ(goal.Needed, 2);
    // Only the fields in the list are taken, so the 5 is passed over and Needed stays 2.
    FieldsFromJson(Json::ParseOrThrow(R"({"Kind":1,"Needed":5})"), goal, {"Kind"});
    EXPECT_EQ(goal.Kind, Colour::Blue);
    EXPECT_EQ(goal.Needed, 2);
}

TEST(Json, ErrorsNameTheWayToTheValue) {
    struct Case {
        const char* json;
        const char* error;
    };
    // 3000000000 is whole but beyond the 2147483647 of an int, which is told apart from 1.5. 1e300
    // is reported like 1.5, not as out of range.
    for (const Case& c : {
             Case{R"({"Goals":[{},{"Needed":"x"}]})", "Goals[1].Needed is a text in place of a whole number"},
             Case{R"({"Goals":[{"Needed":3000000000}]})", "Goals[0].Needed is out of range"},
             Case{R"({"Goals":[{"Needed":-3000000000}]})", "Goals[0].Needed is out of range"},
             Case{R"({"Goals":[{"Needed":1.5}]})", "Goals[0].Needed is a number in place of a whole number"},
             Case{R"({"Goals":[{"Needed":1e300}]})",
                  "Goals[0].Needed is a number in place of a whole number"},
             Case{R"({"Chances":{"a":[]}})", "Chances.a is a list in place of a whole number"},
             Case{R"({"Goals":5})", "Goals is a number in place of a list"},
             Case{R"({"Goals":[{"Weight":"1.5"}]})", "Goals[0].Weight is a text in place of a number"},
         })
        try {
            FromJson<Level>(Json::ParseOrThrow(c.json));
            ADD_FAILURE() << c.json;
        } catch (const Error& error) {
            EXPECT_STREQ(error.what(), c.error);
        }
}

TEST(Json, WhatIsWrittenCanBeReadAgain) {
    Json record;
    // Holds a byte that is no UTF-8 in the name, and half of a surrogate pair in the value. The
    // three bytes of that half become a single replacement sign.
    record["Na\xffme"] = "Anna \xed\xa0\xbd\x01\"\r";
    record["Share"] = std::nan("");
    record["Large"] = 1e19;
    std::string text = record.Dump();
    EXPECT_EQ(Json::ParseOrThrow(text).Dump(), text);
    EXPECT_EQ(Json::ParseOrThrow(text).Members()[0].Value.AsText(), "Anna \uFFFD\x01\"\r");
    EXPECT_EQ(Json::ParseOrThrow("18446744073709551615").AsReal(), 18446744073709551615.0);
}

TEST(Json, UnreadableTextIsAResult) {
    // The last one is well formed but nested 100000 deep. It has to end as a refusal with a
    // reason, not by using up the stack.
    for (std::string text : {std::string(""), std::string("{"), std::string("[1,]"), std::string("{} x"),
                             std::string(100000, '[') + std::string(100000, ']')}) {
        std::string reason;
        EXPECT_FALSE(Json::Parse(text, &reason));
        EXPECT_NE(reason, "");
    }
}

TEST(Json, WhatDoesNotFitCostsOnlyItself) {
    const Json json = Json::ParseOrThrow(
        R"({"Name":true,"Goals":[{"Kind":"x","Needed":1},3,{"Needed":2}],"Chances":{"a":1,"b.c":[]}})");
    struct Case {
        Cost Lost;
        std::vector<int> Needed;
    };
    // With Cost::Value the first goal loses its Kind and keeps the 1, and the 3 becomes a goal
    // with the default 7. With Cost::Entry both goals go and the one with 2 remains.
    for (const Case& c : {Case{Cost::Value, {1, 7, 2}}, Case{Cost::Entry, {2}}}) {
        Level level;
        // FromJson throws at the first misfit, so the record starts anew here on each run and
        // keeps nothing of one that broke off.
        std::vector<std::string> problems = ReadWhatFits(json, c.Lost, [&](const Json& part) {
            level = {.Name = "Hill"};
            FromJson(part, level);
        });
        EXPECT_EQ(problems, (std::vector<std::string>{"Name is true or false in place of a text",
                                                      "Goals[0].Kind is a text in place of a whole number",
                                                      "Goals[1] is a number in place of an object",
                                                      "Chances.b.c is a list in place of a whole number"}));
        EXPECT_EQ(level.Name, "Hill");
        std::vector<int> needed;
        for (const Goal& goal : level.Goals)
            needed.push_back(goal.Needed);
        EXPECT_EQ(needed, c.Needed);
        EXPECT_EQ(level.Chances.Count(), 1);
    }
    // Here the whole is of the wrong kind, so there is no part to leave out and the error comes
    // through.
    EXPECT_THROW(ReadWhatFits(Json(3), Cost::Value, [](const Json& part) { part.Members(); }), Error);
}

TEST(Json, IsWrittenForPeopleToo) {
    // A list of plain values stays on one line, while one that holds lists or objects gets a line
    // for each entry.
    const char* const text = R"({
  "Name": "a\tb\\",
  "Time": 1766620800123,
  "Half": 0.5,
  "Places": [1, 2, -3],
  "Rows": [
    [1],
    {},
    3
  ],
  "None": null
})";
    EXPECT_EQ(Json::ParseOrThrow(text).Dump(true), text);
}

TEST(Json, WhatCantBeReadIsSaidWithItsPlace) {
    try {
        Json::ParseOrThrow("{\n \"Coins\": oops}");
        ADD_FAILURE();
    } catch (const Error& error) {
        EXPECT_TRUE(std::string(error.what()).starts_with("Unreadable JSON: parse error at line 2"))
            << error.what();
    }
    EXPECT_THROW(Json(3).AsBool(), Error);
    try {
        Json::ParseOrThrow("{}").At("Coins");
        ADD_FAILURE();
    } catch (const Error& error) {
        EXPECT_STREQ(error.what(), "\"Coins\" is missing");
    }
}
