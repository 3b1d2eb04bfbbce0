#pragma once

#include <memory>

namespace ORVO {

// The way to a service outside the game. Each service is an interface; here stands, unless something
// else was put in its place, a stand-in of our own that keeps the game whole without it.
//
//     Store::Get().Buy("orvo.seasonpass");
template<class Service> class Door {
public:
    virtual ~Door() = default;

    static Service& Get() {
        if (!Current())
            Current() = Service::MakeStandIn();
        return *Current();
    }
    // For tests, and for `main.cpp`. None brings the stand-in back, fresh.
    static void Use(std::unique_ptr<Service> service) { Current() = std::move(service); }

private:
    static std::unique_ptr<Service>& Current() {
        static std::unique_ptr<Service> current;
        return current;
    }
};

}
