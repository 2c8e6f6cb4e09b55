#pragma once

#include <QFile>
#include <QProcess>
#include <QRgb>
#include <QTemporaryDir>

#include <span>

/// An X server without a monitor, whose pixels can be watched without asking it. Owned by a benchmark.
class VirtualScreen
{
public:
    VirtualScreen();
    ~VirtualScreen();

    /// The value for DISPLAY.
    QString display() const { return m_display; }

    /// Whether any window has been painted.
    bool showsAnything() const;
    bool shows(QRgb color) const;

private:
    bool hasPixel(const std::function<bool(QRgb)>& matches) const;

    QTemporaryDir m_folder;
    QProcess m_server;
    QString m_display;
    QFile m_dump{m_folder.filePath("Xvfb_screen0")};
    std::span<const QRgb> m_pixels;
};
