#pragma once

#include "host/object/ref.h"

#include <memory>
#include <span>
#include <string>
#include <unordered_map>
#include <vector>

namespace host
{

struct AnimatedProperty;
class AnimationClip;
class AvatarMask;
class ClipTracks;
struct PoseSum;
struct RootPlace;
class Transform;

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

    /// The slot of each track; -1 where the hierarchy lacks the object. It serves until the next call.
    std::span<const int> SlotsOf(const AnimationClip& clip);
    void Bind(const ClipTracks& tracks, std::vector<int>& slots);

    std::unordered_map<std::string, uint32_t> byPath;
    size_t objectCount = 0;
    std::vector<Slot> slots_;
    std::unordered_map<int32_t, Clip> clips;  // by the clip's id
    size_t clipsBeforeClearing = 64;
    std::unordered_map<int32_t, std::vector<bool>> masks;
};

}
