/*
 * Hands out memory aligned to 16 bytes and keeps returned blocks, except persistent ones, in lists
 * by size. Each thread has its own lists, so they need no lock.
 */
#include "host/jobs/native_array.h"

#include <atomic>
#include <bit>
#include <new>
#include <utility>

namespace host
{

namespace
{

constexpr std::align_val_t Alignment{16};
std::atomic<int> blocks[3];

#ifdef WITH_SANITIZERS
constexpr int Largest = -1;  // so that every use after the end is noticed
#else
constexpr int Largest = 20;  // as a power of two
#endif

struct FreeBlock {
    FreeBlock* next;
};
thread_local FreeBlock* freeBlocks[21];

int PowerOf(size_t bytes)
{
    // The least is 64 bytes, power 6. 100 bytes give 7, a block of 128, and so do exactly 128.
    return std::bit_width((bytes < 64 ? 64 : bytes) - 1);
}

}

void* NativeMemory::Take(size_t bytes, Lifetime lifetime)
{
    ++blocks[static_cast<size_t>(lifetime)];
    const int power = PowerOf(bytes);
    if (lifetime == Lifetime::Persistent || power > Largest) return ::operator new(bytes, Alignment);
    FreeBlock*& first = freeBlocks[power];
    // Takes the whole power, because the block may later serve any size up to it.
    if (!first) return ::operator new(size_t(1) << power, Alignment);
    return std::exchange(first, first->next);
}

void NativeMemory::Return(void* memory, size_t bytes, Lifetime lifetime)
{
    --blocks[static_cast<size_t>(lifetime)];
    const int power = PowerOf(bytes);
    // Has to decide as `Take` did, so size and lifetime must be the same as there.
    if (lifetime == Lifetime::Persistent || power > Largest) return ::operator delete(memory, Alignment);
    freeBlocks[power] = new (memory) FreeBlock{freeBlocks[power]};
}

int NativeMemory::living(Lifetime lifetime)
{
    return blocks[static_cast<size_t>(lifetime)];
}

}
