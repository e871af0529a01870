#include "support/nursery.h"

// Drivers of the graphics card keep some memory when they end, and libcrypto what belongs to a thread that the end of the process
// cuts off. Their libraries stay loaded, so that the leak detector knows them by name.
extern "C" int dlclose(void*)
{
    return 0;
}

extern "C" const char* __lsan_default_suppressions()
{
    return "leak:libEGL\nleak:libGL\nleak:libgallium\nleak:_dri.so\nleak:libLLVM\nleak:libSDL2\nleak:libcrypto";
}

int main(int argc, char** argv)
{
    // The build's own folders, unless the caller names others.
    setenv("CHECKOUT", CHECKOUT, false);
    setenv("GAME_SOURCES", GAME_SOURCES, false);
    setenv("GAME_APPLICATION", GAME_APPLICATION, false);
    testing::InitGoogleTest(&argc, argv);
    if (!OwnProcess::IsAlone()) Nursery::Begin();
    return RUN_ALL_TESTS();
}
