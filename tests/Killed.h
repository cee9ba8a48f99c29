#pragma once

#include "runtime/files/Files.h"
#include "runtime/loop/Background.h"

#include <csignal>
#include <cstdlib>
#include <filesystem>
#include <functional>
#include <gtest/gtest.h>

/// Runs `steps` in a new process that is then killed, and replaces this test's storage folder by what it has
/// left on the disk. What `steps` save in the background is written before the kill, however busy the machine
/// is.
///
/// The new process is started from the program's file and plays the test up to this point by itself, in
/// folders of its own. A mere `fork` would copy only one of the threads, and steps that wait for another
/// would hang.
inline void KillAfter(const std::function<void()>& steps)
{
    namespace fs = std::filesystem;
    constexpr const char* LEFT =
        "KILLED_PROCESS_LEFT"; // names a link to the storage folder of the new process
    const fs::path home = Runtime::Files::StorageFolder();
    const fs::path left = home.parent_path() / "left";
    if (!std::getenv(LEFT))
        setenv(LEFT, left.c_str(), 1);

    GTEST_FLAG_SET(death_test_style, "threadsafe");
    EXPECT_EXIT(
        {
            fs::create_directory_symlink(home, std::getenv(LEFT));
            steps();
            Runtime::Background::WaitUntilIdle();
            raise(SIGKILL);
        },
        testing::KilledBySignal(SIGKILL), "");
    if (!fs::exists(left))
        return;
    const fs::path there = fs::read_symlink(left);
    fs::remove(left);
    fs::remove_all(home);
    fs::copy(there, home, fs::copy_options::recursive);
    fs::remove_all(there.parent_path());
    unsetenv(LEFT);
}
