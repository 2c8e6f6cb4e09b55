#pragma once

#include <QWidget>

class AppConfiguration;
class WindowManaging;

/// The content of the About window: logo, versions and the legal pages. Owned by that window.
class AboutViewController : public QWidget
{
    Q_OBJECT

public:
    explicit AboutViewController(const AppConfiguration& config, QWidget* parent = nullptr);
};

/// Opens the About window, or brings it forward.
void showAbout(WindowManaging& windows, const AppConfiguration& config);
