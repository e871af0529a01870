#pragma once

#include <atomic>
#include <cstddef>
#include <cstdint>
#include <memory>
#include <span>
#include <type_traits>
#include <vector>

namespace host
{

/// Refers to a row of an `EntityStore`. Rows are used again, with another version.
struct EntityId {
    int index = 0;
    int version = 0;  // 0: none

    friend bool operator==(const EntityId&, const EntityId&) = default;
};

/// The kinds of records that rows are made of, as one bit each. An empty record is a tag.
class EntityRecords
{
public:
    template <class T>
    static int NumberOf()
    {
        static_assert(std::is_trivially_copyable_v<T>);
        static const int number = Register(std::is_empty_v<T> ? 0 : sizeof(T));
        return number;
    }
    template <class... T>
    static uint64_t Mask()
    {
        return (0 | ... | (uint64_t(1) << NumberOf<T>()));
    }
    static size_t SizeOf(int number);

private:
    static int Register(size_t size);
};

/// Up to 128 rows of one archetype, each kind of record in an array of its own.
class EntityBlock
{
public:
    static constexpr int Rows = 128;

    int count = 0;
    EntityId ids[Rows];

    template <class T>
    std::span<T> Column() const
    {
        return {static_cast<T*>(At(EntityRecords::NumberOf<T>(), 0)), static_cast<size_t>(count)};
    }
    int value() const;  // that of `EntityStore::SetBlockValue`

private:
    friend class EntityStore;
    friend class EntityQuery;
    struct Table;

    explicit EntityBlock(const Table& table);
    void* At(int record, int row) const;

    const Table* table;
    std::unique_ptr<std::byte[]> memory;
};

/// While one lives, rows can neither be made nor destroyed. Jobs keep one until they are done.
class EntityWalk
{
public:
    EntityWalk() { ++living; }
    EntityWalk(const EntityWalk&) { ++living; }
    EntityWalk& operator=(const EntityWalk&) = default;
    ~EntityWalk() { --living; }

private:
    friend class EntityStore;
    inline static std::atomic<int> living = 0;
};

/// The archetypes that have all of some records.
class EntityQuery
{
public:
    template <class... T>
    static EntityQuery Of()
    {
        return EntityQuery(EntityRecords::Mask<T...>(), 0);
    }
    /// Leaves out those that have one of these.
    template <class... T>
    EntityQuery Without() const
    {
        return EntityQuery(wanted, unwanted | EntityRecords::Mask<T...>());
    }

    template <class F>
    void EachBlock(F&& visit) const
    {
        const EntityWalk walk;
        for (int table = 0; const auto* blocks = BlocksOfNext(table); ++table) {
            for (const std::unique_ptr<EntityBlock>& block : *blocks) visit(*block);
        }
    }
    std::vector<EntityBlock*> Blocks() const;
    int count() const;  // of rows

private:
    EntityQuery(uint64_t wanted, uint64_t unwanted) : wanted(wanted), unwanted(unwanted) {}
    const std::vector<std::unique_ptr<EntityBlock>>* BlocksOfNext(int& table) const;  // that matches; none at the end

    uint64_t wanted, unwanted;
};

/// Rows of plain records for frame systems and their jobs.
class EntityStore
{
public:
    template <class... T>
    static int CreateArchetype()
    {
        return CreateArchetype(EntityRecords::Mask<T...>());
    }
    static int CreateArchetype(uint64_t records);  // the same one for the same records
    static EntityId Create(int archetype);         // all zero
    static void Destroy(EntityId id);
    static bool Exists(EntityId id);
    static void Clear();  // the rows; archetypes stay

    /// Throws where the row is gone or has no such record.
    template <class T>
    static T& Get(EntityId id)
    {
        return *static_cast<T*>(Find(id, EntityRecords::NumberOf<T>()));
    }
    template <class T>
    static void Set(EntityId id, const T& value)
    {
        Get<T>(id) = value;
    }
    /// A number that all rows of the archetype share.
    static void SetBlockValue(EntityId id, int value);

private:
    friend class EntityBlock;
    friend class EntityQuery;
    struct Data;

    static Data& All();
    static void RefuseDuringWalks();
    static void* Find(EntityId id, int record);
};

}
