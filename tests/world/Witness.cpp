/*
 * Writes down as text what can be seen and heard while the game runs, and compares it with a kept
 * text. Look asks the stage, the world and the sounds; See takes words and SeeAt takes numbers,
 * and both add news only where something differs from what seen and moving remember. Look then
 * writes the news with the time since Begin and empties them. It belongs after each frame, since
 * motions are timed and jerks measured from one look to the next.
 */
#include "tests/world/Witness.h"

#include "base/Text.h"
#include "kit/audio/AudioManager.h"
#include "platform/Animator.h"
#include "platform/Audio.h"
#include "platform/Busy.h"
#include "platform/Drawing.h"
#include "platform/Engine.h"
#include "platform/Interface.h"
#include "platform/Label.h"
#include "platform/Localisation.h"
#include "platform/Scenes.h"
#include "story/cutscene/SceneTransition.h"
#include "story/people/Gestures.h"
#include "story/popup/StoryPopup.h"
#include "tests/KeptText.h"
#include "world/World.h"
#include "world/WorldCamera.h"
#include "world/objects/WeatherControl.h"
#include "world/people/MessageBalloon.h"
#include "world/people/WorldCharacter.h"

#include <algorithm>
#include <cmath>

using namespace ORVO;

// Earlier sounds are dropped and motions under way forgotten, so neither runs over into the new
// part. What was seen and where things stood is kept: the new part tells only what differs. Joints
// are forgotten, so a new pose between two parts is no jerk.
void Witness::Begin(const std::string& title) {
    ears.Listen();
    for (auto& [what, motion] : moving) {
        motion.Way.clear();
        if (what.ends_with("/joints"))
            motion.Last.clear();
    }
    begin = Time::Game();
    text += "== " + title + "\n";
}

// A first look at something empty is no news, as a new entry starts out empty. Later an empty text
// tells that it has gone: "with prop/cup" and then "" gives "no things".
void Witness::See(const std::string& who, const std::string& aspect, const std::string& what) {
    std::string& before = seen[who + "/" + aspect];
    if (std::exchange(before, what) != what)
        news.emplace_back(who, what.empty() ? "no " + aspect : what);
}

static float Farthest(const std::vector<float>& one, const std::vector<float>& other) {
    float most = 0;
    for (std::size_t i = 0; i < one.size(); ++i)
        most = std::max(most, std::abs(one[i] - other[i]));
    return most;
}

// True at the first sight of something and when a motion has come to rest. Looks at 0, 1, 2, 2, 2
// answer true, false, false, true, false; the fourth hands over the way 0, 1 and clears it, so one
// arrival is told once.
bool Witness::HasArrived(const std::string& who, const std::string& aspect, const Numbers& now, Motion& way) {
    constexpr float still = 0.002f;
    Motion& motion = moving[who + "/" + aspect];
    const bool isNew = motion.Last.empty(), moves = !isNew && Farthest(motion.Last, now) > still;
    if (moves) {
        // The first change happened during the frame that has just passed, so the motion began one
        // frame ago.
        if (motion.Way.empty())
            motion.Begun = Time::Game() - Time::Frame();
        motion.Way.push_back(std::exchange(motion.Last, now));
        return false;
    }
    // Last follows even steps too small to count, so a slow drift of under 0.002 a look is not
    // told.
    motion.Last = now;
    if (!isNew && motion.Way.empty())
        return false;
    way = motion;
    motion.Way.clear();
    return true;
}

static std::string Tell(const std::vector<float>& numbers, int decimals) {
    std::vector<std::string> words;
    for (float number : numbers)
        words.push_back(Fixed(number + 0.001, decimals)); // what lies on a border stays on its side
    return Join(words, " ");
}

void Witness::SeeAt(const std::string& who, const std::string& aspect, const Numbers& now, int decimals) {
    Motion way;
    if (!HasArrived(who, aspect, now, way))
        return;
    // A jump within one look has a way of one place and gets no time. With looks every 0.1
    // seconds, moving at 1.1, 1.2 and 1.3 and still at 1.4, it says 0.4s: the look that finds it
    // at rest is counted in.
    std::string took = way.Way.size() > 1 ? Format(" in {0}s", Fixed(Time::Game() - way.Begun, 1)) : "";
    news.emplace_back(who, Format("{0} {1}{2}", aspect, Tell(now, decimals), took));
}

