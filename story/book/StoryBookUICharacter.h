#pragma once

#include "platform/SceneObject.h"
#include "platform/Tween.h"

#include <cstdint>
#include <vector>

namespace ORVO {

class Image;
class Label;
class Localiser;
class StoryBookUI;
class StoryBookUITask;
class StoryChapter;
class StoryTask;
class Template;
class UiRect;
struct StoryCharacter;

// Somebody's row in the story book: their portrait, how far they are, and a card for each of their tasks.
class StoryBookUICharacter : public Component {
public:
    Ref<StoryBookUI> Book;
    Ref<Image> PortraitImage, RewardImage, Lock;
    Ref<Image> EmptyPlace; // of the next card
    Ref<SceneObject> ProgressBar, Tasks;
    Ref<Label> ProgressText;
    Ref<UiRect> ProgressMask;
    Ref<Localiser> Rests; // what they do while nobody asks them for anything

    void Setup(StoryChapter& newChapter, const StoryCharacter& newCharacter);
    float Layout(); // its height
    bool IsVisible() const;
    std::int64_t GetOldestTaskTime() const;

    // Parts of the animation with which the book catches up.
    int RemoveFinishedTasks(Sequence& animation); // how many there are
    void IntroduceNewTasks(Sequence& animation);
    void ShowDoItTutorials();

    static const Template& Look();

private:
    void AddTasks();
    void SetProgress(int progress, bool animated);
    void FinishCharacter();
    std::vector<StoryTask*> ActiveTasks() const;
    std::vector<StoryBookUITask*> Cards() const; // that show a task

    StoryChapter* chapter = nullptr;
    const StoryCharacter* character = nullptr;
    std::vector<Ref<StoryBookUITask>> cards;
    int totalTasks = 0;
};

}
