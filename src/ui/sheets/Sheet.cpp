#include "ui/sheets/Sheet.h"

#include "core/Log.h"
#include "platform/Timer.h"
#include "ui/containers/ScrollingPane.h"
#include "ui/sheets/BlockedKeys.h"
#include "ui/sheets/PanelShape.h"
#include "ui/sheets/ScreenFitting.h"

#include <QApplication>
#include <QBoxLayout>
#include <QPainter>
#include <QScopedValueRollback>
#include <QStyle>
#include <QWindow>

namespace {

constexpr auto replacementWait = 100ms;
constexpr auto restoredWait = 250ms;
constexpr auto slowestSecondClick = 1s;
constexpr int cornerRadius = 11;
constexpr int cornerInset = 8;
constexpr QSize defaultContentSize(400, 200);

/// Lies over the window under a sheet. Dims it, or else ends the sheet at a click.
class Scrim : public QWidget
{
public:
    Scrim(QWidget* window, Sheet* sheet, SheetPlacement placement)
        : QWidget(window), m_sheet(sheet), m_isDimming(placement == SheetPlacement::Centre)
    {}

protected:
    void paintEvent(QPaintEvent*) override
    {
        if (m_isDimming)
            QPainter(this).fillRect(rect(), Colors::black30.resolved());
    }

    void mousePressEvent(QMouseEvent*) override
    {
        if (!m_isDimming)
            callSoon(m_sheet, [sheet = m_sheet] { sheet->reject(); }); // which deletes this
    }

private:
    Sheet* m_sheet;
    bool m_isDimming;
};

/// The second press of a slow double click falls on the sheet that the first click has opened. If a button
/// happens to come up under the pointer, it would answer unread.
class SecondPressGuard : public QObject
{
public:
    explicit SecondPressGuard(QWidget* sheet) : QObject(sheet)
    {
        sheet->windowHandle()->installEventFilter(this);
        m_justOpened.start(slowestSecondClick, [] {});
    }

protected:
    bool eventFilter(QObject*, QEvent* event) override
    {
        if (event->type() == QEvent::Enter)
            m_entered = static_cast<QEnterEvent*>(event)->position();
        if (event->type() != QEvent::MouseButtonPress || !m_justOpened.isActive() || !m_entered)
            return false;
        const QPointF moved = static_cast<QMouseEvent*>(event)->position() - *m_entered;
        return moved.manhattanLength() < QApplication::startDragDistance();
    }

private:
    Timer m_justOpened;
    std::optional<QPointF> m_entered;
};

/// To `text`, although another window may still be the active one.
void leadInputMethodTo(QObject* text)
{
    if (QWindow* active = QGuiApplication::focusWindow())
        emit active->focusObjectChanged(text);
}

QPointer<QWidget> firstWindow;

/// Small windows such as Settings are dialogs, and no place for a question about something else.
bool isMainWindow(const QWidget* window)
{
    return window && window->isVisible() && window->windowType() == Qt::Window;
}

QWidget* outermostWindowOf(QWidget* view)
{
    while (view && view->window()->parentWidget())
        view = view->window()->parentWidget();
    return view ? view->window() : nullptr;
}

} // namespace

Sheet::Sheet(QWidget* view, QWidget* content, const QString& title)
    : QDialog(view, Qt::Dialog | Qt::FramelessWindowHint), m_content(content)
{
    setAttribute(Qt::WA_TranslucentBackground);
    setAttribute(Qt::WA_QuitOnClose, false);
    setWindowModality(view ? Qt::WindowModal : Qt::ApplicationModal);
    setWindowTitle(title);
    setAccessibleName(title);

    if (content->sizeHint().expandedTo(content->minimumSize()).isEmpty()) {
        logMessage("⚠️ Dialog view has invalid size. Setting default size.");
        content->setMinimumSize(defaultContentSize);
    }
    auto* column = new QVBoxLayout(this);
    column->setContentsMargins(1, 1, 1, 1);
    column->setSpacing(0);
    column->setSizeConstraint(QLayout::SetFixedSize);
    column->addWidget(content);
}

