/*
 * Takes a print request from the command or the menu row through to the printer or a PDF file. A
 * request passes the checks on title and network, fetches page labels and allowance afresh, and
 * opens the range sheet; the chosen range goes to the system's dialog, and accepting that starts
 * the job. Each new allowance from the service lands in `m_allowance`, which the command, the menu
 * row and the tooltip read. A job is charged before its pages are printed and refunded if printing
 * throws. `print` relies on `m_pages`, which `askForRange` fills before the sheet can open.
 */
#include "features/reader/print/PrintCoordinator.h"

#include "clients/NetworkMonitorClient.h"
#include "core/Colors.h"
#include "core/Log.h"
#include "features/reader/model/ReaderViewModel.h"
#include "features/reader/panels/ReaderHost.h"
#include "features/reader/print/PercentBasedPrintViewController.h"
#include "platform/Announcements.h"
#include "praxion/PraxionError.h"
#include "praxion/ViewerBookViewController.h"
#include "state/ErrorMessage.h"
#include "ui/popups/PopupToastViewController.h"
#include "ui/sheets/Question.h"
#include "ui/sheets/SheetTitlebarViewController.h"
#include "ui/support/Icons.h"

#include <QApplication>
#include <QComboBox>
#include <QDir>
#include <QFileInfo>
#include <QLabel>
#include <QLineEdit>
#include <QPrintDialog>
#include <QPrinter>
#include <QRegularExpression>

namespace {

/// Qt reports success even when the disk fills up during the last sheet.
bool isWholePdf(const QString& path)
{
    // The ending is six bytes long, so a file of 1000 bytes is read from offset 994. A file
    // shorter than that is read from its start and cannot match, and one that does not open counts
    // as incomplete too.
    const QByteArray ending = "%%EOF\n";
    QFile file(path);
    return file.open(QIODevice::ReadOnly) && file.seek(std::max<qint64>(0, file.size() - ending.size()))
           && file.read(ending.size()) == ending;
}

/// Qt suggests only a folder on Wayland, and names that other systems and most USB sticks refuse.
void suggestFileName(QPrintDialog& dialog, QString title)
{
    // Each refused character becomes a space and `simplified` then joins the runs, so "A/B: C" is
    // suggested as "A B C.pdf". The cut at 80 characters comes before the ending is added, which
    // therefore survives. A dialog without a field of this object name keeps its own suggestion.
    static const QRegularExpression refused(R"([/\\:*?"<>|])");
    if (auto* path = dialog.findChild<QLineEdit*>("filename"))
        path->setText(QDir::home().filePath(title.replace(refused, " ").simplified().left(80) + ".pdf"));
}

/// Of a list that has a label, a screen reader says the label but not the choice.
void haveChoicesSpoken(const QPrintDialog& dialog)
{
    for (auto* label : dialog.findChildren<QLabel*>()) {
        const auto* choices = qobject_cast<QComboBox*>(label->buddy());
        if (!choices)
            continue;
        // The choice becomes part of the label's accessible name, without the mnemonic's
        // ampersand: "&Paper" with "A4" chosen gives "Paper A4".
        const auto nameWith = [label](const QString& choice) {
            label->setAccessibleName(label->text().remove('&') + ' ' + choice);
        };
        // Needed once by hand, because the signal below comes only when the choice changes.
        nameWith(choices->currentText());
        QObject::connect(choices, &QComboBox::currentTextChanged, label, nameWith);
        // `textActivated` comes only from the user, so a choice that the dialog changes by itself
        // renames the label without being spoken.
        QObject::connect(choices, &QComboBox::textActivated, label, announceForAccessibility);
    }
}

Task<> printPages(QPointer<ViewerBookViewController> view, PrintRange range,
                  std::shared_ptr<QPrinter> printer)
{
    // The reader may have been closed while the charge was awaited. Throwing, rather than
    // returning, makes `printCharged` refund the job.
    if (!view)
        throw Cancelled();
    co_await view->print(range.first, range.last, printer);
    // The file name is empty when the job goes to a real printer, and then there is nothing to
    // check. An incomplete file is thrown as a failure so that it is refunded like any other.
    if (const QString path = printer->outputFileName(); !path.isEmpty() && !isWholePdf(path)) {
        throw PraxionError::taskFailed(
            LXTaskErrorDomainEnum::Storage, PraxionError::WriteFailed,
            PrintCoordinator::tr("The file could not be written. Check that the disk has room."));
    }
}

