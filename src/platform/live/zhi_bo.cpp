/*
 * Reads the lists of rooms and followed anchors, drops the entries that the black or white list
 * excludes, and caches portraits. The subclass parses each record, and `ReadList` walks the list
 * around it. Rooms are appended on every update, whereas the followed anchors start afresh with
 * page 1. Portraits arrive by coroutine and are announced by an event that carries their address.
 */
#include "platform/live/zhi_bo.h"

#include "host/object/json.h"
#include "net/http_helper.h"
#include "platform/live/event_manager.h"
#include "platform/live/live_to_game.h"

#include <algorithm>

namespace Live::Game::IM
{

namespace
{

// The limit of the cache. `OnPortrait` evicts before it appends, so the list doesn't grow past
// this.
constexpr size_t MostPortraits = 21;

/// Counts the elements of a JSON list and hands each to `take`, until that throws.
template <class F>
void ReadList(std::string_view text, int& count, F take)
{
    ZhiBoMgr::Logged([&] {
        const std::vector<Json> items = Json::Parse(text).TakeItems();
        // Counted before any element is read, so entries that are dropped later count too. If
        // `take` throws, the entries already stored stay.
        count += static_cast<int>(items.size());
        for (const Json& item : items) take(item.kind() == Json::Kind::Object ? &item : nullptr);
    });
}

}

ZhiBo::LiveInfo ZhiBo::LiveInfo::Of(const FollowStationInfo& anchor)
{
    return {.isLive = anchor.isLive,
            .nickName = anchor.nickName,
            .tarnid = anchor.tarnid,
            .purl = anchor.purl,
            .anchorEzk = anchor.ezk,
            .uid = anchor.uid};
}

ZhiBo::StationInfo ZhiBo::StationInfo::Of(FollowStationInfo& anchor)
{
    // Must come before the copy, so that the new room's `liveInfo` starts as not live as well.
    anchor.isLive = false;
    return {.cid = anchor.cid, .liveInfo = LiveInfo::Of(anchor)};
}

bool ZhiBo::Passes(int64_t uid) const
{
    const bool isListed = std::ranges::count(limitList, uid) > 0;
    // `Null` equals neither side, so everyone passes. With `BlackList` a listed uid fails and
    // others pass; with `WhiteList` a listed uid passes and others fail.
    return liveListLimitType != (isListed ? LiveListLimitType::BlackList : LiveListLimitType::WhiteList);
}

void ZhiBo::UpdateStations(std::string_view channelListStr, uint32_t)
{
    ReadList(channelListStr, stationCountFromServerIncludingViolation, [this](const Json* item) {
        if (auto room = ParseZhuboInfo(item); room && Passes(room->liveInfo.uid)) AllStations.push_back(std::move(*room));
    });
}

ZhiBo::StationInfo* ZhiBo::GetStationByID(int64_t uid)
{
    const auto found = std::ranges::find(AllStations, uid, [](const StationInfo& room) { return room.liveInfo.uid; });
    return found != AllStations.end() ? &*found : nullptr;
}

void ZhiBo::QueryFollowingListResult(std::string_view followListStr, uint32_t page, uint32_t total)
{
    // Page 1 replaces the former result, and later pages add to it. They must therefore arrive
    // after page 1, or it wipes them.
    if (page == 1) {
        m_FollowingStation.clear();
        m_Following.clear();
        followingstationCountFromServerIncludingViolation = 0;
    }
    UpdateMyFollowingList(followListStr, page, total);
}

void ZhiBo::UpdateMyFollowingList(std::string_view followListStr, uint32_t, uint32_t)
{
    ReadList(followListStr, followingstationCountFromServerIncludingViolation, [this](const Json* item) {
        const auto anchor = ParseTarnfollowInfo(item);
        if (!anchor || !Passes(anchor->uid)) return;
        // The record and the id are stored together here, but following or unfollowing an anchor
        // later changes the ids alone.
        m_FollowingStation.push_back(*anchor);
        m_Following.push_back(anchor->uid);
    });
}

ZhiBo::FollowStationInfo* ZhiBo::GetFollowStationByID(int64_t uid)
{
    const auto found = std::ranges::find(m_FollowingStation, uid, &FollowStationInfo::uid);
    return found != m_FollowingStation.end() ? &*found : nullptr;
}

void ZhiBo::followAnchorSuccess(int64_t uid)
{
    if (!IsFollowing(uid)) m_Following.push_back(uid);
}

std::optional<std::string> ZhiBo::GetTarnPortraitImage(std::string_view url)
{
    const auto found = std::ranges::find(images, url, &ImageData::url);
    if (found == images.end()) return std::nullopt;
    // Moves the hit to the end as the latest used: a, b, c with b found becomes a, c, b.
    // Afterwards `found` points at another entry, hence `back()`.
    std::rotate(found, found + 1, images.end());
    return images.back().bytes;
}

void ZhiBo::DownloadTarnPortraitImage(std::string url)
{
    Adapter::LiveToGame::Inst().StartCoroutine(
        Draxen::Common::HTTPHelper::DownloadImage(url, Call(this, &ZhiBo::OnPortrait, url)));
}

void ZhiBo::OnPortrait(const std::string& url, bool success, const std::string& bytes)
{
    // A failed download leaves the cache as it was and broadcasts nothing.
    if (!success) return;
    if (const auto found = std::ranges::find(images, url, &ImageData::url); found != images.end()) {
        // A known address gets the new bytes but keeps its place in the order of eviction.
        found->bytes = bytes;
    } else {
        if (images.size() >= MostPortraits) images.erase(images.begin());
        images.push_back({url, bytes});
    }
    Engine::Main::EventManager::Broadcast(Engine::Main::EnumEventType::OnZhuboPortraitReady, url);
}

}
