/*
 * Holds the records of live rooms and anchors, and the handling of their lists that doesn't depend
 * on the platform. A subclass sends the requests and passes the replies to `UpdateStations` or
 * `QueryFollowingListResult`, which call back into its parsers for each element. Whatever passes
 * the limit list lands in the public list of rooms or the protected lists of followed anchors,
 * where the lookups by uid search. The portrait cache stands apart from both.
 */
#pragma once

#include "core/names.h"
#include "host/object/object.h"

#include <map>
#include <optional>
#include <string>
#include <vector>

namespace Live::Game::IM
{

// How `limitList` is read: `Null` ignores it, `BlackList` rejects the anchors on it, `WhiteList`
// admits only them.
enum class LiveListLimitType : int { Null, BlackList, WhiteList };

/// The base of a live platform's service: its rooms, the followed anchors and their portraits. The subclass makes the requests
/// and reads the platform's records.
class ZhiBo : public Shared
{
public:
    // A followed anchor, as the subclass parses it from one element of the list.
    struct FollowStationInfo {
        std::string purl;  // the portrait's address
        int64_t cid = 0;
        bool isLive = false;
        std::string nickName;
        uint32_t tarnid = 0;
        std::string ezk;
        int64_t uid = 0;

        // Only the uid counts: two records of one anchor are equal even if the name or the live
        // state differs.
        bool operator==(const FollowStationInfo& other) const { return uid == other.uid; }
    };
    // What is known of an anchor's stream. One made from a followed anchor has just the fields
    // that both records share, and the rest keep their defaults.
    struct LiveInfo {
        bool isLive = false;
        std::string nickName;
        uint32_t tarnid = 0;
        std::string purl;
        uint32_t followingNum = 0;
        std::string cover, mobile_url, video_url, title;
        uint32_t spec_rec = 0;
        std::string anchorEzk;
        uint32_t hotscore = 0;
        int64_t uid = 0;
        std::map<std::string, std::string> urls;  // by the name of the definition
        std::string currentVbr;

        static LiveInfo Of(const FollowStationInfo& anchor);
        // Refers into this record, so it mustn't outlive it.
        const std::string& TarnLiveURL() const { return mobile_url; }
    };
    struct LiveLabel {
        std::string text;
        int id = 0, weight = 0;
    };
    /// A live room.
    struct StationInfo {
        std::string game_stream, game_mid;
        int64_t cid = 0, roomid = 0, subId = 0;
        LiveInfo liveInfo;
        std::vector<LiveLabel> labels;

        // Fills only `cid` and `liveInfo`. Stream names, room id and labels stay empty.
        static StationInfo Of(FollowStationInfo& anchor);  // who then no longer counts as live
    };

    bool isFirstGetLive = true, isFirstGetFollow = true;
    // Applied while a list is read. A change here doesn't remove entries that are already stored.
    std::vector<int64_t> limitList;  // anchors
    LiveListLimitType liveListLimitType = LiveListLimitType::Null;
    std::vector<StationInfo> AllStations;
    // These include entries that were dropped, so they can exceed the sizes of the lists.
    int stationCountFromServerIncludingViolation = 0, followingstationCountFromServerIncludingViolation = 0;

    // Resets the two flags only. The lists, the counts and the current room stay.
    void ClearAllData() { isFirstGetLive = isFirstGetFollow = true; }

    // ---- Rooms. Pointers serve until the list changes.
    void UpdateStations(std::string_view channelListStr, uint32_t version);  // appends
    // Searches by the anchor's uid, not by `cid` or `roomid`. Gives the first match, or null if
    // there is none.
    StationInfo* GetStationByID(int64_t uid);
    // Hands out the optional itself, so a caller can set or clear the current room through it.
    std::optional<StationInfo>& getCurrent() { return m_currentStation; }

