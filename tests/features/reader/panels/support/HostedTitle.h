#pragma once

#include "core/support/MockAppConfiguration.h"
#include "features/common/support/FakeWindowManager.h"
#include "features/library/model/support/FakeLibrary.h"
#include "features/reader/model/support/OpenTitle.h"
#include "features/reader/panels/ReaderHost.h"
#include "state/UserViewModel.h"

/// An open title with its toolbar and split view but no feature: a test makes the one that it is about with
/// `add`. The library and the window manager only take notes.
class HostedTitle : public OpenTitle
{
public:
    explicit HostedTitle(const BookPtr& book);
    ~HostedTitle() override;

    template <class Feature>
    Feature& add()
    {
        const auto feature = std::make_shared<Feature>(host);
        m_features.push_back(feature);
        return *feature;
    }

    MockAppConfiguration configuration;
    UserViewModel user;
    FakeLibrary library;
    FakeWindowManager windows;
    ReaderHost host;

private:
    std::vector<std::shared_ptr<void>> m_features;
};
