#include "kit/Effects.h"

#include "base/Reading.h"
#include "base/Text.h"
#include "platform/Colours.h"
#include "platform/Drawing.h"
#include "platform/Engine.h"
#include "platform/Files.h"

#include <map>

namespace ORVO {

namespace {

struct Effect {
    ParticleSettings Settings;
    std::vector<std::string> Pictures, With;
};

struct EffectList {
    std::map<std::string, Effect, std::less<>> Known;
    std::vector<std::string> Problems;

    explicit EffectList(std::string_view text) {
        ReadEach(Outline::Read(text).Below, File, Problems, [&](const Outline& header) {
            std::vector<std::string> words = Words(header.Text);
            bool like = words.size() == 4 && words[2] == "like";
            if (words[0] != "effect" || (words.size() != 2 && !like))
                throw Error("an effect begins with \"effect NAME\" or \"effect NAME like OTHER\"");
            Effect effect;
            if (like)
                effect.Settings = Get(words[3]).Settings;
            ReadEach(header.Below, File, Problems,
                     [&](const Outline& line) { ReadSetting(effect, line.FirstWord(), line.Rest()); });
            if (effect.Pictures.empty() && like)
                effect.Pictures = Get(words[3]).Pictures;
            if (effect.Pictures.empty())
                throw Error("has no pictures");
            if (!Known.emplace(words[1], effect).second)
                throw Error(Format("there are two effects \"{0}\"", words[1]));
        });
    }

private:
    static constexpr const char* File = "effects/particles.txt";

    const Effect& Get(const std::string& name) const {
        auto found = Known.find(name);
        if (found == Known.end())
            throw Error(Format("there is no effect \"{0}\" above", name));
        return found->second;
    }

    void ReadSetting(Effect& effect, const std::string& word, const std::string& text) const {
        ParticleSettings& set = effect.Settings;
        auto one = [&] { return ToNumbers(text, 1)[0]; };
        auto range = [&](float& least, float& most) {
            std::vector<float> numbers = ToNumbers(text, 1, 2);
            least = numbers.front(), most = numbers.back();
        };
        if (word == "pictures") {
            effect.Pictures = Words(text);
            for (const std::string& picture : effect.Pictures)
                if (!Sprites::Find(picture))
                    throw Error(Format("there is no picture \"{0}\"", picture));
        } else if (word == "colours") {
            set.Colors.clear();
            for (const std::string& colour : Words(text))
                set.Colors.push_back(ToColour(colour));
        } else if (word == "with") {
            effect.With = Words(text);
            for (const std::string& other : effect.With)
                Get(other);
        } else if (word == "burst")
            set.Burst = ParseInt(text);
        else if (word == "streams")
            set.Rate = one(), set.Loops = set.PlayOnEnable = true;
        else if (word == "lasts")
            set.Duration = one();
        else if (word == "lives")
            range(set.LifeLeast, set.LifeMost);
        else if (word == "speed")
            range(set.SpeedLeast, set.SpeedMost);
        else if (word == "slows")
            set.Drag = one();
        else if (word == "falls")
            set.Gravity = one();
        else if (word == "direction") {
            std::vector<float> numbers = ToNumbers(text, 2);
            set.Direction = numbers[0], set.Spread = numbers[1];
        } else if (word == "within")
            set.Radius = one();
        else if (word == "size")
            range(set.SizeLeast, set.SizeMost);
        else if (word == "grows")
            set.SizeOverLife = Curve::Through(ToPoints(text));
        else if (word == "fades")
            set.AlphaOverLife = Curve::Through(ToPoints(text));
        else if (word == "turns")
            range(set.TurnLeast, set.TurnMost);
        else
            throw Error(Format("\"{0}\" means nothing for an effect", word));
    }
};

const EffectList& All() {
    static const EffectList effects = [] {
        EffectList read(Assets::TryRead("effects/particles.txt"));
        for (const std::string& problem : read.Problems)
            Log::Error(problem);
        return read;
    }();
    return effects;
}

}

bool Effects::Has(std::string_view name) { return All().Known.count(name) > 0; }

ParticleSystem& Effects::Add(SceneObject& parent, std::string_view name) {
    auto& particles = parent.AddChild<ParticleSystem>(std::string(name));
    auto found = All().Known.find(name);
    if (found == All().Known.end()) {
        Log::Error(Format("There is no effect \"{0}\"", name));
        return particles;
    }
    const Effect& effect = found->second;
    particles.Settings = effect.Settings;
    for (const std::string& picture : effect.Pictures)
        particles.Settings.Pictures.push_back(Sprites::Get(picture));
    for (const std::string& other : effect.With)
        Add(particles.Object(), other);
    return particles;
}

std::vector<std::string> Effects::Problems(std::string_view text) { return EffectList(text).Problems; }

}
