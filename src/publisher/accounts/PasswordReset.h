#pragma once

#include <QString>

namespace publisher {

struct ServerOptions;

/// Gives an account a new password and answers it, also while the service runs in another process. Whoever
/// was signed in to the account no longer is. Throws std::exception if there is no such account in the data
/// folder.
QString resetPassword(const ServerOptions& options, const QString& email);

} // namespace publisher
