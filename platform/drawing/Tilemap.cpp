#include "platform/drawing/DrawList.h"

namespace ORVO {

void Tilemap::SetTile(int x, int y, const TileAsset* asset) {
    if (asset)
        cells[{x, y}].Asset = asset;
    else
        cells.erase({x, y});
}

const Tilemap::TileAsset* Tilemap::GetTile(int x, int y) const {
    auto cell = cells.find({x, y});
    return cell == cells.end() ? nullptr : cell->second.Asset;
}

void Tilemap::SetColor(int x, int y, Color color) {
    if (auto cell = cells.find({x, y}); cell != cells.end())
        cell->second.Tint = color;
}

void Tilemap::RefreshAll() {
    for (auto& [place, cell] : cells)
        cell.Look = cell.Asset->Choose(*this, place.first, place.second);
}

void Tilemap::ClearAll() { cells.clear(); }

void Tilemap::Draw(DrawList& list, Color color) {
    Matrix own = list.Place();
    for (const auto& [place, cell] : cells) {
        const Sprite* picture = cell.Look.Picture;
        if (!picture)
            continue;
        Vec2 size = {picture->Width / CellPixels, picture->Height / CellPixels};
        Vec3 middle = {float(place.first) + 0.5f, float(place.second) + 0.5f};
        list.SetPlace(own * Matrix::Place(middle, Quat::AboutZ(cell.Look.Turn),
                                          {cell.Look.FlipX ? -1.0f : 1.0f, 1, 1}));
        list.Picture(*picture, {-size.X / 2, -size.Y / 2, size.X, size.Y}, color * cell.Tint);
    }
}

}
