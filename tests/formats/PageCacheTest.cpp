/*
 * Counts how often a value is made when the first attempt throws and four threads then ask for it
 * at once.
 */
#include "formats/pdf/PdfCache.h"

#include <gtest/gtest.h>

#include <atomic>
#include <stdexcept>
#include <thread>

using formats::PageCache;

TEST(PageCacheTest, ThreadsShareTheWorkButNoFailureIsKept)
{
    PageCache<int> pages(2);
    std::atomic_int made = 0;
    const auto make = [&] {
        if (++made == 1)
            throw std::runtime_error("busy");
        // Keeps the maker busy long enough for other threads to arrive and wait.
        std::this_thread::sleep_for(std::chrono::milliseconds(20));
        return 7;
    };
    EXPECT_THROW(pages.get(1, make), std::runtime_error);
    {
        std::vector<std::jthread> threads;
        for (int thread = 0; thread < 4; ++thread)
            threads.emplace_back([&] { EXPECT_EQ(*pages.get(1, make), 7); });
    }
    EXPECT_EQ(made, 2);
}
