/*
 * Turns outlines of text into scene objects. A text line is split into kind, name, place and
 * options; the method for its kind takes out the options it knows, and whatever is left over is
 * reported as a problem. Things nest as their lines do, and a place tells each one its parent and
 * whether it lies in the plane of a picture or on the ground. The camera line has to be read
 * before the things that face it. Reading only collects ground shapes and links between things;
 * finishing, after the last text, connects them and gives out the default material. Problems are
 * gathered and don't stop the building.
 */
#include "world/scene/WorldLayout.h"

#include "base/Text.h"
#include "kit/Effects.h"
#include "platform/Audio.h"
#include "platform/Colours.h"
#include "platform/Drawing.h"
#include "platform/Files.h"
#include "platform/GroundLight.h"
#include "platform/Input.h"
#include "platform/Interface.h"
#include "platform/Label.h"
#include "platform/Lamp.h"
#include "platform/Localisation.h"
#include "platform/Walking.h"
#include "world/World.h"
#include "world/WorldCamera.h"
#include "world/objects/ChapterTeaser.h"
#include "world/objects/GardenGate.h"
#include "world/objects/Rain.h"
#include "world/objects/SeasonalStation.h"
#include "world/objects/Sways.h"
#include "world/objects/TakenRooms.h"
#include "world/objects/WeatherControl.h"
#include "world/people/MessageBalloon.h"
#include "world/people/WorldCharacterController.h"
#include "world/scene/Shadows.h"

#include <algorithm>
#include <cmath>

