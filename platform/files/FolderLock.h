#pragma once

namespace ORVO {

// One game on one data folder: two would book their wins on top of each other's. The system itself lets go
// of the folder when a game ends, however it does.
namespace FolderLock {

bool Take(); // false while another game has the folder
void Release();

}

}
