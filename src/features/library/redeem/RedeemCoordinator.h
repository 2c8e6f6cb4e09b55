#pragma once

#include "features/library/model/LibraryActions.h"

class RedeemViewController;

/// Turns access codes into titles: shows the sheet, redeems what was typed, reports on every code and
/// refreshes the library. Owned by the library.
class RedeemCoordinator : public QObject
{
    Q_OBJECT

public:
    explicit RedeemCoordinator(LibraryActions& library, QObject* parent = nullptr);

    /// `focus`, which may be null, gives the window of the report and gets the focus after the refresh.
    /// `codes` are there to be corrected, before those that Escape took away.
    void showRedeem(QWidget* focus = nullptr, const QStringList& codes = {});

private:
    Job<> redeem(QStringList codes, QPointer<QWidget> focus);

    LibraryActions& m_library;
    QPointer<RedeemViewController> m_sheet;
    /// Escape is easily pressed by mistake, and a code is long.
    QStringList m_abandonedCodes;
};
