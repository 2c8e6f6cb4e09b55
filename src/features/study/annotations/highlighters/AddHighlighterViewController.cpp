/*
 * Builds the form from top to bottom, then fills it from the highlighter being edited or from a
 * proposal. selectColor brings the colour, the chosen button, the default name and the save button
 * into line, for the first fill and for a later choice alike. While m_nameFollowsColor holds, the
 * name changes with the colour; the first edit by hand ends that. Saving needs a name that isn't
 * empty.
 */
#include "features/study/annotations/highlighters/AddHighlighterViewController.h"

#include "core/Colors.h"
#include "features/study/annotations/highlighters/SwatchButton.h"
#include "ui/buttons/CheckmarkButton.h"
#include "ui/buttons/ChoiceGroup.h"
#include "ui/support/Accessibility.h"
#include "ui/support/Fonts.h"
#include "ui/support/Spacing.h"
#include "ui/support/WritingRelay.h"
#include "ui/text/BasicLabel.h"
#include "ui/text/BasicTextField.h"

#include <QBoxLayout>
#include <QGridLayout>

namespace {

constexpr int swatchSide = 26;

using enum LXHighlighterColorEnum;
constexpr std::array colors{Red, Blue, Green, Yellow, Pink, Purple, Brown, Teal, Orange, DarkBlue};
// Fails the build when the enum gains a colour that isn't listed above. selectColor looks up the
// position of its colour in this array.
static_assert(colors.size() == size_t(Count));

} // namespace

AddHighlighterViewController::AddHighlighterViewController(const std::optional<LXHighlighter>& highlighter,
                                                           const QList<LXHighlighter>& existing,
                                                           bool showsTitle)
    : m_nameFollowsColor(!highlighter)
{
    if (showsTitle)
        addTitle();
    addColorButtons();
    addNameField();
    addVisibility();
    m_saveButton = addButtons(highlighter ? tr("Save") : tr("Add"), BasicButton::Look::Primary).confirm;

    // The controls must all exist by now: selectColor touches the colour buttons, the name field
    // and the save button.
    if (highlighter) {
        m_nameField->setText(highlighter->getLabel());
        m_publicCheckBox->setOn(highlighter->isShared());
        selectColor(highlighter->getColor());
    } else {
        proposeUnusedColor(existing);
    }
    updatePrivacyText();
    // findChildren lists the widgets that exist at this moment, so this stays last. With the whole
    // name selected, what is typed next replaces it.
    new WritingRelay(this, findChildren<QWidget*>(), [this] {
        m_nameField->setFocus();
        m_nameField->selectAll();
    });
}

QString AddHighlighterViewController::name() const
{
    return m_nameField->text();
}

bool AddHighlighterViewController::isPublic() const
{
    return m_publicCheckBox->isOn();
}

void AddHighlighterViewController::showEvent(QShowEvent*)
{
    // A disabled button can't take the focus, so with an empty name the field gets it.
    if (m_saveButton->isEnabled())
        m_saveButton->setFocus();
    else
        m_nameField->setFocus();
}

void AddHighlighterViewController::addTitle()
{
    auto* title = new BasicLabel(tr("Add New Highlighter"), Fonts::semibold(15), Colors::PaletteBrightText);
    setAccessibleHeading(title);
    m_column->addWidget(title);
}

void AddHighlighterViewController::addColorButtons()
{
    m_colors = new ChoiceGroup(tr("Highlighter color"), ChoiceGroup::SpokenState::Never);
    m_colors->grid()->setSpacing(Spacing::tiny);
    for (int column = 0; const LXHighlighterColorEnum color : colors) {
        auto* button = new SwatchButton(swatchSide);
        button->setColor(color);
        button->setToolTip(describeHighlighter(color, false, defaultHighlighterName(color)));
        m_colors->grid()->addWidget(m_colors->add(button, defaultHighlighterName(color)), 0, column++);
    }
    // The buttons were added in the order of the array, so the index of the chosen one finds its
    // colour there.
    connect(m_colors, &ChoiceGroup::chosen, this, [this](int index) { selectColor(colors.at(index)); });
    m_column->addWidget(m_colors);
}

