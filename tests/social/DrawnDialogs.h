#pragma once

#include "tests/Drawn.h"
#include "tests/KeptText.h"
#include "tests/social/SocialTest.h"

#include "kit/dialogs/Dialogs.h"

namespace ORVO {

// Each dialog once at rest, to the last point.
class DrawnDialogs : public SocialTest {
protected:
    DrawnDialogs() { EnterAndWait(); }
    ~DrawnDialogs() override { CompareWithKept("drawn", drawn); }

    void Draw(const std::string& title, const SceneObject& what) { drawn += DrawnBelow(title, what); }
    void Draw(const std::string& title, const Component& dialog) { Draw(title, dialog.Object()); }
    void Watch(const std::string& title, const Component& what, double seconds) {
        drawn += MovedBelow(title, what.Object(), seconds, "ui/rays");
    }
    template<class T> static T& Open() {
        T& dialog = The<T>();
        EXPECT_TRUE(dialog.OpenDialog());
        Engine::RunFor(1);
        return dialog;
    }
    static void Close() {
        Dialogs::CloseAll();
        Engine::RunFor(0.7);
    }

private:
    std::string drawn;
};

}
