#pragma once

#include "world/lod_hash_tables.h"

namespace Draxen::EffectLevel
{

struct HashData : AssetHash {
    static void Describe(TypeBuilder<HashData>& t);
};

/// The hash of each effect's template, by which the authoring tools see what has changed.
class EffectHashTable : public AssetHashTable<HashData>
{
public:
    using AssetHashTable::RemoveData, AssetHashTable::UpdateData;

    static void Describe(TypeBuilder<EffectHashTable>& t);
};

}
