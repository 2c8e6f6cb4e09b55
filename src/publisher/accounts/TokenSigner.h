#pragma once

#include <QString>

#include <optional>

namespace publisher {

class Store;

/// What a token says.
struct Claims
{
    QString purpose; ///< so that one kind of token never passes for another
    QString id;
    QString account;
    QString email;
    QString session;
    qint64 ends = 0; ///< 0 if it lasts as long as the session
};

/// Writes and checks JSON Web Tokens with a key that is made at the first start. Owned by Sessions.
class TokenSigner
{
public:
    explicit TokenSigner(Store& store);

    QString sign(const Claims& claims) const;
    /// None unless the token is ours and for this purpose. It may have ended.
    std::optional<Claims> verify(const QString& token, const QString& purpose) const;

private:
    std::string m_key;
};

} // namespace publisher
