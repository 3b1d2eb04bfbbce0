#pragma once

#include "kit/dialogs/Dialog.h"

#include <map>
#include <string>

namespace ORVO {

class Toggle;

// A choice of the languages that the game has texts for. It counts when the dialog closes.
class LanguageDialog : public Dialog {
public:
    std::map<std::string, Ref<Toggle>> LanguageToggles; // by the language's code

    bool OpenDialog() override;
    void OnDialogClosed() override;

    static LanguageDialog& Build(SceneObject& canvas);
};

}
