#include "game/ContentDownload.h"

#include "kit/Kit.h"
#include "kit/SkinsService.h"
#include "kit/StringUtils.h"
#include "kit/dialogs/Dialog.h"
#include "kit/dialogs/GenericErrorDialog.h"
#include "kit/widgets/ProgressBar.h"
#include "platform/Files.h"
#include "platform/Localisation.h"
#include "platform/Scenes.h"
#include "platform/services/RemoteContent.h"
#include "session/CurrentTitle.h"
#include "session/ServerTime.h"

namespace ORVO {

namespace {

struct ContentLabels {
    std::vector<std::string> Labels;
    template<class Archive> void Fields(Archive& a) { a("Labels", Labels); }
};

// Of the star pass season that runs.
std::string ActiveSkin() {
    std::int64_t now = BackendSession::GetServerTimeMilliseconds();
    for (const Season& season : CurrentTitle().StarPass.Seasons)
        if (season.StartTime <= now && now <= season.EndTime)
            return season.SkinId;
    return "";
}

Dialog& Prompt(SceneObject& canvas, const char* name, const char* text, std::function<void()> whenClosed) {
    auto& dialog = UI::Fill(canvas, name).Add<Dialog>();
    dialog.ClosedByBackKey = false;
    dialog.OnDialogClosedAction = std::move(whenClosed);
    SceneObject& panel = UI::DialogPanel(dialog, "DIALOGS/DOWNLOAD/TITLE", {940, 560}, false);
    UI::Text(panel, text, {0, 50}, {760, 200}).Object().Add<ParameterHolder>();
    UI::GreenButton(panel, "DIALOGS/DOWNLOAD/CONTINUE", {0, -150}).Clicked.Add(dialog, [&dialog] {
        dialog.CloseDialog();
    });
    return dialog;
}

void Open(Dialog& dialog, double megabytes) {
    dialog.Object().GetInChildren<ParameterHolder>()->Set("DATA AMOUNT",
                                                          StringUtils::GetNumberString(float(megabytes)));
    dialog.OpenDialog();
}

}

void ContentDownload::Run(std::function<void()> whenDone) {
    done = std::move(whenDone);
    if (!RemoteContent::Get().HasServer())
        return done();
    RemoteContent::Get().Initialise(*this, [this](bool ready) {
        if (!ready)
            return Fail();
        RemoteContent::Get().SizeOf(*this, "default",
                                    [this](std::optional<std::int64_t> bytes) { OnSize(bytes); });
    });
}

void ContentDownload::OnSize(std::optional<std::int64_t> bytes) {
    if (!bytes)
        return Fail();
    if (*bytes <= 0)
        return Finish();
    megabytes = double(*bytes) * 1e-6;
    LoadingBar->SetActive(false);
    Open(*BigDownloadWarningDialog, megabytes);
}

void ContentDownload::StartDownload() {
    if (megabytes >= Files::FreeMegabytes())
        return Open(*NotEnoughSpaceWarningDialog, megabytes);
    DownloadingBar->Object().SetActive(true);
    RemoteContent::Get().Load(*this, RemoteContent::LabelsConfig, [this](const std::string& text) {
        if (text.empty())
            return Fail();
        labels = FromJson<ContentLabels>(Json::ParseOrThrow(text)).Labels;
        DownloadNext();
    });
}

void ContentDownload::DownloadNext() {
    if (labelsDone == labels.size())
        return Finish();
    ShowProgress(0);
    RemoteContent::Get().Download(
        *this, labels[labelsDone], [this](float part) { ShowProgress(part); },
        [this](bool success) {
            if (!success) // the others may come all the same
                ShowError();
            ++labelsDone;
            DownloadNext();
        });
}

void ContentDownload::ShowProgress(float part) {
    int percent = int(part * 100);
    DownloadingText->SetText(Format("{0} ({1}/{2}) {3}%", Localisation::Translate("WELCOME/DOWNLOADING"),
                                    int(labelsDone) + 1, int(labels.size()), percent));
    DownloadingBar->SetProgress(percent, 100);
}

// What has come counts; the rest is fetched at the next start.
void ContentDownload::ShowError() { GenericErrorDialog::Tell("DIALOGS/DOWNLOAD/FAILED"); }

void ContentDownload::Fail() {
    ShowError();
    Finish();
}

void ContentDownload::Finish() {
    DownloadingBar->Object().SetActive(false);
    LoadingBar->SetActive(true);
    SkinsService::Init(*this, ActiveSkin(), done);
}

ContentDownload& ContentDownload::Build(SceneObject& canvas, SceneObject& loadingBar) {
    auto& download = UI::Fill(canvas, "ContentDownload").Add<ContentDownload>();
    download.LoadingBar = loadingBar;
    ProgressBar& bar = UI::Bar(download.Object(), UI::Bottom(0, 130));
    download.DownloadingBar = bar;
    bar.ProgressText->Object().SetActive(false); // it is said above it, package by package
    download.DownloadingText = UI::BrightText(bar.Object(), "", {0, 62}, {700, 50}, 38);
    bar.Object().SetActive(false);
    download.BigDownloadWarningDialog = Prompt(canvas, "BigDownloadWarningDialog", "DIALOGS/DOWNLOAD/BIG",
                                               [&download] { download.StartDownload(); });
    // The player may have made room by then.
    download.NotEnoughSpaceWarningDialog = Prompt(canvas, "NotEnoughSpaceWarningDialog",
                                                  "DIALOGS/DOWNLOAD/SPACE", [] { Scenes::Load("Welcome"); });
    return download;
}

}
