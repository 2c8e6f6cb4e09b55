/*
 * Keeps a row's looks and its spoken name in step with the pointer, the focus and the current
 * page. Pointer and focus signals lead to updateLook, which works out the background and the
 * revealed control afresh. The marker and the name belong to setCurrentPage, which setNames also
 * calls so that new names apply at once.
 */
#include "features/study/common/PlaceRow.h"

#include "core/Colors.h"
#include "platform/Announcements.h"
#include "platform/ScreenReader.h"
#include "ui/support/Accessibility.h"
#include "ui/support/FocusRing.h"

#include <QApplication>
#include <QPainter>
#include <QStyle>

namespace {

constexpr int markerWidth = 4;

} // namespace

PlaceRow::PlaceRow(QWidget* parent) : BasicTableCellView(parent), m_currentPageLine(new BasicView(this))
{
    // Also in an outline: of a tree's item, Orca reads the children in place of the name.
    setAccessibleRole(this, QAccessible::ListItem);
    setAcceptsFirst(true);
    FocusRing::of(this).setShape({.outset = QMargins() - 1});

    m_currentPageLine->setBackgroundColor(Colors::ThemeColor7A);
    m_currentPageLine->setToolTip(tr("Current Page"));
    m_currentPageLine->hide();
    setAccessibilityHidden(m_currentPageLine); // the row's name says it

    connect(this, &BasicView::enteredTrackingArea, this, &PlaceRow::updateLook);
    connect(this, &BasicView::leftTrackingArea, this, &PlaceRow::updateLook);
    // Listens to the whole program, since the row gets no focus event of its own when the focus
    // moves to or from one of its controls.
    connect(qApp, &QApplication::focusChanged, this, &PlaceRow::updateLook);
}

PlaceRow::~PlaceRow()
{
    // Its controls give up the focus later, in the base class's destructor.
    disconnect(qApp, nullptr, this, nullptr);
    disconnect(this, &BasicView::leftTrackingArea, this, nullptr);
}

void PlaceRow::setCurrentPage(bool isCurrent)
{
    // Spoken only on the step from unmarked to marked, so the call from setNames stays silent.
    if (!std::exchange(m_isCurrentPage, isCurrent) && isCurrent && hasFocus())
        announceForAccessibility(tr("Current Page")); // a change of name alone is not spoken
    m_currentPageLine->setVisible(isCurrent);
    if (const QString& name = isCurrent ? m_currentName : m_name; name != accessibleName())
        setAccessibleName(name);
}

void PlaceRow::setNames(const QString& name, const QString& currentName)
{
    m_name = name;
    m_currentName = currentName;
    setCurrentPage(m_isCurrentPage);
}

void PlaceRow::setNames(const QString& name)
{
    setNames(name, name + " - " + tr("Current Page"));
}

void PlaceRow::setRevealedControl(QWidget* control)
{
    QSizePolicy policy = control->sizePolicy();
    // The control keeps its room while hidden, or the rest of the row would shift whenever it
    // appears.
    policy.setRetainSizeWhenHidden(true);
    control->setSizePolicy(policy);
    m_revealedControl = control;
    updateLook();
}

void PlaceRow::setKeepsRevealed(bool keeps)
{
    m_keepsRevealed = keeps;
    updateLook();
}

void PlaceRow::updateLook()
{
    // This is also true for the row itself. A window remembers its focus widget while another is
    // active, so the row keeps its look then.
    const bool holdsFocus = isAncestorOf(window()->focusWidget());
    const bool isPointedAt = m_keepsRevealed || isHovered();
    const DynamicColor background = holdsFocus    ? Colors::ThemeColor1A
                                    : isPointedAt ? Colors::PaletteLightDarkBackground
                                                  : Colors::PaletteAllOnes;
    if (background != backgroundColor())
        setBackgroundColor(background);
    if (m_revealedControl)
        m_revealedControl->setVisible(holdsFocus || isPointedAt || ScreenReader::shared().isRunning.value());
}

void PlaceRow::resizeEvent(QResizeEvent*)
{
    // In a row 200 wide the marker is at x 0, or at 196 in a right-to-left layout. It ends one
    // pixel early to leave the line under the row clear.
    m_currentPageLine->setGeometry(
        QStyle::visualRect(layoutDirection(), rect(), {0, 0, markerWidth, height() - 1}));
}

void PlaceRow::paintEvent(QPaintEvent* event)
{
    BasicTableCellView::paintEvent(event);
    // Drawn after the base class, whose painting could otherwise cover it.
    QPainter(this).fillRect(0, height() - 1, width(), 1, Colors::separator.resolved());
}
