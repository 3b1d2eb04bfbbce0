/*
 * Finds events that components need but that no clip or timeline of their template calls. For the
 * prototype of each template it first collects which component each event would reach, then goes
 * through what the components list and reports the needed methods that were not reached.
 */
#include "base/Contains.h"
#include "platform/Scenes.h"
#include "platform/Timeline.h"
#include "platform/scene/SceneTree.h"

#include <algorithm>

namespace ORVO {

static bool Answers(const Component& component, const std::string& method) {
    ClipEvents events;
    SceneTree::ListClipEvents(const_cast<Component&>(component), events);
    auto same = [&](const auto& listed) { return listed.first == method; };
    return std::any_of(events.Listed().begin(), events.Listed().end(), same);
}

// The nearest object wins, and on it the first component that lists the method. A component
// further up with the same method therefore doesn't count as called, just as CallClipEvent would
// not get to it.
static const Component* Receiver(const SceneObject& from, const std::string& method) {
    for (const SceneObject* object = &from; object; object = object->Parent())
        for (const auto& component : object->Components())
            if (Answers(*component, method))
                return component.get();
    return nullptr;
}

std::vector<std::string> MissingClipEvents() {
    std::vector<std::string> missing;
    for (const Template* source : Template::All()) {
        SceneObject& root = source->Prototype();
        // Pairs of receiver and method. An event that nobody answers enters a null receiver, which
        // matches no component below.
        std::vector<std::pair<const Component*, std::string>> called;
        for (const Animator* animator : root.GetAllInChildren<Animator>())
            if (animator->Controller())
                for (const auto& state : animator->Controller()->States())
                    if (state.Plays)
                        for (const Clip::Event& event : state.Plays->Events())
                            called.emplace_back(Receiver(animator->Object(), event.Method), event.Method);
        for (const PlayableDirector* director : root.GetAllInChildren<PlayableDirector>())
            if (director->Uses())
                for (const Clip::Event& signal : director->Uses()->Signals())
                    called.emplace_back(Receiver(director->Object(), signal.Method), signal.Method);

        for (Component* component : root.GetAllInChildren<Component>()) {
            ClipEvents events;
            SceneTree::ListClipEvents(*component, events);
            // Methods listed as not needed are optional and are passed over.
            for (const auto& [method, needed] : events.Listed())
                if (needed && !Contains(called, std::pair<const Component*, std::string>(component, method)))
                    missing.push_back(source->Name() + ": " + Describe(*component) + ": " + method);
        }
    }
    return missing;
}

}
