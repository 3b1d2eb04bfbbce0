#include "world/objects/ChapterTeaser.h"

#include "base/Text.h"
#include "platform/Localisation.h"
#include "session/Player.h"
#include "story/StoryBook.h"
#include "world/World.h"
#include "world/WorldCamera.h"

namespace ORVO {

void ChapterTeaser::OnStart() {
    StoryBook::ChapterStarted.Add(*this, [this](const StoryChapter&) { UpdateVisibility(); });
    UpdateVisibility();
}

void ChapterTeaser::UpdateVisibility() {
    int remaining = Chapter - (Player::Instance.CurrentChapter() + 1);
    if (remaining <= 0)
        return Object().SetActive(false);
    LocParamManager->Set("NUMBER OF CHAPTERS REMAINING", ToText(remaining));
    UnlockChapterLocalizer->SetTerm(remaining == 1 ? "WORLD/TEASER/NEXT" : "WORLD/TEASER/REMAINING");
}

void ChapterTeaser::OnUpdate() {
    float most = ScaleDistance * ScaleDistance;
    float distance = Distance(Object().Position(), World::Instance->WorldCamera->Object().Position());
    Object().SetLocalScale(Clamp01(1.2f / most * (most - distance * distance)));
}

}
