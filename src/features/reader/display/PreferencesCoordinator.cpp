/*
 * Stands between the controls and the reader's engine: controls call in here or on the content
 * settings, the engine's view is read back for the result, and every relayed change comes out as
 * one `changed()` signal. What has to outlast the session, namely scale, fit and whether the page
 * follows the program's appearance, goes into the book state beside the engine call. Construction
 * first restores the stored zoom, then listens for changes, and last offers its commands, tab,
 * settings section and callout to the host.
 */
#include "features/reader/display/PreferencesCoordinator.h"

#include "core/Colors.h"
#include "features/common/CommandTable.h"
#include "features/reader/display/ContentControlsViewController.h"
#include "features/reader/display/DisplayCommands.h"
#include "features/reader/display/DisplaySettings.h"
#include "features/reader/display/ReaderOptionsViewController.h"
#include "features/reader/display/ReaderPreferencesViewController.h"
#include "features/reader/model/ReaderViewModel.h"
#include "platform/Announcements.h"
#include "platform/Appearance.h"
#include "ui/buttons/TintedImageButton.h"
#include "ui/sheets/SheetTitlebarViewController.h"

namespace {

// One step moves the size by a tenth of the range that the title allows.
constexpr int stepsInRange = 10;

// Finds the position of a stored value by exact comparison. With the choices 1, 1.5 and 2, a value
// of 1.5 gives 1, while 1.4 or no value at all gives none.
std::optional<int> indexIn(std::span<const float> choices, std::optional<float> value)
{
    const auto found = value ? std::ranges::find(choices, *value) : choices.end();
    return found != choices.end() ? std::optional(int(found - choices.begin())) : std::nullopt;
}

} // namespace

// The book state is made from `m_reader`, and that from `m_host`, so the three members must stay
// declared in this order.
PreferencesCoordinator::PreferencesCoordinator(ReaderHost& host)
    : m_host(host), m_reader(host.reader), m_bookState(m_reader.bookViewModel->bookid)
{
    restoreZoom();
    // Zooming by scrolling does not pass through `setScale`, so its final scale is stored here.
    m_reader.bookReaderDelegate.didEndScrollZooming.subscribe(
        this, [this] { m_bookState.setBookScale(view().scale()); });
    Appearance::shared().dark.subscribe(this, [this] { applyBackgroundColor(); });
    relayChanges();
    plugIn();
}

void PreferencesCoordinator::plugIn()
{
    // The button and the command open the Display tab, while the host's signal brings the tab that
    // it wants.
    const auto show = [this] { showReaderPreferences(PreferencesTab::Id::Display); };
    TintedImageButton* button = m_host.toolbar.readerPreferencesButton;
    connect(button, &BasicButton::pressed, this, show);
    connect(&m_host, &ReaderHost::preferencesWanted, this, &PreferencesCoordinator::showReaderPreferences);
    m_host.commands.add(Command::ShowReaderPreferences, show);
    DisplayCommands::offerSizes(m_host.commands, *this);
    DisplayCommands::offerLayouts(m_host.commands, *this);

    // The host keeps functions rather than widgets, as each showing of the sheet makes its views
    // anew.
    m_host.preferencesTabs[PreferencesTab::Id::Display] = {tr("Display"), "iconAA",
                                                           [this] { return makeDisplayView(); }};
    m_host.settingsSections << [this] { return new DisplaySettings(*this); };
    m_host.callouts << FeatureCallout{button, tr("Reader Preferences"),
                                      tr("Set the size, font and layout, and manage your highlighters.")};
}

/// The one that suits the title: for reflowable text, or for fixed pages.
QWidget* PreferencesCoordinator::makeDisplayView()
{
    if (view().contentControls())
        return new ContentControlsViewController(*this);
    return new ReaderOptionsViewController(*this);
}

ContentSettings& PreferencesCoordinator::settings() const
{
    return m_reader.settings;
}

const ViewerBookViewController& PreferencesCoordinator::view() const
{
    return m_reader.navigationProtocol;
}

void PreferencesCoordinator::relayChanges()
{
    // Subscribes to each argument in turn. The handler takes no value, so sources of different
    // types can share it, and listeners read the present state for themselves.
    const auto relay = [this](const auto&... changes) {
        (changes.subscribe(this, [this] { emit changed(); }), ...);
    };
    const ContentSettings& all = settings();
    relay(all.contentControlsChanged, all.publishedTextSize, all.publishedScale, all.publishedFitToWidth,
          all.publishedFitToHeight, all.publishedPrefersFacingPages, all.continuousScrollingIsOn,
          all.fastHighlightingIsOn);
}

