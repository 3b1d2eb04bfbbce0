#pragma once

#include "base/Json.h"

namespace ORVO {

struct StoreProduct;

// Tells those who count what players do. One call reaches all of them.
namespace GameAnalytics {

// `toBackend`: the backend keeps it, too. It waits in the line of the player's reports, as does what follows.
void TrackCustomEvent(const std::string& eventName, Json::Object parameters, bool toBackend);
inline void TrackCustomEvent(const std::string& eventName, bool toBackend) {
    TrackCustomEvent(eventName, {}, toBackend);
}
void TrackNotificationOpened(const std::string& origin, const std::string& id);
void TrackCheckout(const StoreProduct& product);
void TrackPurchase(const StoreProduct& product);

// To the backend only, past the line of reports, and nobody asks what became of it.
void SendBackendEvent(const std::string& eventName, Json::Object parameters);

}

}
