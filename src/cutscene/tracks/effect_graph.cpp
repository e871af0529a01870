/*
 * Builds the graph nodes that show an effect. Instances, scripts that follow the time, activation
 * and the watch for a missing place are gathered in `parts`, then connected to one mixer. `Join`
 * has to come last, since a part added afterwards isn't connected to that mixer.
 */
#include "cutscene/tracks/effect_graph.h"

#include "cutscene/tracks/track_frame.h"

namespace Draxen::Timeline
{

void LocalPose::ApplyTo(Transform& transform) const
{
    transform.SetLocalPosition(position);
    transform.SetLocalEulerAngles(euler);
    transform.SetLocalScale(scale);
}

void EffectPlace::ProcessFrame(Playable node, const FrameData&, Object*)
{
    // `find` is asked only while the place is null, so a clip that has its place doesn't renew its
    // track each frame.
    const Ref<TimelineDirector> director = !place && find() ? DirectorOf(node.graph()) : nullptr;
    if (director && clip) director->RenewTrackOf(*clip);
}

Ref<GameObject> EffectGraph::Spawn(GameObject& source, Transform* parent, const LocalPose& pose)
{
    const Playable node = TemplateInstance::Create(graph, source, parent);
    const auto* spawned = node.Behaviour<TemplateInstance>();
    // Without an instance the node isn't added to the parts, and `Show` stops as well.
    if (!spawned || !spawned->instance) return nullptr;
    pose.ApplyTo(spawned->instance->transform());
    Add(node);
    return spawned->instance;
}

Ref<GameObject> EffectGraph::Show(const EffectFields& clip, Ref<GameObject> source, Transform* parent)
{
    const Ref<GameObject> effect = clip.templateObject ? Spawn(*clip.templateObject, parent, clip.pose()) : source;
    if (!effect) return nullptr;
    std::vector<Ref<TimeControl>> scripts;
    effect->Collect(scripts, true);
    for (const Ref<TimeControl>& script : scripts) Add(CreateTimeControl(graph, script));
    Add(CreateActivation(graph, effect.Get(), clip.postPlayback));
    return effect;
}

void EffectGraph::Watch(const ClipAsset& clip, Transform* place, EffectPlace::Finder find)
{
    Add(CreateBehaviour(graph, Make<EffectPlace>(clip, place, std::move(find)), 0));
}

Playable EffectGraph::Join() const
{
    const int count = static_cast<int>(parts.size());
    Playable mixer = CreateMixer(graph, count);
    // Each part gets full weight, as they run side by side and aren't blended.
    for (int i = 0; i < count; ++i) mixer.Connect(i, parts[static_cast<size_t>(i)], 1);
    mixer.SetPropagateTime(true);
    return mixer;
}

}
