/*
 * Sends requests and brings their answers back to the asker, following redirects and keeping
 * cookies on the way. Send makes a Job, and Go passes it either to a handler registered with
 * Serve, on the service thread, or to the Network thread, which drives all transfers through one
 * curl multi handle. Both ways lead to Received, which either starts the next hop through Follow
 * and Go or ends in Finish. Failures go through Broken to the same Finish, so a callback is
 * reached only by way of Deliver and Post, never from inside Send.
 */
#include "platform/Http.h"

#include "base/Clock.h"
#include "base/Text.h"
#include "platform/Signal.h"
#include "platform/http/Cookies.h"
#include "platform/services/ServiceThread.h"

#include <curl/curl.h>
#include <map>
#include <memory>
#include <mutex>
#include <thread>
#include <vector>

namespace ORVO::Http {

namespace {

// Ten are followed; the eleventh ends the job with an error.
constexpr int MostRedirects = 10;
constexpr std::size_t MostBytes = 64 << 20; // of an answer: far more than the game ever asks for

// One request with all its hops: a redirect rewrites Request and sends the same job again. It is
// held by shared pointers, because curl gets raw pointers into it and several threads pass it on.
struct Job {
    HttpRequest Request;
    Ref<const Tracked> Owner;
    Callback OnAnswer;
    // On the clock of Clock::SinceStart; Deliver holds the answer back until then.
    double NotBefore = 0;
    int Redirects = 0;
    // While it is on its way over the network:
    HttpResponse Response;
    std::size_t Received = 0; // bytes, headers too
    curl_slist* SentHeaders = nullptr;
};
using JobPtr = std::shared_ptr<Job>;

// Callers, the network thread and the service thread all come by here. It isn't recursive, so it
// must be free again before anything that leads to Received or Go.
std::mutex lock; // for the cookies and the hosts
CookieJar cookies;
std::map<std::string, HttpHandler> hosts;
bool offline = false;

void Received(const JobPtr& job, HttpResponse response);
void Finish(const JobPtr& job, Answer answer);

// Names the host alone, so that nothing from the path or query gets into a message.
void Broken(const JobPtr& job, const std::string& reason) {
    Answer answer;
    answer.Failed = true;
    answer.ErrorText = "Could not reach " + WebAddress(job->Request.Address).Host + ": " + reason;
    Finish(job, std::move(answer));
}

// Requests to the outside, all on one thread.
class Network {
public:
    // The thread starts last, because Run uses the multi handle at once.
    Network() {
        curl_global_init(CURL_GLOBAL_DEFAULT);
        multi = curl_multi_init();
        thread = std::thread([this] { Run(); });
    }
    // Run has to be over before the handles are taken down, since it works on them without a lock.
    // Requests still running or waiting then end without an answer.
    ~Network() {
        {
            std::lock_guard guard(newLock);
            ending = true;
        }
        curl_multi_wakeup(multi);
        thread.join();
        for (auto& [handle, job] : running)
            Remove(handle, *job);
        curl_multi_cleanup(multi);
    }
    void Add(const JobPtr& job) {
        {
            std::lock_guard guard(newLock);
            added.push_back(job);
        }
        // A wake-up that comes while the thread isn't polling makes its next poll return at once.
        // So a job added just after Run took the list doesn't have to wait out the minute.
        curl_multi_wakeup(multi);
    }

private:
    void Run() {
        while (true) {
            std::vector<JobPtr> begin;
            {
                std::lock_guard guard(newLock);
                if (ending)
                    return;
                // Takes the whole list in one go, so that Add is never held up while requests are
                // being set up.
                begin.swap(added);
            }
            for (const JobPtr& job : begin)
                Begin(job);
            int active = 0, left = 0;
            curl_multi_perform(multi, &active);
            while (CURLMsg* message = curl_multi_info_read(multi, &left))
                if (message->msg == CURLMSG_DONE)
                    End(message->easy_handle, message->data.result);
            // Sleeps until a connection has something to do, one of curl's own timeouts is due,
            // Add or the destructor wakes it, or a minute has passed.
            curl_multi_poll(multi, nullptr, 0, 60000, nullptr);
        }
    }

