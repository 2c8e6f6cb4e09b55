#pragma once

#include "features/reader/print/PrintRange.h"
#include "praxion/PrintAllowance.h"

#include <QWidget>

#include <variant>

class BasicButton;
class BasicLabel;
class BasicTextField;
class PercentHalfCircleView;

/// The print sheet: how much of the allowance is left, the range of pages to print, and what was printed
/// before. It lets only a range through that exists and fits the allowance. Owned by its sheet.
class PercentBasedPrintViewController : public QWidget
{
    Q_OBJECT

public:
    PercentBasedPrintViewController(const LXPageLabelCollection& pages, PrintAllowance allowance,
                                    const QString& currentPage);

signals:
    void rangeChosen(PrintRange range);

private:
    QWidget* makeAllowanceView();
    QLayout* makeRangeRow();
    QWidget* makeHistoryView();
    void setRange(const QString& from, const QString& to);

    /// The range that was typed, or else what is wrong with it.
    std::variant<PrintRange, QString> typedRange() const;
    void validate();
    void submit();

    const QList<LXPageLabelToken> m_pages;
    QStringList m_labels; ///< Of `m_pages`.
    const PrintAllowance m_allowance;
    PercentHalfCircleView* m_gauge;
    BasicTextField* m_from;
    BasicTextField* m_to;
    BasicLabel* m_verdict;
    BasicButton* m_print;
};
