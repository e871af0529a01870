#pragma once

#include <sanitizer/allocator_interface.h>

/// Notes the largest block of memory that has been taken since its beginning. One at a time.
class LargestAllocation
{
public:
    LargestAllocation()
    {
        [[maybe_unused]] static const int hooks = __sanitizer_install_malloc_and_free_hooks(
            [](const volatile void*, size_t size) { largest = size > largest ? size : largest; }, [](const volatile void*) {});
        largest = 0;
    }
    size_t bytes() const { return largest; }

private:
    inline static size_t largest = 0;
};
