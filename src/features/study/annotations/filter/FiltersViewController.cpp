/*
 * Filters highlights by one highlighter or by notes, through a view model that holds the filter. A
 * press changes the model, and the subscriptions made in the constructor bring the new state back
 * to the swatches, summary and buttons, so the press handlers don't update these themselves. The
 * list of highlighters arrives the same way, and m_shownCount divides it: the first ones go on the
 * bar, the rest into the popup. That count depends on the width, so a resize works it out again.
 */
#include "features/study/annotations/filter/FiltersViewController.h"

#include "features/study/annotations/filter/AnnotationsFilterViewModel.h"
#include "features/study/annotations/filter/FilterOverflowViewController.h"
#include "features/study/annotations/filter/FilterSwatch.h"
#include "features/study/annotations/highlighters/HighlighterListViewModel.h"
#include "features/study/annotations/highlighters/HighlightersCoordinator.h"
#include "platform/Announcements.h"
#include "ui/buttons/LinkButton.h"
#include "ui/popups/PopupWindows.h"
#include "ui/support/Accessibility.h"
#include "ui/support/Fonts.h"
#include "ui/support/Spacing.h"
#include "ui/text/BasicLabel.h"

#include <QBoxLayout>
#include <QPainter>

namespace {

constexpr int mostSwatches = 4;
constexpr int buttonPitch = FilterSwatch::side + Spacing::small;

/// The margins, and the buttons for the overflow, for notes and for a new highlighter.
constexpr int widthBesideSwatches = 2 * Spacing::medium + 3 * buttonPitch - Spacing::small;

/// An image on a grey disc as large as a swatch, with a ring while it is on.
class DiscButton : public BasicButton
{
public:
    DiscButton(const QString& image, const QString& toolTip, QWidget* parent) : BasicButton(parent)
    {
        setImage(image);
        setToolTip(toolTip);
        setFixedSize(FilterSwatch::side, FilterSwatch::side);
        setCornerRadius(FilterSwatch::side / 2.0);
    }

protected:
    void paintBackground(QPainter& painter) override
    {
        // The pen is 1.5 wide and centred on its path, so an inset of 0.75 puts the ring's outer
        // edge on the edge of the button. The ring is drawn before setBrush, which would otherwise
        // fill it.
        if (isOn()) {
            painter.setPen(QPen(Colors::PaletteBrighterText.resolved(), 1.5));
            painter.drawEllipse(QRectF(rect()).adjusted(0.75, 0.75, -0.75, -0.75));
        }
        painter.setPen(Qt::NoPen);
        painter.setBrush(
            (showsMouseOver() ? Colors::PaletteCircleOver : Colors::PaletteDeleteBackground).resolved());
        painter.drawEllipse(rect().adjusted(3, 3, -3, -3));
    }
};

} // namespace

FiltersViewController::FiltersViewController(AnnotationsFilterViewModel& model,
                                             HighlightersCoordinator& coordinator, QWidget* parent)
    : BasicView(parent), m_model(model), m_coordinator(coordinator)
{
    setBackgroundColor(Colors::PaletteAllOnes);
    setAccessibleRole(this, QAccessible::Grouping, tr("Filters"));
    makeButtons();
    layOut();

    // Comes before the subscriptions, so that they start from an unfiltered state and this
    // clearing isn't announced. dropFirst leaves out the value that is current on subscribing.
    clearAllFilters();
    m_model.filter.subscribe(this, [this] { showFilter(); });
    m_model.filter.dropFirst().subscribe(this, [this] { announceFilter(); });
    coordinator.highlighterListViewModel().allHighlighters.subscribe(
        this, [this](const QList<LXHighlighter>& highlighters) { showHighlighters(highlighters); });
}

void FiltersViewController::clearAllFilters()
{
    m_model.clearFilters();
}

void FiltersViewController::resizeEvent(QResizeEvent* event)
{
    BasicView::resizeEvent(event);
    layoutHighlighterButtons();
}

