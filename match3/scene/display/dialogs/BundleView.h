#pragma once

#include "platform/Ref.h"

#include <string>

namespace ORVO {

class Image;
class Label;
class Localiser;
class SceneObject;

}

namespace ORVO::Match3 {

// Three boosters or tools of a kind, as the dialogs show them that sell them for coins.
struct BundleView {
    Ref<Localiser> Name, Description;
    Ref<Image> Icon;
    Ref<SceneObject> Amount; // "x3"
    Ref<Label> Price;        // on a button that the dialog binds

    static BundleView Build(SceneObject& panel);
    // Of an item such as "booster_1". False when its bundle can't be sold: it lacks a price or a picture.
    bool Show(const std::string& itemId) const;
    static std::string IdOf(const std::string& itemId) { return itemId + "_bundle"; }
};

}
