#pragma once

#include "host/animation/animation_clip.h"
#include "host/animation/avatar_mask.h"
#include "host/animation/clip_tracks.h"
#include "host/object/object.h"

#include <memory>
#include <unordered_map>

namespace host
{

class Transform;

/// A pose that clips add up to. A value counts by its weight; without one nothing animates it.
struct PoseSum {
    std::vector<Float4> values;
    std::vector<float> weights;

    void Clear(size_t slots)
    {
        values.assign(slots, Float4{});
        weights.assign(slots, 0);
    }
    void Grow(size_t slots)
    {
        if (values.size() >= slots) return;
        values.resize(slots);
        weights.resize(slots);
    }
};

/// An empty sum whose storage serves again and again.
class ScratchPose
{
public:
    explicit ScratchPose(size_t slots);
    ~ScratchPose() { --depth; }
    ScratchPose(const ScratchPose&) = delete;

    PoseSum& operator*() const { return *sum; }

private:
    inline static size_t depth = 0;
    PoseSum* sum;
};

/// The objects of an animated hierarchy by path, and a slot for each of their members that a clip has ever animated.
/// Models that are built alike share it, so that a clip finds its slots once for all of them.
class PoseLayout
{
public:
    /// `objects` are the animated object and all below it, each after its parent.
    static std::shared_ptr<PoseLayout> Of(std::span<Transform* const> objects);

    struct Slot {
        uint32_t object;  // its place among them
        const AnimatedProperty* property;
    };
    const std::vector<Slot>& slots() const { return slots_; }  // they only grow

    /// The slot of each track; -1 where the hierarchy lacks the object. It serves until the next call.
    std::span<const int> SlotsOf(const AnimationClip& clip);
    /// Adds what the clip shows, or in an additive layer how far that is from its beginning. Root motion leads to `root`.
    void AddClip(PoseSum& sum, const AnimationClip& clip, double time, float weight, const RootPlace& root,
                 bool additive = false);
    /// For each object whether the mask names it.
    const std::vector<bool>& ObjectsOf(const AvatarMask& mask);

private:
    struct Clip {
        uint32_t tracks = 0;  // their number
        Ref<const AnimationClip> clip;
        std::vector<int> slots;
    };

    void Bind(const ClipTracks& tracks, std::vector<int>& slots);

    std::unordered_map<std::string, uint32_t> byPath;
    size_t objectCount = 0;
    std::vector<Slot> slots_;
    std::unordered_map<int32_t, Clip> clips;  // by the clip's id
    size_t clipsBeforeClearing = 64;
    std::unordered_map<int32_t, std::vector<bool>> masks;
};

}
