#pragma once

#include "platform/Ref.h"
#include "platform/services/Door.h"

#include <functional>
#include <string>
#include <vector>

namespace ORVO {

// The social network that players can connect. The stand-in keeps its login over restarts; a switch
// chooses what the next login and link come to.
class SocialNetwork : public Door<SocialNetwork> {
public:
    enum class Outcome { Success, Cancelled, Failed };
    struct Token {
        std::string Text, UserId;
    };
    virtual bool IsInitialised() const = 0;
    virtual void Initialise(Ref<const Tracked> owner, std::function<void()> done) = 0;
    virtual void LogIn(Ref<const Tracked> owner, const std::vector<std::string>& permissions,
                       std::function<void(Outcome, const std::string& error)> answer) = 0;
    virtual void LogOut() = 0;
    virtual bool IsLoggedIn() const = 0;
    virtual Token CurrentToken() const = 0;
    virtual void
    RequestFriends(Ref<const Tracked> owner, const std::string& title, const std::string& message,
                   std::function<void(bool cancelled, const std::vector<std::string>& to)> answer) = 0;
    virtual void Picture(Ref<const Tracked> owner, const std::string& userId,
                         std::function<void(const std::string& png)> answer) = 0;
    virtual void LogActivation() = 0;
    virtual void SetAdvertiserTracking(bool on) = 0;
    // What the stand-in does next; `linkError` is the backend's refusal (1011, 1012, 1013, 1143), 0 none.
    virtual void Choose(Outcome login, int linkError) = 0;
    static std::unique_ptr<SocialNetwork> MakeStandIn();
};

// Not supported on this machine: a test double drives the code.
class AppleSignIn : public Door<AppleSignIn> {
public:
    struct Result {
        std::string UserId, Token;
        int ErrorCode = 0;
        std::string ErrorText;
    };
    virtual bool IsSupported() const = 0;
    virtual void SignIn(Ref<const Tracked> owner, std::function<void(const Result&)> answer) = 0;
    static std::unique_ptr<AppleSignIn> MakeStandIn();
};

}
