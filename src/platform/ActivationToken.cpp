#include "platform/ActivationToken.h"

namespace {

/// Qt looks for it whenever it activates a window.
constexpr const char* variable = "XDG_ACTIVATION_TOKEN";

} // namespace

QByteArray activationToken()
{
    const QByteArray token = qgetenv(variable);
    return token.isEmpty() ? qgetenv("DESKTOP_STARTUP_ID") : token; // an older desktop sets only this
}

void useActivationToken(const QByteArray& token)
{
    if (!token.isEmpty())
        qputenv(variable, token);
}
