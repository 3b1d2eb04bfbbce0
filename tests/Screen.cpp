#include "tests/Screen.h"

#include "base/Text.h"
#include "kit/audio/AudioAsset.h"
#include "kit/currency/Floaters.h"
#include "kit/dialogs/Dialog.h"
#include "platform/Controls.h"
#include "platform/Engine.h"
#include "platform/Files.h"
#include "platform/Label.h"
#include "platform/Scenes.h"
#include "platform/Stages.h"
#include "platform/sound/SoundMixer.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <map>
#include <regex>
#include <set>

using namespace ORVO;

namespace {

constexpr int ScreenColumns = 32, ScreenRows = 18;
constexpr float Unseen = 0.1f;    // nobody sees what is fainter,
constexpr float Nothing = 0.002f; // or smaller, in parts of the screen

// A dialog, a bar, or the scene behind them.
struct Part {
    std::map<int, std::vector<std::pair<int, std::string>>> Rows; // each thing with its column
    std::set<std::string> Pictures;                               // of the scene

    bool IsEmpty() const { return Rows.empty() && Pictures.empty(); }
    // What isn't as it was.
    std::string Changes(const Part& before) const {
        std::string text;
        for (int row = 0; row <= ScreenRows; ++row) {
            auto now = Rows.find(row), then = before.Rows.find(row);
            if (now == Rows.end() ? then == before.Rows.end()
                                  : then != before.Rows.end() && now->second == then->second)
                continue;
            std::vector<std::string> things;
            if (now != Rows.end())
                for (const auto& [column, thing] : now->second)
                    things.push_back(Format("{0} {1}", column, thing));
            text += Format(row < 10 ? " {0}: {1}\n" : "{0}: {1}\n", row,
                           things.empty() ? "-" : Join(things, "  "));
        }
        return text + Missing(" +:", Pictures, before.Pictures) + Missing(" -:", before.Pictures, Pictures);
    }

private:
    static std::string Missing(std::string line, const std::set<std::string>& from,
                               const std::set<std::string>& in) {
        const std::size_t empty = line.size();
        for (const std::string& picture : from)
            if (!in.contains(picture))
                line += " " + picture;
        return line.size() == empty ? "" : line + "\n";
    }
};

// Goes through everything that is there, as the picture is drawn.
class Look {
public:
    Look() {
        for (const SceneObject* root : Scenes::Roots())
            Visit(*root, {});
        ExpectApart();
        std::erase_if(Parts, [](const auto& part) { return part.second.IsEmpty(); });
        for (auto& [name, part] : Parts)
            for (auto& [row, things] : part.Rows)
                std::stable_sort(things.begin(), things.end(),
                                 [](const auto& a, const auto& b) { return a.first < b.first; });
    }
    std::map<std::string, Part> Parts; // by their names

private:
    struct Pressed {
        const SceneObject* Object;
        const Part* In;
        Box Place; // in parts of the screen
    };
    std::vector<Pressed> buttons;

    // Whoever walks past it sees another part of it each time, so only the interface before it is told.
    const bool IsHouse = !Camera::Main()->Orthographic;

    struct Around {
        float Alpha = 1;
        bool OnCanvas = false;
        ::Part* Part = nullptr;
        std::vector<const SceneObject*> Masks;
        std::vector<std::string>* Control = nullptr; // what belongs to one stands together
    };

    static Vec2 OnScreen(const SceneObject& object) {
        Vec3 middle = object.Position();
        if (object.Rect()) {
            auto corners = object.Rect()->WorldCorners();
            middle = (corners[0] + corners[2]) * 0.5f;
        }
        return Camera::Main()->WorldToViewport(middle);
    }
    static bool HasShrunk(const SceneObject& object) {
        if (!object.Rect())
            return false;
        auto corners = object.Rect()->WorldCorners();
        Vec2 least = Camera::Main()->WorldToViewport(corners[0]),
             most = Camera::Main()->WorldToViewport(corners[2]);
        return std::abs(most.X - least.X) < Nothing && std::abs(most.Y - least.Y) < Nothing; // mirrored, too
    }
    static bool IsInSight(Vec2 place, const Around& around) {
        return Box{0, 0, 1, 1}.Contains(place) &&
               std::all_of(around.Masks.begin(), around.Masks.end(), [&](const SceneObject* mask) {
                   return mask->Rect()->Contains(place * Stages::WindowSize());
               });
    }

