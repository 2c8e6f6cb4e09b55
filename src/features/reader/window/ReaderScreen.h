#pragma once

#include "features/reader/panels/ReaderHost.h"

#include <QWidget>

class BookContainerViewController;

/// An open title on screen: the toolbar, the page between its panels, and the navigation bar. This is where
/// the reader's features are made. Owned by the reader's coordinator.
class ReaderScreen : public QWidget
{
    Q_OBJECT

public:
    /// Takes the model's reader view.
    ReaderScreen(const ReaderEnvironment& environment, ReaderViewModel& reader, QWidget* parent);
    ~ReaderScreen() override;

    ReaderHost& host() { return m_host; }
    BookPanelsCoordinator& panels() { return m_host.panels; }
    void focusPage();

protected:
    void showEvent(QShowEvent* event) override;
    void focusInEvent(QFocusEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;

private:
    template <class Feature>
    Feature& add();
    void addFeatures();
    void layOut(QWidget* navigationBar);

    ReaderHost m_host;
    std::vector<std::shared_ptr<void>> m_features;
    std::unique_ptr<BookContainerViewController> m_container;
    bool m_hasBeenShown = false;
};
