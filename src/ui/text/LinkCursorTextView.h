#pragma once

#include <QLabel>

/// A short notice that ends in one link, which the keyboard reaches too. It opens nothing: the owner
/// acts on `linkActivated`.
class LinkCursorTextView : public QLabel
{
    Q_OBJECT

public:
    explicit LinkCursorTextView(QWidget* parent = nullptr);

    void setTextWithLink(const QString& body, const QString& linkText, const QString& linkTarget);

    /// Shown over the link only.
    void setLinkTooltip(const QString& text) { m_linkTooltip = text; }

public slots:
    void takeAction() { emit linkActivated(m_linkTarget); }

protected:
    void changeEvent(QEvent* event) override;
    void focusInEvent(QFocusEvent* event) override;

private:
    void compose();

    QString m_body;
    QString m_linkText;
    QString m_linkTarget;
    QString m_linkTooltip;
};
