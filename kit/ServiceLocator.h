#pragma once

#include "platform/Ref.h"

namespace ORVO {

// What a scene offers to others under its type, for as long as it is there:
//
//     ServiceLocator::Register<LiveOpsService>(*this);
//     …
//     if (auto* events = ServiceLocator::GetService<LiveOpsService>())
namespace ServiceLocator {

template<class Service> Ref<Service>& Entry() {
    static Ref<Service> entry;
    return entry;
}

template<class Service> void Register(Service& service) { Entry<Service>() = service; }
template<class Service> void Unregister() { Entry<Service>() = nullptr; }
template<class Service> Service* GetService() { return Entry<Service>().Get(); }
template<class Service> bool HasService() { return GetService<Service>() != nullptr; }

}

}
