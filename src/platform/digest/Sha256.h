#pragma once

#include <QByteArray>

#include <memory>
#include <optional>
#include <stop_token>

class QString;
struct evp_md_ctx_st;

/// The SHA-256 of a large amount of data, fed piece by piece. It uses the processor's own instructions,
/// and is several times as fast as `QCryptographicHash`.
class Sha256
{
public:
    Sha256();

    /// Blocks while it reads. None when the file can't be read to its end, or on `stop`.
    static std::optional<QByteArray> ofFile(const QString& path, std::stop_token stop = {});

    void add(QByteArrayView data);

    /// Nothing may be added afterwards.
    QByteArray finish();

private:
    std::unique_ptr<evp_md_ctx_st, void (*)(evp_md_ctx_st*)> m_context;
};
