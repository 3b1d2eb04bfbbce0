/*
 * Keeps the life of objects and components: waking, starting, updating, falling asleep and being
 * freed. A component passes OnCreate once, then OnEnable, OnStart before its first update, and
 * OnDisable and OnDestroy on its way out. Activity changes collect the components concerned before
 * calling any hook, since hooks may change the tree. Destroying only marks, and DestroyMarked
 * later calls the hooks and frees. The lists starting, updates and lateUpdates hold plain
 * pointers, so they must be swept before a component is freed.
 */
#include "platform/scene/SceneTree.h"

#include "base/Contains.h"
#include "platform/Animator.h"
#include "platform/Engine.h"
#include "platform/scene/Routines.h"

#include <algorithm>
#include <cstdlib>
#include <cxxabi.h>
#include <typeinfo>

namespace ORVO {

namespace {

// Hooks that keep making or destroying things would never let a frame end.
constexpr int MostRounds = 100;

bool hooksRun = true;

// Calls one hook and reports what it throws, so a failing component doesn't keep the others from
// their turn.
template<class Hook> void Call(Component& component, const char* name, Hook hook) {
    if (!hooksRun)
        return;
    try {
        hook();
    } catch (...) {
        ReportError(std::string(name) + " of " + Describe(component));
    }
}

}

std::string Describe(const Component& component) {
    int status = 0;
    char* readable = abi::__cxa_demangle(typeid(component).name(), nullptr, nullptr, &status);
    std::string kind = readable ? readable : typeid(component).name();
    std::free(readable);
    return kind + " on '" + component.Object().Name + "'";
}

SceneTree& SceneTree::Get() {
    static SceneTree& tree = *new SceneTree; // the last objects may go when statics do
    return tree;
}

SceneObject& SceneTree::AddRoot(std::string name) {
    SceneObject& root = *Owned.emplace_back(std::make_unique<SceneObject>(std::move(name)));
    Roots.insert(Roots.begin() + SceneRoots++, &root);
    root.isRoot = true;
    Added(root);
    return root;
}

// True only while OnDestroy hooks run, for objects that go in this round. SetParent asks it, and
// refuses to move things out of or into what is about to be freed.
bool SceneTree::IsEnding(const SceneObject& object) const {
    for (const SceneObject* above = &object; ending && above; above = above->parent)
        if (above->gone)
            return true;
    return false;
}

void SceneTree::Persist(SceneObject& object) {
    // Puts it among the scene's roots first if it had a parent. From A, B, P with 2 scene roots,
    // persisting A gives B, P, A with 1; an object that is persistent already isn't found, and
    // stays.
    object.SetParent(nullptr);
    auto place = std::find(Roots.begin(), Roots.begin() + SceneRoots, &object);
    if (place == Roots.begin() + SceneRoots)
        return;
    std::rotate(place, place + 1, Roots.end());
    --SceneRoots;
}

// --- Waking up and falling asleep ---

bool SceneTree::ShallBeActive(const SceneObject& object) {
    return object.active && !object.building && !object.gone &&
           (object.parent ? object.parent->activeInScene : object.isRoot);
}

void SceneTree::Added(SceneObject& object) {
    // While something is being built its objects stay asleep, and EndBuilding wakes them together.
    if (Built.Depth) {
        object.building = true;
        Built.Objects.push_back(object);
    } else
        ActivityChanged(object);
}

void SceneTree::Added(Component& component) {
    component.number = ++created;
    // Components of an object under construction wake with it; only those added to an older object
    // are noted here.
    if (Built.Depth && !component.object->building)
        Built.Components.push_back(component);
    else if (component.object->activeInScene)
        Wake({&component});
}

void SceneTree::EndBuilding() {
    if (--Built.Depth)
        return;
    Site site = std::exchange(Built, {});
    std::vector<Component*> woken;
    // Cleared for all of them first, since Activate passes over children still being built.
    for (const Ref<SceneObject>& object : site.Objects)
        if (object)
            object->building = false;
    // A child may have been activated through its parent already, and is then not woken twice.
    for (const Ref<SceneObject>& object : site.Objects)
        if (object && !object->activeInScene && ShallBeActive(*object) && !object->IsDestroyed())
            Activate(*object, woken);
    for (const Ref<Component>& component : site.Components)
        if (component && component->object->activeInScene)
            woken.push_back(component.Get());
    if (!woken.empty())
        Wake(std::move(woken));
}

void SceneTree::ActivityChanged(SceneObject& object) {
    bool active = ShallBeActive(object);
    if (active == object.activeInScene)
        return;
    if (active) {
        std::vector<Component*> woken;
        Activate(object, woken);
        Wake(std::move(woken));
    } else
        PutToSleep(object);
}

// Marks the branch as active and gathers its components, parents first; their hooks follow in
// Wake.
void SceneTree::Activate(SceneObject& object, std::vector<Component*>& woken) {
    ++object.activations;
    for (const auto& component : object.components) {
        // Before any hook sets what it drives, and before anything below is switched on.
        if (auto animator = dynamic_cast<Animator*>(component.get()); animator && animator->Enabled())
            animator->Restart();
        woken.push_back(component.get());
    }
    object.activeInScene = true;
    for (SceneObject* child : object.children)
        if (child->active && !child->building)
            Activate(*child, woken);
}

void SceneTree::Wake(std::vector<Component*> woken) {
    Site outside = std::exchange(Built, {}); // what hooks build is complete when they have built it
    auto earlier = [](Component* a, Component* b) { return a->CreateOrder() < b->CreateOrder(); };
    // Stable, so that components of equal CreateOrder keep the order in which they were gathered.
    if (!std::is_sorted(woken.begin(), woken.end(), earlier))
        std::stable_sort(woken.begin(), woken.end(), earlier);

    const SceneObject* begun = nullptr;
    for (Component* component : woken) {
        // An object may switch itself off here. Its own components are all created then; what lies
        // below it waits for the next time.
        if (component->created || !(component->object->activeInScene || component->object == begun))
            continue;
        begun = component->object;
        // Set before the hook, so a wake set off from inside it doesn't create the component
        // again.
        component->created = true;
        Call(*component, "OnCreate", [&] { component->OnCreate(); });
    }
    // A second pass, so that OnEnable comes after the OnCreate of the others. SwitchOn checks
    // everything anew, as a hook may have switched things off.
    for (Component* component : woken)
        SwitchOn(*component);
    Built = std::move(outside);
}

void SceneTree::Collect(SceneObject& object, std::vector<Component*>& found) {
    for (const auto& component : object.components)
        found.push_back(component.get());
    for (SceneObject* child : object.children)
        Collect(*child, found);
    // Children already destroyed still need their OnDisable and OnDestroy.
    for (SceneObject* child : object.leaving)
        Collect(*child, found);
}

void SceneTree::PutToSleep(SceneObject& object) {
    std::vector<Component*> asleep;
    Collect(object, asleep);
    auto mark = [](SceneObject& inactive, auto& self) -> void {
        inactive.activeInScene = false;
        for (SceneObject* child : inactive.children)
            self(*child, self);
        for (SceneObject* child : inactive.leaving)
            self(*child, self);
    };
    // The whole branch is marked before the first OnDisable, and the loops below ask again, since
    // a hook may have woken part of it.
    mark(object, mark);

    Site outside = std::exchange(Built, {});
    for (Component* component : asleep)
        if (!component->object->activeInScene)
            SwitchOff(*component);
    for (Component* component : asleep)
        if (component->routines && !component->object->activeInScene)
            RoutineRunner::Get().StopAll(*component);
    Built = std::move(outside);
}

void SceneTree::SwitchOn(Component& component) {
    bool on = component.created && component.enabled && !component.gone && component.object->activeInScene;
    if (!on || component.running)
        return;
    component.running = true;
    // After its first start a component goes back to the updates directly, so OnStart isn't
    // repeated.
    if (component.started) {
        updates.Join(component);
        lateUpdates.Join(component);
    } else
        starting.push_back(&component);
    Call(component, "OnEnable", [&] { component.OnEnable(); });
}

void SceneTree::SwitchOff(Component& component) {
    if (!component.running)
        return;
    component.running = false;
    Call(component, "OnDisable", [&] { component.OnDisable(); });
}

// --- The phases of a frame ---

void SceneTree::Start() {
    // What an OnStart hook makes is started in the same call, for up to 100 rounds; the rest stays
    // queued for the next.
    for (int round = 0; !starting.empty() && round < MostRounds; ++round) {
        std::vector<Component*> due = std::exchange(starting, {});
        auto earlier = [](Component* a, Component* b) { return a->StartOrder() < b->StartOrder(); };
        std::stable_sort(due.begin(), due.end(), earlier);
        for (Component* component : due) {
            // A component switched off and on again may be queued twice, and one that is off is
            // queued anew by SwitchOn.
            if (!component->running || component->started)
                continue;
            component->started = true;
            Call(*component, "OnStart", [&] { component->OnStart(); });
            updates.Join(*component);
            lateUpdates.Join(*component);
        }
    }
}

void SceneTree::FrameHooks::Join(Component& component) {
    // Not put into members directly, as this may happen while Run goes through them; it takes part
    // from the next Run.
    if (component.running && component.*wants)
        joining.push_back(&component);
}

template<class Hook> void SceneTree::FrameHooks::Run(Hook hook) {
    if (!joining.empty()) {
        auto earlier = [](Component* a, Component* b) { return a->number < b->number; };
        members.insert(members.end(), joining.begin(), joining.end());
        joining.clear();
        std::sort(members.begin(), members.end(), earlier);
        members.erase(std::unique(members.begin(), members.end()), members.end());
    }
    // Closes the gaps in place: from A, B, C with B switched off, A and C move to the front and
    // kept is 2. kept never passes i, so nothing is overwritten unread.
    std::size_t kept = 0;
    for (std::size_t i = 0; i < members.size(); ++i) {
        Component* component = members[i];
        if (!component->running)
            continue;
        hook(*component);
        if (component->running && component->*wants)
            members[kept++] = component;
    }
    members.resize(kept);
}

void SceneTree::FrameHooks::Tidy() {
    auto off = [](Component* component) { return !component->running; };
    std::erase_if(members, off);
    std::erase_if(joining, off);
}

void SceneTree::Update() {
    updates.Run([](Component& component) { Call(component, "OnUpdate", [&] { component.OnUpdate(); }); });
}

void SceneTree::LateUpdate() {
    lateUpdates.Run(
        [](Component& component) { Call(component, "OnLateUpdate", [&] { component.OnLateUpdate(); }); });
}

void SceneTree::DestroyMarked() {
    for (int round = 0; !(marked.empty() && removed.empty()) && round < MostRounds; ++round) {
        // First every hook, while everybody can still be reached…
        std::vector<SceneObject*> objects;
        std::vector<Component*> ended, parts;
        // Both lists are emptied before the hooks; what those destroy falls into the next round.
        for (const Ref<SceneObject>& object : std::exchange(marked, {}))
            if (object)
                objects.push_back(object.Get());
        for (const Ref<Component>& component : std::exchange(removed, {}))
            if (component && !Contains(parts, component.Get()))
                parts.push_back(component.Get());
        for (Component* part : parts) {
            // Keeps SwitchOn and Component::Start from bringing it back to life during the hooks.
            part->gone = true;
            SwitchOff(*part);
            RoutineRunner::Get().StopAll(*part);
            ended.push_back(part);
        }
        for (SceneObject* object : objects) {
            object->gone = true;
            if (object->activeInScene)
                PutToSleep(*object);
        }
        for (SceneObject* object : objects) // what has been taken out of them stays
            Collect(*object, ended);
        ending = true;
        // One component can be listed twice, by itself and through its object; clearing created
        // keeps OnDestroy to once, and skips those that never had OnCreate.
        for (Component* component : ended)
            if (std::exchange(component->created, false))
                Call(*component, "OnDestroy", [&] { component->OnDestroy(); });
        ending = false;

        // …then nobody can be reached any more, and they go.
        std::erase_if(objects, [](SceneObject* object) {
            for (SceneObject* above = object->parent; above; above = above->parent)
                if (above->gone)
                    return true; // goes with that one
            return false;
        });
        for (Component* component : ended)
            component->Forget();
        for (SceneObject* object : objects)
            ForgetAll(*object);
        // Has to come before anything is freed, as these lists would keep dangling pointers.
        std::erase_if(starting, [](Component* component) { return !component->running; });
        updates.Tidy();
        lateUpdates.Tidy();
        for (Component* part : parts) {
            SceneObject& object = *part->object;
            if (static_cast<void*>(object.rect) == part)
                object.rect = nullptr;
            std::erase_if(object.components, [&](const auto& component) { return component.get() == part; });
        }
        for (SceneObject* object : objects) {
            if (object->parent)
                std::erase(object->parent->leaving, object);
            // The returned owner is dropped on the spot, which frees the object with its
            // components and everything below.
            object->TakeOut();
        }
    }
}

void SceneTree::ForgetAll(SceneObject& object) {
    object.Forget();
    for (SceneObject* child : object.children)
        ForgetAll(*child);
    for (SceneObject* child : object.leaving)
        ForgetAll(*child);
}

// The hooks may still make new roots, but not for ever: then those go without any.
void SceneTree::EndScene() {
    // Destroy lowers SceneRoots each time, so the inner loop ends. From round 100 on no hook runs,
    // so none can make new roots and the outer loop ends too.
    for (int round = 0; SceneRoots || !marked.empty(); ++round) {
        hooksRun = round < MostRounds;
        while (SceneRoots)
            Roots.front()->Destroy();
        DestroyMarked();
    }
    if (!std::exchange(hooksRun, true))
        Log::Error("Something is made again whenever it is destroyed");
}

void SceneTree::EndEverything() {
    // The scene goes first, so its hooks can still reach the persistent objects.
    EndScene();
    SceneRoots = int(Roots.size()); // the persistent ones belong to the last scene
    EndScene();
}

template<class Hook> void SceneTree::ForAll(Hook hook) {
    // Gathered beforehand, since hooks may change the tree; each is asked again whether it is
    // still running.
    std::vector<Component*> all;
    for (SceneObject* root : Roots)
        Collect(*root, all);
    for (Component* component : all)
        if (component->running)
            hook(*component);
}

void SceneTree::Pause(bool paused) {
    ForAll([&](Component& component) { Call(component, "OnPause", [&] { component.OnPause(paused); }); });
}

void SceneTree::Quit() {
    ForAll([](Component& component) { Call(component, "OnQuit", [&] { component.OnQuit(); }); });
}

}
