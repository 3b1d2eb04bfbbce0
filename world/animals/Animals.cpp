#include "world/animals/Animals.h"

#include "base/Text.h"
#include "platform/Engine.h"
#include "platform/EngineRandom.h"
#include "platform/Tween.h"
#include "platform/Walking.h"
#include "world/World.h"
#include "world/animals/AnimalFigure.h"

#include <algorithm>

namespace ORVO {

// --- One that strolls ---

Vec3 AnimalArea::GetRandomPosition() const {
    Vec2 aside = Range > 0 ? EngineRandom::InCircle() * Range : Vec2();
    return Object().Position() + Vec3(aside.X, 0, aside.Y);
}

void Animal::OnStart() {
    if (Areas.empty())
        return;
    currentArea = EngineRandom::Pick(Areas);
    NavMeshAgent->Warp(currentArea->GetRandomPosition());
    Object().SetRotation(currentArea->Range != 0 ? Quat::Euler({0, float(EngineRandom::Below(360)), 0})
                                                 : currentArea->Object().Rotation());
}

void Animal::OnUpdate() {
    if (!currentArea)
        return;
    gettingUp -= Time::Frame();
    NavMeshAgent->Speed = gettingUp > 0 ? 0 : Speed;
    if (NavMeshAgent->HasPath())
        return;
    if (!World::IsPlayingStory()) // else it would stroll through the picture, behind the people in it
        areaTimer -= Time::Frame();
    animationTimer -= Time::Frame();
    if (currentArea->Range == 0)
        Object().SetRotation(Slerp(Object().Rotation(), currentArea->Object().Rotation(), 0.2f));
    if (animationTimer < 0 && !currentArea->Triggers.empty()) {
        idleTimer -= Time::Frame();
        if (idleTimer < 0)
            Idle();
    }
    if (areaTimer < 0)
        WalkToNewArea();
}

void Animal::StayFarFrom(Vec3 place) {
    if (Areas.empty())
        return;
    auto nearer = [place](const Ref<AnimalArea>& a, const Ref<AnimalArea>& b) {
        return Distance(a->Object().Position(), place) < Distance(b->Object().Position(), place);
    };
    currentArea = *std::max_element(Areas.begin(), Areas.end(), nearer);
    areaTimer = currentArea->MinAreaTime;
    StopIdling();
    lastTrigger.clear();
    NavMeshAgent->Warp(currentArea->Object().Position());
}

void Animal::Idle() {
    StopIdling();
    const AnimalArea::Trigger& next = EngineRandom::Pick(currentArea->Triggers);
    Figure->SetMove(next.BoolName, true);
    lastTrigger = next.BoolName;
    animationTimer = EngineRandom::Real(next.MinTime, next.MaxTime);
    idleTimer = EngineRandom::Real(currentArea->MinIdleTime, currentArea->MaxIdleTime);
}

void Animal::StopIdling() {
    if (!lastTrigger.empty())
        Figure->SetMove(lastTrigger, false);
}

void Animal::WalkToNewArea() {
    ChooseArea();
    gettingUp = lastTrigger.empty() ? 0 : 0.4f;
    StopIdling();
    lastTrigger.clear();
    NavMeshAgent->SetDestination(currentArea->GetRandomPosition());
    idleTimer = EngineRandom::Real(currentArea->MinIdleTime, currentArea->MaxIdleTime);
    areaTimer = EngineRandom::Real(currentArea->MinAreaTime, currentArea->MaxAreaTime);
    animationTimer = 0;
}

// Another one, unless it has room where it is.
void Animal::ChooseArea() {
    Ref<AnimalArea> before = currentArea;
    do
        currentArea = EngineRandom::Pick(Areas);
    while (before->Range == 0 && Areas.size() > 1 && currentArea == before);
}

// --- Hens ---

void Chicken::OnStart() { startPos = Object().Position(); }

void Chicken::OnUpdate() {
    if (NavMeshAgent->HasPath()) {
        timer = float(2 + EngineRandom::Below(8));
        return;
    }
    timer -= Time::Frame();
    if (timer < 0)
        NavMeshAgent->SetDestination(
            startPos + Vec3(float(EngineRandom::Below(4)) - 2, 0, float(EngineRandom::Below(4)) - 2));
}

// --- Mice ---

Ref<Mice> Mice::Instance;

static constexpr Vec3 Below = {0, -100, 0};

void Mouse::ShowHide(bool show) {
    if (show != collected)
        return;
    collected = !show;
    Object().SetPosition(Object().Position() + (show ? Below * -1 : Below));
    if (show)
        Figure->PopUp();
}

void Mouse::OnClick(const PointerEvent&) {
    Figure->React();
    After(*this, Figure->ReactionLength(), [this] {
        if (collected) // by a second tap
            return;
        ShowHide(false);
        Mice::Instance->ShowNewMouse(Id);
    });
}

void Mice::OnStart() {
    ShowNewMouse(1);
    Instance = this;
}

void Mice::ShowNewMouse(int previousMouseId) {
    int next = previousMouseId;
    while (next == previousMouseId)
        next = RoundEven(EngineRandom::Real(1, 3));
    for (const Ref<Mouse>& mouse : All)
        if (mouse && mouse->Id == next)
            mouse->ShowHide(true);
}

// --- Bees ---

void ClickableBeeHive::OnClick(const PointerEvent&) { Figure->React(); }

}
