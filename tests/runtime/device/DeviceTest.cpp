/*
 * Checks which addresses may be opened, how the language follows the environment, and the figures
 * for memory. The log hook, the clock and LC_ALL belong to the whole process, so the tests that
 * change them set them again at their end.
 */
#include "runtime/device/Device.h"

#include "runtime/base/Error.h"
#include "runtime/loop/Clock.h"

#include <cstdlib>
#include <gtest/gtest.h>

using namespace Runtime;

TEST(Device, OpensOnlyAddressesOfBrowserAndStore)
{
    std::string log;
    // The hook refers to the local log, so it has to be taken off before this function ends.
    SetLogHook([&](std::string_view line) { log += line; });
    Clock::Simulate();
    for (const char* address :
         {"https://example.org/a", "HTTP://example.org", "market://details?id=a", "amzn://a"})
        EXPECT_TRUE(Device::OpenAddress(address)) << address;
    EXPECT_NE(log.find("https://example.org/a"), std::string::npos);
    // httpx begins like http, so comparing the first letters alone would let it through.
    for (const char* address :
         {"file:///etc/passwd", "--help", "", "javascript:a", " https://example.org", "httpx://a"})
        EXPECT_FALSE(Device::OpenAddress(address)) << address;
    Clock::Reset();
    SetLogHook(nullptr);
}

TEST(Device, TheLanguageIsThatOfTheEnvironment)
{
    const char* before = std::getenv("LC_ALL");
    // Copied at once, because setenv may invalidate what getenv returned.
    const std::string kept = before ? before : "";
    for (const auto& [value, language] : {std::pair("lt_LT.UTF-8", "lt"), {"de", "de"}, {"C.UTF-8", "en"}}) {
        setenv("LC_ALL", value, 1);
        EXPECT_EQ(Device::Language(), language);
    }
    setenv("LC_ALL", kept.c_str(), 1);
}

TEST(Device, KnowsItsMemory)
{
    constexpr uint64_t MEGABYTE = 1 << 20;
    EXPECT_GT(Device::MemoryUsed(), MEGABYTE);
    EXPECT_LT(Device::MemoryFree(), Device::MemoryUsed()) << "the program's, not the device's";
}
