#include "host/object/object.h"

#include "host/device/log.h"
#include "host/object/describe.h"
#include "host/object/living_objects.h"

#include <algorithm>
#include <bitset>
#include <limits>
#include <mutex>
#include <vector>

#include <sys/mman.h>

namespace host
{

namespace
{

constexpr int32_t FirstId = -1001;  // ids above are entity ids, panel ids and reserved keys of the client

/// Never destroyed: static fields of the client may refer to it until the very end of the process.
struct Table {
    static constexpr size_t Block = 1024;

    std::vector<std::span<Slot>> blocks;
    std::vector<Slot*> freeSlots;
    int32_t nextId = FirstId;
    std::vector<int32_t> idsInUse;         // the greatest last: what the next ids must pass over
    std::vector<Referable*> ended, batch;  // the latter is being freed
    std::vector<Ref<Object>> pending;
    std::bitset<1 << 16> mayBePending;  // by the id's last bits, as pools ask for each of their parts
    std::vector<Object*> ending;        // inside `DestroyNow`
    size_t living = 0;
    std::vector<int> livingByType;  // by the type's number
    bool freeing = false;

    static Table& Get()
    {
        static Table& table = *new Table;
        return table;
    }
    int32_t TakeId()
    {
        if (nextId == std::numeric_limits<int32_t>::min()) {  // after weeks of play they begin anew
            nextId = FirstId;
            idsInUse.clear();
            for (const std::span<Slot> block : blocks) {
                for (const Slot& slot : block) {
                    if (slot.object) idsInUse.push_back(slot.id);
                }
            }
            std::ranges::sort(idsInUse);
        }
        for (; !idsInUse.empty() && idsInUse.back() == nextId; --nextId) idsInUse.pop_back();
        return nextId--;
    }
    Slot* TakeSlot()
    {
        if (freeSlots.empty()) {
            Slot* block = new Slot[Block];
            blocks.emplace_back(block, Block);
            for (size_t i = Block; i-- > 0;) freeSlots.push_back(block + i);
        }
        Slot* slot = freeSlots.back();
        freeSlots.pop_back();
        return slot;
    }
    void Count(uint32_t typeNumber, int change)
    {
        living += change;
        if (typeNumber >= livingByType.size()) livingByType.resize(typeNumber + 1);
        livingByType[typeNumber] += change;
    }
    void Release(Slot* slot)
    {
        *slot = {};
        freeSlots.push_back(slot);
    }
};

}

void ThrowMissing(int32_t id, uint32_t typeNumber)
{
    const Type* type = TypeNumbered(typeNumber);
    std::string what = "missing object";
    if (type && !type->name.empty()) what += " of " + std::string(type->name);
    if (id) what += " (id " + std::to_string(id) + ")";
    throw MissingObject(what);
}

#ifdef WITH_SANITIZERS
void* Referable::operator new(size_t size)
{
    return ::operator new(size);  // so that every use after the end is noticed
}
void Referable::operator delete(void* memory, size_t)
{
    ::operator delete(memory);
}
static void SortFreeBlocks() {}
#else
namespace
{

constexpr size_t Step = 16, Largest = 1024, BlocksAtOnce = 32;
constexpr size_t CacheLine = 64, Small = 256;

struct FreeBlock {
    FreeBlock* next;
};
thread_local FreeBlock* freeBlocks[Largest / Step + 1];

/// Uses large pages. With small ones, a walk over thousands of objects waits as long for page tables as for the objects.
char* TakeMemory(size_t size)
{
    constexpr size_t Page = 2 << 20;
    static std::mutex mutex;
    static char *next, *end;
    const std::lock_guard lock(mutex);
    if (static_cast<size_t>(end - next) < size) {
        next = static_cast<char*>(::operator new(Page, std::align_val_t(Page)));
        end = next + Page;
        madvise(next, Page, MADV_HUGEPAGE);
    }
    return std::exchange(next, next + size);
}

/// The size of a block in steps. Large blocks fill whole cache lines, so that all objects begin at the same place in a line.
constexpr size_t StepsOf(size_t size)
{
    const size_t unit = size > Small ? CacheLine : Step;
    return (size + unit - 1) / unit * (unit / Step);
}

/// By address, so that objects which are made together lie together.
void SortFreeBlocks()
{
    std::vector<FreeBlock*> blocks;
    for (FreeBlock*& first : freeBlocks) {
        blocks.clear();
        for (FreeBlock* block = first; block; block = block->next) blocks.push_back(block);
        std::sort(blocks.begin(), blocks.end(), std::greater());
        first = nullptr;
        for (FreeBlock* const block : blocks) first = new (block) FreeBlock{first};
    }
}

}

void* Referable::operator new(size_t size)
{
    if (size > Largest) return ::operator new(size);
    const size_t steps = StepsOf(size);
    FreeBlock*& first = freeBlocks[steps];
    if (!first) {
        // Blocks begin one step into a cache line: so the part of a transform that each frame reads lies in two lines, not three.
        char* const memory = TakeMemory(BlocksAtOnce * steps * Step + CacheLine) + Step;
        for (size_t i = BlocksAtOnce; i-- > 0;) first = new (memory + i * steps * Step) FreeBlock{first};
    }
    return std::exchange(first, first->next);
}

void Referable::operator delete(void* memory, size_t size)
{
    if (size > Largest) return ::operator delete(memory);
    FreeBlock*& first = freeBlocks[StepsOf(size)];
    first = new (memory) FreeBlock{first};
}
#endif

Referable::~Referable()
{
    if (slot) Table::Get().Release(slot);
}

int32_t Referable::TakeId() const
{
    Table& table = Table::Get();
    id = table.TakeId();
    if (state == State::Ended) return id;
    slot = table.TakeSlot();
    *slot = {const_cast<Referable*>(this), id};
    return id;
}

void Referable::Hold()
{
    if (state != State::Alive)
        throw std::logic_error(state == State::Ended ? "it has ended and can't be held again" : "a plain value can't be held");
    ++holders;
}

void Referable::LetGo()
{
    if (--holders == 0 && state == State::Alive) ObjectTable::End(*this);
}

void ObjectTable::Begin(Referable& object, uint32_t typeNumber)
{
    object.state = Referable::State::Alive;
    object.typeNumber = typeNumber;
    Table::Get().Count(typeNumber, 1);
}

void ObjectTable::End(Referable& object)
{
    if (object.state != Referable::State::Alive) return;
    EndPart(object);
    Table::Get().ended.push_back(&object);
}

void ObjectTable::EndPart(Referable& object)
{
    if (object.state != Referable::State::Alive) return;
    Table& table = Table::Get();
    object.state = Referable::State::Ended;
    if (object.slot) table.Release(std::exchange(object.slot, nullptr));
    table.Count(object.typeNumber, -1);
}

size_t ObjectTable::living()
{
    return Table::Get().living;
}

std::vector<Ref<Object>> LivingObjects()
{
    std::vector<Ref<Object>> objects;
    for (const std::span<Slot> block : Table::Get().blocks) {
        for (const Slot& slot : block) {
            if (auto* object = dynamic_cast<Object*>(slot.object); object && object->Class()) objects.push_back(object);
        }
    }
    return objects;
}

std::vector<LivingCount> LivingShared()
{
    const std::vector<int>& counts = Table::Get().livingByType;
    std::vector<LivingCount> living;
    for (uint32_t number = 0; number < counts.size(); ++number) {
        const Type* type = counts[number] != 0 ? TypeNumbered(number) : nullptr;
        if (type && type->Built().Is(TypeOf<Shared>())) living.push_back({type, counts[number]});
    }
    return living;
}

void DestroyLater(Object* object)
{
    if (!object || object->ended()) return;
    Table::Get().pending.push_back(object);
    Table::Get().mayBePending.set(static_cast<uint16_t>(object->Id()));
}

bool IsDestroyedLater(const Object& object)
{
    const Table& table = Table::Get();
    return table.mayBePending[static_cast<uint16_t>(object.Id())] &&
           std::ranges::count(table.pending, object.Id(), &Ref<Object>::Id) > 0;
}

void DestroyNow(Object* object, bool allowAssets)
{
    auto& ending = Table::Get().ending;
    if (!object || object->ended() || std::ranges::count(ending, object)) return;
    if (object->isAsset && !allowAssets) {
        Log::Write(LogType::Error, "Destroying assets is not permitted to avoid data loss: " + object->GetName());
        return;
    }
    if (object->isPart) {
        Log::Write(LogType::Error, "A " + std::string(object->Class()->ShortName()) + " can't be destroyed without its object");
        return;
    }
    ending.push_back(object);
    ObjectTable::Ending(*object);
    ending.erase(std::find(ending.begin(), ending.end(), object));
    ObjectTable::End(*object);
}

void DestroyPending()
{
    auto& pending = Table::Get().pending;
    for (size_t i = 0; i < pending.size(); ++i) DestroyNow(Ref<Object>(pending[i]).Get(), true);  // hooks may add more
    pending.clear();
    Table::Get().mayBePending.reset();
}

void FreeEnded()
{
    constexpr size_t Many = 1000;  // as when a scene or a crowd goes
    Table& table = Table::Get();
    if (table.freeing) return;
    table.freeing = true;
    DestroyPending();
    if (ObjectTable::beforeFree) ObjectTable::beforeFree();
    size_t count = 0;
    while (!table.ended.empty()) {  // what they held may end in turn
        table.batch.clear();
        table.batch.swap(table.ended);
        for (const Referable* object : table.batch) delete object;
        count += table.batch.size();
    }
    table.freeing = false;
    if (count < Many) return;
    SortFreeBlocks();
    std::sort(table.freeSlots.begin(), table.freeSlots.end(), std::greater());
}

void Object::Describe(TypeBuilder<Object>& t)
{
    t.Name("Host.Object");
    t.Method("GetInstanceID", &Object::Id);
    t.Method("Destroy", [](Object& object) { DestroyLater(&object); });
}

void Named::Describe(TypeBuilder<Named>& t)
{
    t.Name("Host.Named").Base<Object>();
    t.Field("name", &Named::name);
}

void Shared::Describe(TypeBuilder<Shared>& t)
{
    t.Name("Host.Shared");
}

static const Registered<Object, Named, Shared> registered;

}