void PreferencesCoordinator::follow(const QObject* owner, const std::function<void()>& refresh) const
{
    // With `owner` as the context, Qt drops the connection when it is destroyed, so `refresh` may
    // use the owner and its children. Whatever else it captures must live as long, and must be
    // ready before this call because of the immediate first run.
    connect(this, &PreferencesCoordinator::changed, owner, refresh);
    refresh();
}

void PreferencesCoordinator::showReaderPreferences(PreferencesTab::Id tab)
{
    using enum Command;
    m_reader.navigationProtocol.clearTextSelection();

    QWidget* pageArea = &m_host.splitView;
    TintedImageButton* button = m_host.toolbar.readerPreferencesButton;
    auto* content = new ReaderPreferencesViewController(m_host.preferencesTabs, tab);
    forwardCommands(content, pageArea,
                    {IncreaseTextSizeOrZoom, DecreaseTextSizeOrZoom, ToggleFastHighlights, ToggleFitWidth,
                     ToggleFitHeight, ToggleDoublePage, ToggleContinuousScrolling});
    Sheet* sheet = SheetTitlebarViewController::show(
        pageArea, content, tr("Reader Preferences"),
        {.owner = this, .closeMethod = [button] { button->setUsingBaseImage(false); }},
        SheetPlacement::Corner);
    // The button's base image marks the sheet as open and is undone by `closeMethod` above.
    // Without a sheet nothing would close, so the button is left as it is.
    if (sheet) {
        sheet->setBackgroundColor(Colors::PaletteDefaultBackground);
        button->setUsingBaseImage(true);
    }
}

// Text can step until its size equals the limit on that side. A fitted page may have a scale
// outside the range, so scales are compared by order: at 0.4 with a minimum of 0.5, Smaller is
// refused but Larger is allowed.
bool PreferencesCoordinator::canStepSize(Step step) const
{
    if (view().canResizeText())
        return view().textSize() != (step == Step::Larger ? view().maxTextSize() : view().minTextSize());
    return step == Step::Larger ? view().scale() < view().maxScale() : view().scale() > view().minScale();
}

void PreferencesCoordinator::stepSize(Step step)
{
    if (view().canResizeText()) {
        // Sizes from 80 to 200 give a stride of 12. A range of 6 would give 0 by integer division,
        // and the step would do nothing, hence the minimum of 1.
        const int stride = std::max(1, (view().maxTextSize() - view().minTextSize()) / stepsInRange);
        settings().setTextSize(view().textSize() + int(step) * stride);
        // The size is read back from the view, so that what is spoken is the size in use and not
        // the one asked for.
        announceForAccessibility(tr("Text size %1 of %2").arg(view().textSize()).arg(view().maxTextSize()));
    } else {
        // Scales from 0.5 to 3 give a stride of 0.25, so a step up from 1 asks for 1.25, spoken as
        // 125%.
        const double stride = (view().maxScale() - view().minScale()) / stepsInRange;
        setScale(view().scale() + int(step) * stride);
        announceForAccessibility(tr("Zoom %1%").arg(qRound(100 * view().scale())));
    }
}

PreferencesCoordinator::PageSize PreferencesCoordinator::pageSize() const
{
    if (view().isFitToWidth())
        return PageSize::FitWidth;
    return view().isFitToHeight() ? PageSize::FitHeight : PageSize::Zoom;
}

void PreferencesCoordinator::selectPageSize(PageSize size)
{
    // A fit that the title does not support is ignored, and nothing is stored for it.
    if (size == PageSize::FitWidth && view().canFitToWidth()) {
        settings().fitToWidth();
        m_bookState.setFitWidth();
    } else if (size == PageSize::FitHeight && view().canFitToHeight()) {
        settings().fitToHeight();
        m_bookState.setFitHeight();
    } else if (size == PageSize::Zoom) {
        // Setting the scale that the page already has turns a fit into a fixed zoom without a jump
        // in size.
        setScale(view().scale());
    }
}

void PreferencesCoordinator::togglePageSize(PageSize fit)
{
    // Choosing the fit that is already on leaves it for a zoom at the same scale; from anything
    // else the fit is turned on.
    selectPageSize(pageSize() == fit ? PageSize::Zoom : fit);
}

