#pragma once

#include "editor/grid/LevelDesign.h"

namespace ORVO::LevelEditor {

// Puts things on a cell and takes them off, with all that belongs to them elsewhere on the table.
class CellContents {
public:
    CellContents(LevelDesign& design, Point at) : design(design), tile(design.At(at)), at(at) {}

    // --- The cell itself ---
    void BecomeTile();   // an ordinary one
    void BecomeWater();  // with nothing on it
    void BecomeGrower(); // and nothing else
    void BecomeTunnel(bool overWater);
    void BecomeHole();
    // Entries stand on the uppermost cell of a column, exits on the lowest one.
    void SetEntryAndExit();
    void RemoveEntryAndExit();

    // --- On it ---
    void SetBlock(const Match3::BlockInternal& block); // in place of whatever it can't stand with
    void SetAnyColor(BlockType type);
    void SetBlocker(const Match3::BlockerInternal& blocker); // in place of one of its kind
    void RemoveBlocker(BlockerType type);
    void DestroyBlock(); // with its ice
    void DestroyBlockers();
    void DestroyTallGrass();                 // and the bunny in it
    void ClearContents();                    // everything that stands or lies on it

    // --- Objects that cover other cells too go as a whole ---
    void DestroyHiddenObject(bool allLayouts);
    void DestroyBoomBox();
    void DestroyTableCloth();
    void DestroyStream();
    void DestroyGardenHose();
    void DestroyWormHole();

private:
    void LeaveWater(); // a stream and a lily pad need it
    LevelDesign& design;
    LevelEditorTile& tile;
    const Point at;
};

}
