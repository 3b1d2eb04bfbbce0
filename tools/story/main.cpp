/*
 * Runs the story tool from the command line: it opens the engine without a window, brings in the
 * world, and then checks, reads aloud, plays or draws what the story holds. The arguments are
 * judged before the engine opens, so a wrong call leaves nothing to tidy up. Checking and playing
 * both begin with Visit, which changes the global player and session, so one run carries out one
 * command. The status is 0 when all went well, 1 when the check has problems to tell, and 2 for a
 * wrong call or an unknown scene.
 */
#include "game/Canvases.h"
#include "game/Game.h"
#include "game/Startup.h"
#include "platform/Animator.h"
#include "platform/Drawing.h"
#include "platform/Engine.h"
#include "platform/Localisation.h"
#include "platform/Scenes.h"
#include "platform/Stages.h"
#include "session/BackendSession.h"
#include "session/CurrentTitle.h"
#include "session/Player.h"
#include "story/StoryBook.h"
#include "story/StoryCheck.h"
#include "story/cutscene/StoryPopupAnimationDirector.h"
#include "story/people/Character.h"
#include "story/people/Figures.h"
#include "story/people/Gestures.h"
#include "story/popup/StoryPopup.h"
#include "world/Visit.h"
#include "world/World.h"
#include "world/WorldCamera.h"
#include "world/WorldTasks.h"
#include "world/WorldUI.h"
#include "world/objects/AnimationRewardCatalog.h"
#include "world/objects/UpgradeDialog.h"

#include <cstdio>
#include <cstring>
#include <filesystem>
#include <unistd.h>

using namespace ORVO;

namespace {

const char* const Help = R"(For those who write the story in assets/story:

  story                       names every problem by file and line
  story read [SCENE]          reads the scenes aloud, with all their words
  story look SCENE FOLDER     plays a scene in the garden as it is by then, and keeps a picture of each line,
                              repair and choice; a third word like 1560x720 is the shape of the screen
  story film SCENE FOLDER     keeps each moment of it besides, thirty a second, many to a sheet
  story repair SCENE FOLDER   keeps each moment of its repairs only
  story people FOLDER         draws everybody from all sides, in all clothes, walking, and in each gesture

A scene is named like its task: "C1-2 Gate", or like the reward that it is: "anim_balloon".
)";

// The guest house, with nobody on the other end of the line.
void Visit() {
    RegisterPersistentCanvases();
    RegisterWorldScenes();
    Startup::Initialize(true);
    Startup::Instance->InitializeGame();
    // With no backend to answer, the listeners for lost connections are dropped and the session is
    // marked as synced by hand.
    BackendSession::OnConnectionError.Clear();
    BackendSession::Synced = true;
    BackendSession::PlayerProfile.DisplayName = "Alex";
    CurrentTitle().StoryBook = StoryBook::Instance().OwnSettings();
    Player::Instance.CurrentLevel = 10; // no lesson begins by itself…
    Player::Instance.AddSeenTutorial("seasonal_dialog");
}

int Check() {
    // The text is checked before there is any world. The places are looked for only after the
    // garden has loaded and one frame has run, so that its objects are there to be found.
    std::vector<std::string> problems = CheckStory(StoryBook::Instance());
    Visit();
    Scenes::Load("World Environment");
    Engine::Frame();
    for (const std::string& problem : MissingPlaces(StoryBook::Instance().Places))
        problems.push_back(problem);
    for (const std::string& problem :
         NeverRepaired(StoryBook::Instance().Places, ScenesOf(StoryBook::Instance())))
        problems.push_back(problem);
    for (const std::string& problem : ImpossibleSteps(ScenesOf(StoryBook::Instance())))
        problems.push_back(problem);
    // Taking off the seven characters of "Error: " leaves the path: "Error: world/gate:3" is
    // printed as "../world/gate:3". Errors that name other folders are passed over.
    for (const std::string& line : Log::Recent()) // of the files of ../world
        if (line.starts_with("Error: world/"))
            problems.push_back("../" + line.substr(7));
    for (const std::string& problem : problems)
        std::printf("%s\n", problem.c_str());
    return problems.empty() ? 0 : 1;
}

