#pragma once

#include "features/reader/panels/MarginCard.h"
#include "praxion/LXMentivaManifest.h"

class MentivaViewModel;

/// The margin's card for one set of questions: how far the student has got, and what can be done next.
/// All of it is one button, which sends `pressed`. Owned by the margin.
class MentivaGutterItemViewController : public MarginCard
{
    Q_OBJECT

public:
    MentivaGutterItemViewController(const MentivaViewModel& model, LXMentivaEnrichmentToken token,
                                    QWidget* parent = nullptr);
};
