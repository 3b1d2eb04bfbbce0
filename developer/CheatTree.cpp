/*
 * Builds the tree of the developers' menu: entries with a label and an action, and branches with
 * further entries, some of them tied to a scene. MakeCheats puts it together anew from one
 * function per branch, so labels and lists show the state at that moment, while the actions look
 * up the objects they need only when pressed. Actions that need the designers' levels may have to
 * wait for a login in the editor. They are put aside in one shared variable, and
 * GoOnBehindTheDoor, which has to be called regularly, carries them out or drops them.
 */
#include "developer/CheatTree.h"

#include "base/Contains.h"
#include "developer/AutoPlayStory.h"
#include "developer/BoardCheats.h"
#include "developer/Diagnostics.h"
#include "developer/LevelSelectUI.h"
#include "editor/service/LevelMappingNetworkService.h"
#include "kit/SceneChange.h"
#include "kit/StringUtils.h"
#include "match3/scene/display/bars/Match3UI.h"
#include "match3/scene/display/bars/PowerUpsGUI.h"
#include "match3/scene/play/Match3Game.h"
#include "platform/Engine.h"
#include "platform/Files.h"
#include "platform/Http.h"
#include "platform/Localisation.h"
#include "platform/Scenes.h"
#include "platform/services/Adverts.h"
#include "platform/services/GameBackend.h"
#include "session/CurrentTitle.h"
#include "session/GameRoot.h"
#include "session/Player.h"
#include "session/ServerTime.h"
#include "session/services/AdsManager.h"
#include "session/services/NotificationManager.h"
#include "session/services/SocialLogin.h"
#include "world/objects/UpgradeGroup.h"
#include "world/objects/WeatherControl.h"

