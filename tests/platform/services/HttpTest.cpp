/*
 * Tests web requests in two ways: against handlers that Http::Serve puts in place of a host, and
 * against RealServer, which listens on a real socket. Keep makes the callback that collects
 * answers, and the fixture's Answer writes each request it gets into seen. Served requests need
 * only a frame of the engine, or virtual time where an answer is delayed or lost. Real ones need
 * WaitForAnswer, since their bytes come from another thread in real time.
 */
#include "platform/Http.h"

#include "base/Clock.h"
#include "base/Text.h"
#include "tests/platform/EngineTest.h"

#include <arpa/inet.h>
#include <netinet/in.h>
#include <sys/socket.h>
#include <thread>

using namespace ORVO;

namespace {

class HttpTest : public EngineTest {
protected:
    void SetUp() override {
        // The expected requests spell out their cookies, so one left by an earlier test would
        // change them.
        Http::ClearCookies();
        for (const char* host : {"levels.test", "strange.test"})
            Http::Serve(host, [this](const HttpRequest& request) { return Answer(request); });
    }
    void TearDown() override { Http::SetOffline(false); }

    // Reports each request, lets people in who have the right cookie, and sends the others to the login.
    HttpResponse Answer(const HttpRequest& request) {
        std::string line = request.Method + " " + request.Address.substr(request.Address.find(".test") + 5);
        for (const HttpHeader& header : request.Headers)
            line += " [" + header.Name + ": " + header.Value + "]";
        seen.push_back(line);
        // The header names are in small letters here and have to be found all the same. "home" is
        // relative, so from /in/login the way leads to /in/home.
        if (request.Address.ends_with("/login"))
            return request.Method == "POST"
                       ? HttpResponse{303,
                                      {{"location", "home"}, {"set-cookie", "session=7; Path=/in; Secure"}},
                                      ""}
                       : HttpResponse{200, {}, "who are you?"};
        if (request.Address.ends_with("/missing"))
            return {404, {}, "secret"};
        if (request.Address.ends_with("/refused"))
            return {400, {}, "secret"};
        if (request.Address.ends_with("/loop"))
            return {302, {{"Location", "loop"}}, ""};
        if (request.Address.ends_with("/late"))
            return {.Status = 200, .Headers = {}, .Body = "late", .Delay = 1};
        // What has no rule above gets its own body back, by which a test can see what was sent.
        HttpResponse response = {200, {{"Roles", "reader"}}, request.Body};
        response.Lost = request.Address.ends_with("/lost");
        return response;
    }

    Http::Callback Keep() {
        return [this](const Http::Answer& answer) { answers.push_back(answer); };
    }

