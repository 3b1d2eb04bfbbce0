/*
 * Compares a folder that stands for the server with the game's own content folder, and copies over
 * what is missing or differs. Missing makes the list for both SizeOf and Download; Download then
 * walks through it with FetchNext, one posted step for each file, until the job's answer is
 * called. Files are kept flat, by file name alone, so names have to be unique over all labels.
 * Load reads only from the game's own folder, except for the list of labels, which is made from
 * the server's folders.
 */
#include "platform/services/RemoteContent.h"

#include "base/Contains.h"
#include "base/Error.h"
#include "platform/Engine.h"
#include "platform/Files.h"
#include "platform/Signal.h"
#include "platform/services/ServiceCalls.h"

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <set>
#include <vector>

namespace fs = std::filesystem;

namespace ORVO {

namespace {

constexpr const char* Kept = "content/"; // in the game's data folder
constexpr const char* All = "default";   // the label of everything

// Labels and addresses come from files that were downloaded: a name, and no way out of the folder.
bool IsName(const std::string& text) {
    // Refusing a dot in front keeps out ".." as well as hidden files; both kinds of slash are
    // refused, so "a/b" is no name.
    return !text.empty() && text.front() != '.' && text.find_first_of("/\\") == std::string::npos;
}

// The server's folders. What lies about beside them belongs to no package.
std::vector<std::string> LabelsOf(const std::string& server) {
    std::vector<std::string> labels;
    for (const fs::directory_entry& folder : fs::directory_iterator(server))
        if (std::string name = folder.path().filename().string(); folder.is_directory() && IsName(name))
            labels.push_back(name);
    // A directory is listed in no certain order. Missing lets the first label win, so the order
    // has to be the same at each start.
    std::sort(labels.begin(), labels.end());
    return labels;
}

// The player's own copy may have been damaged since.
bool AreSame(const fs::path& own, const fs::path& other) {
    std::error_code none;
    // With an error code given, a missing own file yields the largest number instead of a throw,
    // and so differs from the other's size. The bytes are only read when the sizes agree.
    if (fs::file_size(own, none) != fs::file_size(other))
        return false;
    std::ifstream one(own, std::ios::binary), two(other, std::ios::binary);
    return std::equal(std::istreambuf_iterator<char>(one), {}, std::istreambuf_iterator<char>(two), {});
}

// What a label has on the server and the player hasn't, or not like that. Of two files with the same name
// the first label's counts, or each start would fetch them in turn.
std::vector<fs::path> Missing(const std::string& server, const std::string& wanted) {
    std::vector<fs::path> found;
    if (server.empty())
        return found;
    std::vector<std::string> labels = LabelsOf(server);
    if (wanted != All && !Contains(labels, wanted))
        throw Error("The server has no \"" + wanted + "\"");
    std::set<std::string> names;
    for (const std::string& label : labels)
        for (const fs::directory_entry& file : fs::recursive_directory_iterator(fs::path(server) / label)) {
            std::string name = file.path().filename().string();
            // The order of these tests matters. Folders mustn't claim a name, and a name must be
            // claimed before the label is compared: if "one" and "two" both hold hat.png, asking
            // for "two" leaves it out, since it belongs to "one".
            if (!file.is_regular_file() || !names.insert(name).second || (wanted != All && wanted != label))
                continue;
            fs::path own = fs::path(Files::Folder()) / Kept / name;
            if (!AreSame(own, file.path()))
                found.push_back(file.path());
        }
    // Sorted, so that files are fetched in the same order each time.
    std::sort(found.begin(), found.end());
    return found;
}

struct Job {
    Ref<const Tracked> Owner;
    std::function<void(float)> Progress;
    std::function<void(bool)> Answer;
    std::vector<fs::path> Files;
    // How many files are finished, and so also the index of the next one.
    std::size_t Done = 0;
};

void GiveUp(const Job& job, const std::exception& error) {
    Log::Write(std::string("Remote content: ") + error.what());
    // Files fetched before the failure stay, and another try finds only the rest missing.
    job.Answer(false);
}

// One file a frame, so that its bar moves.
void FetchNext(const std::shared_ptr<Job>& job) {
    // An empty list ends here at once with success, without any progress being told.
    if (job->Done == job->Files.size())
        return job->Answer(true);
    const fs::path& file = job->Files[job->Done];
    try {
        std::ifstream in(file, std::ios::binary);
        std::string bytes(std::istreambuf_iterator<char>(in), {});
        // A file that can't be opened fails the first test; one that was cut short while reading
        // has fewer bytes than its size.
        if (!in || bytes.size() != fs::file_size(file))
            throw Error(file.string() + " can't be read");
        Files::MakeFolder("content");
        Files::Write(Kept + file.filename().string(), bytes);
    } catch (const std::exception& error) {
        return GiveUp(*job, error);
    }
    ++job->Done;
    // Counted before it is told, so the first of four files gives 0.25 and the last gives 1.
    if (job->Progress)
        job->Progress(float(job->Done) / float(job->Files.size()));
    // Posted for the owner and not called directly, so each file waits its turn; the shared job
    // lives on in the posted step.
    Post(job->Owner, [job] { FetchNext(job); });
}

class LocalFolders final : public RemoteContent {
public:
    explicit LocalFolders(std::string server) : server(std::move(server)) {}

private:
    bool HasServer() const override { return !server.empty(); }

