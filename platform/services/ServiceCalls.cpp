#include "platform/services/ServiceCalls.h"

#include "platform/Engine.h"

namespace ORVO::ServiceCalls {

static std::deque<Entry> entries;

// Here this id is all that it takes to log in as its owner, and people pass their logs on.
static Json WithoutLogin(Json details) {
    if (details.IsObject() && details.Find("facebook_id"))
        details["facebook_id"] = "...";
    return details;
}

void Note(const std::string& call, Json details) {
    Log::Write(details.IsNull() ? call : call + " " + WithoutLogin(details).Dump());
    entries.push_back({call, std::move(details)});
    if (entries.size() > 1000)
        entries.pop_front();
}

const std::deque<Entry>& All() { return entries; }

std::vector<Json> Of(std::string_view call) {
    std::vector<Json> found;
    for (const Entry& entry : entries)
        if (entry.Call == call)
            found.push_back(entry.Details);
    return found;
}

void Forget() { entries.clear(); }

}
