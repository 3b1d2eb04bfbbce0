/*
 * Decides which lines a character may say and turns a chosen set of clips into tasks. The speech
 * checks compare a line with the state of the player's house, so the answer changes as things are
 * repaired or chosen. AddSteps hangs everything below the arrival task it is given: props, intro,
 * speech, main clip, waiting time and outro. It only builds the graph; whoever called it has to
 * start it.
 */
#include "world/people/WorldCharacterAnimations.h"

#include "base/Text.h"
#include "platform/EngineRandom.h"
#include "platform/Localisation.h"
#include "session/Player.h"
#include "world/WorldTasks.h"

namespace ORVO {

bool SpeechLine::CanBeSaid() const {
    // With a Look of 0 or more, exactly that choice must be in place now; otherwise it is enough
    // that the repair is recorded at all.
    const WorldState& house = Player::Instance.WorldState;
    return About.empty() ||
           (Look >= 0 ? house.UpgradeChoice(About) == Look : house.FixGroupStates.Find(About) != nullptr);
}

template<class Things> static bool IsAmongTheLast(const Things& things, const std::string& name) {
    constexpr std::size_t few = 3;
    std::size_t before = 0;
    for (const auto& [thing, state] : things)
        if (++before; thing == name)
            return before + few > std::size_t(things.Count());
    return false;
}

bool SpeechLine::IsNews() const {
    const WorldState& house = Player::Instance.WorldState;
    return !About.empty() && CanBeSaid() &&
           (Look >= 0 ? IsAmongTheLast(house.UpgradeGroupStates, About)
                      : IsAmongTheLast(house.FixGroupStates, About));
}

const WorldCharacterAnimationSet* WorldCharacterAnimations::GetRandomFromWeight() const {
    int total = 0;
    for (const WorldCharacterAnimationSet& set : Animations)
        total += set.Weight;
    const int drawn = EngineRandom::Below(std::max(1, total));
    int reached = 0;
    for (const WorldCharacterAnimationSet& set : Animations)
        if ((reached += set.Weight) >= drawn)
            return &set;
    return nullptr;
}

void AddSteps(TaskAnimation& graph, Task& arrival, const std::string& character,
              const WorldCharacterAnimationSet& set, const std::string& speechLine, bool greets) {
    for (const WorldCharacterAnimationSet::Prop& prop : set.Props) {
        auto& take = graph.Add<WorldCharacterTask>();
        take.Action = WorldCharacterTask::WorldCharacterAction::AddProp;
        take.CharacterName = character;
        take.Socket = prop.Socket;
        take.PropPrefab = prop.Prefab;
        arrival.AddChild(take);
    }
    auto act = [&](Task& after, const WorldCharacterAnimationSet::Clips& clips, bool hold) -> Task& {
        auto& acting = graph.Add<WorldAnimationTask>();
        acting.CharacterName = character;
        acting.BodyAnimationClip = clips.Body;
        acting.FaceAnimationClip = clips.Face;
        acting.HoldTask = hold;
        return after.AddChild(acting);
    };
    // Points to the task after which the main part starts: the intro if it has both clips, else
    // the arrival itself.
    Task* begun = &arrival;
    if (set.Intro.Complete())
        begun = &act(arrival, set.Intro, true);
    if (!speechLine.empty()) {
        auto& speech = graph.Add<WorldMessageTask>();
        speech.CharacterName = character;
        speech.Message = speechLine;
        // Measured on the translated text, as the term is only its key. 40 characters stay for 3
        // seconds.
        speech.Time = float(Length(Localisation::Translate(speechLine))) * 0.05f + 1;
        speech.SoloMessage = true;
        (greets ? arrival : *begun).AddChild(speech);
    }
    // The main clip doesn't hold the graph; the wait beside it sets how long this part lasts, and
    // the outro hangs on the wait.
    act(*begun, set.Main, false);
    auto& wait = graph.Add<WaitTask>();
    wait.WaitTime = EngineRandom::Real(set.MinDuration, set.MaxDuration);
    begun->AddChild(wait);
    if (set.Outro.Complete())
        act(wait, set.Outro, true);
}

}
