/*
 * Lays a card of rows over the page and watches the events around it to tell when it is wanted.
 * Event filters on the field, its parents, the rows and the window catch hovering, keys, clicks
 * and moves. The card doesn't open or close itself on these: it sends openWanted or closeWanted,
 * and whoever is connected calls open or shut in reply. followField keeps it under the field, and
 * the arrow keys move the focus between the field and the rows.
 */
#include "features/study/searchresults/SearchDropDown.h"

#include "core/Colors.h"
#include "features/study/common/EmptyPage.h"
#include "platform/Timer.h"
#include "ui/buttons/BasicButton.h"
#include "ui/support/Discard.h"
#include "ui/support/FocusRing.h"
#include "ui/support/Fonts.h"
#include "ui/support/KeyClaim.h"
#include "ui/support/Spacing.h"
#include "ui/support/TabOrder.h"
#include "ui/text/HeaderTextField.h"
#include "ui/views/BasicView.h"

#include <QAbstractScrollArea>
#include <QApplication>
#include <QBoxLayout>
#include <QWindow>

namespace {

/// Room for the shadow. That above the card also carries the pointer over from the field.
constexpr QMargins aroundCard{Spacing::small, Spacing::tiny, Spacing::small, Spacing::medium};

} // namespace

SearchDropDown::SearchDropDown(QWidget& field, QWidget& page)
    : QWidget(&page), m_field(field), m_heading(new HeaderTextField)
{
    // Without an explicit hide, the page would show the list together with its other children.
    hide();
    m_heading->setFont(Fonts::system(11));
    m_heading->setTextColor(Colors::PaletteLightText);
    m_heading->setContentsMargins(Spacing::medium, Spacing::small, Spacing::medium, Spacing::small);

    auto* card = new BasicView;
    card->setSurface({Colors::PaletteAllOnes, Colors::separator, 1, 10});
    card->setShadow({Colors::PaletteDropShadowStyle10Percent, {0, 3}, 12});
    m_column = new QVBoxLayout(card);
    m_column->setContentsMargins(1, Spacing::small, 1, Spacing::small);
    m_column->setSpacing(0);
    m_column->addWidget(m_heading);

    auto* frame = new QVBoxLayout(this);
    frame->setContentsMargins(aroundCard);
    frame->setSizeConstraint(QLayout::SetNoConstraint);
    frame->addWidget(card);

    field.installEventFilter(this);
    connect(qApp, &QApplication::focusChanged, this, [this](QWidget*, QWidget* now) {
        // The new widget is null when the application loses the focus; that leaves the list open,
        // as does a move to another window.
        if (isOpen() && now && now != &m_field && !isAncestorOf(now) && now->window() == window())
            emit closeWanted();
    });
}

SearchDropDown::~SearchDropDown()
{
    // The rows give up the focus later, in the base class's destructor.
    disconnect(qApp, nullptr, this, nullptr);
}

void SearchDropDown::open(const QString& heading, const QList<BasicButton*>& rows)
{
    // From here on the former rows have no index, so eventFilter ignores what they still send.
    const QList<BasicButton*> former = std::exchange(m_rows, rows);
    m_heading->setText(heading);
    m_heading->setVisible(!heading.isEmpty());
    for (BasicButton* row : rows) {
        row->setFont(Fonts::system(13));
        row->setTextColor(Colors::PaletteBrightText);
        row->setCornerRadius(0);
        row->setMouseOverBackgroundColor(Colors::PaletteLightDarkBackground);
        row->setUseMouseOverFocus(true);
        row->setFocusRingShape({.radius = Spacing::tiny, .outset = QMargins() - 1});
        row->installEventFilter(this);
        m_column->addWidget(row);
        row->show();
    }
    for (BasicButton* row : former)
        discard(row);

    // The page itself is left out, since the list moves along with it. A filter that is installed
    // again is not called twice.
    for (QWidget* around = m_field.parentWidget(); around && around != parent();
         around = around->parentWidget())
        around->installEventFilter(this);
    followField();
    raise();
    show();
    arrangeTabOrder({&m_field, this});
}

void SearchDropDown::shut()
{
    // This comes before hide, as Qt would pass the focus of a hidden row on to another widget.
    if (hasKeyboard())
        m_field.setFocus();
    hide();
}

