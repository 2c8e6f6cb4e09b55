/*
 * Shows tips in a toolbar, one in sight at a time, and lets a caller wait for a good moment to
 * show one. showTip puts a new View on top of m_views and hides the one below, which gets its turn
 * again when the top one closes and its closeEvent calls remove. While m_views has something in
 * it, the bar filters the events of the whole application, to fit the tip again when a dialog
 * moves and to close an optional tip at a click elsewhere in the window. makeRoom needs at least
 * one view.
 */
#include "ui/popups/TipBar.h"

#include "platform/Announcements.h"
#include "platform/Scheduler.h"
#include "ui/buttons/LinkButton.h"
#include "ui/images/TintedImageView.h"
#include "ui/popups/Popup.h"
#include "ui/popups/UnreadNotice.h"
#include "ui/support/Accessibility.h"
#include "ui/support/Fonts.h"
#include "ui/support/MirroredMargins.h"
#include "ui/support/Spacing.h"
#include "ui/support/TextBlock.h"
#include "ui/text/BasicLabel.h"

#include <QApplication>
#include <QDialog>
#include <QHBoxLayout>
#include <QLineEdit>
#include <QPlainTextEdit>
#include <QTextEdit>

namespace {

constexpr int titleWidth = 184;
constexpr int titleWidthBesideTwoLines = 96;
constexpr int textWidth = 440;
constexpr int leastRoom = 280;
constexpr int mostLines = 3;
constexpr auto restBetweenTips = 5s;
constexpr auto lookInterval = 1s;

BasicLabel* makeLabel(const QString& text, const QFont& font, int width)
{
    auto* label = new BasicLabel(text, font, Colors::PaletteBrightText);
    label->setMaximumWidth(width);
    label->setMaxLines(mostLines);
    label->setToolTip(text);
    return label;
}

/// Where its words stay whole and none is cut off.
int narrowestWidth(const BasicLabel& label)
{
    int width = 0;
    for (const QString& word : label.text().split(' '))
        width = std::max(width, TextBlock(word, label.font()).width());
    // Widens by a pixel at a time from the longest word. If that is 70 wide, and the text first
    // fits three lines at 96, the result is 96; the label's maximum ends the search.
    while (width < label.maximumWidth()
           && TextBlock(label.text(), label.font(), width).lineCount() > mostLines)
        ++width;
    return width;
}

bool isTyping()
{
    const QWidget* focus = QApplication::focusWidget();
    return qobject_cast<const QLineEdit*>(focus) || qobject_cast<const QTextEdit*>(focus)
           || qobject_cast<const QPlainTextEdit*>(focus);
}

/// Also in the window that `view`'s own floats above.
bool hasPopupAround(const QWidget* view)
{
    const QWidget* window = view->window();
    return std::ranges::any_of(window->findChildren<Popup*>(Qt::FindDirectChildrenOnly), &Popup::isOpen)
           || (window->parentWidget() && hasPopupAround(window->parentWidget()));
}

bool isTipWelcome(const QWidget* view)
{
    const TipBar* bar = TipBar::nearest(view);
    // The bar may belong to a window that the view's own window floats above, so either of them
    // may be the active one.
    const QWidget* active = QApplication::activeWindow();
    return bar && bar->isFree() && view->isVisible() && (active == view->window() || active == bar->window())
           && !QApplication::activePopupWidget() && !QApplication::activeModalWidget() && !isTyping()
           && QApplication::mouseButtons() == Qt::NoButton && !hasPopupAround(view);
}

} // namespace

// One tip's row. It deletes itself after closing, and closeEvent takes it out of the bar's list
// before that.
class TipBar::View : public QWidget
{
public:
    View(const Tip& tip, TipBar& bar);

    /// False if it doesn't fit. A tip that must show always does: it leaves out its icon, then what only
    /// explains its title, before its words are cut.
    bool fitInto(int room);

    const bool awaitsAnswer;

protected:
    void closeEvent(QCloseEvent*) override { m_bar.remove(this); }

private:
    void addChoice(const Tip::Choice& choice);

    TipBar& m_bar;
    QHBoxLayout* m_row;
    QList<QWidget*> m_spares; ///< The first goes first.
};

