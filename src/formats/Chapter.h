#pragma once

#include "formats/Passage.h"
#include "formats/Resource.h"
#include "formats/SectionText.h"
#include "formats/text/Script.h"

#include <QHash>
#include <QSize>

#include <functional>
#include <memory>

namespace pugi {
class xml_document;
}

namespace formats {

class TexFormulas;
enum class PhraseStyle;

/// Where links into a chapter lead, and where its pages begin.
struct ChapterAnchors
{
    struct PageBreak
    {
        QString label;
        Cfi location;
    };

    QHash<QString, Cfi> ids;
    std::vector<PageBreak> pageBreaks; ///< those that the markup declares
    std::vector<Cfi> evenPages;        ///< a page's worth of text apart; the first is the chapter's start
    QString heading;
};

/// An XHTML or SVG document, parsed in the one way that gives CFIs their meaning. A browser that is
/// given `toXml()` as `mediaType()` builds the very same tree, so places worked out here hold there.
///
/// Any encoding and any sloppy markup is read. Named entities and CDATA become text; comments and the
/// doctype go. Scripts, handlers and redirections are disarmed, but their elements stay, so that the
/// steps of a well-formed document are those that other reading systems count. A frame that shows a picture
/// becomes an `img`.
///
/// TeX that is left to a script or describes a picture becomes MathML, but only once the text is asked for,
/// since that takes a while. What does so throws DecoderUnavailable.
class Chapter
{
public:
    /// `path` is where the document lies in the archive. Throws FormatError if it is unreasonably large.
    Chapter(const QByteArray& markup, QString path, int spineIndex = 0);
    Chapter(Chapter&&) noexcept;
    ~Chapter();

    /// Has its text raised, lowered and kept apart also where only the title's styles do that. `classes` are
    /// those of its style sheets that do.
    void applyStyles(QHash<QString, PhraseStyle> classes);

    /// Leaves out of its text what only its style sheets keep off the page, and parts what has lines of its
    /// own there. Hidden notes are put on the page, as nothing here opens them over it. `displayRulesOf` is
    /// asked for the `DisplayRules` of each sheet of the archive.
    void applyDisplay(const std::function<QStringList(const QString& path)>& displayRulesOf);

    /// For a title that nowhere says that text runs leftwards, as many programs leave it out: does so for a
    /// chapter that is mostly in such a script. In a language without it, there has to be more, but some
    /// programs call every title English. `language` holds where the document names none.
    void supplyDirection(const QString& language);

    /// Well-formed UTF-8. XHTML always has a head and a body, as its first two elements.
    QByteArray toXml() const;
    /// "application/xhtml+xml" or "image/svg+xml".
    QString mediaType() const;
    /// Whether the markup had an XML error, so that the tree is only a guess at what was meant.
    bool wasRepaired() const { return m_wasRepaired; }
    /// The page size that a fixed-layout document declares.
    std::optional<QSize> viewport() const;

    SectionContent content() const;
    /// `language` holds where the document names none.
    SectionText text(const QString& language = {}) const;
    /// With all that the page may show, though nobody reads it out.
    SectionText textForAnchoring() const;
    ChapterAnchors anchors() const;
    /// The path of the first picture, decorative or not.
    QString firstImagePath() const;

    /// Leaves each formula only in one line, and puts that and its markup into attributes, "data-text" and
    /// "data-markup". A browser that can't show it would still lay it out, and describe every element of it
    /// to a screen reader. A formula that is a picture with TeX for its description gets the same attributes,
    /// and words. If no decoder can be had, TeX stays TeX.
    void foldFormulas();

    /// For the page script; `PageHints` says which.
    void addHints();

    /// A drawing that stands in this document, as one of its own with the styles of this; none if there is
    /// none.
    std::optional<Chapter> drawing(const QList<int>& steps) const;

    /// Office programs make each page of a fixed layout one picture. Puts that in its place as a drawing, so
    /// that its words can be marked, found and heard.
    void unfoldPicture(const std::function<std::optional<Resource>(const QString& path)>& read);

    /// Makes an SVG stand alone, for renderers that would look for its pictures on the disk, or for no style
    /// sheets and fonts at all. `read` is asked for each path in the archive; every other reference is
    /// dropped.
    void embedFiles(const std::function<std::optional<Resource>(const QString& path)>& read);

private:
    void showNotes();
    const pugi::xml_document& withFormulas() const;
    void embedStyleSheets(const std::function<std::optional<Resource>(const QString& path)>& read);

    std::unique_ptr<pugi::xml_document> m_document;
    std::unique_ptr<TexFormulas> m_formulas;
    QString m_path;
    int m_spineIndex;
    bool m_wasRepaired = false;
};

} // namespace formats
