#pragma once

namespace ORVO {

// Push messages, and settings that are kept outside the game.
namespace PushService {

void Initialize();
void SyncData(); // at once, or as soon as the service is ready
void Close();

bool Ready();
// What the service expects of this player.
bool PredictionPayer();
bool PredictionChurn();

}

}
