#include <gtest/gtest.h>

int main(int argc, char** argv)
{
    // The build's own folders, unless the caller names others.
    setenv("GAME_SOURCES", GAME_SOURCES, false);
    setenv("GAME_APPLICATION", GAME_APPLICATION, false);
    testing::InitGoogleTest(&argc, argv);
    return RUN_ALL_TESTS();
}
