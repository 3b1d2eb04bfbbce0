#include "backend/PiggyBankPlan.h"

namespace ORVO {

void PiggyBankPlan::Renew(std::optional<PiggyBankProgress>& bank, int level, bool isPaid,
                          std::int64_t now) const {
    const std::int64_t end = (now / Day + Days) * Day; // at midnight
    if (bank && bank->HasUnlocked(level)) {
        const bool isForSale = !bank->Purchased && bank->Progress >= bank->Milestone1;
        const std::int64_t untilPaid = isForSale ? Day : 0; // the till may still be open
        const bool isOver = (bank->Purchased ? bank->CoolDownEndTime : bank->EndTime + untilPaid) < now;
        if (!isOver || (isPaid && isForSale))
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
