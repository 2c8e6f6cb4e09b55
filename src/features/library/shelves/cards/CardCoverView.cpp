/*
 * Shows a title's cover with its shadow, hover zoom and download ring, and turns clicks into the
 * title's primary action. configure() subscribes to the cover data and the download state; new
 * data brings up the default cover at once and the fitted one when its job is done. Picture and
 * zoom determine coverRect(), from which painting and the placing of the ring both start, so the
 * ring follows a growing cover. reset() has to stop the jobs as well as the subscriptions, or a
 * late result would land on an emptied card.
 */
#include "features/library/shelves/cards/CardCoverView.h"

#include "core/Colors.h"
#include "features/library/downloads/DownloadProgressImageView.h"
#include "features/library/model/LibraryActions.h"
#include "platform/JobPart.h"
#include "ui/support/Animate.h"
#include "ui/support/CountedClick.h"
#include "ui/support/Spacing.h"

#include <QGuiApplication>
#include <QPainter>
#include <QPixmapCache>
#include <QStyle>

namespace {

constexpr auto zoomDuration = 200ms;
constexpr int ringSide = 48;
constexpr int checkmarkSide = 24;
constexpr int shadowBlur = 6;
constexpr int shadowDrop = 3;
constexpr DynamicColor coverEdge{0x14000000, 0x24FFFFFF};

/// Draws what all covers of a size share once, and not on every frame: Qt spreads a large curved shape over
/// several threads, and waits for them.
template <std::invocable<QPainter&, const QRect&> Draw>
QPixmap drawnOnce(const char* name, QSize size, DynamicColor color, Draw draw)
{
    // The resolved colour is part of the key, so a change between light and dark gets a picture of
    // its own.
    const QString key =
        QString::asprintf("%s %dx%d %x", name, size.width(), size.height(), color.resolved().rgba());
    QPixmap picture;
    if (QPixmapCache::find(key, &picture))
        return picture;

    // Allocated in device pixels but drawn in logical ones: at a ratio of 2, a size of 232 by 304
    // takes 464 by 608 pixels.
    picture = QPixmap(size * qApp->devicePixelRatio());
    picture.setDevicePixelRatio(qApp->devicePixelRatio());
    // A new pixmap has undefined contents, and the drawing does not cover all of it.
    picture.fill(Qt::transparent);
    QPainter painter(&picture);
    painter.setRenderHint(QPainter::Antialiasing);
    draw(painter, QRect({}, size));
    painter.end();
    QPixmapCache::insert(key, picture);
    return picture;
}

void drawShadow(QPainter& painter, const QRect& bounds)
{
    const QColor color = Colors::PaletteDropShadowStyle25Percent;
    painter.setPen(Qt::NoPen);
    // Nine rounded rectangles, each one pixel further in, fake a blur. Their alphas are 2(n +
    // 1)/90 of the colour's own, from 1/45 for the outermost to 1/5 for the innermost, and add up
    // to that alpha, so the shadow is densest in the middle.
    constexpr int layers = shadowBlur + shadowDrop;
    for (int layer = 0; layer < layers; ++layer) {
        QColor veil = color;
        veil.setAlphaF(color.alphaF() * 2 * float(layer + 1) / (layers * (layers + 1)));
        painter.setBrush(veil);
        // The radius shrinks by one with each inset of one, which keeps the corners concentric.
        const int radius = CoverShape::cornerRadius + shadowBlur - layer;
        painter.drawRoundedRect(bounds - (QMargins() + layer), radius, radius);
    }
}

void drawEdge(QPainter& painter, const QRect& bounds)
{
    Surface{.borderColor = coverEdge, .borderWidth = 1, .cornerRadius = CoverShape::cornerRadius}.paint(
        painter, bounds);
}

} // namespace

