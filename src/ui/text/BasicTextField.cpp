/*
 * Paints a rounded surface under a frameless line edit and turns edits, clicks and focus moves
 * into the field's own signals. Text that is being composed is kept in `m_composed`, which
 * `text()` merges in and `reportComposing` announces the way typed text is. Focus that is lent to
 * a menu sends no `focusChange`.
 */
#include "ui/text/BasicTextField.h"

#include "core/Colors.h"
#include "ui/support/FocusRing.h"
#include "ui/support/KeyClaim.h"
#include "ui/support/PlainText.h"
#include "ui/support/Spacing.h"
#include "ui/text/FieldSurface.h"
#include "ui/text/MenuFocus.h"

#include <QPainter>

namespace {

constexpr int ringOutset = 3;
/// Some input methods clear what they have composed just before they write it.
constexpr auto writingWait = 50ms;

bool isControl(QChar character)
{
    // The two separators have categories of their own, so the test for control characters misses
    // them.
    return character.category() == QChar::Other_Control || character == QChar::LineSeparator
           || character == QChar::ParagraphSeparator;
}

} // namespace

BasicTextField::BasicTextField(QWidget* parent)
    : QLineEdit(parent), m_surface{.background = Colors::PaletteAllOnes,
                                   .borderColor = Colors::controlBorder,
                                   .borderWidth = 1}
{
    // The style's square panel would cover the rounded surface.
    setFrame(false);
    QPalette colors;
    colors.setColor(QPalette::Base, Qt::transparent);
    setPalette(colors);
    setTextMargins(Spacing::small, 0, Spacing::small, 0);
    setCornerRadius(Metrics::controlRadius);
    showToolTipAsPlainText(this);

    connect(this, &QLineEdit::textEdited, this, [this] {
        m_isEditing = true;
        emit textChanged();
    });
    connect(this, &QLineEdit::editingFinished, this, [this] {
        // Sends a last signal only if the user has edited since the previous end of an edit.
        if (std::exchange(m_isEditing, false))
            emit textChanged();
    });
}

/// Line breaks and tabs that were pasted count as the spaces they show as.
QString BasicTextField::text() const
{
    // The base class's text lacks what is being composed, so it goes in at the cursor. Control
    // characters are replaced one for one, which keeps the length.
    QString text = QLineEdit::text().insert(cursorPosition(), m_composed);
    std::ranges::replace_if(text, &isControl, u' ');
    return text;
}

void BasicTextField::setBackgroundColor(DynamicColor color)
{
    m_surface.background = color;
    update();
}

void BasicTextField::setBorder(DynamicColor color, qreal width)
{
    m_surface.borderColor = color;
    m_surface.borderWidth = width;
    update();
}

void BasicTextField::setCornerRadius(qreal radius)
{
    m_surface.cornerRadius = radius;
    // Growing the radius by the outset keeps the ring parallel to the corner: 4 gives 7.
    FocusRing::of(this).setShape({.radius = radius + ringOutset, .outset = QMargins() + ringOutset});
    update();
}

void BasicTextField::setAcceptsFirst(bool accepts)
{
    setFocusPolicy(accepts ? Qt::StrongFocus : Qt::NoFocus);
}

QSize BasicTextField::sizeHint() const
{
    return QLineEdit::sizeHint().expandedTo({0, Metrics::controlHeight});
}

bool BasicTextField::event(QEvent* event)
{
    // Qt keeps the selection for a popup, but not for the menu bar.
    if (event->type() == QEvent::FocusOut && concernsMenu(*static_cast<QFocusEvent*>(event))) {
        QFocusEvent forPopup(QEvent::FocusOut, Qt::PopupFocusReason);
        return QLineEdit::event(&forPopup);
    }
    return (m_overridesEscape && claimKey(event, Qt::Key_Escape, [this] { emit editCanceled(); }))
           || (m_overridesEnter && claimKey(event, Qt::Key_Return, [this] { emit textEnterPressed(); }))
           || QLineEdit::event(event);
}

void BasicTextField::paintEvent(QPaintEvent* event)
{
    QPainter painter(this);
    surfaceOf(*this, m_surface).paint(painter, rect());
    // The base class opens a painter of its own, and a widget can have only one active.
    painter.end();
    QLineEdit::paintEvent(event);
}

void BasicTextField::mouseReleaseEvent(QMouseEvent* event)
{
    QLineEdit::mouseReleaseEvent(event);
    // A double click comes as press, release, double click, release. The flag swallows the second
    // release, so `pressed` is sent once.
    if (event->button() == Qt::LeftButton && !std::exchange(m_isSecondClick, false)
        && rect().contains(event->pos()))
        emit pressed();
}

void BasicTextField::mouseDoubleClickEvent(QMouseEvent* event)
{
    m_isSecondClick = event->button() == Qt::LeftButton;
    QLineEdit::mouseDoubleClickEvent(event);
}

void BasicTextField::focusInEvent(QFocusEvent* event)
{
    QLineEdit::focusInEvent(event);
    if (!concernsMenu(*event))
        emit focusChange(true);
}

void BasicTextField::focusOutEvent(QFocusEvent* event)
{
    QLineEdit::focusOutEvent(event);
    if (!concernsMenu(*event))
        emit focusChange(false);
}

void BasicTextField::inputMethodEvent(QInputMethodEvent* event)
{
    // Comes before the base class's handling, which sends `textEdited` for a commit: a slot that
    // then calls `text()` would get the old composed text besides the written one.
    const bool wasComposing = !std::exchange(m_composed, event->preeditString()).isEmpty();
    // A commit that follows an empty event within 50 ms stops the pending report, so listeners
    // never see the field without the text in between. If nothing follows, the timer reports that
    // the composed text is gone.
    m_clearing.stop();
    QLineEdit::inputMethodEvent(event);
    if (!m_composed.isEmpty())
        reportComposing();
    else if (wasComposing && event->commitString().isEmpty())
        m_clearing.start(writingWait, [this] { reportComposing(); });
}

void BasicTextField::reportComposing()
{
    // Runs the constructor's lambda, which marks the edit and sends the field's own `textChanged`.
    emit textEdited(text());
    emit QLineEdit::textChanged(text());
}