/// In the order that Tab takes.
void FiltersViewController::makeButtons()
{
    while (m_swatches.size() < mostSwatches) {
        // The swatches are made once and reused: layoutHighlighterButtons gives them their
        // highlighters and hides the spare ones, so their signals need connecting a single time.
        m_swatches << new FilterSwatch(this);
        follow(m_swatches.last());
    }
    m_overflowButton = new DiscButton("3-dot_menu", tr("Show more highlighters"), this);
    connect(m_overflowButton, &BasicButton::pressed, this, &FiltersViewController::showOverflow);

    m_notesButton = new DiscButton("chat", {}, this);
    connect(m_notesButton, &BasicButton::pressed, this, &FiltersViewController::toggleNotesFilter);

    m_addHighlighterButton = new DiscButton("add", tr("Add New Highlighter"), this);
    connect(m_addHighlighterButton, &BasicButton::pressed, this, [this] {
        m_coordinator.showAddHighlighter(std::nullopt, m_highlighters, this,
                                         HighlightersCoordinator::SheetTitle::Shown);
    });

    m_clearFiltersButton = new LinkButton(tr("Clear"), this);
    m_clearFiltersButton->setToolTip(tr("Clear all filters"));
    m_clearFiltersButton->setAccessibleName(tr("Clear all filters"));
    connect(m_clearFiltersButton, &BasicButton::pressed, this, &FiltersViewController::clearAllFilters);
}

void FiltersViewController::layOut()
{
    m_summary = new BasicLabel({}, Fonts::system(13), Colors::PaletteNormalText);
    m_summary->setMaxLines(1);
    m_summary->setFixedHeight(Spacing::large);
    m_clearFiltersButton->setFixedHeight(Spacing::large);
    auto* summaryRow = new QHBoxLayout;
    summaryRow->setSpacing(Spacing::small);
    summaryRow->addWidget(m_summary, 1);
    summaryRow->addWidget(m_clearFiltersButton);

    auto* buttonRow = new QHBoxLayout;
    buttonRow->setSpacing(Spacing::small);
    for (FilterSwatch* swatch : std::as_const(m_swatches))
        buttonRow->addWidget(swatch);
    buttonRow->addWidget(m_overflowButton);
    buttonRow->addWidget(m_notesButton);
    // The stretch gives this cell the spare width, and the trailing alignment puts the button at
    // its far end.
    buttonRow->addWidget(m_addHighlighterButton, 1, Qt::AlignTrailing);

    auto* column = new QVBoxLayout(this);
    column->setContentsMargins(Spacing::medium, Spacing::small, Spacing::medium, Spacing::small);
    column->setSpacing(Spacing::tiny);
    column->addLayout(summaryRow);
    column->addLayout(buttonRow);

    // The swatches give way to a narrow panel; they must not hold it open.
    setMinimumWidth(widthBesideSwatches);
    setSizePolicy(QSizePolicy::Preferred, QSizePolicy::Fixed);
}

// Serves the swatches of the bar and those of the popup alike, so pointing at one in the popup
// also shows its name in the bar's summary. When the pointing ends, the summary returns to the
// filter in force.
void FiltersViewController::follow(FilterSwatch* swatch)
{
    connect(swatch, &FilterSwatch::picked, this,
            [this](const LXHighlighter& highlighter) { m_model.selectHighlighter(highlighter); });
    connect(swatch, &FilterSwatch::pointedAt, this, [this](const std::optional<LXHighlighter>& highlighter) {
        if (highlighter)
            m_summary->setText(highlighter->getLabel());
        else
            showSummary();
    });
}

void FiltersViewController::showHighlighters(const QList<LXHighlighter>& highlighters)
{
    // Stored before the filter is cleared, because clearing leads to showFilter by way of the
    // subscription, and that lays out m_highlighters. This is also why the first branch doesn't
    // call showFilter itself.
    m_highlighters = highlighters;
    if (const auto filtered = m_model.filteredByHighlighter(); filtered && !highlighters.contains(*filtered))
        clearAllFilters();
    else
        showFilter();
}

