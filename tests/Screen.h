#pragma once

#include <string>

namespace ORVO {

// Looks at the screen as a player would: each text has room, and what can be seen and pressed is what the
// test's kept text says, `screens/TEST.txt` beside its source. Where pictures are taken, it takes one, too.
//
//     == no lives left, 2 s                            since the last moment
//     heard: ui/close ui/open                          and on the way here
//     LivesDialog                                      a dialog or bar that has come or changed
//      4: 15 DIALOGS/LIVES/TITLE  26 [ui/button-close] its row on the screen: 18 of them, and 32 columns
//     12: 15 (icon/coin '500')                         [] can be pressed, () can't now
//     dark: all but LivesDialog, 4x4 at 12: 21         and a hole that a lesson leaves. Then: "gone: Toast"
//
// Left out are backgrounds, and in a scene how often and where a picture stands. Of what stands around all
// screens, as bars do, only changes are told. `SCREENS=new` in the environment writes the texts anew: look at
// their difference before you commit it.
void ShowScreen(const std::string& moment);

// The test is about something that stands around: "BottomBar", "StartLevelUI", or the "doors" passed.
void TellOf(const std::string& surroundings = "all");

// Looks only whether each text has room, and no button lies over another.
void ExpectRoom(const std::string& moment);

// Each dialog of this scene has been shown by some test: its name stands in one of the `screens/`.
void ExpectDialogsShown();

// What has just been played isn't played again: this makes each sound a new one, as at a test's start.
void ForgetSounds();

}
