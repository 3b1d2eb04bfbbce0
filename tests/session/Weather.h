/*
 * Passes calls on to a LocalBackend and, now and then, first orders a fault for them. A spell of
 * trouble begins by chance, keeps one fault for several calls and then ends. Calls, deliveries and
 * direct requests share the same spell, and the random numbers come from the test's generator, so
 * its seed repeats the weather too.
 */
#pragma once

#include "tests/backend/BackendFixture.h"

#include "base/Choice.h"
#include "base/Random.h"

#include <cstdio>
#include <cstdlib>

namespace ORVO {

// Of a storm: a few, or what STORM_SEEDS names, like 1-500.
inline std::vector<int> StormSeeds(int last) {
    int first = 1;
    // "4-9" gives the seeds 4 to 9. "4" alone moves only the start, so that with a last of 6 it
    // gives 4, 5 and 6.
    if (const char* wanted = std::getenv("STORM_SEEDS"))
        std::sscanf(wanted, "%d-%d", &first, &last);
    std::vector<int> seeds;
    for (int seed = first; seed <= last; ++seed)
        seeds.push_back(seed);
    return seeds;
}

// Stands before the backend and orders trouble from it, some calls in a row.
class Weather : public GameService {
public:
    Weather(LocalBackend& backend, SharedRandom& random) : backend(backend), random(random) {}
    int Storms = 0; // of a hundred calls

    CallReply Call(const std::string& endpoint, const Json& arguments, const std::string& ticket) override {
        std::string function = FunctionIn(arguments).FunctionName;
        // Ordered before the call is passed on, so that the fault meets this call and not the
        // next. Functions share one endpoint and are therefore named by themselves.
        OrderTrouble(function.empty() ? endpoint : function);
        return backend.Call(endpoint, arguments, ticket);
    }
    void Deliver(const Purchase& purchase) override {
        OrderTrouble(LocalBackend::Delivery);
        backend.Deliver(purchase);
        if (random.Draw(0, 3) == 0) // the store tells again, as when an answer got lost
            backend.Deliver(purchase);
    }
    HttpHandler DirectFunctions() {
        // The handler keeps a pointer to this object, which has to live as long as it is served.
        return [this, handler = backend.DirectFunctions()](const HttpRequest& request) {
            OrderTrouble(Calls::Login::Name);
            return handler(request);
        };
    }

private:
    void OrderTrouble(const std::string& name) {
        static const std::vector<Fault> faults = {
            {.Code = 1123},
            {.Code = 1110},
            {.Code = 1473},
            {.Code = 1074},
            {.Code = 1400},
            {.ExecutionError = "InternalServerError"},
            {.ExecutionError = "SomethingElse"},
            {.Delay = 3},
            {.Delay = 20},
            {.Lost = true},
            {.Delay = 1, .Lost = true},
        };
        // No new draw is made while a spell lasts. If 3 is drawn, this call and the next two get
        // the same fault, whatever their names. Setting Storms to 0 stops even a spell that has
        // begun.
        if (lasts == 0 && random.Draw(0, 100) < Storms) {
            lasts = random.Draw(1, 9);
            fault = DrawFrom(random, faults);
        }
        if (lasts > 0 && Storms > 0) {
            --lasts;
            backend.FailNext(name, fault);
        }
    }

    LocalBackend& backend;
    SharedRandom& random;
    Fault fault;
    int lasts = 0;
};

}
