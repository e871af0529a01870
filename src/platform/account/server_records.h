#pragma once

#include "core/names.h"
#include "host/object/object.h"

#include <optional>
#include <string>
#include <vector>

namespace Draxen::Manager
{

/// One game server of the login screen.
struct ServerInfo : Shared {
    enum StatusEnum : int { Auto = -1, Normal, Busy, Maintain, Full };  // `Auto`: as the queue service says

    struct ServerRegion : Shared {
        int regionId = 0;
        std::string name;

        static void Describe(TypeBuilder<ServerRegion>& t);
    };
    struct MaintainPrompt : Shared {
        std::string title, content;

        static void Describe(TypeBuilder<MaintainPrompt>& t);
    };

    int serverId = 0;
    std::string serverName;
    Held<ServerRegion> region;
    int64_t openTime = 0;
    int status = Normal;
    bool followsQueue = false;           // it was listed as `Auto`
    int tag = 0, recommend = 0;          // a 1 in either recommends the server
    int currentStatus = 0, keyType = 0;  // only the scripts read these
    Held<MaintainPrompt> maintainPrompt;
    std::optional<std::vector<std::string>> gameAddr;
    std::string gameIp;  // with the port, only for the built-in review server
    int gamePort = 0;

    static void Describe(TypeBuilder<ServerInfo>& t);
};

/// The text of a server list: one server a line, its columns separated by "$_$".
struct ServerListInfo {
    std::vector<Held<ServerInfo>> payload;  // in the order of the lines; the first line of an id counts

    static ServerListInfo Parse(std::string_view text);  // skips lines with too few columns
};

/// The login queue of one server.
struct QueueStatusInfo : Shared {
    enum ServerStatus : int { Normal = 1, Busy, AlmostFull, Full };

    int queue_size = 0, host_id = 0, server_status = 0;

    static void Describe(TypeBuilder<QueueStatusInfo>& t);
};

struct QueueStatusModel {
    std::vector<Held<QueueStatusInfo>> items;

    static void Describe(TypeBuilder<QueueStatusModel>& t);
};

/// A character that an account has on some server.
struct RoleInfo : Shared {
    int64_t gbId = 0;
    std::string rolename, username;
    int lv = 0, physique = 0, school = 0, gender = 0, loginTime = 0, createTime = 0, hostId = 0;

    static void Describe(TypeBuilder<RoleInfo>& t);
};

struct RoleListInfo {
    int err = 0;
    std::vector<Held<RoleInfo>> content;

    static void Describe(TypeBuilder<RoleListInfo>& t);
};

/// The platform kit's configuration file.
struct SdkConfigInfo {
    bool useSdk = false;

    static void Describe(TypeBuilder<SdkConfigInfo>& t);
};

}
