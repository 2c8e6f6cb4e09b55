/*
 * Shows a form that grows one row at a time. The constructor lays out the grid and the buttons and
 * then calls addCodeField for each code, the same method that the add button uses, so numbering,
 * tab order and the limit are kept in one place. Each edit decides anew, from enteredCodes,
 * whether Redeem is enabled. redeemPressed checks the network before it ends the sheet and emits
 * the codes.
 */
#include "features/library/redeem/RedeemViewController.h"

#include "clients/NetworkMonitorClient.h"
#include "core/Colors.h"
#include "ui/buttons/BasicButton.h"
#include "ui/buttons/LinkButton.h"
#include "ui/sheets/Question.h"
#include "ui/sheets/Sheet.h"
#include "ui/support/Fonts.h"
#include "ui/support/Spacing.h"
#include "ui/text/BasicLabel.h"
#include "ui/text/BasicTextField.h"

#include <QBoxLayout>
#include <QGridLayout>

namespace {

constexpr int mostCodes = 10;
constexpr int fieldWidth = 320;
constexpr int buttonWidth = 96;

} // namespace

RedeemViewController::RedeemViewController(const QStringList& codes)
    : m_grid(new QGridLayout), m_addButton(new LinkButton(tr("+ Add Multiple Codes"))),
      m_cancelButton(new BasicButton(tr("Cancel"), BasicButton::Look::Bordered)),
      m_redeemButton(new BasicButton(tr("Redeem"), BasicButton::Look::Primary))
{
    auto* instruction = new BasicLabel(tr("Selecting 'Redeem' will add this book to your library"),
                                       Fonts::system(13), Colors::PaletteBrighterText);
    instruction->setToolTip(instruction->text());
    m_cancelButton->setToolTip(tr("Cancel and do not redeem codes"));
    m_redeemButton->setToolTip(tr("Redeem code(s) and add the book(s) to your library"));
    // There is no text yet. The textChanged connection made with each field enables the button,
    // also when the loop below fills in a code.
    m_redeemButton->setEnabled(false);

    m_grid->setSpacing(Spacing::small);
    m_grid->setColumnMinimumWidth(1, fieldWidth);
    m_grid->setColumnStretch(1, 1);

    auto* buttons = new QHBoxLayout;
    buttons->setSpacing(Spacing::small);
    buttons->addWidget(m_addButton);
    buttons->addStretch();
    for (BasicButton* button : {m_cancelButton, m_redeemButton}) {
        button->setMinimumWidth(buttonWidth);
        buttons->addWidget(button);
    }

    auto* column = new QVBoxLayout(this);
    column->setContentsMargins(QMargins() + Spacing::large);
    column->setSpacing(Spacing::medium);
    column->addWidget(instruction);
    column->addLayout(m_grid);
    column->addLayout(buttons);

    connect(m_addButton, &BasicButton::pressed, this, &RedeemViewController::addCodeField);
    connect(m_cancelButton, &BasicButton::pressed, this, [this] { endSheet(this); });
    connect(m_redeemButton, &BasicButton::pressed, this, &RedeemViewController::redeemPressed);
    // Runs at least once, so that no codes still give one field: value(0) of an empty list is an
    // empty string. With two codes the rows reach 1, then 2, and the loop ends. It has to follow
    // the layouts, because the grid gives new fields their parent.
    do {
        addCodeField();
        m_rows.last().field->setText(codes.value(m_rows.size() - 1));
    } while (m_rows.size() < codes.size());
}

void RedeemViewController::addCodeField()
{
    // Taken before the row is appended: the second field has index 1 and asks for code 2.
    const int index = int(m_rows.size());
    const Row row{new BasicLabel({}, Fonts::system(11), Colors::PaletteLightText), new BasicTextField};
    row.field->setPlaceholderText(tr("Enter Code %1").arg(index + 1));
    row.field->setOverrideEnterHandling(true);
    // Looks at all the fields, not just the edited one, so clearing one of two filled fields
    // leaves Redeem enabled.
    connect(row.field, &QLineEdit::textChanged, this,
            [this] { m_redeemButton->setEnabled(!enteredCodes().isEmpty()); });
    connect(row.field, &BasicTextField::textEnterPressed, m_redeemButton, &BasicButton::takeAction);
    m_grid->addWidget(row.label, index, 0);
    m_grid->addWidget(row.field, index, 1);
    // A layout shows an added widget only on a later event, but this field may be given the focus
    // below.
    row.field->show();

    // Runs before the append, while last() is still the previous field. The buttons are then
    // chained again behind the new field, so two rows give field 1, field 2, Add, Cancel, Redeem.
    if (index > 0)
        setTabOrder(m_rows.last().field, row.field);
    setTabOrder(row.field, m_addButton);
    setTabOrder(m_addButton, m_cancelButton);
    setTabOrder(m_cancelButton, m_redeemButton);

    m_rows.append(row);
    updateCodeLabels();
    focusFirstEmptyField();
    // Equality is enough, since rows come one by one and are not removed.
    if (m_rows.size() == mostCodes)
        m_addButton->hide();
}

// Rewrites every label, because each names the total: a second row turns “Code 1 of 1:” into “Code
// 1 of 2:”.
void RedeemViewController::updateCodeLabels()
{
    int number = 0;
    for (const Row& row : std::as_const(m_rows)) {
        row.label->setText(tr("Code %1 of %2:").arg(++number).arg(m_rows.size()));
        row.field->setAccessibleName(row.label->text());
    }
}

// If every field is filled, the focus is left alone. showEvent calls this again because the
// constructor fills a field only after addCodeField has returned.
void RedeemViewController::focusFirstEmptyField()
{
    const auto empty =
        std::ranges::find_if(m_rows, [](const Row& row) { return row.field->text().isEmpty(); });
    if (empty != m_rows.end())
        empty->field->setFocus();
}

// Keeps the order of the rows and skips empty fields: “A”, an empty field and “B” give A and B.
QStringList RedeemViewController::enteredCodes() const
{
    QStringList codes;
    for (const Row& row : m_rows) {
        if (!row.field->text().isEmpty())
            codes.append(row.field->text());
    }
    return codes;
}

void RedeemViewController::redeemPressed()
{
    // Returns before the sheet ends, so the typed codes stay in their fields for another try.
    if (!dependency<NetworkMonitorClient>().isOnline()) {
        presentError(this, tr("Redeem Code"),
                     tr("You need to be online to redeem codes. Please connect to a network and try again"));
        return;
    }
    // Listeners find the sheet already ended. The fields are read after this call, so the view has
    // to outlive it.
    endSheet(this, SheetResponse::Confirm);
    emit codesEntered(enteredCodes());
}
