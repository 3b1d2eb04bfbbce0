#pragma once

namespace ORVO {

class SceneObject;

// Each event has a look of its own: a picture that looks out above the frame of its dialogs, and a colour.
struct EventFace {
    const char *Head, *Ribbon;
    const char* Letters; // the title's look: its outline is the ribbon's darkest tone

    // On a panel with a title: its ribbon takes the event's colour.
    void Colour(SceneObject& panel) const;
    // The head as well, behind the ribbon. Panel and head together stand in the middle of the screen, which
    // has room for panels up to 830 high. Returns the head.
    SceneObject& PutOn(SceneObject& panel) const;
};

namespace EventFaces {
inline constexpr EventFace FirstTry = {"event/head-chest", "event/ribbon-chest", "white-teal"};
inline constexpr EventFace Picnic = {"event/head-picnic", "event/ribbon-picnic", "white-blue"};
inline constexpr EventFace Flowers = {"event/head-window", "event/ribbon-window", "white-green"};
inline constexpr EventFace Cup = {"event/head-cup", "event/ribbon-cup", "white-purple"};
inline constexpr EventFace PiggyBank = {"event/head-coins", "event/ribbon-coins", "white-orange"};
inline constexpr EventFace Shuffle = {"event/head-whirl", "event/ribbon-whirl", "white-red"};
inline constexpr EventFace Season = {"event/head-season", "event/ribbon-season", "white-purple"};
}

}
