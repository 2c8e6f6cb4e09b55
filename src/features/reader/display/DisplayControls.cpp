/*
 * Makes the controls for text size, page size, font and reset that display panes put in their
 * layouts. Their callbacks in follow() show the current state, and their signals send the reader's
 * changes to the coordinator or directly to its settings. The widgets are returned without a
 * parent, so the caller has to place them. The callbacks keep references to the coordinator's
 * objects, which must outlive their use.
 */
#include "features/reader/display/DisplayControls.h"

#include "features/reader/display/PreferencesCoordinator.h"
#include "features/reader/model/ContentSettings.h"
#include "praxion/ViewerBookViewController.h"
#include "ui/buttons/BasicPopupButton.h"
#include "ui/buttons/ChoiceGroup.h"
#include "ui/buttons/LinkButton.h"
#include "ui/support/Fonts.h"
#include "ui/support/Spacing.h"
#include "ui/views/BasicSlider.h"

#include <QCoreApplication>
#include <QHBoxLayout>

namespace {

// Gives the free functions here a tr() with the context "DisplayControls". Translations are looked
// up by that name, so changing it would lose them.
struct Texts
{
    Q_DECLARE_TR_FUNCTIONS(DisplayControls)
};

BasicButton* makeStepButton(PreferencesCoordinator& preferences, PreferencesCoordinator::Step step)
{
    const bool isLarger = step == PreferencesCoordinator::Step::Larger;
    auto* button = new BasicButton("A");
    // Both buttons read "A", and the size of the letter tells them apart: 22 for larger, 12 for
    // smaller.
    button->setFont(Fonts::system(isLarger ? 22 : 12));
    button->setFixedSize(Metrics::controlHeight, Metrics::controlHeight);
    button->setToolTip(isLarger ? Texts::tr("Increase text size") : Texts::tr("Decrease text size"));
    // The letter alone would tell a screen reader nothing about the direction.
    button->setAccessibleName(button->toolTip());

    QObject::connect(button, &BasicButton::pressed, &preferences,
                     [&preferences, step] { preferences.stepSize(step); });
    preferences.follow(button, [=, &preferences] { button->setEnabled(preferences.canStepSize(step)); });
    return button;
}

QFont displayFont(LXBookFontEnum name)
{
    QFont font = Fonts::system(14);
    // The book font's families go first and the system's stay behind them, as a fallback where
    // none of the former is installed.
    font.setFamilies(fontFamilies(name) + font.families());
    return font;
}

void showSelectedFont(BasicPopupButton* popup, int selected)
{
    popup->setCurrentIndex(selected);
    // Moving the choice from item 1 to item 3 changes the spoken state of both, so the texts of
    // all items are written again.
    for (int index = 0; index < popup->count(); ++index) {
        const QString state =
            index == selected ? Texts::tr("Font %1 selected") : Texts::tr("Font %1 not selected");
        popup->setItemData(index, state.arg(popup->itemText(index)), Qt::AccessibleTextRole);
    }
    // Has to follow the loop, since it takes the text just written for the current item.
    popup->setToolTip(popup->currentData(Qt::AccessibleTextRole).toString());
}

} // namespace

BasicSlider* makeTextSizeSlider(PreferencesCoordinator& preferences, const QString& name)
{
    const ViewerBookViewController& view = preferences.view();
    auto* slider = new BasicSlider;
    slider->setAccessibleName(name);
    slider->setToolTip(name);
    // Set before the value, because QSlider clamps a value to the range it has at the time.
    slider->setRange(view.minTextSize(), view.maxTextSize());
    slider->setPageStep(2);
    slider->setTickPosition(QSlider::TicksBelow);

    preferences.follow(slider, [slider, &view] { slider->setValue(view.textSize()); });
    // This signal also fires when the callback above moves the slider, and then hands back the
    // size just read from the view. QSlider stays silent when the value is unchanged, so the two
    // do not keep setting each other off.
    QObject::connect(slider, &QSlider::valueChanged, &preferences.settings(), &ContentSettings::setTextSize);
    return slider;
}

QWidget* makeTextSizeRow(PreferencesCoordinator& preferences, const QString& sliderName)
{
    using Step = PreferencesCoordinator::Step;
    auto* controls = new QWidget;
    auto* row = new QHBoxLayout(controls);
    row->setContentsMargins({});
    row->setSpacing(0);
    row->addWidget(makeStepButton(preferences, Step::Smaller));
    // The stretch gives the slider all the width that the two fixed buttons leave.
    row->addWidget(makeTextSizeSlider(preferences, sliderName), 1);
    row->addWidget(makeStepButton(preferences, Step::Larger));
    return controls;
}

ChoiceGroup* makePageSizeChoices(PreferencesCoordinator& preferences, const QString& zoomTitle)
{
    auto* group = new ChoiceGroup(Texts::tr("Zoom"), ChoiceGroup::SpokenState::Always);
    // The radios stand in the order of PageSize, as its values are cast to positions and back
    // below. A new size needs its radio at the matching place.
    group->addRadio(Texts::tr("Fit Width"), Texts::tr("Set page size to fit width"));
    group->addRadio(Texts::tr("Fit Height"), Texts::tr("Set page size to fit height"));
    group->addRadio(zoomTitle, Texts::tr("Zoom the page size"));

    preferences.follow(group, [group, &preferences] { group->setChosen(int(preferences.pageSize())); });
    QObject::connect(group, &ChoiceGroup::chosen, &preferences, [&preferences](int index) {
        preferences.selectPageSize(PreferencesCoordinator::PageSize(index));
    });
    return group;
}

BasicPopupButton* makeFontPopup(PreferencesCoordinator& preferences)
{
    ContentSettings& settings = preferences.settings();
    auto* popup = new BasicPopupButton;
    popup->setAccessibleName(Texts::tr("Selected font"));
    popup->addItems(ContentSettings::fontItems());
    // The item's position is taken as its LXBookFontEnum value, so fontItems() must keep the
    // enum's order. Each name is then drawn in its own font.
    for (int index = 0; index < popup->count(); ++index)
        popup->setItemData(index, displayFont(LXBookFontEnum(index)), Qt::FontRole);

    preferences.follow(popup, [popup, &settings] { showSelectedFont(popup, int(settings.savedFontName())); });
    // QComboBox sends activated() for the user's choices, not for setCurrentIndex(), so showing
    // the saved font does not select it again.
    QObject::connect(popup, &QComboBox::activated, &settings, &ContentSettings::selectFont);
    return popup;
}

BasicButton* makeResetButton(PreferencesCoordinator& preferences)
{
    auto* button = new LinkButton(Texts::tr("Reset to publisher format"));
    QFont font = Fonts::system(12);
    font.setUnderline(true);
    button->setFont(font);
    button->setToolTip(Texts::tr("Does something not look right?") + ' ' + button->title());
    // The reset is connected here, so callers need to connect only what they want to happen
    // besides.
    QObject::connect(button, &BasicButton::pressed, &preferences,
                     &PreferencesCoordinator::resetToPublisherFormat);
    return button;
}
