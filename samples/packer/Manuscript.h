#pragma once

#include <QDir>
#include <QJsonObject>

/// The sources of one sample title: book.json, cover.svg, figures/*.svg and *.jpg, and its text in *.html,
/// read in name order. In the text, a `<section id="…">` at the start of a line begins a chapter, `h1` and
/// `h2` headings with an id make the contents, and `<page n="…"/>` begins a page.
class Manuscript
{
public:
    struct Heading
    {
        int level;
        QString id;
        QString text;
    };

    struct Chapter
    {
        QString id;
        QString markup;
        QList<Heading> headings;
        QStringList pages;
    };

    /// Throws std::runtime_error when a file is missing, as read() does.
    explicit Manuscript(const QString& folder);

    QString name() const { return m_folder.dirName(); }
    QString field(const QString& key) const { return m_description[key].toString(); }
    QStringList authors() const { return m_description["authors"].toVariant().toStringList(); }
    const QList<Chapter>& chapters() const { return m_chapters; }
    QStringList figures() const;
    QByteArray read(const QString& file) const;

    static const QRegularExpression pageMark;

private:
    QDir m_folder;
    QJsonObject m_description;
    QList<Chapter> m_chapters;
};

void writeEpub(const Manuscript& manuscript, const QString& path);
/// Each chapter is one page, with its figure, if it has one, at the foot.
void writePdf(const Manuscript& manuscript, const QString& path);
