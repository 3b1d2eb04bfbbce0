#pragma once

#include "platform/SceneObject.h"

#include <vector>

namespace ORVO {

class SpriteRenderer;
struct Sprite;

// That a room is taken can be seen from the garden: there is a light, a suitcase, and a face at the window.
class TakenRooms : public Component {
public:
    void ShowWhileTaken(int room, SceneObject& thing); // rooms count from 1, in the order of the guest book
    void ShowGuest(int room, SpriteRenderer& picture); // of whoever stays there

    static const Sprite* PictureOf(int guest); // there are fewer pictures than guests

protected:
    void OnStart() override { OnUpdate(); }
    void OnUpdate() override;

private:
    struct Thing {
        int Room;
        Ref<SceneObject> Object;
        Ref<SpriteRenderer> Guest; // none for luggage and lamps
    };
    std::vector<Thing> things;
};

}
