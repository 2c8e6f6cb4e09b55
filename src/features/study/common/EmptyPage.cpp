/*
 * Builds a scrolling column of texts, pictures and buttons for panels that have nothing to list.
 * Parts go through `add`, which handles the gaps, except hints, which are rows of their own. Each
 * text is also collected by `speak`, which makes the content one focusable item whose name is all
 * the texts so far. Buttons and study tips are left out of that name, as they can be reached by
 * themselves.
 */
#include "features/study/common/EmptyPage.h"

#include "core/Colors.h"
#include "ui/buttons/LinkButton.h"
#include "ui/images/TintedImageView.h"
#include "ui/support/Accessibility.h"
#include "ui/support/Fonts.h"
#include "ui/support/PlainText.h"
#include "ui/support/Spacing.h"
#include "ui/text/BasicLabel.h"
#include "ui/text/Paragraph.h"

#include <QBoxLayout>

namespace {

constexpr int badgeSide = 40;
constexpr int badgePictureSide = 20;
constexpr int pictureSide = 48;
constexpr int mostHeadingLines = 5;

BasicLabel* centred(BasicLabel* label)
{
    label->setAlignment(Qt::AlignCenter);
    return label;
}

QWidget* badge(const QString& picture)
{
    auto* tile = new BasicView;
    tile->setSurface({.background = Colors::ThemeColor1A, .cornerRadius = Metrics::panelRadius});
    tile->setFixedSize(badgeSide, badgeSide);
    tile->setAttribute(Qt::WA_TransparentForMouseEvents);
    setAccessibilityHidden(tile);

    auto* layout = new QHBoxLayout(tile);
    layout->setContentsMargins({});
    layout->addWidget(new TintedImageView(picture, badgePictureSide, Colors::PaletteBrandPrimary), 0,
                      Qt::AlignCenter);
    return tile;
}

// Splits the text into plain and emphasised runs. The map sorts the links by position, whatever
// their order in the list: "Press + in Aa" with "Aa" and "+" gives 6 for "+" and 11 for "Aa",
// hence the runs "Press ", "+", " in " and "Aa".
AttributedText withLinks(const QString& text, const QStringList& links)
{
    std::map<qsizetype, QString> linkAt;
    for (const QString& link : links)
        linkAt[text.indexOf(link)] = link;

    AttributedText runs;
    for (const auto& [start, link] : linkAt) {
        // Passes over a link that is not in the text, whose position is -1, and one that begins
        // inside a link already appended. Without the test, `sliced` would be given a negative
        // length.
        if (const qsizetype done = runs.text().size(); start >= done) {
            runs.append(text.sliced(done, start - done));
            runs.append(link, {.font = Fonts::semibold(13), .color = Colors::PaletteBrandPrimary});
        }
    }
    return runs.append(text.sliced(runs.text().size()));
}

} // namespace

EmptyPage::EmptyPage(QWidget* parent)
    : BasicScrollView(parent), m_content(new BasicView), m_page(new QVBoxLayout(m_content)),
      m_column(new QVBoxLayout)
{
    m_column->setSpacing(Spacing::medium);
    m_page->setContentsMargins(QMargins() + Spacing::large);
    m_page->addLayout(m_column);
    // Takes up the spare height, so that the column stays at the top unless `centreColumn` adds a
    // stretch above it.
    m_page->addStretch(2);

    setBackgroundColor(Colors::PaletteAllOnes);
    setDocumentView(m_content);
}

// The page is made without a parent, so the caller has to give it one or delete it.
EmptyPage* EmptyPage::notice(const QString& text, const QString& picture)
{
    auto* page = new EmptyPage;
    page->centreColumn();
    if (!picture.isEmpty())
        page->addPicture(picture);
    page->addText(centred(paragraph(text, Fonts::system(16), Colors::PaletteLightText)));
    return page;
}

void EmptyPage::addHeading(const QString& text, int size, Qt::Alignment alignment)
{
    BasicLabel* heading = paragraph(text, Fonts::semibold(size));
    heading->setAlignment(alignment);
    heading->setMaxLines(mostHeadingLines); // it may quote a text of any length
    setAccessibleHeading(heading);
    addText(heading, Spacing::small);
}

