/*
 * Fills the pane from top to bottom with the settings for reflowable text and ends with the reset
 * button. The controls work in two directions: the reader's choice goes to the preferences
 * coordinator, and a callback given to its follow() writes the current state back to the control.
 * Choice groups deal in positions, so the order in which buttons are added has to agree with the
 * coordinator's titles and enum values. The coordinator is held by reference and must outlive the
 * pane.
 */
#include "features/reader/display/ContentControlsViewController.h"

#include "core/Colors.h"
#include "features/reader/display/DisplayControls.h"
#include "features/reader/display/PreferencesCoordinator.h"
#include "platform/Announcements.h"
#include "platform/Scheduler.h"
#include "ui/buttons/BasicPopupButton.h"
#include "ui/buttons/ChoiceGroup.h"
#include "ui/buttons/ImageOnlyStateButton.h"
#include "ui/buttons/SwitchRow.h"
#include "ui/support/Fonts.h"
#include "ui/support/Spacing.h"

#include <QBoxLayout>
#include <QGridLayout>

namespace {

/// Lets a screen reader finish with the button first.
constexpr auto resetAnnouncementWait = 1s;

constexpr QSize swatchSize(74, 34);
constexpr QSize sampleSize(46, 58);

/// A row of small pages, each with the image of its choice.
ChoiceGroup* makeSamples(const QString& name, const QStringList& titles, const QStringList& images)
{
    // Titles and images are paired by position, so there must be an image for each title. The
    // position is also what the coordinator receives as the choice.
    auto* group = new ChoiceGroup(name, ChoiceGroup::SpokenState::Always);
    for (int index = 0; index < titles.size(); ++index) {
        auto* sample = new ImageOnlyStateButton(images[index], {});
        sample->setFixedSize(sampleSize);
        sample->setButtonColor(Colors::colorFFFFFF);
        sample->setTextColor(Colors::color000000);
        group->grid()->addWidget(group->add(sample, titles[index]), 0, index);
    }
    group->grid()->setSpacing(Spacing::tiny);
    return group;
}

} // namespace

ContentControlsViewController::ContentControlsViewController(PreferencesCoordinator& preferences,
                                                             QWidget* parent)
    : PreferencesPane(parent), m_preferences(preferences)
{
    // The order of these calls is the order on screen.
    m_column->addLayout(section(tr("Reader View"), makeDoublePageSwitch()));
    m_column->addLayout(section(tr("Text Size"), makeTextSizeRow(preferences, tr("Text Size"))));
    m_column->addLayout(section(tr("Font"), makeFontPopup(preferences)));
    m_column->addLayout(section(tr("Page Background"), makePageModeChoices()));
    addSpacingChoices();
    addResetButton();
}

QWidget* ContentControlsViewController::makeDoublePageSwitch()
{
    auto* row = new SwitchRow(tr("Double Page"), "double page icon");
    // The state is optional. An unset one is not equal to true, so the switch then shows as off.
    m_preferences.follow(row, [this, row] { row->setOn(m_preferences.facingPagesState() == true); });
    connect(row, &BasicButton::pressed, this, [this, row] { m_preferences.setFacingPages(row->isOn()); });
    return row;
}

ChoiceGroup* ContentControlsViewController::makePageModeChoices()
{
    struct Swatch
    {
        QString name;
        DynamicColor face;
        DynamicColor text;
    };
    // Listed in the order of the PageMode values, because the index of a chosen button is cast
    // straight to that enum. The third swatch has index 2 and selects PageMode(2); moving a row
    // here would make it select another mode.
    const QList<Swatch> swatches{{tr("Day Page Color Mode"), Colors::colorFFFFFF, Colors::color000000},
                                 {tr("Night Page Color Mode"), Colors::color000000, Colors::colorFFFFFF},
                                 {tr("Sepia Page Color Mode"), Colors::colorE9DCD0, Colors::color4C331C},
                                 {tr("Cyan Page Color Mode"), Colors::colorD4E9F1, Colors::color005A75}};
    // The button shows its title from this list, while the longer swatch name goes to the group.
    // The titles must cover the four swatches, with one more at the end for the radio button.
    const QStringList titles = PreferencesCoordinator::pageModeTitles();

    auto* group = new ChoiceGroup(tr("Page Color Mode"), ChoiceGroup::SpokenState::UnlessChosen);
    group->setToolTip(tr("Page Background Color"));
    for (int index = 0; index < swatches.size(); ++index) {
        auto* button = new TextStateButton(titles[index]);
        button->setMinimumSize(swatchSize);
        button->setFont(Fonts::medium(14));
        button->setButtonColor(swatches[index].face);
        button->setTextColor(swatches[index].text);
        group->grid()->addWidget(group->add(button, swatches[index].name), 0, index);
    }
    // Added after the swatches, so that it follows them in the enum's order too.
    group->addRadio(titles.last());

    m_preferences.follow(group, [this, group] {
        const auto mode = m_preferences.pageMode();
        // With no mode set, the group is told that nothing is chosen, rather than being left on
        // its former choice.
        group->setChosen(mode ? std::optional(int(*mode)) : std::nullopt);
    });
    connect(group, &ChoiceGroup::chosen, this,
            [this](int index) { m_preferences.selectPageMode(PreferencesCoordinator::PageMode(index)); });
    return group;
}

void ContentControlsViewController::addSpacingChoices()
{
    // The image numbers run down for margins and up for line heights. What counts is that each
    // image stands at the position of its title.
    ChoiceGroup* margins =
        makeSamples(tr("Margin"), PreferencesCoordinator::marginTitles(), {"margin3", "margin2", "margin1"});
    ChoiceGroup* lineHeights = makeSamples(tr("Line Height"), PreferencesCoordinator::lineHeightTitles(),
                                           {"line_height1", "line_height2", "line_height3"});
    connect(margins, &ChoiceGroup::chosen, &m_preferences, &PreferencesCoordinator::selectMargin);
    connect(lineHeights, &ChoiceGroup::chosen, &m_preferences, &PreferencesCoordinator::selectLineHeight);
    // One callback serves both groups, so a change to either setting refreshes the two together.
    m_preferences.follow(this, [=, this] {
        margins->setChosen(m_preferences.marginIndex());
        lineHeights->setChosen(m_preferences.lineHeightIndex());
    });

    auto* row = new QHBoxLayout;
    row->addLayout(section(tr("Margin"), margins));
    row->addStretch();
    row->addLayout(section(tr("Line Height"), lineHeights));
    m_column->addLayout(row);
}

void ContentControlsViewController::addResetButton()
{
    BasicButton* reset = makeResetButton(m_preferences);
    // makeResetButton() has already connected the press to the reset itself; this connection just
    // adds the announcement.
    connect(reset, &BasicButton::pressed, this, [this, title = reset->title()] {
        // The wait is tied to the preferences and the title is held by value, so the callback
        // needs neither this pane nor the button, should the sheet close within the second.
        callAfter(resetAnnouncementWait, &m_preferences, [title] { announceForAccessibility(title); });
    });
    m_column->addWidget(reset, 0, Qt::AlignHCenter);
}
