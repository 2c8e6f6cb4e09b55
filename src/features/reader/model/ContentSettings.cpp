/*
 * Carries one title's display choices between their stored settings, the reader view and the
 * published values that controls follow. Construction gives the view what is stored, then
 * publishes what the view reports. Later changes go to the view first, are then stored where they
 * are kept, and end in `publishReaderState`, so the published values come from the view and not
 * from the request. Formatting passes through `changeFormat`, which needs the view's content
 * controls, while facing pages and continuous scrolling share `storePageLayout`.
 */
#include "features/reader/model/ContentSettings.h"

#include "core/AnalyticsLogger.h"
#include "praxion/ViewerBookViewController.h"

namespace {

// `publishReaderState` can run after every change because of this test: subscribers to the values
// that stayed the same hear nothing.
template <class T>
void publishChange(Published<T>& published, T value)
{
    if (published.value() != value)
        published.set(value);
}

/// None if `raw` lies outside the cases up to `last`.
template <class Enum>
std::optional<Enum> enumCase(int raw, Enum last)
{
    // The range is tested before the cast, so a stored number without a case never becomes an enum
    // value. With Cyan, number 3, as `last`, 3 passes while 4 and -1 give none. It relies on cases
    // numbered from 0 without gaps.
    return raw >= 0 && raw <= int(last) ? std::optional(Enum(raw)) : std::nullopt;
}

// Exact comparison works here because the accepted values, such as 1.5 and 2.5, have exact binary
// forms and are stored as chosen. A stored 1.2 gives none.
std::optional<float> ifAmong(float value, std::span<const float> accepted)
{
    return std::ranges::count(accepted, value) > 0 ? std::optional(value) : std::nullopt;
}

// Shared by `applyContentSettings` and `setPaginated`, so that pages get the same margins and
// columns whether pagination was stored or has just been chosen.
void prepareForPagination(LXBookContentControls& controls)
{
    controls.setVerticalPageMargins(0, 0);
    controls.setPaginationColumnsMode(LXPaginationColumnsModeEnum::Two);
}

} // namespace

QString description(LXBookContentModeEnum mode)
{
    // The enum's number is the index, so a new case needs its name at the same position; a number
    // past the list gives "UNKNOWN".
    return QStringList{"DAY", "NIGHT", "SEPIA", "CYAN"}.value(int(mode), "UNKNOWN");
}

// `reader` must already hold its book, whose id ends the key of every stored setting; `m_bookId`
// therefore has to stay declared before those settings. Publishing comes last, so that the first
// values are those the view has taken.
ContentSettings::ContentSettings(ViewerBookViewController& reader)
    : canBookContinuousScroll(reader.canSetContinuousScroll()), m_reader(reader),
      m_bookId(reader.book()->id())
{
    applySavedSettings();
    applyContentSettings();
    publishReaderState();
}

// `selectFont` turns an index in this list straight into an enum case and stores that number, so
// moving a name would make it select another font.
QStringList ContentSettings::fontItems()
{
    return {tr("Default font"), tr("SansSerif"), tr("Old Style"),    tr("Modern"),
            tr("Humanist"),     tr("Monospace"), tr("Open Dyslexic")};
}

void ContentSettings::applySavedSettings()
{
    m_reader.setSwipeOrientationVertical(m_verticalSwipe.value().value_or(false));
    m_reader.setFastHighlightMode(savedFastHighlighting());
    // Turning on one of these two turns the other off in the view, so if both were stored as on,
    // the later call would decide.
    m_reader.setPreferFacingPages(m_facingPages.value().value_or(false));
    m_reader.setContinuousScroll(savedContinuousScrolling());
    // With no usable size stored, the view keeps its own.
    if (const auto size = savedTextSize())
        m_reader.setTextSize(*size);
}

// Each value is the stored choice, or else the publisher's, or else the plain default given here.
// `resetToPublisherFormat` relies on that order: once the stored choices are removed, the same
// call applies the publisher's.
void ContentSettings::applyContentSettings()
{
    LXBookContentControls* controls = m_reader.contentControls();
    if (!controls)
        return;
    const bool paginated = savedPaginated().value_or(false);
    controls->setAll(savedFontName(), savedLineHeight().value_or(1), savedMargin().value_or(1),
                     savedContentMode().value_or(LXBookContentModeEnum::Day), paginated);
    if (paginated)
        prepareForPagination(*controls);
}

