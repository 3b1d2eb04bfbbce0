/*
 * Spreads a cloth over its tiles, counts the pieces that reach the pie and rolls everything up
 * once none is missing. SetOnTiles has to come first, as the other methods need the size, the
 * tiles and the TableClothInternal it stores, where the progress is counted. The last piece starts
 * RollUp, which frees the tiles.
 */
#include "match3/scene/pieces/overlays/TableCloth.h"

#include "base/Text.h"
#include "kit/audio/AudioManager.h"
#include "match3/scene/pieces/BoardHost.h"
#include "match3/scene/pieces/board/AssetTemplates.h"
#include "match3/scene/pieces/board/BoardEffects.h"
#include "match3/scene/pieces/board/PieceColors.h"
#include "match3/scene/pieces/tiles/Tile.h"
#include "platform/Drawing.h"
#include "platform/EngineRandom.h"
#include "platform/Label.h"
#include "platform/Tween.h"

#include <algorithm>

namespace ORVO::Match3 {

// There must be at least one tile. The cloth is kept as a pointer, so it has to last as long as it
// is read here.
void TableCloth::SetOnTiles(const std::vector<Ref<Tile>>& covered, TableClothInternal& cloth) {
    tiles = covered;
    tableClothInternal = &cloth;
    cloth.TableCloth = this;
    Vec3 least = tiles.front()->Object().Position(), most = least;
    for (const Ref<Tile>& tile : tiles) {
        tile->TableCloth = this;
        Vec3 place = tile->Object().Position();
        least = {std::min(least.X, place.X), std::min(least.Y, place.Y)};
        most = {std::max(most.X, place.X), std::max(most.Y, place.Y)};
    }
    Object().SetPosition(Mix(least, most, 0.5f));
    size = {most.X - least.X + 1, most.Y - least.Y + 1};
    ClothSprite->Size = size;
    constexpr float hem = 0.25f; // with it the checks end as they begin
    Checks->Size = {size.X - hem, size.Y - hem};
    RollSprite->Size = {size.X + 0.1f, 0.28f};
    RollSprite->Object().SetActive(false);
    ShowPicture(*BlockRenderer, PictureOf(cloth.Color, Host().Board().Settings->Difficulty));
    ShowPicture(*Filling, Sprites::Get(InColor("ground/pie-filling", cloth.Color)));
    ShowCount();
}

void TableCloth::ShowCount() {
    int needed = tableClothInternal->Needed;
    // Needing nothing counts as full. The filling is hidden at 0 and then goes from half to full
    // size: 5 of 10 give 0.75.
    float filled = needed > 0 ? float(tableClothInternal->Collected) / float(needed) : 1;
    CounterText->SetText(ToText(tableClothInternal->GetCount()));
    // It rises out from under the piece in the middle.
    Filling->Object().SetLocalScale(filled > 0 ? 0.5f + 0.5f * filled : 0);
}

void TableCloth::FloaterTargetReached() {
    if (tableClothInternal->GetCount() <= 0)
        return; // more had been on their way than it takes
    ++tableClothInternal->Collected;
    ShowCount();
    punch.Kill(); // pieces come faster than it swings
    // A swing cut short leaves the size somewhere between, and the next would start from there.
    FloaterTarget->SetLocalScale(1.0f);
    punch = PunchScale(*FloaterTarget, {0.15f, 0.15f}, 0.3, 4);
    Host().Effects->Play(BoardEffects::Sparkle, FloaterTarget->Position(),
                         ColorOf(tableClothInternal->Color));
    AudioManager::Play("elements/pie");
    // The check at the top turns later pieces away, so the cloth rolls up once.
    if (tableClothInternal->GetCount() == 0)
        Start(RollUp());
}

// All that is left of the pie. The roll takes them along.
void TableCloth::SpawnCrumbs(double rollTime) {
    int width = int(size.X), height = int(size.Y);
    // The middle is one cell for an odd length and two for an even one: 3 gives 1, 4 gives 1 and
    // 2. Only cells in the middle both ways are left out, so 3 by 3 tiles leave 8.
    auto isPie = [](int at, int length) { return at == length / 2 || at == (length - 1) / 2; };
    std::vector<Vec3> free;
    for (int x = 0; x < width; ++x)
        for (int y = 0; y < height; ++y)
            if (!isPie(x, width) || !isPie(y, height))
                free.emplace_back(float(x) - size.X / 2, float(y) - size.Y / 2);
    // A third of the tiles at most: 3 on 3 by 3. A cloth of 2 by 2 has no free cell and gets none.
    for (int count = std::min(int(free.size()), width * height / 3); count > 0; --count) {
        int drawn = EngineRandom::Below(int(free.size()));
        Vec3 cell = free[drawn];
        free.erase(free.begin() + drawn);
        std::string picture = Format("ground/crumb-{0}", 1 + EngineRandom::Below(3));
        SceneObject& crumb = AddPicture(Object(), "Crumb", picture.c_str(), CrumbOrder).Object();
        crumb.SetLocalPosition(cell +
                               Vec3(EngineRandom::Real(0.25f, 0.75f), EngineRandom::Real(0.25f, 0.75f)));
        crumb.SetLocalScale(0.0f);
        // Crumbs further up go sooner: with 4 rows the roll takes 0.6 seconds, and a crumb at
        // height 0 waits for 0.3.
        Sequence(crumb)
            .Append(ScaleTo(crumb, 1, 0.15).With(Ease::OutBack))
            .Pause(rollTime * (0.5 - crumb.LocalPosition().Y / size.Y))
            .Append(ScaleTo(crumb, 0, 0.05));
    }
}

Routine TableCloth::RollUp() {
    BoardHost& host = Host();
    // Held by the routine to its end, through all the waiting.
    BusyCounter::Guard busy = host.Collecting.Take("table cloth");
    co_await Seconds(0.5); // the finished pie is looked at
    ScaleTo(*FloaterTarget, 0, 0.3).With(Ease::InBack);
    AudioManager::Play("elements/cloth");
    // The roll comes down from the upper edge, and the cloth is shorter and shorter below it.
    SceneObject &roll = RollSprite->Object(), &cloth = ClothSprite->Object();
    double seconds = size.Y * 0.15;
    SpawnCrumbs(seconds);
    co_await Seconds(0.25);
    roll.SetActive(true);
    roll.SetLocalPosition({0, size.Y / 2});
    MoveLocalYTo(roll, -size.Y / 2, seconds).With(Ease::InOutSine);
    // The cloth shrinks about its middle while that sinks, so its lower edge stays put and its
    // upper edge keeps to the roll. This holds only while all three tweens share time and ease.
    ScaleYTo(cloth, 0, seconds).With(Ease::InOutSine);
    MoveLocalYTo(cloth, -size.Y / 2, seconds).With(Ease::InOutSine);
    co_await Seconds(seconds);

    // The tiles are freed in the model before the grid is updated and matches are looked for, or
    // both would still meet the cloth.
    std::erase(host.Board().TableCloths, tableClothInternal);
    for (const Ref<Tile>& tile : tiles) {
        tile->TileInternal->RemoveTableCloth();
        tile->TableCloth = nullptr;
    }
    host.UpdateGrid();
    host.LookForMatches(); // the player may be at play again
    ScaleTo(roll, 0, 0.3).With(Ease::InBack);
    Object().Destroy(2);
}

}
