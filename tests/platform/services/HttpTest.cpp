#include "platform/Http.h"

#include "base/Clock.h"
#include "base/Text.h"
#include "tests/platform/EngineTest.h"

using namespace ORVO;

namespace {

class HttpTest : public EngineTest {
protected:
    void SetUp() override {
        Http::ClearCookies();
        Http::Serve("levels.test", [this](const HttpRequest& request) { return Answer(request); });
    }
    void TearDown() override { Http::SetOffline(false); }

    // Reports each request, lets people in who have the right cookie, and sends the others to the login.
    HttpResponse Answer(const HttpRequest& request) {
        std::string line = request.Method + " " + request.Address.substr(request.Address.find(".test") + 5);
        for (const HttpHeader& header : request.Headers)
            line += " [" + header.Name + ": " + header.Value + "]";
        seen.push_back(line);
        if (request.Address.ends_with("/login"))
            return request.Method == "POST"
                       ? HttpResponse{303,
                                      {{"location", "home"}, {"Set-Cookie", "session=7; Path=/in; Secure"}},
                                      ""}
                       : HttpResponse{200, {}, "who are you?"};
        if (request.Address.ends_with("/missing"))
            return {404, {}, "secret"};
        if (request.Address.ends_with("/loop"))
            return {302, {{"Location", "loop"}}, ""};
        if (request.Address.ends_with("/late"))
            return {.Status = 200, .Headers = {}, .Body = "late", .Delay = 1};
        return {200, {{"Roles", "reader"}}, request.Body};
    }

    Http::Callback Keep() {
        return [this](const Http::Answer& answer) { answers.push_back(answer); };
    }

    Tracked owner;
    std::vector<std::string> seen;
    std::vector<Http::Answer> answers;
};

}

TEST_F(HttpTest, FollowsALoginAndKeepsItsCookie) {
    Http::PostForm(&owner, "https://levels.test/in/login", {{"user", "a b&c"}}, Keep());
    EXPECT_TRUE(answers.empty()) << "answers come in a later frame";
    Engine::Frame();
    ASSERT_EQ(answers.size(), 1u);
    EXPECT_FALSE(answers[0].Failed);
    EXPECT_EQ(answers[0].FinalAddress, "https://levels.test/in/home");
    EXPECT_EQ(answers[0].Headers[0].Value, "reader");

    Http::Put(&owner, "https://LEVELS.test/in/x?y=1", "{}", {{"Content-Type", "application/json"}}, Keep());
    Http::Get(&owner, "https://levels.test/inside", Keep());
    Http::Get(&owner, "http://levels.test/in/plain", Keep());
    Http::ClearCookies();
    Http::Get(&owner, "https://levels.test/in/x", Keep());
    EXPECT_EQ(seen, (std::vector<std::string>{
                        "POST /in/login [Content-Type: application/x-www-form-urlencoded]",
                        "GET /in/home [Cookie: session=7]",
                        "PUT /in/x?y=1 [Content-Type: application/json] [Cookie: session=7]",
                        "GET /inside",
                        "GET /in/plain",
                        "GET /in/x",
                    }));
}

TEST_F(HttpTest, FailuresSayNothingSecret) {
    Http::Get(&owner, "https://levels.test/missing", Keep());
    Http::Get(&owner, "https://levels.test/secret/loop", Keep());
    Http::Get(&owner, "ftp://levels.test/secret", Keep());
    Http::SetOffline(true);
    Http::PostJson(&owner, "https://levels.test/x?key=secret", "secret", Keep());
    Engine::Frame();
    ASSERT_EQ(answers.size(), 4u);
    for (const Http::Answer& answer : answers) {
        EXPECT_TRUE(answer.Failed);
        EXPECT_FALSE(answer.ErrorText.empty());
        EXPECT_EQ(answer.ErrorText.find("secret"), std::string::npos) << answer.ErrorText;
    }
    EXPECT_EQ(answers[0].Status, 404);
}

TEST_F(HttpTest, SendsAFileWhole) {
    Http::PostFile(&owner, "https://levels.test/image",
                   {"image", "a\"b.png", "image/png", {"\0\xff----file", 10}}, Keep());
    Engine::Frame();
    ASSERT_EQ(answers.size(), 1u);
    EXPECT_EQ(seen[0], "POST /image [Content-Type: multipart/form-data; boundary=----file-]");
    EXPECT_EQ(answers[0].Body, std::string("------file-\r\nContent-Disposition: form-data; name=\"image\"; "
                                           "filename=\"a%22b.png\"\r\nContent-Type: image/png\r\n\r\n") +
                                   std::string("\0\xff----file", 10) + "\r\n------file---\r\n");
}

TEST_F(HttpTest, EncodesWhatStandsInAnAddress) {
    EXPECT_EQ(Http::EncodeSegment("a/b ü.png"), "a%2Fb%20%C3%BC.png");
    EXPECT_EQ(Http::EncodeSegment(".."), "%2E%2E");
    EXPECT_EQ(Http::EncodeValue("1&x=+"), "1%26x%3D%2B");
}

TEST_F(HttpTest, LateAnswersAndThoseOfNobody) {
    Http::Get(&owner, "https://levels.test/late", Keep());
    {
        Tracked gone;
        Http::Get(&gone, "https://levels.test/x", Keep());
    }
    Engine::RunFor(0.9);
    EXPECT_TRUE(answers.empty());
    Engine::RunFor(0.2);
    ASSERT_EQ(answers.size(), 1u);
    EXPECT_EQ(answers[0].Body, "late");
}