CardCoverView::CardCoverView(LibraryActions& library, CoverShape shape, int hoverGrowth, QWidget* parent)
    : BasicView(parent), m_library(library), m_shape(shape), m_hoverGrowth(hoverGrowth),
      m_dimming(new BasicView(this)), m_ring(new DownloadProgressImageView(this))
{
    setFixedSize(shape.size.grownBy(inset));
    setCursor(Qt::PointingHandCursor);
    m_dimming->setCornerRadius(CoverShape::cornerRadius);
    // The dimming lies over the cover and would otherwise take the clicks meant for it.
    m_dimming->setAttribute(Qt::WA_TransparentForMouseEvents);

    connect(&countedClick(), &CountedClick::downChanged, this, &CardCoverView::noteMouseDown);
    // The ring is a widget with a mouse of its own, so its presses are wired to the same handlers
    // as those of the cover.
    connect(&m_ring->countedClick(), &CountedClick::downChanged, this, &CardCoverView::noteMouseDown);
    connect(this, &BasicView::pressed, this, &CardCoverView::performPrimaryAction);
    connect(m_ring, &BasicView::pressed, this, &CardCoverView::performPrimaryAction);
    // While the info panel shows, entering the cover leaves it at rest, or lets it shrink back.
    connect(this, &BasicView::enteredTrackingArea, this,
            [this] { setHovering(!m_library.infoPanelShowing.value()); });
    connect(this, &BasicView::leftTrackingArea, this, [this] { setHovering(false); });
}

void CardCoverView::configure(const LXCollectionDataSourceItem& item)
{
    m_subscriptions.clear();
    m_item = item;
    // The ring is handed the dimming view, whose visibility placeDownloadState() reads to tell a
    // running download from other states.
    m_ring->configure(item, m_dimming);
    // Once it has come, the picture stays, even if the title lets go of its data.
    m_subscriptions.add(item.bookCover()
                            .filter([isFirst = true](const QByteArray& data) mutable {
                                // The first value passes even when empty, so that a title without
                                // data gets the default cover. Given empty, data, empty, the last
                                // is dropped and the picture stays.
                                return std::exchange(isFirst, false) || !data.isEmpty();
                            })
                            .subscribe(this, [this](const QByteArray& data) { showCover(data); }));
    m_subscriptions.add(item.downloadStatePublisher().subscribe(this, [this] { placeDownloadState(); }));
}

// The clicked item is left alone, so a click still being counted reaches the title it was meant
// for.
void CardCoverView::reset()
{
    m_subscriptions.clear();
    m_ring->configure(BookViewModelPtr(), m_dimming);
    m_coverLoad.cancel();
    m_zooming.cancel();
    m_zoom = 0;
    m_item.reset();
    m_coverData.clear();
    m_picture = {};
}

void CardCoverView::noteMouseDown(bool isDown)
{
    // Press and release both record the title and start the expiry anew.
    m_clickedItem = m_item;
    m_clickExpiry.start(2 * CountedClick::interval(),
                        [this] { m_clickedItem.reset(); }); // it may never count
    // Not sooner: getting ready would hold up the release, and with it the start of the click's wait.
    if (!isDown && m_item && m_item->bookViewModel())
        m_library.titlePressed.send(m_item->bookViewModel());
}

void CardCoverView::includeName(QWidget* name)
{
    name->setCursor(cursor());
    auto* click = new CountedClick(name);
    connect(click, &CountedClick::downChanged, this, &CardCoverView::noteMouseDown);
    connect(click, &CountedClick::clicked, this, &CardCoverView::takeAction);
}

void CardCoverView::performPrimaryAction()
{
    // The exchange uses up the recorded title, so it serves one click. An action without a
    // recorded click goes to the title shown now.
    if (const auto item = m_clickedItem ? std::exchange(m_clickedItem, {}) : m_item)
        item->performPrimaryAction(m_library);
}

void CardCoverView::showCover(const QByteArray& data)
{
    // Equal data alone is not enough to stop here: after reset() the stored data is empty, and a
    // title with empty data would never get its default cover.
    if (!m_picture.isNull() && data == m_coverData)
        return;
    m_coverData = data;
    // An earlier load that finished later would replace the new title's cover with the old one.
    m_coverLoad.cancel();
    // Read anew for each cover, as the window may have moved to a screen with another ratio.
    m_shape.pixelRatio = devicePixelRatio();
    setPicture(fittedDefaultCover(m_shape));
    if (!data.isEmpty())
        m_coverLoad = loadCover(data);
}

