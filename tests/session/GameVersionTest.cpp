#include "session/GameVersion.h"

#include <gtest/gtest.h>

using namespace ORVO;

TEST(GameVersion, IsComparedNumberByNumber) {
    struct Case {
        const char *Own, *Least;
        bool MayPlay;
    };
    for (const Case& c :
         {Case{"1.10.0", "1.9.3", true}, Case{"1.9.3", "1.10.0", false}, Case{"2.0.0", "2.0.0", true},
          Case{"2.0.0", "2.0.1", false}, Case{"a build of today", "2.0.0", true}, Case{"1.0.0", "", true}})
        EXPECT_EQ(IsNewEnoughVersion(c.Own, c.Least), c.MayPlay) << c.Own << ", " << c.Least;
}
