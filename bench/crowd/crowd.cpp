#include "../square.h"
#include "host/device/log.h"

#include <cstdio>

#if __has_include(<valgrind/callgrind.h>)
#include <valgrind/callgrind.h>
#else
#define CALLGRIND_START_INSTRUMENTATION
#define CALLGRIND_STOP_INSTRUMENTATION
#endif

/// Plays one frame of a square full of people for valgrind to count: see scripts/count_crowd.
int main(int argc, char** argv)
{
    const int people = argc == 2 ? std::atoi(argv[1]) : 0;
    if (people <= 0) {
        std::fprintf(stderr, "usage: crowd PEOPLE\n");
        return 2;
    }
    host::Log::SetOutput([](const host::Log::Line&) {});
    Square::Enter();
    Square::Gather(people);
    const NoDevice device;
    Square::Step(10);
    CALLGRIND_START_INSTRUMENTATION;
    Square::Step(1);
    CALLGRIND_STOP_INSTRUMENTATION;
    std::_Exit(0);  // the game needn't end for this
}
