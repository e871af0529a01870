#pragma once

#include "core/names.h"
#include "host/scene/routine.h"

#include <filesystem>
#include <optional>
#include <string>
#include <string_view>

namespace Draxen::Manager
{

/// The link to a cloud-gaming host, which leaves files about the player and the session and offers a web API. A phone has none.
class CloudGameHelper
{
public:
    enum class PropType : int { Env, GameId, PlayerId, LoginChannel, SessionId };
    enum class HubSDKState : int { None, Error, NotUse, Use };
    struct EnvType {
        static constexpr char Release[] = "release", Dev[] = "dev";
    };
    struct PlayerInfo {
        std::string playerId, loginChannel, gameId, roomId;

        static void Describe(TypeBuilder<PlayerInfo>& t);
    };

    static void StartInitGloudGameEnv();  // ends with a call of the scripts
    static std::string GetProp(PropType propType);
    static bool IsDevelopmentEnv() { return env == EnvType::Dev; }

    // ---- the watch over the player's file
    static void SetUpdateActive(bool active);

    // ---- the host's API. Both block until it answers, and throw `HttpError` when the request doesn't get through.
    static void ReqEventTracking(int eventType, std::string_view payload);
    static void ReqShareImage(Texture2D* texture);

    // ---- the host's message channel, which nothing opens yet
    static std::string GetWSUrlDomain();
    static void OnWSMessage(std::string_view eventType, std::string_view data);

    static std::string GetPlayerInfoPath();
    static std::string GetSessionUUIDPath();
    static std::string GetWebSocketPath();

private:
    static Routine StartInitGloudGameEnvImpl();
    static Routine GetHubSDKState();
    static bool LoadPlayerInfo();
    static Routine WatchPlayerInfo();
    static void UpdateEnv();
    static bool HasSession();

    static std::optional<PlayerInfo> playerInfo;
    static inline std::string sessionUUID, env = EnvType::Release, webSocketUrlDomain;
    static inline HubSDKState hubSDKState = HubSDKState::None;
    static inline std::optional<std::filesystem::file_time_type> playerInfoTime;  // of the last change seen
    static inline RoutineRef watch;
};

}
