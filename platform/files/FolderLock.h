#pragma once

namespace ORVO {

// One game on one data folder: two would book their wins on top of each other's. The system itself lets go
// of the folder when a game ends, however it does.
namespace FolderLock {

bool Take(); // false while another game has the folder
void Release();

// Whoever comes second asks for the window of the first, and waits a moment for it.
bool CallHolder();
// The first one looks now and then whether it has been asked, and answers when its window has come.
bool IsCalled();
void AnswerCall();

}

}