Sheet::~Sheet()
{
    detach();
}

QWidget* Sheet::viewFor(QWidget* parent)
{
    // A popup, or a sheet that has ended, is about to go and would take the new sheet along.
    const auto isPassing = [](const QWidget* view) {
        const Sheet* sheet = containing(view);
        return view->window()->windowType() == Qt::Popup || (sheet && !sheet->m_isUp);
    };
    while (parent && isPassing(parent))
        parent = parent->window()->parentWidget();
    if (parent)
        return parent;
    const auto windows = QWidgetList{outermostWindowOf(QApplication::activeWindow()), firstWindow}
                         + QApplication::topLevelWidgets();
    const auto found = std::ranges::find_if(windows, isMainWindow);
    return found == windows.end() ? nullptr : *found;
}

void Sheet::setFirstWindow(QWidget* window)
{
    firstWindow = window;
}

Sheet* Sheet::attachedTo(const QWidget* view)
{
    for (QWidget* window : QApplication::topLevelWidgets()) {
        auto* sheet = qobject_cast<Sheet*>(window);
        if (view && sheet && sheet->m_isUp && sheet->parentWidget()
            && sheet->parentWidget()->window() == view->window())
            return sheet;
    }
    return nullptr;
}

Sheet* Sheet::containing(const QWidget* content)
{
    return content ? qobject_cast<Sheet*>(content->window()) : nullptr;
}

void Sheet::setTitlebar(QWidget* titlebar)
{
    static_cast<QBoxLayout*>(layout())->insertWidget(0, titlebar);
}

bool Sheet::hasTitlebar() const
{
    return layout()->indexOf(m_content) > 0;
}

void Sheet::setPlacement(SheetPlacement placement)
{
    m_placement = placement;
    if (placement == SheetPlacement::Corner)
        setWindowModality(Qt::NonModal); // or no click beside it would arrive
}

void Sheet::begin(const QObject* owner, Completion completion)
{
    m_completion = std::move(completion);
    if (owner) {
        connect(owner, &QObject::destroyed, this, [this] {
            m_completion = nullptr;
            end(SheetResponse::Abort);
        });
    }

    Sheet* former = attachedTo(parentWidget());
    m_isUp = true;
    if (!former)
        return appear();
    logMessage("⚠️ SheetTitlebarViewController.show: Parent window already has a sheet. Ending existing "
               "sheet first.");
    callAfter(replacementWait, this, [this] { appear(); });
    former->end(SheetResponse::Abort);
}

void Sheet::end(SheetResponse response)
{
    if (!std::exchange(m_isUp, false))
        return;
    if (Sheet* inner = attachedTo(this)) {
        const QPointer self(this);
        inner->end(SheetResponse::Abort);
        if (!self)
            return;
    }
    detach();
    hide();
    leadInputMethodTo(QGuiApplication::focusObject());
    deleteLater();
    if (const Completion completion = std::exchange(m_completion, nullptr))
        completion(response);
}

void Sheet::done(int result)
{
    end(result == Accepted ? SheetResponse::Confirm : SheetResponse::Abort);
}

/// On a minimised window it would be out of sight, and keep that from coming back to be asked.
void Sheet::appear()
{
    const QWidget* view = parentWidget() ? parentWidget() : viewFor(nullptr);
    if (m_isUp && view && view->window()->isMinimized())
        callAfter(restoredWait, this, [this] { appear(); });
    else if (m_isUp)
        attach();
}

void Sheet::attach()
{
    // A sheet that is modal to them all still stands on a window.
    if (QWidget* view = parentWidget() ? parentWidget() : viewFor(nullptr)) {
        m_host = view->window();
        m_host->installEventFilter(this);
        view->installEventFilter(this);
        m_scrim = new Scrim(m_host, this, m_placement);
        m_scrim->setGeometry(m_host->rect());
        m_scrim->show();
    }
    layout()->activate();
    fitOnScreen();
    place();
    create();
    if (m_host) // or a click beside a sheet without a parent could hide it behind the window that it blocks
        windowHandle()->setTransientParent(m_host->windowHandle());
    leadBlockedKeysToSheets();
    show();
    new SecondPressGuard(this);
    activateWindow();
    leadInputMethodTo(focusWidget()); // or an accent that is typed right away would be lost
}

