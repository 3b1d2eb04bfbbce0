/*
 * Keeps a registry of templates that build objects and one of functions that fill scenes, and
 * hands work on root objects to the one SceneTree. Loading a scene only notes its name;
 * ChangeScene later ends the old scene and runs the function of the new one. Copies of templates
 * and new scenes are built inside a Building, so the tree holds their objects and components back
 * until the outermost Building ends.
 */
#include "platform/Scenes.h"

#include "platform/Signal.h"
#include "platform/scene/Loop.h"
#include "platform/scene/SceneTree.h"
#include "platform/scene/TimedList.h"

#include "base/OrderedMap.h"

#include <algorithm>

namespace ORVO {

Building::Building() { ++SceneTree::Get().Built.Depth; }
Building::~Building() { SceneTree::Get().EndBuilding(); }

// --- Templates ---

static std::vector<const Template*>& Templates() {
    // Never freed, because templates with static storage still take themselves out of it while the
    // program exits.
    static std::vector<const Template*>& templates = *new std::vector<const Template*>;
    return templates;
}

Template::Template(std::string name, Builder build) : name(std::move(name)), build(std::move(build)) {
    Templates().push_back(this);
}

Template::~Template() { std::erase(Templates(), this); }

SceneObject& Template::Copy(SceneObject* parent) const {
    // Ends after the catch block below, so a failed copy has had its Destroy before the tree
    // leaves this Building.
    Building building;
    SceneObject& root = parent ? parent->AddChild(name) : Scenes::AddRoot(name);
    try {
        build(root);
    } catch (...) {
        root.Destroy(); // half a copy is of no use to anybody
        throw;
    }
    return root;
}

SceneObject& Template::Prototype() const {
    if (!prototype) {
        auto root = std::make_unique<SceneObject>(name);
        build(*root);
        // Stored only once build has returned; after an exception the next call starts afresh.
        prototype = std::move(root);
    }
    return *prototype;
}

void Template::Register(std::string name, Builder build) {
    static std::vector<std::unique_ptr<Template>> registered;
    // Destroys the earlier template registered under this name, whose destructor also takes it out
    // of Templates().
    std::erase_if(registered, [&](const auto& known) { return known->Name() == name; });
    registered.push_back(std::make_unique<Template>(std::move(name), std::move(build)));
}

const Template* Template::Find(std::string_view name) {
    for (const Template* known : Templates())
        if (known->Name() == name)
            return known;
    return nullptr;
}

std::vector<const Template*> Template::All() { return Templates(); }

// --- Scenes ---

static OrderedMap<std::string, std::function<void()>>& Known() {
    static OrderedMap<std::string, std::function<void()>> scenes;
    return scenes;
}
static std::string active, asked;

void Scenes::Register(std::string name, std::function<void()> build) { Known().Set(name, std::move(build)); }

std::vector<std::string> Scenes::Names() {
    std::vector<std::string> names;
    for (const auto& [name, build] : Known())
        names.push_back(name);
    return names;
}

void Scenes::Load(const std::string& name) {
    if (!Known().Contains(name))
        throw Error("There is no scene '" + name + "'");
    asked = name;
}

const std::string& Scenes::ActiveName() { return active; }

bool Loop::ChangeScene() {
    if (asked.empty())
        return false;
    // Objects go first: SceneEnded spares entries whose owners still live.
    SceneTree::Get().EndScene();
    TimedList::Get().SceneEnded();
    // Emptied before the scene is built, so a Load made while building survives for the next
    // ChangeScene.
    active = std::exchange(asked, {});
    Building building;
    Guarded("scene", Known().At(active));
    return true;
}

void Loop::ForgetScene() {
    active.clear();
    asked.clear();
}

SceneObject& Scenes::AddRoot(std::string name) { return SceneTree::Get().AddRoot(std::move(name)); }

void Scenes::Persist(SceneObject& object) { SceneTree::Get().Persist(object); }

const std::vector<SceneObject*>& Scenes::Roots() { return SceneTree::Get().Roots; }

// Looks at a parent before its children; an inactive object hides everything below it.
static SceneObject* FindActiveBelow(SceneObject& object, std::string_view name) {
    if (!object.IsActiveInScene())
        return nullptr;
    if (object.Name == name)
        return &object;
    for (SceneObject* child : object.Children())
        if (SceneObject* found = FindActiveBelow(*child, name))
            return found;
    return nullptr;
}

SceneObject* Scenes::FindActive(std::string_view name) {
    for (SceneObject* root : Roots())
        if (SceneObject* found = FindActiveBelow(*root, name))
            return found;
    return nullptr;
}

}
