#include "backend/Booking.h"
#include "backend/Title.h"
#include "player/calls/WorldCalls.h"

namespace ORVO {

namespace {

void SaveSeasonAndTime(Booking& booking, const Calls::SaveSeasonAndTime& call) {
    booking.Player.WorldState.CurrentEnvironmentSeason = EnvironmentSeason(call.Season);
    booking.Player.WorldState.CurrentEnvironmentTime = EnvironmentTime(call.Time);
}

void SetObjectState(Booking& booking, const Calls::SetObjectState& call) {
    booking.Player.WorldState.WorldObjectStates.Set(call.Object, call.State);
}

void RemoveObjectState(Booking& booking, const Calls::RemoveObjectState& call) {
    booking.Player.WorldState.WorldObjectStates.Remove(call.Object);
}

void AddFixStep(Booking& booking, const Calls::AddFixStep& call) {
    booking.Player.WorldState.AddFixStep(call.Group, call.Step);
}

void SetUpgradeChoice(Booking& booking, const Calls::SetUpgradeChoice& call) {
    booking.Player.WorldState.UpgradeGroupStates.Set(call.Group, call.Choice);
    // A decoration that a cutscene unlocks is reported in no other way.
    if (const std::string& unlock = call.Unlocks; !unlock.empty())
        booking.Grant({{ResourceType::Upgrade, unlock}});
}

void PurchaseUpgradeChoice(Booking& booking, const Calls::PurchaseUpgradeChoice& call) {
    const std::string& group = call.Group;
    int choice = call.Choice;
    const UpgradeGroupSettings& prices = booking.Title.UpgradeGroupSettings;
    if (!booking.Pay(Currency::Coins,
                     prices.GetPriceForTier(prices.GetPriceTierForUpgradeGroupChoice(group, choice)),
                     group + " " + ToText(choice)))
        return;
    booking.Player.WorldState.OwnShownChoice(group);
    booking.Player.WorldState.PurchaseUpgradeChoice(group, choice);
}

void RenameUpgradeChoice(Booking& booking, const Calls::RenameUpgradeChoice& call) {
    if (!booking.Player.WorldState.RenameUpgradeChoice(call.OldName, call.NewName))
        booking.Drift("no choice of \"" + call.OldName + "\" to take over");
}

void AddCharacter(Booking& booking, const Calls::AddCharacter& call) {
    booking.Player.WorldState.AddCharacter(call.Character);
}

void RemoveCharacter(Booking& booking, const Calls::RemoveCharacter& call) {
    booking.Player.WorldState.RemoveCharacter(call.Character);
}

void UpdateWorld(Booking& booking, const Calls::UpdateWorld& call) {
    for (const Calls::UpdateWorld::Update& update : call.Queue) {
        const Function* function = WorldFunctions().Find(update.Function);
        if (!function || update.Function == call.Name)
            throw Error("\"" + update.Function + "\" can't be queued");
        function->Book(booking, update.Parameters);
    }
}

}

const Functions& WorldFunctions() {
    static const Functions functions = {
        Books(SaveSeasonAndTime),   Books(SetObjectState),   Books(RemoveObjectState),
        Books(AddFixStep),          Books(SetUpgradeChoice), Books(PurchaseUpgradeChoice),
        Books(RenameUpgradeChoice), Books(AddCharacter),     Books(RemoveCharacter),
        Books(UpdateWorld),
    };
    return functions;
}

}
