#pragma once

#include "platform/services/Door.h"

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

namespace ORVO {

struct Notification {
    int Id = 0;
    std::int64_t Time = 0; // ms since 1970
    std::string Title, Text, SmallIcon, LargeIcon, Data;
};

// Local notifications. The stand-in keeps a list and shows due ones while the window is minimised.
class Notifications : public Door<Notifications> {
public:
    virtual void MakeChannel(const std::string& id, const std::string& name,
                             const std::string& description) = 0;
    virtual int Send(const std::string& channel, const Notification& notification) = 0;
    virtual void CancelShown() = 0;
    virtual void CancelScheduled() = 0;
    virtual const std::vector<Notification>& Scheduled() const = 0;
    virtual std::optional<Notification> OpenedWith() const = 0;
    static std::unique_ptr<Notifications> MakeStandIn();
};

}
