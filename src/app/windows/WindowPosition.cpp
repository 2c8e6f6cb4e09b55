/*
 * Sets the main window's frame and keeps it in storage. `setWindowSizeCentered` gives a fixed
 * start with saving off; `restoreSavedWindowSize` reads the stored frame, corrects it through
 * `frameOnScreen` and turns saving on. From then on each `frameChanged` reaches `noteChange`,
 * which starts a timer for `store` unless one is running. `stopSaving` writes a waiting change at
 * once and ends this.
 */
#include "app/windows/WindowPosition.h"

#include "app/windows/TabWindow.h"
#include "clients/StorageClients.h"
#include "core/Log.h"
#include "ui/sheets/ScreenFitting.h"

#include <QGuiApplication>
#include <QScreen>
#include <QStyle>
#include <QWindow>

#include <cmath>

namespace {

constexpr auto storeInterval = 5s;
constexpr QSize smallestLibrary(850, 500);
constexpr qreal firstShareOfScreen = 0.9;

constexpr QLatin1String screenKey("window-pos-screen");
constexpr QLatin1String leftKey("window-pos-minX");
constexpr QLatin1String topKey("window-pos-minY");
constexpr QLatin1String widthKey("window-pos-width");
constexpr QLatin1String heightKey("window-pos-height");
constexpr QLatin1String maximizedKey("window-pos-maximized");

QRect centred(QSize size, const QRect& screen)
{
    return QStyle::alignedRect(Qt::LeftToRight, Qt::AlignCenter, size.boundedTo(screen.size()), screen);
}

/// What of the screen is left for a window's content, inside its title bar and borders.
QRect roomOn(const QScreen& screen, const QWidget& window)
{
    // Before the window is first created there is no native one, and the margins count as zero.
    const QWindow* native = window.windowHandle();
    return screen.availableGeometry().marginsRemoved(native ? native->frameMargins() : QMargins());
}

QSize smallestOn(const QRect& screen)
{
    // Never more than nine tenths of the screen: on 900 by 700 the minimum is 810 by 500.
    return smallestLibrary.boundedTo(screen.size() * firstShareOfScreen);
}

/// A compositor doesn't tell what its title bars and panels take, so a window cut to the screen would reach
/// beyond it.
bool mayKeepSize(const QRect& saved, const QRect& room)
{
    // The comparison holds only if the saved size fits in both directions; otherwise the caller
    // falls back to the default frame.
    return !isPlacedByCompositor() || saved.size().boundedTo(room.size()) == saved.size();
}

int storedPixels(const QString& key)
{
    const double value = dependency<AnonymousUserStorageEntityClient>().getFloat(key);
    // NaN, infinite and huge values fail the comparison and become 0; as a width or height, that
    // makes the frame count as not saved.
    return std::abs(value) < QWIDGETSIZE_MAX ? qRound(value) : 0;
}

} // namespace

WindowPosition::WindowPosition(TabWindow& window) : m_window(window)
{
    connect(&window, &TabWindow::frameChanged, this, &WindowPosition::noteChange);
}

void WindowPosition::setWindowSizeCentered(QSize size)
{
    // Comes first, so a waiting position is stored before it is overwritten and the changes below
    // are not noted.
    stopSaving();
    if (m_window.isFullScreen())
        logMessage("left full screen to center window");
    // Keeps at most the minimized flag, which ends full screen and maximizing.
    m_window.setWindowState(m_window.windowState() & Qt::WindowMinimized);

    const QRect frame = centred(size, m_window.screen()->geometry());
    // Replaces the minimum left by an earlier restore, which would hold a smaller frame up to its
    // own size.
    m_window.setMinimumSize(frame.size());
    m_window.setGeometry(frame);
}

