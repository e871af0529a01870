#include "host/jobs/native_array.h"

#include <atomic>
#include <new>

namespace host
{

namespace
{

constexpr std::align_val_t Alignment{16};
std::atomic<int> blocks[3];

}

void* NativeMemory::Take(size_t bytes, Lifetime lifetime)
{
    void* memory = ::operator new(bytes, Alignment);
    ++blocks[static_cast<size_t>(lifetime)];
    return memory;
}

void NativeMemory::Return(void* memory, Lifetime lifetime)
{
    ::operator delete(memory, Alignment);
    --blocks[static_cast<size_t>(lifetime)];
}

int NativeMemory::living(Lifetime lifetime)
{
    return blocks[static_cast<size_t>(lifetime)];
}

}
