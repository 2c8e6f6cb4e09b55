/*
 * Renders SVG markup to an image through librsvg and cairo. The constructor parses the markup and
 * settles its size, then measures the letters and widens the shown area if they stick out a
 * little. Size and scale go by that area, while the layout keeps to the drawing's own size. Markup
 * that cannot be parsed leaves a null handle, from which only null images come.
 */
#include "formats/decoder/Drawing.h"

#undef signals // the name of a field in GLib's headers
#include <librsvg/rsvg.h>

namespace formats {
namespace {

constexpr double cssDotsPerInch = 96;
constexpr QSizeF browsersDefaultSize{300, 150};
/// Of the drawing's width or height. What lies further out was never meant to be seen.
constexpr double widestOverhang = 0.2;

RsvgHandle* parse(const QByteArray& markup)
{
    // The stream borrows the bytes, so `markup` has to last until the synchronous read below is
    // done.
    GInputStream* stream = g_memory_input_stream_new_from_data(markup.constData(), markup.size(), nullptr);
    // An embedded photograph is one long attribute, which the parser's own limits would refuse.
    RsvgHandle* handle =
        rsvg_handle_new_from_stream_sync(stream, nullptr, RSVG_HANDLE_FLAG_UNLIMITED, nullptr, nullptr);
    g_object_unref(stream);
    if (handle)
        rsvg_handle_set_dpi(handle, cssDotsPerInch);
    return handle;
}

// This counts as the user's style sheet, whose `!important` rules win over the drawing's own.
void setStyle(RsvgHandle* handle, const QByteArray& css)
{
    rsvg_handle_set_stylesheet(handle, reinterpret_cast<const guint8*>(css.constData()), css.size(), nullptr);
}

QSizeF sizeOf(RsvgHandle* handle)
{
    QSizeF size;
    if (rsvg_handle_get_intrinsic_size_in_pixels(handle, &size.rwidth(), &size.rheight()) && !size.isEmpty())
        return size;
    // A width in percent has no size in pixels, so the view box decides: one of 400 by 200 gives
    // just that.
    gboolean hasViewBox = false;
    RsvgRectangle box{};
    rsvg_handle_get_intrinsic_dimensions(handle, nullptr, nullptr, nullptr, nullptr, &hasViewBox, &box);
    return hasViewBox && box.width > 0 && box.height > 0 ? QSizeF(box.width, box.height)
                                                         : browsersDefaultSize;
}

/// The box around all letters of a drawing that has `size`.
QRectF lettersIn(const QByteArray& markup, QSizeF size)
{
    // This needs a handle of its own, since the style that hides the shapes must not reach the one
    // that draws.
    RsvgHandle* handle = markup.contains("<text") ? parse(markup) : nullptr;
    if (!handle)
        return {};
    setStyle(handle,
             ":root { overflow: visible !important }"
             "path, rect, circle, ellipse, line, polyline, polygon, image { display: none !important }");
    const RsvgRectangle viewport{0, 0, size.width(), size.height()};
    RsvgRectangle ink{};
    rsvg_handle_get_geometry_for_layer(handle, nullptr, &viewport, &ink, nullptr, nullptr);
    g_object_unref(handle);
    return {ink.x, ink.y, ink.width, ink.height};
}

} // namespace

Drawing::Drawing(const QByteArray& markup)
    : m_handle(parse(markup)), m_ownSize(m_handle ? sizeOf(m_handle) : browsersDefaultSize),
      m_area({}, m_ownSize)
{
    const QRectF letters = lettersIn(markup, m_ownSize);
    const double x = widestOverhang * m_ownSize.width(), y = widestOverhang * m_ownSize.height();
    // Without letters the box is null, which QRectF never counts as contained, so the second test
    // returns. At a width of 100, letters may reach from -20 to 120; beyond that the area stays as
    // it was.
    if (m_area.contains(letters) || !m_area.adjusted(-x, -y, x, y).contains(letters))
        return;
    m_area |= letters;
    setStyle(m_handle, ":root { overflow: visible !important }");
}

Drawing::~Drawing()
{
    g_clear_object(&m_handle);
}

void Drawing::loadCodecs()
{
    for (const char* type : {"png", "jpeg", "gif", "bmp"}) {
        if (GdkPixbufLoader* loader = gdk_pixbuf_loader_new_with_type(type, nullptr)) {
            gdk_pixbuf_loader_close(loader, nullptr);
            g_object_unref(loader);
        }
    }
}

QSizeF Drawing::size() const
{
    return m_area.size();
}

QImage Drawing::draw(QSize size, const QRect& clip) const
{
    QImage image = m_handle ? QImage(clip.size(), QImage::Format_RGB32) : QImage();
    if (image.isNull())
        return {};
    // Every pixel starts opaque, so cairo's blending keeps the byte that RGB32 leaves unused at
    // 255.
    image.fill(Qt::white);

    cairo_surface_t* surface = cairo_image_surface_create_for_data(
        image.bits(), CAIRO_FORMAT_ARGB32, image.width(), image.height(), int(image.bytesPerLine()));
    cairo_t* canvas = cairo_create(surface);
    // Scaled here and not by the viewport, which would leave a drawing without a view box as small as it is.
    cairo_translate(canvas, -clip.x(), -clip.y());
    // Cairo applies the last of these steps first. With an area 120 wide from -10, a `size` 240
    // wide and a clip from 40, x = 20 becomes 30, then 60, then 20.
    cairo_scale(canvas, size.width() / m_area.width(), size.height() / m_area.height());
    cairo_translate(canvas, -m_area.x(), -m_area.y());
    // The viewport is the own size and not the area, or the layout would change with the added
    // room.
    const RsvgRectangle viewport{0, 0, m_ownSize.width(), m_ownSize.height()};
    const bool isDrawn = rsvg_handle_render_document(m_handle, canvas, &viewport, nullptr);
    cairo_destroy(canvas);
    cairo_surface_destroy(surface);
    return isDrawn ? image : QImage();
}

} // namespace formats
