#include "publisher/Refusal.h"

namespace publisher {

Q_LOGGING_CATEGORY(serviceLog, "pellora.publisher")

Refusal::Refusal(Reason reason, const QString& message, QString field)
    : std::runtime_error(message.toStdString()), m_reason(reason), m_field(std::move(field))
{}

Refusal Refusal::of(const std::exception& failure)
{
    if (const auto* refusal = dynamic_cast<const Refusal*>(&failure))
        return *refusal;
    qCWarning(serviceLog) << "Could not answer a request:" << failure.what();
    return {Internal, tr("The publisher's service has a problem. Please try again later.")};
}

} // namespace publisher
