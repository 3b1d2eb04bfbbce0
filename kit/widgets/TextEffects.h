#pragma once

#include "platform/Curve.h"
#include "platform/SceneObject.h"

namespace ORVO {

class Label;

namespace UI {
struct Place;
}

// Bends a line of text along a curve.
class CurvedText : public Component {
public:
    Curve TextCurve = {
        {0, 0, 4.62f, 4.62f}, {0.5f, 1, 0, 0}, {1, 0, -4.62f, -4.62f}}; // over the line's width
    float TextCurveScale = 10;

protected:
    void OnCreate() override;
    void OnEnable() override { changed = true; }
    void OnStart() override { Update(); }
    void OnLateUpdate() override { Update(); }

    // What a letter is besides bent: scaled, moved, faded.
    struct Letter {
        Vec2 Scale = {1, 1};
        Vec2 Offset;
        float Alpha = 1;
    };
    virtual Letter GetLetter(int) const { return {}; }
    virtual bool ParametersHaveChanged();
    void Update();

    Ref<Label> label;

private:
    bool changed = true;
    float shownScale = 0;
};

// … whose letters come in one after the other. A clip drives the time.
class AnimatedCurvedText : public CurvedText {
public:
    Curve OffsetXCurve = Curve::Linear(), OffsetYCurve = Curve::Linear();
    float OffsetXStrength = 0, OffsetYStrength = 0;
    Curve ScaleXCurve = Curve::Linear(), ScaleYCurve = Curve::Linear(), AlphaCurve = Curve::Linear();
    float AnimationTime = 0; // of the first letter; the last one is a second behind

    void SetText(const std::string& text);

protected:
    Letter GetLetter(int index) const override;
    bool ParametersHaveChanged() override;
    float* AnimatedField(std::string_view name) override {
        return name == "AnimationTime" ? &AnimationTime : nullptr;
    }

private:
    float shownTime = -1, shownOffsetX = 0, shownOffsetY = 0;
};

// Lets the letters hop and swell, one after the other from left to right, for as long as they can be seen.
class TextMeshAnimation : public Component {
public:
    Curve OffsetCurve, ScaleCurve = Curve::Linear(1, 1); // they begin again at their end
    float OffsetStrength = 0, ScaleStrength = 1;
    float StartTime = 0;      // of the first letter; the last one is a second behind
    float AnimationSpeed = 1; // seconds of the curves in each second

protected:
    void OnLateUpdate() override;
};

namespace UI {

void LetHop(Label& label); // its letters
// "Tap to continue"
Label& TapHint(SceneObject& parent, Place place);

}

}
