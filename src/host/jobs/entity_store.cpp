#include "host/jobs/entity_store.h"

#include "host/object/object.h"

#include <cstring>

namespace host
{

struct Block::Table {
    uint64_t mask = 0;
    int offsets[64] = {};  // of the columns in a block
    size_t blockSize = 0;
    int value = 0;
    std::vector<std::unique_ptr<Block>> blocks;  // all full but the last
};

struct EntityStore::Data {
    struct Place {
        Block::Table* table = nullptr;
        Block* block = nullptr;
        int row = 0;
        int version = 0;
    };
    std::vector<std::unique_ptr<Block::Table>> tables;
    std::vector<Place> places;
    std::vector<int> free;
};

// ---- records

static std::vector<size_t>& Sizes()
{
    static std::vector<size_t>& sizes = *new std::vector<size_t>;
    return sizes;
}

int Components::Register(size_t size)
{
    if (Sizes().size() == 64) throw std::length_error("too many kinds of components");
    Sizes().push_back(size);
    return static_cast<int>(Sizes().size()) - 1;
}

size_t Components::SizeOf(int number)
{
    return Sizes()[static_cast<size_t>(number)];
}

Block::Block(const Table& table) : table(&table), value_(&table.value), memory(new std::byte[table.blockSize]()) {}

void* Block::At(int component, int row) const
{
    if (!(table->mask >> component & 1)) throw std::invalid_argument("these entities have no such component");
    return memory.get() + table->offsets[component] + Components::SizeOf(component) * static_cast<size_t>(row);
}

// ---- the store

EntityStore::Data& EntityStore::All()
{
    static Data& data = *new Data;
    return data;
}

int EntityStore::CreateArchetype(uint64_t components)
{
    auto& tables = All().tables;
    for (size_t i = 0; i < tables.size(); ++i) {
        if (tables[i]->mask == components) return static_cast<int>(i);
    }
    auto table = std::make_unique<Block::Table>();
    table->mask = components;
    for (int i = 0; i < 64; ++i) {
        if (!(components >> i & 1)) continue;
        table->offsets[i] = static_cast<int>(table->blockSize);
        table->blockSize += (Components::SizeOf(i) * Block::Rows + 15) / 16 * 16;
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
    Block::Table& table = *data.tables.at(static_cast<size_t>(archetype));
    if (table.blocks.empty() || table.blocks.back()->count == Block::Rows) table.blocks.emplace_back(new Block(table));
    if (data.free.empty()) {
        data.free.push_back(static_cast<int>(data.places.size()));
        data.places.emplace_back();
    }
    const int index = data.free.back();
    data.free.pop_back();

    Data::Place& place = data.places[static_cast<size_t>(index)];
    Block& block = *table.blocks.back();
    place = {&table, &block, block.count++, place.version + 1};
    for (int i = 0; i < 64; ++i) {
        if (table.mask >> i & 1) std::memset(block.At(i, place.row), 0, Components::SizeOf(i));
    }
    return block.ids[place.row] = {index, place.version};
}

void EntityStore::Destroy(EntityId id)
{
    RefuseDuringWalks();
    if (!Exists(id)) return;
    Data& data = All();
    Data::Place& place = data.places[static_cast<size_t>(id.index)];
    Block::Table& table = *place.table;
    Block& last = *table.blocks.back();
    const int lastRow = --last.count;
    if (place.block != &last || place.row != lastRow) {  // the last one fills the gap
        for (int i = 0; i < 64; ++i) {
            if (table.mask >> i & 1) std::memcpy(place.block->At(i, place.row), last.At(i, lastRow), Components::SizeOf(i));
        }
        const EntityId moved = last.ids[lastRow];
        place.block->ids[place.row] = moved;
        Data::Place& other = data.places[static_cast<size_t>(moved.index)];
        other.block = place.block;
        other.row = place.row;
    }
    if (!last.count) table.blocks.pop_back();
    place.table = nullptr;
    data.free.push_back(id.index);
}

bool EntityStore::Exists(EntityId id)
{
    const Data& data = All();
    if (id.version == 0 || static_cast<size_t>(id.index) >= data.places.size()) return false;
    const Data::Place& place = data.places[static_cast<size_t>(id.index)];
    return place.table && place.version == id.version;
}

void EntityStore::Clear()
{
    RefuseDuringWalks();
    Data& data = All();
    data.free.clear();
    for (size_t i = data.places.size(); i-- > 0;) {
        data.places[i].table = nullptr;
        data.free.push_back(static_cast<int>(i));
    }
    for (const auto& table : data.tables) table->blocks.clear();
}

void* EntityStore::Find(EntityId id, int component)
{
    if (!Exists(id)) throw MissingObject("the entity " + std::to_string(id.index) + " is gone");
    const Data::Place& place = All().places[static_cast<size_t>(id.index)];
    return place.block->At(component, place.row);
}

void EntityStore::SetBlockValue(EntityId id, int value)
{
    if (!Exists(id)) throw MissingObject("the entity " + std::to_string(id.index) + " is gone");
    All().places[static_cast<size_t>(id.index)].table->value = value;
}

// ---- queries

const std::vector<std::unique_ptr<Block>>* Query::BlocksOfNext(int& table) const
{
    const auto& tables = EntityStore::All().tables;
    for (; static_cast<size_t>(table) < tables.size(); ++table) {
        const Block::Table& next = *tables[static_cast<size_t>(table)];
        if ((next.mask & wanted) == wanted && !(next.mask & unwanted)) return &next.blocks;
    }
    return nullptr;
}

std::vector<Block*> Query::Blocks() const
{
    std::vector<Block*> blocks;
    EachBlock([&](Block& block) { blocks.push_back(&block); });
    return blocks;
}

int Query::count() const
{
    int count = 0;
    EachBlock([&](const Block& block) { count += block.count; });
    return count;
}

}