qsizetype SearchDropDown::focusedRow() const
{
    // A window remembers its focus widget even when inactive, so a row still counts as focused
    // while another window is in front.
    return isOpen() ? m_rows.indexOf(window()->focusWidget()) : -1;
}

/// Above the first row lies the field.
void SearchDropDown::focusRow(qsizetype row)
{
    (row < 0 ? &m_field : m_rows[std::min(row, m_rows.size() - 1)])->setFocus(Qt::TabFocusReason);
}

void SearchDropDown::followField()
{
    // The side margins stick out past the field, so that the card itself lines up with it. Were
    // they 8 each, a field 300 wide at x 20 would give a list 316 wide at x 12.
    const QPoint corner = m_field.mapTo(parentWidget(), QPoint(-aroundCard.left(), m_field.height()));
    const int width = m_field.width() + aroundCard.left() + aroundCard.right();
    // New rows count in the height only once the layouts are worked out again, which Qt would
    // otherwise do later.
    m_column->activate();
    layout()->invalidate();
    setGeometry({corner, QSize(width, hasHeightForWidth() ? heightForWidth(width) : sizeHint().height())});
}

/// Once it has arrived where it was going, which may be the other of the two.
void SearchDropDown::closeIfPointerLeft()
{
    callSoon(this, [this] {
        if (isOpen() && !underMouse() && !m_field.underMouse())
            emit closeWanted();
    });
}

bool SearchDropDown::event(QEvent* event)
{
    if (event->type() == QEvent::Leave)
        closeIfPointerLeft();
    if (event->type() == QEvent::Show)
        window()->windowHandle()->installEventFilter(this);
    // Unlike Show and Hide, these two come when the list itself is shown or hidden, not when the
    // page around it is.
    if (event->type() == QEvent::ShowToParent || event->type() == QEvent::HideToParent) {
        // Or the ends of its lines would stick out from under the card.
        for (const EmptyPage* page : parentWidget()->findChildren<EmptyPage*>())
            page->widget()->setVisible(event->type() == QEvent::HideToParent);
    }
    return QWidget::event(event);
}

bool SearchDropDown::eventFilter(QObject* watched, QEvent* event)
{
    const bool isPlaced = event->type() == QEvent::Move || event->type() == QEvent::Resize;
    if (isPlaced && isOpen() && static_cast<QWidget*>(watched)->isAncestorOf(&m_field))
        followField();
    if (watched == &m_field)
        return watchField(event);
    if (event->type() == QEvent::MouseButtonPress && watched == window()->windowHandle())
        closeIfPointerLeft(); // a click on an empty place doesn't move the focus
    const qsizetype row = m_rows.indexOf(watched);
    return row >= 0 && watchRow(row, event);
}

bool SearchDropDown::watchField(QEvent* event)
{
    switch (event->type()) {
    case QEvent::Enter:
        if (!isOpen() && m_field.isActiveWindow())
            emit openWanted();
        return false;
    case QEvent::Leave:
        closeIfPointerLeft();
        return false;
    default:
        return claimKey(event, Qt::Key_Down, [this] {
            if (!isOpen())
                emit openWanted();
            // The slot has run by now, as the connection in SearchBoxViewController is direct. If
            // it opened nothing, Down goes on to the results.
            if (isOpen())
                focusRow(0);
            else
                focusResults();
        });
    }
}

/// They stand on the page where the list would lie.
void SearchDropDown::focusResults()
{
    const auto views = parentWidget()->findChildren<QAbstractScrollArea*>();
    const auto results = std::ranges::find_if(views, [](const QAbstractScrollArea* view) {
        return view->isVisible() && view->focusPolicy() != Qt::NoFocus;
    });
    if (results != views.end())
        (*results)->setFocus(Qt::TabFocusReason);
}

bool SearchDropDown::watchRow(qsizetype row, QEvent* event)
{
    // With five rows, Down on row 4 asks for row 5 and stays on 4; Up on row 0 asks for -1, which
    // is the field.
    return claimKey(event, Qt::Key_Down, [=, this] { focusRow(row + 1); })
           || claimKey(event, Qt::Key_Up, [=, this] { focusRow(row - 1); })
           || claimKey(event, Qt::Key_Escape, [this] { emit closeWanted(); });
}
