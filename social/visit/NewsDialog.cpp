#include "social/visit/NewsDialog.h"

#include "kit/Kit.h"
#include "kit/rewards/ResourceItemUI.h"
#include "platform/Localisation.h"
#include "platform/Scenes.h"
#include "session/BackendSession.h"
#include "session/Deeds.h"

namespace ORVO {

static constexpr int MostRewards = 4;

bool NewsDialog::OpenDialog() {
    if (!BackendSession::TitleNews || !Dialog::OpenDialog())
        return false;
    const TitleNewsItem& news = *BackendSession::TitleNews;
    const Resources& rewards = news.SerializedBody.Rewards;
    TitleText->SetText(news.Title);
    MessageText->SetText(news.SerializedBody.Message);
    ButtonLocalizer->SetTerm(rewards.empty() ? "DIALOGS/NEWS/CONTINUE" : "DIALOGS/NEWS/COLLECT");
    for (std::size_t i = 0; i < RewardItems.size(); ++i) {
        RewardItems[i]->Object().SetActive(i < rewards.size());
        if (i < rewards.size())
            RewardItems[i]->SetResource(rewards[i], true);
    }
    return true;
}

void NewsDialog::OnContinueClick() {
    if (!BackendSession::TitleNews)
        return;
    TitleNewsItem news = *std::exchange(BackendSession::TitleNews, std::nullopt);
    Deeds::ReadNews(news);
    for (const auto& item : RewardItems)
        if (item->Object().IsActive())
            item->CreateResourceFloaters();
    CloseDialog();
}

NewsDialog& NewsDialog::Build(SceneObject& canvas) {
    auto& dialog = UI::Fill(canvas, "NewsDialog").Add<NewsDialog>();
    SceneObject& panel = UI::DialogPanel(dialog, UI::Plain(""), {1000, 740}, false);
    UI::CloseButton(panel).Clicked.Add(dialog, &NewsDialog::OnContinueClick);
    dialog.TitleText = UI::TitleOf(panel);
    dialog.MessageText = UI::Text(panel, UI::Plain(""), {0, 170}, {840, 190});
    SceneObject& rewards = UI::Row(panel, {0, -30}, {880, 200}, 10);
    for (int i = 0; i < MostRewards; ++i) {
        auto& item = ResourceItemUI::Look().Copy<ResourceItemUI>(&rewards);
        item.HideWhenCollected = false;
        dialog.RewardItems.push_back(item);
    }
    UI::KitButton& button = UI::GreenButton(panel, "DIALOGS/NEWS/CONTINUE", {0, -260}, {390, 140});
    button.Clicked.Add(dialog, &NewsDialog::OnContinueClick);
    dialog.ButtonLocalizer = button.Object().GetInChildren<Localiser>();
    return dialog;
}

}
