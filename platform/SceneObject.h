#pragma once

#include "platform/Math.h"
#include "platform/Ref.h"
#include "platform/Routine.h"

#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace ORVO {

class SceneObject;
class UiRect;
class ClipEvents;

// A part of an object: its picture, its behaviour, its button. What a component does over time
// begins in its hooks, which the engine calls.
class Component : public Tracked {
public:
    SceneObject& Object() const { return *object; }
    template<class T> T* Get() const; // the first component of that kind on the same object

    bool Enabled() const { return enabled; }
    void SetEnabled(bool on);

    // Runs the routine to its first wait, and on from there for as long as the object stays active.
    // On an inactive object nothing starts.
    RoutineHandle Start(Routine routine);

protected:
    // Right after it was put on its object; for what it needs there, like a rectangle.
    virtual void OnAttach() {}
    // Once, inside the call that first makes the object active.
    virtual void OnCreate() {}
    // Inside the call that changes whether the object is active in the scene, or the component on.
    virtual void OnEnable() {}
    virtual void OnDisable() {}
    // Once, before the first update, and before anything of the object is drawn.
    virtual void OnStart() {}
    virtual void OnDestroy() {}
    // The window was minimised or restored; the program is about to end.
    virtual void OnPause(bool) {}
    virtual void OnQuit() {}

    // Of the hooks of one scene the lower number comes first; for the few scenes that need an order.
    virtual int CreateOrder() const { return 0; }
    virtual int StartOrder() const { return 0; }

    // Names the events of animation clips that this component answers (see Animator.h).
    virtual void ListClipEvents(ClipEvents&) {}
    // A number that clips may drive by name, or none.
    virtual float* AnimatedField(std::string_view) { return nullptr; }

private:
    // Every frame. Private, so that nobody calls these two from their own: they say that there is none.
    virtual void OnUpdate() { updates = false; }
    // After everything has moved: for what follows the camera or somebody who walks.
    virtual void OnLateUpdate() { lateUpdates = false; }

    friend class SceneObject;
    friend class SceneTree;
    friend class RoutineRunner;
    friend class Animator;

    SceneObject* object = nullptr;
    std::uint64_t number = 0; // in the order of creation, which is the order of updates
    int routines = 0;         // that it has started and that still run
    bool enabled = true;
    bool created = false;
    bool running = false; // between OnEnable and OnDisable
    bool gone = false;    // removed from its object
    bool started = false;
    bool updates = true; // a component that doesn't override the hook is asked only once
    bool lateUpdates = true;
};

// Anything in a scene: a name, a place, components, and objects below it.
class SceneObject final : public Tracked {
public:
    std::string Name;

    // --- The tree ---
    SceneObject* Parent() const { return parent; }
    // Without those that are marked for destruction. A copy of the list is needed only by who changes it.
    const std::vector<SceneObject*>& Children() const { return children; }
    int ChildCount() const { return int(children.size()); }
    SceneObject& Child(int index) const;
    SceneObject& AddChild(std::string name);
    template<class T> T& AddChild(std::string name) { return AddChild(std::move(name)).template Add<T>(); }
    void SetParent(SceneObject* newParent, bool keepPlace = true);
    int Index() const; // among its parent's children
    void SetIndex(int index);
    void MoveToEnd() { SetIndex(1 << 30); }
    bool IsBelow(const SceneObject& other) const; // or the same

    // --- Activity ---
    void SetActive(bool active);
    bool IsActive() const { return active; } // its own flag
    bool IsActiveInScene() const { return activeInScene; }

    // --- Place ---
    Vec3 LocalPosition() const;
    Quat LocalRotation() const { return localRotation; }
    Vec3 LocalScale() const { return localScale; }
    void SetLocalPosition(Vec3 position);
    void SetLocalRotation(Quat rotation);
    void SetLocalScale(Vec3 scale);
    void SetLocalScale(float scale) { SetLocalScale(Vec3(scale, scale, scale)); }