TipBar::View::View(const Tip& tip, TipBar& bar)
    : QWidget(&bar), awaitsAnswer(tip.awaitsAnswer), m_bar(bar), m_row(new QHBoxLayout(this))
{
    setAttribute(Qt::WA_DeleteOnClose);
    setAccessibleRole(this, QAccessible::Grouping);
    m_row->setContentsMargins({});
    m_row->setSpacing(Spacing::small);
    m_row->addStretch();

    if (!tip.icon.isEmpty()) {
        auto* icon = new TintedImageView(tip.icon, Metrics::iconSize, tip.iconColor);
        setAccessibilityHidden(icon);
        m_row->addWidget(icon);
        m_spares << icon;
    }
    BasicLabel* text = makeLabel(tip.text, Fonts::system(12), textWidth);
    // A text 300 wide fits 440 and leaves its title 184; one 700 wide has to wrap, and its title
    // gets 96.
    const bool hasOneLine = text->fontMetrics().horizontalAdvance(tip.text) <= textWidth;
    if (!tip.title.isEmpty()) {
        m_row->addWidget(
            makeLabel(tip.title, Fonts::semibold(12), hasOneLine ? titleWidth : titleWidthBesideTwoLines));
        m_spares << text;
    }
    m_row->addWidget(text);

    for (const Tip::Choice& choice : tip.choices)
        addChoice(choice);
    if (tip.hasCloseButton) {
        BasicButton* closeButton = BasicButton::withImage("x", tr("Close"));
        connect(closeButton, &BasicButton::pressed, this, &QWidget::close);
        m_row->addWidget(closeButton);
    }
}

bool TipBar::View::fitInto(int room)
{
    const auto labels = findChildren<BasicLabel*>(Qt::FindDirectChildrenOnly);
    for (BasicLabel* label : labels)
        label->setMinimumWidth(narrowestWidth(*label));
    if (!awaitsAnswer)
        return room >= std::max(leastRoom, minimumSizeHint().width());

    // An earlier, narrower fit may have hidden them, and hidden widgets don't count in the hint.
    for (QWidget* spare : m_spares)
        spare->show();
    // The hint shrinks as spares go. In a room of 400, a row of 460 loses its icon; if 430 is left
    // the text goes too, and if 390 is left it stays.
    for (QWidget* spare : m_spares)
        spare->setVisible(minimumSizeHint().width() <= room);
    if (minimumSizeHint().width() > room) {
        for (BasicLabel* label : labels)
            label->setMinimumWidth(0);
    }
    return true;
}

void TipBar::View::addChoice(const Tip::Choice& choice)
{
    auto* link = new LinkButton(choice.title);
    link->setFont(Fonts::medium(13));
    link->setHorizontalPadding(Spacing::tiny);
    link->setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Fixed); // where room is short, the text gives way
    // Closes first, so that a tip shown by the callback finds this one already gone. The view is
    // deleted later, so the lambda is still there to run.
    connect(link, &BasicButton::pressed, this, [this, chosen = choice.chosen] {
        close();
        if (chosen)
            chosen();
    });
    m_row->addWidget(link);
}

TipBar::TipBar(QWidget* parent) : QWidget(parent)
{
    // The toolbar stays as tall as its buttons.
    setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Ignored);
    auto* row = new QHBoxLayout(this);
    row->setContentsMargins({});
}

TipBar* TipBar::nearest(const QWidget* view)
{
    // Goes from the view's window up through the windows that own it, so a dialog without a bar
    // finds its parent's. Null gives null.
    for (const QWidget* window = view; window; window = window->parentWidget()) {
        window = window->window();
        for (TipBar* bar : window->findChildren<TipBar*>()) {
            if (bar->isVisible())
                return bar;
        }
    }
    return nullptr;
}

QPointer<QWidget> TipBar::showTip(const Tip& tip)
{
    // The former focus is noted for the first tip alone; a later one could find the focus in the
    // tip below it.
    const bool takesPlace = !m_views.isEmpty();
    if (takesPlace)
        m_views.last()->hide();
    else
        m_formerFocus = window()->focusWidget();
    m_views << new View(tip, *this);
    if (takesPlace)
        ignorePressesUntilRead(m_views.last());
    // Installed after the view is added, since the filter reads the last view. Installing it again
    // doesn't double it.
    qApp->installEventFilter(this);
    layout()->addWidget(m_views.last());
    makeRoom();
    if (tip.isAnnounced)
        announceForAccessibility((tip.title + ' ' + tip.text).trimmed());
    return m_views.last();
}

