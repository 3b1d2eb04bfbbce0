#pragma once

#include "base/Exchange.h"
#include "player/Resource.h"
#include "player/calls/Call.h"

// Calls about the account itself. They are no functions, and go to the backend past the names that those
// have.
namespace ORVO {

struct EntityKey {
    std::string Id, Type;

    template<class Archive> void Fields(Archive& a) { a("Id", Id)("Type", Type); }
};

// A record of the player as the backend sends it.
struct StoredRecord {
    std::string Value; // JSON

    template<class Archive> void Fields(Archive& a) { a("Value", Value); }
};

// Where the functions are served that answer without the line of reports, and under which names. For all
// players, or for this one.
struct DirectFunctionSettings {
    static constexpr const char* Key = "DirectFunctionSettings";
    std::string ServerUrl; // the function's name is appended as it stands
    OrderedMap<std::string, std::string> Overwrites;

    template<class Archive> void Fields(Archive& a) { a("ServerUrl", ServerUrl)("Overwrites", Overwrites); }
};

// A message to all players, with an optional present.
struct TitleNewsItem {
    struct Content {
        std::string Message;
        ORVO::Resources Rewards;

        template<class Archive> void Fields(Archive& a) { a("Message", Message)("Rewards", Rewards); }
    };

    std::string NewsId;
    std::string Title;
    std::string Body; // JSON with the content
    std::int64_t Timestamp = 0;
    Content SerializedBody;

    template<class Archive> void Fields(Archive& a) {
        a("NewsId", NewsId)("Title", Title)("Body", Body)("Timestamp", Timestamp);
    }
};

// What the backend says about a moment at which an advert is offered.
struct AdPlacementDetails {
    std::string PlacementId, PlacementName;
    std::string RewardId, RewardName;
    std::string RewardDescription; // JSON with the rewards
    std::string RewardAssetUrl;
    std::optional<int> PlacementViewsRemaining, PlacementViewsResetMinutes; // none: no limit
    ORVO::Resources Rewards;

    template<class Archive> void Fields(Archive& a) {
        a("PlacementId", PlacementId)("PlacementName", PlacementName)("RewardId", RewardId);
        a("RewardName", RewardName)("RewardDescription", RewardDescription);
        a("RewardAssetUrl", RewardAssetUrl)("PlacementViewsRemaining", PlacementViewsRemaining);
        a("PlacementViewsResetMinutes", PlacementViewsResetMinutes);
    }
};

}

namespace ORVO::Calls {

// --- What carries all the others, whose names don't begin with a slash ---

struct FunctionFailure {
    std::string Error, Message, StackTrace = "Unknown";

    template<class Archive> void Fields(Archive& a) {
        a("Error", Error)("Message", Message)("StackTrace", StackTrace);
    }
};

struct ExecuteFunction {
    static constexpr const char* Name = Endpoint::ExecuteFunction;

    // Goes with the fields of each function. Its `Id` is also when the player acted: it counts from then.
    struct Mark {
        std::string Version, TitleDataVersion; // of the game
        std::int64_t Id = 0;                   // a call that comes again is booked once; 0: it won't
        int Attempt = 1;

        template<class Archive> void Fields(Archive& a) {
            a("version", Version)("title_data_version", TitleDataVersion)("req_id", Id)("req_attempt",
                                                                                        Attempt);
        }

        Json With(Json fields) const { // of the function
            const Json mark = ToJson(*this);
            for (const Json::Member& member : mark.Members())
                fields[member.Name] = member.Value;
            return fields;
        }
    };

    EntityKey Entity;
    std::string FunctionName;
    Json FunctionParameter;
    bool GeneratePlayStreamEvent = true;

    template<class Archive> void Fields(Archive& a) {
        a("Entity", Entity)("FunctionName", FunctionName)("FunctionParameter", FunctionParameter);
        a("GeneratePlayStreamEvent", GeneratePlayStreamEvent);
    }

    struct Answer {
        std::string FunctionName;
        std::optional<Json> FunctionResult;
        std::optional<FunctionFailure> Error;

        template<class Archive> void Fields(Archive& a) {
            a("FunctionName", FunctionName)("FunctionResult", FunctionResult)("Error", Error);
        }
    };
};

// --- Logins: with the device, or with the social network ---

struct LoginAnswer {
    struct EntityTokenInfo {
        EntityKey Entity;
        std::string Token;
        std::int64_t Expiry = 0;

        template<class Archive> void Fields(Archive& a) {
            a("Entity", Entity)("Token", Token)("Expiry", Expiry);
        }
    };
    struct Data {
        OrderedMap<std::string, std::string> TitleData;
        OrderedMap<std::string, StoredRecord> UserReadOnlyData;

        template<class Archive> void Fields(Archive& a) {
            a("TitleData", TitleData)("UserReadOnlyData", UserReadOnlyData);
        }
    };

    std::string PlayerId;
    std::string SessionTicket;
    EntityTokenInfo EntityToken;
    bool NewlyCreated = false;
    Data Payload;

    template<class Archive> void Fields(Archive& a) {
        a("PlayerId", PlayerId)("SessionTicket", SessionTicket)("EntityToken", EntityToken);
        a("NewlyCreated", NewlyCreated)("Payload", Payload);
    }
};

struct LoginWithDevice {
    static constexpr const char* Name = Endpoint::LoginWithDevice;
    using Answer = LoginAnswer;
    std::string DeviceId, DeviceModel;
    bool CreateAccount = false;
    std::string TitleId;
    std::vector<std::string> ReadOnlyKeys, TitleKeys;

