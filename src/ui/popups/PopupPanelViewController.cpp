/*
 * Keeps pages in a stack and slides between the top two. A push or pop first ends a running slide,
 * then changes the stack, and replaceTop animates the two pages. The closing steps wait in
 * m_slideEnding, which runs once, at full progress or early from finishSlide.
 */
#include "ui/popups/PopupPanelViewController.h"

#include "ui/support/Animate.h"
#include "ui/support/DelayedFocus.h"

namespace {

constexpr int borderSize = 5;
constexpr auto animationDuration = 500ms;

} // namespace

PopupPanelViewController::PopupPanelViewController(QWidget* parent)
    : QWidget(parent), m_contentView(new QWidget(this))
{
    m_contentView->move(borderSize, borderSize);
}

void PopupPanelViewController::resizeToContent(int width, int height)
{
    m_contentView->resize(width, height);
    setFixedSize(width + 2 * borderSize, height + 2 * borderSize);
    for (QWidget* page : m_panelStack.items())
        page->resize(width, height);
}

void PopupPanelViewController::setRootPanel(QWidget* page)
{
    // Stops when the page is on top or one page is left; the push below does nothing if the page
    // is already in the stack.
    while (topPanel() != page && popPanel(false)) {
    }
    pushPanel(page, false);
}

void PopupPanelViewController::pushPanel(QWidget* page, bool animated)
{
    if (m_panelStack.items().contains(page))
        return;
    finishSlide();
    QWidget* covered = topPanel();
    m_panelStack.push(page);
    page->setParent(m_contentView);
    page->setGeometry(m_contentView->rect());
    page->show();
    if (covered)
        replaceTop(covered, Direction::Push, animated);
}

bool PopupPanelViewController::popPanel(bool animated)
{
    if (panelCount() < 2)
        return false;
    finishSlide();
    QWidget* popped = topPanel();
    m_panelStack.pop();
    topPanel()->show();
    replaceTop(popped, Direction::Pop, animated);
    return true;
}

void PopupPanelViewController::replaceTop(QWidget* leaving, Direction direction, bool animated)
{
    QWidget* entering = topPanel();
    if (leaving->isAncestorOf(window()->focusWidget())) {
        if (QWidget* next = entering->focusWidget() ? entering->focusWidget() : firstFocusableIn(entering))
            next->setFocus();
    }

    // The stack has already changed: a pop from 3 pages leaves 2, and 2 + 1 is published.
    m_slideEnding = [this, entering, leaving, direction, countBefore = panelCount() + 1] {
        entering->move(0, 0);
        leaving->hide();
        if (direction == Direction::Pop) {
            leaving->deleteLater();
            panelPopped.set(countBefore);
        }
    };
    // At a width of 300, a push halfway has the entering page at 150 and the leaving one at -150;
    // a pop has them at -150 and 150.
    const int distance = int(direction) * m_contentView->width();
    m_slide = animate(this, animated ? animationDuration : 0ms, QEasingCurve::InOutQuad,
                      [=, this](double progress) {
                          const int travelled = qRound(distance * progress);
                          entering->move(distance - travelled, 0);
                          leaving->move(-travelled, 0);
                          if (progress == 1)
                              std::exchange(m_slideEnding, nullptr)();
                      });
}

void PopupPanelViewController::finishSlide()
{
    if (const auto ending = std::exchange(m_slideEnding, nullptr)) {
        // Without this the old slide would go on moving the pages and call an ending that is now
        // empty.
        m_slide.cancel();
        ending();
    }
}