// Reading everything back also shows what a change did to its neighbours, as when continuous
// scrolling ends facing pages.
void ContentSettings::publishReaderState()
{
    const LXBookContentControls* controls = m_reader.contentControls();
    publishChange(publishedTextSize, m_reader.textSize());
    publishChange(publishedFitToWidth, m_reader.isFitToWidth());
    publishChange(publishedFitToHeight, m_reader.isFitToHeight());
    publishChange(publishedScale, m_reader.scale());
    publishChange(publishedPrefersFacingPages, m_reader.preferFacingPages());
    publishChange(continuousScrollingIsOn, m_reader.continuousScroll());
    publishChange(fastHighlightingIsOn, m_reader.fastHighlightMode());
    publishChange(contentMode, controls ? controls->getMode() : LXBookContentModeEnum::Day);
    publishChange(isPaginated, controls && controls->isViewPaginated());
}

const LXBookContentControls* ContentSettings::publisherFormat() const
{
    // These are the view's live controls and not a copy, which is why a reset must restore them
    // before the saved values are read again.
    const LXBookContentControls* controls = m_reader.contentControls();
    return controls && controls->areContentControlsEnabled() ? controls : nullptr;
}

std::optional<int> ContentSettings::savedTextSize() const
{
    // An empty optional compares as less than 0, so a missing size, zero and a negative size all
    // give none.
    const auto size = m_textSize.value();
    return size > 0 ? size : std::nullopt;
}

LXBookFontEnum ContentSettings::savedFontName() const
{
    // A stored number that is no font gives the default font; the publisher's is asked for only
    // when nothing is stored.
    if (const auto stored = m_font.value())
        return enumCase(*stored, LXBookFontEnum::OpenDyslexic).value_or(LXBookFontEnum::Default);
    return publisherFormat() ? publisherFormat()->getFont() : LXBookFontEnum::Default;
}

std::optional<LXBookContentModeEnum> ContentSettings::savedContentMode() const
{
    if (const auto stored = m_mode.value())
        return enumCase(*stored, LXBookContentModeEnum::Cyan);
    return publisherFormat() ? std::optional(publisherFormat()->getMode()) : std::nullopt;
}

std::optional<bool> ContentSettings::savedPaginated() const
{
    // A stored choice counts only for a reflowable title; for others the answer comes from the
    // controls, if they are enabled.
    if (const auto stored = m_paginated.value(); stored && m_reader.isBookReflowable())
        return stored;
    return publisherFormat() ? std::optional(publisherFormat()->isViewPaginated()) : std::nullopt;
}

std::optional<float> ContentSettings::savedLineHeight() const
{
    // A stored value that is not on offer gives none instead of the publisher's: 1.2 ends up as 1
    // in `applyContentSettings`.
    if (const auto stored = m_lineHeight.value())
        return ifAmong(*stored, lineHeights);
    return publisherFormat() ? std::optional(publisherFormat()->getLineHeight()) : std::nullopt;
}

std::optional<float> ContentSettings::savedMargin() const
{
    if (const auto stored = m_margin.value())
        return ifAmong(*stored, margins);
    return publisherFormat() ? std::optional(publisherFormat()->getPageMargin()) : std::nullopt;
}

bool ContentSettings::savedFastHighlighting() const
{
    return m_fastHighlighting.value().value_or(false);
}

bool ContentSettings::savedContinuousScrolling() const
{
    return m_continuousScrolling.value().value_or(false);
}

void ContentSettings::setTextSize(int size)
{
    // The view decides what size it takes, so its sizes before and after are compared. If it goes
    // from 4 to 5, an increase is logged and 5 is stored; if it stays at 4, nothing is logged or
    // stored.
    const int former = m_reader.textSize();
    m_reader.setTextSize(size);
    const int applied = m_reader.textSize();
    if (applied == former)
        return;
    logEvent(applied > former ? AnalyticsEvent::font_increase : AnalyticsEvent::font_decrease,
             {{"lxbid", m_bookId}});
    m_textSize.store(applied);
    publishReaderState();
}

