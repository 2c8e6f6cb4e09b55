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
    qint64 ends = 0;
};

/// Writes and checks JSON Web Tokens with a key that is made at the first start. Owned by Sessions.
class TokenSigner
{
public:
    explicit TokenSigner(Store& store);

    QString sign(const Claims& claims) const;
    /// None unless the token is ours, for this purpose, and still current.
    std::optional<Claims> verify(const QString& token, const QString& purpose) const;

private:
    Store& m_store;
    std::string m_key;
};

} // namespace publisher
