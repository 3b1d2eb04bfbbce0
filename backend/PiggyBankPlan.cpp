#include "backend/PiggyBankPlan.h"

namespace ORVO {

void PiggyBankPlan::Renew(std::optional<PiggyBankProgress>& bank, int level, bool isPaid,
                          std::int64_t now) const {
    const std::int64_t end = (now / Day + Days) * Day; // at midnight
    if (bank && bank->HasUnlocked(level)) {
        const bool isOver = (bank->Purchased ? bank->CoolDownEndTime : bank->EndTime) < now;
        if (!isOver || (isPaid && bank->Progress >= bank->Milestone1))
            return;
    }
    PiggyBankProgress next = *this;
    if (bank && bank->ShownRewardDialog)
        next.TakeIntroReward();
    if (bank && bank->HasUnlocked(level) && !bank->Purchased)
        next.PiggyBanksSinceLastPurchase = bank->PiggyBanksSinceLastPurchase + 1;
    next.EndTime = end;
    bank = std::move(next);
}

}
