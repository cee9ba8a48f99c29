/*
 * Holds a StorageLock on a folder that does not exist yet, is refused a second one there, and gets
 * it once the first is destroyed.
 */
#include "hub/Start.h"

#include "TemporaryFolder.h"

#include "runtime/base/Error.h"

#include <gtest/gtest.h>

using namespace Velm;

TEST(StartTest, AFolderServesOneHubAtATime)
{
    const TemporaryFolder folder;
    const std::string home = folder.path + "/new/home", other = folder.path + "/other";
    {
        const StorageLock lock(home);
        EXPECT_THROW(StorageLock{home}, Runtime::Error);
        EXPECT_NO_THROW(StorageLock{other});
    }
    EXPECT_NO_THROW(StorageLock{home});
}
