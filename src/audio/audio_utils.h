#pragma once

#include "audio/event_instance_proxy.h"
#include "host/object/name_map.h"
#include "script/names.h"

namespace Draxen::Audio
{

/// Shorthands for sound events: their state, parameters, timeline and names. A null handle is a sound that doesn't play.
class AudioUtils
{
public:
    static EventInst CreateEvent(std::string_view key, Vector3 position);  // not started; null for an unknown event

    static PlaybackState StateOf(const EventInstanceProxy& event);
    static bool IsPlaying(PlaybackState state) { return state != PlaybackState::STOPPING && state != PlaybackState::STOPPED; }
    static bool IsPlaying(const EventInst& event) { return event && IsPlaying(StateOf(*event)); }

    static bool CheckIs3D(std::string_view key);
    static bool CheckIs3D(EventInstance event);  // true for one that has ended
    static bool CheckIsSnapshot(std::string_view path) { return path.starts_with("snapshot"); }
    static bool CheckIsSnapshot(EventInstance event);
    static bool EndsByItself(std::string_view key);  // false for loops and snapshots, which somebody must stop

    static void SetParameter(const EventInst& event, const NameMap<float>& params);
    static NameMap<float> ConvertParam(const LuaTable* table);

    static void SetTimeline(const EventInst& event, float seconds);  // only while it plays
    static float GetTimeline(const EventInstanceProxy& event);

    static Transform* PlaceOfEntity(uint32_t entId);  // null when there is no such entity

    // By a player's weight level.
    static const std::string& GetFootstepEventName(int key);
    static const std::string& GetJumpEventName(int key);
    static const std::string& GetFallEventName(int key);
};

}
