/*
 * Starts the program in stages, some of which can end it early. Arguments become URLs, which an
 * instance already running may take over; then the shared home must be claimed, or taken from
 * another computer with the student's consent. Only after that is the application made and its
 * documents opened. From there signals drive it: later launches reopen documents, a request for
 * the home makes it quit, and once everything is saved, the rest of the ending gets two seconds.
 */
#include "app/Application.h"
#include "app/DesktopEntry.h"
#include "app/LaunchArguments.h"
#include "core/BrandImages.h"
#include "core/FatalAlert.h"
#include "core/JSONAppConfiguration.h"
#include "core/Theme.h"
#include "platform/Appearance.h"
#include "platform/SharedHome.h"
#include "platform/SingleInstance.h"
#include "platform/process/ConfinedProcess.h"
#include "platform/sqlite/Database.h"

#include <QApplication>
#include <QMessageBox>
#include <QPushButton>

#include "platform/Scheduler.h"
#include <thread>

namespace {

constexpr std::chrono::seconds longestEnding{2};

/// Until start-up is over.
constexpr std::chrono::seconds registrationWait{3};

bool confirm(const QString& title, const QString& text, const QString& choice)
{
    QMessageBox question(QMessageBox::NoIcon, QCoreApplication::applicationName(), title);
    question.setIconPixmap(applicationIcon().pixmap(64));
    question.setTextFormat(Qt::PlainText);
    question.setInformativeText(text);
    const QAbstractButton* goOn = question.addButton(choice, QMessageBox::AcceptRole);
    question.addButton(Application::tr("Cancel"), QMessageBox::RejectRole);
    question.exec();
    // Only the accept button counts as yes. Cancel, Escape and closing the box all mean no.
    return question.clickedButton() == goOn;
}

/// False if the student leaves the home to the computer that has it.
bool takeOver(SharedHome& home)
{
    // The question comes before the application object exists, so the look of the box is set up
    // here.
    installTheme();
    Appearance::shared().followDesktop();
    const JSONAppConfiguration brand; // applies the appearance that the student chose
    const auto holder = [&home] {
        const QString name = home.holder();
        return name.isEmpty() ? Application::tr("another computer") : name;
    };
    if (!confirm(Application::tr("Pellora is already running on %1.").arg(holder()),
                 Application::tr("If you continue here, it quits there. All that you have written is kept."),
                 Application::tr("Continue Here")))
        return false;
    // A failed attempt asks again with the holder's name read anew, until the home is taken or the
    // student cancels.
    while (!home.takeOver()) {
        if (!confirm(
                Application::tr("Pellora could not quit on %1.").arg(holder()),
                Application::tr("The disk may be full, and something that you wrote there not yet saved. "
                                "Make room on the disk and try again, or continue there."),
                Application::tr("Try Again")))
            return false;
    }
    return true;
}

/// Ending waits for the work under way, which a title can make as long as it likes.
void boundEnding()
{
    ConfinedProcess::killAll();
    // If main returns sooner, the process ends and the detached thread with it. Otherwise `_Exit`
    // ends it without destructors or exit handlers, so no unfinished work can hold it up.
    std::thread([] {
        std::this_thread::sleep_for(longestEnding);
        std::_Exit(EXIT_SUCCESS);
    }).detach();
}

} // namespace

int main(int argc, char** argv)
{
    Application::prepareProcess();
    const QApplication eventLoop(argc, argv);
    const QList<QUrl> documents = urlsOfArguments(QApplication::arguments().mid(1));

    SingleInstance instance;
    switch (instance.claim(QUrl::toStringList(documents, QUrl::FullyEncoded))) {
    case SingleInstance::Role::HandedOver:
        return EXIT_SUCCESS;
    case SingleInstance::Role::Unanswered:
        presentFatalError(Application::tr("Pellora is already running, but does not answer."));
    case SingleInstance::Role::First:
        break;
    }

    static SharedHome home; // outlives every database
    if (!home.claim() && !takeOver(home))
        return EXIT_SUCCESS;
    // Set before the application is made, so that it is in place when the documents open. The home
    // is static, so the hook never refers to a dead local.
    sqlite::Database::beforeCommit = [] { home.endIfTaken(); };

    Application application;
    application.open(documents);
    callAfter(registrationWait, &application, [] { DesktopEntry::registerLinkScheme(); });
    instance.launches.subscribe(
        &application, [&](const QStringList& urls) { application.reopen(QUrl::fromStringList(urls)); });
    home.wanted.subscribe(&application, [&] {
        // Quitting can be refused. This computer then keeps the home and the program runs on.
        if (!application.quit())
            home.keep();
    });
    // Stops before the time limit starts, as slots run in the order of connection.
    QObject::connect(&application, &Application::savedForTermination, &instance,
                     &SingleInstance::stopListening);
    QObject::connect(&application, &Application::savedForTermination, boundEnding);
    QObject::connect(&application, &Application::terminated, [] { QApplication::exit(EXIT_SUCCESS); });
    return QApplication::exec();
}
