/*
 * Takes web addresses apart with curl's URL parser and keeps the cookies that servers set. Keep
 * reads them out of an answer and replaces or drops what the jar held under the same host, path
 * and name; For joins those that fit a new request into one header value. Both go through
 * WebAddress, which puts hosts in lower case so that they can be compared directly. Nothing here
 * locks, so a jar used from several threads needs a lock around it, as in Http.cpp.
 */
#include "platform/http/Cookies.h"

#include "base/Clock.h"
#include "base/Text.h"

#include <algorithm>
#include <curl/curl.h>
#include <memory>

namespace ORVO {

namespace {

using Url = std::unique_ptr<CURLU, void (*)(CURLU*)>;

std::string Part(const Url& url, CURLUPart part, unsigned options = 0) {
    char* text = nullptr;
    if (curl_url_get(url.get(), part, &text, options) != CURLUE_OK)
        return "";
    // The text is a copy made by curl and has to go back through curl_free, even if building the
    // string throws.
    std::unique_ptr<char, void (*)(void*)> owned(text, curl_free);
    return text;
}

// "/shop" holds "/shop" and "/shop/cart" but not "/shopping", where a "p" follows instead of a
// slash. The sizes are compared first, so the character after the folder is read only when there
// is one.
bool IsBelow(const std::string& path, const std::string& folder) {
    return path.starts_with(folder) &&
           (path.size() == folder.size() || folder.ends_with('/') || path[folder.size()] == '/');
}

}

WebAddress::WebAddress(const std::string& address) {
    Url url(curl_url(), curl_url_cleanup);
    if (curl_url_set(url.get(), CURLUPART_URL, address.c_str(), 0) != CURLUE_OK)
        return;
    std::string scheme = LowerCase(Part(url, CURLUPART_SCHEME));
    if (scheme != "http" && scheme != "https")
        return;
    Scheme = scheme;
    Host = LowerCase(Part(url, CURLUPART_HOST));
    Port = Part(url, CURLUPART_PORT, CURLU_DEFAULT_PORT);
    Path = Part(url, CURLUPART_PATH);
}

std::string Resolve(const std::string& from, const std::string& to) {
    Url url(curl_url(), curl_url_cleanup);
    if (curl_url_set(url.get(), CURLUPART_URL, from.c_str(), 0) != CURLUE_OK ||
        curl_url_set(url.get(), CURLUPART_URL, to.c_str(), 0) != CURLUE_OK)
        return "";
    return Part(url, CURLUPART_URL);
}

void CookieJar::Keep(const std::string& address, const HttpResponse& response) {
    WebAddress from(address);
    for (const HttpHeader& header : response.Headers) {
        if (!SameWithoutCase(header.Name, "Set-Cookie"))
            continue;
        std::vector<std::string> parts = Split(header.Value, ';');
        std::size_t equals = parts[0].find('=');
        if (equals == std::string::npos)
            continue;
        Cookie cookie;
        cookie.Host = from.Host;
        cookie.Name = Trim(parts[0].substr(0, equals));
        cookie.Value = Trim(parts[0].substr(equals + 1));
        // Without a path of its own, a cookie set at "/shop/cart" belongs to "/shop". For "/cart"
        // the last slash is at 0, and the minimum of 1 keeps "/".
        cookie.Path = from.Path.substr(0, std::max<std::size_t>(from.Path.rfind('/'), 1));
        // One second ahead, so that a cookie with neither age nor date passes the test at the end.
        // With "max-age=0" it becomes now and fails it.
        std::int64_t now = Clock::Utc() / 1000, until = now + 1;
        bool hasAge = false; // which counts more than a date
        for (std::size_t i = 1; i < parts.size(); ++i) {
            std::string name = LowerCase(Trim(parts[i].substr(0, parts[i].find('='))));
            std::string value =
                parts[i].find('=') == std::string::npos ? "" : Trim(parts[i].substr(parts[i].find('=') + 1));
            if (name == "path" && value.starts_with('/'))
                cookie.Path = value;
            else if (name == "secure")
                cookie.Secure = true;
            else if (name == "max-age")
                until = now + std::int64_t(std::clamp(ParseReal(value), -1.0, 1e9)), hasAge = true;
            else if (name == "expires" && !hasAge && curl_getdate(value.c_str(), nullptr) != -1)
                until = curl_getdate(value.c_str(), nullptr);
        }
        // The old one goes even when the new one has run out already: that is how a server deletes
        // a cookie.
        std::erase_if(cookies, [&](const Cookie& old) {
            return old.Host == cookie.Host && old.Path == cookie.Path && old.Name == cookie.Name;
        });
        if (until > now)
            cookies.push_back(cookie);
    }
}

std::string CookieJar::For(const std::string& address) const {
    WebAddress to(address);
    std::string header;
    for (const Cookie& cookie : cookies)
        if (cookie.Host == to.Host && IsBelow(to.Path, cookie.Path) &&
            (!cookie.Secure || to.Scheme == "https"))
            header += (header.empty() ? "" : "; ") + cookie.Name + "=" + cookie.Value;
    return header;
}

}