    void Begin(const JobPtr& job) {
        CURL* handle = curl_easy_init();
        const HttpRequest& request = job->Request;
        // A redirected job comes through here again and must not add to the headers, body and
        // count of the hop before.
        job->Response = {};
        job->Received = 0;
        curl_easy_setopt(handle, CURLOPT_URL, request.Address.c_str());
        curl_easy_setopt(handle, CURLOPT_PROTOCOLS_STR, "http,https");
        curl_easy_setopt(handle, CURLOPT_NOSIGNAL, 1L);
        curl_easy_setopt(handle, CURLOPT_ACCEPT_ENCODING, "");
        curl_easy_setopt(handle, CURLOPT_MAXFILESIZE_LARGE,
                         curl_off_t(MostBytes)); // where the server says it
        curl_easy_setopt(handle, CURLOPT_CONNECTTIMEOUT, 15L);
        curl_easy_setopt(handle, CURLOPT_LOW_SPEED_LIMIT, 1L); // a transfer that stands still ends
        curl_easy_setopt(handle, CURLOPT_LOW_SPEED_TIME, 30L);
        if (request.Method != "GET") {
            // The size is given because a body may hold zero bytes, at which curl would otherwise
            // take it to end. The body itself isn't copied, so Request must stay untouched until
            // the handle is removed.
            curl_easy_setopt(handle, CURLOPT_POSTFIELDSIZE_LARGE, curl_off_t(request.Body.size()));
            curl_easy_setopt(handle, CURLOPT_POSTFIELDS, request.Body.data());
            // The body options alone would make it a POST; this puts the real method, such as PUT,
            // in its place.
            curl_easy_setopt(handle, CURLOPT_CUSTOMREQUEST, request.Method.c_str());
        }
        // A header without a value tells curl to leave it out. Otherwise it may announce larger
        // bodies with "Expect: 100-continue" and wait for the server's word before it sends them.
        curl_slist* headers = curl_slist_append(nullptr, "Expect:");
        for (const HttpHeader& header : request.Headers)
            headers = curl_slist_append(headers, (header.Name + ": " + header.Value).c_str());
        job->SentHeaders = headers;
        curl_easy_setopt(handle, CURLOPT_HTTPHEADER, headers);
        curl_easy_setopt(handle, CURLOPT_HEADERDATA, job.get());
        curl_easy_setopt(handle, CURLOPT_HEADERFUNCTION, &OnHeader);
        curl_easy_setopt(handle, CURLOPT_WRITEDATA, job.get());
        curl_easy_setopt(handle, CURLOPT_WRITEFUNCTION, &OnBody);
        // This entry keeps the job alive while curl holds plain pointers to it, its headers and
        // its body.
        running[handle] = job;
        curl_multi_add_handle(multi, handle);
    }

    void End(CURL* handle, CURLcode result) {
        // A copy of the pointer, since erasing the entry below may drop the last other one. The
        // status too has to be read before Remove frees the handle.
        JobPtr job = running[handle];
        long status = 0;
        curl_easy_getinfo(handle, CURLINFO_RESPONSE_CODE, &status);
        Remove(handle, *job);
        running.erase(handle);
        job->Response.Status = int(status);
        if (result == CURLE_OK)
            Received(job, std::move(job->Response));
        else if (result == CURLE_FILESIZE_EXCEEDED || job->Received > MostBytes)
            Broken(job, "the answer is too long");
        else
            Broken(job, curl_easy_strerror(result)); // names neither query nor body
    }

    void Remove(CURL* handle, Job& job) {
        curl_multi_remove_handle(multi, handle);
        curl_easy_cleanup(handle);
        curl_slist_free_all(job.SentHeaders);
    }

    static std::size_t OnHeader(char* text, std::size_t, std::size_t length, void* target) {
        Job& job = *static_cast<Job*>(target);
        std::vector<HttpHeader>& headers = job.Response.Headers;
        // Any return value other than the length makes curl give up the transfer. It then reports
        // only a failed write, so End looks at Received to tell that the answer was too long.
        if ((job.Received += length) > MostBytes)
            return 0; // ends the transfer
        std::string line(text, length);
        if (line.starts_with("HTTP/"))
            headers.clear(); // the real answer after a "continue"
        else if (std::size_t colon = line.find(':'); colon != std::string::npos)
            headers.push_back({Trim(line.substr(0, colon)), Trim(line.substr(colon + 1))});
        return length;
    }
    static std::size_t OnBody(char* bytes, std::size_t, std::size_t length, void* target) {
        Job& job = *static_cast<Job*>(target);
        // The server may have named no length, or the body may grow when it is unpacked, so the
        // bytes that really arrive are counted as well.
        if ((job.Received += length) > MostBytes)
            return 0;
        job.Response.Body.append(bytes, length);
        return length;
    }

