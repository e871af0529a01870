#pragma once

#include "cutscene/names.h"
#include "host/animation/timeline/timeline_tracks.h"

#include <functional>

namespace Draxen::Timeline
{

/// Position, rotation and scale under a parent.
struct LocalPose {
    Vector3 position, euler, scale = Vector3::One;

    void ApplyTo(Transform& transform) const;
};

/// The stored fields of the clips that show an effect on a model.
struct EffectFields {
    ExposedRef sourceObject;         // the effect, or with a template its parent
    Ref<GameObject> templateObject;  // optional
    Vector3 offset, euler;
    float size = 1;
    PostPlayback postPlayback = PostPlayback::Revert;
    uint32_t particleRandomSeed = 0;  // without effect

    LocalPose pose() const { return {offset, euler, Vector3::One * size}; }

    static void Save(auto& t)
    {
        t.Saved("sourceObject", &EffectFields::sourceObject);
        t.Saved("templateObject", &EffectFields::templateObject);
        t.Saved("offset", &EffectFields::offset);
        t.Saved("euler", &EffectFields::euler);
        t.Saved("size", &EffectFields::size);
        t.Saved("postPlayback", &EffectFields::postPlayback);
        t.Saved("particleRandomSeed", &EffectFields::particleRandomSeed);
    }
};

/// Has an effect made again, with its track, as soon as its place is there: that may come late, or anew with a scene.
class EffectPlace : public PlayableBehaviour
{
public:
    using Finder = std::function<Ref<Transform>()>;

    EffectPlace(const ClipAsset& clip, Transform* place, Finder find) : clip(&clip), place(place), find(std::move(find)) {}
    void ProcessFrame(Playable node, const FrameData& frame, Object* bound) override;

private:
    Ref<const ClipAsset> clip;
    Ref<Transform> place;
    Finder find;
};

/// Collects the graph nodes of a clip that shows an effect, and joins them under one node.
class EffectGraph
{
public:
    explicit EffectGraph(PlayableGraph graph) : graph(graph) {}

    /// The instance is active during the clip and is destroyed with the graph. Null when the graph has ended.
    Ref<GameObject> Spawn(GameObject& source, Transform* parent, const LocalPose& pose);
    /// Shows an instance of the clip's template under `parent`, or without a template `source` itself, and returns that effect.
    /// Its `TimeControl` components follow the clip's time.
    Ref<GameObject> Show(const EffectFields& clip, Ref<GameObject> source, Transform* parent);
    void Watch(const ClipAsset& clip, Transform* place, EffectPlace::Finder find);
    void Add(Playable part) { parts.push_back(part); }
    Playable Join() const;

private:
    PlayableGraph graph;
    std::vector<Playable> parts;
};

}
