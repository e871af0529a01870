#include "../square.h"
#include "host/device/log.h"
#include "owned_memory.h"

#include <cstdio>

#if __has_include(<valgrind/callgrind.h>)
#include <valgrind/callgrind.h>
#else
#define CALLGRIND_START_INSTRUMENTATION
#define CALLGRIND_STOP_INSTRUMENTATION
#endif

// Says what a crowd costs, in figures that no other program on the machine disturbs.
//   crowd memory          what a person consists of
//   crowd frame PEOPLE    plays a frame that valgrind counts: see scripts/count_crowd

namespace
{

void ShowMemory()
{
    constexpr int People = 40;
    Square::Gather(People);  // brings what all of them share
    Square::Step(60);
    OwnedMemory::Mark();
    Square::Gather(People);  // as many beside them
    Square::Step(60);
    OwnedMemory::Print(People);
}

void CountFrame(int people)
{
    Square::Gather(people);
    const NoDevice device;
    Square::Step(10);
    CALLGRIND_START_INSTRUMENTATION;
    Square::Step(1);
    CALLGRIND_STOP_INSTRUMENTATION;
}

}

int main(int argc, char** argv)
{
    const std::string wanted = argc > 1 ? argv[1] : "";
    if (wanted != "memory" && (wanted != "frame" || argc < 3)) {
        std::fprintf(stderr, "usage: crowd memory | crowd frame PEOPLE\n");
        return 2;
    }
    host::Log::SetOutput([](const host::Log::Line&) {});
    Square::Enter();
    if (wanted == "memory")
        ShowMemory();
    else
        CountFrame(std::atoi(argv[2]));
    std::fflush(stdout);
    std::_Exit(0);  // the game needn't end for this
}