namespace ORVO {

static constexpr int GroundOrder = -1000; // the ground lies below everything that stands on it
static constexpr int EffectOrder = 10;    // before what it rises from, and all that hangs in the same room

// --- Reading ---

// None unless there are two numbers.
std::optional<Vec2> WorldLayout::ReadPair(std::string_view text) {
    // "401 380" is a pair; "401" and "401 380 2" are not, since the count has to be exactly two.
    const std::vector<std::string> words = Words(text);
    double first = 0, second = 0;
    if (words.size() != 2 || !TryParseReal(words[0], first) || !TryParseReal(words[1], second))
        return {};
    return Vec2{float(first), float(second)};
}

// "picture world/tree at 388 390, size 1.1" becomes the kind "picture", the name "world/tree", the
// place 388 390 and the option "size" with "1.1". The outline is pointed to and not copied, so it
// must outlive the line.
WorldLayout::Line::Line(const Outline& outline) : Source(&outline) {
    std::vector<std::string> parts = Parts(outline.Text);
    std::vector<std::string> words = Words(parts.empty() ? "" : parts.front());
    if (!words.empty())
        Kind = words.front();
    auto at = std::find(words.begin(), words.end(), "at");
    // The name may have several words, up to "at" or the end. If "at" is the very first word, the
    // larger of the two positions makes the range empty instead of letting it run backwards.
    if (words.size() > 1)
        Name = Join({words.begin() + 1, std::max(words.begin() + 1, at)}, " ");
    if (at != words.end())
        At = Pair(Join({at + 1, words.end()}, " "));
    for (std::size_t i = 1; i < parts.size(); ++i) {
        // An option without a value has no blank. The position is then the largest possible one,
        // so the option is the whole part and its value is empty.
        std::size_t blank = parts[i].find(' ');
        const std::string option = parts[i].substr(0, blank);
        if (Options.Contains(option))
            Misread.push_back(Format("\"{0}\" is there twice", option));
        Options.Set(option, blank < parts[i].size() ? Trim(parts[i].substr(blank)) : "");
    }
}

// Leaves the value untouched when the option isn't there, and callers rely on it: they fill in a
// default such as "ffffff" first. The text is copied before the removal, because it belongs to the
// entry that goes.
bool WorldLayout::Line::Take(const char* option, std::string* value) {
    const std::string* found = Options.Find(option);
    if (!found)
        return false;
    if (value)
        *value = *found;
    return Options.Remove(option);
}

float WorldLayout::Line::Number(const char* option, float otherwise) {
    std::string value;
    return Take(option, &value) ? Real(value) : otherwise;
}

// False means that the option is missing, and both numbers stay as they were. An option that can't
// be read still gives true, with the fallback pair and a note among the misread.
bool WorldLayout::Line::Pair(const char* option, float& first, float& second) {
    std::string value;
    if (!Take(option, &value))
        return false;
    const Vec2 pair = Pair(value);
    first = pair.X, second = pair.Y;
    return true;
}

std::vector<float> WorldLayout::Line::Numbers(const char* option) {
    std::vector<float> numbers;
    std::string value;
    if (Take(option, &value))
        for (const std::string& word : Words(value))
            numbers.push_back(Real(word));
    return numbers;
}

float WorldLayout::Line::Real(const std::string& text) {
    double number = 0;
    // An empty text passes as 0 without a complaint; only words that aren't numbers are noted.
    if (!text.empty() && !TryParseReal(text, number))
        Misread.push_back(Format("\"{0}\" is no number", text));
    return float(number);
}

Vec2 WorldLayout::Line::Pair(const std::string& text) {
    const std::optional<Vec2> pair = ReadPair(text);
    if (!pair)
        Misread.push_back(Format("\"{0}\" are not two numbers", text));
    return pair.value_or(Vec2());
}

Color WorldLayout::Line::Colour(const std::string& text) {
    const std::optional<Color> colour = ReadColour(text);
    if (!colour)
        Misread.push_back(Format("\"{0}\" is no colour", text));
    return colour.value_or(Color());
}

void WorldLayout::Complain(const Outline& outline, const std::string& problem) {
    // Names the file that is current at this moment, so work done after reading has to set it back
    // first.
    Problems.push_back(Format("{0}:{1}: {2}", file, outline.Line, problem));
}

// Call it after the last option has been taken. Any earlier, and options that are still to be read
// would be reported as meaningless.
void WorldLayout::CheckOptions(Line& line) {
    for (const std::string& problem : line.Misread)
        Complain(*line.Source, problem);
    for (const auto& [option, value] : line.Options)
        Complain(*line.Source, Format("\"{0}\" means nothing for \"{1}\"", option, line.Kind));
}

std::vector<std::vector<Vec2>> WorldLayout::Corners(const Outline& outline) {
    std::vector<std::vector<Vec2>> shapes;
    for (const Outline& line : outline.Below) {
        // The reference holds for this turn of the loop only, as the next shape may move the whole
        // list.
        std::vector<Vec2>& shape = shapes.emplace_back();
        for (const std::string& corner : Parts(line.Text))
            if (const std::optional<Vec2> point = ReadPair(corner))
                shape.push_back(*point);
            else
                Complain(line, Format("\"{0}\" is no corner, like \"390 372\"", corner));
        if (shape.size() < 3)
            Complain(line, "a shape has three corners or more, like \"390 372, 410 372, 400 380\"");
    }
    return shapes;
}

// Puts the two components on the world at once, because lines read later register their objects
// with them.
WorldLayout::WorldLayout(World& world)
    : world(world), weather(&world.WorldTransform->Add<WeatherEffect>()),
      guests(world.WorldTransform->Add<TakenRooms>()) {}

WorldLayout WorldLayout::Build(World& world, const std::string& folder) {
    WorldLayout layout(world);
    // Apart from land.txt, which moves to the front, the files keep the order in which they were
    // listed. That order decides which ground covers which.
    std::vector<std::string> files = Assets::List(folder);
    // The camera first: everything faces it.
    std::stable_partition(files.begin(), files.end(),
                          [](const std::string& name) { return name == "land.txt"; });
    for (const std::string& name : files)
        if (name.ends_with(".txt") && name != "rewards.txt")
            layout.Read(name, Assets::Read(folder + "/" + name));
    // Has to happen before the layout is handed out: the postponed work holds a pointer to this
    // very object, and finishing uses it up.
    layout.Finish();
    return layout;
}

void WorldLayout::Read(const std::string& fileName, const std::string& text) {
    file = fileName;
    // Kept until the layout goes, because postponed work still refers to its lines. Each outline
    // has its own allocation, so a growing list doesn't move it.
    texts.push_back(std::make_unique<Outline>(Outline::Read(text)));
    for (const Outline& line : texts.back()->Below)
        AddLine(line);
}

void WorldLayout::Finish() {
    // Takes the list away before running it, so work that postpones more work can't disturb the
    // loop. Such additions would wait for another call.
    for (const auto& connect : std::exchange(later, {}))
        connect();
    Ground::Set(walkable, blocked);

    // Comes after the postponed work, so that parts added there are covered too. A part that has a
    // material already keeps it.
    for (Drawable* part : world.WorldTransform->GetAllInChildren<Drawable>())
        if (!part->SharedMaterial())
            part->UseMaterial(World::Material());
}

// What is below the near object wins over the rest of the world, so the same name can be used
// again in several places.
SceneObject* WorldLayout::Find(const std::string& name, const SceneObject& near) const {
    SceneObject* found = near.FindBelow(name);
    return found ? found : world.WorldTransform->FindBelow(name);
}

void WorldLayout::FindLater(const Line& line, const std::string& name, const Component& near,
                            std::function<void(SceneObject&)> found) {
    // The name and the file are copied, but the near component and the source line are only
    // referred to. Both must still exist when the layout is finished.
    later.push_back([this, &near, &source = *line.Source, name, in = file, found = std::move(found)] {
        if (SceneObject* object = Find(name, near.Object()))
            return found(*object);
        // By now the current file is the last one read, and the complaint would point there
        // instead of to the line's own file.
        file = in;
        Complain(source, Format("there is nothing called \"{0}\"", name));
    });
}

void WorldLayout::AddLine(const Outline& outline) {
    Line line(outline);
    if (line.Kind == "camera")
        AddCamera(line);
    else if (line.Kind == "start")
        AddStart(line);
    else if (line.Kind == "weather")
        AddWeather(line);
    else if (line.Kind == "light")
        AddLight(line);
    else if (line.Kind == "person")
        AddPerson(line);
    else if (line.Kind == "figure")
        AddFigure(line);
    else if (line.Kind == "walkable" || line.Kind == "blocked")
        for (std::vector<Vec2>& shape : Corners(outline))
            (line.Kind == "blocked" ? blocked : walkable).push_back(std::move(shape));
    else
        AddThing(line, {*world.WorldTransform});
    CheckOptions(line);
}

// --- The scene as a whole ---

void WorldLayout::AddCamera(Line& line) {
    SceneObject& eye = world.WorldCamera->Object();
    // Kept for the whole layout: AddThing turns whatever faces the camera by it, so things built
    // before this line would miss it.
    facing = Quat::Euler({line.Number("down", 30), 0, 0});
    eye.SetRotation(facing);
    Camera& camera = *eye.Get<Camera>();
    camera.FieldOfView = line.Number("view", 30);
    std::string sky;
    if (line.Take("sky", &sky))
        camera.Background = line.Colour(sky);
    std::vector<float> least = line.Numbers("from"), most = line.Numbers("to");
    // Field of view, sky and tilt are set by now and stay; only the bounds are left as they were.
    if (least.size() != 3 || most.size() != 3)
        return Complain(*line.Source, "the camera may be \"from\" and \"to\" a place with x, height and z");
    Vec3 from = {least[0], least[1], least[2]}, to = {most[0], most[1], most[2]};
    // From 380 10 360 to 420 20 400 gives the centre 400 15 380 and the size 40 10 40.
    world.WorldCamera->CameraBoundsCenter = (from + to) * 0.5f;
    world.WorldCamera->CameraBoundsSize = to - from;
}

void WorldLayout::AddStart(Line& line) {
    auto& people = *world.WorldTransform->GetInParents<WorldCharacterController>();
    std::size_t chapter = std::size_t(line.Number("chapter", 0));
    // Chapters count from 1 and the list from 0: chapter 3 needs three entries and uses the one at
    // index 2. Without a chapter the number is 0, which means the default start. Resizing comes
    // before the reference below is taken, as it may move the entries.
    if (chapter > people.ChapterCameraFocusPoints.size())
        people.ChapterCameraFocusPoints.resize(chapter);
    auto& start = chapter ? people.ChapterCameraFocusPoints[chapter - 1] : people.DefaultCameraFocusPoint;
    start.Range = line.Number("within", 0);
    // Makes an ordinary object at that place, which is why "start" is also among the kinds of
    // things.
    start.Point = AddThing(line, {*world.WorldTransform});
}

void WorldLayout::AddWeather(Line& line) {
    auto& control = *world.WorldTransform->GetInParents<WeatherControl>();
    std::string day = "ffffff", night = "ffffff";
    line.Take("day", &day);
    line.Take("night", &night);
    if (line.Name != "stormy" && line.Name != "summer")
        Complain(*line.Source, Format("\"{0}\" is no season", line.Name));
    auto season = line.Name == "stormy" ? EnvironmentSeason::Stormy : EnvironmentSeason::Summer;
    control.SeasonSettings.push_back({season, line.Colour(day), line.Colour(night)});
}

// "light ground d4e6c8", and below it "401 380, reach 8 5, tint ffffff" and so on.
void WorldLayout::AddLight(Line& line) {
    GroundLight light = {line.Colour(line.Name), {}};
    for (const Outline& below : line.Source->Below) {
        Line patch(below);
        // Such a line begins with its place and has no kind, so the usual splitting would take
        // "401" for the kind and "380" for the name. The first part is therefore read once more as
        // a pair.
        const std::optional<Vec2> at = ReadPair(Parts(below.Text).front());
        Vec2 reach;
        std::string tint = "ffffff";
        patch.Take("tint", &tint);
        float strong = patch.Number("strength", 1);
        // Asks for the reach first, so that it is taken even if the place can't be read. Otherwise
        // the same line would also be told that "reach" means nothing.
        if (patch.Pair("reach", reach.X, reach.Y) && at)
            light.Patches.push_back({*at, reach, patch.Colour(tint).WithAlpha(strong)});
        else
            Complain(below, "light lies somewhere, like \"401 380, reach 8 5\"");
        CheckOptions(patch);
    }
    SetGroundLight(light);
}

// --- Things ---

// What a thing can be, by the first word of its line.
struct WorldLayout::Kind {
    std::string_view Word;
    bool Faces; // the camera, with all that is in it
    // Null for a kind that needs nothing beyond its name, place and common options.
    void (WorldLayout::*Add)(Line& line, SceneObject& object);
};

const WorldLayout::Kind WorldLayout::Kinds[] = {
    {"picture", true, &WorldLayout::AddPicture},
    {"group", true, &WorldLayout::AddGroup},
    {"area", false, &WorldLayout::AddArea},
    {"ground", false, &WorldLayout::AddGround},
    {"repair", false, &WorldLayout::AddRepair},
    {"look", false, &WorldLayout::AddLook},
    {"station", false, &WorldLayout::AddStation},
    {"plant", true, &WorldLayout::AddPlant},
    {"nameplate", true, &WorldLayout::AddNameplate},
    {"teaser", true, &WorldLayout::AddTeaser},
    {"effect", false, &WorldLayout::AddEffect},
    {"rain", false, &WorldLayout::AddRain},
    {"dry", true, &WorldLayout::AddDryPlace},
    {"guest", true, &WorldLayout::AddGuest},
    {"spawn", false, &WorldLayout::AddSpawn},
    {"socket", false, &WorldLayout::AddSocket},
    {"animal", false, &WorldLayout::AddAnimal},
    {"hen", false, &WorldLayout::AddHen},
    {"mouse", false, &WorldLayout::AddMouse},
    {"hive", false, &WorldLayout::AddHive},
    {"spot", false, nullptr},
    {"start", false, nullptr},
};

void WorldLayout::AddThings(const Outline& outline, Place place) {
    for (const Outline& below : outline.Below)
        AddThing(below, place);
}

// For lines that nobody else checks. The other overload leaves the check to its caller, who may
// have options of its own to take.
SceneObject* WorldLayout::AddThing(const Outline& outline, Place place) {
    Line line(outline);
    SceneObject* thing = AddThing(line, place);
    CheckOptions(line);
    return thing;
}

SceneObject* WorldLayout::AddThing(Line& line, Place place) {
    // An unknown word still gets its object, with place and common options, and is reported
    // further down. Its options are taken too, so they cause no complaints of their own.
    const Kind* kind = std::find_if(std::begin(Kinds), std::end(Kinds),
                                    [&](const Kind& known) { return known.Word == line.Kind; });
    const bool known = kind != std::end(Kinds), faces = known && kind->Faces;
    // "world/tree" becomes "tree". Without a slash the search gives the largest position, which
    // plus one wraps around to 0 and keeps the whole name.
    std::string name = line.Name.substr(line.Name.rfind('/') + 1);
    line.Take("called", &name);
    SceneObject& object = place.Parent.AddChild(name.empty() ? line.Kind : name);
    line.Upright = place.Upright;

    // Goes along the camera's own upward direction, not straight up: with a camera tilted by 30,
    // "up 2" is about 1.73 in height and 1 in depth.
    Vec3 up = facing * Vec3(0, line.Number("up", 0), 0);
    // The second number is the height within a picture but the depth on the ground, so "at 388
    // 390" on the ground is x 388 and z 390.
    object.SetLocalPosition(place.Upright ? Vec3(line.At.X, line.At.Y)
                                          : Vec3(line.At.X, line.Number("height", 0), line.At.Y) + up);
    Quat turn = Quat::AboutZ(line.Number("turned", 0));
    // The camera's rotation goes in once, at the outermost thing that faces it. Upright things
    // inherit it from their parent, and adding it again would tilt them twice.
    object.SetLocalRotation(faces && !place.Upright ? facing * turn : turn);
    float size = line.Number("size", 1);
    // Mirroring is a negative width, so it also flips everything below the object.
    object.SetLocalScale({line.Take("mirrored") ? -size : size, size, size});
    TakeCommonOptions(line, object);

    if (faces && !place.Upright && !line.Source->Below.empty())
        object.Add<SortingGroup>(); // it has one place among everything else
    if (!known)
        Complain(*line.Source, Format("\"{0}\" is nothing that the world knows", line.Kind));
    else if (kind->Add)
        (this->*kind->Add)(line, object);
    return &object;
}

void WorldLayout::TakeCommonOptions(Line& line, SceneObject& object) {
    if (line.Take("remembered"))
        object.Add<WorldStateObject>();
    if (line.Take("hidden"))
        object.SetActive(false);
    if (std::string sound; line.Take("hums", &sound)) {
        constexpr float asFarAsTheCamera = 26;
        auto& source = object.AddChild<AudioSource>("Hum");
        source.Clip = AudioClips::Find(sound);
        source.Loops = source.PlayOnEnable = true;
        source.HeardWithin = asFarAsTheCamera;
        if (!source.Clip)
            Complain(*line.Source, Format("there is no sound \"{0}\"", sound));
    }
    if (line.Options.Find("sways"))
        object.Add<Sways>().Degrees = line.Number("sways", 2);
    if (std::string when; line.Take("only", &when)) {
        // The prefix with its blank is six characters long, so "taken 3" leaves "3" as the room.
        if (when.starts_with("taken "))
            guests.ShowWhileTaken(int(line.Real(when.substr(6))), object);
        else if (when == "day" || when == "night")
            weather->TimeEffects.push_back(
                {when == "day" ? EnvironmentTime::Day : EnvironmentTime::Night, {object}});
        else if (when == "stormy" || when == "summer")
            weather->SeasonEffects.push_back(
                {when == "stormy" ? EnvironmentSeason::Stormy : EnvironmentSeason::Summer, {object}});
        else
            Complain(*line.Source, Format("\"{0}\" is no time, no season and no room that is taken", when));
        // Starts out hidden, also when the condition wasn't understood; showing it is left to the
        // weather or the taken rooms.
        object.SetActive(false);
    }
}

// A group faces the camera, so what is in it lies in its plane. An area doesn't turn and passes on
// the plane that it is in itself.
void WorldLayout::AddGroup(Line& line, SceneObject& object) { AddThings(*line.Source, {object, true}); }
void WorldLayout::AddArea(Line& line, SceneObject& object) {
    AddThings(*line.Source, {object, line.Upright});
}

void WorldLayout::AddPicture(Line& line, SceneObject& object) {
    auto& picture = object.Add<SpriteRenderer>();
    picture.Picture = Sprites::Find(line.Name);
    if (!picture.Picture)
        Complain(*line.Source, Format("there is no picture \"{0}\"", line.Name));
    picture.Order = int(line.Number("order", 0));
    if (line.Pair("stretched", picture.Size.X, picture.Size.Y))
        picture.Shape = SpriteRenderer::Mode::Sliced;
    std::string tint;
    if (line.Take("tint", &tint))
        picture.Tint = line.Colour(tint);
    const bool shines = line.Take("shines");
    if (shines)
        object.Add<Lamp>();
    // "glows" is not asked for when the picture shines already, so writing both gets the second
    // one reported.
    if (shines || line.Take("glows"))
        picture.UseLook(Material::Look::Plain);
    if (line.Take("opens"))
        object.Add<GardenGate>();
    AddThings(*line.Source, {object, true});
    // The picture is held by reference, so it has to stay in the scene until the layout is
    // finished.
    if (!line.Upright) // once all is there: what can be touched has no shadow yet
        later.push_back([&picture] { Shadows::Cast(picture); });
}

// A finger can hold all of its pictures.
void WorldLayout::MakeTouchable(SceneObject& object) {
    for (SpriteRenderer* part : object.GetAllInChildren<SpriteRenderer>()) {
        // Without a picture there is no size to make a collider from.
        if (!part->Picture)
            continue;
        const Sprite& picture = *part->Picture;
        auto& touched = part->Object().Add<Collider>();
        // A hundred pixels are one unit. A picture of 200 by 100 is 2 by 1, and if its drawn part
        // is half as wide as the whole, the collider is 1 wide. The offset runs from the pivot to
        // the middle of the drawn part.
        Vec2 size = Vec2{picture.Width, picture.Height} * 0.01f;
        touched.Size = Vec2{picture.Drawn.Width, picture.Drawn.Height} * size;
        touched.Offset = (picture.Drawn.Centre() - picture.Pivot) * size;
    }
}

// "guest 1 at 0.2 1.3, size 0.4": who stays in that room, while it is taken.
void WorldLayout::AddGuest(Line& line, SceneObject& object) {
    // "guest 1" would otherwise be an object called just "1". A name given by "called" differs
    // from the line's and is kept.
    if (object.Name == line.Name)
        object.Name = "Guest " + line.Name;
    auto& picture = object.Add<SpriteRenderer>();
    picture.Order = int(line.Number("order", 0));
    guests.ShowGuest(int(line.Real(line.Name)), picture);
}

// "plant basil": from basil-1, the seedling, on.
void WorldLayout::AddPlant(Line& line, SceneObject& object) {
    auto& plant = object.Add<SeasonalGrower>();
    // The next number follows from how many stages there are, so the search ends at the first gap:
    // with pictures 1, 2 and 4, only 1 and 2 are used.
    while (const Sprite* stage =
               Sprites::Find(Format("world/{0}-{1}", line.Name, int(plant.GrowSprites.size()) + 1)))
        plant.GrowSprites.push_back(stage);
    if (plant.GrowSprites.empty())
        Complain(*line.Source, Format("there is no picture \"world/{0}-1\"", line.Name));
    auto& picture = object.Add<SpriteRenderer>();
    picture.Order = int(line.Number("order", 1));
    plant.SetGrowthFraction(1);
}

void WorldLayout::AddGround(Line& line, SceneObject& object) {
    std::string tint;
    // Options can be taken once only, so they are read before the loop; inside it, the first shape
    // alone would get them.
    bool tinted = line.Take("tint", &tint);
    float wide = line.Number("wide", 4), rim = line.Number("rim", 0);
    std::string rimTint = "ffffff";
    line.Take("coloured", &rimTint);
    for (std::vector<Vec2>& shape : Corners(*line.Source)) {
        auto& ground = object.AddChild<GroundRenderer>("shape");
        ground.Points = std::move(shape);
        ground.Picture = Sprites::Find(line.Name);
        if (!ground.Picture)
            Complain(*line.Source, Format("there is no picture \"{0}\"", line.Name));
        ground.PictureWidth = wide;
        ground.BorderWidth = rim;
        ground.BorderTint = line.Colour(rimTint);
        // Shapes of one line share an order, and the next ground line lies one above: -1000, then
        // -999. Where grounds overlap, the later line covers the earlier one.
        ground.Order = GroundOrder + grounds;
        if (tinted)
            ground.Tint = line.Colour(tint);
    }
    ++grounds;
}

// Words on the board that they are below.
Label& WorldLayout::AddWriting(Line& line, SceneObject& object) {
    if (!object.GetInParents<SortingGroup>())
        object.Parent()->Add<SortingGroup>(); // nothing comes between board and letters
    SceneObject& sheet = object.AddChild("Sheet");
    auto& plate = sheet.Add<Canvas>();
    plate.InScene = true;
    plate.Layer = Layer::Default;
    plate.Order = 1;
    // The sheet is laid out at 100 to the unit and then scaled by 0.01, so "wide 2" is 200 on the
    // sheet and 2 in the world, and letters of 40 are 0.4 high.
    sheet.Rect()->Centre({0, 0}, {line.Number("wide", 2) * 100, line.Number("high", 0.6f) * 100});
    sheet.SetLocalScale(0.01f);
    auto& label = sheet.AddChild<Label>("Words");
    label.Object().Add<UiRect>().Stretch();
    label.Size = line.Number("letters", 40);
    label.Shrinks = true;
    label.Tint = Color::Hex(0x7A4A26);
    return label;
}

void WorldLayout::AddNameplate(Line& line, SceneObject& object) {
    Label& label = AddWriting(line, object);
    auto& sign = label.Object().Parent()->Add<SignName>();
    sign.NameLocalizer = label.Object().Add<Localiser>();
    sign.NameLocalizer->SetTerm("WORLD/SIGN");
    sign.NameChangeParticle = AddParticles(line, object, "sparks-behind");
    // Replaces the order that AddParticles has just given, which would put the sparks in front.
    if (sign.NameChangeParticle)
        sign.NameChangeParticle->Order = -1; // than the board
}

// "teaser 3 at 415 380.8": what chapter 3 brings is built there.
void WorldLayout::AddTeaser(Line& line, SceneObject& object) {
    auto& teaser = object.Add<ChapterTeaser>();
    teaser.Chapter = int(line.Real(line.Name));
    // Has to be there before the writing is added, which looks upwards for a group and would
    // otherwise put one on the sign.
    object.Add<SortingGroup>();
    SceneObject& sign = object.AddChild("Sign");
    // Hands the size from the line down to the sign: "size 1.2" leaves the sign at 1.2 and the
    // teaser itself at 1.
    sign.SetLocalScale(object.LocalScale());
    object.SetLocalScale(1); // it has a size of its own, by its distance
    sign.Add<SpriteRenderer>().Picture = Sprites::Get("world/teaser");
    SceneObject& board = sign.AddChild("Board");
    board.SetLocalPosition({0, 1.42f, 0});
    Label& label = AddWriting(line, board);
    teaser.LocParamManager = label.Object().Add<ParameterHolder>();
    teaser.UnlockChapterLocalizer = label.Object().Add<Localiser>();
}

void WorldLayout::AddEffect(Line& line, SceneObject& object) {
    if (line.Take("flat")) // on the ground
        object.SetLocalRotation(Quat::Euler({90, 0, 0}));
    // Taken before the effect is looked up, so an unknown effect isn't followed by a complaint
    // about its order as well.
    const int order = int(line.Number("order", EffectOrder));
    if (Ref<ParticleSystem> effect = AddParticles(line, object, line.Name))
        effect->Order = order;
}

void WorldLayout::AddRain(Line&, SceneObject& object) {
    object.Add<Rain>().Order = 20; // before all that stands there
}

void WorldLayout::AddDryPlace(Line& line, SceneObject& object) {
    object.Add<DryPlace>().Size = {line.Number("wide", 1), line.Number("high", 1)};
}

Ref<ParticleSystem> WorldLayout::AddParticles(const Line& line, SceneObject& at, const std::string& name) {
    if (!Effects::Has(name)) {
        Complain(*line.Source, Format("there is no effect \"{0}\"", name));
        return {};
    }
    ParticleSystem& effect = Effects::Add(at, name);
    for (ParticleSystem* part : effect.Object().GetAllInChildren<ParticleSystem>()) {
        part->Order = EffectOrder;
        // Matches by the beginning of the name, which includes "sparks-behind" of the nameplates.
        if (name.starts_with("spark")) // also at night
            part->UseLook(Material::Look::Plain);
    }
    return effect;
}

}
