/*
 * Hashes data through OpenSSL's digest context: the constructor starts it, `add` feeds it and
 * `finish` ends it, while `ofFile` does all three for a file in pieces of 1 MiB, however large it
 * is.
 */
#include "platform/digest/Sha256.h"

#include <QFile>

#include <openssl/evp.h>

#include <stdexcept>

namespace {

constexpr qint64 chunkSize = 1 << 20;

void check(bool succeeded)
{
    if (!succeeded)
        throw std::runtime_error("SHA-256 is not available");
}

} // namespace

Sha256::Sha256() : m_context(EVP_MD_CTX_new(), EVP_MD_CTX_free)
{
    check(m_context && EVP_DigestInit(m_context.get(), EVP_sha256()));
}

std::optional<QByteArray> Sha256::ofFile(const QString& path, std::stop_token stop)
{
    QFile file(path);
    if (!file.open(QIODevice::ReadOnly))
        return std::nullopt;

    Sha256 hash;
    while (!file.atEnd()) {
        const QByteArray chunk = file.read(chunkSize);
        // The file is not at its end here, so an empty piece means that reading failed; the digest
        // of a part must not pass for that of the whole.
        if (chunk.isEmpty() || stop.stop_requested())
            return std::nullopt;
        hash.add(chunk);
    }
    return hash.finish();
}

void Sha256::add(QByteArrayView data)
{
    check(EVP_DigestUpdate(m_context.get(), data.data(), data.size()));
}

QByteArray Sha256::finish()
{
    QByteArray digest(EVP_MD_size(EVP_sha256()), 0);
    check(EVP_DigestFinal(m_context.get(), reinterpret_cast<uchar*>(digest.data()), nullptr));
    return digest;
}
