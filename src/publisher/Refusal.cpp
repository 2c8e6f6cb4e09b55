#include "publisher/Refusal.h"

namespace publisher {

Q_LOGGING_CATEGORY(serviceLog, "pellora.publisher")

Refusal::Refusal(Reason reason, const QString& message)
    : std::runtime_error(message.toStdString()), m_reason(reason)
{}

} // namespace publisher
