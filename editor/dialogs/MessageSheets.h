#pragma once

#include "editor/grid/Validation.h"
#include "editor/kit/EditorKit.h"

namespace ORVO::LevelEditor {

// Tells what is wrong, and on which page it can be mended. A newer message takes the place of the last one.
class ErrorDialog : public Sheet {
public:
    void Build();
    void OpenDialog(const std::string& header, const std::string& message, std::function<void()> next = {});
    void GoBack() override;

private:
    Ref<Label> header, message;
    std::function<void()> next;
};

// Asks before work is thrown away. A question that comes while another one is open lies over it, and each is
// answered.
class ChoiceDialog : public Sheet {
public:
    void Build();
    void OpenDialog(const std::string& question, std::function<void()> execute,
                    std::function<void()> refuse = {});
    void GoBack() override { Answer(false); }

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    void Answer(bool yes);
    struct Question {
        std::string Text;
        std::function<void()> Execute, Refuse;
    };
    std::vector<Question> questions; // the last one shows
    Ref<Label> message;
    double lastEnded = -1; // when a question was answered, or a window gave way to this one; in game time
};

// How much a cloth needs, or how many fireflies a jar holds.
class SelectAmountDialog : public Sheet {
public:
    void Build();
    void OpenDialog(Point cell);

private:
    void Accept();
    int* Number() const; // that is asked for; none when it has gone
    Ref<TextField> amount;
    Point cell;
};

// From anywhere in the editor's scene.
void Tell(const std::string& header, const std::string& message,
          std::function<void()> next = {}); // goes on when it has been read
void Ask(const std::string& question, std::function<void()> execute, std::function<void()> refuse = {});

}