// --- People ---

// By what it does with mouth and brows. "" while one goes over into the next.
static std::string ExpressionOf(const SceneObject& figure) {
    const SceneObject* brow = figure.FindBelow("BrowRight");
    for (const char* name :
         {"calm", "happy", "amused", "proud", "sad", "worried", "surprised", "cross", "thoughtful"}) {
        bool fits = true;
        for (const Clip::Track& track : Gestures::Face(name)->Tracks()) {
            if (track.Path == "BrowRight")
                fits &= std::abs(std::remainder(brow->LocalRotation().Euler().Z - track.Values.At(0),
                                                360.f)) < 0.5f;
            // Only parts that the face switches on are asked for. While Talk is active they may be
            // hidden, so somebody who speaks still has a face.
            if (track.Drives == Clip::Target::Active && track.Path != "Eyes" && track.Values.At(0) > 0)
                fits &= figure.FindBelow(track.Path)->IsActive() || figure.FindBelow("Talk")->IsActive();
        }
        if (fits)
            return name;
    }
    return "";
}

// "as wide as high" is how everybody belongs; on the stage in units of the canvas.
static std::string SizeOf(const SceneObject& figure) {
    const Canvas* stage = figure.GetInParents<Canvas>();
    // On the stage the scale of the canvas cancels out: 0.5 on a canvas of 0.005 becomes 1. The
    // width loses its sign below, as a mirrored figure has a negative one.
    const Vec3 size = figure.WorldScale() * (stage ? 0.01f / stage->Object().WorldScale().X : 1);
    const std::string wide = Fixed(std::abs(size.X), 1), high = Fixed(size.Y, 1);
    return "size " + high + (wide == high ? "" : " but " + wide + " wide");
}

void Witness::SeePerson(const std::string& who, const Character& person) {
    static const char* views[] = {"front", "ahead", "side", "half behind", "behind"};
    const SceneObject& figure = *person.Object().FindChild("Figure");
    const bool mirrored = figure.WorldScale().X < 0;
    See(who, "view", Format("{0}{1}", views[int(person.SeenFrom())], mirrored ? " to the left" : ""));
    // Nothing is told while the size changes, and afterwards only if the rounded text is another.
    // Turning to the other side makes X jump but leaves the text as it was.
    if (Motion way; HasArrived(who, "size", {figure.WorldScale().X, figure.WorldScale().Y}, way))
        See(who, "size", SizeOf(figure));
    const ClipPointer& gesture = person.BodyAnimation();
    const bool ended = person.BodyAnimator->CurrentState() == "Rest" && !gesture->Loops();
    See(who, "gesture", gesture->Name().substr(5) + (ended ? " no more" : ""));
    if (std::string face = ExpressionOf(figure); !face.empty())
        See(who, "face", face);
    // Mirrored, the sign is turned round, so right and left are those of the picture: 0.05 becomes
    // -0.05 and looks left.
    const float gaze = person.Gaze->LocalPosition().X * (mirrored ? -1.f : 1.f);
    See(who, "gaze", gaze > 0.02f ? "looks right" : gaze < -0.02f ? "looks left" : "looks ahead");
    std::vector<std::string> things;
    for (const SpriteRenderer* part : figure.GetAllInChildren<SpriteRenderer>(true)) {
        const bool isHeld = part->Picture && part->Picture->Name.starts_with("prop/");
        if (part->Enabled() && part->Picture && (isHeld || part->Object().Name == "Wear"))
            things.push_back(part->Picture->Name);
        if (isHeld)
            SeeAt(who, "holds it", {part->Object().LocalScale().X}, 1);
    }
    See(who, "things", things.empty() ? "" : "with " + Join(things, " "));

    // Whoever turns jumps from one drawing to the next; whoever acts moves from one gesture into the next.
    Numbers joints;
    // A hidden figure forgets its joints and may come back in any pose without a jerk.
    if (!figure.IsActiveInScene())
        return moving[who + "/joints"].Last.clear();
    for (const char* joint : {"Torso", "Head", "ArmLeft", "ForearmLeft", "ArmRight", "ForearmRight"})
        joints.push_back(std::remainder(figure.FindBelow(joint)->LocalRotation().Euler().Z, 360.f));
    Numbers& before = moving[who + "/joints"].Last;
    if (!before.empty())
        if (float jerk = Farthest(before, joints); jerk > 45)
            news.emplace_back(who, Format("jerks by {0}", Fixed(jerk, 0)));
    before = joints;
}

