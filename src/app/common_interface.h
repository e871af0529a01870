#pragma once

#include "core/names.h"
#include "host/object/ref.h"

#include <string>

namespace Draxen
{

/// The small services of the client that scripts call and that belong to no one manager.
class CommonInterface
{
public:
    // the player, as the scripts report it
    static inline std::string Username, GbId;
    static inline int Lv = -1, ServerId = -1;

    static void GenGBIDLogStatus(std::string_view logType, std::string_view gbId, int status);
    static void ChangeFPSState(int newState);
    static Ref<Material> LoadEffectMaterialAsset(std::string_view path);  // the bundle is named after the path's folder

    // Ways to draw many equal things at once.
    static void SetForceSRPBatcher(bool forceBatcher) {}
    static void EnableShaderBatch(bool enable);
    static void EnableAutoInstancing(bool enable);
    static void EnableShadowAutoInstancing(bool enable);

    static void Describe(TypeBuilder<CommonInterface>& t);
};

}
