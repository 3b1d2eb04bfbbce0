/*
 * Runs the stage on which story scenes are played: a curtain of black bars and a background, a
 * balloon that types out messages, and people and things that come and go. ShowMessage keeps the
 * task it was given in callbackTask; time, a click or SkipCallbackTask ends it through
 * FinishMessage, which reports back to the task, whereas skipping the scene drops it and turns to
 * the director. PopupState guards the curtain against opening or closing twice. People are copied
 * once, then hidden between scenes and used again, so activeCharacters also holds those who are
 * off stage, and OnStage tells them apart.
 */
#include "story/popup/StoryPopup.h"

#include "base/Text.h"
#include "kit/audio/AudioManager.h"
#include "kit/dialogs/Dialogs.h"
#include "platform/Controls.h"
#include "platform/Engine.h"
#include "platform/Localisation.h"
#include "platform/Scenes.h"
#include "session/Player.h"
#include "session/services/GameAnalytics.h"
#include "story/StoryBook.h"
#include "story/cutscene/StoryPopupAnimationDirector.h"
#include "story/cutscene/StoryTasks.h"

#include <algorithm>

namespace ORVO {

namespace {

using Side = StoryPopupCharacterSide;
using EntranceSide = StoryPopupCharacterEntranceSide;

constexpr float HiddenBar = 110; // so far beyond the edge of the screen
constexpr float BalloonShown = 12, BalloonHidden = -400;
constexpr float Depth = 400; // of everything that stands on the stage
constexpr float Away = 1500; // from its box, out of sight
constexpr float AwayFromTheMiddle = 2500;
constexpr float CharactersPerSecond = 200;
// Shorter gaps between two messages leave the balloon where it is, so that it doesn't bob up and
// down.
constexpr float MostSilence = 0.35f; // before an empty balloon leaves

// Offsets are written as for the left side: an X of 200 stays 200 there and in the middle, and
// becomes -200 on the right. Depth is added to Z, so a Z of -50 ends at 350.
Vec3 Mirrored(Side side, Vec3 offset) {
    return {side == Side::Right ? -offset.X : offset.X, offset.Y, offset.Z + Depth};
}

}

Ref<StoryPopup> StoryPopup::Instance;

void StoryPopup::OnCreate() {
    Instance = this;
    BalloonText->SetText("");
    Object().SetActive(false);
}

// --- The curtain ---

void StoryPopup::Open(bool animated) {
    if (PopupState == State::Opening || PopupState == State::Opened)
        return;
    // Left running, it would reach FinishClosing and switch off the stage that has just opened.
    closeAnimation.Kill(); // the next scene begins while the last one is still leaving
    Object().SetActive(true);
    // FinishClosing has switched it off separately, so waking the popup alone doesn't bring it
    // back.
    ContinueLayer->Object().SetActive(true);
    UiRect &top = *TopBlackBar->Object().Rect(), &bottom = *BottomBlackBar->Object().Rect();
    if (!animated) {
        PopupState = State::Opened;
        top.SetAnchoredPosition({0, 0});
        bottom.SetAnchoredPosition({0, 0});
        BackgroundImage->SetAlpha(1);
        return;
    }
    PopupState = State::Opening;
    openAnimation = Sequence(*this);
    openAnimation.Append(AnchorYTo(bottom, 0, 1).With(Ease::OutSine))
        .Join(AnchorYTo(top, 0, 1).With(Ease::OutSine))
        .Join(FadeTo(*BackgroundImage, 1, 1).With(Ease::InOutSine))
        .Call([this] { PopupState = State::Opened; });
}

void StoryPopup::Close(bool animated) {
    // Closing at once is let through even while the curtain is falling: it cuts the animation
    // short and finishes now. People already on their way out are passed over by RemoveCharacter,
    // and FinishClosing hides them.
    if (animated && (PopupState == State::Closing || PopupState == State::Closed))
        return;
    openAnimation.Kill();
    closeAnimation.Kill();
    PopupState = State::Closing;
    for (const auto& character : activeCharacters)
        if (character)
            RemoveCharacter(character->InternalName, 1, animated);
    ClearObjects(animated);
    CloseBalloon(animated);
    UiRect &top = *TopBlackBar->Object().Rect(), &bottom = *BottomBlackBar->Object().Rect();
    if (!animated) {
        top.SetAnchoredPosition({0, HiddenBar});
        bottom.SetAnchoredPosition({0, -HiddenBar});
        BackgroundImage->SetAlpha(0);
        FinishClosing();
        return;
    }
    closeAnimation = Sequence(*this);
    closeAnimation.Append(AnchorYTo(bottom, -HiddenBar, 1).With(Ease::InCubic))
        .Join(AnchorYTo(top, HiddenBar, 1).With(Ease::InCubic))
        .Join(FadeTo(*BackgroundImage, 0, 1).With(Ease::InOutCubic))
        .Call([this] { FinishClosing(); });
}

// Comes after the curtain has fallen, since it hides whoever is still walking off. They stay in
// activeCharacters, where AddCharacter finds them for the next scene.
void StoryPopup::FinishClosing() {
    PopupState = State::Closed;
    ContinueLayer->Object().SetActive(false);
    for (const auto& character : activeCharacters)
        if (character) {
            character->ClearProps();
            character->Object().SetActive(false);
        }
    Object().SetActive(false);
}

void StoryPopup::SetScene(const std::string& name) {
    for (const StoryPopupScene& scene : StoryScenes) {
        if (scene.Name != name)
            continue;
        // The old scene goes off before the new one comes on, so that setting the same scene again
        // leaves it on.
        if (activeScene && activeScene->SceneObject)
            activeScene->SceneObject->SetActive(false);
        // Points into StoryScenes, whose entries have to stay in place from here on. An unknown
        // name doesn't get this far and leaves the old scene as it was.
        activeScene = &scene;
        BackgroundImage->Picture = scene.Stage ? scene.Stage->Look() : scene.BackgroundImage;
        TextBalloon->Picture = scene.BalloonImage;
        SkipButton->Picture = scene.SkipButtonImage;
        SkipButtonText->Tint = scene.SkipTextColor;
        ContinueArrow->Picture = scene.ContinueArrowImage;
        if (scene.SceneObject)
            scene.SceneObject->SetActive(true);
        // Whoever comes later gets light and theme from activeScene in AddCharacter.
        for (const auto& character : activeCharacters)
            if (character) {
                character->SetLight(scene.Light);
                if (character->NameTag)
                    character->NameTag->SetSceneTheme(scene);
            }
    }
}

// --- Talking ---

void StoryPopup::OpenBalloon(bool animated) {
    if (BalloonOpened)
        return;
    BalloonOpened = true;
    // Time without a message may have piled up before, and OnUpdate would send the balloon
    // straight out again.
    silence = 0;
    SkipButton->Object().SetActive(true);
    SlideBalloon(true);
    if (!animated)
        balloonAnimation.Complete();
}

void StoryPopup::SlideBalloon(bool in) {
    // Nothing happens if it is already there or on its way, so OnUpdate may ask in each frame.
    // balloonIsIn says where the balloon is heading, BalloonOpened whether the conversation goes
    // on; during a silence the two differ.
    if (std::exchange(balloonIsIn, in) == in)
        return;
    balloonAnimation.Kill();
    balloonAnimation = Sequence(*this);
    if (in)
        balloonAnimation.Append(AnchorYTo(*Balloon, BalloonShown, 0.5).With(Ease::OutCubic)).Call([this] {
            skippable = true;
        });
    else
        balloonAnimation.Append(AnchorYTo(*Balloon, BalloonHidden, 0.5).With(Ease::InCubic)).Call([this] {
            // The words go once the balloon is out of sight, not while it can still be read.
            ClearBalloon();
        });
}

void StoryPopup::CloseBalloon(bool animated) {
    if (BalloonOpened) {
        BalloonOpened = skippable = false;
        SkipButton->Object().SetActive(false);
        SlideBalloon(false);
        if (!animated)
            balloonAnimation.Complete();
    }
    for (const auto& character : activeCharacters)
        if (character && character->NameTag)
            character->NameTag->Hide();
}

void StoryPopup::ClearBalloon() {
    BalloonText->SetText("");
    messageLength = messagePointer = 0;
    ContinueArrow->Object().SetActive(false);
}

void StoryPopup::ShowMessage(StoryMessageTask& message) {
    OpenBalloon(true);
    // After a silence the balloon is out though still opened, and then OpenBalloon returns without
    // moving it.
    SlideBalloon(true);
    BalloonText->Object().Get<Localiser>()->SetTerm(message.Message);
    BalloonText->MostCharacters = 0;
    // Counted after the term is set, so that the length is that of the new message and not of the
    // last one.
    messageLength = BalloonText->CharacterCount();
    messagePointer = 0;
    messageTimer = 0;
    callbackTask = message;
    // The arrow invites a click, and OnContinueClick takes clicks just for messages without a time
    // of their own.
    ContinueArrow->Object().SetActive(message.Time == 0);
    const SceneObject *speaker = nullptr, *listener = nullptr; // who has just come is listened to, too
    for (const auto& character : activeCharacters)
        if (character && character->OnStage)
            (character->InternalName == message.CharacterName ? speaker : listener) = &character->Object();
    // The speaker looks at the listener and the others look at the speaker. Either may be missing,
    // when somebody talks alone or from off stage.
    for (const auto& character : activeCharacters) {
        if (!character || !character->NameTag)
            continue;
        character->LookAt(character->InternalName == message.CharacterName ? listener : speaker);
        if (character->InternalName == message.CharacterName) {
            PointTag(*character);
            character->NameTag->Show();
        } else
            character->NameTag->Hide();
    }
}

// Over its speaker, as far as the balloon reaches.
void StoryPopup::PointTag(StoryPopupCharacter& character) {
    float place = Balloon->Object().WorldToLocal(character.Object().Position()).X;
    // The tag keeps 250 from the balloon's ends. If the balloon is 1400 wide, most is 450, and a
    // speaker at 800 gets their tag at 450.
    float most = Balloon->Size().X * 0.5f - 250;
    SceneObject& tag = character.NameTag->Object();
    tag.SetLocalPosition({Clamp(place, -most, most), tag.LocalPosition().Y, 0});
}

void StoryPopup::OnUpdate() {
    SkipButton->Object().SetActive(skippable && !Dialogs::AnyOpen()); // a question can't be skipped
    // Counts while no message is waiting. When it runs out the balloon slides away but stays
    // opened, ready for the next ShowMessage.
    silence = callbackTask ? 0 : silence + Time::Frame();
    if (BalloonOpened && silence > MostSilence)
        SlideBalloon(false);
    if (!BalloonOpened || !callbackTask)
        return;
    if (messagePointer < messageLength) {
        // At 50 frames a second, 0.02 * 200 makes 4 more characters a frame, up to the message's
        // length.
        messagePointer =
            std::min(messageLength, messagePointer + RoundEven(Time::Frame() * CharactersPerSecond));
        BalloonText->MostCharacters = messagePointer;
        AudioManager::Play("ui/letter");
    }
    // Runs from the start of the message, typing included. A message whose Time is 0 isn't ended
    // by it and waits for a click or SkipCallbackTask.
    messageTimer += Time::Frame();
    if (callbackTask->Time > 0 && messageTimer >= callbackTask->Time)
        FinishMessage();
}

void StoryPopup::FinishMessage() {
    // Emptied before the task hears of it: FinishTask may lead to the next ShowMessage, and
    // emptying afterwards would lose that new message.
    Ref<StoryMessageTask> message = std::exchange(callbackTask, nullptr);
    ContinueArrow->Object().SetActive(false); // the words stay until others come, or the balloon has gone
    if (message)
        message->FinishTask();
}

void StoryPopup::OnContinueClick() {
    if (!BalloonOpened || !callbackTask || callbackTask->Time > 0)
        return;
    // A first click shows the whole text, the next one goes on.
    if (messagePointer < messageLength)
        BalloonText->MostCharacters = messagePointer = messageLength;
    else
        FinishMessage();
}

void StoryPopup::SkipCallbackTask(float afterTime) {
    // Ends timed messages as well, but not before they have been up for afterTime seconds: with 1,
    // a message shown for 0.4 seconds stays.
    if (BalloonOpened && callbackTask && messageTimer >= afterTime)
        FinishMessage();
}

void StoryPopup::OnSkipClick() {
    StoryPopupAnimationDirector* director = StoryPopupAnimationDirector::Instance.Get();
    if (!skippable || !director)
        return;
    // Comes first, so that a second click finds nothing left to skip.
    skippable = false;
    skipOffer.Complete();
    GameAnalytics::TrackCustomEvent("skip_story",
                                    {{"animation", director->Animation ? director->Animation->Name : ""},
                                     {"chapter", Player::Instance.CurrentChapter()}},
                                    false);
    // Dropped without FinishTask: the director skips the whole scene, and this line must not lead
    // on to the next one.
    callbackTask = nullptr;
    ClearBalloon();
    director->Skip();
}

// Somebody may only have wanted the line before.
void StoryPopup::GoBack() {
    // The first press makes the button grow, and a second one while it is large, about 3.5
    // seconds, skips. When nothing can be skipped, OnSkipClick returns by itself.
    if (!skippable || skipOffer.Running())
        return OnSkipClick();
    skipOffer = Sequence(*this);
    skipOffer.Append(ScaleTo(SkipButton->Object(), 1.4f, 0.25).With(Ease::OutBack))
        .Pause(3)
        .Append(ScaleTo(SkipButton->Object(), 1, 0.25).With(Ease::InOutSine));
}

// The curtain falls as if the scene had ended by itself.
void StoryPopup::OnSkip() {
    // While the popup is in use, Close takes care of the curtain. Here the bars are put in view
    // just to leave again, and PopupState stays Closed, so Open can break in at once.
    if (PopupState != State::Closed)
        return;
    UiRect &top = *TopBlackBar->Object().Rect(), &bottom = *BottomBlackBar->Object().Rect();
    Object().SetActive(true);
    top.SetAnchoredPosition({0, 0});
    bottom.SetAnchoredPosition({0, 0});
    closeAnimation.Kill();
    closeAnimation = Sequence(*this);
    closeAnimation.Append(AnchorYTo(bottom, -HiddenBar, 1).With(Ease::InCubic))
        .Join(AnchorYTo(top, HiddenBar, 1).With(Ease::InCubic))
        .Call([this] { Object().SetActive(false); });
}

// --- People ---

StoryPopupCharacter* StoryPopup::GetPopupCharacter(const std::string& name) const {
    // Finds those off stage too; ask OnStage to know whether they can be seen.
    for (const auto& character : activeCharacters)
        if (character && character->InternalName == name)
            return character.Get();
    return nullptr;
}

StoryPopupCharacter* StoryPopup::AddCharacter(const std::string& name, Side side, EntranceSide entranceSide) {
    SceneObject& box = side == Side::Right    ? *RightCharacterBox
                       : side == Side::Center ? *CenterCharacterBox
                                              : *LeftCharacterBox;
    // Returns null if the book doesn't know the name or has no prefab for it. Somebody who was
    // here before is used again with their name tag, and just the rest below is set anew.
    StoryPopupCharacter* character = GetPopupCharacter(name);
    if (!character) {
        const StoryCharacter* known = StoryBook::Instance().GetStoryCharacter(name);
        if (!known || !known->StoryPopupPrefab) {
            Log::Error("Nobody in the story is called \"" + name + "\"");
            return nullptr;
        }
        character = &known->StoryPopupPrefab->Copy<StoryPopupCharacter>(&box);
        character->InternalName = name;
        activeCharacters.push_back(*character);
        auto& tag = NameTagTemplate->Copy<StoryPopupNameTag>(NameTags.Get());
        tag.InternalCharacterName = name;
        tag.NameTagBackground->Tint = known->LabelColor;
        if (activeScene)
            tag.SetSceneTheme(*activeScene);
        character->NameTag = tag;
    }
    // At the sides people come in from their own edge; in the middle the caller's choice counts.
    if (side != Side::Center)
        entranceSide = side == Side::Right ? EntranceSide::Right : EntranceSide::Left;
    SceneObject& object = character->Object();
    object.SetParent(&box, false);
    object.SetActive(true);
    // Puts them out of sight, even if they were on stage already. It takes MoveCharacter to bring
    // them in.
    object.SetLocalPosition({entranceSide == EntranceSide::Right ? Away : -Away, 0, Depth});
    character->SetCurrentSide(side);
    character->EntranceSide = entranceSide;
    character->PlayDefaultAnimations();
    character->ClearProps();
    if (activeScene)
        character->SetLight(activeScene->Light);
    character->OnStage = true;
    return character;
}

void StoryPopup::MoveCharacter(const std::string& name, Vec3 offset, Vec3 rotation, float duration,
                               bool animated) {
    StoryPopupCharacter* character = GetPopupCharacter(name);
    if (!character)
        return;
    SceneObject& object = character->Object();
    Vec3 place = Mirrored(character->CurrentSide(), offset);
    RotateTo(object, rotation, animated ? duration : 0).With(Ease::OutCubic);
    if (animated)
        character->WalkTo(place, duration, true);
    else {
        MoveLocalTo(object, place, 0); // what is still moving them ends there
        object.SetLocalPosition(place);
        object.SetLocalRotation(Quat::Euler(rotation));
    }
}

void StoryPopup::RemoveCharacter(const std::string& name, float duration, bool animated) {
    StoryPopupCharacter* character = GetPopupCharacter(name);
    if (!character)
        return;
    // They leave by the side they came from. From the middle it is farther to the edge, hence the
    // longer way.
    float away = character->CurrentSide() == Side::Center ? AwayFromTheMiddle : Away;
    RemoveCharacter(*character, character->EntranceSide == EntranceSide::Right ? away : -away, duration,
                    animated);
}

void StoryPopup::RemoveCharacter(const std::string& name, float duration, Side side, bool animated) {
    StoryPopupCharacter* character = GetPopupCharacter(name);
    if (!character || !character->OnStage)
        return;
    float away = character->CurrentSide() == Side::Center ? AwayFromTheMiddle : Away;
    // The distance is measured from a box, so whoever leaves by another side first moves into the
    // box there.
    if (side != character->CurrentSide())
        character->Object().SetParent(side == Side::Right    ? RightCharacterBox.Get()
                                      : side == Side::Center ? CenterCharacterBox.Get()
                                                             : LeftCharacterBox.Get());
    RemoveCharacter(*character, side == Side::Right ? away : -away, duration, animated);
}

void StoryPopup::RemoveCharacter(StoryPopupCharacter& character, float distance, float duration,
                                 bool animated) {
    if (!character.OnStage)
        return;
    // Set as soon as they start to leave: from now on they are neither speaker nor listener, and
    // removing them again does nothing.
    character.OnStage = false;
    Vec3 place(distance, 0, Depth);
    if (animated)
        return character.WalkTo(place, duration, false);
    MoveLocalTo(character.Object(), place, 0); // what is still moving them ends there
    character.Object().SetLocalPosition(place);
}

// --- Things ---

void StoryPopup::AddObject(const Template& object, const std::string& name, Side side, Vec3 offset,
                           Vec3 scale, Vec3 rotation, float duration) {
    SceneObject& box = side == Side::Right    ? *RightObjectBox
                       : side == Side::Center ? *CenterObjectBox
                                              : *LeftObjectBox;
    SceneObject& thing = object.Copy(&box);
    thing.Name = name;
    // In the middle, things rise from below; at the sides they come in from their own edge.
    // ClearObject sends them back the same way.
    thing.SetLocalPosition(side == Side::Center ? Vec3(0, -Away, Depth)
                                                : Vec3(side == Side::Right ? Away : -Away, 0, Depth));
    thing.SetLocalScale(scale);
    thing.SetLocalRotation(Quat::Euler(rotation));
    Vec3 place = Mirrored(side, offset);
    if (duration > 0)
        MoveLocalTo(thing, place, duration).With(Ease::InOutCubic);
    else
        thing.SetLocalPosition(place);
}

void StoryPopup::ClearObject(SceneObject& thing, float duration) {
    if (duration > 0) {
        const SceneObject* box = thing.Parent();
        if (box == CenterObjectBox.Get())
            MoveLocalYTo(thing, -Away, duration).With(Ease::InOutCubic);
        else
            MoveLocalXTo(thing, box == RightObjectBox.Get() ? Away : -Away, duration).With(Ease::InOutCubic);
    }
    // Waits as long as the slide takes; with 0 the thing goes without one.
    thing.Destroy(duration);
}

void StoryPopup::ClearObject(const std::string& name, float duration) {
    // Right, left, middle: the first of that name goes, and another of the same name stays.
    for (const auto& box : {RightObjectBox, LeftObjectBox, CenterObjectBox})
        if (SceneObject* thing = box->FindChild(name))
            return ClearObject(*thing, duration);
}

void StoryPopup::ClearObjects(bool animated) {
    // Goes through a copy of the children, since destroying them may change the box's own list on
    // the way.
    for (const auto& box : {RightObjectBox, LeftObjectBox, CenterObjectBox})
        for (SceneObject* thing : std::vector<SceneObject*>(box->Children()))
            ClearObject(*thing, animated ? 1 : 0);
}

}
