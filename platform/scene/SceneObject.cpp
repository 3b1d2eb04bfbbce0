/*
 * Builds the tree of scene objects and works out where each one is. An object is owned by its
 * parent's owned list or, as a root, by the tree's; children and Roots show those still alive, and
 * leaving holds destroyed ones until SceneTree frees them. Changes of activity are handed to
 * SceneTree, which calls the hooks. World matrices are made on demand: Moved drops them for a
 * whole branch and Placed makes them again from the parent down.
 */
#include "platform/SceneObject.h"

#include "platform/Stages.h"
#include "platform/Tween.h"
#include "platform/scene/Routines.h"
#include "platform/scene/SceneTree.h"

#include <algorithm>

namespace ORVO {

// --- Components ---

void Component::SetEnabled(bool on) {
    if (enabled == on)
        return;
    enabled = on;
    if (on)
        SceneTree::Get().SwitchOn(*this);
    else
        SceneTree::Get().SwitchOff(*this);
}

RoutineHandle Component::Start(Routine routine) {
    // An empty handle says that nothing was started: a routine on a sleeping object would have
    // missed the StopAll that comes as it falls asleep.
    if (!object->activeInScene || gone)
        return {};
    return RoutineRunner::Get().Start(*this, std::move(routine));
}

void SceneObject::Attach(std::unique_ptr<Component> component) {
    Component& added = *component;
    added.object = this;
    components.push_back(std::move(component));
    if (rect)
        Moved();
    // Comes before the tree learns of the component, which may call OnCreate and OnEnable straight
    // away.
    added.OnAttach();
    SceneTree::Get().Added(added);
}

// Only notes it; the component stays in place until SceneTree::DestroyMarked.
void SceneObject::Remove(Component& component) { SceneTree::Get().removed.push_back(component); }

// --- The tree ---

SceneObject::SceneObject(std::string name) : Name(std::move(name)) {}

SceneObject::~SceneObject() = default;

std::unique_ptr<SceneObject> SceneObject::TakeOut() {
    // Ownership only: the lists children, leaving and Roots are the caller's to put right.
    auto& siblings = parent ? parent->owned : SceneTree::Get().Owned;
    auto place =
        std::find_if(siblings.begin(), siblings.end(), [&](const auto& one) { return one.get() == this; });
    std::unique_ptr<SceneObject> taken = std::move(*place);
    siblings.erase(place);
    return taken;
}

SceneObject& SceneObject::Child(int index) const {
    if (index < 0 || index >= ChildCount())
        throw Error("'" + Name + "' has no child " + std::to_string(index));
    return *children[index];
}

SceneObject& SceneObject::AddChild(std::string name) {
    SceneObject& child = *owned.emplace_back(std::make_unique<SceneObject>(std::move(name)));
    child.parent = this;
    children.push_back(&child);
    // Last, since the tree looks at the parent to decide whether the child wakes.
    SceneTree::Get().Added(child);
    return child;
}

void SceneObject::SetParent(SceneObject* newParent, bool keepPlace) {
    if (newParent == parent)
        return;
    if (newParent && newParent->IsBelow(*this))
        throw Error("'" + Name + "' can't go below itself");
    for (const SceneObject* ending :
         {static_cast<const SceneObject*>(this), static_cast<const SceneObject*>(newParent)})
        if (ending && SceneTree::Get().IsEnding(*ending))
            throw Error("'" + ending->Name + "' is just being destroyed");
    // Read before the move, while the old parents still define them.
    Vec3 position = Position(), scale = WorldScale();
    Quat rotation = Rotation();

    // TakeOut finds the owning list through parent, so this has to come before parent changes.
    SceneTree& tree = SceneTree::Get();
    (newParent ? newParent->owned : tree.Owned).push_back(TakeOut());
    if (parent) {
        std::erase(parent->children, this);
        std::erase(parent->leaving, this);
    } else if (isRoot && !destroyed) {
        // The first SceneRoots entries belong to the scene. With A, B, P and a count of 2, taking
        // out A leaves B, P and a count of 1.
        auto place = std::find(tree.Roots.begin(), tree.Roots.end(), this);
        if (place - tree.Roots.begin() < tree.SceneRoots)
            --tree.SceneRoots;
        tree.Roots.erase(place);
    }
    parent = newParent;
    isRoot = !newParent;
    if (parent)
        (destroyed ? parent->leaving : parent->children).push_back(this);
    else if (!destroyed)
        tree.Roots.insert(tree.Roots.begin() + tree.SceneRoots++, this);

    placed = true; // so that `Moved` reaches those below
    Moved();
    if (keepPlace) {
        SetPosition(position);
        SetRotation(rotation);
        // World scale 2 below a parent of 4 becomes 0.5. Along an axis where the parent is flat no
        // division is possible, so the local scale stays.
        Vec3 around = parent ? parent->WorldScale() : Vec3(1, 1, 1);
        auto part = [](float whole, float around, float otherwise) {
            return std::abs(around) > 1e-9f ? whole / around : otherwise;
        };
        SetLocalScale(Vec3(part(scale.X, around.X, localScale.X), part(scale.Y, around.Y, localScale.Y),
                           part(scale.Z, around.Z, localScale.Z)));
    }
    // Last, so that hooks which it calls find the object in its new place.
    tree.ActivityChanged(*this);
}

int SceneObject::Index() const {
    const auto& siblings = parent ? parent->children : SceneTree::Get().Roots;
    auto place = std::find(siblings.begin(), siblings.end(), this);
    return place == siblings.end() ? -1 : int(place - siblings.begin());
}

void SceneObject::SetIndex(int index) {
    SceneTree& tree = SceneTree::Get();
    auto& siblings = parent ? parent->children : tree.Roots;
    int now = Index();
    // Destroyed objects are in neither list.
    if (now < 0)
        return;
    bool ofScene = !parent && now < tree.SceneRoots; // the scene's roots stay before the persistent ones
    // With 2 scene roots out of 5, those move within 0 to 1 and persistent ones within 2 to 4.
    int least = parent || ofScene ? 0 : tree.SceneRoots;
    int most = ofScene ? tree.SceneRoots - 1 : int(siblings.size()) - 1;
    index = std::clamp(index, least, most);
    if (index == now)
        return;
    siblings.erase(siblings.begin() + now);
    siblings.insert(siblings.begin() + index, this);
}

// Counts an object as below itself, which makes SetParent refuse that too.
bool SceneObject::IsBelow(const SceneObject& other) const {
    for (const SceneObject* object = this; object; object = object->parent)
        if (object == &other)
            return true;
    return false;
}

SceneObject* SceneObject::FindChild(std::string_view name) const {
    for (SceneObject* child : children)
        if (child->Name == name)
            return child;
    return nullptr;
}

// Goes deep first: a child's whole branch is searched before the next sibling.
SceneObject* SceneObject::FindBelow(std::string_view name) const {
    for (SceneObject* child : children) {
        if (child->Name == name)
            return child;
        if (SceneObject* found = child->FindBelow(name))
            return found;
    }
    return nullptr;
}

void SceneObject::SetActive(bool newActive) {
    if (active == newActive)
        return;
    active = newActive;
    SceneTree::Get().ActivityChanged(*this);
}

void SceneObject::Destroy(double delay) {
    if (delay > 0) {
        After(*this, delay, [this] { Destroy(); });
        return;
    }
    if (destroyed)
        return;
    // From here on searches and indices pass it by, but the memory and the hooks wait for
    // DestroyMarked.
    destroyed = true;
    SceneTree& tree = SceneTree::Get();
    if (parent) {
        std::erase(parent->children, this);
        parent->leaving.push_back(this);
    } else if (isRoot) {
        auto place = std::find(tree.Roots.begin(), tree.Roots.end(), this);
        if (place - tree.Roots.begin() < tree.SceneRoots)
            --tree.SceneRoots;
        tree.Roots.erase(place);
    }
    tree.marked.push_back(*this);
}

bool SceneObject::IsDestroyed() const {
    for (const SceneObject* object = this; object; object = object->parent)
        if (object->destroyed)
            return true;
    return false;
}

// --- Place ---

Vec3 SceneObject::LocalPosition() const {
    if (!rect)
        return localPosition;
    Stages::PlaceAround(*this);
    return Vec3(Stages::PlaceOfRect(*rect), localPosition.Z);
}

void SceneObject::SetLocalPosition(Vec3 position) {
    if (rect)
        Stages::PlaceRect(*rect, position.XY());
    // Kept even with a rect, whose depth Z comes from here.
    localPosition = position;
    Moved();
}

void SceneObject::SetLocalRotation(Quat rotation) {
    localRotation = rotation;
    Moved();
}

void SceneObject::SetLocalScale(Vec3 scale) {
    localScale = scale;
    Moved();
}

const Matrix& SceneObject::ToWorld() const {
    // Done once for the object asked about; Placed then climbs the parents without repeating it.
    Stages::PlaceAround(*this);
    return Placed();
}

const Matrix& SceneObject::Placed() const {
    if (!placed) {
        Vec3 position = rect ? Vec3(Stages::PlaceOfRect(*rect), localPosition.Z) : localPosition;
        Matrix local = Matrix::Place(position, localRotation, localScale);
        toWorld = parent ? parent->Placed() * local : local;
        placed = true;
    }
    return toWorld;
}

void SceneObject::Moved() const {
    // Placed marks parents before their children, so an unplaced object can't have a placed one
    // below.
    if (!placed) // then nothing below it is either
        return;
    placed = false;
    for (const SceneObject* child : children)
        child->Moved();
    for (const SceneObject* child : leaving)
        child->Moved();
}

// Multiplied from local rotations, because the matrices have scale mixed in.
Quat SceneObject::Rotation() const { return parent ? parent->Rotation() * localRotation : localRotation; }

Vec3 SceneObject::WorldScale() const {
    if (!parent)
        return localScale;
    const Matrix& world = ToWorld();
    // Turning the axes back lines them up with x, y and z, so a negative scale keeps its sign.
    Quat back = Rotation().Inverse();
    return {(back * world.AxisX).X, (back * world.AxisY).Y, (back * world.AxisZ).Z};
}

void SceneObject::SetPosition(Vec3 position) {
    SetLocalPosition(parent ? parent->WorldToLocal(position) : position);
}

void SceneObject::SetRotation(Quat rotation) {
    SetLocalRotation(parent ? parent->Rotation().Inverse() * rotation : rotation);
}

}
