#pragma once

#include "platform/Task.h"
#include "praxion/LXImage.h"

class AccountContext;

/// The cover at a path of the service, from the cache if it has been fetched before. The path changes
/// with the picture, so a cached one is never out of date. None if the service has no such picture.
Task<std::optional<LXImage>> fetchCover(std::shared_ptr<AccountContext> account, QString coverPath);