/// A task rather than a job: if the reader is closed on the way, the refund must still be made.
Task<PrintAllowance> printCharged(BookPtr book, PrintJob job, std::function<Task<>()> print)
{
    // This stands outside the `try`: if the charge itself fails, the exception goes straight to
    // the caller, with nothing printed and nothing to refund.
    const PrintAllowance charged = co_await book->chargePrintJob(job);
    std::exception_ptr failure;
    try {
        co_await print();
        co_return charged;
    } catch (...) {
        // C++ does not allow `co_await` inside a handler, so the exception is kept here and the
        // refund is awaited after the block.
        failure = std::current_exception();
    }
    try {
        // The first entry of the history that came with the charge is taken to be this job.
        co_await book->refundPrintJob(charged.history.value(0).id);
    } catch (const PraxionError& error) {
        // Logged only, so that the caller still learns why the printing failed and not why the
        // refund did.
        logMessage("⚠️ A failed print job could not be refunded: " + error.message());
    }
    std::rethrow_exception(failure);
}

void presentFailure(QWidget* parent, const std::exception& error)
{
    const ErrorMessage message = errorMessage(PrintCoordinator::tr("Printing failed"), error);
    presentError(parent, message.title, message.description);
}

} // namespace

PrintCoordinator::PrintCoordinator(ReaderHost& host)
    : m_book(host.reader.bookViewModel->book), m_view(&host.reader.navigationProtocol),
      m_toast(new PopupToastViewController(this))
{
    const auto show = [this, &host] { showPrintPage(&host.screen); };
    // The state is worked out in a lambda, as it is for the menu row below, because `m_allowance`
    // changes after this constructor has run.
    host.commands.add(Command::PrintBook, show, [this, &host] {
        return CommandState{.enabled = canPrint(),
                            .explain = [this, &host] { presentNotAllowed(&host.screen); }};
    });
    host.moreMenu.offer(
        MoreOptionsMenuCoordinator::Item::Print, this,
        [this] {
            return MenuRows::Row{tr("Print"), "icon_print", printTooltip(), canPrint()};
        },
        show);
    // An early answer lets the menu say that the limit is reached before anyone tries to print. No
    // allowance is known yet, so this test goes by the limit in the metadata.
    if (isAllowedAtAll())
        fetchAllowance();
}

Job<> PrintCoordinator::fetchAllowance()
{
    try {
        m_allowance = co_await m_book->getPrintAllowance();
    } catch (const PraxionError&) {
        // It is asked for again when the student wants to print.
    }
}

bool PrintCoordinator::isForbidden() const
{
    // Only a limit of 0 forbids printing. A limit of 20 that has been used up is no ban;
    // `canPrint` finds that out through `allows(1)`.
    return m_allowance ? m_allowance->limit == 0 : m_book->metadata()->getPrintLimit() == 0;
}

bool PrintCoordinator::isAllowedAtAll() const
{
    return !isForbidden() && !m_book->isSideLoaded() && m_book->containsPageLabels();
}

bool PrintCoordinator::canPrint() const
{
    // Until the service has answered, a title that may be printed at all counts as printable.
    // `askForRange` tests this again with a fresh answer.
    return isAllowedAtAll() && (!m_allowance || m_allowance->allows(1));
}

QString PrintCoordinator::printTooltip() const
{
    if (!isAllowedAtAll())
        return tr("Printing is not available for this title");
    return canPrint() ? tr("Printing Available") : tr("Printing limit reached");
}

Job<> PrintCoordinator::showPrintPage(QWidget* parent)
{
    // The job ends once the sheet has been opened, so it covers the checks and the fetching but
    // not the dialog or the printing that follow.
    if (!m_showing.isRunning())
        m_showing = askForRange(parent);
    return m_showing;
}

