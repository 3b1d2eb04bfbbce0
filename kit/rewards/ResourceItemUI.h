#pragma once

#include "platform/SceneObject.h"
#include "player/Resource.h"

#include <string>

namespace ORVO {

class Image;
class Label;
class Template;
struct Sprite;

// One reward on the screen: its picture, how much of it there is, and what happens when it is collected.
// Whoever shows it has given it to the player already.
class ResourceItemUI : public Component {
public:
    Ref<Image> ResourceImage;
    Ref<Label> ResourceText;
    bool HideWhenCollected = true;
    int MaxFloaters = 10;

    const Resource& CurrentResource() const { return resource; }
    void SetResource(const Resource& resource, bool showString);
    // It flies to where it is counted. What changes the house does that before the player's eyes, unless it
    // is to be `simple`: then that flies, too, and nothing else happens.
    void CreateResourceFloaters(bool simple = false);

    static const Sprite* GetResourceImage(const Resource& resource);
    static std::string GetResourceString(const Resource& resource); // "" when there is nothing to say
    static std::string GetResourceName(const Resource& resource);   // "" for what has none
    static bool ResourceIsUnlimitedLives(const Resource& resource);

    static const Template& Look(); // 200 units wide

private:
    Resource resource;
};

}
