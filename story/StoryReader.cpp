#include "base/Contains.h"
#include "base/Reading.h"
#include "kit/Effects.h"
#include "platform/Colours.h"
#include "platform/Drawing.h"
#include "platform/Localisation.h"
#include "platform/Scenes.h"
#include "player/StoryText.h"
#include "session/GameValues.h"
#include "story/StoryBook.h"
#include "story/people/Figures.h"
#include "story/popup/StoryPopupCharacter.h"

#include <algorithm>
#include <filesystem>

namespace ORVO {

std::string TermOf(std::string_view words) {
    std::string term(words);
    for (char& letter : term)
        letter =
            letter == ' ' || letter == '-' ? '_' : char(std::toupper(static_cast<unsigned char>(letter)));
    return term;
}

// Makes the book of what assets/story says beyond the rules.
struct StoryBook::Reader {
    StoryBook& Book;
    std::string File;
    std::vector<std::string> Later; // chapters that are written, and wait for their levels

    void Complain(int line, const std::string& problem) {
        Book.Problems.push_back(Format("{0}:{1}: {2}", File, line, problem));
    }

    const Sprite* Picture(const Outline& line, const std::string& name) {
        const Sprite* picture = Sprites::Find(name);
        if (!picture)
            Complain(line.Line, Format("there is no picture \"{0}\"", name));
        return picture;
    }

    std::string Term(const Outline& line, const std::string& term) {
        if (!Localisation::Has(term))
            Complain(line.Line, Format("there are no words \"{0}\"", term));
        return term;
    }

    SceneText Scene(const Outline& line, std::string name, std::string terms) {
        return {std::move(name), std::move(terms), File, line.Below};
    }

    // --- book.txt ---

    void ReadBook(const std::vector<Outline>& lines) {
        for (const Outline& line : lines) {
            std::string word = line.FirstWord();
            if (word == "person")
                ReadPerson(line);
            else if (word == "stage")
                ReadStage(line);
            else if (word == "places")
                ReadPlaces(line);
            else if (word == "lessons")
                ReadEach(line.Below, File, Book.Problems, [&](const Outline& lesson) { ReadLesson(lesson); });
            else if (word == "later")
                Later = Parts(line.Rest());
            else if (word == "arrival")
                Book.WelcomeAnimation = Scene(line, "Arrival", "STORY/ARRIVAL/");
            else if (word == "return")
                Book.ReturnAnimation = Scene(line, "Return", "STORY/ARRIVAL/");
            else
                Complain(line.Line, Format("\"{0}\" means nothing here", word));
        }
    }

    Color Colour(const Outline& line, const std::string& text) {
        const std::optional<Color> colour = ReadColour(text);
        if (!colour)
            Complain(line.Line, Format("\"{0}\" is no colour", text));
        return colour.value_or(Color());
    }
    float Number(const Outline& line, const std::string& text) {
        double number = 0;
        if (!TryParseReal(text, number))
            Complain(line.Line, Format("\"{0}\" is no number", text));
        return float(number);
    }

    // stage garden-night story/garden fireflies light c9bde4, before 398 2 386 from 16, at night
    void ReadStage(const Outline& line) {
        StoryStage stage;
        std::vector<std::string> parts = Parts(line.Rest());
        std::vector<std::string> words = Words(parts.empty() ? "" : parts.front());
        if (words.size() > 3 && words[words.size() - 2] == "light") {
            stage.Light = Colour(line, words.back());
            words.resize(words.size() - 2);
        }
        if (words.size() != 2 && !(words.size() == 3 && Effects::Has(words[2])))
            return Complain(line.Line, "a stage has a name, a picture and, if there is one, an effect");
        stage.Name = words[0];
        stage.Picture = Picture(line, words[1]);
        stage.Air = words.size() == 3 ? words[2] : "";
        for (std::size_t i = 1; i < parts.size(); ++i) {
            words = Words(parts[i]);
            if (parts[i] == "at night")
                stage.AtNight = true;
            else if (words.size() == 6 && words[0] == "before" && words[4] == "from") {
                stage.Place = {Number(line, words[1]), Number(line, words[2]), Number(line, words[3])};
                stage.Distance = Number(line, words[5]);
            } else
                Complain(line.Line, Format("\"{0}\" means nothing for a stage", parts[i]));
        }
        Book.Stages.push_back(std::move(stage));
    }

