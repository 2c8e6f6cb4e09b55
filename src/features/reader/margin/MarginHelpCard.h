#pragma once

#include <QPointer>
#include <QWidget>

class BasicScrollView;
class GutterViewController;
class MarginButton;

/// Floats the practice questions' help card over the expanded margin, and a star that stands for it over the
/// collapsed one. Owned by the margin, which it is a child of.
class MarginHelpCard : public QWidget
{
    Q_OBJECT

public:
    enum class Showing { nothing, star, card };

    explicit MarginHelpCard(GutterViewController& gutter);
    ~MarginHelpCard() override;

    /// The former one is handed back without a parent.
    void setCard(QWidget* card);
    void setShowing(Showing showing);

signals:
    void starPressed();

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;
    void paintEvent(QPaintEvent* event) override;

private:
    void place();

    GutterViewController& m_gutter;
    MarginButton* m_star;
    BasicScrollView* m_scroller; ///< For a card that is taller than the margin.
    QPointer<QWidget> m_card;
    Showing m_showing = Showing::nothing;
};
