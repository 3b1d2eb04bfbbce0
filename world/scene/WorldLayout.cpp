#include "world/scene/WorldLayout.h"

#include "base/Text.h"
#include "kit/Effects.h"
#include "kit/audio/AudioAsset.h"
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
#include "platform/Scenes.h"
#include "platform/Walking.h"
#include "story/StoryBook.h"
#include "story/people/Figures.h"
#include "story/people/Gestures.h"
#include "world/World.h"
#include "world/WorldCamera.h"
#include "world/animals/Animals.h"
#include "world/objects/ChapterTeaser.h"
#include "world/objects/GardenGate.h"
#include "world/objects/Rain.h"
#include "world/objects/SeasonalStation.h"
#include "world/objects/Sways.h"
#include "world/objects/TakenRooms.h"
#include "world/objects/UpgradeGroup.h"
#include "world/objects/WeatherControl.h"
#include "world/people/MessageBalloon.h"
#include "world/people/WorldAnimationSocket.h"
#include "world/people/WorldCharacterController.h"
#include "world/scene/Shadows.h"

#include <algorithm>
#include <cmath>

namespace ORVO {

static constexpr int GroundOrder = -1000; // the ground lies below everything that stands on it
static constexpr int EffectOrder = 10;    // before what it rises from, and all that hangs in the same room

// --- Reading ---

// None when one of them is no number.
static std::vector<float> ReadNumbers(const std::vector<std::string>& words) {
    std::vector<float> numbers;
    for (const std::string& word : words)
        if (double number = 0; TryParseReal(word, number))
            numbers.push_back(float(number));
        else
            return {};
    return numbers;
}

WorldLayout::Line::Line(const Outline& outline) : Source(&outline) {
    std::vector<std::string> parts = Parts(outline.Text);
    std::vector<std::string> words = Words(parts.empty() ? "" : parts.front());
    if (!words.empty())
        Kind = words.front();
    auto at = std::find(words.begin(), words.end(), "at");
    if (words.size() > 1)
        Name = Join({words.begin() + 1, std::max(words.begin() + 1, at)}, " ");
    if (at != words.end())
        At = Reals({at + 1, words.end()});
    for (std::size_t i = 1; i < parts.size(); ++i) {
        std::size_t blank = parts[i].find(' ');
        Options.Set(parts[i].substr(0, blank), blank < parts[i].size() ? Trim(parts[i].substr(blank)) : "");
    }
}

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

std::vector<float> WorldLayout::Line::Numbers(const char* option) {
    std::string value;
    return Take(option, &value) ? Reals(Words(value)) : std::vector<float>();
}

float WorldLayout::Line::Real(const std::string& text) {
    double number = 0;
    if (!text.empty() && !TryParseReal(text, number))
        Misread.push_back(Format("\"{0}\" is no number", text));
    return float(number);
}

std::vector<float> WorldLayout::Line::Reals(const std::vector<std::string>& words) {
    std::vector<float> numbers = ReadNumbers(words);
    if (numbers.empty())
        Misread.push_back(Format("\"{0}\" are no numbers", Join(words, " ")));
    return numbers;
}

Color WorldLayout::Line::Colour(const std::string& text) {
    const std::optional<Color> colour = ReadColour(text);
    if (!colour)
        Misread.push_back(Format("\"{0}\" is no colour", text));
    return colour.value_or(Color());
}

void WorldLayout::Complain(const Outline& outline, const std::string& problem) {
    Problems.push_back(Format("{0}:{1}: {2}", file, outline.Line, problem));
}

void WorldLayout::CheckOptions(Line& line) {
    for (const std::string& problem : line.Misread)
        Complain(*line.Source, problem);
    for (const auto& [option, value] : line.Options)
        Complain(*line.Source, Format("\"{0}\" means nothing for \"{1}\"", option, line.Kind));
}

std::vector<std::vector<Vec2>> WorldLayout::Corners(const Outline& outline) {
    std::vector<std::vector<Vec2>> shapes;
    for (const Outline& line : outline.Below) {
        std::vector<Vec2>& shape = shapes.emplace_back();
        for (const std::string& corner : Parts(line.Text))
            if (std::vector<float> numbers = ReadNumbers(Words(corner)); numbers.size() == 2)
                shape.push_back({numbers[0], numbers[1]});
            else
                Complain(line, Format("\"{0}\" is no corner, like \"390 372\"", corner));
        if (shape.size() < 3)
            Complain(line, "a shape has three corners or more, like \"390 372, 410 372, 400 380\"");
    }
    return shapes;
}

WorldLayout::WorldLayout(World& world)
    : world(world), weather(&world.WorldTransform->Add<WeatherEffect>()),
      guests(world.WorldTransform->Add<TakenRooms>()) {}

WorldLayout WorldLayout::Build(World& world, const std::string& folder) {
    WorldLayout layout(world);
    std::vector<std::string> files = Assets::List(folder);
    // The camera first: everything faces it.
    std::stable_partition(files.begin(), files.end(),
                          [](const std::string& name) { return name == "land.txt"; });
    for (const std::string& name : files)
        if (name.ends_with(".txt") && name != "rewards.txt")
            layout.Read(name, Assets::Read(folder + "/" + name));
    layout.Finish();
    return layout;
}

void WorldLayout::Read(const std::string& fileName, const std::string& text) {
    file = fileName;
    texts.push_back(std::make_unique<Outline>(Outline::Read(text)));
    for (const Outline& line : texts.back()->Below)
        AddLine(line);
}

void WorldLayout::Finish() {
    for (const auto& connect : std::exchange(later, {}))
        connect();
    Ground::Set(walkable, blocked);

    for (Drawable* part : world.WorldTransform->GetAllInChildren<Drawable>())
        if (!part->SharedMaterial())
            part->UseMaterial(World::Material());
}

SceneObject* WorldLayout::Find(const std::string& name, const SceneObject& near) const {
    SceneObject* found = near.FindBelow(name);
    return found ? found : world.WorldTransform->FindBelow(name);
}

void WorldLayout::FindLater(const Line& line, const std::string& name, const Component& near,
                            std::function<void(SceneObject&)> found) {
    later.push_back([this, &near, &source = *line.Source, name, in = file, found = std::move(found)] {
        if (SceneObject* object = Find(name, near.Object()))
            return found(*object);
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
    facing = Quat::Euler({line.Number("down", 30), 0, 0});
    eye.SetRotation(facing);
    Camera& camera = *eye.Get<Camera>();
    camera.FieldOfView = line.Number("view", 30);
    std::string sky;
    if (line.Take("sky", &sky))
        camera.Background = line.Colour(sky);
    std::vector<float> least = line.Numbers("from"), most = line.Numbers("to");
    if (least.size() != 3 || most.size() != 3)
        return Complain(*line.Source, "the camera may be \"from\" and \"to\" a place with x, height and z");
    Vec3 from = {least[0], least[1], least[2]}, to = {most[0], most[1], most[2]};
    world.WorldCamera->CameraBoundsCenter = (from + to) * 0.5f;
    world.WorldCamera->CameraBoundsSize = to - from;
}

void WorldLayout::AddStart(Line& line) {
    auto& people = *world.WorldTransform->GetInParents<WorldCharacterController>();
    std::size_t chapter = std::size_t(line.Number("chapter", 0));
    if (chapter > people.ChapterCameraFocusPoints.size())
        people.ChapterCameraFocusPoints.resize(chapter);
    auto& start = chapter ? people.ChapterCameraFocusPoints[chapter - 1] : people.DefaultCameraFocusPoint;
    start.Range = line.Number("within", 0);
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
        std::vector<float> at = ReadNumbers(Words(Parts(below.Text).front())), reach = patch.Numbers("reach");
        std::string tint = "ffffff";
        patch.Take("tint", &tint);
        float strong = patch.Number("strength", 1);
        if (at.size() == 2 && reach.size() == 2)
            light.Patches.push_back(
                {{at[0], at[1]}, {reach[0], reach[1]}, patch.Colour(tint).WithAlpha(strong)});
        else
            Complain(below, "light lies somewhere, like \"401 380, reach 8 5\"");
        CheckOptions(patch);
    }
    SetGroundLight(light);
}

// --- Things ---

void WorldLayout::AddThings(const Outline& outline, Place place) {
    for (const Outline& below : outline.Below)
        AddThing(below, place);
}

SceneObject* WorldLayout::AddThing(const Outline& outline, Place place) {
    Line line(outline);
    SceneObject* thing = AddThing(line, place);
    CheckOptions(line);
    return thing;
}

SceneObject* WorldLayout::AddThing(Line& line, Place place) {
    const Outline& outline = *line.Source;
    const std::string& kind = line.Kind;
    std::string name = line.Name;
    if (kind == "picture" || kind == "ground")
        name = name.substr(name.rfind('/') + 1);
    else if (kind == "guest")
        name = "Guest " + name;
    line.Take("called", &name);
    SceneObject& object = place.Parent.AddChild(name.empty() ? kind : name);

    bool faces = kind == "picture" || kind == "plant" || kind == "group" || kind == "nameplate" ||
                 kind == "teaser" || kind == "guest" || kind == "dry";
    float x = line.At.size() == 2 ? line.At[0] : 0, y = line.At.size() == 2 ? line.At[1] : 0;
    Vec3 up = facing * Vec3(0, line.Number("up", 0), 0);
    object.SetLocalPosition(place.Upright ? Vec3(x, y) : Vec3(x, line.Number("height", 0), y) + up);
    Quat turn = Quat::AboutZ(line.Number("turned", 0));
    object.SetLocalRotation(faces && !place.Upright ? facing * turn : turn);
    float size = kind == "teaser" ? 1 : line.Number("size", 1);
    object.SetLocalScale({line.Take("mirrored") ? -size : size, size, size});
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
            Complain(outline, Format("there is no sound \"{0}\"", sound));
    }
    if (line.Options.Find("sways"))
        object.Add<Sways>().Degrees = line.Number("sways", 2);
    std::string when;
    if (line.Take("only", &when)) {
        if (when.starts_with("taken "))
            guests.ShowWhileTaken(int(line.Real(when.substr(6))), object);
        else if (when == "day" || when == "night")
            weather->TimeEffects.push_back(
                {when == "day" ? EnvironmentTime::Day : EnvironmentTime::Night, {object}});
        else if (when == "stormy" || when == "summer")
            weather->SeasonEffects.push_back(
                {when == "stormy" ? EnvironmentSeason::Stormy : EnvironmentSeason::Summer, {object}});
        else
            Complain(outline, Format("\"{0}\" is no time, no season and no room that is taken", when));
        object.SetActive(false);
    }

    Place inside = {object, place.Upright || faces};
    if (kind == "picture") {
        if (!place.Upright && !outline.Below.empty())
            object.Add<SortingGroup>();
        AddPicture(line, object);
        AddThings(outline, inside);
        if (!place.Upright) // once all is there: what can be touched has no shadow yet
            later.push_back([&picture = *object.Get<SpriteRenderer>()] { Shadows::Cast(picture); });
    } else if (kind == "group" || kind == "area") {
        if (faces && !place.Upright)
            object.Add<SortingGroup>(); // it has one place among everything else
        AddThings(outline, inside);
    } else if (kind == "ground")
        AddGround(line, object);
    else if (kind == "repair")
        AddRepair(line, object, inside);
    else if (kind == "plant")
        AddPlant(line, object);
    else if (kind == "look" || kind == "station")
        AddLook(line, object, inside);
    else if (kind == "nameplate")
        AddNameplate(line, object);
    else if (kind == "teaser")
        AddTeaser(line, object);
    else if (kind == "socket")
        AddSocket(line, object);
    else if (kind == "animal" || kind == "hen" || kind == "mouse" || kind == "hive")
        AddAnimal(line, object);
    else if (kind == "spawn") {
        auto& spawn = object.Add<WorldCharacterSpawn>();
        spawn.WorksInView = line.Take("door");
        std::string people;
        if (line.Take("for", &people))
            spawn.CharacterList = Words(people);
        for (const std::string& name : spawn.CharacterList)
            ExpectPerson(outline, name);
    } else if (kind == "effect") {
        if (line.Take("flat")) // on the ground
            object.SetLocalRotation(Quat::Euler({90, 0, 0}));
        const int order = int(line.Number("order", EffectOrder));
        if (Ref<ParticleSystem> effect = AddEffect(line, object, line.Name))
            effect->Order = order;
    } else if (kind == "guest")
        AddGuest(line, object);
    else if (kind == "dry")
        object.Add<DryPlace>().Size = {line.Number("wide", 1), line.Number("high", 1)};
    else if (kind == "rain")
        object.Add<Rain>().Order = 20; // before all that stands there
    else if (kind != "spot" && kind != "start")
        Complain(outline, Format("\"{0}\" is nothing that the world knows", kind));
    return &object;
}

void WorldLayout::AddPicture(Line& line, SceneObject& object) {
    auto& picture = object.Add<SpriteRenderer>();
    picture.Picture = Sprites::Find(line.Name);
    if (!picture.Picture)
        Complain(*line.Source, Format("there is no picture \"{0}\"", line.Name));
    picture.Order = int(line.Number("order", 0));
    std::vector<float> stretched = line.Numbers("stretched");
    if (stretched.size() == 2) {
        picture.Shape = SpriteRenderer::Mode::Sliced;
        picture.Size = {stretched[0], stretched[1]};
    }
    std::string tint;
    if (line.Take("tint", &tint))
        picture.Tint = line.Colour(tint);
    const bool shines = line.Take("shines");
    if (shines)
        object.Add<Lamp>();
    if (shines || line.Take("glows"))
        picture.UseLook(Material::Look::Plain);
    if (line.Take("opens"))
        object.Add<GardenGate>();
}

// "guest 1 at 0.2 1.3, size 0.4": who stays in that room, while it is taken.
void WorldLayout::AddGuest(Line& line, SceneObject& object) {
    auto& picture = object.Add<SpriteRenderer>();
    picture.Order = int(line.Number("order", 0));
    guests.ShowGuest(int(line.Real(line.Name)), picture);
}

// "plant basil": from basil-1, the seedling, on.
void WorldLayout::AddPlant(Line& line, SceneObject& object) {
    auto& plant = object.Add<SeasonalGrower>();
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
    sign.NameChangeParticle = AddEffect(line, object, "sparks-behind");
    if (sign.NameChangeParticle)
        sign.NameChangeParticle->Order = -1; // than the board
}

// "teaser 3 at 415 380.8": what chapter 3 brings is built there.
void WorldLayout::AddTeaser(Line& line, SceneObject& object) {
    auto& teaser = object.Add<ChapterTeaser>();
    teaser.Chapter = int(line.Real(line.Name));
    object.Add<SortingGroup>();
    SceneObject& sign = object.AddChild("Sign");
    sign.SetLocalScale(line.Number("size", 1)); // the teaser has a size of its own, by its distance
    sign.Add<SpriteRenderer>().Picture = Sprites::Get("world/teaser");
    SceneObject& board = sign.AddChild("Board");
    board.SetLocalPosition({0, 1.42f, 0});
    Label& label = AddWriting(line, board);
    teaser.LocParamManager = label.Object().Add<ParameterHolder>();
    teaser.UnlockChapterLocalizer = label.Object().Add<Localiser>();
}

Ref<ParticleSystem> WorldLayout::AddEffect(const Line& line, SceneObject& at, const std::string& name) {
    if (!Effects::Has(name)) {
        Complain(*line.Source, Format("there is no effect \"{0}\"", name));
        return {};
    }
    ParticleSystem& effect = Effects::Add(at, name);
    for (ParticleSystem* part : effect.Object().GetAllInChildren<ParticleSystem>()) {
        part->Order = EffectOrder;
        if (name.starts_with("spark")) // also at night
            part->UseLook(Material::Look::Plain);
    }
    return effect;
}

// --- Repairs ---

// Of what can be seen of it.
static Vec3 MiddleOf(const SceneObject& object) {
    Vec3 sum;
    float weight = 0;
    for (const SpriteRenderer* part : object.GetAllInChildren<SpriteRenderer>()) {
        if (!part->Picture || part->Order < 0)
            continue;
        const Sprite& picture = *part->Picture;
        const Vec2 size = Vec2{picture.Width, picture.Height} * 0.01f;
        const Vec2 middle = (picture.Drawn.Centre() - picture.Pivot) * size;
        const float area = size.X * size.Y;
        sum = sum + part->Object().ToWorld().Point({middle.X, middle.Y, 0}) * area;
        weight += area;
    }
    return weight > 0 ? sum * (1 / weight) : object.Position();
}

// Stars over what is finished. A name on it stays free: they come out from behind its board.
Ref<ParticleSystem> WorldLayout::AddSparks(const Line& line, SceneObject& at, const SceneObject& finished) {
    const std::vector<SignName*> names = finished.GetAllInChildren<SignName>();
    Ref<ParticleSystem> sparks = AddEffect(line, at, names.empty() ? "sparks" : "sparks-behind");
    if (!sparks)
        return sparks;
    sparks->Object().SetPosition(MiddleOf(finished));
    if (!names.empty()) {
        sparks->Object().SetPosition(names[0]->Object().Position() +
                                     facing * Vec3(0, 0, 0.4f)); // and behind who has built it
        sparks->Order = 0; // has its place by its depth, as the board has
    }
    return sparks;
}

Ref<ParticleSystem> WorldLayout::TakeEffect(Line& line, SceneObject& at) {
    std::string name;
    if (!line.Take("with", &name))
        return {};
    return AddEffect(line, at, name);
}

FixAppearAnimation WorldLayout::TakeAppearance(Line& line) {
    return line.Take("appears")   ? FixAppearAnimation::None
           : line.Take("punches") ? FixAppearAnimation::Punch
           : line.Take("falls")   ? FixAppearAnimation::FallJelly
           : line.Take("lands")   ? FixAppearAnimation::FallSolid
           : line.Take("lowers")  ? FixAppearAnimation::Lower
                                  : FixAppearAnimation::Jump;
}

void WorldLayout::AddRepair(Line& line, SceneObject& object, Place place) {
    auto& group = object.Add<FixGroup>();
    std::vector<float> room = line.Numbers("room");
    if (room.size() == 2)
        group.Room = {room[0], room[1]};
    std::vector<float> beside = line.Numbers("beside");
    if (beside.size() == 2)
        object.AddChild(object.Name + " Side").SetLocalPosition({beside[0], 0, beside[1]});
    for (const Outline& below : line.Source->Below)
        if (Line(below).Kind == "step")
            AddStep(below, group, place);
        else
            AddThing(below, place);
    const SceneObject* finished = nullptr;
    for (const FixStep& step : group.FixSteps)
        for (const FixStep::Activate& comes : step.ActivateObjects)
            if (const auto* look = comes.ActivateObject->Get<UpgradeGroup>();
                look && !look->UpgradeChoices.empty())
                finished = look->UpgradeChoices.front().Object.Get();
    group.Finished = finished ? AddSparks(line, object, *finished) : AddEffect(line, object, "sparks");
    if (group.Finished && !finished)
        group.Finished->Object().SetLocalPosition({0, 1, 0}); // not at its feet
}

const Sprite* WorldLayout::FindIcon(const Outline& line, const std::string& name) {
    const Sprite* icon = Sprites::Find(name);
    if (!icon)
        Complain(line, Format("there is no icon \"{0}\"", name));
    return icon;
}

void WorldLayout::AddStep(const Outline& outline, FixGroup& group, Place place) {
    FixStep& step = group.FixSteps.emplace_back();
    Line own(outline);
    if (own.Take("sound", &step.Sound) && !AudioAsset::Get("world/pick-" + step.Sound))
        Complain(outline, Format("there is no sound \"world/pick-{0}\"", step.Sound));
    CheckOptions(own);
    for (const Outline& below : outline.Below) {
        Line line(below);
        if (line.Kind == "icon")
            step.SeasonRewardUnlockIcon = FindIcon(below, line.Name);
        else if (line.Kind == "effect") {
            float delay = line.Number("after", 0);
            step.ParticleEffects.push_back({delay, AddThing(line, place)->GetInChildren<ParticleSystem>()});
        } else if (line.Kind == "removes")
            AddRemoval(line, group, place);
        else if (line.Kind == "repaints")
            AddRepaint(line, group, place);
        else
            AddArrival(line, step, place);
        CheckOptions(line);
    }
}

template<class Line, class Change> static void TakeTiming(Line& line, Change& change) {
    change.Delay = line.Number("after", 0);
    std::string between;
    change.AnimateChildren = line.Take("each", &between);
    change.Between = line.Real(between);
}

void WorldLayout::AddRemoval(Line& line, FixGroup& group, Place place) {
    FixStep::Deactivate goes;
    TakeTiming(line, goes);
    goes.RemoveAnimation = line.Take("vanishes") ? FixRemoveAnimation::None
                           : line.Take("hops")   ? FixRemoveAnimation::JumpShrink
                           : line.Take("rises")  ? FixRemoveAnimation::UpShrink
                           : line.Take("drops")  ? FixRemoveAnimation::Drop
                                                 : FixRemoveAnimation::Shrink;
    goes.ParticleEffect = TakeEffect(line, place.Parent);
    std::vector<FixStep::Deactivate>& all = group.FixSteps.back().DeactivateObjects;
    all.push_back(goes);
    FindLater(line, line.Name, group,
              [&group, step = group.FixSteps.size() - 1, index = all.size() - 1](SceneObject& object) {
                  group.FixSteps[step].DeactivateObjects[index].DeactivateObject = object;
              });
}

void WorldLayout::AddRepaint(Line& line, FixGroup& group, Place place) {
    MaterialSwapFixStep swap;
    swap.Delay = line.Number("after", 0);
    swap.NewMaterial = Paint(line);
    swap.ParticleEffect = TakeEffect(line, place.Parent);
    std::vector<MaterialSwapFixStep>& all = group.FixSteps.back().MaterialSwaps;
    all.push_back(swap);
    FindLater(line, line.Name, group,
              [&group, step = group.FixSteps.size() - 1, index = all.size() - 1](SceneObject& object) {
                  group.FixSteps[step].MaterialSwaps[index].Paints(object);
              });
}

void WorldLayout::AddArrival(Line& line, FixStep& step, Place place) {
    FixStep::Activate comes;
    TakeTiming(line, comes);
    std::string parts;
    comes.AppearAnimaton = line.Take("spreads")         ? FixAppearAnimation::Spread
                           : line.Take("wipes", &parts) ? FixAppearAnimation::Wipe
                                                        : TakeAppearance(line);
    TryParseInt(parts, comes.Parts);
    comes.ParticleEffect = TakeEffect(line, place.Parent);
    comes.ActivateObject = AddThing(line, place);
    comes.ActivateObject->SetActive(false);
    if (auto* look = comes.ActivateObject->Get<UpgradeGroup>())
        for (UpgradeChoice& choice : look->UpgradeChoices)
            choice.Animation = comes.AppearAnimaton; // it shows its first look by itself, and each other one
    if (comes.ParticleEffect)
        comes.ParticleEffect->Object().SetLocalPosition(comes.ActivateObject->LocalPosition());
    step.ActivateObjects.push_back(comes);
}

std::shared_ptr<const Material> WorldLayout::Paint(Line& line) {
    auto paint = std::make_shared<Material>();
    paint->Kind = Material::Look::World;
    std::string tint = "ffffff";
    line.Take("tint", &tint);
    paint->Colors["_Color"] = line.Colour(tint);
    return paint;
}

// --- Decorations ---

void WorldLayout::AddLook(Line& line, SceneObject& object, Place place) {
    auto* station = line.Kind == "station" ? &object.Add<SeasonalStation>() : nullptr;
    UpgradeGroup& group = station ? *station : object.Add<UpgradeGroup>();
    group.CameraFocusDistance = line.Number("view", 16);
    group.CameraFocusOffset = {0, line.Number("above", 0), 0};
    std::string sound = "wood", other, more;
    line.Take("sound", &sound);
    if (line.Take("also", &more) && !AudioAsset::Get(more))
        Complain(*line.Source, Format("there is no sound \"{0}\"", more));
    if (line.Take("glad", &group.CharacterName)) {
        ExpectPerson(*line.Source, group.CharacterName);
        for (const char* body : {"cheers", "laughs", "waves"})
            group.CharacterAnimations.push_back({Gestures::Body(body), Gestures::Face("happy")});
    }
    if (line.Take("copies", &other))
        later.push_back([this, &group, &line = *line.Source, other, in = file] {
            group.CopyChoiceFrom = World::GetUpgradeGroup(other);
            if (!group.CopyChoiceFrom)
                file = in, Complain(line, Format("there is no look \"{0}\"", other));
        });
    if (line.Take("learned")) {
        if (station)
            station->TeachesHarvest = true;
        else
            world.UpgradeTutorialTarget = group;
    }
    if (std::vector<float> touched = line.Numbers("touched"); touched.size() == 2) {
        auto& place = object.Add<Collider>(); // its choices have no pictures of their own
        place.Size = {touched[0], touched[1]};
        place.Offset = {0, touched[1] / 2};
    }
    std::string between;
    group.AnimateChildrenOnChoice = line.Take("each", &between);
    group.BetweenChildren = line.Real(between);
    if (std::vector<float> builds = line.Numbers("builds"); !builds.empty()) {
        group.BetweenArrivals = builds[0];
        group.ArrivalPieces = builds.size() > 1 ? int(builds[1]) : 0;
    }
    FixAppearAnimation appearance = TakeAppearance(line);
    for (const Outline& below : line.Source->Below)
        if (Line(below).Kind == "choice")
            AddChoice(below, group, place);
        else
            AddThing(below, place);
    Ref<ParticleSystem> sparks = group.UpgradeChoices.empty()
                                     ? AddEffect(line, object, "sparks")
                                     : AddSparks(line, object, *group.UpgradeChoices[0].Object);
    for (UpgradeChoice& choice : group.UpgradeChoices) {
        choice.Animation = appearance;
        choice.SelectSound = AudioAsset::Get("world/pick-" + sound);
        choice.AdditionalSelectSound = AudioAsset::Get(more);
        choice.FinalChoiceSound = AudioAsset::Get("world/build");
        choice.FinalChoiceParticles.push_back(sparks);
        if (!choice.SelectSound)
            Complain(*line.Source, Format("there is no sound \"world/pick-{0}\"", sound));
    }
}

void WorldLayout::AddChoice(const Outline& outline, UpgradeGroup& group, Place place) {
    Line line(outline);
    UpgradeChoice& choice = group.UpgradeChoices.emplace_back();
    int number = int(group.UpgradeChoices.size());
    choice.NameTerm = Format("WORLD/UPGRADES/{0}/{1}", TermOf(group.Object().Name), number);
    if (!Localisation::Has(choice.NameTerm))
        Complain(outline, Format("there is no text {0}", choice.NameTerm));
    line.Take("unlock", &choice.UnlockId);
    if (std::string painted; line.Take("repaints", &painted)) {
        choice.MaterialSwaps.emplace_back().NewMaterial = Paint(line);
        FindLater(line, painted, group, [&group, number](SceneObject& object) {
            group.UpgradeChoices[std::size_t(number) - 1].MaterialSwaps[0].Paints(object);
        });
    }
    std::string icon = line.Name;
    line.Take("icon", &icon);
    choice.Icon = choice.SeasonRewardUnlockIcon = FindIcon(outline, icon);
    if (line.Take("each"))
        choice.AnimationTarget = UpgradeChoice::UpgradeAnimationTarget::Children;
    line.Kind = line.Name.empty() ? (place.Upright ? "group" : "area") : "picture";
    choice.Object = AddThing(line, place);
    choice.Object->SetActive(false);
    MakeTouchable(*choice.Object);
    CheckOptions(line);
}

// A finger can hold all of its pictures.
void WorldLayout::MakeTouchable(SceneObject& object) {
    for (SpriteRenderer* part : object.GetAllInChildren<SpriteRenderer>()) {
        if (!part->Picture)
            continue;
        const Sprite& picture = *part->Picture;
        auto& touched = part->Object().Add<Collider>();
        Vec2 size = Vec2{picture.Width, picture.Height} * 0.01f;
        touched.Size = Vec2{picture.Drawn.Width, picture.Drawn.Height} * size;
        touched.Offset = (picture.Drawn.Centre() - picture.Pivot) * size;
    }
}

// --- Animals ---

static bool HasJoint(const Outline& figure, const std::string& name) {
    return std::any_of(figure.Below.begin(), figure.Below.end(), [&](const Outline& line) {
        return !AnimalDrawing::IsMove(line) && (line.FirstWord() == name || HasJoint(line, name));
    });
}

void WorldLayout::AddFigure(Line& line) {
    float stride = line.Number("stride", 0);
    std::string shadow;
    line.Take("casts", &shadow);
    try {
        animals.Set(line.Name, AnimalDrawing::Read(*line.Source, stride, shadow));
        for (const Outline& move : line.Source->Below)
            if (AnimalDrawing::IsMove(move))
                for (const Outline& track : move.Below)
                    if (const std::string joint =
                            track.FirstWord() == "shows" ? track.Rest() : track.FirstWord();
                        joint != "sound" && !HasJoint(*line.Source, joint))
                        Complain(track, Format("the figure has no joint \"{0}\"", joint));
    } catch (const Error& error) {
        Complain(*line.Source, error.what());
    }
}

void WorldLayout::AddAnimal(Line& line, SceneObject& object) {
    std::string looks = line.Kind == "mouse" || line.Kind == "hive" ? line.Kind : line.Name;
    const AnimalDrawing* drawing = animals.Find(looks);
    if (!drawing)
        return Complain(*line.Source, Format("there is no figure \"{0}\"", looks));
    AnimalFigure& figure = AnimalFigure::Build(object, *drawing);
    if (line.Kind == "mouse") {
        auto& mouse = object.Add<Mouse>();
        mouse.Id = int(line.Real(line.Name));
        mouse.Figure = figure;
        auto* all = world.WorldTransform->Get<Mice>();
        (all ? *all : world.WorldTransform->Add<Mice>()).All.push_back(mouse);
        return MakeTouchable(object);
    }
    if (line.Kind == "hive") {
        object.Add<ClickableBeeHive>().Figure = figure;
        return MakeTouchable(object);
    }
    auto& walker = object.Add<Walker>();
    walker.Speed = line.Number("speed", 1);
    if (line.Kind == "hen") {
        object.Add<Chicken>().NavMeshAgent = walker;
        return;
    }
    auto& animal = object.Add<Animal>();
    animal.NavMeshAgent = walker;
    animal.Figure = figure;
    animal.Speed = walker.Speed;
    for (const Outline& below : line.Source->Below)
        AddAnimalArea(below, animal);
}

// "likes 399 381, within 2, stays 20 40, pauses 1 4", and below it what the animal does there.
void WorldLayout::AddAnimalArea(const Outline& outline, Animal& animal) {
    Line line(outline);
    auto& area = world.WorldTransform->AddChild<AnimalArea>(animal.Object().Name + " Place");
    std::vector<float> at = ReadNumbers(Words(line.Name));
    if (line.Kind != "likes" || at.size() != 2)
        return Complain(outline, "an animal likes a place, like \"likes 399 381\"");
    area.Object().SetPosition({at[0], 0, at[1]});
    area.Object().SetRotation(Quat::Euler({0, line.Number("looks", 90), 0}));
    area.Range = line.Number("within", 0);
    if (std::vector<float> stays = line.Numbers("stays"); stays.size() == 2)
        area.MinAreaTime = stays[0], area.MaxAreaTime = stays[1];
    if (std::vector<float> pauses = line.Numbers("pauses"); pauses.size() == 2)
        area.MinIdleTime = pauses[0], area.MaxIdleTime = pauses[1];
    CheckOptions(line);
    const AnimalDrawing& drawing = *animals.Find(animal.Object().Name);
    for (const Outline& below : outline.Below) {
        std::vector<float> lasts = ReadNumbers(Words(below.Rest()));
        if (!drawing.Does(below.FirstWord()) || lasts.size() != 2)
            Complain(below, "it does something for so many seconds, like \"sits 5 9\"");
        else
            area.Triggers.push_back({below.FirstWord(), lasts[0], lasts[1]});
    }
    animal.Areas.push_back(area);
}

// --- People ---

void WorldLayout::ExpectPerson(const Outline& outline, const std::string& name) {
    if (!StoryBook::Instance().GetStoryCharacter(name))
        Complain(outline, Format("story/book.txt knows no \"{0}\"", name));
}

void WorldLayout::AddSocket(Line& line, SceneObject& object) {
    auto& socket = object.Add<WorldAnimationSocket>();
    socket.Range = line.Number("within", 0);
    socket.CooldownTime = line.Number("rests", 10);
    if (std::vector<float> seat = line.Numbers("seat"); seat.size() == 2)
        socket.Seat = {seat[0], seat[1]};
    object.SetLocalRotation(Quat::Euler({0, line.Number("looks", 180), 0}));
    for (const Outline& below : line.Source->Below) {
        WorldAnimationSocket::Served served;
        served.CharacterName = below.FirstWord();
        ExpectPerson(below, served.CharacterName);
        auto known =
            std::find_if(socket.CharactersList.begin(), socket.CharactersList.end(),
                         [&](const auto& other) { return other.CharacterName == served.CharacterName; });
        if (known == socket.CharactersList.end())
            known = socket.CharactersList.insert(known, served);
        if (below.Rest() == "plays") {
            known->Scene = {object.Name + " " + served.CharacterName, "WORLD/SPEECH/", file, below.Below};
            StoryBook::Instance().MakeScene(known->Scene, &Problems);
        } else
            ReadHabit(below, known->Animations, below.Rest());
    }
}

void WorldLayout::AddPerson(Line& line) {
    auto& people = *world.WorldTransform->GetInParents<WorldCharacterController>();
    ExpectPerson(*line.Source, line.Name);
    auto& habits = people.CharacterHabits[line.Name];
    std::vector<SpeechLine> remarks; // made whatever they do
    for (const Outline& below : line.Source->Below)
        if (below.FirstWord() == "begins" || below.FirstWord() == "does")
            ReadHabit(below, below.FirstWord() == "begins" ? habits.Start : habits.Anywhere, below.Rest());
        else if (below.FirstWord() == "says")
            remarks.push_back(ReadRemark(below));
        else
            Complain(below, "people do something, begin with it, or say something");
    for (WorldCharacterAnimations* some : {&habits.Start, &habits.Anywhere})
        for (WorldCharacterAnimationSet& set : some->Animations)
            set.SpeechLines.insert(set.SpeechLines.end(), remarks.begin(), remarks.end());
}

// "says tom ducks, after Pond": once that is repaired. "says edda roof, with Roof 2": while it looks like
// that.
SpeechLine WorldLayout::ReadRemark(const Outline& outline) {
    Line line(outline);
    SpeechLine remark = {"WORLD/SPEECH/" + TermOf(line.Name)};
    if (!Localisation::Has(remark.Term))
        Complain(outline, Format("there is no text {0}", remark.Term));
    const bool isLook = line.Take("with", &remark.About);
    if (isLook) {
        std::size_t last = remark.About.rfind(' ');
        remark.Look = last == std::string::npos ? -1 : int(ParseReal(remark.About.substr(last))) - 1;
        remark.About = remark.About.substr(0, last);
    }
    if (isLook || line.Take("after", &remark.About))
        later.push_back([this, &outline, remark, in = file] {
            const UpgradeGroup* look = remark.Look >= 0 ? World::GetUpgradeGroup(remark.About) : nullptr;
            if (look ? remark.Look < int(look->UpgradeChoices.size())
                     : remark.Look < 0 && World::GetFixGroup(remark.About))
                return;
            file = in;
            Complain(outline, Format("there is nothing like \"{0}\" to speak of", remark.About));
        });
    CheckOptions(line);
    return remark;
}

// "waters happy, lasts 6 12, holds prop/watering-can"
void WorldLayout::ReadHabit(const Outline& outline, WorldCharacterAnimations& habits,
                            const std::string& text) {
    WorldCharacterAnimationSet& set = habits.Animations.emplace_back();
    auto clips = [&](const Outline& where, const std::string& words) {
        std::vector<std::string> both = Words(words);
        WorldCharacterAnimationSet::Clips read;
        if (both.size() == 2)
            read = {Gestures::Body(both[0]), Gestures::Face(both[1])};
        if (!read.Complete())
            Complain(where, Format("\"{0}\" is no gesture with a face, like \"waves happy\"", words));
        return read;
    };
    Line line(outline);
    set.Main = clips(outline, Parts(text).front());
    std::vector<float> lasts = line.Numbers("lasts");
    if (lasts.size() == 2)
        set.MinDuration = lasts[0], set.MaxDuration = lasts[1];
    // Reaching the draw is enough, so the last habit would never have its turn with a weight of 1.
    constexpr int fine = 10;
    set.Weight = int(std::lround(line.Number("weight", 1) * fine));
    set.FaceCamera = !line.Take("anyhow");
    std::string prop;
    if (line.Take("holds", &prop)) {
        set.Props.push_back({"right hand", Figures::Prop(prop)});
        if (!set.Props.back().Prefab)
            Complain(outline, Format("there is no \"{0}\" to hold", prop));
    }
    for (const Outline& below : outline.Below) {
        std::string word = below.FirstWord();
        if (word == "first")
            set.Intro = clips(below, below.Rest());
        else if (word == "then")
            set.Outro = clips(below, below.Rest());
        else if (word == "says")
            set.SpeechLines.push_back(ReadRemark(below));
        else
            Complain(below, Format("\"{0}\" is nothing that people do", word));
    }
    CheckOptions(line);
}

}
