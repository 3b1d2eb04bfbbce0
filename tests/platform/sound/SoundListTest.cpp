/*
 * Reads the list of effects line by line and looks up each clip it names, both as a clip and as a
 * file.
 */
#include "platform/Audio.h"

#include "base/Text.h"
#include "platform/Files.h"

#include <gtest/gtest.h>

using namespace ORVO;

// What people write into assets/sounds/effects.txt names sounds that are there.
TEST(SoundList, EveryNamedClipIsThere) {
    int found = 0;
    for (const std::string& line : Split(Assets::Read("sounds/effects.txt"), '\n')) {
        if (line.empty() || line[0] == '#')
            continue;
        std::size_t clips = line.find("clips=");
        // Without "clips=" the first word is the clip itself; "hit clips=a,b loud" gives a and b.
        std::string names = clips == std::string::npos ? line : line.substr(clips + 6);
        for (const std::string& name : Split(names.substr(0, names.find(' ')), ',')) {
            const AudioClip* clip = AudioClips::Find(name);
            ASSERT_TRUE(clip) << line;
            EXPECT_GT(clip->Length, 0.02f) << name;
            EXPECT_TRUE(Assets::Exists("sounds/" + name + ".ogg")) << name;
            ++found;
        }
    }
    // An empty list would pass the loop unseen.
    EXPECT_GT(found, 50);
}