void WindowPosition::restoreSavedWindowSize()
{
    if (m_isSaving)
        return;

    const QRect saved(storedPixels(leftKey), storedPixels(topKey), storedPixels(widthKey),
                      storedPixels(heightKey));
    const QList<QScreen*> screens = QGuiApplication::screens();
    const qint64 index = dependency<AnonymousUserStorageEntityClient>().getInt(screenKey);
    // An index whose screen is no longer connected falls back to the first one.
    const QScreen* screen = saved.isEmpty() ? m_window.screen() : screens.value(index, screens.first());
    const QRect room = roomOn(*screen, m_window);
    const QRect frame = frameOnScreen(mayKeepSize(saved, room) ? saved : QRect(), room);

    if (m_window.isFullScreen())
        logMessage("toggling full screen from restore");
    m_window.setWindowState(m_window.windowState() & Qt::WindowMinimized);
    // One that grew from the launch screen's corner would reach beyond the screen.
    const bool mustReappear = m_window.geometry() != frame && m_window.isVisible() && isPlacedByCompositor();
    if (mustReappear)
        m_window.hide();
    if (m_window.geometry() != frame) {
        logMessage("restoring saved window size");
        m_window.setGeometry(frame);
    }
    m_window.setMinimumSize(smallestOn(room));
    // Comes after the geometry, so the saved frame is what the window returns to when it is no
    // longer maximized.
    if (dependency<AnonymousUserStorageEntityClient>().getBool(maximizedKey))
        m_window.setWindowState(m_window.windowState() | Qt::WindowMaximized);
    if (mustReappear)
        m_window.show();
    // Set last, so signals raised during the restore start no store.
    m_isSaving = true;
}

void WindowPosition::stopSaving()
{
    // An active timer means a change that has not been written yet.
    if (m_nextStore.isActive())
        store();
    m_nextStore.stop();
    m_isSaving = false;
}

QRect WindowPosition::frameOnScreen(QRect saved, const QRect& screen)
{
    // On 1920 by 1080 this gives 1728 by 972. On 900 by 700 the width of 810 is raised to 850.
    if (saved.isEmpty())
        return centred((screen.size() * firstShareOfScreen).expandedTo(smallestLibrary), screen);

    // Larger text leaves less room on the same screen.
    if (const QSize size = saved.size().expandedTo(smallestOn(screen)); size != saved.size())
        return fitRectOnMainScreen({saved.topLeft(), size}, screen);

    // Beyond the left or top edge the frame moves and keeps its size; beyond the right or bottom
    // it takes the screen's full width or height. On a screen 1920 wide, left 1000 with width 1200
    // becomes left 0 with width 1920.
    saved.moveTo(std::max(saved.left(), screen.left()), std::max(saved.top(), screen.top()));
    if (saved.right() > screen.right()) {
        saved.setLeft(screen.left());
        saved.setRight(screen.right());
    }
    if (saved.bottom() > screen.bottom()) {
        saved.setTop(screen.top());
        saved.setBottom(screen.bottom());
    }
    return saved;
}

void WindowPosition::noteChange()
{
    // A running timer is not restarted, so a long drag still gets stored every five seconds, with
    // the frame as it is when the timer fires.
    if (m_isSaving && !m_nextStore.isActive())
        m_nextStore.start(storeInterval, [this] { store(); });
}

void WindowPosition::store()
{
    const bool isEnlarged = m_window.isFullScreen() || m_window.isMaximized();
    // Stores the frame to return to, not the enlarged one; maximizing has its own key.
    const QRect frame = isEnlarged ? m_window.normalGeometry() : m_window.geometry();
    // Leaves the earlier values in place.
    if (frame.isEmpty())
        return;
    const auto& storage = dependency<AnonymousUserStorageEntityClient>();
    // An unlisted screen has the index -1, which is stored as 0.
    storage.setInt(std::max<qint64>(0, QGuiApplication::screens().indexOf(m_window.screen())), screenKey);
    storage.setFloat(frame.x(), leftKey);
    storage.setFloat(frame.y(), topKey);
    storage.setFloat(frame.width(), widthKey);
    storage.setFloat(frame.height(), heightKey);
    storage.setBool(m_window.isMaximized(), maximizedKey);
}
