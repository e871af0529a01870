#pragma once

#include "core/names.h"
#include "host/object/data_asset.h"

#include <vector>

namespace Draxen::NPC
{

/// Says whose per-physique data (colliders, look-at, shadows, face constraints) each range of physiques uses.
class NPCData : public DataAsset
{
public:
    struct CharacterPhysicIDMapData {
        int maxPhsyicID = 0, minPhsyicID = 0;  // both included
        int realPhysicID = 0;

        static void Describe(TypeBuilder<CharacterPhysicIDMapData>& t);
    };

    std::vector<CharacterPhysicIDMapData> physicMapperArray;  // the first that fits counts

    static void Describe(TypeBuilder<NPCData>& t);
};

}
