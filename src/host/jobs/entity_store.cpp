/*
 * Keeps rows of plain records in blocks of 128, with one table of blocks for each distinct mask of
 * records. An id leads to a place, and the place to the block and row where the records now are.
 * `Create` appends to the table's last block, and `Destroy` moves the table's last row into the
 * gap, so rows may change their address while their ids stay good. A place's version rises with
 * each use, which makes old ids fail. Queries compare masks table by table, and a living
 * `EntityWalk` keeps rows from coming, going or moving meanwhile.
 */
#include "host/jobs/entity_store.h"

#include "host/object/object.h"

#include <cstring>

namespace host
{

struct EntityBlock::Table {
    // Bit n is the record that `Register` numbered n. No two tables have the same mask.
    uint64_t mask = 0;
    int offsets[64] = {};  // of the columns in a block
    size_t blockSize = 0;
    int value = 0;
    std::vector<std::unique_ptr<EntityBlock>> blocks;  // all full but the last
};

struct EntityStore::Data {
    struct Place {
        EntityBlock::Table* table = nullptr;
        EntityBlock* block = nullptr;
        int row = 0;
        // Outlives the row, so that the next one in this place gets a higher number.
        int version = 0;
    };
    std::vector<std::unique_ptr<EntityBlock::Table>> tables;
    std::vector<Place> places;
    std::vector<int> free;

