#include "backend/LocalBackend.h"

#include "backend/Booking.h"
#include "backend/Guests.h"
#include "base/Clock.h"
#include "base/Contains.h"
#include "player/AccountComparison.h"
#include "player/calls/FriendCalls.h"
#include "player/calls/Login.h"

#include <condition_variable>
#include <cstdio>

namespace ORVO {

namespace {

// Codes that the game tells apart.
constexpr int NoSuchAccount = 1001;
constexpr int LinkedToAnother = 1011; // the account has another social login
constexpr int LinkedElsewhere = 1012; // this login or device opens another account
constexpr int InvalidToken = 1013;
constexpr int AppleLinkedElsewhere = 1184;
constexpr int NotLoggedIn = 1074; // makes the game log in afresh
constexpr int Unavailable = 1123; // makes it try again
constexpr int InvalidCall = 1000;

constexpr std::int64_t SessionSeconds = 7 * 24 * 3600;
// Told to the game, which logs in anew when the player comes back to it near the end: the next day has a
// present and events of its own.
constexpr std::int64_t TokenSeconds = 24 * 3600;

struct Refused : Error {
    Refused(int code, const std::string& text) : Error(text), Code(code) {}
    int Code;
};

const Function* FindFunction(const std::string& name) {
    for (const Functions* area : {&GuestFunctions(), &LevelFunctions(), &PlayerFunctions(),
                                  &SocialFunctions(), &StoryFunctions(), &WorldFunctions()})
        if (const Function* function = area->Find(name))
            return function;
    return nullptr;
}

// Each round of an offer is an offer of its own.
std::string Numbered(const std::string& offer, const Recurring::Round& round) {
    return offer + " " + ToText(round.Number);
}

// What a function answers that has failed from the inside.
Json Failure(const std::string& function, const std::string& kind, const std::string& message) {
    Calls::ExecuteFunction::Answer answer;
    answer.FunctionName = function;
    answer.Error = {kind, message, message};
    return ToJson(answer);
}

constexpr const char* ShownLogin = "shown"; // one that opens another account than that of who has shown it

AccountComparison::Details Describe(Account account, Title title, std::int64_t now) {
    account.Terms.Bring(account, title);
    return {account.Id,
            account.Clock.Login,
            account.Player.CurrentLevel,
            account.Player.Coins.GetRealValue(),
            account.Player.Diamonds.GetRealValue(),
            Rules::CurrentSeason(account.Player, title, now)
                ? std::optional(account.Player.StarPassState.Progress)
                : std::nullopt};
}

// Nobody looks into an account by its name alone: who asks has just shown the login that opens it.
void Compare(Accounts& accounts, Booking& booking, const std::string& other, const std::string& login) {
    if (other.empty() || login.empty() || accounts.Find(ShownLogin, login) != booking.Account.Id)
        throw Error("This login hasn't been shown");
    accounts.Unlink(ShownLogin, booking.Account.Id);
    booking.Result =
        ToJson(AccountComparison{Describe(booking.Account, booking.Title, booking.Now),
                                 Describe(accounts.Load(other, booking.Title), booking.Title, booking.Now)});
}

// None: there is no such player.
std::optional<PlayerProfile> FindProfile(Accounts& accounts, const std::string& id) {
    auto rows =
        accounts.Storage().Query("SELECT value FROM records WHERE account = ? AND name = 'Profile'", id);
    if (!rows.Next())
        return {};
    try {
        return FromJson<PlayerProfile>(Json::ParseOrThrow(rows.Text(0)));
    } catch (const Error&) {
        return PlayerProfile(); // without a name
    }
}

std::vector<FriendInfo> FriendsOf(Accounts& accounts, const Account& account, const Title& title) {
    std::vector<FriendInfo> friends = title.Friends;
    for (const auto& [id, friendship] : account.Friends)
        if (std::optional<PlayerProfile> profile = FindProfile(accounts, id))
            friends.push_back({id, profile->DisplayName.value_or(""), {}, {profile->AvatarUrl}});
    return friends;
}

// An invitation's link may name anybody: it counts when that is another player. Nobody has to hear of it when
// it doesn't.
void AddFriend(Accounts& accounts, Booking& booking, const std::string& id) {
    Account& player = booking.Account;
    if (id == player.Id || player.Friends.Contains(id) || !FindProfile(accounts, id))
        return;
    player.Friends.Set(id, {});
    booking.ForFriends.emplace_back(id, [me = player.Id](Account& other) {
        other.Friends[me]; // with what there may be already
    });
}

// The function's name where the call runs one.
std::string NameOf(const std::string& endpoint, const Json& arguments) {
    try {
        if (endpoint == Endpoint::ExecuteFunction)
            return FromJson<Calls::ExecuteFunction>(arguments).FunctionName;
    } catch (const Error&) { // the call itself will say what is wrong
    }
    return endpoint;
}

}

LocalBackend::LocalBackend(Settings given)
    : settings(std::move(given)),
      levels(settings.AssetFolder + "/levels", [this](const std::string& line) { settings.Log(line); }),
      plan(settings.AssetFolder, levels.Count()), title(plan),
      accounts(settings.DataFolder + "/backend.db"), visit{Clock::Utc(), Clock::Utc()},
      loginSinceStart(Clock::SinceStart()) {
    if (!settings.Log)
        settings.Log = [](const std::string& line) { std::fprintf(stderr, "%s\n", line.c_str()); };
    for (const std::string& problem : title.Problems)
        settings.Log(problem);
    // Whoever has played here last hears at once when something of it can't be read any more.
    Database::Transaction transaction(accounts.Storage());
    if (std::string player = accounts.Find(Accounts::Device, accounts.LastDevice()); !player.empty()) {
        Account account = accounts.Load(player, title);
        visit.Time = accounts.TimeOf(account, visit.Machine);
        if (!accounts.Unreadable.empty())
            accounts.Save(account);
    }
    transaction.Commit();
    hasLostValues = !accounts.Unreadable.empty();
    ReportUnreadable();
    if (!Clock::IsVirtual())
        watch = std::jthread([this](std::stop_token ends) { Watch(ends); });
}

LocalBackend::~LocalBackend() {
    std::lock_guard hold(lock);
    KeepVisit();
}

// A game that is killed can't say until when somebody was there.
void LocalBackend::Watch(std::stop_token ends) {
    std::condition_variable_any minute;
    std::unique_lock hold(lock);
    while (!minute.wait_for(hold, ends, std::chrono::minutes(1), [&] { return ends.stop_requested(); }))
        KeepVisit();
}

void LocalBackend::KeepVisit() {
    if (playing.empty())
        return;
    try {
        Database::Transaction transaction(accounts.Storage());
        accounts.KeepVisit(playing, SoFar());
        transaction.Commit();
    } catch (const std::exception&) { // the next start reckons from the last one
    }
}

void LocalBackend::ReportUnreadable() {
    for (const std::string& problem : std::exchange(accounts.Unreadable, {}))
        settings.Log("The saved game can't be read as a whole: " + problem);
}

std::vector<Notice> LocalBackend::Notices() const {
    std::vector<Notice> notices;
    if (!accounts.FileNotice().Term.empty())
        notices.push_back(accounts.FileNotice());
    if (hasLostValues)
        notices.push_back({"SAVED_GAME/VALUES_MISSING"});
    if (!title.Problems.empty())
        notices.push_back({"SAVED_GAME/DAMAGED_GAME", Join(title.Problems, "\n")});
    return notices;
}

void LocalBackend::FailNext(const std::string& name, const Fault& fault) {
    std::lock_guard hold(lock);
    faults.emplace_back(name, fault);
}

std::optional<Fault> LocalBackend::TakeFault(const std::string& name) {
    for (auto entry = faults.begin(); entry != faults.end(); ++entry)
        if (entry->first == name || entry->first.empty()) { // "": whichever call comes next
            Fault fault = entry->second;
            faults.erase(entry);
            return fault;
        }
    return std::nullopt;
}

const LocalBackend::Session* LocalBackend::FindSession(const std::string& ticket) const {
    auto found = sessions.find(ticket);
    return found != sessions.end() && found->second.End > Clock::SinceStart() ? &found->second : nullptr;
}

CallReply LocalBackend::Call(const std::string& endpoint, const Json& arguments, const std::string& ticket) {
    std::lock_guard hold(lock);
    std::string name = NameOf(endpoint, arguments);
    std::optional<Fault> fault = TakeFault(name);
    CallReply reply;
    if (fault && !fault->ExecutionError.empty() && endpoint == Endpoint::ExecuteFunction)
        reply.Result = Failure(name, fault->ExecutionError, "As ordered");
    else if (fault && (fault->Code != 0 || !fault->ExecutionError.empty())) // other calls fail as a whole
        reply.Error = CallError{fault->Code ? fault->Code : Unavailable, "As ordered", endpoint, {}};
    else
        reply = Answer(endpoint, arguments, ticket);
    if (fault) {
        reply.Delay = fault->Delay;
        reply.Lost = fault->Lost;
    }
    return reply;
}

CallReply LocalBackend::Answer(const std::string& endpoint, const Json& arguments,
                               const std::string& ticket) {
    CallReply reply;
    try {
        if (endpoint == Endpoint::LoginWithDevice) {
            auto login = FromJson<Calls::LoginWithDevice>(arguments);
            reply.Result = LogIn(Accounts::Device, login.DeviceId, login.CreateAccount);
            return reply;
        }
        // Nobody but the player's own machine vouches for these two: their tokens are the users' ids.
        if (endpoint == Endpoint::LoginWithSocial) {
            auto login = FromJson<Calls::LoginWithSocial>(arguments);
            reply.Result = LogIn(Accounts::Social, login.AccessToken, login.CreateAccount);
            return reply;
        }
        if (endpoint == Endpoint::LoginWithApple) {
            auto login = FromJson<Calls::LoginWithApple>(arguments);
            reply.Result = LogIn(Accounts::Apple, login.IdentityToken, login.CreateAccount);
            return reply;
        }
        const Session* session = FindSession(ticket);
        if (!session)
            throw Refused(NotLoggedIn, "The session has ended");
        if (endpoint == Endpoint::ExecuteFunction)
            reply.Result = ExecuteFunction(*session, arguments);
        else if (endpoint == Endpoint::LinkDevice) {
            auto link = FromJson<Calls::LinkDevice>(arguments);
            Link(*session, Accounts::Device, link.DeviceId, link.ForceLink);
        } else if (endpoint == Endpoint::LinkSocial) {
            auto link = FromJson<Calls::LinkSocial>(arguments);
            Link(*session, Accounts::Social, link.AccessToken, link.ForceLink);
        } else if (endpoint == Endpoint::LinkApple) {
            auto link = FromJson<Calls::LinkApple>(arguments);
            Link(*session, Accounts::Apple, link.IdentityToken, link.ForceLink);
        } else if (endpoint == Endpoint::UnlinkSocial)
            accounts.Unlink(Accounts::Social, session->Account);
        else if (endpoint == Endpoint::UnlinkApple)
            accounts.Unlink(Accounts::Apple, session->Account);
        else if (const Function* function = PlayerEndpoints().Find(endpoint)) {
            Database::Transaction transaction(accounts.Storage());
            reply.Result = Book(session->Account, endpoint, *function, arguments);
            transaction.Commit();
        } else
            throw Refused(InvalidCall, "There is no such call");
    } catch (const Refused& error) {
        reply.Error = CallError{error.Code, error.what(), endpoint, {}};
    } catch (const DatabaseError& error) {
        settings.Log(error.what());
        reply.Error = CallError{Unavailable, error.what(), endpoint, {}};
    } catch (const std::exception& error) {
        reply.Error = CallError{InvalidCall, error.what(), endpoint, {}};
    }
    return reply;
}

Json LocalBackend::LogIn(const std::string& kind, const std::string& id, bool createAccount) {
    if (id.empty())
        throw Refused(InvalidToken, "Nothing to log in with");
    Database::Transaction transaction(accounts.Storage());
    std::string account = accounts.Find(kind, id);
    bool isNew = account.empty();
    if (isNew) {
        if (!createAccount)
            throw Refused(NoSuchAccount, "There is no such account");
        account = accounts.Create(title, Now());
        accounts.Link(kind, id, account);
    }
    transaction.Commit();

    Session session{account, RandomToken(), Clock::SinceStart() + SessionSeconds};
    std::string ticket = RandomToken();
    DirectFunctionSettings direct{std::string("https://") + Host + "/"};
    Calls::LoginAnswer answer;
    answer.PlayerId = account;
    answer.SessionTicket = ticket;
    answer.EntityToken = {{account, "player"}, session.EntityToken, Now() + TokenSeconds * 1000};
    answer.NewlyCreated = isNew;
    answer.Payload.TitleData.Set(DirectFunctionSettings::Key, ToJson(direct).Dump());
    std::erase_if(sessions, [](const auto& old) { return old.second.End <= Clock::SinceStart(); });
    sessions[ticket] = std::move(session);
    return ToJson(answer);
}

void LocalBackend::Link(const Session& session, const std::string& kind, const std::string& id, bool force) {
    if (id.empty())
        throw Refused(InvalidToken, "Nothing to link");
    Database::Transaction transaction(accounts.Storage());
    std::string owner = accounts.Find(kind, id);
    if (!force && !owner.empty() && owner != session.Account) {
        if (kind != Accounts::Device) {
            accounts.Unlink(ShownLogin, session.Account);
            accounts.Link(ShownLogin, id, session.Account);
            transaction.Commit();
        }
        throw Refused(kind == Accounts::Apple ? AppleLinkedElsewhere : LinkedElsewhere,
                      "This opens another account");
    }
    if (kind != Accounts::Device && owner != session.Account) {
        if (!force && !accounts.FindLink(kind, session.Account).empty())
            throw Refused(LinkedToAnother, "The account has another login of this kind");
        accounts.Unlink(kind, session.Account);
    }
    accounts.Link(kind, id, session.Account);
    transaction.Commit();
}

// --- Functions ---

Json LocalBackend::ExecuteFunction(const Session& session, const Json& arguments) {
    const auto call = FromJson<Calls::ExecuteFunction>(arguments);
    const std::string& name = call.FunctionName;
    auto fail = [&](const char* kind, const std::string& message) {
        settings.Log(name + " failed: " + message);
        return Failure(name, kind, message);
    };
    // These see more than the player's own account.
    const Functions withOthers = {
        {Calls::CompareSocialAccounts::Name, {[this](Booking& booking, const Json& parameters) {
             std::string login = FromJson<Calls::CompareSocialAccounts>(parameters).SocialId;
             Compare(accounts, booking, accounts.Find(Accounts::Social, login), login);
         }}},
        {Calls::CompareAccounts::Name, {[this](Booking& booking, const Json& parameters) {
             std::string other = FromJson<Calls::CompareAccounts>(parameters).OtherPlayerId;
             Compare(accounts, booking, other, accounts.FindLink(Accounts::Apple, other));
         }}},
        {Calls::AddFriend::Name, {[this](Booking& booking, const Json& parameters) {
             AddFriend(accounts, booking, FromJson<Calls::AddFriend>(parameters).Friend);
         }}}};
    const Function* function = withOthers.Find(name);
    if (!function)
        function = FindFunction(name);
    if (!function)
        return fail("FunctionNotFound", "There is no function of this name");
    try {
        const Json& parameters = call.FunctionParameter;
        Calls::ExecuteFunction::Mark mark;
        if (!parameters.IsNull())
            FromJson(parameters, mark);
        std::int64_t request = mark.Id;
        Calls::ExecuteFunction::Answer result;
        result.FunctionName = name;
        Database::Transaction transaction(accounts.Storage());
        if (std::optional<std::string> answer =
                mark.Attempt > 1 ? accounts.FindAnswer(session.Account, name, request) : std::nullopt) {
            result.FunctionResult = Json::ParseOrThrow(*answer);
            return ToJson(result);
        }
        result.FunctionResult = Book(session.Account, name, *function, parameters, request);
        if (request)
            accounts.KeepAnswer(session.Account, name, request, result.FunctionResult->Dump());
        transaction.Commit();
        return ToJson(result);
    } catch (const DatabaseError& error) {
        return fail("UnableToConnectToDatabase", error.what());
    } catch (const std::exception& error) {
        return fail("InvalidArguments", error.what());
    }
}

// A call may have waited for its turn, for hours without a connection, or for the next start. It counts from
// when the player acted: lives that have come back since are there.
Json LocalBackend::Book(const std::string& id, const std::string& name, const Function& function,
                        const Json& arguments, std::int64_t acted) {
    Account account = accounts.Load(id, title);
    const std::int64_t last = account.Clock.Time;
    const std::int64_t now = last <= acted && acted <= Now() ? acted : std::max(last, Now());
    std::vector<std::string> changed;
    if (acted) { // for a name or a language no time has to pass
        BringUpToDate(account, now);
        account.Clock.Time = now;
        changed = accounts.Save(account, Accounts::By::Time);
    }
    Booking booking(account, title, levels, now);
    booking.Friends = FriendsOf(accounts, account, title);
    function.Book(booking, arguments.IsNull() ? Json::EmptyObject() : arguments);
    if (acted)
        account.Terms.Keep(account.Player, title, now);
    for (const std::string& record : accounts.Save(account))
        changed.push_back(record);
    if (id == playing)
        accounts.KeepVisit(id, SoFar());
    for (const std::string& wanted : function.Answers)
        if (Contains(changed, wanted))
            booking.Result[wanted] = Json::ParseOrThrow(account.Texts.At(wanted));
    for (const auto& [to, change] : booking.ForFriends)
        if (FindProfile(accounts, to)) {
            Account other = accounts.Load(to, title);
            change(other);
            accounts.Save(other);
        }
    for (const std::string& drift : booking.Drifts)
        settings.Log("drift: " + name + ": " + drift);
    return std::move(booking.Result);
}

// The machine's clock may be put right, or wrong, at any moment. From one login to the next only the time
// that has passed counts; the game reckons the same way, so both always agree.
std::int64_t LocalBackend::Now() const { return visit.Time + SoFar().Lasts; }

PlayerClock::Visit LocalBackend::SoFar() const {
    return {visit.Time, visit.Machine, std::int64_t((Clock::SinceStart() - loginSinceStart) * 1000)};
}

// --- What is sold for money ---

namespace {

void CountOffer(Booking& booking, const StoreItem* sold) {
    if (const SpecialOffer* offer = sold ? sold->Offer() : nullptr; offer && offer->Returns)
        ++booking.Account.OffersBought[Numbered(offer->OfferId, offer->Returns->Latest(booking.Now))];
}

}

Json LocalBackend::GoodsOf(const std::string& product) const {
    return ToJson(plan.ItemCatalog.GoodsOf(product));
}

void LocalBackend::Deliver(const Purchase& purchase) {
    std::lock_guard hold(lock);
    if (TakeFault(Delivery))
        throw Error("As ordered");
    Database::Transaction transaction(accounts.Storage());
    if (!accounts.KeepPurchase(purchase, Now()))
        return;
    // The catalogue is damaged, or newer: the store tells again until somebody knows what was bought.
    const ItemCatalog goods = title.ItemCatalog.AsSold(purchase.Product, purchase.Goods);
    const CatalogItem* item = goods.Find(purchase.Product);
    if (!item)
        throw Error("\"" + purchase.Product + "\" was sold, and is nothing of the catalogue");
    Function buy = {[&](Booking& booking, const Json&) {
        booking.Grant(*item, goods);
        CountOffer(booking, title.Store.Find(purchase.Product));
    }};
    Book(purchase.Player, Delivery, buy, {}, Now());
    transaction.Commit();
}

// Offers come and go by the clock, and everybody may buy as many as are set.
StoreItems LocalBackend::StoreFor(Account& account, std::int64_t now) {
    StoreItems store = title.Store;
    OrderedMap<std::string, int> bought;
    for (StoreItem& item : store.Store)
        if (std::optional<SpecialOffer>& offer = item.CustomData.SpecialOffer; offer && offer->Returns) {
            Recurring::Round round = offer->Returns->Current(now);
            offer->StartTime = round.StartTime;
            offer->EndTime = round.EndTime;
            offer->OfferId = Numbered(offer->OfferId, round);
            if (!offer->MultiOfferId.empty())
                offer->MultiOfferId = Numbered(offer->MultiOfferId, round);
            if ((offer->TimesPurchased = account.OffersBought.Get(offer->OfferId)) > 0)
                bought.Set(offer->OfferId, offer->TimesPurchased);
            offer->Returns.reset();
        }
    account.OffersBought = bought; // those that are over are forgotten
    store.Delivered = accounts.LastTransactions(account.Id);
    return store;
}

// Nothing runs between the calls: what time has brought is worked out when one comes.
void LocalBackend::BringUpToDate(Account& account, std::int64_t now) {
    PlayerRecords& player = account.Player;
    account.Terms.Bring(account, title);
    player.Match3Events.Link(title.Events); // what nobody knows any more would spoil the game's login
    Rules::CurrentSeason(player, title, now);
    // The next one begins with its pass, by which the game reckons at once.
    player.Lives.SetMaxValue(Rules::MaximumLives(player.StarPassState, title, title.LivesWithStarPass));
    player.Lives.Recharge(now);
    Story::LimitWaits(player.Story, now);
    Guests::BringUpToDate(player.GuestBook, title, now);
    account.Terms.Keep(player, title, now);
}

std::string LocalBackend::RepairDeviceId(const std::string& id) {
    std::lock_guard hold(lock);
    std::string last = accounts.LastDevice();
    return last.empty() || !accounts.Find(Accounts::Device, id).empty() ? id : last;
}

Account LocalBackend::Stored(const std::string& player) {
    std::lock_guard hold(lock);
    return accounts.Load(player, title);
}

}
