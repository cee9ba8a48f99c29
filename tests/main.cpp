#include <gtest/gtest.h>

/// Keeps libraries loaded to the end, so that the leak check can tell whose a leak is.
extern "C" int dlclose(void*)
{
    return 0;
}

int main(int argc, char** argv)
{
    testing::InitGoogleTest(&argc, argv);
    return RUN_ALL_TESTS();
}
