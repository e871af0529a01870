// An effect that shows while its clip plays: an object of the scene, or an instance of a template.

#include "cutscene/tracks/effect_graph.h"
#include "cutscene/tracks/track_frame.h"
#include "host/render/camera.h"

namespace Draxen::StoryTelling
{

struct EffectInModelClip : TimelineClipAsset, EffectFields {
    bool followTheMainCamera = false;  // the instance hangs on that, not on the source

    Playable CreatePlayable(PlayableGraph graph, GameObject&) override
    {
        const auto find = [graph, source = sourceObject, isOnCamera = followTheMainCamera && templateObject] {
            const Ref<Camera> camera = isOnCamera ? Camera::Main() : nullptr;
            const Ref<GameObject> object = camera ? &camera->gameObject() : source.Resolve<GameObject>(graph);
            return object ? Ref(&object->transform()) : nullptr;
        };
        const Ref<Transform> place = find();
        EffectGraph effect(graph);
        effect.Show(*this, place ? &place->gameObject() : nullptr, place.Get());
        effect.Watch(*this, place.Get(), find);
        return effect.Join();
    }

    static void Describe(TypeBuilder<EffectInModelClip>& t)
    {
        t.Name("Draxen.StoryTelling.EffectInModelClip").Base<TimelineClipAsset>();
        EffectFields::Save(t);
        t.Saved("followTheMainCamera", &EffectInModelClip::followTheMainCamera);
    }
};

using EffectInModelTrack = SimpleTrack<"Draxen.StoryTelling.EffectInModelTrack">;

static const Registered<EffectInModelClip, EffectInModelTrack> registered;

}
