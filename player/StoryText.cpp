/*
 * Reads the story from indented text files and turns it into the settings that the story's rules
 * run on. `book.txt` comes first, with the order of the chapters and the prices of waits, then a
 * file for each chapter, whose tasks are gathered by name before their lines are read. Mistakes
 * don't stop the reading: they are added to `Problems` with file and line, and it goes on with
 * what it has. Scenes and other lines that aren't settings are kept in `Rest`, where `Settings`
 * later looks for what they leave in the house.
 */
#include "player/StoryText.h"

#include "base/Contains.h"
#include "base/ReadFile.h"
#include "base/Text.h"
#include "player/GuestBook.h"

#include <algorithm>

namespace ORVO {

StoryText::StoryText(const std::string& folder) { ReadBook(folder); }

// A file that can't be read is named, and counts as empty. A tab is as wide as editors show it.
std::vector<Outline> StoryText::Lines(const std::string& folder, const std::string& file) {
    try {
        std::string text = ReadFile(folder + "/" + file);
        int number = 0;
        for (const std::string& line : Split(text, '\n')) {
            ++number;
            std::size_t words = line.find_first_not_of(" \t\r");
            if (words != std::string::npos && line.find('\t') < words)
                Complain(file, number, "is indented with a tab in place of blanks");
        }
        return std::move(Outline::Read(Replace(std::move(text), "\t", "    ")).Below);
    } catch (const Error&) {
        Complain(file, 1, "there is no such file");
        return {};
    }
}

void StoryText::Complain(const std::string& file, int line, const std::string& problem) {
    Problems.push_back(Format("{0}:{1}: {2}", file, line, problem));
}

void StoryText::ReadBook(const std::string& folder) {
    std::vector<std::string> chapters;
    for (Outline& line : Lines(folder, "book.txt")) {
        std::string word = line.FirstWord();
        if (word == "chapters")
            chapters = Parts(line.Rest());
        else if (word == "waits")
            for (const Outline& tier : line.Below) {
                // Added before it is checked, so that a bad line keeps its place and the tiers
                // after it their index.
                StoryTaskTimeTier& added = TimeTiers.emplace_back();
                std::vector<std::string> numbers = Words(tier.Text);
                if (numbers.size() != 2 || !TryParseInt(numbers[0], added.TimeInMinutes) ||
                    !TryParseInt(numbers[1], added.SpeedUpPrice))
                    Complain("book.txt", tier.Line, "should be minutes and coins");
                // The price of a minute is a whole number: 20 coins for 30 minutes would make 0
                // for each.
                if (added.SpeedUpPrice < added.TimeInMinutes)
                    Complain("book.txt", tier.Line, "fewer coins than minutes end the wait for nothing");
            }
        else
            Rest.push_back(std::move(line));
    }
    if (chapters.empty())
        Complain("book.txt", 1, "names no chapters");
    // Only now, as the `waits` may stand below the `chapters`, and ReadTask looks up each wait in
    // `TimeTiers`.
    for (const std::string& chapter : chapters)
        ReadChapter(folder, chapter + ".txt");
}

void StoryText::ReadChapter(const std::string& folder, const std::string& file) {
    // Its place in `Chapters` is its number, so it is added before its tasks, which carry that
    // number in their names. The reference holds, as no other chapter is added until this one is
    // read.
    Chapter& chapter = Chapters.emplace_back();
    chapter.File = file;
    std::vector<Outline> lines = Lines(folder, file);
    // Goes before the names are gathered, so a task that still unlocks a retired one is complained
    // about.
    std::erase_if(lines, [](const Outline& line) { // nobody comes to it any more: its number stays taken
        return line.FirstWord() == "task" &&
               std::ranges::any_of(line.Below, [](const Outline& below) { return below.Text == "retired"; });
    });
    // Counted after the file has been split into lines: a tab in the indentation is complained
    // about, but doesn't make the chapter damaged.
    std::size_t soundSoFar = Problems.size();
    // Their names first: tasks speak of those further below.
    for (const Outline& line : lines)
        if (line.FirstWord() == "task")
            AddTask(chapter, line);
    // AddTask has added one task for each of these lines, in their order and even for a line that
    // it couldn't read, so a running index finds the right one.
    std::size_t next = 0;
    for (Outline& line : lines) {
        std::string word = line.FirstWord();
        if (word == "task")
            ReadTask(chapter, chapter.Tasks[next++], line);
        else if (word == "chapter")
            chapter.Name = Unquoted(line.Rest());
        else if (word == "rewards") {
            chapter.RewardsLine = line.Line;
            for (const std::string& reward : Parts(line.Rest()))
                if (Resource read = ReadReward(reward); read.Amount > 0)
                    chapter.Rewards.push_back(std::move(read));
                else
                    Complain(file, line.Line, "\"" + reward + "\" is no amount of something");
        } else
            chapter.Rest.push_back(std::move(line));
    }
    // Players' records name the chapter that they have come to.
    if (std::string name = Format("Chapter {0}", int(Chapters.size())); chapter.Name != name) {
        Complain(file, 1,
                 Format("is \"{0}\" in place of \"{1}\"; its title stands in texts/en/story.txt",
                        chapter.Name, name));
        // The place in `chapters` decides: the third is "Chapter 3" whatever its file says, which
        // also keeps two chapters from sharing a key in `Settings`.
        chapter.Name = name;
    }
    Check(chapter);
    chapter.Damaged = Problems.size() > soundSoFar;
}

// Plays through the tasks in the only order that there is, and looks for what is left.
void StoryText::Check(const Chapter& chapter) {
    auto complain = [&](const Task& task, const std::string& problem) {
        Complain(chapter.File, task.Line, Format("\"{0}\" {1}", task.Name, problem));
    };
    auto contains = [](const auto& list, int id) { return Contains(list, id); };
    int ends = 0, starts = 0;
    std::vector<int> ids, done, useful;
    for (const Task& task : chapter.Tasks) {
        if (contains(ids, task.Id))
            complain(task, Format("is not the only task {0}", task.Id));
        ids.push_back(task.Id);
        if (task.Settings.Character.empty())
            complain(task, "is by nobody");
        if (task.Settings.Steps == 1)
            complain(task, "has only one step");
        for (int child : task.Settings.ShowChildren)
            if (contains(task.Settings.UnlockChildren, child))
                complain(task, "unlocks and shows the same task");
        if (task.Settings.IsChapterFinish) {
            ++ends;
            useful.push_back(task.Id);
        }
    }
    if (ends != 1)
        Complain(chapter.File, 1, Format("{0} tasks end the chapter in place of one", ends));

    // A task can be done when everything that leads to it is done…
    auto isOpen = [&](const Task& task) {
        // Parents are the tasks that unlock or show it. One that isn't done keeps it closed;
        // without any it is a start. A task that is only shown stays closed here even when all its
        // parents are done.
        bool isStart = true, unlocked = false;
        for (const Task& parent : chapter.Tasks) {
            bool unlocks = contains(parent.Settings.UnlockChildren, task.Id);
            if (!unlocks && !contains(parent.Settings.ShowChildren, task.Id))
                continue;
            if (!contains(done, parent.Id))
                return false;
            isStart = false;
            unlocked = unlocked || unlocks;
        }
        starts += isStart;
        return isStart || unlocked;
    };
    // … and counts when it leads on to the end.
    auto leadsOn = [&](const Task& task) {
        for (const std::vector<int>* children : {&task.Settings.UnlockChildren, &task.Settings.ShowChildren})
            for (int child : *children)
                if (contains(useful, child))
                    return true;
        return false;
    };
    // Goes round until a pass adds nothing, since a task may stand above those it depends on.
    // `done` grows from the starts, `useful` back from the end: if 1 unlocks 2 and 2 unlocks the
    // end 3, the first pass finds all three done but only 3 and 2 useful, and the second adds 1.
    // The lists only grow, so it comes to an end; tasks that wait for each other never get into
    // `done`.
    for (bool moved = true; moved;) {
        moved = false;
        for (const Task& task : chapter.Tasks) {
            if (!contains(done, task.Id) && isOpen(task))
                done.push_back(task.Id), moved = true;
            if (!contains(useful, task.Id) && leadsOn(task))
                useful.push_back(task.Id), moved = true;
        }
    }
    if (starts == 0)
        Complain(chapter.File, 1, "there is no task to begin with");
    for (const Task& task : chapter.Tasks) {
        if (!contains(done, task.Id))
            complain(task, "can never be done: no task unlocks it, or some wait for each other");
        if (!contains(useful, task.Id))
            complain(task, "leads nowhere: the chapter would end without it");
    }
}

// "500 CN", "1 booster_1", "20 Star"
Resource StoryText::ReadReward(const std::string& text) {
    std::vector<std::string> words = Words(text);
    Resource reward;
    // 0 stands for a reward that can't be read. ReadChapter takes only amounts above it, so "CN"
    // and "0 CN" are both refused.
    reward.Amount = 0;
    if (words.size() != 2 || !TryParseInt(words[0], reward.Amount))
        return reward;
    reward.ID = words[1];
    bool isCurrency =
        reward.ID == Currency::Coins || reward.ID == Currency::Diamonds || reward.ID == Currency::Lives;
    reward.ResourceType = isCurrency            ? ResourceType::Currency
                          : reward.ID == "Star" ? ResourceType::Collectable
                                                : ResourceType::Item;
    return reward;
}

int StoryText::TierOf(int minutes) const {
    for (std::size_t i = 0; i < TimeTiers.size(); ++i)
        if (TimeTiers[i].TimeInMinutes == minutes)
            return int(i);
    // No tier has exactly that length. ReadTask complains about it, and GetTimeTier would take the
    // first tier.
    return -1;
}

void StoryText::AddTask(Chapter& chapter, const Outline& line) {
    Task& task = chapter.Tasks.emplace_back();
    task.Line = line.Line;
    std::vector<std::string> words = Words(line.Rest());
    if (words.size() < 2 || !TryParseInt(words[0], task.Id))
        Complain(chapter.File, line.Line, "should be \"task\", a number and a name");
    else
        task.Name = Join({words.begin() + 1, words.end()}, " ");
    // Under this name the game and the backend's people know it: "C1-4 Letter Box".
    task.Settings.Name = Format("C{0}-{1} {2}", int(Chapters.size()), task.Id, task.Name);
}

void StoryText::ReadTask(Chapter& chapter, Task& task, const Outline& header) {
    StoryTaskSettings& settings = task.Settings;
    for (const Outline& line : header.Below) {
        std::string word = line.FirstWord(), rest = line.Rest();
        auto complain = [&](const std::string& problem) { Complain(chapter.File, line.Line, problem); };
        auto number = [&] { // also "30 minutes"
            // Reads up to the first blank, or all of it when there is none: "30 minutes" gives 30.
            int read = 0;
            if (!TryParseInt(rest.substr(0, rest.find(' ')), read) || read <= 0)
                complain(Format("\"{0}\" is no number above 0", rest));
            return read;
        };
        if (word == "by")
            settings.Character = rest;
        else if (word == "costs")
            settings.Diamonds = number();
        else if (word == "waits") {
            settings.IsTimed = true;
            // The wait is kept as the index of its tier, not in minutes: with tiers of 5 and 30
            // minutes, "waits 30 minutes" gives 1. Length and price are taken from there when the
            // player comes to the task.
            settings.TimeTier = TierOf(number());
            if (rest.find(' ') < rest.size() && !rest.ends_with(" minutes"))
                complain("a task waits for minutes, like \"waits 30 minutes\"");
            if (settings.TimeTier < 0)
                complain("book.txt doesn't say what it costs to end that wait");
        } else if (word == "rooms") {
            settings.UnlockGuestRoomsToLevel = number();
            if (settings.UnlockGuestRoomsToLevel > GuestRooms)
                complain(
                    Format("the house has only {0} guest rooms; one more needs a programmer", GuestRooms));
        } else if (word == "ends") {
            settings.IsChapterFinish = true;
            // Ending the chapter is free, also in the sums of LackingDiamonds, which would
            // otherwise add the default of 1.
            settings.Diamonds = 0;
        } else if (word == "unlocks" || word == "shows") {
            for (const std::string& name : Parts(rest)) {
                auto child = std::find_if(chapter.Tasks.begin(), chapter.Tasks.end(),
                                          [&](const Task& other) { return other.Name == name; });
                if (child != chapter.Tasks.end())
                    (word == "shows" ? settings.ShowChildren : settings.UnlockChildren).push_back(child->Id);
                else
                    complain(Format("there is no task \"{0}\" in this chapter", name));
            }
        } else {
            settings.Steps += word == "step";
            task.Rest.push_back(line);
        }
    }
    settings.HasSteps = settings.Steps > 0;
}

Resource ReadRepair(const std::string& text) {
    Resource repair{ResourceType::Fix, text, 0};
    std::vector<std::string> words = Words(text);
    // "Old Fence 2" becomes the group "Old Fence" with step 2. Without a number at the end the
    // whole text is the ID, and so is a single word, even if it is a number.
    if (words.size() > 1 && TryParseInt(words.back(), repair.Amount)) {
        words.pop_back();
        repair.ID = Join(words, " ");
    }
    return repair;
}

// What these lines of a scene leave in the house for good.
static void ReadScene(const std::vector<Outline>& lines, Resources& left) {
    for (const Outline& line : lines) {
        // A leading "+ " is dropped, and only the first part is looked at. An empty line gives no
        // words and leaves nothing.
        const std::vector<std::string> parts = Parts(line.Text.substr(line.Text.starts_with("+ ") ? 2 : 0));
        const std::vector<std::string> words = Words(parts.empty() ? "" : parts.front());
        if (words.size() > 1 && words[0] == "repair")
            left.push_back(ReadRepair(Join({words.begin() + 1, words.end()}, " ")));
        else if (words.size() > 1 && words[0] == "unlock")
            left.push_back({ResourceType::Upgrade, words[1]});
        // Lines may be nested to any depth; what a line leaves comes before what those below it
        // leave.
        ReadScene(line.Below, left);
    }
}

// Those of a task or its steps, in the order of play.
static std::vector<Resources> ReadScenes(const StoryText::Task& task) {
    std::vector<Resources> scenes;
    auto read = [&](const std::vector<Outline>& lines) {
        // The order of these names sets the order of play, wherever the lines stand. A scene gets
        // an entry even if it leaves nothing, because LeftInHouse counts scenes by their place:
        // for a timed task "begins" is one and "scene" the next, two for each step.
        for (const char* scene : {"begins", "scene"})
            for (const Outline& line : lines)
                if (line.Text == scene)
                    ReadScene(line.Below, scenes.emplace_back());
    };
    read(task.Rest);
    for (const Outline& line : task.Rest)
        if (line.FirstWord() == "step")
            read(line.Below);
    return scenes;
}

StoryBookSettings StoryText::Settings() const {
    StoryBookSettings book;
    book.TimeTiers = TimeTiers;
    for (const Chapter& chapter : Chapters) {
        book.ChapterOrder.push_back(chapter.Name);
        StoryChapterSettings& settings = book.Chapters[chapter.Name];
        settings.Rewards = chapter.Rewards;
        for (const Outline& line : chapter.Rest)
            if (line.FirstWord() == "intro")
                ReadScene(line.Below, settings.Intro);
        for (const Task& task : chapter.Tasks) {
            settings.Tasks.Set(task.Id, task.Settings);
            settings.Tasks.At(task.Id).Scenes = ReadScenes(task);
        }
    }
    // What the arrival leaves goes behind the first chapter's intro, which LeftInHouse counts for
    // every player whose chapter the book knows.
    for (const Outline& line : Rest)
        if (line.FirstWord() == "arrival" && !Chapters.empty())
            ReadScene(line.Below, book.Chapters[Chapters.front().Name].Intro);
    // Comes last, because parents and counts are worked out from the tasks, which all have to be
    // in place.
    book.Complete();
    return book;
}

}
