#include "formats/decoder/Drawing.h"

#undef signals // the name of a field in GLib's headers
#include <librsvg/rsvg.h>

namespace formats {
namespace {

constexpr double cssDotsPerInch = 96;
constexpr QSizeF browsersDefaultSize{300, 150};

RsvgHandle* parse(const QByteArray& markup)
{
    GInputStream* stream = g_memory_input_stream_new_from_data(markup.constData(), markup.size(), nullptr);
    // An embedded photograph is one long attribute, which the parser's own limits would refuse.
    RsvgHandle* handle =
        rsvg_handle_new_from_stream_sync(stream, nullptr, RSVG_HANDLE_FLAG_UNLIMITED, nullptr, nullptr);
    g_object_unref(stream);
    if (handle)
        rsvg_handle_set_dpi(handle, cssDotsPerInch);
    return handle;
}

} // namespace

Drawing::Drawing(const QByteArray& markup) : m_handle(parse(markup)) {}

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
    if (!m_handle)
        return browsersDefaultSize;
    QSizeF size;
    if (rsvg_handle_get_intrinsic_size_in_pixels(m_handle, &size.rwidth(), &size.rheight())
        && !size.isEmpty())
        return size;
    gboolean hasViewBox = false;
    RsvgRectangle box{};
    rsvg_handle_get_intrinsic_dimensions(m_handle, nullptr, nullptr, nullptr, nullptr, &hasViewBox, &box);
    return hasViewBox && box.width > 0 && box.height > 0 ? QSizeF(box.width, box.height)
                                                         : browsersDefaultSize;
}

QImage Drawing::draw(QSize size, const QRect& clip) const
{
    QImage image = m_handle ? QImage(clip.size(), QImage::Format_RGB32) : QImage();
    if (image.isNull())
        return {};
    image.fill(Qt::white);

    cairo_surface_t* surface = cairo_image_surface_create_for_data(
        image.bits(), CAIRO_FORMAT_ARGB32, image.width(), image.height(), int(image.bytesPerLine()));
    cairo_t* canvas = cairo_create(surface);
    // Scaled here and not by the viewport, which would leave a drawing without a view box as small as it is.
    const QSizeF own = this->size();
    cairo_translate(canvas, -clip.x(), -clip.y());
    cairo_scale(canvas, size.width() / own.width(), size.height() / own.height());
    const RsvgRectangle viewport{0, 0, own.width(), own.height()};
    const bool isDrawn = rsvg_handle_render_document(m_handle, canvas, &viewport, nullptr);
    cairo_destroy(canvas);
    cairo_surface_destroy(surface);
    return isDrawn ? image : QImage();
}

} // namespace formats
