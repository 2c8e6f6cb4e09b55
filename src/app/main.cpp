#include "app/Application.h"
#include "app/LaunchArguments.h"
#include "core/FatalAlert.h"
#include "platform/SingleInstance.h"

#include <QApplication>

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

    Application application;
    application.open(documents);
    instance.launches.subscribe(
        &application, [&](const QStringList& urls) { application.reopen(QUrl::fromStringList(urls)); });
    QObject::connect(&application, &Application::terminated, [] { QApplication::exit(EXIT_SUCCESS); });
    return QApplication::exec();
}
