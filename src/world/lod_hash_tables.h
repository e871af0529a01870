/*
 * Keeps asset paths with a hash for each, and finds a record by its path through an index from
 * path to list position. The public list holds the data; the index is only a cache beside it,
 * built at the first lookup or insert, checked against the list on every hit and dropped when
 * positions have shifted. The three concrete tables differ in their record type and in which of
 * the protected changes they make public.
 */
#pragma once

#include "core/names.h"
#include "host/object/data_asset.h"
#include "host/scene/component.h"

#include <unordered_map>

// What the tool that produces reduced meshes remembers of its sources. The running client doesn't read it.

namespace Draxen
{

struct AssetHash {
    std::string path, hash;

    bool operator<(const AssetHash& other) const;  // by path, alphabetically

    static void Describe(TypeBuilder<AssetHash>& t);
};

struct SceneObjectHash : AssetHash {
    bool autoGenerate = true;

    static void Describe(TypeBuilder<SceneObjectHash>& t);
};

struct HomeObjectHash : AssetHash {
    bool lod1 = true, lod2 = true;

    static void Describe(TypeBuilder<HomeObjectHash>& t);
};

/// Records by path, stored in the order of adding. A path that occurs twice throws `std::invalid_argument`.
template <class Record>
class AssetHashTable : public DataAsset
{
public:
    std::vector<Record> hashList;

    // The index grows in a local and moves into the member at the end, so a duplicate path that
    // throws half-way leaves hashCache empty. The flag is ignored: passing true doesn't rebuild an
    // index that exists.
    void BuildCache(bool /*force*/ = false)  // only once
    {
        if (hashCache) return;
        Index index;
        for (size_t i = 0; i < hashList.size(); ++i) AddTo(index, hashList[i].path, i);
        hashCache = std::move(index);
    }

    Record* GetData(const std::string& path)  // valid until the table changes
    {
        BuildCache();
        const auto found = hashCache->find(path);
        if (found == hashCache->end()) return nullptr;
        // A hit is compared with the list because the list may have been reordered. If [b, a] was
        // indexed and then sorted to [a, b], the lookup of a lands on place 1, finds b and has the
        // index built again. A path that the index lacks is reported as missing without a look at
        // the list, so new records have to come through InsertData.
        if (Record& record = hashList.at(found->second); record.path == path) return &record;
        hashCache.reset();  // the list has been sorted
        // This repeats at most once, since a fresh index agrees with the list.
        return GetData(path);
    }

protected:
    bool TryUpdate(const std::string& path, const std::string& hash)
    {
        Record* record = GetData(path);
        if (record) record->hash = hash;
        return record;
    }

    void InsertData(const std::string& path, const std::string& hash)
    {
        BuildCache();
        // The index comes first: a duplicate throws here, before the list has grown. The size
        // before the append is the place of the new record.
        AddTo(*hashCache, path, hashList.size());
        // Only the base part is assigned, so the flags of a derived record keep their defaults.
        static_cast<AssetHash&>(hashList.emplace_back()) = {path, hash};
    }

    void UpdateData(const std::string& path, const std::string& hash)
    {
        if (!TryUpdate(path, hash)) InsertData(path, hash);
    }

    void RemoveData(const std::string& path)
    {
        const Record* record = GetData(path);
        if (!record) return;
        hashList.erase(hashList.begin() + (record - hashList.data()));
        // Every record behind the erased one has moved down by one place, so the remembered places
        // are wrong. The next lookup builds them anew.
        hashCache.reset();
    }

private:
    using Index = std::unordered_map<std::string, size_t>;

    static void AddTo(Index& index, const std::string& path, size_t place)
    {
        if (!index.emplace(path, place).second) throw std::invalid_argument("the path " + path + " is in the table already");
    }

    // Empty means not built yet, which differs from a built index of an empty list.
    std::optional<Index> hashCache;
};

class SimplygonHashTable : public AssetHashTable<SceneObjectHash>
{
public:
    using AssetHashTable::RemoveData, AssetHashTable::UpdateData;

    static void Describe(TypeBuilder<SimplygonHashTable>& t);
};

class SimplygonAssetHashTable : public AssetHashTable<AssetHash>
{
public:
    using AssetHashTable::RemoveData, AssetHashTable::UpdateData;

    static void Describe(TypeBuilder<SimplygonAssetHashTable>& t);
};

class HomeHashTable : public AssetHashTable<HomeObjectHash>
{
public:
    using AssetHashTable::InsertData;
    void UpdateData(const std::string& path, const std::string& hash) { TryUpdate(path, hash); }  // adds nothing

    static void Describe(TypeBuilder<HomeHashTable>& t);
};

// They mark what the tool has produced.
class SimplygonAsset : public DataAsset
{
public:
    static void Describe(TypeBuilder<SimplygonAsset>& t);
};

class SimplygonPrefab : public Component
{
public:
    static void Describe(TypeBuilder<SimplygonPrefab>& t);
};

}
