/*
 * Runs the life of one character in the world: they pick something to do, walk there, act it out
 * and start again. OnUpdate drives this circle; FindNewAction tries a socket first and then a free
 * spot, and both end in Play, which hands a task graph to TaskDirector. When the director stops,
 * FinishAction gives back the socket and the props. OnLateUpdate then places the drawn figure,
 * which turns, mirrors and sits apart from the object that walks on the ground. currentAction,
 * currentSocket and destination tie these parts together and have to change together.
 */
#include "world/people/WorldCharacter.h"

#include "base/Clock.h"
#include "base/Text.h"
#include "platform/Drawing.h"
#include "platform/Engine.h"
#include "platform/EngineRandom.h"
#include "platform/Scenes.h"
#include "platform/Walking.h"
#include "story/StoryBook.h"
#include "story/cutscene/TaskAnimationDirector.h"
#include "story/people/Figures.h"
#include "story/people/Gestures.h"
#include "world/World.h"
#include "world/WorldCamera.h"
#include "world/WorldTasks.h"
#include "world/objects/Sways.h"
#include "world/people/WorldAnimationSocket.h"
#include "world/people/WorldCharacterController.h"
#include "world/scene/Shadows.h"

#include <algorithm>
#include <cmath>

namespace ORVO {

// A drawing 480 high becomes 1.8 high in the world.
static constexpr float UnitsOfDrawing = 1.8f / 480; // people are about so tall
static constexpr float NearView = 0.35f;            // of the radius of what the player sees
static constexpr float StuckTime = 0.5f;
static constexpr float LongWay = 8;
static constexpr float SitDownTime = 0.35f;
static constexpr float TurnsBy = 540; // degrees a second
static constexpr float SlimTime = 0.07f;

WorldCharacter& WorldCharacter::Build(SceneObject& parent, const StoryCharacter& person) {
    SceneObject& object = parent.AddChild(person.InternalName);
    auto& character = object.Add<WorldCharacter>();
    character.CharacterName = person.InternalName;
    character.NavMeshAgent = object.Add<Walker>();
    character.TaskDirector = object.Add<TaskAnimationDirector>();
    object.Add<SortingGroup>();
    Figures::Build(object, character, person.Figure, UnitsOfDrawing);
    Figures::GoOutdoors(object, character);
    character.figure = object.FindChild("Figure");
    Shadows::Follow(object);
    // Comes last, so that the sprites made by the steps before it get the material too.
    character.TakeLight();
    return character;
}

void WorldCharacter::TakeLight() {
    for (SpriteRenderer* part : Object().GetAllInChildren<SpriteRenderer>())
        if (!part->SharedMaterial())
            part->UseMaterial(World::Material());
}

void WorldCharacter::OnUpdate() {
    // Nobody looks for the next thing before they have fully got up, else the figure would slide
    // off the seat while the walk has already begun.
    if (currentAction == Action::None && seated <= 0 &&
        WorldCharacterController::Instance->CanCharacterFindNewAction())
        FindNewAction(false);
    if (currentAction != Action::None && !TaskDirector->IsPlaying()) {
        FinishAction();
        // They rise over several frames, and without this would keep the body clip of what they
        // did while sitting.
        if (seated > 0)
            PlayBodyAnimation(DefaultBodyAnimation, 0.25f);
    }

    bool walks = NavMeshAgent->Enabled() && NavMeshAgent->Velocity().Length() > 0.1f;
    // Clips are started only when walking begins or ends; starting one each frame would never let
    // it get anywhere.
    if (std::exchange(walking, walks) == walks)
        return;
    if (walks)
        PlayBodyAnimation(Gait(), 0.2f);
    else if (NavMeshAgent->Enabled() && !HasArrived()) // else they do already what they came for
        PlayBodyAnimation(DefaultBodyAnimation, 0.2f);
}

void WorldCharacter::OnLateUpdate() {
    if (const Camera* camera = Camera::Main())
        figure->SetRotation(camera->Object().Rotation());
    LookAhead();
    TakeSeat();
}

// One sees where they go. What they do when they have arrived they show us from the front.
void WorldCharacter::LookAhead() {
    Vec3 ahead = Object().Forward();
    // Forward along −Z is towards the player and gives 0, along +X gives 90. Whoever stands is
    // turned to 0, whatever way the object itself looks.
    float wanted = walking ? std::atan2(ahead.X, -ahead.Z) * 180 / Pi : 0;
    // The remainder picks the shorter way round: from 170 to −170 it is 20 degrees, not −340. At
    // 60 frames a second they turn by at most 9 degrees a frame.
    float turn = std::remainder(wanted - facing, 360.0f), most = TurnsBy * Time::Frame();
    facing = std::remainder(facing + Clamp(turn, -most, most), 360.0f);

    // Whoever walks between two sides keeps the one that they show.
    const ClipPointer gait = Gait();
    const View front = walking ? View::Ahead : View::Front;
    // The side now shown gets 8 degrees more room, so that a walk along a border doesn't flicker
    // between two drawings. Front is taken up below 28 degrees but held until 36; Behind is taken
    // up above 158 and held down to 150.
    auto reach = [&](View view) { return SeenFrom() == view ? 8.0f : 0.0f; };
    float away = std::abs(facing);
    const View before = SeenFrom();
    Turn(away < 28 + reach(front)               ? front
         : away > 158 - reach(View::Behind)     ? View::Behind
         : away > 112 - reach(View::HalfBehind) ? View::HalfBehind
                                                : View::Side);
    if (walking && Gait() != gait)
        PlayBodyAnimation(Gait(), 0.12f);

    // To the left they look as in a mirror, and who stops keeps the side that they have shown.
    Vec3 scale = figure->LocalScale();
    float side = std::sin(facing * Pi / 180);
    // From the front the angle is about 0 and says nothing of left or right, so the object's own
    // direction decides. While there is a path, 0 makes the next step keep the present side.
    if (SeenFrom() == View::Front)
        side = NavMeshAgent->HasPath() ? 0 : ahead.X;
    if (std::abs(side) < 0.15f)
        side = scale.X;
    // Between two sides they are slim for a moment.
    const bool changes = SeenFrom() != before || std::signbit(side) != std::signbit(scale.X);
    // A change of side sets this to 1 at once. It fades at half speed, so it is gone after 0.14
    // seconds, twice SlimTime, unless the turn is still too big for one frame. At 1 the figure has
    // 78 percent of its width.
    slim = changes ? 1 : Clamp01(slim + (std::abs(turn) > most ? 1 : -0.5f) * Time::Frame() / SlimTime);
    // The width is taken from the height, not from the last width, so the slimming doesn't add up
    // over the frames; the sign does the mirroring.
    scale.X = std::copysign(scale.Y * (1 - 0.22f * slim), side);
    figure->SetLocalScale(scale);
}

ClipPointer WorldCharacter::Gait() const {
    return Gestures::Body(SeenFrom() == View::Behind                               ? "recedes"
                          : SeenFrom() == View::Front || SeenFrom() == View::Ahead ? "approaches"
                                                                                   : "walks");
}

// Others keep away from the goal of somebody on their way, not from the point they happen to be
// passing. Without action or path, destination is out of date and the position counts.
Vec3 WorldCharacter::Whereabouts() const {
    return currentAction == Action::None && !NavMeshAgent->HasPath() ? Object().Position() : destination;
}

void WorldCharacter::WalkTo(Vec3 place, float speed) {
    destination = place;
    NavMeshAgent->SetEnabled(true);
    NavMeshAgent->SetDestination(place);
    NavMeshAgent->Speed = speed;
}

// The root of the graph is taken to be the way, so once it is finished they are where they act. A
// graph with another root would let them sit down too early or too late.
bool WorldCharacter::HasArrived() const {
    return currentAction != Action::None && TaskDirector->IsPlaying() &&
           TaskDirector->Animation->RootTask->IsFinished();
}

// Whoever has arrived at a seat sits down on it, and gets up before they walk on.
void WorldCharacter::TakeSeat() {
    bool sits = currentSocket && HasArrived();
    // The offset is renewed only while they sit. When they get up the socket is already gone, and
    // the old offset is still needed to bring the figure back down.
    if (sits)
        seat = {0, currentSocket->Seat.Height, currentSocket->Seat.Behind};
    float change = Time::Frame() / SitDownTime;
    seated = Clamp01(seated + (sits && seat.Length() > 0 ? change : -change));
    // Only the figure moves onto the seat; the object stays where the walker stands. With a Height
    // of 0.5 and seated at 0.5, the figure is 0.25 up, as the easing is halfway there too.
    figure->SetPosition(Object().Position() + seat * Eased(Ease::InOutSine, seated));
    if (!walking)
        Sways::Carry(Object().Position(), *figure);
}

// --- Finding something to do ---

void WorldCharacter::FindStartAnimation() {
    // While a story plays they are left idle, and OnUpdate finds them something as soon as the
    // controller allows it.
    if (World::IsPlayingStory())
        return;
    if (const WorldCharacterAnimationSet* set = EnterWorldStartAnimations.GetRandomFromWeight())
        PickFreeSpot(set, true);
    else
        FindNewAction(true);
}

// If there is neither a socket nor a set to draw, currentAction stays None and OnUpdate asks again
// in the next frame.
void WorldCharacter::FindNewAction(bool instant) {
    ClearProps();
    if (!PickSocket(instant))
        PickFreeSpot(WorldAnimations.GetRandomFromWeight(), instant);
}

bool WorldCharacter::PickSocket(bool instant) {
    auto [focus, radius] = WorldCharacterController::GetView();
    std::vector<WorldAnimationSocket*> near;
    // With a view radius of 20, a socket must be within 3.5 of the character and within 7 of the
    // middle of the picture. Those whose object is gone or switched off are passed over.
    for (const auto& socket : WorldCharacterController::Instance->WorldAnimationSockets)
        if (socket && socket->Object().IsActiveInScene() &&
            Distance(socket->Object().Position(), Object().Position()) < radius * NearView / 2 &&
            Distance(socket->Object().Position(), focus) < radius * NearView &&
            socket->CanCharacterEnter(*this))
            near.push_back(socket.Get());
    if (near.empty())
        return false;
    Log::Write(Format("{0} sockets in range for {1}", int(near.size()), CharacterName));
    // Each socket in reach adds a tenth to the chance: with three of them about three times in ten
    // one is taken, else they go to a free spot.
    if (0.1f * float(near.size()) <= EngineRandom::Real(0, 1))
        return false;
    return EnterSocket(*EngineRandom::Pick(near), instant);
}

bool WorldCharacter::EnterSocket(WorldAnimationSocket& socket, bool instant) {
    // The graph is fetched before anything is claimed, so a refusal leaves the socket free.
    // Cooldown and occupant are not asked about here; PickSocket has done so before.
    std::shared_ptr<TaskAnimation> graph = socket.GetAnimation(*this, instant);
    if (!graph)
        return false;
    socket.EnterCharacter(*this);
    currentSocket = socket;
    Log::Write(Format("{0} picked socket: {1}", CharacterName, socket.Object().Name));
    Play(std::move(graph), Action::Socket);
    return true;
}

void WorldCharacter::PickFreeSpot(const WorldCharacterAnimationSet* set, bool instant) {
    if (!set)
        return;
    auto graph = std::make_shared<TaskAnimation>();
    auto& way = graph->Add<WorldCharacterTask>();
    using Way = WorldCharacterTask::WorldCharacterAction;
    way.Action = instant ? Way::MoveCharacter : Way::WalkTo;
    way.CharacterName = CharacterName;
    way.FromEdgeOfView = !instant;
    way.MovePosition = GetFreeSpotLocation();
    way.MoveRotation = {0, set->FaceCamera ? 180 : float(EngineRandom::Below(360)), 0};
    AddSteps(*graph, way, CharacterName, *set, GetRandomSpeechLine(*set), false);
    Play(std::move(graph), Action::FreeSpot);
}

// Anywhere around a place, if possible where one can stand: else people would line up before the house.
Vec3 WorldCharacter::Somewhere(Vec3 around, float within) const {
    Vec3 point, found;
    const WorldCharacterController& people = *WorldCharacterController::Instance;
    const WorldCamera& camera = *World::Instance->WorldCamera;
    // The first 21 attempts want the whole person in the picture, from the feet to 2 above them;
    // later ones drop that and keep the other conditions. When all 40 fail, the last point tried
    // is returned, so there is a result in any case.
    for (int attempt = 0; attempt < 40; ++attempt) {
        Vec2 aside = EngineRandom::InCircle() * within;
        point = around + Vec3(aside.X, 0, aside.Y);
        bool isWhole = camera.IsPointInView(point, 0) && camera.IsPointInView(point + Vec3(0, 2, 0), 0);
        if ((isWhole || attempt > 20) && Ground::Nearest(point, 0.3f, found) &&
            people.IsGoodPlace(point, *this) && people.HidesNobody(point, *this))
            break;
    }
    return point;
}

// A short way from here, as long as that is in the middle of the picture.
Vec3 WorldCharacter::GetFreeSpotLocation() const {
    auto [focus, radius] = WorldCharacterController::GetView();
    float near = radius * NearView;
    Vec3 here = Object().Position(), best;
    // Starting at the limit means that only a way shorter than 8 can become best. The search ends
    // with the first such way, after three attempts at most.
    float shortest = LongWay;
    if (Distance(here, focus) < near)
        for (int attempt = 0; attempt < 3 && shortest >= LongWay; ++attempt) {
            Vec3 there = Somewhere(here, near / 2);
            while (Distance(there, focus) > near)
                there = Somewhere(here, near / 2);
            Ground::Path path = Ground::FindPath(here, there);
            if (path.Kind == Ground::PathKind::Invalid)
                continue;
            // The length is that of the path round obstacles. Corners at (0, 0, 0), (3, 0, 0) and
            // (3, 0, 4) make 7, though the straight line is 5.
            float length = 0;
            for (std::size_t i = 1; i < path.Corners.size(); ++i)
                length += Distance(path.Corners[i - 1], path.Corners[i]);
            if (length < shortest) {
                shortest = length;
                best = there;
            }
        }
    // Also the way out for those far from the middle: they are sent to a spot around the focus,
    // however long the walk.
    return shortest < LongWay ? best : Somewhere(focus, near);
}

// What is new comes first. People take turns, and remember what was said also while the player is in a level.
std::string WorldCharacter::GetRandomSpeechLine(const WorldCharacterAnimationSet& set) {
    constexpr double untilRepeated = 15 * 60, untilTheNext = 8;
    // Static, so all characters share it: a line said by one isn't repeated by another for 900
    // seconds, and after any line everybody is silent for 8. last starts at −8 so that the first
    // line needn't wait.
    static std::map<std::string, double> said; // when each was said last
    static double last = -untilTheNext;
    const double now = Clock::SinceStart();
    if (now >= last && now < last + untilTheNext)
        return "";
    std::vector<const SpeechLine*> lines, news;
    for (const SpeechLine& line : set.SpeechLines) {
        auto before = said.find(line.Term);
        if (!line.CanBeSaid() || (before != said.end() && now < before->second + untilRepeated))
            continue;
        lines.push_back(&line);
        // Only what was never said counts as news; after its first time it is an ordinary line
        // that may come back.
        if (before == said.end() && line.IsNews())
            news.push_back(&line);
    }
    if (lines.empty())
        return "";
    const std::string& term = EngineRandom::Pick(news.empty() ? lines : news)->Term;
    // Noted when it is picked, not when it is heard, so a line whose action is cancelled early
    // counts as said.
    said[term] = last = now;
    return term;
}

// --- Doing it ---

void WorldCharacter::Play(std::shared_ptr<TaskAnimation> graph, Action action) {
    currentAction = action;
    // Keeps Whereabouts right from the first moment, before the walk has begun.
    if (auto* way = dynamic_cast<WorldCharacterTask*>(graph->RootTask))
        destination = way->MovePosition;
    // A scene may hold several walks, also of other people; just this character's own get the
    // timeout, after which they give up and look for something else.
    for (const auto& task : graph->Tasks())
        if (auto* way = dynamic_cast<WorldCharacterTask*>(task.get());
            way && way->Action == WorldCharacterTask::WorldCharacterAction::WalkTo &&
            way->CharacterName == CharacterName)
            way->SetWalkStuckTimeout(StuckTime, [self = Ref<WorldCharacter>(this)] {
                // The character may have been removed before the timeout comes.
                if (self)
                    self->CancelCurrentAction();
            });
    TaskDirector->Animation = std::move(graph);
    TaskDirector->StartAnimation();
}

void WorldCharacter::FinishAction() {
    // This is what frees the socket and starts its rest; clearing currentSocket without it would
    // leave the place taken.
    if (currentSocket)
        currentSocket->ExitCharacter();
    currentSocket = nullptr;
    currentAction = Action::None;
    ClearProps();
}

void WorldCharacter::CancelCurrentAction() {
    // The director is stopped first, so that no task goes on acting for a character who counts as
    // idle.
    if (TaskDirector->IsPlaying())
        TaskDirector->Cancel();
    FinishAction();
    PlayBodyAnimation(DefaultBodyAnimation, 0.25f);
    PlayFaceAnimation(DefaultFaceAnimation, 0.25f);
    walking = false; // should a scene send them on at once, they don't glide
}

void WorldCharacter::PlaceOutOfView() {
    auto [focus, radius] = WorldCharacterController::GetView();
    float half = radius / 2;
    Vec3 here = Object().Position();
    // Whoever is already within half the radius of the middle stays there.
    if (Distance(here, focus) <= half)
        return;
    Vec3 aside = (here - focus).Normalised(), found;
    const std::vector<WorldCharacter*> people = Scenes::All<WorldCharacter>();
    // Goes outwards in the direction where they already are, in steps of 2, and searches the
    // ground more widely each time. With a radius of 20 the first try is 12 from the focus, the
    // last 30. If no try fits, they stay where they are.
    for (float more = 2; more <= 20; more += 2)
        if (Ground::Nearest(focus + aside * (half + more), more, found) &&
            !World::Instance->WorldCamera->IsPointInView(found, 0.1f) &&
            std::none_of(people.begin(), people.end(), [&](const WorldCharacter* other) {
                return other != this && Distance(other->Object().Position(), found) < 1.2f;
            })) {
            // The walker is off during the jump, so that it doesn't take the new position for a
            // step of its own.
            NavMeshAgent->SetEnabled(false);
            Object().SetPosition(found);
            NavMeshAgent->SetEnabled(true);
            return;
        }
}

}