namespace ORVO {

namespace {

using LevelEditor::LevelMappingNetworkService;

// A branch has no action of its own, so that stays empty. Without a scene it isn't tied to one.
Cheat Branch(std::string label, std::vector<Cheat> children, const char* scene = nullptr) {
    return {std::move(label), {}, std::move(children), scene};
}

// Of what only a backend could do, and ours doesn't: the entry is there, and nothing happens.
const std::function<void()> NoEffect = [] {};

void GiveItem(const char* id) { Player::Instance.AddRewardItems({{ResourceType::Item, id, 1}}, true); }

void GetAllUpgrades() {
    std::vector<std::string>& unlocked = Player::Instance.UnlockedUpgrades;
    for (const UpgradeGroup* group : Scenes::All<UpgradeGroup>(true))
        for (const UpgradeChoice& choice : group->UpgradeChoices)
            if (!choice.UnlockId.empty() && !Contains(unlocked, choice.UnlockId))
                unlocked.push_back(choice.UnlockId);
}

void Reset() {
    // The player is reset before the scene is loaded, so that the new scene starts with the fresh
    // one.
    GameRoot::ResetPlayer(true);
    SceneChange::Instance->LoadScene("Welcome", true);
}

// Holds one action at most: a later one takes the place of one that still waits. Empty means that
// nothing is waiting.
std::function<void()> behindTheDoor;

// The way to the designers' levels leads through the editor's door: what needs them is done behind it.
bool HasToLogIn(std::function<void()> then) {
    // False lets the caller go on at once. True means that its work has been put aside and the
    // editor is being loaded, so the caller has to return without doing anything more.
    if (LevelEditor::EditorSession::Instance.LoggedIn)
        return false;
    behindTheDoor = std::move(then);
    SceneChange::Instance->LoadScene("Editor", true);
    return true;
}

// Levels for a look at something rare, from the designers' playground.
void PlayTestLevel(const std::string& id) {
    // What is put aside is this same function with a copy of the id. After the login it starts
    // from the beginning, and this time gets past the question.
    if (HasToLogIn([id] { PlayTestLevel(id); }))
        return;
    LevelMappingNetworkService::Instance.LoadLevelEditorLevelFromServer(
        *GameRoot::Instance, id, false, [id](const auto& outcome, LevelEditor::LevelPtr level) {
            // The order of the tests matters: the level may be null, and it must have a layout
            // before the first one is taken below. The message names the id and the reason that
            // came with the outcome.
            if (!outcome.Done || !level || level->definition.Layouts.empty())
                return Log::Write(Format("The level {0} can't be played. {1}", id, outcome.Reason));
            // The level is played with its first layout, whatever others it has.
            level->definition.Layout = level->definition.Layouts.front().Grid;
            Player::Instance.SetEditorLevel(level, Match3::DifficultyLevel::Medium);
            SceneChange::Instance->LoadScene("Match3", true);
        });
}

// Into the folder "Levels" of the saved game.
void CopyLevels() {
    if (HasToLogIn(CopyLevels))
        return;
    LevelMappingNetworkService::Instance.UpdateLevelMappingFromServer(*GameRoot::Instance, [] {
        Log::Write("The levels have been copied to " + Files::Folder() + "/Levels");
    });
}

Cheat Match3Menu() {
    std::vector<Cheat> colours;
    // The number is the size of the list before the entry is added, so "None" gets 0 and "Locked?"
    // gets 4. These are the modes of ShowTileColours: a new name must go where its mode stands
    // there.
    for (const char* name : {"None", "Current Block", "Reserved Block", "Reserved?", "Locked?"})
        colours.push_back({name, [mode = int(colours.size())] { Cheats::Instance->TileDebugMode = mode; }});
    std::vector<Cheat> earlier;
    // Labels count from 1 and boards from 0: "1 Back" asks for board 0, the latest.
    for (int i = 0; i < BoardCheats::KeptBoards; ++i)
        earlier.push_back({Format("{0} Back", i + 1), [i] { BoardCheats::GoToPreviousGridState(i); }});
    // Added after the modes, as an entry in front of them would shift their numbers.
    colours.push_back(Branch("Previous >", earlier));
    return Branch("Match3 >",
                  {Branch("Debugging >", colours),
                   {"Add moves", BoardCheats::AddMoves},
                   {"One move", BoardCheats::OneMove},
                   {"Spawn Color Booster",
                    [] {
                        // Asked when pressed, since the match may have come or gone after the menu
                        // was built.
                        if (Match3::Match3Game::Instance)
                            Match3::Match3Game::Instance->AddSpawnFireFlies();
                    }},
                   {"Auto Play", BoardCheats::AutoPlay},
                   {"Best Hint", BoardCheats::MakeBestMoveHint},
                   {"Level Select", LevelSelectUI::Open},
                   {"Win Level", BoardCheats::WinLevel},
                   {"Shear Hint",
                    [] {
                        if (Match3::Match3UI::Instance)
                            Match3::Match3UI::Instance->PowerUpsGUI->ShowShearsHint(true);
                    }}},
                  "Match3");
}

Cheat EnvironmentMenu() {
    // Makes an entry that keeps only the value. The weather is looked up on pressing, and without
    // one nothing happens.
    auto season = [](const char* name, EnvironmentSeason value) {
        return Cheat{name, [value] {
                         if (WeatherControl::Instance)
                             WeatherControl::Instance->ChangeSeason(value);
                     }};
    };
    auto time = [](const char* name, EnvironmentTime value) {
        return Cheat{name, [value] {
                         if (WeatherControl::Instance)
                             WeatherControl::Instance->ChangeTime(value);
                     }};
    };
    return Branch(
        "Environment >",
        {Branch("Season >",
                {season("Summer", EnvironmentSeason::Summer), season("Stormy", EnvironmentSeason::Stormy)}),
         Branch("Time >", {time("Day", EnvironmentTime::Day), time("Night", EnvironmentTime::Night)})},
        "World Environment");
}

Cheat WorldMenu() {
    return Branch("World >",
                  {Branch("Fixes >", {{"Fix All Random", NoEffect},
                                      {"Fix All 1", NoEffect},
                                      {"Fix All 2", NoEffect},
                                      {"Fix All 3", NoEffect}}),
                   {"Level Select", LevelSelectUI::Open},
                   {"Get All Upgrades", GetAllUpgrades}},
                  "World Environment");
}

Cheat GameMenu() {
    return Branch("Game >", {{"Game speed +", [] { Time::SetScale(Time::Scale() + 0.1f); }},
                             {"Game speed -", [] { Time::SetScale(Time::Scale() - 0.1f); }},
                             {"Game speed 1", [] { Time::SetScale(1); }},
                             {"Toggle UI", [] { Cheats::Instance->ToggleUI(); }},
                             {"List Objects", ListAllObjectsInScene}});
}

// The seasons that haven't ended, by the first four digits of their numbers: mostly the year.
Cheat SeasonMenu() {
    Cheat menu{"Goto Season >"};
    // Taken once while the menu is built, so a season that ends later stays in the list until the
    // menu is made again.
    std::int64_t now = BackendSession::GetServerTimeMilliseconds();
    for (const Season& season : CurrentTitle().StarPass.Seasons) {
        // Both are milliseconds of the server's clock. A season that ends at this very moment is
        // left out.
        if (now >= season.EndTime)
            continue;
        std::string id = ToText(season.Id), group = id.substr(0, 4) + " >";
        // Compares with the last group only, so seasons of one group have to follow each other in
        // the title's list, or its label would appear twice. Numbers 202411, 202412 and 202501
        // give "2024 >" with two entries and "2025 >" with one.
        if (menu.Children.empty() || menu.Children.back().Label != group)
            menu.Children.push_back({group});
        // Keeps the number and not a reference to the season, which is looked up again when
        // pressed. If it can't be found by then, nothing happens.
        menu.Children.back().Children.push_back(
            {id, [number = season.Id] {
                 Player& player = Player::Instance;
                 if (const Season* next = CurrentTitle().StarPass.Find(number))
                     player.ResetToNewStarPassSeason(next, player.GetCurrentSeason());
             }});
    }
    return menu;
}

Cheat PlayerMenu() {
    auto add = [](const char* currency, int amount) {
        // Copies the pointer, not the text, so the name of the currency has to outlive the menu,
        // as a constant does. The same goes for the ids given below.
        return [=] { Player::Instance.AddVirtualCurrency(currency, amount, true); };
    };
    auto give = [](const char* id) { return [id] { GiveItem(id); }; };
    return Branch("Player >",
                  {{"Add Coins", add(Currency::Coins, 10000)},
                   {"Add Diamonds", add(Currency::Diamonds, 50)},
                   {"Unlock Guestbk", NoEffect},
                   {"Speedup Guestbk", NoEffect},
                   Branch("Star Pass >", {{"Add 100 Points",
                                           [] {
                                               // Goes through the rules of the title, with the
                                               // server's time at the moment of pressing, rather
                                               // than changing the number of points directly.
                                               Rules::AddStars(Player::Instance, CurrentTitle(), 100,
                                                               BackendSession::GetServerTimeMilliseconds());
                                           }},
                                          SeasonMenu()}),
                   {"Reset", Reset},
                   {"Clear Local Data", Player::RemoveLocalData},
                   {"Daily Bonus", NoEffect},
                   Branch("Unlimited >", {{"Unlim Lives", give("buff_lives_unlimited_hour_4")},
                                          {"Unlim Boost1", give("buff_booster_1_unlimited_minutes_30")},
                                          {"Unlim Boost2", give("buff_booster_2_unlimited_minutes_30")},
                                          {"Unlim Boost3", give("buff_booster_3_unlimited_minutes_30")}})});
}

// For a look at what players see then, and whether they lose anything.
Cheat TroubleMenu() {
    // Each entry holds its own copy of the fault. The fields that aren't named in the braces keep
    // their defaults, so an entry brings about just one kind of trouble.
    auto next = [](const Fault& fault) { return [fault] { GameBackend::FailNext("", fault); }; };
    // The label is chosen while the menu is built and says what pressing will do. It is out of
    // date once the switch is made, which is why the action asks for a redraw.
    return Branch("Trouble >", {{Http::IsOffline() ? "Back online" : "Offline",
                                 [] {
                                     Http::SetOffline(!Http::IsOffline());
                                     Cheats::Instance->Redraw();
                                 }},
                                {"Next call fails", next({.Code = 1123})},
                                {"Next is refused", next({.Code = 1400})},
                                {"Next is late", next({.Delay = 5})},
                                {"Next gets lost", next({.Lost = true})}});
}

Cheat QaMenu() {
    std::vector<Cheat> languages;
    // Languages that are disabled don't get an entry. The action keeps a copy of the code and
    // doesn't depend on this list afterwards.
    for (const Language& language : Localisation::Languages())
        if (!language.Disabled)
            languages.push_back({language.Code, [code = language.Code] {
                                     // The language has to be set first, because the terms are
                                     // then read in it.
                                     Localisation::SetLanguage(code, true);
                                     StringUtils::InitializeTerms(); // the words in times and numbers
                                 }});
    return Branch("QA >",
                  {Branch("Language >", languages),
                   {"Develop PlayFab", NoEffect},
                   {"Staging PlayFab", NoEffect},
                   {"Auto Story", AutoPlayStory::Toggle},
                   {"Local Notification", [] { NotificationManager::scheduleTestNotification = true; }},
                   {"Cup Cake", [] { PlayTestLevel("qa_booster_4"); }},
                   {"Test Case", [] { PlayTestLevel("qa_test_case"); }},
                   {"Invite Friends",
                    [] {
                        SocialLogin::SendGameRequest("Play Sunny Gables!", "Invite Friends",
                                                     *GameRoot::Instance, [](bool, const auto&) {});
                    }},
                   Branch("Ads >", {{"Test Suite", [] { Adverts::Get().OpenTestSuite(); }},
                                    {"Show RV",
                                     [] {
                                         // Both outcomes of the advert are ignored: this only
                                         // shows it, and gives no reward.
                                         if (AdsManager::Instance)
                                             AdsManager::Instance->ShowRewardedAd(AdPlacement::LevelWon,
                                                                                  [](bool) {});
                                     }}}),
                   TroubleMenu()});
}

}

void GoOnBehindTheDoor() {
    static bool atTheDoor = false;
    // Exchange returns whether the editor was open at the last call, so the condition holds only
    // on the call that first finds it left. While the editor is still loading, both values are
    // false and the waiting action survives. Leaving without going on drops it, so that a later
    // login for another reason doesn't set it off.
    if (std::exchange(atTheDoor, Scenes::ActiveName() == "Editor") && !atTheDoor)
        behindTheDoor = nullptr; // somebody has thought better of it
    if (atTheDoor && behindTheDoor && LevelEditor::EditorSession::Instance.LoggedIn)
        std::exchange(behindTheDoor, nullptr)();
}

std::vector<Cheat> MakeCheats() {
    return {Match3Menu(),
            EnvironmentMenu(),
            WorldMenu(),
            GameMenu(),
            PlayerMenu(),
            Branch("Editor >", {{"Load Editor", [] { SceneChange::Instance->LoadScene("Editor", true); }},
                                {"Copy Levels", CopyLevels}}),
            QaMenu()};
}

}
