/*
 * Shows up to two labels, which are made hidden once and then reused by configure. That fills one
 * label for each kind and measures the text; if the labels do not fit beside each other on one
 * line, those shown all get the same width and the taller, wrapping form.
 */
#include "features/covers/ResourceKindViewController.h"

#include "core/Colors.h"
#include "ui/support/Fonts.h"
#include "ui/support/Spacing.h"
#include "ui/text/BasicLabel.h"

#include <QBoxLayout>

namespace {

constexpr int roomAroundText = 18;
constexpr int maxWidth = 189;
constexpr int separatorWidth = 12;
constexpr int nonWrappedHeight = 28;
constexpr int wrappedHeight = 40;

} // namespace

ResourceKindViewController::ResourceKindViewController(QWidget* parent) : QWidget(parent)
{
    auto* row = new QHBoxLayout(this);
    row->setContentsMargins({});
    row->setSpacing(Spacing::small);
    for (BasicLabel*& label : m_labels) {
        label = new BasicLabel({}, Fonts::system(14), Colors::PaletteBrighterText);
        label->setSurface({Colors::ThemeColor1A, Colors::ThemeColor3A, 1.15, 15});
        label->setAlignment(Qt::AlignCenter);
        row->addWidget(label);
        label->hide();
    }
    setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Fixed);
}

void ResourceKindViewController::configure(const QList<ResourceKind>& kinds)
{
    // The exchange stores the new list and gives back the old one to compare. A new badge given no
    // kinds also leaves here, its labels being hidden already.
    if (std::exchange(m_kinds, kinds) == kinds)
        return; // most titles are of one kind, and measuring its name takes a while
    QList<BasicLabel*> shown;
    for (qsizetype index = 0; BasicLabel * label : m_labels) {
        // A label without a kind is hidden and left out of the list, so its former text is not
        // measured.
        label->setVisible(index < kinds.size());
        if (index < kinds.size()) {
            label->setText(kinds[index] == ResourceKind::AccessCode ? tr("Access Code")
                                                                    : QStringLiteral("eBook"));
            label->setToolTip(label->text());
            shown.append(label);
        }
        ++index;
    }

    const auto naturalWidth = [](const BasicLabel* label) {
        return label->fontMetrics().horizontalAdvance(label->text()) + roomAroundText;
    };
    const int count = int(shown.size());
    // Two labels share 189 - 12 = 177, so each is 88 wide when wrapped; a single one may take all
    // 189. With no kinds the sum of widths is 0, nothing wraps, and the division below is not
    // reached.
    const int room = maxWidth - (count - 1) * separatorWidth;
    const bool wraps = std::transform_reduce(shown.begin(), shown.end(), 0, std::plus(), naturalWidth) > room;
    for (BasicLabel* label : std::as_const(shown)) {
        label->setWordWrap(wraps);
        label->setFixedSize(wraps ? QSize(room / count, wrappedHeight)
                                  : QSize(naturalWidth(label), nonWrappedHeight));
    }
}
