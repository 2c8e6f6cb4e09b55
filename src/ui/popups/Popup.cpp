#include "ui/popups/Popup.h"

#include "platform/Announcements.h"
#include "platform/Scheduler.h"
#include "ui/buttons/BasicButton.h"
#include "ui/containers/LayoutHelpers.h"
#include "ui/popups/PassPressOn.h"
#include "ui/popups/PopupAnchor.h"
#include "ui/sheets/PanelShape.h"
#include "ui/sheets/ScreenFitting.h"
#include "ui/sheets/Sheet.h"
#include "ui/support/Accessibility.h"
#include "ui/support/CountedClick.h"
#include "ui/support/DelayedFocus.h"
#include "ui/support/KeyboardAccess.h"
#include "ui/support/Spacing.h"

#include <QApplication>
#include <QKeyEvent>
#include <QLayout>

namespace {

QWidget* windowFor(QWidget* sourceView)
{
    QWidget* view = sourceView ? sourceView : Sheet::viewFor(nullptr);
    return view ? view->window() : nullptr;
}

bool entersPopup(const QKeyEvent& event)
{
    return event.key() == Qt::Key_Down || event.key() == Qt::Key_Up;
}

} // namespace

Popup::Popup(Kind kind, QWidget* content, QWidget* sourceView, const QString& title, const PopupTint& tint)
    : QWidget(windowFor(sourceView),
              kind == Kind::Transient ? Qt::Popup | Qt::FramelessWindowHint : Qt::WindowFlags()),
      m_content(content), m_sourceView(sourceView ? sourceView : parentWidget()), m_tintedButton(tint.button),
      m_tint(tint)
{
    hide();
    setAttribute(Qt::WA_NoMousePropagation);
    setAccessibleRole(this, QAccessible::Dialog, title);
    setContentsMargins(Spacing::tiny, Spacing::tiny, Spacing::tiny, Spacing::tiny);
    addFullViewConstraints(content, this);
    layout()->setSizeConstraint(QLayout::SetNoConstraint);

    if (kind == Kind::Transient)
        setAttribute(Qt::WA_TranslucentBackground);
    else
        Shadow{.color = Colors::PaletteDropShadowStyle25Percent, .offset = {0, 2}, .radius = 16}.applyTo(
            this);
    if (m_sourceView)
        connect(m_sourceView, &QObject::destroyed, this, &Popup::closeWithSource);
}

Popup::~Popup()
{
    if (isOpen())
        removeButtonTint();
}

Popup* Popup::containing(const QWidget* content)
{
    for (QWidget* view = content ? content->parentWidget() : nullptr; view; view = view->parentWidget()) {
        if (auto* popup = qobject_cast<Popup*>(view))
            return popup;
    }
    return nullptr;
}

void Popup::setBackgroundColor(DynamicColor color)
{
    m_backgroundColor = color;
    update();
}

void Popup::open(const QString& announcement)
{
    if (!m_sourceView || !m_sourceView->isVisible())
        closePopup();
    if (m_state == State::Closed)
        return;
    place();
    if (std::exchange(m_state, State::Open) == State::Open)
        return;

    applyButtonTint();
    m_sourceView->installEventFilter(this);
    parentWidget()->installEventFilter(this);
    m_formerFocus = parentWidget()->focusWidget();
    if (isWindow())
        new PopupAnchor(this);
    show();
    raise();
    m_justOpened.start(CountedClick::interval(), [] {});
    if (isWindow() && !focusWidget())
        takeKeyboard();
    // A screen reader names a dialog that takes the focus by itself.
    callSoon(this, [this, announcement] {
        if (isOpen() && !accessibleName().isEmpty() && !isAncestorOf(QApplication::focusWidget()))
            announceForAccessibility(announcement.arg(accessibleName()));
    });
}

/// Without a focus ring, nobody could tell what a key is about to press. An arrow or Tab then enters the
/// popup.
void Popup::takeKeyboard()
{
    QWidget* first = firstFocusableIn(m_content);
    const bool isSeen =
        first && (isFullKeyboardAccessEnabled() || first->testAttribute(Qt::WA_InputMethodEnabled));
    (isSeen ? first : m_content)->setFocus(Qt::PopupFocusReason);
    m_content->installEventFilter(this);
}

bool Popup::hasFocusedControl() const
{
    return focusWidget() && focusWidget() != m_content;
}

void Popup::closePopup()
{
    if (takeDown())
        finishClosing();
}

/// The source may be going with the very view that listens, which is then no longer fit to be called.
void Popup::closeWithSource()
{
    if (takeDown())
        callSoon(this, [this] { finishClosing(); });
}

/// True if the popup was open.
bool Popup::takeDown()
{
    const State former = std::exchange(m_state, State::Closed);
    if (former == State::New)
        deleteLater();
    if (former != State::Open)
        return false;

    for (Popup* child : findChildren<Popup*>())
        child->closeWithSource();
    if (!isWindow() && m_formerFocus && isAncestorOf(window()->focusWidget()))
        m_formerFocus->setFocus();
    hide();
    removeButtonTint();
    return true;
}

