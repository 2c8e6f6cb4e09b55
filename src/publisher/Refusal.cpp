#include "publisher/Refusal.h"

namespace publisher {

Q_LOGGING_CATEGORY(serviceLog, "pellora.publisher")

Refusal::Refusal(Reason reason, const QString& message, QString field)
    : std::runtime_error(message.toStdString()), m_reason(reason), m_field(std::move(field))
{}

} // namespace publisher
