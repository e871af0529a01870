#pragma once

#include "core/names.h"

#include <string>

namespace Draxen
{

/// The small services of the client that scripts call and that belong to no one manager.
class CommonInterface
{
public:
    // the player, as the scripts report him
    static inline std::string Username, GbId;
    static inline int Lv = -1, ServerId = -1;

    static void GenGBIDLogStatus(std::string_view logType, std::string_view gbId, int status);
    static void ChangeFPSState(int newState);

    // Ways to draw many equal things at once.
    static void SetForceSRPBatcher(bool forceBatcher) {}
    static void EnableShaderBatch(bool enable);
    static void EnableAutoInstancing(bool enable);
    static void EnableShadowAutoInstancing(bool enable);

    static void Describe(TypeBuilder<CommonInterface>& t);
};

}
