#pragma once

#include "match3/scene/pieces/board/BoardEffects.h"

#include <string>
#include <vector>

namespace ORVO {

class Animator;
class SpriteRenderer;
struct Sprite;

}

namespace ORVO::Match3 {

// What covers a tile in layers: grass and stone on the ground, and every blocker. The rules count; this
// shows it.
class TileOverlay : public Component {
public:
    int Layers = 0;

    // --- Set by the template ---
    Ref<SceneObject> VisualsChild;
    Ref<SpriteRenderer> SpriteChild;
    std::vector<const Sprite*> LayerSprites; // from one layer up; more layers look like the last
    BoardEffects::Kind Chips = BoardEffects::Splinters;
    std::string LayerSound, FinalSound;

    virtual void SetLayersAndImage(int layers);
    virtual void SwitchLayerImage();
    void SetSortingOrder(int order);

    void LoseLayer();      // with its animation; with the last one it goes
    void DelayedDestroy(); // after its animation
    void SafeDestroy();    // at once

protected:
    void ListClipEvents(ClipEvents& events) override;
    void PlayParticlesAndSound();
    Ref<ORVO::Animator> Animator() const;
};

}
