#pragma once

#include "praxion/PraxionEnums.h"

#include <QStringList>

class LXAppAnalytics;

/// What the engine needs to know of the app that it runs in. Implemented by the app; the answers
/// never change, and any thread may ask.
class LXAppConfig
{
public:
    virtual ~LXAppConfig() = default;

    virtual QString getAppName() const = 0;
    virtual QString getAppVersion() const = 0;

    /// The brand key, such as "lxt".
    virtual QString getAppBrand() const = 0;

    /// The folder need not exist yet.
    virtual QString getSideLoadedBooksFolder() const = 0;

    /// The highlighters that a new account starts with, pair by pair.
    virtual QStringList getInitialHighlighterNames() const = 0;
    virtual QList<LXHighlighterColorEnum> getInitialHighlighterColors() const = 0;
    virtual QString getDefaultHighlighterName() const = 0;

    virtual QStringList getBookLinkingUrlSchemes() const = 0;
    virtual QStringList getBookLinkingUrlHostnames() const = 0;

    /// Whether links to a place use the app's scheme even where the brand has a web host.
    virtual bool preferOfflineDeepLinks() const { return true; }

    virtual LXServiceTargetEnum getServiceTarget() const { return LXServiceTargetEnum::Production; }
    virtual LXAppAnalytics* getAppAnalytics() const { return nullptr; }
    virtual bool automaticallyDeleteUnlicensedLbks() const { return true; }

    virtual bool enableSelectImage() const { return false; }
    virtual QString getLocalizedSelectImageLabel() const { return {}; }

    // An app may answer these too, but they change nothing in this engine.
    virtual LXNotesTargetEnum getNotesTarget() const { return LXNotesTargetEnum::Default; }
    virtual LXPortvaneMethodEnum getPortvaneMethod() const { return LXPortvaneMethodEnum::Default; }
    virtual bool useBridgeAuthentication() const { return false; }
    virtual bool enableContentControls() const { return true; }
    virtual int getEpubCustomScrollbarImplementation() const { return 0; }
    virtual QString getEpubCustomScrollbarCss() const { return {}; }
    virtual bool useMathjaxSvgRendering() const { return true; }
    virtual bool useMathJaxLazyLoading() const { return true; }
    virtual bool useExperimentalMathjaxBeta() const { return false; }
};

using AppConfig = LXAppConfig;
