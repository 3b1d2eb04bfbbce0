#pragma once

#include "platform/SceneObject.h"
#include "player/events/LeaderBoard.h"

namespace ORVO {

class Image;
class Label;
class RewardsBalloon;
struct Sprite;

// A competitor on the leaderboard: place, face, name, points, and the present that waits for the place.
class LeaderboardDialogPlayer : public Component {
public:
    static constexpr Vec2 Size = {880, 106}; // a place in the list

    static LeaderboardDialogPlayer& Build(SceneObject& parent, RewardsBalloon& balloon, bool isMine);

    Ref<Image> Frame, AvatarImage, Present;
    Ref<Label> PositionText, NameText, ScoreText;

    void SetPlayer(const LeaderBoardPlayer& player);
    void SetPosition(int position); // from 0
    int Position() const { return position; }
    int Score() const { return score; }

    static const Sprite* FrameOf(int position);

private:
    int position = -1, score = 0;
};

}
