#pragma once

#include "platform/SceneObject.h"

#include <string>
#include <vector>

namespace ORVO {

// For the log: its class, and the name of its object.
std::string Describe(const Component& component);

// Everything that is in the scene or outlives it. Decides what is active and calls the hooks.
class SceneTree {
public:
    static SceneTree& Get();

    // --- What is in it ---
    std::vector<SceneObject*> Roots;                 // those of the scene, then the persistent ones
    int SceneRoots = 0;                              // how many of them belong to the scene
    std::vector<std::unique_ptr<SceneObject>> Owned; // the roots, also those that are marked for destruction
    SceneObject& AddRoot(std::string name);
    void Persist(SceneObject& object);
    bool IsEnding(const SceneObject& object) const; // its `OnDestroy`s run or have run

    // --- Building ---
    // Objects and components that wait for the end of the outermost `Building`.
    struct Site {
        int Depth = 0;
        std::vector<Ref<SceneObject>> Objects;
        std::vector<Ref<Component>> Components;
    } Built;
    void EndBuilding();

    // --- The phases of a frame ---
    void Start();
    void Update();
    void LateUpdate();
    void DestroyMarked();
    void EndScene();
    void EndEverything();
    void Pause(bool paused);
    void Quit();

    static void ListClipEvents(Component& component, ClipEvents& events) { component.ListClipEvents(events); }

private:
    friend class SceneObject;
    friend class Component;

    // Components with a hook for every frame, in the order in which they were created.
    class FrameHooks {
    public:
        explicit FrameHooks(bool Component::*wants) : wants(wants) {}
        void Join(Component& component);
        template<class Call> void Run(Call call);
        void Tidy(); // leaves out what is off, before it may be gone

    private:
        bool Component::*wants;
        std::vector<Component*> members, joining;
    };

    void Added(SceneObject& object);
    void Added(Component& component);
    void ActivityChanged(SceneObject& object);
    static bool ShallBeActive(const SceneObject& object);
    static void Activate(SceneObject& object, std::vector<Component*>& woken);
    void Wake(std::vector<Component*> woken);
    void PutToSleep(SceneObject& object);
    void SwitchOn(Component& component);
    void SwitchOff(Component& component);
    static void ForgetAll(SceneObject& object);
    static void Collect(SceneObject& object, std::vector<Component*>& found);
    template<class Call> void ForAll(Call call);

    std::uint64_t created = 0;
    std::vector<Component*> starting;
    FrameHooks updates{&Component::updates}, lateUpdates{&Component::lateUpdates};
    std::vector<Ref<SceneObject>> marked;
    std::vector<Ref<Component>> removed;
    bool ending = false;
};

}