void Popup::finishClosing()
{
    deleteLater();
    emit popupsWillClose();
}

void Popup::place()
{
    QSize size = sizeHint().boundedTo(bounds().size());
    if (hasHeightForWidth())
        size.setHeight(std::max(heightForWidth(size.width()), minimumSizeHint().height()));
    QRect frame = fitRectOnMainScreen(frameOnScreen(size), bounds());
    if (!isWindow())
        frame.moveTopLeft(parentWidget()->mapFromGlobal(frame.topLeft()));
    setGeometry(frame);
    if (isWindow())
        maskPanel(this, outline());
    update();
}

QRect Popup::bounds() const
{
    return isWindow() ? mainScreenRect(parentWidget())
                      : QRect(parentWidget()->mapToGlobal(QPoint()), parentWidget()->size());
}

QPainterPath Popup::outline() const
{
    return roundedOutline(rect(), Metrics::panelRadius);
}

void Popup::applyButtonTint()
{
    if (!m_tintedButton)
        return;
    if (!m_tint.untintColor)
        m_tint.untintColor = m_tint.button->imageColor();
    m_tint.button->setImageColor(m_tint.tintColor);
}

void Popup::removeButtonTint()
{
    // The cast fails for a button that is being destroyed.
    if (auto* button = qobject_cast<BasicButton*>(m_tintedButton))
        button->setImageColor(m_tint.untintColor);
}

bool Popup::event(QEvent* event)
{
    if (event->type() == QEvent::LayoutRequest && isOpen())
        place();
    // A popup window holds the mouse, so what lies under it never hears that it was to be scrolled.
    if (event->type() == QEvent::Wheel && isWindow()
        && !rect().contains(static_cast<QWheelEvent*>(event)->position().toPoint()))
        closePopup();
    return QWidget::event(event);
}

bool Popup::eventFilter(QObject* watched, QEvent* event)
{
    if (watched == m_content && event->type() == QEvent::KeyPress && !hasFocusedControl()
        && entersPopup(*static_cast<QKeyEvent*>(event))) {
        event->ignore(); // A scroll area would keep it.
        return true;
    }
    if (isOpen() && watched == m_sourceView && event->type() == QEvent::Hide && !event->spontaneous())
        closeWithSource();
    else if (isOpen() && (event->type() == QEvent::Resize || event->type() == QEvent::Move))
        place();
    return false;
}

void Popup::closeEvent(QCloseEvent*)
{
    closePopup();
}

void Popup::keyPressEvent(QKeyEvent* event)
{
    event->ignore();
    if (event->matches(QKeySequence::Cancel)) {
        event->accept();
        closePopup();
    } else if (isWindow() && !hasFocusedControl() && entersPopup(*event)) {
        event->accept();
        if (QWidget* first = firstFocusableIn(m_content))
            first->setFocus(Qt::TabFocusReason);
    } else if (isWindow()) {
        passKeyOn(event);
    }
}

/// A popup window holds the keyboard, which keeps the shortcuts of the window below from being looked up.
void Popup::passKeyOn(QKeyEvent* event)
{
    // A Tab that finds nowhere to go here moves the focus there, and Qt then leaves the event as it was.
    event->setAccepted(event->key() == Qt::Key_Tab || event->key() == Qt::Key_Backtab);
    const QPointer self(this);
    QCoreApplication::sendEvent(parentWidget(), event);
    if (!self)
        return;
    if (event->isAccepted())
        return closePopup();

    // The click that brought up a menu on the page may have been one to read on from.
    const bool isOverPage = m_sourceView && m_sourceView->isAncestorOf(m_formerFocus);
    if (!isOverPage || hasFocusedControl() || isModifierKey(event->key()))
        return;
    const QPointer page = m_formerFocus;
    closePopup();
    if (page)
        QCoreApplication::sendEvent(page, event);
}

void Popup::mousePressEvent(QMouseEvent* event)
{
    if (!isWindow())
        return;
    // The click that closes a popup counts where it falls, but its own button would open it again.
    const QPoint onScreen = event->globalPosition().toPoint();
    const QWidget* button =
        m_tintedButton ? m_tintedButton.data() : qobject_cast<QAbstractButton*>(m_sourceView);
    const bool isOnButton = button && button->rect().contains(button->mapFromGlobal(onScreen));
    if (isOnButton && m_justOpened.isActive())
        return event->accept(); // a slow double click
    if (rect().contains(event->position().toPoint()))
        return;
    if (isOnButton)
        setAttribute(Qt::WA_NoMouseReplay);
    else
        passPressOn(*this, *event);
    closePopup(); // Qt would also destroy the window, and with it a release that is on its way there
}

/// The first click opened the popup, and the second is no click elsewhere.
void Popup::mouseDoubleClickEvent(QMouseEvent*) {}

void Popup::paintEvent(QPaintEvent*)
{
    paintPanel(this, outline(), m_backgroundColor);
}

void closeEnclosingPopup(const QWidget* content)
{
    if (Popup* popup = Popup::containing(content))
        popup->closePopup();
}
