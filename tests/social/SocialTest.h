#pragma once

#include "tests/world/WorldTest.h"

#include "kit/dialogs/Dialog.h"

namespace ORVO {

// The world with its dialogs, and a player who presses buttons.
class SocialTest : public WorldTest {
protected:
    SocialTest() { BackendSession::TitleNews.reset(); }

    template<class T> static T& The() { return *Scenes::All<T>().at(0); }

    // By the button's name, which is the term that stands on it.
    static void Press(const std::string& button) {
        for (Button* found : Scenes::All<Button>(true))
            if (found->Object().Name == button && found->CanBeClicked() && Input::Tap(found->Object())) {
                Engine::RunFor(0.7);
                return;
            }
        ADD_FAILURE() << "Nobody can press " << button;
    }
    // Or what friends have sent comes before any price.
    static void NobodyHasWritten() {
        Player::Instance.Inbox = {.AskedAt = BackendSession::GetServerTimeMilliseconds()};
    }
    static bool IsOpen(const Component& dialog) { return dialog.Object().IsActiveInScene(); }
    static void Tell() {
        ASSERT_TRUE(Engine::RunUntil([] { return BackendQueue::IsQueueEmpty(); }, 20));
    }
};

}