    void Initialise(Ref<const Tracked> owner, std::function<void(bool)> answer) override {
        Post(owner, [answer = std::move(answer)] { answer(true); });
    }

    void SizeOf(Ref<const Tracked> owner, const std::string& label,
                std::function<void(std::optional<std::int64_t>)> answer) override {
        ServiceCalls::Note("RemoteContent.SizeOf", label);
        std::optional<std::int64_t> size;
        try {
            std::int64_t sum = 0;
            for (const fs::path& file : Missing(server, label))
                sum += std::int64_t(fs::file_size(file));
            // Set only after the whole sum worked out: 0 means that all is there, while no value
            // means that it couldn't be learned.
            size = sum;
        } catch (const std::exception& error) {
            Log::Write(std::string("Remote content: ") + error.what());
        }
        Post(owner, [answer = std::move(answer), size] { answer(size); });
    }

    void Download(Ref<const Tracked> owner, const std::string& label, std::function<void(float)> progress,
                  std::function<void(bool)> answer) override {
        ServiceCalls::Note("RemoteContent.Download", label);
        auto job = std::make_shared<Job>();
        job->Owner = owner;
        job->Progress = std::move(progress);
        job->Answer = std::move(answer);
        // The search is posted too, so no answer comes before Download has returned. The server's
        // path is copied, and the job doesn't need this object any more.
        Post(owner, [server = server, job, label] {
            try {
                job->Files = Missing(server, label);
            } catch (const std::exception& error) {
                return GiveUp(*job, error);
            }
            FetchNext(job);
        });
    }

    void Load(Ref<const Tracked> owner, const std::string& address,
              std::function<void(const std::string&)> answer) override {
        ServiceCalls::Note("RemoteContent.Load", address);
        // "menu" leads to content/menu.json and "hat.png" to content/hat.png. The path is only
        // used once IsName has accepted the address.
        std::string path = Kept + address + (address.ends_with(".png") ? "" : ".json"), text;
        Guarded("remote content", [&] {
            if (address == LabelsConfig)
                text = Labels().Dump();
            else if (IsName(address) && Files::Exists(path))
                text = Files::Read(path);
        });
        // Answers in every case that gets here; the text is still "" when nothing was found.
        Post(owner, [answer = std::move(answer), text] { answer(text); });
    }

    void Release(const std::string& address) override {
        ServiceCalls::Note("RemoteContent.Release", address);
    }

    Json Labels() const {
        Json::List labels;
        // Gives, for folders "one" and "two", {"Labels": ["one", "two"]}.
        for (const std::string& label : LabelsOf(server))
            labels.push_back(label);
        return Json::Object{{"Labels", std::move(labels)}};
    }

    const std::string server;
};

}

std::unique_ptr<RemoteContent> RemoteContent::From(std::string folder) {
    return std::make_unique<LocalFolders>(std::move(folder));
}

}
