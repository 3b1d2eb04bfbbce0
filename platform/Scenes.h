#pragma once

#include "platform/SceneObject.h"

#include <functional>
#include <string>
#include <vector>

namespace ORVO {

// While one lives, new objects and components wait; at the end of the outermost one those in an
// active place wake up together: every `OnCreate`, then every `OnEnable`. So a tree can be built and
// its fields set before anything of it runs. Templates and scenes are built inside one already.
class Building {
public:
    Building();
    ~Building();
    Building(const Building&) = delete;
    Building& operator=(const Building&) = delete;
};

// A tree of objects of which copies are made: a piece of the board, a row of a list, a dialog. The
// function builds it below a root that it is given; switching that root off makes copies that come
// out inactive, to be filled first and activated last.
class Template {
public:
    using Builder = std::function<void(SceneObject& root)>;
    Template(std::string name, Builder build);
    ~Template();
    Template(const Template&) = delete;
    Template& operator=(const Template&) = delete;

    const std::string& Name() const { return name; }
    SceneObject& Copy(SceneObject* parent) const; // none: a root of the scene
    template<class T> T& Copy(SceneObject* parent) const { return *Copy(parent).GetInChildren<T>(); }

    // One copy outside every scene, whose hooks never run, for reading its fields.
    SceneObject& Prototype() const;
    template<class T> T& Prototype() const { return *Prototype().GetInChildren<T>(); }

    // Those that code asks for by name.
    static void Register(std::string name, Builder build);
    static const Template* Find(std::string_view name);
    static std::vector<const Template*> All();

private:
    std::string name;
    Builder build;
    mutable std::unique_ptr<SceneObject> prototype;
};

// There is one scene at a time, and the objects that outlive scenes.
namespace Scenes {

// `build` adds the roots of the scene.
void Register(std::string name, std::function<void()> build);
std::vector<std::string> Names();

// Takes effect after the present frame has been drawn; of two calls in one frame the later counts.
void Load(const std::string& name);
const std::string& ActiveName();

SceneObject& AddRoot(std::string name);
template<class T> T& AddRoot(std::string name) { return AddRoot(std::move(name)).template Add<T>(); }
// Takes an object out of the scene, so that it outlives it. It goes on with what it is doing.
void Persist(SceneObject& object);

// The scene's roots in order, then the persistent objects. A copy is needed only by who changes them.
const std::vector<SceneObject*>& Roots();
SceneObject* FindActive(std::string_view name); // exact name, active objects only
template<class T> std::vector<T*> All(bool onlyActive = false) {
    std::vector<T*> found;
    for (SceneObject* root : Roots())
        root->CollectInChildren(found, onlyActive);
    return found;
}
template<class T> T* First() {
    for (SceneObject* root : Roots())
        if (T* found = root->GetInChildren<T>())
            return found;
    return nullptr;
}

}

}
