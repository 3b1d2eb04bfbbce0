#include "platform/services/RemoteContent.h"

#include "base/Error.h"
#include "platform/Engine.h"
#include "platform/Files.h"
#include "platform/Signal.h"
#include "platform/services/ServiceCalls.h"

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <vector>

namespace fs = std::filesystem;

namespace ORVO {

namespace {

constexpr const char* Kept = "content/"; // in the game's data folder

// Labels and addresses come from files that were downloaded: a name, and no way out of the folder.
bool IsName(const std::string& text) {
    return !text.empty() && text.front() != '.' && text.find_first_of("/\\") == std::string::npos;
}

// What a label has on the server and the player hasn't, or not in that size.
std::vector<fs::path> Missing(const std::string& server, const std::string& label) {
    std::vector<fs::path> found;
    if (server.empty())
        return found;
    if (!IsName(label))
        throw Error("\"" + label + "\" is no label");
    fs::path folder = label == "default" ? fs::path(server) : fs::path(server) / label;
    for (const fs::directory_entry& file : fs::recursive_directory_iterator(folder)) {
        if (!file.is_regular_file())
            continue;
        fs::path own = fs::path(Files::Folder()) / Kept / file.path().filename();
        if (!fs::exists(own) || fs::file_size(own) != file.file_size())
            found.push_back(file.path());
    }
    std::sort(found.begin(), found.end());
    return found;
}

struct Job {
    Ref<const Tracked> Owner;
    std::function<void(float)> Progress;
    std::function<void(bool)> Answer;
    std::vector<fs::path> Files;
    std::size_t Done = 0;
};

void Fail(const Job& job, const std::exception& error) {
    Log::Write(std::string("Remote content: ") + error.what());
    job.Answer(false);
}

// One file a frame, so that its bar moves.
void FetchNext(const std::shared_ptr<Job>& job) {
    if (job->Done == job->Files.size())
        return job->Answer(true);
    const fs::path& file = job->Files[job->Done];
    try {
        std::ifstream in(file, std::ios::binary);
        std::string bytes(std::istreambuf_iterator<char>(in), {});
        if (!in || bytes.size() != fs::file_size(file))
            throw Error(file.string() + " can't be read");
        Files::MakeFolder("content");
        Files::Write(Kept + file.filename().string(), bytes);
    } catch (const std::exception& error) {
        return Fail(*job, error);
    }
    ++job->Done;
    if (job->Progress)
        job->Progress(float(job->Done) / float(job->Files.size()));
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
        Post(owner, [server = server, job, label] {
            try {
                job->Files = Missing(server, label);
            } catch (const std::exception& error) {
                return Fail(*job, error);
            }
            FetchNext(job);
        });
    }

    void Load(Ref<const Tracked> owner, const std::string& address,
              std::function<void(const std::string&)> answer) override {
        ServiceCalls::Note("RemoteContent.Load", address);
        std::string path = Kept + address + ".json", text;
        if (address == LabelsConfig)
            text = Labels().Dump();
        else if (IsName(address) && Files::Exists(path))
            text = Files::Read(path);
        Post(owner, [answer = std::move(answer), text] { answer(text); });
    }

    void Release(const std::string& address) override {
        ServiceCalls::Note("RemoteContent.Release", address);
    }

    Json Labels() const {
        Json::List labels;
        std::error_code none;
        for (const fs::directory_entry& folder : fs::directory_iterator(server, none))
            if (folder.is_directory())
                labels.push_back(folder.path().filename().string());
        return Json::Object{{"Labels", std::move(labels)}};
    }

    const std::string server;
};

}

std::unique_ptr<RemoteContent> RemoteContent::From(std::string folder) {
    return std::make_unique<LocalFolders>(std::move(folder));
}

}