void ContentSettings::applyFastHighlighting(bool isOn)
{
    m_reader.setFastHighlightMode(isOn);
    m_fastHighlighting.store(isOn);
    publishReaderState();
}

// Applies, stores, publishes and then announces, in that order, so that whoever hears
// `contentControlsChanged` finds the new value both stored and published. `apply` runs before this
// returns, so callers may capture their arguments by reference.
template <class T>
void ContentSettings::changeFormat(const StoredSetting<T>& setting, T value,
                                   const std::function<void(LXBookContentControls&)>& apply)
{
    LXBookContentControls* controls = m_reader.contentControls();
    // An empty setting equals no value, so choosing what the publisher already uses is still
    // stored as the reader's own choice.
    if (!controls || setting.value() == value)
        return;
    apply(*controls);
    setting.store(value);
    publishReaderState();
    contentControlsChanged.send();
}

void ContentSettings::selectFont(int index)
{
    if (const auto font = enumCase(index, LXBookFontEnum::OpenDyslexic))
        changeFormat(m_font, index, [&](auto& controls) { controls.setFont(*font); });
}

void ContentSettings::applyContentMode(LXBookContentModeEnum mode)
{
    // The cast gives both arguments the type of `StoredSetting<int>`, which the template needs,
    // and stores the number that `savedContentMode` checks.
    changeFormat(m_mode, int(mode), [&](auto& controls) { controls.setMode(mode); });
}

void ContentSettings::applyMargin(float margin)
{
    changeFormat(m_margin, margin, [&](auto& controls) { controls.setPageMargin(margin); });
}

void ContentSettings::applyLineHeight(float lineHeight)
{
    changeFormat(m_lineHeight, lineHeight, [&](auto& controls) { controls.setLineHeight(lineHeight); });
}

void ContentSettings::setPaginated(bool paginated)
{
    changeFormat(m_paginated, paginated, [&](auto& controls) {
        // Margins and columns are set first, so that the paginated view starts with them.
        if (paginated)
            prepareForPagination(controls);
        controls.setPaginatedView(paginated);
    });
}

void ContentSettings::resetToPublisherFormat()
{
    logEvent(AnalyticsEvent::CC_Reset, {{"lxbid", m_bookId}});
    LXBookContentControls* controls = m_reader.contentControls();
    if (!controls)
        return;
    controls->resetAllToDefault();
    // Set on the view directly, since the method `setTextSize` would store the size and log it as
    // the reader's own step.
    m_reader.setTextSize(defaultTextSize);
    m_font.remove();
    m_mode.remove();
    m_paginated.remove();
    m_lineHeight.remove();
    m_margin.remove();
    m_textSize.remove();
    applyContentSettings();
    publishReaderState();
    contentControlsChanged.send();
}

void ContentSettings::setFacingPages(bool facing)
{
    m_reader.setPreferFacingPages(facing);
    storePageLayout();
}

void ContentSettings::applyContinuousScrolling(bool isOn)
{
    // Returning early when nothing would change also keeps the analytics to real switches.
    if (!canBookContinuousScroll || isOn == m_reader.continuousScroll())
        return;
    logEvent(isOn ? AnalyticsEvent::cscroll_on : AnalyticsEvent::cscroll_off,
             {{"lxbid", m_bookId}, {"content", "pdf"}});
    m_reader.setContinuousScroll(isOn);
    storePageLayout();
}

/// Turning on either of the two has turned the other off in the view.
void ContentSettings::storePageLayout()
{
    // Both are stored whichever was changed: turning on continuous scrolling while facing pages
    // are on stores false here and true below, so the next opening does not ask for both.
    m_facingPages.store(m_reader.preferFacingPages());
    m_continuousScrolling.store(m_reader.continuousScroll());
    publishReaderState();
}

void ContentSettings::setScale(double scale)
{
    m_reader.setScale(scale);
    publishReaderState();
}

void ContentSettings::fitToWidth()
{
    m_reader.fitToWidth();
    logEvent(AnalyticsEvent::fit_to_screen, {{"lxbid", m_bookId}});
    publishReaderState();
}

void ContentSettings::fitToHeight()
{
    m_reader.fitToHeight();
    // Both fits log the same event, so the log does not tell width from height.
    logEvent(AnalyticsEvent::fit_to_screen, {{"lxbid", m_bookId}});
    publishReaderState();
}
