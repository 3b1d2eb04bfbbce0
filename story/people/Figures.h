#pragma once

#include "platform/Math.h"

#include <functional>
#include <set>
#include <string>
#include <string_view>
#include <vector>

namespace ORVO {

class Character;
class SceneObject;
class Template;
struct Outline;

// The people as the artists cut them out: assets/story/figures.txt says which pictures hang on which joints.
namespace Figures {

std::vector<std::string> Names();
bool HasOutfit(std::string_view outfit); // whether anybody has
std::vector<std::string> Problems();     // each named with its line
std::vector<std::string> Problems(const Outline& drawn);
// Builds a figure below an object, between whose feet it stands, and hands its joints to the character. One
// unit of its drawing becomes `scale` units there.
void Build(SceneObject& object, Character& character, std::string_view figure, float scale);
// In the garden people are small: their outlines get as strong as those of benches and bushes.
void GoOutdoors(SceneObject& object, Character& character);

// A joint as figures.txt writes it – its name, its place in the drawing and, if there is one, the picture
// that hangs on it – with all that hangs on it in turn. A hundred units of a drawing are one of the world.
using JointAdded = std::function<void(SceneObject& joint)>;
void AddJoint(SceneObject& parent, const Outline& line, const JointAdded& added = {}, Vec2 parentPlace = {});
// Names what is wrong with it by file and line, and returns its name and those of all that hangs on it.
std::set<std::string> CheckJoint(const Outline& line, const std::string& file,
                                 std::vector<std::string>& problems,
                                 const std::vector<std::string>& outfits = {});
// What comes first lies behind, however the figure is turned: all of it is as far from the camera.
void PutInOrder(SceneObject& figure);

// Whether somebody holds an umbrella, or the like, over their head.
bool HoldsSomethingUp(const SceneObject& person);

// Something to hold or to put on the stage: a template of that name, or else a picture. None when unknown.
const Template* Prop(const std::string& name);
inline constexpr const char* Shown = "Shown"; // the trigger by which it catches the eye

}

}
