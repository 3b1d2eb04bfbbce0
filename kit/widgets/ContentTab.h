#pragma once

#include "platform/Math.h"
#include "platform/SceneObject.h"

namespace ORVO {

class Image;
class Label;

// The dialog whose pages the tabs show.
class ITabChangeHandler {
public:
    virtual ~ITabChangeHandler() = default;
    virtual void ChangeTab(int tabToChangeTo) = 0;
};

class ContentTab : public Component {
public:
    Ref<Image> TabBackgroundImage;
    Ref<ORVO::Label> Label;
    Color TextColorTabSelected, TextColorTabUnselected;
    Color TabBackgroundColorSelected = {1, 1, 1, 0};
    Color TabBackgroundColorUnselected;
    ITabChangeHandler* TabChangeHandler = nullptr; // the dialog, on whose object it is or below

    bool Selected() const { return selected; }
    void SetSelected(bool value);
    void UpdateState();
    void OnTabClick(int tabToChangeTo);

private:
    bool selected = false;
};

// The page that belongs to a tab.
class TabContentPanel : public Component {
public:
    void SetSelected(bool value) { Object().SetActive(value); }
};

}
