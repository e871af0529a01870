#pragma once

#include "entities/names.h"
#include "host/object/object.h"

namespace Draxen::Game
{

class BodyModifyData;
class CharacterData;

/// The data and assets that characters share.
class CharacterUtil
{
public:
    static bool IsCombineNPC(int modelId) { return modelId >= 20000 && modelId <= 30000; }

    /// The id of a dress-up NPC's body holds its own physique.
    static void GetBodyModelIDAndSubID(int& physiqueId, int& modelId)
    {
        if (modelId <= 99999999) return;
        physiqueId = modelId / 10000;
        modelId %= 10000;
    }

    // TODO(character/appearance): load the two data assets once, and count which models hold each texture
    static int GetPhsyicMapID(int physiqueId) { return 0; }
    static Ref<CharacterData> GetCharacterData() { return nullptr; }
    static Ref<BodyModifyData> GetBodyModifyData() { return nullptr; }
    static Ref<Texture> GetTextureByID(int instanceId, std::string_view path) { return nullptr; }
    static Ref<Cubemap> GetCubemapByID(int instanceId, std::string_view path) { return nullptr; }
    static void EnableShowMode() {}
    static void DisableShowMode() {}
    static void RemoveAssetByID(int instanceId, std::string_view path) {}
    static void RemoveAllCharacterAssetByID(int instanceId) {}
};

}
