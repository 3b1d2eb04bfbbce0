#pragma once

#include "platform/Input.h"
#include "platform/Interface.h"
#include "platform/Label.h"
#include "platform/Signal.h"
#include "platform/Tween.h"

namespace ORVO {

// Setting a control's value from code is silent; `SetAndNotify` runs the handlers when it changes.

class Button : public Component, public PointerDownHandler, public PointerUpHandler, public ClickHandler {
public:
    Signal<> Clicked;
    bool Interactable = true;
    bool CanBeClicked() const; // also by the groups around it

    void OnPointerDown(const PointerEvent&) override;
    void OnPointerUp(const PointerEvent&) override;
    void OnClick(const PointerEvent&) override;

protected:
    virtual void Press() { Clicked(); } // what a click does
    void OnDisable() override;

private:
    Tween squeeze;
};

class ToggleGroup;

class Toggle : public Component, public ClickHandler {
public:
    Signal<bool> Changed; // by clicks and by its group
    bool Interactable = true;
    Ref<SceneObject> Mark; // shown while it is on

    bool IsOn() const { return on; }
    void Set(bool value);
    void SetAndNotify(bool value);
    void Join(ToggleGroup& newGroup);
    void OnClick(const PointerEvent&) override;

protected:
    void OnCreate() override;

private:
    friend class ToggleGroup;
    bool on = false;
    Ref<ToggleGroup> group;
};

// Of its toggles one is on, or, when allowed, none. Before a new one switches on, the others go off,
// with their handlers.
class ToggleGroup : public Component {
public:
    bool AllowsNone = false;
    Toggle* On() const; // the first that is on
    const std::vector<Ref<Toggle>>& Members() const { return members; }

private:
    friend class Toggle;
    std::vector<Ref<Toggle>> members;
};

class Slider : public Component, public PointerDownHandler, public DragHandler {
public:
    Signal<float> Changed;
    float Least = 0, Most = 1;
    bool WholeNumbers = false;
    bool Interactable = true;
    Ref<UiRect> Handle, Filled;

    float Value() const { return value; }
    void Set(float newValue);
    void SetAndNotify(float newValue);
    void OnPointerDown(const PointerEvent&) override;
    void OnDrag(const PointerEvent&) override;

protected:
    void OnLateUpdate() override;

private:
    float value = 0;
};

class TextField : public Component, public ClickHandler {
public:
    enum class Kind { Plain, Masked, WholeNumber } Takes = Kind::Plain;
    int MostCharacters = 0; // 0: any number
    Ref<Label> Shown, Hint;
    Signal<const std::string&> Changed, EndedEditing;
    bool Interactable = true;

    const std::string& Text() const { return text; }
    void Set(std::string newText);
    void SetAndNotify(std::string newText);
    void Focus();
    void Unfocus();
    bool HasFocus() const;
    static TextField* Focused();
    void OnClick(const PointerEvent&) override;

protected:
    void OnDisable() override;
    void OnUpdate() override;

private:
    friend class InputStage; // platform/interface/
    std::string text;
    int caret = 0, selectedFrom = 0;
    bool notifying = false;
};

// A window on a larger content, moved by dragging, the wheel or code.
class ScrollView : public Component, public DragHandler {
public:
    Ref<UiRect> Content;
    bool Horizontal = false, Vertical = true;
    Signal<Vec2> Moved; // also by code and tweens; once a frame, when it has really changed

    Vec2 Position() const; // 0 to 1: left to right, bottom to top
    void SetPosition(Vec2 position);
    Vec2 ViewportSize() const;
    void OnDragBegin(const PointerEvent&) override;
    void OnDrag(const PointerEvent&) override;
    void OnDragEnd(const PointerEvent&) override;

protected:
    void OnUpdate() override;
    void OnLateUpdate() override;

private:
    friend class InputStage;
    Vec2 speed, reported;
    bool dragged = false;
};

// A choice of texts that opens below its button.
class DropDown : public Component, public ClickHandler {
public:
    Signal<int> Changed;
    void SetChoices(std::vector<std::string> texts);
    const std::vector<std::string>& Choices() const { return choices; }
    int Index() const { return index; }
    std::string Choice() const;
    void Set(int newIndex);
    void SetAndNotify(int newIndex);
    Ref<Label> Shown;
    void OnClick(const PointerEvent&) override;

private:
    std::vector<std::string> choices;
    int index = 0;
    Ref<SceneObject> list;
};

}
