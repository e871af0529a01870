#include "effects/components/effect_hash_table.h"

#include "host/object/describe.h"

namespace Draxen::EffectLevel
{

void EffectHashTable::BuildCache()
{
    if (hashCache) return;
    NameMap<size_t> places;
    for (size_t i = 0; i < hashList.size(); ++i) {
        if (!places.emplace(hashList[i].path, i).second)
            throw std::invalid_argument("EffectHashTable lists a path twice: " + hashList[i].path);
    }
    hashCache = std::move(places);
}

const EffectHashTable::HashData* EffectHashTable::GetData(std::string_view path)
{
    BuildCache();
    const auto found = hashCache->find(path);
    return found == hashCache->end() ? nullptr : &hashList[found->second];
}

void EffectHashTable::UpdateData(std::string_view path, std::string_view hash)
{
    BuildCache();
    const auto [entry, isNew] = hashCache->emplace(path, hashList.size());
    if (isNew) hashList.push_back({entry->first, {}});
    hashList[entry->second].hash = hash;
}

void EffectHashTable::RemoveData(std::string_view path)
{
    const HashData* const data = GetData(path);
    if (!data) return;
    hashList.erase(hashList.begin() + (data - hashList.data()));
    hashCache.reset();
}

void EffectHashTable::HashData::Describe(TypeBuilder<HashData>& t)
{
    t.Name("Draxen.EffectLevel.EffectHashTable.HashData");
    t.Saved("path", &HashData::path);
    t.Saved("hash", &HashData::hash);
}

void EffectHashTable::Describe(TypeBuilder<EffectHashTable>& t)
{
    t.Name("Draxen.EffectLevel.EffectHashTable").Base<DataAsset>();
    t.Saved("hashList", &EffectHashTable::hashList);
}

static const Registered<EffectHashTable::HashData, EffectHashTable> registered;

}
