#include "kit/dialogs/Overlay.h"

#include "platform/Interface.h"

namespace ORVO {

Image& Overlay::Dim() const { return *Get<Image>(); }

void Overlay::OnCreate() {
    Dim().SetEnabled(false);
    Dim().SetAlpha(0);
}

void Overlay::Show() {
    Dim().SetEnabled(true);
    fade.Kill();
    fade = Sequence(*this);
    fade.Append(FadeTo(Dim(), VisibleAlphaStrength, FadeTime));
}

void Overlay::Hide() {
    fade.Kill();
    fade = Sequence(*this);
    fade.Append(FadeTo(Dim(), 0, FadeTime)).Call([this] { Dim().SetEnabled(false); });
}

}
