#include "story/StoryCheck.h"

#include "base/Text.h"
#include "platform/Files.h"
#include "platform/Localisation.h"
#include "story/StoryBook.h"
#include "story/StoryPace.h"
#include "story/people/Figures.h"
#include "story/people/Gestures.h"

#include <algorithm>

namespace ORVO {

std::vector<const SceneText*> ScenesOf(const StoryBook& book) {
    std::vector<const SceneText*> scenes;
    auto add = [&](const SceneText& scene) {
        if (!scene.Empty())
            scenes.push_back(&scene);
    };
    add(book.WelcomeAnimation);
    add(book.ReturnAnimation);
    for (const auto& chapter : book.Chapters) {
        add(chapter->IntroAnimation);
        for (const auto& task : chapter->StoryTasks)
            for (const StoryTask::Step& step : task->StepSettings) {
                add(step.StartTimedAnimation);
                add(step.StepCompleteAnimation);
            }
    }
    return scenes;
}

namespace {

struct Checker {
    const StoryBook& Book;
    std::vector<std::string> Problems = Book.Problems;

    void Expect(bool sound, const std::string& where, const std::string& problem) {
        if (!sound)
            Problems.push_back(where + ": " + problem);
    }
    void Term(const std::string& where, const std::string& term) {
        Expect(Localisation::Has(term), where, "texts/en/story.txt lacks " + term);
    }

    void CheckTask(const StoryTask& task) {
        std::string where = task.Place + ": " + task.Name;
        Term(where, task.TitleTerm);
        Term(where, task.DescriptionTerm);
        if (!task.DoItTutorialTextID.empty())
            Term(where, task.DoItTutorialTextID);
        Expect(task.Icon, where, "has no icon");
        Expect(Book.GetStoryCharacter(task.Settings.Character), where,
               "is by \"" + task.Settings.Character + "\", who isn't in book.txt");
        if (task.Settings.IsTimed) {
            Term(where, task.TimedDescriptionTerm);
            Term(where, task.TimedNotificationTerm);
            const StoryPlaces& places = Book.Places;
            const std::string& clock = task.TimedBalloonTarget;
            Expect(places.Repairs.Contains(clock) ||
                       std::count(places.Spots.begin(), places.Spots.end(), clock) > 0,
                   where, "shows its time over \"" + clock + "\", which is no place of book.txt");
        }
        for (const StoryTask::Step& step : task.StepSettings) {
            Expect(task.Settings.IsChapterFinish == step.StepCompleteAnimation.Empty(), where,
                   task.Settings.IsChapterFinish ? "ends the chapter, and plays no scene" : "has no scene");
            Expect(task.Settings.IsTimed != step.StartTimedAnimation.Empty(), where,
                   task.Settings.IsTimed ? "has no scene before its wait"
                                         : "doesn't wait, so nothing begins");
        }
    }

    // Each level of the game pays one diamond, once: they have to last to the end of the story.
    void CheckPrices() {
        const std::vector<std::string> order = Split(Assets::Read("levels/order.txt"), '\n');
        const int diamonds = int(std::count_if(order.begin(), order.end(), [](const std::string& line) {
            const std::string level = Trim(line);
            return !level.empty() && level != "Empty"; // which still waits for its level
        }));
        int needed = 0;
        for (const auto& chapter : Book.Chapters)
            for (const auto& task : chapter->StoryTasks) {
                needed += task->Settings.Diamonds * int(task->StepSettings.size());
                if (needed > diamonds)
                    return Expect(false, task->Place + ": " + task->Name,
                                  Format("can't be paid: it takes {0} diamonds to get there, and the levels "
                                         "pay {1}",
                                         needed, diamonds));
            }
    }
};

}

std::vector<std::string> CheckStory(const StoryBook& book) {
    Checker checker = {book};
    for (const StoryCharacter& person : book.StoryCharacters)
        for (const char* term : {"", "_RESTS"}) // what the story book says while there is nothing to do for them
            checker.Term("book.txt: " + person.InternalName, person.LabelName + term);
    checker.Expect(!book.WelcomeAnimation.Empty(), "book.txt", "nothing happens at the arrival");
    const StoryLessons& lessons = book.Lessons;
    checker.Expect(lessons.Intro && lessons.Book && lessons.Looks, "book.txt",
                   "the first visits need their lessons: intro, book and looks");
    for (const auto& chapter : book.Chapters) {
        checker.Term(chapter->Name, chapter->TitleTerm);
        checker.Expect(!chapter->IntroAnimation.Empty(), chapter->Name, "has no intro");
        for (const auto& task : chapter->StoryTasks)
            checker.CheckTask(*task);
        for (const StoryTask* task : chapter->GetStartTasks())
            checker.Expect(task == chapter->StoryTasks.front().get(), task->Place + ": " + task->Name,
                           "is unlocked by nobody; only the first task begins with its chapter");
    }
    checker.CheckPrices();
    for (const std::string& problem : StandsStill(book))
        checker.Problems.push_back(problem);
    for (const SceneText* scene : ScenesOf(book))
        book.MakeScene(*scene, &checker.Problems);
    for (const std::string& problem : Figures::Problems())
        checker.Problems.push_back(problem);
    for (const std::string& problem : Gestures::Problems(Assets::Read("story/gestures.txt")))
        checker.Problems.push_back(problem);
    return checker.Problems;
}

std::string ReadAloud(const SceneText& scene) {
    std::string play = scene.Name + "\n";
    auto read = [&](auto& self, const std::vector<Outline>& lines) -> void {
        for (const Outline& line : lines) {
            std::size_t colon = line.Text.find(": ");
            play += "    " + line.Text.substr(0, colon) + "\n";
            if (colon != std::string::npos)
                play += "        " +
                        Localisation::Raw(scene.Terms + TermOf(Trim(line.Text.substr(colon + 2)))) + "\n";
            self(self, line.Below);
        }
    };
    read(read, scene.Lines);
    return play;
}

}