void TipBar::remove(View* view)
{
    // A second close event finds nothing to remove and must not restart the rest between tips.
    if (!m_views.removeOne(view))
        return;
    if (view->isAncestorOf(window()->focusWidget()) && m_formerFocus)
        m_formerFocus->setFocus();
    if (!m_views.isEmpty()) {
        ignorePressesUntilRead(m_views.last());
        return makeRoom();
    }
    // The filter has to go with the last view, because makeRoom reads m_views.last().
    qApp->removeEventFilter(this);
    m_lastClosed = Scheduler::current().now();
}

/// How much of the leading side lies under a window that floats above this one, as the read-aloud player
/// does.
int TipBar::coveredWidth() const
{
    const QRect frame(mapToGlobal(QPoint()), size());
    int covered = 0;
    for (const QWidget* other : QApplication::topLevelWidgets()) {
        // Read from left to right, with the bar's left edge at 100, a dialog that ends at 349
        // covers 350 - 100 = 250. The right edge of a QRect is inclusive, hence the + 1.
        const QRect above = other->frameGeometry();
        if (other->isVisible() && other->windowType() == Qt::Dialog && other->parentWidget()
            && other->parentWidget()->window() == window() && above.intersects(frame))
            covered = std::max(covered, isRightToLeft() ? frame.right() + 1 - above.left()
                                                        : above.right() + 1 - frame.left());
    }
    return covered;
}

/// Whether something lies over all of the window, as the reader's overview does.
bool TipBar::isCovered() const
{
    // Looks at the centre alone: the bar itself, something in it or nothing there counts as
    // uncovered.
    const QWidget* seen = window()->childAt(mapTo(window(), rect().center()));
    return seen && seen != this && !isAncestorOf(seen);
}

/// A tip that would be cut off waits out of sight.
void TipBar::makeRoom()
{
    const int covered = coveredWidth();
    layout()->setContentsMargins(mirroredMargins(covered, 0, 0, 0));
    m_views.last()->setVisible(m_views.last()->fitInto(width() - covered));
}

void TipBar::resizeEvent(QResizeEvent*)
{
    if (!m_views.isEmpty())
        makeRoom();
}

bool TipBar::isFree() const
{
    // A last tip closed at 10 s keeps the bar from being free until 15 s.
    return m_views.isEmpty() && !isCovered() && width() - coveredWidth() >= leastRoom
           && (!m_lastClosed || Scheduler::current().now() >= *m_lastClosed + restBetweenTips);
}

/// Without an answer.
bool TipBar::mayClose() const
{
    // A tip that is hidden for lack of room stays, to be shown when there is more.
    return !m_views.isEmpty() && !m_views.last()->awaitsAnswer && !m_views.last()->isHidden();
}

bool TipBar::dismiss()
{
    if (!mayClose())
        return false;
    m_views.last()->close();
    announceForAccessibility(tr("Closed Tip"));
    return true;
}

/// Sees all that happens in the program while something is showing.
bool TipBar::eventFilter(QObject* watched, QEvent* event)
{
    const QEvent::Type type = event->type();
    if ((type == QEvent::Show || type == QEvent::Hide || type == QEvent::Move)
        && qobject_cast<QDialog*>(watched))
        makeRoom();
    if (type == QEvent::MouseButtonPress && mayClose()) {
        const auto* widget = qobject_cast<QWidget*>(watched);
        // The filter sees presses on other objects and windows too; these, and presses inside the
        // bar, leave the tip open.
        if (widget && widget->window() == window() && !isAncestorOf(widget))
            m_views.last()->close();
    }
    return false;
}

// Looks once a second until the conditions hold together. The view is kept as a plain pointer, so
// it has to outlive the wait.
Job<> untilTipIsWelcome(const QWidget* view)
{
    while (!isTipWelcome(view))
        co_await delay(lookInterval);
}