    template<class Archive> void Fields(Archive& a) {
        a("DeviceId", DeviceId)("DeviceModel", DeviceModel)("CreateAccount", CreateAccount);
        a("TitleId", TitleId)("ReadOnlyKeys", ReadOnlyKeys)("TitleKeys", TitleKeys);
    }
};

struct LoginWithSocial {
    static constexpr const char* Name = Endpoint::LoginWithSocial;
    using Answer = LoginAnswer;
    std::string AccessToken;
    bool CreateAccount = false;

    template<class Archive> void Fields(Archive& a) {
        a("AccessToken", AccessToken)("CreateAccount", CreateAccount);
    }
};

struct LoginWithApple {
    static constexpr const char* Name = Endpoint::LoginWithApple;
    using Answer = LoginAnswer;
    std::string IdentityToken;
    bool CreateAccount = false;

    template<class Archive> void Fields(Archive& a) {
        a("IdentityToken", IdentityToken)("CreateAccount", CreateAccount);
    }
};

// `ForceLink` takes it away from the account that it has opened until now.
struct LinkDevice {
    static constexpr const char* Name = Endpoint::LinkDevice;
    std::string DeviceId, DeviceModel;
    bool ForceLink = false;

    template<class Archive> void Fields(Archive& a) {
        a("DeviceId", DeviceId)("DeviceModel", DeviceModel)("ForceLink", ForceLink);
    }
};
struct LinkSocial {
    static constexpr const char* Name = Endpoint::LinkSocial;
    std::string AccessToken;
    bool ForceLink = false;

    template<class Archive> void Fields(Archive& a) { a("AccessToken", AccessToken)("ForceLink", ForceLink); }
};

struct LinkApple {
    static constexpr const char* Name = Endpoint::LinkApple;
    std::string IdentityToken;
    bool ForceLink = false;

    template<class Archive> void Fields(Archive& a) {
        a("IdentityToken", IdentityToken)("ForceLink", ForceLink);
    }
};

struct UnlinkSocial : WithoutFields {
    static constexpr const char* Name = Endpoint::UnlinkSocial;
};
struct UnlinkApple : WithoutFields {
    static constexpr const char* Name = Endpoint::UnlinkApple;
};

// --- Who the player is ---

struct SetDisplayName {
    static constexpr const char* Name = Endpoint::SetDisplayName;
    std::string DisplayName;

    template<class Archive> void Fields(Archive& a) { a("DisplayName", DisplayName); }
};

struct SetAvatarUrl {
    static constexpr const char* Name = Endpoint::SetAvatarUrl;
    std::string ImageUrl;

    template<class Archive> void Fields(Archive& a) { a("ImageUrl", ImageUrl); }
};

struct SetLanguage {
    static constexpr const char* Name = Endpoint::SetLanguage;
    EntityKey Entity;
    std::string Language;

    template<class Archive> void Fields(Archive& a) { a("Entity", Entity)("Language", Language); }
};

struct SetContactEmail {
    static constexpr const char* Name = Endpoint::SetContactEmail;
    std::string EmailAddress;

    template<class Archive> void Fields(Archive& a) { a("EmailAddress", EmailAddress); }
};
struct RemoveContactEmail : WithoutFields {
    static constexpr const char* Name = Endpoint::RemoveContactEmail;
};

struct WriteEvent { // for those who count what players do
    static constexpr const char* Name = Endpoint::WriteEvent;
    static constexpr bool Matters = true;
    std::string EventName;
    Json Body;

    template<class Archive> void Fields(Archive& a) { a("EventName", EventName)("Body", Body); }
};

struct RegisterPush { // where messages from outside reach this device
    static constexpr const char* Name = Endpoint::RegisterPush;
    std::string DeviceToken;

    template<class Archive> void Fields(Archive& a) { a("DeviceToken", DeviceToken); }
};

struct UpdateUserData { // texts that the game keeps there for itself
    static constexpr const char* Name = Endpoint::UpdateUserData;
    OrderedMap<std::string, std::string> Data;

    template<class Archive> void Fields(Archive& a) { a("Data", Data); }
};

// --- News and adverts ---

struct GetTitleNews {
    static constexpr const char* Name = Endpoint::GetTitleNews;
    int Count = 0;

    template<class Archive> void Fields(Archive& a) { a("Count", Count); }

    struct Answer {
        std::vector<TitleNewsItem> News; // the newest first

        template<class Archive> void Fields(Archive& a) { a("News", News); }
    };
};

struct GetAdPlacements {
    static constexpr const char* Name = Endpoint::GetAdPlacements;
    std::optional<Json> Identifier; // {Name}; none: all of them
    std::string AppId;

    template<class Archive> void Fields(Archive& a) { a("Identifier", Identifier)("AppId", AppId); }

    struct Answer {
        std::vector<AdPlacementDetails> AdPlacements;

        template<class Archive> void Fields(Archive& a) { a("AdPlacements", AdPlacements); }
    };
};

struct ReportAdActivity { // an advert has been opened or closed
    static constexpr const char* Name = Endpoint::ReportAdActivity;
    enum class Kind { Opened, Closed };
    std::string PlacementId, RewardId;
    Kind Activity = Kind::Opened;

    template<class Archive> void Fields(Archive& a) {
        a("PlacementId", PlacementId)("RewardId", RewardId)("Activity", Activity);
    }
};

struct RewardAdActivity { // an advert was watched to its end
    static constexpr const char* Name = Endpoint::RewardAdActivity;
    static constexpr bool Matters = true;
    using Answer = AdPlacementDetails;
    std::string PlacementId, RewardId;

    template<class Archive> void Fields(Archive& a) { a("PlacementId", PlacementId)("RewardId", RewardId); }
};

}
