#pragma once

#include "match3/scene/pieces/blocks/Block.h"

namespace ORVO {

class AnimatorController;
class Clip;

}

namespace ORVO::Match3 {

// What all blocks have: a picture that falls, lands, wiggles and bursts.
void BuildBlock(Block& block, const char* picture, Color popColor);
template<class Kind> Kind& BuildBlock(SceneObject& root, const char* picture, Color popColor) {
    Kind& block = root.Add<Kind>();
    BuildBlock(block, picture, popColor);
    return block;
}

// The same for those that do more: their states can be added.
AnimatorController BlockAnimations(const char* name);
AnimatorController BlockAnimations(const char* name, Clip spawn); // with its own way to appear

}
