/*
 * Describes the hash tables and their records to the object system under fixed names, and gives
 * the records an order by path. The records share a path and a hash through one template and add
 * their own fields after it. The static object at the end registers the types.
 */
#include "world/lod_hash_tables.h"

#include "host/object/describe.h"

#include <algorithm>
#include <cctype>

namespace Draxen
{

// Letter case counts only between paths that are otherwise equal; the hash doesn't count at all.
// So "a" comes before "B", and "rock" before "Rock". Without the second step two such paths would
// rank as equal, and their order in a sorted list would be left open.
bool AssetHash::operator<(const AssetHash& other) const
{
    const auto isBefore = [](const std::string& a, const std::string& b) {
        // `std::tolower` is undefined for negative values other than EOF, which a plain `char`
        // above 127 can be.
        const auto lower = [](unsigned char letter) { return std::tolower(letter); };
        return std::ranges::lexicographical_compare(a, b, {}, lower, lower);
    };
    if (isBefore(path, other.path)) return true;
    // Small letters have the higher codes, 'r' 114 against 'R' 82, hence the `>`. Equal paths give
    // false both ways, as sorting requires.
    return !isBefore(other.path, path) && path > other.path;  // small letters come before their capitals
}

// Keeps the names of the two shared fields the same in the three kinds of record.
template <class Record>
static void DescribeHash(TypeBuilder<Record>& t, const char* name)
{
    t.Name(name);
    t.Saved("path", &AssetHash::path);
    t.Saved("hash", &AssetHash::hash);
}

void AssetHash::Describe(TypeBuilder<AssetHash>& t)
{
    DescribeHash(t, "SimplygonAssetHashTable.AssetHash");
}

void SceneObjectHash::Describe(TypeBuilder<SceneObjectHash>& t)
{
    DescribeHash(t, "SimplygonHashTable.SceneObjectHash");
    t.Saved("autoGenerate", &SceneObjectHash::autoGenerate);
}

void HomeObjectHash::Describe(TypeBuilder<HomeObjectHash>& t)
{
    DescribeHash(t, "HomeHashTable.HomeObjectHash");
    t.Saved("lod1", &HomeObjectHash::lod1);
    t.Saved("lod2", &HomeObjectHash::lod2);
}

void SimplygonHashTable::Describe(TypeBuilder<SimplygonHashTable>& t)
{
    t.Name("SimplygonHashTable").Base<DataAsset>();
    t.Saved("hashList", &SimplygonHashTable::hashList);
}

void SimplygonAssetHashTable::Describe(TypeBuilder<SimplygonAssetHashTable>& t)
{
    t.Name("SimplygonAssetHashTable").Base<DataAsset>();
    t.Saved("hashList", &SimplygonAssetHashTable::hashList);
}

void HomeHashTable::Describe(TypeBuilder<HomeHashTable>& t)
{
    t.Name("HomeHashTable").Base<DataAsset>();
    t.Saved("hashList", &HomeHashTable::hashList);
}

void SimplygonAsset::Describe(TypeBuilder<SimplygonAsset>& t)
{
    t.Name("SimplygonAsset").Base<DataAsset>();
}

void SimplygonPrefab::Describe(TypeBuilder<SimplygonPrefab>& t)
{
    t.Name("SimplygonPrefab").Base<Component>();
}

// A new type with a `Describe` has to be added to this list as well, since nothing else here
// registers it.
static const Registered<AssetHash, SceneObjectHash, HomeObjectHash, SimplygonHashTable, SimplygonAssetHashTable, HomeHashTable,
                        SimplygonAsset, SimplygonPrefab>
    registered;

}