// In the order of the story, and then those that can be won.
std::vector<const SceneText*> AllScenes() {
    // The pointers lead into the story book and the reward catalogue, so they hold as long as
    // those two keep their scenes where they are.
    std::vector<const SceneText*> scenes = ScenesOf(StoryBook::Instance());
    for (const AnimationReward& reward : AnimationRewardCatalog::Instance().Rewards)
        for (const SceneText* scene : {&reward.Animation, &reward.PreviewAnimation})
            if (!scene->Empty())
                scenes.push_back(scene);
    return scenes;
}

// The name must match exactly, and the first match wins. Otherwise the names to choose from go to
// stderr, apart from what is read aloud on stdout, and main turns the null into status 2.
const SceneText* FindScene(const std::string& name) {
    for (const SceneText* scene : AllScenes())
        if (scene->Name == name)
            return scene;
    std::fprintf(stderr, "There is no scene \"%s\". There are:\n", name.c_str());
    for (const SceneText* scene : AllScenes())
        std::fprintf(stderr, "  %s\n", scene->Name.c_str());
    return nullptr;
}

// What the scenes before it have repaired.
void RepairUpTo(const SceneText& scene) {
    // Scenes are compared by address, so the given one must come from the story book itself. A
    // reward's scene isn't met on the way, so the loop runs to its end and all repairs of the
    // story are made.
    for (const SceneText* earlier : ScenesOf(StoryBook::Instance())) {
        // This comes before the comparison, so a scene that opens a chapter is already played in
        // that chapter, though its own repairs are still to be made.
        for (const auto& chapter : StoryBook::Instance().Chapters)
            if (earlier == &chapter->IntroAnimation)
                Player::Instance.Story.CurrentChapter = chapter->Name;
        if (earlier == &scene)
            return;
        // The scene is built but not started: only its repair tasks are read, and their levels are
        // added to the group in the order of the story.
        auto made = StoryBook::Instance().MakeScene(*earlier);
        for (const auto& task : made->Tasks())
            if (const auto* repair = dynamic_cast<const FixTask*>(task.get()))
                Player::Instance.WorldState.FixGroupStates[repair->FixGroupName].push_back(repair->FixLevel);
    }
}

// Gives the first active task of that kind in the scene's own order, or null. The task still
// belongs to the scene.
template<class T> T* FindActive(const TaskAnimation& scene) {
    for (const auto& task : scene.Tasks())
        if (auto* found = dynamic_cast<T*>(task.get()); found && found->IsActive())
            return found;
    return nullptr;
}

// Thirty frames a second, until there is something to choose.
void KeepRepair(const TaskAnimation& scene) {
    // The frame is asked for last, so none passes once the repair is over or the chooser is open.
    // Then Look takes over again and answers the chooser.
    while (FindActive<FixTask>(scene) && !WorldUI::Instance->IsChooserOpen() && Engine::Frame()) {
        Stages::Draw();
        Stages::AddToStrip(Engine::Options().ShotsFolder, Time::Game());
    }
    Stages::SaveStrip();
}

// Waits for each line to be read and each look to be chosen, takes a picture and goes on.
int Look(const SceneText& scene, bool onlyRepairs) {
    Visit();
    // The repairs go into the player's state before the garden loads, so that it can come up with
    // them.
    RepairUpTo(scene);
    Scenes::Load("World Environment");
    Engine::RunFor(0.7);                // until all that is new stands
    WorldUI::Instance->Visit->Most = 0; // nothing opens by itself
    auto& director = *StoryPopupAnimationDirector::Instance;
    auto& chooser = *WorldUI::Instance->UpgradeDialog;
    auto shown = StoryBook::Instance().MakeScene(scene);
    int picture = 0;
    // Files are numbered through the scene, like "C1-2 Gate 3 choice". With only repairs wanted
    // this does nothing, not even wait, while the clicks around it still carry the scene on.
    auto shoot = [&](const char* what, double after) {
        if (onlyRepairs)
            return;
        Engine::RunFor(after);
        Engine::Shoot(Format("{0} {1} {2}", scene.Name, ++picture, what));
        Engine::Frame();
    };
    director.StartAnimation(shown, nullptr);
    // Game time sets the limit: a scene that waits for something not answered here ends after 600
    // seconds instead of running forever.
    for (double start = Time::Game(); director.IsPlaying() && Time::Game() < start + 600; Engine::Frame()) {
        if (StoryPopup::Instance->HasSpoken()) {
            shoot("stage", 0.5);
            StoryPopup::Instance->OnContinueClick();
        } else if (WorldUI::Instance->IsChooserOpen()) {
            // The chooser is asked about before the repairs, because a repair can still be active
            // while its look is being chosen. The other way round, the choice would never be
            // accepted.
            shoot("choice", 1.5);
            chooser.OnAcceptClick();
            Engine::RunFor(1);
        } else if (auto* says = FindActive<WorldMessageTask>(*shown)) {
            shoot("garden", 1);
            says->FinishTask();
        } else if (FindActive<FixTask>(*shown)) {
            if (onlyRepairs)
                KeepRepair(*shown);
            else
                shoot("repair", 0.8);
        }
    }
    // A scene without lines, choices or repairs still leaves one picture, of how things stand at
    // its end.
    if (picture == 0)
        shoot("end", 1);
    // If a home has been set, the camera goes there for one more picture.
    if (const auto home = HomeTask::Latest()) {
        World::Instance->WorldCamera->SetFocusPoint(home->Place, home->Distance);
        shoot("home", 1);
    }
    return 0;
}

