/*
 * Shows the current page label and lets the user type another over it. The field's modified flag
 * tells the two apart: while it is set, `setCurrentLabel()` stores a new label without showing it.
 * `commit()` clears the flag and sends the text out, and `revert()` brings the stored label back,
 * on Escape, on loss of focus or when the owner asks.
 */
#include "features/reader/navigation/PageLabelField.h"

#include "core/Colors.h"
#include "core/Log.h"
#include "ui/support/Accessibility.h"
#include "ui/support/Fonts.h"
#include "ui/support/Spacing.h"
#include "ui/text/BasicLabel.h"
#include "ui/text/BasicTextField.h"

#include <QApplication>
#include <QHBoxLayout>
#include <QKeyEvent>

namespace {

constexpr int narrowField = 40;
constexpr int wideField = 100;
constexpr int fieldHeight = 28;
/// The field's own margins, and room for the cursor.
constexpr int fieldPadding = 2 * Spacing::tiny + Spacing::small;

} // namespace

PageLabelField::PageLabelField(QWidget* parent)
    : QWidget(parent), m_field(new BasicTextField),
      m_slash(new BasicLabel("/", Fonts::system(13), Colors::PaletteLightText)),
      m_lastPage(new BasicLabel({}, Fonts::system(13), Colors::PaletteLightText))
{
    m_field->setAlignment(Qt::AlignCenter);
    m_field->setTextMargins(Spacing::tiny, 0, Spacing::tiny, 0);
    m_field->setFixedHeight(fieldHeight);
    m_field->setToolTip(tr("Go to Page"));
    m_field->setAccessibleName(tr("Go to Page"));
    m_field->setOverrideEnterHandling(true);
    m_lastPage->setToolTip(tr("Last page"));
    m_lastPage->setAccessibleName(tr("Last page"));
    setAccessibilityHidden(m_slash);
    // Focus given to this widget goes to the field, so the owner need not know of it.
    setFocusProxy(m_field);

    auto* row = new QHBoxLayout(this);
    row->setContentsMargins(Spacing::tiny, 0, Spacing::tiny, 0);
    row->setSpacing(Spacing::small);
    row->addWidget(m_field);
    row->addWidget(m_slash);
    row->addWidget(m_lastPage);

    connect(m_field, &BasicTextField::textEnterPressed, this, &PageLabelField::commit);
    // A click selects the whole label, ready to be typed over. Once something has been typed, a
    // click only places the cursor.
    connect(m_field, &BasicTextField::pressed, this, [this] {
        if (!m_field->isModified())
            m_field->selectAll();
    });
    connect(m_field, &BasicTextField::focusChange, this, [this](bool focused) {
        // The field's own menu takes the focus too.
        if (!focused && !QApplication::activePopupWidget())
            revert();
    });
}

PageLabelField::~PageLabelField()
{
    // The field loses the focus only after this part of the object has gone.
    m_field->disconnect(this);
}

void PageLabelField::setPageLabels(const QList<PageLabel>& pages)
{
    qint64 lastPage = 0;
    QString longest;
    for (const PageLabel& page : pages) {
        // The highest number counts, wherever it stands in the list. A label without a number
        // counts as 0.
        lastPage = std::max(lastPage, pageNumber(page.label).value_or(0));
        if (page.label.size() >= longest.size())
            longest = page.label;
    }

    const int needed = m_field->fontMetrics().horizontalAdvance(longest) + fieldPadding;
    // The longest label by character count sets the width, within limits: a need of 31 gives 40,
    // and 130 gives 100. Without any numbered page the field is simply wide, and the slash and
    // last page are hidden.
    m_field->setFixedWidth(lastPage > 0 ? std::clamp(needed, narrowField, wideField) : wideField);
    m_lastPage->setText(QString::number(lastPage));
    m_lastPage->setAccessibleDescription(m_lastPage->text());
    m_lastPage->setVisible(lastPage > 0);
    m_slash->setVisible(lastPage > 0);
    setHidden(pages.isEmpty());
}

void PageLabelField::setCurrentLabel(const QString& label)
{
    // The comparison needs the former label, so it comes before the assignment. An empty label
    // leaves the spoken name as it was.
    if (!label.isEmpty() && label != m_currentLabel)
        m_field->setAccessibleName(tr("Page %1").arg(label));
    m_currentLabel = label;
    // Text that is already right is not set again, which would disturb the cursor and the
    // selection.
    if (!m_field->isModified() && m_field->text() != label)
        revert();
}

/// Escape that has nothing to take back is the reader's.
void PageLabelField::keyPressEvent(QKeyEvent* event)
{
    if (event->matches(QKeySequence::Cancel) && m_field->isModified())
        revert();
    else
        QWidget::keyPressEvent(event);
}

void PageLabelField::revert()
{
    m_field->setText(m_currentLabel);
    if (m_field->hasFocus())
        m_field->selectAll();
}

void PageLabelField::commit()
{
    const QString text = m_field->text();
    // Enter in an empty field does nothing; Escape or a loss of focus still brings the label back.
    if (text.isEmpty())
        return;
    logMessage("pageLabelChanged to: " + text);
    // The flag is cleared before the signal, because a jump made in answer to it may call
    // `setCurrentLabel()`, which would hold the new label back.
    m_field->setModified(false);
    m_field->selectAll();
    emit pageLabelEntered(text);
}