Job<> PrintCoordinator::askForRange(QPointer<QWidget> parent)
{
    // The tests that need no answer from the service come first, so a title that cannot be printed
    // is refused even when offline.
    if (!isAllowedAtAll()) {
        presentNotAllowed(parent);
        co_return;
    }
    if (!dependency<NetworkMonitorClient>().isOnline()) {
        presentAlert(parent, tr("You are offline"),
                     tr("You need to be online to print. Please connect to a network and try again."));
        co_return;
    }
    try {
        m_pages = co_await m_book->getPageLabels();
        m_allowance = co_await m_book->getPrintAllowance();
    } catch (const std::exception& error) {
        presentFailure(parent, error);
        co_return;
    }
    // Tested again because the wait may have changed everything: the fresh allowance may be used
    // up, and the book view may be gone. The sheet below needs both the labels and the view.
    if (!canPrint() || !m_pages || !m_view) {
        presentNotAllowed(parent);
        co_return;
    }

    auto* sheet =
        new PercentBasedPrintViewController(*m_pages, *m_allowance, m_book->pageLabel(m_view->destination()));
    // Queued, so that the sheet finishes its own handling of the signal before the printer dialog
    // is created.
    connect(
        sheet, &PercentBasedPrintViewController::rangeChosen, this,
        [this, parent](PrintRange range) { choosePrinter(parent, range); }, Qt::QueuedConnection);
    SheetTitlebarViewController::show(parent, sheet, tr("Print Pages"), {.owner = this});
}

void PrintCoordinator::presentNotAllowed(QWidget* parent) const
{
    QString reason = tr("You have printed all the pages that the publisher allows for this title.");
    // The first reason that fits wins: an imported book that also lacks page labels is explained
    // as imported.
    if (m_book->isSideLoaded())
        reason = tr("Imported books can be read, searched and listened to, but not printed.");
    else if (isForbidden())
        reason = tr("The publisher does not offer pages of this title for printing.");
    else if (!m_book->containsPageLabels())
        reason = tr("Pages are chosen by their printed numbers, and this title has none.");
    presentAlert(parent, printTooltip(), reason);
}

void PrintCoordinator::choosePrinter(QWidget* parent, PrintRange range)
{
    // The dialog holds only a bare pointer to the printer. The two lambdas connected below share
    // its ownership, and the second hands it on to `print`, which goes on after the dialog has
    // deleted itself.
    const auto printer = std::make_shared<QPrinter>(QPrinter::HighResolution);
    printer->setDocName(m_book->title());

    // The pages have been chosen already, by their labels.
    auto* dialog = new QPrintDialog(printer.get(), parent);
    // `setOptions` replaces Qt's default set, so the dialog's own page range, which is part of
    // that set, is switched off.
    dialog->setOptions(QPrintDialog::PrintToFile | QPrintDialog::PrintShowPageSize);
    suggestFileName(*dialog, m_book->title());
    haveChoicesSpoken(*dialog);
    dialog->setAttribute(Qt::WA_DeleteOnClose);
    // Once the coordinator is gone nothing would answer `accepted`, so the dialog is turned down
    // along with it.
    connect(this, &QObject::destroyed, dialog, [dialog, printer] { dialog->reject(); });
    connect(dialog, &QDialog::accepted, this,
            [this, parent = QPointer(parent), range, printer] { print(parent, range, printer); });
    dialog->open();
}

Job<> PrintCoordinator::print(QPointer<QWidget> parent, PrintRange range, std::shared_ptr<QPrinter> printer)
{
    // The job is recorded by printed labels but counted by ids: from id 14 to id 18 is 5 pages,
    // even if the labels run from "xii" to "3".
    const PrintJob job{m_pages->getPageLabel(range.first), m_pages->getPageLabel(range.last),
                       range.pageCount()};
    // A message about work still under way does not dismiss itself, since nobody knows how long
    // the work takes; one that reports the end does.
    const auto showToast = [&](const QString& message, bool isDone = true) {
        announceForAccessibility(message);
        m_toast->showMessage({.message = message,
                              .firstTitle = tr("Close"),
                              .image = iconPixmap("icon_print", {48, 48}, Colors::PaletteBrandPrimary,
                                                  qApp->devicePixelRatio()),
                              .isPassing = true,
                              .dismissesItself = isDone},
                             parent);
    };

    showToast(tr("Preparing the pages for printing…"), false);
    try {
        // The allowance is replaced only on success. If the job fails, the exception skips the
        // assignment and the value from before the charge stays, which matches the refund.
        // `std::bind` copies its arguments, so the call owns its share of the printer.
        m_allowance = co_await printCharged(m_book, job, std::bind(printPages, m_view, range, printer));
        showToast(
            printer->outputFileName().isEmpty()
                ? tr("The pages were sent to the printer.")
                : tr("The pages were saved as “%1”.").arg(QFileInfo(printer->outputFileName()).fileName()));
    } catch (const std::exception& error) {
        // The message about preparing the pages would otherwise stay up beside the error.
        m_toast->closePopup();
        presentFailure(parent, error);
    }
}
