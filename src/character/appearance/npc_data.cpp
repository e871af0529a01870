/*
 * Registers NPCData and its range entries with the host's object system and lists the fields that
 * are saved, each under a text name that is given separately from the C++ member.
 */
#include "character/appearance/npc_data.h"

#include "host/object/describe.h"

namespace Draxen::NPC
{

void NPCData::CharacterPhysicIDMapData::Describe(TypeBuilder<CharacterPhysicIDMapData>& t)
{
    t.Name("Draxen.NPC.NPCData.CharacterPhysicIDMapData");
    t.Saved("maxPhsyicID", &CharacterPhysicIDMapData::maxPhsyicID);
    t.Saved("minPhsyicID", &CharacterPhysicIDMapData::minPhsyicID);
    t.Saved("realPhysicID", &CharacterPhysicIDMapData::realPhysicID);
}

void NPCData::Describe(TypeBuilder<NPCData>& t)
{
    t.Name("Draxen.NPC.NPCData").Base<DataAsset>();
    t.Saved("physicMapperArray", &NPCData::physicMapperArray);
}

static const Registered<NPCData::CharacterPhysicIDMapData, NPCData> registered;

}
