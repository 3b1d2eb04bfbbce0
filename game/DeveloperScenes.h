#pragma once

namespace ORVO {

// The developers' scenes: "TestScene-Rewards", "Benchmark" and "TestScene-Skins".
void RegisterDeveloperScenes();

}