    std::mutex newLock;
    std::vector<JobPtr> added;
    bool ending = false;
    std::map<CURL*, JobPtr> running;
    CURLM* multi;
    std::thread thread;
};

// Made with the first request that goes outside; as long as handlers answer everything, there is
// no network thread.
Network& Outside() {
    static Network network;
    return network;
}

// An exception must not leave the service thread's work, nor leave the asker without an answer. It
// becomes a 500, which Finish reports as a failure like any other.
HttpResponse AskInside(const HttpHandler& handler, const HttpRequest& request) {
    try {
        return handler(request);
    } catch (const std::exception&) {
        return {500, {}, ""};
    }
}

void Go(const JobPtr& job) {
    WebAddress address(job->Request.Address);
    if (address.Host.empty())
        return Broken(job, "the address can't be read");
    // Left from the hop before: the new address may be on another host or path, to which other
    // cookies belong.
    std::erase_if(job->Request.Headers, [](const HttpHeader& h) { return h.Name == "Cookie"; });
    // Copied out under the lock and called without it, since Received takes the same lock and
    // Serve may replace the entry meanwhile.
    HttpHandler handler;
    {
        std::lock_guard guard(lock);
        if (std::string sent = cookies.For(job->Request.Address); !sent.empty())
            job->Request.Headers.push_back({"Cookie", sent});
        if (auto host = hosts.find(address.Host); host != hosts.end())
            handler = host->second;
    }
    if (handler)
        ServiceThread::Do([job, handler] { Received(job, AskInside(handler, job->Request)); });
    else
        Outside().Add(job);
}

// Without a Location there is nowhere to go, so such an answer is delivered as it is.
bool Redirects(const HttpResponse& response) {
    int status = response.Status;
    return response.Header("Location") &&
           (status == 301 || status == 302 || status == 303 || status == 307 || status == 308);
}

// A redirect leads on as browsers do it: a form becomes a plain read, a PUT only when it is told to. What the
// request carries (a ticket, a player's record) is meant for the server that was asked, and for no other.
void Follow(const JobPtr& job, const HttpResponse& response) {
    HttpRequest& request = job->Request;
    // Has to be read before the next line overwrites the address. If the new one can't be read it
    // becomes empty: a GET then fails in Go, and anything else at the test for another server.
    WebAddress from(request.Address);
    request.Address = Resolve(request.Address, *response.Header("Location"));
    WebAddress to(request.Address);
    // A POST answered with 302 goes on as GET, a PUT answered with 302 stays a PUT, and 303 makes
    // either a GET. 307 and 308 change nothing. The headers go along with the body, because they
    // describe it.
    if (response.Status == 303 || (response.Status < 303 && request.Method == "POST")) {
        request.Method = "GET";
        request.Headers.clear();
        request.Body.clear();
    }
    if (++job->Redirects > MostRedirects)
        return Broken(job, "it redirects for ever");
    if (!to.HasServerOf(from)) {
        if (from.Scheme == "https" && to.Scheme == "http")
            return Broken(job, "it leads away from the safe connection");
        if (request.Method != "GET")
            return Broken(job, "another server asks for what was meant for the first");
    }
    Go(job);
}

// Cookies are kept before a redirect is followed, so that one set by a login page already goes out
// with the next hop.
void Received(const JobPtr& job, HttpResponse response) {
    {
        std::lock_guard guard(lock);
        cookies.Keep(job->Request.Address, response);
    }
    if (Redirects(response))
        return Follow(job, response);

    if (response.Lost) {
        job->NotBefore = Clock::SinceStart() + 30; // as long as a real connection may stand still
        return Broken(job, "no answer came");
    }
    job->NotBefore = Clock::SinceStart() + response.Delay;
    Answer answer;
    answer.Status = response.Status;
    answer.Headers = std::move(response.Headers);
    answer.Body = std::move(response.Body);
    Finish(job, std::move(answer));
}

// Posts itself again until the time has come, so a late answer holds up no thread. The answer is
// shared because each round would otherwise copy the whole body.
void Deliver(const JobPtr& job, const std::shared_ptr<Answer>& answer) {
    Post(job->Owner, [job, answer] {
        if (job->NotBefore > Clock::SinceStart())
            Deliver(job, answer);
        else if (job->OnAnswer)
            job->OnAnswer(*answer);
    });
}

// An answer of 400 or above counts as failed but keeps its body and headers, so the callback can
// still read what the server said. FinalAddress is that of the last hop.
void Finish(const JobPtr& job, Answer answer) {
    if (answer.Status >= 400) {
        answer.Failed = true;
        answer.ErrorText = "The server answered " + ToText(answer.Status);
    }
    answer.FinalAddress = job->Request.Address;
    Deliver(job, std::make_shared<Answer>(std::move(answer)));
}

void Send(Ref<const Tracked> owner, HttpRequest request, Callback answer) {
    auto job = std::make_shared<Job>();
    job->Owner = owner;
    job->OnAnswer = std::move(answer);
    job->Request = std::move(request);
    if (offline)
        Broken(job, "there is no connection");
    else
        Go(job);
}

std::string Encode(std::string_view text) {
    std::string encoded;
    // Unsigned, because the shift below needs an index from 0 to 15, and a signed byte above 127
    // would be negative. The two bytes of "ü" in UTF-8 become "%C3%BC", and a space becomes "%20".
    for (unsigned char c : text)
        if ((c >= '0' && c <= '9') || (c >= 'A' && c <= 'Z') || (c >= 'a' && c <= 'z') || c == '-' ||
            c == '_' || c == '.' || c == '~')
            encoded += char(c);
        else
            encoded += {'%', "0123456789ABCDEF"[c >> 4], "0123456789ABCDEF"[c & 15]};
    return encoded;
}

}

void Get(Ref<const Tracked> owner, const std::string& address, Callback answer) {
    Send(owner, {"GET", address, {}, ""}, std::move(answer));
}

void PostJson(Ref<const Tracked> owner, const std::string& address, std::string json, Callback answer) {
    Send(owner, {"POST", address, {{"Content-Type", "application/json"}}, std::move(json)},
         std::move(answer));
}

void PostForm(Ref<const Tracked> owner, const std::string& address,
              const std::vector<std::pair<std::string, std::string>>& fields, Callback answer) {
    std::string body;
    for (const auto& [name, value] : fields)
        body += (body.empty() ? "" : "&") + Encode(name) + "=" + Encode(value);
    Send(owner, {"POST", address, {{"Content-Type", "application/x-www-form-urlencoded"}}, std::move(body)},
         std::move(answer));
}

void PostFile(Ref<const Tracked> owner, const std::string& address, const Upload& file, Callback answer) {
    std::string boundary = "----file";
    // The boundary must not occur in the file, or the part would end there. Bytes that hold
    // "----file" lead to "----file-", and so on until it is found no more.
    while (file.Bytes.find(boundary) != std::string::npos)
        boundary += "-";
    // Names may hold what would end them early.
    auto quoted = [](std::string name) {
        for (const auto& [what, with] :
             {std::pair("\"", "%22"), std::pair("\r", "%0D"), std::pair("\n", "%0A")})
            name = Replace(name, what, with);
        return "\"" + name + "\"";
    };
    std::string body = "--" + boundary + "\r\nContent-Disposition: form-data; name=" + quoted(file.Field) +
                       "; filename=" + quoted(file.FileName) + "\r\nContent-Type: " + file.ContentType +
                       "\r\n\r\n" + file.Bytes + "\r\n--" + boundary + "--\r\n";
    Send(owner,
         {"POST", address, {{"Content-Type", "multipart/form-data; boundary=" + boundary}}, std::move(body)},
         std::move(answer));
}

void Put(Ref<const Tracked> owner, const std::string& address, std::string body,
         const std::vector<HttpHeader>& headers, Callback answer) {
    Send(owner, {"PUT", address, headers, std::move(body)}, std::move(answer));
}

void ClearCookies() {
    std::lock_guard guard(lock);
    cookies.Clear();
}

// Encode leaves dots alone, which is right within a longer name such as "a.b".
std::string EncodeSegment(std::string_view text) {
    // These two would be taken for "here" and "one up".
    return text == "." ? "%2E" : text == ".." ? "%2E%2E" : Encode(text);
}
std::string EncodeValue(std::string_view text) { return Encode(text); }

void Serve(const std::string& host, HttpHandler handler) {
    // Before the lock, because work on the service thread takes it in Received and couldn't finish
    // while it is held here.
    ServiceThread::Finish();
    std::lock_guard guard(lock);
    // Go looks hosts up in lower case, so they have to be entered that way.
    hosts[LowerCase(host)] = std::move(handler);
}

void SetOffline(bool newOffline) { offline = newOffline; }
bool IsOffline() { return offline; }

}
