#pragma once

#include "core/names.h"

#include <cstdint>
#include <string>
#include <vector>

namespace KrHubSdk
{

/// One entry of a list of friends, invitees or ranks.
struct AccountInfo {
    static constexpr char ACOUNT_ID[] = "accountId", ID_TYPE[] = "idType", NICKNAME[] = "nickname", ICON[] = "icon";
    static constexpr char IN_GAME[] = "inGame", RANK_SCORE[] = "rankScore", RANK[] = "rank", REMARK[] = "remark";
    static constexpr char UNKNOWN[] = "unknown";

    std::string accountId, idType, nickname, icon;
    bool inGame = false;
    double rankScore = 0;
    int64_t rank = 0;
    std::string remark;

    // These throw `JsonError`.
    static AccountInfo fromJsonData(const Json& json);
    static std::vector<AccountInfo> ListFromJsonData(const Json& json);

    Json toJsonData() const;  // without the remark
};

struct QueryRankInfo {
    static constexpr char QUERY_RANK_TYPE[] = "queryRankType", QUERY_RANK_Scope[] = "queryRankScope";
    static constexpr char QUERY_RANK_TYPE_SCORE[] = "QUERY_RANK_TYPE_SCORE", QUERY_RANK_TYPE_GRADE[] = "QUERY_RANK_TYPE_GRADE";
    static constexpr char QUERY_RANK_SCOPE_ALL[] = "QUERY_RANK_SCOPE_ALL", QUERY_RANK_SCOPE_FRIEND[] = "QUERY_RANK_SCOPE_FRIEND";

    std::string queryRankType, queryRankScope;

    Json ToJsonData() const;
};

/// What to share, and with whom.
struct ShareInfo {
    static constexpr char SCOPE_TOUSER[] = "SCOPE_TOUSER", SCOPE_MULTIUSER[] = "SCOPE_MULTIUSER", SCOPE_CIRCLE[] = "SCOPE_CIRCLE";
    static constexpr char TYPE_INVITE[] = "TYPE_INVITE", TYPE_IMAGE[] = "TYPE_IMAGE";
    static constexpr char TYPE_LINK[] = "TYPE_LINK", TYPE_VIDEO[] = "TYPE_VIDEO";

    std::string shareScope, shareType, toUser, title, desc, image, text, link;
    std::vector<std::string> toUserList;
    std::string u3dshareThumb, u3dShareBitmap;  // Android only, like the channel
    int shareChannel = 0;
    std::string shareCommunity, localImage;  // iOS only

    Json ToJsonData() const;
};

}
