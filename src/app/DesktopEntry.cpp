#include "app/DesktopEntry.h"

#include <QCoreApplication>
#include <QCoroProcess>
#include <QDir>
#include <QProcess>
#include <QRegularExpression>
#include <QResource>
#include <QStandardPaths>

namespace {

constexpr QLatin1String epubType("application/epub+zip");
constexpr QLatin1String linkType("x-scheme-handler/pellora");

QString fileName()
{
    return DesktopEntry::name + QString(".desktop");
}

/// What the tool printed; none if it could not be run, or failed.
Task<std::optional<QString>> runXdgMime(QStringList arguments)
{
    const QString tool = QStandardPaths::findExecutable("xdg-mime");
    if (tool.isEmpty())
        co_return std::nullopt;
    QProcess process;
    process.start(tool, arguments);
    if (!co_await qCoro(process).waitForFinished() || process.exitCode() != EXIT_SUCCESS) {
        qWarning() << "xdg-mime failed:" << arguments << process.readAllStandardError();
        co_return std::nullopt;
    }
    co_return QString::fromLocal8Bit(process.readAllStandardOutput()).trimmed();
}

/// Quotes the path as an argument of the Exec key, then escapes that as a value of the file.
QString execArgument(QString path)
{
    path.replace(QRegularExpression(R"((["`$\\]))"), R"(\\1)");
    return '"' + path.replace('\\', "\\\\").replace('%', "%%").replace('\n', "\\n") + '"';
}

QByteArray resource(const QString& path)
{
    return QResource(":/" + path).uncompressedData();
}

void writeUserData(const QString& path, const QByteArray& content)
{
    QFile file(QStandardPaths::writableLocation(QStandardPaths::GenericDataLocation) + '/' + path);
    QDir().mkpath(QFileInfo(file).path());
    if (!file.open(QFile::WriteOnly) || file.write(content) < 0)
        qWarning() << "Could not write" << file.fileName();
}

bool isInstalled()
{
    const QString own =
        QStandardPaths::writableLocation(QStandardPaths::ApplicationsLocation) + '/' + fileName();
    const QStringList entries = QStandardPaths::locateAll(QStandardPaths::ApplicationsLocation, fileName());
    return entries.size() > entries.count(own);
}

enum class Opens { Links, LinksAndFiles };

/// A desktop without another viewer would give EPUB files to any entry that names their type.
void installForUser(Opens opens)
{
    const QString exec = "Exec=" + execArgument(QCoreApplication::applicationFilePath());
    QByteArray entry = resource(fileName());
    if (opens == Opens::Links)
        entry.replace(QByteArray(epubType.data()) + ';', "");
    writeUserData("applications/" + fileName(), entry.replace("Exec=pellora", exec.toUtf8()));
    writeUserData("icons/hicolor/scalable/apps/pellora.svg", resource("images/logo.svg"));
}

} // namespace

Task<std::optional<bool>> DesktopEntry::isDefaultEPUBViewer()
{
    const QStringList query{"query", "default", epubType};
    const auto viewer = co_await runXdgMime(query);
    if (!viewer)
        co_return std::nullopt;
    co_return viewer->compare(fileName(), Qt::CaseInsensitive) == 0;
}

Task<> DesktopEntry::makeDefaultEPUBViewer()
{
    if (!isInstalled())
        installForUser(Opens::LinksAndFiles);
    const QStringList request{"default", fileName(), epubType};
    co_await runXdgMime(request);
}

Task<> DesktopEntry::registerLinkScheme()
{
    // Any entry of ours names the scheme, and asking the desktop costs more than the rest of the start.
    if (!QStandardPaths::locate(QStandardPaths::ApplicationsLocation, fileName()).isEmpty())
        co_return;
    const QStringList query{"query", "default", linkType};
    const auto handler = co_await runXdgMime(query);
    if (!handler || !handler->isEmpty())
        co_return;
    installForUser(Opens::Links);
    const QStringList request{"default", fileName(), linkType};
    co_await runXdgMime(request);
}
