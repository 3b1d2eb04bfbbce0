#pragma once

#include "base/Json.h"

namespace ORVO {

struct StoreProduct;

// Tells those who count what players do. One call reaches all of them.
namespace GameAnalytics {

// `toPlayFab`: the backend keeps it with the player, too.
void TrackCustomEvent(const std::string& eventName, Json::Object parameters, bool toPlayFab);
inline void TrackCustomEvent(const std::string& eventName, bool toPlayFab) {
    TrackCustomEvent(eventName, {}, toPlayFab);
}
void TrackNotificationOpened(const std::string& origin, const std::string& id);
void TrackCheckoutAppsflyer(const StoreProduct& product);
void TrackPurchaseAppsflyer(const StoreProduct& product);

// To the backend only, past the line of reports, and nobody asks what became of it.
void SendPlayfabEventWithoutCallbacks(const std::string& eventName, Json::Object parameters);

}

}
