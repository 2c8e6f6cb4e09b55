/*
 * Starts the service from the command line, or sets one account's new password and ends.
 * Termination signals are blocked first, the options are read and checked, and then the server
 * runs while the main thread waits for a signal and looks at the catalogue between waits. Errors
 * in the options or at the start are thrown as exceptions, which main() prints before it returns a
 * failure code.
 */
#include "platform/process/ConfinedProcess.h"
#include "publisher/Server.h"
#include "publisher/accounts/PasswordReset.h"

#include <QCommandLineParser>
#include <QCoreApplication>
#include <QDir>
#include <QStandardPaths>

#include <csignal>
#include <iostream>

namespace {

const QString newPassword = "new-password";

void describeOptions(QCommandLineParser& parser)
{
    const QString home = QStandardPaths::writableLocation(QStandardPaths::GenericDataLocation) + "/Pellora";
    parser.setApplicationDescription("The publisher's service for Pellora. Prints its address, for "
                                     "PELLORA_SERVICE_URL, and runs until it is interrupted.");
    parser.addHelpOption();
    parser.addVersionOption();
    parser.addOptions({
        {"data", "Where accounts and licences are kept.", "folder", home + "/Publisher"},
        {"catalog", "The titles to offer.", "folder", home + "/Catalog"},
        {"no-samples", "Leave out the sample titles."},
        {newPassword,
         "Give the account with this email address a new password, print it, and end. The service may go on "
         "running meanwhile.",
         "email"},
        {"port", "The loopback port; by default the previous one, or any that is free.", "number", "0"},
        {"public-url", "The HTTPS address of a proxy in front of the service.", "address"},
        {"download-rate", "Slow each download to this many kilobytes a second.", "number", "0"},
        {"latency", "Wait this many milliseconds before each answer.", "number", "0"},
    });
}

publisher::ServerOptions readOptions(const QCommandLineParser& parser)
{
    // Shared by all numeric options. toUShort() fails on empty text, on "-1" and on "70000", so a
    // typing error ends the program instead of passing as 0.
    const auto number = [&](const QString& name) {
        bool isNumber = false;
        const quint16 value = parser.value(name).toUShort(&isNumber);
        if (!isNumber)
            throw std::runtime_error("--" + name.toStdString() + " takes a number from 0 to 65535");
        return value;
    };
    // A folder named by the user is held to stricter rules than the default one, which may not
    // exist yet. The rate is turned into bytes a second: 200 becomes 200000, and the largest
    // input, 65535, still fits an int.
    publisher::ServerOptions options{.dataFolder = parser.value("data"),
                                     .catalogFolders = {parser.value("catalog")},
                                     .refusesUnknownFolders = parser.isSet("catalog"),
                                     .port = number("port"),
                                     .publicUrl = QUrl(parser.value("public-url")),
                                     .downloadRate = number("download-rate") * 1000,
                                     .latency = std::chrono::milliseconds(number("latency"))};
    // Also catches an empty address, whose scheme is empty.
    if (parser.isSet("public-url") && options.publicUrl.scheme() != "https")
        throw std::runtime_error("--public-url takes an https:// address");
    if (!parser.isSet("catalog"))
        QDir().mkpath(parser.value("catalog")); // so that people find the place for their books
    // Put in front, so the samples' folder comes before the user's own.
    if (!parser.isSet("no-samples"))
        options.catalogFolders.prepend(publisher::sampleCatalogFolder());
    return options;
}

} // namespace

int main(int argc, char* argv[])
{
    // Blocked before any thread exists, so that only the wait below receives them.
    sigset_t endings;
    sigemptyset(&endings);
    sigaddset(&endings, SIGINT);
    sigaddset(&endings, SIGTERM);
    // Threads inherit the mask of the thread that starts them, so this must stay ahead of
    // QCoreApplication and the server.
    pthread_sigmask(SIG_BLOCK, &endings, nullptr);

    const QCoreApplication application(argc, argv);
    QCoreApplication::setApplicationVersion(PELLORA_VERSION);

    QCommandLineParser parser;
    describeOptions(parser);
    // Ends the program itself for --help, --version and unknown options.
    parser.process(application);

    try {
        const publisher::ServerOptions options = readOptions(parser);
        // Returns before a Server is made, so this works beside a running service and doesn't
        // compete for its port.
        if (parser.isSet(newPassword)) {
            std::cout << publisher::resetPassword(options, parser.value(newPassword)).toStdString()
                      << std::endl;
            return EXIT_SUCCESS;
        }
        publisher::Server server(options);
        // The address is printed after this, so whoever waits for that line finds the catalogue
        // already looked at.
        server.awaitCatalogue();
        // std::endl flushes, without which a program reading the address through a pipe could wait
        // for it indefinitely.
        std::cout << server.url().toString().toStdString() << std::endl;
        // Whoever edits the catalogue finds their mistakes in the log at once, and not when a student comes.
        constexpr timespec pauseBetweenLooks{.tv_sec = 5};
        // A timeout gives -1 and leads to another look at the catalogue; SIGINT or SIGTERM gives
        // its positive number and ends the loop. Both are still blocked, so they don't cut short a
        // look in progress but are picked up by the next wait.
        while (sigtimedwait(&endings, nullptr, &pauseBetweenLooks) < 0)
            server.awaitCatalogue();
        ConfinedProcess::killAll(); // stopping waits for the requests that use them
        // The server is destroyed on the way out of this block, after the processes have been
        // killed.
        return EXIT_SUCCESS;
    } catch (const std::exception& error) {
        std::cerr << error.what() << '\n';
        return EXIT_FAILURE;
    }
}