void AddHighlighterViewController::addNameField()
{
    const QString caption = tr("Highlighter name");
    m_nameField = new BasicTextField;
    m_nameField->setAccessibleName(caption);
    m_nameField->setPlaceholderText(caption);
    m_nameField->setOverrideEnterHandling(true);
    // Qt emits textEdited for the user's edits but not for setText or clear. The names that
    // selectColor fills in therefore don't stop the name from following the colour, and code that
    // sets the text has to call updateSaveButton itself.
    connect(m_nameField, &QLineEdit::textEdited, this, [this] {
        m_nameFollowsColor = false;
        updateSaveButton();
    });
    // m_saveButton is still null at this point; the lambda reads it when Enter is pressed.
    connect(m_nameField, &BasicTextField::textEnterPressed, this, [this] { m_saveButton->takeAction(); });

    auto* group = new QVBoxLayout;
    group->setSpacing(Spacing::small);
    m_column->addLayout(group);
    group->addWidget(new BasicLabel(caption, Fonts::bold(12), Colors::PaletteLightText));
    group->addWidget(m_nameField);
}

void AddHighlighterViewController::addVisibility()
{
    m_publicCheckBox = new CheckmarkButton(tr("Public"));
    m_publicCheckBox->setImage("sharing_icon");
    m_publicCheckBox->setToolTip(tr("Public"));
    connect(m_publicCheckBox, &BasicButton::pressed, this, &AddHighlighterViewController::updatePrivacyText);

    // Room for the longer text, so that the buttons stay where they are.
    m_privacyText = new BasicLabel({}, Fonts::system(13), Colors::PaletteBrighterText);
    m_privacyText->setWordWrap(true);
    m_privacyText->setAlignment(Qt::AlignLeading | Qt::AlignTop);
    m_privacyText->setMinimumHeight(2 * m_privacyText->fontMetrics().lineSpacing() + Spacing::tiny);

    auto* group = new QVBoxLayout;
    group->setSpacing(Spacing::tiny);
    m_column->addLayout(group);
    group->addWidget(m_publicCheckBox, 0, Qt::AlignLeading);
    group->addWidget(m_privacyText);
}

void AddHighlighterViewController::proposeUnusedColor(const QList<LXHighlighter>& existing)
{
    // A colour is passed over if a highlighter has it or bears its default name. With one red
    // highlighter called “Baby Blue”, red and blue are both out and green is proposed.
    const auto unused = std::ranges::find_if(colors, [&](LXHighlighterColorEnum color) {
        return std::ranges::none_of(existing, [color](const LXHighlighter& other) {
            return other.getColor() == color || other.getLabel() == defaultHighlighterName(color);
        });
    });
    if (unused != colors.end())
        return selectColor(*unused);
    // No colour is free, so the name is left empty, which disables the button until there is one.
    // Choosing another colour still fills in its default name, since the name goes on following.
    selectColor(colors.front());
    m_nameField->clear();
    updateSaveButton();
}

void AddHighlighterViewController::selectColor(LXHighlighterColorEnum color)
{
    m_color = color;
    m_colors->setChosen(int(std::ranges::find(colors, color) - colors.begin()));
    if (m_nameFollowsColor)
        m_nameField->setText(defaultHighlighterName(color));
    updateSaveButton();
}

void AddHighlighterViewController::updateSaveButton()
{
    m_saveButton->setEnabled(!name().isEmpty());
}

void AddHighlighterViewController::updatePrivacyText()
{
    m_privacyText->setText(isPublic() ? tr("Public highlighters can be seen by everyone who follows you.")
                                      : tr("Private Highlighters can only be seen by you."));
    m_publicCheckBox->setAccessibleDescription(m_privacyText->text());
}