void Witness::SeeStage() {
    const StoryPopup& popup = *StoryPopup::Instance;
    static const char* states[] = {"curtain falls", "curtain is down", "curtain rises", "curtain is up"};
    See("stage", "curtain", states[int(popup.PopupState)]);
    if (!popup.Object().IsActiveInScene())
        return;
    See("stage", "picture", popup.BackgroundImage->Picture ? popup.BackgroundImage->Picture->Name : "");
    SeeAt("stage", "bars",
          {popup.TopBlackBar->Object().Rect()->AnchoredPosition().Y,
           popup.BottomBlackBar->Object().Rect()->AnchoredPosition().Y});
    SeeAt("stage", "seen", {popup.BackgroundImage->Tint.A}, 1);
    for (const StoryPopupCharacter* person : popup.Object().GetAllInChildren<StoryPopupCharacter>(true)) {
        const Vec3 place = popup.Object().WorldToLocal(person->Object().Position());
        SeeAt(person->InternalName, "at", {place.X, place.Y});
        SeeAt(person->InternalName, "turned", {person->Object().LocalRotation().Euler().Y});
        const Color light = person->Object().FindBelow("Body")->Get<SpriteRenderer>()->Tint;
        SeeAt(person->InternalName, "lit", {light.R, light.G, light.B}, 1);
        SeePerson(person->InternalName, *person);
    }
    // Takes the former list and starts an empty one. A name that is in the old and not in the new
    // has left, and its last place is told below. Things are told apart by name alone.
    const std::map<std::string, Numbers> before = std::exchange(things, {});
    for (const auto& box : {popup.LeftObjectBox, popup.CenterObjectBox, popup.RightObjectBox})
        for (const SceneObject* thing : box->Children()) {
            const Vec3 place = popup.Object().WorldToLocal(thing->Position());
            things[thing->Name] = {place.X, place.Y};
            SeeAt(thing->Name, "at", {place.X, place.Y});
            SeeAt(thing->Name, "size", {thing->LocalScale().X});
        }
    for (const auto& [name, place] : before)
        if (!things.contains(name))
            news.emplace_back(name, "goes to " + Tell(place, 0));
    SeeAt("balloon", "at", {popup.Balloon->AnchoredPosition().Y});
    See("balloon", "text", "'" + popup.BalloonText->Text() + "'");
    // Set back without See, so there is no "no spoken", and the next words can be all said again.
    if (popup.HasSpoken())
        See("balloon", "spoken", "all said");
    else
        seen["balloon/spoken"] = "";
    See("balloon", "arrow", popup.ContinueArrow->Object().IsActiveInScene() ? "waits for a tap" : "");
    See("balloon", "skip", popup.SkipButton->Object().IsActiveInScene() ? "can be skipped" : "");
    for (const StoryPopupNameTag* tag : popup.Object().GetAllInChildren<StoryPopupNameTag>(true)) {
        SeeAt(
            tag->InternalCharacterName, "tag",
            {tag->Object().LocalPosition().X, tag->NameTagBackground->Object().Rect()->AnchoredPosition().Y});
        SeeAt(tag->InternalCharacterName, "tip", {tag->BalloonTip->Object().LocalScale().X});
    }
}