    // The count is of all that answers holds, not of new ones, so a test clears the list before it
    // waits again. It gives up after 10,000 rounds of at least a millisecond each.
    void WaitForAnswer(std::size_t count = 1) {
        for (int i = 0; i < 10000 && answers.size() < count; ++i) {
            Engine::Frame();
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        ASSERT_EQ(answers.size(), count);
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

    Http::Get(&owner, "https://strange.test/in/strange", Keep());
    Http::PostForm(&owner, "https://strange.test/in/login", {}, Keep()); // each has a session of its own
    // The cookie was set with Path=/in and Secure. This request gets it although the host is in
    // capitals; /inside only begins with the same letters, /json lies elsewhere and the plain one
    // has no TLS, so those three go without.
    Http::Put(&owner, "https://LEVELS.test/in/x?y=1", "{}", {{"Content-Type", "application/json"}}, Keep());
    Http::Get(&owner, "https://levels.test/inside", Keep());
    Http::Get(&owner, "http://levels.test/in/plain", Keep());
    Http::PostJson(&owner, "https://levels.test/json", "{}", Keep());
    Http::ClearCookies();
    Http::Get(&owner, "https://levels.test/in/x", Keep());
    // No frame has run since the first answer, yet all requests are here: a handler is asked at
    // once, redirects included, and only the callback waits.
    EXPECT_EQ(seen, (std::vector<std::string>{
                        "POST /in/login [Content-Type: application/x-www-form-urlencoded]",
                        "GET /in/home [Cookie: session=7]",
                        "GET /in/strange",
                        "POST /in/login [Content-Type: application/x-www-form-urlencoded]",
                        "GET /in/home [Cookie: session=7]",
                        "PUT /in/x?y=1 [Content-Type: application/json] [Cookie: session=7]",
                        "GET /inside",
                        "GET /in/plain",
                        "POST /json [Content-Type: application/json]",
                        "GET /in/x",
                    }));
}

TEST_F(HttpTest, CookiesGoWhenTheirTimeIsOver) {
    struct Case {
        const char *Set, *Sent;
    };
    // The cookies stay from case to case, so the order counts. Max-Age=0 or a date in the past
    // takes the older cookie away, and Max-Age wins over Expires wherever it stands. c=6 belongs
    // to /else, so /look still gets c=5. A value may contain "=", as the name ends at the first
    // one. A date or path that makes no sense is passed over and the cookie is kept.
    for (const Case& c :
         {Case{"a=1; Max-Age=100", "a=1"}, Case{"a=2; Max-Age=0", ""}, Case{"b=3", "b=3"},
          Case{"b=4; Expires=Thu, 01 Jan 1970 00:00:00 GMT", ""},
          Case{"c=4; Max-Age=9; Expires=Thu, 01 Jan 1970 00:00:00 GMT", "c=4"},
          Case{"c=5; Expires=Thu, 01 Jan 1970 00:00:00 GMT; Max-Age=9", "c=5"},
          Case{"c=6; Path=/else", "c=5"}, Case{"c=7", "c=7"}, Case{"nonsense", "c=7"},
          Case{"d=8", "c=7; d=8"}, Case{"d=YQ==", "c=7; d=YQ=="}, Case{"d=9; Expires=some day", "c=7; d=9"},
          Case{"d=10; Path=anywhere", "c=7; d=10"}}) {
        Http::Serve("jar.test", [&](const HttpRequest& request) {
            std::string cookie;
            for (const HttpHeader& header : request.Headers)
                cookie = header.Name == "Cookie" ? header.Value : cookie;
            return request.Address.ends_with("/set") ? HttpResponse{200, {{"Set-Cookie", c.Set}}, ""}
                                                     : HttpResponse{200, {}, cookie};
        });
        Http::Get(&owner, "https://jar.test/set", Keep());
        Frames();
        Http::Get(&owner, "https://jar.test/look", Keep());
        Frames();
        EXPECT_EQ(answers.back().Body, c.Sent) << c.Set;
    }
}

TEST_F(HttpTest, FailuresSayNothingSecret) {
    Http::Get(&owner, "https://levels.test/missing", Keep());
    // "loop" leads back to /secret/loop without end, so this one has to be given up, and without
    // naming the path.
    Http::Get(&owner, "https://levels.test/secret/loop", Keep());
    Http::Get(&owner, "ftp://levels.test/secret", Keep());
    // Being offline counts when the request is made: the network is back before the frame that
    // brings the answer.
    Http::SetOffline(true);
    Http::PostJson(&owner, "https://levels.test/x?key=secret", "secret", Keep());
    Http::SetOffline(false);
    Http::Get(&owner, "https://levels.test/refused", Keep());
    Engine::Frame();
    ASSERT_EQ(answers.size(), 5u);
    for (const Http::Answer& answer : answers) {
        EXPECT_TRUE(answer.Failed);
        EXPECT_FALSE(answer.ErrorText.empty());
        EXPECT_EQ(answer.ErrorText.find("secret"), std::string::npos) << answer.ErrorText;
    }
    EXPECT_EQ(answers[0].Status, 404);
}

TEST_F(HttpTest, AWayMayHaveSeveralSteps) {
    // The last digit is the number of steps left, so /4 goes by /3, /2 and /1 to /0. The 201 there
    // has a Location too, which must not be followed: /9 would lead down to /0 again and so round
    // and round.
    Http::Serve("steps.test", [](const HttpRequest& request) {
        const int left = request.Address.back() - '0';
        return left > 0 ? HttpResponse{302, {{"Location", ToText(left - 1)}}, ""}
                        : HttpResponse{201, {{"Location", "9"}}, "there"}; // where it was made
    });
    Http::Get(&owner, "https://steps.test/4", Keep());
    Engine::Frame();
    ASSERT_EQ(answers.size(), 1u);
    EXPECT_EQ(answers[0].Body, "there");
}

TEST_F(HttpTest, RedirectsCarryNothingToStrangers) {
    struct Case {
        const char* Name;
        int Status;
        std::string To;
        const char* Arrives; // "" when it ends there
    };
    const std::string there = "https://elsewhere.test/x";
    // Method, body and Ticket are sent again only to the same scheme, host and port; 443 is the
    // port of https anyway, so naming it changes nothing. 307 and 308 ask for the same request
    // once more, which another server must not get, so the way ends there as a failure. 303 asks
    // for a plain GET and may lead to another server, but not from https to http.
    for (const Case& c :
         {Case{"the same server", 307, "/x", "PUT body"}, Case{"it has moved", 302, "/x", "PUT body"},
          Case{"it has moved for good", 301, "/x", "PUT body"}, Case{"another server", 307, there, ""},
          Case{"another server for good", 308, there, ""},
          Case{"a page to be read there", 303, there, "GET "},
          Case{"the same port by name", 307, "https://first.test:443/x", "PUT body"},
          Case{"another port", 307, "https://first.test:8443/x", ""},
          Case{"no TLS", 303, "http://first.test/x", ""}}) {
        std::string arrived;
        HttpHandler handler = [&](const HttpRequest& request) {
            if (request.Address == "https://first.test/start")
                return HttpResponse{c.Status, {{"Location", c.To}}, ""};
            arrived = request.Method + " " + request.Body;
            // The ticket may come along with the PUT. The GET to the other server must have no
            // headers at all.
            for (const HttpHeader& header : request.Headers)
                EXPECT_TRUE(request.Method == "PUT" && header.Name == "Ticket") << c.Name;
            return HttpResponse{200, {}, ""};
        };
        Http::Serve("first.test", handler);
        Http::Serve("elsewhere.test", handler);
        answers.clear();
        Http::Put(&owner, "https://first.test/start", "body", {{"Ticket", "secret"}}, Keep());
        Engine::Frame();
        ASSERT_EQ(answers.size(), 1u) << c.Name;
        EXPECT_EQ(arrived, c.Arrives) << c.Name;
        EXPECT_EQ(answers[0].Failed, arrived.empty()) << c.Name;
    }
}

TEST_F(HttpTest, AFormLeadsToAPageAndCookiesStayWithTheirServer) {
    std::string requests;
    HttpHandler handler = [&](const HttpRequest& request) {
        // Leaves out the seven characters "https:/", so that the line goes on with
        // "/first.test/start".
        requests += request.Method + request.Address.substr(7) + request.Body;
        for (const HttpHeader& header : request.Headers)
            requests += header.Name == "Cookie" ? " with " + header.Value : "";
        requests += "\n";
        return request.Address.ends_with("/start")
                   ? HttpResponse{302, {{"Location", "https://second.test/"}, {"Set-Cookie", "ticket=1"}}, ""}
                   : HttpResponse{200, {}, ""};
    };
    Http::Serve("first.test", handler);
    Http::Serve("second.test", handler);
    Http::PostForm(&owner, "https://first.test/start", {{"a", "b"}}, Keep());
    Http::Get(&owner, "https://first.test/start", Keep());
    // After a 302 a form becomes a GET without its body, while the PUT of the test above stayed a
    // PUT. The cookie came with the redirect itself and goes back to first.test, not on to
    // second.test.
    EXPECT_EQ(requests, "POST/first.test/starta=b\nGET/second.test/\n"
                        "GET/first.test/start with ticket=1\nGET/second.test/\n");
}

TEST_F(HttpTest, SendsAFileWhole) {
    // The boundary must not occur in the file. This one contains "----file", so a "-" is added to
    // it; in the body each boundary has two more dashes in front. The length 10 is given because
    // the text begins with a zero byte, where a plain string would end.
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
    // The dot in "ü.png" may stay, but a segment that is nothing but ".." would mean the folder
    // above.
    EXPECT_EQ(Http::EncodeSegment(".."), "%2E%2E");
    EXPECT_EQ(Http::EncodeValue("1&x=+"), "1%26x%3D%2B");
}

TEST_F(HttpTest, LateAnswersAndThoseOfNobody) {
    Http::Get(&owner, "https://levels.test/late", Keep());
    {
        Tracked gone;
        // Its answer would come with the next frame and count in answers, so the single one below
        // shows that it was dropped with its owner.
        Http::Get(&gone, "https://levels.test/x", Keep());
    }
    Engine::RunFor(0.9);
    EXPECT_TRUE(answers.empty());
    Engine::RunFor(0.2);
    ASSERT_EQ(answers.size(), 1u);
    EXPECT_EQ(answers[0].Body, "late");
    Http::Get(&owner, "https://levels.test/lost", Keep());
    Engine::RunFor(10);
    EXPECT_EQ(answers.size(), 1u) << "a connection may stand still for a while";
    Engine::RunFor(30);
    ASSERT_EQ(answers.size(), 2u);
    EXPECT_TRUE(answers[1].Failed);
}

namespace {

// A server on this machine that answers a fixed list of requests, one connection each.
class RealServer {
public:
    explicit RealServer(std::vector<std::string> answers) : answers(std::move(answers)) {
        sockaddr_in address{};
        address.sin_family = AF_INET;
        address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        socklen_t size = sizeof address;
        listener = socket(AF_INET, SOCK_STREAM, 0);
        // The port is left at 0, so the system picks a free one and getsockname tells which.
        // Listening begins before the address is given out, so a client can connect even if the
        // thread is not yet at accept.
        if (bind(listener, reinterpret_cast<sockaddr*>(&address), size) == 0 && listen(listener, 4) == 0)
            getsockname(listener, reinterpret_cast<sockaddr*>(&address), &size);
        Address = "http://127.0.0.1:" + ToText(int(ntohs(address.sin_port)));
        thread = std::thread([this] { Run(); });
    }
    ~RealServer() {
        // Wakes the thread if it still waits in accept, or the join would hang. The listener is
        // closed last, as the thread uses it until it ends.
        shutdown(listener, SHUT_RDWR);
        thread.join();
        close(listener);
    }

    std::string Address;
    std::vector<std::string> Seen; // once all have been answered

private:
    void Run() {
        for (const std::string& answer : answers) {
            int connection = accept(listener, nullptr, nullptr);
            if (connection < 0)
                return;
            std::string request;
            char bytes[4096];
            // A request can come in pieces: first the end of the headers is awaited, then as much
            // body as they announce. Missing relies on that order, as it counts from the blank
            // line.
            while (request.find("\r\n\r\n") == std::string::npos || Missing(request) > 0) {
                ssize_t count = read(connection, bytes, sizeof bytes);
                if (count <= 0)
                    break;
                request.append(bytes, std::size_t(count));
            }
            Seen.push_back(request);
            // Each answer is given without its last line break and gets "hello" as its body. If it
            // has a blank line of its own, all that is added here belongs to the body instead.
            std::string whole = answer + "\r\nConnection: close\r\n\r\nhello";
            // A client may hang up in the middle of a long answer. Without the flag the signal for
            // that would end the whole test program.
            send(connection, whole.data(), whole.size(), MSG_NOSIGNAL);
            close(connection);
        }
    }
    static std::ptrdiff_t Missing(const std::string& request) {
        std::size_t length = request.find("Content-Length: ");
        return length == std::string::npos
                   ? 0
                   : std::atoi(request.c_str() + length + 16) -
                         std::ptrdiff_t(request.size() - request.find("\r\n\r\n") - 4);
    }

    std::vector<std::string> answers;
    int listener;
    std::thread thread;
};

}

TEST_F(HttpTest, TheSameOverARealConnection) {
    {
        // The 303 turns the PUT into a GET of /home. There a 103 comes before the real answer; its
        // Location must neither be followed nor show up among the headers. "a:b" shows that a
        // header is split at its first colon only.
        RealServer server(
            {"HTTP/1.1 303 See Other\r\nLocation: /home\r\nSet-Cookie: a=b",
             "HTTP/1.1 103 Early Hints\r\nLocation: /hint\r\n\r\nHTTP/1.1 200 OK\r\nRoles: a:b"});
        Http::Put(&owner, server.Address + "/in?key=1", "body", {{"Content-Type", "text/plain"}}, Keep());
        WaitForAnswer();
        EXPECT_EQ(answers[0].ErrorText, "");
        EXPECT_EQ(answers[0].Body, "hello");
        EXPECT_EQ(answers[0].FinalAddress, server.Address + "/home");
        for (const HttpHeader& header : answers[0].Headers)
            EXPECT_NE(header.Name, "Location") << "of an answer on the way";
        EXPECT_EQ(answers[0].Headers.at(0).Value, "a:b");
        ASSERT_EQ(server.Seen.size(), 2u);
        EXPECT_TRUE(server.Seen[0].starts_with("PUT /in?key=1 HTTP/1.1\r\n"));
        EXPECT_TRUE(server.Seen[0].ends_with("\r\n\r\nbody"));
        EXPECT_NE(server.Seen[0].find("Accept-Encoding: "), std::string::npos) << "long answers come packed";
        EXPECT_TRUE(server.Seen[1].starts_with("GET /home HTTP/1.1\r\n"));
        EXPECT_NE(server.Seen[1].find("Cookie: a=b"), std::string::npos);
    }
    const std::string page(200'000, 'x');
    // The first answer has no length, so it is whole when the connection closes. The second
    // promises 50 bytes and brings the 5 of "hello", which has to count as a failure.
    for (const std::string& rest : {"\r\n\r\n" + page, std::string("\r\nContent-Length: 50")}) {
        RealServer server({"HTTP/1.1 200 OK" + rest});
        answers.clear();
        Http::Get(&owner, server.Address, Keep());
        WaitForAnswer();
        EXPECT_EQ(answers[0].Failed, rest.size() < 50) << "only the first is whole";
        EXPECT_EQ(answers[0].Body.starts_with(page), !answers[0].Failed);
    }
    answers.clear();
    // Nobody listens there, and several hear of it at once.
    for (int i = 0; i < 20; ++i)
        Http::Get(&owner, "http://127.0.0.1:1/secret", Keep());
    WaitForAnswer(20);
    EXPECT_TRUE(answers[0].Failed);
    EXPECT_EQ(answers[0].ErrorText.find("secret"), std::string::npos);
    EXPECT_FALSE(answers[0].ErrorText.ends_with(": ")) << "it says why";
}

TEST_F(HttpTest, AnAnswerOfAnyLengthIsNotRead) {
    std::string packed = "\x78\x01\xaa";
    for (int i = 0; i < 40'000; ++i)
        packed += "\x18\x05\xa3`\x14\x8c\x82Q0\nF\xc1("; // 2,064 times the same letter
    // The first answer only announces 100,000,000 bytes, so its length has to be judged before the
    // body is there. The second is about half a megabyte as sent but 40,000 times 2,064, over 82
    // million letters, when unpacked, so the limit has to hold for the unpacked text as well.
    for (const std::string& answer : {std::string("HTTP/1.1 200 OK\r\nContent-Length: 100000000"),
                                      "HTTP/1.1 200 OK\r\nContent-Encoding: deflate\r\n\r\n" + packed}) {
        RealServer server({answer});
        answers.clear();
        Http::Get(&owner, server.Address, Keep());
        WaitForAnswer();
        EXPECT_TRUE(answers[0].Failed);
        EXPECT_EQ(answers[0].ErrorText, "Could not reach 127.0.0.1: the answer is too long");
        EXPECT_TRUE(answers[0].Body.empty());
    }
}
