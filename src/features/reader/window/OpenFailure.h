#pragma once

#include "state/BookViewModel.h"

#include <QCoreApplication>

struct ReaderEnvironment;

/// Why a title did not open, in words for the student. A value, which outlives the reader that met it.
class OpenFailure
{
    Q_DECLARE_TR_FUNCTIONS(OpenFailure)

public:
    explicit OpenFailure(const std::exception& error);

    /// On the library's window, since the reader's is closed. Offers a new download where that would help.
    void present(const ReaderEnvironment& environment, const BookViewModelPtr& book) const;

private:
    QString m_message;
    bool m_offersDownload = false;
};
