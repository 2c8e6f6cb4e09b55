/*
 * Builds a sheet that shows a formatted text and copies it to the clipboard. The constructor lays
 * out the text box and the buttons; setText then supplies the same text twice, as HTML for display
 * and plain for copying. Copying ends the sheet with a confirming response, while Cancel ends it
 * without one.
 */
#include "features/citation/CopySheet.h"

#include "core/Colors.h"
#include "ui/controls/BasicButton.h"
#include "ui/controls/BasicView.h"
#include "ui/controls/Fonts.h"
#include "ui/controls/Spacing.h"
#include "ui/dialogs/Sheet.h"

#include <QBoxLayout>
#include <QClipboard>
#include <QGuiApplication>
#include <QLabel>
#include <QMimeData>

namespace {

constexpr int sheetWidth = 520;
// A minimum only: the box grows with longer text, while the sheet's width is fixed.
constexpr int boxHeight = 104;

} // namespace

CopySheet::CopySheet(const QString& copyTitle) : m_column(new QVBoxLayout(this)), m_text(new QLabel)
{
    m_text->setTextFormat(Qt::RichText);
    m_text->setFont(Fonts::system(14));
    m_text->setWordWrap(true);
    m_text->setAlignment(Qt::AlignTop);
    m_text->setTextInteractionFlags(Qt::TextSelectableByMouse);

    auto* box = new BasicView;
    box->setBackgroundColor(Colors::cloud2);
    box->setBorder(Colors::separator);
    box->setCornerRadius(Metrics::panelRadius);
    box->setMinimumHeight(boxHeight);
    auto* inset = new QVBoxLayout(box);
    inset->setContentsMargins(Spacing::medium, Spacing::medium, Spacing::medium, Spacing::medium);
    inset->addWidget(m_text);

    auto* cancel = new BasicButton(tr("Cancel"), BasicButton::Look::Bordered);
    // Parented ahead of Cancel: Tab enters the sheet at its focus proxy and skips whatever comes before that.
    auto* copy = new BasicButton(copyTitle, BasicButton::Look::Primary, this);
    auto* buttons = new QHBoxLayout;
    buttons->setSpacing(Spacing::small);
    buttons->addStretch();
    buttons->addWidget(cancel);
    buttons->addWidget(copy);

    setFixedWidth(sheetWidth);
    m_column->setContentsMargins(Spacing::large, Spacing::large, Spacing::large, Spacing::large);
    m_column->setSpacing(Spacing::medium);
    m_column->addWidget(box);
    m_column->addLayout(buttons);
    setFocusProxy(copy);

    connect(cancel, &BasicButton::pressed, this, [this] { endSheet(this); });
    connect(copy, &BasicButton::pressed, this, &CopySheet::copy);
}

void CopySheet::addHeader(QWidget* view)
{
    // Inserted at the top, so of two headers the one added last stands first.
    m_column->insertWidget(0, view);
}

void CopySheet::setText(const QString& plainText, const QString& html)
{
    // Kept apart because the label holds markup. Until setText is called, Copy puts an empty text
    // on the clipboard.
    m_plainText = plainText;
    m_text->setText(html);
    // Gives screen readers the text without its tags.
    m_text->setAccessibleName(plainText);
}

void CopySheet::copy()
{
    auto* data = new QMimeData;
    data->setText(m_plainText);
    // HTML is offered only where italics would otherwise be lost; other text pastes as plain text
    // alone. The test is for the literal tag, so italics marked up in another way don't count.
    if (m_text->text().contains("<i>"))
        data->setHtml(m_text->text());
    // The clipboard takes ownership of the data.
    QGuiApplication::clipboard()->setMimeData(data);
    // Called before endSheet, so the sheet hasn't been told to close yet.
    didCopy(m_plainText);
    endSheet(this, SheetResponse::Confirm);
}
