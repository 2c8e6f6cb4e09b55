/*
 * Builds the common body of the copying sheets and puts their text on the clipboard. A subclass
 * calls layOut once with its own header, and setText as often as the text changes. The copy button
 * then takes the text from the label, tells the subclass through didCopy, and ends the sheet with
 * Confirm, while Cancel ends it without touching the clipboard.
 */
#include "features/reader/citation/CopySheet.h"

#include "core/Colors.h"
#include "ui/buttons/BasicButton.h"
#include "ui/sheets/Sheet.h"
#include "ui/support/Fonts.h"
#include "ui/support/Spacing.h"
#include "ui/text/BasicLabel.h"
#include "ui/views/BasicView.h"

#include <QBoxLayout>
#include <QClipboard>
#include <QGuiApplication>
#include <QMimeData>

namespace {

constexpr int sheetWidth = 520;
constexpr int boxHeight = 104;

} // namespace

CopySheet::CopySheet() : m_text(new BasicLabel(this))
{
    m_text->setFont(textFont());
    m_text->setAlignment(Qt::AlignLeading | Qt::AlignTop);
}

QFont CopySheet::textFont()
{
    return Fonts::system(14);
}

void CopySheet::layOut(QWidget* header, const QString& copyTitle)
{
    auto* box = new BasicView;
    box->setBackgroundColor(Colors::cloud2);
    box->setBorder(Colors::separator);
    box->setCornerRadius(Metrics::panelRadius);
    box->setMinimumHeight(boxHeight);
    auto* inset = new QVBoxLayout(box);
    inset->setContentsMargins(Spacing::medium, Spacing::medium, Spacing::medium, Spacing::medium);
    // The label was made as a child of the sheet, and adding it here moves it into the box.
    inset->addWidget(m_text);

    auto* cancel = new BasicButton(tr("Cancel"), BasicButton::Look::Bordered);
    auto* copy = new BasicButton(copyTitle, BasicButton::Look::Primary);
    auto* buttons = new QHBoxLayout;
    buttons->setSpacing(Spacing::small);
    buttons->addStretch();
    buttons->addWidget(cancel);
    buttons->addWidget(copy);

    setFixedWidth(sheetWidth);
    auto* column = new QVBoxLayout(this);
    column->setContentsMargins(Spacing::large, Spacing::large, Spacing::large, Spacing::large);
    column->setSpacing(Spacing::medium);
    column->addWidget(header);
    column->addWidget(box);
    column->addLayout(buttons);
    copy->setFocus();

    connect(cancel, &BasicButton::pressed, this, [this] { endSheet(this); });
    connect(copy, &BasicButton::pressed, this, &CopySheet::copy);
}

// Replaces both forms together, so leaving out the HTML also drops that of an earlier text.
void CopySheet::setText(const AttributedText& text, const QString& html)
{
    m_text->setAttributedText(text);
    m_html = html;
}

void CopySheet::copy()
{
    // The clipboard takes ownership of this object, so it must not be deleted here.
    auto* data = new QMimeData;
    data->setText(m_text->text());
    // Without HTML the clipboard offers plain text alone, as for a link.
    if (!m_html.isEmpty())
        data->setHtml(m_html);
    QGuiApplication::clipboard()->setMimeData(data);
    // Comes before the sheet ends, while the subclass can still use its members.
    didCopy(m_text->text());
    endSheet(this, SheetResponse::Confirm);
}
