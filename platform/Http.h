#pragma once

#include "base/Exchange.h"
#include "platform/Ref.h"

#include <functional>
#include <string>
#include <string_view>
#include <vector>

namespace ORVO {

// Requests to web addresses. Answers come in a later frame, in the order in which they are complete.
// Cookies last as long as the program. TLS is checked. Texts and logs never hold query or body. A redirect
// carries nothing to another server, and an answer has a limit.
namespace Http {

struct Answer {
    bool Failed = false; // no connection, or a status of 400 and above
    std::string ErrorText;
    int Status = 0;
    std::vector<HttpHeader> Headers;
    std::string Body;
    std::string FinalAddress; // after redirects
};
using Callback = std::function<void(const Answer&)>;

struct Upload {
    std::string Field, FileName, ContentType, Bytes;
};

void Get(Ref<const Tracked> owner, const std::string& address, Callback answer);
void PostJson(Ref<const Tracked> owner, const std::string& address, std::string json, Callback answer);
void PostForm(Ref<const Tracked> owner, const std::string& address,
              const std::vector<std::pair<std::string, std::string>>& fields, Callback answer);
void PostFile(Ref<const Tracked> owner, const std::string& address, const Upload& file, Callback answer);
void Put(Ref<const Tracked> owner, const std::string& address, std::string body,
         const std::vector<HttpHeader>& headers, Callback answer);

void ClearCookies();
std::string EncodeSegment(std::string_view text); // of a path
std::string EncodeValue(std::string_view text);   // of a query

// Requests to that host are answered inside the process; nothing listens on a port.
void Serve(const std::string& host, HttpHandler handler);

// As if the machine had no connection, for the game backend too: for tests and the developers' menu.
void SetOffline(bool offline);
bool IsOffline();

}

}
