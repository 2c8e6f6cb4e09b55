#pragma once

#include <QJsonObject>

namespace publisher {

class Store;
struct Title;

/// The pages that each account has printed of each title. Owned by the Service. The caller has
/// checked the licence; failures are Refusals.
class PrintLedger
{
public:
    struct Job
    {
        int pages = 0;
        QString firstLabel;
        QString lastLabel;
    };

    explicit PrintLedger(Store& store);

    /// The limit, what is left of it, and the history, as the call answers them.
    QJsonObject allowance(const QString& account, const Title& title);
    /// Answers the job's id.
    qint64 charge(const QString& account, const Title& title, const Job& job);
    void refund(const QString& account, const Title& title, qint64 jobId);

private:
    qint64 pagesUsed(const QString& account, const Title& title);

    Store& m_store;
};

} // namespace publisher
