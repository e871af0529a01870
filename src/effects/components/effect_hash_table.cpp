/*
 * Names the fields under which the table asset and its entries are saved: a path and a hash for
 * each entry, and the list of entries for the table.
 */
#include "effects/components/effect_hash_table.h"

#include "host/object/describe.h"

namespace Draxen::EffectLevel
{

void HashData::Describe(TypeBuilder<HashData>& t)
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

static const Registered<HashData, EffectHashTable> registered;

}
