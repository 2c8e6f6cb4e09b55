/*
 * Stacks a picture, a dimming layer and a download ring inside one button of fixed size and places
 * them by hand. Giving it a title drops the former title's subscription, empties the picture and
 * starts a new load. A change of download state, a step of the hover animation and the arrival of
 * the cover all end in the same layout step, which works from the picture's size, the present
 * growth and whether the dimming layer is hidden.
 */
#include "features/library/details/BookCoverButton.h"

#include "core/Colors.h"
#include "features/covers/CoverName.h"
#include "features/covers/CoverPicture.h"
#include "features/library/downloads/DownloadProgressImageView.h"
#include "ui/images/BasicImageView.h"
#include "ui/support/Accessibility.h"
#include "ui/support/Animate.h"
#include "ui/support/Spacing.h"

#include <QStyle>

namespace {

constexpr QSize largestCover(110, 146);
constexpr QSize hoverGrowth(6, 6);
constexpr int coverRadius = 4;
constexpr auto hoverDuration = 200ms;

} // namespace

BookCoverButton::BookCoverButton(QWidget* parent)
    : BasicButton(parent), m_picture(new BasicImageView(this)), m_dimming(new BasicView(this)),
      m_ring(new DownloadProgressImageView(this))
{
    // Room for the cover at full growth, 116 by 152, so that hovering does not resize the button.
    setFixedSize(largestCover + hoverGrowth);
    setMouseOverBackgroundColor(Colors::clear);

    m_picture->setScaling(Qt::IgnoreAspectRatio);
    m_picture->setShadow({.color = Colors::black30, .offset = {0, 1}, .radius = 4});
    setAccessibilityHidden(m_picture);
    for (BasicView* layer : {static_cast<BasicView*>(m_picture), m_dimming}) {
        layer->setCornerRadius(coverRadius);
        layer->setAttribute(Qt::WA_TransparentForMouseEvents);
    }

    // The picture and the dimming let the mouse through, but the ring takes presses itself, so
    // they are passed on as the button's own.
    connect(m_ring, &BasicView::pressed, this, &BasicButton::takeAction);
    connect(this, &BasicButton::enteredTrackingArea, this, [this] { growTo(1); });
    connect(this, &BasicButton::leftTrackingArea, this, [this] { growTo(0); });
}

void BookCoverButton::configure(const BookViewModelPtr& book)
{
    m_ring->configure(book, m_dimming);
    m_subscriptions.clear();
    m_subscriptions.add(book->downloadState.subscribe(this, [this, book] {
        setAccessibleName(coverAccessibleName(*book));
        layOut();
    }));

    m_picture->setImage(QPixmap());
    m_coverLoad = loadCover(book);
}

Job<> BookCoverButton::loadCover(BookViewModelPtr book)
{
    m_picture->setImage(co_await loadCoverPicture(this, book, largestCover + hoverGrowth));
    layOut();
}

void BookCoverButton::growTo(double growth)
{
    // The new run starts from the present growth, so the cover does not jump when the pointer
    // turns back. If it leaves at 0.4, the cover shrinks from there, and halfway through the
    // growth is 0.2.
    m_growing.cancel();
    m_growing =
        animate(this, hoverDuration, QEasingCurve::InOutQuad, [this, from = m_growth, growth](double step) {
            m_growth = std::lerp(from, growth, step);
            layOut();
        });
}

void BookCoverButton::layOut()
{
    const QSize natural = m_picture->image().isNull() ? largestCover : m_picture->image().size();
    // A large picture shrinks to fit, but a small one is not enlarged: 220 by 220 is bounded to
    // 110 by 146 and becomes 110 by 110, while 80 by 100 stays as it is.
    const QSize fitted = natural.scaled(natural.boundedTo(largestCover), Qt::KeepAspectRatio);
    const QRect cover =
        QStyle::alignedRect(layoutDirection(), Qt::AlignCenter, fitted + hoverGrowth * m_growth, rect());
    m_picture->setGeometry(cover);
    m_dimming->setGeometry(cover);

    // The ring takes the middle of the darkened cover; the check mark keeps to a corner.
    const Qt::Alignment place = m_dimming->isHidden() ? Qt::AlignBottom | Qt::AlignTrailing : Qt::AlignCenter;
    m_ring->setGeometry(QStyle::alignedRect(layoutDirection(), place, m_ring->sizeHint(),
                                            cover.marginsRemoved(QMargins() + Spacing::tiny)));
}
