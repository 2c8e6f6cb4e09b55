/*
 * Gives the highlighter tests a window with a plain column and short ways to make highlighters and
 * highlights. The static helpers work on the account through PraxionUserService, while highlight()
 * works on the fixture's book. Nothing is cached: named() reads the list anew, so it finds a
 * highlighter by its latest label.
 */
#include "features/study/annotations/highlighters/support/HighlightersFixture.h"

#include <QVBoxLayout>

HighlightersFixture::HighlightersFixture()
{
    auto* column = new QVBoxLayout(&window);
    column->setContentsMargins({});
    window.resize(400, 480);
}

void HighlightersFixture::show(QWidget* view)
{
    window.layout()->addWidget(view);
    showAndActivate(window);
}

LXHighlighter HighlightersFixture::add(const QString& label, Color color)
{
    PraxionUserService().createHighlighter(label, color, false);
    return named(label);
}

LXHighlighter HighlightersFixture::named(const QString& label)
{
    // Relies on the observation giving a value at once, since last() needs a list that is not
    // empty.
    const QList<LXHighlighter> all = Recorded(PraxionUserService().observeHighlighters()).values.last();
    const auto found = std::ranges::find(all, label, &LXHighlighter::getLabel);
    if (found == all.end())
        throw std::runtime_error("No highlighter is named " + label.toStdString());
    return *found;
}

QStringList HighlightersFixture::labelsOf(const QList<LXHighlighter>& highlighters)
{
    QStringList labels;
    for (const LXHighlighter& highlighter : highlighters)
        labels << highlighter.getLabel();
    return labels;
}

LXHighlightToken HighlightersFixture::highlight(const LXHighlighter& highlighter, const QString& note)
{
    // createHighlight() is not told which highlighter to use, so the wanted one has to be active
    // first.
    highlighter.makeActive();
    const LXHighlightToken token = book->createHighlight(passageIn(*book, 0), "cells").value();
    book->highlights().setNoteText(token, note);
    return token;
}