void EmptyPage::addInstructions(const QString& text)
{
    addText(paragraph(text, Fonts::semibold(15)), Spacing::small);
}

void EmptyPage::addHint(const QString& picture, const QString& text)
{
    auto* row = new QHBoxLayout;
    row->setSpacing(Spacing::medium);
    row->addWidget(badge(picture));
    row->addWidget(paragraph(text, Fonts::system(13)), 1);
    m_column->addLayout(row);
    // The row bypasses `addText`, so its text has to be spoken here.
    speak(text);
}

void EmptyPage::addPicture(const QString& picture)
{
    auto* view = new TintedImageView(picture, pictureSide, Colors::cloud5);
    setAccessibilityHidden(view);
    add(view, 0, Qt::AlignHCenter);
}

void EmptyPage::addMessage(const QString& text)
{
    addText(centred(paragraph(text, Fonts::medium(13))));
}

BasicButton* EmptyPage::addButton(const QString& title)
{
    auto* button = new LinkButton(title);
    button->setFont(Fonts::system(13));
    button->setToolTip(title);
    add(button, 0, Qt::AlignHCenter);
    // Returned so that the caller can connect `pressed`; nothing is connected here.
    return button;
}

BasicView* EmptyPage::addStudyTip(const QString& text, const QStringList& links)
{
    BasicView* tip = makeStudyTip(text, links);
    add(tip, Spacing::small);
    return tip;
}

BasicView* EmptyPage::makeStudyTip(const QString& text, const QStringList& links)
{
    auto* tip = new BasicView;
    tip->setBorder(Colors::controlBorder);
    tip->setCornerRadius(Metrics::panelRadius);
    tip->setAcceptsFirst(true);
    tip->setCursor(Qt::PointingHandCursor);
    // The box acts as one button, named by its heading and described by its advice. Both labels
    // are therefore hidden from screen readers below, or they would be read twice.
    setAccessibleRole(tip, QAccessible::Button, tr("Study Tip"));
    tip->setAccessibleDescription(text);
    setPlainToolTip(tip, text);

    BasicLabel* heading = paragraph(tr("Study Tip"), Fonts::bold(13));
    BasicLabel* advice = paragraph({}, Fonts::light(13));
    advice->setAttributedText(withLinks(text, links));
    setAccessibilityHidden(heading);
    setAccessibilityHidden(advice);

    auto* texts = new QVBoxLayout;
    texts->setSpacing(Spacing::tiny);
    texts->addWidget(heading);
    texts->addWidget(advice);

    auto* row = new QHBoxLayout(tip);
    row->setContentsMargins(QMargins() + Spacing::medium);
    row->setSpacing(Spacing::medium);
    row->addWidget(badge("study_tip"), 0, Qt::AlignTop);
    row->addLayout(texts, 1);

    return tip;
}

void EmptyPage::centreColumn()
{
    // One part above against the two parts below: of 300 spare pixels, 100 go above the column and
    // 200 beneath. A second call would add another part above and move the column to the middle.
    m_page->insertStretch(0, 1);
}

void EmptyPage::add(QWidget* part, int gap, Qt::Alignment alignment)
{
    // The first part gets no gap, so the column starts right at the page's margin.
    if (!m_column->isEmpty())
        m_column->addSpacing(gap);
    m_column->addWidget(part, 0, alignment);
}

void EmptyPage::addText(BasicLabel* label, int gap)
{
    add(label, gap);
    // Takes the text as it is now, so a label must be filled before it is added; a later change
    // would not be spoken.
    speak(label->text());
}

void EmptyPage::speak(const QString& text)
{
    // Done here and not in the constructor, so a page without any text is not made a Tab stop.
    m_content->setAcceptsFirst(true);
    m_spokenTexts << text;
    // The name is set again in full each time, one line for each text in the order of adding.
    setAccessibleRole(m_content, QAccessible::ListItem, m_spokenTexts.join('\n'));
}