void Sheet::detach()
{
    delete m_scrim;
    if (m_host)
        m_host->removeEventFilter(this);
    m_host = nullptr;
}

void Sheet::followView()
{
    if (!m_host || parentWidget()->window() == m_host)
        return;
    Sheet* other = nullptr;
    {
        const QScopedValueRollback aside(m_isUp, false);
        other = attachedTo(parentWidget());
    }
    detach();
    hide();
    attach();
    if (other)
        other->end(SheetResponse::Abort);
}

bool Sheet::eventFilter(QObject* watched, QEvent* event)
{
    if (!m_host)
        return false;
    if (watched == m_host && (event->type() == QEvent::Move || event->type() == QEvent::Resize)) {
        m_scrim->setGeometry(m_host->rect());
        place();
    } else if (watched == m_host && event->type() == QEvent::WindowActivate) {
        // A window manager may answer a click beside the sheet by giving the keys to the blocked window.
        callSoon(m_scrim, [this] { activateWindow(); });
    } else if (watched == m_host && event->type() == QEvent::ChildAdded) {
        callSoon(m_scrim,
                 [scrim = m_scrim] { scrim->raise(); }); // a toast that comes now is out of reach too
    } else if (watched == m_host && parentWidget() && event->type() == QEvent::Hide
               && !event->spontaneous()) {
        // The window may be on its way to destruction, or the view to another window.
        callSoon(this, [this] {
            if (!parentWidget()->window()->isVisible())
                end(SheetResponse::Abort);
        });
    } else if (watched == parentWidget() && event->type() == QEvent::Show) {
        callSoon(this, [this] { followView(); });
    }
    return false;
}

/// At twice the text size a screen holds half as much, so what doesn't scroll by itself is made to.
void Sheet::fitOnScreen()
{
    const int room = mainScreenRect(m_host).height() - m_content->y() - 1;
    if (room <= 0 || m_content->height() <= room)
        return;
    if (m_content->minimumSizeHint().height() > room) {
        QWidget* focused = focusWidget();
        const int position = layout()->indexOf(m_content);
        m_content = new ScrollingPane(m_content, m_content->width());
        static_cast<QBoxLayout*>(layout())->insertWidget(position, m_content);
        if (focused) // it was lost as the content moved
            focused->setFocus();
    }
    m_content->setMinimumHeight(std::min(m_content->minimumHeight(), room)); // it may have a fixed size
    m_content->setMaximumHeight(room);
    layout()->activate();
}

void Sheet::place()
{
    const QRect screen = mainScreenRect(m_host);
    QRect area = m_host ? m_host->geometry() : screen;
    Qt::Alignment alignment = Qt::AlignCenter;
    if (m_host && m_placement == SheetPlacement::Corner) {
        area =
            QRect(parentWidget()->mapToGlobal(QPoint()), parentWidget()->size()) - (QMargins() + cornerInset);
        alignment = Qt::AlignTop | Qt::AlignTrailing;
        // Content that scrolls gives way to a low window.
        const int room = m_host->geometry().bottom() - cornerInset - area.top() - m_content->y();
        m_content->setMaximumHeight(std::max(room, m_content->minimumSizeHint().height()));
        layout()->activate();
    }
    move(fitRectOnMainScreen(QStyle::alignedRect(layoutDirection(), alignment, size(), area), screen)
             .topLeft());
}

void Sheet::paintEvent(QPaintEvent*)
{
    paintPanel(this, roundedOutline(rect(), cornerRadius), m_backgroundColor);
}

void Sheet::resizeEvent(QResizeEvent*)
{
    maskPanel(this, roundedOutline(rect(), cornerRadius));
    place();
}

void endSheet(const QWidget* content, SheetResponse response)
{
    if (Sheet* sheet = Sheet::containing(content))
        sheet->end(response);
}
