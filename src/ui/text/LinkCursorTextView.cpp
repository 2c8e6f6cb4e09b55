/*
 * Builds one piece of rich text from a body and a link. The parts are kept as plain strings
 * because the link's colour is written into the markup as a fixed value, so `changeEvent` has to
 * compose the text again when the palette changes. The tool tip is switched on and off as the
 * mouse enters and leaves the link.
 */
#include "ui/text/LinkCursorTextView.h"

#include "core/Colors.h"
#include "ui/support/Accessibility.h"
#include "ui/support/FocusRing.h"
#include "ui/support/PlainText.h"

#include <QFocusEvent>

LinkCursorTextView::LinkCursorTextView(QWidget* parent) : QLabel(parent)
{
    setWordWrap(true);
    setTextFormat(Qt::RichText);
    setTextInteractionFlags(Qt::TextBrowserInteraction);
    showToolTipAsPlainText(this);
    FocusRing::of(this).setShape({.outset = QMargins() + 5});
    connect(this, &QLabel::linkHovered, this,
            [this](const QString& link) { setToolTip(link.isEmpty() ? QString() : m_linkTooltip); });
}

void LinkCursorTextView::setTextWithLink(const QString& body, const QString& linkText,
                                         const QString& linkTarget)
{
    m_body = body;
    m_linkText = linkText;
    m_linkTarget = linkTarget;
    setAccessibleRole(this, QAccessible::Link, body + ' ' + linkText);
    compose();
}

void LinkCursorTextView::changeEvent(QEvent* event)
{
    QLabel::changeEvent(event);
    if (event->type() == QEvent::PaletteChange)
        compose();
}

/// The label would first stop at its text, and only then at the link.
void LinkCursorTextView::focusInEvent(QFocusEvent* event)
{
    QLabel::focusInEvent(event);
    // A focus that came by a click or from code stays where it is.
    if (event->reason() == Qt::TabFocusReason || event->reason() == Qt::BacktabFocusReason)
        focusNextPrevChild(event->reason() == Qt::TabFocusReason);
}

void LinkCursorTextView::compose()
{
    // All four values are filled in by one call, so a body such as `100%2` isn't taken for a
    // placeholder. Escaping keeps `<` and `&` from being read as markup.
    setText(
        QString(
            R"(<span style="white-space:pre-wrap">%1<a href="%2" style="color:%3; text-decoration:none"> %4</a></span>)")
            .arg(m_body.toHtmlEscaped(), m_linkTarget.toHtmlEscaped(),
                 Colors::PaletteLinkText.resolved().name(), m_linkText.toHtmlEscaped()));
}
