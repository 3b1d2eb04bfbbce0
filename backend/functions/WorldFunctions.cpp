#include "backend/Booking.h"
#include "backend/Title.h"

namespace ORVO {

namespace {

void SaveSeasonAndTime(Booking& booking, const Arguments& arguments) {
    booking.Player.WorldState.CurrentEnvironmentSeason = EnvironmentSeason(arguments.Int("season"));
    booking.Player.WorldState.CurrentEnvironmentTime = EnvironmentTime(arguments.Int("time"));
}

void SetObjectState(Booking& booking, const Arguments& arguments) {
    booking.Player.WorldState.WorldObjectStates.Set(arguments.Text("name"), arguments.Bool("state"));
}

void RemoveObjectState(Booking& booking, const Arguments& arguments) {
    booking.Player.WorldState.WorldObjectStates.Remove(arguments.Text("name"));
}

void AddFixStep(Booking& booking, const Arguments& arguments) {
    booking.Player.WorldState.AddFixStep(arguments.Text("name"), arguments.Int("step"));
}

void SetUpgradeChoice(Booking& booking, const Arguments& arguments) {
    booking.Player.WorldState.UpgradeGroupStates.Set(arguments.Text("name"), arguments.Int("choice"));
    // A decoration that a cutscene unlocks is reported in no other way.
    if (const std::string& unlock = arguments.Text("unlock_id"); !unlock.empty())
        booking.Grant({{ResourceType::Upgrade, unlock}});
}

void PurchaseUpgradeChoice(Booking& booking, const Arguments& arguments) {
    const std::string& group = arguments.Text("name");
    int choice = arguments.Int("choice");
    const UpgradeGroupSettings& prices = booking.Title.UpgradeGroupSettings;
    booking.Pay(Currency::Coins,
                prices.GetPriceForTier(prices.GetPriceTierForUpgradeGroupChoice(group, choice)),
                group + " " + ToText(choice));
    booking.Player.WorldState.OwnShownChoice(group);
    booking.Player.WorldState.PurchaseUpgradeChoice(group, choice);
}

void RenameUpgradeChoice(Booking& booking, const Arguments& arguments) {
    if (!booking.Player.WorldState.RenameUpgradeChoice(arguments.Text("oldName"), arguments.Text("newName")))
        booking.Drift("no choice of \"" + arguments.Text("oldName") + "\" to take over");
}

void AddCharacter(Booking& booking, const Arguments& arguments) {
    booking.Player.WorldState.AddCharacter(arguments.Text("character"));
}

void RemoveCharacter(Booking& booking, const Arguments& arguments) {
    booking.Player.WorldState.RemoveCharacter(arguments.Text("character"));
}

// What a cutscene changed, all at once at its end.
void UpdateQueue(Booking& booking, const Arguments& arguments) {
    for (const Json& update : arguments.Get("queue").Items()) {
        const std::string& name = update.At("Function").AsText();
        const Function* function = WorldFunctions().Find(name);
        if (!function || function->Book == UpdateQueue)
            throw Error("\"" + name + "\" can't be queued");
        function->Book(booking, Arguments(update.At("Parameters")));
    }
}

}

const Functions& WorldFunctions() {
    static const Functions functions = {
        {"World-SaveSeasonAndTime", {SaveSeasonAndTime}},
        {"World-SetObjectState", {SetObjectState}},
        {"World-RemoveObjectState", {RemoveObjectState}},
        {"World-AddFixStep", {AddFixStep}},
        {"World-SetUpgradeChoice", {SetUpgradeChoice}},
        {"World-PurchaseUpgradeChoice", {PurchaseUpgradeChoice}},
        {"World-RenameUpgradeChoice", {RenameUpgradeChoice}},
        {"World-AddCharacter", {AddCharacter}},
        {"World-RemoveCharacter", {RemoveCharacter}},
        {"World-UpdateQueue", {UpdateQueue}},
    };
    return functions;
}

}
