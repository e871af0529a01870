/*
 * Adds what clips show to a `PoseSum`, by way of slots that hierarchies with the same paths share.
 * `Of` finds or makes the shared layout; `AddClip` then binds a clip's tracks to slots at its
 * first use, or again when the number of its tracks has changed, and samples it. A slot keeps its
 * index for good, so bound clips and sums that already exist stay right while others add slots.
 */
#include "host/animation/pose_layout.h"

#include "host/animation/animated_property.h"
#include "host/animation/animation_clip.h"
#include "host/animation/avatar_mask.h"
#include "host/animation/clip_tracks.h"
#include "host/animation/pose_sum.h"
#include "host/scene/game_object.h"

namespace host
{

std::shared_ptr<PoseLayout> PoseLayout::Of(std::span<Transform* const> objects)
{
    // The weak entries let a layout end with its last user; only the key stays behind until the
    // sweep below.
    static auto& known = *new std::unordered_map<std::string, std::weak_ptr<PoseLayout>>;
    static size_t beforeClearing = 64;

    // all paths, which say everything there is to know of the hierarchy
    std::vector<std::string> paths;
    std::unordered_map<const Transform*, size_t> places;
    std::string key;
    for (const Transform* object : objects) {
        // The first object has an empty path, so a root with Hips and Spine below that gives "",
        // "Hips" and "Hips/Spine". `at` throws if a parent didn't come earlier.
        std::string path;
        if (!paths.empty()) {
            const std::string& above = paths[places.at(object->parent())];
            path = above.empty() ? object->name() : above + '/' + object->name();
        }
        places.emplace(object, paths.size());
        (key += path) += '\n';
        paths.push_back(std::move(path));
    }

    std::weak_ptr<PoseLayout>& place = known[key];
    std::shared_ptr<PoseLayout> layout = place.lock();
    if (layout) return layout;
    place = layout = std::make_shared<PoseLayout>();
    layout->objectCount = paths.size();
    // Where two siblings have the same name, `emplace` keeps the first, and clips reach only that
    // one.
    for (size_t i = 0; i < paths.size(); ++i) layout->byPath.emplace(std::move(paths[i]), static_cast<uint32_t>(i));
    // The limit follows what survives, which keeps sweeps rare: if 10 of 65 entries live, the next
    // comes above 84. `layout` holds the new entry through this one.
    if (known.size() > beforeClearing) {
        std::erase_if(known, [](const auto& entry) { return entry.second.expired(); });
        beforeClearing = 2 * known.size() + 64;
    }
    return layout;
}

std::span<const int> PoseLayout::SlotsOf(const AnimationClip& clip)
{
    Clip& entry = clips[clip.Id()];
    const ClipTracks& tracks = clip.tracks();
    if (entry.tracks == tracks.number) return entry.slots;

    entry.tracks = tracks.number;
    // This has to be set before the sweep, which drops the entries whose clip is gone.
    entry.clip = &clip;
    entry.slots.clear();
    Bind(tracks, entry.slots);
    if (clips.size() > clipsBeforeClearing) {
        std::erase_if(clips, [](const auto& c) { return !c.second.clip; });
        clipsBeforeClearing = 2 * clips.size() + 64;
    }
    return clips[clip.Id()].slots;
}

void PoseLayout::Bind(const ClipTracks& tracks, std::vector<int>& slots)
{
    for (const ClipTracks::Track& track : tracks.tracks) {
        const auto object = byPath.find(tracks.paths[track.path]);
        if (object == byPath.end()) {
            // A missing object still takes a place, because `slots[i]` must belong to `tracks[i]`.
            slots.push_back(-1);
            continue;
        }
        // Clips that animate the same property of the same object meet in one slot, where their
        // values blend.
        size_t slot = 0;
        while (slot < slots_.size() && (slots_[slot].object != object->second || slots_[slot].property != track.property)) ++slot;
        if (slot == slots_.size()) slots_.push_back({object->second, track.property});
        slots.push_back(static_cast<int>(slot));
    }
}

void PoseLayout::AddClip(PoseSum& sum, const AnimationClip& clip, double time, float weight, const RootPlace& root, bool additive)
{
    // Binding may add slots, so the sum can grow to its full size only afterwards.
    const std::span<const int> slots = SlotsOf(clip);
    const ClipTracks& tracks = clip.tracks();
    sum.Grow(slots_.size());

    static std::vector<Float4>& beginning = *new std::vector<Float4>;
    if (additive) {
        beginning.clear();
        const ClipTracks::Spot* spots = tracks.Seek(0);
        for (const ClipTracks::Track& track : tracks.tracks) beginning.push_back(tracks.Value(track, spots));
    }
    const ClipTracks::Spot* const spots = tracks.Seek(static_cast<float>(clip.CurveTime(time, true)));
    for (size_t i = 0; i < slots.size(); ++i) {
        if (slots[i] < 0) continue;
        const size_t slot = static_cast<size_t>(slots[i]);
        const AnimatedProperty& property = *tracks.tracks[i].property;
        const bool isRotation = property.IsRotation();
        Float4 value = tracks.Value(tracks.tracks[i], spots);
        if (property.IsRootMotion())
            value = isRotation ? ToFloat4(root.rotation) : ToFloat4(root.position);
        else if (additive && isRotation)
            value = ToFloat4(ToQuaternion(beginning[i]).Inverse() * ToQuaternion(value));
        else if (additive)
            value -= beginning[i];
        // A rotation and its negative mean the same but would cancel out in a sum. An empty slot
        // is all zeros, so the first rotation keeps its sign.
        if (isRotation) value = Near(value, sum.values[slot]);
        // The value goes in already weighted: 3 at a weight of 0.5 adds 1.5 here and 0.5 below.
        sum.values[slot] += value * weight;
        sum.weights[slot] += weight;
    }
}

const std::vector<bool>& PoseLayout::ObjectsOf(const AvatarMask& mask)
{
    // The paths are looked up once for each mask id; later calls get the same flags back.
    const auto [place, isNew] = masks.try_emplace(mask.Id());
    if (isNew) {
        place->second.resize(objectCount);
        for (const std::string& path : mask.paths) {
            if (const auto object = byPath.find(path); object != byPath.end()) place->second[object->second] = true;
        }
    }
    return place->second;
}

}
