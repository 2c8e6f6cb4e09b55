#include "praxion/MentivaService.h"

#include "praxion/account/Account.h"

// A service belongs to one publisher, whose answer holds for all its brands.
Task<bool> MentivaService::isMentivaEnabled(LXBrandKeyEnum) const
{
    const QJsonObject features = co_await m_account->context().call({.path = "/api/features"});
    co_return features["practiceQuestions"].toBool();
}