void Witness::SeeWorld() {
    for (const WorldCharacter* person : Scenes::All<WorldCharacter>()) {
        // The ending keeps somebody in the world apart from the same name on the stage; otherwise
        // the two would overwrite each other's state.
        const std::string who = person->CharacterName + " outside";
        SeeAt(who, "at", {person->Object().Position().X, person->Object().Position().Z}, 1);
        SeeAt(who, "up", {person->Object().FindChild("Figure")->Position().Y}, 1);
        SeePerson(who, *person);
    }
    std::string made; // things that a scene has brought along
    // Props below a character are left out here, as SeePerson tells of those. Askew is whatever
    // doesn't face the same way as the camera.
    for (const SpriteRenderer* part : World::Instance->WorldTransform->GetAllInChildren<SpriteRenderer>())
        if (part->Picture && part->Picture->Name.starts_with("prop/") && part->Get<Animator>() &&
            !part->Object().GetInParents<Character>())
            made += Format("{0} at {1}{2} ", part->Object().Name, part->Object().Parent()->Name,
                           Distance(part->Object().Forward(), Camera::Main()->Forward()) < 0.01f ? ""
                                                                                                 : ", askew");
    See("outside", "things made", made);
    std::string said;
    for (const MessageBalloon* balloon : Scenes::All<MessageBalloon>(true)) {
        said += "'" + balloon->Localizer->Get<Label>()->Text() + "'";
        if (balloon->ContinueArrow->Object().IsActive())
            said += " until a tap";
        SeeAt("outside", "size", {balloon->Object().LocalScale().X}, 1);
        const Vec2 place = Camera::Main()->WorldToViewport(balloon->Object().Position());
        SeeAt("outside", "at", {place.X * 100, place.Y * 100});
    }
    // Silence has words of its own, since an empty text would come out as "no said".
    See("outside", "said", said.empty() ? "nothing said" : said);
    for (const WorldStateObject* thing :
         World::Instance->WorldTransform->GetAllInChildren<WorldStateObject>()) {
        See(thing->Object().Name, "there", thing->Object().IsActive() ? "is there" : "");
        SeeAt(thing->Object().Name, "at", {thing->Object().Position().X, thing->Object().Position().Y}, 1);
    }
    const Vec3 eye = World::Instance->WorldCamera->Object().Position();
    SeeAt("camera", "at", {eye.X, eye.Y, eye.Z}, 1);
    const Color light = AmbientColor();
    SeeAt("light", "is", {light.R, light.G, light.B}, 1);
    const Image& flash = *WeatherControl::Instance->ThunderOverlayImage;
    SeeAt("flash", "is", {flash.Object().IsActive() ? flash.Tint.A : 0}, 1);
    const SceneTransition& card = *SceneTransition::Instance;
    for (const auto& image : {card.StartingImage, card.EndImage})
        if (card.Object().IsActive() && image->Picture)
            SeeAt(image->Picture->Name, "seen", {image->Tint.A}, 1);
    See("card", "text", card.Object().IsActive() ? "'" + card.Text->Text() + "'" : "");
}

void Witness::Look() {
    SeeStage();
    SeeWorld();
    // Sounds go straight into the news without See, so the same one is told again each time it is
    // heard.
    for (const Ears::Sound& sound : ears.Listen())
        if (sound.Name != "ui/letter")
            news.emplace_back("heard", sound.Name);
    const AudioSource &one = *AudioManager::Instance->MusicAudioSource1,
                      &other = *AudioManager::Instance->MusicAudioSource2;
    // While two tunes cross, the louder one counts, so the name changes when the new one overtakes
    // the old. Without a clip the last name stays.
    if (const AudioClip* music = (one.Volume > other.Volume ? one : other).Clip)
        See("heard", "music", music->Name);
    const std::vector<std::string> holders = BusyCounter::AllHolders();
    See("held by", "whom", holders.empty() ? "nobody" : Join(holders, ", "));
    std::string last;
    // Neighbours in the news with the same who share a line: ann looks left, ann sad, then a sound
    // gives "2.5 ann: looks left, sad" and a second line that starts with "2.5 heard:". The line
    // break is left out where text already ends in one, as after a title.
    for (const auto& [who, what] : news)
        text += std::exchange(last, who) == who
                    ? ", " + what
                    : Format("{0}{1} {2}: {3}", last.empty() || text.ends_with('\n') ? "" : "\n",
                             Fixed(Time::Game() - begin, 1), who, what);
    if (!news.empty())
        text += "\n";
    news.clear();
}

void Witness::ExpectAsKept() const { CompareWithKept("played", text); }
