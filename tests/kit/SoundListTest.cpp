/*
 * Holds the hand-written list of sounds against the sounds and clips that can be loaded. The test
 * walks through effects.txt, looks up a sound by the first word of its line, and compares that
 * sound's clips with the line and with the .list files that Is reads. Failure messages inside the
 * loop start with the file and line number, so they lead straight to the line concerned.
 */
#include "base/Text.h"
#include "kit/audio/AudioAsset.h"
#include "platform/Files.h"

#include <gtest/gtest.h>

using namespace ORVO;

// What the build says of a clip: whether it "loops", and has a "melody".
static bool Is(const std::string& what, const AudioClip& clip) {
    // The part of the name before the first slash picks the list: "door/open-1" is looked up in
    // sounds/door.list. The space after the name keeps "door/open-1" from matching "door/open-10".
    for (const std::string& line :
         Split(Assets::Read(Format("sounds/{0}.list", clip.Name.substr(0, clip.Name.find('/')))), '\n'))
        if (line.starts_with(clip.Name + " "))
            return line.find(" " + what) != std::string::npos;
    return false;
}

// What people write into assets/sounds/effects.txt.
TEST(SoundList, EachLineFitsItsSounds) {
    int number = 0, found = 0;
    for (const std::string& line : Split(Assets::Read("sounds/effects.txt"), '\n')) {
        ++number;
        if (line.empty() || line[0] == '#')
            continue;
        const std::string place = Format("assets/sounds/effects.txt:{0}: ", number);
        const AudioAsset* sound = AudioAsset::Get(line.substr(0, line.find(' ')));
        ASSERT_TRUE(sound && !sound->AudioClips.empty()) << place << "there is no such sound";
        if (std::size_t clips = line.find("clips="); clips != std::string::npos)
            for (std::string name : Split(line.substr(clips + 6, line.find(' ', clips) - clips - 6), ',')) {
                // Only the last clip of a range is looked up: "open-1..4" keeps "open-" and what
                // follows the dots, which gives "open-4".
                if (std::size_t dots = name.find(".."); dots != std::string::npos)
                    name = name.substr(0, name.rfind('-', dots) + 1) + name.substr(dots + 2);
                EXPECT_TRUE(AudioClips::Find(name)) << place << "there is no " << name;
            }
        EXPECT_TRUE(sound->AudioClips.size() == 1 || sound->PlayMode != AudioAssetPlayMode::Single)
            << place << "only the first of its clips is ever heard";
        for (const AudioClip* clip : sound->AudioClips) {
            EXPECT_TRUE(Assets::Exists("sounds/" + clip->Name + ".ogg")) << place << clip->Name;
            EXPECT_FALSE(sound->Pitch.Random && Is("melody", *clip))
                << place << clip->Name << " has a melody: a pitch by chance puts it out of tune";
            EXPECT_EQ(sound->LoopMode == AudioAssetLoopMode::Loop, Is("loops", *clip))
                << place << "what plays for ever is written with \"loop\", and only that";
            ++found;
        }
    }
    // Without this, an empty list would pass.
    EXPECT_GT(found, 50);
}
