#pragma once

#include <QWidget>

class UpdateWrangler;

/// For developers: shows where updates come from and how the last check went, and starts either kind
/// of check. The content of the "Software Upgrade Debug" window.
class SWUpgradeDebugViewController : public QWidget
{
    Q_OBJECT

public:
    explicit SWUpgradeDebugViewController(UpdateWrangler& updates, QWidget* parent = nullptr);
};
