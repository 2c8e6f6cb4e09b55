#include "app/VirtualScreen.h"

namespace {

constexpr int width = 1440;
constexpr int height = 900;

/// Looking at every pixel would take time from the program that is being measured.
constexpr std::size_t pixelStride = 101;

} // namespace

VirtualScreen::VirtualScreen()
{
    m_server.start("Xvfb", {"-displayfd", "1", "-nolisten", "tcp", "-noreset", "-nocursor", "-br", "-fbdir",
                            m_folder.path(), "-screen", "0", QString("%1x%2x24").arg(width).arg(height)});
    if (!m_server.waitForReadyRead() || !m_dump.open(QIODevice::ReadOnly))
        throw std::runtime_error("Xvfb did not start");
    m_display = ':' + m_server.readLine().trimmed();

    // The server draws straight into this file, which ends with the pixels.
    constexpr qint64 bytes = width * height * sizeof(QRgb);
    m_pixels = {reinterpret_cast<const QRgb*>(m_dump.map(m_dump.size() - bytes, bytes)), width * height};
}

VirtualScreen::~VirtualScreen()
{
    m_server.terminate();
    m_server.waitForFinished();
}

bool VirtualScreen::showsAnything() const
{
    return hasPixel([](QRgb pixel) { return pixel != 0; });
}

bool VirtualScreen::shows(QRgb color) const
{
    return hasPixel([color](QRgb pixel) { return pixel == (color & RGB_MASK); });
}

bool VirtualScreen::hasPixel(const std::function<bool(QRgb)>& matches) const
{
    for (std::size_t index = 0; index < m_pixels.size(); index += pixelStride) {
        if (matches(m_pixels[index] & RGB_MASK))
            return true;
    }
    return false;
}