// Sheets on which people stand in rows.
class PeopleSheet {
public:
    // Add only notes who is to come. The drawing happens in the destructor, so each sheet needs a
    // block of its own, and its picture is made where that block ends.
    PeopleSheet(std::string title, int columns, int rows)
        : name(std::move(title)), columns(columns), rows(rows) {}

    // The next one of a row, as they are after so many seconds.
    void Add(const std::string& figure, Character::View view, const std::string& outfit, const char* gesture,
             float after) {
        // The place is fixed now, while the list still has its old length. Figure and outfit are
        // copied, but the gesture is kept as a bare pointer, so its text must outlive the sheet.
        people.push_back([=, this, place = int(people.size())] {
            // The camera sees 10 units from top to bottom. At 1920x1080 that is about 17.8 across,
            // so eight columns are about 2.2 wide each.
            const float width = HalfHeight * 2 * Camera::Main()->Aspect() / float(columns);
            const float height = HalfHeight * 2 / float(rows);
            SceneObject& person = Scenes::AddRoot(figure);
            person.Add<SortingGroup>();
            // Places run along the rows: with eight columns, place 9 is the second of the second
            // row. People stand in the middle of their column and near the bottom of their row:
            // with four rows, the first row is at 5 - 0.96 * 2.5 = 2.6.
            person.SetPosition({(float(place % columns) + 0.5f - float(columns) / 2) * width,
                                HalfHeight - (float(place / columns) + 0.96f) * height});
            Character* character;
            {
                Building build;
                character = &person.Add<Character>();
                // The smaller of the two scales is taken, so that a crowded sheet shrinks people
                // whether it is short of height or of width.
                Figures::Build(person, *character, figure, std::min(height / 640, width / 250));
                Figures::GoOutdoors(person, *character);
            }
            character->ChangeOutfit(outfit);
            character->Turn(view);
            character->PlayBodyAnimation(Gestures::Body(gesture), 0);
            // Runs the gesture forward to the wanted moment and stops it there. Otherwise it would
            // go on while the sheet waits for its picture.
            character->BodyAnimator->Advance(after);
            character->BodyAnimator->Speed = 0;
        });
    }

    // Each scene takes a picture as it begins, and everybody is there by then.
    ~PeopleSheet() {
        // People come when the scene starts rather than while it is being built, so the sheet's
        // camera is there to measure the columns by.
        struct Everybody : Component {
            std::vector<std::function<void()>> Come;
            void OnStart() override {
                for (const auto& come : Come)
                    come();
            }
        };
        // The builder keeps a pointer to this sheet, so the scene may be loaded only while the
        // sheet lives, as happens just below.
        Scenes::Register(name, [this] {
            auto& camera = Scenes::AddRoot<Camera>("Main Camera");
            camera.Object().SetPosition({0, 0, -10});
            camera.HalfHeight = HalfHeight;
            camera.Background = Color::Hex(0x9cc46c);
            camera.Object().Add<Everybody>().Come = people;
        });
        Scenes::Load(name);
        Engine::RunFor(0.1);
    }

private:
    static constexpr float HalfHeight = 5;
    std::string name;
    int columns, rows;
    std::vector<std::function<void()>> people;
};

