#include "events/EventFace.h"

#include "kit/Kit.h"

namespace ORVO {

// So much of the head, which is 220 high, is seen above the panel's edge; the rest lies behind the ribbon.
static constexpr float Above = 213;

void EventFace::Colour(SceneObject& panel) const {
    panel.FindChild("Ribbon")->FindChild("Face")->Get<Image>()->Picture = Sprites::Get(Ribbon);
    UI::TitleOf(panel).SetLook(Letters);
}

SceneObject& EventFace::PutOn(SceneObject& panel) const {
    Colour(panel);
    SceneObject& head = UI::Picture(panel, Head, UI::Top(0, -Above), {700, 220}).Object();
    head.Name = "Head";
    head.SetIndex(panel.FindChild("Ribbon")->Index());
    panel.Rect()->SetAnchoredPosition({0, -Above / 2});
    return head;
}

}
