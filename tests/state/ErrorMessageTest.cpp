/*
 * Checks which description an exception gets: the engine's own texts are passed on, while that of
 * a plain runtime_error gives way to a general one.
 */
#include "state/ErrorMessage.h"

#include "praxion/PraxionError.h"

TEST(ErrorMessage, OnlyTheEnginesErrorsAreQuoted)
{
    // Passes on a base reference, so errorMessage() must find the kind at run time.
    const auto describe = [](const std::exception& error) {
        return errorMessage("Title", error).description;
    };
    EXPECT_EQ(describe(PraxionError::taskFailed(LXTaskErrorDomainEnum::Network, 1, "No route")), "No route");
    EXPECT_EQ(describe(PraxionError::debug("")), "");
    EXPECT_EQ(describe(PraxionError::link(LinkError::Invalid)), debugDescription(LinkError::Invalid));
    EXPECT_EQ(describe(ActionNotEnabled()), "Not enabled");
    EXPECT_EQ(describe(std::runtime_error("internal")), "Unknown error");
}
