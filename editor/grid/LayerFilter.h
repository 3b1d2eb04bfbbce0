#pragma once

#include "editor/grid/LevelDesign.h"

#include <map>

namespace ORVO::LevelEditor {

// Kinds of content that the designer has switched off to see what lies below. What has been painted since
// then is to be seen again.
class LayerFilter {
public:
    enum Layer { Grass, Ice, Chain, Box, Honey, Dirt, TableCloth };

    void Toggle(Layer layer, bool shown, const LevelDesign& design);
    void ShowAll() { hidden.clear(); }
    bool IsShown(Layer layer) const { return !hidden.contains(layer); }
    bool HidesAny() const { return !hidden.empty(); }
    void Apply(LevelDesign& shown) const;

private:
    std::map<Layer, LevelDesign> hidden; // as the design was then
};

}