void FiltersViewController::showFilter()
{
    layoutHighlighterButtons();
    showSummary();
    m_notesButton->setOn(m_model.isFilteredByNotes());
    m_notesButton->setToolTip(m_model.isFilteredByNotes() ? tr("Show highlights with and without notes")
                                                          : tr("Show only highlights with notes"));
    const bool isFiltering = m_model.filter.value().has_value();
    // Hiding a widget that has the focus makes Qt pass the focus on to another. Moving it to the
    // notes button beforehand keeps it at a known place on the bar.
    if (!isFiltering && m_clearFiltersButton->hasFocus())
        m_notesButton->setFocus();
    m_clearFiltersButton->setVisible(isFiltering);
}

void FiltersViewController::showSummary()
{
    if (const auto highlighter = m_model.filteredByHighlighter())
        m_summary->setText(tr("Filter by: %1").arg(highlighter->getLabel()));
    else if (m_model.isFilteredByNotes())
        m_summary->setText(tr("Filter by: Highlights with notes"));
    else
        m_summary->setText(tr("Filter by highlighter"));
}

void FiltersViewController::announceFilter()
{
    if (const auto highlighter = m_model.filteredByHighlighter())
        announceForAccessibility(tr("Showing only the “%1” highlights").arg(highlighter->getLabel()));
    else if (m_model.isFilteredByNotes())
        announceForAccessibility(tr("Showing only highlights with notes"));
    else
        announceForAccessibility(tr("Showing all highlights"));
}

void FiltersViewController::layoutHighlighterButtons()
{
    // With six highlighters and room for three, three swatches show, the fourth is hidden, and the
    // overflow button appears for the other three. showOverflow cuts the list at the same count.
    m_shownCount = std::min(swatchesThatFit(), int(m_highlighters.size()));
    for (int index = 0; index < mostSwatches; ++index) {
        if (index < m_shownCount) {
            const LXHighlighter& highlighter = m_highlighters.at(index);
            // A comparison with an empty optional is false, so without a highlighter filter no
            // swatch is on.
            m_swatches[index]->configure(highlighter, highlighter == m_model.filteredByHighlighter());
        }
        m_swatches[index]->setVisible(index < m_shownCount);
    }
    m_overflowButton->setVisible(m_shownCount < m_highlighters.size());
}

int FiltersViewController::swatchesThatFit() const
{
    // A swatch takes one pitch, its side and a gap. Room for two and a half pitches gives two
    // swatches, and a bar narrower than widthBesideSwatches gives zero rather than a negative
    // count. Room for the overflow button is set aside even while that button is hidden.
    return std::clamp((width() - widthBesideSwatches) / buttonPitch, 0, mostSwatches);
}

void FiltersViewController::showOverflow()
{
    auto* overflow =
        new FilterOverflowViewController(m_highlighters.mid(m_shownCount), m_model.filteredByHighlighter());
    auto* popup =
        new PopupWindows(overflow, {.title = tr("More highlighters Menu"), .sourceView = m_overflowButton});
    for (FilterSwatch* swatch : overflow->swatches()) {
        // Connected before closePopup: Qt calls slots in the order of connection, so the model is
        // told of the choice before the popup starts to close.
        follow(swatch);
        connect(swatch, &FilterSwatch::picked, popup, &Popup::closePopup);
    }
    // A swatch that is still pointed at when the popup closes may not report the end of it, so the
    // summary is set back here.
    connect(popup, &Popup::popupsWillClose, this, &FiltersViewController::showSummary);
    popup->setBackgroundColor(Colors::PaletteDefaultBackground);
    // Centres the popup under the button: with a button 36 wide, content 280 wide starts 122
    // before the button's left edge.
    popup->show(m_overflowButton->mapToGlobal(QPoint((m_overflowButton->width() - overflow->width()) / 2,
                                                     m_overflowButton->height() + Spacing::tiny)));
}

void FiltersViewController::toggleNotesFilter()
{
    if (m_model.isFilteredByNotes())
        clearAllFilters();
    else
        m_model.filterByNotes();
}
