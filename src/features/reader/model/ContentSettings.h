#pragma once

#include "features/reader/model/StoredSetting.h"
#include "platform/Published.h"
#include "praxion/LXBookContentControls.h"

class ViewerBookViewController;

/// "DAY", "NIGHT", "SEPIA", "CYAN" or "UNKNOWN", for logs.
QString description(LXBookContentModeEnum mode);

/// How the signed-in reader likes one title shown: given to the reader view at opening, and stored at
/// each change. Owned by the reader's view model.
///
/// Choosing what is chosen already does nothing, and a value is published only when it changes, so a
/// control may both follow a value and set it.
class ContentSettings : public QObject
{
    Q_OBJECT

public:
    static constexpr int defaultTextSize = 4;
    static constexpr std::array lineHeights{1.0F, 1.5F, 2.0F};
    static constexpr std::array margins{1.0F, 2.5F, 5.0F};

    explicit ContentSettings(ViewerBookViewController& reader);

    /// The names of the fonts, in the order of `LXBookFontEnum`.
    static QStringList fontItems();

    const bool canBookContinuousScroll;

    // What the view shows now.
    Published<int> publishedTextSize;
    Published<double> publishedScale;
    Published<bool> publishedFitToWidth;
    Published<bool> publishedFitToHeight;
    Published<bool> publishedPrefersFacingPages;
    Published<bool> continuousScrollingIsOn;
    Published<bool> fastHighlightingIsOn;
    /// Day and false for a title that is not reflowable.
    Published<LXBookContentModeEnum> contentMode;
    Published<bool> isPaginated;

    /// After a change of font, page colour, margin, line height or pagination, and after a reset.
    EventStream<> contentControlsChanged;

    // What is stored, or else the publisher's format where the title has one.
    std::optional<int> savedTextSize() const;
    LXBookFontEnum savedFontName() const;
    std::optional<LXBookContentModeEnum> savedContentMode() const;
    std::optional<bool> savedPaginated() const;
    std::optional<float> savedLineHeight() const;
    std::optional<float> savedMargin() const;
    bool savedFastHighlighting() const;
    bool savedContinuousScrolling() const;

    void setTextSize(int size);
    void applyFastHighlighting(bool isOn);

    // Reflowable titles only
    /// By its index in `fontItems`; any other is ignored.
    void selectFont(int index);
    void applyContentMode(LXBookContentModeEnum mode);
    void applyMargin(float margin);
    void applyLineHeight(float lineHeight);
    void setPaginated(bool paginated);
    /// Also resets the text size, but not fast highlighting.
    void resetToPublisherFormat();

    // Fixed pages. The scale and the fit are kept by `BookState`, not here.
    void setFacingPages(bool facing);
    /// Turns facing pages off.
    void applyContinuousScrolling(bool isOn);
    void setScale(double scale);
    void fitToWidth();
    void fitToHeight();

    /// Catches up with a change that was made in the view itself, such as a zoom by the wheel.
    void publishReaderState();

private:
    void applySavedSettings();
    void applyContentSettings();
    template <class T>
    void changeFormat(const StoredSetting<T>& setting, T value,
                      const std::function<void(LXBookContentControls&)>& apply);
    void storePageLayout();
    const LXBookContentControls* publisherFormat() const;

    ViewerBookViewController& m_reader;
    const QString m_bookId;

    const StoredSetting<int> m_textSize{"ContentTextSizeEntity", "BookContentTextSize" + m_bookId};
    const StoredSetting<int> m_font{"ContentFontNameEntity", "BookContentFont" + m_bookId};
    const StoredSetting<int> m_mode{"ContentModeEntity", "BookContentMode" + m_bookId};
    const StoredSetting<bool> m_paginated{"ContentPaginatedEntity", "BookContentPaginated" + m_bookId};
    const StoredSetting<float> m_lineHeight{"ContentLineHeightEntity", "BookContentLineHeight" + m_bookId};
    const StoredSetting<float> m_margin{"ContentMarginEntity", "BookContentMargin" + m_bookId};
    const StoredSetting<bool> m_fastHighlighting{"FastHighlightingEntity", "BookFastHighlighting" + m_bookId};
    const StoredSetting<bool> m_facingPages{"FacingPagesEntity", "BookFacingPages" + m_bookId};
    const StoredSetting<bool> m_continuousScrolling{"ContinuousScrollingEntity",
                                                    "BookContinuousScrolling" + m_bookId};
    const StoredSetting<bool> m_verticalSwipe{"VerticalSwipeIsOnUserDefaultKey",
                                              "BookVerticalSwipeKey" + m_bookId};
};
