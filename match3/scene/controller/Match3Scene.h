#pragma once

namespace ORVO {

// "Match3": the scene in which levels are played.
void RegisterMatch3Scene();

}