int ShowPeople() {
    using View = Character::View;
    constexpr std::pair<View, const char*> Gaits[] = {{View::Ahead, "approaches"},
                                                      {View::Side, "walks"},
                                                      {View::HalfBehind, "walks"},
                                                      {View::Behind, "recedes"}};
    const std::vector<std::string> everybody = Figures::Names();
    const int people = int(everybody.size());
    {
        // The loops must run in the order of the grid: a view fills one row, and in it each person
        // takes three columns, one for each outfit.
        PeopleSheet sheet("People standing", people * 3, 4);
        for (const auto& [view, gait] : Gaits)
            for (const std::string& person : everybody)
                for (const char* outfit : {"everyday", "festive", "work"})
                    sheet.Add(person, view == View::Ahead ? View::Front : view, outfit, "waits", 0);
    }
    {
        // Four columns for each person show the gait at 0, 0.14, 0.28 and 0.42 seconds.
        PeopleSheet sheet("People walking", people * 4, 4);
        for (const auto& [view, gait] : Gaits)
            for (const std::string& person : everybody)
                for (int step = 0; step < 4; ++step)
                    sheet.Add(person, view, "", gait, float(step) * 0.14f);
    }
    const std::vector<std::string> gestures = Gestures::Names();
    constexpr int inARow = 8;
    for (const std::string& person : everybody) {
        // The rows are rounded up, so the last may be partly empty: 19 gestures need (19 + 7) / 8
        // = 3 rows.
        PeopleSheet sheet(person + " acting", inARow, (int(gestures.size()) + inARow - 1) / inARow);
        for (const std::string& gesture : gestures)
            sheet.Add(person, View::Front, "", gesture.c_str(), 0.5f);
    }
    // Each moment of what everybody does in their own way.
    for (const char* gesture : {"waits", "dances", "cheers"}) {
        constexpr int moments = 12;
        PeopleSheet sheet("Everybody " + std::string(gesture), moments, people);
        // The twelve moments are spread evenly and stop one step short of the end: a dance of 2.4
        // seconds is shown at 0, 0.2 and so on up to 2.2. Waiting is followed for two rounds.
        const float length = Gestures::Body(gesture)->Length() * (std::string(gesture) == "waits" ? 2 : 1);
        for (const std::string& person : everybody)
            for (int moment = 0; moment < moments; ++moment)
                sheet.Add(person, View::Front, "", gesture, length * float(moment) / moments);
    }
    return 0;
}

}

int main(int count, char** words) {
    std::vector<std::string> arguments(words + 1, words + count);
    std::string command = arguments.empty() ? "" : arguments[0];
    const bool repairs = command == "repair", films = command == "film";
    // The count includes the program's own name, so a command with scene and folder makes 4, and
    // the shape of the screen makes 5.
    bool looks = (repairs || films || command == "look") && (count == 4 || count == 5),
         draws = command == "people" && count == 3;
    if (!(command.empty() || (command == "read" && count <= 3) || looks || draws)) {
        std::fputs(Help, stderr);
        return 2;
    }
    EngineOptions options;
    options.Headless = true;
    options.Pictures = looks || draws;
    // The process number gives each run a folder of its own, so two runs at once don't mix their
    // data. It is removed at the end.
    options.DataFolder = std::filesystem::temp_directory_path() / ("story-" + std::to_string(getpid()));
    if (looks || draws)
        options.ShotsFolder = arguments[draws ? 1 : 2];
    // Both numbers must be there: "1560x720" sets width and height, while "1560" alone brings up
    // the help.
    if (count == 5 && std::sscanf(words[4], "%dx%d", &options.Width, &options.Height) != 2) {
        std::fputs(Help, stderr);
        return 2;
    }
    if (draws)
        options.Width = 1920, options.Height = 1080;
    if (films)
        options.StripTo = 3600; // all of it
    // From here on a command must not return early: it sets the status and goes on to the end,
    // where the engine is closed and the data folder removed.
    Engine::Open(options);
    Localisation::Load();
    BringWorldIntoScenes();
    int status = 0;
    if (command.empty())
        status = Check();
    else if (draws)
        status = ShowPeople();
    else if (count == 2)
        for (const SceneText* scene : AllScenes())
            std::printf("%s\n", ReadAloud(*scene).c_str());
    else if (const SceneText* scene = FindScene(arguments[1])) {
        if (looks)
            status = Look(*scene, repairs);
        else
            std::fputs(ReadAloud(*scene).c_str(), stdout);
    } else
        status = 2;
    Engine::Close();
    std::filesystem::remove_all(options.DataFolder);
    return status;
}
