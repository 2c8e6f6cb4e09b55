#pragma once

#include <QWidget>

class BasicButton;
class HeaderTextField;
class QVBoxLayout;

/// The card of rows under a search field. It is a child of the page that it lies over, and must not outlive
/// the field. It follows that, and takes the focus from it with Down or Tab.
class SearchDropDown : public QWidget
{
    Q_OBJECT

public:
    SearchDropDown(QWidget& field, QWidget& page);
    ~SearchDropDown() override;

    /// Takes the rows, in place of the former ones. The heading may be empty.
    void open(const QString& heading, const QList<BasicButton*>& rows);
    bool isOpen() const { return !isHidden(); }
    bool hasKeyboard() const { return focusedRow() >= 0; }

    /// If a row has the focus, the field gets it back.
    void shut();

signals:
    /// The pointer has come to the field, or Down was pressed in it.
    void openWanted();

    /// The pointer or the focus has left both field and list, or Escape was pressed on a row.
    void closeWanted();

protected:
    bool event(QEvent* event) override;
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    bool watchField(QEvent* event);
    void focusResults();
    bool watchRow(qsizetype row, QEvent* event);
    qsizetype focusedRow() const;
    void focusRow(qsizetype row);
    void followField();
    void closeIfPointerLeft();

    QWidget& m_field;
    HeaderTextField* m_heading;
    QVBoxLayout* m_column;
    QList<BasicButton*> m_rows;
};
