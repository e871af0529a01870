#if !__has_feature(address_sanitizer) && !__has_feature(thread_sanitizer)

#include <cstddef>
#include <cstdlib>
#include <new>

#include <malloc.h>

// Without a sanitizer these stand in for its hooks, so that tests which watch memory can be tried in an optimised build.
// They see only what C++ takes.

using Taken = void (*)(const volatile void*, size_t);
using Freed = void (*)(const volatile void*);
static Taken taken;

extern "C" int __sanitizer_install_malloc_and_free_hooks(Taken onTaken, Freed)
{
    taken = onTaken;
    return 1;
}
extern "C" void __sanitizer_print_stack_trace() {}
extern "C" size_t __sanitizer_get_current_allocated_bytes()
{
    return mallinfo2().uordblks;
}

void* operator new(size_t size)
{
    void* const memory = std::malloc(size ? size : 1);
    if (!memory) throw std::bad_alloc();
    if (taken) taken(memory, size);
    return memory;
}
void operator delete(void* memory) noexcept
{
    std::free(memory);
}
void operator delete(void* memory, size_t) noexcept
{
    std::free(memory);
}

#endif
