#pragma once

#include "editor/kit/EditorKit.h"

namespace ORVO::LevelEditor {

// The door to the editor. It opens by itself for whoever is still logged in.
class LogInDialog : public Sheet {
public:
    void Build();
    Signal<> Entered; // with a login that counts; the editor can be seen then

    void PerformLogin();
    void GoBack() override; // to the game, for who came from there; not from work that waits behind it

protected:
    void OnStart() override;

private:
    void OpenDialog();
    void LoginSuccess(std::vector<std::string> roles);
    void Enter();
    bool hasEntered = false;
    Ref<TextField> username, password;
    Ref<Label> errorText;
};

}
