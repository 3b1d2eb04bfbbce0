#pragma once

#include "platform/Ref.h"

#include <cstring>
#include <functional>
#include <memory>
#include <string>
#include <utility>
#include <vector>

namespace ORVO {

// Logs the exception that has just been caught, as an error of the place named.
void ReportError(const std::string& where);

// Runs a piece of the game and logs what it throws, so that the rest goes on. Says whether it ended well.
template<class Call> bool Guarded(const char* what, Call&& call) {
    try {
        call();
        return true;
    } catch (...) {
        ReportError(what);
        return false;
    }
}

// Calls `answer` in a later frame, before its input and updates, unless the owner has gone by then.
// Everything that comes from outside reaches the game this way. Can be called from any thread; the
// answers come in the order of the calls.
void Post(Ref<const Tracked> owner, std::function<void()> answer);

// Something that others may want to hear of. Each handler has an owner and is dropped with it.
// Handlers can be added and removed while the signal is being raised: a removed one is no longer
// called, a new one from the next time on. A handler that throws is logged, and the next is called.
template<class... Values> class Signal {
public:
    Signal() = default;
    // A copy has the handlers of this moment: what is added or removed later concerns only one of both.
    Signal(const Signal& other) {
        for (const auto& handler : *other.handlers)
            if (!handler->Removed && handler->Owner)
                handlers->push_back(std::make_shared<Handler>(*handler));
    }
    Signal& operator=(const Signal& other) {
        handlers = Signal(other).handlers;
        return *this;
    }

    // A method of the owner; adding the same one twice keeps one.
    template<class Owner, class Base> void Add(Owner& owner, void (Base::*method)(Values...)) {
        Method key;
        std::memcpy(key.Bytes, &method, sizeof method);
        for (const auto& handler : *handlers)
            if (!handler->Removed && handler->Owner == &owner && handler->Key == key)
                return;
        Append(
            owner, [target = &owner, method](Values... values) { (target->*method)(values...); }, key);
    }
    void Add(Tracked& owner, std::function<void(Values...)> call) { Append(owner, std::move(call), {}); }

    // Takes out every handler of this owner.
    void Remove(const Tracked& owner) {
        for (const auto& handler : *handlers)
            if (handler->Owner == &owner)
                handler->Removed = true;
        Tidy();
    }
    void Clear() {
        for (const auto& handler : *handlers)
            handler->Removed = true;
        Tidy();
    }
    bool Empty() const {
        for (const auto& handler : *handlers)
            if (!handler->Removed && handler->Owner)
                return false;
        return true;
    }

    void Raise(Values... values) const {
        std::shared_ptr<const List> list = handlers;
        for (const auto& handler : *list)
            if (!handler->Removed && handler->Owner)
                Guarded("signal", [&] { handler->Call(values...); });
    }

    void operator()(Values... values) const { Raise(values...); }

private:
    struct Method {
        unsigned char Bytes[2 * sizeof(void*)] = {};
        bool operator==(const Method&) const = default;
    };
    struct Handler {
        Ref<const Tracked> Owner;
        std::function<void(Values...)> Call;
        Method Key;
        bool Removed = false;
    };
    using List = std::vector<std::shared_ptr<Handler>>;

    void Append(Tracked& owner, std::function<void(Values...)> call, Method key) {
        Tidy();
        handlers->push_back(std::make_shared<Handler>(Handler{&owner, std::move(call), key}));
    }
    void Tidy() {
        auto kept = std::make_shared<List>();
        for (const auto& handler : *handlers)
            if (!handler->Removed && handler->Owner)
                kept->push_back(handler);
        handlers = kept; // whoever is just raising the signal keeps the old list
    }

    std::shared_ptr<List> handlers = std::make_shared<List>();
};

}
