#pragma once

#include "formats/markup/ChapterWalker.h"
#include "formats/text/SectionTextBuilder.h"

#include <QCoreApplication>

namespace formats {

/// Reads a chapter as someone who can't see it needs it: with its structure, and all of it in words.
class TextExtractor final : ChapterWalker
{
    Q_DECLARE_TR_FUNCTIONS(TextExtractor)

public:
    /// `language` holds where the document names none.
    static SectionText extract(xml::Node root, const QString& path, int spineIndex, const QString& language,
                               Asides asides = Asides::LeftOut);

private:
    /// What an element has begun, to be ended when it is left.
    struct Scope
    {
        TextBlock pattern;
        int listDepth = 0;
        int spanCount = 0;
        bool isBlock = false;
    };

    /// The outermost table that holds data.
    struct Table
    {
        xml::Node element;
        int rowCount = 0;
        int columnCount = 0;
        int row = 0;
        int column = 0;
        QStringList headings;
        /// For each column, the last row that a cell from further up reaches into.
        QList<int> takenUntil;
    };

    TextExtractor(QString path, int spineIndex, TextBlock pattern, Asides asides);

    void enter(xml::Node element) override;
    void leave(xml::Node element) override;
    void visitText(const char* utf8) override;
    void openSigns(const QString& signs) override { m_builder.open(signs); }
    void closeSigns(const QString& signs) override { m_builder.close(signs); }
    bool movesNote() override;
    bool looksInside(xml::Node element) const override { return element != m_takenWhole; }

    /// Says whether the element needs no more than this.
    bool takeWhole(xml::Node element);
    bool isConcealed(xml::Node element) const;
    static QString nameOfRecording(xml::Node element);
    bool takePicture(xml::Node element);
    void enterBlock(xml::Node element, Scope& scope);
    void enterTable(xml::Node element);
    void enterCell(xml::Node element, Scope& scope);
    void openSpan(Scope& scope, TextSpan::Kind kind, QString value = {});

    const QString m_path;
    SectionTextBuilder m_builder;
    std::vector<Scope> m_scopes;
    Table m_table;
    xml::Node m_takenWhole;
};

} // namespace formats
