/*
 * Turns script tables into timed poses and plays them against a clock. `Active` resets the clock
 * and the pose, `Tick` advances the clock, and `ForceTick` evaluates the track without advancing
 * it. Before the first node the blend starts from the view's own pose, and a look-at node has the
 * last word on the rotation.
 */
#include "camera/virtual/paths/track_virtual_camera.h"

#include "camera/virtual/camera_solver_utility.h"
#include "host/object/describe.h"
#include "host/scene/time.h"
#include "host/scene/transform.h"
#include "script/lua_table.h"

#include <algorithm>

namespace Draxen::Game
{

static TrackNode ReadNode(const LuaTable& table)
{
    TrackNode node;
    CameraState& state = node.state;
    state.position = table.Get("position", Vector3::Zero);
    const Vector4 turn = table.Get("rotation", Vector4::Zero);
    // Four zeros are no rotation, so they count as a missing entry and the Euler angles are used.
    state.rotation =
        turn == Vector4::Zero ? Quaternion::Euler(table.Get("euler", Vector3::Zero)) : Quaternion{turn.x, turn.y, turn.z, turn.w};
    state.fov = table.Get("fov", 0.0f);
    if (state.fov == 0) state.fov = table.Get("FOV", 0.0f);
    // A node without a field of view leaves that of the view alone.
    state.SetControlFov(state.fov != 0);
    state.weight = table.Get("weight", 1.0f);
    node.time = table.Get("time", 0.0f);
    return node;
}

void TrackVirtualCamera::Configure(Held<LuaTable> nodeArray, Transform* lookat)
{
    std::vector<TrackNode> track;
    for (const auto& [key, value] : nodeArray->ToDictTable()) {
        const auto table = value.OrDefault<Held<LuaTable>>();
        // The first entry that is not a table ends the track, even if more follow.
        if (!table) break;
        track.push_back(ReadNode(*table));
    }
    ConfigueTrack(std::move(track), lookat);
}

void TrackVirtualCamera::ConfigueTrack(std::vector<TrackNode> track, Transform* lookat)
{
    this->track = std::move(track);
    this->lookat = lookat;
}

void TrackVirtualCamera::Tick()
{
    time += Time::deltaTime;
    ForceTick();
}

void TrackVirtualCamera::ForceTick()
{
    if (!track.empty()) pose = PoseOnTrack();
    // The position must be settled first, since the direction is measured from it.
    if (const Ref<Transform> node = lookat.Find()) pose.rotation = Quaternion::LookRotation(node->position() - pose.position);
}

CameraState TrackVirtualCamera::PoseOnTrack() const
{
    // The search finds the first node still ahead, which is why the nodes must be in order. With
    // nodes at 2 and 5, a time of 3 finds the second and blends a third of the way.
    const auto next = std::ranges::find_if(track, [&](const TrackNode& node) { return node.time > time; });
    if (next == track.end()) return track.back().state;
    if (next == track.begin()) {
        // The divisor is above 0, as the node's time is later than a clock that starts at 0. A
        // first node at time 0 is never approached: the track starts on it.
        CameraState approach = CameraSolverUtility::Lerp(syncCertainState(), next->state, time / next->time);
        // The node's weight applies from the start instead of being blended in from the view's.
        approach.weight = next->state.weight;
        return approach;
    }
    const TrackNode& last = *std::prev(next);
    const float span = next->time - last.time;
    return span > 0 ? CameraSolverUtility::Lerp(last.state, next->state, (time - last.time) / span) : pose;
}

void TrackVirtualCamera::Describe(TypeBuilder<TrackVirtualCamera>& t)
{
    t.Name("Draxen.Game.TrackVirtualCamera").Base<SolverCamera>();
    t.Constructor<>();
    t.Method("Configure", &TrackVirtualCamera::Configure);
}

static const Registered<TrackVirtualCamera> registered;

}
