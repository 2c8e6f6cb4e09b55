#pragma once

#include "features/reader/print/PrintRange.h"
#include "platform/Job.h"
#include "praxion/Book.h"

#include <QPointer>

class PopupToastViewController;
class QPrinter;
class ReaderHost;
class ViewerBookViewController;

/// Prints pages of one open title within its allowance: the print sheet, the system's dialog, and the
/// charge, which a job that fails or is cancelled gets back. Owned by the reader's screen.
class PrintCoordinator : public QObject
{
    Q_OBJECT

public:
    explicit PrintCoordinator(ReaderHost& host);

    /// By the last answer of the service, or until there is one by the title's own limit.
    bool canPrint() const;
    QString printTooltip() const;

    /// While one call awaits the service, another joins it.
    Job<> showPrintPage(QWidget* parent);

private:
    bool isForbidden() const;
    bool isAllowedAtAll() const;
    Job<> fetchAllowance();
    Job<> askForRange(QPointer<QWidget> parent);
    void choosePrinter(QWidget* parent, PrintRange range);
    Job<> print(QPointer<QWidget> parent, PrintRange range, std::shared_ptr<QPrinter> printer);
    void presentNotAllowed(QWidget* parent) const;

    const BookPtr m_book;
    const QPointer<ViewerBookViewController> m_view;
    std::optional<LXPageLabelCollection> m_pages;
    std::optional<PrintAllowance> m_allowance;
    PopupToastViewController* m_toast;
    LatestJob<> m_showing;
};
