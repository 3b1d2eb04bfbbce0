/*
 * Answers whether somebody standing at a place would be hidden, would hide something, or would
 * seem to wear what is behind them. Add walks down an object and turns its pictures into flat
 * cards on one common plane, each with the depth of its foot. The questions then lay a body of
 * fixed measures, or sample points of it, over those cards, and compare depths to tell which is in
 * front. An instance begins with no cards, so things must be added before asking. FromCamera also
 * sets the perspective, which has to be there before the first card is laid.
 */
#include "world/scene/Sightlines.h"

#include "platform/Drawing.h"
#include "platform/EmptyParts.h"
#include "platform/Walking.h"
#include "world/scene/Shadows.h"

#include <algorithm>
#include <cmath>

namespace ORVO {

// Of somebody: half their width, their height, and where the face begins.
static constexpr float Side = 0.3f, Height = 1.7f, Chin = 0.85f;
static constexpr float Small = 1; // pots and flowers may be stood before
static constexpr float Large = 7; // a room, a tree
static constexpr float MostCovered = 0.4f;
static constexpr float Knee = 0.5f;          // what is lower hides nobody
static constexpr float LargestHidden = 0.2f; // of somebody

void Sightlines::Add(const SceneObject& object, bool evenHidden) {
    const SceneObject* root = nullptr;
    // Goes on to the top without stopping, so that the outermost group wins: its depth holds for
    // all that is below it.
    for (const SceneObject* around = object.Parent(); around; around = around->Parent())
        if (around->Get<SortingGroup>())
            root = around;
    Visit(object, root, evenHidden);
}

// `root` is what has a place among everything else, with all that is below it.
void Sightlines::Visit(const SceneObject& object, const SceneObject* root, bool evenHidden) {
    if (!(object.IsActive() || evenHidden) || object.Get<Walker>())
        return;
    if (!root && object.Get<SortingGroup>())
        root = &object;
    const auto* shown = object.Get<SpriteRenderer>();
    if (shown && shown->Enabled() && shown->Picture && shown->Order > Shadows::Order &&
        shown->Shape == SpriteRenderer::Mode::Simple) {
        const Sprite& picture = *shown->Picture;
        Vec2 size = Vec2{picture.Width, picture.Height} * 0.01f;
        const Matrix& place = object.ToWorld();
        Vec2 corner = {-picture.Pivot.X * size.X, -picture.Pivot.Y * size.Y};
        // Only two opposite corners are kept. In a mirrored object From.X is larger than To.X,
        // which the users of a card have to allow for.
        Card card = {&picture, OnPlane(place.Point(corner)), OnPlane(place.Point(corner + size)),
                     (root ? root : &object)->Position().Z};
        // Counts only the drawn part: a card 2 high of which a fifth is drawn reaches 0.4 and is
        // left out.
        if (std::abs(card.To.Y - card.From.Y) * picture.Drawn.Height > Knee)
            cards.push_back(card);
    }
    for (const SceneObject* child : object.Children())
        Visit(*child, root, evenHidden);
}

Sightlines Sightlines::FromCamera() {
    Sightlines seen;
    if (const Camera* camera = Camera::Main()) {
        seen.eye = camera->Object().Position();
        // The distance along the gaze to the ground at height 0, so the camera must look
        // downwards. From 6 high with a forward Y of -0.5 it is 12, and something 24 deep then has
        // half its size.
        seen.away = seen.eye.Y / -camera->Object().Forward().Y;
    }
    return seen;
}

float Sightlines::SizeAt(Vec3 place) const {
    constexpr float nearest = 1;
    if (away == 0)
        return 1;
    return away / std::max(Vec3::Dot(place - eye, Camera::Main()->Object().Forward()), nearest);
}

// The camera's rotation is read at each call, while `eye` and `away` are kept. Cards and points
// therefore match only under the same rotation.
Vec2 Sightlines::OnPlane(Vec3 place) const {
    const Camera* camera = Camera::Main();
    const Vec3 up = camera ? camera->Object().Rotation() * Vec3(0, 1, 0) : Vec3(0, 1, 0), from = place - eye;
    return Vec2{from.X, Vec3::Dot(from, up)} * SizeAt(place);
}

bool Sightlines::Card::Holds(Vec2 point) const {
    // Dividing by the signed width also serves mirrored cards: from 3 to 1, a point at 2.5 is at
    // 0.25 of the picture.
    Vec2 part = {(point.X - From.X) / (To.X - From.X), (point.Y - From.Y) / (To.Y - From.Y)};
    return part.X >= 0 && part.X <= 1 && part.Y >= 0 && part.Y <= 1 && !IsEmptyAt(*Picture, part);
}

bool Sightlines::IsSeen(Vec3 place) const {
    const Vec2 feet = OnPlane(place);
    const float size = SizeAt(place);
    int points = 0, hidden = 0;
    for (float y = 0.1f; y < Height; y += 0.25f)
        for (float x : {-0.8f * Side, 0.f, 0.8f * Side}) {
            ++points;
            Vec2 point = feet + Vec2{x, y} * size;
            if (std::none_of(cards.begin(), cards.end(),
                             [&](const Card& card) { return card.Depth < place.Z && card.Holds(point); }))
                continue;
            if (y > Chin)
                return false;
            ++hidden;
        }
    // Seven rows of three make 21 points, so four may be hidden below the face, but not five.
    return float(hidden) < LargestHidden * float(points);
}

bool Sightlines::IsBehindWords(Vec3 place, Vec3 speaker) const {
    constexpr float aside = 1.2f, from = 1.8f, to = 3; // where the balloon is, from the speaker's feet
    const Vec2 feet = OnPlane(place) - OnPlane(speaker);
    const float size = SizeAt(place);
    // The head must overlap the balloon's height. At full size, feet 0.5 above the speaker's put
    // the top at 2.2 and the chin at 1.35, which overlaps. With feet level the top is 1.7 and
    // stays below it.
    return place.Z > speaker.Z && std::abs(feet.X) < aside + Side * size && feet.Y + Height * size > from &&
           feet.Y + Chin * size < to;
}

bool Sightlines::WearsAnything(Vec3 place) const {
    constexpr float asLarge = 0.4f, near = 0.5f; // as a hat; to the middle of the head
    const Vec2 head = OnPlane(place) + Vec2{0, (Chin + Height) / 2};
    return std::any_of(cards.begin(), cards.end(), [&](const Card& card) {
        const Box& drawn = card.Picture->Drawn;
        const Vec2 whole = card.To - card.From, middle = card.From + whole * drawn.Centre();
        const float size = std::abs(whole.X * whole.Y) * drawn.Width * drawn.Height;
        // The card's lower edge has to be near the ground line at its own depth, which leaves out
        // what hangs higher up.
        const bool stands = std::abs(card.From.Y - OnPlane({0, 0, card.Depth}).Y) < near;
        return stands && card.Depth > place.Z && size > asLarge && size < Large / 3 &&
               std::abs(middle.X - head.X) < near && std::abs(middle.Y - head.Y) < near;
    });
}

float Sightlines::Card::GetSolid() const {
    constexpr int cells = 8;
    // Sampling 64 points is done once per card, and a negative value means not yet. Whoever
    // changes a card's corners or picture must reset it.
    if (Solid < 0) {
        int seen = 0;
        for (int i = 0; i < cells * cells; ++i)
            seen +=
                !IsEmptyAt(*Picture, {(float(i % cells) + 0.5f) / cells, (float(i / cells) + 0.5f) / cells});
        Solid = std::abs((To.X - From.X) * (To.Y - From.Y)) * float(seen) / (cells * cells);
    }
    return Solid;
}

bool Sightlines::HidesNothing(Vec3 place, float most) const {
    Vec2 feet = OnPlane(place);
    constexpr int across = 4, up = 10;
    constexpr float part = 2 * Side * Height / (across * up);
    for (const Card& card : cards) {
        auto [left, right] = std::minmax(card.From.X, card.To.X);
        float size = (right - left) * (card.To.Y - card.From.Y) * card.Picture->Drawn.Width *
                     card.Picture->Drawn.Height;
        // Only what is level with the place or farther away can be hidden by somebody there. The
        // bounds are tested first to spare most cards the sampling.
        if (size < Small || card.Depth < place.Z || right < feet.X - Side || left > feet.X + Side ||
            card.To.Y < feet.Y || card.From.Y > feet.Y + Height)
            continue;
        float covered = 0;
        for (int i = 0; i < across * up; ++i) {
            Vec2 point = {Side * (2 * (float(i % across) + 0.5f) / across - 1),
                          Height * (float(i / across) + 0.5f) / up};
            covered += card.Holds(feet + point) ? part : 0;
        }
        // Of a long bed or bench they hide a small part, and yet stand right before it.
        const float solid = card.GetSolid();
        // Each of the 40 cells counts 0.0255, a whole body 1.02. With `most` at 0.3, a solid area
        // of 1.2 allows 0.36, so 15 covered cells are too many. At 5 the share would allow 1.5,
        // more than a body, so the fixed limit decides and 16 cells are too many. From 7 upwards
        // only the share counts, which matters for a smaller `most`: at 0.06, an area of 10 allows
        // 0.6.
        if (covered > most * solid || (solid < Large && covered > MostCovered))
            return false;
    }
    return true;
}

}