void PreferencesCoordinator::setScale(double scale)
{
    if (!view().canScale())
        return;
    settings().setScale(scale);
    // Stores the scale that the view reports after the change, which need not be the one
    // requested.
    m_bookState.setBookScale(view().scale());
}

void PreferencesCoordinator::restoreZoom()
{
    if (!view().canScale())
        return;
    // A positive stored scale wins over a stored fit. A missing scale is read as 0 and so falls
    // through to the fits, with fit to height for a title that has nothing stored.
    if (const double scale = m_bookState.getBookScale().value_or(0); scale > 0)
        settings().setScale(scale);
    else if (m_bookState.isFitWidth().value_or(false))
        settings().fitToWidth();
    else
        settings().fitToHeight();
}

std::optional<bool> PreferencesCoordinator::facingPagesState() const
{
    if (view().contentControls())
        return settings().isPaginated.value();
    return view().canSetFacingPages() ? std::optional(view().preferFacingPages()) : std::nullopt;
}

void PreferencesCoordinator::setFacingPages(bool facing)
{
    if (view().contentControls())
        settings().setPaginated(facing);
    else if (view().canSetFacingPages())
        settings().setFacingPages(facing);
}

void PreferencesCoordinator::toggleFacingPages()
{
    // None also differs from `true`, so this then asks for facing pages, and `setFacingPages`
    // ignores that where the title has no such setting.
    setFacingPages(facingPagesState() != true);
}

void PreferencesCoordinator::toggleContinuousScroll()
{
    settings().applyContinuousScrolling(!view().continuousScroll());
}

std::optional<PreferencesCoordinator::PageMode> PreferencesCoordinator::pageMode() const
{
    // Must come first: while following, the saved colour is merely the day or night that was
    // applied last.
    if (m_bookState.followDisplayForBackgroundColor())
        return PageMode::FollowDisplay;
    const auto mode = settings().savedContentMode();
    return mode ? std::optional(PageMode(*mode)) : std::nullopt;
}

void PreferencesCoordinator::selectPageMode(PageMode mode)
{
    // The flag is set before the colour because `applyBackgroundColor` reads it and would
    // otherwise do nothing.
    m_bookState.setFollowDisplayForBackgroundColor(mode == PageMode::FollowDisplay);
    if (mode == PageMode::FollowDisplay)
        applyBackgroundColor();
    else
        settings().applyContentMode(LXBookContentModeEnum(mode));

    // The choice may be a new one although the colour is not.
    emit changed();
}

// Does nothing unless the title follows the program's appearance, so it can be called on every
// switch between light and dark without touching a colour that the reader picked.
void PreferencesCoordinator::applyBackgroundColor()
{
    using enum LXBookContentModeEnum;
    if (m_bookState.followDisplayForBackgroundColor())
        settings().applyContentMode(Appearance::shared().dark.value() ? Night : Day);
}

std::optional<int> PreferencesCoordinator::marginIndex() const
{
    return indexIn(ContentSettings::margins, settings().savedMargin());
}

std::optional<int> PreferencesCoordinator::lineHeightIndex() const
{
    return indexIn(ContentSettings::lineHeights, settings().savedLineHeight());
}

void PreferencesCoordinator::selectMargin(int index)
{
    settings().applyMargin(ContentSettings::margins.at(index));
}

void PreferencesCoordinator::selectLineHeight(int index)
{
    settings().applyLineHeight(ContentSettings::lineHeights.at(index));
}

void PreferencesCoordinator::resetToPublisherFormat()
{
    // Without this, the next switch of the program's appearance would replace the publisher's
    // colour.
    m_bookState.setFollowDisplayForBackgroundColor(false);
    settings().resetToPublisherFormat();
}

QStringList PreferencesCoordinator::pageModeTitles()
{
    return {tr("Light"), tr("Dark"), tr("Sepia"), tr("Cyan"), tr("Use same as app display settings")};
}

QStringList PreferencesCoordinator::marginTitles()
{
    return {tr("Small Margin"), tr("Medium Margin"), tr("Large Margin")};
}

QStringList PreferencesCoordinator::lineHeightTitles()
{
    return {tr("Small Line Height"), tr("Medium Line Height"), tr("Large Line Height")};
}