    static std::string WithoutLimbs(const std::string& picture) {
        return picture.starts_with("people/") ? picture.substr(0, picture.find('/', 7)) : picture;
    }
    static std::string Tell(const Drawable& drawable) {
        if (auto* label = dynamic_cast<const Label*>(&drawable)) {
            static const std::regex seconds("[0-9]+s\\b"); // of clocks, which never stand still
            std::string text = std::regex_replace(Replace(label->Text(), "\n", " "), seconds, "…s");
            return text.empty() ? "" : "'" + text + "'";
        }
        auto* sprite = dynamic_cast<const SpriteRenderer*>(&drawable);
        if (sprite && sprite->Picture)
            return WithoutLimbs(sprite->Picture->Name);
        auto* image = dynamic_cast<const Image*>(&drawable);
        static const std::set<std::string> decoration = {"ui/glow", "ui/rays", "ui/slot", "ui/bubble-tail"};
        if (!image || !image->Picture || decoration.contains(image->Picture->Name) ||
            image->Shape == Image::Mode::Sliced || image->Shape == Image::Mode::Tiled ||
            image->Shape == Image::Mode::Beams)
            return "";
        bool isPart = image->Shape != Image::Mode::Plain && image->Fill < 1;
        return image->Picture->Name + (isPart ? Format(" {0}%", int(std::lround(image->Fill * 100))) : "");
    }

    void Add(const std::string& thing, const SceneObject& object, const Around& around) {
        Vec2 place = OnScreen(object);
        if (thing.empty() || !IsInSight(place, around) || HasShrunk(object))
            return;
        if (around.Control)
            around.Control->push_back(thing);
        else // what stands on a border stays on its side
            around.Part->Rows[int((1 - place.Y) * ScreenRows + 0.01f)].emplace_back(
                int(place.X * ScreenColumns + 0.01f), thing);
    }

    // What goes on by itself, as it happens: coins that fly, and what people say to each other.
    static bool IsByChance(const SceneObject& object) {
        return object.Get<FloaterManager>() || object.Name == "Balloons";
    }
    // Two buttons of a dialog, one half over the other, are pressed by mistake.
    void ExpectApart() const {
        for (std::size_t i = 0; i < buttons.size(); ++i)
            for (std::size_t j = i + 1; j < buttons.size(); ++j) {
                const Pressed &one = buttons[i], &other = buttons[j];
                if (one.In != other.In || one.Object->IsBelow(*other.Object) ||
                    other.Object->IsBelow(*one.Object))
                    continue;
                float width = std::min(one.Place.X + one.Place.Width, other.Place.X + other.Place.Width) -
                              std::max(one.Place.X, other.Place.X);
                float height = std::min(one.Place.Y + one.Place.Height, other.Place.Y + other.Place.Height) -
                               std::max(one.Place.Y, other.Place.Y);
                float smaller =
                    std::min(one.Place.Width * one.Place.Height, other.Place.Width * other.Place.Height);
                EXPECT_FALSE(width > 0 && height > 0 && width * height > smaller / 4)
                    << other.Object->Name << " lies over " << one.Object->Name;
            }
    }

    void Visit(const SceneObject& object, Around around) {
        auto* group = object.Get<CanvasGroup>();
        around.Alpha *= group && group->Enabled() ? group->Alpha : 1;
        if (!object.IsActive() || around.Alpha < Unseen || IsByChance(object))
            return;
        auto* canvas = object.Get<Canvas>();
        if (canvas && canvas->InScene && IsHouse)
            return;
        around.OnCanvas |= canvas != nullptr;
        if (!around.Part || canvas || object.Get<Dialog>() || object.Parent()->Get<Canvas>())
            around.Part = &Parts[object.Name];

        const Around outside = around;
        std::vector<std::string> inside;
        auto* button = object.Get<Button>();
        auto* toggle = object.Get<Toggle>();
        if (button || toggle)
            around.Control = &inside;
        for (const auto& component : object.Components()) {
            auto* drawable = dynamic_cast<const Drawable*>(component.get());
            if (!drawable || !drawable->Enabled() || drawable->Tint.A * around.Alpha < Unseen)
                continue;
            std::string thing = Tell(*drawable);
            if (around.OnCanvas && !dynamic_cast<const SpriteRenderer*>(drawable))
                Add(thing, object, around);
            else if (!thing.empty() && (around.OnCanvas || !IsHouse) && IsInSight(OnScreen(object), around))
                around.Part->Pictures.insert(thing);
        }
        auto* mask = object.Get<RectMask>();
        if (mask && mask->Enabled())
            around.Masks.push_back(&object);
        for (const SceneObject* child : object.Children())
            Visit(*child, around);
        if (inside.empty())
            return;
        bool works = button ? button->CanBeClicked() : toggle->Interactable;
        if (works && object.Rect() && object.GetInParents<Dialog>() && IsInSight(OnScreen(object), outside)) {
            auto corners = object.Rect()->WorldCorners();
            Vec2 least = Camera::Main()->WorldToViewport(corners[0]),
                 most = Camera::Main()->WorldToViewport(corners[2]);
            buttons.push_back({&object, around.Part, {least.X, least.Y, most.X - least.X, most.Y - least.Y}});
        }
        Add((works ? "[" : "(") + Join(inside, " ") + (works ? "]" : ")"), object, outside);
    }
};

// The kept text of the test that runs.
class Kept : public testing::EmptyTestEventListener, public Tracked {
public:
    Kept() {
        SoundMixer::Get().Heard.Add(*this, [this](const AudioSource& source, const AudioClip& clip) {
            if (sounds.empty())
                for (const std::string& line : Split(Assets::TryRead("sounds/effects.txt"), '\n'))
                    if (AudioAsset* sound = AudioAsset::Get(line.substr(0, line.find(' '))))
                        sounds.push_back(sound);
            static const std::regex variant("-[0-9]+$");
            std::string sound = std::regex_replace(clip.Name, variant, "");
            bool isOfTheHouse = source.HeardWithin > 0 || sound.starts_with("ambience/"); // by chance
            if (!isOfTheHouse && std::ranges::find(heard, sound) == heard.end())
                heard.push_back(sound);
        });
    }
    void OnTestStart(const testing::TestInfo&) override {
        isOpen = false;
        heard.clear();
        since = 0;
        ForgetSounds();
    }
    void ForgetSounds() {
        for (AudioAsset* sound : sounds) {
            sound->LastPlayTime = -1;
            sound->ResetList();
        }
    }