    void ReadPerson(const Outline& header) {
        StoryCharacter& person = Book.StoryCharacters.emplace_back();
        person.InternalName = header.Rest();
        person.LabelName = "STORY/CHARACTERS/" + TermOf(person.InternalName);
        for (const Outline& line : header.Below) {
            std::string word = line.FirstWord(), rest = line.Rest();
            if (word == "figure")
                person.Figure = rest;
            else if (word == "portrait")
                person.CharacterPortrait = Picture(line, rest);
            else if (word == "colour")
                person.LabelColor = Colour(line, rest);
            else
                Complain(line.Line, Format("\"{0}\" means nothing for a person", word));
        }
        std::vector<std::string> figures = Figures::Names();
        if (!Contains(figures, person.Figure))
            Complain(header.Line, Format("figures.txt has no figure \"{0}\"", person.Figure));
    }

    void ReadPlaces(const Outline& header) {
        for (const Outline& line : header.Below) {
            std::string word = line.FirstWord();
            for (const std::string& place : Parts(line.Rest())) {
                std::string name = place;
                if (word == "looks")
                    Book.Places.Looks.push_back(name);
                else if (word == "spots")
                    Book.Places.Spots.push_back(name);
                else if (word == "repairs") { // "Kitchen x2" takes two steps
                    std::size_t times = place.rfind(" x");
                    int steps = 1;
                    if (times != std::string::npos && !TryParseInt(place.substr(times + 2), steps))
                        Complain(line.Line, Format("\"{0}\" has no number of steps", place));
                    name = place.substr(0, times);
                    Book.Places.Repairs.Set(name, steps);
                } else
                    Complain(line.Line, Format("\"{0}\" are no places", word));
                int& known = Book.Places.Lines[word + " " + name];
                if (std::exchange(known, line.Line))
                    Complain(line.Line, Format("\"{0}\" is there twice", name));
            }
        }
    }

    // book 3 TERM
    void ReadLesson(const Outline& line) {
        std::vector<std::string> words = Words(line.Rest());
        std::string kind = line.FirstWord();
        int* level = kind == "intro"   ? &Book.Lessons.Intro
                     : kind == "book"  ? &Book.Lessons.Book
                     : kind == "looks" ? &Book.Lessons.Looks
                                       : nullptr;
        if (!level)
            throw Error(Format("there is no lesson \"{0}\"", kind));
        if (words.size() != (kind == "book" ? 2u : 1u))
            throw Error(kind == "book" ? "this lesson has a level and a text" : "this lesson has a level");
        *level = ParseInt(words[0]);
        if (kind == "book")
            Book.Lessons.BookTerm = Term(line, words[1]);
    }

    // --- Chapters ---

    void ReadChapter(const StoryText::Chapter& text) {
        auto& chapter = *Book.Chapters.emplace_back(std::make_unique<StoryChapter>());
        std::string terms = Format("STORY/C{0}/", int(Book.Chapters.size()));
        chapter.Name = text.Name;
        chapter.TitleTerm = terms + "TITLE";
        chapter.Rewards = text.Rewards;
        for (const Resource& reward : text.Rewards)
            if (reward.ResourceType == ResourceType::Item &&
                !GameValues::Instance().GetItemResources(reward.ID))
                Complain(text.RewardsLine, Format("there is no item \"{0}\"", reward.ID));
        chapter.Damaged = text.Damaged;
        for (const Outline& line : text.Rest)
            if (line.FirstWord() == "intro") {
                std::string name = Unquoted(line.Rest());
                chapter.IntroAnimation =
                    Scene(line, name.empty() ? text.Name + " intro" : name, terms + "INTRO/");
            } else if (line.Text.starts_with("then book "))
                chapter.BookTerm = Term(line, Words(line.Text).back());
            else
                Complain(line.Line, Format("\"{0}\" means nothing in a chapter", line.FirstWord()));
        for (const StoryText::Task& task : text.Tasks)
            ReadTask(chapter, task, terms + TermOf(task.Name) + "/");
    }

