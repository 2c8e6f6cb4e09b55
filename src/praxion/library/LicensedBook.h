#pragma once

#include "praxion/library/LibraryBook.h"

#include <QFileInfo>

struct ServiceRequest;

/// A title that the service licenses to the account, and whose file is downloaded from it.
class LicensedBook : public LibraryBook, public std::enable_shared_from_this<LicensedBook>
{
public:
    using LibraryBook::LibraryBook;

    /// Takes a download from an earlier run.
    void adoptDownload(const QString& path) { setFilePath(path); }

    LXContentKindEnum contentKind() const override;
    bool containsPageLabels() const override;
    QString urlString() const override;
    QString linkTo(const LXBookLocation& location, const QString& pageLabel) const override;

    Task<> download(ProgressHandler progress, std::stop_token stop) override;
    void deleteFromDevice() override;
    Task<bool> versionCheck() override;
    Task<std::optional<LXImage>> loadCover() override;

    Task<PrintAllowance> getPrintAllowance() const override;
    Task<PrintAllowance> chargePrintJob(PrintJob job) const override;
    Task<PrintAllowance> refundPrintJob(qint64 jobId) const override;

    /// Calls the service about this title: the request's path goes on from the title's own.
    Task<QByteArray> fetch(ServiceRequest request) const;
    bool hasEmbeddedService() const;

protected:
    /// A download's name holds its checksum.
    QString fileVersion() const override { return QFileInfo(filePath()).fileName(); }

private:
    struct Transfer;

    QString servicePath() const { return "/api/titles/" + id(); }
    Task<TitleRecord> fetchRecord(std::stop_token stop) const;
    Task<> run(std::shared_ptr<Transfer> transfer);
    Task<QString> receiveFile(std::shared_ptr<Transfer> transfer);
    Task<> transferFile(std::shared_ptr<Transfer> transfer);
    Task<PrintAllowance> callPrinting(ServiceRequest request) const;

    std::shared_ptr<Transfer> m_transfer;
    bool m_isOutdated = false; ///< as far as is known
};
