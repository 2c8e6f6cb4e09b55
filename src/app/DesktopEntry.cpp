#include "app/DesktopEntry.h"

#include "platform/AppFolders.h"
#include "platform/SaveFile.h"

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

/// The path as an argument of the Exec key, escaped as a value of the file. Quoted only if it has to be,
/// since `xdg-open` by itself finds no program whose name is in quotes.
QString execArgument(QString path)
{
    static const QRegularExpression reserved(R"([\s"'\\<>~|&;$*?#()`])");
    if (path.contains(reserved)) {
        path.replace(QRegularExpression(R"((["`$\\]))"), R"(\\1)");
        path = '"' + path + '"';
    }
    return path.replace('\\', "\\\\").replace('%', "%%").replace('\n', "\\n");
}

QByteArray resource(const QString& path)
{
    return QResource(":/" + path).uncompressedData();
}

void write(const QString& path, const QByteArray& content)
{
    QDir().mkpath(QFileInfo(path).path());
    SaveFile file(path);
    if (!file.open(QFile::WriteOnly) || file.write(content) < 0 || !file.commit())
        qWarning() << "Could not write" << path;
}

QString ownEntry()
{
    return QStandardPaths::writableLocation(QStandardPaths::ApplicationsLocation) + '/' + fileName();
}

bool isInstalled()
{
    const QStringList entries = QStandardPaths::locateAll(QStandardPaths::ApplicationsLocation, fileName());
    return entries.size() > entries.count(ownEntry());
}

enum class Opens { Links, LinksAndFiles };

/// A desktop without another viewer would give EPUB files to any entry that names their type.
void installForUser(Opens opens)
{
    // By its path: a theme folder of the user's own has no cache, and would slow down every icon of every
    // program.
    const QString icon = AppFolders::data() + "/pellora.svg";
    write(icon, resource("images/logo.svg"));

    const QString exec = "Exec=" + execArgument(QCoreApplication::applicationFilePath());
    QByteArray entry = resource(fileName());
    if (opens == Opens::Links)
        entry.replace(QByteArray(epubType.data()) + ';', "");
    entry.replace("Exec=pellora", exec.toUtf8());
    write(ownEntry(), entry.replace("Icon=pellora", "Icon=" + icon.toUtf8().replace('\\', "\\\\")));
}

/// The first release put the icon into such a folder.
void takeIconOutOfTheme()
{
    const QString folder = QStandardPaths::writableLocation(QStandardPaths::GenericDataLocation)
                           + "/icons/hicolor/scalable/apps";
    if (!QFile::remove(folder + "/pellora.svg"))
        return;
    QDir().rmpath(folder); // only as far as it is empty
    QFile entry(ownEntry());
    if (entry.open(QFile::ReadOnly))
        installForUser(entry.readAll().contains(epubType.data()) ? Opens::LinksAndFiles : Opens::Links);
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
    takeIconOutOfTheme();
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
