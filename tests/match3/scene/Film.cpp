#include "tests/match3/scene/Film.h"

#include "base/Text.h"
#include "kit/Layers.h"
#include "kit/audio/AudioAsset.h"
#include "match3/scene/play/Match3Game.h"
#include "match3/scene/play/Turn.h"
#include "platform/Controls.h"
#include "platform/Drawing.h"
#include "platform/Engine.h"
#include "platform/EngineRandom.h"
#include "platform/Interface.h"
#include "platform/Label.h"
#include "platform/Scenes.h"
#include "tests/KeptText.h"
#include "tests/Screen.h"
#include "tests/seen/Look.h"

#include <algorithm>
#include <cmath>

namespace ORVO::Match3 {

namespace {

std::string Place(Vec3 place) { return Tenth(place.X) + "," + Tenth(place.Y); }

std::string Describe(const Thing& thing) {
    std::string text = thing.Name + thing.Filled;
    if (text.empty() || text == "plain")
        return "";
    const std::string size = thing.Size();
    // Of these little is told, or they would move in each line.
    if (text.starts_with("people/")) // they stand on canvases only
        return text.find("/mouth-") == text.npos ? "" : text + size;
    if (text == "effect/fuse" || text == "ui/rays" || text == "item/DM")
        return text;
    if (auto* line = dynamic_cast<const LineRenderer*>(thing.Draws))
        text += Format(" x{0} {1}-{2}", Tenth(line->Width), Place(line->From), Place(line->To));
    if (size.ends_with("/0") || size.starts_with(" x0/") || size == " x0")
        return "";
    text += size;
    if (!thing.Draws)
        return text;
    if (auto* picture = dynamic_cast<const SpriteRenderer*>(thing.Draws);
        picture && picture->Shape != SpriteRenderer::Mode::Simple && picture->Size != Vec2{1, 1})
        text += Format(" {0} {1}x{2}", picture->Shape == SpriteRenderer::Mode::Sliced ? "sliced" : "tiled",
                       Tenth(picture->Size.X), Tenth(picture->Size.Y));
    const Vec3 right = thing.Object->Right();
    if (const long turn = std::lround(std::atan2(right.Y, right.X) * 18 / Pi + 0.01f))
        text += " r" + ToText(int(turn) * 10);
    const auto* words = dynamic_cast<const Label*>(thing.Draws);
    if (!words || !thing.Canvas) // on a canvas they have the colours of their look
        text += TintOf(thing.Draws->Tint);
    if (words && !thing.Canvas)
        text += Format(" in {0}", int(words->Size));
    text += FaintnessOf(thing.Alpha);
    if (std::string flash = Tenth(thing.Draws->MaterialValue("_FlashAmount")); flash != "0")
        text += " flash" + flash;
    if (!thing.Canvas && thing.Draws->Order)
        text += " @" + ToText(thing.Draws->Order);
    if (thing.Draws->Layer && *thing.Draws->Layer != Layers::Match3)
        text += " ^" + ToText(int(*thing.Draws->Layer));
    return text;
}

std::string Describe(const ParticleSystem& effect) {
    const std::vector<Color>& colors = effect.Settings.Colors;
    const std::string color = colors.empty() ? "" : TintOf(colors.front()),
                      size = Tenth(effect.Object().LocalScale().X);
    const Vec3 right = effect.Object().Right();
    const long turn = std::lround(std::atan2(right.Y, right.X) * 180 / Pi);
    return effect.Object().Name + color + (size == "1" ? "" : " x" + size) +
           (turn ? " r" + ToText(int(turn)) : "") +
           (effect.Layer == Layers::Match3Effects
                ? ""
                : " ^" + ToText(int(effect.Layer.value_or(Layer::Default))));
}

std::string Describe(const TrailRenderer& trail) {
    return Format("trail {0}{1}-{2}{3} x{4} ^{5}", HexOf(trail.Tint), FaintnessOf(trail.Tint.A),
                  HexOf(trail.EndTint), FaintnessOf(trail.EndTint.A), Tenth(trail.Width),
                  trail.Layer ? int(*trail.Layer) : 0);
}

// What the player can do, and how much goes on.
std::string Describe(const Match3Game& game) {
    int locked = 0;
    for (const TileInternal& tile : game.Board().Grid)
        locked += tile.IsLocked();
    return Format("({0}{1}{2})",
                  !game.CanHaveInput()      ? "the player waits"
                  : !game.Turn->IsPlayers() ? "the player can go on"
                                            : "the player's turn",
                  game.IsAtWork() ? "" : ", all rests", locked ? Format(", {0} locked", locked) : "");
}

}

Film::Film(double step, Tells tells) : step(step), tells(tells) { ForgetSounds(); }

bool Film::StandsOnAButton(const Thing& thing) const {
    const Button* button = thing.Object->GetInParents<Button>();
    if (!button)
        return false;
    const Vec3 place = button->Object().LocalPosition();
    return buttons.try_emplace(&button->Object(), place).first->second == place;
}

Film::Pictures Film::Look(const Box* cells) const {
    Pictures pictures;
    for (const Thing& thing : LookAround()) {
        const Vec3 place = thing.Object->Position();
        const bool isTold = cells           ? !thing.Canvas && cells->Contains(place.XY())
                            : !thing.Canvas ? tells == Tells::All
                                            : thing.Draws || tells == Tells::Interface;
        if (std::string look = isTold ? Describe(thing) : ""; !look.empty())
            pictures.emplace(look, StandsOnAButton(thing) ? "" : Place(place));
    }
    if (const Match3Game* game = Match3Game::Instance.Get(); game && game->Level && !cells)
        pictures.emplace(Describe(*game), "");
    return pictures;
}

void Film::Listen() {
    if (const Match3Game* game = Match3Game::Instance.Get(); game && game->Level && !game->CanHaveInput())
        waited += Time::Frame();
    for (const std::string& holder : BusyCounter::AllHolders())
        held[holder] += Time::Frame();
    for (const Ears::Sound& sound : ears.Listen()) {
        const AudioAsset* asset = AudioAsset::Get(sound.Name);
        const bool climbs = asset && asset->PlayMode == AudioAssetPlayMode::ListCapped;
        events.push_back(climbs ? sound.Clip->Name : sound.Name);
    }
    auto isTold = [&](const Component& thing) {
        return tells == Tells::All || thing.Object().GetInParents<Canvas>();
    };
    if (const Camera* camera = Camera::Main(); camera && tells == Tells::All)
        for (const auto& [name, drop] : camera->ScreenEffect.Vectors)
            if (name.starts_with("_Drop") && name.size() == 6) {
                float& last = ripples.try_emplace(name, 1.0f).first->second;
                if (drop[2] < last && drop[2] < 0.05f) // it has just begun
                    events.push_back(Format("ripple-{0} {1}", name.substr(5), Tenth(drop[3])));
                last = drop[2];
            }
    for (const TrailRenderer* trail : Scenes::All<TrailRenderer>())
        if (std::string look = Describe(*trail);
            isTold(*trail) && trail->Object().IsActiveInScene() && trails.insert(look).second)
            events.push_back(look);
    for (const SceneObject* root : Scenes::Roots())
        for (const ParticleSystem* effect : root->GetAllInChildren<ParticleSystem>(true)) {
            const SceneObject* above = effect->Object().Parent();
            if (!isTold(*effect) || (above && above->Get<ParticleSystem>()))
                continue; // or it is a part of another
            // Those of the board are sent from one place to the next.
            std::optional<Vec3>& last = played[effect];
            std::optional<Vec3> now;
            if (effect->Alive())
                now = effect->Object().Position();
            if (now && (!last || Distance(*now, *last) > 0.4f))
                events.push_back(Format("{0} {1}", Describe(*effect), Place(*now)));
            last = now;
        }
}

std::string Film::List(const Pictures& pictures, const char* before) {
    std::string list;
    const std::string* last = nullptr;
    bool hasPlace = false;
    for (const auto& [look, place] : pictures) {
        if (!last || *last != look) {
            list += "  " + (before + look);
            hasPlace = false;
        }
        if (!place.empty())
            list += (std::exchange(hasPlace, true) ? " " : ": ") + place;
        last = &look;
    }
    return list;
}

void Film::Tell(const Pictures& now) {
    Pictures changed, lost, gone;
    std::set_difference(now.begin(), now.end(), seen.begin(), seen.end(),
                        std::inserter(changed, changed.end()));
    std::set_difference(seen.begin(), seen.end(), now.begin(), now.end(), std::inserter(lost, lost.end()));
    // What has only changed has a new look.
    auto nameOf = [](const std::string& look) {
        return look.starts_with("'") ? look.substr(0, look.rfind("'") + 1) : look.substr(0, look.find(' '));
    };
    std::map<std::string, int> replaced;
    for (const auto& [look, place] : changed)
        ++replaced[nameOf(look)];
    for (const auto& [look, place] : lost)
        if (!look.starts_with("(") && --replaced[nameOf(look)] < 0)
            gone.emplace(nameOf(look), place);
    const double time = Time::Game() - begun;
    if (std::string looks = List(changed) + List(gone, "-"); !looks.empty() || !events.empty())
        text += (step < 0.1 ? ToText(std::round(time * 100) / 100) : Tenth(float(time))) +
                (events.empty() ? "" : "  " + Join(events, "  ")) + (looks.empty() ? "" : "  |" + looks) +
                "\n";
    events.clear();
    seen = now;
}

void Film::End() {
    if (waited > 0)
        text += Format("the player waited for {0} s\n", Tenth(float(std::exchange(waited, 0))));
    std::string holders;
    for (const auto& [holder, seconds] : std::exchange(held, {}))
        holders += Format("  {0} {1}", holder, Tenth(float(seconds)));
    if (!holders.empty())
        text += "busy" + holders + "\n";
}

void Film::Cut(const std::string& title, Box cells) {
    End();
    text += "== " + title + "\n";
    if (cells.Width > 0) {
        text += "0  |" + List(Look(&cells)) + "\n";
    }
    EngineRandom::Seed(1);
    trails.clear();
    buttons.clear();
    Listen();
    events.clear();
    waited = 0;
    held.clear();
    seen = Look();
    std::erase_if(seen, [](const auto& thing) { return thing.first.starts_with("hole"); }); // of a lesson
    begun = Time::Game();
}

void Film::Roll(double seconds) {
    for (double end = Time::Game() + seconds, next = Time::Game() + step; Time::Game() < end - 0.001;) {
        Engine::Frame();
        Listen();
        if (Time::Game() < next - 0.001)
            continue;
        next += step;
        Tell(Look());
    }
}

void Film::Note(const std::string& line) { text += line + "\n"; }

Film::~Film() {
    End();
    if (!text.empty())
        CompareWithKept("films", text);
}

}
