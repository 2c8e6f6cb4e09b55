#pragma once

#include "praxion/view/support/TestReader.h"

class QWebEnginePage;

/// A `TestReader` that can also look into an EPUB's pages, by means that owe nothing to the page script.
class TestEpubReader : public TestReader
{
public:
    using TestReader::TestReader;

    QWebEnginePage* page() const;

    /// Runs a function body, once all that the view has been told has been done. It sees `frames`, those
    /// on the stage; `doc`, the first one's document; and `rangeOf(text)`, the first place where that stands.
    QVariant evaluate(const QString& body);

    /// In the view's coordinates; empty if the text is not on the stage.
    QRect rectOf(const QString& text);
    bool shows(const QString& text);
    void awaitText(const QString& text);
    /// All that the frames on the stage hold.
    QString text();

    /// Drags from the start of one text to the end of the other, and waits for the report.
    void select(const QString& first, const QString& last = {});
    void resizeAndWait(int width, int height);
};
