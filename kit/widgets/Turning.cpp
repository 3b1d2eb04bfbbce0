/*
 * Turns pictures frame by frame, and brings up a note once something has been awaited for more
 * than four seconds. The builders attach these components to what they make, and switching the
 * object on again starts the count from zero.
 */
#include "kit/widgets/Turning.h"

#include "kit/Skins.h"
#include "platform/Engine.h"

namespace ORVO {

void Rotator::OnUpdate() {
    // Multiplied on the right, the step turns about the object's own axes; scaled by the frame's
    // time, it doesn't depend on the frame rate.
    Object().SetLocalRotation(Object().LocalRotation() * Quat::Euler(Speed * Time::Frame()));
}

void SlowAnswerNote::OnEnable() {
    waited = 0;
    Note->SetActive(false);
}

void SlowAnswerNote::OnDisable() {
    if (Note)
        Note->SetActive(false);
}

void SlowAnswerNote::OnUpdate() {
    waited += Time::Frame();
    if (waited > 4)
        Note->SetActive(true);
}

Image& UI::Spinner(SceneObject& parent, Place place, float size) {
    Image& wheel = Picture(parent, "icon/spinner", place, {size, size});
    wheel.Object().Add<Rotator>().Speed = {0, 0, -360};
    return wheel;
}

SceneObject& UI::SlowAnswerPlate(SceneObject& parent, Place place) {
    SceneObject& waits = Fill(parent, "Awaits answer");
    SceneObject& plate = Area(waits, "Plate", place, {600, 150});
    Dress(plate, Skins::Card).TakesHits = false;
    Text(plate, "DIALOGS/NO_ANSWER_YET", {0, 2}, {540, 110});
    plate.SetActive(false);
    waits.Add<SlowAnswerNote>().Note = plate;
    return waits;
}

Image& UI::ListSpinner(SceneObject& parent) {
    // The note hangs beside the wheel, not under it, or it would turn along. So hiding the wheel
    // doesn't hide the note: `SlowAnswerNote` does that in `OnDisable`.
    SceneObject& note = Text(parent, "DIALOGS/NO_ANSWER_YET", {0, -80}, {760, 60}).Object();
    note.SetActive(false);
    Image& wheel = Spinner(parent, {0, 40});
    wheel.Object().Add<SlowAnswerNote>().Note = note;
    return wheel;
}

Image& UI::Rays(SceneObject& parent, Place place, float size, Color tint, float degreesPerSecond) {
    Image& rays = Picture(parent, "ui/rays", place, {size, size});
    rays.Shape = Image::Mode::Beams;
    rays.TakesHits = false;
    rays.Tint = tint;
    rays.Object().Add<Rotator>().Speed = {0, 0, degreesPerSecond};
    return rays;
}

}
