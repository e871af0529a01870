#pragma once

#include "camera/virtual/virtual_camera.h"

namespace Draxen::Game
{

/// The camera of a show flight. It plays the camera's clip beside the character's clip on a hidden copy of the main
/// player, and keeps the same offset from the real one, wherever that is. Its weight is 0 until both clips are there.
class FlyShowBaseVirtualCamera : public SolverCamera
{
public:
    /// Later calls only change the camera's clip.
    virtual void Configure(AnimationClip* clip, int modelId, std::string_view animName);
    void TryLoadClip2();
    void TellEnd();  // tells the main player, once

    void Active() override { time = 0; }
    void Tick() override;
    void ForceTick() override { Sample(0); }
    void Dispose() override;

protected:
    virtual std::string_view RigName() const { return "FlyShowBaseVirtualCamera"; }
    virtual void OnRigBuilt();
    virtual bool FindClips() { return clip && clip2; }
    virtual void OnSampled(const Transform& player) {}

    static void HangUnderPlayer(Transform& place);
    /// Gives `place`, a child of the player, the pose that `node` has beside the copy.
    void Mirror(const Transform& node, Transform& place, const Transform& player) const;
    void FindCachedClip2();

    Ref<AnimationClip> clip, clip2;  // the camera's and the character's
    float time = 0;

private:
    void Sample(float step);
    void OnClip2Loaded(Ref<Object> asset);

    Ref<Camera> camera;       // disabled, on the rig that the clip moves
    Ref<Transform> sub;       // the camera's place under the player
    Ref<GameObject> target2;  // the copy
    std::string clip2Path, clip2Name;
    Ref<Object> loadedClip2;  // ours to release, unlike one from the cache
    int64_t loadOuterClipAsyncTaskId = 0;
    bool animEnd = false;  // the main player has been told
};

}
