/*
 * Moves the corners of a label's letters after the label has laid them out. Each pass rebuilds the
 * mesh first, because the corners are edited in place and a second pass would otherwise add to the
 * first, and ends with MeshesEdited. CurvedText works only after a change of the text or of its
 * parameters; AnimatedCurvedText adds scale, offset and alpha to each letter through GetLetter.
 * TextMeshAnimation runs every frame on its own clock.
 */
#include "kit/widgets/TextEffects.h"

#include "kit/Kit.h"
#include "platform/Engine.h"
#include "platform/Interface.h"
#include "platform/Label.h"

#include <algorithm>

namespace ORVO {

// --- Along a curve ---

void CurvedText::OnCreate() {
    label = Get<Label>();
    if (label)
        label->Changed.Add(*this, [this] { changed = true; });
}

bool CurvedText::ParametersHaveChanged() {
    // Remembers the new value while comparing the old one, so a change is reported once.
    return std::exchange(shownScale, TextCurveScale) != TextCurveScale;
}

void CurvedText::Update() {
    if (!label || !(ParametersHaveChanged() || changed))
        return;
    label->RebuildMesh();
    const std::vector<Label::Character>& characters = label->Characters();
    std::vector<Label::Mesh>& meshes = label->Meshes();
    // Cleared after the rebuild, not before: a report from the rebuild itself would cause another
    // one in the next frame.
    changed = false; // whatever rebuilding has reported
    if (characters.empty())
        return;
    const float width = Object().Rect() ? Object().Rect()->Size().X : label->TextSize().X;
    for (std::size_t i = 0; i < characters.size(); ++i) {
        const Label::Character& character = characters[i];
        if (!character.Visible)
            continue;
        Label::Vertex* corners = &meshes[character.Mesh].Vertices[character.FirstVertex];
        const float middle = (corners[0].Place.X + corners[2].Place.X) / 2;

        constexpr float step = 0.0001f;
        // Letters are placed from the middle of the line, the curve from its start: -100 in a
        // width of 400 reads the curve at 0.25.
        const float along = middle / width + 0.5f;
        const float height = TextCurve.At(along) * TextCurveScale;
        const float next = TextCurve.At(along + step) * TextCurveScale;
        // The step is multiplied by the width so that rise and run are both in the label's units;
        // their ratio is the slope that the letter leans by.
        const float angle = std::atan2(next - height, step * width);

        Letter letter = GetLetter(int(i));
        const float cosine = std::cos(angle), sine = std::sin(angle);
        for (int corner = 0; corner < 4; ++corner) {
            Vec3& place = corners[corner].Place;
            // Measured from the letter's middle on its baseline, the point about which it is
            // scaled and turned.
            float x = (place.X - middle) * letter.Scale.X,
                  y = (place.Y - character.Baseline) * letter.Scale.Y;
            // The line stands as high over the curve as it stands over the middle of its rectangle.
            place = {middle + x * cosine - y * sine + letter.Offset.X,
                     height + 2 * character.Baseline + x * sine + y * cosine + letter.Offset.Y, place.Z};
            corners[corner].Tint.A *= Clamp01(letter.Alpha);
        }
    }
    label->MeshesEdited();
}

// --- Letter by letter ---

void AnimatedCurvedText::SetText(const std::string& text) {
    if (!label)
        label = Get<Label>();
    label->SetText(text);
    // Forgets the time last shown, so that Update bends the new text within this call.
    shownTime = -1;
    Update();
}

CurvedText::Letter AnimatedCurvedText::GetLetter(int index) const {
    // With 5 letters at time 1, the first reads its curves at 1 and the last at 0.2. The lower
    // limit of 1 avoids dividing by zero for an empty label.
    const float time = AnimationTime - float(index) / float(std::max(1, label->CharacterCount()));
    return {{ScaleXCurve.At(time), ScaleYCurve.At(time)},
            {OffsetXCurve.At(time) * OffsetXStrength, OffsetYCurve.At(time) * OffsetYStrength},
            AlphaCurve.At(time)};
}

bool AnimatedCurvedText::ParametersHaveChanged() {
    // Each exchange has to run, or a remembered value would go stale. That is why they are not
    // chained with ||, and why the base class is asked before moved.
    bool moved = std::exchange(shownTime, AnimationTime) != AnimationTime;
    moved |= std::exchange(shownOffsetX, OffsetXStrength) != OffsetXStrength;
    moved |= std::exchange(shownOffsetY, OffsetYStrength) != OffsetYStrength;
    return CurvedText::ParametersHaveChanged() || moved;
}

// --- Without end ---

static float Again(const Curve& curve, float time) {
    const float length = curve.Length();
    // Wraps the time into the curve: with a length of 2, 2.5 reads 0.5 and -0.5 reads 1.5.
    // Rounding down keeps negative times in range, which letters behind the first one have at the
    // start.
    return curve.At(length > 0 ? time - std::floor(time / length) * length : 0);
}

void TextMeshAnimation::OnLateUpdate() {
    StartTime += Time::Frame() * AnimationSpeed;
    Label* label = Get<Label>();
    if (!label || label->CharacterCount() == 0)
        return;
    label->RebuildMesh();
    std::vector<Label::Mesh>& meshes = label->Meshes();
    float left = 0, right = 0;
    for (const Label::Mesh& mesh : meshes) {
        left = std::min(left, mesh.Bounds.X);
        right = std::max(right, mesh.Bounds.X + mesh.Bounds.Width);
    }
    // At least 1, as the letters' places are divided by it below.
    const float width = std::max(right - left, 1.0f);
    for (Label::Mesh& mesh : meshes)
        for (std::size_t first = 0; first + 3 < mesh.Vertices.size(); first += 4) {
            Label::Vertex* corners = &mesh.Vertices[first];
            const Vec3 middle = (corners[0].Place + corners[2].Place) * 0.5f;
            // The farther right a letter is, the earlier the time it reads, so the wave runs from
            // left to right.
            const float time = StartTime - (middle.X - left) / width;
            const float scale = Again(ScaleCurve, time) * ScaleStrength;
            const Vec3 offset(0, Again(OffsetCurve, time) * OffsetStrength);
            for (int corner = 0; corner < 4; ++corner)
                corners[corner].Place = middle + (corners[corner].Place - middle) * scale + offset;
        }
    label->MeshesEdited();
}

void UI::LetHop(Label& label) {
    auto& effect = label.Object().Add<TextMeshAnimation>();
    // Up and down within 0.3 seconds, then a rest until 2.2, where the curve begins again.
    effect.OffsetCurve = Curve::Through({{0, 0}, {0.15f, 1}, {0.3f, 0}, {2.2f, 0}});
    effect.OffsetStrength = label.Size * 0.3f;
}

Label& UI::TapHint(SceneObject& parent, Place place) {
    Label& hint = BrightText(parent, "DIALOGS/REVEAL/TAP", place, {800, 70}, 46);
    LetHop(hint);
    return hint;
}

}
