#pragma once

#include <QString>

#include <functional>
#include <memory>

class QPDF;

namespace formats {

/// Stands in a copy for a glyph without a character of its own: one that Qt Pdf's text has a place for, or
/// none.
constexpr QChar unnamedGlyph(0x206B);
constexpr QChar omittedGlyph(0x206A);

/// Copies pages in which each glyph has a character.
///
/// Qt Pdf numbers the glyphs of a page, and gives its text. The two part after each glyph that no character
/// is known for, as in TeX's older fonts, and the text then lacks as many characters at its end. Between the
/// copy's glyphs and its text there is no difference, and its glyphs are those of the page.
class NamedGlyphs
{
public:
    /// Gives the text of the second page of a PDF.
    using SpecimenReader = std::function<QString(const QByteArray&)>;

    /// `file` must outlive this.
    explicit NamedGlyphs(QByteArrayView file);
    ~NamedGlyphs();
    Q_DISABLE_COPY_MOVE(NamedGlyphs)

    /// A PDF that begins with a copy of the page that is the given object. Empty if that fails.
    QByteArray copyOf(int pageObject, int generation, const SpecimenReader& read);

private:
    QPDF& file();

    const QByteArrayView m_bytes;
    std::unique_ptr<QPDF> m_file; ///< once it is needed
};

} // namespace formats
