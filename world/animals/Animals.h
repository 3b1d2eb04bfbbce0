#pragma once

#include "platform/Input.h"
#include "platform/Math.h"
#include "platform/SceneObject.h"

#include <string>
#include <vector>

namespace ORVO {

class AnimalFigure;
class Walker;

// A place that an animal likes, and what it does there.
class AnimalArea : public Component {
public:
    float Range = 0; // 0: right here, turned like it
    float MinAreaTime = 10, MaxAreaTime = 20;
    float MinIdleTime = 1, MaxIdleTime = 4; // between the things that it does
    struct Trigger {
        std::string BoolName;
        float MinTime = 1, MaxTime = 3;
    };
    std::vector<Trigger> Triggers;

    Vec3 GetRandomPosition() const;
};

// Strolls from one of its places to the next. Without one it stays.
class Animal : public Component {
public:
    Ref<Walker> NavMeshAgent;
    Ref<AnimalFigure> Figure;
    std::vector<Ref<AnimalArea>> Areas;
    float Speed = 1;

    void StayFarFrom(Vec3 place); // at once, in the farthest of its places

protected:
    void OnStart() override;
    void OnUpdate() override;

private:
    void ChooseArea();
    void WalkToNewArea();
    void Idle();
    void StopIdling();

    Ref<AnimalArea> currentArea;
    float areaTimer = 0, idleTimer = 0, animationTimer = 0;
    std::string lastTrigger;
    float gettingUp = 0; // it doesn't walk before it stands
};

// Potters around the place where it was put.
class Chicken : public Component {
public:
    Ref<Walker> NavMeshAgent;

protected:
    void OnStart() override;
    void OnUpdate() override;

private:
    Vec3 startPos;
    float timer = 0;
};

// One of several hiding places in which a mouse can be seen. Who touches it sees it elsewhere next.
class Mouse : public Component, public ClickHandler {
public:
    int Id = 1;
    Ref<AnimalFigure> Figure;

    void ShowHide(bool show);
    void OnClick(const PointerEvent&) override;

protected:
    int StartOrder() const override { return -1; } // hidden before the first of them shows
    void OnStart() override { ShowHide(false); }

private:
    bool collected = false;
};

class Mice : public Component {
public:
    static Ref<Mice> Instance;
    std::vector<Ref<Mouse>> All;

    void ShowNewMouse(int previousMouseId);

protected:
    void OnStart() override;
};

// Its bees don't like to be touched.
class ClickableBeeHive : public Component, public ClickHandler {
public:
    Ref<AnimalFigure> Figure;
    void OnClick(const PointerEvent&) override;
};

}
