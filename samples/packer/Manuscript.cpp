/*
 * Reads the sources of a title into memory. The constructor loads book.json first, then cuts each
 * HTML file into sections and each section into its headings and page marks, using regular
 * expressions. Figures and other files are read only when asked for.
 */
#include "Manuscript.h"

#include <QJsonDocument>
#include <QRegularExpression>

const QRegularExpression Manuscript::pageMark(R"re(<page n="(\w+)"/>)re");

namespace {

Manuscript::Chapter parseChapter(const QString& id, const QString& markup)
{
    // The closing tag must have the level of the opening one, and the heading must stand on one
    // line, since the dot does not match a line break.
    static const QRegularExpression heading(R"re(<h([12]) id="([\w-]+)">(.*?)</h\1>)re");
    static const QRegularExpression tag("<.*?>");
    Manuscript::Chapter chapter{id, markup};
    for (const auto& match : heading.globalMatch(markup))
        chapter.headings.append(
            {match.captured(1).toInt(), match.captured(2), match.captured(3).remove(tag)});
    for (const auto& match : Manuscript::pageMark.globalMatch(markup))
        chapter.pages.append(match.captured(1));
    return chapter;
}

} // namespace

// The folder is initialised before the description, because read() resolves names against it.
// Invalid JSON gives an empty object, so its fields come out empty.
Manuscript::Manuscript(const QString& folder)
    : m_folder(folder), m_description(QJsonDocument::fromJson(read("book.json")).object())
{
    // A chapter runs from its section tag to just before the next one at the start of a line, or
    // to the end of the file. Text before the first section is left out.
    static const QRegularExpression section(R"re(^<section id="([\w-]+)".*?(?=^<section|\z))re",
                                            QRegularExpression::MultilineOption
                                                | QRegularExpression::DotMatchesEverythingOption);
    for (const QString& file : m_folder.entryList({"*.html"}, QDir::Files, QDir::Name)) {
        for (const auto& match : section.globalMatch(QString::fromUtf8(read(file))))
            m_chapters.append(parseChapter(match.captured(1), match.captured()));
    }
}

QStringList Manuscript::figures() const
{
    QStringList files =
        QDir(m_folder.filePath("figures")).entryList({"*.svg", "*.jpg"}, QDir::Files, QDir::Name);
    for (QString& file : files)
        file.prepend("figures/");
    return files;
}

QByteArray Manuscript::read(const QString& file) const
{
    QFile source(m_folder.filePath(file));
    if (!source.open(QIODevice::ReadOnly))
        throw std::runtime_error("Cannot read " + source.fileName().toStdString());
    return source.readAll();
}