    void ReadTask(StoryChapter& chapter, const StoryText::Task& text, const std::string& terms) {
        auto& task = *chapter.StoryTasks.emplace_back(std::make_unique<StoryTask>());
        task.chapter = &chapter;
        task.UniqueId = text.Id;
        task.Name = text.Settings.Name;
        task.Place = Format("{0}:{1}", File, text.Line);
        task.TitleTerm = terms + "TITLE";
        task.DescriptionTerm = terms + "DESC";
        task.TimedDescriptionTerm = terms + "WAITING";
        task.TimedNotificationTerm = terms + "READY";
        task.Settings = Book.settings.Chapters.At(chapter.Name).Tasks.At(text.Id); // with its parents
        if (!task.Settings.HasSteps)
            task.StepSettings.emplace_back();
        for (const Outline& line : text.Rest) {
            std::string word = line.FirstWord(), rest = line.Rest();
            if (word == "icon")
                task.Icon = Picture(line, rest);
            else if (word == "insists") {
                task.ForceDoIt = true;
                task.DoItTutorialTextID = rest;
            } else if (word == "then")
                task.HintPlayButtonAfterFinish = true;
            else if (word == "quiet")
                task.DontShowNotification = true;
            else if (word == "clock") {
                task.TimedBalloonTarget = rest;
                task.TimedBalloonOffset = {0, 1.1f, 0};
            } else if (word == "step") {
                StoryTask::Step& step = task.StepSettings.emplace_back();
                for (const Outline& part : line.Below)
                    ReadScene(step, part, task, terms + Format("STEP_{0}/", int(task.StepSettings.size())));
            } else if (!task.StepSettings.empty())
                ReadScene(task.StepSettings.front(), line, task, terms);
        }
    }

    void ReadScene(StoryTask::Step& step, const Outline& line, const StoryTask& task,
                   const std::string& terms) {
        std::string name = task.Name;
        if (task.Settings.HasSteps)
            name += Format(", step {0}", int(task.StepSettings.size()));
        if (line.Text == "begins")
            step.StartTimedAnimation = Scene(line, name + " begins", terms);
        else if (line.Text == "scene")
            step.StepCompleteAnimation = Scene(line, name, terms);
        else
            Complain(line.Line, Format("\"{0}\" means nothing for a task", line.FirstWord()));
    }
};

// Somebody on the stage, ready to be called.
static std::shared_ptr<const Template> PopupTemplate(const StoryCharacter& person) {
    return std::make_shared<Template>(person.InternalName, [figure = person.Figure](SceneObject& root) {
        auto& character = root.Add<StoryPopupCharacter>();
        Figures::Build(root, character, figure, 2);
        character.ModelTransform = root.FindChild("Figure");
    });
}

StoryBook::StoryBook(const std::string& folder) {
    StoryText text(folder);
    Problems = text.Problems;
    settings = text.Settings();
    Reader reader = {*this, "book.txt"};
    reader.ReadBook(text.Rest);
    for (StoryCharacter& person : StoryCharacters)
        person.StoryPopupPrefab = PopupTemplate(person);
    for (const StoryText::Chapter& chapter : text.Chapters) {
        reader.File = chapter.File;
        reader.ReadChapter(chapter);
    }
    std::error_code none; // a missing folder has been named by now
    for (const auto& entry : std::filesystem::directory_iterator(folder, none)) {
        const std::string chapter = entry.path().stem().string(), file = chapter + ".txt";
        bool named = Contains(reader.Later, chapter) ||
                     std::any_of(text.Chapters.begin(), text.Chapters.end(),
                                 [&](const StoryText::Chapter& played) { return played.File == file; });
        if (chapter.starts_with("chapter-") && !named)
            Problems.push_back(file + ":1: nobody plays this chapter: book.txt doesn't name it");
    }
}

}