    void Compare(const std::string& moment) {
        if (!isOpen)
            Open(*testing::UnitTest::GetInstance()->current_test_info());
        std::string now = Describe(moment);
        if (isNew) {
            std::ofstream(file, std::ios::app) << now;
            return;
        }
        std::string before = next < moments.size() ? moments[next++] : "";
        if (now != before)
            ADD_FAILURE() << "At \"" << moment << "\" the screen shows something else (+) than " << file
                          << " says (-):\n"
                          << testing::internal::edit_distance::CreateUnifiedDiff(Split(before, '\n'),
                                                                                 Split(now, '\n'), 1)
                          << "If it shall be so: SCREENS=new "
                          << std::filesystem::relative("/proc/self/exe").string()
                          << " --gtest_filter=" << name;
    }

private:
    void Open(const testing::TestInfo& test) {
        isOpen = true;
        name = Format("{0}.{1}", test.test_suite_name(), test.name());
        shown.clear();
        moments.clear();
        next = 0;
        std::string source = test.file();
        std::filesystem::path folder =
            std::filesystem::path(source.substr(source.rfind("tests/"))).parent_path() / "screens";
        file = folder / (name + ".txt");
        if (isNew) {
            std::filesystem::create_directories(folder);
            std::filesystem::remove(file);
        }
        std::ifstream lines(file);
        for (std::string line; std::getline(lines, line); moments.back() += line + "\n")
            if (line.starts_with("== ") || moments.empty())
                moments.emplace_back();
    }

    // Only what has changed since the last moment.
    std::string Describe(const std::string& moment) {
        const double time = Time::Game(), passed = time - (time < since ? 0 : since); // started anew
        std::string text = "== " + moment + Format(", {0} s\n", std::lround(passed)), gone;
        since = time;
        if (!heard.empty())
            text += "heard: " + Join(heard, " ") + "\n";
        heard.clear();
        std::map<std::string, Part> now = Look().Parts;
        for (const auto& [name, part] : now)
            if (std::string changes = part.Changes(shown[name]); !changes.empty())
                text += name + "\n" + changes;
        for (const auto& [name, part] : shown)
            if (!part.IsEmpty() && !now.contains(name))
                gone += " " + name;
        shown = std::move(now);
        return text + (gone.empty() ? "" : "gone:" + gone + "\n");
    }

    const bool isNew = std::getenv("SCREENS");
    bool isOpen = false;
    std::string name, file;
    std::vector<std::string> heard; // since the last moment
    std::vector<AudioAsset*> sounds;
    double since = 0; // the last moment
    std::vector<std::string> moments;
    std::size_t next = 0;
    std::map<std::string, Part> shown;
};

Kept& TheKept() {
    static Kept& kept = []() -> Kept& {
        auto* created = new Kept; // gtest deletes it
        testing::UnitTest::GetInstance()->listeners().Append(created);
        return *created;
    }();
    return kept;
}
const bool Listens = &TheKept(); // from the first test on

void CheckRoom() {
    for (const Label* label : Scenes::All<Label>(true)) {
        Vec2 text = label->TextSize();
        const UiRect* room = label->Object().Rect();
        if (!room || label->Text().empty() || label->Object().GetInParents<TextField>())
            continue;
        EXPECT_TRUE(text.X <= room->Size().X + 1 && text.Y <= room->Size().Y + 1) << label->Text();
    }
}

}

void ORVO::ForgetSounds() { TheKept().ForgetSounds(); }

void ORVO::ShowScreen(const std::string& moment) {
    SCOPED_TRACE(moment);
    CheckRoom();
    if (!Engine::Options().Pictures) // whoever looks at these chooses size and language
        TheKept().Compare(moment);
    Engine::Shoot(moment);
    Engine::Frame();
}
