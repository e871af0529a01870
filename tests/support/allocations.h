#pragma once

#include <sanitizer/allocator_interface.h>

/// Counts how often memory has been taken since its own beginning.
class Allocations
{
public:
    Allocations()
    {
        [[maybe_unused]] static const int hooks =
            __sanitizer_install_malloc_and_free_hooks([](const volatile void*, size_t) { ++all; }, [](const volatile void*) {});
        before = all;
    }
    size_t count() const { return all - before; }

private:
    inline static size_t all = 0;
    size_t before;
};
