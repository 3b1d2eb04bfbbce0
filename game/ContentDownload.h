#pragma once

#include "platform/SceneObject.h"

#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <vector>

namespace ORVO {

class Dialog;
class Label;
class ProgressBar;

// Before the game begins, fetches what the content server has and this device hasn't. The player is told how
// much that is, and sees it come. Without such a server, as usual, there is nothing to do.
class ContentDownload : public Component {
public:
    Ref<SceneObject> LoadingBar; // of the start screen; makes room for this one's
    Ref<ProgressBar> DownloadingBar;
    Ref<Label> DownloadingText;
    Ref<Dialog> BigDownloadWarningDialog, NotEnoughSpaceWarningDialog;

    void Run(std::function<void()> whenDone);
    static ContentDownload& Build(SceneObject& canvas, SceneObject& loadingBar);

private:
    void OnSize(std::optional<std::int64_t> bytes);
    void StartDownload();
    void DownloadNext();
    void ShowProgress(float part);
    void ShowError();
    void Fail();
    void Finish();

    std::function<void()> done;
    double megabytes = 0;
    std::vector<std::string> labels;
    std::size_t labelsDone = 0;
};

}
