#pragma once

#include "platform/EventStream.h"
#include "platform/sqlite/Salvage.h"
#include "praxion/PraxionError.h"

#include <QCoreApplication>

/// The database of everything that the student would miss. Shared by the parts of one session, on
/// the main thread. It always opens: what can be read of a damaged file is carried into a new one, and where
/// no file can be had it works in memory; `failures` says so.
class Store
{
    Q_DECLARE_TR_FUNCTIONS(Store)

public:
    static constexpr QLatin1String inMemory{":memory:"};

    explicit Store(const QString& path);

    /// What went wrong at opening, if anything; then each failure of `read` and `write`.
    Stream<PraxionError> failures() const;

    /// Answers what `work` does, or an empty value if the database fails.
    template <class F>
    auto read(F work) -> std::invoke_result_t<F, sqlite::Database&>
    {
        try {
            return work(*m_database);
        } catch (const sqlite::Error& error) {
            report(describe(error));
            return std::invoke_result_t<F, sqlite::Database&>();
        }
    }

    /// As `read`, for a caller that has someone to tell: throws `PraxionError`.
    template <class F>
    auto readOrThrow(F work)
    {
        try {
            return work(*m_database);
        } catch (const sqlite::Error& error) {
            throw describe(error);
        }
    }

    /// Runs `work` as one transaction. Once this has answered true, the change survives a crash.
    bool write(const std::function<void(sqlite::Database&)>& work);

    /// As `write`, for a caller that has someone to tell: throws `PraxionError`.
    void writeOrThrow(const std::function<void(sqlite::Database&)>& work);

    /// As `write`, for what is typed but not yet saved: a failure is reported to nobody.
    bool writeDraft(const std::function<void(sqlite::Database&)>& work);

    /// Sends a failure of `writeOrThrow` to `failures`.
    void report(const PraxionError& error);

    /// Hurries what has been written onto the disk itself. Otherwise that takes up to two seconds.
    void flush();
    void releaseMemory();

private:
    static PraxionError describe(const sqlite::Error& error);
    static PraxionError describe(const sqlite::Damage& damage);
    void open(const QString& path);

    std::unique_ptr<sqlite::Database> m_database;
    std::optional<PraxionError> m_openingFailure;
    EventStream<PraxionError> m_failures;
};
