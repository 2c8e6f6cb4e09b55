#pragma once

#include "clients/MockBook.h"
#include "platform/Job.h"

/// A title whose download moves only when the test says so.
class SlowBook : public MockBook
{
public:
    explicit SlowBook(const QString& title);

    bool isDownloaded() const override { return m_isDownloaded; }
    Task<> download(ProgressHandler progress, std::stop_token stop) override;

    void report(double fraction);
    void arrive();
    void fail() { m_end.resolve(); }

private:
    ProgressHandler m_progress;
    Deferred<> m_end;
    bool m_isDownloaded = false;
};
