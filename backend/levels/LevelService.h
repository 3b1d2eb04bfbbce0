#pragma once

#include "backend/levels/Designers.h"
#include "backend/levels/LevelFolder.h"
#include "base/Exchange.h"

#include <functional>
#include <map>
#include <mutex>

namespace ORVO {

// What the level editor works with: the levels in the making and their order, which the game has from the
// same files, a playground for everything else, planned places, tests of other orders and thumbnails.
//
// What a designer may not do is refused here, whatever the editor offers. Whoever saves the order or the
// tests says with "If-Match" which ones were read: when somebody else has changed them since, nothing is
// overwritten. For a level that is up to the one who saves it.
class LevelService {
public:
    struct Settings {
        std::string DataFolder;   // keeps what belongs to this machine: who may log in, and pictures
        std::string LevelsFolder; // all that designers decide
        std::string ApiKey;
        std::function<void(const std::string&)> Log;
    };
    explicit LevelService(Settings settings);

    HttpHandler Requests();

    // The first designer, who may do everything: the password when there was none before or a new one is
    // asked for, else "".
    std::string AddFirstDesigner(const std::string& name, bool newPassword = false);
    void EndSessions(); // everybody has to log in again

    Designers Accounts;

private:
    struct Session {
        std::vector<std::string> Roles;
        std::int64_t Expiry = 0;
        bool May(const std::vector<const char*>& roles) const;
    };
    struct Call; // a request, taken apart
    struct Route;
    static const std::vector<Route>& Routes();

    HttpResponse Answer(const HttpRequest& request);
    HttpResponse LogIn(const HttpRequest& request);
    const Session* FindSession(const HttpRequest& request) const;

    HttpResponse ReadOrder(const Call& call);
    HttpResponse SaveOrder(const Call& call);
    void ForgetPlans(const std::vector<std::string>& before, const std::vector<std::string>& order) const;
    HttpResponse ReadAll(const Call& call);
    HttpResponse ReadOld(const Call& call);
    HttpResponse ReadUnbalanceable(const Call& call);
    HttpResponse ReadLevel(const Call& call);
    HttpResponse SaveLevel(const Call& call);
    HttpResponse RenameLevel(const Call& call);
    HttpResponse RetireLevel(const Call& call);
    HttpResponse ReadSlots(const Call& call);
    HttpResponse SaveSlot(const Call& call);
    HttpResponse ReadTests(const Call& call);
    HttpResponse SaveTests(const Call& call);
    HttpResponse SaveThumbnail(const Call& call);
    HttpResponse ReadThumbnail(const std::string& name) const;

    // What a level has besides its definition.
    struct Plan {
        std::string id;
        int winRatio = 25; // until somebody plans another
        bool balanceable = true;

        template<class Archive> void Fields(Archive& a) {
            a("id", id)("winRatio", winRatio)("balanceable", balanceable);
        }
    };
    using Plans = std::map<std::string, Plan>; // those of the playground begin with "playground/"
    template<class Record> std::vector<Record> ReadRecords(const RecordFile& file) const;
    Plans ReadPlans() const;
    void SavePlans(const Plans& plans) const;
    std::string LevelReply(const std::string& id, const std::string& definition, const Plans& plans) const;
    std::string ListReply(const RecordFolder& levels) const;
    void CheckLetters(const std::string& id, const RecordFolder& levels) const;
    std::string Store(const Call& call, const std::string& id);

    Settings settings;
    LevelFolder game;
    RecordFolder thumbnails;
    std::mutex lock;
    std::map<std::string, Session> sessions;
};

}
