/*
 * Records each counted block with its size and call stack in a table, and removes it when it is
 * freed. `main` first lets a crowd settle, empties the table, adds 25 people and lets them settle
 * too, so what remains belongs to the newcomers. Print then turns the stacks into function names,
 * credits each block to a class or to the first function that isn't a helper, and divides by the
 * number of people. The flag `isBusy` keeps the counting from counting itself.
 */
#include "../square.h"
#include "host/device/log.h"
#include "host/object/object.h"

#include <algorithm>
#include <array>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <map>
#include <mutex>
#include <new>
#include <set>
#include <unordered_map>
#include <vector>

#include <cxxabi.h>
#include <dlfcn.h>
#include <execinfo.h>
#include <unistd.h>

// Says what a person in a crowd consists of: the memory that he takes, by the code that took it. For this the program has its own
// `operator new`, in place of the objects' pool too. What scripts and C libraries take isn't counted.

namespace
{

constexpr int Depth = 14;
using Stack = std::array<void*, Depth>;

template <class T>
struct Plain {  // an allocator that isn't counted
    using value_type = T;
    Plain() = default;
    // The map takes memory for its own node type and converts the allocator for that.
    template <class U>
    Plain(const Plain<U>&)
    {}
    T* allocate(size_t count) { return static_cast<T*>(std::malloc(count * sizeof(T))); }
    void deallocate(T* memory, size_t) { std::free(memory); }
    // All are equal, as memory from one can be freed through another.
    friend bool operator==(Plain, Plain) { return true; }
};

struct Block {
    size_t size;
    bool isObject;
    Stack stack;
};

struct Table {
    std::mutex mutex;
    std::unordered_map<void*, Block, std::hash<void*>, std::equal_to<void*>, Plain<std::pair<void* const, Block>>> blocks;

    static Table& Get()
    {
        // Built in memory from malloc, since `operator new` would come back here, and never
        // destroyed, so that late deletes still find a table.
        static Table& table = *new (std::malloc(sizeof(Table))) Table;
        return table;
    }
};

// One for each thread: a thread that is recording doesn't hide what others take meanwhile.
thread_local bool isBusy = false;

void* Take(size_t size, bool isObject = false, size_t alignment = alignof(std::max_align_t))
{
    // aligned_alloc wants a multiple of the alignment, so the size is rounded up: 20 bytes at 16
    // become 32. The table keeps the 20 that were asked for.
    void* const memory = std::aligned_alloc(alignment, (size + alignment - 1) / alignment * alignment);
    if (!memory) throw std::bad_alloc();
    if (isBusy) return memory;
    // Whatever the lines up to the reset allocate, backtrace included, is handed out without a
    // record.
    isBusy = true;
    Block block{size, isObject, {}};
    void* frames[Depth + 2];
    const int count = backtrace(frames, Depth + 2);
    // The first two frames are normally Take and the operator that called it. The `min` covers a
    // shorter trace, and places left over stay null.
    std::copy(frames + std::min(2, count), frames + count, block.stack.begin());
    {
        Table& table = Table::Get();
        const std::lock_guard lock(table.mutex);
        table.blocks[memory] = block;
    }
    isBusy = false;
    return memory;
}

void Return(void* memory)
{
    if (!memory) return;
    if (!isBusy) {
        Table& table = Table::Get();
        const std::lock_guard lock(table.mutex);
        // Erased before the memory is freed. The other way round, another thread could get the
        // same address and record it, and this would then remove its entry. For a block that was
        // never recorded, erasing does nothing.
        table.blocks.erase(memory);
    }
    std::free(memory);
}

/// The functions at each address, inlined ones first.
std::map<void*, std::vector<std::string>> NamesOf(const std::set<void*>& addresses)
{
    // Grouped by program file or library, so that addr2line runs once for each instead of once for
    // each address.
    std::map<std::string, std::vector<void*>> byFile;
    for (void* const address : addresses) {
        Dl_info info;
        // Null and addresses outside any loaded file are dropped here; OwnerOf passes over them.
        if (dladdr(address, &info)) byFile[info.dli_fname].push_back(address);
    }
    std::map<void*, std::vector<std::string>> names;
    const std::string list = (std::filesystem::temp_directory_path() / ("crowd-" + std::to_string(getpid()))).string();
    for (const auto& [file, all] : byFile) {
        std::ofstream out(list);
        for (void* const address : all) {
            Dl_info info;
            dladdr(address, &info);
            // addr2line wants the place within the file, hence minus the base. A return address
            // lies behind its call, and one less falls into the call: base 0x1000 and address
            // 0x1235 give 0x234.
            out << std::hex << static_cast<char*>(address) - static_cast<char*>(info.dli_fbase) - 1 << '\n';
        }
        out.close();
        std::FILE* const in = popen(("addr2line -Cifae '" + file + "' <" + list).c_str(), "r");
        char line[1 << 16];
        // The output has a row with the address, then pairs of rows, function and source line,
        // with one pair for each inlined function. `place` counts the addresses from 1, and `row`
        // starts again at each.
        for (size_t place = 0, row = 0; std::fgets(line, sizeof line, in);) {
            if (std::string_view(line).starts_with("0x"))
                ++place, row = 0;
            else if (row++ % 2 == 0)  // the other rows say where it stands
                names[all.at(place - 1)].emplace_back(line, std::strcspn(line, "\n"));
        }
        pclose(in);
    }
    std::filesystem::remove(list);
    return names;
}

/// Containers, texts and factories take memory for somebody else.
bool IsHelper(std::string_view function)
{
    for (const std::string_view start : {"std::", "__gnu_cxx::", "operator new", "host::New<", "host::Make<",
                                         "void std::", "bool std::", "host::Referable::", "Take(", "??"}) {
        if (function.starts_with(start)) return true;
    }
    // Names of template functions begin with the return type, so the start alone isn't enough.
    // Only the part before the arguments counts. A failed `find` gives the largest number, so
    // without a "(" any hit counts, and without a hit the answer is no.
    return function.find(" std::") < function.find('(') || function.find("std::_") < function.find('(');
}

std::string OwnerOf(const Stack& stack, const std::map<void*, std::vector<std::string>>& names)
{
    // From the innermost call outwards, so the nearest function that isn't a helper gets the
    // block.
    for (void* const address : stack) {
        const auto known = names.find(address);
        if (known == names.end()) continue;
        for (std::string name : known->second) {
            constexpr std::string_view Unnamed = "(anonymous namespace)::";
            // Removed before the name is cut at its first "(", which would otherwise be the one of
            // "(anonymous namespace)" and leave nothing.
            for (size_t at; (at = name.find(Unnamed)) != std::string::npos;) name.erase(at, Unnamed.size());
            if (!IsHelper(name)) return name.substr(0, name.find('('));
        }
    }
    return "?";
}

/// Empty for what isn't an object: a few plain values lie in the objects' pool too.
std::string ClassOf(void* object)
{
    Dl_info info;
    // The first word of an object with virtual functions points to its class's table, which dladdr
    // finds as a symbol. Only if it does may typeid look at the object.
    if (!dladdr(*static_cast<void**>(object), &info) || !info.dli_sname) return {};
    int status;
    char* const name = abi::__cxa_demangle(typeid(*static_cast<host::Referable*>(object)).name(), nullptr, nullptr, &status);
    const std::string text = name ? name : "?";
    // __cxa_demangle returns memory from malloc, which is the caller's to free; freeing null is
    // allowed.
    std::free(name);
    return text;
}

}

