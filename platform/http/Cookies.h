#pragma once

#include "base/Exchange.h"

#include <string>
#include <vector>

namespace ORVO {

// What servers asked to be told again with the next request. A cookie goes back to the very host that
// set it, below its path, and to no other.
class CookieJar {
public:
    void Keep(const std::string& address, const HttpResponse& response);
    std::string For(const std::string& address) const; // the value of the header, "" for none
    void Clear() { cookies.clear(); }

private:
    struct Cookie {
        std::string Host, Path, Name, Value;
        bool Secure = false;
    };
    std::vector<Cookie> cookies;
};

// A web address in its parts; all are empty when it can't be read, or is neither http nor https.
struct WebAddress {
    std::string Scheme, Host, Port, Path;
    explicit WebAddress(const std::string& address);
    bool HasServerOf(const WebAddress& other) const {
        return Scheme == other.Scheme && Host == other.Host && Port == other.Port;
    }
};
// Where a redirect leads: the new address may be relative to the one it came from. "" when unreadable.
std::string Resolve(const std::string& from, const std::string& to);

}
