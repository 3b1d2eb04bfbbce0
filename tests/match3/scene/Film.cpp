#include "tests/match3/scene/Film.h"

#include "base/Text.h"
#include "kit/Layers.h"
#include "kit/audio/AudioManager.h"
#include "match3/scene/play/Match3Game.h"
#include "match3/scene/play/Turn.h"
#include "platform/Drawing.h"
#include "platform/Engine.h"
#include "platform/EngineRandom.h"
#include "platform/Files.h"
#include "platform/Interface.h"
#include "platform/Label.h"
#include "platform/Scenes.h"
#include "tests/KeptText.h"
#include "tests/Screen.h"

#include <algorithm>
#include <cmath>
#include <regex>

namespace ORVO::Match3 {

namespace {

// To a tenth. What lies between two of them must not depend on the last bit.
std::string Tenth(float value) {
    long tenths = std::lround(value * 10 + 0.02f);
    std::string text = (tenths < 0 ? "-" : "") + ToText(int(std::abs(tenths) / 10));
    return tenths % 10 ? text + "." + ToText(int(std::abs(tenths) % 10)) : text;
}
std::string Place(Vec3 place) { return Tenth(place.X) + "," + Tenth(place.Y); }

std::string HexOf(Color color) {
    char text[8];
    auto part = [](float value) { return unsigned(std::lround(std::clamp(value, 0.0f, 1.0f) * 15)); };
    std::snprintf(text, sizeof text, "#%x%x%x", part(color.R), part(color.G), part(color.B));
    return text;
}

std::string PictureOf(const Drawable& drawable) {
    if (auto* label = dynamic_cast<const Label*>(&drawable)) {
        static const std::regex seconds("[0-9]+s\\b"); // of clocks, which never stand still
        std::string text = std::regex_replace(Replace(label->Text(), "\n", " "), seconds, "…s");
        return text.empty() ? "" : "'" + text + "'";
    }
    if (auto* sprite = dynamic_cast<const SpriteRenderer*>(&drawable))
        return sprite->Picture ? sprite->Picture->Name : "";
    if (auto* image = dynamic_cast<const Image*>(&drawable))
        return image->Picture
                   ? image->Picture->Name + (image->Shape != Image::Mode::Plain && image->Fill < 1
                                                 ? Format(" {0}%", int(std::lround(image->Fill * 100)))
                                                 : "")
                   : "";
    if (auto* line = dynamic_cast<const LineRenderer*>(&drawable))
        return Format("line {0}-{1}", Place(line->From), Place(line->To));
    return "";
}

std::string Describe(const Drawable& drawable, float alpha, const SceneObject* canvas) {
    std::string text = PictureOf(drawable);
    if (text.empty())
        return "";
    // Of these little is told, or they would move in each line.
    if (text.starts_with("people/")) // they stand on canvases only
        return text.find("/mouth-") == text.npos
                   ? ""
                   : text + " x" + Tenth(drawable.Object().WorldScale().Y / (canvas->WorldScale().Y * 100));
    if (text == "effect/fuse" || text == "ui/rays" || text == "item/DM")
        return text;
    const SceneObject& object = drawable.Object();
    Vec3 scale = object.WorldScale();
    if (canvas)
        scale = scale * (1 / canvas->WorldScale().X);
    std::string wide = Tenth(scale.X), high = Tenth(scale.Y);
    if (wide == "0" || high == "0")
        return "";
    if (wide != "1" || high != "1")
        text += " x" + wide + (wide == high ? "" : "/" + high);
    Vec3 right = object.Right();
    if (long turn = std::lround(std::atan2(right.Y, right.X) * 18 / Pi + 0.01f))
        text += " r" + ToText(int(turn) * 10);
    if (std::string shown = Tenth(alpha); shown != "1")
        text += " a" + shown;
    if (std::string color = HexOf(drawable.Tint); color != "#fff" && !dynamic_cast<const Label*>(&drawable))
        text += " " + color;
    if (std::string flash = Tenth(drawable.MaterialValue("_FlashAmount")); flash != "0")
        text += " flash" + flash;
    if (!canvas && drawable.Order)
        text += " @" + ToText(drawable.Order);
    if (!canvas && drawable.Layer && *drawable.Layer != Layers::Match3)
        text += " ^" + ToText(int(*drawable.Layer));
    return text;
}

std::string Describe(const ParticleSystem& effect) {
    const std::vector<Color>& colors = effect.Settings.Colors;
    const std::string color = colors.empty() ? "#fff" : HexOf(colors.front()),
                      size = Tenth(effect.Object().LocalScale().X);
    const Vec3 right = effect.Object().Right();
    const long turn = std::lround(std::atan2(right.Y, right.X) * 180 / Pi);
    return effect.Object().Name + (color == "#fff" ? "" : " " + color) + (size == "1" ? "" : " x" + size) +
           (turn ? " r" + ToText(int(turn)) : "");
}

std::string Describe(const TrailRenderer& trail) {
    return Format("trail {0} ^{1}", HexOf(trail.Tint), trail.Layer ? int(*trail.Layer) : 0);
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

Film::Pictures Film::Look(const Box* cells) const {
    Pictures pictures;
    bool isDark = false; // else nobody sees the holes
    auto visit = [&](auto& self, const SceneObject& object, float alpha, const SceneObject* canvas) -> void {
        auto* group = object.Get<CanvasGroup>();
        alpha *= group && group->Enabled() ? group->Alpha : 1;
        if (!object.IsActive() || alpha < 0.05f)
            return;
        if (!canvas && object.Get<Canvas>())
            canvas = &object;
        const bool isTold =
            cells ? !canvas && cells->Contains(object.Position().XY()) : canvas || tells == Tells::All;
        for (const auto& component : object.Components()) {
            if (!isTold || !component->Enabled())
                continue;
            if (tells == Tells::Interface && dynamic_cast<const SpriteMask*>(component.get()))
                pictures.emplace(Format("hole x{0}/{1}", Tenth(object.LocalScale().X / 100),
                                        Tenth(object.LocalScale().Y / 100)),
                                 Place(object.Position()));
            auto* drawable = dynamic_cast<const Drawable*>(component.get());
            auto* image = dynamic_cast<const Image*>(component.get());
            isDark |= image && image->HasHoles && image->Tint.A * alpha > 0.05f;
            if (!drawable || drawable->Tint.A * alpha < 0.05f)
                continue;
            if (std::string thing = Describe(*drawable, drawable->Tint.A * alpha, canvas); !thing.empty())
                pictures.emplace(thing, Place(object.Position()));
        }
        for (const SceneObject* child : object.Children())
            self(self, *child, alpha, canvas);
    };
    for (const SceneObject* root : Scenes::Roots())
        visit(visit, *root, 1, nullptr);
    if (!isDark)
        std::erase_if(pictures, [](const auto& thing) { return thing.first.starts_with("hole"); });
    if (const Match3Game* game = Match3Game::Instance.Get(); game && game->Level && !cells)
        pictures.emplace(Describe(*game), "");
    return pictures;
}

void Film::Listen() {
    if (AudioManager::Instance)
        for (const AudioPlayer* player : AudioManager::Instance->Object().GetAllInChildren<AudioPlayer>())
            if (player->Playing())
                if (double& last = heard.try_emplace(player, -1).first->second; last != player->StartTime()) {
                    last = player->StartTime();
                    const AudioAsset& asset = *player->PlayingAudioAsset();
                    bool climbs = asset.PlayMode == AudioAssetPlayMode::ListCapped && player->Source().Clip;
                    events.push_back(climbs ? player->Source().Clip->Name : asset.Name);
                }
    if (tells != Tells::All)
        return;
    if (const Camera* camera = Camera::Main())
        for (const auto& [name, drop] : camera->ScreenEffect.Vectors)
            if (name.starts_with("_Drop") && name.size() == 6) {
                float& last = ripples.try_emplace(name, drop[2]).first->second;
                if (drop[2] < last && drop[2] < 0.05f) // it has just begun
                    events.push_back(Format("ripple-{0} {1}", name.substr(5), Tenth(drop[3])));
                last = drop[2];
            }
    for (const TrailRenderer* trail : Scenes::All<TrailRenderer>())
        if (std::string look = Describe(*trail);
            trail->Object().IsActiveInScene() && trails.insert(look).second)
            events.push_back(look);
    for (const SceneObject* root : Scenes::Roots())
        for (const ParticleSystem* effect : root->GetAllInChildren<ParticleSystem>(true)) {
            if (effect->Object().Parent() && effect->Object().Parent()->Get<ParticleSystem>())
                continue; // a part of another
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
    for (const auto& [look, place] : pictures) {
        if (!last || *last != look)
            list += "  " + (before + look) + (place.empty() ? "" : ":");
        list += place.empty() ? "" : " " + place;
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
        if (!place.empty() && --replaced[nameOf(look)] < 0)
            gone.emplace(nameOf(look), place);
    const double time = Time::Game() - begun;
    if (std::string looks = List(changed) + List(gone, "-"); !looks.empty() || !events.empty())
        text += (step < 0.1 ? ToText(std::round(time * 100) / 100) : Tenth(float(time))) +
                (events.empty() ? "" : "  " + Join(events, "  ")) + (looks.empty() ? "" : "  |" + looks) +
                "\n";
    events.clear();
    seen = now;
}

void Film::Cut(const std::string& title, Box cells) {
    text += "== " + title + "\n";
    if (cells.Width > 0) {
        text += "0  |" + List(Look(&cells)) + "\n";
    }
    EngineRandom::Seed(1);
    trails.clear();
    Listen();
    events.clear();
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
    if (!text.empty())
        CompareWithKept("films", text);
}

}