// The standard array forms call these operators, so arrays are counted as well.
void* operator new(size_t size)
{
    return Take(size);
}
void* operator new(size_t size, std::align_val_t alignment)
{
    return Take(size, false, static_cast<size_t>(alignment));
}
void operator delete(void* memory) noexcept
{
    Return(memory);
}
void operator delete(void* memory, size_t) noexcept
{
    Return(memory);
}
void operator delete(void* memory, std::align_val_t) noexcept
{
    Return(memory);
}
void operator delete(void* memory, size_t, std::align_val_t) noexcept
{
    Return(memory);
}
void* host::Referable::operator new(size_t size)
{
    // Marked as an object, so that Print names it by its class instead of by who took it.
    return Take(size, true);
}
void host::Referable::operator delete(void* memory, size_t)
{
    Return(memory);
}

/// What is in use now doesn't count.
static void Forget()
{
    Table& table = Table::Get();
    const std::lock_guard lock(table.mutex);
    // Drops the records only, the memory stays in use. When such a block is freed later, there is
    // simply nothing to erase.
    table.blocks.clear();
}

static void Print(int people)
{
    // Stays set to the end. What this thread takes from here on isn't recorded, and what it frees
    // doesn't change the table while the loops go through it.
    isBusy = true;
    std::set<void*> addresses;
    Table& table = Table::Get();
    for (const auto& [memory, block] : table.blocks) addresses.insert(block.stack.begin(), block.stack.end());
    const auto names = NamesOf(addresses);

    struct Use {
        double bytes = 0, blocks = 0;
    };
    std::map<std::string, Use> uses;
    Use total, shared;
    for (const auto& [memory, block] : table.blocks) {
        const std::string type = block.isObject ? ClassOf(memory) : std::string();
        Use& use = uses[type.empty() ? OwnerOf(block.stack, names) : "object " + type];
        // Each block adds its share: with 25 people, 100 bytes count as 4 bytes and 0.04 blocks.
        for (Use* const to : {&use, &total}) to->bytes += static_cast<double>(block.size) / people, to->blocks += 1.0 / people;
    }
    // Less than one block for two people: a list of all of them that has grown.
    std::erase_if(uses, [&](const auto& entry) {
        const Use& use = entry.second;
        // With 25 people, 12 blocks make 0.48 and go to the shared part, while 13 make 0.52 and
        // stay. The shared part is still in `total`, so it is subtracted when printing.
        if (use.blocks < 0.5) shared.bytes += use.bytes, shared.blocks += use.blocks;
        return use.blocks < 0.5;
    });
    std::vector<std::pair<std::string, Use>> sorted(uses.begin(), uses.end());
    std::ranges::sort(sorted, std::greater(), [](const auto& entry) { return entry.second.bytes; });
    std::printf("%8s %8s  of each person\n", "bytes", "blocks");
    std::printf("%8.0f %8.1f  all\n", total.bytes - shared.bytes, total.blocks - shared.blocks);
    std::printf("%8.0f %8.1f  besides, in the lists of the whole crowd\n", shared.bytes, shared.blocks);
    for (const auto& [name, use] : sorted) {
        // Smaller entries are left out of the list but remain in the sums above it.
        if (use.bytes >= 100) std::printf("%8.0f %8.1f  %s\n", use.bytes, use.blocks, name.c_str());
    }
}

int main()
{
    constexpr int People = 25, Frames = 200;
    host::Log::SetOutput([](const host::Log::Line&) {});
    Square::Enter();
    Square::Gather(3 * People);  // they bring what all share, and stay: otherwise the next ones would reuse their parts
    Square::Step(Frames);
    // After the first crowd has settled and before the counted people come, so only what is taken
    // from here on is in the table.
    Forget();
    Square::Gather(People);
    Square::Step(Frames);
    Print(People);
    // `_Exit` leaves the output buffers unwritten, so they are flushed first.
    std::fflush(stdout);
    std::_Exit(0);  // the game needn't end for this
}
