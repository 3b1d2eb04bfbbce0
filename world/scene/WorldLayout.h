#pragma once

#include "base/OrderedMap.h"
#include "base/Outline.h"
#include "platform/Math.h"
#include "platform/Ref.h"
#include "world/animals/AnimalFigure.h"

#include <functional>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <string_view>
#include <vector>

namespace ORVO {

class Animal;
class Component;
class FixGroup;
class Label;
class ParticleSystem;
class SceneObject;
class TakenRooms;
class UpgradeGroup;
class WeatherEffect;
class World;
enum class FixAppearAnimation;
struct FixStep;
struct Material;
struct SpeechLine;
struct Sprite;
struct WorldCharacterAnimations;

// Builds the world from the texts in assets/world, which say what stands where, what is repaired in which
// steps, which looks a decoration has, and what people do there. README.md beside them explains the language.
class WorldLayout {
public:
    explicit WorldLayout(World& world);
    void Read(const std::string& fileName, const std::string& text);
    void Finish(); // when all is read

    static WorldLayout Build(World& world, const std::string& folder); // all of its files

    std::vector<std::string> Problems; // "garden.txt:12: …"; such a line is left out

private:
    // A line such as "picture world/tree at 388 390, size 1.1".
    struct Line {
        std::string Kind, Name;
        Vec2 At;
        bool Upright = false; // in the plane of a picture, which faces the camera, and not on the ground
        OrderedMap<std::string, std::string> Options;
        const Outline* Source;

        Line(const Outline& outline);
        bool Take(const char* option, std::string* value = nullptr); // each is taken once
        float Number(const char* option, float otherwise);
        bool Pair(const char* option, float& first, float& second);
        std::vector<float> Numbers(const char* option);
        // What can't be read is kept for whoever checks the line.
        float Real(const std::string& text); // 0 when there is none
        Vec2 Pair(const std::string& text);
        Color Colour(const std::string& text);
        std::vector<std::string> Misread;
    };
    struct Place { // what something is put into
        SceneObject& Parent;
        bool Upright = false;
    };
    struct Kind;
    static const Kind Kinds[]; // of things

    // --- The scene as a whole ---
    void AddLine(const Outline& outline);
    void AddCamera(Line& line);
    void AddStart(Line& line);
    void AddWeather(Line& line);
    void AddLight(Line& line);

    // --- Things ---
    SceneObject* AddThing(const Outline& outline, Place place);
    SceneObject* AddThing(Line& line, Place place);
    void TakeCommonOptions(Line& line, SceneObject& object);
    void AddThings(const Outline& outline, Place place);
    void AddPicture(Line& line, SceneObject& object);
    void AddGroup(Line& line, SceneObject& object);
    void AddArea(Line& line, SceneObject& object);
    void AddGround(Line& line, SceneObject& object);
    void AddPlant(Line& line, SceneObject& object);
    void AddNameplate(Line& line, SceneObject& object);
    void AddTeaser(Line& line, SceneObject& object);
    Label& AddWriting(Line& line, SceneObject& object);
    void AddEffect(Line& line, SceneObject& object);
    Ref<ParticleSystem> AddParticles(const Line& line, SceneObject& at, const std::string& name);
    void AddRain(Line& line, SceneObject& object);
    void AddDryPlace(Line& line, SceneObject& object);
    void AddGuest(Line& line, SceneObject& object);
    static void MakeTouchable(SceneObject& object);

    // --- Repairs and decorations (WorldLayoutRepairs.cpp) ---
    void ExpectNew(const Line& line, const SceneObject& object); // the story calls it by its name
    void AddRepair(Line& line, SceneObject& object);
    void AddStep(const Outline& outline, FixGroup& group, Place place);
    void AddRemoval(Line& line, FixGroup& group, Place place); // by the last step so far
    void AddRepaint(Line& line, FixGroup& group, Place place); // the same
    void AddArrival(Line& line, FixStep& step, Place place);
    void AddLook(Line& line, SceneObject& object);
    void AddStation(Line& line, SceneObject& object);
    void ReadLook(Line& line, UpgradeGroup& group);
    void AddChoice(const Outline& outline, UpgradeGroup& group, Place place);
    const Sprite* FindIcon(const Outline& line, const std::string& name);
    Ref<ParticleSystem> AddSparks(const Line& line, SceneObject& at, const SceneObject& finished);
    Ref<ParticleSystem> TakeEffect(Line& line, SceneObject& at);
    static FixAppearAnimation TakeAppearance(Line& line);
    static std::shared_ptr<const Material> Paint(Line& line);

    // --- People and animals (WorldLayoutInhabitants.cpp) ---
    void AddPerson(Line& line);
    void AddSpawn(Line& line, SceneObject& object);
    void AddSocket(Line& line, SceneObject& object);
    void ReadHabit(const Outline& outline, WorldCharacterAnimations& habits, const std::string& words);
    SpeechLine ReadRemark(const Outline& outline);
    void ExpectPerson(const Outline& outline, const std::string& name); // of the story
    void AddFigure(Line& line);
    AnimalFigure* AddFigureOf(const std::string& animal, Line& line, SceneObject& object);
    void AddAnimal(Line& line, SceneObject& object);
    void AddAnimalArea(const Outline& outline, Animal& animal, const AnimalDrawing& drawing);
    void AddHen(Line& line, SceneObject& object);
    void AddMouse(Line& line, SceneObject& object);
    void AddHive(Line& line, SceneObject& object);

    // --- For all of them ---
    SceneObject* Find(const std::string& name, const SceneObject& near) const;
    // Once everything stands: hands over what has that name, or complains.
    void FindLater(const Line& line, const std::string& name, const Component& near,
                   std::function<void(SceneObject&)> found);
    std::vector<std::vector<Vec2>> Corners(const Outline& outline);
    static std::optional<Vec2> ReadPair(std::string_view text);
    void Complain(const Outline& outline, const std::string& problem);
    void CheckOptions(Line& line); // complains about those that nobody took

    World& world;
    std::string file;
    Quat facing; // the camera's
    std::vector<std::vector<Vec2>> walkable, blocked;
    std::vector<std::unique_ptr<Outline>> texts;
    std::vector<std::function<void()>> later; // speaks of things that may stand further below
    std::set<std::string> named;              // "repair Gate", "look Gate"
    OrderedMap<std::string, AnimalDrawing> animals;
    WeatherEffect* weather = nullptr;
    TakenRooms& guests;
    int grounds = 0;
};

}
