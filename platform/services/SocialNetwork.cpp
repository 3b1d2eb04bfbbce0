/*
 * Plays the part of a social network on this machine, with one made-up user whose id and login
 * state are kept in a small file. LogIn comes to whatever Choose set last, and only a success
 * changes the state and the file. Answers go out through Post with the caller's owner, not
 * straight from the call. Apple's sign-in is here too, and answers each request with an error.
 */
#include "platform/services/SocialNetwork.h"

#include "base/Exchange.h"
#include "base/Text.h"
#include "platform/Files.h"
#include "platform/Signal.h"
#include "platform/services/GameBackend.h"
#include "platform/services/ServiceCalls.h"
#include "platform/services/TestNotice.h"

#include <random>

namespace ORVO {

namespace {

constexpr const char* LoginFile = "social-login"; // the user's id, and "in" while the login holds

class LocalSocialNetwork final : public SocialNetwork {
public:
    LocalSocialNetwork() {
        // "123456789 in" means logged in, "123456789" alone means known but logged out. Taking
        // parts[0] relies on Split giving one part even for an empty line.
        std::vector<std::string> parts = Split(Trim(Files::FirstLine(LoginFile)), ' ');
        userId = parts[0];
        loggedIn = parts.size() > 1;
    }

    bool IsInitialised() const override { return initialised; }
    void Initialise(Ref<const Tracked> owner, std::function<void()> done) override {
        initialised = true;
        Post(owner, std::move(done));
    }

    void LogIn(Ref<const Tracked> owner, const std::vector<std::string>& permissions,
               std::function<void(Outcome, const std::string&)> answer) override {
        ServiceCalls::Note("SocialNetwork.LogIn", Join(permissions, ","));
        // The outcome is copied now, so a Choose made while the notice is open doesn't change this
        // login.
        auto finish = [this, owner, answer = std::move(answer), outcome = next] {
            if (outcome == Outcome::Success) {
                loggedIn = true;
                Keep();
                // Set before the answer is posted, so that a link asked for in the answer already
                // meets the refusal.
                if (nextLinkError)
                    GameBackend::FailNext(Endpoint::LinkSocial, {.Code = nextLinkError});
            }
            Post(owner, [answer, outcome] {
                answer(outcome, outcome == Outcome::Failed ? "The login failed" : "");
            });
        };
        // Only the first successful login shows the notice; a known id, a cancelled or a failed
        // login is finished at once.
        if (next != Outcome::Success || !userId.empty())
            return finish();
        // Who is in it is said once, where its login would open; the game goes on afterwards.
        userId = ToText(int(std::random_device()() % 900000000 + 100000000));
        // The new id has nine digits, from 100000000 to 999999999. It is written to the file only
        // when the notice has been answered and finish calls Keep.
        Tell("STAND_IN/NETWORK", finish);
    }
    void LogOut() override {
        ServiceCalls::Note("SocialNetwork.LogOut");
        // The id stays, in memory and in the file, so the next login is the same user again.
        loggedIn = false;
        Keep();
    }
    bool IsLoggedIn() const override { return loggedIn; }
    // Our own backend takes the user's id for the token: no other service could vouch for one.
    Token CurrentToken() const override { return loggedIn ? Token{userId, userId} : Token(); }

    void RequestFriends(Ref<const Tracked> owner, const std::string& title, const std::string&,
                        std::function<void(bool, const std::vector<std::string>&)> answer) override {
        ServiceCalls::Note("SocialNetwork.RequestFriends", title);
        Tell("STAND_IN/NETWORK_FRIENDS", {});
        // The answer doesn't wait until the notice has been read; true stands for cancelled.
        Post(owner, [answer = std::move(answer)] { answer(true, {}); }); // nobody was invited
    }
    void Picture(Ref<const Tracked> owner, const std::string& id,
                 std::function<void(const std::string&)> answer) override {
        // The user's own picture is stored as "player", whatever the id is. A picture that doesn't
        // exist is answered with an empty text.
        std::string path = Format("content/friends/{0}.png", id == userId ? "player" : id);
        Post(owner, [answer = std::move(answer), png = Assets::Exists(path) ? Assets::Read(path) : ""] {
            answer(png);
        });
    }
    void LogActivation() override { ServiceCalls::Note("SocialNetwork.LogActivation"); }
    void SetAdvertiserTracking(bool on) override {
        ServiceCalls::Note("SocialNetwork.SetAdvertiserTracking", on);
    }
    void Choose(Outcome login, int linkError) override {
        // Both stay in force for later logins too, until the next Choose.
        next = login;
        nextLinkError = linkError;
    }

private:
    static void Tell(const char* text, std::function<void()> read) {
        TestNotice notice{text, {"STAND_IN/FINE"}, {}};
        notice.Mark = "STAND_IN/NETWORK_MARK";
        TestNotice::Show(notice, [read = std::move(read)](int) {
            if (read)
                read();
        });
    }
    void Keep() { Files::Write(LoginFile, userId + (loggedIn ? " in\n" : "\n")); }

    std::string userId;
    bool initialised = false, loggedIn = false;
    Outcome next = Outcome::Success;
    int nextLinkError = 0;
};

class NoAppleSignIn final : public AppleSignIn {
    bool IsSupported() const override { return false; }
    void SignIn(Ref<const Tracked> owner, std::function<void(const Result&)> answer) override {
        Result result;
        result.ErrorCode = 1000;
        result.ErrorText = "Not supported on this machine";
        Post(owner, [answer = std::move(answer), result] { answer(result); });
    }
};

}

std::unique_ptr<SocialNetwork> SocialNetwork::MakeStandIn() { return std::make_unique<LocalSocialNetwork>(); }
std::unique_ptr<AppleSignIn> AppleSignIn::MakeStandIn() { return std::make_unique<NoAppleSignIn>(); }

}
