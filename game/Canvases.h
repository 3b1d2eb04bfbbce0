#pragma once

namespace ORVO {

// The sheets of interface that outlive scenes: the currency bar, the shop, tutorials and errors, the events,
// and the loading doors.
void RegisterPersistentCanvases();

}