    /// None where the row is gone.
    Place* Find(EntityId id)
    {
        // A default id has version 0 and fails here, as `Create` gives out versions from 1. A
        // negative index becomes a huge `size_t` and fails the second test.
        if (id.version == 0 || static_cast<size_t>(id.index) >= places.size()) return nullptr;
        Place& place = places[static_cast<size_t>(id.index)];
        return place.table && place.version == id.version ? &place : nullptr;
    }
    Place& At(EntityId id)
    {
        if (Place* const place = Find(id)) return *place;
        throw MissingObject("the entity " + std::to_string(id.index) + " is gone");
    }
};

// ---- records

static std::vector<size_t>& Sizes()
{
    // Made at the first call and not deleted, so static objects of other files can use it at the
    // start and at the end of the process.
    static std::vector<size_t>& sizes = *new std::vector<size_t>;
    return sizes;
}

int EntityRecords::Register(size_t size)
{
    // A mask has 64 bits, so 63 is the last number.
    if (Sizes().size() == 64) throw std::length_error("too many kinds of records");
    Sizes().push_back(size);
    return static_cast<int>(Sizes().size()) - 1;
}

size_t EntityRecords::SizeOf(int number)
{
    return Sizes()[static_cast<size_t>(number)];
}

EntityBlock::EntityBlock(const Table& table) : table(&table), memory(new std::byte[table.blockSize]()) {}

int EntityBlock::value() const
{
    return table->value;
}

void* EntityBlock::At(int record, int row) const
{
    // The offset of a record that is missing is 0, which would lead into another record's column.
    if (!(table->mask >> record & 1)) throw std::invalid_argument("these entities have no such record");
    return memory.get() + table->offsets[record] + EntityRecords::SizeOf(record) * static_cast<size_t>(row);
}

// ---- the store

EntityStore::Data& EntityStore::All()
{
    static Data& data = *new Data;
    return data;
}

int EntityStore::CreateArchetype(uint64_t records)
{
    auto& tables = All().tables;
    for (size_t i = 0; i < tables.size(); ++i) {
        if (tables[i]->mask == records) return static_cast<int>(i);
    }
    auto table = std::make_unique<EntityBlock::Table>();
    table->mask = records;
    for (int i = 0; i < 64; ++i) {
        if (!(records >> i & 1)) continue;
        table->offsets[i] = static_cast<int>(table->blockSize);
        // Each column begins at a multiple of 16. A record of 12 bytes takes 1536 for its 128
        // rows, so the next column begins 1536 later. A tag takes nothing and shares its offset
        // with the column that follows.
        table->blockSize += (EntityRecords::SizeOf(i) * EntityBlock::Rows + 15) / 16 * 16;
    }
    tables.push_back(std::move(table));
    return static_cast<int>(tables.size()) - 1;
}

void EntityStore::RefuseDuringWalks()
{
    if (EntityWalk::living) throw std::logic_error("entities may not come or go while they are walked");
}

EntityId EntityStore::Create(int archetype)
{
    RefuseDuringWalks();
    Data& data = All();
    EntityBlock::Table& table = *data.tables.at(static_cast<size_t>(archetype));
    // Only the last block can have room, because `Destroy` takes rows from the end alone.
    if (table.blocks.empty() || table.blocks.back()->count == EntityBlock::Rows)
        table.blocks.emplace_back(new EntityBlock(table));
    if (data.free.empty()) {
        data.free.push_back(static_cast<int>(data.places.size()));
        data.places.emplace_back();
    }
    const int index = data.free.back();
    data.free.pop_back();

    Data::Place& place = data.places[static_cast<size_t>(index)];
    EntityBlock& block = *table.blocks.back();
    // Braces are evaluated from left to right: the row is the old count, and the version is read
    // before the place is overwritten.
    place = {&table, &block, block.count++, place.version + 1};
    // A row that was used before still holds the old records.
    for (int i = 0; i < 64; ++i) {
        if (table.mask >> i & 1) std::memset(block.At(i, place.row), 0, EntityRecords::SizeOf(i));
    }
    return block.ids[place.row] = {index, place.version};
}

void EntityStore::Destroy(EntityId id)
{
    RefuseDuringWalks();
    Data& data = All();
    Data::Place* const place = data.Find(id);
    if (!place) return;
    EntityBlock::Table& table = *place->table;
    EntityBlock& last = *table.blocks.back();
    const int lastRow = --last.count;
    // With 130 rows, the second block holds 2. Destroying row 5 of the first block lowers the
    // second's count to 1, copies its row 1 into that row 5, and points the moved row's place
    // there.
    if (place->block != &last || place->row != lastRow) {  // the last one fills the gap
        for (int i = 0; i < 64; ++i) {
            if (table.mask >> i & 1) std::memcpy(place->block->At(i, place->row), last.At(i, lastRow), EntityRecords::SizeOf(i));
        }
        const EntityId moved = last.ids[lastRow];
        place->block->ids[place->row] = moved;
        Data::Place& other = data.places[static_cast<size_t>(moved.index)];
        other.block = place->block;
        other.row = place->row;
    }
    // `Destroy` relies on the last block having at least one row.
    if (!last.count) table.blocks.pop_back();
    place->table = nullptr;
    data.free.push_back(id.index);
}

bool EntityStore::Exists(EntityId id)
{
    return All().Find(id);
}

void EntityStore::Clear()
{
    RefuseDuringWalks();
    Data& data = All();
    data.free.clear();
    // Backwards, since `Create` takes from the end of the list: index 0 is given out first again.
    // Versions stay, so ids from before do not fit the new rows.
    for (size_t i = data.places.size(); i-- > 0;) {
        data.places[i].table = nullptr;
        data.free.push_back(static_cast<int>(i));
    }
    for (const auto& table : data.tables) table->blocks.clear();
}

void* EntityStore::Find(EntityId id, int record)
{
    // The pointer holds only until rows are destroyed, as another row may then move in.
    const Data::Place& place = All().At(id);
    return place.block->At(record, place.row);
}

void EntityStore::SetBlockValue(EntityId id, int value)
{
    // The id only names the archetype; the value stays when this row is gone.
    All().At(id).table->value = value;
}

// ---- queries

const std::vector<std::unique_ptr<EntityBlock>>* EntityQuery::BlocksOfNext(int& table) const
{
    const auto& tables = EntityStore::All().tables;
    // `table` stays at the match, so the caller has to raise it before it asks again.
    for (; static_cast<size_t>(table) < tables.size(); ++table) {
        const EntityBlock::Table& next = *tables[static_cast<size_t>(table)];
        if ((next.mask & wanted) == wanted && !(next.mask & unwanted)) return &next.blocks;
    }
    return nullptr;
}

std::vector<EntityBlock*> EntityQuery::Blocks() const
{
    std::vector<EntityBlock*> blocks;
    // The walk of `EachBlock` ends here. Whoever keeps these pointers needs an `EntityWalk` of
    // their own, or the blocks may go.
    EachBlock([&](EntityBlock& block) { blocks.push_back(&block); });
    return blocks;
}

int EntityQuery::count() const
{
    int count = 0;
    EachBlock([&](const EntityBlock& block) { count += block.count; });
    return count;
}

}
