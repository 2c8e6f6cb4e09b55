#pragma once

#include "features/reader/panels/ReaderHost.h"

/// The reader overview: dims the reader, lights up and numbers its controls, and says what each is for.
/// A child of the reader's screen, which it covers until it is dismissed and deletes itself.
class ReaderFeaturesOverlayViewController : public QWidget
{
    Q_OBJECT

public:
    /// Callouts whose control is not showing are left out.
    ReaderFeaturesOverlayViewController(QList<FeatureCallout> callouts, QWidget* screen);

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;
    bool focusNextPrevChild(bool next) override;
    void keyPressEvent(QKeyEvent* event) override;
    void mousePressEvent(QMouseEvent*) override { dismiss(); }
    void paintEvent(QPaintEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;

private:
    QWidget* makeCard();
    QRect spotlightOn(const FeatureCallout& callout) const;
    QRect badgeBeside(const QRect& spotlight) const;
    void setReaderAccessibilityHidden(bool hidden);
    void dismiss();

    QList<FeatureCallout> m_callouts;
    QWidget* m_card;
    QList<QPointer<QWidget>> m_covered;
};
