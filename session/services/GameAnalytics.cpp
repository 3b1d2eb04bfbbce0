/*
 * Spreads one event over several services, each with its own form of the parameters. The short
 * event gets the first ten, the attribution service all of them as text, and the full event the
 * first 25, typed. The backend's copy goes through the queue of reports, except in
 * SendBackendEvent, which calls it directly.
 */
#include "session/services/GameAnalytics.h"

#include "platform/services/Analytics.h"
#include "platform/services/Attribution.h"
#include "platform/services/GameBackend.h"
#include "platform/services/Store.h"
#include "player/calls/AccountCalls.h"
#include "session/BackendQueue.h"
#include "session/GameRoot.h"
#include "session/services/PushService.h"

namespace ORVO::GameAnalytics {

namespace {

constexpr std::size_t MostParameters = 25, MostOfShortOnes = 10;

// Numbers stay numbers; everything else arrives as text.
Json Typed(const Json& value) {
    // A whole number must also fit an int: 5 stays a number, 3000000000 becomes text. Fractions
    // stay numbers, and true or false becomes text.
    bool isNumber = value.IsNumber() && (!value.IsInteger() || value.AsInteger() == int(value.AsInteger()));
    return isNumber ? value : value.IsBool() ? Json(ToText(value.AsBool())) : Json(value.AnyText());
}

}

void TrackCustomEvent(const std::string& eventName, Json::Object parameters, bool toBackend) {
    Json::Object few, texts, typed;
    for (Json::Member& parameter : parameters) {
        // Changed in the list itself, so the backend gets the empty text, too.
        if (parameter.Value.IsNull())
            parameter.Value = "";
        if (few.size() < MostOfShortOnes)
            few.push_back(parameter);
        Json value = Typed(parameter.Value);
        texts.push_back({parameter.Name, value.AnyText()});
        if (typed.size() < MostParameters)
            typed.push_back({parameter.Name, std::move(value)});
    }
    Analytics::Get().ShortEvent(eventName, Json(std::move(few)));
    // The list is moved away here, which is possible because the other three were copied from it
    // in the loop.
    if (toBackend)
        BackendQueue::Report(Calls::WriteEvent{eventName, std::move(parameters)});
    Attribution::Get().Event(eventName, Json(std::move(texts)).Dump());
    // Until the push service is ready this form of the event is dropped, not kept for later; the
    // others go out regardless.
    if (PushService::Ready())
        Analytics::Get().Event(eventName, Json(std::move(typed)));
}

void TrackNotificationOpened(const std::string& origin, const std::string& id) {
    TrackCustomEvent("notification_opened", {{"origin", origin}, {"id", id}}, true);
}

void TrackCheckout(const StoreProduct& product) {
    Json values = Json::Object{{"af_content_id", product.Id},
                               {"af_currency", product.Currency},
                               {"af_price", ToText(product.Price)}};
    Attribution::Get().Event("af_initiated_checkout", values.Dump());
}

void TrackPurchase(const StoreProduct& product) {
    Json values = Json::Object{{"af_content_id", product.Id},
                               {"af_currency", product.Currency},
                               {"af_revenue", ToText(product.Price)}};
    Attribution::Get().Event("af_purchase", values.Dump());
}

void SendBackendEvent(const std::string& eventName, Json::Object parameters) {
    // Without a login or an owner for the call the event is dropped silently.
    if (!GameBackend::Get().IsLoggedIn() || !GameRoot::Instance)
        return;
    Calls::WriteEvent call{eventName, std::move(parameters)};
    GameBackend::Get().Call(*GameRoot::Instance, call.Name, ToJson(call), {});
}

}
