#pragma once

#include "features/reader/panels/ReaderHost.h"

class ContentSettings;
class ViewerBookViewController;

/// The hub of one open title's display settings, for the menus, the "Reader Preferences" sheet and the
/// Settings window. It keeps the zoom from one opening to the next and lets the page's colour follow the
/// program's appearance; whatever needs neither is set on `settings()`. Owned by the reader's screen.
class PreferencesCoordinator : public QObject
{
    Q_OBJECT

public:
    enum class Step { Smaller = -1, Larger = 1 };
    enum class PageSize { FitWidth, FitHeight, Zoom };

    /// The engine's page colours, and then the choice to follow the program's appearance.
    enum class PageMode { Day, Night, Sepia, Cyan, FollowDisplay };

    explicit PreferencesCoordinator(ReaderHost& host);

    ContentSettings& settings() const;
    const ViewerBookViewController& view() const;

    /// Runs `refresh` now and after every change, wherever it was made, for as long as `owner` lives.
    void follow(const QObject* owner, const std::function<void()>& refresh) const;

    /// Opens the sheet in a corner of the page, on the first tab if `tab` is not offered.
    void showReaderPreferences(PreferencesTab::Id tab);

    /// The text's size where that can change, or else the page's.
    bool canStepSize(Step step) const;
    /// And says what it has come to.
    void stepSize(Step step);

    PageSize pageSize() const;
    /// `Zoom` keeps the scale that the page has.
    void selectPageSize(PageSize size);
    void togglePageSize(PageSize fit);
    void setScale(double scale);

    /// Two columns for reflowable text. None for a title that cannot show two pages.
    std::optional<bool> facingPagesState() const;
    void setFacingPages(bool facing);
    void toggleFacingPages();
    void toggleContinuousScroll();

    /// None if what is stored is no colour of ours.
    std::optional<PageMode> pageMode() const;
    void selectPageMode(PageMode mode);

    // Indexes into `ContentSettings::margins` and `lineHeights`; none for any other stored value.
    std::optional<int> marginIndex() const;
    std::optional<int> lineHeightIndex() const;
    void selectMargin(int index);
    void selectLineHeight(int index);

    /// Also stops following the program's appearance.
    void resetToPublisherFormat();

    // What the choices are called, in the order of their values.
    static QStringList pageModeTitles();
    static QStringList marginTitles();
    static QStringList lineHeightTitles();

signals:
    void changed();

private:
    void plugIn();
    QWidget* makeDisplayView();
    void restoreZoom();
    void applyBackgroundColor();
    void relayChanges();

    ReaderHost& m_host;
    ReaderViewModel& m_reader;
    BookState m_bookState;
};
