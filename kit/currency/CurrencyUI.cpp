#include "kit/currency/CurrencyUI.h"

#include "kit/StringUtils.h"
#include "kit/dialogs/Dialog.h"
#include "kit/dialogs/Dialogs.h"
#include "kit/rewards/RewardHome.h"
#include "kit/rewards/TakesEveryTap.h"
#include "platform/Animator.h"
#include "platform/Controls.h"
#include "platform/Engine.h"
#include "platform/Label.h"
#include "platform/Scenes.h"
#include "platform/Stages.h"
#include "session/Player.h"
#include "session/ServerTime.h"

#include <algorithm>
#include <cmath>

namespace ORVO {

Ref<CurrencyUI> CurrencyUI::Instance;

namespace {

constexpr float HiddenY = 130;
BusyCounter brought("Currencies");

void ShowIf(const Ref<Label>& label, bool shown) { label->Object().SetActive(shown); }
void ShowIf(const Ref<Image>& image, bool shown) { image->Object().SetActive(shown); }

}

void CurrencyUI::OnCreate() {
    Instance = this;
    Object().Add<CanvasGroup>();
    Hide(false);
    diamondsBarOriginalPosition = Diamonds.Bar->Rect()->AnchoredPosition();
    Dialogs::Covered.Add(*this, [this](bool covered) {
        if (covered)
            landsUntil = 0;
    });
}

void CurrencyUI::Show(bool animated, bool endOfLevel) {
    if (Scenes::ActiveName() == "Welcome")
        return;
    showing = true;
    Vec2 diamonds = diamondsBarOriginalPosition;
    if (endOfLevel) {
        Vec2 window = Stages::WindowSize();
        diamonds.X = window.X / window.Y >= 1.7777778f ? -275.f : -260.f;
    }
    Diamonds.Bar->Rect()->SetAnchoredPosition(diamonds);
    Slide(animated);
}

void CurrencyUI::Hide(bool animated) {
    showing = false;
    Slide(animated);
}

BusyCounter::Guard CurrencyUI::Bring(const char* holder) { return brought.Take(holder); }

void CurrencyUI::StayFor(double seconds) {
    landing = Bring("landing");
    landsUntil = std::max(landsUntil, Time::Game() + seconds);
}

void CurrencyUI::Slide(bool animated) {
    inView = showing || brought.Busy();
    float y = inView ? 0 : HiddenY;
    if (animated)
        AnchorYTo(*Object().Rect(), y, 0.5).With(Ease::InOutSine);
    else
        Object().Rect()->SetAnchoredPosition({0, y});
}

void CurrencyUI::ShowWorldElements() { Lives.Bar->SetActive(true); }

// It has brought them, and a tap is meant for it.
static bool IsPresentOpen() {
    if (!Dialogs::AnyOpen())
        return false;
    for (const TakesEveryTap* present : Scenes::All<TakesEveryTap>(true))
        if (present->Get<Dialog>()->Opened)
            return true;
    return false;
}

void CurrencyUI::OnUpdate() {
    Get<CanvasGroup>()->Interactable = !IsPresentOpen();
    if (Time::Game() >= landsUntil)
        landing.Release();
    if (inView != (showing || brought.Busy()))
        Slide(true);
    ShowLives();
    Coins.Amount->SetText(StringUtils::GetNumberString(Player::Instance.Coins.GetDisplayValue()));
    Diamonds.Amount->SetText(ToText(Player::Instance.Diamonds.GetDisplayValue()));
    ShowIf(AddDiamondsPlus, bool(RewardHome::Instance));
}

void CurrencyUI::ShowLives() {
    Player& player = Player::Instance;
    std::int64_t now = BackendSession::GetServerTimeMilliseconds();
    std::int64_t unlimitedUntil = player.Buffs.UnlimitedLives;
    bool unlimited = unlimitedUntil >= now;
    bool full = !unlimited && player.LivesAreFull();

    ShowIf(UnlimitedLives, unlimited);
    ShowIf(Lives.Amount, !unlimited);
    ShowIf(LivesFullText, full);
    ShowIf(LivesTimerText, !full);
    if (unlimited)
        LivesTimerText->SetText(StringUtils::MilisecondsToTimeString(unlimitedUntil - now, 2));
    else {
        Lives.Amount->SetText(ToText(player.GetDisplayLives()));
        if (!full)
            LivesTimerText->SetText(StringUtils::MilisecondsToTimeString(player.TimeTillNextLife(), 2));
    }

    const RewardHome* home = RewardHome::Instance.Get();
    bool canAdd = !unlimited && !full && home;
    bool envelope = canAdd && home->HasLivesMail();
    ShowIf(AddLivesEnvelope, envelope);
    ShowIf(AddLivesPlus, canAdd && !envelope);
}

void CurrencyUI::OnAddLivesClick() {
    if (RewardHome::Instance)
        RewardHome::Instance->GetLives();
}

void CurrencyUI::OnAddCoinsClick() { Player::NeedsCoins.Raise("currency_bar"); }

void CurrencyUI::OnAddDiamondsClick() {
    if (RewardHome::Instance)
        RewardHome::Instance->GetDiamonds();
}

const CurrencyUI::Counter& CurrencyUI::Of(CurrencyType type) const {
    return type == CurrencyType::Life ? Lives : type == CurrencyType::Diamond ? Diamonds : Coins;
}

Vec3 CurrencyUI::GetCurrencyPosition(CurrencyType type) const { return Of(type).Icon->Object().Position(); }

void CurrencyUI::CreateFloatersToCurrency(const Resource& resource, int valuePerFloater, Vec3 from,
                                          float flyTime, int maxFloaters) {
    if (resource.ResourceType != ResourceType::Collectable && resource.ResourceType != ResourceType::Currency)
        return;
    struct Known {
        const char* Id;
        CurrencyType Type;
    };
    for (const Known& known :
         {Known{Currency::Coins, CurrencyType::Coin}, Known{Currency::Diamonds, CurrencyType::Diamond},
          Known{Currency::Lives, CurrencyType::Life}})
        if (resource.ID == known.Id)
            CreateFloatersToCurrency(known.Type, resource.Amount, valuePerFloater, from, flyTime,
                                     maxFloaters);
}

void CurrencyUI::CreateFloatersToCurrency(CurrencyType type, int totalValue, int valuePerFloater, Vec3 from,
                                          float flyTime, int maxFloaters, const Sprite* customIcon) {
    CreateFloaters(type, totalValue, valuePerFloater, from, GetCurrencyPosition(type), flyTime, maxFloaters,
                   true, customIcon);
}

void CurrencyUI::CreateFloatersFromCurrency(CurrencyType type, int totalValue, int valuePerFloater, Vec3 to,
                                            float flyTime, int maxFloaters) {
    CreateFloaters(type, totalValue, valuePerFloater, GetCurrencyPosition(type), to, flyTime, maxFloaters,
                   false, nullptr);
}

void CurrencyUI::CreateFloaters(CurrencyType type, int totalValue, int valuePerFloater, Vec3 from, Vec3 to,
                                float flyTime, int maxFloaters, bool toBar, const Sprite* customIcon) {
    if (totalValue / valuePerFloater > maxFloaters)
        valuePerFloater = (totalValue + maxFloaters - 1) / maxFloaters;
    FloaterManager& pool = *Of(type).Floaters;
    Sequence stream(*this);
    const int count = (totalValue + valuePerFloater - 1) / valuePerFloater;
    for (int i = 0; i < count; ++i) {
        int value = std::min(totalValue - i * valuePerFloater, valuePerFloater);
        if (!toBar && i > 0)
            stream.Pause(0.07);
        stream.Call([this, &pool, type, value, from, to, flyTime, toBar, customIcon, i, count] {
            auto& floater = static_cast<CurrencyFloater&>(pool.GetUnusedFloater());
            floater.OnTargetReached = [this](FloaterBase& landed) {
                OnFloaterLanded(static_cast<CurrencyFloater&>(landed));
            };
            floater.Type = type;
            // A pooled floater may still show the icon of its former flight.
            floater.FloaterImage->Picture =
                customIcon ? customIcon
                           : pool.FloaterTemplate->Prototype<CurrencyFloater>().FloaterImage->Picture;
            floater.Value = float(toBar ? value : -value);
            if (!toBar || count == 1)
                return floater.FlyFromTo(from, to, flyTime, Ease::OutCubic, Ease::InCubic);
            // All round, at the golden angle, so that no two take the same way.
            const float angle = float(i) * 2.4f, far = 60 + 60 * float(i % 4) / 3;
            floater.BurstAndFly(from, {far * std::cos(angle), far * std::sin(angle)}, float(i) * 0.05f, to,
                                flyTime);
        });
        if (toBar)
            ++onTheirWay;
    }
}

void CurrencyUI::OnFloaterLanded(const CurrencyFloater& floater) {
    int value = int(floater.Value);
    if (value <= 0)
        return;
    --onTheirWay;
    Player& player = Player::Instance;
    if (floater.Type == CurrencyType::Coin)
        player.Coins.AddDisplay(value);
    else if (floater.Type == CurrencyType::Diamond)
        player.Diamonds.AddDisplay(value);
    else
        player.Lives.AddDisplay(value);
    SceneObject& number = Of(floater.Type).Amount->Object();
    number.SetLocalScale(1.25f);
    ScaleTo(number, 1, 0.15).With(Ease::OutSine);
    Flash(floater.Type);
}

void CurrencyUI::Flash(CurrencyType type) {
    Image& icon = *Of(type).Icon;
    Sequence(icon)
        .Append(ScaleTo(icon.Object(), 1.3f, 0.1).With(Ease::InSine))
        .Join(MaterialTo(icon, "_FlashAmount", 0.4f, 0.1))
        .Append(ScaleTo(icon.Object(), 1, 0.1).With(Ease::OutSine))
        .Join(MaterialTo(icon, "_FlashAmount", 0, 0.1));
    Of(type).Burst->Play();
}

void CurrencyUI::SendItem(const Sprite* sprite, Vec3 from, SceneObject& to, float flyTime,
                          void (*landed)(SceneObject& target)) {
    auto& floater = static_cast<Floater&>(ItemFloaters->GetUnusedFloater());
    floater.Image->Picture = sprite;
    floater.JumpPower = 200 * Canvas::UnitSize();
    floater.OnTargetReached = [target = Ref(to), landed](FloaterBase&) {
        if (target)
            landed(*target);
    };
    floater.FlyFromTo(from, to.Position(), flyTime);
}

void CurrencyUI::CreateItemFloater(const Sprite* sprite, Vec3 from, float flyTime) {
    if (!RewardHome::Instance)
        return;
    // The display may be hidden behind the dialog in which the item was won.
    SceneObject& button = RewardHome::Instance->ItemTarget();
    ScaleTo(*button.Parent(), 1, 0.3);
    SendItem(sprite, from, button, flyTime, [](SceneObject& play) {
        Sequence(play).Append(ScaleTo(play, 1.2f, 0.15)).Append(ScaleTo(play, 1, 0.15));
    });
}

void CurrencyUI::CreateUpgradeFloater(const Sprite* sprite, Vec3 from, float flyTime) {
    if (RewardHome::Instance)
        SendItem(sprite, from, RewardHome::Instance->UpgradeTarget(), flyTime,
                 [](SceneObject& book) { book.Get<Animator>()->SetTrigger("New"); });
}

}