    virtual void RequestStationList() = 0;
    virtual void RequestStationListWithoutLogin() = 0;
    virtual void QueryZhuBoListResult(std::string_view zhuBoListStr, uint32_t version, uint32_t index, uint32_t total) = 0;
    virtual void QueryZhuBoListResultWithoutRole(std::string_view zhuBoListStr, uint32_t version) = 0;
    // Returning nothing drops the element and goes on with the next. Throwing ends the reading of
    // the whole list.
    virtual std::optional<StationInfo> ParseZhuboInfo(const Json* streamDict) = 0;  // null when the list's element is no object
    virtual void OnChangeLiveBlackWhiteListInfo(bool addLivelimitType, int64_t limitUid) = 0;
    virtual void checkAnchorIsLiving(int64_t uid) = 0;
    virtual void checkAnchorIsLivingWithoutRole(int64_t uid) = 0;
    virtual void JoinChannelByUid(int64_t uid, bool isLive, std::string_view remoteChannelStr) = 0;
    virtual void JoinChannelByUidWithoutRole(uint32_t cid, bool isLive, std::string_view remoteChannelStr) = 0;
    virtual std::string LiveURL() = 0;
    virtual void InitEnterLiveWnd() = 0;
    virtual void LeaveLiveWnd() = 0;
    virtual void OpenLivePage() = 0;
    virtual std::string getZhiboWebUrl() = 0;

    // ---- Comments on the screen.
    virtual void setReceiveDanmuData(bool isDanmuGet) = 0;
    virtual void SendBarriage(std::string_view msg) = 0;
    virtual void ReceMsgFromTarn(int64_t uid, std::string_view nickName, std::string_view msg, const Json& props) = 0;

    // ---- Followed anchors.
    void UpdateMyFollowingList(std::string_view followListStr, uint32_t page, uint32_t total);  // appends
    // Null when no record was read for the uid, even if `IsFollowing` holds because the anchor was
    // followed since.
    FollowStationInfo* GetFollowStationByID(int64_t uid);
    // Asks the list of ids, which follows each success at once without a new request.
    bool IsFollowing(int64_t uid) const { return std::ranges::count(m_Following, uid) > 0; }

    virtual void RequestFollowingList() = 0;
    virtual void QueryFollowingListResult(std::string_view followListStr, uint32_t page, uint32_t total);  // pages from 1
    // Null input and an empty result mean the same as for `ParseZhuboInfo`.
    virtual std::optional<FollowStationInfo> ParseTarnfollowInfo(const Json* streamDict) = 0;
    virtual void ChangeFollowing(int64_t uid, bool IsStation) = 0;
    // Adds the id unless it is there already. An override that skips this leaves `IsFollowing`
    // unchanged.
    virtual void followAnchorSuccess(int64_t uid);
    virtual void followAnchorFailed(int64_t uid) {}
    // The anchor's record stays in `m_FollowingStation` until page 1 is read again.
    virtual void unfollowAnchorSuccess(int64_t uid) { std::erase(m_Following, uid); }
    virtual void unfollowAnchorFailed(int64_t uid) {}

    // ---- Portraits. The latest used ones are kept.
    std::optional<std::string> GetTarnPortraitImage(std::string_view url);
    void DownloadTarnPortraitImage(std::string url);  // broadcasts `OnZhuboPortraitReady`

protected:
    uint32_t stationVersion = 0, stationVersionWithoutRole = 0;
    // Empty while no room is being watched.
    std::optional<StationInfo> m_currentStation;
    std::vector<FollowStationInfo> m_FollowingStation;
    // The uids behind `IsFollowing`. They can differ from the records above between two requests.
    std::vector<int64_t> m_Following;

private:
    // One cached portrait, found by its address.
    struct ImageData {
        std::string url, bytes;
    };

    bool Passes(int64_t uid) const;
    void OnPortrait(const std::string& url, bool success, const std::string& bytes);

    // A hit in `GetTarnPortraitImage` moves to the back, so the front is the entry to evict.
    std::vector<ImageData> images;  // the oldest first
};

}
