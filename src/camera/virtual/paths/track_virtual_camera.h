#pragma once

#include "camera/virtual/virtual_camera.h"
#include "character/model/kept_bone.h"

#include <vector>

namespace Draxen
{
class LuaTable;
}

namespace Draxen::Game
{

/// A pose of a track, and the seconds after the push at which it is reached.
struct TrackNode {
    CameraState state = CameraState::Default;
    float time = 0;
};

/// Flies from the view's own pose along timed poses, in game time, and stays on the last one.
class TrackVirtualCamera : public SolverCamera
{
public:
    /// Each node is a table of "position", "rotation" or "euler", "fov" or "FOV", "time" and "weight". With `lookat` the
    /// camera faces that, whatever the nodes say.
    void Configure(Held<LuaTable> nodeArray, Transform* lookat);
    void ConfigueTrack(std::vector<TrackNode> track, Transform* lookat);  // in order of time

    void Active() override { pose = CameraState::Default, time = 0; }
    void Tick() override;
    void ForceTick() override;
    void Dispose() override { ConfigueTrack({}, nullptr); }

    static void Describe(TypeBuilder<TrackVirtualCamera>& t);

private:
    CameraState PoseOnTrack() const;

    std::vector<TrackNode> track;
    KeptNode lookat;
    float time = 0;
};

}
