#pragma once

#include "features/reader/window/PageLoadMonitor.h"
#include "ui/views/BasicView.h"

class NavBarViewController;
class PageEndButton;
enum class LXBookContentModeEnum;

/// Frames the reader view, which it takes: the page's colour behind it, and over it the busy indicator and
/// the buttons at a chapter's ends. Turns the page on the arrow keys. It lies in the middle of the reader.
class BookContainerViewController : public BasicView
{
    Q_OBJECT

public:
    BookContainerViewController(ReaderViewModel& reader, NavBarViewController& navBar,
                                QWidget* parent = nullptr);

protected:
    void keyPressEvent(QKeyEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;

private:
    void layOut();
    void bindPageButtons();
    void refreshButtons();
    void applyContentMode(LXBookContentModeEnum mode);

    ReaderViewModel& m_reader;
    NavBarViewController& m_navBar;
    PageLoadMonitor m_loads;
    PageEndButton* m_backButton;
    PageEndButton* m_forwardButton;
    bool m_pageIsAtTop = false;
    bool m_pageIsAtBottom = false;
};
