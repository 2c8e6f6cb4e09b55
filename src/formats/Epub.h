#pragma once

#include "formats/Package.h"
#include "formats/Publication.h"
#include "formats/Resource.h"

#include <QCoreApplication>

#include <mutex>

namespace formats {

enum class PhraseStyle;
struct DisplayRules;
class Archive;
class Chapter;

/// An EPUB 2 or 3, read straight from its archive. Paths are those of `Package`.
class Epub final : public Publication
{
    Q_DECLARE_TR_FUNCTIONS(Epub)

public:
    /// Throws FormatError.
    explicit Epub(const QString& filePath);
    ~Epub() override;

    Format format() const override { return Format::Epub; }
    const Metadata& metadata() const override { return m_package.metadata; }
    int sectionCount() const override { return int(m_package.spine.size()); }
    QImage readCover(QSize bounds) const override;
    Navigation readNavigation() const override;
    SectionContent readSection(int index) const override;
    SectionText readText(int index) const override;
    SectionText readTextForAnchoring(int index) const override;

    const Package& package() const { return m_package; }
    /// The first spine item that shows `path`.
    std::optional<int> spineIndexOf(const QString& path) const;
    /// Where a link to `path` and `fragment` (an id or a CFI, decoded, or empty) leads.
    std::optional<Cfi> locate(const QString& path, const QString& fragment) const;

    /// A file for a browser. Fonts are de-obfuscated, a type that browsers don't know gives its fallback,
    /// and XHTML and SVG are rewritten by `Chapter`. None when missing, damaged or unreasonably large.
    std::optional<Resource> resource(const QString& path) const;
    /// At most how many bytes `resource` would read, without reading them.
    qint64 sizeOf(const QString& path) const;
    /// A picture to show outside a browser: an SVG has its own pictures embedded. None for any other file.
    std::optional<Resource> image(const QString& path) const;

    /// The document in which a spine item's CFIs count; an image is wrapped in a page.
    /// Throws FormatError when the file is missing, damaged or unreasonably large.
    Chapter chapter(int spineIndex) const;

private:
    /// As it stands in the archive.
    Chapter document(int spineIndex) const;
    std::optional<Resource> read(const QString& path) const;
    QString mediaTypeOf(const QString& path) const;
    std::optional<int> spineIndexOfName(const QString& name) const;
    QString findCoverImage() const;
    void readStyleSheets() const;
    QStringList displayRulesOf(const QString& path, QStringList& seen) const;
    void checkSpine() const;

    std::unique_ptr<Archive> m_archive;
    Package m_package;
    QHash<QString, int> m_spineIndexes;
    QHash<QString, QString> m_encryptionMethods;
    /// Read with the first chapter.
    mutable std::once_flag m_hasStyleSheets;
    mutable QHash<QString, PhraseStyle> m_phraseClasses;
    mutable QHash<QString, DisplayRules> m_displayRules;
    /// Whether they turn any text leftwards.
    mutable bool m_hasDirection = false;
};

} // namespace formats