// The data is taken by value because the coroutine goes on after showCover() has returned, when a
// reference might dangle.
Job<> CardCoverView::loadCover(QByteArray data)
{
    // A shelf may scroll faster than covers load.
    const QPixmap picture = co_await JobPart{loadFittedCover(this, data, m_shape)}.job;
    // If loading yields no picture, the default cover set by showCover() remains.
    if (!picture.isNull())
        setPicture(picture);
}

void CardCoverView::setPicture(const QPixmap& picture)
{
    m_picture = picture;
    // A shape that does not fill takes its size from the picture, so the ring may have to move.
    placeDownloadState();
    update();
}

void CardCoverView::setHovering(bool hovering)
{
    m_zooming.cancel();
    if (!m_item)
        return;
    // Starts from the present zoom, so a pointer that leaves at 0.4 lets the cover shrink from
    // there without a jump.
    m_zooming = animate(this, zoomDuration, QEasingCurve::InOutQuad,
                        [this, from = m_zoom, to = hovering ? 1.0 : 0.0](double progress) {
                            m_zoom = std::lerp(from, to, progress);
                            placeDownloadState();
                            update();
                        });
}

/// The ring lies in the middle of the dimmed cover, and the check mark where a cover seldom has words.
void CardCoverView::placeDownloadState()
{
    const QRect cover = coverRect().toRect();
    m_dimming->setGeometry(cover);
    // isHidden() reports whether the view itself was hidden, and so holds even while the card is
    // off screen; isVisible() would be false then.
    const bool isDownloading = !m_dimming->isHidden();
    const int side = isDownloading ? ringSide : checkmarkSide;
    // The trailing corner follows the layout direction: bottom right when it runs left to right,
    // bottom left otherwise.
    m_ring->setGeometry(QStyle::alignedRect(
        layoutDirection(), isDownloading ? Qt::AlignCenter : Qt::AlignBottom | Qt::AlignTrailing,
        {side, side}, cover - (QMargins() + Spacing::small)));
}

QSize CardCoverView::restingSize() const
{
    return m_shape.fills ? m_shape.size : m_picture.deviceIndependentSize().toSize();
}

QRectF CardCoverView::coverRect() const
{
    const QRectF resting =
        QStyle::alignedRect(Qt::LeftToRight, Qt::AlignCenter, restingSize(), rect() - inset);
    // Half of the growth goes to each side. With a growth of 10, a cover of 220 by 292 measures
    // 230 by 302 at full zoom.
    return resting + (QMarginsF() + m_zoom * m_hoverGrowth / 2);
}

void CardCoverView::paintEvent(QPaintEvent*)
{
    if (m_picture.isNull())
        return;
    QPainter painter(this);
    painter.setRenderHints(QPainter::Antialiasing | QPainter::SmoothPixmapTransform);
    const QRectF cover = coverRect();
    // Drawn for the resting size and stretched to the grown cover, so the zoom does not add a
    // cache entry for every frame.
    const QPixmap shadow = drawnOnce("cover shadow", restingSize().grownBy(QMargins() + shadowBlur),
                                     Colors::PaletteDropShadowStyle25Percent, drawShadow);
    painter.drawPixmap((cover + (QMarginsF() + shadowBlur)).translated(0, shadowDrop), shadow, shadow.rect());

    // A wide cover lies in the middle of a blank one.
    QRectF picture = cover;
    // Compared in whole logical pixels, so a fraction left by the pixel ratio does not count as a
    // difference. A picture of 220 by 110 on a cover of 230 by 302 is drawn at 230 by 115, centred
    // on the blank.
    if (const QSizeF size = m_picture.deviceIndependentSize(); size.toSize() != restingSize()) {
        Surface{.background = Colors::PaletteTOCBackground, .cornerRadius = CoverShape::cornerRadius}.paint(
            painter, cover);
        picture.setSize(size.scaled(cover.size(), Qt::KeepAspectRatio));
        picture.moveCenter(cover.center());
    }
    painter.drawPixmap(picture, m_picture, m_picture.rect());
    // The edge comes last, as the picture would paint over it.
    const QPixmap edge = drawnOnce("cover edge", restingSize(), coverEdge, drawEdge);
    painter.drawPixmap(cover, edge, edge.rect());
}
