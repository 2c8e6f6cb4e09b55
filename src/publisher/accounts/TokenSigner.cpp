/*
 * Turns Claims into JSON Web Tokens signed with HS256 and back. The key lives in the signing_key
 * table, so tokens outlast a restart. verify() compares the signature itself, then lets the
 * library decode without checking, and last compares the purpose; whether the token has ended is
 * left to the caller.
 */
#include "publisher/accounts/TokenSigner.h"

#include "publisher/Store.h"

// The library predates OpenSSL 3.
#define OPENSSL_SUPPRESS_DEPRECATED
#include <jwt/jwt.hpp>
#include <sodium.h>

namespace publisher {
namespace {

constexpr int keySize = 32;

// Runs as one transaction, so that looking for a key and storing a new one belong together.
// Another key in the table would disable the tokens signed before.
QByteArray loadOrMakeKey(sqlite::Database& database)
{
    if (const auto key = database.value<QByteArray>("SELECT secret FROM signing_key"))
        return *key;
    QByteArray key(keySize, 0);
    randombytes_buf(key.data(), key.size());
    database.execute("INSERT INTO signing_key VALUES (?)", key);
    return key;
}

/// Checked before the library parses anything, and in constant time, which its own check is not.
bool isSignedWith(const std::string& key, const std::string& token)
{
    // The signature follows the last dot and covers all before it: in "aaa.bbb.ccc", "ccc" must be
    // the code for "aaa.bbb".
    const size_t dot = token.rfind('.');
    if (dot == std::string::npos)
        return false;
    const auto [mac, error] = jwt::HMACSign<jwt::algo::HS256>::sign(key, token.substr(0, dot));
    // Tokens use the URL alphabet without padding, so the 32 bytes of the code become 43
    // characters.
    const QByteArray expected = QByteArray::fromStdString(mac).toBase64(QByteArray::Base64UrlEncoding
                                                                        | QByteArray::OmitTrailingEquals);
    const std::string_view given = std::string_view(token).substr(dot + 1);
    // The lengths must agree first, as sodium_memcmp reads the same number of bytes from both
    // sides.
    return !error && std::ssize(given) == expected.size()
           && sodium_memcmp(given.data(), expected.constData(), given.size()) == 0;
}

} // namespace

TokenSigner::TokenSigner(Store& store) : m_key(store.transaction(loadOrMakeKey).toStdString()) {}

QString TokenSigner::sign(const Claims& claims) const
{
    jwt::jwt_object token{jwt::params::algorithm("HS256"), jwt::params::secret(m_key)};
    token.add_claim("aud", claims.purpose.toStdString())
        .add_claim("jti", claims.id.toStdString())
        .add_claim("sub", claims.account.toStdString())
        .add_claim("email", claims.email.toStdString())
        .add_claim("sid", claims.session.toStdString());
    // A missing "exp" stands for 0, and verify() turns it back into that.
    if (claims.ends > 0)
        token.add_claim("exp", claims.ends);
    return QString::fromStdString(token.signature());
}

std::optional<Claims> TokenSigner::verify(const QString& token, const QString& purpose) const
{
    const std::string encoded = token.toStdString();
    if (!isSignedWith(m_key, encoded))
        return std::nullopt;

    // Nothing is decoded before the signature has been found good. The library's own checks are
    // off, which also lets a token through that has ended.
    const auto decoded = jwt::decode(encoded, jwt::params::algorithms({"HS256"}), jwt::params::verify(false));
    const auto text = [&](const char* name) {
        return QString::fromStdString(decoded.payload().get_claim_value<std::string>(name));
    };
    const qint64 ends = decoded.has_claim("exp") ? decoded.payload().get_claim_value<qint64>("exp") : 0;
    const Claims claims{text("aud"), text("jti"), text("sub"), text("email"), text("sid"), ends};
    return claims.purpose == purpose ? std::optional(claims) : std::nullopt;
}

} // namespace publisher