    Vec3 Position() const { return ToWorld().Origin; }
    Quat Rotation() const;
    Vec3 WorldScale() const;
    void SetPosition(Vec3 position);
    void SetRotation(Quat rotation);
    Vec3 Right() const { return Rotation() * Vec3(1, 0, 0); }
    Vec3 Forward() const { return Rotation() * Vec3(0, 0, 1); }
    const Matrix& ToWorld() const;
    Vec3 WorldToLocal(Vec3 position) const { return ToWorld().Inverse().Point(position); }

    // The rectangle of an interface object, or none.
    UiRect* Rect() const { return rect; }

    // --- Components ---
    template<class T> T& Add() {
        if constexpr (std::is_same_v<T, UiRect>)
            if (rect) // a picture or a canvas has brought it
                return *rect;
        auto component = std::make_unique<T>();
        T& added = *component;
        if constexpr (std::is_same_v<T, UiRect>)
            rect = &added;
        Attach(std::move(component));
        return added;
    }
    template<class T> T* Get() const {
        for (const auto& component : components)
            if (T* found = dynamic_cast<T*>(component.get()))
                return found;
        return nullptr;
    }
    const std::vector<std::unique_ptr<Component>>& Components() const { return components; }
    void Remove(Component& component); // at the end of the frame

    // Itself, then depth-first below it, inactive ones included.
    template<class T> T* GetInChildren() const {
        if (T* found = Get<T>())
            return found;
        for (SceneObject* child : children)
            if (T* found = child->GetInChildren<T>())
                return found;
        return nullptr;
    }
    template<class T> void CollectInChildren(std::vector<T*>& found, bool onlyActive = false) const {
        if (onlyActive && !activeInScene)
            return;
        for (const auto& component : components)
            if (T* match = dynamic_cast<T*>(component.get()))
                found.push_back(match);
        for (SceneObject* child : children)
            child->CollectInChildren(found, onlyActive);
    }
    template<class T> std::vector<T*> GetAllInChildren(bool onlyActive = false) const {
        std::vector<T*> found;
        CollectInChildren(found, onlyActive);
        return found;
    }
    // Itself, then its ancestors.
    template<class T> T* GetInParents() const {
        for (const SceneObject* object = this; object; object = object->parent)
            if (T* found = object->Get<T>())
                return found;
        return nullptr;
    }
    SceneObject* FindChild(std::string_view name) const; // a direct one
    SceneObject* FindBelow(std::string_view name) const; // the first descendant

    // Takes effect at the end of the frame: until then it works and references to it hold, but it is
    // left out of its parent's children at once. With a delay it counts on while it is switched off.
    void Destroy(double delay = 0);
    bool IsDestroyed() const; // marked, or below one that is

    explicit SceneObject(std::string name);
    ~SceneObject();

private:
    friend class SceneTree; // platform/scene/SceneTree.h: runs the hooks
    friend class Component;
    friend class Animator;
    friend class UiRect;
    friend class InterfaceLayout;

    std::unique_ptr<SceneObject> TakeOut(); // of its owner's hands
    void Attach(std::unique_ptr<Component> component);
    void Moved() const;           // the cached matrices of this and all below are out of date
    const Matrix& Placed() const; // `ToWorld`, when the interface around it is up to date

    SceneObject* parent = nullptr;
    std::vector<SceneObject*> children;
    std::vector<SceneObject*> leaving; // marked for destruction
    std::vector<std::unique_ptr<Component>> components;
    UiRect* rect = nullptr;
    Vec3 localPosition;
    Quat localRotation;
    Vec3 localScale = {1, 1, 1};
    mutable Matrix toWorld;
    mutable bool placed = false; // `toWorld` is up to date
    bool active = true;
    bool activeInScene = false;
    bool isRoot = false;    // of the scene, or persistent
    bool building = false;  // waits for the end of a `Building`
    bool destroyed = false; // marked itself; what lies below it goes along
    bool gone = false;      // its hooks for the end have run
    unsigned activations = 0;
    std::vector<std::unique_ptr<SceneObject>> owned; // the children, with those that are leaving
};

template<class T> T* Component::Get() const { return object->Get<T>(); }

}
