/*
 * Makes a fresh copy of a template and brings it to the present state of an object made earlier.
 * CopyAsItIs creates the copy, then CopyTree walks both trees side by side, with CopyLooks
 * carrying over place and looks at each pair.
 */
#include "platform/Interface.h"
#include "platform/Label.h"
#include "platform/Scenes.h"

#include <algorithm>

namespace ORVO {

static void CopyLooks(const SceneObject& from, SceneObject& to) {
    to.SetLocalRotation(from.LocalRotation());
    to.SetLocalScale(from.LocalScale());
    // With rects on both sides the place follows from anchors, pivot and size, so the plain local
    // position is copied only otherwise.
    if (UiRect* now = from.Rect(), *rect = to.Rect(); now && rect) {
        rect->SetAnchors(now->AnchorMin(), now->AnchorMax());
        rect->SetPivot(now->Pivot());
        rect->SetSizeDelta(now->SizeDelta());
        rect->SetAnchoredPosition(now->AnchoredPosition());
    } else
        to.SetLocalPosition(from.LocalPosition());

    if (auto now = from.Get<CanvasGroup>(), group = to.Get<CanvasGroup>(); now && group)
        group->Alpha = now->Alpha;
    if (auto now = from.Get<Drawable>(), drawable = to.Get<Drawable>(); now && drawable)
        drawable->Tint = now->Tint;
    if (auto now = from.Get<Image>(), image = to.Get<Image>(); now && image) {
        image->Picture = now->Picture;
        image->Fill = now->Fill;
    }
    if (auto now = from.Get<SpriteRenderer>(), sprite = to.Get<SpriteRenderer>(); now && sprite) {
        sprite->Picture = now->Picture;
        sprite->Size = now->Size;
    }
    if (auto now = from.Get<Label>(), label = to.Get<Label>(); now && label)
        label->SetText(now->Text());
}

// Children belong together by name, and those of one name by their order.
static void CopyTree(const SceneObject& from, SceneObject& to) {
    CopyLooks(from, to);
    // A list of its own, since Destroy below takes children out of the object's. With A, A, B in
    // from and A, A, C in to, the As pair up in order, B is skipped and C is destroyed.
    std::vector<SceneObject*> others = to.Children();
    for (const SceneObject* child : from.Children()) {
        auto same = [&](const SceneObject* other) { return other->Name == child->Name; };
        auto other = std::find_if(others.begin(), others.end(), same);
        if (other == others.end())
            continue; // it was added later, and belongs to what the object does
        CopyTree(*child, **other);
        others.erase(other);
    }
    for (SceneObject* gone : others)
        gone->Destroy();
    to.SetActive(from.IsActive());
}

SceneObject& Template::CopyAsItIs(const SceneObject& made, SceneObject* parent) const {
    // Keeps the copy asleep until its looks are complete.
    Building building;
    SceneObject& copy = Copy(parent);
    copy.Name = made.Name;
    CopyTree(made, copy);
    return copy;
}

}
