#pragma once

#include "host/scene/routine.h"
#include "platform/account/server_records.h"

namespace Draxen::Manager
{

/// Fetches what the login screen shows: servers with their queues, an account's roles, and suggestions for names. Each `Start`
/// returns at once; the scripts are called when the list is ready.
class ServerListUpdater : public Shared
{
public:
    using Servers = std::vector<Held<ServerInfo>>;
    using Queues = std::vector<Held<QueueStatusInfo>>;
    using Names = std::vector<std::string>;

    static constexpr int MAX_RETRY_TIMES = 3;

    static ServerListUpdater& instance();

    // The optional ones are empty until their first request.
    static inline Servers serverList;
    static inline std::optional<Servers> recommendServerList;
    static inline std::optional<std::vector<Held<RoleInfo>>> roleList;
    static inline std::optional<Names> randomNameList, usedNameList;
    static inline Queues queueStatusInfos;  // of the servers whose status came from the queue service
    static inline Queues recommendedQueueStatusInfos;
    static inline Held<QueueStatusInfo> currentServerStatus;  // all 0 until the server has an entry

    void EndAll();  // at a restart: the scripts that wait for the answers end, too

    std::string OverrideRegionKey;  // of this package's own channel, empty for none
    Routine LoadAndroidChannelOverrideConfig();
    void StartDownloadSdkConfig();

    // ---- servers: the remote list, else the copy of the last one, else the built-in one
    std::string GetServerListURL() const;
    void StartDownloadList(std::string serverStatusUrl, bool doContinue);
    void StartCopyServerListFromStreamingAssets();
    Routine LoadServerList();  // without the network
    void RefreshRecommendServerList(const ServerListInfo* list);
    static int serverCmp(const ServerInfo& a, const ServerInfo& b);  // normal ones first, then by their opening
    static int recommendServerCmp(const ServerInfo& a, const ServerInfo& b) { return serverCmp(b, a); }
    static std::string GetReviewBackUpRegionName();
    static std::string GetReviewBackUpServerName();

    // ---- queues
    Routine GetRemoteServerStatus(std::string url);
    void FilterValidServerStatus(const Queues& entries);
    /// Recommends up to `count` other servers that aren't full, the shortest wait first.
    void RefreshQueueServerStatus(std::string url, bool updateRemote, int count, int currentServerId);
    void UpdateRecommendQueueServerStatus(int count, int currentServerId);
    static int QueueServerStatusCmp(const QueueStatusInfo& a, const QueueStatusInfo& b);

    // ---- the account
    void StartDownloadRoleList(std::string roleListUrl, std::string oldAccountId, std::string accountId);  // calls no script
    /// A negative `tag` asks by `domain` instead.
    void StartRequestRandomNames(std::string url, std::string key, std::string secret, int serverId, int gender, int tag,
                                 int domain, int count);
    void StartRequestUsedNames(std::string url, std::string key, std::string secret, std::string account);
    void StartUpdateAccoutId(std::string updateAccoutIdUrl, std::string oldAccountId, std::string newAccountId);

    static void Describe(TypeBuilder<ServerListUpdater>& t);

private:
    RoutineRef Begin(Routine request);
    Routine DownloadServerList(std::string serverStatusUrl, bool doContinue, RoutineRef previous);
    Routine CopyServerListFromStreamingAssets();
    Routine RefreshServerStatusImpl(std::string url, int count, int currentServerId);
    Routine UpdateAccountId(std::string url, std::string oldAccountId, std::string newAccountId);

    std::vector<RoutineRef> requests;
    RoutineRef listLoad;           // the latest
    int latestRolesRequest = 0;    // an earlier one may be another account's
    std::string usedNamesAccount;  // of the latest request
};

}
