#include "editor/scene/EditorMarks.h"

#include "base/Contains.h"
#include "base/Text.h"
#include "editor/scene/BrushPicture.h"
#include "kit/Layers.h"
#include "match3/scene/pieces/board/AssetTemplates.h"

namespace ORVO::LevelEditor {

namespace {

constexpr int MarkOrder = 200; // above everything on the board

Vec3 Middle(Point cell) { return {float(cell.X) + 0.5f, float(cell.Y) + 0.5f}; }

}

SpriteRenderer& EditorMarks::Add(const char* picture, Vec3 place, float scale, float turn) {
    if (usedPictures == pictures.size())
        pictures.push_back(Match3::AddPicture(Object(), "Mark", nullptr, MarkOrder));
    SpriteRenderer& mark = *pictures[usedPictures++];
    mark.Object().SetActive(true);
    mark.Tint = {};
    mark.Order = MarkOrder + int(usedPictures);
    Match3::ShowPicture(mark, Sprites::Get(picture));
    mark.Size = mark.Size * scale;
    mark.Object().SetLocalPosition(place);
    mark.Object().SetLocalRotation(Quat::AboutZ(turn));
    return mark;
}

Label& EditorMarks::AddNumber(int number, Point cell) {
    if (usedNumbers == numbers.size()) {
        Label& label = Object().AddChild<Label>("Number");
        label.SetLook("white-brown");
        label.Size = 34;
        label.Layer = Layers::Match3;
        label.Order = MarkOrder + 1000;
        numbers.push_back(label);
    }
    Label& label = *numbers[usedNumbers++];
    label.Object().SetActive(true);
    label.Object().SetLocalPosition(Middle(cell) + Vec3(0.3f, 0.3f));
    label.SetText(ToText(number));
    label.Tint = {};
    return label;
}

// Each kind has a side of the cell for itself, since they can share it.
void EditorMarks::ShowEntries(const LevelEditorTile& tile) {
    using Type = LevelEditorObjectType;
    struct Kind {
        bool IsThere;
        Type Brush;
        float X, Y;
    };
    for (const Kind& kind : {
             Kind{tile.Entry, Type::Entry, 0, 0.38f},
             {tile.FallingObjectEntry, Type::Falling_Entry, 0.32f, 0.38f},
             {tile.SpecialEntry, Type::Special_Entry, -0.32f, 0.38f},
             {tile.SpecialOnlyEntry, Type::Special_Only_Entry, -0.32f, 0.38f},
             {tile.ChestnutEntry, Type::Chestnut_Entry, 0, 0.38f},
             {tile.ButterflyEntry, Type::Butterfly_Entry, 0.32f, -0.34f},
         }) {
        if (!kind.IsThere)
            continue;
        Vec3 place = Middle(tile.Location) + Vec3(kind.X, kind.Y);
        Add("editor/entry", place, 0.3f);
        if (const char* badge = BrushBadge(kind.Brush))
            Add(badge, place + Vec3(0, 0.02f), 0.34f);
    }
}

void EditorMarks::ShowWay(const Cells& way, std::optional<Point> next) {
    for (std::size_t i = 0; i < way.size(); ++i) {
        std::optional<Point> to = i + 1 < way.size() ? std::optional(way[i + 1]) : next;
        if (!to) {
            Add("editor/spring", Middle(way[i]), 0.6f);
            continue;
        }
        Vec3 step = Middle(*to) - Middle(way[i]);
        Add("editor/stream", Middle(way[i]), 0.6f, std::atan2(step.Y, step.X) * 180 / Pi);
    }
}

// They lie below the grass, as a rule.
void EditorMarks::ShowCookies(const LevelDesign& design, CookieView view) {
    if (view == CookieView::Edited) {
        for (const Cells& cookie : design.HiddenObjects()) {
            Vec3 a = Middle(cookie.front()), b = Middle(cookie.back());
            SpriteRenderer& frame = Add("editor/frame", Mix(a, b, 0.5f));
            frame.Size = {std::abs(a.X - b.X) + 0.96f, std::abs(a.Y - b.Y) + 0.96f};
            frame.Tint = Color::Hex(0xE08BFF, 0.8f);
            Add("goal/hidden", Mix(a, b, 0.5f), 0.5f * std::min(frame.Size.X, frame.Size.Y));
        }
        return;
    }
    for (const LevelEditorTile& tile : design.Tiles()) {
        int covering = 0;
        for (const HiddenObjectLayout& layout : design.Layouts)
            covering += FindCovering(layout.HiddenObjects, tile.Location) != layout.HiddenObjects.end();
        if (covering == 0)
            continue;
        Add("goal/hidden", Middle(tile.Location) + Vec3(0.3f, -0.3f), 0.32f);
        if (view == CookieView::Counted)
            AddNumber(covering, tile.Location).Tint = Color::Hex(0xFF5A4D);
    }
}

// The two ends of its move point at each other.
void EditorMarks::ShowTutorialStep(const Match3::Match3TutorialStepView& step) {
    for (Point at : step.Tiles)
        Add("editor/frame", Middle(at), 1.02f).Tint = Color::Hex(0x3FA7F5);
    if (!step.Match)
        return;
    Point from = step.Match->From, to = step.Match->To;
    float turn = to.Y != from.Y ? (to.Y > from.Y ? 90.0f : -90.0f) : (to.X < from.X ? 180.0f : 0.0f);
    if (from == to)
        return;
    Add("editor/stream", Middle(from), 0.6f, turn);
    Add("editor/stream", Middle(to), 0.6f, turn + 180);
}

// A piece of any colour, of its kind.
void EditorMarks::ShowAnyColor(const LevelDesign& design, const LevelEditorTile& tile) {
    Vec3 middle = Middle(tile.Location);
    bool isPiece = tile.AnyColor == BlockType::ColorBlock;
    if (!isPiece)
        Add(BrushPicture(*tile.AnyColor).c_str(), middle);
    SpriteRenderer& any = Add("editor/any", middle, isPiece ? 0.85f : 0.4f);
    bool covered = !tile.Blockers.empty();
    for (const Match3::TableClothInternal& cloth : design.TableCloths)
        covered |= Contains(cloth.Tiles, tile.Location);
    any.Tint.A = covered ? 0.45f : 1; // or nobody would see what lies over it
    if (tile.Ice > 0)
        Add(BrushPicture(BlockerType::Ice, tile.Ice).c_str(), middle);
}

void EditorMarks::ShowTile(const LevelDesign& design, const LevelEditorTile& tile) {
    Vec3 middle = Middle(tile.Location);
    if (tile.Kind == TileKind::None)
        Add("editor/cell", middle);
    if (tile.IsTunnel() && tile.OverWater) // on the board both are bridges
        Add("editor/water", middle, 0.5f);
    if (tile.AnyColor)
        ShowAnyColor(design, tile);
    if (tile.Bunny) // the grass may be too tall to see it
        Add("block/bunny", middle + Vec3(0.26f, 0.2f), 0.45f);
    ShowEntries(tile);
    if (tile.NonStartBooster)
        Add("editor/no-booster", middle + Vec3(-0.34f, -0.34f), 0.35f);
    if (tile.Is(BlockType::FireFlyJar))
        AddNumber(tile.Block->Layers, tile.Location);
}

// The last arrow leads back to the first cell, or out by the side that is open.
void EditorMarks::ShowStream(const LevelDesign& design, const Cells& stream) {
    std::optional<Point> out;
    for (Point side : {Point{0, 1}, {0, -1}, {1, 0}, {-1, 0}}) {
        Point at = {stream.back().X + side.X, stream.back().Y + side.Y};
        const LevelEditorTile* tile = design.Find(at);
        bool isLoop = stream.size() > 2 && at == stream.front();
        bool isOpen = !tile || tile->Kind == TileKind::None || (tile->IsTunnel() && !tile->OverWater);
        if (isLoop || (!out && isOpen))
            out = at;
        if (isLoop)
            break;
    }
    ShowWay(stream, out);
}

void EditorMarks::ShowWormHoles(const LevelDesign& design, const Brush& brush) {
    for (std::size_t i = 0; i < design.WormHoles.size(); ++i) {
        const Match3::WormHole& hole = design.WormHoles[i];
        Add("ground/wormhole", Middle(hole.Entry) + Vec3(0, -0.5f));
        Add("ground/wormhole-exit", Middle(hole.Exit) + Vec3(0, 0.5f));
        AddNumber(int(i) + 1, hole.Entry);
        AddNumber(int(i) + 1, hole.Exit);
    }
    if (brush.WormHoleEntry)
        Add("ground/wormhole", Middle(*brush.WormHoleEntry) + Vec3(0, -0.5f)).Tint.A = 0.6f;
}

// What a release would cover, in red when it can't.
void EditorMarks::ShowStroke(const LevelDesign& design, const Brush& brush) {
    if (!(brush.DrawsCookie() || brush.DrawsTableCloth()) || !brush.Start || !brush.Last)
        return;
    bool fits = (!brush.DrawsCookie() || Painter::IsCookieShape(*brush.Start, *brush.Last)) &&
                Painter::IsFree(design, brush);
    for (Point at : Painter::Rectangle(*brush.Start, *brush.Last))
        Add("editor/frame", Middle(at)).Tint = Color::Hex(fits ? 0x7BD04A : 0xE5534B);
}

void EditorMarks::Show(const LevelDesign& design, const Brush& brush, const PageView& view) {
    usedPictures = usedNumbers = 0;
    for (const LevelEditorTile& tile : design.Tiles())
        ShowTile(design, tile);
    ShowCookies(design, view.Cookies);
    if (design.Settings.Tutorial && view.TutorialStep >= 0 &&
        view.TutorialStep < int(design.Settings.Tutorial->Steps.size()))
        ShowTutorialStep(design.Settings.Tutorial->Steps[std::size_t(view.TutorialStep)]);
    for (std::optional<Point> end : {view.From, view.To})
        if (end)
            Add("editor/frame", Middle(*end), 0.8f).Tint = Color::Hex(0xF7B64D);
    for (const Cells& stream : design.Streams)
        ShowStream(design, stream);
    ShowWay(brush.StreamTemp, {});
    ShowWay(brush.GardenHoseTemp, {});
    ShowWormHoles(design, brush);

    auto number = [this](const Cells& cells) {
        for (std::size_t i = 0; i < cells.size(); ++i)
            AddNumber(int(i) + 1, cells[i]);
    };
    number(design.LawnMowers);
    number(design.Locks);
    for (std::size_t i = 0; i < design.TableCloths.size(); ++i)
        AddNumber(int(i) + 1, design.TableCloths[i].Tiles.front());

    ShowStroke(design, brush);
    for (std::size_t i = usedPictures; i < pictures.size(); ++i)
        pictures[i]->Object().SetActive(false);
    for (std::size_t i = usedNumbers; i < numbers.size(); ++i)
        numbers[i]->Object().SetActive(false);
}

void EditorMarks::PointAt(std::optional<Point> cell) {
    if (cell)
        Add("editor/frame", Middle(*cell), 1.1f).Tint = Color::Hex(0xE5534B);
}

void EditorMarks::ShowBrush(std::optional<Point> cell, const Brush& brush, bool fits) {
    if (!frame) {
        frame = Match3::AddPicture(Object(), "Frame", "editor/frame", MarkOrder + 2000);
        ghost = Match3::AddPicture(Object(), "Ghost", nullptr, MarkOrder + 2001);
    }
    std::string picture = BrushPicture(brush.Type, brush.Layers);
    frame->Object().SetActive(cell.has_value());
    frame->Tint = fits ? Color{} : Color::Hex(0xE5534B);
    ghost->Object().SetActive(cell && fits && !picture.empty());
    if (!cell)
        return;
    frame->Object().SetLocalPosition(Middle(*cell));
    if (!ghost->Object().IsActive())
        return;
    Match3::ShowPicture(*ghost, Sprites::Get(picture));
    ghost->Object().SetLocalPosition(Middle(*cell));
    ghost->Object().SetLocalRotation(Quat::AboutZ(BrushTurn(*brush.Type)));
    ghost->Tint.A = 0.7f;
}

}
