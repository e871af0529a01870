#pragma once

#include <string>
#include <string_view>

namespace Draxen::Manager
{

/// What a cloud-gaming host tells of the player and the session. A phone has none.
class CloudGameHelper
{
public:
    enum class PropType { Env, GameId, PlayerId, LoginChannel, SessionId };

    static void StartInitGloudGameEnv() {}
    static void SetUpdateActive(bool active) {}
    static std::string GetProp(PropType propType) { return {}; }
    static void ReqEventTracking(int eventType, std::string_view payload);
};

}
