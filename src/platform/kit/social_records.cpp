#include "platform/kit/social_records.h"

#include "core/putil.h"
#include "core/text.h"
#include "host/object/no_case.h"
#include "platform/kit/json_members.h"

namespace KrHubSdk
{

static std::optional<bool> ParseBool(std::string_view text)
{
    if (NoCase::Equal(Trim(text), "true")) return true;
    if (NoCase::Equal(Trim(text), "false")) return false;
    return std::nullopt;
}

AccountInfo AccountInfo::fromJsonData(const Json& json)
{
    return {.accountId = json[ACOUNT_ID].AsText(),
            .idType = json[ID_TYPE].AsText(),
            .nickname = json[NICKNAME].AsText(),
            .icon = json[ICON].AsText(),
            .inGame = ParseMember(json, IN_GAME, ParseBool),
            .rankScore = ParseMember(json, RANK_SCORE, ParseDouble),
            .rank = ParseMember(json, RANK, ParseLong),
            .remark = json[REMARK].AsText()};
}

std::vector<AccountInfo> AccountInfo::ListFromJsonData(const Json& json)
{
    std::vector<AccountInfo> accounts;
    for (const Json& item : json.Items()) accounts.push_back(fromJsonData(item));
    return accounts;
}

Json AccountInfo::toJsonData() const
{
    return Json::Object({{ACOUNT_ID, accountId},
                         {ID_TYPE, idType},
                         {NICKNAME, nickname},
                         {ICON, icon},
                         {IN_GAME, inGame},
                         {RANK_SCORE, rankScore},
                         {RANK, rank}});
}

Json QueryRankInfo::ToJsonData() const
{
    return Json::Object({{QUERY_RANK_TYPE, queryRankType}, {QUERY_RANK_Scope, queryRankScope}});
}

Json ShareInfo::ToJsonData() const
{
    const Json users = Json::List({toUserList.begin(), toUserList.end()});
    Json json = Json::Object({{"toUser", toUser},
                              {"title", title},
                              {"desc", desc},
                              {"image", image},
                              {"text", text},
                              {"link", link},
                              {"toUserList", users.Write()}});
    const std::string platform = Draxen::Utility::PUtil::GetPlatformName();
    if (platform == "android") {
        json.Set("u3dshareThumb", u3dshareThumb).Set("u3dShareBitmap", u3dShareBitmap);
        json.Set("scope", shareScope).Set("type", shareType).Set("shareChannel", shareChannel);
    } else if (platform == "ios") {
        json.Set("localImage", localImage).Set("shareScope", shareScope);
        json.Set("shareType", shareType).Set("shareCommunity", shareCommunity);
    }
    return json;
}

}
